"""Anti: a sniper rifle on the shoulder, and a slouch."""

from figure.posing import Foot, Reach, Swing

from .. import holds
from ..clips import STAND
from ..kit import Kit

STANDING = STAND.but(hips=(-0.04, -0.04, 0.03), pelvis=(-6, 14, -5), chest=(16, -6, 7), head=(4, -10, -6),
                     left_foot=Foot(-0.11, 0, yaw=-6), right_foot=Foot(0.17, 0.1, yaw=28), left_arm=Swing(-8, 16, 34, 50),
                     right_arm=Reach((0.28, 1.1, 0.22), (-118, -8, 0)))

KIT = Kit("ch_003_an", holds.RIFLE, STANDING, muzzle=("weapon_Right", (0, 0.105, 0.93)))
