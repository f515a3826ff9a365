/*
 * Binds the panel's root and decides whether a log entry is a team mate's chat, judged from the
 * player whom the cockpit is viewing.
 */
#include "battle/hud/side/UIBattleMessageLog.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<UIBattleMessageLog> registered;

}  // namespace

void UIBattleMessageLog::Fields(FieldVisitor& f) { f("root", root); }

bool UIBattleMessageLog::IsTeamMemberChat(const StateBattle::MessageLog& messageLog) const {
  using enum StateBattle::MessageLog::Type;
  if (messageLog.type != ChatGreeting && messageLog.type != ChatStrategy) return false;
  // The battle is set from outside, and no entry counts until it has both a client and a cockpit.
  if (!battle || !battle->battleClient || !battle->cockpit) return false;
  const Ref<PlayerClient> sender = battle->battleClient->GetPlayer(messageLog.objectId);
  const Ref<PlayerShared> viewed = battle->cockpit->targetPlayer;
  // The viewed player's own phrases are left out, though the team matches.
  return sender && viewed && sender->GetObjectId() != viewed->GetObjectId() && sender->TeamId() == viewed->TeamId();
}

}  // namespace Qel
