// Radivi's gang action leaves a drone that gives away everybody around it. The longer she charges, the wider it looks.

#include "battle/drones/DroneServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/radivi/DroneFlight.h"
#include "battle/player/roles/PlayerServer.h"
#include "core/helpers/Vectors.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "render/effects/EffectManager.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

struct SearchDroneData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("minSearchRadius", minSearchRadius);
    f("maxSearchRadius", maxSearchRadius);
    f("expansionTime", expansionTime);
    f("duration", duration);
  }

  float minSearchRadius = 0;
  float maxSearchRadius = 0;
  float expansionTime = 0;  // from the full charge to the largest radius
  float duration = 0;       // of the drone, and of a mark
};

enum class SearchDroneState { Init, Active, Exit = -1 };

class WeaponSearchDroneShared : public ChargedAction {
 public:
  const SearchDroneData& Tuning() const { return RecordOf<SearchDroneData>(*this); }

  float SearchRadius() const {
    const SearchDroneData& data = Tuning();
    // With radii from 4 to 12 and an expansionTime of 2, one second after the full charge gives 8.
    return Lerp(data.minSearchRadius, data.maxSearchRadius, InverseLerp(0, data.expansionTime, curExpansionTime));
  }

  float Range() const override { return Tuning().maxSearchRadius; }
  bool IsFireEnd() const override { return IsClipOver(0.75f); }

  void StartAimState() override {
    // Reset before the base call, so that nothing in it can still read the last charge's radius.
    curExpansionTime = 0;
    ChargedAction::StartAimState();
  }

  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    ChargedAction::UpdateAimIntel(key, deltaTime);
    // Time before the full charge does not count, so an action released at that moment looks only
    // as far as minSearchRadius.
    if (IsCharged()) curExpansionTime += deltaTime;
  }

 private:
  void BeginPreview(FxFieldArea& area) override { area.SetCircle(SearchRadius()); }
  void UpdatePreview(FxFieldArea& area) override { area.UpdateCircleRadius(SearchRadius()); }

  float curExpansionTime = 0;
};

// Needs an owner with this gang action; with another one the cast to a reference throws. It serves
// both sides, since the weapon of either is a WeaponSearchDroneShared.
const WeaponSearchDroneShared& SearchActionOf(const Bullet& drone) {
  return dynamic_cast<const WeaponSearchDroneShared&>(*drone.Owner()->status.gangAction);
}

class BulletSearchDroneServer final : public ServerBullet<SearchDroneState> {
 public:
  void Setup() override {
    // Fixed from here on: the next charge changes SearchRadius, but not a drone that is already
    // out.
    radius = SearchActionOf(*this).SearchRadius();
    // One effect serves for all targets. Search removes it by its createId and not by its kind, so
    // it takes back this drone's own mark.
    mark = MakeStatusEffect(*Owner(), Game::Skill::Id::Discovered, SearchActionOf(*this).Tuning().duration);
    SetState(State::Active);
  }

 private:
  void Update(float) override {
    if (time > mark.duration) return End();
    Search(battleServer->players);
    Search(battleServer->drones);
  }

  // Who is still inside when it ends keeps the mark until that runs out.
  void Search(const auto& targets) const {
    for (const auto& target : targets) {
      // The owner is the only one left out here; sides are not compared.
      if (target->GetObjectId() == ownerId) continue;
      // Runs for everybody outside in every update, whether marked or not, so leaving the circle
      // lifts the mark at the next one.
      if (!target->IsValidAimTarget() || !IsDistanceLess(target->GetOwnerPosition(), object->Position(), radius)) {
        target->statusEffects.Remove(mark.createId);
      } else if (!target->statusEffects.Has(Game::Skill::Id::Discovered)) {
        // A target that is already Discovered, by this drone or another, gets no second mark. If
        // the other mark ends first, the next search adds this one.
        target->statusEffects.Add(mark);
      }
    }
  }

  float radius = 0;
  Battle::StatusEffect mark;  // each target gets a copy
};

class WeaponSearchDroneServer final : public WeaponSearchDroneShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    SpawnBullet<BulletSearchDroneServer>(*owner, PlainBulletServer, BulletType::SearchDrone,
                                         {owner->GetOwnerPosition(), owner->GetOwnerRotation()},
                                         [this](BulletSearchDroneServer& spawned) {
                                           // The old drone works on until the new one has arrived,
                                           // so there is no gap; after that the weapon keeps only
                                           // the new one.
                                           if (drone) drone->End();
                                           drone = &spawned;
                                         });
  }

 private:
  Ref<BulletSearchDroneServer> drone;
};

// Everybody sees the drone, but only its owner how far it looks.
class BulletSearchDroneClient final : public ReplicaBullet<SearchDroneState> {
 public:
  void Fields(FieldVisitor& f) override { f("areaRoot", areaRoot); }

  void Setup() override {
    constexpr float DrawnRadius = 50;
    PlayLoop("Sound/SE/Actors/ch_006_fh/se_ch006fh_action_loop00");
    OutlineDrone(*this);
    // The radius comes from this machine's copy of the action and its charge time, not from a
    // record.
    if (Owner()->ActorRole() != ActorType::Local) return;
    const float scale = SearchActionOf(*this).SearchRadius() / DrawnRadius;
    EffectManager::I()->CreateEffect("Fx/fx_ch_fh_00/fx_fh_ga_area", areaRoot, /*selfManage=*/true);
    // The effect is drawn for a radius of 50, so a search radius of 10 gives a scale of 0.2. The
    // height stays as drawn.
    areaRoot->SetLocalScale({scale, 1, scale});
  }

 private:
  Ref<SceneObject> areaRoot;
};

const RegisteredSettings<SearchDroneData> searchDroneDataClass;
const WeaponKind<WeaponSearchDroneServer, WeaponSearchDroneShared> searchDroneKind(WeaponType::SearchDrone,
                                                                                   "searchDrone",
                                                                                   WeaponKindEntry::Start::Replayed);
const BulletKind<BulletSearchDroneClient> scoutKind(BulletType::SearchDrone, "Bullet/BulletSearchDroneClient");

}  // namespace

}  // namespace Qel
