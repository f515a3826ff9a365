/*
 * Lists the game's news with their banners and records which of them the player has been shown.
 * Prepare builds the rows from the news in UserData and the ids in AnnounceSaveData. A row reports
 * its id through onShown when it is filled, and the presenter collects these ids. Both closing
 * buttons and the back key end in OnPressBackKey, which stores the collected ids before it closes
 * the view.
 */
#include "home/inbox/Announce.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/inbox/AnnounceSaveData.h"
#include "home/inbox/Transition.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/user/UserData.h"
#include "online/web/WebUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {

using News = ::Home::GetInformation_News;

namespace {

struct NewsRow {
  News news;
  AssetRef<Sprite> banner;  // may be null
  bool isNew = false;
};

}  // namespace

// One piece of news. It is as long as its text.
class AnnounceListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("bannerRoot", bannerRoot);
    f("bannerImage", bannerImage);
    f("bannerButton", bannerButton);
    f("detailInfoBlock", detailInfoBlock);
    f("titleText", titleText);
    f("contentText", contentText);
    f("newImage", newImage);
  }

  void Show(const NewsRow& row) {
    bannerRoot->SetActive(bool(row.banner));
    bannerImage->SetSprite(row.banner);
    transition = TransitionOf(row.news);
    detailInfoBlock->SetActive(bool(transition));
    titleText->SetText(row.news.title());
    contentText->SetText(row.news.body());
    newImage->SetActive(row.isNew);
    onShown(row.news.id());
  }

  Transition transition;  // of its banner
  Ref<Button> bannerButton;
  Event<int32_t> onShown;

 private:
  Ref<SceneObject> bannerRoot;
  Ref<SpriteImage> bannerImage;
  Ref<SceneObject> detailInfoBlock;  // tells that the banner leads somewhere
  Ref<Text> titleText;
  Ref<Text> contentText;
  Ref<SceneObject> newImage;
};

class AnnounceListView final : public RowList<NewsRow, AnnounceListItem> {};

namespace {

const Registered<AnnounceListItem, AnnounceListView, AnnounceView, AnnouncePresenter> registered;

}  // namespace

void AnnounceView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("listView", listView);
  f("closeButton", closeButton);
  f("backToGameButton", backToGameButton);
}

Task<> AnnouncePresenter::RunAsSingleView(UIOwner owner) {
  return UIManagerExtension::ShowUntilClosed<AnnouncePresenter>(
      UI::Canvas::Modal, HomeUI::ANNOUNCE, owner, [](const AnnouncePresenter& news) {
        // Both buttons have the same handler, so swapping them changes only what the player sees.
        news.view->closeButton->object->SetActive(false);
        news.view->backToGameButton->object->Parent()->SetActive(true);
      });
}

LoadSet AnnouncePresenter::RequiredMasterData() const { return {Texts(TextType::TextUIPresent)}; }

void AnnouncePresenter::Setup() {
  // It may come unasked, and a press on a banner leads away from the lobby.
  SitOutDoubleTapOnOpen(view);
  view->closeButton->onClick.Add(this, &AnnouncePresenter::OnPressBackKey);
  view->backToGameButton->onClick.Add(this, &AnnouncePresenter::OnPressBackKey);
  // The handlers have to be attached before a row's first Show; otherwise that news would not
  // count as displayed.
  view->listView->onRowMade.Add(this, [this](AnnounceListItem& row) {
    row.onShown.Add(this, [this](int32_t newsId) { displayedNewsIds.insert(newsId); });
    // The transition is read at the press, not here, because Show sets it for the news that the
    // row then holds.
    row.bannerButton->onClick.Add(this, [this, &row] { WhileBusy(*view, Follow(row.transition, this)); });
  });
}

Task<> AnnouncePresenter::Prepare() {
  const AnnounceSaveData seen = AnnounceSaveData::Load();
  std::vector<NewsRow> rows;
  if (const auto information = UserData::I()->GetInformation()) {
    std::vector<std::string> urls;
    for (const News& news : information->news()) {
      if (!news.bannerurl().empty()) urls.push_back(news.bannerurl());
    }
    auto banners = co_await WebUtility::LoadSprites(std::move(urls));
    for (const News& news : information->news()) {
      // Ids are carried over only for news that still exist, which keeps the stored list from
      // growing without end. With 1 and 2 stored and news 2 and 3 at hand, the set starts as {2},
      // and 3 joins it when its row is shown.
      if (seen.HasSeen(news.id())) displayedNewsIds.insert(news.id());
      // Whether it is new depends on what was stored before this visit, so showing the row doesn't
      // take the mark away at once.
      rows.push_back({news, banners[news.bannerurl()], !seen.HasSeen(news.id())});
    }
  } else {
    // Without any information the stored ids are kept whole. Otherwise closing would save an empty
    // list, and all news would count as new again.
    displayedNewsIds.insert(seen.displayedNewsIds.begin(), seen.displayedNewsIds.end());
  }
  const Ref<HomeGangManager> gangs = HomeGangManager::I();
  // This test has to come before SetRows, which takes the contents of rows.
  if (!rows.empty() && !DialogHelper::SmartphoneMode() && gangs && gangs->Own)
    gangs->Own->Say(SoundDefine::VoiceGroupId::Menu_Event);
  view->listView->SetRows(std::move(rows));
}

void AnnouncePresenter::OnPressBackKey() {
  SaveLocalSaveData();
  view->SetInteractable(false);  // its button lies over those of the lobby, and would take the next press, too
  CloseView().Ignore();
}

void AnnouncePresenter::SaveLocalSaveData() const {
  // Loaded afresh so that saving keeps lastTimePopupOpened, which the login greeting writes just
  // before it opens this screen.
  AnnounceSaveData present = AnnounceSaveData::Load();
  const std::vector<int32_t> displayed(displayedNewsIds.begin(), displayedNewsIds.end());
  // Order doesn't matter: a stored 3, 1 equals the set {1, 3}, and nothing is written.
  if (std::ranges::is_permutation(present.displayedNewsIds, displayed)) return;
  present.displayedNewsIds = displayed;
  present.Save();
}

}  // namespace Qel
