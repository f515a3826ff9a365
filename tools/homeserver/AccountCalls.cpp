/*
 * Answers the calls by which a device reaches an account. The store holds keys of several kinds
 * that lead to a user id, and the kind decides what a code is good for: Login accepts a user code
 * or one that is just arriving by a transfer, and refuses a recovery code. A transfer takes three
 * calls in order: IssueTransferCode on the old device, TransferAccount on the new one, and the new
 * one's first Login, which completes it. A third-party sign-in likewise needs
 * GetThirdPartyAuthState before AuthThirdParty, and LinkThirdParty after that.
 */
#include "engine/base/Log.h"
#include "proto/home.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Input.h"
#include "tools/homeserver/NewAccount.h"
#include "tools/homeserver/Rewards.h"
#include "tools/homeserver/Rooms.h"

namespace Qel::Serving {
namespace {

constexpr size_t TransferCodeLength = 12;  // a person types it

// Only hashes are stored, so each device that is handed an account gets a new code.
std::string IssueUserCode(Call& call, int64_t userId) {
  const std::string code = NewSecret();
  call.store.AddKey(KeyKind::UserCode, code, userId);
  return code;
}

void ServerSource(Call& call, const ::Home::ServerSource::Req&, ::Home::ServerSource::Res& answer) {
  answer.set_webviewurl(call.site.url + "/");
  answer.set_assetbundleurl(call.site.url);
  answer.set_assetbundleencryptkey(call.site.contentKey);
}

void CheckMaintenance(Call& call, const ::Home::CheckMaintenance::Req&, ::Home::CheckMaintenance::Res& answer) {
  answer.set_ismaintenance(call.site.maintenance.has_value());
  answer.set_maintenancetext(call.site.maintenance.value_or(""));
}

void Register(Call& call, const ::Home::Register::Req& request, ::Home::Register::Res& answer) {
  // Checked first, so that a request with a bad name leaves the waiting recovery as it was.
  if (!IsName(request.name())) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a name has 1 to 8 characters");
  // Only a recovery is given up this way: an account that was played may still be reached from another device.
  if (const auto waiting = call.store.FindAccount(KeyKind::Recovery, request.cancelusercode())) {
    call.store.RemoveAccount(*waiting);
  }
  const int64_t userId = OpenAccount(call, request.name(), request.iconid());
  answer.set_userid(userId);
  answer.set_usercode(IssueUserCode(call, userId));
}

// The new device has proved that it holds its code. Only now do the other devices lose the account.
void CompleteTransfer(Store& store, int64_t userId, std::string_view userCode) {
  // The code itself is still stored as Transferred here. All three kinds are removed before it is
  // added as a user code, since a later removal would take the new key away too.
  for (const KeyKind kind : {KeyKind::TransferCode, KeyKind::Transferred, KeyKind::UserCode}) {
    store.RemoveKeys(kind, userId);
  }
  store.AddKey(KeyKind::UserCode, userCode, userId);
}

void Login(Call& call, const ::Home::Login::Req& request, ::Home::Login::Res& answer) {
  // A recovery code is no user code, so without this check the player would be told that the code
  // doesn't exist.
  if (call.store.FindAccount(KeyKind::Recovery, request.usercode())) {
    throw Refusal(::enm::ERROR_RECOVERY_ACCOUNT, "this account waits for a recovery");
  }
  if (const auto arriving = call.store.FindAccount(KeyKind::Transferred, request.usercode())) {
    CompleteTransfer(call.store, *arriving, request.usercode());
  }
  // Looked up after the transfer, which has just made a user code of the arriving one. In the
  // other order a new device's first login would be refused.
  const auto userId = call.store.FindAccount(KeyKind::UserCode, request.usercode());
  if (!userId) throw Refusal(::enm::ERROR_INVALID_USER_CODE, "no such user code");
  call.session.userId = *userId;
  call.store.EndOtherSessions(*userId, call.session);
  LeaveWaitingRoom(call, *userId);

  Assets assets(call.store, call.site, *userId);
  MarkActive(call.site.clock, assets.User());
  // Only the mark of activity has to be stored. The main cards are put into the answer's copy of
  // the user and worked out again at each login.
  assets.Save();
  *answer.mutable_user() = assets.User();
  *answer.mutable_user()->mutable_mainbullet() = assets.MainCards();
  Log::Info("home server: user {} logs in", *userId);
}

// A device without an account gets an empty one, which can't log in but can be used to write to support.
void ContactAccountRecovery(Call& call, const ::Home::ContactAccountRecovery::Req& request,
                            ::Home::ContactAccountRecovery::Res& answer) {
  answer.set_usercode(request.usercode());
  auto userId = call.store.FindAccount(KeyKind::UserCode, request.usercode());
  // A device that asks again with its recovery code gets the same empty account, and no second one
  // is opened.
  if (!userId) userId = call.store.FindAccount(KeyKind::Recovery, request.usercode());
  if (!userId) {
    userId = OpenAccount(call, "", 0);
    answer.set_usercode(NewSecret());
    // The key is stored as Recovery and not as UserCode, which is how Login tells such an account
    // from a playable one.
    call.store.AddKey(KeyKind::Recovery, answer.usercode(), *userId);
  }
  answer.set_userid(*userId);
  answer.set_inquirycode(call.store.Load<::common::User>(*userId).inquirycode());
}

void IssueTransferCode(Call& call, const ::Home::IssueTransferCode::Req&, ::Home::IssueTransferCode::Res& answer) {
  const int64_t userId = call.session.userId;
  answer.set_transfercode(NewSecret().substr(0, TransferCodeLength));
  // TransferAccount demands this name along with the code, so the player needs both on the new
  // device.
  answer.set_playername(call.store.Load<::common::User>(userId).profile().name());
  // The earlier code goes first, so only the newest one leads to the account.
  call.store.RemoveKeys(KeyKind::TransferCode, userId);
  call.store.RemoveKeys(KeyKind::Transferred, userId);  // also cancels a transfer begun with the earlier code
  call.store.AddKey(KeyKind::TransferCode, answer.transfercode(), userId);
}

// The code stays valid until the login with the new user code, because this answer may never reach the device's disk.
void TransferAccount(Call& call, const ::Home::TransferAccount::Req& request, ::Home::TransferAccount::Res& answer) {
  const auto userId = call.store.FindAccount(KeyKind::TransferCode, request.transfercode());
  if (!userId) throw Refusal(::enm::ERROR_TRANSFER_NOT_FOUND, "no such transfer code");
  if (call.store.Load<::common::User>(*userId).profile().name() != request.playername()) {
    throw Refusal(::enm::ERROR_TRANSFER_WRONG_NAME, "the code belongs to another name");
  }
  if (*userId == call.session.userId) throw Refusal(::enm::ERROR_TRANSFER_CANT_ITSELF_TRANSFER, "it is this account");
  answer.set_userid(*userId);
  answer.set_usercode(NewSecret());
  // It has a kind of its own, so that Login can tell the first arrival from an ordinary login and
  // take the account from the other devices at that moment.
  call.store.AddKey(KeyKind::Transferred, answer.usercode(), *userId);
}

void GetThirdPartyAuthState(Call& call, const ::Home::GetThirdPartyAuthState::Req&,
                            ::Home::GetThirdPartyAuthState::Res& answer) {
  answer.set_state(NewSecret());
  // The session keeps only the hash, and only of the latest state: a second call makes the first
  // sign-in void.
  call.session.signInState = HashOf(answer.state());
}

void AuthThirdParty(Call& call, const ::Home::AuthThirdParty::Req& request, ::Home::AuthThirdParty::Res& answer) {
  const std::optional<std::string> person = call.games.Redeem(request.code());
  // The exchange clears the stored state even when the comparison fails, so each state is good for
  // one attempt. After a refusal the client has to begin with a new state.
  if (HashOf(request.state()) != std::exchange(call.session.signInState, {}) || !person ||
      request.thirdpartytype() != ::enm::THIRD_PARTY_TYPE_GOOGLE) {
    throw Refusal(::enm::ERROR_AUTHENTICATION, "the sign-in is not valid");
  }
  // LinkThirdParty compares its request with this, so a session can link only the person it signed
  // in as.
  call.session.thirdPartyUserId = *person;
  answer.set_thirdpartyuserid(call.session.thirdPartyUserId);

  const auto userId = call.store.FindAccount(KeyKind::ThirdParty, answer.thirdpartyuserid());
  // Nobody has linked this person yet. The answer then has the id but no account, and the client
  // can go on to link one.
  if (!userId) return;
  const auto profile = call.store.Load<::common::User>(*userId).profile();
  auto& linked = *answer.mutable_thirdpartyinfo();
  // The device gets a user code of its own for the linked account, and still has to call Login
  // with it.
  linked.set_usercode(IssueUserCode(call, *userId));
  linked.set_userid(*userId);
  linked.set_playername(profile.name());
  linked.set_iconno(profile.icon());
  linked.set_battlerank(profile.battlerankid());
  linked.set_lastactivedate(profile.lastactivedate());
}

// The link is stored twice, as a key from the person to the account and as a record of the
// account. Both are cleared here, so that they can't disagree.
void Unlink(Call& call, int64_t userId) {
  call.store.RemoveKeys(KeyKind::ThirdParty, userId);
  call.store.Save(userId, ::Home::GetThirdParty::Res());
}

void LinkThirdParty(Call& call, const ::Home::LinkThirdParty::Req& request, ::Home::LinkThirdParty::Res&) {
  const std::string& person = request.thirdpartyuserid();
  // Before a sign-in the session's id is empty, and an empty request would match it; hence the
  // first test.
  if (person.empty() || person != call.session.thirdPartyUserId) {
    throw Refusal(::enm::ERROR_AUTHENTICATION, "this session has not signed in as that user");
  }
  // Keeps the link one to one. If person P was linked to account 1, and account 2 with person Q
  // now links P, then account 1 loses P and account 2 loses Q before the new key is added.
  if (const auto former = call.store.FindAccount(KeyKind::ThirdParty, person)) Unlink(call, *former);
  Unlink(call, call.session.userId);
  call.store.AddKey(KeyKind::ThirdParty, person, call.session.userId);

  ::Home::GetThirdParty::Res link;
  link.set_thirdpartytype(::enm::THIRD_PARTY_TYPE_GOOGLE);
  link.set_thirdpartyuserid(person);
  call.store.Save(call.session.userId, link);
}

void UnlinkThirdParty(Call& call, const ::Home::UnlinkThirdParty::Req&, ::Home::UnlinkThirdParty::Res&) {
  Unlink(call, call.session.userId);
}

// The way in: servers, registration, login, take-over, account link.
const Domain accounts([](Handlers& handlers) {
  handlers.Add(Access::Anybody, ServerSource);
  handlers.Add(Access::Anybody, CheckMaintenance);
  // AddSecret is for the calls whose answer can hold a newly made code or state.
  handlers.AddSecret(Access::Anybody, Register);
  handlers.Add(Access::Anybody, Login);
  handlers.AddSecret(Access::Anybody, ContactAccountRecovery);
  handlers.AddSecret(Access::Player, IssueTransferCode);
  handlers.AddSecret(Access::Anybody, TransferAccount);
  handlers.AddSecret(Access::Anybody, GetThirdPartyAuthState);
  handlers.AddSecret(Access::Anybody, AuthThirdParty);
  handlers.Add(Access::Player, LinkThirdParty);
  handlers.Add(Access::Player, UnlinkThirdParty);
  handlers.Acknowledge<::Home::HealthCheck>(Access::Anybody);
  handlers.Acknowledge<::Home::ErrorReport>(Access::Anybody);
  handlers.Acknowledge<::Home::UpdateWebSession>(Access::Player);
  handlers.Acknowledge<::Home::UpdateNotificationToken>(Access::Anybody);
});

}  // namespace
}  // namespace Qel::Serving
