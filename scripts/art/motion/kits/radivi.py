"""Radivi, with Vazur at her shoulder: hands behind the back, and toes turned in."""

from figure.algebra import sin
from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import FIST_ON_HIP, FRONT_LEG, cycle, keyed
from ..events import AIM, DASH, DODGE, attack, cancelable, effect, sound, voice
from ..kit import Kit, Node, during, with_events

STANDING = Pose(hips=(0, -0.025, -0.02), pelvis=(8, 0, -3), chest=(-6, 6, 6), head=(0, 4, -14),
                left_foot=Foot(-0.13, 0, yaw=16), right_foot=Foot(0.13, -0.1, 0, 30, -18),
                left_arm=Reach((-0.1, 0.9, -0.2), None, (1, 0, -1)), right_arm=Reach((0.1, 0.9, -0.2), None, (1, 0, -1)))
POINTING = FRONT_LEG["Left"].but(chest=(4, -26, 0), head=(-4, 12, -8), left_arm=FIST_ON_HIP, right_arm=Reach((0.2, 1.25, 0.52), (0, 0, 0)))
CHEERING = POINTING.but(chest=(-8, -16, 4), head=(-8, 6, -12), right_arm=Reach((0.3, 1.5, 0.22), (-70, 0, 0)))
LAUNCHING = STANDING.but(chest=(-18, 0, 0), head=(-28, 0, 0), left_arm=Swing(-10, 40, 20), right_arm=Swing(170, 16, 6))


def typing(phase):
    """On the keyboard on her left forearm."""
    return STANDING.but(chest=(14, 0, 0), head=(22, 0, 0), left_arm=Reach((0.06, 1, 0.3)),
                        right_arm=Reach((0.05 * sin(360 * phase), 1.13 + 0.03 * sin(1080 * phase), 0.26)))


CLIPS = {
    "aim": holds.aiming(POINTING),
    "fire": keyed((0, POINTING), (0.1, CHEERING), (0.3, POINTING)),
    "melee": with_events(slots.kick(), effect(0.16, "{fx}fx_fh_melee", offset=(0, 0.95, 0))),
    "charge_start": keyed((0, STANDING), (0.167, typing(0)), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.6, typing),
    "action": keyed((0, typing(0)), (0.2, LAUNCHING), (0.5, LAUNCHING), (0.767, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.1, "{se}action_fire00"), attack(0.2, "GangAction"), cancelable(0.35, AIM | DASH | DODGE)]),
    "skill": with_events(slots.clips()["skill"], effect(0.68, "{fx}fx_fh_gs_release")),
}
KIT = Kit("ch_006_fh", holds.CAST, STANDING, clips=CLIPS, mounts=(), combines=(True, True), muzzle=("weapon_Right", (0, 0, 0)), tracer="",
          nodes={"Character2_Reference": Node("Reference", (0.55, 1.5, -0.1), components={"ScaleOverwriter": {}})},
          motion_effects=(during("Fx/fx_ch_fh_00/fx_fh_ga_charge", "weapon_Left", "gang action charging"),))
