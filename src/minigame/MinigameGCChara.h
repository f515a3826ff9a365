#pragma once

#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

class MinigameGC;

// The base of what acts in the runner: it shows one sequence of pictures at a time.
class MinigameGCChara : public Component {
 public:
  // One image's part of a frame.
  struct SpriteTarget {
    void Fields(FieldVisitor& f);

    Ref<SpriteImage> target;
    AssetRef<Sprite> spr;  // without one, the image is hidden
    Vec2 offset;
  };
  struct SpriteAnim {
    void Fields(FieldVisitor& f);

    float time = 0.1f;  // 0: it stays
    std::vector<SpriteTarget> sprs;
  };
  using State = std::vector<SpriteAnim>;

  void FrameStep() override;

 protected:
  enum class Repeat { Loop, Once };

  void OnCreate() override;
  // From its first frame. The sequence must outlive the component, as its fields do.
  void PlaySprites(const State& newAnims, Repeat newRepeat = Repeat::Loop);
  // Whether a sequence that plays once has shown its last frame for that frame's time.
  bool IsSpriteAnimEnd() const;

  Ref<MinigameGC> game;

 private:
  void ShowFrame() const;

  const State* anims = nullptr;
  Repeat repeat = Repeat::Loop;
  size_t frame = 0;
  float timer = 0;  // into the frame
};

// The puff in which something ends. It plays whenever its object is shown.
class MinigameGCDead final : public MinigameGCChara {
 public:
  void Fields(FieldVisitor& f) override { f("anims", anims); }
  bool IsPlayEnd() const { return IsSpriteAnimEnd(); }

 private:
  void OnEnable() override { PlaySprites(anims, Repeat::Once); }

  State anims;
};

}  // namespace Qel
