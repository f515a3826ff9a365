"""Nemo: a staff in the left hand, and a demon's hand that waits unseen."""

from figure.posing import Foot, Pose, Reach, Swing

from .. import holds, slots
from ..clips import LEFT_ARM, cycle, keyed
from ..events import AIM, DASH, DODGE, attack, cancelable, effect, skill_call, sound, special_skill, voice
from ..kit import Kit, Mount, Node, during, with_events

STANDING = Pose(hips=(0, -0.015, 0), pelvis=(0, 12, 0), chest=(-6, 0, 0), head=(-6, -14, 0),
                left_foot=Foot(-0.08, 0.08, yaw=-4), right_foot=Foot(0.1, -0.06, yaw=36),
                left_arm=Reach((-0.36, 1.04, 0.24), (0, -25, 0)), right_arm=Swing(-22, 12, 80, 100))

CLAWING = STANDING.but(hips=(0, -0.12, -0.03), chest=(6, -42, 0), head=(-4, 30, 0), right_arm=Reach((-0.26, 1.25, 0.3)))
SWEPT = CLAWING.but(chest=(8, 44, 0), head=(-8, -50, 0), right_arm=Swing(30, 92, 8))
SUMMONING = STANDING.but(hips=(0, 0.12, 0), chest=(-20, 0, 0), head=(-20, -10, 0), left_foot=Foot(-0.08, 0.04, 0.12, 50, -4),
                         right_foot=Foot(0.1, -0.1, 0.2, 60, 20), left_arm=Reach((-0.3, 1.77, 0.15)), right_arm=Swing(0, 115, 15))
PLANTED = slots.GATHERED.but(chest=(22, 14, 0), head=(-26, -12, 0), left_arm=Reach((-0.15, 0.85, 0.5)), right_arm=Swing(-30, 70, 15))

CLIPS = {
    "carry": holds.carrying(LEFT_ARM, left_arm=STANDING.left_arm),
    # He only conducts: the sword keeps its own time.
    "fire": holds.CAST.clips["fire"]._replace(events=[]),
    "melee": with_events(slots.punch(), effect(0.17, "{fx}fx_nm_melee", offset=(0, 1.1, 0))),
    "charge_start": keyed((0, STANDING), (0.2, CLAWING), events=[sound(0, "{se}action_start00")]),
    "charge": cycle(0.4, lambda phase: slots.trembling(CLAWING, phase)),
    "action": keyed((0, CLAWING), (0.25, CLAWING.but(chest=(6, -52, 0))), (0.6, SWEPT), (0.8, SWEPT), (1, STANDING),
                    events=[voice(0, "Action_Fire"), sound(0.2, "{se}action_fire00"), attack(0.25, "GangAction"),
                            cancelable(0.8, AIM | DASH | DODGE)]),
    "skill": keyed((0, STANDING), (0.3, SUMMONING), (0.65, SUMMONING.but(hips=(0, 0.16, 0))), (0.8, PLANTED), (1.2, PLANTED), (1.5, STANDING),
                   events=[*skill_call(), special_skill(0.8), sound(0.8, "{se}skill_fire00"),
                           voice(0.8, "Skill_Fire")]),
}
KIT = Kit("ch_010_nm", holds.CAST, STANDING, clips=CLIPS, mounts=(Mount("weapon_1", "Character1_weaponL", "A"),),
          nodes={"Character1_weaponL": Node("weapon_Left"), "wpB_hand01": Node("Reference", (0, 1.5, 1), 0.001)},
          muzzle=("weapon_Right", (0, 0, 0)), tracer="",
          motion_effects=(during("Fx/fx_ch_nm_00/fx_nm_charge", "weapon_Right", "gang action charging", "special skill"),))
