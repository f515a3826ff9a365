#!/usr/bin/env python3
"""Writes the gangs' figure, which figure/ describes, into the served content. With --check it only compares."""

import json
import sys
import tempfile
from pathlib import Path

from figure import clips, controller, wardrobe, weapons
from figure.posing import solve
from figure.skeleton import BONES, SIDES, object_name

CONTENT = Path(__file__).resolve().parents[2] / "content/served/default"
LINE_WIDTH = 120
GROUND_LAYERS = [0, 9]  # by number, as the examples lack the game's names: Default and Character Obstacle


def json_text(value, indent=""):
    """On one line where that is short enough, and always for a track's frames."""
    line = json.dumps(value)
    if len(indent + line) <= LINE_WIDTH or not isinstance(value, (dict, list)):
        return line
    if "frames" in value:
        return json.dumps(value, separators=(",", ":"))
    inner = indent + "  "
    if isinstance(value, list):
        return "[\n" + ",\n".join(inner + json_text(each, inner) for each in value) + f"\n{indent}]"
    return "{\n" + ",\n".join(f'{inner}"{name}": {json_text(each, inner)}'
                              for name, each in value.items()) + f"\n{indent}}}"


def frames(vectors, digits):
    rows = [[round(value, digits) if round(value, digits) % 1 else round(value) for value in vector]
            for vector in vectors]
    return {"frames": rows[:1] if all(row == rows[0] for row in rows) else rows}


def clip_file(clip):
    times = [frame / clip.frame_rate for frame in range(round(clip.seconds * clip.frame_rate) + 1)]
    solved = [solve(clip.motion(time)) for time in times]
    bones = [bone for bone in solved[0][1] if not clip.legs_only or bone.endswith(("Hips", "Leg", "Foot", "ToeBase"))]
    tracks = {"Hips": {"position": frames((hips for hips, _ in solved), 4)}}
    for bone in bones:
        tracks.setdefault(bone, {})["rotation"] = frames((rotations[bone].angles() for _, rotations in solved), 1)
    events = [{"time": time, "function": function, "isOptional": True} for time, function in clip.events]
    return ({"length": round(times[-1], 5), "loop": clip.loop, "frameRate": clip.frame_rate}
            | ({"events": events} if events else {})
            | ({"rootMotion": frames(map(clip.travel, times), 3)} if clip.travel else {})
            | {"tracks": {f"**/{object_name(bone)}": properties for bone, properties in tracks.items()}})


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


def body_template():
    """All that moves, and nothing to see: what the server's bodies need."""
    spine = [reference(bone) for bone in ("Spine", "Spine1", "Spine2")]
    aimer = {"name": "Aimer", "position": rounded(weapons.MUZZLE)}
    return {
        "components": {
            "Animator": {"controller": f"@{wardrobe.COMMON}/Gang.controller"},
            "FootIK": {"hips": reference("Hips"), "feet": [reference(f"{side}Foot") for side, _ in SIDES],
                       "ground": GROUND_LAYERS},
            "AimIK": {"weight": 0, "aimer": "**/Aimer",
                      "chain": [{"bone": bone, "weight": weight}
                                for bone, weight in zip([*spine, reference("RightArm")], (0.2, 0.3, 0.45, 1))]},
            "LookAtIK": {"weight": 0, "spine": spine[1:], "head": reference("Head")},
        },
        "children": [wardrobe.skeleton_copy([], {"weapon_Right": [aimer]})],
    }


def json_files():
    common = wardrobe.COMMON
    yield f"{common}/Skeleton.prefab", skeleton_template()
    yield f"{common}/Body.prefab", body_template()
    yield f"{common}/Gang.controller", controller.controller()
    for name, clip in clips.all_clips().items():
        try:
            yield f"{controller.CLIP_FOLDER}/{name}.anim", clip_file(clip)
        except ValueError as error:
            sys.exit(f"{name}: {error}")


def write(folder):
    for path, content in json_files():
        (folder / path).parent.mkdir(parents=True, exist_ok=True)
        (folder / path).write_text(f"// Made by scripts/art/actors.py: change that, not this.\n{json_text(content)}\n")


def check():
    with tempfile.TemporaryDirectory() as folder:
        write(Path(folder))
        for made in sorted(Path(folder).rglob("*.*")):
            kept = CONTENT / made.relative_to(folder)
            if not kept.exists() or kept.read_bytes() != made.read_bytes():
                sys.exit(f"{kept} is not what its script makes: run scripts/art/actors.py")


if __name__ == "__main__":
    check() if sys.argv[1:] == ["--check"] else write(CONTENT)
