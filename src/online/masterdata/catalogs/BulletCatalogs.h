#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "online/masterdata/Catalog.h"

// The bullets: the skill cards that a player collects, levels up and loads into a magazine.
namespace Qel {

// One row for each bullet.
class BulletDataCatalog final : public Service<BulletDataCatalog, Catalog<::BulletData::Store>> {
 private:
  void Check(const Item& row) const override;
};

// The experience that each level takes, sorted by level.
class BulletExpCatalog final : public Service<BulletExpCatalog, SortedCatalog<::BulletExp::Store>> {
 public:
  // Each returns null when no level fits.
  const Item* GetByLevel(int level) const;
  const Item* GetByExp(int rarity, int64_t exp) const;
  const Item* GetByExpWithLevelLimit(int rarity, int64_t exp, int levelLimit) const;

 private:
  void OnResetItems() override;
};

// The steps by which copies raise the level cap, sorted by rarity, then by step.
class BulletLimitBreakCatalog final
    : public Service<BulletLimitBreakCatalog, SortedCatalog<::BulletLimitBreak::Store>> {
 public:
  // Each returns null when no step fits.
  const Item* GetByLimitBreakLevel(int rarity, int limitBreakLevel) const;
  const Item* GetByBulletNum(int rarity, int bulletNum) const;

  // Counted from the step that is reached.
  struct Progress {
    int copies = 0;
    int required = 0;
  };
  // Nothing after the last step.
  std::optional<Progress> ProgressToNextStep(int rarity, int bulletNum) const;

 private:
  void OnResetItems() override;
};

using BulletSkillCatalog = PlainCatalog<::BulletSkill::Store>;

namespace BulletDataExt {

const std::string& Name(const ::BulletData::Item& bullet);
const std::string& ShortName(const ::BulletData::Item& bullet);
// With the parameters of its skill filled in. Empty if one of them can't be.
std::string Description(const ::BulletData::Item& bullet);

float GetMainParam(const ::BulletData::Item& bullet, int bulletLevel);
float GetSubParam(const ::BulletData::Item& bullet, int bulletLevel);
// For how many seconds its use locks the deck. `delayTimes` is the list of the battle settings.
float DelayTime(const ::BulletData::Item& bullet, std::span<const float> delayTimes);
const std::string& DeckLockTimeString(const ::BulletData::Item& bullet);

// "N" for every value that is no other rarity.
std::string_view GetRarityString(int rarity);
// The number of the voice group that announces it in the gacha.
int GetRarityVoiceGroupId(const ::BulletData::Item& bullet);
std::string GetRaritySeFilePath(const ::BulletData::Item& bullet);

std::string ImagePath(const ::BulletData::Item& bullet, bool isSmall);
std::string GetRarityImagePath(const ::BulletData::Item& bullet, bool isLarge);
std::string GetRarityFrameImagePath(const ::BulletData::Item& bullet, bool isLarge);
std::string DummyImagePath(bool isSmall);
std::string DummyRarityFrameImagePath(bool isLarge);

}  // namespace BulletDataExt

namespace BulletExpExt {

// The experience in all from which a bullet of that rarity has the level; 0 for an unknown rarity.
int64_t GetExp(const ::BulletExp::Item& level, int rarity);

}  // namespace BulletExpExt

namespace BulletSkillExt {

// One status effect of a bullet. `skillId` is 0 in an empty slot.
struct Slot {
  int skillId = 0;
  std::array<float, 5> params{};
};

std::array<Slot, 5> Slots(const ::BulletSkill::Item& skill);

}  // namespace BulletSkillExt
}  // namespace Qel
