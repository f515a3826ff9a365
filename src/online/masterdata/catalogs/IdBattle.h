#pragma once

namespace Qel {

// The ids of the rules that a custom battle can set. The client itself reads only RulePlayerNum, RuleAudienceNum and
// RuleBanGang.
enum class IdBattle : int {
  RuleBulletLevel = 1,
  RuleBanSameBullet = 2,
  RuleBanSameRole = 3,
  RuleUrBulletNum = 4,
  RuleSrBulletNum = 5,
  RuleRBulletNum = 6,
  RuleLimitBulletType = 7,
  RuleBanSeasonCollab = 8,
  RuleBanSeasonBullet = 9,
  RuleBanEventBullet = 10,
  RuleTeamNum = 11,
  RulePlayerNum = 12,
  RuleBattleTime = 13,
  RuleGangAtkRatio = 14,
  RuleGangLifeRatio = 15,
  RuleGangGaRatio = 16,
  RuleGangRobRatio = 17,
  RuleSprinterAtkRatio = 18,
  RuleSprinterLifeRatio = 19,
  RuleSprinterGaRatio = 20,
  RuleSprinterRobRatio = 21,
  RuleAssaultAtkRatio = 22,
  RuleAssaultLifeRatio = 23,
  RuleAssaultGaRatio = 24,
  RuleAssaultRobRatio = 25,
  RuleHunterAtkRatio = 26,
  RuleHunterLifeRatio = 27,
  RuleHunterGaRatio = 28,
  RuleHunterRobRatio = 29,
  RuleTankAtkRatio = 30,
  RuleTankLifeRatio = 31,
  RuleTankGaRatio = 32,
  RuleTankRobRatio = 33,
  RuleRoomHideGang = 34,
  RuleAudienceNum = 35,
  RuleBanRole = 36,
  RuleBanGang = 37,
  RuleBanRestrictionPlayer = 38,
  RuleTruckLifeRatio = 39,
  RuleTruckDollarRatio = 40,
  RuleAtmLifeRatio = 41,
  RuleAtmDollarRatio = 42,
  RuleSoldierAssignment = 43,
  RuleSoldierAtkRatio = 44,
  RuleSoldierLifeRatio = 45,
  RuleSoldierRobRatio = 46,
  RuleGokutenBoyAssignment = 47,
  RuleGokutenBoyAtkRatio = 48,
  RuleGokutenBoyLifeRatio = 49,
  RuleGokutenBoyRobRatio = 50,
  RuleBotNum = 51,
};

// The heading under which the regulation panel lists a rule.
enum class BattleRuleCategory : int { Bullet, Battle, Role, Gang, Other };

enum class BattleRuleParam : int {
  Select,  // one of the listed values
  Bool,    // on or off
  Other,   // on or off, with values that another panel sets
};

}  // namespace Qel
