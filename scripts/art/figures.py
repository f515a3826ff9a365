#!/usr/bin/env python3
"""Writes the gangs' parts, which figure/gangs describes, into the served content.

    figures.py [NAME...]    all gangs, or those that are named
    figures.py --check      only compares, and finds files that are no longer made
"""

import json
import re
import sys
import tempfile
from pathlib import Path

from figure import expressions, guard, wardrobe
from figure.gangs import GANGS

CONTENT = Path(__file__).resolve().parents[2] / "content/served/default"
LINE_WIDTH = 120
MAX_TRIANGLES = 6000  # of a dressed and armed figure: a match has 36


def json_text(value, indent=""):
    """On one line where that is short enough, and always for a list of numbers."""
    line = json.dumps(value)
    if len(indent + line) <= LINE_WIDTH or not isinstance(value, (dict, list)):
        return line
    inner = indent + "  "
    if isinstance(value, dict):
        return "{\n" + ",\n".join(f'{inner}"{name}": {json_text(each, inner)}'
                                  for name, each in value.items()) + f"\n{indent}}}"
    if all(isinstance(each, (int, float)) for each in value):
        return line
    return "[\n" + ",\n".join(inner + json_text(each, inner) for each in value) + f"\n{indent}]"


def write_json(path, content):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(f"// Made by scripts/art/figures.py: change that, not this.\n{json_text(content)}\n")


def triangles(parts):
    return sum(len(face) - 2 for part in parts for mesh in (part, *part.pieces.values()) for face in mesh.faces)


def write_gang(folder, gang):
    parts = wardrobe.models(gang)
    for key, part in parts.items():
        part.write(folder / wardrobe.mesh_path(gang, key))
        for name, piece in part.pieces.items():
            piece.write(folder / wardrobe.mesh_path(gang, key, f"_{name}"))
        write_json(folder / wardrobe.part_path(gang, key), wardrobe.part_template(gang, key, part))
    write_json(folder / f"Actors/{gang.folder}/{gang.folder}_FacialSettings.asset", expressions.facial_settings(gang))
    for name, look in gang.ready_dressed:
        write_json(folder / f"Actors/Figures/{name}.prefab", wardrobe.figure_template(gang, wardrobe.worn(parts, look)))
    counts = [triangles(wardrobe.worn(parts, look).values()) for look in wardrobe.LOOKS]
    print(f"{gang.name}: {counts[0]} triangles by day, {counts[2]} at night")
    return max(counts) <= MAX_TRIANGLES


def write(folder, gangs):
    write_json(folder / wardrobe.MATERIAL_PATH, wardrobe.MATERIAL)
    enemy = guard.model()
    enemy.write(folder / guard.MESH_PATH)
    write_json(folder / guard.TEMPLATE_PATH, guard.template(enemy))
    heavy = [gang.name for gang in gangs if not write_gang(folder, gang)]
    if heavy:
        sys.exit(f"more than {MAX_TRIANGLES} triangles: {', '.join(heavy)}")


def check_master_data():
    """A combine fails on one missing part, so each row of the parts' table must have its template."""
    kinds = ("hd", "tp", "bm", "wpA", "wpB", "ac", "fc", "ex")
    table = (CONTENT / "../../masterdata/GangPartsData.json").read_text()
    rows = {(row["gangId"], kinds[row["type"]], row["variation"], row["color"])
            for row in map(json.loads, re.findall(r"\{.*\}", table))}
    made = {(gang.id, *key) for gang in GANGS for key in wardrobe.recipes(gang)}
    if rows != made:
        sys.exit(f"in only one of GangPartsData.json and figure/gangs: {sorted(rows ^ made)}")


def check():
    check_master_data()
    with tempfile.TemporaryDirectory() as name:
        folder = Path(name)
        write(folder, GANGS)
        made = {path.relative_to(folder) for path in folder.rglob("*.*")}
        kept = {path.relative_to(CONTENT) for pattern in ("ch_*/ch_*/*", "ch_*/Meshes/*", "Figures/*")
                for path in (CONTENT / "Actors").glob(pattern)}
        for path in sorted(made | kept):
            is_in_both = path in made and (CONTENT / path).exists()
            if not is_in_both or (CONTENT / path).read_bytes() != (folder / path).read_bytes():
                sys.exit(f"{path} is not what its script makes: run scripts/art/figures.py")


if __name__ == "__main__":
    names = sys.argv[1:]
    check() if names == ["--check"] else write(CONTENT, [gang for gang in GANGS if gang.name in names or not names])
