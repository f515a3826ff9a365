"""The figure's clips, as key poses and gaits."""

from collections import namedtuple

from . import gaits
from .algebra import FORWARD, Rotation, V, cos, sin, smoothstep
from .posing import Foot, Pose, Reach, Swing, stance, through

# `motion` gives a stance for a time, `travel` where the root has got to, `events` are (time, function).
Clip = namedtuple("Clip", "seconds motion loop frame_rate legs_only travel events",
                  defaults=[False, 30, False, None, ()])

STAND = Pose(hips=(0.012, -0.03, 0), pelvis=(2, 10, 3), chest=(-4, -4, -5), head=(4, -6, 4),
             left_foot=Foot(-0.17, 0.06, yaw=-12), right_foot=Foot(0.16, -0.06, yaw=24),
             left_arm=Swing(-4, 25, 32, 22), right_arm=Swing(-2, 22, 22, 8, 8))
AIM = Pose(hips=(0, -0.075, 0), pelvis=(4, -14, 0), chest=(2, -26, 0), head=(-1, 38, -5),
           left_foot=Foot(-0.18, -0.13, yaw=-30), right_foot=Foot(0.16, 0.14, yaw=2),
           left_arm=Swing(-12, 30, 100, 35), right_arm=Reach((0.16, 1.18, 0.585), (0, 0, 0)))
SQUAT = STAND.but(hips=(0, -0.3, -0.06), pelvis=(26, 6, 0), chest=(16, -4, 0), head=(-22, 0, 0),
                  left_arm=Swing(20, 38, 45), right_arm=Swing(20, 42, 70))
AIRBORNE = Pose(pelvis=(4, 6, 0), chest=(4, -8, 0), head=(8, 0, 0),
                left_foot=Foot(-0.15, 0.14, 0.24, 20, -8), right_foot=Foot(0.16, -0.17, 0.1, 45, 10),
                left_arm=Swing(4, 78, 40, -20), right_arm=Swing(14, 70, 44, -10))
ON_THE_BACK = Pose(hips=(0, -0.76, -0.1), pelvis=(-86, 0, 0), chest=(6, 0, 0), head=(14, 24, 0),
                   left_foot=Foot(-0.2, 0.46, 0.005, -45, -20), right_foot=Foot(0.2, 0.73, 0.005, -65, 25),
                   left_arm=Swing(-6, 68, 25, -60), right_arm=Swing(-6, 48, 12, -50))
KNEELING = Pose(hips=(0, -0.44, -0.06), pelvis=(28, 0, 0), chest=(24, 0, 0), head=(4, 0, 0),
                left_foot=Foot(-0.16, 0.14, yaw=-12), right_foot=Foot(0.14, -0.44, 0, 72, 4),
                left_arm=Swing(42, 14, 70, 55), right_arm=Swing(35, 34, 62))


def keyed(*keys, **options):
    return Clip(keys[-1][0], through(*keys), **options)


def cycle(seconds, pose_at_phase, **options):
    return Clip(seconds, lambda time: stance(pose_at_phase(time / seconds)), loop=True, **options)


def frame_rate_of(which):
    """In steps of a few centimetres, many frames only make the rounded angles tremble."""
    return 60 if which.speed > gaits.SHUFFLE.speed else 20


def gait(which, **options):
    return cycle(which.seconds, lambda phase: gaits.travelling(which, phase, **options), frame_rate=frame_rate_of(which))


def strafe(which, heading):
    return cycle(which.seconds, lambda phase: gaits.strafing(which, AIM, phase, heading), frame_rate=frame_rate_of(which),
                 legs_only=True)


def breathing(pose, phase, depth=1):
    """Two bounces to a beat of its own, and one sway; the head and the arms come after the hips."""
    def beat(late):
        return depth * cos(720 * phase - late)

    def loosened(arm):
        return arm._replace(out=arm.out + 1.5 * beat(80), bend=arm.bend - 3 * beat(90)) if isinstance(arm,
                                                                                                      Swing) else arm

    sway = depth * sin(360 * phase)
    return pose.but(hips=V(*pose.hips) + (0.012 * sway, 0.008 * (beat(0) - depth), 0),
                    chest=V(*pose.chest) + (-1.5 * beat(40), 2 * sway, sway),
                    head=V(*pose.head) + (-2.5 * beat(90), -2 * sway, -sway),
                    left_arm=loosened(pose.left_arm), right_arm=loosened(pose.right_arm))


