#include "home/lobby/BattleMenu.h"

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/LockedService.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

const Registered<BattleMenuView, BattleMenuPresenter> registered;

constexpr int FreeMatchService = 1;  // in the LockedServiceCatalog

// Null if the player may play free matches.
const ::BattleRank::Item* RankMissingForFreeMatch() {
  const auto* service = LockedServiceCatalog::I()->FindById(FreeMatchService);
  const auto* required = service ? BattleRankCatalog::I()->FindById(service->battlerank()) : nullptr;
  if (!required) return nullptr;
  const auto* best = BattleRankCatalog::I()->FindById(UserManager::I()->User().battlerank().bestrankid());
  return best && BattleRankExt::IsEqualOrHigher(*best, *required) ? nullptr : required;
}

}  // namespace

void BattleMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("imageBanner", imageBanner.image);
  f("buttonBanner", buttonBanner);
  f("imageRankIcon", imageRankIcon.image);
  f("imageRankIconGlow", imageRankIconGlow.image);
  f("textRank", textRank);
  f("buttonStartRankMatch", buttonStartRankMatch);
  f("buttonStartFreeMatch", buttonStartFreeMatch);
  f("buttonStartCustomMatch", buttonStartCustomMatch);
  f("buttonOffline", buttonOffline);
  f("buttonClose", buttonClose);
}

LoadSet BattleMenuPresenter::RequiredMasterData() const {
  return {BattleRankCatalog::I(), LockedServiceCatalog::I(), Texts(TextType::TextUIBattle),
          Texts(TextType::TextAccount)};
}

void BattleMenuPresenter::Setup() {
  view->buttonStartRankMatch->onClick.Add(this, [this] {
    CloseFor([start = handler.StartRankMatch, match = UserData::I()->GetCurrentRankMatch()] { start(*match); });
  });
  view->buttonStartFreeMatch->onClick.Add(this, [this] { WhileBusy(*view, StartFreeMatch()); });
  view->buttonStartCustomMatch->onClick.Add(this, [this] { CloseFor(handler.StartCustomMatch); });
  view->buttonOffline->onClick.Add(this, [this] { CloseFor(handler.StartOffline); });
  view->buttonClose->onClick.Add(this, &BattleMenuPresenter::OnPressBackKey);
  view->OnViewOpened.Add(this, [this] { handler.OnOpened(); });
  view->OnViewClosed.Add(this, [this] {
    handler.OnClosed();
    if (!choice) return;
    FooterView::SetButtonInteractable(true);
    std::exchange(choice, nullptr)();
  });
}

Task<> BattleMenuPresenter::Prepare() {
  const auto rankMatch = UserData::I()->GetCurrentRankMatch();
  view->buttonStartRankMatch->SetInteractable(rankMatch != nullptr);
  view->buttonStartFreeMatch->SetInteractable(UserData::I()->GetCurrentFreeMatch() != nullptr);
  view->buttonStartFreeMatch->object->SetActive(bool(handler.StartFreeMatch));
  view->buttonStartCustomMatch->object->SetActive(bool(handler.StartCustomMatch));
  ShowSeason(rankMatch ? rankMatch->seasoninfo() : ::Home::GetCurrentMatch_Res_SeasonInfo());

  const auto* rank = BattleRankCatalog::I()->FindById(UserManager::I()->User().battlerank().rankid());
  view->textRank->SetText(rank ? BattleRankExt::Title(*rank) : "");
  const std::string icon = rank ? BattleRankExt::ImageFilePath(*rank, /*isSmall=*/false) : "";
  view->imageRankIcon.Load(icon);
  view->imageRankIconGlow.Load(icon);
  co_await All(view->imageRankIcon.Loading(), view->imageRankIconGlow.Loading());
}

// The menu doesn't wait for the banner, which may come from a slow server.
void BattleMenuPresenter::ShowSeason(const ::Home::GetCurrentMatch_Res_SeasonInfo& season) const {
  view->buttonBanner->object->SetActive(!season.bannerurl().empty());
  view->imageBanner.LoadFromWeb(season.bannerurl());
  if (season.infourl().empty()) return;
  view->buttonBanner->onClick.Add(view.Get(), [url = season.infourl()] {
    if (const auto opener = StaticLinkCatalog::I()->opener) opener->ShowSimpleWebView(url).Ignore();
  });
}

Task<> BattleMenuPresenter::StartFreeMatch() {
  if (const auto* missing = RankMissingForFreeMatch()) {
    const std::string reason = TextOf(TextUIBattle::FREE_BATTLE_REQUIRED_CONDITION, BattleRankExt::Title(*missing));
    co_await DialogHelper::ShowInformationDialog(reason, UI::Canvas::Modal);
    // The Enter key closes the dialog, and also begins a ranked match.
    SitOutDoubleTap(view->buttonStartRankMatch->object->GetOrAdd<CanvasGroup>()).EndWith(this).Ignore();
    co_return;
  }
  CloseFor([start = handler.StartFreeMatch, match = UserData::I()->GetCurrentFreeMatch()] { start(*match); });
}

void BattleMenuPresenter::CloseFor(std::function<void()> newChoice) {
  choice = std::move(newChoice);
  FooterView::SetButtonInteractable(false);
  OnPressBackKey();
}

void BattleMenuPresenter::OnPressBackKey() {
  FooterView::ResetToggleByBackKey();
  CloseView().Ignore();
}

void BattleMenuPresenter::OnFooterButtonOff(FooterButtonType type) {
  if (type == FooterButtonType::Battle) CloseView().Ignore();
}

}  // namespace Qel
