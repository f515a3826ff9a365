/*
 * Swaps a name plate for a message box and back, and keeps both above a gang in the 3D scene.
 * ShowSpeechText opens the box and starts a timer that FrameStep runs down until the plate
 * returns. The offset from the gang comes from a loaded asset, chosen by the gang's place or by
 * the gang itself, and isFixedPosition, which Setup stores, decides which.
 */
#include "home/team/TeamChatBalloon.h"

#include "assets/ResourceManager.h"
#include "battle/hud/floats/FollowTransform3DTo2D.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/Text.h"
#include "home/stage/HomePlayer.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "ui/framework/widgets/VoiceIconControl.h"

namespace Qel {
namespace {

const Registered<TeamChatBalloon> registered;

constexpr const char* CHAT_BALLOON_SETTING_PATH = "System/HomeChatBalloonSettings";
constexpr float SpeechSeconds = 2;

}  // namespace

void TeamChatBalloon::Fields(FieldVisitor& f) {
  f("userNameRoot", userNameRoot);
  f("userNameText", userNameText);
  f("playerIconImage", playerIcon.image);
  f("profileButton", profileButton);
  f("readyText", readyText);
  f("preparationText", preparationText);
  f("leaderIconImage", leaderIconImage);
  f("voiceIconControl", voiceIconControl);
  f("messageRoot", messageRoot);
  f("messageText", messageText);
}

FollowTransform3DTo2D& TeamChatBalloon::Follower() const { return *object->Get<FollowTransform3DTo2D>(); }

Task<> TeamChatBalloon::Setup(Ref<HomePlayer> homePlayer, bool isFixedPosition) {
  // Stored before SetGang runs, because SetGang reads it and loads no height for a fixed position.
  this->isFixedPosition = isFixedPosition;
  ShowMessage(false);
  voiceIconControl->Initialize(homePlayer->userId);
  SetGang(static_cast<int32_t>(homePlayer->character.characterId));
  if (isFixedPosition) {
    const auto settings =
        co_await ResourceManager::I()->GetOrLoadAsset<ChatBalloonSettings>(CHAT_BALLOON_SETTING_PATH, "asset");
    // The load may outlast the balloon or the player, so both are checked before either is used
    // again.
    if (!IsAlive() || !homePlayer) co_return;
    if (settings) Follower().worldPositionOffset = settings->GetChatBalloonPosition(homePlayer->place);
  }
  Follower().Setup(homePlayer->object);
}

void TeamChatBalloon::SetPlayerName(const std::string& name) const { userNameText->SetText(name); }

void TeamChatBalloon::SetPlayerIcon(int32_t iconId) {
  const auto* icon = ProfileIconCatalog::I()->FindById(iconId);
  playerIcon.Load(icon ? ProfileIconExt::ImagePath(*icon) : "");
}

void TeamChatBalloon::SetGang(int32_t gangId) {
  const auto* record = Game::Character::Master::GetRecordById(static_cast<Game::CharacterId>(gangId));
  if (isFixedPosition || !record) return;
  // Without this, the height of an earlier gang could arrive last and replace that of the current
  // one.
  loadingHeight.Cancel();
  loadingHeight = ResourceManager::I()->GetOrLoadAsset<HomeGangSettings>(
      record->HomeSettingsPath(), "asset", this, [this](const AssetRef<HomeGangSettings>& settings) {
        if (settings) Follower().worldPositionOffset = Axis::Up * settings->chatBalloonHeight;
      });
}

void TeamChatBalloon::SetReady(bool ready) const {
  readyText->SetActive(ready);
  preparationText->SetActive(!ready);
}

void TeamChatBalloon::SetLeader(bool leader) const { leaderIconImage->SetActive(leader); }

void TeamChatBalloon::ShowSpeechText(const std::string& speech) {
  if (speech.empty()) return;
  // The frame around the text is measured before the box changes, so that it can be added again to
  // the new height.
  const Vec2 margins = messageRoot->Size() - messageText->Rectangle().Size();
  const float widest = messageText->Rectangle().Size().x;
  // Three short lines give the greatest text height. If they measure 90 and the margins 20, a text
  // of 60 makes the box 80 high and one of 150 makes it 110.
  const float highest = messageText->PreferredSizeOf("1\n2\n3").y;
  messageText->SetText(speech);
  const Vec2 size = messageText->PreferredSizeOf(speech, widest);
  messageRoot->SetSizeDelta({messageRoot->Size().x, std::min(size.y, highest) + margins.y});
  // A new speech during an old one replaces it and gets the full time again.
  speechSecondsLeft = SpeechSeconds;
  ShowMessage(true);
}

void TeamChatBalloon::ShowMessage(bool on) const {
  messageRoot->object->SetActive(on);
  userNameRoot->SetActive(!on);
}

void TeamChatBalloon::FrameStep() {
  if (speechSecondsLeft <= 0) return;
  speechSecondsLeft -= Time::UnscaledDelta();
  if (speechSecondsLeft <= 0) ShowMessage(false);
}

}  // namespace Qel
