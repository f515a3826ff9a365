"""The large things by which a player finds the way through the city. They are never streamed out."""

import random
from functools import cache

from city.buildings import CYAN, LIME, VIOLET, masonry, name_board, walls
from city.furniture import GOLD, RED
from city.gimmicks import CLIMB_HEIGHT, climb_spot
from city.ground import tiles
from city_houses import STEEL
from city_props import CONCRETE, hazard_stripes
from mesh import Mesh, circle, mixed, rectangle
from stage import FENCE_LAYER, SHIELD_LAYER, Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, write

TERRACE = 1.2  # the height of the bank's terrace
SEA_LEVEL = -1.6
# On both layers, a collider stops feet and shots, but lets the camera pass.
SEEN_THROUGH = FENCE_LAYER, SHIELD_LAYER


def block(thing, color, low, high, surface, glow=0, **components):
    """A box that is both seen and solid."""
    thing.mesh.paint(color, glow).box(low, high)
    return thing.box(low, high, surface, None, **components)


def pillar(name, color, height, map_color):
    low, high = (-0.3, 0, -0.3), (0.3, height, 0.3)
    return Thing(name, Mesh().paint(color).box(low, high, "-y"), map_color=map_color).box(low, high, "Metal")


def seen_through(thing, low, high, surface):
    for layer in SEEN_THROUGH:
        thing.box(low, high, surface, layer)
    return thing


def big_coin(mesh, position, radius):
    with mesh.at(position):
        mesh.paint("#e08a1a", glow=0.5).prism(circle(radius, 18), -radius / 8, radius / 8)
        for yaw in (0, 180):
            with mesh.at(turn=(0, yaw, 0)):
                mesh.paint(GOLD, glow=0.9).flat(circle(radius * 0.87, 18), -radius / 8 - 0.05)
                write(mesh.paint(INK), "$", radius * 1.15, radius / 5, -radius / 8 - 0.1)


def lattice(mesh, levels, colors, thickness):
    """A square mast. `levels` are (height, half its width)."""
    for i, ((bottom, wide), (top, narrow)) in enumerate(zip(levels, levels[1:])):
        mesh.paint(colors[i % len(colors)])
        for yaw in range(0, 360, 90):
            with mesh.at(turn=(0, yaw, 0)):
                mesh.beam((wide, bottom, wide), (narrow, top, narrow), thickness)
                mesh.beam((-narrow, top, narrow), (narrow, top, narrow), thickness / 2)
                if bottom > 0:
                    mesh.beam((-wide, bottom, wide), (narrow, top, narrow), thickness / 2)


def flight_of_steps(thing, foot, top, front, back):
    """Up to the terrace, from the front and from both sides, with a red carpet. `foot` and `top` are half its widths."""
    count, mesh = 10, thing.mesh
    edges = [[a + (b - a) * k / count for a, b in ((foot, top), (0, TERRACE), (front, back))] for k in range(count + 1)]
    for i, ((half, low, near), (next_half, high, far)) in enumerate(zip(edges, edges[1:])):
        stone, carpet = ((CREAM, RED), ("#d9c7e8", "#d42645"))[i % 2]
        for side in (-1, 1):
            with mesh.at(scale=(side, 1, 1)):
                mesh.paint(stone).polygon([(2, low, near), (2, high, far), (next_half, high, far), (half, low, near)])
                mesh.polygon([(half, low, near), (next_half, high, far), (next_half, high, back), (half, low, back)])
        mesh.paint(carpet).polygon([(-2, low, near), (-2, high, far), (2, high, far), (2, low, near)])
    thing.hull([(x, y, z) for half, y, z in ((foot, 0, front), (foot, 0, back), (top, TERRACE, back)) for x in (-half, half)], "Marble")


def parapet():
    """A wall where the steps run out beside the terrace, in place of a ledge that would stop a runner."""
    low, high = (-2.5, 0, -0.2), (2.5, 0.8, 0.2)
    mesh = Mesh().paint(CREAM).box(low, high, "-y").paint(GOLD).box((-2.56, 0.8, -0.26), (2.56, 0.92, 0.26))
    return seen_through(Thing("Parapet", mesh, map_color=CREAM), low, high, "Marble")


