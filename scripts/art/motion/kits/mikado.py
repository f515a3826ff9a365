"""Mikado: a ball held up on one hand, ready on the toes."""

from figure.posing import Foot, Reach, Swing

from .. import holds
from ..clips import STAND
from ..kit import Kit

STANDING = STAND.but(hips=(0, -0.08, 0), pelvis=(6, -12, 0), chest=(0, -6, 6), head=(-2, 22, -10),
                     left_foot=Foot(-0.2, -0.08, 0, 22, -20), right_foot=Foot(0.2, 0.08, yaw=14),
                     left_arm=Swing(-18, 34, 70, 40), right_arm=Reach((0.4, 1.1, 0.22), (-35, 40, 0)))

KIT = Kit("ch_004_cb", holds.CAST, STANDING, muzzle=("weapon_Right", (0, 0, 0)), tracer="")
