"""Marvelous Hot: a flame thrower, and a hero's fist in the air."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import AIRBORNE, both_hands, cycle, keyed
from ..events import effect, shot, skill_call, sound, special_skill, voice
from ..kit import Kit, during, with_events

STANDING = Pose(hips=(0, -0.08, 0.02), pelvis=(-2, 12, 0), chest=(-12, -6, -5), head=(-2, -14, 4),
                left_foot=Foot(-0.26, 0.08, yaw=-20), right_foot=Foot(0.26, -0.06, yaw=30),
                left_arm=Swing(10, 78, 105, -80), right_arm=Reach((0.34, 0.9, 0.08), (18, 14, 0)))

HOVERING = AIRBORNE.but(chest=(14, 10, 0), head=(4, -10, 0), left_foot=Foot(-0.3, 0.1, 0.3, 30, -20),
                        right_foot=Foot(0.3, -0.15, 0.2, 45, 20), **both_hands((0.18, 0.98, 0.2), (78, 0, 0), (-0.13, 0.1, 0.1)))
FIST_UP = STANDING.but(chest=(-20, 14, -10), head=(-22, -10, 0), left_arm=Swing(172, 16, 10))
PUNCHING = slots.LEFT_LUNGE.but(pelvis=(16, 26, 0), chest=(10, 34, 0), head=(-20, -52, 0), left_arm=Reach((0, 1.15, 0.85)),
                                right_arm=Swing(-35, 35, 70))

CLIPS = {
    "melee": with_events(slots.punch(), effect(0.17, "{fx}fx_nt_melee", offset=(0, 1.1, 0))),
    # The flame has a looping sound of its own.
    "fire": holds.HEAVY.clips["fire"]._replace(events=[shot(0.016)]),
    "action_start": keyed((0, slots.CHARGING), (0.2, HOVERING), events=[voice(0, "Action_Fire"), sound(0, "{se}action_fire00")]),
    "action_loop": cycle(0.4, lambda phase: slots.trembling(HOVERING, phase)),
    "skill": keyed((0, STANDING), (0.18, slots.GATHERED), (0.36, FIST_UP), (0.7, FIST_UP.but(chest=(-24, -20, -10))), (0.82, PUNCHING),
                   (1.25, PUNCHING.but(chest=(16, 40, 0))), (1.5, STANDING),
                   events=[*skill_call(), special_skill(0.8), effect(0.8, "{fx}fx_nt_gs_start"),
                           sound(0.8, "{se}skill_fire00"), voice(0.8, "Skill_Fire")]),
}
KIT = Kit("ch_009_nt", holds.HEAVY, STANDING, clips=CLIPS, muzzle=("weapon_Right", (0, 0.105, 0.53)), tracer="", muzzle_flash="",
          motion_effects=(during("Fx/fx_ch_nt_00/fx_nt_charge", "Character1_Hips", "gang action charging", "special skill"),))
