/*
 * Turns the names in the animator controller into int32_t numbers at compile time, so that code at
 * run time hands over or compares a number and hashes no text. Parameters and states share that
 * one type, so the compiler cannot tell them apart; the prefix of the constant is the only guide.
 * The struct holds static constants and no data, so deriving from it gives a class the short
 * spelling without adding state. The literals have to agree with the controller: a name changed
 * there still compiles here, but its number then stands for nothing.
 */
#pragma once

#include "engine/base/Hash.h"

namespace Qel {

// The names of the parameters and states of the gangs' animator controller, as the numbers that an Animator takes.
// Actor derives from this, so they are written `Actor::hash_trg_fire`. See docs/animation.md.
struct AnimatorHashes {
  // Blend values
  static constexpr int32_t hash_blend_move_speed = NameHash("blend_move_speed");
  // For the parameters, the constant is the literal with `hash_` in front, so a search for the
  // controller's name finds both. Keep to this when adding one.
  static constexpr int32_t hash_blend_move_front = NameHash("blend_move_front");
  // A longer name is not a variant of the shorter one. `blend_move_front` and
  // `blend_move_front_while_input` are hashed from different texts, so a write to one is not a
  // write to the other.
  static constexpr int32_t hash_blend_move_front_while_input = NameHash("blend_move_front_while_input");
  static constexpr int32_t hash_blend_move_side = NameHash("blend_move_side");
  static constexpr int32_t hash_blend_move_turn = NameHash("blend_move_turn");
  // Choose how to set a parameter by its prefix, not its ending. This `type` is among the blend
  // values, while `int_dodge_type` and others below with the same ending are integers.
  static constexpr int32_t hash_blend_weapon_type = NameHash("blend_weapon_type");
  static constexpr int32_t hash_blend_throw_distance = NameHash("blend_throw_distance");
  static constexpr int32_t hash_blend_reload_type = NameHash("blend_reload_type");
  static constexpr int32_t hash_blend_dodge_direction_type = NameHash("blend_dodge_direction_type");
  // One direction is split over two parameters, because a hash names a single value. Write x and y
  // together, or a new x is blended with an earlier y.
  static constexpr int32_t hash_blend_damage_direction_x = NameHash("blend_damage_direction_x");
  static constexpr int32_t hash_blend_damage_direction_y = NameHash("blend_damage_direction_y");
  static constexpr int32_t hash_blend_combo_type = NameHash("blend_combo_type");
  // The one name in this group that starts with `value_` and not `blend_`, so a search by prefix
  // misses it.
  static constexpr int32_t hash_value_climb_height = NameHash("value_climb_height");

  // Integers
  static constexpr int32_t hash_int_lower_blend_type = NameHash("int_lower_blend_type");
  static constexpr int32_t hash_int_lower_front_leg_type = NameHash("int_lower_front_leg_type");
  static constexpr int32_t hash_int_dodge_type = NameHash("int_dodge_type");
  static constexpr int32_t hash_int_get_over_type = NameHash("int_get_over_type");
  static constexpr int32_t hash_int_sliding_type = NameHash("int_sliding_type");
  static constexpr int32_t hash_int_dead_type = NameHash("int_dead_type");
  static constexpr int32_t hash_int_game_event_type = NameHash("int_game_event_type");
  static constexpr int32_t hash_int_emotion_type = NameHash("int_emotion_type");
  static constexpr int32_t hash_int_damage_direction_type = NameHash("int_damage_direction_type");
  // A parameter, in spite of `state` in its name: the number identifies the integer to write, and
  // does not identify a state.
  static constexpr int32_t hash_int_prev_state_type = NameHash("int_prev_state_type");
  static constexpr int32_t hash_int_combo_start = NameHash("int_combo_start");
  // Easily confused with `hash_state_combo_end`. This one comes from "int_combo_end" and names an
  // integer; the other comes from "combo end" and names a state.
  static constexpr int32_t hash_int_combo_end = NameHash("int_combo_end");
  static constexpr int32_t hash_int_action_type = NameHash("int_action_type");
  static constexpr int32_t hash_int_skill_type = NameHash("int_skill_type");
  static constexpr int32_t hash_int_weapon_combo = NameHash("int_weapon_combo");
  static constexpr int32_t hash_int_relax_type = NameHash("int_relax_type");

