"""What the controller plays for a melee attack, a gang action and a special skill, until a kit brings its own."""

from figure.algebra import V, cos, sin
from figure.posing import Foot, Pose, Reach, Swing

from . import gaits
from .clips import AIRBORNE, FRONT_LEG, LEFT_LUNGE, RIGHT_LUNGE, SQUAT, STAND, blade, both_hands, cycle, keyed, nothing
from .events import AIM, DASH, DODGE, attack, cancelable, command, skill_call, sound, special_skill, step, voice


def striking(seconds):
    """The events of a melee attack that hits at this time."""
    return [voice(0, "Melee_Attack"), sound(seconds - 0.1, "{se}melee_swing00"), attack(seconds, "Melee", "", (0, 1, 0.4)),
            command(seconds + 0.25, "cancelable", "melee", 1), cancelable(seconds + 0.3, DASH | DODGE)]


def kick():
    """A spinning kick with the right leg."""
    coiled = SQUAT.but(hips=(0, -0.2, -0.04), pelvis=(10, 40, 0), chest=(12, 30, 0), head=(-10, -60, 0),
                       left_arm=Swing(60, 20, 100, 40), right_arm=Swing(-30, 50, 60))
    out = Pose(hips=(-0.04, -0.02, 0.1), pelvis=(-18, -65, 34), chest=(8, 16, -10), head=(6, 46, -16),
               left_foot=Foot(-0.1, 0.02, 0.01, 25, -70), right_foot=Foot(0.06, 0.95, 0.9, -20, -50),
               left_arm=Swing(40, 30, 110, 40), right_arm=Swing(-40, 50, 25))
    past = out.but(pelvis=(-10, -95, 26), head=(6, 62, -12), right_foot=Foot(-0.42, 0.6, 0.74, 0, -90))
    down = RIGHT_LUNGE.but(pelvis=(14, -30, 0), chest=(12, -6, 0), head=(-16, 32, 0), left_arm=Swing(20, 30, 110),
                           right_arm=Swing(10, 45, 60))
    return keyed((0, STAND), (0.11, coiled), (0.22, out), (0.32, past), (0.46, down), (0.75, STAND), frame_rate=60,
                 events=[*striking(0.22), step(0.45, 1)])


def punch():
    """A hook with the free left hand, with the whole weight behind it."""
    coiled = SQUAT.but(hips=(0, -0.18, -0.1), pelvis=(4, -26, 0), chest=(-4, -42, 0), head=(0, 58, 0),
                       left_arm=Swing(-30, 65, 110), right_arm=Swing(40, 25, 70))
    landed = LEFT_LUNGE.but(pelvis=(16, 26, 0), chest=(14, 36, -6), head=(-20, -52, 0), left_arm=Reach((0, 1.12, 0.85)),
                            right_arm=Swing(-35, 35, 70))
    return keyed((0, STAND), (0.14, coiled), (0.23, landed),
                 (0.42, landed.but(chest=(20, 46, -6), left_arm=Reach((0.16, 1, 0.72)))), (0.75, STAND), frame_rate=60,
                 events=[*striking(0.23), step(0.22)])


def butt_stroke():
    """Rams a long gun forwards, crosswise."""
    coiled = SQUAT.but(hips=(0, -0.16, -0.12), pelvis=(0, 28, 0), chest=(-8, 30, 0), head=(4, -52, 0),
                       **both_hands((0.3, 1, -0.08), (-45, -20, 0)))
    landed = RIGHT_LUNGE.but(pelvis=(16, -22, 0), chest=(12, -24, 0), head=(-20, 40, 0),
                             **both_hands((0.1, 1.08, 0.64), (-20, -115, 0)))
    return keyed((0, STAND), (0.14, coiled), (0.23, landed), (0.42, landed.but(chest=(18, -30, 0))), (0.75, STAND),
                 frame_rate=60, events=[*striking(0.23), step(0.22, 1)])


def cleave():
    """A hop, and a cut from above."""
    raised = AIRBORNE.but(hips=(0, 0.14, 0), chest=(-20, 20, 0), right_arm=blade((0.22, 1.74, -0.05), (0, 0.3, -1)))
    cutting = RIGHT_LUNGE.but(hips=(0, -0.1, 0.06), pelvis=(10, -10, 0), chest=(8, -10, 0), head=(-14, 18, 0),
                              left_foot=Foot(-0.18, -0.3, 0.1, 40), left_arm=Swing(-20, 60, 40),
                              right_arm=blade((0.12, 1.3, 0.6), (0, 0.6, 0.8)))
    down = RIGHT_LUNGE.but(hips=(0, -0.32, 0.1), pelvis=(26, -16, 0), chest=(22, -16, 0), head=(-34, 28, 0),
                           left_arm=Swing(-50, 45, 25), right_arm=blade((0.06, 0.6, 0.62), (-0.1, -0.25, 1)))
    return keyed((0, SQUAT), (0.13, raised), (0.21, cutting), (0.27, down), (0.48, down), (0.75, STAND), frame_rate=60,
                 events=[*striking(0.23), step(0.25, 1)])


