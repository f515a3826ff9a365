"""Buildings of any size with shops, windows and signs on every open side, and low ones whose roofs can be reached."""

import random
from collections import namedtuple
from functools import cache

from city.gimmicks import CLIMB_HEIGHT, climb_spot
from city.ground import HALF_BLOCK, tiles
from city_houses import BOOM_TAG, CASH_TAG, GANG_TAG, STEEL, billboard, fire_escape, neon_sign, shutter, water_tank
from mesh import Mesh, circle, mixed, rectangle
from stage import Thing
from street_kit import CREAM, GROUND_FLOOR, INK, PINK, STOREY, TEAL, YELLOW, write

Style = namedtuple("Style", "walls trim glass lit_share words signs has_neon")
CYAN, VIOLET, LIME = "#3df2ff", "#5a55d6", "#a6ff4d"

DOWNTOWN = Style(("#5a8fe6", "#f58fa8", "#ffbf47", "#2fb5ad", "#8a6fdf"), CREAM, "#35479c", 0.2,
                 ("CAFE", "BOOKS", "PIZZA", "SHOES", "GAMES", "DONUT", "RADIO"), (PINK, TEAL, VIOLET), False)
OLD_TOWN = Style(("#f0654f", "#f7a04b", "#d9587a", "#f2cf8d", "#c9624a"), CREAM, "#3b5a8c", 0.15,
                 ("RAMEN", "SUSHI", "TEA", "PAWN", "FISH", "BAKERY"), (TEAL, "#f0333f", "#2a9a66"), False)
NEON = Style(("#3d2f8c", "#57309c", "#2c3a8f", "#7a2a86"), "#1f1a45", "#241c5c", 0.55,
             ("CLUB", "DISCO", "BAR", "KARAOKE", "ARCADE", "HOTEL", "LUCKY", "JAZZ"), (PINK, CYAN, LIME, YELLOW), True)

SIDES = {"S": 0, "W": 90, "N": 180, "E": 270}  # the yaw of each wall


def walls(half_width, half_depth):
    """For each side: its letter, the foot of its middle, its yaw and half its length."""
    feet = {"S": (0, 0, -half_depth), "W": (-half_width, 0, 0), "N": (0, 0, half_depth), "E": (half_width, 0, 0)}
    return [(side, feet[side], yaw, half_width if side in "SN" else half_depth) for side, yaw in SIDES.items()]


def masonry(mesh, half, bottom, top, color, course=0.7):
    """Layers of stone with some darker blocks. A player close to a wall sees little else, and tells place and angle by it."""
    layers = round((top - bottom) / course)
    course = (top - bottom) / layers
    for layer in range(layers):
        low, high, block = bottom + layer * course, bottom + (layer + 1) * course, 1.6 * course
        if layer % 2:
            mesh.paint(mixed(color, INK, 0.09)).flat(rectangle(-half, low, half, high), -0.01)
        mesh.paint(mixed(color, INK, 0.2))
        left = block * (0.4, 2.1, 1.1, 2.7)[layer % 4] - half
        while left + block < half:
            mesh.flat(rectangle(left, low + 0.05, left + block, high - 0.05), -0.015)
            left += 3.4 * block


def posters(mesh, x, chance):
    """Two, one stuck half over the other."""
    for i in range(2):
        with mesh.at((x + 0.55 * i, 1.55 + 0.3 * i, 0), turn=(0, 0, chance.uniform(-7, 7))):
            mesh.paint(CREAM).flat(rectangle(-0.45, -0.65, 0.45, 0.65), -0.03 - 0.02 * i)
            mesh.paint(chance.choice((PINK, TEAL, YELLOW, VIOLET))).flat(rectangle(-0.37, -0.25, 0.37, 0.57), -0.035 - 0.02 * i)
            mesh.paint(INK).flat(circle(0.22, 5, (0, 0.16)), -0.04 - 0.02 * i).flat(rectangle(-0.3, -0.5, 0.3, -0.37), -0.04 - 0.02 * i)


