"""Walking and running. A foot on the ground moves at exactly the body's speed, and the legs are solved to follow."""

from dataclasses import dataclass, replace

from figure.algebra import V, cos, hermite, mix, sin, smoothstep
from figure.posing import Foot, Pose, Swing
from figure.skeleton import SIDES


@dataclass(frozen=True)
class Gait:
    """In every gait the left foot is below the body at phase 0, so that any two blend."""
    speed: float     # metres a second
    seconds: float   # for two steps
    contact: float   # the part of that time for which a foot is down
    crouch: float
    bounce: float    # positive: lowest over the foot, as in a run
    lift: float      # of the knee's way forwards
    kick: float      # of the heel, behind
    lean: float
    arm_swing: float
    elbow: float
    push_off: float = 48  # the foot's pitch as it leaves
    strike: float = -14   # and as it lands
    behind: float = 0.06  # how far behind the hips the middle of a step lies


WALK = Gait(1.3, 0.9, 0.56, crouch=0.042, bounce=-0.02, lift=0.045, kick=0.03, lean=3, arm_swing=26, elbow=28,
            push_off=40, strike=-20, behind=0.03)
BACK = Gait(1.3, 0.8, 0.54, crouch=0.07, bounce=-0.01, lift=0.06, kick=0, lean=4, arm_swing=14, elbow=45,
            push_off=-12, strike=26)
JOG = Gait(3, 2 / 3, 0.35, crouch=0.065, bounce=0.028, lift=0.13, kick=0.15, lean=10, arm_swing=38, elbow=80)
RUN = Gait(5, 0.6, 0.26, crouch=0.075, bounce=0.032, lift=0.22, kick=0.26, lean=22, arm_swing=52, elbow=88,
           strike=-6, behind=0.09)
DASH = Gait(7, 8 / 15, 0.21, crouch=0.105, bounce=0.028, lift=0.26, kick=0.3, lean=40, arm_swing=68, elbow=90,
            strike=0, behind=0.11)
STRAFE = Gait(2.5, 0.6, 0.38, crouch=0.1, bounce=0.014, lift=0.1, kick=0, lean=0, arm_swing=0, elbow=0,
              push_off=24, strike=8, behind=0)
# Short steps that still lift the feet: a blend of a gait with standing would drag them.
STROLL = replace(WALK, speed=0.4, crouch=0.035, bounce=-0.006, lift=0.035, arm_swing=10, push_off=14, strike=-8)
EDGE_BACK = replace(BACK, speed=0.4, crouch=0.045, lift=0.045, arm_swing=6, push_off=-4, strike=12)
SIDLE = replace(STRAFE, speed=0.6, crouch=0.07, bounce=0.008, lift=0.06, push_off=12)
CREEP = replace(STROLL, speed=0.1, lift=0.03, kick=0.01, arm_swing=4, push_off=6, strike=-3)
CREEP_BACK = replace(EDGE_BACK, speed=0.1, lift=0.03, arm_swing=3, push_off=-2, strike=4)
SHUFFLE = replace(SIDLE, speed=0.12, bounce=0.004, lift=0.035, push_off=5, strike=3)


def foot_at(gait, phase, home, heading=0):
    """`home` is the foot below the body; `heading` the way that the body goes, in degrees from forwards."""
    stride = gait.speed * gait.seconds
    half = stride * gait.contact / 2
    since_landing = (phase + gait.contact / 2) % 1
    if since_landing <= gait.contact:
        t = since_landing / gait.contact
        along, lift = mix(half, -half, t), 0
        pitch = gait.strike * (1 - smoothstep(0, 0.3, t)) + gait.push_off * max(0, (t - 0.45) / 0.55) ** 1.6
    else:
        t = (since_landing - gait.contact) / (1 - gait.contact)
        ground = -stride * (1 - gait.contact)
        # It leaves and meets the ground at the ground's speed, and soon sheds that.
        along = hermite(-half, 0, half, 0, t) + ground * (t * (1 - t) ** 6 - (1 - t) * t ** 9)
        lift = gait.lift * sin(180 * t) ** 0.6 + gait.kick * 6.75 * t * (1 - t) ** 2 * (1 - 0.5 * t) + 1e-9
        pitch = mix(gait.push_off, gait.strike, smoothstep(0.25, 0.95, t)) + 150 * gait.kick * sin(180 * t) * (1 - t)
    return Foot(home.x + along * sin(heading), home.z + along * cos(heading) - gait.behind, lift, pitch, home.yaw)


def _bob(gait, phase):
    return -gait.crouch - gait.bounce * cos(720 * phase - 15)


def travelling(gait, phase, bank=0, heading=0):
    """`bank` is how many degrees the body leans into a turn to the right."""
    swing = sin(360 * phase + 20) * cos(heading)  # positive while the left leg is behind
    over_left = cos(360 * phase)
    twist = gait.arm_swing * 0.2 * swing
    nod = 2 * cos(720 * phase - 70)
    feet = [foot_at(gait, phase + (sign > 0) / 2, Foot(sign * 0.105 - bank * 0.005, 0, yaw=sign * 5), heading)
            for _, sign in SIDES]
    arms = []
    for _, sign in SIDES:
        forward, late = -sign * swing, -sign * sin(360 * phase - 15) * cos(heading)
        arms.append(Swing(gait.arm_swing * (forward - 0.2), 24 - 3 * forward - sign * bank * 0.4,
                          gait.elbow + 16 * late, 14 + 10 * forward, 8 - 8 * late))
    return Pose(hips=V(-0.014 * over_left + bank * 0.005, _bob(gait, phase) - abs(bank) * 0.0022, 0),
                pelvis=(gait.lean * 0.6, -twist, -3 * over_left - bank * 0.8),
                chest=(gait.lean * 0.4 + nod, twist * 2.2 + bank * 0.5, 4.5 * over_left - bank * 0.2),
                head=(-gait.lean * 0.8 - nod * 0.5, -twist * 1.1 + bank * 0.7, -1.5 * over_left + bank * 0.5),
                left_foot=feet[0], right_foot=feet[1], left_arm=arms[0], right_arm=arms[1])


def strafing(gait, standing, phase, heading):
    """The legs of `standing`, going in any direction. One foot's track lies before the other's, so they never meet."""
    left, right = standing.left_foot, standing.right_foot
    return standing.but(hips=V(0, _bob(gait, phase) - 0.02, 0),
                        left_foot=foot_at(gait, phase, left._replace(x=left.x * 0.75, z=left.z * 0.8), heading),
                        right_foot=foot_at(gait, phase + 0.5, right._replace(x=right.x * 0.75, z=right.z * 0.8),
                                           heading))
