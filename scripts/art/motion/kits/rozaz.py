"""Rozaz: a shotgun slung low like a guitar."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..clips import both_hands, cycle, keyed
from ..events import AIM, DASH, DODGE, attack, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, during

STANDING = Pose(hips=(0, -0.11, 0.04), pelvis=(-10, 16, 0), chest=(0, 4, 6), head=(16, -22, -6),
                left_foot=Foot(-0.28, 0.14, yaw=-18), right_foot=Foot(0.28, -0.1, yaw=38),
                **both_hands((0.16, 0.86, 0.16), (-24, -58, 0)))

WINDMILL = STANDING.but(chest=(-18, 10, 8), head=(-16, -16, 0), left_arm=Swing(170, 30, 10))
STRUMMED = STANDING.but(hips=(0, -0.26, 0.04), pelvis=(14, 16, 0), chest=(24, 4, 0), head=(20, -18, 0), left_arm=Swing(-40, 40, 10))
SOLO = STANDING.but(hips=(0, -0.3, 0.1), pelvis=(-26, 16, 0), chest=(-26, 4, 6), head=(-24, -10, 0),
                    **both_hands((0.14, 0.86, 0.2), (-62, -40, 0)))

CLIPS = {
    "charge_start": keyed((0, STANDING), (0.2, WINDMILL), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.4, lambda phase: slots.trembling(WINDMILL, phase)),
    "action": keyed((0, WINDMILL), (0.16, STRUMMED), (0.5, STRUMMED.but(head=(-10, -18, 0))), (0.8, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.12, "{se}action_fire00"), attack(0.15, "GangAction"),
                            cancelable(0.45, AIM | DASH | DODGE)]),
    "skill": keyed((0, STANDING), (0.25, WINDMILL), (0.55, WINDMILL.but(chest=(-26, 10, 8))), (0.68, STRUMMED), (0.9, SOLO), (1.15, SOLO),
                   (1.4, STANDING),
                   events=[*skill_call(), special_skill(0.68), effect(0.68, "{fx}fx_vl_gs_start"),
                           sound(0.68, "{se}skill_fire00"), voice(0.68, "Skill_Fire")]),
}
KIT = Kit("ch_012_vl", holds.RIFLE, STANDING, clips=CLIPS, muzzle=("weapon_Right", (0, 0.105, 0.5)), tracer="{fx}fx_vl_bullet",
          muzzle_flash="{fx}fx_vl_muzzle",
          motion_effects=(during("Fx/fx_ch_vl_00/fx_vl_charge", "weapon_Right", "gang action charging", "special skill"),))