def bank_column():
    mesh = Mesh().paint(CREAM).lathe([(0.75, 0.5), (0.6, 8.4)], 8).paint(GOLD).cylinder(0.95, 0, 0.5, 8).cylinder(0.9, 8.4, 8.8, 8)
    thing = Thing("BankColumn", mesh, map_color=GOLD)
    for layer in SEEN_THROUGH:
        thing.post(0.8, 9, "Marble", layer=layer)
    return thing


def bank():
    thing = Thing("Bank", Mesh(), map_color=GOLD)
    mesh = block(thing, "#f7e6d0", (-13, 0, 2), (13, 13, 17), "Marble").mesh
    block(thing, "#d9c7e8", (-13, 0, -8), (13, TERRACE, 2), "Marble")
    flight_of_steps(thing, 13, 8, -13, -8)
    thing.stand_on(parapet(), (-10.5, TERRACE, -7.8), (10.5, TERRACE, -7.8))
    mesh.paint(RED).floor(rectangle(-2, -8, 2, 2), TERRACE + 0.01)
    thing.stand_on(bank_column(), *((x, TERRACE, -0.8) for x in (-11.5, -7.5, -3.5, 3.5, 7.5, 11.5)))
    mesh.paint(VIOLET).box((-13.5, 10, -2), (13.5, 13.2, 17.5)).paint(CREAM).prism([(-14.3, 13.2), (0, 18), (14.3, 13.2)], -2.4, 17.8)
    mesh.paint(PINK, glow=0.3).flat([(-10.5, 13.8), (0, 17.2), (10.5, 13.8)], -2.45)
    with mesh.at((0, 11.6, 0)):
        write(mesh.paint(GOLD, glow=1), "$ BANK $", 2.1, 0.5, -2.06, (3.8, 0))
    mesh.paint(GOLD, glow=0.4).flat(rectangle(-2.3, TERRACE, 2.3, 7.3), 1.96).paint(INK).flat(rectangle(-2, TERRACE, 2, 7), 1.93)
    with mesh.at((0, 0, 9.5)):
        for side, foot, yaw, half in walls(13, 7.5):
            with mesh.at(foot, turn=(0, yaw, 0)):
                masonry(mesh, half, 1, 10, "#f7e6d0", 1.1)
                mesh.paint(VIOLET).flat(rectangle(-half, 0, half, 1), -0.03).paint(GOLD).flat(rectangle(-half, 2.3, half, 2.6), -0.03)
                for x in (-9.5, -5.5, 5.5, 9.5) if side in "SN" else (-4.5, 0, 4.5):
                    arch = [(x - 1, 3), (x - 1, 7.5), (x - 0.6, 8.2), (x + 0.6, 8.2), (x + 1, 7.5), (x + 1, 3)]
                    mesh.paint("#35479c").flat(arch, -0.05).paint("#8fd0ff").flat([(x - 1, 4), (x - 1, 5.5), (x + 0.6, 7.4)], -0.08)
        mesh.paint(CREAM).cylinder(5.4, 15, 20, 12).paint(GOLD, glow=0.4).ball((0, 20, 0), (5, 5.5, 5), 12)
        big_coin(mesh, (0, 29.5, 0), 4.3)
    return thing


def radio_tower():
    thing = Thing("RadioTower", Mesh(), map_color=RED)
    levels = [(0, 9), (8, 6.2), (16, 4.4), (24, 3.2), (33, 2.4), (42, 1.8), (52, 1.2), (62, 0.7)]
    lattice(thing.mesh, levels, (RED, RED, CREAM), 0.8)
    thing.mesh.paint(CREAM).lathe([(0, 32), (3, 32), (5.5, 34), (5.5, 34)], 10).lathe([(5.7, 36), (0, 38.5)], 10).lathe([(0.5, 62), (0, 76)], 4)
    thing.mesh.paint(CYAN, glow=0.9).lathe([(5.5, 34), (5.7, 36)], 10)
    for x, z in rectangle(-8.7, -8.7, 8.7, 8.7):
        block(thing, CONCRETE, (x - 1.3, 0, z - 1.3), (x + 1.3, 2.4, z + 1.3), "Stone")
    return thing


