"""Marvelous Hot: a flame thrower, and a hero's fist in the air."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..kit import Kit

STANDING = Pose(hips=(0, -0.08, 0.02), pelvis=(-2, 12, 0), chest=(-12, -6, -5), head=(-2, -14, 4),
                left_foot=Foot(-0.26, 0.08, yaw=-20), right_foot=Foot(0.26, -0.06, yaw=30),
                left_arm=Swing(10, 78, 105, -80), right_arm=Reach((0.34, 0.9, 0.08), (18, 14, 0)))

KIT = Kit("ch_009_nt", holds.HEAVY, STANDING, clips={"melee": slots.punch()},
          muzzle=("weapon_Right", (0, 0.105, 0.53)), tracer="", muzzle_flash="")
