"""Electra: a handgun and a cocked hip. She tackles shoulder first, and slides on one knee into a ball of lightning."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..clips import AIRBORNE, FIST_ON_HIP, STAND, cycle, keyed
from ..events import AIM, DASH, DODGE, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, during, with_events
from ..travel import way

STANDING = STAND.but(hips=(0.05, -0.03, 0), pelvis=(2, 10, 8), chest=(-6, -4, -13), head=(2, -8, 9),
                     left_foot=Foot(-0.22, 0.09, yaw=-22), right_foot=Foot(0.13, -0.04, yaw=18), left_arm=FIST_ON_HIP)
POINTING = STANDING.but(chest=(-10, -20, -8), head=(-10, 18, 6), right_arm=Swing(170, 14, 8))
SLIDING = Pose(hips=(0, -0.48, -0.05), pelvis=(-22, 18, 0), chest=(4, 10, 0), head=(16, -26, 0),
               left_foot=Foot(-0.12, 0.62, 0.02, -30, -6), right_foot=Foot(0.2, -0.4, 0, 72, 20),
               left_arm=Swing(70, 24, 60, 30), right_arm=Swing(-50, 55, 20))
DISCHARGING = AIRBORNE.but(hips=(0, 0.35, 0), chest=(-24, 0, 0), head=(-22, 0, 0), left_foot=Foot(-0.36, -0.05, 0.42, 40, -20),
                           right_foot=Foot(0.36, -0.05, 0.42, 40, 20), left_arm=Swing(-10, 125, 10), right_arm=Swing(-10, 125, 10))
COMMON = slots.clips()

CLIPS = {
    "melee": with_events(slots.kick(), effect(0.16, "{fx}fx_gl_melee", offset=(0, 0.95, 0))),
    "action_start": with_events(COMMON["action_start"], effect(0.08, "{fx}fx_gl_ga_start")),
    "action_loop": with_events(COMMON["action_loop"], sound(0, "{se}action_loop00", isLoop=True)),
    "action_end": with_events(COMMON["action_end"], cancelable(0.12, AIM | DASH | DODGE)),
    "skill_start": keyed((0, STAND), (0.16, POINTING), (0.4, POINTING.but(chest=(-14, -24, -8))), (0.54, slots.GATHERED), (0.7, SLIDING),
                         travel=way((0, 0, 0), (0.45, 0, 0), (0.7, 0, 0.8)),
                         events=[*skill_call(), sound(0.62, "{se}action_fire00"),
                                 effect(0.62, "{fx}fx_gl_ga_start")]),
    "skill_loop": with_events(cycle(0.4, lambda phase: slots.trembling(SLIDING, phase)), sound(0, "{se}skill_loop00", isLoop=True)),
    "skill_end": keyed((0, SLIDING), (0.1, slots.GATHERED), (0.22, DISCHARGING), (0.55, DISCHARGING.but(hips=(0, 0.42, 0))),
                       (0.72, slots.GATHERED), (1, STANDING),
                       events=[special_skill(0.2), effect(0.2, "{fx}fx_gl_gs_burst"), sound(0.2, "{se}skill_fire00"),
                               voice(0.2, "Skill_Fire"), sound(0.7, "{se}skill_end00")]),
}
KIT = Kit("ch_001_gl", holds.PISTOL, STANDING, clips=CLIPS, tracer="{fx}fx_gl_bullet", muzzle_flash="{fx}fx_gl_muzzle",
          motion_effects=(during("Fx/fx_ch_gl_00/fx_gl_ga_charge", "Character1_Hips", "gang action charging", "special skill start"),
                          during("Fx/fx_ch_gl_00/fx_gl_ga_rush", "Character1_Hips", "gang action start", "gang action loop"),
                          during("Fx/fx_ch_gl_00/fx_gl_gs_slide", "Character1_Hips", "special skill moving loop")))
