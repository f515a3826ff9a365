/*
 * Shows one reward from either a daily or a plain login bonus, and for a daily one also the choice
 * for tomorrow. Prepare fills in the reward, the choice is filled when the view opens, and the
 * close button sends a changed choice before the screen goes.
 */
#include "home/inbox/LoginBonus1Day.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/inbox/DailyLoginBonusChoice.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/ProtocolEx.h"
#include "proto/home.pb.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/RewardIcon.h"

namespace Qel {
namespace {

const Registered<LoginBonus1DayView, LoginBonus1DayPresenter> registered;

}  // namespace

void LoginBonus1DayView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("bonusIconImage", bonusIconImage);
  f("bonusNumText", bonusNumText);
  f("bonusChoiceSection", bonusChoiceSection);
  f("tomorrowBonus", tomorrowBonus);
  f("closeButton", closeButton);
}

LoadSet LoginBonus1DayPresenter::RequiredMasterData() const { return LoadSets::Rewards(TextType::TextUIPresent); }

void LoginBonus1DayPresenter::Setup() {
  view->closeButton->onClick.Add(this, [this] { WhileBusy(*view, SaveChoiceAndClose()); });
  view->OnViewOpen.Add(this, [this] {
    if (input.dailyLoginBonus) view->tomorrowBonus->Show(*input.dailyLoginBonus);
  });
}

Task<> LoginBonus1DayPresenter::Prepare() {
  const auto& daily = input.dailyLoginBonus;
  // Exactly one input has to be set: without a daily bonus, loginBonus is dereferenced unchecked.
  const ::common::Reward& reward = daily ? daily->reward() : input.loginBonus->reward();
  view->bonusIconImage->Show(reward);
  view->bonusNumText->SetText(ProtocolEx::CountString(reward));
  view->bonusChoiceSection->SetActive(daily != nullptr);
  // Handing on the icon's loading task makes preparation last until the picture is there.
  return view->bonusIconImage->Loading();
}

Task<> LoginBonus1DayPresenter::SaveChoiceAndClose() {
  // Nothing is sent for a plain bonus, an unchanged choice or one past its deadline. Otherwise the
  // request is awaited, and the screen closes whatever the server answers.
  const std::optional<int> choice = input.dailyLoginBonus ? view->tomorrowBonus->Changed() : std::nullopt;
  if (choice) co_await SetNextDayLoginBonus(input.dailyLoginBonus->dailyloginbonusid(), *choice);
  CloseWith();
}

}  // namespace Qel
