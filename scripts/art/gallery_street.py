#!/usr/bin/env python3
"""Makes the gallery's street corner: its meshes, and the template that places them."""

import json
import random
from pathlib import Path

from mesh import Mesh, circle, rectangle
from street_kit import (CREAM, GROUND_FLOOR, INK, KERB, PINK, STOREY, TEAL, YELLOW, bunting, burst, cone, hydrant, lamp,
                        shop_front, tree, window, write)

FOLDER = Path(__file__).resolve().parents[2] / "examples/gallery/content/Gallery"

placed = []


def place(name, position=(0, 0, 0), yaw=0, **renderer):
    placed.append({
        "name": name,
        "position": [round(x, 2) for x in position],
        "rotation": [0, yaw, 0],
        "components": {"MeshRenderer": {"mesh": f"@Gallery/{name}.mesh", "materials": ["@Gallery/Street.mat"], **renderer}},
    })


def ground():
    mesh = Mesh()
    with mesh.at(turn=(90, 0, 0)):  # x and y are now x and z, and -z is up
        mesh.paint("#77779e").flat(rectangle(-40, -20, 40, 120))
        mesh.paint(CREAM)
        for i in range(7):
            mesh.flat(rectangle(-6.3 + i * 0.9, -1.6, -5.8 + i * 0.9, 0.6), -0.004)
        mesh.paint(YELLOW)
        for i in range(12):
            mesh.flat(rectangle(-3.4, 4 + i * 4, -3.24, 6.2 + i * 4), -0.004)
        mesh.flat(rectangle(-0.42, 2, -0.3, 70), -0.004).flat(rectangle(-0.42, 1.3, 20, 1.42), -0.004)
        mesh.paint("#4a4869").prism(circle(0.42, 14, (-1.9, -2.5)), -0.02, 0)
        mesh.paint("#7b79a0").flat(circle(0.3, 14, (-1.9, -2.5)), -0.024)
    mesh.paint("#d9c3b8").box((0, 0, 1.7), (40, KERB, 70), "-y +z +x").box((-20, 0, 1.7), (-6.6, KERB, 70), "-y +z -x")
    with mesh.at((0, KERB + 0.004, 0), turn=(90, 0, 0)):
        mesh.paint("#b39c9f")
        for i in range(14):
            mesh.flat(rectangle(0.2, 1.9 + i * 1.2, 8 if i == 0 else 1.8, 1.93 + i * 1.2))
        for i in range(6):
            mesh.flat(rectangle(0.2 + i * 1.2, 1.9, 0.23 + i * 1.2, 40 if i == 0 else 3.5))
    return mesh


def house(mesh, corner, size, storeys, color, chance):
    """With windows towards the road, and towards the camera."""
    (x, z), (width, depth) = corner, size
    top = GROUND_FLOOR + storeys * STOREY
    mesh.paint(color).box((x, 0, z), (x + width, top, z + depth), "-y +y")
    mesh.paint(CREAM).box((x - 0.25, top, z - 0.25), (x + width + 0.25, top + 0.35, z + depth + 0.25))
    mesh.box((x - 0.1, GROUND_FLOOR - 0.2, z - 0.1), (x + width + 0.1, GROUND_FLOOR, z + depth + 0.1))
    if z > 30:
        return
    for storey in range(storeys):
        height = GROUND_FLOOR + storey * STOREY + 0.6
        side, facing = (x, 90) if x > 0 else (x + width, -90)
        places = [((side, height, z + 1.1 + i * 1.9), facing) for i in range(int(depth / 1.9) if x < 8 else 0)]
        if z < 6 or storey > 1:
            places += [((x + 1.1 + i * 1.9, height, z), 0) for i in range(3)]
        for position, yaw in places:
            place("LitWindow" if chance.random() < 0.3 else "Window", position, yaw)


