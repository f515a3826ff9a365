"""Majestic Rose: an assault rifle at the ready, and a parade-ground chest. The bazooka is hidden until her action."""

from figure.posing import Foot, Pose

from .. import holds, slots
from ..clips import both_hands
from ..kit import IN_RIGHT_HAND, Kit, Mount, Node

STANDING = Pose(hips=(0, -0.025, 0.01), chest=(-10, 0, 0), head=(2, 0, 0), left_foot=Foot(-0.19, 0, yaw=-16),
                right_foot=Foot(0.19, 0, yaw=16), **both_hands((0.16, 0.98, 0.16), (-40, -62, 0)))

KIT = Kit("ch_007_mr", holds.RIFLE, STANDING, clips={"melee": slots.butt_stroke()}, combines=(False, False),
          mounts=(IN_RIGHT_HAND, Mount("weapon_1", "weapon_Right", "B")), muzzle=("weapon_Right", (0, 0.105, 0.56)),
          nodes={"weapon_0": Node("weapon_Right"), "weapon_1": Node("weapon_Right", scale=0.001)})