def ferris_wheel():
    thing = Thing("FerrisWheel", Mesh(), map_color=PINK)
    mesh, hub, rim = thing.mesh, 20, circle(15, 14, (0, 20))
    for i, (x, y) in enumerate(rim):
        mesh.paint(CREAM, glow=0.5).beam((0, hub, 0), (x, y, 0), 0.25).paint(PINK, glow=0.5).beam((*rim[i - 1], 0), (x, y, 0), 0.5)
        with mesh.at((x, y, 0)):
            mesh.paint((YELLOW, TEAL, RED, VIOLET)[i % 4], glow=0.4).lathe([(0, -2.5), (1.2, -2.2), (1.3, -1.4)], 6).lathe([(1.4, -0.7), (0, 0)], 6)
            mesh.paint("#35479c").lathe([(1.2, -1.4), (1.2, -0.7)], 6)
    mesh.paint(YELLOW, glow=0.8).prism(circle(2, 10, (0, hub)), -2, 2)
    for x, z in rectangle(-7, -2.6, 7, 2.6):
        knee = (x * 0.65, 1 + 0.35 * (hub - 1), z * 0.86)
        mesh.paint(VIOLET).beam((x, 1, z), knee, 0.8).beam(knee, (0, hub, z * 0.6), 0.8)
        block(thing, CREAM, (x - 1, 0, z - 0.9), (x + 1, 2, z + 0.9), "Stone")
    return thing


def hip_roof(mesh, half, y, color, rise=1.8):
    with mesh.at((0, y, 0)):
        for yaw in range(0, 360, 90):
            with mesh.at(turn=(0, yaw, 0)):
                inner = half * 0.3
                mesh.paint(color).polygon([(-half, 0, -half), (-inner, rise, -inner), (inner, rise, -inner), (half, 0, -half)])
                mesh.paint(GOLD).beam((-half * 0.9, 0.1, -half * 0.9), (-half * 1.08, 0.7, -half * 1.08), 0.25)
        mesh.paint(GOLD).box((-half, -0.25, -half), (half, 0, half), "+y").paint(color).floor(rectangle(-inner, -inner, inner, inner), rise)


def pagoda():
    thing = Thing("Pagoda", Mesh(), map_color=RED).box((-4, 0, -4), (4, 16, 4), "Wood")
    for storey in range(4):
        half, y = 4 - storey * 0.65, storey * 4.4
        thing.mesh.paint(RED).box((-half, y, -half), (half, y + 4.4, half), "-y +y")
        hip_roof(thing.mesh, half + 2.2, y + 3.9, "#1f9e8f")
        for _, foot, yaw, _ in walls(half, half):
            with thing.mesh.at(foot, turn=(0, yaw, 0)):
                for x in (-0.6 * half, 0, 0.6 * half):
                    thing.mesh.paint(CREAM, glow=0.5).flat(rectangle(x - half / 4.5, y + 1, x + half / 4.5, y + 3.2), -0.04)
    thing.mesh.paint(GOLD, glow=0.5).lathe([(0.5, 18.8), (0.2, 20), (0.6, 20.6), (0, 25)], 6)
    return thing


def market_gate():
    low, high = (-0.5, 0, -0.5), (0.5, 7.6, 0.5)
    post = seen_through(Thing("MarketGatePost", Mesh().paint(RED).box(low, high, "-y"), map_color=RED), low, high, "Wood")
    thing = Thing("MarketGate", Mesh(), map_color=RED).stand_on(post, (-5, 0, 0), (5, 0, 0))
    mesh = thing.mesh.paint(TEAL).box((-6.2, 5.6, -0.4), (6.2, 7.6, 0.4))
    with mesh.at(scale=(1, 1, 0.3)):
        hip_roof(mesh, 7.4, 7.8, "#2a9a66", 2.2)
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            name_board(mesh, "MARKET", 6.5, RED, -0.65, 1.15)
    return thing


