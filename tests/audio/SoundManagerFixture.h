/*
 * Builds a sound manager on generated effects, music and settings, so that tests can compute the
 * expected output level from the records. The constructor adds the assets first, then creates the
 * manager from a template and sets it up. Serve adds a second source of assets: it packs files
 * into the default group, connects the client and runs until the voice and effect tables are
 * ready. Music reports the piece on the first audio source below the manager.
 */
#pragma once

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "engine/sound/formats/Wav.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "shell/settings/Config.h"
#include "tests/engine/sound/SoundTest.h"
#include "tools/pack/Packer.h"

namespace Qel {

// A sound manager with three slots for effects. Every effect is half a second of a steady level, so that the output
// tells what plays and how loud.
class SoundManagerTest : public SoundTest {
 protected:
  SoundManagerTest() {
    for (const std::string name : {"plain", "soft", "low", "high", "shot"}) AddAsset(name + ".wav", SteadyWav());
    // The second take has half the level, so the output shows which one was drawn.
    AddAsset("shot_take2.wav", SteadyWav(0.5f));
    // Soft is listed twice on purpose: the tests expect 0.5, the volume of its first record.
    AddAsset("Se.asset", R"({"class": "SeSettings", "soundDataList": [
        {"filePath": "soft", "volume": 0.5}, {"filePath": "soft", "volume": 0.1},
        {"filePath": "low", "priority": 40}, {"filePath": "high", "priority": 120},
        {"filePath": "shot", "otherTakes": ["shot_take2"]}]})");
    for (const char* name : {"theme.ogg", "other.ogg", "jingle.ogg", "Sound/BGM/calm.ogg"}) AddAsset(name, ToneOgg());
    AddAsset("Bgm.asset", R"({"class": "BgmSettings", "soundDataList": [
        {"filePath": "jingle", "priority": 200, "isLoopWholeAudio": false}]})");
    Instantiate(ParseTemplate(R"({"components": {"SoundManager":
        {"seSetting": "@Se.asset", "bgmSetting": "@Bgm.asset", "audioSourceNum": {"se": 3}}}})"));
    sound = SoundManager::I();
    // Before Setup a request is refused with -1 instead of being queued.
    EXPECT_EQ(sound->PlaySe("plain"), -1);
    sound->Setup();
    musicSource = sound->object->GetInChildren<AudioSource>();
  }

  std::string SteadyWav(float share = 1) const {
    const auto file = folder.path / "made.wav";
    // The vector holds half a second for all channels together. The writer is a temporary, so it
    // is gone before the file is read back, and the returned string is a copy, which lets the next
    // call reuse the path.
    WavWriter(file).Append(std::vector(MixChannels * MixRate / 2, share * Level / FullScale));
    return std::string(AsText(*ReadFile(file)));
  }
  static std::string ToneOgg() { return std::string(AsText(*ReadFile(Folders::Program() / "test-tone.ogg"))); }

  // Offers these files, by path, on an asset server, and waits for the tables.
  void Serve(const std::map<std::string, std::string>& files) {
    const PackOptions packing{.content = folder.path / "content", .output = folder.path / "packed"};
    folder.Write("content/served/groups.json", R"({"default": {}, "stage": {}})");
    for (const auto& [path, bytes] : files) folder.Write("content/served/default/" + path, bytes);
    // Packing comes before UseServer, because the client reads the packed output through a file
    // URL.
    Pack(packing);
    SceneObject::Create("Resources")->Add<ResourceManager>();
    Assets::UseServer("file://" + packing.output.string(), packing.catalogKey);
    RunUntil([&] { return sound->IsSeVoiceSettingReady(); });
  }

  void SetVolumes(float music, float effects) { sound->OnConfigChanged({.sound = {music, effects}}); }
  // Once what is loading has begun.
  std::string Music() {
    RunFrames(4);
    // Empty stands for silence, also when a clip is set but paused or stopped.
    return musicSource->IsPlaying() ? musicSource->clip->Name() : "";
  }

  Ref<SoundManager> sound;
  Ref<AudioSource> musicSource;
};

}  // namespace Qel
