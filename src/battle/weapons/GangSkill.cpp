#include "battle/weapons/GangSkill.h"

#include <map>

#include "battle/player/PlayerShared.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

std::map<GangSkillType, const GangSkillKindEntry*>& GangSkillKinds() {
  static std::map<GangSkillType, const GangSkillKindEntry*> kinds;
  return kinds;
}

}  // namespace

GangSkillKindEntry::GangSkillKindEntry(GangSkillType type, std::string_view recordName, Make makeServer,
                                       Make makeClient)
    : type(type), recordName(recordName), makeServer(makeServer), makeClient(makeClient) {
  GangSkillKinds()[type] = this;
}

Own<GangSkill> GangSkillKindEntry::Create(PlayerShared& owner) const {
  Own<GangSkill> skill = owner.IsServerObject() ? makeServer() : makeClient();
  skill->owner = &owner;
  skill->type = type;
  skill->gangSkillData = &WeaponSettings::Record<SpecialSkillData>(recordName);
  owner.onStateChanged.Add(skill.Get(), &GangSkill::OnChangedPlayerState);
  skill->Setup();
  return skill;
}

Own<GangSkill> GangSkill::Create(PlayerShared& owner, Type type) {
  const auto found = GangSkillKinds().find(type);
  return found == GangSkillKinds().end() ? Own<GangSkill>() : found->second->Create(owner);
}

void GangSkill::ViewArea(FxFieldArea& area) const {
  area.SetLocalPosition(FxFieldArea::HomePosition);
  area.SetCircle(0.5f);
}

void GangSkill::ToSyncData(std::vector<int32_t>& numbers) {
  if (owner->GetState() == PlayerStateId::GangSkill) numbers.push_back(executionCount);
}

void GangSkill::OnSyncData(std::span<const int32_t> numbers) {
  if (numbers.empty() || executionCount >= numbers.front()) return;
  if (owner->GetState() != PlayerStateId::GangSkill && !owner->IsKnockOut()) owner->SetState(PlayerStateId::GangSkill);
  executionCount = numbers.front();
}

AttackParam GangSkill::MakeAttack(const HitData& hit) const {
  AttackParam attack = Equipment::MakeAttack(hit);
  attack.Add(AttackAttr::GangSkill);
  return attack;
}

}  // namespace Qel
