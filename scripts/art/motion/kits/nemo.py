"""Nemo: a staff in the left hand, and a demon's hand that waits unseen."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds
from ..clips import LEFT_ARM
from ..kit import Kit, Mount, Node

STANDING = Pose(hips=(0, -0.015, 0), pelvis=(0, 12, 0), chest=(-6, 0, 0), head=(-6, -14, 0),
                left_foot=Foot(-0.08, 0.08, yaw=-4), right_foot=Foot(0.1, -0.06, yaw=36),
                left_arm=Reach((-0.36, 1.04, 0.24), (0, -25, 0)), right_arm=Swing(-22, 12, 80, 100))

KIT = Kit("ch_010_nm", holds.CAST, STANDING, mounts=(Mount("weapon_1", "Character1_weaponL", "A"),),
          nodes={"Character1_weaponL": Node("weapon_Left"), "wpB_hand01": Node("Reference", (0, 1.5, 1), 0.001)},
          muzzle=("weapon_Right", (0, 0, 0)), tracer="",
          clips={"carry": holds.carrying(LEFT_ARM, left_arm=STANDING.left_arm)})
