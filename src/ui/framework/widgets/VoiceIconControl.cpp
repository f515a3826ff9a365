/*
 * Shows one of up to three pictures for the user in voiceUserId. Initialize sets the user, and
 * Follow draws the first state and listens to the voice chat. Each event about that user leads to
 * Show, which asks the manager who is present and muted; only `speaks` is remembered here, from
 * the events.
 */
#include "ui/framework/widgets/VoiceIconControl.h"

#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"
#include "online/team/VoiceChatManager.h"
#include "online/user/UserManager.h"

namespace Qel {
namespace {

const Registered<VoiceIconControl> registered;

}  // namespace

void VoiceIconControl::Fields(FieldVisitor& f) {
  f("quiet", quiet);
  f("speaking", speaking);
  f("muted", muted);
}

void VoiceIconControl::Initialize(int64_t userId) {
  // The same user again changes nothing, so `speaks` survives.
  if (std::exchange(voiceUserId, userId) == userId) return;
  speaks = false;  // the next speech tells
  if (VoiceChatManager::I()) Follow();
}

void VoiceIconControl::InitializeUserIdSelf() { Initialize(UserManager::I()->UserId()); }

void VoiceIconControl::Follow() {
  Show();
  // The listeners are added once. They compare with voiceUserId when they run, so they also serve
  // a user set later.
  if (std::exchange(isFollowing, true)) return;
  const Ref<VoiceChatManager> voices = VoiceChatManager::I();
  const auto showChange = [this](int64_t userId) {
    if (userId == voiceUserId) Show();
  };
  voices->OnVoiceChatMemberJoined.Add(this, showChange);
  voices->OnVoiceChatMemberLeft.Add(this, [this](int64_t userId) {
    if (userId != voiceUserId) return;
    // Otherwise a member who left while speaking would seem to speak on rejoining.
    speaks = false;
    Show();
  });
  voices->OnVoiceChatMute.Add(this, [showChange](int64_t userId, bool) { showChange(userId); });
  voices->OnVoiceChatDetected.Add(this, [this](int64_t userId, bool isDetected) {
    if (userId != voiceUserId) return;
    speaks = isDetected;
    Show();
  });
}

void VoiceIconControl::Show() const {
  const Ref<VoiceChatManager> voices = VoiceChatManager::I();
  const bool isThere = voices->IsJoiningMemberVoiceChat(voiceUserId);
  // Without a `muted` picture this stays false, so one of the other two can still show.
  const bool isMuted = muted && isThere && voices->IsMuteUser(voiceUserId);
  if (quiet) quiet->SetActive(isThere && !isMuted && !speaks);
  if (speaking) speaking->SetActive(isThere && !isMuted && speaks);
  if (muted) muted->SetActive(isMuted);
}

}  // namespace Qel
