"""The houses of a city stage, what hangs on them, and the towers behind them."""

import math
import random
from collections import namedtuple
from functools import cache

from mesh import Mesh, circle, rectangle
from stage import Thing
from street_kit import CREAM, GROUND_FLOOR, INK, KERB, PINK, STOREY, TEAL, YELLOW, burst, shop_window, striped_awning, write

LOT = 12  # a house is this wide and this deep
HALF = LOT / 2
BAYS = (-4.5, -1.5, 1.5, 4.5)
STEEL = "#3b3660"

# Its side is a thing of its own, which is placed only where no neighbour hides it.
House = namedtuple("House", "body side storeys")


@cache
def window_row(lit_bay):
    mesh = Mesh()
    for bay, x in enumerate(BAYS):
        glass, glow = ("#ffd977", 0.8) if bay == lit_bay else ("#35479c", 0)
        mesh.paint(CREAM).flat(rectangle(x - 0.85, 0, x + 0.85, 1.6), -0.04)
        mesh.box((x - 1, -0.12, -0.2), (x + 1, 0, 0), "+z")
        mesh.paint(glass, glow).flat(rectangle(x - 0.74, 0.1, x - 0.05, 1.48), -0.06).flat(rectangle(x + 0.05, 0.1, x + 0.74, 1.48), -0.06)
        mesh.paint("#fff3c4" if glow else "#8fd0ff", glow)
        mesh.flat([(x - 0.74, 0.45), (x - 0.74, 0.85), (x - 0.05, 1.4), (x - 0.05, 1)], -0.08)
    return Thing(f"Windows{lit_bay}", mesh, casts_shadows=False)


@cache
def fire_escape():
    mesh = Mesh().paint(STEEL).box((-2.6, -0.5, -1), (2.6, -0.42, 0), "+z").box((-2.6, 0.45, -1), (2.6, 0.52, -0.94))
    for i in range(7):
        post = rectangle(-2.6 + i * 0.855, -0.42, -2.53 + i * 0.855, 0.45)
        mesh.flat(post, -0.97)
    mesh.prism([(-1.6, -0.42), (0.9, STOREY - 0.5), (1.2, STOREY - 0.5), (-1.3, -0.42)], -0.85, -0.3)
    return Thing("FireEscape", mesh)


@cache
def water_tank():
    mesh = Mesh().paint(STEEL).box((-0.9, 0, -0.9), (0.9, 1, 0.9), "-y +y")
    mesh.paint("#c96f4a").cylinder(1.3, 1, 3.2, 8).paint(INK).lathe([(1.5, 3.15), (0, 4.2)], 8)
    return Thing("WaterTank", mesh)


@cache
def shop_front(stripe):
    window, awning, left = Mesh(), Mesh(), (-3.5, 0, 0)
    with window.at(left), awning.at(left):
        shop_window(window, 7)
        striped_awning(awning, 7, stripe)
    return Thing(f"ShopFront{stripe[1:]}", window).hang(Thing(f"Awning{stripe[1:]}", awning, casts_shadows=False))


@cache
def shutter():
    mesh = Mesh().paint(INK).box((-3.3, KERB, -0.08), (3.3, 2.9, 0), "+z -y")
    for i in range(8):
        mesh.paint("#9aa3cf" if i % 2 else "#8690c0").flat(rectangle(-3.15, 0.2 + i * 0.32, 3.15, 0.52 + i * 0.32), -0.09)
    return Thing("Shutter", mesh, casts_shadows=False)


@cache
def neon_sign(word, color):
    """It stands out from a wall, with its word written downwards on both sides."""
    mesh, half = Mesh(), len(word) * 0.42 + 0.2
    mesh.paint(INK).box((-0.12, 0, -1.6), (0.12, 2 * half, -0.3)).box((-0.04, half, -0.3), (0.04, half + 0.1, 0), "-z +z")
    for yaw in (90, -90):
        with mesh.at((0, half, -0.95), turn=(0, yaw, 0)):
            mesh.paint(color, glow=1).flat(rectangle(-0.58, 0.07 - half, 0.58, half - 0.07), -0.13)
            mesh.paint(INK).flat(rectangle(-0.49, 0.16 - half, 0.49, half - 0.16), -0.145)
            write(mesh.paint("#fff3a8", glow=1), word, 0.56, 0.13, -0.16, step=(0, -5.9))
    return Thing(f"Neon{word.title()}", mesh)


