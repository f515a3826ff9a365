"""Paved areas, roads and what is painted on them."""

import random
from functools import cache

from mesh import Mesh, circle, rectangle
from stage import Thing
from street_kit import CREAM, KERB, YELLOW, write

ASPHALT = "#66648a"
PAVEMENT = ("#e3cbbd", "#d9bfb6")
HALF_ROAD, PAVEMENT_WIDTH, HALF_BLOCK = 5, 2, 18
PITCH = 2 * (HALF_ROAD + PAVEMENT_WIDTH + HALF_BLOCK)  # from one crossing to the next
ROAD_LEVEL = -KERB  # pavements and squares lie at height 0


def tiles(mesh, area, size, colors, y=0, is_checked=True):
    """Fills `area` (west, south, east, north) with tiles of about `size`, in a check or in random shades."""
    west, south, east, north = area
    columns, rows = (max(round(side / size), 1) for side in (east - west, north - south))
    width, depth, chance = (east - west) / columns, (north - south) / rows, random.Random(columns)
    for i in range(columns):
        for j in range(rows):
            mesh.paint(colors[(i + j) % len(colors)] if is_checked else chance.choice(colors))
            mesh.floor(rectangle(west + i * width, south + j * depth, west + (i + 1) * width, south + (j + 1) * depth), y)
    return mesh


def lettering(mesh, text, position, height, color=CREAM, yaw=0):
    """A word on the ground."""
    with mesh.at(position, turn=(90, yaw, 0)):
        write(mesh.paint(color), text, height, height / 5, -0.035)


def island(stage, name, area, surface, colors, tile=3, is_checked=True):
    """Places the raised ground between roads: a pavement with a sloped kerb around `area`. Returns its mesh."""
    west, south, east, north = area
    outer = (west - PAVEMENT_WIDTH, south - PAVEMENT_WIDTH, east + PAVEMENT_WIDTH, north + PAVEMENT_WIDTH)
    mesh = tiles(Mesh(), area, tile, colors, is_checked=is_checked)
    for strip in ((outer[0], outer[1], outer[2], south), (outer[0], north, outer[2], outer[3]),
                  (outer[0], south, west, north), (east, south, outer[2], north)):
        tiles(mesh, strip, PAVEMENT_WIDTH, PAVEMENT)
    top, foot = rectangle(*outer), rectangle(outer[0] - 0.4, outer[1] - 0.4, outer[2] + 0.4, outer[3] + 0.4)
    for i in range(4):
        corners = ((top[i], 0), (top[i - 1], 0), (foot[i - 1], ROAD_LEVEL), (foot[i], ROAD_LEVEL))
        mesh.paint(CREAM).polygon([(x, y, z) for (x, z), y in corners])
    stage.place(Thing(f"{name}Ground", mesh, casts_shadows=False).kerb(outer, ROAD_LEVEL, 0, surface), is_streamed=False)
    stage.plan.paint(top, PAVEMENT[0], -0.6)
    stage.plan.paint(rectangle(*area), colors[0], -0.5)
    return mesh


@cache
def road():
    """From one crossing to the next, along z."""
    mesh = Mesh().paint(ASPHALT).floor(rectangle(-HALF_ROAD, -20, HALF_ROAD, 20))
    for z in (-17.5, 17.5):
        for i in range(7):
            mesh.paint(CREAM).floor(rectangle(-4.1 + i * 1.25, z - 1.6, -3.4 + i * 1.25, z + 1.6), 0.01)
    for z in range(-13, 13, 5):
        mesh.paint(YELLOW).floor(rectangle(-0.11, z + 0.2, 0.11, z + 3), 0.01)
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            mesh.paint(CREAM).floor(rectangle(-4.4, 14.4, -0.3, 14.8), 0.01)
            mesh.floor([(-2.6, 11), (-2, 12.6), (-1.4, 11)], 0.01).floor(rectangle(-2.17, 9, -1.83, 11), 0.01)
    return Thing("Road", mesh, casts_shadows=False)


@cache
def crossing():
    mesh = Mesh().paint("#6f6d96").floor(rectangle(-HALF_ROAD, -HALF_ROAD, HALF_ROAD, HALF_ROAD))
    mesh.paint("#45436a").floor(circle(0.7, 10), 0.01).paint("#8b89b0").floor(circle(0.5, 10), 0.02)
    return Thing("Crossing", mesh, casts_shadows=False)
