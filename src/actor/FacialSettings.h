#pragma once

#include <array>
#include <vector>

#include "core/game/CharacterId.h"
#include "engine/object/Asset.h"

namespace Qel {

class AnimationClip;
class FieldVisitor;
enum class PlayerStateId : int32_t;

// A weight from 0 to 100 for each blend shape, by its index. -1 leaves a shape alone.
struct FacialSet {
  void Fields(FieldVisitor& f);

  std::vector<float> blendWeights;
};

// One expression.
struct FacialSetting {
  void Fields(FieldVisitor& f);

  bool useDefault = false;   // `faceDefault` is applied at all
  bool useBlinking = false;  // a blink blends from there to `faceEyeClosed`
  bool useLipSynch = false;  // for tools; the lips move in every expression
  FacialSet faceDefault;
  FacialSet faceEyeClosed;
  AssetRef<AnimationClip> faceDefaultClip;  // for tools: the poses that the two sets were taken from
  AssetRef<AnimationClip> faceEyeClosedClip;
};

// The expressions of one gang.
struct FacialSettings : Asset {
  static constexpr size_t MouthShapeCount = 6;  // a, i, u, e, o, n

  void Fields(FieldVisitor& f);
  // Null for a state without an expression of its own.
  const FacialSetting* ForState(PlayerStateId state) const;

  Game::CharacterId charId{};
  FacialSetting home;
  FacialSetting idle;
  FacialSetting aim;
  FacialSetting dash;
  FacialSetting damage;
  FacialSetting stunAndDead;
  FacialSetting gangAction;
  FacialSetting gangSkill;
  std::array<float, MouthShapeCount> mouthMaxWeights{80, 80, 80, 80, 80, 80};
};

// Named lists of blend shape weights, for tools.
struct BlendShapePresetSettings : Asset {
  struct BlendShapePreset {
    void Fields(FieldVisitor& f);

    std::string blendShapeName;
    float blendShapeValue = 0;
  };
  struct BlendShapePresetSetting {
    void Fields(FieldVisitor& f);

    std::string presetName;
    std::vector<BlendShapePreset> presets;
  };

  void Fields(FieldVisitor& f);

  std::vector<BlendShapePresetSetting> presetSettings;
};

// How the blend shapes of the first ten gangs' faces are numbered.
namespace FacialBlendshapes {

// 0 for any other gang.
int GetFacialBlendshapeCount(Game::CharacterId id);
// 1 to 10 by the "ch_001_" in a name; 0 without one.
int GetCharacterIndex(std::string_view clipName);
// Of a name such as "ch_002_ds.mouth_up"; -1 if there is none. The eyeballs' shapes and the lips' six are found only
// when they are asked for.
int GetFacialBlendshapeIndex(std::string_view blendshapeName, bool checkEyeball, bool checkLipSynch);
// The index of the mouth shape "a", which the other five follow; -1 for a number of shapes that no face has.
int FirstMouthIndex(int shapeCount);

}  // namespace FacialBlendshapes
}  // namespace Qel
