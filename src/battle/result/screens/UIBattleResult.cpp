#include "battle/result/screens/UIBattleResult.h"

#include "battle/session/UserContext.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {
const Registered<UIBattleResult> resultClass;
}

void UIBattleResult::Fields(FieldVisitor& f) {
  f("mvpPlayerName", mvpPlayerName);
  f("textMvpPlayerName", textMvpPlayerName);
  f("textMvpGold", textMvpGold);
}

void UIBattleResult::Setup(const Battle::UserContext& mvp, float mvpNameShowTiming) {
  secondsUntilName = mvpNameShowTiming > 0 ? mvpNameShowTiming : DefaultMvpNameShowTiming;
  textMvpPlayerName->SetText(mvp.userData.name);
  const int64_t gold = mvp.result.isDead ? mvp.result.highestGold : mvp.result.gold;
  textMvpGold->SetText("$" + FormatValue(gold, "#,0"));
  object->SetActive(true);
}

void UIBattleResult::FrameStep() {
  secondsUntilName -= Time::Delta();
  if (secondsUntilName <= 0) mvpPlayerName->SetActive(true);
}

}  // namespace Qel
