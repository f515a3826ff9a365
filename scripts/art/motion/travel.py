"""The clips for getting about: gaits, jumps, and the ways over and under what stands in a stage."""

from dataclasses import replace

from figure.algebra import FORWARD, Rotation, Spline, V, cos, sin
from figure.posing import Foot, Pose, Reach, Swing

from . import gaits
from .clips import AIRBORNE, FRONT_LEG, LEGS, SQUAT, STAND, cycle, held, keyed, nothing
from .events import movement, step, voice

LEGS_LAYER = 1
CROUCH_DEPTH = 0.3
CROUCH = SQUAT.but(hips=(0, -0.42, -0.1), pelvis=(30, 8, 0), chest=(24, -6, 0), head=(-38, 0, 0),
                   left_arm=Swing(44, 24, 60, 30), right_arm=Swing(36, 30, 85, 10))
SNEAK = replace(gaits.WALK, seconds=0.7, crouch=0.37, bounce=0.008, lift=0.06, lean=52, arm_swing=14, elbow=95,
                strike=-4, behind=-0.06)
SNEAK_FAST = replace(SNEAK, speed=2.6, seconds=0.5, contact=0.44, lift=0.08)
DUCK_WALK = replace(gaits.STRAFE, speed=1.3, contact=0.5, crouch=0.1 + CROUCH_DEPTH, lift=0.05)
BALL = Pose(hips=(0, -0.5, -0.1), pelvis=(35, 0, 0), chest=(50, 0, 0), head=(30, 0, 0),
            left_foot=Foot(-0.13, -0.08, 0.06, 40), right_foot=Foot(0.13, -0.12, 0.06, 45),
            left_arm=Swing(55, 22, 95, 30), right_arm=Swing(55, 22, 95, 30))
SPRINTING = gaits.travelling(gaits.RUN, 0.2)


def frame_rate_of(which):
    """In steps of a few centimetres, many frames only make the rounded angles tremble."""
    return 60 if which.speed > gaits.SHUFFLE.speed else 20


def footsteps(which, layer=0):
    if which.speed < 0.5:
        return ()
    return [step((1 - which.contact / 2 - foot / 2) * which.seconds, foot, layer) for foot in (0, 1)]


def gait(which, **options):
    return cycle(which.seconds, lambda phase: gaits.travelling(which, phase, **options),
                 frame_rate=frame_rate_of(which), events=footsteps(which))


def strafe(which, leg, heading):
    return cycle(which.seconds, lambda phase: gaits.strafing(which, FRONT_LEG[leg], phase, heading),
                 frame_rate=frame_rate_of(which), only=LEGS, events=footsteps(which, LEGS_LAYER))


def way(*rows):
    """Root motion through (seconds, up, forwards)."""
    return Spline([(time, 0, up, forwards) for time, up, forwards in rows], rests_at_ends=True)


def dodge(heading):
    """A quick roll on the spot: the player's body does the travelling."""
    towards = Rotation.of(0, heading) @ FORWARD
    axis = V(towards.z, 0, -towards.x)
    leaping = BALL.but(hips=(0, -0.28, 0), chest=(25, 0, 0), head=(5, 0, 0), tumble=axis * 45,
                       left_arm=Swing(110, 25, 40), right_arm=Swing(40, 45, 100))
    return keyed((0, SQUAT.but(hips=V(0, -0.2, 0) + towards * 0.08)), (0.07, leaping),
                 (0.19, BALL.but(tumble=axis * 175)), (0.3, BALL.but(tumble=axis * 310)),
                 (0.38, SQUAT.but(hips=V(0, -0.38, -0.05) + towards * 0.05, tumble=axis * 360)),
                 (0.6, STAND.but(tumble=axis * 360)),
                 frame_rate=60, events=[voice(0, "Dodge"), movement(0.02, "dodge"), step(0, 0), step(0.36, 1)])


def jump():
    stretched = Pose(hips=(0, 0.03, 0), chest=(-10, 0, 0), head=(-6, 0, 0),
                     left_foot=Foot(-0.12, 0.04, 0.06, 45), right_foot=Foot(0.12, -0.1, 0.01, 55),
                     left_arm=Swing(-35, 30, 30), right_arm=Swing(70, 45, 60))
    tucked = AIRBORNE.but(pelvis=(10, 8, 0), chest=(12, -12, 0), head=(-8, 0, 0),
                          left_foot=Foot(-0.14, 0.2, 0.42, 20, -8), right_foot=Foot(0.15, -0.2, 0.3, 65, 10),
                          left_arm=Swing(-25, 55, 55), right_arm=Swing(50, 50, 70))
    return keyed((0, SQUAT.but(hips=(0, -0.18, -0.03))), (0.1, stretched), (0.33, tucked), (0.6, AIRBORNE),
                 events=[step(0.03), movement(0.03, "jump")])


