/*
 * Names the fields of the facial settings, picks an expression for a player state, and turns gangs
 * and shape names into shape counts and indices. The numbering rests on one list, that of the
 * fullest face: a name is found there first, and its index is then shifted to suit a face with
 * fewer shapes. Only the number of shapes tells one face's layout from another's.
 */
#include "actor/FacialSettings.h"

#include <fmt/format.h>

#include "battle/protocol/values/PlayerStateId.h"
#include "engine/animation/AnimationClip.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const RegisteredSettings<FacialSettings> registered;
const RegisteredSettings<BlendShapePresetSettings> registeredPresets;

constexpr int ShapeCounts[] = {37, 34, 34, 33, 33, 32, 33, 33, 33, 32};  // of the gangs 1 to 10

// The shapes of the fullest face, in their order. The other faces lack the two unique eyeballs, and end earlier.
constexpr std::string_view ShapeKeys[] = {
    ".eye_close_R",    ".eye_close_L",   ".eye_smile_R",   ".eye_smile_L",      ".eye_down",
    ".eye_angry",      ".eye_simper",    ".eye_surprise",  ".eyeball_right",    ".eyeball_left",
    ".eyeball_up",     ".eyeball_down",  ".eyeball_pupil", ".eyeball_unique01", ".eyeball_unique02",
    ".eyeblow_up",     ".eyeblow_down",  ".eyeblow_smile", ".eyeblow_angry",    ".eyeblow_sad",
    ".mouth_a",        ".mouth_i",       ".mouth_u",       ".mouth_e",          ".mouth_o",
    ".mouth_n",        ".mouth_up",      ".mouth_down",    ".mouth_corner_up",  ".mouth_corner_down",
    ".mouth_sideways", ".mouth_small",   ".mouth_open",    ".mouth_simper",     ".mouth_unique01",
    ".mouth_unique02", ".mouth_unique03"};
constexpr int FullCount = std::size(ShapeKeys);
constexpr int FirstUniqueEyeball = 13;
constexpr int UniqueEyeballCount = 2;
// The place of ".mouth_a" in ShapeKeys. It has to move with the list, as do the two eyeball
// constants above.
constexpr int FirstVowel = 20;

// From an index of the fullest face to that of a face with `shapeCount` shapes.
int IndexInFace(int fullIndex, int shapeCount) {
  if (shapeCount == FullCount || fullIndex < FirstUniqueEyeball) return fullIndex;
  const int index = fullIndex - UniqueEyeballCount;
  // Past the missing eyeballs everything moves down by two: in a face of 34 shapes, 20 becomes 18.
  // The eyeballs themselves, 13 and 14, would land on 11 and 12, which belong to other shapes, so
  // the lower bound turns them into -1. The upper bound does so for shapes past the end: 36
  // becomes 34, one too many.
  return index >= FirstUniqueEyeball && index < shapeCount ? index : -1;
}

}  // namespace

void FacialSet::Fields(FieldVisitor& f) { f("blendWeights", blendWeights); }

void FacialSetting::Fields(FieldVisitor& f) {
  f("useDefault", useDefault);
  f("useBlinking", useBlinking);
  f("useLipSynch", useLipSynch);
  f("faceDefault", faceDefault);
  f("faceEyeClosed", faceEyeClosed);
  f("faceDefaultClip", faceDefaultClip);
  f("faceEyeClosedClip", faceEyeClosedClip);
}

void FacialSettings::Fields(FieldVisitor& f) {
  f("charId", charId);
  f("home", home);
  f("idle", idle);
  f("aim", aim);
  f("dash", dash);
  f("damage", damage);
  f("stunAndDead", stunAndDead);
  f("gangAction", gangAction);
  f("gangSkill", gangSkill);
  // The array index is the shape's distance from the first mouth shape, which is how Face reads
  // the weights, so the order a, i, u, e, o, n must stay.
  f("mouthMaxWeight_a", mouthMaxWeights[0]);
  f("mouthMaxWeight_i", mouthMaxWeights[1]);
  f("mouthMaxWeight_u", mouthMaxWeights[2]);
  f("mouthMaxWeight_e", mouthMaxWeights[3]);
  f("mouthMaxWeight_o", mouthMaxWeights[4]);
  f("mouthMaxWeight_n", mouthMaxWeights[5]);
}

