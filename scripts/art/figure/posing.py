"""Poses as an animator thinks of them, and the bone rotations that follow from them."""

import math
from collections import namedtuple
from dataclasses import dataclass, replace

from .algebra import RIGHT, UP, ZERO, Rotation, Spline, V, clamp
from .skeleton import ANKLE_HEIGHT, BALL, FOREARM, HEEL, HIPS_HEIGHT, SHIN, SIDES, THIGH, TOE_HEIGHT, UPPER_ARM, place

# Where the point below the ankle is while the foot lies flat. A positive pitch lifts the heel about the ball, a
# negative one the toes about the heel, so a foot that keeps x and z doesn't slide.
Foot = namedtuple("Foot", "x z lift pitch yaw", defaults=[0, 0, 0])
# Degrees forwards from hanging, away from the body, at the elbow, inwards about the arm, and at the wrist.
Swing = namedtuple("Swing", "forward out bend twist wrist", defaults=[0, 0])
# The wrist at a point of the body's space. `pointing` is the (pitch, yaw, roll) of what the hand holds.
Reach = namedtuple("Reach", "point pointing elbow", defaults=[None, (1, -1, -0.5)])


@dataclass(frozen=True)
class Pose:
    """Angles are (pitch, yaw, roll): bending forwards, turning right, leaning left."""
    hips: tuple = ZERO    # away from where they are at rest
    pelvis: tuple = ZERO
    chest: tuple = ZERO   # against the pelvis
    head: tuple = ZERO    # against the chest
    tumble: tuple = ZERO  # of the finished pose, feet and all
    left_foot: Foot = Foot(-0.12, 0)
    right_foot: Foot = Foot(0.12, 0)
    left_arm: tuple = Swing(0, 20, 15)
    right_arm: tuple = Swing(0, 20, 15)

    def but(self, **changes):
        return replace(self, **changes)


# A pose with all above the hips as local rotations, which can be blended; the legs are solved for each frame.
Stance = namedtuple("Stance", "hips tumble feet rotations")

# Balls that keep a falling or rolling body out of the ground: (bone, centre in its space, radius).
BULK = [("Head", V(0, 0.16, 0), 0.2), ("Spine2", ZERO, 0.15), ("Hips", ZERO, 0.13),
        *((f"{side}{bone}", ZERO, 0.07) for side, _ in SIDES for bone in ("Leg", "Foot"))]
TUMBLE_CENTRE = V(0, 0.15, 0.15)  # from the hips


def _limb(root, goal, lengths, bends_towards, joint_side):
    """The rotations of two bones in the body's space. The joint lies towards their +z or -z, by `joint_side`."""
    upper, lower = lengths
    along = (goal - root).unit()
    reach = clamp((goal - root).length(), 0.08, (upper + lower) * 0.9995)
    outwards = bends_towards.across(along)
    ahead = (reach ** 2 + upper ** 2 - lower ** 2) / (2 * reach)
    joint = along * ahead + outwards * math.sqrt(upper ** 2 - ahead ** 2)
    hinge = outwards.cross(along) * joint_side
    return Rotation.with_axes(hinge, -joint.unit()), Rotation.with_axes(hinge, (joint - along * reach).unit())


def _arm(arm, side, sign, rotations, hips):
    if isinstance(arm, Swing):
        shrug = Rotation.of(0, -sign * arm.forward * 0.1, sign * max(arm.out - 40, arm.forward - 70, 0) * 0.2)
        upper = Rotation.of(-arm.forward, 0, sign * arm.out) @ Rotation.of(0, -sign * arm.twist)
        turns = shrug, shrug.inverse() @ upper, Rotation.of(-arm.bend), Rotation.of(arm.wrist)
    else:
        shoulder, chest = place(f"{side}Arm", rotations, hips)[0], place("Spine2", rotations, hips)[1]
        elbow = V(sign * arm.elbow[0], *arm.elbow[1:])
        upper, lower = _limb(shoulder, V(*arm.point), (UPPER_ARM, FOREARM), elbow, -1)
        hand = Rotation.of(*arm.pointing) @ Rotation.of(-90) if arm.pointing else lower
        turns = Rotation(), chest.inverse() @ upper, upper.inverse() @ lower, lower.inverse() @ hand
    return dict(zip((f"{side}{bone}" for bone in ("Shoulder", "Arm", "ForeArm", "Hand")), turns))


