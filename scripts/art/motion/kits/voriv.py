"""Voriv: a handgun on the right, and a great sword over the left shoulder."""

from figure.posing import Foot, Reach, Swing

from .. import holds, slots
from ..clips import AIRBORNE, LEFT_ARM, LEFT_LUNGE, STAND, blade, cycle, keyed
from ..controller import own, state, then, when
from ..events import attack, command, effect, skill_call, sound, voice
from ..kit import IN_RIGHT_HAND, Kit, Mount, during, with_events

STANDING = STAND.but(hips=(0.03, -0.05, 0.03), pelvis=(-5, -14, 4), chest=(-6, -4, -6), head=(-4, 22, 8),
                     left_foot=Foot(-0.2, -0.1, yaw=-34), right_foot=Foot(0.2, 0.12, yaw=10),
                     left_arm=blade((-0.3, 1.2, 0.16), (-0.15, 0.5, -0.85), -1))
AIMED = (0.4, 1.12, 0.5)  # beside the brim of his hat, which would hide the gun from his own view
AIMING = holds.PISTOL.aim.but(left_arm=STANDING.left_arm, right_arm=Reach(AIMED, (0, 0, 0)))


def shooting(roll, report="{se}aim_fire01", **changes):
    """A shot, with the gun rolled over by so many degrees."""
    pose = AIMING.but(right_arm=Reach(AIMED, (0, 0, roll)), **changes)
    kicked = pose.but(right_arm=Reach((0.41, 1.18, 0.4), (-24, 0, roll)))
    return keyed((0, pose), (0.02, pose), (0.06, kicked), (0.18, pose), (0.3, pose),
                 frame_rate=60, events=[*holds.FIRING[:-1], sound(0.016, report)])


def swing(turn, wrist, direction, bend=10):
    return LEFT_LUNGE.but(pelvis=(10, turn / 3, 0), chest=(bend, turn * 2 / 3, 0), head=(-bend, -turn * 0.8, 0), right_arm=Swing(-20, 50, 50),
                          left_arm=blade(wrist, direction, -1))


HIGH_LEFT = swing(-55, (-0.4, 1.25, -0.1), (-0.4, 0.6, -0.7), -4)
AHEAD = swing(10, (-0.1, 1, 0.62), (0, 0.1, 1))
LOW_RIGHT = swing(65, (0.26, 0.8, 0.44), (0.9, -0.2, -0.1), 20)
WIDE_LEFT = swing(-65, (-0.56, 1.05, 0), (-0.8, 0.2, -0.5), 0)
THRUST = swing(45, (-0.02, 0.98, 0.74), (0, 0, 1), 20)
LEAPING = AIRBORNE.but(hips=(0, 0.3, 0), chest=(-20, -20, 0), left_arm=blade((-0.2, 1.9, -0.05), (0, 0.3, -1), -1))
SMASHED = swing(20, (-0.06, 0.6, 0.62), (0, -0.3, 1), 34).but(hips=(0, -0.32, 0.1))


def cut(number, keys, hit, look):
    """`number` is its place in the chain, and `hit` the time of its blow."""
    return keyed(*keys, frame_rate=60, events=[command(0, "animation", "action", number), sound(hit - 0.06, f"{{se}}action_fire0{number}"),
                                               attack(hit, "GangAction"), look, *[voice(hit, "Action_Fire")] * (number in (0, 3))])


def sweep(number, start, wound, end, lean):
    return cut(number, [(0, start), (0.12, wound), (0.18, AHEAD), (0.25, end), (0.533, end)], 0.18,
               effect(0.16, "{fx}fx_dn_ga_slash", offset=(0, 1.05, 0.2), offrot=[0, 0, lean]))


