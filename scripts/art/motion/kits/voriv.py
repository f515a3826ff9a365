"""Voriv: a handgun on the right, and a great sword over the left shoulder."""

from figure.posing import Foot

from .. import holds
from ..clips import LEFT_ARM, STAND, blade
from ..kit import IN_RIGHT_HAND, Kit, Mount

STANDING = STAND.but(hips=(0.03, -0.05, 0.03), pelvis=(-5, -14, 4), chest=(-6, -4, -6), head=(-4, 22, 8),
                     left_foot=Foot(-0.2, -0.1, yaw=-34), right_foot=Foot(0.2, 0.12, yaw=10),
                     left_arm=blade((-0.3, 1.2, 0.16), (-0.15, 0.5, -0.85), -1))

KIT = Kit("ch_501_dn", holds.PISTOL, STANDING, combines=(False, False), muzzle=("weapon_Right", (0, 0.105, 0.37)),
          mounts=(IN_RIGHT_HAND, Mount("weapon_1", "weapon_Left", "B")),
          clips={"carry": holds.carrying(LEFT_ARM, left_arm=STANDING.left_arm)})
