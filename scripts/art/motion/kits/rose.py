"""Majestic Rose: an assault rifle at the ready, and a parade-ground chest. The bazooka is hidden until her action."""

from figure.posing import Foot, Pose, Swing

from .. import holds, slots
from ..clips import FRONT_LEG, both_hands, cycle, keyed
from ..events import AIM, DASH, DODGE, MUZZLE, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import IN_RIGHT_HAND, Kit, Mount, Node, with_events

STANDING = Pose(hips=(0, -0.025, 0.01), chest=(-10, 0, 0), head=(2, 0, 0), left_foot=Foot(-0.19, 0, yaw=-16),
                right_foot=Foot(0.19, 0, yaw=16), **both_hands((0.16, 0.98, 0.16), (-40, -62, 0)))
SIGNALLING = STANDING.but(chest=(-16, 14, 6), head=(-24, -10, 0), left_arm=Swing(172, 12, 6))
COMMANDING = STANDING.but(hips=(0, -0.1, 0.04), chest=(2, 30, 0), head=(-6, -28, 0), left_arm=Swing(100, 26, 2))
# While these play, she holds the bazooka in place of the rifle.
BAZOOKA = {"weapon_0": {"scale": [[0, [0.001] * 3]]}, "weapon_1": {"scale": [[0, [1.25] * 3]]}}


def shouldered(recoil=0.0):
    return FRONT_LEG["Left"].but(hips=(0, -0.17, -0.12 * recoil), chest=(-2 - 20 * recoil, 22, 0), head=(6 * recoil, -34, 8),
                                 **both_hands((0.25, 1.22 + 0.08 * recoil, 0.14 - 0.16 * recoil), (-10 - 28 * recoil, 0, 0), (-0.1, 0.04, 0.16)))


CLIPS = {
    "melee": with_events(slots.butt_stroke(), effect(0.18, "{fx}fx_mr_melee", offset=(0, 1.05, 0))),
    "charge_start": keyed((0, STANDING), (0.14, shouldered(0.5)), (0.233, shouldered()), tracks=BAZOOKA, events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.8, lambda phase: slots.trembling(shouldered(), phase), tracks=BAZOOKA),
    "action": keyed((0, shouldered()), (0.05, shouldered()), (0.13, shouldered(1)), (0.4, shouldered(0.3)), (0.7, STANDING), tracks=BAZOOKA,
                    events=[voice(0, "Action_Fire"), sound(0.03, "{se}action_fire00"), effect(0.03, "{fx}fx_mr_ga_muzzle", MUZZLE),
                            effect(0.03, "{fx}fx_mr_ga_backblast"), cancelable(0.45, AIM | DASH | DODGE)]),
    "skill": keyed((0, STANDING), (0.2, SIGNALLING), (0.6, SIGNALLING.but(chest=(-20, 18, 6))), (0.75, COMMANDING), (1.15, COMMANDING), (1.4, STANDING),
                   events=[*skill_call(), effect(0.25, "{fx}fx_mr_gs_signal"), special_skill(0.3),
                           sound(0.7, "{se}skill_fire00"), voice(0.7, "Skill_Fire")]),
}
KIT = Kit("ch_007_mr", holds.RIFLE, STANDING, clips=CLIPS, combines=(False, False), tracer="{fx}fx_mr_bullet", muzzle_flash="{fx}fx_mr_muzzle",
          mounts=(IN_RIGHT_HAND, Mount("weapon_1", "weapon_Right", "B")), muzzle=("weapon_Right", (0, 0.105, 0.56)),
          nodes={"weapon_0": Node("weapon_Right"), "weapon_1": Node("weapon_Right", scale=0.001)})
