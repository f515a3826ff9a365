#pragma once

#include <set>
#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "core/pools/Recyclable.h"
#include "render/fx/EffectOrder.h"
#include "render/fx/IFxPlayer.h"

namespace Qel {

// Places the effect under `parent`, which may be empty, at a pose in that one's space.
void PlaceUnder(EffectOrder& order, Ref<SceneObject> parent, const Vec3& localPosition = {},
                const Quat& localRotation = {});

// Makes effects from the templates that the ResourceManager has loaded, and uses an instance again once all its
// IRecyclable parts rest. Effects end by themselves. One of the managers; on a server it makes nothing.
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

  // An effect that ends by a timer is left out while so many of its template are playing.
  static constexpr int MostTimedInstances = 96;

  void Setup() override { isReady = true; }
  bool IsReady() const override { return isReady; }

  // Empty also if the template is not loaded.
  Ref<SceneObject> CreateEffect(const EffectOrder& order);
  // At the origin of `parent`, as its child.
  Ref<SceneObject> CreateEffect(std::string_view path, Ref<SceneObject> parent, bool selfManage = false);
  // The effect's variant for a rider such as "_poison". An effect that has none stands for it. The result is valid
  // until the next call.
  static std::string_view VariantOf(std::string_view path, std::string_view suffix);
  // Plays it out if it can do that, else destroys it. Empties the reference.
  static void DestroyEffect(Ref<SceneObject>& effect);
  // Hides the parts that are tagged as not for this viewer.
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
    std::vector<Ref<SceneObject>> taggedParts;  // that the template has switched on
    bool hasParent = false;
  };

  Ref<SceneObject> GetOrCreateEffectObject(const SceneObject& original, const EffectOrder& order);
  // A free record of that template, or null.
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
