#!/usr/bin/env python3
"""Makes the gallery's skinned figure: its mesh, and the template with its bones."""

import json
from pathlib import Path

from mesh import Mesh, circle, subtract

FOLDER = Path(__file__).resolve().parents[2] / "examples/gallery/content/Gallery"
SKIN, DARK, WHITE, GOLD = "#f7bd94", "#2a2440", "#fffaf0", "#ffc933"
PLAIN, TEAM = 0, 1  # sub-meshes: the second is tinted by the team's material
SIDES = (("Left", -1), ("Right", 1))

# name: (parent, position at rest)
BONES = {"Hips": (None, (0, 0.86, 0)), "Chest": ("Hips", (0, 1.05, 0)), "Head": ("Chest", (0, 1.36, 0))}
for side, sign in SIDES:
    BONES |= {
        f"{side}Thigh": ("Hips", (sign * 0.11, 0.84, 0)),
        f"{side}Shin": (f"{side}Thigh", (sign * 0.11, 0.48, 0)),
        f"{side}Arm": ("Chest", (sign * 0.26, 1.28, 0)),
        f"{side}Forearm": (f"{side}Arm", (sign * 0.26, 1.02, 0)),
    }


def joint(upper, lower, height, softness=0.08):
    """Weights that pass from one bone to the other around a height."""
    def weights(position):
        share = min(max((position[1] - height) / (2 * softness) + 0.5, 0), 1)
        return {upper: share, lower: 1 - share}
    return weights


def body(mesh):
    mesh.bind(joint("Chest", "Hips", 1.0, 0.12))
    with mesh.at(scale=(1, 1, 0.78)):
        mesh.sub_mesh(PLAIN).paint(DARK).lathe([(0, 0.72), (0.2, 0.76), (0.21, 0.88)], 12)
        mesh.paint(WHITE).lathe([(0.2, 0.83), (0.225, 0.85), (0.225, 0.9)], 12)
        mesh.sub_mesh(TEAM).lathe([(0.22, 0.89), (0.255, 0.97), (0.26, 1.15), (0.23, 1.29), (0.1, 1.37)], 12)
    mesh.sub_mesh(PLAIN).bind("Chest").paint(WHITE).ball((0, 1.35, -0.04), (0.19, 0.075, 0.18))
    mesh.box((-0.018, 0.9, 0.15), (0.018, 1.3, 0.208), "-z")
    mesh.paint(GOLD).ball((0.11, 1.18, 0.185), (0.045, 0.045, 0.02), 6)


def head(mesh):
    mesh.bind("Head").sub_mesh(PLAIN).paint(SKIN).ball((0, 1.55, 0.01), (0.2, 0.195, 0.19), 14)
    mesh.paint("#5b2d86").ball((0, 1.57, -0.05), (0.215, 0.18, 0.19))
    for _, sign in SIDES:
        with mesh.at((sign * 0.078, 1.555, 0.178), turn=(0, sign * 22, 0)):
            with mesh.shape("Blink", lambda position: (0, (1.55 - position[1]) * 0.85, 0)):
                mesh.paint(DARK).ball((0, 0, 0), (0.027, 0.045, 0.018), 8)
        mesh.paint(GOLD).ball((sign * 0.21, 1.54, 0), (0.05, 0.085, 0.085), 8)
    with mesh.at((0, 1.475, 0.185), turn=(20, 180, 0)):
        mesh.paint("#a8324a").prism([(-0.05, 0.014), (0.05, 0.014), (0.028, -0.018), (-0.028, -0.018)], -0.006, 0.03)
    with mesh.at((0, 1.62, 0), turn=(-12, 0, 0)):
        mesh.sub_mesh(TEAM).paint(WHITE).lathe([(0.215, 0), (0.205, 0.08), (0.13, 0.16), (0, 0.185)], 12)
        with mesh.at((0, 0.01, 0.17), turn=(90, 0, 0)):
            mesh.sub_mesh(PLAIN).prism(circle(0.17, 10), -0.012, 0.012)


def limbs(mesh, side, sign):
    with mesh.at((sign * 0.11, 0, 0)):
        mesh.sub_mesh(PLAIN).bind(joint(f"{side}Thigh", f"{side}Shin", 0.48)).paint("#35407a")
        mesh.lathe([(0.06, 0.15), (0.1, 0.22), (0.105, 0.4), (0.108, 0.48), (0.112, 0.56), (0.115, 0.8), (0, 0.88)])
        mesh.bind(f"{side}Shin").paint(WHITE).ball((0, 0.05, 0.055), (0.11, 0.05, 0.2))
        mesh.sub_mesh(TEAM).ball((0, 0.11, 0.04), (0.095, 0.09, 0.165))
    with mesh.at((sign * 0.26, 0, 0)):
        mesh.sub_mesh(PLAIN).bind(joint(f"{side}Arm", f"{side}Forearm", 1.02)).paint(WHITE)
        mesh.lathe([(0.05, 0.82), (0.085, 0.87), (0.088, 0.95), (0.086, 1.02), (0.088, 1.1), (0.09, 1.27), (0, 1.35)], 8)
        mesh.bind(f"{side}Forearm").paint(SKIN).ball((0, 0.77, 0), 0.075, 8)


def bone_tree(parent):
    origin = BONES[parent][1] if parent else (0, 0, 0)
    return [{"name": name, "position": [round(x, 3) for x in subtract(position, origin)], "children": bone_tree(name)}
            for name, (above, position) in BONES.items() if above == parent]


def main():
    mesh = Mesh()
    for name, (_, position) in BONES.items():
        mesh.bone(name, position)
    body(mesh)
    head(mesh)
    for side, sign in SIDES:
        limbs(mesh, side, sign)
    mesh.write(FOLDER / "Figure.mesh")

    renderer = {
        "mesh": "@Gallery/Figure.mesh",
        "materials": ["@Gallery/Figure.mat", "@Gallery/Figure.mat"],
        "bones": [f"**/{name}" for name in BONES],
        "rootBone": "Hips",
    }
    template = {"components": {"SkinnedMeshRenderer": renderer}, "children": bone_tree(None)}
    (FOLDER / "Figure.prefab").write_text(f"// Made by scripts/art/gallery_figure.py.\n{json.dumps(template)}\n")


if __name__ == "__main__":
    main()
