#pragma once

#include <cstdint>
#include <string_view>

#include "engine/base/EnumName.h"

// The enumerations of the sound system. Their numbers are stored in settings assets.
namespace Qel::SoundDefine {

// Env has no sources and no records.
enum class SoundType : uint8_t { Bgm = 1, Se, Voice, Env };

// The bus that a sound plays on.
enum class Mixer : uint16_t {
  Auto = 0,  // uses the bus in the sound's record
  Bgm = 1001,
  SeDefault = 2003,
  SeDeepDucking = 2007,
  VoiceDefault = 3002,
};

// Selects how far a sound carries. The sound manager's template gives the roll-off of each value.
enum class CurveType : uint16_t {
  None = 0,
  Bgm1 = 1001,
  Se1 = 2001,
  Se2,
  Se3,
  Se4,
  Se5,
  Se6,
  Se7,
  Se8,
  Se9,
  Se10,
  Voice1 = 3001
};

enum class BgmSlot : int32_t { Main1, Main2, Max };

// The occasions on which a gang speaks.
enum class VoiceGroupId : uint16_t {
  None = 0,
  Melee_Attack = 1,
  Reload = 2,
  Aim_Start = 3,
  Aim_Charge_Fire = 4,
  Aim_Fire = 5,
  Idle_HpLow = 10,
  Idle_Recovery = 11,
  Dash_Get_Over = 20,
  Dash_Craw = 21,
  Dash_Climb = 22,
  Dash_Jump00_End = 23,
  Action_Loop = 30,
  Action_Fire_Start = 31,
  Action_Fire = 32,
  Action_Cancel = 33,
  Skill_Start = 40,
  Skill_Fire = 41,
  Skill_End = 42,
  Skill_Cancel = 43,
  Dodge = 50,
  Get_Over = 51,
  Landing = 52,
  Knockback = 53,
  Dying = 54,
  Dead = 55,
  Rescue = 56,
  Dying00_Rescue = 57,
  Dying00_SelfHelp = 58,
  Knockdown = 59,
  Kill = 100,
  Get_Money = 110,
  Lost_Money = 111,
  Get_FirstRank = 120,
  Fall_FirstRank = 121,
  Game_Start = 200,
  Game_Win = 201,
  Home_Start = 210,
  Bullet_Change_Attack = 300,
  Bullet_Change_Defense = 301,
  Bullet_Change_Support = 302,
  Bullet_Change_Recovery = 303,
  Bullet_Change_Jamming = 304,
  Menu_Selected = 400,
  Menu_Barett_Gacha = 410,
  Menu_Barett_Gacha_Result_N = 411,
  Menu_Barett_Gacha_Result_R = 412,
  Menu_Barett_Gacha_Result_SR = 413,
  Menu_Barett_Gacha_Result_UR = 414,
  Menu_Gang_Gacha_Result = 420,
  Menu_Costume_Gacha_Result = 430,
  Menu_Spare_Costumes = 440,
  Menu_Level_Up = 450,
  Menu_Rank_Up = 451,
  Menu_Rank_Down = 452,
  Menu_Inbox = 460,
  Menu_Event = 461,
};

// The kinds of motion after whose voice a character stays silent for a while.
enum class SoundMotionGroup : int32_t { None = 0, Dodge = 3030, Damage = 5000 };
inline constexpr SoundMotionGroup SoundMotionGroups[] = {SoundMotionGroup::None, SoundMotionGroup::Dodge,
                                                         SoundMotionGroup::Damage};

// The name that the mixer's settings use; empty for a value that has no bus.
constexpr std::string_view BusName(Mixer mixer) {
  switch (mixer) {
    case Mixer::Bgm: return "Bgm";
    case Mixer::SeDefault: return "SeDefault";
    case Mixer::SeDeepDucking: return "SeDeepDucking";
    case Mixer::VoiceDefault: return "VoiceDefault";
    default: return {};
  }
}

}  // namespace Qel::SoundDefine

template <>
inline constexpr int Qel::EnumLimit<Qel::SoundDefine::VoiceGroupId> =
    static_cast<int>(Qel::SoundDefine::VoiceGroupId::Menu_Event) + 1;
