/*
 * Answers which pose clip and which skin values a part gets in the photo studio. A clip is found
 * in two steps, first the character's entry and then the part's kind within it, while the skin
 * values depend on the kind alone.
 */
#include "character/PartsPhotoStudioSettings.h"

#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

using Settings = PartsPhotoStudioSettings;

const RegisteredSettings<PartsPhotoStudioSettings> registered;

}  // namespace

void Settings::PoseAnimationSettings::Fields(FieldVisitor& f) {
  f("kind", kind);
  f("animation", animation);
}

void Settings::PoseSetting::Fields(FieldVisitor& f) {
  f("characterId", characterId);
  f("poseAnimations", poseAnimations);
}

void Settings::SkinBlendSetting::Fields(FieldVisitor& f) {
  f("skinBlend", skinBlend);
  f("useGrayScaleHair", useGrayScaleHair);
  f("useGrayScaleEye", useGrayScaleEye);
}

void Settings::Fields(FieldVisitor& f) {
  f("poseSettings", poseSettings);
  f("baseSkinBlendSetting", baseSkinBlendSetting);
  f("hdSkinBlendSetting", hdSkinBlendSetting);
  f("acSkinBlendSetting", acSkinBlendSetting);
}

const Settings::PoseSetting* Settings::GetSetting(Game::CharacterId characterId) const {
  const auto found = std::ranges::find(poseSettings, characterId, &PoseSetting::characterId);
  // The pointer leads into poseSettings, so it is good only until that vector changes.
  return found == poseSettings.end() ? nullptr : &*found;
}

AssetRef<AnimationClip> Settings::GetAnimationClip(Game::CharacterId characterId, Game::PartsKind kind) const {
  const PoseSetting* setting = GetSetting(characterId);
  // An unknown character and a character without this kind both give null, so a caller can't tell
  // them apart.
  if (!setting) return nullptr;
  const auto found = std::ranges::find(setting->poseAnimations, kind, &PoseAnimationSettings::kind);
  return found == setting->poseAnimations.end() ? nullptr : found->animation;
}

const Settings::SkinBlendSetting& Settings::GetSkinBlendSetting(Game::PartsKind kind) const {
  // Kinds other than Eye and Head share the base values, so there is a result for each kind.
  if (kind == Game::PartsKind::Eye) return acSkinBlendSetting;
  return kind == Game::PartsKind::Head ? hdSkinBlendSetting : baseSkinBlendSetting;
}

}  // namespace Qel