@cache
def graffiti(word, color, splash, height=1.0):
    """Around its origin."""
    mesh, step = Mesh(), (3.2, 0)
    radii = (height * (0.46 * len(word) + 0.75), height * 1.3)
    with mesh.at(turn=(0, 0, 6)):
        burst(mesh.paint(INK), (radii[0] * 1.07, radii[1] * 1.1), -0.01, 9)
        burst(mesh.paint(splash, glow=0.25), radii, -0.02, 9)
        with mesh.at((0.04 * height, -0.05 * height, 0)):
            write(mesh.paint(INK), word, height, 0.48 * height, -0.03, step)
        write(mesh.paint(color, glow=0.35), word, height, 0.25 * height, -0.04, step)
    return Thing(f"Graffiti{word.strip('!').title()}", mesh, casts_shadows=False)


@cache
def billboard(word):
    mesh = Mesh().paint(STEEL)
    for x in (-3.5, 3.3):
        mesh.box((x, 0, 0.1), (x + 0.2, 1.2, 0.3), "-y +y")
    mesh.paint(INK).box((-5, 1.2, 0), (5, 5.6, 0.3)).paint("#5a55d6", glow=0.4).flat(rectangle(-4.8, 1.4, 4.8, 5.4), -0.03)
    mesh.paint(TEAL).flat(rectangle(-4.8, 1.4, 4.8, 5.4)[::-1], 0.33)
    return Thing(f"Billboard{word.title()}", mesh).add(graffiti(word, CREAM, PINK, 1.45), (0, 3.4, -0.08)).add(CASH_TAG, (0, 3.4, 0.38), 180)


def house(name, color, storeys, front, mural, extras=()):
    """`front` is a list of (thing, position) for the street's side; `extras` stand on the roof."""
    top = GROUND_FLOOR + storeys * STOREY + 0.3
    mesh = Mesh().paint(color).box((-HALF, 0.7, 0), (HALF, top, LOT), "-y +y")
    mesh.paint(STEEL).box((-HALF, 0, 0), (HALF, 0.7, LOT), "-y +y +z")
    mesh.paint(CREAM).box((-HALF - 0.3, top, -0.4), (HALF + 0.3, top + 0.45, LOT))
    mesh.box((-HALF, GROUND_FLOOR - 0.15, -0.15), (HALF, GROUND_FLOOR + 0.1, 0), "+z")
    mesh.box((3.7, KERB, -0.1), (5.3, 2.6, 0), "+z -y").paint(INK).flat(rectangle(3.87, KERB, 5.13, 2.45), -0.11)
    mesh.paint("#ffd977", glow=0.8).flat(circle(0.3, 8, (4.5, 1.8)), -0.125)
    thing = Thing(name, mesh).box((-HALF, 0, 0), (HALF, top, LOT), "Brick").plain_from_afar(color)
    thing.map_color = STEEL  # these houses are a stage's edge
    for storey in range(storeys):
        for x in BAYS:
            height = GROUND_FLOOR + storey * STOREY + 0.8
            thing.far.paint("#35479c").flat(rectangle(x - 0.75, height, x + 0.75, height + 1.4), -0.1)

    side = Thing(f"{name}Side").add(mural, (0, 2, 0))
    chance = random.Random(name)
    for storey in range(storeys):
        height = GROUND_FLOOR + storey * STOREY + 0.7
        for wall in (thing, side):
            wall.add(window_row(chance.choice((0, 2, 3))), (0, height, 0))
    for part, position in front:
        thing.add(part, position)
    for part in extras:
        thing.add(part, (0, top + 0.45, 2))
    return House(thing, side, storeys)


def shop(stripe, word, neon):
    return [(shop_front(stripe), (-1.8, 0, 0)), (neon_sign(word, neon), (3, 4.7, 0))]


def closed_shop(tag):
    return [(shutter(), (-1.6, 0, 0)), (tag, (-1.6, 1.6, -0.1))]