CUTS = {
    "combo00": sweep(0, HIGH_LEFT, HIGH_LEFT, LOW_RIGHT, 155),
    "stinger": with_events(cut(0, [(0, HIGH_LEFT), (0.1, THRUST), (0.6, THRUST)], 0.1,
                               effect(0.02, "{fx}fx_dn_ga_stinger", offset=(0, 1, 0), is_attach=True)),
                           effect(0.28, "{fx}fx_dn_ga_slash", offset=(0, 1.05, 0.2), offrot=[0, 0, 90])),
    "combo01": sweep(1, LOW_RIGHT, LOW_RIGHT, WIDE_LEFT, -12),
    "combo02": sweep(2, WIDE_LEFT, WIDE_LEFT, LOW_RIGHT, 185),
    "combo03": cut(3, [(0, LOW_RIGHT), (0.22, LEAPING), (0.29, AHEAD), (0.34, SMASHED), (0.6, SMASHED), (0.8, STANDING)], 0.32,
                   effect(0.33, "{fx}fx_dn_ga_smash", offset=(0, 0, 1.8))),
}
FOLLOWERS = {"combo00": "combo01", "stinger": "combo01", "combo01": "combo02", "combo02": "combo03", "combo03": "idle"}
SHOTS = {"fire02": shooting(80), "fire03": shooting(80, chest=(-10, -50, -8), head=(14, 20, 14))}

# The giant takes his place from the first "animation" event to the last. The two between them cut the camera.
SKILL = keyed((0, STANDING), (0.25, slots.GATHERED), (0.45, slots.GATHERED), (0.55, slots.BURSTING), (2.6, slots.BURSTING), (2.85, slots.GATHERED),
              (3.2, STANDING), frame_rate=20,
              events=[*skill_call(),
                      *(command(time, "animation", "skill", moment) for time, moment in ((0.55, 0), (0.7, 2), (1.8, 3), (2.85, 1))),
                      effect(0.5, "{fx}fx_dn_gs_change"), sound(0.6, "{se}skill_step00"), effect(1.2, "{fx}fx_dn_gs_slash"),
                      sound(1.15, "{se}skill_swing00"), voice(2, "Skill_Fire"), effect(2.3, "{fx}fx_dn_gs_burst"), sound(2.3, "{se}skill_fire00"),
                      effect(2.8, "{fx}fx_dn_gs_change", offscale=[0.5] * 3), sound(2.8, "{se}skill_end00")])

CLIPS = {
    "carry": holds.carrying(LEFT_ARM, left_arm=STANDING.left_arm), "aim": holds.aiming(AIMING), "fire": shooting(0, "{se}aim_fire00"), **SHOTS, **CUTS,
    "melee": with_events(slots.kick(), effect(0.16, "{fx}fx_dn_melee", offset=(0, 0.95, 0))),
    "charge_start": keyed((0, STANDING), (0.167, HIGH_LEFT), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.6, lambda phase: slots.trembling(HIGH_LEFT, phase)), "skill": SKILL,
}
STATES = [*(state(name, "fire", own(name), then("aiming", 0.1)) for name in SHOTS),
          *(state(name, "gang action", own(name), then(following, 0.06)) for name, following in FOLLOWERS.items())]
ENTRIES = {"trg_fire": [when("trg_fire, int_weapon_combo == 3", "fire03", 0.02), when("trg_fire, int_weapon_combo == 2", "fire02", 0.02),
                        when("trg_fire", "fire", 0.02)],
           "trg_state_gang_action": [when("trg_state_gang_action, bool_is_far", "stinger", 0.04), when("trg_state_gang_action", "combo00", 0.04)]}
KIT = Kit("ch_501_dn", holds.PISTOL, STANDING, combines=(False, False), muzzle=("weapon_Right", (0, 0.105, 0.37)), clips=CLIPS, states=STATES,
          entries=ENTRIES, mounts=(IN_RIGHT_HAND, Mount("weapon_1", "weapon_Left", "B")), tracer="{fx}fx_dn_bullet", muzzle_flash="{fx}fx_dn_muzzle",
          motion_effects=(during("Fx/fx_ch_dn_00/fx_dn_ga_charge", "weapon_Left", "gang action charging"),))
