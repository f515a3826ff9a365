"""Judgement: a revolver, and a duellist's wide legs."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..kit import Kit

STANDING = Pose(hips=(0, -0.06, 0.04), pelvis=(-7, -8, 0), chest=(4, 0, 0), head=(14, 8, 0),
                left_foot=Foot(-0.25, -0.03, yaw=-28), right_foot=Foot(0.25, 0.04, yaw=22),
                left_arm=Swing(6, 22, 78, 78), right_arm=Swing(-16, 36, 44, 5))

KIT = Kit("ch_008_pm", holds.PISTOL, STANDING, clips={"melee": slots.punch()}, mounts=(), combines=(True, True),
          muzzle=("weapon_Right", (0, 0.105, 0.38)))
