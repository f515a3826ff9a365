/*
 * Finds the level or limit break step that a bullet has reached, and builds the texts, numbers and
 * asset paths that present it. The searches for what is reached depend on the order that
 * OnResetItems gives the rows. A description goes from the text table through WithQuotesFilled,
 * which replaces each quoted parameter with a number from the bullet's skill row, as laid out by
 * Slots. Rarity letters, sounds and voices come from LookOf, and GetExp picks its thresholds by
 * the same rarity numbers.
 */
#include "online/masterdata/catalogs/BulletCatalogs.h"

#include <cctype>
#include <limits>

#include <fmt/format.h>

#include "online/masterdata/texts/Texts.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/BulletSkill.pb.h"

namespace Qel {
namespace {

// By delayType.
constexpr std::array DeckLockTexts = {TextUIBullet::BULLET_CHARGE_TIME_NONE, TextUIBullet::BULLET_CHARGE_TIME_SHORT,
                                      TextUIBullet::BULLET_CHARGE_TIME_MIDDLE, TextUIBullet::BULLET_CHARGE_TIME_LONG};

struct RarityLook {
  std::string_view letters;
  std::string_view soundSuffix;
  int voiceGroup;
};

// The position in the table is the rarity: 0 is N and 3 is UR. Values outside the table, such as
// -1 or 4, take the first row, so the result is valid for any number.
const RarityLook& LookOf(int rarity) {
  static constexpr RarityLook Looks[] = {{"N", "n", 411}, {"R", "r", 412}, {"SR", "sr", 413}, {"UR", "ur", 414}};
  return Looks[rarity > 0 && rarity < std::ssize(Looks) ? rarity : 0];
}

std::string FrameImagePath(int rarity, bool isLarge) {
  return fmt::format("UI/Bullet/ui_Bullet_Frame{}_{}", isLarge ? "L" : "", LookOf(rarity).letters);
}

// "{param34:0.#}" in a description: the fourth parameter of the third slot, with a number pattern.
struct Quote {
  static constexpr std::string_view Opening = "{param";

  // `rest` starts after the opening. The text that is read is removed from it.
  static std::optional<Quote> Read(std::string_view& rest) {
    constexpr size_t PatternStart = 3;
    const auto isDigit = [&](size_t at) { return std::isdigit(static_cast<unsigned char>(rest[at])); };
    // The search starts one past the pattern's start, so a pattern has at least one character. A
    // hit also proves that `rest` has five characters or more, which is why the reads of its first
    // three can wait until after the next check.
    const size_t end = rest.find('}', PatternStart + 1);
    // A quote has to close on its own line. Without a line break, find gives npos, which is never
    // less than `end`.
    if (end == std::string_view::npos || rest.find('\n') < end) return std::nullopt;
    if (!isDigit(0) || !isDigit(1) || rest[2] != ':') return std::nullopt;
    // The text counts from 1 and the arrays from 0, so "34" becomes slot 2 and param 3. A digit 0
    // becomes -1, which is not caught here but by the at() calls of WithQuotesFilled.
    const Quote quote{rest[0] - '1', rest[1] - '1', rest.substr(PatternStart, end - PatternStart)};
    // Only a complete quote is consumed. After a failure `rest` is unchanged, and the caller
    // copies it as plain text.
    rest.remove_prefix(end + 1);
    return quote;
  }