def name_board(mesh, word, y, color, z=-0.2, height=0.6):
    half = len(word) * height * 0.4 + 0.35
    mesh.paint(INK).box((-half - 0.08, y - height * 0.9, z), (half + 0.08, y + height * 0.9, z + 0.2))
    mesh.paint(color, glow=0.6).flat(rectangle(-half, y - height * 0.78, half, y + height * 0.78), z - 0.015)
    with mesh.at((0, y, 0)):
        write(mesh.paint(INK if color in (CYAN, LIME, YELLOW) else CREAM, glow=0.8), word, height, height / 4, z - 0.03, (3.1, 0))


@cache
def shop_awning(half, color):
    mesh = Mesh()
    awning(mesh, half, color)
    return Thing(f"Awning{round(10 * half)}{color[1:]}", mesh, casts_shadows=False)


def awning(mesh, half, color, y=2.35, reach=0.9):
    count = round(2 * half / 0.7)
    for i in range(count):
        left, right = (-half + 2 * half * k / count for k in (i, i + 1))
        top = [(left, y, -reach), (left, y + 0.45, 0), (right, y + 0.45, 0), (right, y, -reach)]
        mesh.paint(CREAM if i % 2 else color).polygon(top).flat([(left, y), (right, y), ((left + right) / 2, y - 0.3)], -reach)
    mesh.paint(color).polygon([(half, y, -reach), (half, y + 0.44, 0), (-half, y + 0.44, 0), (-half, y, -reach)])


def shop_window(mesh, half, chance):
    mesh.paint(INK).flat(rectangle(-half, 0, half, 2.4), -0.04)
    panes = max(round(half / 0.9), 2)
    door, width = chance.randrange(panes), 2 * half / panes
    for i in range(panes):
        left = -half + i * width + 0.1
        mesh.paint("#8fd0ff" if i == door else "#ffcf70", glow=0.85).flat(rectangle(left, 0.1 if i == door else 0.6, left + width - 0.2, 2.25), -0.06)
        for k in range(0 if i == door else 2):
            x = left + 0.2 + k * width / 2.4
            mesh.paint(chance.choice((PINK, TEAL, "#f08a3c", VIOLET)), glow=0.6).flat(rectangle(x, 0.6, x + 0.45, chance.uniform(1, 1.6)), -0.08)


def windows(mesh, far, half, storeys, style, chance):
    bays = max(int(half / 1.4), 1)
    for storey in range(storeys):
        y = GROUND_FLOOR + storey * STOREY + 0.8
        for bay in range(bays):
            x = (2 * bay + 1 - bays) * half / bays
            is_lit = chance.random() < style.lit_share
            glass = (chance.choice(style.signs) if style.has_neon else "#ffd977", 0.8) if is_lit else (style.glass, 0)
            pane = rectangle(x - 0.72, y, x + 0.72, y + 1.35)
            mesh.paint(style.trim).flat(rectangle(x - 0.85, y - 0.2, x + 0.85, y + 1.47), -0.04).paint(*glass).flat(pane, -0.06)
            mesh.paint("#fff3c4" if is_lit else "#8fd0ff", glass[1]).flat([(x - 0.72, y + 0.4), (x - 0.72, y + 0.8), (x + 0.1, y + 1.35)], -0.08)
            far.paint(*glass).flat(pane, -0.1)


def street_front(thing, mesh, foot, yaw, half, storeys, style, chance):
    shops, front = max(int(half / 4), 1), Thing("")
    for i in range(shops):
        color, reach = chance.choice(style.signs), min(half / shops - 0.7, 3.6)
        place = ((2 * i + 1 - shops) * half / shops, 0, 0)
        front.hang(shop_awning(round(reach + 0.2, 1), color), place)
        with mesh.at(place):
            shop_window(mesh, reach, chance)
            name_board(mesh, chance.choice(style.words), 3.4, color)
    thing.add(front, foot, yaw)
    for along in ((-1, 1) if style.has_neon else (1,)) if storeys > 1 else ():
        word = chance.choice([word for word in style.words if len(word) <= 5])
        sign = neon_sign(word, chance.choice((PINK, CYAN, YELLOW)))
        thing.add(Thing("", parts=[(sign, (along * (half - 0.4), 4.3, 0), 0)]), foot, yaw)


