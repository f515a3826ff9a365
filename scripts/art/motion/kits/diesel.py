"""Diesel: a minigun for an arm, and a boxer's hunch."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import keyed
from ..kit import Kit, Node

STANDING = Pose(hips=(0, -0.1, -0.02), pelvis=(6, 0, 0), chest=(14, 0, 0), head=(-18, 0, 0),
                left_foot=Foot(-0.28, 0.02, yaw=-24), right_foot=Foot(0.28, -0.02, yaw=24),
                left_arm=Swing(16, 40, 50, 40), right_arm=Swing(16, 38, 42, 25))


def levelled(back=0.0, pitch=0):
    return holds.PISTOL.aim.but(chest=(8 - back * 90, -20, 0), head=(-8, 32, 0), left_arm=Swing(10, 44, 85, 30),
                                right_arm=Reach((0.24, 1.06, 0.5 - back), (pitch, 0, 0)))


def venting(height):
    return levelled().but(chest=(-8, -6, 8), head=(-16, 24, 0), right_arm=Reach((0.46, height, 0.16), (-82, 0, 0)))


CLIPS = {
    "aim": holds.aiming(levelled()), "melee": slots.punch(),
    "fire": keyed((0, levelled()), (0.02, levelled()), (0.045, levelled(0.05, -3)), (0.09, levelled(0.01, 1)),
                  (0.13, levelled(0.025, -1)), (0.3, levelled()), frame_rate=60, events=holds.FIRING),
    "reload": keyed((0, levelled()), *((0.25 + 0.14 * i, venting(1.3 + i % 2 * 0.14)) for i in range(6)),
                    (1.3, levelled()), events=holds.RELOADING),
}
KIT = Kit("ch_002_ds", holds.PISTOL, STANDING, clips=CLIPS, mounts=(), combines=(False, False),
          nodes={"Character1_shoot_muzzle_rotation": Node("weapon_Right", (0, 0, 0.1))},
          muzzle=("weapon_Right", (0, 0, 0.44)))
