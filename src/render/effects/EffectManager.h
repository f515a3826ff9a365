#pragma once

#include <set>
#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "core/pools/Recyclable.h"
#include "render/fx/EffectOrder.h"
#include "render/fx/IFxPlayer.h"

namespace Qel {

// Sets the order's parent, which may be empty, and converts a pose in the parent's space to the world.
void PlaceUnder(EffectOrder& order, Ref<SceneObject> parent, const Vec3& localPosition = {},
                const Quat& localRotation = {});

// Creates effects from the templates that the ResourceManager has loaded, and reuses an instance once all its
// IRecyclable parts are inactive. It is one of the global managers. On a server it creates nothing.
class EffectManager : public Singleton<EffectManager>, public IGameSystem {
 public:
  static constexpr const char* FxPathBattleCommonHeal00 = "Fx/battle_common/fx_heal00";
  static constexpr const char* FxPathBattleCommonGoldRemittance = "Fx/battle_common/fx_gold_remittance";
  static constexpr const char* FxPathBattleCommonBill01 = "Fx/battle_common/fx_bill_01";
  static constexpr const char* FxPathBattleCommonGsBarrier = "Fx/battle_common/fx_gs_barrier";
  static constexpr const char* FxPathBattleCommonHit0001 = "Fx/battle_common/fx_hit_0001";
  static constexpr const char* FxPathBattleCommonHit0002 = "Fx/battle_common/fx_hit_0002";
  static constexpr const char* FxPathBattleCommonHit0003 = "Fx/battle_common/fx_hit_0003";
  static constexpr const char* FxPathBattleCommonHit0004 = "Fx/battle_common/fx_hit_0004";
  static constexpr const char* FxPathBattleCommonHitBlow0001 = "Fx/battle_common/fx_hit_blow_0001";
  static constexpr const char* FxPathWall = "Fx/battle_common/fx_wall";
  static constexpr const char* FxPathEliteExclamation = "Fx/fx_elite_00/fx_elite_exclamation";
  static constexpr const char* FxCardEmitPlayerClient = "Fx/skill/fx_bullet_art";
  static constexpr const char* FxCardEmitLocalPlayer = "Fx/skill/fx_bullet_change";
  // Appended to a path, each of these names a variant of the effect.
  static constexpr const char* FxAdditionalStun = "_stun";
  static constexpr const char* FxAdditionalPoison = "_poison";
  static constexpr const char* FxAdditionalPenetrate = "_penetrate";
  static constexpr const char* FxAdditionalDebuffSpeed = "_debuff_speed";
  static constexpr const char* FxAdditionalPaint = "_paint";
  static constexpr const char* FxAdditionalDiarrhea = "_diarrhea";
  static constexpr const char* FxAdditionalEnchant = "_enchant";

  // An effect that ends by a timer is skipped while this many instances of its template are playing.
  static constexpr int MostTimedInstances = 96;

  void Setup() override { isReady = true; }
  bool IsReady() const override { return isReady; }
  // Detaches unused instances from their parents, so that these don't take them along when they are destroyed.
  void FrameStep() override;

  // Returns nothing if the template is not loaded or the effect is skipped.
  Ref<SceneObject> CreateEffect(const EffectOrder& order);
  // Creates the effect as a child of `parent`, at its origin.
  Ref<SceneObject> CreateEffect(std::string_view path, Ref<SceneObject> parent, bool selfManage = false);
  // Returns the path of the effect's variant for a suffix such as "_poison", or `path` if there is no such variant. The
  // result is valid until the next call.
  static std::string_view VariantOf(std::string_view path, std::string_view suffix);
  // Plays the effect's out phase, or destroys the effect if it has none. Clears the reference.
  static void DestroyEffect(Ref<SceneObject>& effect);
  // Like CreateEffect, but hides the parts whose tag excludes this player.
  Ref<SceneObject> CreatePlayerEffect(const IFxPlayer* player, const EffectOrder& order);

 private:
  struct EffectCache {
    // Gathers the parts that a reuse resets, and tells them that they belong to the pool.
    void SetupCacheManage();
    bool IsActive() const;
    void Resume(const EffectOrder& order) const;

    std::string name;  // of its template's root
    Ref<SceneObject> object;
    std::vector<Ref<IRecyclable>> recyclables;
    std::vector<Ref<SceneObject>> taggedParts;  // only those that are active in the template
    bool hasParent = false;
  };

  Ref<SceneObject> GetOrCreateEffectObject(const SceneObject& original, const EffectOrder& order);
  // Returns an unused instance of that template, or null.
  EffectCache* GetCachedEffectObject(const std::string& name);

  bool IsFlooded(const SceneObject& original) const;
  void WarnOnce(std::string_view path, std::string_view problem);

  std::vector<EffectCache> effectCache;
  std::set<std::string, std::less<>> warnedPaths;
  std::set<std::string> lostNames;  // of the templates that were reported as destroyed with a parent
  std::string variantPath;          // what VariantOf has returned last
  bool isReady = false;
};

}  // namespace Qel
