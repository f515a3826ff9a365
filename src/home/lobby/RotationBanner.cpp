/*
 * Fills the lobby's banner strip from the information held in UserData and turns its pages on a
 * timer. Prepare drops and sorts the records, clones a page for each from the view's inactive
 * original, and ties the pages' lock to the team's events. A page then works by itself: it loads
 * its picture, fades in, and follows its transition when pressed. FrameStep and the page change
 * handler share one timer.
 */
#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/tween/Ease.h"
#include "home/inbox/Transition.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "online/web/WebTextureCache.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/screens/Presenter.h"
#include "ui/framework/widgets/Paging.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {
namespace {

using BannerRecord = ::Home::GetInformation::RotationBanner;

Task<AssetRef<Sprite>> LoadBanner(std::string url) {
  const auto texture =
      co_await WebTextureCache::I()->LoadTexture(WebUtility::GetWebURL(std::move(url)), /*forceReload=*/false);
  // A missing texture gives a null sprite instead of an exception.
  co_return texture ? MakeAsset<Sprite>(texture) : nullptr;
}

// One page of the strip.
class RotationBanner final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("picture", picture.image); }
  void Show(const BannerRecord& banner) {
    // Set before the page can be pressed or locked, since the click handler and SetLocked both
    // read it.
    transition = TransitionOf(banner);
    picture.Show(LoadBanner(banner.bannerurl()));
    FadeIn().EndWith(this).Ignore();
    object->Get<Button>()->onClick.Add(this, [this] {
      // A press is ignored while an earlier one is still being followed, so a double tap doesn't
      // start the transition twice.
      if (following.IsDone()) following = Follow(transition, StateHomeOnline::Running()).EndWith(this);
    });
  }
  // A locked page still opens what is on the web.
  void SetLocked(bool isLocked) const { object->Get<Button>()->SetInteractable(!isLocked || !transition.screen); }

 private:
  Task<> FadeIn() {
    constexpr float Seconds = 0.2f;
    // Transparent before the wait, or the picture would flash at full strength when it arrives.
    picture.image->SetAlpha(0);
    co_await picture.Loading();
    co_await Animate(this, Seconds, Ease::Linear, [this](float alpha) { picture.image->SetAlpha(alpha); });
  }

  Transition transition;
  Task<> following;
  PictureSlot picture;
};

class RotationBannerView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override {
    BaseView::Fields(f);
    f("pages", pages);
    f("original", original);
  }

  Ref<PageScrollView> pages;
  Ref<RotationBanner> original;  // an inactive page
};

// The strip of banners in the lobby: one page for each that is current, the most important first. It turns to the next
// page by itself, and waits anew when the player has turned one.
class RotationBannerPresenter final : public UnitPresenter<RotationBannerView> {
 public:
  void FrameStep() override {
    constexpr float Interval = 5;
    time += Time::UnscaledDelta();
    // A hidden strip keeps its elapsed time. If more than 5 seconds have added up, it turns in the
    // first frame in which it is visible again.
    if (time < Interval || !view->IsVisible()) return;
    time = 0;
    view->pages->ShiftSelection(1, /*loop=*/true);
  }

 private:
  bool IsSupportBackKey() const override { return false; }
  void Setup() override {
    view->pages->OnChangeSelection.Add(this, [this] { time = 0; });
  }
  Task<> Prepare() override {
    const auto information = UserData::I()->GetInformation();
    std::vector<BannerRecord> banners;
    if (information) banners.assign(information->rotationbanner().begin(), information->rotationbanner().end());
    std::erase_if(banners, [](const BannerRecord& banner) {
      return !ServerDateTime::I()->Between(banner.startdate(), banner.enddate(), /*equal=*/true);
    });
    // This is also the way out when there is no information at all: the strip isn't opened, rather
    // than shown empty.
    if (banners.empty()) throw OpenViewCancelledException();
    // Priorities 1, 3, 3, 2 become 3, 3, 2, 1. The sort is stable, so the two 3s keep the server's
    // order.
    std::ranges::stable_sort(banners, std::greater(), &BannerRecord::priority);
    for (const BannerRecord& banner : banners) {
      const Ref<RotationBanner> page =
          Instantiate(*view->original->object, view->original->object->Parent())->Get<RotationBanner>();
      // The copy is as inactive as its original, which stays behind as the pattern for the next
      // one.
      page->object->SetActive(true);
      page->Show(banner);
    }

    // A player who is ready has to be in the lobby when the team's battle begins.
    const Ref<TeamManager> team = TeamManager::I();
    const auto lock = [this, team] {
      const bool isReady = team->IsPlayerReady(UserManager::I()->UserId());
      for (const Ref<RotationBanner>& page : view->pages->object->GetAllInChildren<RotationBanner>())
        page->SetLocked(isReady);
    };
    // The events report later changes only, and the player may be ready already when the strip
    // opens.
    lock();
    team->OnTeamChanged.Add(this, lock);
    team->OnTeamMemberChangedPreparation.Add(this, lock);
    co_return;
  }

  float time = 0;
};

const Registered<RotationBanner, RotationBannerView, RotationBannerPresenter> registered;

}  // namespace
}  // namespace Qel
