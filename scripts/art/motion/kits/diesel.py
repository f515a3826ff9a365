"""Diesel: a minigun for an arm, and a boxer's hunch."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import AIRBORNE, KNEELING, cycle, keyed
from ..events import AIM, DASH, DODGE, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, Node, during, with_events

STANDING = Pose(hips=(0, -0.1, -0.02), pelvis=(6, 0, 0), chest=(14, 0, 0), head=(-18, 0, 0),
                left_foot=Foot(-0.28, 0.02, yaw=-24), right_foot=Foot(0.28, -0.02, yaw=24),
                left_arm=Swing(16, 40, 50, 40), right_arm=Swing(16, 38, 42, 25))


def levelled(back=0.0, pitch=0):
    return holds.PISTOL.aim.but(chest=(8 - back * 90, -20, 0), head=(-8, 32, 0), left_arm=Swing(10, 44, 85, 30),
                                right_arm=Reach((0.42, 1.06, 0.44 - back), (pitch, 0, 0)))


def venting(height):
    return levelled().but(chest=(-8, -6, 8), head=(-16, 24, 0), right_arm=Reach((0.46, height, 0.16), (-82, 0, 0)))


WOUND_UP = slots.CHARGING.but(hips=(0, -0.3, -0.06), chest=(18, -34, 0), head=(-26, 30, 0), left_arm=Swing(-55, 50, 100),
                              right_arm=Swing(45, 25, 60))
FIST_RAISED = AIRBORNE.but(chest=(-20, -28, 0), head=(16, 22, 0), left_arm=Swing(165, 24, 60), right_arm=Swing(30, 50, 50))
FIST_DOWN = KNEELING.but(pelvis=(36, 14, 0), chest=(34, 26, 0), head=(-38, -30, 0), left_arm=Reach((-0.08, 0.12, 0.5)),
                         right_arm=Swing(-55, 45, 40))


def airborne(height):
    return FIST_RAISED.but(hips=(0, height, 0), left_foot=Foot(-0.2, 0.14, height + 0.24, 20, -8),
                           right_foot=Foot(0.2, -0.17, height + 0.1, 45, 10))


CLIPS = {
    "charge_start": keyed((0, STANDING), (0.2, WOUND_UP), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.4, lambda phase: slots.trembling(WOUND_UP, phase)),
    # His gang action leaps as a long jump does.
    "long_jump": keyed((0, WOUND_UP), (0.25, FIST_RAISED), events=[sound(0, "Sound/SE/Battle/se_move_jump")]),
    "long_jump_loop": cycle(0.4, lambda phase: slots.trembling(FIST_RAISED, phase)),
    "action": keyed((0, FIST_RAISED), (0.07, FIST_DOWN), (0.7, FIST_DOWN.but(head=(-48, -30, 0))), (1.1, STANDING), (1.4, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0, "{se}action_fire00"), cancelable(0.45, AIM | DASH | DODGE)]),
    "skill": keyed((0, STANDING), (0.2, WOUND_UP), (0.45, WOUND_UP.but(hips=(0, -0.4, -0.06))), (0.68, airborne(1)),
                   (0.82, airborne(1.15)), (0.92, FIST_DOWN), (1.35, FIST_DOWN.but(head=(-48, -30, 0))), (1.65, STANDING),
                   events=[*skill_call(), effect(0.5, "{fx}fx_ds_ga_smoke_stay"),
                           special_skill(0.92), sound(0.9, "{se}skill_fire00"), voice(0.85, "Skill_Fire")]),
    "aim": holds.aiming(levelled()), "melee": with_events(slots.punch(), effect(0.17, "{fx}fx_ds_melee", offset=(0, 1.1, 0))),
    "fire": keyed((0, levelled()), (0.02, levelled()), (0.045, levelled(0.05, -3)), (0.09, levelled(0.01, 1)),
                  (0.13, levelled(0.025, -1)), (0.3, levelled()), frame_rate=60, events=holds.FIRING),
    "reload": keyed((0, levelled()), *((0.25 + 0.14 * i, venting(1.3 + i % 2 * 0.14)) for i in range(6)),
                    (1.3, levelled()), events=holds.RELOADING),
}
KIT = Kit("ch_002_ds", holds.PISTOL, STANDING, clips=CLIPS, mounts=(), combines=(False, False),
          nodes={"Character1_shoot_muzzle_rotation": Node("weapon_Right", (0, 0, 0.1))},
          muzzle=("weapon_Right", (0, 0, 0.44)), tracer="{fx}fx_ds_bullet", muzzle_flash="{fx}fx_ds_muzzle",
          motion_effects=(during("Fx/fx_ch_ds_00/fx_ds_ga_charge", "weapon_Left", "gang action charging", "special skill"),))
