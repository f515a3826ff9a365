#include "home/team/TeamChat.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/tween/Tweener.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamChatSender.h"
#include "online/team/TeamManager.h"
#include "online/team/VoiceChatManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/Captions.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

// Who said what, and when. As high as the text needs.
class TeamChatLogListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("playerIconImage", playerIcon.image);
    f("playerNameText", playerNameText);
    f("timeText", timeText);
    f("messageText", messageText);
    f("messageLayout", messageLayout);
    f("normalChatColor", normalChatColor);
    f("systemChatColor", systemChatColor);
    f("messageTextMinWidth", messageTextMinWidth);
    f("messageTextMaxWidth", messageTextMaxWidth);
    f("messageItemHeight", messageItemHeight);
  }

  void Show(const ::common::TeamChat& chat) {
    const auto* icon = ProfileIconCatalog::I()->FindById(chat.icon());
    playerIcon.Load(icon ? ProfileIconExt::ImagePath(*icon) : "");
    playerNameText->SetText(chat.username());
    timeText->SetText(ServerDateTime::FromUnixTimeToStringHHmm(chat.date()));

    const std::string message = TeamChatExt::Message(chat);
    messageText->SetText(message);
    messageText->SetColor(chat.has_systemchatid() ? systemChatColor : normalChatColor);
    const float padding = messageLayout->Size().x - messageText->Rectangle().Size().x;
    const float width = messageText->PreferredSizeOf(message, messageTextMaxWidth).x;
    messageLayout->SetSize(0, std::clamp(width, messageTextMinWidth, messageTextMaxWidth) + padding);
  }
  float CalcItemHeight(const ::common::TeamChat& chat) const {
    return messageItemHeight + messageText->PreferredSizeOf(TeamChatExt::Message(chat), messageTextMaxWidth).y;
  }

 private:
  PictureSlot playerIcon;
  Ref<Text> playerNameText;
  Ref<Text> timeText;
  Ref<Text> messageText;
  Ref<RectTransform> messageLayout;  // the balloon around the text
  Color normalChatColor;
  Color systemChatColor;
  float messageTextMinWidth = 0;
  float messageTextMaxWidth = 0;
  float messageItemHeight = 69;  // without the text
};

class TeamChatLogListView final : public RowList<::common::TeamChat, TeamChatLogListItem> {
 public:
  void Fields(FieldVisitor& f) override {
    RowList::Fields(f);
    f("chatItemPrefab", chatItemPrefab);
  }

 private:
  float FirstLengthOf(int index) const override { return chatItemPrefab->CalcItemHeight(Data()[index].value); }

  Ref<TeamChatLogListItem> chatItemPrefab;  // measures the texts
};

namespace {

const Registered<TeamChatPanel, TeamChatLogListItem, TeamChatLogListView, TeamChatView, TeamChatPresenter> registered;

}  // namespace

void TeamChatPanel::OnCreate() {
  object->Get<Tweener>()->onFinished.Add(this, [this] { object->SetActive(isOpen); });
}

void TeamChatPanel::OnDisable() {
  if (UIManager::I()) UIManager::I()->UnregisterBackKeyHandler(this);
}

void TeamChatPanel::SetOpen(bool open) {
  if (std::exchange(isOpen, open) == open) return;
  object->SetActive(true);
  object->Get<Tweener>()->PlayFromBeginning(open);
  open ? UIManager::I()->RegisterBackKeyHandler(this) : UIManager::I()->UnregisterBackKeyHandler(this);
}

void TeamChatView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("chatLogPanel", chatLogPanel);
  f("battleChatPanel", battleChatPanel);
  f("log", log);
  f("shortcutButtons", shortcutButtons);
  f("logButton", logButton);
  f("battleChatButton", battleChatButton);
  f("voiceChatButton", voiceChatButton);
  f("sendChatButton", sendChatButton);
  f("chatInputField", chatInputField);
  f("voiceImage", voiceImage);
  f("iconVoiceOnSprite", iconVoiceOnSprite);
  f("iconVoiceOffSprite", iconVoiceOffSprite);
}

void TeamChatView::Toggle(const Ref<TeamChatPanel>& panel) const {
  const Ref<TeamChatPanel>& other = panel == chatLogPanel ? battleChatPanel : chatLogPanel;
  panel->SetOpen(!panel->IsOpen());
  other->SetOpen(false);
}

void TeamChatView::ShowVoice(bool isOn) const { voiceImage->SetSprite(isOn ? iconVoiceOnSprite : iconVoiceOffSprite); }

LoadSet TeamChatPresenter::RequiredMasterData() const {
  return {BattleChatCatalog::I(),  BattleEmotionCatalog::I(), SystemChatCatalog::I(),     NgWordCatalog::I(),
          ProfileIconCatalog::I(), Texts(TextType::TextChat), Texts(TextType::TextUITeam)};
}

