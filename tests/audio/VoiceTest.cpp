/*
 * Covers spoken lines and footsteps, whose tables come from the asset server. The fixture serves a
 * character's voice settings, waits for them, and gives a player that character and a recording
 * mouth. Playing a group picks a line, weighs it against the one being spoken and passes its
 * vowels and length to the mouth. The later tests ask the sound manager for paths directly and
 * play nothing.
 */
#include <set>

#include "audio/CharacterVoicePlayer.h"
#include "audio/SoundTables.h"
#include "tests/audio/SoundManagerFixture.h"

namespace Qel {
namespace {

using Game::CharacterId;
using Game::StageMaterial;
using SoundDefine::VoiceGroupId;

// Appends each call to a string, so a test sees the number and order of calls as well as their
// values.
struct Mouth : Component, IVoiceActor {
  void SetLipSynch(std::string_view vowels, float playTime) override {
    said += fmt::format("{} {};", vowels, playTime);
  }

  std::string said;
};

class VoiceTest : public SoundManagerTest {
 protected:
  VoiceTest() {
    for (const std::string name : {"grunt", "cry"}) AddAsset(name + ".wav", SteadyWav());
    // In Kill the weights are 1 for a by default, 3 for b and 0 for c; the lines need no sound
    // files, since they are looked up and never played.
    Serve({{"Actors/ch_001_gl/ch_001_gl_VoiceSettings.asset", R"({"class": "VoiceSettings", "soundDataList": [
        {"filePath": "grunt", "groupId": "Dodge", "priority": 4, "vowel": "u"},
        {"filePath": "cry", "groupId": "Dead", "priority": 5, "vowel": "a-o"},
        {"filePath": "a", "groupId": "Kill"}, {"filePath": "b", "groupId": "Kill", "weight": 3},
        {"filePath": "c", "groupId": "Kill", "weight": 0}]})"}});
    player = SceneObject::Create("Gang")->Add<CharacterVoicePlayer>();
    mouth = player->object->Add<Mouth>();
    player->SetCharacterId(CharacterId::Electra);
    player->SetActor(mouth);
  }

  Ref<CharacterVoicePlayer> player;
  Ref<Mouth> mouth;
};

TEST_F(VoiceTest, LinesTakeTurnsByPriorityAndOnlyWhatIsHeardMovesTheMouth) {
  player->Play(VoiceGroupId::Dead);
  // Dodge has priority 4 against the 5 of the line being spoken, so it is dropped: the level stays
  // that of one voice and the mouth hears nothing of it.
  player->Play(VoiceGroupId::Dodge);
  EXPECT_EQ(Settled(0.2).x, Level);
  EXPECT_EQ(mouth->said, "a-o 0.5;");

  player->Play(VoiceGroupId::Dead);
  // The first cry would have ended after half a second, so sound at about 0.6 proves the restart.
  EXPECT_EQ(Settled(0.4).x, Level);  // the same line has replaced itself
  RunFor(0.2);
  EXPECT_FALSE(player->IsPlaying());

  mouth->said.clear();
  // At 11 with a cutoff of 10 this line is out of earshot and must not move the mouth. The Reload
  // that follows is replaced by Dodge, hence the vowel u.
  player->PlayTimelineVoice(VoiceGroupId::Dead, {.cutoffDistance = 10, .position = {11, 0, 0}});
  player->overrideVoiceGroupId = {.overrideId = VoiceGroupId::Dodge, .targetId = VoiceGroupId::Reload};
  player->Play(VoiceGroupId::Reload);
  RunFor(0.2);
  EXPECT_EQ(mouth->said, "u 0.5;");
  player->SetEnabled(false);
  EXPECT_EQ(Settled(), Vec2());
}

TEST_F(VoiceTest, AGroupIsHeardWholeBeforeALineRepeatsAndNeverTwiceInARow) {
  std::string last;
  for (int round = 0; round < 50; ++round) {
    std::set<std::string> lines;
    // Three draws make one round of the group, and even c with its weight of 0 gets its turn. As
    // last lives outside the rounds, the check also covers the step from one round to the next.
    for (int i = 0; i < 3; ++i) {
      const std::string line = player->GetRandomVoiceData(VoiceGroupId::Kill)->filePath;
      ASSERT_NE(std::exchange(last, line), line);
      lines.insert(line);
    }
    ASSERT_EQ(lines.size(), 3u);
  }
  EXPECT_FALSE(player->GetRandomVoiceData(VoiceGroupId::Rescue));
}

TEST_F(VoiceTest, ARandomLineFollowsTheWeightsAlsoAfterAReload) {
  const Task<> reload = sound->LoadSettings();
  // While the reload is still running, the old tables go on answering.
  EXPECT_EQ(sound->GetSoundDataVoicePriority("cry"), 5);
  RunUntil([&] { return reload.IsDone(); });
  std::map<std::string_view, int> counts;
  for (int i = 0; i < 4000; ++i) ++counts[sound->GetRandomVoiceFilePath(CharacterId::Electra, VoiceGroupId::Kill)];
  // The weights 1 and 3 give a a quarter of 4000 draws. The spread is about 27, so 100 leaves
  // ample room for chance.
  EXPECT_NEAR(counts["a"], 1000, 100);
  // A weight of 0 keeps c out of the random choice, but it still counts in the group and can be
  // reached by its index 2.
  EXPECT_EQ(counts["a"] + counts["b"], 4000);
  EXPECT_EQ(sound->GetGroupVoiceCount(CharacterId::Electra, VoiceGroupId::Kill), 3);
  EXPECT_EQ(sound->GetGroupVoiceFilePath(CharacterId::Electra, VoiceGroupId::Kill, 2), "c");
  EXPECT_EQ(sound->GetGroupVoiceFilePath(CharacterId::Electra, VoiceGroupId::Kill, 3), "");
}

TEST_F(SoundManagerTest, FootstepsFallBackToTheOtherFootAndTheDefaultGround) {
  Serve({{"Sound/Settings/WalkGroundSeSettings.asset", R"({"class": "WalkGroundSeSettings",
      "charaGroupList": [{"charaId": 1, "groupId": 7}, {"charaId": 1, "groupId": 8}, {"charaId": 2, "groupId": 8}],
      "dataList1": [{"groupId": 7, "soundFile": "left"}, {"groupId": -1, "soundFile": "anybody"},
                    {"groupId": -1, "stageMaterial": "Wood", "soundFile": "unused"}],
      "dataList2": [{"groupId": 7, "soundFile": "right"},
                    {"groupId": 7, "stageMaterial": "Metal", "soundFile": "clang"}]})"}});
  // The ground decides before the foot: the first list has left for group 7, but the Metal row of
  // the other list wins. On Wood the second foot gets its own group's row without a material.
  EXPECT_EQ(sound->GetWalkGroundSeFilePath(CharacterId::Electra, StageMaterial::Metal, 0), "clang");
  EXPECT_EQ(sound->GetWalkGroundSeFilePath(CharacterId::Electra, StageMaterial::Wood, 1), "right");
  // The second list has no row for group -1, so the first is used, and there the row without a
  // material rather than the one for Wood.
  EXPECT_EQ(sound->GetWalkGroundSeFilePath(CharacterId::Anti, StageMaterial::Wood, 1), "anybody");
  EXPECT_EQ(sound->GetWalkGroundSeFilePath(CharacterId::Diesel, StageMaterial::Wood, 0), "");
}

}  // namespace
}  // namespace Qel
