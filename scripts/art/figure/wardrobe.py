"""Which parts there are, in which colours, and the templates that put them on the skeleton."""

from . import bottoms, face, heads, tops, weapons
from .sculpt import Part
from .skeleton import BONES, SIDES, object_name

COMMON = "Actors/Common"
GANG = "ch_001_gl"

PAINTS = {"Yellow": "#ffcf24", "Pink": "#ff4f8b", "Teal": "#1fc9c9", "Navy": "#3a3f8f", "Red": "#f5383f",
          "Violet": "#8457e8",
          "Snow": "#f1efff", "Orange": "#ff8a2b", "Lime": "#b4ec3a", "Night": "#40385e", "Blue": "#2f86f5"}

# (the code of its kind, variation): (what models it, the main and accent paint of each colouring)
PARTS = {
    ("hd", 1): (heads.ponytail, [("Pink", "Snow"), ("Snow", "Violet")]),
    ("hd", 2): (heads.cap, [("Orange", "Blue")]),
    ("tp", 1): (tops.bomber, [("Yellow", "Teal"), ("Red", "Night")]),
    ("tp", 2): (tops.hoodie, [("Blue", "Lime")]),
    ("bm", 1): (bottoms.cargo_trousers, [("Navy", "Pink"), ("Night", "Red")]),
    ("bm", 2): (bottoms.shorts, [("Night", "Orange")]),
    ("ac", 1): (face.eyes, [()]),
    ("fc", 1): (face.face, [()]),
    ("ex", 2): (heads.headphones, [()]),
    ("wpA", 1): (weapons.handgun, [()]),
    ("wpB", 1): (weapons.spray_can, [()]),
}

# Figures that are dressed already: the (variation, colouring) of each kind.
FACE = {"ac": (1, 1), "fc": (1, 1)}
OUTFITS = {
    "Bomber": {"hd": (1, 1), "tp": (1, 1), "bm": (1, 1), **FACE},
    "RedBomber": {"hd": (1, 2), "tp": (1, 2), "bm": (1, 2), "ex": (2, 1), **FACE},
    "Hoodie": {"hd": (2, 1), "tp": (2, 1), "bm": (2, 1), **FACE},
}
NODE_NAMES = {"hd": "Hair", "tp": "Top", "bm": "Bottom", "ac": "Eyes", "fc": "Face", "ex": "Accessory"}
GROUND_LAYERS = [0, 9]  # by number, as the examples lack the game's names: Default and Character Obstacle
# Room for every pose, about the hips.
BOUNDS = {"center": [0, 0.1, 0], "size": [1.9, 2.2, 1.9]}


def model(kind, variation):
    part = Part()
    PARTS[kind, variation][0](part)
    part.declare_bones()
    return part


def mesh_path(kind, variation):
    return f"{COMMON}/Meshes/{PARTS[kind, variation][0].__name__}.mesh"


def part_path(kind, variation, colouring):
    return f"Actors/{GANG}/ch_{kind}/{GANG}01_{kind}{variation:03}_{colouring:02}.prefab"


def material(paint):
    return {"shader": "@Shaders/QEL_Character.shader", "keywords": ["SHINE"],
            "properties": {"_Color": PAINTS.get(paint, "#ffffff"), "_RimColor": "#fff2d855", "_RimWidth": 0.26}}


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


def _additions(bone, parts, attached):
    """What changes a copy of the skeleton from `bone` down: the parts' own bones, and the nodes `attached` to bones."""
    extra = {name: added for part in parts for name, added in part.extra_bones.items()}
    springs = {name: fields for part in parts for name, fields in part.springs.items()}
    below = [_additions(name, parts, attached) for name, each in (BONES | extra).items() if each.parent == bone]
    children = [child for child in below if len(child) > 1] + attached.get(bone, [])
    return ({"name": object_name(bone)} | ({"position": rounded(extra[bone].position)} if bone in extra else {})
            | ({"components": {"SpringBone": springs[bone]}} if bone in springs else {})
            | ({"children": children} if children else {}))


def _renderer(kind, variation, colouring, part):
    paints = ("Plain", *PARTS[kind, variation][1][colouring - 1])
    fields = {"mesh": f"@{mesh_path(kind, variation)}",
              "materials": [f"@{COMMON}/Paints/{paint}.mat" for paint in paints]}
    if not part.bones:
        return {"MeshRenderer": fields}
    return {"SkinnedMeshRenderer": fields | {"bones": [reference(bone) for bone in part.bones],
                                             "rootBone": reference("Hips"), "localBounds": BOUNDS}}


def part_template(kind, variation, colouring, part):
    """A weapon is a plain model; any other part has a copy of the skeleton, with which it can be combined."""
    renderer = _renderer(kind, variation, colouring, part)
    if not part.bones:
        return {"components": renderer, "children": [{"name": "Muzzle",
                                                      "position": rounded(weapons.MUZZLE)}] * (kind == "wpA")}
    skeleton = {"template": f"@{COMMON}/Skeleton.prefab"} | _additions("Reference", [part], {})
    if part.springs:
        skeleton["components"] = {"SpringManager": {}}
    return {"children": [skeleton, {"name": NODE_NAMES[kind], "components": renderer}]}


def body_template():
    """All that moves, and nothing to see: what the server's bodies need."""
    spine = [reference(bone) for bone in ("Spine", "Spine1", "Spine2")]
    aimer = {"name": "Aimer", "position": rounded(weapons.MUZZLE)}
    return {
        "components": {
            "Animator": {"controller": f"@{COMMON}/Gang.controller"},
            "FootIK": {"hips": reference("Hips"), "feet": [reference(f"{side}Foot") for side, _ in SIDES],
                       "ground": GROUND_LAYERS},
            "AimIK": {"weight": 0, "aimer": "**/Aimer",
                      "chain": [{"bone": bone, "weight": weight}
                                for bone, weight in zip([*spine, reference("RightArm")], (0.2, 0.3, 0.45, 1))]},
            "LookAtIK": {"weight": 0, "spine": spine[1:], "head": reference("Head")},
        },
        "children": [{"template": f"@{COMMON}/Skeleton.prefab"} | _additions("Reference", [],
                                                                             {"weapon_Right": [aimer]})],
    }


def figure_template(outfit, models):
    parts = {kind: models[kind, variation] for kind, (variation, _) in outfit.items()}
    handgun = {"template": f"@{part_path('wpA', 1, 1)}", "name": "Handgun"}
    skeleton = _additions("Reference", parts.values(),
                          {"weapon_Right": [handgun]}) | {"components": {"SpringManager": {}}}
    renderers = [{"name": NODE_NAMES[kind], "components": _renderer(kind, *outfit[kind], part)}
                 for kind, part in parts.items()]
    return {"template": f"@{COMMON}/Body.prefab", "children": [skeleton, *renderers]}