def clock_tower():
    thing = Thing("ClockTower", Mesh(), map_color="#f0654f")
    mesh = block(thing, "#f0654f", (-3, 0, -3), (3, 20, 3), "Brick").mesh
    mesh.paint(CREAM).box((-3.6, 20, -3.6), (3.6, 27, 3.6)).box((-3.2, 0, -3.2), (3.2, 1, 3.2))
    hip_roof(mesh, 4.4, 27.2, "#1f9e8f", 7)
    for _, foot, yaw, half in walls(3, 3):
        with mesh.at(foot, turn=(0, yaw, 0)):
            masonry(mesh, half, 1, 20, "#f0654f", 0.95)
    for _, foot, yaw, _ in walls(3.6, 3.6):
        with mesh.at(foot, turn=(0, yaw, 0)):
            mesh.paint(INK).flat(circle(2.9, 14, (0, 23.5)), -0.05).paint(YELLOW, glow=0.9).flat(circle(2.5, 14, (0, 23.5)), -0.1)
            mesh.paint(INK).beam((0, 23.5, -0.2), (1.4, 25.1, -0.2), 0.3).beam((0, 23.5, -0.2), (-1.2, 24.1, -0.2), 0.4)
            for y in (3, 9, 15):
                mesh.paint("#35479c").flat([(-0.7, y), (-0.7, y + 2.5), (0, y + 3.2), (0.7, y + 2.5), (0.7, y)], 0.55)
    return thing


def die(mesh, position, turn, half):
    with mesh.at(position, turn=turn):
        mesh.paint(CREAM, glow=0.6).box((-half,) * 3, (half,) * 3).paint(RED, glow=0.8)
        pips = ([(0, 0)], [(-1, -1), (1, 1)], [(-1, -1), (0, 0), (1, 1)], rectangle(-1, -1, 1, 1), [*rectangle(-1, -1, 1, 1), (0, 0)])
        for face, dots in zip(((0, 90, 0), (90, 0, 0), (0, 180, 0), (0, 270, 0), (0, 0, 0)), pips):
            with mesh.at(turn=face):
                for x, y in dots:
                    mesh.flat(circle(half / 5, 8, (x * half / 2, y * half / 2)), -half - 0.05)


def casino():
    thing = Thing("Casino", Mesh(), map_color=PINK)
    mesh = block(thing, "#57309c", (-16, 0, 0), (16, 15, 14), "Marble").mesh
    mesh.paint(PINK, glow=0.6).box((-9, 4.6, -5), (9, 5.6, 0))
    for x in (-8.3, 8.3):
        block(thing, GOLD, (x - 0.4, 0, -4.7), (x + 0.4, 4.6, -3.9), "Metal", 0.5)
    for i in range(18):
        mesh.paint(YELLOW, glow=1).flat(circle(0.25, 6, (i - 8.5, 5.1)), -5.04)
    with mesh.at((0, 0, 7)):
        for _, foot, yaw, half in walls(16, 7):
            with mesh.at(foot, turn=(0, yaw, 0)):
                mesh.paint(INK).flat(rectangle(-half, 0, half, 0.9), -0.06).paint(GOLD).flat(rectangle(-half, 2.2, half, 2.5), -0.06)
                for i in range(half):
                    middle = 2 * i + 1 - half
                    mesh.paint((PINK, CYAN)[i % 2], glow=1).flat(rectangle(middle - 0.15, 0.6, middle + 0.15, 14.4), -0.05).paint(GOLD, glow=0.5)
                    for y in (1.4, 3.1, 4.8) if i else ():
                        mesh.flat(circle(0.45, 4, (middle - 1, y + 0.85 * (i % 2))), -0.05)
    mesh.paint(GOLD, glow=0.9).flat(rectangle(-4, 0, 4, 4.2), -0.1).paint(INK).flat(rectangle(-0.1, 0, 0.1, 4.2), -0.14)
    name_board(mesh, "CASINO", 9.6, PINK, -0.5, 3)
    with mesh.at((0, 21, 3)):
        mesh.paint(GOLD, glow=0.7).prism(circle(7.6, 20), 0, 1)
        rim = circle(6.8, 20)
        for i in range(20):
            mesh.paint((RED, INK)[i % 2] if i else LIME, glow=0.7).flat([(0, 0), rim[i - 1], rim[i]], -0.05)
        big_coin(mesh, (0, 0, -0.3), 3)
    die(mesh, (-12, 18.6, 4), (25, 30, 20), 2.5)
    die(mesh, (12, 18.6, 4), (-15, -25, 35), 2.5)
    return thing


