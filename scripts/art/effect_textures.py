#!/usr/bin/env python3
"""Makes the white pictures in content/builtin/Effects, which particles, trails and decals colour."""

import math
import random
import struct
import zlib
from pathlib import Path

FOLDER = Path(__file__).resolve().parents[2] / "content/builtin/Effects"


def clamp(value):
    return min(max(value, 0), 1)


def smooth(start, end, value):
    share = clamp((value - start) / (end - start))
    return share * share * (3 - 2 * share)


def write(name, side, paint, folder=FOLDER):
    """`paint` gives (grey, alpha) for x and y from -1 to 1, with y up."""
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    places = [(i + 0.5) / side * 2 - 1 for i in range(side)]
    rows = b"".join(b"\0" + bytes(round(clamp(part) * 255) for x in places for part in paint(x, -y)) for y in places)
    grey_with_alpha = struct.pack(">IIBBBBB", side, side, 8, 4, 0, 0, 0)
    (folder / f"{name}.png").write_bytes(
        b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", grey_with_alpha) + chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def glow(x, y):
    return 1, clamp(1 - math.hypot(x, y)) ** 2


def disc(x, y):
    return 1, smooth(0.96, 0.84, math.hypot(x, y))


def ring(x, y):
    distance = math.hypot(x, y)
    return 1, smooth(0.98, 0.95, distance) * (0.35 * smooth(0.45, 0.9, distance) + 0.65 * smooth(0.86, 0.89, distance))


def star(x, y):
    return 1, smooth(1.02, 0.88, abs(x) ** 0.55 + abs(y) ** 0.55) + 0.5 * glow(x, y)[1]


def band(_, y):
    return 1, 0.6 * smooth(0.95, 0.2, abs(y)) + 0.4 * smooth(0.45, 0.3, abs(y))


def cloud(chance):
    """Balls around a larger one, shaded in two tones as a comic's smoke is."""
    turns = [(i + chance.uniform(-0.25, 0.25)) / 7 * math.tau for i in range(7)]
    balls = [(0.5 * math.cos(turn), 0.46 * math.sin(turn), chance.uniform(0.27, 0.42)) for turn in turns] + [(0, 0, 0.55)]

    def paint(x, y):
        def depth(dx, dy):
            return max(radius - math.hypot(x + dx - cx, y + dy - cy) for cx, cy, radius in balls)
        return 0.8 + 0.2 * smooth(-0.03, 0.03, depth(0.13, -0.24)), smooth(-0.02, 0.04, depth(0, 0))
    return paint


def splat(chance):
    """A pool with drops around it, which melt into each other."""
    drops = [(0, 0, 0.4)]
    for i in range(11):
        turn, reach = (i + chance.uniform(-0.3, 0.3)) / 11 * math.tau, chance.uniform(0.5, 0.85)
        along = [(0.36, 0.1), (reach * 0.72, 0.035), (reach * 0.85, 0.03), (reach, chance.uniform(0.04, 0.08))]
        drops += [(far * math.cos(turn), far * math.sin(turn), radius) for far, radius in along]
    return lambda x, y: (1, smooth(0.9, 1.1, sum((r / (math.hypot(x - cx, y - cy) + 1e-6)) ** 3 for cx, cy, r in drops)))


def two_by_two(tiles):
    return lambda x, y: tiles[(x > 0) + 2 * (y > 0)](x % 1 * 2 - 1, y % 1 * 2 - 1)


if __name__ == "__main__":
    FOLDER.mkdir(exist_ok=True)
    write("Glow", 64, glow)
    write("Disc", 64, disc)
    write("Star", 64, star)
    write("Band", 32, band)
    write("Ring", 256, ring)
    write("Splat", 256, splat(random.Random(3)))
    write("Smoke", 256, two_by_two([cloud(random.Random(seed)) for seed in range(4)]))
