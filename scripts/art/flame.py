#!/usr/bin/env python3
"""Makes the flame of the flame thrower: its mesh with four blend shapes, and the two textures that its shader burns it by.

The mesh is 1 m long along z, and the weapon stretches it. A vertex's red tells how hot the flame is there, and its
alpha how much of it is left. The textures repeat. See content/builtin/Shaders/Flame.shader.
"""

import json
import math
import random

from effect_textures import FOLDER, clamp, smooth, write
from effects import SERVED
from mesh import Mesh

# How far along, how wide in metres, and how much is left.
OUTLINE = [(0, 0.05, 1), (0.06, 0.12, 1), (0.15, 0.2, 1), (0.28, 0.3, 1), (0.42, 0.4, 0.95), (0.56, 0.5, 0.84), (0.7, 0.56, 0.68),
           (0.82, 0.58, 0.5), (0.92, 0.53, 0.34), (1, 0.4, 0.16)]
SIDES = 12
LENGTH = 6  # in metres, until the weapon sets another
BEND = 3  # metres, at the flame's end


def grid(mesh, rows):
    """`rows` of (position, uv, heat, left)."""
    numbers = []
    for row in rows:
        numbers.append([])
        for position, uv, heat, left in row:
            mesh.paint(f"#{round(255 * clamp(heat)):02x}0000", glow=1 - clamp(left))
            numbers[-1].append(mesh.vertex(position, (position[0], position[1], 0), uv))
    for near, far in zip(numbers, numbers[1:]):
        for k in range(len(near) - 1):
            mesh.face([near[k], far[k], far[k + 1], near[k + 1]])


def place(angle, radius, along):
    return radius * math.sin(angle), radius * math.cos(angle), along


def hose(mesh, width, length, heat):
    def ring(along, radius, left):
        for side in range(SIDES + 1):
            turn = side / SIDES
            yield place(math.tau * turn, width * radius, along * length), (along * length, turn), heat - 0.45 * along, left
    grid(mesh, [list(ring(*each)) for each in OUTLINE])


def tongues(mesh, angle):
    """A fin that stands out of the hose, so that flames lick along its edge."""
    def row(along, radius, left):
        for step, share in enumerate((1, 0.85, 0.5, 0.1)):
            out = radius * (0.75 + 0.3 * step) + 0.04 * step
            yield place(angle, out, along), (along, angle / 2 + 0.14 * step), 0.35 - 0.4 * along, share * left
    grid(mesh, [list(row(*each)) for each in OUTLINE])


def flame():
    mesh = Mesh()
    # The innermost is the first in the file: Left, Right, Up, Down.
    with mesh.shape("Down", lambda at: (0, -BEND * at[2] ** 2, 0)), mesh.shape("Up", lambda at: (0, BEND * at[2] ** 2, 0)), \
         mesh.shape("Right", lambda at: (BEND * at[2] ** 2, 0, 0)), mesh.shape("Left", lambda at: (-BEND * at[2] ** 2, 0, 0)):
        hose(mesh, 0.5, 0.85, 1.1)
        hose(mesh, 1, 1, 0.5)
        for i in range(6):
            tongues(mesh, math.tau * i / 6)
    return mesh


def licks(seed, count, length, width):
    """Soft drops that overlap. The picture repeats on all sides."""
    chance = random.Random(seed)
    drops = [(1.236 * i % 2 - 1, 2 * i / count - 1 + chance.uniform(-0.05, 0.05), chance.uniform(0.75, 1.2))
             for i in range(count)]

    def paint(x, y):
        depth = 0
        for cx, cy, size in drops:
            dx, dy = (x - cx + 1) % 2 - 1, (y - cy + 1) % 2 - 1
            dx *= 0.6 if dx < 0 else 1.5  # a blunt head and a long tail
            depth = max(depth, 1 - math.hypot(dx / length, dy / width) / size)
        return smooth(0, 0.9, depth), 1
    return paint


def main():
    folder = FOLDER / "Flame"
    folder.mkdir(exist_ok=True)
    for name, paint in (("Heat", licks(4, 10, 0.48, 0.34)), ("Dissolve", licks(11, 16, 0.48, 0.34))):
        write(name, 128, paint, folder)
        (folder / f"{name}.texture").write_text(json.dumps({"image": f"@Effects/Flame/{name}.png"}) + "\n")
    tiling = [LENGTH, 1, 0, 0]
    (folder / "Flame.mat").write_text(json.dumps({"shader": "@Shaders/Flame.shader", "properties": {
        "_MainTex": "@Effects/Flame/Heat.texture", "_MainTex_ST": tiling,
        "_DissolveTex": "@Effects/Flame/Dissolve.texture", "_DissolveTex_ST": tiling}}) + "\n")
    flame().write(SERVED / "Fx/fx_ch_nt_00/Flame.mesh")


if __name__ == "__main__":
    main()