def tower_crane():
    thing = Thing("TowerCrane", Mesh(), map_color=YELLOW)
    mesh = block(thing, CONCRETE, (-2, 0, -2), (2, 2, 2), "Stone").mesh
    lattice(mesh, [(2 + 4 * i, 1.2) for i in range(9)], (YELLOW,), 0.4)
    mesh.paint(YELLOW).box((-34, 34, -0.6), (11, 35, 0.6)).beam((0, 35, 0), (0, 41, 0), 0.8).paint(RED).box((-3.5, 31.5, -1.3), (-1, 34, 1.3))
    mesh.paint(CONCRETE).box((7, 31.5, -1.2), (11, 34, 1.2)).paint(INK).beam((0, 41, 0), (-26, 35, 0), 0.2).beam((0, 41, 0), (10, 35, 0), 0.2)
    mesh.beam((-26, 34, 0), (-26, 23, 0), 0.15).paint(RED).beam((-30, 22.6, -2), (-22, 22.6, 2), 0.8)
    return thing


def deck(name, half_width, half_depth, post_color, floor_colors, surface):
    """A floor on posts, at the height of a ledge."""
    thing = Thing(name, Mesh(), map_color=floor_colors[0])
    mesh = block(thing, post_color, (-half_width, CLIMB_HEIGHT - 0.3, -half_depth), (half_width, CLIMB_HEIGHT, half_depth), surface).mesh
    tiles(mesh, (-half_width, -half_depth, half_width, half_depth), 3, floor_colors, CLIMB_HEIGHT + 0.01)
    # Boards and joists, as the underside fills half the view of a player below it.
    low, inside = CLIMB_HEIGHT - 0.3, half_depth - 0.4
    with mesh.at((0, low - 0.01, 0), turn=(180, 0, 0)):
        tiles(mesh, (-half_width, -half_depth, half_width, half_depth), 2, floor_colors)
    for x in range(1 - half_width, half_width, 2):
        mesh.paint(mixed(floor_colors[1], INK, 0.3)).box((x - 0.1, low - 0.1, -inside), (x + 0.1, low, inside), "+y")
    for _, foot, yaw, half in walls(half_width, half_depth):
        with mesh.at(foot, turn=(0, yaw, 0)):
            hazard_stripes(mesh, -half, half, CLIMB_HEIGHT - 0.3, CLIMB_HEIGHT, -0.02)
    post = pillar(f"{name}Post", post_color, CLIMB_HEIGHT - 0.3, floor_colors[0])
    return thing.stand_on(post, *((x, 0, z) for x, z in deck_posts(half_width, half_depth)))


def deck_posts(half_width, half_depth):
    return [(i * (half_width - 0.4), j * (half_depth - 0.4)) for i in (-1, -1 / 3, 1 / 3, 1) for j in (-1, 1)]


@cache
def climb_wall():
    """It stands under the edge of a deck, and leads up there."""
    low, high = (-1.25, 0, 0), (1.25, CLIMB_HEIGHT - 0.3, 0.2)
    return climb_spot(seen_through(Thing("ClimbWall", Mesh().paint(INK).box(low, high, "-y")), low, high, "Metal"), (0, 0, 0))


def steel_frame():
    """The posts above the deck are a thing of their own, so that the floor stays when they give way to the camera."""
    floor_colors = ("#d9965a", "#c98552")
    top, posts = Thing("SteelFrameTop", Mesh(), map_color=floor_colors[0]), deck_posts(12, 8)
    for i, (x, z) in enumerate(posts):
        height = 18 if i < 6 else 13
        block(top, RED, (x - 0.25, CLIMB_HEIGHT, z - 0.25), (x + 0.25, height, z + 0.25), "Metal")
        for y in range(8, height + 1, 5):
            top.mesh.beam((x, y, z), (x, y, 0), 0.45)
            if i > 1:
                top.mesh.beam((x, y, z), (posts[i - 2][0], y, z), 0.45)
    for z in (-7.9, 7.9):
        top.mesh.paint(TEAL).box((-11.6, 8, z - 0.05), (-3.9, 18, z + 0.05))
    return deck("SteelFrame", 12, 8, RED, floor_colors, "Wood").stand_on(top, (0, 0, 0))