def alley_wall(thing, mesh, foot, yaw, half, storeys, color, chance):
    masonry(mesh, half, 0.5, GROUND_FLOOR - 0.1, color)
    mesh.paint(STEEL).box((half - 0.9, 0, -0.18), (half - 0.7, GROUND_FLOOR + storeys * STOREY, 0), "-y +y +z")
    mesh.paint(INK).flat(rectangle(0.6 - half, 0, 1.9 - half, 2.3), -0.05).paint("#ffd977", glow=1).flat(circle(0.2, 6, (1.25 - half, 2.7)), -0.05)
    if half > 4:
        posters(mesh, half - 1.9, chance)
    part = chance.choice((GANG_TAG, CASH_TAG, BOOM_TAG, shutter())) if half > 5 else air_conditioner()
    wall = Thing("").add(part, (0.6, 0 if part is shutter() else 1.8, -0.03))
    if half > 4 and storeys > 1 and chance.random() < 0.4:
        for storey in range(1, storeys):
            wall.add(fire_escape(), (0, GROUND_FLOOR + storey * STOREY + 0.7, 0))
    thing.add(wall, foot, yaw)


@cache
def air_conditioner():
    mesh = Mesh().paint("#dfe3f5").box((-0.6, 0.4, -0.35), (0.6, 1.2, 0), "+z").paint(STEEL).flat(circle(0.3, 8, (-0.15, 0.8)), -0.36)
    return Thing("AirConditioner", mesh, casts_shadows=False)


def tower_block(name, half_width, half_depth, storeys, style, street_sides):
    chance = random.Random(name)
    color, top = chance.choice(style.walls), GROUND_FLOOR + storeys * STOREY + 0.4
    low, high = (-half_width, 0, -half_depth), (half_width, top, half_depth)
    body, trim = Mesh().paint(color).box(low, high, "-y +y"), Mesh()
    body.paint(style.trim).box((low[0] - 0.3, top, low[2] - 0.3), (high[0] + 0.3, top + 0.5, high[2] + 0.3))
    body.paint("#8b84b8").floor(rectangle(low[0] + 0.3, low[2] + 0.3, high[0] - 0.3, high[2] - 0.3), top + 0.53)
    body.paint(color).box((-half_width / 2, top, 0), (0, top + 2.6, half_depth / 2), "-y")
    thing = Thing(name, body, far=Mesh().include(body), map_color=color).box(low, high, "Brick").add(Thing("", trim, casts_shadows=False))
    for side, foot, yaw, half in walls(half_width, half_depth):
        with trim.at(foot, turn=(0, yaw, 0)), thing.far.at(foot, turn=(0, yaw, 0)):
            windows(trim, thing.far, half, storeys, style, chance)
            trim.paint(STEEL).flat(rectangle(-half, 0, half, 0.5), -0.02)
            band = (chance.choice(style.signs), 1) if style.has_neon else (style.trim, 0)
            for y in (GROUND_FLOOR - 0.1, top - 0.4) if style.has_neon else (GROUND_FLOOR - 0.1,):
                for mesh in (trim, thing.far):
                    mesh.paint(*band).flat(rectangle(-half, y, half, y + 0.25), -0.07)
            if side in street_sides:
                street_front(thing, trim, foot, yaw, half, storeys, style, chance)
                thing.far.paint("#ffcf70", glow=0.8).flat(rectangle(1 - half, 0.5, half - 1, 2.3), -0.1)
            else:
                alley_wall(thing, trim, foot, yaw, half, storeys, color, chance)
    if street_sides and storeys < 4 and min(half_width, half_depth) >= 5 and chance.random() < 0.5:
        _, foot, yaw, _ = next(wall for wall in walls(half_width - 1, half_depth - 1) if wall[0] in street_sides)
        ornament, position = billboard(chance.choice(("JYRN", "RICH", "WOW!"))), (foot[0], top + 0.5, foot[2])
    else:
        ornament, position, yaw = water_tank(), (half_width / 2, top + 0.5, -half_depth / 3), 0
    with thing.far.at(position, turn=(0, yaw, 0)):
        thing.far.include(ornament.mesh)
    return thing.add(ornament, position, yaw)