  int slot;
  int param;
  // A view into the description, so it must not outlive that text.
  std::string_view pattern;
};

// Moves `rest` forward from quote to quote and collects the result in `text`. Inserted numbers are
// not searched again. "Hits {param12:0} times" adds "Hits ", then the second parameter of the
// first slot, and leaves " times" for the end.
std::string WithQuotesFilled(std::string_view rest, const ::BulletSkill::Item& skill) {
  const auto slots = BulletSkillExt::Slots(skill);
  std::string text;
  for (size_t start = rest.find(Quote::Opening); start != std::string_view::npos; start = rest.find(Quote::Opening)) {
    text += rest.substr(0, start);
    rest.remove_prefix(start + Quote::Opening.size());
    const auto quote = Quote::Read(rest);
    // For something that only looks like a quote, the opening is put back, as it has already been
    // cut from `rest`. The at() calls throw for a slot or parameter outside 1 to 5, and
    // Description catches that.
    text += quote ? FormatValue(slots.at(quote->slot).params.at(quote->param), quote->pattern) : Quote::Opening;
  }
  return text += rest;
}

}  // namespace

void BulletDataCatalog::Check(const Item& row) const {
  // DeckLockTimeString looks up the same table by this value, so the bound has to follow the
  // table's size.
  CheckIndex("delayType", row.delaytype(), std::ssize(DeckLockTexts));
}

void BulletExpCatalog::OnResetItems() { SortBy(&Item::level); }

auto BulletExpCatalog::GetByLevel(int level) const -> const Item* {
  return FindIf([level](const Item* row) { return row->level() == level; });
}

auto BulletExpCatalog::GetByExp(int rarity, int64_t exp) const -> const Item* {
  return GetByExpWithLevelLimit(rarity, exp, std::numeric_limits<int>::max());
}

auto BulletExpCatalog::GetByExpWithLevelLimit(int rarity, int64_t exp, int levelLimit) const -> const Item* {
  // With thresholds of 0, 100 and 300 for levels 1 to 3, 350 points give level 3, but level 2
  // under a limit of 2.
  return LastReached(SortedList(), [=](const Item* row) {
    return row->level() <= levelLimit && BulletExpExt::GetExp(*row, rarity) <= exp;
  });
}

void BulletLimitBreakCatalog::OnResetItems() {
  // Rarity must come first, because GetByBulletNum cuts out one rarity with a binary search.
  // Within it, the steps then rise by level.
  SortBy([](const Item* row) { return std::pair(row->rarity(), row->level()); });
}

auto BulletLimitBreakCatalog::GetByLimitBreakLevel(int rarity, int limitBreakLevel) const -> const Item* {
  return FindIf([=](const Item* row) { return row->rarity() == rarity && row->level() == limitBreakLevel; });
}

auto BulletLimitBreakCatalog::GetByBulletNum(int rarity, int bulletNum) const -> const Item* {
  const Rows steps = std::ranges::equal_range(SortedList(), rarity, {}, &Item::rarity);
  return LastReached(steps, [bulletNum](const Item* row) { return row->requirednum() <= bulletNum; });
}
auto BulletLimitBreakCatalog::ProgressToNextStep(int rarity, int bulletNum) const -> std::optional<Progress> {
  const Item* reached = GetByBulletNum(rarity, bulletNum);
  // The next step is found by its exact number, so the levels of a rarity must follow each other
  // from 1 without gaps; a gap would look like the end.
  const Item* next = GetByLimitBreakLevel(rarity, reached ? reached->level() + 1 : 1);
  if (!next) return std::nullopt;
  const int start = reached ? reached->requirednum() : 0;
  // If step 1 needs 2 copies and step 2 needs 5, then 3 copies give 1 of 3. With 1 copy no step is
  // reached, and the result is 1 of 2.
  return Progress{bulletNum - start, next->requirednum() - start};
}

namespace BulletDataExt {

const std::string& Name(const ::BulletData::Item& bullet) { return TextOf(TextType::TextBullet, bullet.name()); }

const std::string& ShortName(const ::BulletData::Item& bullet) {
  return TextOf(TextType::TextBullet, bullet.shortname());
}

std::string Description(const ::BulletData::Item& bullet) {
  const std::string& text = TextOf(TextType::TextBullet, bullet.description());
  // A text without quotes needs no skill, so it is returned even when the bullet has no skill row.
  if (text.find(Quote::Opening) == std::string::npos) return text;
  try {
    return WithQuotesFilled(text, BulletSkillCatalog::I()->GetById(bullet.skillid()));
  } catch (const std::exception&) {  // no such skill, no such parameter, or a bad pattern
    return {};
  }
}

float GetMainParam(const ::BulletData::Item& bullet, int bulletLevel) {
  // The growth counts from level 0: an initial 100 with 5 per level gives 105 at level 1 and 150
  // at level 10.
  return bullet.mainparaminitial() + bullet.mainparamadd() * static_cast<float>(bulletLevel);
}

float GetSubParam(const ::BulletData::Item& bullet, int bulletLevel) {
  return bullet.subparamadd() * static_cast<float>(bulletLevel);
}

float DelayTime(const ::BulletData::Item& bullet, std::span<const float> delayTimes) {
  // The span's own operator doesn't check its index, and the caller's list may differ in length
  // from the table that the rows were checked against.
  CheckIndex("delayType", bullet.delaytype(), std::ssize(delayTimes));
  return delayTimes[bullet.delaytype()];
}

const std::string& DeckLockTimeString(const ::BulletData::Item& bullet) {
  return TextOf(DeckLockTexts.at(bullet.delaytype()));
}

std::string_view GetRarityString(int rarity) { return LookOf(rarity).letters; }

int GetRarityVoiceGroupId(const ::BulletData::Item& bullet) { return LookOf(bullet.rarity()).voiceGroup; }

std::string GetRaritySeFilePath(const ::BulletData::Item& bullet) {
  return fmt::format("Sound/SE/Common/se_gacha_bullet_{}", LookOf(bullet.rarity()).soundSuffix);
}

std::string ImagePath(const ::BulletData::Item& bullet, bool isSmall) {
  return fmt::format("UI/Revolver/ui_Bullet{}_{:04}", isSmall ? "S" : "", bullet.id());
}

std::string GetRarityImagePath(const ::BulletData::Item& bullet, bool isLarge) {
  return fmt::format("UI/Bullet/ui_Bullet_Rarity{}_{}", isLarge ? "L" : "", GetRarityString(bullet.rarity()));
}

std::string GetRarityFrameImagePath(const ::BulletData::Item& bullet, bool isLarge) {
  return FrameImagePath(bullet.rarity(), isLarge);
}

std::string DummyImagePath(bool isSmall) { return fmt::format("UI/Revolver/ui_Bullet{}_dummy", isSmall ? "S" : ""); }

// An empty place borrows the frame of rarity 0, the N frame.
std::string DummyRarityFrameImagePath(bool isLarge) { return FrameImagePath(0, isLarge); }

}  // namespace BulletDataExt

int64_t BulletExpExt::GetExp(const ::BulletExp::Item& level, int rarity) {
  // The order has to match the rarity numbers of LookOf: N, R, SR, UR.
  const std::array thresholds = {level.expn(), level.expr(), level.expsr(), level.expur()};
  return rarity >= 0 && rarity < std::ssize(thresholds) ? thresholds[rarity] : 0;
}

// In a column name the first digit is the slot and the second the parameter, both from 1, just as
// in a description's quote: param34 ends up in params[3] of element 2.
std::array<BulletSkillExt::Slot, 5> BulletSkillExt::Slots(const ::BulletSkill::Item& skill) {
  return {{
      {skill.skillid1(), {skill.param11(), skill.param12(), skill.param13(), skill.param14(), skill.param15()}},
      {skill.skillid2(), {skill.param21(), skill.param22(), skill.param23(), skill.param24(), skill.param25()}},
      {skill.skillid3(), {skill.param31(), skill.param32(), skill.param33(), skill.param34(), skill.param35()}},
      {skill.skillid4(), {skill.param41(), skill.param42(), skill.param43(), skill.param44(), skill.param45()}},
      {skill.skillid5(), {skill.param51(), skill.param52(), skill.param53(), skill.param54(), skill.param55()}},
  }};
}

}  // namespace Qel
