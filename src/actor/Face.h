#pragma once

#include "actor/FacialSettings.h"
#include "engine/base/Curve.h"

namespace Qel {

class SkinnedMeshRenderer;

// The face of a gang: its expression, its blinking and its lips. It writes the blend shapes of the combined mesh. An
// ActorPlayer owns it.
class Face {
 public:
  void Fields(FieldVisitor& f);
  // After every combine. Until then it writes nothing.
  void InitFacial(Ref<SkinnedMeshRenderer> combined);

  // Both need settings. A state without an expression of its own keeps the face as it is, and stops the blinking.
  void ShowState(PlayerStateId state);
  void ShowHome();
  // Plays the mouth shapes "a", "i", "u", "e" and "o" one after the other. Any other character closes the mouth.
  void SetLipSynch(std::string_view lipsynchStr, float playTime);
  void ClearLipSynch();
  void UpdateFacial(float deltaTime);

  // From 0, open, to 1, closed, over seconds. It loops.
  Curve blinkAnimation = Curve::Through(
      {{0, 0}, {2.2f, 0}, {2.26f, 1}, {2.38f, 0}, {5.6f, 0}, {5.66f, 1}, {5.76f, 0}, {5.88f, 1}, {6, 0}, {7, 0}});
  bool autoBlink = true;
  AssetRef<FacialSettings> facialSetting;  // may be empty: then only the shapes 0 and 1 blink

 private:
  void ApplyFacialSetting();
  void SetBlink(float rate);
  void UpdateLipSynch(float deltaTime);
  void ApplyLipSynch(char vowel);

  Ref<SkinnedMeshRenderer> renderer;
  const FacialSetting* curFacialSetting = nullptr;  // within `facialSetting`
  float blinkTimer = 0;

  int firstMouthIndex = -1;  // without one, the lips don't move
  std::string vowelBuffer;   // empty while it is silent
  size_t vowelCurCount = 0;
  float lipsyncTimePerVowel = 0;
  float lipsyncCurTime = 0;
};

}  // namespace Qel
