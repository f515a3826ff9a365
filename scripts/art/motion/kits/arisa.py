"""Arisa: a katana, and the stillness of a school of fencing. Her main attack is a chain of cuts."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..clips import blade, keyed
from ..controller import clip, own, state, then, when
from ..events import attack, command, sound
from ..kit import Kit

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
# Where each cut starts, is wound up, and ends.
CUTS = {"combo01": (GUARD, HIGH_RIGHT, LOW_LEFT), "combo02": (LOW_LEFT, LOW_LEFT.but(chest=(16, -54, 4)), WIDE_RIGHT),
        "combo03": (WIDE_RIGHT, OVERHEAD, LOW_AHEAD)}


def cut(number, start, wound, end):
    return keyed((0, start), (0.1, wound), (0.15, AHEAD), (0.21, end), (0.4, end), frame_rate=60,
                 events=[command(0, "animation", "weapon", number), sound(0.08, f"{{se}}aim_fire0{number - 1}"),
                         attack(0.15, "Weapon", "", (0, 1.1, 0.3), name="{tracer}")])


def combo_states():
    """Each cut leads to the next while the trigger is pulled."""
    names = list(CUTS)
    return [state("aiming", "aiming", clip("aim"), when("trg_fire", names[0], 0.04)),
            *(state(name, "fire", own(name), when("trg_fire, bool_attack", following, 0.06, exitTime=0.85),
                    then("aiming", 0.2), speedParameter="float_upper_motion_speed")
              for name, following in zip(names, names[1:] + names[:1]))]


KIT = Kit("ch_005_sg", holds.BLADE, STANDING, muzzle=("", (0, 1.1, 0.3)), tracer="",
          clips={"melee": slots.cleave(), **{name: cut(i + 1, *keys) for i, (name, keys) in enumerate(CUTS.items())}},
          states=combo_states(), entries={"trg_fire": []})
