"""Electra: a handgun and a cocked hip."""

from figure.posing import Foot

from .. import holds
from ..clips import FIST_ON_HIP, STAND
from ..kit import Kit

STANDING = STAND.but(hips=(0.05, -0.03, 0), pelvis=(2, 10, 8), chest=(-6, -4, -13), head=(2, -8, 9),
                     left_foot=Foot(-0.22, 0.09, yaw=-22), right_foot=Foot(0.13, -0.04, yaw=18), left_arm=FIST_ON_HIP)

KIT = Kit("ch_001_gl", holds.PISTOL, STANDING)
