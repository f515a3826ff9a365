"""Emma: a coil to throw, and a finger on the chin."""

from figure.posing import Foot, Reach, Swing

from .. import holds, slots
from ..clips import STAND, cycle, keyed
from ..events import AIM, DASH, DODGE, attack, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, during

STANDING = STAND.but(hips=(-0.05, -0.03, 0), pelvis=(4, -8, -8), chest=(2, 8, 12), head=(-6, -8, -16),
                     left_foot=Foot(-0.1, 0, yaw=-8), right_foot=Foot(0.02, -0.18, 0, 45, -10),
                     left_arm=Reach((-0.12, 1.2, 0.2)), right_arm=Swing(4, 24, 70, 20))

TINKERING = STAND.but(hips=(0, -0.1, 0), chest=(16, 0, 0), head=(18, 0, 0), left_arm=Reach((-0.08, 1.02, 0.32)),
                      right_arm=Reach((0.1, 1.06, 0.3)))
INSPIRED = STANDING.but(chest=(-8, 8, 8), head=(-10, -22, -8), left_arm=Swing(6, 22, 78, 78), right_arm=Swing(150, 48, 25))

CLIPS = {
    "charge_start": keyed((0, STANDING), (0.2, TINKERING), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.4, lambda phase: slots.trembling(TINKERING, phase)),
    "action": keyed((0, TINKERING), (0.14, slots.BURSTING), (0.45, slots.BURSTING), (0.75, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.1, "{se}action_fire00"), attack(0.12, "GangAction"),
                            cancelable(0.3, AIM | DASH | DODGE)]),
    # She keeps her chin up: bent over, she would show the close-up nothing but her hair.
    "skill": keyed((0, STANDING), (0.16, INSPIRED), (0.55, INSPIRED.but(chest=(-12, 14, 8))), (0.68, slots.BURSTING),
                   (1.1, slots.BURSTING.but(chest=(-18, 0, 0))), (1.4, STANDING),
                   events=[*skill_call(), special_skill(0.68), effect(0.68, "{fx}fx_em_gs_start"), sound(0.68, "{se}skill_fire00"),
                           voice(0.68, "Skill_Fire")]),
}
KIT = Kit("ch_011_em", holds.CAST, STANDING, clips=CLIPS, muzzle=("weapon_Right", (0, 0, 0)), tracer="",
          motion_effects=(during("Fx/fx_ch_em_00/fx_em_charge", "Character1_Hips", "special skill"),))
