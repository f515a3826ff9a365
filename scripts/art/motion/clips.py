"""What a clip is, the ways to make one, and the poses that many clips pass through."""

from collections import namedtuple

from figure.algebra import FORWARD, UP, Rotation, V, cos, sin
from figure.posing import Foot, Pose, Reach, Swing, stance, through

# `motion` gives a stance for a time, and `travel` where the root has got to. `only` limits the tracks to bones whose
# names end so. `tracks` are further ones, as in an .anim file. `calls` are (seconds, function) for the examples.
Clip = namedtuple("Clip", "seconds motion loop frame_rate only travel events tracks calls",
                  defaults=[False, 30, None, None, (), {}, ()])
LEGS = ("Hips", "Leg", "Foot", "ToeBase")
ARMS = ("Shoulder", "Arm", "Hand")
LEFT_ARM = ("LeftShoulder", "LeftArm", "LeftForeArm", "LeftHand")
RIGHT_ARM = ("RightShoulder", "RightArm", "RightForeArm", "RightHand")

STAND = Pose(hips=(0.012, -0.03, 0), pelvis=(2, 10, 3), chest=(-4, -4, -5), head=(4, -6, 4),
             left_foot=Foot(-0.17, 0.06, yaw=-12), right_foot=Foot(0.16, -0.06, yaw=24),
             left_arm=Swing(-4, 25, 32, 22), right_arm=Swing(-2, 22, 22, 8, 8))
SQUAT = STAND.but(hips=(0, -0.3, -0.06), pelvis=(26, 6, 0), chest=(16, -4, 0), head=(-22, 0, 0),
                  left_arm=Swing(20, 38, 45), right_arm=Swing(20, 42, 70))
AIRBORNE = Pose(pelvis=(4, 6, 0), chest=(4, -8, 0), head=(8, 0, 0),
                left_foot=Foot(-0.15, 0.14, 0.24, 20, -8), right_foot=Foot(0.16, -0.17, 0.1, 45, 10),
                left_arm=Swing(4, 78, 40, -20), right_arm=Swing(14, 70, 44, -10))
KNEELING = Pose(hips=(0, -0.44, -0.06), pelvis=(28, 0, 0), chest=(24, 0, 0), head=(4, 0, 0),
                left_foot=Foot(-0.16, 0.14, yaw=-12), right_foot=Foot(0.14, -0.44, 0, 72, 4),
                left_arm=Swing(42, 14, 70, 55), right_arm=Swing(35, 34, 62))
# The two stances of aiming, by the leg in front. The legs' layer replaces hips and feet with its own, so a pose that
# is played while aiming keeps this pelvis.
FRONT_LEG = {
    "Right": Pose(hips=(0, -0.075, 0), pelvis=(4, -14, 0),
                  left_foot=Foot(-0.18, -0.13, yaw=-30), right_foot=Foot(0.16, 0.14, yaw=2)),
    "Left": Pose(hips=(0, -0.075, 0), pelvis=(4, 14, 0),
                 left_foot=Foot(-0.16, 0.14, yaw=-2), right_foot=Foot(0.18, -0.13, yaw=30)),
}
# A long, low step with the left or the right leg.
LEFT_LUNGE = Pose(hips=(0, -0.22, 0.08), left_foot=Foot(-0.16, 0.38, yaw=-4), right_foot=Foot(0.18, -0.34, 0, 35, 20))
RIGHT_LUNGE = Pose(hips=(0, -0.22, 0.08), left_foot=Foot(-0.18, -0.34, 0, 35, -20), right_foot=Foot(0.16, 0.38, yaw=4))
FIST_ON_HIP = Swing(-14, 44, 92, 82, 10)


def keyed(*keys, **options):
    """Through (seconds, pose) keys."""
    return Clip(keys[-1][0], through(*keys), **options)


def cycle(seconds, pose_at_phase, **options):
    """A loop; the phase runs from 0 to 1."""
    return Clip(seconds, lambda time: stance(pose_at_phase(time / seconds)), loop=True, **options)


def nothing(seconds):
    """A clip that leaves every bone to the layers below."""
    return cycle(seconds, lambda _: STAND, only=(), frame_rate=5)


def breathing(pose, phase, depth=1):
    """Two bounces to a beat of its own, and one sway; the head and the arms come after the hips."""
    def beat(late):
        return depth * cos(720 * phase - late)

    def loosened(arm):
        if isinstance(arm, Swing):
            return arm._replace(out=arm.out + 1.5 * beat(80), bend=arm.bend - 3 * beat(90))
        return arm._replace(point=V(*arm.point) + (0.012 * sway, 0.008 * (beat(50) - depth), 0))

    sway = depth * sin(360 * phase)
    return pose.but(hips=V(*pose.hips) + (0.012 * sway, 0.008 * (beat(0) - depth), 0),
                    chest=V(*pose.chest) + (-1.5 * beat(40), 2 * sway, sway),
                    head=V(*pose.head) + (-2.5 * beat(90), -2 * sway, -sway),
                    left_arm=loosened(pose.left_arm), right_arm=loosened(pose.right_arm))


def held(pose, seconds=2.4, depth=1, **options):
    """A loop in which the pose only breathes."""
    return cycle(seconds, lambda phase: breathing(pose, phase, depth), **{"frame_rate": 15, **options})


def both_hands(wrist, pointing=(0, 0, 0), grip=(-0.06, -0.03, 0.22)):
    """The arms for a long gun: `pose.but(**both_hands(...))`. `grip` is the left wrist, from the right one."""
    left = V(*wrist) + Rotation.of(*pointing) @ V(*grip)
    return {"right_arm": Reach(wrist, pointing),
            "left_arm": Reach(left, V(*pointing) + (-15, 35, 0), (0.6, -1, 0))}


def blade(wrist, direction, side=1):
    """The right arm (or the left one, for side -1) with a blade that points along `direction`."""
    up = V(*direction).unit()
    knuckles = (V(*wrist) - V(0.18 * side, 1.05, -0.05)).across(up)
    if knuckles.length() < 0.5:
        knuckles = (FORWARD + UP * 0.1).across(up)
    return Reach(wrist, Rotation.with_axes(up.cross(knuckles), up).angles())
