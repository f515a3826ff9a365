"""Anti: a sniper rifle on the shoulder, and a slouch."""

from figure.posing import Foot, Reach, Swing

from .. import holds, slots
from ..clips import AIRBORNE, SQUAT, STAND, both_hands, cycle, keyed
from ..events import attack, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, during

STANDING = STAND.but(hips=(-0.04, -0.04, 0.03), pelvis=(-6, 14, -5), chest=(16, -6, 7), head=(4, -10, -6),
                     left_foot=Foot(-0.11, 0, yaw=-6), right_foot=Foot(0.17, 0.1, yaw=28), left_arm=Swing(-8, 16, 34, 50),
                     right_arm=Reach((0.28, 1.1, 0.22), (-118, -8, 0)))

LOW_RIFLE = Reach((0.3, 0.92, 0), (20, 20, 0))
REACHING = holds.RIFLE.aim.but(chest=(2, 30, 0), head=(-10, -40, 0), left_arm=Reach((-0.12, 1.3, 0.56), (-20, 0, 0)), right_arm=LOW_RIFLE)
FLYING = AIRBORNE.but(pelvis=(42, 10, 0), chest=(6, 14, 0), head=(-42, -20, 0), left_foot=Foot(-0.14, -0.4, 0.3, 60),
                      right_foot=Foot(0.14, -0.6, 0.34, 70), left_arm=Swing(140, 12, 8), right_arm=Swing(-40, 30, 20))


def loading(left, pitch):
    return STAND.but(chest=(4, 10, 0), head=(14, 6, 0), right_arm=Reach((0.18, 1, 0.22), (pitch, -20, 0)), left_arm=Reach(left))


CLIPS = {
    "charge_start": keyed((0, STANDING), (0.2, REACHING), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.4, lambda phase: slots.trembling(REACHING, phase)),
    "action": keyed((0, REACHING), (0.12, SQUAT), (0.22, FLYING), (0.55, FLYING), (0.7, AIRBORNE),
                    events=[voice(0, "Action_Fire"), sound(0.1, "{se}action_fire00"), attack(0.18, "GangAction"),
                            effect(0.18, "{fx}fx_an_ga_vanish", "Character1_Hips")]),
    "skill": keyed((0, STANDING), (0.2, loading((-0.4, 1.5, 0.2), -60)), (0.5, loading((-0.38, 1.56, 0.24), -62)),
                   (0.68, loading((0.08, 1.12, 0.3), -48)), (0.85, STAND.but(**both_hands((0.16, 1.04, 0.2), (-20, -20, 0)))), (1.1, STANDING),
                   events=[*skill_call(), effect(0, "{fx}fx_an_gs_gather", "weapon_Left", is_attach=True),
                           special_skill(0.7), sound(0.68, "{se}aim_charged00")]),
}
KIT = Kit("ch_003_an", holds.RIFLE, STANDING, clips=CLIPS, muzzle=("weapon_Right", (0, 0.105, 0.93)), tracer="{fx}fx_an_bullet",
          muzzle_flash="{fx}fx_an_muzzle", motion_effects=(during("Fx/fx_ch_an_00/fx_an_ga_travel", "Character1_Hips", "gang action"),))
