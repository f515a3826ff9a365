/*
 * Keeps whole answers of the home server and turns them into what battles and screens need. The
 * loaders get a shared copy of an answer, or null, from Fetch, and the getters read that copy
 * without a request. SaveBattleChat and UpdateBulletGachaPlayTime bring the kept data up to date
 * without fetching it again. When HomeRequest raises ForgetUser, ClearAll stops the pending
 * changes and empties the lists, the chat and the local notifications.
 */
#include "online/user/UserData.h"

#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"

namespace Qel {
namespace {

const Registered<UserData> registered;

constexpr size_t GreetingCount = 4;

// Null if the call fails.
template <class Rpc>
Task<std::shared_ptr<typename Rpc::Res>> Fetch(HomeRequestOption option = HomeRequestOption::Cancellation()) {
  const auto response = co_await HomeRequest::I()->Send<Rpc>(std::move(option), {});
  // The body is copied into shared ownership because the callers keep it after the response is
  // gone.
  co_return response.Succeeded() ? std::make_shared<typename Rpc::Res>(response.Body()) : nullptr;
}

std::vector<::common::BattleChat> PresetsOfType(const ::Home::GetBattleChat::Res* all,
                                                ::common::BattleChat::Type type) {
  if (!all) return {};
  std::vector<::common::BattleChat> presets;
  for (const ::common::BattleChat& preset : all->battlechat()) {
    if (preset.type() == type) presets.push_back(preset);
  }
  // Stable, so presets with an equal index stay in the order of the answer.
  std::ranges::stable_sort(presets, {}, &::common::BattleChat::index);
  return presets;
}

}  // namespace

void UserData::OnCreate() { HomeRequest::I()->ForgetUser.Add(this, &UserData::ClearAll); }

void UserData::ClearAll() {
  // The changes are cancelled before the lists are cleared, so none goes on to edit them. The
  // vector is emptied first, so a call to Keep during the loop can't alter what is being walked.
  for (const Task<>& change : std::exchange(changes, {})) change.Cancel();
  Ticket->Clear();
  Gang->Clear();
  Bullet->Clear();
  Magazine->Clear();
  Vault->Clear();
  Config->Clear();
  battleChatList = nullptr;
  // Only this reference is dropped; a screen that has already taken the answer can go on reading
  // it.
  localNotification = nullptr;
}

Task<bool> UserData::LoadBattleChat(bool forceReload, HomeRequestOption option) {
  // The result is assigned directly, so a forced reload that fails leaves null and the old presets
  // are lost.
  if (forceReload || !battleChatList) battleChatList = co_await Fetch<::Home::GetBattleChat>(std::move(option));
  co_return battleChatList != nullptr;
}

Task<bool> UserData::SaveBattleChat(std::vector<::common::BattleChat> list) {
  ::Home::SetBattleChat::Req request;
  request.mutable_battlechat()->Assign(list.begin(), list.end());
  // The request is not moved from, since its list is needed again once the server has accepted it.
  const auto response =
      co_await HomeRequest::I()->Send<::Home::SetBattleChat>(HomeRequestOption::Cancellation(), request);
  if (response.Failed()) co_return false;
  // Built anew from the accepted request, so it also works when no presets were loaded before.
  battleChatList = std::make_shared<::Home::GetBattleChat::Res>();
  *battleChatList->mutable_battlechat() = request.battlechat();
  co_return true;
}

std::optional<std::vector<::common::BattleChat>> UserData::GetBattleChatList() const {
  // Tells "not loaded" apart from an empty vector, which means that the answer held no presets.
  if (!battleChatList) return std::nullopt;
  return std::vector(battleChatList->battlechat().begin(), battleChatList->battlechat().end());
}

std::vector<Game::Chat::Data> UserData::GetGreetingChat() const {
  std::vector<Game::Chat::Data> greetings;
  for (const auto& preset : PresetsOfType(battleChatList.get(), ::common::BattleChat::MESSAGE)) {
    // Counts the phrases found, not the presets read: if the second of five presets has no row,
    // the other four still fill the four places.
    if (greetings.size() == GreetingCount) break;
    const auto* phrase = BattleChatCatalog::I()->FindById(preset.id());
    if (phrase) greetings.push_back({phrase->id(), Game::Chat::Type::Greeting, BattleChatExt::Message(*phrase)});
  }
  return greetings;
}

std::vector<Game::Chat::Data> UserData::GetEmotion() const {
  std::vector<Game::Chat::Data> emotions;
  for (const auto& preset : PresetsOfType(battleChatList.get(), ::common::BattleChat::EMOTION)) {
    const auto* emote = BattleEmotionCatalog::I()->FindById(preset.id());
    // An emotion carries the row's type, where a greeting carries the row's id.
    if (emote) emotions.push_back({emote->type(), Game::Chat::Type::Emotion, BattleEmotionExt::Name(*emote)});
  }
  return emotions;
}

Task<bool> UserData::LoadCurrentMatch(bool forceReload) {
  if (forceReload || !currentMatch) currentMatch = co_await Fetch<::Home::GetCurrentMatch>();
  co_return currentMatch != nullptr;
}

std::shared_ptr<const ::Home::GetCurrentMatch_Res_RankMatch> UserData::GetCurrentRankMatch() const {
  if (!currentMatch || !currentMatch->has_rankmatch()) return nullptr;
  // The pointer aims at the part but shares ownership of the whole answer, so it stays valid when
  // a reload replaces currentMatch.
  return {currentMatch, &currentMatch->rankmatch()};
}

std::shared_ptr<const ::Home::GetCurrentMatch_Res_FreeMatch> UserData::GetCurrentFreeMatch() const {
  if (!currentMatch || !currentMatch->has_freematch()) return nullptr;
  return {currentMatch, &currentMatch->freematch()};
}

int64_t UserData::GetAvailableDollar() const { return currentMatch ? currentMatch->availabledollar() : 0; }

Task<bool> UserData::LoadInformation(bool forceReload) {
  if (information && !forceReload) co_return true;
  // Held in a local first, so a failure doesn't overwrite the old news. The result is then false
  // although GetInformation may still return something.
  const auto fetched = co_await Fetch<::Home::GetInformation>();
  if (fetched) information = fetched;
  co_return fetched != nullptr;
}

Task<bool> UserData::LoadLocalNotification(bool forceReload) {
  LoadSet tables = {LocalNotificationCatalog::I(), Texts(TextType::TextNotification)};
  // Only tables that are not yet loaded are requested; with both present the loader isn't called.
  std::erase_if(tables, [](const Ref<ParamBase>& table) { return table->IsLoaded(); });
  if (!tables.empty()) co_await MasterDataHelper::I()->Load(std::move(tables), {.showUi = true, .throws = true});

  if (forceReload || !localNotification) localNotification = co_await Fetch<::Home::GetLocalNotification>();
  co_return localNotification != nullptr;
}

void UserData::UpdateBulletGachaPlayTime(int32_t gachaId, int64_t now) {
  if (!localNotification) return;
  for (auto& gacha : *localNotification->mutable_regularfreebulletgacha()) {
    // Edits the kept answer in place, so whoever got it from GetLocalNotification sees the new
    // date too. An unknown gacha changes nothing.
    if (gacha.gachaid() == gachaId) return gacha.set_lastdate(now);
  }
}

}  // namespace Qel
