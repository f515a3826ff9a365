"""Emma: a coil to throw, and a finger on the chin."""

from figure.posing import Foot, Reach, Swing

from .. import holds
from ..clips import STAND
from ..kit import Kit

STANDING = STAND.but(hips=(-0.05, -0.03, 0), pelvis=(4, -8, -8), chest=(2, 8, 12), head=(-6, -8, -16),
                     left_foot=Foot(-0.1, 0, yaw=-8), right_foot=Foot(0.02, -0.18, 0, 45, -10),
                     left_arm=Reach((-0.12, 1.2, 0.2)), right_arm=Swing(4, 24, 70, 20))

KIT = Kit("ch_011_em", holds.CAST, STANDING, muzzle=("weapon_Right", (0, 0, 0)), tracer="")