def fire_escapes(storeys):
    return [(fire_escape(), (-3, GROUND_FLOOR + storey * STOREY + 0.7, 0)) for storey in range(1, storeys)]


def row_of_houses(stage, letters, start, yaw):
    """Their backs point towards `yaw`, and the row runs to the right as seen from the street."""
    with stage.at(start, yaw):
        for lot, letter in enumerate(letters):
            if letter == ".":
                continue
            house, middle = HOUSES[letter], HALF + lot * LOT
            stage.place(house.body, (middle, 0, 0))
            for side in (-1, 1):
                neighbour = f"{letter}{letters}{letter}"[1 + lot + side]
                if neighbour == "." or HOUSES[neighbour].storeys < house.storeys - 1:
                    stage.place(house.side, (middle + side * HALF, 0, HALF), -90 * side)


def skyline(centre, radii, count=34, southmost=-math.inf):
    mesh, chance = Mesh(), random.Random(5)
    for i, (x, z) in enumerate(circle(1, count)):
        if centre[1] + z * radii[1] < southmost:
            continue
        height, half, depth = chance.uniform(28, 72), chance.uniform(6, 10), chance.uniform(1, 1.3)
        with mesh.at((centre[0] + x * radii[0] * depth, 0, centre[1] + z * radii[1] * depth), turn=(0, 90 * round(i * 4 / count), 0)):
            mesh.paint(chance.choice(["#6f63c9", "#8a6fdf", "#5a74d0"])).box((-half, 0, 0), (half, height, 12), "-y +y +z")
            mesh.box((-half / 2, height, 2), (half / 3, height + 6, 8), "-y +y +z").paint("#ffe9a8", glow=0.8)
            for floor in range(4, int(height / 5)):
                left = chance.uniform(1 - half, 0)
                mesh.flat(rectangle(left, floor * 5, left + chance.uniform(3, half - 1), floor * 5 + 1.3), -0.4)
    return Thing("Skyline", mesh, casts_shadows=False)


def backdrop(name, length):
    """The houses of the next street. They face -z, and are seen where one at a stage's edge gives way to the camera."""
    mesh, chance, left = Mesh(), random.Random(name), -length / 2
    while left < length / 2:
        width, top = chance.choice((12, 14, 16)), GROUND_FLOOR + chance.randint(2, 4) * STOREY
        color = chance.choice(("#6f63c9", "#8a6fdf", "#5a74d0", "#b06fc0"))
        mesh.paint(color).box((left, -0.2, 0), (left + width, top, LOT), "-y +z").paint(STEEL).flat(rectangle(left, -0.2, left + width, 0.7), -0.05)
        for height in range(1, round(top) - 2, 3):
            is_lit = chance.random() < 0.4
            mesh.paint("#ffe9a8" if is_lit else "#35479c", 0.8 * is_lit).flat(rectangle(left + 1, height, left + width - 1, height + 1.5), -0.1)
        left += width
    return Thing(name, mesh, casts_shadows=False)


GANG_TAG = graffiti("GANG", PINK, YELLOW, 0.95)
CASH_TAG = graffiti("CASH", YELLOW, TEAL, 0.95)
BOOM_TAG = graffiti("BOOM!", CREAM, "#ff5a36", 0.85)

HOUSES = {
    "R": house("RamenHouse", "#f0654f", 2, shop(TEAL, "RAMEN", PINK), CASH_TAG, [water_tank()]),
    "P": house("PizzaHouse", "#2fb5ad", 3, shop(PINK, "PIZZA", YELLOW), GANG_TAG),
    "B": house("BarHouse", "#ffbf47", 1, shop("#5a55d6", "BAR", "#3df2ff"), BOOM_TAG, [billboard("JYRN")]),
    "H": house("HotelHouse", "#8a6fdf", 4, shop(PINK, "HOTEL", "#3df2ff") + fire_escapes(4), CASH_TAG),
    "G": house("GarageHouse", "#f58fa8", 2, closed_shop(CASH_TAG), BOOM_TAG),
    "T": house("TenementHouse", "#5a8fe6", 3, closed_shop(GANG_TAG) + fire_escapes(3), GANG_TAG, [water_tank()]),
}