def pedalling(pose, phase):
    pedal, flap = sin(360 * phase), cos(360 * phase)
    left, right = pose.left_foot, pose.right_foot
    return pose.but(chest=V(*pose.chest) + (0, 4 * pedal, 2 * pedal),
                    left_foot=left._replace(z=left.z - 0.06 * pedal, lift=left.lift + 0.04 * (flap - 1)),
                    right_foot=right._replace(z=right.z + 0.06 * pedal, lift=right.lift - 0.04 * (flap - 1)),
                    left_arm=Swing(*V(*pose.left_arm) + (14 * pedal, 8 * flap - 8, 0, 0, 0)),
                    right_arm=Swing(*V(*pose.right_arm) + (-14 * pedal, 8 - 8 * flap, 0, 0, 0)))


def land():
    """The hips are down first; chest, head and arms go on falling, and come up last."""
    touching = STAND.but(hips=(0, -0.05, 0), left_arm=AIRBORNE.left_arm, right_arm=AIRBORNE.right_arm)
    down = SQUAT.but(hips=(0, -0.36, -0.07), chest=(10, -4, 0), left_arm=Swing(20, 62, 35), right_arm=Swing(20, 60, 35))
    settled = SQUAT.but(hips=(0, -0.38, -0.08), chest=(26, -4, 0), head=(-4, 0, 0),
                        left_arm=Swing(42, 26, 20), right_arm=Swing(30, 40, 70))
    return keyed((0, touching), (0.07, down), (0.17, settled),
                 (0.42, STAND.but(hips=(0.01, -0.022, 0), head=(9, -6, 2))), (0.6, STAND),
                 events=[step(0, 0), movement(0, "landing"), step(0.04, 1), voice(0.04, "Landing")])


SOARING = Pose(hips=(0, 0.08, 0), pelvis=(16, 12, 0), chest=(-2, -20, 0), head=(-10, 8, 0),
               left_foot=Foot(-0.13, 0.44, 0.46, -10), right_foot=Foot(0.14, -0.55, 0.5, 100),
               left_arm=Swing(-55, 50, 25), right_arm=Swing(105, 36, 45))


def long_jump():
    pushing = SOARING.but(hips=(0, 0, 0.05), pelvis=(30, 8, 0), left_foot=Foot(-0.12, 0.26, 0.4, 30),
                          right_foot=Foot(0.12, -0.42, 0.1, 70), right_arm=Swing(70, 26, 85))
    return keyed((0, SPRINTING), (0.1, pushing), (0.4, SOARING), events=[step(0.02, 1), movement(0.02, "dash")])


def dash_landing():
    """A roll that keeps the speed of a long jump."""
    ahead = V(1, 0, 0)
    diving = BALL.but(hips=(0, -0.36, 0), chest=(25, 0, 0), tumble=ahead * 35, left_arm=Swing(100, 25, 40),
                      right_arm=Swing(70, 45, 80))
    rising = SQUAT.but(hips=(0, -0.36, 0), left_foot=Foot(-0.13, 0.16), right_foot=Foot(0.13, -0.26, 0, 50),
                       tumble=ahead * 360)
    return keyed((0, SQUAT.but(left_arm=Swing(50, 55, 35), right_arm=Swing(50, 55, 35))), (0.1, diving),
                 (0.26, BALL.but(tumble=ahead * 180)), (0.4, BALL.but(tumble=ahead * 310)), (0.5, rising),
                 (0.7, SPRINTING.but(tumble=ahead * 360)),
                 frame_rate=40,
                 events=[step(0, 0), movement(0, "landing"), voice(0.05, "Dash_Jump00_End"), step(0.48, 1)])


# The legs pass to the right of the left hand, which rests on an obstacle of one metre.
VAULTING = Pose(hips=(0.05, 0.36, 0), pelvis=(-18, -10, 52), chest=(30, 0, -18), head=(-6, 8, -24),
                left_foot=Foot(0.42, 0.36, 1.08, -20, 30), right_foot=Foot(0.62, 0.2, 1.26, 10, 40),
                left_arm=Reach((-0.3, 1.08, 0.1)), right_arm=Swing(20, 70, 45))