def houses():
    mesh, chance = Mesh(), random.Random(4)
    row = [(3.5, 6, 2, "#f0654f", TEAL), (9.5, 6, 3, "#2fb5ad", PINK), (15.5, 8, 1, "#ffbf47", "#5a55d6"),
           (23.5, 8, 3, "#8a6fdf", YELLOW), (31.5, 12, 2, "#f58fa8", None)]
    for z, depth, storeys, color, stripe in row:
        house(mesh, (1.8, z), (7, depth), storeys, color, chance)
        if stripe:
            with mesh.at((1.8, 0, z + depth), turn=(0, 90, 0)):
                shop_front(mesh, depth, stripe)
    house(mesh, (8.8, 3.5), (7, 6), 1, "#ffbf47", chance)
    house(mesh, (15.8, 3.5), (7, 6), 3, "#8a6fdf", chance)
    for x, z, yaw, stripe in [(1.8, 3.5, 0, TEAL), (8.8, 3.5, 0, PINK), (15.8, 3.5, 0, YELLOW), (-14.6, 5, 0, YELLOW),
                              (-8.4, 5.5, -90, PINK)]:
        with mesh.at((x, 0, z), turn=(0, yaw, 0)):
            shop_front(mesh, 6, stripe)
    for z, depth, storeys, color in [(5, 7, 1, "#5a8fe6"), (17, 9, 1, "#f58fa8"), (30, 14, 2, "#ffbf47")]:
        house(mesh, (-15.4, z), (7, depth), storeys, color, chance)

    with mesh.at((1.15, 5.6, 3.7)):  # the neon sign
        mesh.paint(INK).box((-0.42, -1.85, -0.1), (0.42, 1.85, 0.1))
        for height in (-1.4, 1.4):
            mesh.box((0.42, height, -0.04), (0.7, height + 0.08, 0.04), "-x +x")
        mesh.paint(PINK, glow=1).flat(rectangle(-0.36, -1.79, 0.36, 1.79), -0.105)
        mesh.paint(INK).flat(rectangle(-0.31, -1.74, 0.31, 1.74), -0.11)
        write(mesh.paint("#fff3a8", glow=1), "RAMEN", 0.46, 0.085, -0.115, step=(0, -5.8))
    with mesh.at((3.4, 8.95, 5.2)):  # a water tank
        mesh.paint("#c9824f").cylinder(0.8, 0, 1.7, 12).paint("#27506b").lathe([(0, 1.6), (1, 1.6), (1, 1.6), (0, 2.9)], 12)
        mesh.cylinder(0.82, 1.05, 1.15, 12)
    return mesh


def skyline():
    mesh, chance = Mesh(), random.Random(9)
    for i in range(12):
        x, z, height = -22 + i * 4.6, chance.uniform(62, 95), chance.uniform(9, 26)
        mesh.paint(chance.choice(["#3f3fc4", "#6a46e0", "#2f62d8"])).box((x, 0, z), (x + 5.5, height, z + 6), "-y +y +z")
        mesh.box((x + 1.5, height, z + 1), (x + 4, height + 2.5, z + 4), "-y +y +z")
        mesh.paint("#ffe9a8", glow=0.8)
        for floor in range(3, int(height / 2.2)):
            left = x + chance.uniform(0.5, 2.5)
            mesh.flat(rectangle(left, floor * 2.2 - 1, left + chance.uniform(0.8, 2.5), floor * 2.2 - 0.4), z - 0.05)
    return mesh


def wall():
    mesh = Mesh().paint("#5a55d6").box((-1.3, 0, 0), (1.3, 1.95, 0.25), "-y +y")
    mesh.paint(CREAM).box((-1.38, 1.95, -0.06), (1.38, 2.05, 0.31))
    with mesh.at((0, 1, 0), turn=(0, 0, 7)):
        burst(mesh.paint(INK), (1.26, 0.9), -0.002)
        burst(mesh.paint(YELLOW), (1.17, 0.82), -0.004)
        write(mesh.paint(INK), "JYRN", 0.5, 0.22, -0.006, step=(3.3, 0))
        write(mesh.paint(PINK), "JYRN", 0.5, 0.12, -0.008, step=(3.3, 0))
    return mesh


def lantern():
    mesh = Mesh().paint("#ff4a3d", glow=0.85).ball((0, -0.36, 0), (0.19, 0.25, 0.19))
    return mesh.paint(INK).cylinder(0.08, -0.65, -0.08, 6).cylinder(0.012, -0.1, 0.1, 4)


def main():
    meshes = {
        "Ground": ground(), "Houses": houses(), "Skyline": skyline(), "Wall": wall(), "Lamp": lamp(), "Cone": cone(),
        "Window": window("#3d5aa8", 0), "LitWindow": window("#ffd977", 0.8), "Hydrant": hydrant(), "Tree": tree(),
        "Bunting": bunting(), "Lantern": lantern(),
    }
    for name, mesh in meshes.items():
        mesh.write(FOLDER / f"{name}.mesh")

    place("Ground", castsShadows=False)
    place("Skyline", castsShadows=False)
    place("Houses")
    place("Wall", (-1.9, 0, 1.5), 8)
    place("Hydrant", (1.5, KERB, 2.1), 20)
    for x, z in ((2.1, 2.6), (3.5, 2.6), (4.9, 2.6), (0.9, 4.4), (0.9, 6.4), (0.9, 8.4)):
        place("Lantern", (x, 2.35, z))
    for z in (2.4, 13, 24):
        place("Lamp", (0.35, KERB, z))
    for position in ((0.6, KERB, 18), (0.6, KERB, 29), (-7, KERB, 15), (-7, KERB, 27), (-6.9, 0, -6.6)):
        place("Tree", position)
    for x, z in ((-2.55, 0.2), (-0.2, 0.9), (2.1, -0.2)):
        place("Cone", (x, 0, z), round(x * 40))
    for z in (9.3, 19):
        place("Bunting", (1.8, 6.1, z))
    lines = ",\n".join(json.dumps(child) for child in placed)
    (FOLDER / "Street.prefab").write_text(f'// Made by scripts/art/gallery_street.py.\n{{"children": [\n{lines}\n]}}\n')


if __name__ == "__main__":
    main()
