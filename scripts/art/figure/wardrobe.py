"""Which parts a gang has, and the templates that put them on the skeleton."""

from collections import namedtuple

from . import face, garments
from .sculpt import Part
from .skeleton import BONES, object_name

COMMON = "Actors/Common"
MATERIAL_PATH = f"{COMMON}/Figure.mat"
MATERIAL = {"shader": "@Shaders/QEL_Character.shader", "keywords": ["SHINE"],
            "properties": {"_RimColor": "#fff2d855", "_RimWidth": 0.26}}
# Room for every pose, about the hips.
BOUNDS = {"center": [0, 0.1, 0], "size": [2.4, 2.6, 2.4]}
NECK = (0, 1.33, 0)

Key = namedtuple("Key", "kind variation colouring")
NODE_NAMES = {"hd": "Hair", "tp": "Top", "bm": "Bottom", "ac": "Eyes", "fc": "Face", "ex": "Accessory",
              "wpA": "WeaponA", "wpB": "WeaponB"}
# The (variation, colouring) of the day outfit, its second colouring and the night outfit.
LOOKS = ((1, 1), (1, 2), (2, 1))


def recipes(gang):
    """{Key: (what models it, its colours)}"""
    made = {Key(kind, *look): (shape, colours)
            for look, outfit, colours in zip(LOOKS, (gang.day, gang.day, gang.night), gang.colours)
            for kind, shape in zip(("hd", "tp", "bm"), outfit)}
    single = {"ac": face.eyes, "fc": face.face, "wpA": gang.weapon_a, "wpB": gang.weapon_b}
    made |= {Key(kind, 1, 1): (shape, gang.colours[0]) for kind, shape in single.items() if shape}
    return made | {Key("ex", 2, 1): (garments.gold_chain, gang.colours[2])}


def model_into(part, kind, shape):
    size = part.gang.build.head if kind in ("hd", "ac", "fc") else 1
    with part.at((0, NECK[1] * (1 - size), 0), scale=size):
        shape(part)
    part.declare_bones()
    return part


def models(gang):
    return {key: model_into(Part(gang, colours), key.kind, shape) for key, (shape, colours) in recipes(gang).items()}


def _file_name(gang, key):
    return f"{gang.folder}01_{key.kind}{key.variation:03}_{key.colouring:02}"


def part_path(gang, key):
    return f"Actors/{gang.folder}/ch_{key.kind}/{_file_name(gang, key)}.prefab"


def mesh_path(gang, key, piece=""):
    return f"Actors/{gang.folder}/Meshes/{key.kind}{key.variation:03}_{key.colouring:02}{piece}.mesh"


def _rounded(vector):
    return [round(value, 4) + 0 for value in vector]


def _node(name, bone, components):
    return ({"name": name, "position": _rounded(bone.position)} | ({"rotation": _rounded(bone.angles)}
                                                                   if any(bone.angles) else {})
            | ({"components": components} if components else {}))


def _additions(bone, parts, attached):
    """What changes a copy of the skeleton from `bone` down: the parts' own nodes, and those `attached` to bones."""
    nodes = {name: node for part in parts for name, node in part.nodes.items()}
    components = {name: each for part in parts for name, each in part.components.items()}
    below = [_additions(name, parts, attached) for name, each in (BONES | nodes).items() if each.parent == bone]
    children = [child for child in below if len(child) > 1] + attached.get(bone, [])
    own = _node(bone, nodes[bone], components[bone]) if bone in nodes else {"name": object_name(bone)}
    if bone == "Reference" and any("SpringBone" in each for each in components.values()):
        own["components"] = {"SpringManager": {"collideWithGround": True}}
    return own | ({"children": children} if children else {})


def skeleton_copy(parts, attached=None):
    return {"template": f"@{COMMON}/Skeleton.prefab"} | _additions("Reference", parts, attached or {})


def renderer(path, part):
    fields = {"mesh": f"@{path}", "materials": [f"@{MATERIAL_PATH}"]}
    if not part.bones:
        return {"MeshRenderer": fields}
    return {"SkinnedMeshRenderer": fields | {"bones": [f"**/{object_name(bone)}" for bone in part.bones],
                                             "rootBone": f"**/{object_name('Hips')}", "localBounds": BOUNDS}}


def _rigid_model(gang, key, part):
    pieces = {name: renderer(mesh_path(gang, key, f"_{name}"), piece) for name, piece in part.pieces.items()}
    return {"components": renderer(mesh_path(gang, key), part) | part.components.get(None, {}),
            "children": [_node(name, node, part.components[name] | pieces.get(name, {}))
                         for name, node in part.nodes.items()]}


def part_template(gang, key, part):
    """A rigid weapon is a plain model; any other part has a copy of the skeleton, with which it can be combined."""
    link = {"ActorPartsLinkKari": {"linkedModel": "."}}
    if not part.bones:
        model = _rigid_model(gang, key, part)
        return model | {"components": link | model["components"]}
    return {"components": link, "children": [
        skeleton_copy([part]), {"name": NODE_NAMES[key.kind], "components": renderer(mesh_path(gang, key), part)}]}


def worn(parts, look):
    """The parts of one of the LOOKS."""
    def is_worn(key):
        return key[1:] == look if key.kind in ("hd", "tp", "bm", "ex") else True
    return {key: part for key, part in parts.items() if is_worn(key)}


def figure_template(gang, parts, base=f"{COMMON}/Body.prefab"):
    """A body that wears these parts without their being combined: for examples and pictures."""
    skinned = {key: part for key, part in parts.items() if part.bones}
    held = {bone: [{"name": NODE_NAMES[kind]} | _rigid_model(gang, Key(kind, 1, 1), parts[kind, 1, 1])]
            for kind, bone in gang.holds}
    renderers = [{"name": NODE_NAMES[key.kind], "components": renderer(mesh_path(gang, key), part)}
                 for key, part in skinned.items()]
    if not base:
        return {"children": [skeleton_copy(skinned.values(), held), *renderers]}
    return {"template": f"@{base}", "children": [_additions("Reference", skinned.values(), held), *renderers]}
