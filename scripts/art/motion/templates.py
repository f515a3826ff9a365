"""The templates that move: the skeleton, the bare body, and each gang's actor."""

import math

from figure.algebra import cos, sin
from figure.skeleton import BONES, SIDES, object_name

from .gestures import EMOTES

COMMON = "Actors/Common"
GROUND_LAYERS = [0, 9]  # by number, as the examples lack the game's names: Default and Character Obstacle
POSE_BOUNDS = {"center": [0, 0.1, 0], "size": [2.4, 2.6, 2.4]}  # room for every pose, about the hips
SPINE = ("Spine", "Spine1", "Spine2")
DASH_LINE = {"EffectName": "Fx/battle_common/fx_dash_line", "UniqueTag": "DashLine", "CreationGroup": "DashLine",
             "BoneName": "CanvasBattle", "AnimationTagNames": ["dash"], "DoNotUpdateTransform": True}


def reference(bone):
    return f"**/{object_name(bone)}"


def rounded(vector):
    return [round(value, 4) for value in vector]


def skeleton_template(bone="Reference"):
    _, position, angles = BONES[bone]
    node = {"name": object_name(bone), "position": rounded(position)}
    if any(angles):
        node["rotation"] = rounded(angles)
    children = [skeleton_template(name) for name in BONES if BONES[name].parent == bone]
    return node | ({"children": children} if children else {})


def _below(bone, *children):
    return {"at": reference(bone), "children": list(children)}


def _solvers():
    return {"FootIK": {"hips": reference("Hips"), "feet": [reference(f"{side}Foot") for side, _ in SIDES],
                       "ground": GROUND_LAYERS},
            "LookAtIK": {"weight": 0, "spine": [reference(bone) for bone in SPINE[1:]], "head": reference("Head")}}


def _aim_solver(aimer, chain):
    return {"weight": 0, "aimer": aimer, "chain": [{"bone": reference(bone), "weight": weight} for bone, weight in chain]}


def body_template():
    """All that moves, on the engine alone and with nothing to see. The examples' figures are dressed in it."""
    return {"components": {"Animator": {"controller": f"@{COMMON}/Gang.controller"}, **_solvers(),
                           "AimIK": _aim_solver("**/Aimer", zip([*SPINE, "RightArm"], (0.2, 0.3, 0.45, 1)))},
            "children": [{"template": f"@{COMMON}/Skeleton.prefab", "name": object_name("Reference")},
                         _below("weapon_Right", {"name": "Aimer", "position": [0, 0.105, 0.27]})]}


def _hit_boxes():
    """The damage rules look for "Head" and "Leg" in these names, and the actor for the reference bone's name."""
    def box(name, kind, **fields):
        return {"name": name, "layer": "Player Hit", "components": {kind: {"isTrigger": True, **fields}}}

    return [box("Hit_Character1_Reference", "CapsuleCollider", center=[0, 0.68, 0], radius=0.32, height=1.36),
            _below("Head", box("Hit_Head", "SphereCollider", center=[0, 0.16, 0], radius=0.22)),
            *(_below(f"{side}Leg", box(f"Hit_{side}Leg", "CapsuleCollider", center=[0, -0.22, 0], radius=0.11, height=0.5))
              for side, _ in SIDES)]


def _aim_nodes():
    # The solver turns the spine by the angle between this node's forward axis and the target. No clip moves the node,
    # so recoils, swings and reloads stay as they are drawn.
    return [{"name": "AimOrigin", "position": [0.15, 1.2, 0.3]},
            *({"name": name, "position": [0.15, 1.2, 20]} for name in ("AimControl", "AimAdjusted", "AimTarget"))]


def _kit_nodes(kit):
    return [_below(node.parent, {"name": name, "position": rounded(node.position), "scale": [node.scale] * 3,
                                 "components": node.components}) for name, node in kit.nodes.items()]


def _components(kit, actor_class, actor_fields, controller, overrides):
    actor = {"aimIK": ".", "aimTargetControlTransform": "AimControl", "aimTargetTransform": "AimTarget",
             "aimTargetControlLocalPlayerTransformAdjust": "AimAdjusted", "aimIKWeightInterpolation": 0.25,
             "aimTargetMoveTowardDelta": 200, "aimTargetMoveInterpolation": 0.4,
             "aimFrontLegType": kit.hold.front_leg, "actionFrontLegType": kit.hold.front_leg}
    return {actor_class: actor | actor_fields | kit.actor,
            "Animator": {"controller": f"@{controller}", "applyRootMotion": True, "keepsParameters": True,
                         "overrides": {slot: f"@{path}" for slot, path in overrides.items()}},
            "TimelineEventDetector": {"timelineEventAsset": f"@{events_path(kit)}"},
            "AimIK": _aim_solver("AimOrigin", zip(SPINE, (0.3, 0.5, 1))) | {"maxDegrees": 65}}


def folder(kit):
    return "Actors/Enemies" if kit.is_enemy else f"Actors/{kit.name}"


def events_path(kit):
    return f"{folder(kit)}/{kit.name}_TimelineEvents.asset"


def motion_effects_path(kit):
    return f"{folder(kit)}/{kit.name}_MotionEffects.asset"


