#pragma once

#include "battle/player/KeyInput.h"
#include "battle/settings/KitTypes.h"
#include "battle/weapons/Equipment.h"
#include "battle/weapons/SpecialSkillSettings.h"
#include "battle/weapons/WeaponData.h"

namespace Qel {

class FxFieldArea;

// A gang's special skill. Each kind has a class for the server and one for the clients; it joins by a GangSkillKind
// in its own file.
class GangSkill : public Equipment {
 public:
  using Type = GangSkillType;

  // The kind's class for that role, set up. Empty for a type without a kind.
  static Own<GangSkill> CreateServer(PlayerShared& owner, Type type);
  static Own<GangSkill> CreateClient(PlayerShared& owner, Type type);

  Type GetType() const { return type; }
  const SpecialSkillBase& Data() const { return *gangSkillData; }

  // The owner enters and leaves the skill's state. Without IsEnd, the state ends with its clip.
  virtual void OnStart() {}
  virtual void OnEnd() {}
  virtual bool IsEnd() const { return false; }
  virtual void OnTimelineEventSpecialSkill(int32_t /*index*/, float /*powerRate*/, int32_t /*attr*/) {}

  // These let it replace the state's camera, movement and turning.
  virtual bool IsFollowPlayer() const { return false; }
  virtual bool IsRootMotion() const { return false; }
  virtual bool IsOverrideMove() const { return false; }
  virtual void OverrideMove(const KeyInput&, float /*deltaTime*/) {}
  virtual bool IsOverrideRotate() const { return false; }
  virtual void OverrideRotate(const KeyInput&, float /*deltaTime*/) {}

  // Shows its reach on the ground while its button is held.
  virtual void ViewArea(FxFieldArea& area) const;

  // It sends its execution count, so that each client starts it once.
  void ToSyncData(Packet::List<int32_t>& numbers) override;
  void OnSyncData(std::span<const int32_t> numbers) override;

 protected:
  // Like Equipment::MakeAttack, but marks the attack as a special skill's. No rider acts on such an attack.
  AttackParam MakeAttack(const HitData& hit) const;

 private:
  friend class GangSkillKindEntry;

  Type type = Type::None;
  const SpecialSkillBase* gangSkillData = nullptr;
};

// One row of the table from which GangSkill's factories choose.
class GangSkillKindEntry {
 public:
  using Make = Own<GangSkill> (*)();
  GangSkillKindEntry(GangSkillType type, std::string_view recordName, Make makeServer, Make makeClient);

 private:
  friend class GangSkill;
  static Own<GangSkill> Create(PlayerShared& owner, GangSkillType type, Make GangSkillKindEntry::* role);

  std::string_view recordName;
  Make makeServer;
  Make makeClient;
};

// Joins a kind to the game, with one line in its own file:
//   const GangSkillKind<SpecialSkillPunchServer, SpecialSkillPunchClient> punch(GangSkillType::Punch, "punch");
template <class Server, class Client>
struct GangSkillKind : GangSkillKindEntry {
  GangSkillKind(GangSkillType type, std::string_view recordName)
      : GangSkillKindEntry(
            type, recordName, []() -> Own<GangSkill> { return MakeOwn<Server>(); },
            []() -> Own<GangSkill> { return MakeOwn<Client>(); }) {}
};

}  // namespace Qel