def fire():
    kicked = AIM.but(chest=(-4, -21, 0), head=(1, 34, -5), right_arm=Reach((0.17, 1.25, 0.48), (-30, 0, 0)))
    return keyed((0, AIM), (0.05, kicked), (0.18, AIM.but(right_arm=Reach((0.16, 1.17, 0.575), (3, 0, 0)))), (0.3, AIM),
                 frame_rate=60, events=[(0.03, "OnShot")])


def reload():
    raised = AIM.but(chest=(6, 4, 0), head=(14, 18, 0), right_arm=Reach((0.13, 1.12, 0.3), (-50, -25, -10)),
                     left_arm=Reach((-0.27, 0.88, 0.02)))
    below = raised.but(left_arm=Reach((-0.02, 0.92, 0.3)))
    slapped = raised.but(chest=(0, 6, 0), right_arm=Reach((0.13, 1.18, 0.3), (-62, -25, -10)),
                         left_arm=Reach((0.03, 1.08, 0.3)))
    racking = raised.but(head=(8, 16, 0), right_arm=Reach((0.12, 1.06, 0.33), (-8, -30, 25)),
                         left_arm=Reach((-0.08, 1.15, 0.33)))
    racked = racking.but(chest=(3, -4, 0), left_arm=Reach((-0.1, 1.14, 0.2)))
    flicked = raised.but(right_arm=Reach((0.15, 1.07, 0.31), (-34, -20, -25)))
    return keyed((0, AIM), (0.2, raised), (0.32, flicked), (0.55, below), (0.65, slapped), (0.82, racking),
                 (0.95, racked), (1.2, AIM))


def dodge(heading):
    """A roll, which carries the root for as long as the feet are off the ground."""
    way = Rotation.of(0, heading) @ FORWARD
    axis = V(way.z, 0, -way.x)
    ball = Pose(hips=(0, -0.5, -0.1), pelvis=(35, 0, 0), chest=(50, 0, 0), head=(30, 0, 0),
                left_foot=Foot(-0.13, -0.08, 0.06, 40), right_foot=Foot(0.13, -0.12, 0.06, 45),
                left_arm=Swing(55, 22, 95, 30), right_arm=Swing(55, 22, 95, 30))
    leaping = ball.but(hips=(0, -0.28, 0), chest=(25, 0, 0), head=(5, 0, 0), tumble=axis * 45,
                       left_arm=Swing(110, 25, 40), right_arm=Swing(40, 45, 100))
    return keyed((0, STAND), (0.07, SQUAT.but(hips=V(0, -0.22, 0) + way * 0.08)), (0.16, leaping),
                 (0.3, ball.but(tumble=axis * 175)), (0.43, ball.but(tumble=axis * 310)),
                 (0.52, SQUAT.but(hips=V(0, -0.38, -0.05) + way * 0.05, tumble=axis * 360)),
                 (0.8, STAND.but(tumble=axis * 360)),
                 frame_rate=40, travel=lambda time: way * (2.6 * smoothstep(0.07, 0.52, time)))


def jump():
    stretched = Pose(hips=(0, 0.03, 0), chest=(-10, 0, 0), head=(-6, 0, 0),
                     left_foot=Foot(-0.12, 0.04, 0.06, 45), right_foot=Foot(0.12, -0.1, 0.01, 55),
                     left_arm=Swing(-35, 30, 30), right_arm=Swing(70, 45, 60))
    tucked = AIRBORNE.but(pelvis=(10, 8, 0), chest=(12, -12, 0), head=(-8, 0, 0),
                          left_foot=Foot(-0.14, 0.2, 0.42, 20, -8), right_foot=Foot(0.15, -0.2, 0.3, 65, 10),
                          left_arm=Swing(-25, 55, 55), right_arm=Swing(50, 50, 70))
    return keyed((0, SQUAT.but(hips=(0, -0.18, -0.03))), (0.1, stretched), (0.33, tucked), (0.6, AIRBORNE))


def falling(phase):
    pedal, flap = sin(360 * phase), cos(360 * phase)
    left, right = AIRBORNE.left_foot, AIRBORNE.right_foot
    return AIRBORNE.but(chest=(4, -8 + 4 * pedal, 2 * pedal),
                        left_foot=left._replace(z=left.z - 0.06 * pedal, lift=left.lift + 0.04 * (flap - 1)),
                        right_foot=right._replace(z=right.z + 0.06 * pedal, lift=right.lift - 0.04 * (flap - 1)),
                        left_arm=Swing(4 + 14 * pedal, 70 + 8 * flap, 40, -20),
                        right_arm=Swing(14 - 14 * pedal, 78 - 8 * flap, 44, -10))


