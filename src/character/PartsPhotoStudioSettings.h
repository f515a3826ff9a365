#pragma once

#include "core/game/CharacterId.h"
#include "engine/animation/AnimationClip.h"

namespace Qel {

// How the photo studio poses the parts of each gang, and which skin values it gives their materials.
struct PartsPhotoStudioSettings : Asset {
  struct PoseAnimationSettings {
    void Fields(FieldVisitor& f);

    Game::PartsKind kind = Game::PartsKind::Head;
    AssetRef<AnimationClip> animation;
  };
  struct PoseSetting {
    void Fields(FieldVisitor& f);

    Game::CharacterId characterId = Game::CharacterId::Invalid;
    std::vector<PoseAnimationSettings> poseAnimations;
  };
  struct SkinBlendSetting {
    void Fields(FieldVisitor& f);

    float skinBlend = 0;
    float useGrayScaleHair = 0;
    float useGrayScaleEye = 0;
  };

  void Fields(FieldVisitor& f);
  // Both return the first matching entry, or null if there is none.
  const PoseSetting* GetSetting(Game::CharacterId characterId) const;
  AssetRef<AnimationClip> GetAnimationClip(Game::CharacterId characterId, Game::PartsKind kind) const;
  const SkinBlendSetting& GetSkinBlendSetting(Game::PartsKind kind) const;

  std::vector<PoseSetting> poseSettings;
  SkinBlendSetting baseSkinBlendSetting;
  SkinBlendSetting hdSkinBlendSetting;  // for heads
  SkinBlendSetting acSkinBlendSetting;  // for eyes
};

}  // namespace Qel
