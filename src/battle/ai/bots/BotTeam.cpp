// How a bot helps its team mates: it joins their fights, and rescues them.

#include "battle/ai/bots/PlayerIntelligenceBotControlPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/settings/BattleParamSettings.h"

namespace Qel {

namespace {

using Bot = PlayerIntelligenceBotControlPlayer;

// Accepts an empty reference, since a bot may have no leader or rescue target.
bool IsDying(const Ref<PlayerServer>& player) { return player && player->GetState() == PlayerStateId::Dying; }

float RescueRadius() { return BattleParams().player.supplyRescueAreaRadius; }

}  // namespace

// Null for a user, and for a bot with another kind of control. Callers then go by what the player
// itself shows.
const Bot* Bot::BrainOf(const PlayerServer& player) {
  return player.IsBot() ? dynamic_cast<const Bot*>(player.intelligenceBotControl.Get()) : nullptr;
}

// --- Fighting together ---

void Bot::ShareTargetOf(const PlayerServer& member) {
  constexpr float EarshotDistance = 20;
  if (!member.IsValidAimTarget()) return;
  const Bot* brain = BrainOf(member);
  // Without a brain to ask, the last one this mate attacked is taken, at whatever distance the
  // mate is.
  if (!brain) return targets.AddToTargetList(member.LastAttackTarget());
  if (brain->IsInBattle() && DistanceTo(member.GetOwnerPosition()) <= EarshotDistance)
    targets.AddToTargetList(brain->targets.Target());
}

bool Bot::IsLeaderInBattle() {
  constexpr float Beside = 10;
  const Ref<PlayerServer> followed = Leader();
  if (!followed) return false;
  const Bot* brain = BrainOf(*followed);
  // A leader without such a brain counts as fighting while it aims, however far away it is.
  if (!brain) return followed->GetState() == PlayerStateId::Aim;
  if (DistanceTo(followed->GetOwnerPosition()) > Beside) return false;
  // Passes the leader's target on as a side effect, which is why this method is not const. An
  // empty target adds nothing.
  targets.AddToTargetList(brain->targets.Target());
  return true;
}

void Bot::UpdateTarget() {
  if (!MayFight()) return;
  // Mates share first, so that their targets can be chosen in this same call.
  for (const Ref<PlayerServer>& mate : teammates) ShareTargetOf(*mate);
  targets.UpdateTarget();
}

// --- Rescuing ---

bool Bot::IsSafeToRescue() const {
  constexpr float RescueSafeTime = 10;
  // Ten seconds must have passed since the last attack on the bot.
  return !player.IsEnemy() && localTimer - lastAttackedLocalTime > RescueSafeTime;
}

// The leader comes first.
bool Bot::SelectRescue() {
  constexpr float Margin = 0.25f;
  const auto dying = std::ranges::find_if(teammates, IsDying);
  if (dying == teammates.end() || !IsSafeToRescue()) return false;
  rescueTarget = IsDying(leader) ? leader : *dying;
  // The walk ends a little inside the radius. With a radius of 2 the bot stops within 1.75 metres,
  // so a small shift does not put it outside again while it waits.
  const Route way{
      .goal = rescueTarget->GetOwnerPosition(), .endDistance = RescueRadius() - Margin, .ignoreEnemy = true};
  DistanceTo(way.goal) > way.endDistance ? SetNavigationState(State::Rescue, way) : SetRescueWaitState();
  return true;
}

void Bot::SetRescueWaitState() { Enter(State::RescueWait, 2); }

void Bot::UpdateRescueWait() {
  // Keys are let go in each frame and pressed again below, so the long touch ends as soon as the
  // mate is no longer dying or the bot is outside the radius.
  ReleaseKeys();
  if (!IsDying(rescueTarget)) return SetIdleState();
  const Vec3 place = rescueTarget->GetOwnerPosition();
  if (DistanceTo(place) > RescueRadius()) return MoveToPosition(place, Pace::Walk);
  Key().boolLongTouch = true;
  if (randomActionTimer < 0) SetIdleState();
}

// A follower looks only after its leader.
void Bot::MoveToRescue() {
  // Steers towards the first fitting mate without entering another state. Closer than 2 metres
  // there is no need to move, and beyond 10 the mate is ignored.
  constexpr float Nearest = 2, Farthest = 10;
  if (player.IsEnemy()) return;
  for (const Ref<PlayerServer>& mate : teammates) {
    if (!IsDying(mate) || (leader && mate != leader)) continue;
    const float distance = DistanceTo(mate->GetOwnerPosition());
    if (distance > Nearest && distance < Farthest) return MoveToPosition(mate->GetOwnerPosition(), Pace::Walk);
  }
}

}  // namespace Qel
