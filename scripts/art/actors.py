#!/usr/bin/env python3
"""Writes the gangs' figure, which figure/ describes, into the served content. With --check it only compares."""

import json
import sys
import tempfile
from pathlib import Path

from figure import clips, controller, wardrobe
from figure.posing import solve
from figure.skeleton import object_name

CONTENT = Path(__file__).resolve().parents[2] / "content/served/default"
LINE_WIDTH = 120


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


def json_files(models):
    common = wardrobe.COMMON
    yield f"{common}/Skeleton.prefab", wardrobe.skeleton_template()
    yield f"{common}/Body.prefab", wardrobe.body_template()
    yield f"{common}/Gang.controller", controller.controller()
    for paint in ("Plain", *wardrobe.PAINTS):
        yield f"{common}/Paints/{paint}.mat", wardrobe.material(paint)
    for key, (_, colourings) in wardrobe.PARTS.items():
        for colouring in range(1, len(colourings) + 1):
            yield wardrobe.part_path(*key, colouring), wardrobe.part_template(*key, colouring, models[key])
    for name, outfit in wardrobe.OUTFITS.items():
        yield f"Actors/Figures/{name}.prefab", wardrobe.figure_template(outfit, models)
    for name, clip in clips.all_clips().items():
        try:
            yield f"{controller.CLIP_FOLDER}/{name}.anim", clip_file(clip)
        except ValueError as error:
            sys.exit(f"{name}: {error}")


def write(folder):
    models = {key: wardrobe.model(*key) for key in wardrobe.PARTS}
    for key, part in models.items():
        part.write(folder / wardrobe.mesh_path(*key))
    for path, content in json_files(models):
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