void TeamChatPresenter::Setup() {
  view->logButton->onClick.Add(this, [this] {
    view->Toggle(view->chatLogPanel);
    if (view->chatLogPanel->IsOpen()) ShowLog();
  });
  view->battleChatButton->onClick.Add(this, [this] {
    view->Toggle(view->battleChatPanel);
    if (view->battleChatPanel->IsOpen()) ShowShortcuts();
  });
  view->sendChatButton->onClick.Add(this, [this] { Send().EndWith(this).Ignore(); });
  // The next line can follow at once.
  view->chatInputField->onSubmit.Add(this, [this] {
    Send().EndWith(this).Ignore();
    view->chatInputField->BeginEditing();
  });
  for (int slot = 0; slot < std::ssize(view->shortcutButtons); ++slot)
    view->shortcutButtons[slot]->onClick.Add(this, [slot] { SayShortcut(slot); });
  TeamManager::I()->OnTeamChatReceived.Add(this, &TeamChatPresenter::AddToLog);

  const Ref<VoiceChatManager> voices = VoiceChatManager::I();
  view->voiceChatButton->onClick.Add(this, [voices] { voices->SwitchVoiceChatMute(); });
  for (Event<int64_t>* change : {&voices->OnVoiceChatMemberJoined, &voices->OnVoiceChatMemberLeft})
    change->Add(this, [this](int64_t) { ShowVoice(); });
  voices->OnVoiceChatMute.Add(this, [this](int64_t, bool) { ShowVoice(); });
  const Ref<TeamManager> team = TeamManager::I();
  team->OnTeamChanged.Add(this, &TeamChatPresenter::ShowVoice);
  team->OnTeamMemberJoined.Add(this, [this](const auto&) { ShowVoice(); });
  team->OnTeamMemberLeft.Add(this, [this](int64_t) { ShowVoice(); });
}

Task<> TeamChatPresenter::Prepare() {
  ShowVoice();
  // The chat opens by itself, perhaps while the player presses a button.
  co_await UserData::I()->LoadBattleChat(/*forceReload=*/false, HomeRequestOption::CancellationInBackground());
}

// Alone in the team, the player has no voice chat.
void TeamChatPresenter::ShowVoice() const {
  view->ShowVoice(!VoiceChatManager::I()->IsMuteUser(UserManager::I()->UserId()));
  view->voiceChatButton->SetInteractable(VoiceChatManager::I()->CanUseVoiceChat());
}

// A text that is refused stays in the field.
Task<> TeamChatPresenter::Send() {
  const std::string message = view->chatInputField->GetText();
  if (message.empty() || std::exchange(isSending, true)) co_return;
  const Finally unlock([this] { isSending = false; });
  if (co_await TeamChatSender::Send(message) && view->chatInputField->GetText() == message)
    view->chatInputField->SetText("");
}

std::optional<::common::BattleChat> TeamChatPresenter::ShortcutOf(int slot) {
  const auto list = UserData::I()->GetBattleChatList();
  if (!list) return std::nullopt;
  const auto entry = std::ranges::find(*list, slot, &::common::BattleChat::index);
  return entry == list->end() ? std::nullopt : std::optional(*entry);
}

// The player may have changed them in the settings.
void TeamChatPresenter::ShowShortcuts() const {
  for (int slot = 0; slot < std::ssize(view->shortcutButtons); ++slot) {
    std::string caption = "-";
    if (const auto shortcut = ShortcutOf(slot)) {
      const auto* emote = BattleEmotionCatalog::I()->FindById(shortcut->id());
      const auto* phrase = BattleChatCatalog::I()->FindById(shortcut->id());
      if (shortcut->type() == ::common::BattleChat::EMOTION && emote) caption = BattleEmotionExt::Name(*emote);
      if (shortcut->type() == ::common::BattleChat::MESSAGE && phrase) caption = BattleChatExt::Message(*phrase);
    }
    CaptionOf(*view->shortcutButtons[slot]).SetText(caption);
  }
}

void TeamChatPresenter::SayShortcut(int slot) {
  const auto shortcut = ShortcutOf(slot);
  if (!shortcut) return;
  if (shortcut->type() == ::common::BattleChat::EMOTION && BattleEmotionCatalog::I()->FindById(shortcut->id()))
    TeamManager::I()->SendBattleEmotion(shortcut->id()).Ignore();
  if (shortcut->type() == ::common::BattleChat::MESSAGE && BattleChatCatalog::I()->FindById(shortcut->id()))
    TeamManager::I()->SendBattleChat(shortcut->id()).Ignore();
}

void TeamChatPresenter::ShowLog() const {
  std::vector<::common::TeamChat> chats = TeamManager::I()->TeamChatList();
  std::erase_if(chats, [](const auto& chat) { return TeamChatExt::Message(chat).empty(); });
  view->log->SetRows(std::move(chats));
  view->log->SetNormalizedPosition(1, 0);
}

// Whoever reads older entries keeps them in sight.
void TeamChatPresenter::AddToLog(const ::common::TeamChat& chat) const {
  constexpr float AtNewest = 0.1f;
  if (!view->chatLogPanel->IsOpen() || TeamChatExt::Message(chat).empty()) return;
  const bool readsNewest = view->log->NormalizedPosition().y <= AtNewest;
  auto& data = view->log->Data();
  data.Append({{.value = chat}});
  while (data.Count() > std::max(TeamManager::TeamChatLogCountMax(), 0)) data.Remove(0, Freeze::EndEdge);
  if (readsNewest) view->log->SetNormalizedPosition(1, 0);
}

}  // namespace Qel
