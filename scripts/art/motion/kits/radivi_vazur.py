"""Radivi, with Vazur at her shoulder: hands behind the back, and toes turned in."""

from figure.posing import Foot, Pose, Reach

from .. import holds
from ..kit import Kit, Node

STANDING = Pose(hips=(0, -0.025, -0.02), pelvis=(8, 0, -3), chest=(-6, 6, 6), head=(0, 4, -14),
                left_foot=Foot(-0.13, 0, yaw=16), right_foot=Foot(0.13, -0.1, 0, 30, -18),
                left_arm=Reach((-0.1, 0.9, -0.2), None, (1, 0, -1)), right_arm=Reach((0.1, 0.9, -0.2), None, (1, 0, -1)))

KIT = Kit("ch_006_fh", holds.CAST, STANDING, mounts=(), combines=(True, True), muzzle=("weapon_Right", (0, 0, 0)),
          nodes={"Character2_Reference": Node("Reference", (0.55, 1.5, -0.1))}, tracer="")
