"""Mikado: a ball held up on one hand, ready on the toes."""

from figure.posing import Foot, Reach, Swing

from .. import holds, slots
from ..clips import STAND, cycle, keyed
from ..events import AIM, DASH, DODGE, attack, cancelable, effect, sound, voice
from ..kit import Kit, during, with_events

STANDING = STAND.but(hips=(0, -0.08, 0), pelvis=(6, -12, 0), chest=(0, -6, 6), head=(-2, 22, -10),
                     left_foot=Foot(-0.2, -0.08, 0, 22, -20), right_foot=Foot(0.2, 0.08, yaw=14),
                     left_arm=Swing(-18, 34, 70, 40), right_arm=Reach((0.4, 1.1, 0.22), (-35, 40, 0)))
POISED = STANDING.but(chest=(-6, 22, 0), head=(4, -12, -6), left_arm=Swing(70, 10, 110, 40))
SNAPPED = STANDING.but(chest=(-10, -16, 8), head=(-8, 20, -10), left_arm=Swing(130, 50, 10))

CLIPS = {
    "charge_start": keyed((0, STANDING), (0.133, POISED), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.8, lambda phase: slots.trembling(POISED, phase)),
    # A snap of the fingers.
    "action": keyed((0, POISED), (0.1, SNAPPED), (0.45, SNAPPED), (0.7, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.05, "{se}action_throw00"), attack(0.1, "GangAction"),
                            effect(0.1, "{fx}fx_cb_ga_snap", "weapon_Left"), cancelable(0.3, AIM | DASH | DODGE)]),
    "skill": with_events(slots.clips()["skill"], effect(0, "{fx}fx_cb_gs_gather")),
}
KIT = Kit("ch_004_cb", holds.CAST, STANDING, clips=CLIPS, muzzle=("weapon_Right", (0, 0, 0)), tracer="{fx}fx_cb_attack_00_bullet",
          motion_effects=(during("Fx/fx_ch_cb_00/fx_cb_charge", "weapon_Right", "aiming"),))
