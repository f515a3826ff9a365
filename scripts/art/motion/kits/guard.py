"""The enemy: a guard with a rifle, which is part of its model."""

from figure.posing import Foot, Pose

from .. import holds
from ..clips import both_hands
from ..events import SKILL_CALL
from ..kit import Kit

STANDING = Pose(hips=(0, -0.05, 0), chest=(6, 4, 0), head=(-4, -4, 0), left_foot=Foot(-0.2, 0.05, yaw=-12),
                right_foot=Foot(0.2, -0.05, yaw=22), **both_hands((0.16, 1, 0.16), (20, -45, 0)))

KIT = Kit("Guard", holds.RIFLE, STANDING, muzzle=("weapon_Right", (0, 0.105, 0.46)),
          sounds={"{se}aim_fire00": "Sound/SE/Battle/se_battle_elite_shot", SKILL_CALL: ""})