  // Motion speeds
  static constexpr int32_t hash_float_walk_motion_speed = NameHash("float_walk_motion_speed");
  // Plain, aiming and crouch walking have a speed parameter each, so a new value for
  // `float_walk_motion_speed` does not reach the other two.
  static constexpr int32_t hash_float_aiming_walk_motion_speed = NameHash("float_aiming_walk_motion_speed");
  static constexpr int32_t hash_float_crouch_walk_motion_speed = NameHash("float_crouch_walk_motion_speed");
  static constexpr int32_t hash_float_dash_motion_speed = NameHash("float_dash_motion_speed");
  static constexpr int32_t hash_float_dodge_motion_speed = NameHash("float_dodge_motion_speed");
  static constexpr int32_t hash_float_upper_motion_speed = NameHash("float_upper_motion_speed");
  static constexpr int32_t hash_float_lower_motion_speed = NameHash("float_lower_motion_speed");

  // Bools
  static constexpr int32_t hash_bool_crouch = NameHash("bool_crouch");
  static constexpr int32_t hash_bool_aiming = NameHash("bool_aiming");
  static constexpr int32_t hash_bool_attack = NameHash("bool_attack");
  static constexpr int32_t hash_bool_reload = NameHash("bool_reload");
  static constexpr int32_t hash_bool_revolver = NameHash("bool_revolver");
  static constexpr int32_t hash_bool_input_move = NameHash("bool_input_move");
  static constexpr int32_t hash_bool_is_far = NameHash("bool_is_far");
  static constexpr int32_t hash_bool_weapon_charged = NameHash("bool_weapon_charged");
  static constexpr int32_t hash_bool_relax = NameHash("bool_relax");