def stance(pose):
    hips = V(0, HIPS_HEIGHT, 0) + pose.hips
    rotations = {"Hips": Rotation.of(*pose.pelvis)}
    rotations |= dict.fromkeys(("Spine", "Spine1", "Spine2"), Rotation.of(*V(*pose.chest) * (1 / 3)))
    rotations |= {"Neck": Rotation.of(*V(*pose.head) * 0.4), "Head": Rotation.of(*V(*pose.head) * 0.6)}
    for (side, sign), arm in zip(SIDES, (pose.left_arm, pose.right_arm)):
        rotations |= _arm(arm, side, sign, rotations, hips)
    return Stance(hips, V(*pose.tumble), (pose.left_foot, pose.right_foot), rotations)


def _ankle(foot):
    pivot = V(0, TOE_HEIGHT, BALL) if foot.pitch > 0 else V(0, 0, HEEL)
    rolled = pivot + Rotation.of(foot.pitch) @ (V(0, ANKLE_HEIGHT, 0) - pivot)
    return V(foot.x, foot.lift, foot.z) + Rotation.of(0, foot.yaw) @ rolled


def _leg(foot, side, rotations, hips):
    pelvis, root, ankle = rotations["Hips"], place(f"{side}UpLeg", rotations, hips)[0], _ankle(foot)
    if foot.lift == 0 and (ankle - root).length() > THIGH + SHIN + 0.004:
        raise ValueError(f"the {side} leg is {(ankle - root).length() - THIGH - SHIN:.3f} m too short for {foot}")
    knee = (ankle - root).cross(Rotation.of(0, foot.yaw) @ RIGHT + pelvis @ RIGHT * 0.5)
    thigh, shin = _limb(root, ankle, (THIGH, SHIN), knee, 1)
    toes = -max(foot.pitch, 0) * clamp(1 - foot.lift / 0.08)
    return {f"{side}UpLeg": pelvis.inverse() @ thigh, f"{side}Leg": thigh.inverse() @ shin,
            f"{side}Foot": shin.inverse() @ Rotation.of(foot.pitch, foot.yaw), f"{side}ToeBase": Rotation.of(toes)}


def solve(posed):
    """The position of the hips, and the local rotation of every bone that moves."""
    hips, rotations = posed.hips, dict(posed.rotations)
    for (side, _), foot in zip(SIDES, posed.feet):
        rotations |= _leg(foot, side, rotations, hips)
    tumble = Rotation.of(*posed.tumble)
    hips = hips + TUMBLE_CENTRE - tumble @ TUMBLE_CENTRE
    rotations["Hips"] = tumble @ rotations["Hips"]
    balls = ((place(bone, rotations, hips), centre, radius) for bone, centre, radius in BULK)
    sunk = max(radius - (position + rotation @ centre).y for (position, rotation), centre, radius in balls)
    return hips + UP * max(sunk, 0), rotations


def through(*keys):
    """A motion through (seconds, pose) keys: a function from seconds to a stance."""
    times, stances = [time for time, _ in keys], [stance(pose) for _, pose in keys]

    def spline(values):
        return Spline([(time, *value) for time, value in zip(times, values)], rests_at_ends=True)

    def lanes(bone):
        previous = V(0, 0, 0, 1)
        for each in stances:
            present = each.rotations[bone].lanes
            previous = present if present.dot(previous) >= 0 else -present
            yield previous

    hips, tumble = spline(each.hips for each in stances), spline(each.tumble for each in stances)
    feet = [spline(each.feet[i] for each in stances) for i in range(2)]
    bones = {bone: spline(lanes(bone)) for bone in stances[0].rotations}
    return lambda time: Stance(hips(time), tumble(time), [Foot(*foot(time)) for foot in feet],
                               {bone: Rotation(way(time)) for bone, way in bones.items()})