TAKING_OFF = Pose(hips=(0, 0.08, 0), pelvis=(22, 0, 10), chest=(14, 0, 0), head=(-24, 0, -6),
                  left_foot=Foot(-0.08, -0.3, 0.22, 70), right_foot=Foot(0.18, 0.24, 0.6, 20),
                  left_arm=Reach((-0.24, 1.12, 0.58)), right_arm=Swing(-30, 55, 60))
DROPPING = Pose(hips=(0, 0.18, 0), pelvis=(-10, 0, 14), chest=(18, 0, -6), head=(0, 0, -6),
                left_foot=Foot(-0.06, 0.32, 0.32, -10), right_foot=Foot(0.22, 0.05, 0.58, 40),
                left_arm=Swing(-55, 35, 20), right_arm=Swing(35, 65, 45))
TOUCHING_DOWN = SQUAT.but(hips=(0, -0.26, 0), left_foot=Foot(-0.12, 0.12), right_foot=Foot(0.13, -0.3, 0.12, 60),
                          left_arm=Swing(-25, 45, 60), right_arm=Swing(45, 40, 80))


def vault():
    return keyed((0, SPRINTING), (0.12, TAKING_OFF), (0.28, VAULTING),
                 (0.36, VAULTING.but(left_arm=Reach((-0.3, 1.1, -0.16)))), (0.5, DROPPING), (0.6, TOUCHING_DOWN),
                 (0.75, SPRINTING), frame_rate=40,
                 events=[step(0.03), movement(0.1, "vault"), voice(0.1, "Dash_Get_Over"), step(0.58, 1)])


def slow_vault():
    gathering = SQUAT.but(hips=(0, -0.18, 0), left_arm=Swing(85, 14, 30))
    return keyed((0, STAND), (0.14, gathering), (0.3, TAKING_OFF), (0.48, VAULTING), (0.68, DROPPING),
                 (0.8, TOUCHING_DOWN), (1, STAND), travel=way((0, 0, 0), (0.14, 0, 0.05), (0.48, 0, 0.85), (0.8, 0, 1.6),
                                                              (1, 0, 1.7)),
                 events=[voice(0.2, "Get_Over"), movement(0.28, "vault"), step(0.78, 1)])


def slide():
    low = Pose(hips=(0, -0.68, 0), pelvis=(-62, -14, 10), chest=(16, 8, 0), head=(30, 6, -8),
               left_foot=Foot(-0.06, 0.26, 0.02, 10, -50), right_foot=Foot(0.16, 0.72, 0.04, -55, 8),
               left_arm=Swing(-22, 52, 14), right_arm=Swing(62, 34, 70))
    dropping = low.but(hips=(0, -0.36, 0), pelvis=(-22, -8, 4), head=(4, 0, 0),
                       right_foot=Foot(0.15, 0.52, 0.12, -35), left_foot=Foot(-0.1, 0, 0.05, 30, -20))
    return keyed((0, SPRINTING), (0.08, dropping), (0.18, low), (0.52, low.but(pelvis=(-56, -18, 12), head=(26, 10, -8))),
                 (0.68, TOUCHING_DOWN.but(hips=(0, -0.36, 0))), (0.8, SPRINTING),
                 frame_rate=40, events=[movement(0.08, "slide"), voice(0.1, "Dash_Craw"), step(0.66, 1)])


def slow_slide():
    """Ducks, and rolls through."""
    ahead = V(1, 0, 0)
    diving = BALL.but(hips=(0, -0.52, 0), tumble=ahead * 40, left_arm=Swing(120, 25, 40))
    return keyed((0, STAND), (0.18, CROUCH), (0.3, diving), (0.48, BALL.but(tumble=ahead * 180)),
                 (0.64, BALL.but(tumble=ahead * 310)), (0.76, CROUCH.but(tumble=ahead * 360)),
                 (1, STAND.but(tumble=ahead * 360)), frame_rate=40,
                 travel=way((0, 0, 0), (0.18, 0, 0.12), (0.48, 0, 1.1), (0.76, 0, 2.1), (1, 0, 2.2)),
                 events=[voice(0.2, "Dash_Craw"), movement(0.28, "dodge"), step(0.74, 1)])


