// What the members of a home team say to each other.

#include "engine/text/Unicode.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamChatSender.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"

namespace Qel {

std::vector<::common::TeamChat> TeamManager::TeamChatList() const {
  if (!team) return {};
  return {team->teamchat().begin(), team->teamchat().end()};
}

Task<bool> TeamManager::SendTeamChat(std::string message) {
  ::common::TeamChat chat;
  chat.set_message(std::move(message));
  return SendTeamChatInternal(std::move(chat), /*dontShowLoading=*/false);
}

Task<bool> TeamManager::SendBattleChat(int32_t battleChatId) {
  ::common::TeamChat chat;
  chat.set_battlechatid(battleChatId);
  return SendTeamChatInternal(std::move(chat), /*dontShowLoading=*/false);
}

Task<bool> TeamManager::SendBattleEmotion(int32_t battleEmotionId) {
  ::common::TeamChat chat;
  chat.set_battleemotionid(battleEmotionId);
  return SendTeamChatInternal(std::move(chat), /*dontShowLoading=*/true);
}

Task<bool> TeamManager::SendHomeReaction(int32_t reactionIndex) {
  ::common::TeamChat chat;
  chat.set_homereactionidx(reactionIndex);
  return SendTeamChatInternal(std::move(chat), /*dontShowLoading=*/true);
}

Task<bool> TeamManager::SendSystemChat(int32_t systemChatId) {
  ::common::TeamChat chat;
  chat.set_systemchatid(systemChatId);
  return SendTeamChatInternal(std::move(chat), /*dontShowLoading=*/false);
}

Task<bool> TeamManager::SendTeamChatInternal(::common::TeamChat chat, bool dontShowLoading) {
  const ::common::Profile& profile = UserManager::I()->User().profile();
  chat.set_userid(profile.userid());
  chat.set_username(profile.name());
  chat.set_icon(profile.icon());
  chat.set_date(ServerDateTime::I()->NowUnixTime());

  ::Home::SendTeamChat::Req request;
  *request.mutable_chat() = chat;
  HomeRequestOption option = HomeRequestOption::Cancellation();
  option.dontShowLoading = dontShowLoading;
  const auto response = co_await HomeRequest::I()->Send<::Home::SendTeamChat>(std::move(option), std::move(request));
  if (response.Failed()) co_return false;
  AddTeamChatLog(chat);
  OnTeamChatReceived(chat);
  co_return true;
}

void TeamManager::ReceiveChat(const ::TeamChatReceived& push) {
  if (!team || push.teamid() != TeamId()) return;
  AddTeamChatLog(push.chat());
  OnTeamChatReceived(push.chat());
}

void TeamManager::AddTeamChatLog(const ::common::TeamChat& chat) {
  if (!team || !(chat.has_message() || chat.has_battlechatid() || chat.has_systemchatid())) return;
  const int most = std::max(TeamChatLogCountMax(), 0);
  auto& log = *team->mutable_teamchat();
  *log.Add() = chat;
  if (log.size() > most) log.erase(log.begin(), log.end() - most);
}

Task<bool> TeamChatSender::Send(std::string message) {
  NgWordCatalog::I()->CheckWord(message, /*isCheckInvalidChar=*/true);
  if (message.empty() || Unicode::Utf16Length(Unicode::Decode(message)) > MessageLimitSize) co_return false;
  co_return co_await TeamManager::I()->SendTeamChat(std::move(message));
}

}  // namespace Qel
