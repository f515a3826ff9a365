#!/usr/bin/env python3
"""Makes the pictures and materials in content/builtin/Effects/Comic, and the sheet of bullet holes.

A picture has three tones, which the shader ComicEffect colours: black is ink, middle grey the effect's colour, and
white a white core. Shapes are functions that tell how far a point lies inside them.
"""

import json
import math
import random
from pathlib import Path

from effect_textures import smooth, two_by_two, write

BUILTIN = Path(__file__).resolve().parents[2] / "content/builtin"
COMIC = BUILTIN / "Effects/Comic"
BODY, SHADE, LIGHT = 0.5, 0.38, 0.68


def polygon(points):
    edges = [(ax, ay, bx - ax, by - ay) for (ax, ay), (bx, by) in zip(points, points[1:] + points[:1])]

    def depth(x, y):
        nearest, is_inside = 9, False
        for ax, ay, dx, dy in edges:
            px, py = x - ax, y - ay
            along = min(max((px * dx + py * dy) / (dx * dx + dy * dy), 0), 1)
            nearest = min(nearest, math.hypot(px - dx * along, py - dy * along))
            if (py < 0) != (py < dy) and px < dx * py / dy:
                is_inside = not is_inside
        return nearest if is_inside else -nearest
    return depth


def disc(radius, cx=0, cy=0):
    return lambda x, y: radius - math.hypot(x - cx, y - cy)


def box(width, height):
    return lambda x, y: min(width - abs(x), height - abs(y))


def union(*shapes):
    return lambda x, y: max(shape(x, y) for shape in shapes)


def scaled(shape, factor, dx=0, dy=0):
    return lambda x, y: shape((x - dx) / factor, (y - dy) / factor) * factor


def star(spikes, inner, chance=None, outer=0.97):
    def corner(i):
        turn = (i + (chance.uniform(-0.3, 0.3) if chance else 0)) / spikes * math.pi
        reach = (inner if i % 2 else outer) * (chance.uniform(0.72, 1) if chance else 1)
        return reach * math.sin(turn), reach * math.cos(turn)
    return polygon([corner(i) for i in range(2 * spikes)])


def inked(shape, *layers, ink=0.06, body=BODY):
    """`layers` are pairs of a shape and its tone, the lowest first."""
    def paint(x, y):
        depth = shape(x, y)
        if depth < ink - 0.02:
            return 0 if ink else body, smooth(-0.02, 0.01, depth)
        tone = body
        for layer, layer_tone in layers:
            tone += (layer_tone - tone) * smooth(-0.015, 0.015, layer(x, y))
        return tone * smooth(ink - 0.02, ink + 0.01, depth) if ink else tone, smooth(-0.02, 0.01, depth)
    return paint


def burst(seed):
    shape = star(9, 0.56, random.Random(seed))
    return inked(shape, (scaled(shape, 0.5), 1), ink=0.045)


def puff(seed):
    chance = random.Random(seed)
    turns = [(i + chance.uniform(-0.25, 0.25)) / 6 * math.tau for i in range(6)]
    shape = union(disc(0.6), *(disc(chance.uniform(0.32, 0.44), 0.5 * math.cos(t), 0.48 * math.sin(t)) for t in turns))
    return inked(shape, (scaled(shape, 0.92, -0.1, 0.18), BODY), (scaled(shape, 0.36, -0.26, 0.36), LIGHT), body=SHADE)


def bullet_hole(number):
    """Its colours are its own: grey rubble, with more or fewer cracks by material."""
    chance = random.Random(number)
    is_glass, is_soft = number == 14, number in (4, 5, 6, 8, 10, 11)
    shape = star(11, 0.2, chance) if is_glass else star(8, 0.66, chance, 0.8) if is_soft else star(5 + number % 4, 0.42, chance)
    return inked(shape, (disc(0.24), 0.05), ink=0, body=0.95 if is_glass else 0.2 + 0.05 * (number % 5))


