#!/usr/bin/env python3
"""Writes the gangs' parts, which figure/gangs describes, into the served content.

    figures.py [NAME...]    all gangs, or those that are named
"""

import json
import re
import sys
from pathlib import Path

from figure import expressions, guard, wardrobe
from figure.gangs import GANGS
from readable_json import json_text

CONTENT = Path(__file__).resolve().parents[2] / "content/served/default"
MAX_TRIANGLES = 6000  # of a dressed and armed figure: a match has 36


def write_json(path, content):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(f"// Made by scripts/art/figures.py: change that, not this.\n{json_text(content)}\n")


def triangles(parts):
    return sum(len(face) - 2 for part in parts for mesh in (part, *part.pieces.values()) for face in mesh.faces)


def write_gang(gang):
    parts = wardrobe.models(gang)
    for key, part in parts.items():
        part.write(CONTENT / wardrobe.mesh_path(gang, key))
        for name, piece in part.pieces.items():
            piece.write(CONTENT / wardrobe.mesh_path(gang, key, f"_{name}"))
        write_json(CONTENT / wardrobe.part_path(gang, key), wardrobe.part_template(gang, key, part))
    write_json(CONTENT / f"Actors/{gang.folder}/{gang.folder}_FacialSettings.asset", expressions.facial_settings(gang))
    for name, look in gang.ready_dressed:
        write_json(CONTENT / f"Actors/Figures/{name}.prefab", wardrobe.figure_template(gang, wardrobe.worn(parts, look)))
    counts = [triangles(wardrobe.worn(parts, look).values()) for look in wardrobe.LOOKS]
    print(f"{gang.name}: {counts[0]} triangles by day, {counts[2]} at night")
    return max(counts) <= MAX_TRIANGLES


def write(gangs):
    write_json(CONTENT / wardrobe.MATERIAL_PATH, wardrobe.MATERIAL)
    enemy = guard.model()
    enemy.write(CONTENT / guard.MESH_PATH)
    write_json(CONTENT / guard.TEMPLATE_PATH, guard.template(enemy))
    heavy = [gang.name for gang in gangs if not write_gang(gang)]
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


if __name__ == "__main__":
    names = sys.argv[1:]
    write([gang for gang in GANGS if gang.name in names or not names])
    check_master_data()
