"""Diesel: a minigun for an arm, and a boxer's hunch."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..kit import Kit, Node

STANDING = Pose(hips=(0, -0.1, -0.02), pelvis=(6, 0, 0), chest=(14, 0, 0), head=(-18, 0, 0),
                left_foot=Foot(-0.28, 0.02, yaw=-24), right_foot=Foot(0.28, -0.02, yaw=24),
                left_arm=Swing(16, 40, 50, 40), right_arm=Swing(16, 38, 42, 25))

KIT = Kit("ch_002_ds", holds.HEAVY, STANDING, clips={"melee": slots.punch()}, mounts=(), combines=(False, False),
          nodes={"Character1_shoot_muzzle_rotation": Node("weapon_Right", (0, 0, 0.1))},
          muzzle=("weapon_Right", (0, 0, 0.44)))
