"""Judgement: a revolver, and a duellist's wide legs."""

from figure.algebra import cos, sin
from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import LEFT_LUNGE, cycle, keyed
from ..events import AIM, DODGE, attack, cancelable, effect, sound, voice
from ..kit import Kit, during, with_events

STANDING = Pose(hips=(0, -0.06, 0.04), pelvis=(-7, -8, 0), chest=(4, 0, 0), head=(14, 8, 0),
                left_foot=Foot(-0.25, -0.03, yaw=-28), right_foot=Foot(0.25, 0.04, yaw=22),
                left_arm=Swing(6, 22, 78, 78), right_arm=Swing(-16, 36, 44, 5))

THROWN = LEFT_LUNGE.but(pelvis=(14, 24, 0), chest=(10, 30, 0), head=(-18, -48, 0), left_arm=Reach((-0.12, 1.14, 0.78)),
                        right_arm=Swing(-35, 35, 60))
HAULING = STANDING.but(hips=(0, -0.2, -0.14), pelvis=(-14, -24, 0), chest=(-14, -34, 0), head=(16, 52, 0),
                       left_arm=Swing(-50, 40, 100), right_arm=Swing(50, 20, 40))
SALUTING = STANDING.but(chest=(-10, 0, 0), head=(0, 0, 0), left_arm=Reach((-0.2, 1.44, 0.2), (-30, 60, 0)))


def whirling(phase):
    """Swings the cuff over his head."""
    return STANDING.but(chest=(-4, -14, 3 * sin(360 * phase)), head=(4, 16, 0),
                        left_arm=Reach((-0.34 + 0.07 * sin(360 * phase), 1.58, 0.07 * cos(360 * phase))))


CLIPS = {
    "melee": with_events(slots.punch(), effect(0.17, "{fx}fx_pm_melee", offset=(0, 1.1, 0))),
    "charge_start": keyed((0, STANDING), (0.18, whirling(0)), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.3, whirling),
    "action": keyed((0, whirling(0)), (0.12, THROWN), (0.56, THROWN.but(chest=(16, 34, 0))), (0.7, HAULING), (0.92, HAULING), (1.1, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.06, "{se}action_fire00"), attack(0.1, "GangAction", "", (0, 1.1, 0.3)),
                            cancelable(0.75, AIM | DODGE)]),
    "skill": keyed((0, STANDING), (0.16, SALUTING), (0.45, SALUTING.but(head=(-4, 0, 0))), (0.58, slots.GATHERED), (0.7, slots.BURSTING),
                   (1, slots.BURSTING.but(chest=(-18, 0, 0))), (1.25, STANDING),
                   events=[*slots.clips()["skill"].events, effect(0.68, "{fx}fx_pm_gs_start")]),
}
KIT = Kit("ch_008_pm", holds.PISTOL, STANDING, clips=CLIPS, mounts=(), combines=(True, True),
          muzzle=("weapon_Right", (0, 0.105, 0.38)), tracer="{fx}fx_pm_bullet", muzzle_flash="{fx}fx_pm_muzzle",
          motion_effects=(during("Fx/fx_ch_pm_00/fx_pm_ga_charge", "weapon_Left", "gang action charging"),))