def land():
    """The hips are down first; chest, head and arms go on falling, and come up last."""
    touching = STAND.but(hips=(0, -0.05, 0), left_arm=AIRBORNE.left_arm, right_arm=AIRBORNE.right_arm)
    down = SQUAT.but(hips=(0, -0.36, -0.07), chest=(10, -4, 0), left_arm=Swing(20, 62, 35), right_arm=Swing(20, 60, 35))
    settled = SQUAT.but(hips=(0, -0.38, -0.08), chest=(26, -4, 0), head=(-4, 0, 0),
                        left_arm=Swing(42, 26, 20), right_arm=Swing(30, 40, 70))
    return keyed((0, touching), (0.07, down), (0.17, settled),
                 (0.42, STAND.but(hips=(0.01, -0.022, 0), head=(9, -6, 2))), (0.6, STAND))


STRUCK = STAND.but(hips=(0, -0.07, -0.08), pelvis=(-6, 16, 0), chest=(-22, 14, 6), head=(-16, 12, 8),
                   left_arm=Swing(40, 45, 55), right_arm=Swing(30, 50, 50))


def hit():
    doubled = STAND.but(hips=(0, -0.11, -0.05), chest=(16, 0, -4), head=(10, -6, 0),
                        left_arm=Swing(22, 20, 85, 50), right_arm=Swing(8, 30, 40))
    return keyed((0, STAND), (0.067, STRUCK), (0.24, doubled), (0.5, STAND))


def knockdown():
    flying = Pose(hips=(0, -0.12, -0.1), pelvis=(-58, 0, 0), chest=(-10, 0, 0), head=(18, 0, 0),
                  left_foot=Foot(-0.17, 0.42, 0.45, -40), right_foot=Foot(0.17, 0.45, 0.25, -20),
                  left_arm=Swing(70, 50, 35), right_arm=Swing(60, 55, 30))
    slammed = ON_THE_BACK.but(head=(25, 0, 0), left_foot=Foot(-0.18, 0.34, 0.5, -85),
                              right_foot=Foot(0.18, 0.44, 0.38, -75),
                              left_arm=Swing(40, 70, 30), right_arm=Swing(35, 60, 30))
    bounced = slammed.but(hips=(0, -0.68, -0.1), chest=(16, 0, 0), left_foot=Foot(-0.2, 0.42, 0.34, -70),
                          right_foot=Foot(0.2, 0.5, 0.4, -80), left_arm=Swing(5, 75, 30, -40),
                          right_arm=Swing(5, 60, 25, -30))
    return keyed((0, STAND), (0.067, STRUCK), (0.24, flying), (0.42, slammed), (0.54, bounced), (0.72, ON_THE_BACK),
                 (1.0, ON_THE_BACK))


def get_up():
    sitting = ON_THE_BACK.but(pelvis=(-38, 0, 0), chest=(36, 0, 0), head=(12, 0, 0),
                              left_foot=Foot(-0.18, 0.24, 0.02, -10, -12), right_foot=Foot(0.18, 0.3, 0.04, -20, 20),
                              left_arm=Swing(-32, 30, 25), right_arm=Swing(40, 25, 50))
    crouched = SQUAT.but(hips=(0, -0.52, -0.14), pelvis=(24, 6, 0), chest=(34, 0, 0), head=(-12, 0, 0),
                         left_arm=Swing(25, 34, 15), right_arm=Swing(70, 30, 65))
    return keyed((0, ON_THE_BACK), (0.27, sitting), (0.52, crouched), (0.85, STAND.but(head=(10, 14, -6))),
                 (1.0, STAND))


def dying_start():
    sagging = STAND.but(hips=(0, -0.17, -0.03), chest=(22, 0, 8), head=(18, 0, 0),
                        right_foot=Foot(0.15, -0.25, 0.07, 40, 14), left_arm=KNEELING.left_arm)
    return keyed((0, STAND), (0.1, STRUCK), (0.4, sagging), (0.62, KNEELING.but(chest=(14, 0, 0), head=(-8, 0, 0))),
                 (0.78, KNEELING.but(chest=(32, 0, 0), head=(14, 0, 0))), (1.0, KNEELING))


