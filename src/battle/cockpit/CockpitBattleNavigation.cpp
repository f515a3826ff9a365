// The pin on the map, and the line on the ground that leads the local player to it.

#include "assets/ResourceManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/match/UIBattleMap.h"
#include "battle/player/PlayerShared.h"
#include "battle/protocol/records/Notices.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/scene/Template.h"
#include "online/masterdata/texts/Texts.h"
#include "render/indicators/FxNavigationLine.h"

namespace Qel {

// Keeps the player's pin the same on the map, on the ground and over the client's link. A pin that
// arrives from the battle client updates the line and the map icon, while one chosen on the map is
// sent out and drawn as a line at once. Both ways meet in SetPersonalNavigationLine, which builds
// the line for the first goal and later only moves, shows or hides it.
void CockpitBattle::ListenToMapPins() {
  if (!uiBattleMap) return;
  battle->battleClient->mapPinChanged.Add(this, [this](std::optional<Vec3> pin) {
    if (!IsEnabled()) return;
    SetPersonalNavigationLine(pin);
    uiBattleMap->SetMapPinIcon(pin);
  });
  uiBattleMap->onChangeNavigationPoint.Add(this, &CockpitBattle::OnChangeNavigationPoint);
}

void CockpitBattle::OnChangeNavigationPoint(std::optional<Vec3> goal) {
  if (!targetPlayer) return;
  // A cleared goal travels as a zero position with isClear set, so the flag and not the position
  // tells it from a pin at the origin.
  battle->battleClient->Link().Send(Packet::MapPinSync{.objectId = targetPlayer->GetObjectId(),
                                                       .time = targetPlayer->localTimeCount,
                                                       .position = Packet::Pack(goal.value_or(Vec3())),
                                                       .isClear = !goal});
  SetPersonalNavigationLine(goal);
}

void CockpitBattle::SetPersonalNavigationLine(std::optional<Vec3> goal) {
  constexpr float LineGap = 0.2f;
  // Clearing a pin that never had a line builds nothing. If the asset is not found, the next goal
  // tries again.
  if (goal && !fxNavigationLine && targetPlayer) {
    const auto original = ResourceManager::I()->GetAsset<Template>("Fx/battle_common/fx_navigation_line_personal");
    if (original) fxNavigationLine = Instantiate(original, targetPlayer->object)->Get<FxNavigationLine>();
  }
  if (!fxNavigationLine) return;
  FxNavigationLine& line = *fxNavigationLine;
  line.object->SetActive(goal.has_value());
  if (!goal) return;

  if (!line.target) line.target = SceneObject::Create("Navigation Goal");
  line.target->SetPosition(*goal);
  // Lines fan out to both sides by index, using integer division: 0 gives +0.2, 1 gives -0.2, 2
  // gives +0.4 and 3 gives -0.4.
  line.linePositionOffsetView = Axis::Right * (line.index % 2 == 1 ? -LineGap : LineGap) * float(line.index / 2 + 1);
  line.ChangeState(FxNavigationLine::State::Personal);
}

void CockpitBattle::EndNavigationOnArrival() const {
  constexpr float ArrivalDistance = 5;
  // Hiding the line below makes this test fail from then on, so an arrival is announced once until
  // a new goal shows the line again.
  if (!fxNavigationLine || !fxNavigationLine->object->IsActiveSelf()) return;
  if (!IsDistanceLess(targetPlayer->GetOwnerPosition(), fxNavigationLine->target->Position(), ArrivalDistance)) return;
  fxNavigationLine->object->SetActive(false);
  uiBattleAnnounce->Play(UIBattleAnnounce::Type::Small, UIBattleAnnounce::Attr::None,
                         TextOf(TextUIBattle::ANNOUNCE_ARRIVED));
}

}  // namespace Qel