def petrol_station():
    thing = Thing("PetrolStation", Mesh(), map_color=RED)
    thing.stand_on(pillar("PetrolPillar", CREAM, 5, RED), (-4.5, 0, 0), (4.5, 0, 0))
    mesh = block(thing, CREAM, (-8, 5, -5), (8, 6.2, 5), "Metal").mesh
    for _, foot, yaw, half in walls(8, 5):
        with mesh.at(foot, turn=(0, yaw, 0)):
            mesh.paint(RED, glow=0.5).flat(rectangle(-half, 5.25, half, 5.8), -0.03)
            name_board(mesh, "FUEL", 6, YELLOW, -0.25, 0.9)
    for x in (-4.5, 4.5):
        for z in (-1.6, 1.6):
            block(thing, RED, (x - 0.4, 0, z - 0.6), (x + 0.4, 1.9, z + 0.6), "Metal")
            thing.mesh.paint(CYAN, glow=1).box((x - 0.42, 1.2, z - 0.4), (x + 0.42, 1.65, z + 0.4), "-y +y -z +z")
    return thing


@cache
def gantry_leg():
    mesh = Mesh().paint("#ff7a29").box((-0.6, 0, -0.6), (0.6, 9, 0.6), "-y").paint(INK).box((-0.7, 0, -0.9), (0.7, 1, 0.9), "-y")
    return seen_through(Thing("GantryLeg", mesh, map_color="#ff7a29"), (-0.6, 0, -0.6), (0.6, 20, 0.6), "Metal")


@cache
def gantry_crane():
    """Its boom reaches over the water, towards -z."""
    feet = rectangle(-5, -5, 5, 5)
    thing = Thing("GantryCrane", Mesh(), map_color="#ff7a29").stand_on(gantry_leg(), *((x, 0, z) for x, z in feet))
    mesh = thing.mesh
    for x, z in feet:
        mesh.paint("#ff7a29").box((x - 0.6, 9, z - 0.6), (x + 0.6, 20, z + 0.6))
        mesh.beam((x, 20, z), (0, 30, 0), 0.6).beam((x, 9, z), (x, 19, -z), 0.4).beam((x, 19.5, z), (0, 19.5, z), 1)
    mesh.paint(CREAM).box((-1.5, 20, -30), (1.5, 21.6, 12)).paint(TEAL).box((-3, 21.6, 3), (3, 25, 11))
    mesh.paint(INK).beam((0, 30, 0), (0, 21.6, -26), 0.25).beam((0, 20, -18), (0, 14, -18), 0.2).paint(YELLOW).box((-3, 11.4, -19.2), (3, 14, -16.8))
    return thing


@cache
def warehouse_wall():
    """A thing of its own, because it turns transparent before the camera, which has no other place inside."""
    mesh, low, high = Mesh(), (-2.875, 0, -0.3), (2.875, 7, 0.3)
    mesh.paint("#3f7df0").box(low, high, "-y")
    for x in range(5):
        mesh.paint("#2f56c2").box((x * 1.15 - 2.55, 0.3, -0.34), (x * 1.15 - 2.05, 6.7, 0.34), "-y +y -x +x")
    return seen_through(Thing("WarehouseWall", mesh, map_color="#3f7df0"), low, high, "Tutanaga")


def warehouse():
    """Open at both ends of x, and without its walls."""
    thing = Thing("Warehouse", Mesh(), map_color="#3f7df0")
    for z in (-7, 7):
        with thing.mesh.at((0, 0, z), turn=(0, 0 if z < 0 else 180, 0)):
            name_board(thing.mesh, "DOCK 7", 5.8, YELLOW, -0.6, 1.3)
    with thing.mesh.at(turn=(0, 90, 0)):
        thing.mesh.paint(CREAM).prism([(-8, 7), (0, 10), (8, 7)], -14.5, 14.5)
    return thing.box((-14, 7, -7), (14, 8, 7), "Tutanaga")


def lighthouse():
    mesh = Mesh()
    for i in range(6):
        mesh.paint((RED, CREAM)[i % 2]).lathe([(3 - 0.2 * i, 3.5 * i), (2.8 - 0.2 * i, 3.5 * i + 3.5)], 10)
    mesh.paint(INK).cylinder(2.8, 21, 21.6, 10).paint(YELLOW, glow=1).cylinder(1.5, 21.6, 24, 8).paint(RED).lathe([(0, 24), (2.3, 24), (2.3, 24), (0, 26.5)], 8)
    return Thing("Lighthouse", mesh, map_color=RED).post(3, 20, "Brick")


