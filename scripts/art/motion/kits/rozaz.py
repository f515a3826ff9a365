"""Rozaz: a shotgun slung low like a guitar."""

from figure.posing import Foot, Pose

from .. import holds
from ..clips import both_hands
from ..kit import Kit

STANDING = Pose(hips=(0, -0.11, 0.04), pelvis=(-10, 16, 0), chest=(0, 4, 6), head=(16, -22, -6),
                left_foot=Foot(-0.28, 0.14, yaw=-18), right_foot=Foot(0.28, -0.1, yaw=38),
                **both_hands((0.16, 0.86, 0.16), (-24, -58, 0)))

KIT = Kit("ch_012_vl", holds.RIFLE, STANDING, muzzle=("weapon_Right", (0, 0.105, 0.5)))
