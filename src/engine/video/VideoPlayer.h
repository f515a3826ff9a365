#pragma once

#include <memory>
#include <string>

#include "engine/gpu/Texture.h"
#include "engine/object/Event.h"
#include "engine/scene/Component.h"
#include "engine/sound/AudioSource.h"
#include "engine/task/Task.h"

namespace Qel {

class Film;

// Plays a film from a web address into a texture, in real time, with its sound through an AudioSource. The file is
// fetched whole and decoded on the pool; where that is too slow, pictures are left out. Disabling it stops it.
class VideoPlayer : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Fetches the film and shows its first picture; then `prepareCompleted` or `errorReceived` is raised, never inside
  // this call. It does nothing while it has a film, or is getting one.
  void Prepare();
  bool IsPreparing() const { return preparation && !film; }
  bool IsPrepared() const { return film != nullptr; }

  // From the start, as soon as it is prepared.
  void Play();
  // From Play on, until the end, an error or Stop.
  bool IsPlaying() const { return bool(playback); }
  // Lets go of the film, as its end and an error do. The texture keeps the last picture.
  void Stop();

  std::string url;                  // "http" or "https"
  AssetRef<Texture> targetTexture;  // a plain Rgba8 one; the film is fitted into its size
  Ref<AudioSource> audioSource;     // without one it is silent

  Event<> prepareCompleted;
  Event<const std::string&> errorReceived;
  Event<> ended;

 private:
  void OnDisable() override { Stop(); }
  Task<> ShowPictures();
  Task<> RunPreparation();
  Task<> RunPlayback();
  void Fail(std::exception_ptr failure);
  Vec2Int TargetSize() const { return targetTexture ? targetTexture->Size() : Vec2Int(1); }
  void Show(const std::optional<Image>& picture);

  std::shared_ptr<Film> film;  // shared with the one job that decodes
  AssetRef<AudioClip> sound;
  Task<> preparation;
  Task<> playback;
};

}  // namespace Qel
