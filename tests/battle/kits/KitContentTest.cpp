// Walks each gang's kit: its action settings against the master data, its controller and its camera event.

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "battle/weapons/Weapon.h"
#include "core/game/CharacterRecord.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Template.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "proto/tables/GangData.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class KitContentTest : public BattleTest {
 protected:
  // An animator ignores a trigger that it lacks, which in play looks like a weapon that is stuck.
  bool Leads(Actor& actor, int32_t trigger, bool (Actor::*isIn)(size_t) const) {
    // Going through idle first keeps a tag that the trigger before has left from passing for the
    // new one.
    actor.SetTrigger(Actor::hash_trg_state_idle);
    RunFor(0.1f);
    actor.SetTrigger(trigger);
    return RunUntil([&] { return (actor.*isIn)(0); }, 0.2f);
  }

  static bool ShowsItsPlayer(VirtualCamera& shot) {
    const CameraState& view = shot.Evaluate();
    // Turns the way to the followed player into the camera's own space. Only the vertical angle is
    // tested: a field of view of 60 accepts up to 30 degrees. A player behind the camera gives
    // more than 90 and fails.
    const Vec3 way = glm::inverse(view.rotation) * (shot.follow->Position() - view.position);
    return std::abs(Degrees(std::atan2(way.y, way.z))) < view.lens.fieldOfView / 2;
  }
};

TEST_F(KitContentTest, EveryGangHasTheKitThatItsMasterDataNames) {
  StartTrial();
  const Ref<SceneObject> wall = Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [40, 20, 1]}}})"));
  // The wall is 1 m thick, so its face is at z = -39, one metre behind the players at -38.
  wall->SetPosition({0, 0, -39.5f});
  float x = -6;
  for (const ::GangData::Item* row : GangDataCatalog::I()->List()) {
    const ::GangData::Item& gang = *row;
    SCOPED_TRACE(testing::Message() << "gang " << gang.id());
    const Game::CharacterId id{gang.id()};
    // Each gang gets its own place, 1 m to the right of the one before.
    const Ref<PlayerServer> player = AddDummy({x++, 0, -38}, id);
    const ActionSettings& settings = *player->actionSettings;
    EXPECT_EQ(int(settings.weapon.gangAction), gang.actionid());
    EXPECT_EQ(int(settings.specialSkill.type), gang.skillid());

    const auto event =
        ResourceManager::I()->GetAsset<Template>(Game::CharacterRoster::At(id).SpecialSkillEventObjectPath());
    ASSERT_TRUE(event);
    const Ref<SceneObject> skill = Instantiate(event->Root(), player->object->Position(), {});
    // The event plays for a moment before its camera is judged.
    RunFor(0.1f);
    EXPECT_TRUE(ShowsItsPlayer(*skill->GetInChildren<VirtualCamera>())) << "with the back to a wall";
    // Removes the event at once, before the animator is tested and the next gang gets its own.
    DestroyNow(skill);

    Actor& actor = *player->actor;
    EXPECT_TRUE(Leads(actor, Actor::hash_trg_state_aim, &Actor::IsTagAiming));
    EXPECT_TRUE(Leads(actor, Actor::hash_trg_state_gang_action, &Actor::IsTagGangAction));
    EXPECT_TRUE(Leads(actor, Actor::hash_trg_state_special_skill, &Actor::IsTagGangSkill));
    // Gangs without a melee attack are let off, since their controllers need not have the trigger.
    if (settings.weapon.meleeAttack != WeaponType::None) {
      EXPECT_TRUE(player->status.meleeAttack);
      EXPECT_TRUE(Leads(actor, Actor::hash_trg_state_melee_attack, &Actor::IsTagMeleeAttack));
    }
    actor.SetTrigger(Actor::hash_trg_state_idle);
  }
}

}  // namespace
}  // namespace Qel