def main():
    twinkle = lambda x, y: (0.98 - abs(x) ** 0.6 - abs(y) ** 0.6) * 0.6
    flame = union(disc(0.6, 0, -0.36), polygon([(-0.58, -0.3), (-0.5, 0.45), (-0.24, 0.2), (0.1, 0.97), (0.3, 0.3),
                                                (0.52, 0.5), (0.58, -0.3), (0, -0.7)]))
    crescent = lambda x, y: min(disc(0.97)(x, y), -disc(1.04, 0, -0.5)(x, y))
    tracer = polygon([(-0.98, 0), (0.7, 0.9), (0.98, 0), (0.7, -0.9)])
    bolt = polygon([(0.35, 0.97), (-0.55, -0.15), (-0.08, -0.15), (-0.35, -0.97), (0.55, 0.2), (0.08, 0.2)])
    plus = union(box(0.9, 0.34), box(0.34, 0.9))
    mark = union(polygon([(-0.34, 0.95), (0.34, 0.95), (0.2, -0.32), (-0.2, -0.32)]), disc(0.27, 0, -0.69))
    arrow = polygon([(0, -0.95), (0.85, 0.05), (0.36, 0.05), (0.36, 0.9), (-0.36, 0.9), (-0.36, 0.05), (-0.85, 0.05)])
    hexagon = star(3, 0.95, outer=0.95)
    pictures = {
        "Burst": (256, two_by_two([burst(seed) for seed in range(4)])),
        "Puff": (256, two_by_two([puff(seed) for seed in range(4)])),
        "Ring": (512, inked(lambda x, y: 0.04 - abs(math.hypot(x, y) - 0.93), (disc(0.925), 1), ink=0.015)),
        "Range": (256, lambda x, y: (1, smooth(0.915, 0.905, math.hypot(x, y)) * (0.2 + 0.8 * smooth(0.86, 0.87, math.hypot(x, y))))),
        "Slash": (256, inked(crescent, (lambda x, y: min(crescent(x, y) - 0.06, math.hypot(x, y) - 0.76), 1), ink=0.03)),
        "Spark": (64, inked(tracer, (scaled(tracer, 0.5, 0.3), 1), ink=0)),
        "Twinkle": (64, inked(twinkle, (scaled(twinkle, 0.6), 1), ink=0)),
        "Flame": (128, inked(flame, (scaled(flame, 0.5, 0, -0.35), 0.85), ink=0)),
        "Band": (32, inked(box(9, 0.95), (box(9, 0.3), 1), ink=0.16)),
        "Chevron": (64, inked(polygon([(-0.7, 0.9), (0, 0.9), (0.7, 0), (0, -0.9), (-0.7, -0.9), (0, 0)]), ink=0.12)),
        "Bolt": (64, inked(bolt, (scaled(bolt, 0.5), 1))),
        "Plus": (64, inked(plus, (scaled(plus, 0.55), 1), ink=0.1)),
        "Bubble": (64, inked(disc(0.92), (disc(0.2, -0.32, 0.34), 1), ink=0.14)),
        "Arrow": (64, inked(arrow, (scaled(arrow, 0.45), 1), ink=0.1)),
        "Hexagon": (128, inked(hexagon, (scaled(hexagon, 0.76), 1), (scaled(hexagon, 0.64), LIGHT))),
        "Exclamation": (128, inked(mark, ink=0.07)),
        "Shard": (64, inked(polygon([(-0.8, -0.5), (-0.3, 0.85), (0.85, 0.3), (0.4, -0.8)]), ink=0.16)),
        "Coin": (64, inked(disc(0.94), (disc(0.64), 0.42), (star(5, 0.24, outer=0.56), 0.9), ink=0.12)),
        "Bill": (64, inked(box(0.96, 0.54), (box(0.72, 0.3), LIGHT), (disc(0.27), SHADE), ink=0.09)),
    }
    COMIC.mkdir(exist_ok=True)
    for name, (side, paint) in pictures.items():
        write(name, side, paint, COMIC)
        material = {"shader": "@Shaders/ComicEffect.shader", "properties": {"_MainTex": f"@Effects/Comic/{name}.png"}}
        if name == "Chevron":
            (COMIC / "Chevron.texture").write_text('{"image": "@Effects/Comic/Chevron.png"}\n')
            material["properties"] = {"_MainTex": "@Effects/Comic/Chevron.texture", "_Scroll": [-2, 0]}
        if name == "Range":
            material["shader"] = "@Shaders/Decal.shader"
            material["properties"].update({"_Color": "#35e0ff", "_LeastFacing": 0.6})
        (COMIC / f"{name}.mat").write_text(json.dumps(material) + "\n")

    holes = [bullet_hole(number) for number in range(16)]
    (BUILTIN / "BulletHoles").mkdir(exist_ok=True)
    write("BulletHole", 256, lambda x, y: holes[int((x + 1) * 2) + 4 * int((1 - y) * 2)](x * 2 % 1 * 2 - 1, y * 2 % 1 * 2 - 1),
          BUILTIN / "BulletHoles")


if __name__ == "__main__":
    main()