CHARGING = FRONT_LEG["Left"].but(hips=(0, -0.2, -0.04), pelvis=(14, 22, 0), chest=(12, 22, 0), head=(-20, -40, 0),
                                 left_foot=Foot(-0.18, 0.22, yaw=-4), right_foot=Foot(0.2, -0.22, yaw=35),
                                 left_arm=Swing(62, 20, 70, 40), right_arm=Swing(-42, 38, 95))
THRUSTING = RIGHT_LUNGE.but(pelvis=(16, -20, 0), chest=(12, -30, 0), head=(-22, 46, 0), left_arm=Swing(-45, 40, 60),
                            right_arm=Reach((0.08, 1.08, 0.82), (0, 0, 0)))
GATHERED = SQUAT.but(hips=(0, -0.34, -0.08), chest=(34, 0, 0), head=(10, 0, 0), left_foot=Foot(-0.24, 0, yaw=-20),
                     right_foot=Foot(0.24, 0, yaw=20), left_arm=Swing(55, 4, 115, 60), right_arm=Swing(55, 4, 115, 60))
# The close-up of a special skill shows the face.
GLARING = GATHERED.but(hips=(0, -0.2, -0.06), chest=(10, 0, 0), head=(-24, -14, 0), left_arm=Swing(-20, 40, 95), right_arm=Swing(-20, 40, 95))
BURSTING = GATHERED.but(hips=(0, -0.06, 0.04), pelvis=(-6, 0, 0), chest=(-24, 0, 0), head=(-20, 0, 0),
                        left_arm=Swing(-14, 118, 16), right_arm=Swing(-14, 118, 16))


def trembling(pose, phase):
    return pose.but(hips=V(*pose.hips) + (0.004 * sin(1080 * phase), 0.008 * cos(360 * phase), 0),
                    chest=V(*pose.chest) + (1.5 * cos(360 * phase), 1.5 * sin(1080 * phase), 0))


def rushing(phase):
    """Shoulder first."""
    running = gaits.travelling(gaits.DASH, phase)
    return running.but(chest=(14, 40, 0), head=(-34, -36, 0), left_arm=Swing(70, 20, 115, 70), right_arm=Swing(-55, 35, 50))


def clips():
    started = [voice(0, "Action_Fire"), sound(0.05, "{se}action_fire00")]
    braking = LEFT_LUNGE.but(hips=(0, -0.28, -0.08), pelvis=(-6, 30, 0), chest=(14, 10, 0), head=(-6, -36, 0),
                             left_arm=Swing(50, 50, 50), right_arm=Swing(-20, 65, 40))
    stopping = keyed((0, rushing(0)), (0.12, braking), (0.3, braking.but(chest=(26, 10, 0))), (0.6, STAND))
    return {
        "carry": nothing(0.6), "melee": kick(),
        "charge_start": keyed((0, STAND), (0.14, CHARGING.but(hips=(0, -0.25, -0.06))), (0.233, CHARGING),
                              events=[sound(0, "{se}action_start00")]),
        "charge": cycle(0.4, lambda phase: trembling(CHARGING, phase)),
        "action": keyed((0, CHARGING), (0.1, CHARGING.but(chest=(2, 40, 0))), (0.2, THRUSTING),
                        (0.45, THRUSTING.but(chest=(18, -36, 0))), (0.8, STAND),
                        events=[*started, attack(0.2, "GangAction", "", (0.1, 1.1, 0.7)), cancelable(0.5, AIM | DASH | DODGE)]),
        "action_start": keyed((0, CHARGING), (0.133, rushing(0)),
                              events=[*started, attack(0.1, "GangAction", "", (0, 1, 0.4))]),
        "action_loop": cycle(0.4, rushing, frame_rate=60), "action_end": stopping,
        "skill": keyed((0, STAND), (0.25, GLARING), (0.55, GLARING.but(hips=(0, -0.28, -0.08))), (0.68, BURSTING),
                       (1.1, BURSTING.but(chest=(-18, 0, 0))), (1.4, STAND),
                       events=[*skill_call(), special_skill(0.68), sound(0.68, "{se}skill_fire00"), voice(0.68, "Skill_Fire")]),
        "skill_start": keyed((0, STAND), (0.25, GATHERED), (0.5, CHARGING), (0.633, rushing(0)),
                             events=[*skill_call(), special_skill(0.6), sound(0.6, "{se}skill_fire00")]),
        "skill_loop": cycle(0.4, rushing, frame_rate=60), "skill_end": stopping,
    }