def dead():
    prone = Pose(hips=(0, -0.74, 0.2), pelvis=(86, 0, 0), chest=(-4, 0, 0), head=(-8, 65, 0),
                 left_foot=Foot(-0.2, -0.8, 0.04, 140), right_foot=Foot(0.16, -0.84, 0.04, 150),
                 left_arm=Swing(8, 125, 40, 80), right_arm=Swing(6, 30, 15, 60))
    tipping = KNEELING.but(hips=(0, -0.47, 0.08), pelvis=(52, 0, 0), head=(-14, 20, 0), left_arm=Swing(50, 60, 50, 50),
                           right_arm=Swing(-10, 55, 50, 40),
                           left_foot=Foot(-0.18, -0.2, 0.05, 60))
    return keyed((0, KNEELING), (0.3, tipping), (0.5, prone), (0.6, prone.but(hips=(0, -0.7, 0.21), head=(-18, 60, 0))),
                 (0.8, prone))


TRIUMPH = STAND.but(hips=(-0.04, -0.03, 0), pelvis=(0, 8, -7), chest=(-10, -10, 12), head=(-4, 6, -12),
                    left_arm=Swing(8, 128, 30, -50), right_arm=Reach((0.4, 1.16, 0.1), (-72, 60, 0)))


def win():
    leaping = TRIUMPH.but(hips=(0, 0.36, 0), left_foot=Foot(-0.17, 0.1, 0.72, 30),
                          right_foot=Foot(0.18, -0.25, 0.6, 75))
    winding = SQUAT.but(left_arm=Swing(-10, 25, 115), right_arm=Swing(-30, 28, 50))
    return keyed((0, STAND), (0.24, winding), (0.48, leaping), (0.7, TRIUMPH.but(hips=(0, -0.04, 0))),
                 (0.8, TRIUMPH.but(hips=(0, -0.22, -0.03), chest=(10, -6, 4), left_arm=Swing(20, 85, 95, -50))),
                 (1.1, TRIUMPH))


BANKS = {"jog": (gaits.JOG, 11), "run": (gaits.RUN, 16), "dash": (gaits.DASH, 20)}
STRAFES = {f"{name}_{heading:03}": (which, heading)
           for name, which, apart in (("shuffle", gaits.SHUFFLE, 90), ("sidle", gaits.SIDLE, 90),
                                      ("strafe", gaits.STRAFE, 45))
           for heading in range(0, 360, apart)}
DODGES = {"dodge_front": 0, "dodge_left": -90, "dodge_back": 180, "dodge_right": 90}


def all_clips():
    clips = {
        "idle": cycle(2.4, lambda phase: breathing(STAND, phase), frame_rate=15),
        # These two stand for speed 0 in a blend. They last as long as the steps beside them, to keep the speed true.
        "stand": cycle(gaits.WALK.seconds, lambda _: STAND),
        "strafe_stand": cycle(gaits.STRAFE.seconds, lambda _: AIM, legs_only=True),
        "creep": gait(gaits.CREEP),
        "creep_back": gait(gaits.CREEP_BACK, heading=180),
        "stroll": gait(gaits.STROLL),
        "edge_back": gait(gaits.EDGE_BACK, heading=180),
        "walk": gait(gaits.WALK),
        "walk_back": gait(gaits.BACK, heading=180),
        "aim": cycle(2, lambda phase: breathing(AIM, phase, 0.3), frame_rate=10),
        "fire": fire(), "reload": reload(), "jump": jump(), "fall": cycle(0.8, falling), "land": land(), "hit": hit(),
        "knockdown": knockdown(), "get_up": get_up(), "dying_start": dying_start(), "dead": dead(), "win": win(),
        "dying": cycle(1.6, lambda phase: breathing(KNEELING, phase, 1.4), frame_rate=15),
        "win_loop": cycle(1.2, lambda phase: breathing(TRIUMPH, phase, 1.6)),
    }
    for name, (which, bank) in BANKS.items():
        clips |= {name: gait(which), f"{name}_left": gait(which, bank=-bank), f"{name}_right": gait(which, bank=bank)}
    clips |= {name: strafe(which, heading) for name, (which, heading) in STRAFES.items()}
    return clips | {name: dodge(heading) for name, heading in DODGES.items()}
