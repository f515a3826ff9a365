"""Arisa: a katana, and the stillness of a school of fencing. Her main attack is a chain of cuts."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import RIGHT_LUNGE, blade, cycle, keyed
from ..controller import clip, own, state, then, when
from ..events import ADD_ENCHANT_NAME, AIM, DASH, DODGE, attack, cancelable, command, effect, skill_call, sound, voice
from ..kit import Kit, during, with_events

STANDING = Pose(hips=(0, -0.015, 0), pelvis=(0, -16, 0), chest=(-5, 2, 0), head=(8, 14, 0),
                left_foot=Foot(-0.08, -0.07, yaw=-35), right_foot=Foot(0.07, 0.09, yaw=0),
                left_arm=Swing(12, 14, 85, 75), right_arm=blade((0.33, 0.86, 0.12), (0.55, -0.5, 0.65)))

GUARD = holds.BLADE.aim
HIGH_RIGHT = GUARD.but(chest=(-4, 48, 0), head=(0, -32, 0), left_arm=Swing(70, 10, 60, 50),
                       right_arm=blade((0.38, 1.38, -0.05), (0.3, 0.7, -0.6)))
AHEAD = GUARD.but(chest=(14, 0, 0), right_arm=blade((0.14, 1.1, 0.52), (0, 0.1, 1)))
LOW_LEFT = GUARD.but(chest=(22, -42, 4), head=(-16, 48, 0), left_arm=Swing(-35, 45, 50),
                     right_arm=blade((-0.24, 0.88, 0.34), (-0.85, -0.3, -0.2)))
WIDE_RIGHT = GUARD.but(chest=(0, 52, -6), head=(0, -36, 0), left_arm=Swing(20, 70, 30),
                       right_arm=blade((0.54, 1.22, -0.1), (0.8, 0.25, -0.5)))
OVERHEAD = GUARD.but(chest=(-18, 22, 0), head=(8, -8, 0), left_arm=Swing(120, 20, 70, 30),
                     right_arm=blade((0.2, 1.6, 0), (0, 0.3, -1)))
LOW_AHEAD = GUARD.but(hips=(0, -0.2, 0.04), chest=(36, -8, 0), head=(-28, 20, 0), left_arm=Swing(-45, 50, 25),
                      right_arm=blade((0.06, 0.72, 0.5), (-0.1, -0.3, 1)))
# Where each cut starts, is wound up, and ends, and how its crescent leans.
CUTS = {"combo01": (GUARD, HIGH_RIGHT, LOW_LEFT, 28), "combo02": (LOW_LEFT, LOW_LEFT.but(chest=(16, -54, 4)), WIDE_RIGHT, 195),
        "combo03": (WIDE_RIGHT, OVERHEAD, LOW_AHEAD, 70)}
GUARD_NUMBER = 1  # the weapon knows the clips by their numbers, and the cuts follow this one

# The sword at her left hip, ready to be drawn; and after the draw.
SHEATHED = RIGHT_LUNGE.but(hips=(0, -0.3, 0), pelvis=(22, -30, 0), chest=(18, -30, 0), head=(-26, 54, 0), left_arm=Reach((-0.27, 0.72, 0.06)),
                           right_arm=blade((-0.16, 0.76, 0.24), (-0.4, -0.1, -1)))
DRAWING = RIGHT_LUNGE.but(pelvis=(18, -6, 0), chest=(14, 0, 0), head=(-24, 6, 0), left_arm=Swing(-30, 40, 40), right_arm=blade((0.1, 1, 0.66), (0, 0.1, 1)))
DRAWN = RIGHT_LUNGE.but(hips=(0, -0.3, 0.08), pelvis=(20, 10, 0), chest=(12, 40, 0), head=(-14, -44, 0), left_arm=Swing(-20, 75, 10),
                        right_arm=blade((0.62, 1.02, 0.1), (0.9, 0.2, -0.4)))


def cut(index, start, wound, end, lean):
    return keyed((0, start), (0.1, wound), (0.15, AHEAD), (0.21, end), (0.4, end), frame_rate=60,
                 events=[command(0, "animation", "weapon", GUARD_NUMBER + 1 + index), sound(0.08, f"{{se}}aim_fire0{index}"),
                         attack(0.15, "Weapon", "", (0, 1.1, 0.3), name="{tracer}", offrot=[0, 0, lean], flag=ADD_ENCHANT_NAME)])


def draw(seconds):
    """The gang action's cut, at this time."""
    return keyed((0, SHEATHED), (seconds - 0.06, SHEATHED), (seconds, DRAWING), (seconds + 0.07, DRAWN), (seconds + 0.3, DRAWN), (seconds + 0.5, STANDING),
                 frame_rate=60, events=[voice(seconds - 0.05, "Action_Fire"), sound(seconds - 0.05, "{se}action_fire00"), attack(seconds, "GangAction"),
                                        effect(seconds, "{fx}fx_sg_ga_slash", offset=(0, 1, 0), offrot=[0, 0, 190]),
                                        cancelable(seconds + 0.25, AIM | DASH | DODGE)])


def states():
    """Each cut leads to the next while the trigger is pulled. The gang action starts anew when it has a target."""
    names = list(CUTS)
    return [state("aiming", "aiming", clip("aim"), when("trg_fire, bool_attack", names[0], 0.04)),
            *(state(name, "fire", own(name), when("trg_fire, bool_attack", following, 0.06, exitTime=0.85),
                    then("aiming", 0.2), speedParameter="float_upper_motion_speed")
              for name, following in zip(names, names[1:] + names[:1])),
            state("gang action", "gang action", clip("action"), when("trg_state_gang_action_end", "gang_action_end", 0.02), then("idle", 0.15))]


CLIPS = {
    "aim": with_events(holds.aiming(GUARD), command(0, "animation", "weapon", GUARD_NUMBER)),
    **{name: cut(i, *keys) for i, (name, keys) in enumerate(CUTS.items())},
    "melee": with_events(slots.cleave(), effect(0.18, "{fx}fx_sg_melee", offset=(0, 1.1, 0.2), offrot=[0, 0, 75])),
    "charge_start": keyed((0, STANDING), (0.2, SHEATHED), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.6, lambda phase: slots.trembling(SHEATHED, phase)),
    "action": draw(0.35), "action_end": draw(0.25),
    # She waits until 1.3 s, to where the warp jumps. Her target falls as the sword clicks home.
    "skill": keyed((0, STANDING), (0.25, OVERHEAD), (0.55, SHEATHED), (1.27, SHEATHED), (1.33, DRAWN), (1.6, DRAWN), (1.85, SHEATHED), (2.15, SHEATHED),
                   (2.4, STANDING), events=[*skill_call(), effect(0.1, "{fx}fx_sg_gs_start"),
                                            sound(1.34, "{se}skill_fire00"), voice(1.8, "Skill_Fire")]),
}
KIT = Kit("ch_005_sg", holds.BLADE, STANDING, muzzle=("", (0, 1.1, 0.3)), tracer="{fx}fx_sg_slash", clips=CLIPS, states=states(), entries={"trg_fire": []},
          motion_effects=(during("Fx/fx_ch_sg_00/fx_sg_ga_charge", "Character1_Hips", "gang action charging"),))
