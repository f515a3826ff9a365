"""The one humanoid skeleton. Limbs hang along their bones' -y; at rest the arms stand off the body."""

from collections import namedtuple

from .algebra import ZERO, Rotation, V

SIDES = (("Left", -1), ("Right", 1))
THIGH, SHIN, UPPER_ARM, FOREARM = 0.36, 0.35, 0.235, 0.225
ANKLE_HEIGHT, HIPS_HEIGHT, HIP_WIDTH = 0.14, 0.89, 0.105
# Where a shoe touches the ground, from below its ankle.
HEEL, BALL = -0.085, 0.14
TOE_HEIGHT = 0.03
ARM_SPREAD = 42

Bone = namedtuple("Bone", "parent position angles", defaults=[ZERO])


def _bones():
    bones = {
        "Reference": Bone(None, ZERO),
        "Hips": Bone("Reference", V(0, HIPS_HEIGHT, 0)),
        "Spine": Bone("Hips", V(0, 0.07, 0)),
        "Spine1": Bone("Spine", V(0, 0.09, 0)),
        "Spine2": Bone("Spine1", V(0, 0.1, 0)),
        "Neck": Bone("Spine2", V(0, 0.15, -0.01)),
        "Head": Bone("Neck", V(0, 0.07, 0)),
    }
    for side, sign in SIDES:
        bones |= {
            f"{side}Shoulder": Bone("Spine2", V(sign * 0.05, 0.09, -0.01)),
            f"{side}Arm": Bone(f"{side}Shoulder", V(sign * 0.135, 0, 0), V(0, 0, sign * ARM_SPREAD)),
            f"{side}ForeArm": Bone(f"{side}Arm", V(0, -UPPER_ARM, 0)),
            f"{side}Hand": Bone(f"{side}ForeArm", V(0, -FOREARM, 0)),
            f"weapon_{side}": Bone(f"{side}Hand", V(-sign * 0.005, -0.085, 0), V(90, 0, 0)),
            f"{side}UpLeg": Bone("Hips", V(sign * HIP_WIDTH, ANKLE_HEIGHT + THIGH + SHIN - HIPS_HEIGHT, 0)),
            f"{side}Leg": Bone(f"{side}UpLeg", V(0, -THIGH, 0)),
            f"{side}Foot": Bone(f"{side}Leg", V(0, -SHIN, 0)),
            f"{side}ToeBase": Bone(f"{side}Foot", V(0, TOE_HEIGHT - ANKLE_HEIGHT, BALL)),
        }
    return bones


BONES = _bones()


def object_name(bone):
    """What the bone is called in a scene."""
    return f"Character1_{bone}" if bone in BONES and not bone.startswith("weapon_") else bone


def place(bone, rotations=None, hips=None, bones=BONES):
    """A bone's (position, rotation) in the body's space. Local `rotations` and `hips` replace those at rest."""
    parent, position, angles = bones[bone]
    rotation = (rotations or {}).get(bone) or Rotation.of(*angles)
    if not parent:
        return position, rotation
    origin, turn = place(parent, rotations, hips, bones)
    return origin + turn @ (hips if hips and bone == "Hips" else position), turn @ rotation
