/*
 * Connects the controls of one scene to a status text and fills a long ranking. OnStart subscribes
 * to the controls once; after that they call back, and their messages go through Tell, which both
 * shows and logs them. FillRow writes a row of the ranking when the list asks for it, and
 * FollowOrientation divides the screen between the cards and the ranking.
 */
#include "examples/controls/Showroom.h"

#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/ui/controls/Toggle.h"

namespace Qel {
namespace {

const Registered<Showroom> registered;

constexpr int GangCount = 100'000;
constexpr std::array Towns = {"真夜中の", "裏通りの", "港町の", "電光の", "地下鉄の", "黄昏の", "無敵の"};
constexpr std::array Beasts = {"カラス", "オオカミ", "黒猫", "コブラ", "スズメバチ"};

}  // namespace

void Showroom::Fields(FieldVisitor& f) {
  f("cards", cards);
  f("ranking", ranking);
  f("status", status);
  f("go", go);
  f("ask", ask);
  f("volume", volume);
  f("fan", fan);
  f("percent", percent);
  f("gangName", gangName);
  f("pad", pad);
  f("town", town);
  f("dialog", dialog);
}

void Showroom::OnStart() {
  go->onClick.Add(this, [this] { Tell("出撃！"); });
  ask->onClick.Add(this, &Showroom::OpenDialog);
  volume->onValueChanged.Add(this, &Showroom::ShowVolume);
  gangName->onEndEdit.Add(this, [this](const std::string& name) { Tell("名前：" + name); });
  pad->recognized.Add(this, &Showroom::Tell);
  town->onValueChanged.Add(this, [this](int index) { Tell("行き先：" + town->Options()[index]); });
  for (const Ref<Toggle>& toggle : object->GetAllInChildren<Toggle>()) {
    toggle->onValueChanged.Add(this, [this, toggle](bool on) {
      Tell(toggle->object->GetInChildren<Text>()->GetText() + (on ? "：オン" : "：オフ"));
    });
  }

  // Subscribed before the items are set, so that no row is asked for without a listener.
  ranking->onUpdateRow.Add(this, &Showroom::FillRow);
  ranking->ResetItems(GangCount);
  Screen::I()->reshaped.Add(this, &Showroom::FollowOrientation);
  // The events report only later changes, so the first layout and the first volume are set by
  // hand.
  FollowOrientation();
  ShowVolume(volume->Value());
}

void Showroom::Tell(const std::string& news) {
  status->SetText(news);
  Log::Info("{}", news);
}

void Showroom::FollowOrientation() {
  constexpr float ListShare = 0.32f;
  constexpr float CardsShareSideways = 0.55f;
  const bool isUpright = Screen::I()->Orientation() == ScreenOrientation::Portrait;
  // Upright, the cards get 68% of the height and the ranking 32%; sideways, they split the width
  // 55 to 45.
  cards->SetAnchors(isUpright ? Anchors{{0, ListShare}, {1, 1}} : Anchors{{0, 0}, {CardsShareSideways, 1}});
  ranking->Rectangle().SetAnchors(isUpright ? Anchors{{0, 0}, {1, ListShare}}
                                            : Anchors{{CardsShareSideways, 0}, {1, 1}});
}

void Showroom::ShowVolume(float value) {
  percent->SetText(fmt::format("{}", value));
  fan->SetFillAmount(value / 100);
}

void Showroom::OpenDialog() {
  const Ref<SceneObject> opened = Instantiate(dialog, object);
  opened->GetInChildren<Button>()->onClick.Add(this, [opened] { Destroy(opened); });
}

void Showroom::FillRow(RowHolder& row) {
  const SceneObject& parts = *row.root->object;
  const int index = row.itemIndex;
  const auto write = [&parts](std::string_view part, const std::string& text) {
    parts.FindChild(part)->Get<Text>()->SetText(text);
  };
  write("Rank", fmt::format("{}<size=26>位</size>", index + 1));
  // Seven towns and five beasts share no divisor, so a name comes back only after 35 rows. Index 8
  // takes town 1 and beast 3.
  write("Gang", std::string(Towns[index % Towns.size()]) + Beasts[index % Beasts.size()]);
  write("Loot", fmt::format("{}万円", GangCount - index));

  Event<>& clicked = parts.Get<Button>()->onClick;
  // A row may have shown another item before, so the listener for that item has to go first. The
  // index is captured by value, because the row can move on to yet another item.
  clicked.RemoveAll();
  clicked.Add(this, [this, index] { Tell(fmt::format("{}位（行は{}個）", index + 1, ranking->VisibleCount())); });
}

}  // namespace Qel
