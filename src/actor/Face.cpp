/*
 * Writes blend shape weights to the renderer that InitFacial hands over. Choosing an expression
 * writes its weights once; after that UpdateFacial, run each frame, advances the blink and then
 * the lips. The blink mixes the open and closed sets of the chosen expression, while the lips step
 * through a buffered string at an even pace. InitFacial doesn't write an expression that was
 * chosen before it.
 */
#include "actor/Face.h"

#include "engine/animation/AnimationClip.h"
#include "engine/fields/Fields.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {
namespace {

constexpr std::string_view Vowels = "aiueo";  // in the order of the mouth shapes; no character asks for the sixth
constexpr char Closed = '-';
constexpr float LeftAlone = -1;
constexpr size_t RightEyeClosed = 0;
constexpr size_t LeftEyeClosed = 1;

}  // namespace

void Face::Fields(FieldVisitor& f) {
  f("blinkAnimation", blinkAnimation);
  f("autoBlink", autoBlink);
  f("facialSetting", facialSetting);
}

void Face::InitFacial(Ref<SkinnedMeshRenderer> combined) {
  renderer = combined;
  blinkAnimation.wrap = Curve::Wrap::Loop;
  if (!facialSetting || !renderer || !renderer->mesh) return;
  // A gang without a table of its own has the face of one that has.
  const int listed = FacialBlendshapes::GetFacialBlendshapeCount(facialSetting->charId);
  // Without a count for the gang, the mesh's own number of shapes picks the layout: 37 puts "a" at
  // 20, 33 puts it at 18, and an unknown number gives -1.
  firstMouthIndex =
      FacialBlendshapes::FirstMouthIndex(listed > 0 ? listed : static_cast<int>(renderer->mesh->BlendShapes().size()));
}

void Face::ShowState(PlayerStateId state) {
  if (!facialSetting) return;
  curFacialSetting = facialSetting->ForState(state);
  autoBlink = curFacialSetting != nullptr;
  ApplyFacialSetting();
}

void Face::ShowHome() {
  if (!facialSetting) return;
  curFacialSetting = &facialSetting->home;
  autoBlink = false;
  ApplyFacialSetting();
}

void Face::ApplyFacialSetting() {
  if (!renderer || !curFacialSetting || !curFacialSetting->useDefault) return;
  const std::vector<float>& weights = curFacialSetting->faceDefault.blendWeights;
  for (size_t shape = 0; shape < weights.size(); ++shape) {
    if (weights[shape] >= 0) renderer->SetBlendShapeWeight(shape, weights[shape]);
  }
}

// The lips come last, so that they decide the mouth.
void Face::UpdateFacial(float deltaTime) {
  if (!renderer) return;
  if (autoBlink) SetBlink(blinkAnimation.Evaluate(blinkTimer += deltaTime));
  if (!vowelBuffer.empty()) UpdateLipSynch(deltaTime);
}

void Face::SetBlink(float rate) {
  if (!facialSetting) {
    for (const size_t shape : {RightEyeClosed, LeftEyeClosed}) renderer->SetBlendShapeWeight(shape, rate * 100);
    return;
  }
  if (!curFacialSetting || !curFacialSetting->useBlinking) return ApplyFacialSetting();
  const std::vector<float>& open = curFacialSetting->faceDefault.blendWeights;
  const std::vector<float>& closed = curFacialSetting->faceEyeClosed.blendWeights;
  for (size_t shape = 0; shape < std::min(open.size(), closed.size()); ++shape) {
    // A shape is skipped only if both sets mark it with -1. Otherwise 0 open and 80 closed give 40
    // at a rate of 0.5.
    if (open[shape] == LeftAlone && closed[shape] == LeftAlone) continue;
    renderer->SetBlendShapeWeight(shape, Lerp(open[shape], closed[shape], rate));
  }
}

void Face::SetLipSynch(std::string_view lipsynchStr, float playTime) {
  if (lipsynchStr.empty() || playTime == 0) return;
  vowelBuffer = lipsynchStr;
  vowelCurCount = 0;
  lipsyncCurTime = 0;
  // The empty check above keeps this from dividing by zero. "aiu" over 0.6 seconds gives each
  // character 0.2.
  lipsyncTimePerVowel = playTime / static_cast<float>(vowelBuffer.size());
}

void Face::ClearLipSynch() {
  ApplyLipSynch(Closed);
  vowelBuffer.clear();
}

// Each vowel is shown for at least one frame.
void Face::UpdateLipSynch(float deltaTime) {
  if (vowelCurCount >= vowelBuffer.size()) return ClearLipSynch();
  ApplyLipSynch(vowelBuffer[vowelCurCount]);
  lipsyncCurTime += deltaTime;
  if (lipsyncCurTime < lipsyncTimePerVowel) return;
  // The overshoot is dropped, so at most one character passes per frame: at 0.2 seconds each and
  // frames of 0.15, each lasts two frames.
  lipsyncCurTime = 0;
  ++vowelCurCount;
}

void Face::ApplyLipSynch(char vowel) {
  // InitFacial looks for a mouth index only when there are settings, which the weights below are
  // read from.
  if (!renderer || firstMouthIndex < 0) return;
  for (size_t shape = 0; shape < FacialSettings::MouthShapeCount; ++shape) {
    const float weight = shape == Vowels.find(vowel) ? facialSetting->mouthMaxWeights[shape] : 0;
    renderer->SetBlendShapeWeight(firstMouthIndex + shape, weight);
  }
}

}  // namespace Qel