def low_shop(name, half_width, half_depth, style, climb_sides, street_sides=""):
    """One storey with a flat roof. A wall in `climb_sides` can be climbed: in its middle, or on a street beside the shop."""
    chance = random.Random(name)
    color, low, high = chance.choice(style.walls), (-half_width, 0, -half_depth), (half_width, CLIMB_HEIGHT, half_depth)
    body = Mesh().paint(color).box(low, high, "-y +y")
    trim = tiles(Mesh(), (low[0], low[2], high[0], high[2]), 2, ("#79c9b4", "#69b8ab"), CLIMB_HEIGHT)
    thing = Thing(name, body).box(low, high, "Tutanaga").plain_from_afar(color).add(Thing("", trim, casts_shadows=False))
    thing.far.paint("#79c9b4").floor(rectangle(low[0], low[2], high[0], high[2]), CLIMB_HEIGHT + 0.05)
    body.paint(color).floor(rectangle(low[0], low[2], high[0], high[2]), CLIMB_HEIGHT - 0.1)  # for its shadow
    for side, foot, yaw, half in walls(half_width, half_depth):
        with trim.at(foot, turn=(0, yaw, 0)):
            if side not in street_sides:
                masonry(trim, half, 0.4, CLIMB_HEIGHT - 0.25, color)
            trim.paint(CREAM).flat(rectangle(-half, CLIMB_HEIGHT - 0.25, half, CLIMB_HEIGHT), -0.02)
            trim.paint(STEEL).flat(rectangle(-half, 0, half, 0.4), -0.02)
            is_climbed = side in climb_sides
            if side in street_sides:
                reach = min(half - (1.7 if is_climbed else 0.6), 3.6)
                with trim.at((half - reach - 0.3 if is_climbed else 0, 0, 0)):
                    sign = chance.choice(style.signs)
                    shop_window(trim, reach, chance)
                    name_board(trim, chance.choice([word for word in style.words if reach > 2 or len(word) < 5]), 2.5, sign, height=0.5)
            if is_climbed:
                climb_spot(thing, foot, yaw, 1.5 - half if side in street_sides else 0)
            elif side not in street_sides and half > 2.8:
                thing.add(Thing("").add(chance.choice((GANG_TAG, CASH_TAG, BOOM_TAG)), (0, 1.5, -0.03)), foot, yaw)
    return thing


def build(stage, style, lots, fronts=None):
    """Fills the block around the present origin. A lot is (west, south, east, north, storeys) for a tall building, or
    has the sides that can be climbed in place of the storeys for a low one. Shops are on the sides in `fronts`, or else on
    those at the edge of the block."""
    for west, south, east, north, kind in lots:
        middle, half_width, half_depth = ((west + east) / 2, 0, (south + north) / 2), (east - west) / 2, (north - south) / 2
        x, _, z = stage.in_stage(middle)[0]
        name = f"Building{round(x)}_{round(z)}".replace("-", "m")
        streets = fronts or "".join(side for side, edge in zip("WSEN", (-west, -south, east, north)) if edge >= HALF_BLOCK)
        thing = (low_shop(name, half_width, half_depth, style, kind, streets) if isinstance(kind, str)
                 else tower_block(name, half_width, half_depth, kind, style, streets))
        stage.place(thing, middle)