  // Triggers
  static constexpr int32_t hash_trg_state_idle = NameHash("trg_state_idle");
  // The `trg_state_` numbers are for asking the animator to do something, not for finding out what
  // it is doing. To start walking, use this one, made from "trg_state_walk"; to test whether it
  // walks, compare the state's short name hash with `hash_state_walk`, made from "walk".
  static constexpr int32_t hash_trg_state_walk = NameHash("trg_state_walk");
  static constexpr int32_t hash_trg_state_jump = NameHash("trg_state_jump");
  static constexpr int32_t hash_trg_state_fly = NameHash("trg_state_fly");
  static constexpr int32_t hash_trg_state_landing = NameHash("trg_state_landing");
  static constexpr int32_t hash_trg_state_dodge = NameHash("trg_state_dodge");
  static constexpr int32_t hash_trg_state_dash = NameHash("trg_state_dash");
  // A trigger's state cannot be found by swapping the prefix. There is no `hash_state_dash_jump`;
  // the nearest states are "dash long jump start" and "dash long jump loop".
  static constexpr int32_t hash_trg_state_dash_jump = NameHash("trg_state_dash_jump");
  static constexpr int32_t hash_trg_state_dash_landing = NameHash("trg_state_dash_landing");
  static constexpr int32_t hash_trg_state_get_over = NameHash("trg_state_get_over");
  static constexpr int32_t hash_trg_state_sliding = NameHash("trg_state_sliding");
  static constexpr int32_t hash_trg_state_climb = NameHash("trg_state_climb");
  static constexpr int32_t hash_trg_state_aim = NameHash("trg_state_aim");
  static constexpr int32_t hash_trg_state_melee_attack = NameHash("trg_state_melee_attack");
  // Gang action has three triggers but seven state constants, so knowing which trigger was set
  // does not tell which state is current. Two of the seven, for charging, stand apart from the
  // others near the end of the state list.
  static constexpr int32_t hash_trg_state_gang_action_charging = NameHash("trg_state_gang_action_charging");
  static constexpr int32_t hash_trg_state_gang_action = NameHash("trg_state_gang_action");
  static constexpr int32_t hash_trg_state_gang_action_end = NameHash("trg_state_gang_action_end");
  static constexpr int32_t hash_trg_state_reload = NameHash("trg_state_reload");
  static constexpr int32_t hash_trg_state_reload_upper = NameHash("trg_state_reload_upper");
  static constexpr int32_t hash_trg_state_special_skill = NameHash("trg_state_special_skill");
  // Special skill and steal have a second trigger for their end. Rescue has just one, and no state
  // constant for an end either, so code shared by the three cannot count on an end.
  static constexpr int32_t hash_trg_state_special_skill_end = NameHash("trg_state_special_skill_end");
  static constexpr int32_t hash_trg_state_steal = NameHash("trg_state_steal");
  static constexpr int32_t hash_trg_state_steal_end = NameHash("trg_state_steal_end");
  static constexpr int32_t hash_trg_state_rescue = NameHash("trg_state_rescue");
  static constexpr int32_t hash_trg_state_knockback = NameHash("trg_state_knockback");
  static constexpr int32_t hash_trg_state_knockdown = NameHash("trg_state_knockdown");
  static constexpr int32_t hash_trg_state_upper = NameHash("trg_state_upper");
  static constexpr int32_t hash_trg_state_stun = NameHash("trg_state_stun");
  static constexpr int32_t hash_trg_state_dying = NameHash("trg_state_dying");
  static constexpr int32_t hash_trg_state_dead = NameHash("trg_state_dead");
  static constexpr int32_t hash_trg_state_respawn = NameHash("trg_state_respawn");
  static constexpr int32_t hash_trg_state_emotion = NameHash("trg_state_emotion");
  static constexpr int32_t hash_trg_state_game_event = NameHash("trg_state_game_event");
  // From here on the triggers have no `state_` in their names. This one has a bool beside it,
  // `bool_weapon_charged`, which is hashed separately: setting one does not set the other.
  static constexpr int32_t hash_trg_weapon_charged = NameHash("trg_weapon_charged");
  static constexpr int32_t hash_trg_fire = NameHash("trg_fire");
  static constexpr int32_t hash_trg_damage = NameHash("trg_damage");
  // Crouch occurs as a bool, a trigger and a state, from "bool_crouch", "trg_crouch" and "crouch".
  // All three constants are plain int32_t, so a mix-up compiles and simply fails to match.
  static constexpr int32_t hash_trg_crouch = NameHash("trg_crouch");

