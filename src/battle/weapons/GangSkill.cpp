/*
 * Creates a player's special skill and starts it on the clients when the server has started it.
 * Kinds enter themselves in a table by type, and the factories take the class for the wanted role
 * from it. During the skill, the server's record has the execution count, and a client whose own
 * count is lower enters the skill's state.
 */
#include "battle/weapons/GangSkill.h"

#include <map>

#include "battle/player/PlayerShared.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// Kinds register while static objects are set up, in no fixed order between source files. A local
// static exists from the first call on, whichever kind comes first.
std::map<GangSkillType, const GangSkillKindEntry*>& GangSkillKinds() {
  static std::map<GangSkillType, const GangSkillKindEntry*> kinds;
  return kinds;
}

}  // namespace

GangSkillKindEntry::GangSkillKindEntry(GangSkillType type, std::string_view recordName, Make makeServer,
                                       Make makeClient)
    : recordName(recordName), makeServer(makeServer), makeClient(makeClient) {
  // The table keeps a bare pointer, so an entry must live as long as the table is used. A second
  // entry for a type replaces the first.
  GangSkillKinds()[type] = this;
}

Own<GangSkill> GangSkillKindEntry::Create(PlayerShared& owner, GangSkillType type, Make GangSkillKindEntry::* role) {
  const auto found = GangSkillKinds().find(type);
  if (found == GangSkillKinds().end()) return {};
  const GangSkillKindEntry& kind = *found->second;
  Own<GangSkill> skill = (kind.*role)();
  skill->owner = &owner;
  skill->type = type;
  skill->gangSkillData = &SpecialSkillSettings::Record(kind.recordName);
  owner.onStateChanged.Add(skill.Get(), &GangSkill::OnChangedPlayerState);
  skill->Setup();
  return skill;
}

Own<GangSkill> GangSkill::CreateServer(PlayerShared& owner, Type type) {
  return GangSkillKindEntry::Create(owner, type, &GangSkillKindEntry::makeServer);
}

Own<GangSkill> GangSkill::CreateClient(PlayerShared& owner, Type type) {
  return GangSkillKindEntry::Create(owner, type, &GangSkillKindEntry::makeClient);
}

void GangSkill::ViewArea(FxFieldArea& area) const {
  area.SetLocalPosition(FxFieldArea::HomePosition);
  area.SetCircle(0.5f);
}

void GangSkill::ToSyncData(Packet::List<int32_t>& numbers) {
  if (owner->GetState() == PlayerStateId::GangSkill) numbers.push_back(executionCount);
}

void GangSkill::OnSyncData(std::span<const int32_t> numbers) {
  // A client at 2 that receives 3 has a use to catch up with; receiving 3 again changes nothing.
  if (numbers.empty() || executionCount >= numbers.front()) return;
  // The record may still tell of the use that has just ended here.
  const bool wasInSkill =
      owner->GetState() == PlayerStateId::GangSkill || owner->PrevState() == PlayerStateId::GangSkill;
  if (!wasInSkill && !owner->IsKnockOut()) owner->SetState(PlayerStateId::GangSkill);
  // The count is taken over even if the state wasn't entered, so a knocked-out player doesn't
  // start an old use after getting up.
  executionCount = numbers.front();
}

// This hides the base's function and doesn't override it, so a call through an Equipment reference
// would leave out the mark.
AttackParam GangSkill::MakeAttack(const HitData& hit) const {
  AttackParam attack = Equipment::MakeAttack(hit);
  attack.Add(AttackAttr::GangSkill);
  return attack;
}

}  // namespace Qel