// The result points into this asset, so it must not outlive it. Related states share one
// expression, such as all the dash states.
const FacialSetting* FacialSettings::ForState(PlayerStateId state) const {
  switch (state) {
    using enum PlayerStateId;
    case Idle: return &idle;
    case Dash:
    case DashGetOver:
    case DashSliding:
    case DashClimb:
    case DashLongJump:
    case DashLanding: return &dash;
    case Aim:
    case Reload: return &aim;
    case GangSkill: return &gangSkill;
    case Dead:
    case Stun: return &stunAndDead;
    case KnockBack:
    case Knockdown: return &damage;
    case GangAction: return &gangAction;
    default: return nullptr;
  }
}

void BlendShapePresetSettings::BlendShapePreset::Fields(FieldVisitor& f) {
  f("blendShapeName", blendShapeName);
  f("blendShapeValue", blendShapeValue);
}

void BlendShapePresetSettings::BlendShapePresetSetting::Fields(FieldVisitor& f) {
  f("presetName", presetName);
  f("presets", presets);
}

void BlendShapePresetSettings::Fields(FieldVisitor& f) { f("presetSettings", presetSettings); }

int FacialBlendshapes::GetFacialBlendshapeCount(Game::CharacterId id) {
  // An id of 0 wraps round to the largest size_t and fails the range check, just as 11 does with
  // its index of 10.
  const auto index = static_cast<size_t>(id) - 1;
  return index < std::size(ShapeCounts) ? ShapeCounts[index] : 0;
}

int FacialBlendshapes::GetCharacterIndex(std::string_view clipName) {
  for (int index = 1; index <= std::ssize(ShapeCounts); ++index) {
    // The number is padded to three digits, so 10 looks for "ch_010_". If a name holds several,
    // the lowest number wins.
    if (clipName.find(fmt::format("ch_{:03}_", index)) != std::string_view::npos) return index;
  }
  return 0;
}

int FacialBlendshapes::GetFacialBlendshapeIndex(std::string_view blendshapeName, bool checkEyeball,
                                                bool checkLipSynch) {
  const int shapeCount = GetFacialBlendshapeCount(static_cast<Game::CharacterId>(GetCharacterIndex(blendshapeName)));
  if (shapeCount == 0) return -1;
  // From the end, so that ".mouth_up" is found before ".mouth_u".
  for (int index = FullCount - 1; index >= 0; --index) {
    if (blendshapeName.find(ShapeKeys[index]) == std::string_view::npos) continue;
    const bool isVowel = index >= FirstVowel && index < FirstVowel + static_cast<int>(FacialSettings::MouthShapeCount);
    // The six lip shapes depend on checkLipSynch alone, and the eyeballs on checkEyeball; the rest
    // are always wanted. "ch_002_ds.mouth_up" matches at 26, which is no lip shape, and becomes 24
    // in that gang's face of 34.
    const bool isWanted = isVowel ? checkLipSynch : checkEyeball || !ShapeKeys[index].starts_with(".eyeball");
    return isWanted ? IndexInFace(index, shapeCount) : -1;
  }
  return -1;
}

int FacialBlendshapes::FirstMouthIndex(int shapeCount) {
  // Only counts from the table are accepted, because IndexInFace would shift the index for any
  // other number too and point at an arbitrary shape.
  return std::ranges::count(ShapeCounts, shapeCount) > 0 ? IndexInFace(FirstVowel, shapeCount) : -1;
}

}  // namespace Qel