def climb():
    """Two kicks up a wall of three metres, which stands 0.35 m ahead, and over its edge."""
    def kick(high):
        feet = [Foot(0.14, 0.16, 0.55, -50), Foot(0.13, 0.1, 0.1, 10)]
        left, right = feet[::high]
        arms = [Swing(160, 14, 20), Swing(50, 30, 100)][::-high]
        return Pose(hips=(0, 0, -0.1), pelvis=(8, 8 * high, 0), chest=(4, -12 * high, 0), head=(-34, 0, 0),
                    left_foot=left._replace(x=-left.x), right_foot=right, left_arm=arms[0], right_arm=arms[1])

    def hands(height, ahead):
        return {"left_arm": Reach((-0.26, height, ahead)), "right_arm": Reach((0.26, height, ahead))}

    hanging = kick(1).but(chest=(8, 0, 0), **hands(1.6, 0.32))
    pressing = Pose(pelvis=(40, 0, 0), chest=(26, 0, 0), head=(-40, 0, 0), left_foot=Foot(-0.26, 0.1, 0.62, 20, -30),
                    right_foot=Foot(0.12, -0.2, 0.12, 60), **hands(0.72, 0.36))
    return keyed((0, SQUAT), (0.14, kick(1)), (0.32, kick(-1)), (0.48, hanging), (0.7, pressing), (0.9, CROUCH),
                 (1.1, STAND), frame_rate=40,
                 travel=way((0, 0, 0), (0.06, 0.03, 0), (0.32, 1.05, 0), (0.48, 1.5, 0), (0.7, 2.38, 0.1),
                            (0.88, 3.04, 0.7), (1.1, 3.04, 0.95)),
                 events=[voice(0.05, "Dash_Climb"), movement(0.1, "climb"), step(0.14), step(0.32, 1), step(0.88)])


BANKS = {"jog": (gaits.JOG, 11), "run": (gaits.RUN, 16), "dash": (gaits.DASH, 20)}
DODGES = {"dodge_front": 0, "dodge_left": -90, "dodge_back": 180, "dodge_right": 90}
UPRIGHT_RINGS = (("shuffle", gaits.SHUFFLE, 90), ("sidle", gaits.SIDLE, 90), ("strafe", gaits.STRAFE, 45))
CROUCHED_RINGS = (("duck", DUCK_WALK, 90),)


def strafes(leg, rings):
    """The name of each clip of the legs' layer, with its gait and heading."""
    return {f"{name}_{leg[0].lower()}_{heading:03}": (which, heading)
            for name, which, apart in rings for heading in range(0, 360, apart)}


def clips():
    made = {
        "idle": held(STAND),
        # These stand for speed 0 in a blend. They last as long as the steps beside them, to keep the speed true.
        "stand": cycle(gaits.WALK.seconds, lambda _: STAND),
        "strafe_stand": nothing(gaits.STRAFE.seconds),
        "crouch": held(CROUCH, 0.8, 0.3),
        "creep": gait(gaits.CREEP), "creep_back": gait(gaits.CREEP_BACK, heading=180),
        "stroll": gait(gaits.STROLL), "edge_back": gait(gaits.EDGE_BACK, heading=180),
        "walk": gait(gaits.WALK), "walk_back": gait(gaits.BACK, heading=180),
        "sneak": gait(SNEAK), "sneak_fast": gait(SNEAK_FAST),
        "crouch_start": keyed((0, STAND), (0.13, CROUCH.but(hips=(0, -0.46, -0.1))), (0.2, CROUCH)),
        "crouch_end": keyed((0, CROUCH), (0.2, STAND)),
        "jump": jump(), "fall": cycle(0.8, lambda phase: pedalling(AIRBORNE, phase)), "land": land(),
        "long_jump": long_jump(), "long_jump_loop": cycle(0.7, lambda phase: pedalling(SOARING, phase)),
        "dash_landing": dash_landing(), "vault": vault(), "vault_slow": slow_vault(), "slide": slide(),
        "slide_slow": slow_slide(), "climb": climb(),
    }
    for name, (which, bank) in BANKS.items():
        made |= {name: gait(which), f"{name}_left": gait(which, bank=-bank), f"{name}_right": gait(which, bank=bank)}
    for leg, standing in FRONT_LEG.items():
        made |= {name: strafe(which, leg, heading)
                 for name, (which, heading) in strafes(leg, UPRIGHT_RINGS + CROUCHED_RINGS).items()}
        ducked = standing.but(hips=V(*standing.hips) + (0, -CROUCH_DEPTH - 0.04, 0))
        made[f"duck_{leg[0].lower()}"] = held(ducked, DUCK_WALK.seconds, 0, only=LEGS)
    return made | {name: dodge(heading) for name, heading in DODGES.items()}