def cargo_ship():
    mesh, chance = Mesh(), random.Random(3)
    with mesh.at(turn=(90, 0, 0)):
        outline = [(-38, -6), (-38, 6), (30, 6), (43, 0), (30, -6)]
        mesh.paint(RED).prism(outline, -0.3, 2).paint("#2c3a8f").prism(outline, -4.5, -0.3)
    mesh.paint(CREAM).box((-36, 4.5, -5), (-26, 15, 5)).paint(RED).box((-33, 15, -1.5), (-30, 20, 1.5))
    for y in (8, 10.5, 13):
        mesh.paint("#35479c").box((-36.05, y, -5.05), (-25.95, y + 1, 5.05), "-y +y")
    for i in range(8):
        for level in range(chance.randint(1, 3)):
            mesh.paint(chance.choice((PINK, YELLOW, TEAL, "#ff7a29", "#4fc46a")))
            mesh.box((-23 + i * 6.4, 4.5 + level * 2.6, -5), (-17 + i * 6.4, 7.1 + level * 2.6, 5), "-y")
    with mesh.at((14, 2.4, 6), turn=(0, 180, 0)):
        write(mesh.paint(CREAM, glow=0.5), "BIG MONEY", 2, 0.45, -0.06, (3.3, 0))
    return Thing("CargoShip", mesh, casts_shadows=False)


def sea(shore):
    """South of z = `shore`, with the quay's wall and a suspension bridge far out."""
    mesh, chance = Mesh().paint("#2f9fe8", glow=0.35).floor(rectangle(-700, -800, 700, shore), SEA_LEVEL), random.Random(1)
    mesh.paint(STEEL).flat(rectangle(-200, SEA_LEVEL, 200, 0), shore).paint("#d8f6ff", glow=0.8)
    for _ in range(140):
        x, z, half = chance.uniform(-150, 150), shore - 2 - 90 * chance.random() ** 2, chance.uniform(0.8, 2.6)
        mesh.floor([(x - half, z), (x, z + 0.5), (x + half, z), (x, z - 0.2)], SEA_LEVEL + 0.05)
    with mesh.at((0, 0, shore - 120)):
        mesh.paint(RED).box((-300, 14, -4), (300, 16.5, 4))
        for side in (-1, 1):
            mesh.box((side * 70 - 2, SEA_LEVEL, -4), (side * 70 + 2, 62, 4))
            for direction in (-1, 1):
                cable = [(side * 70 + direction * 10 * i, 19 + 42 * (1 - i / 7) ** 2, 0) for i in range(8)]
                for start, end in zip(cable, cable[1:]):
                    mesh.beam(start, end, 1.1).beam(end, (end[0], 16, 0), 0.6)
    return Thing("Sea", mesh, casts_shadows=False)


@cache
def tunnel():
    """The mouth in which a road ends, in front of the houses."""
    thing = Thing("Tunnel", Mesh())
    mesh = block(thing, CONCRETE, (-6.5, -0.2, -1.7), (6.5, 7, 0.2), "Stone").plain_from_afar(CONCRETE).mesh
    with mesh.at((0, 0, -1.7)):
        masonry(mesh, 6.5, -0.2, 7, CONCRETE, 1)
    for each in (mesh, thing.far):
        each.paint(INK).flat([(-4.8, -0.2), (-4.8, 3.6), (-3, 5.2), (3, 5.2), (4.8, 3.6), (4.8, -0.2)], -1.75)
    hazard_stripes(mesh, -6.5, 6.5, 5.7, 6.35, -1.73)
    for i in range(6):  # a shutter
        mesh.paint(STEEL if i % 2 else "#57557d").flat(rectangle(-4.5, 0.6 * i, 4.5, 0.6 * i + 0.6), -1.76)
    hazard_stripes(mesh, -4.8, 4.8, 0.9, 1.3, -1.78)
    name_board(mesh, "CLOSED", 2.7, RED, -1.95)
    for x in (-3.6, 3.6):
        for y in (1.9, 3.3):
            mesh.paint(YELLOW, glow=1).flat(circle(0.18, 6, (x, y)), -1.77)
    return thing