def motion_effects(kit):
    wind_up = {"EffectName": f"{kit.fx_folder}fx_{kit.name[-2:]}_ga_wind_up", "AnimationNames": ["gang action charging start", "gang action charging"]}
    return {"class": "MotionEffectAsset", "Effects": [DASH_LINE, wind_up, *kit.motion_effects]}


def gang_template(kit, controller, overrides):
    """For both sides of a battle: the server's body is this template, never combined."""
    actor = {"character": {"characterId": int(kit.name[3:6])}, "MergedSkinnedMeshRenderer": "Body",
             "facialSetting": f"@{folder(kit)}/{kit.name}_FacialSettings.asset",
             "weaponHolsterInfos": [{"enable": enable} for enable in kit.combines],
             "weaponInfos": [mount._asdict() for mount in kit.mounts],
             "emotionAnimationClips": [f"@{overrides.get(name, f'{COMMON}/Clips/{name}.anim')}" for name in EMOTES]}
    body = {"name": "Body",
            "components": {"SkinnedMeshRenderer": {"rootBone": reference("Hips"), "localBounds": POSE_BOUNDS}}}
    return {"components": _components(kit, "ActorPlayer", actor, controller, overrides) | _solvers()
            | {"MotionEffect": {"motionEffectAsset": f"@{motion_effects_path(kit)}"}, "ActorLOD": {},
               "SpringBoneGroundModifier": {}, "CustomCulling": {"radius": 1.5, "offset": [0, 1, 0], "distances": [20]}},
            "children": [{"template": f"@{COMMON}/Skeleton.prefab", "name": object_name("Reference")}, body,
                         *_aim_nodes(), *_kit_nodes(kit), *_hit_boxes()]}


def home_template(kit):
    """The lobby has no player to add an event handler, and no ground for the feet to find."""
    return {"template": f"@{folder(kit)}/{kit.name}01.prefab",
            "components": {"TimelineEventHandler": {}, "FootIK": {"enabled": False}, "MotionEffect": {"enabled": False},
                           "Animator": {"applyRootMotion": False}}}


def home_settings():
    """Every gang stands in the lobby as the code says."""
    return {"class": "HomeGangSettings"}


def dash_line_template():
    """Streaks that fly out of the screen's edges during a dash."""
    def streak(number):
        x, y = cos(number * 137.5), sin(number * 137.5)
        edge = 0.5 / max(abs(x), abs(y))
        anchor = rounded((0.5 + x * edge, 0.5 + y * edge))
        flight = {"from": [-170 - number % 4 * 40, 0], "to": [260, 0], "duration": 0.22 + number % 5 * 0.03, "style": "Loop"}
        line = {"RectTransform": {"size": [420, 7 + number % 3 * 4]}, "TweenPosition": flight,
                "Shape": {"points": [[0, 0.5], [1, 0], [1, 1]], "color": "#ffffff70", "raycastTarget": False}}
        return {"name": f"Streak{number}", "rotation": [0, 0, round(math.degrees(math.atan2(y * 1.3, x)))],
                "components": {"RectTransform": {"anchor": anchor * 2, "size": [0, 0], "pivot": [0.5, 0.5]}},
                "children": [{"name": "Line", "components": line}]}

    return {"components": {"RectTransform": {}}, "children": [streak(number) for number in range(20)]}


def _ragdoll():
    def limb(bone, end, radius, mass, least, most):
        extent = {"endBone": object_name(end)} if isinstance(end, str) else {"reach": [0, end, 0]}
        return {"bone": object_name(bone), **extent, "radius": radius, "mass": mass, "minAngles": least, "maxAngles": most}

    limbs = [limb("Hips", -0.04, 0.16, 14, [0, 0, 0], [0, 0, 0]), limb("Spine", 0.36, 0.16, 16, [-15, -25, -15], [40, 25, 15]),
             limb("Head", 0.3, 0.19, 5, [-25, -50, -20], [45, 50, 20])]
    for side, _ in SIDES:
        limbs += [limb(f"{side}Arm", f"{side}ForeArm", 0.08, 3, [-110, -40, -60], [40, 40, 60]),
                  limb(f"{side}ForeArm", -0.33, 0.08, 2, [-130, -20, -5], [0, 20, 5]),
                  limb(f"{side}UpLeg", f"{side}Leg", 0.1, 7, [-95, -25, -30], [30, 25, 30]),
                  limb(f"{side}Leg", -0.43, 0.1, 4, [0, 0, 0], [125, 0, 0])]
    return {"layer": "IgnoreRaycast", "limbs": limbs}


def enemy_template(kit, controller, overrides):
    """A ready-made model, which is not combined."""
    actor = {"character": {"modelType": "Unique"}}
    return {"template": f"@{folder(kit)}/{kit.name}_model.prefab",
            "components": _components(kit, "ActorEnemy", actor, controller, overrides) | {"Ragdoll": _ragdoll()},
            "children": [*_aim_nodes(), *_kit_nodes(kit), *_hit_boxes(),
                         {"name": "Ragdoll", "active": False,
                          "components": {"RagdollController": {"startTime": 0.25, "speed": 4}}}]}
