/*
 * Lays out the rewards of a login campaign by day and marks how far the player has come. Prepare
 * stamps the days before today and leaves today's stamp to StampToday, which runs once the view
 * has opened, so that the player sees it appear along with its sound. Both count days from zero
 * through todayrewardindex.
 */
#include "home/inbox/LoginBonus7Days.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "ui/framework/widgets/DoubleTap.h"
#include "ui/framework/widgets/InterfaceSound.h"
#include "ui/framework/widgets/RewardIcon.h"

namespace Qel {

// One day's reward.
class LoginBonusDay final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("rewardIconImage", rewardIconImage);
    f("rewardNumText", rewardNumText);
    f("getImage", getImage);
    f("starObj", starObj);
    f("lockImage", lockImage);
  }

  void Show(const ::common::Reward& reward) const {
    rewardIconImage->Show(reward);
    rewardNumText->SetText(ProtocolEx::CountString(reward));
  }

  Ref<SceneObject> getImage;   // the stamp of a reward that the player has
  Ref<SceneObject> starObj;    // stands out
  Ref<SceneObject> lockImage;  // over what is for members

 private:
  Ref<RewardIcon> rewardIconImage;
  Ref<Text> rewardNumText;
};

namespace {

const Registered<LoginBonusDay, LoginBonus7DaysView, LoginBonus7DaysPresenter> registered;

}  // namespace

void LoginBonus7DaysView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("bannerImage", bannerImage.image);
  f("periodText", periodText);
  f("rewardItemList", rewardItemList);
  f("closeButton", closeButton);
  f("stampSound", stampSound);
}

LoadSet LoginBonus7DaysPresenter::RequiredMasterData() const { return LoadSets::Rewards(TextType::TextUIPresent); }

void LoginBonus7DaysPresenter::Setup() {
  view->closeButton->onClick.Add(this, [this] { CloseWith(); });
  // It comes unasked, under a finger that may be pressing something else.
  SitOutDoubleTapOnOpen(view);
  view->OnViewOpened.Add(this, [this] { StampToday(); });
}

// It doesn't wait for the banner, which may come from a slow server.
Task<> LoginBonus7DaysPresenter::Prepare() {
  view->bannerImage.LoadFromWeb(input->bannerurl());
  view->periodText->SetText(TextOf(TextUICommon::LOGIN_BONUS_7DAYS_PERIOD, input->startdate(), input->enddate()));

  const auto& days = view->rewardItemList;
  const int today = input->todayrewardindex();
  const int last = int(days.size()) - 1;
  // With seven items last is 6, so this holds from a todayrewardindex of 6 on.
  const bool hasAll = today >= last;
  // The shorter of the two lists sets the end: seven items and five rewards fill days 0 to 4 and
  // leave the other items untouched.
  for (int day = 0; day <= std::min(last, input->reward_size() - 1); ++day) {
    days[day]->Show(input->reward(day));
    // For a today of 2, days 0 and 1 are stamped here and day 2 alone gets the star. Once the last
    // day is reached, all filled days get it.
    days[day]->getImage->SetActive(day < today);
    days[day]->starObj->SetActive(hasAll || day == today);
    // The lock goes away for members, and for everybody once the last day is reached.
    days[day]->lockImage->SetActive(day == last && !hasAll && !UserManager::I()->IsVipUser());
  }
  return {};
}

void LoginBonus7DaysPresenter::StampToday() const {
  const int today = input->todayrewardindex();
  // The index comes from the server and may lie outside the list; then no stamp is set, but the
  // sound still plays.
  if (today >= 0 && today < std::ssize(view->rewardItemList)) view->rewardItemList[today]->getImage->SetActive(true);
  InterfaceSound::Play(view->stampSound);
}

}  // namespace Qel