  // States, by their short names
  static constexpr int32_t hash_state_gang_action_start = NameHash("gang action start");
  // Matches the state "gang action" alone, not every state whose name begins that way. A test for
  // the whole action has to compare with the start, loop, end and other constants too.
  static constexpr int32_t hash_state_gang_action = NameHash("gang action");
  static constexpr int32_t hash_state_gang_action_loop = NameHash("gang action loop");
  // The literal has underscores where its neighbours have spaces. The hash is of the exact text,
  // so "gang action end" would give another number; the constant's own name does not show which of
  // the two is meant.
  static constexpr int32_t hash_state_gang_action_end = NameHash("gang_action_end");
  static constexpr int32_t hash_state_gang_action_failed = NameHash("gang action failed");
  static constexpr int32_t hash_state_steal_start = NameHash("steal start");
  static constexpr int32_t hash_state_steal = NameHash("steal");
  static constexpr int32_t hash_state_steal_loop = NameHash("steal loop");
  static constexpr int32_t hash_state_steal_end = NameHash("steal end");
  static constexpr int32_t hash_state_dash = NameHash("dash");
  static constexpr int32_t hash_state_rescue_start = NameHash("rescue start");
  static constexpr int32_t hash_state_rescue = NameHash("rescue");
  static constexpr int32_t hash_state_rescue_loop = NameHash("rescue loop");
  static constexpr int32_t hash_state_fire = NameHash("fire");
  // Numbered names do not give consecutive hashes: `hash_state_combo01 + 2` is not
  // `hash_state_combo03`. Go from a combo index to its constant by a table or a switch, never by
  // arithmetic.
  static constexpr int32_t hash_state_combo01 = NameHash("combo01");
  static constexpr int32_t hash_state_combo02 = NameHash("combo02");
  static constexpr int32_t hash_state_combo03 = NameHash("combo03");
  static constexpr int32_t hash_state_combo04 = NameHash("combo04");
  static constexpr int32_t hash_state_combo05 = NameHash("combo05");
  static constexpr int32_t hash_state_combo06 = NameHash("combo06");
  static constexpr int32_t hash_state_combo07 = NameHash("combo07");
  static constexpr int32_t hash_state_combo08 = NameHash("combo08");
  static constexpr int32_t hash_state_combo_end = NameHash("combo end");
  static constexpr int32_t hash_state_fire_charged = NameHash("fire charged");
  static constexpr int32_t hash_state_aim_normal = NameHash("aim normal");
  // "aim" and "aiming" are separate families: "aim normal" and "aiming normal" are two states, and
  // so are "aim charged" and "aiming charged". A test that lists one family misses the other.
  static constexpr int32_t hash_state_aiming = NameHash("aiming");
  static constexpr int32_t hash_state_aim_charged = NameHash("aim charged");
  static constexpr int32_t hash_state_aiming_normal = NameHash("aiming normal");
  static constexpr int32_t hash_state_aiming_charged = NameHash("aiming charged");
  static constexpr int32_t hash_state_aim_reload = NameHash("aim reload");
  static constexpr int32_t hash_state_reload = NameHash("reload");
  static constexpr int32_t hash_state_dead_F = NameHash("dead F");
  static constexpr int32_t hash_state_dead = NameHash("dead");
  static constexpr int32_t hash_state_dead_headshot = NameHash("dead headshot");
  static constexpr int32_t hash_state_dying_start_headshot = NameHash("dying start headshot");
  static constexpr int32_t hash_state_dying = NameHash("dying");
  static constexpr int32_t hash_state_dying_loop = NameHash("dying loop");
  static constexpr int32_t hash_state_dying_start = NameHash("dying start");
  static constexpr int32_t hash_state_knockdown_F = NameHash("knockdown F");
  static constexpr int32_t hash_state_knockdown = NameHash("knockdown");
  // The letter at the end is part of the name. Plain "knockback" is a state of its own and does
  // not cover L, R, B and F, so a test for any knockback needs all five constants.
  static constexpr int32_t hash_state_knockback_L = NameHash("knockback L");
  static constexpr int32_t hash_state_knockback = NameHash("knockback");
  static constexpr int32_t hash_state_knockback_R = NameHash("knockback R");
  static constexpr int32_t hash_state_knockback_B = NameHash("knockback B");
  static constexpr int32_t hash_state_knockback_F = NameHash("knockback F");
  static constexpr int32_t hash_state_stun = NameHash("stun");
  static constexpr int32_t hash_state_knockdown_end = NameHash("knockdown end");
  static constexpr int32_t hash_state_revolver_start = NameHash("revolver start");
  static constexpr int32_t hash_state_revolver_loop = NameHash("revolver loop");
  static constexpr int32_t hash_state_revolver_end = NameHash("revolver end");
  static constexpr int32_t hash_state_crouch_start = NameHash("crouch start");
  static constexpr int32_t hash_state_crouch = NameHash("crouch");
  static constexpr int32_t hash_state_crouch_loop = NameHash("crouch loop");
  static constexpr int32_t hash_state_crouch_end = NameHash("crouch end");
  static constexpr int32_t hash_state_idle = NameHash("idle");
  static constexpr int32_t hash_state_aim_end = NameHash("aim end");
  static constexpr int32_t hash_state_action_end = NameHash("action end");
  static constexpr int32_t hash_state_game_win_00 = NameHash("game win 00");
  static constexpr int32_t hash_state_game_event = NameHash("game event");
  static constexpr int32_t hash_state_game_win_01 = NameHash("game win 01");
  static constexpr int32_t hash_state_game_clear = NameHash("game clear");
  static constexpr int32_t hash_state_game_fail = NameHash("game fail");
  static constexpr int32_t hash_state_game_start = NameHash("game start");
  static constexpr int32_t hash_state_game_win_10 = NameHash("game win 10");
  // Written "win00" without a space, unlike "game win 00" above. Evening out the spelling would
  // change the number.
  static constexpr int32_t hash_state_game_win00_loop = NameHash("game win00 loop");
  // The 0 makes this a different state from "crouch start"; code that waits for the crouch to
  // begin has to consider both.
  static constexpr int32_t hash_state_crouch_start_0 = NameHash("crouch start 0");
  static constexpr int32_t hash_state_walk = NameHash("walk");
  static constexpr int32_t hash_state_landing = NameHash("landing");
  static constexpr int32_t hash_state_jump = NameHash("jump");
  // A short name says nothing about where the state sits in the controller. With one as general as
  // "end", a match tells only that a state of this name is current, not what has ended.
  static constexpr int32_t hash_state_end = NameHash("end");
  static constexpr int32_t hash_state_fly = NameHash("fly");
  static constexpr int32_t hash_state_respawn = NameHash("respawn");
  static constexpr int32_t hash_state_dodge = NameHash("dodge");
  static constexpr int32_t hash_state_dodge_fail = NameHash("dodge fail");
  static constexpr int32_t hash_state_special_skill_moving_loop = NameHash("special skill moving loop");
  static constexpr int32_t hash_state_special_skill = NameHash("special skill");
  static constexpr int32_t hash_state_special_skill_start = NameHash("special skill start");
  static constexpr int32_t hash_state_special_skill_end = NameHash("special skill end");
  static constexpr int32_t hash_state_emotion_0 = NameHash("emotion 0");
  static constexpr int32_t hash_state_emotion = NameHash("emotion");
  static constexpr int32_t hash_state_emotion_1 = NameHash("emotion 1");
  static constexpr int32_t hash_state_dash_long_jump_start = NameHash("dash long jump start");
  static constexpr int32_t hash_state_dash_long_jump_loop = NameHash("dash long jump loop");
  static constexpr int32_t hash_state_dash_landing = NameHash("dash landing");
  static constexpr int32_t hash_state_dash_get_over = NameHash("dash get over");
  static constexpr int32_t hash_state_dash_get_over_low_speed = NameHash("dash get over low speed");
  static constexpr int32_t hash_state_end_0 = NameHash("end 0");
  // "lowspeed" is one word here but two in "dash get over low speed"; each literal keeps its own
  // spelling, since the hash depends on it.
  static constexpr int32_t hash_state_dash_sliding_lowspeed = NameHash("dash sliding lowspeed");
  static constexpr int32_t hash_state_dash_sliding = NameHash("dash sliding");
  static constexpr int32_t hash_state_dash_climb = NameHash("dash climb");
  static constexpr int32_t hash_state_gang_action_charging = NameHash("gang action charging");
  static constexpr int32_t hash_state_gang_action_charging_start = NameHash("gang action charging start");
  static constexpr int32_t hash_state_melee_attack = NameHash("melee attack");
  static constexpr int32_t hash_state_default = NameHash("default");
  static constexpr int32_t hash_state_aiming_walk_front_leg_L = NameHash("aiming walk front leg L");
  static constexpr int32_t hash_state_aiming_walk_front_leg_R = NameHash("aiming walk front leg R");
  static constexpr int32_t hash_state_aiming_walk_front_leg_none = NameHash("aiming walk front leg none");
  static constexpr int32_t hash_state_aiming_walk_combo = NameHash("aiming walk combo");
  static constexpr int32_t hash_state_empty = NameHash("empty");
  static constexpr int32_t hash_state_damage = NameHash("damage");
  static constexpr int32_t hash_state_damage_crouch = NameHash("damage crouch");
  static constexpr int32_t hash_state_reload_crouch = NameHash("reload crouch");
  // A further constant needs this one line and no definition in a .cpp file, because static
  // constexpr members are implicitly inline.
  static constexpr int32_t hash_state_combo_walk = NameHash("combo walk");
};

}  // namespace Qel
