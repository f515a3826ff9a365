#include "battle/result/screens/UIBattleResult.h"

#include "battle/session/UserContext.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {
namespace {
const Registered<UIBattleResult> resultClass;
}

void UIBattleResult::Fields(FieldVisitor& f) {
  f("playableResultAnimationIn", playableResultAnimationIn);
  f("playableComicParts", playableComicParts);
  f("playableMvpPlayerName", playableMvpPlayerName);
  f("animationAnchorCenter", animationAnchorCenter);
  f("animationAnchorTop", animationAnchorTop);
  f("animationAnchorBottom", animationAnchorBottom);
  f("textMvpPlayerName", textMvpPlayerName);
}

void UIBattleResult::Setup(const Battle::UserContext& mvp, float fadeInTime, float mvpNameShowTiming) {
  textMvpPlayerName->SetText(mvp.userData.name);
  for (const auto& part : {animationAnchorCenter, animationAnchorTop, animationAnchorBottom, playableComicParts})
    part->SetActive(false);
  playableMvpPlayerName->object->SetActive(false);
  playableResultAnimationIn->playOnAwake = false;
  PlayTitle(fadeInTime).EndWith(this).Ignore();
  PlayMvpName(mvpNameShowTiming).EndWith(this).Ignore();
}

Task<> UIBattleResult::PlayTitle(float fadeInTime) {
  co_await Motions::Wait(fadeInTime);
  for (const auto& anchor : {animationAnchorCenter, animationAnchorTop, animationAnchorBottom}) anchor->SetActive(true);
  playableResultAnimationIn->SetTime(0);
  playableResultAnimationIn->Evaluate();
  co_await NextFrame();
  playableResultAnimationIn->Play();
  co_await NextTime(float(playableResultAnimationIn->Duration()));
  playableComicParts->SetActive(true);
}

Task<> UIBattleResult::PlayMvpName(float seconds) {
  co_await NextTime(seconds);
  playableMvpPlayerName->object->SetActive(true);
}

}  // namespace Qel
