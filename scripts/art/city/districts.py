"""The city's districts, each with its ground, buildings, cover and loot. Places are metres from the district's middle."""

import math
import random
from contextlib import contextmanager

import city_props as props
from city import furniture, gimmicks, landmarks
from city.buildings import CYAN, DOWNTOWN, NEON, OLD_TOWN, VIOLET, build
from city.ground import HALF_BLOCK, PITCH, island, lettering, tiles
from city.loot import chest, gold, gold_ring
from city_houses import BOOM_TAG, GANG_TAG, STEEL
from mesh import circle, normalized, rectangle
from stage import FENCE_LAYER, Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, burst

ROOF = gimmicks.CLIMB_HEIGHT
SHORE = -120
DAIS = 1.2  # the height at which the great chest stands

# The ground of a district: its surface and its colours.
MARBLE = "Marble", ("#e6d3e6", "#cdb8de")
BRICK = "Brick", ("#e8826a", "#dc725f", "#ef9170")
COBBLES = "Stone", ("#c9a68f", "#bd9888", "#d4b398")
DANCE_FLOOR = "Stone", ("#4b3f9e", "#6248b8")
CONCRETE = "Stone", ("#a9a2cc", "#9d95c2")
GRASS = "Plain", ("#6fcf63", "#65c45e", "#7bd668")
SOIL = "Soil", ("#d9a566", "#cf9a60", "#e0b070")
QUAY = "Stone", ("#a3b8d6", "#93a9cc")


@contextmanager
def district(stage, name, columns, rows, ground, tile=3):
    """Paves the blocks from the first to the last column and row. Yields the ground's mesh; both it and the stage have
    their origin in the middle of the district meanwhile."""
    surface, colors = ground
    area = (columns[0] * PITCH - HALF_BLOCK, rows[0] * PITCH - HALF_BLOCK, columns[-1] * PITCH + HALF_BLOCK, rows[-1] * PITCH + HALF_BLOCK)
    floor = island(stage, name, area, surface, colors, tile, is_checked=len(colors) == 2)
    middle = ((area[0] + area[2]) / 2, 0, (area[1] + area[3]) / 2)
    with stage.at(middle), floor.at(middle):
        yield floor


def put(stage, thing, *places, y=0):
    """Each place is (x, z) or (x, z, yaw)."""
    for x, z, *yaw in places:
        stage.place(thing, (x, y, z), *yaw)


def landmark(stage, thing, x, z, yaw=0):
    stage.place(thing, (x, 0, z), yaw, is_streamed=False)


def patch(stage, floor, outline, color, y=0.01):
    """Paint on the ground that the minimap shows too."""
    floor.paint(color).floor(outline, y)
    stage.plan.paint([stage.in_stage((x, 0, z))[0][::2] for x, z in outline], color, y - 0.4)


def star(floor, x, z, radius, color, y=0.02):
    with floor.at((x, y, z), turn=(90, 0, 0)):
        burst(floor.paint(color), (radius, radius), 0)


def mosaic_ring(mesh, inner, outer, colors, count):
    """Each edge is (radius, height)."""
    near, far = ([(x, y, z) for x, z in circle(radius, count)] for radius, y in (inner, outer))
    for i in range(count):
        mesh.paint(colors[i % len(colors)]).polygon([near[i - 1], far[i - 1], far[i], near[i]])


def flagstones(floor, start, end, color):
    """A double row along a path, so that the ground shows how fast one goes."""
    count, chance = int(math.dist(start, end) / 1.1), random.Random(1)
    across = normalized((end[1] - start[1], start[0] - end[0]))
    for i in range(count):
        side = chance.uniform(0.4, 1) * (1 if i % 2 else -1)
        centre = [a + (b - a) * i / count + side * c for a, b, c in zip(start, end, across)]
        floor.paint(color).floor(circle(chance.uniform(0.4, 0.6), 6, centre), 0.02)


def plaza(stage):
    with district(stage, "Plaza", [0], [0], MARBLE) as floor:
        patch(stage, floor, circle(15.3, 36), CREAM)
        stage.plan.paint(circle(15, 24), VIOLET, 0)
        for inner, outer, colors in ((13.6, 15, (VIOLET, "#7a75ea")), (11.6, 13.3, (YELLOW, "#f5b52e")), (9.8, 11.6, ("#f5b52e", YELLOW)),
                                     (7.6, 9.5, (TEAL, "#2bd1bd"))):
            mosaic_ring(floor, (inner, 0.02), (outer, 0.02), colors, 36)
        dais = furniture.mound("Dais", PINK, 8, DAIS, "Cloth", 4.5)
        for step in range(5):
            edges = [(4.5 + 0.7 * k, DAIS * (1 - k / 5) + 0.01) for k in (step, step + 1)]
            mosaic_ring(dais.mesh, *edges, (CREAM,) if step % 2 else (PINK, "#e62e70"), 12)
        landmark(stage, dais, 0, 0)
        chest(stage, "BankSafe", (0, DAIS, 0))
        for yaw in range(0, 360, 90):
            with stage.at((0, 0, 0), yaw):
                put(stage, furniture.fountain(), (13, 13))
                put(stage, furniture.palm(), (17, 17), (17.2, 10.5, 50), (10.5, 17.2, 20))
                put(stage, gimmicks.flower_bed(), (6.5, 16.5), (-6.5, 16.5))
        gold_ring(stage, (0, 0, 0), 9.5, 12, 800)


def bank(stage):
    with district(stage, "Bank", [0], [1], MARBLE):
        landmark(stage, landmarks.bank(), 0, 0)
        put(stage, gimmicks.sandbags(), (-10, -15), (10, -15))
        put(stage, furniture.palm(), (-16, -16), (16, -16, 30), (-16, 16), (16, 16))
        chest(stage, "CashTransportCar", (-16, 0, -2))
        chest(stage, "CashTransportCar", (16, 0, 6), 180)
        gold(stage, (-10, landmarks.TERRACE, -4), (10, landmarks.TERRACE, -4), 6, 1000)


def tower_square(stage):
    with district(stage, "Tower", [0], [2], CONCRETE) as floor:
        patch(stage, floor, circle(8, 16), CREAM)
        star(floor, 0, 0, 7.6, "#f0333f")
        landmark(stage, landmarks.radio_tower(), 0, 0)
        put(stage, gimmicks.flower_bed(), (0, -9), (0, 9))
        put(stage, gimmicks.slide_gate(), (-9, 0, 90), (9, 0, 90))
        put(stage, furniture.green_tree(), (-15, -15), (15, -15), (-15, 14), (15, 14))
        put(stage, furniture.stall("GIFTS", VIOLET), (-15, 5, 90), (15, -5, 90))
        chest(stage, "ATM_Triangle", (0, 0, 0))
        gold_ring(stage, (0, 0, 0), 5.5, 8)


def park(stage):
    with district(stage, "Park", [-2, -1], [1, 2], GRASS, 4) as floor:
        sand = "#f2cf8d"
        for outline in (rectangle(-43, -2.5, 43, 2.5), rectangle(-2.5, -43, 2.5, 43), circle(9, 16), [(-2, -2), (2, 2), (43, -39), (43, -43), (39, -43)]):
            patch(stage, floor, outline, sand)
        for start, end in (((5, 0), (43, 0)), ((-5, 0), (-43, 0)), ((0, 5), (0, 43)), ((0, -5), (0, -43)), ((4, -4), (42, -42))):
            flagstones(floor, start, end, "#e3b877")
        patch(stage, floor, circle(13.5, 18, (-21, -21)), sand)
        patch(stage, floor, circle(12, 18, (-21, -21)), "#4fc3f5", 0.02)
        for x, z in circle(8.5, 7, (-21, -21)):
            floor.paint("#2a9a66").floor(circle(0.7, 6, (x, z)), 0.03)
        landmark(stage, Thing("Pond").hull([(x, y, z) for x, z in circle(12, 18) for y in (-1, 0.005)], "Mud"), -21, -21)
        landmark(stage, landmarks.ferris_wheel(), -22, 26, 315)
        landmark(stage, landmarks.pagoda(), 22, 24)
        put(stage, furniture.fountain(), (0, 0))
        put(stage, furniture.mound("Islet", "#86d95e", 5, 0.9, "Plain"), (-21, -21))
        put(stage, furniture.mound("Hill", "#86d95e", 9, 2.4, "Plain", 3), (31, -12), (12, -32))
        put(stage, furniture.torii(), *((i, -i, 135) for i in range(14, 41, 5)))
        put(stage, gimmicks.flower_bed(), (-14, 4), (14, 4), (-14, -4), (-32, 4), (32, 4), (4, 14, 90), (-4, 14, 90), (-4, -16, 90), (4, 34, 90))
        put(stage, furniture.bench(), (-22, 3.6), (22, 3.6), (3.6, 22, 90), (-3.6, -26, 270))
        put(stage, furniture.stall("CANDY", PINK), (-10, 12, 45), (-33, 11))
        chests = (("ATM", (-21, 0.9, -21)), ("ATM_Triangle", (-22, 0, 26)), ("ATM", (22, 0, 16)), ("ATM", (31, 2.4, -12)), ("Truck", (-38, 0, 0)))
        for kind, position in chests:
            chest(stage, kind, position)
        gold(stage, (11, 0, -11), (38, 0, -38), 8)
        gold(stage, (0, 0, 12), (0, 0, 38), 6)
        gold(stage, (-12, 0, 0), (-32, 0, 0), 5)
        gold_ring(stage, (-21, 0, -21), 8, 6)
        gold_ring(stage, (12, 2.4, -32), 1.4, 3, 1000)

        chance = random.Random(7)
        kinds = (furniture.cherry_tree(), furniture.bush(), furniture.green_tree(), furniture.cherry_tree(), furniture.rock())
        clearings = [(-21, -21, 14), (0, 0, 11), (12, -32, 9), *((x, z, 6) for _, (x, _, z) in chests)]
        for i in range(170):
            x, z = chance.uniform(-41, 41), chance.uniform(-41, 41)
            is_on_path = min(abs(x), abs(z)) < 5 or (x > 0 and abs(x + z) < 6)
            if not is_on_path and all((x - a) ** 2 + (z - b) ** 2 > r * r for a, b, r in clearings) and stage.is_free((x, 0, z), 3.5):
                put(stage, kinds[i % len(kinds)], (x, z, chance.randrange(360)))


def market(stage):
    with district(stage, "Market", [-2, -1], [0], BRICK, 2.5) as floor:
        patch(stage, floor, rectangle(-30, -1.6, 43, 1.6), "#f2cf8d")
        flagstones(floor, (-30, 0), (43, 0), "#e3a86e")
        build(stage, OLD_TOWN, [(-43, 10, -28, 18, 2), (-23, 10, -9, 18, 1), (-4, 10, 8, 18, "WSEN"), (20, 10, 30, 18, 1), (33, 10, 43, 18, 2),
                                (-43, -18, -30, -10, 1), (-18, -18, -6, -10, "E"), (-1, -18, 13, -10, 2), (18, -18, 30, -10, 1),
                                (33, -18, 43, -10, 2)], "SN")
        put(stage, gimmicks.slope("#1f9e8f"), (15.5, 16.6, 270), (-25.5, -14, 90))
        landmark(stage, landmarks.market_gate(), 41, 0, 90)
        landmark(stage, landmarks.clock_tower(), -37, 0)
        stalls = (("FISH", "#3f7df0"), ("FRUIT", "#f0333f"), ("TACOS", "#2a9a66"), ("CANDY", PINK), ("GIFTS", VIOLET))
        for i, x in enumerate(range(-24, 36, 8)):
            put(stage, furniture.stall(*stalls[i % 5]), (x, 4.6))
            put(stage, furniture.stall(*stalls[(i + 2) % 5]), (x + 2, -4.6))
        put(stage, furniture.lanterns(14), *((x, 0, 90) for x in (-19, -3, 13, 29)))
        put(stage, props.CRATE, (-27, 5, 10), (11, 4.8, 30), (-10.8, -4.5), (21.2, -4.4, 20))
        put(stage, gimmicks.slide_gate(), (-6.5, 14), (15.5, -14))
        chest(stage, "ATM_Triangle", (5, 0, 0))
        chest(stage, "ATM", (-30, 0, 0), 270)
        chest(stage, "ATM", (0, ROOF, 14))
        gold(stage, (38, 0, 0), (-24, 0, 0), 12)
        gold(stage, (-16, ROOF, -14), (-8, ROOF, -14), 3, 1000)
        gold(stage, (-20, 0, 8), (30, 0, 8), 4)


def alleys(stage, style, storeys, kind):
    """Narrow ways between tall buildings lead to a hidden court."""
    lots = ((-18, -18, -8, -7), (-8, -18, 2, -7), (7, -18, 18, 2), (-2, 7, 8, 18), (8, 7, 18, 18), (-18, -2, -7, 18))
    build(stage, style, [(*lot, height) for lot, height in zip(lots, storeys)])
    put(stage, gimmicks.slide_gate(), (4.5, -12))
    put(stage, furniture.dumpster(), (-6.2, 10, 90), (12, 6.2), (-12, -6.2))
    put(stage, furniture.lanterns(12), (0, 0, 45))
    put(stage, props.CRATE, (5.8, -2, 10), (-5.8, -1))
    chest(stage, kind, (0, 0, 0))
    gold(stage, (-4, 0, 17), (-4, 0, 5), 3)
    gold(stage, (17, 0, 4), (6, 0, 4), 3)
    gold(stage, (-17, 0, -4), (-6, 0, -4), 3)


def rooftops(stage, style, storeys):
    """Low shops whose roofs are joined by catwalks, with a gap to jump."""
    tall = ((-18, 7, -5, 18), (5, 7, 18, 18), (-18, -18, -9, 2))
    build(stage, style, [(*lot, height) for lot, height in zip(tall, storeys)] + [(-4, -18, 6, -10, "WS"), (9.5, -18, 18, -10, "SE"), (9.5, -4, 18, 2, "WEN")])
    put(stage, gimmicks.slope("#1f9e8f"), (1, -2.5, 180))
    put(stage, gimmicks.catwalk(gimmicks.JUMP_GAP), (6, -16.5, 90))
    put(stage, gimmicks.catwalk(6), (14, -10))
    put(stage, gimmicks.hurdle(), (0, 12))
    put(stage, furniture.dumpster(), (-8.2, -6, 90))
    put(stage, furniture.cherry_tree() if style is OLD_TOWN else furniture.poster_column(), (-4, 2))
    chest(stage, "ATM_Triangle", (14, ROOF, -1))
    gold(stage, (-1, ROOF, -13), (14, ROOF, -13), 2, 1000)
    gold(stage, (14, ROOF, -9), (14, ROOF, -5), 2, 1000)
    gold(stage, (0, 0, 17), (1, 0, 0), 4)


def old_town(stage):
    with district(stage, "OldTownWest", [-2], [-1], COBBLES, 2), stage.at((0, 0, 0), 90):
        alleys(stage, OLD_TOWN, (1, 2, 1, 2, 1, 2), "ATM_Triangle")
    with district(stage, "OldTownEast", [-1], [-1], COBBLES, 2), stage.at((0, 0, 0), 270):
        rooftops(stage, OLD_TOWN, (2, 1, 2))
        chest(stage, "ATM", (-6, 0, 5))


def neon_quarter(stage):
    with district(stage, "NeonSouth", [1], [1], DANCE_FLOOR), stage.at((0, 0, 0), 90):
        rooftops(stage, NEON, (5, 3, 4))
    with district(stage, "NeonEast", [2], [1], DANCE_FLOOR):
        alleys(stage, NEON, (4, 2, 6, 3, 5, 3), "ATM_Triangle")
    with district(stage, "NeonNorth", [1], [2], DANCE_FLOOR) as floor:
        build(stage, NEON, [(-18, 6, -4, 18, 6), (-4, 8, 6, 18, 2), (6, 6, 18, 18, 4), (-18, -18, -8, -1, 3), (9, -18, 18, -6, 2)], "SEW")
        with floor.at((0, 0.01, -5)):
            for i in range(25):
                x, z = i % 5 * 2 - 5, i // 5 * 2 - 5
                floor.paint((PINK, CYAN, YELLOW)[i * 7 % 11 % 3], glow=0.8).floor(rectangle(x + 0.1, z + 0.1, x + 1.9, z + 1.9))
        put(stage, furniture.poster_column(), (-5, -14), (6, -14), (11, 1))
        put(stage, gimmicks.hurdle(), (0.5, -14))
        chest(stage, "ATM", (0, 0, -5))
        gold_ring(stage, (0, 0, -5), 4, 6)
    with district(stage, "Casino", [2], [2], DANCE_FLOOR) as floor:
        landmark(stage, landmarks.casino(), 0, 4)
        patch(stage, floor, rectangle(-3, -20, 3, 4), "#f0333f")
        star(floor, 0, -7, 5, YELLOW)
        put(stage, furniture.palm(), *((x, z, x * z) for x in (-6, 6) for z in (-16, -11, -6)))
        put(stage, furniture.fountain(), (-13, -12), (13, -12))
        put(stage, props.COUPE, (-12, -2, 10), (12.5, -3, 160))
        chest(stage, "BankSafeCasino", (0, 0, -7))
        gold(stage, (0, 0, -19), (0, 0, -11), 4, 1000)


def petrol_station(stage):
    with district(stage, "Petrol", [1], [0], CONCRETE):
        landmark(stage, landmarks.petrol_station(), -7, -8)
        build(stage, DOWNTOWN, [(-18, 7, -6, 18, 3), (-1, 7, 18, 18, 4), (9, -18, 18, -6, "N")])
        put(stage, gimmicks.slope(), (1.5, -16.4, 90))
        put(stage, props.TAXI, (-14, -8, 90), (6, 2, 10))
        put(stage, props.DRUM, (7.7, -8), (7.8, -8.8), (7, -8.5))
        put(stage, gimmicks.hurdle(), (-12, 2))
        put(stage, gimmicks.slide_gate(), (-3.5, 12))
        chest(stage, "Truck", (-7, 0, -8))
        chest(stage, "ATM", (15, 0, 5.5))
        gold(stage, (12, ROOF, -15), (15, ROOF, -9), 3, 1000)
        gold(stage, (-17, 0, -1), (16, 0, -1), 6)


def car_park(stage):
    with district(stage, "CarPark", [2], [0], CONCRETE) as floor:
        landmark(stage, landmarks.deck("ParkingDeck", 12, 9, TEAL, ("#77759e", "#6f6d96"), "Stone"), 3, 4)
        put(stage, gimmicks.slope(width=5), (-16.5, 8, 90), (9, -12.5))
        put(stage, landmarks.climb_wall(), (3, 13, 180), (15, 1, 270))
        lettering(floor, "PARKING", (-5, 0, -9), 2, YELLOW)
        for x in range(-15, 4, 3):
            floor.paint(CREAM).floor(rectangle(x, -18, x + 0.15, -13), 0.01)
        put(stage, props.VAN, (-13.4, -15.5, 90), (10, 7, 90))
        put(stage, props.COUPE, (-4.4, -15.5, 270), (-3, 0, 90))
        put(stage, props.TAXI, (-1.4, -15.5, 90))
        put(stage, props.TAXI, (12, 9, 90), (-3, -2, 90), y=ROOF)
        put(stage, props.COUPE, (9, 9.5, 270), y=ROOF)
        chest(stage, "CashTransportCar", (2, ROOF, 7), 90)
        chest(stage, "ATM", (3, 0, 5))
        gold(stage, (1, ROOF, 1), (13, ROOF, 1), 4, 1000)
        gold(stage, (-16, 0, -8), (3, 0, -8), 4)


def ball_court(stage):
    with district(stage, "Court", [0], [-1], CONCRETE) as floor:
        build(stage, DOWNTOWN, [(-18, 7, -5, 18, 3), (5, 7, 18, 18, 4)], "NSEW")
        patch(stage, floor, rectangle(-13.2, -14.2, 13.2, 0.2), CREAM)
        for mirror in (1, -1):
            with floor.at(scale=(mirror, 1, 1)):
                floor.paint("#ff7a29").floor(rectangle(0.1, -14, 13, 0), 0.02).paint(TEAL).floor(rectangle(8, -9.2, 13, -4.8), 0.03)
                floor.floor(circle(2.2, 14, (8, -7)), 0.03)
        star(floor, 0, -7, 3, INK, 0.03)
        put(stage, props.HOOP, (-13.4, -7, 270), (13.4, -7, 90))
        put(stage, props.graffiti_wall("VioletWall", VIOLET, GANG_TAG), (-9, -16.5), (16.5, -3, 90))
        put(stage, props.graffiti_wall("TealWall", "#1f9e8f", BOOM_TAG), (9, -16.5), (-16.5, -3, 90))
        put(stage, gimmicks.hurdle(), (0, -16.5), (0, 3))
        chest(stage, "ATM_Triangle", (0, 0, -7))
        gold(stage, (-10, 0, -7), (10, 0, -7), 4)
        gold(stage, (0, 0, 7), (0, 0, 17), 3)


def building_site(stage):
    with district(stage, "Site", [1, 2], [-1], SOIL) as floor:
        for z in (-13, -11, 11.5, 13.5):
            tiles(floor, (-42, z, 42, z + 0.6), 0.7, ("#b9834f", "#c98f58"), 0.01)
        landmark(stage, landmarks.steel_frame(), 0, 0)
        landmark(stage, landmarks.tower_crane(), 24, 6, 350)
        put(stage, gimmicks.slope(width=4), (-19.5, 0, 90), (19.5, -4, 270))
        put(stage, landmarks.climb_wall(), (-8, -8), (-8, 8, 180))
        build(stage, DOWNTOWN, [(33, 7, 42, 15, "S")], "W")
        put(stage, props.FENCE, *((x, z) for x in (-39, -33, -15, -9, 9, 15, 33, 39) for z in (-17.5, 17.5)), (-42.5, 12, 90), (-42.5, -12, 90))
        put(stage, furniture.excavator(), (-30, -8, 160))
        put(stage, furniture.mound("SandHeap", "#f7dc94", 6, 1.7, "Sand"), (-31, 8))
        put(stage, furniture.mound("GravelHeap", "#9d98b5", 6, 1.7, "Gravel"), (35, -8))
        put(stage, furniture.pipe_stack(), (-18, -10, 90), (-17, 11, 80), (24, -12, 20), (6, 13, 90))
        put(stage, gimmicks.sandbags(), (-24, 14), (0, -13), (29, 1, 90), (-38, 0, 90))
        put(stage, gimmicks.sandbags(), (-5, 6), (6, -6), y=ROOF)
        put(stage, gimmicks.slide_gate(), (0, 17.5), (-24, -17.5))
        put(stage, props.CRATE, (-6, 3, 10), (-7.1, 3.4), (7, -3, 30), (15, 10))
        put(stage, props.CONE, (-41, 4), (-41, -4), (-27, 17), (-21, 17), (21, 17), (27, 17))
        chest(stage, "ATM_Triangle", (0, ROOF, 0))
        chest(stage, "Truck", (22, 0, 13), 90)
        chest(stage, "ATM", (-31, 1.7, 8))
        gold(stage, (-10, ROOF, -3), (10, ROOF, 3), 4, 1000)
        gold(stage, (-10, 0, 0), (10, 0, 0), 5)
        gold(stage, (-36, 0, -14.5), (30, 0, -15), 7)
        gold_ring(stage, (35, 1.7, -8), 1.2, 3, 1000)


def harbour(stage):
    with district(stage, "Harbour", [-2, 2], [-2], QUAY, 4) as floor:
        with floor.at((0, 0, -19.4), turn=(90, 0, 0)):
            props.hazard_stripes(floor, -120, 120, -0.6, 0.6, -0.01)
        for z in (-15, -5):
            floor.paint(STEEL).floor(rectangle(-70, z - 0.15, 70, z + 0.15), 0.01)
        lettering(floor, "HARBOUR", (0, 0, 13), 3, YELLOW, 180)
        landmark(stage, landmarks.warehouse(), -95, 2)
        for x in (-11.125, -5.375, 5.375, 11.125):
            landmark(stage, landmarks.warehouse_wall(), x - 95, -5)
            landmark(stage, landmarks.warehouse_wall(), x - 95, 9)
        landmark(stage, landmarks.lighthouse(), 108, -11)
        for x in (-38, 22):
            landmark(stage, landmarks.gantry_crane(), x, -10)
        landmark(stage, landmarks.cargo_ship(), -12, -30)
        put(stage, furniture.bollard(), *((x, -18.3) for x in range(-114, 115, 12)))

        chance, boxes = random.Random(4), (props.RED_CONTAINER, props.BLUE_CONTAINER, props.GREEN_CONTAINER)
        for x, z, yaw, levels in ((-70, 10, 0, 2), (-70, 7.4, 0, 1), (-66, -6, 90, 2), (-57, 3, 80, 1), (-54, -10, 0, 1), (-48, 11, 0, 3),
                                  (-41, 11, 0, 1), (-34, 3, 0, 2), (-24, -8, 90, 2), (-21.4, -8, 90, 1), (-15, 6, 20, 1), (-6, -11, 0, 2),
                                  (8, -4, 90, 1), (14, 7, 0, 2), (35, -9, 90, 3), (38, 10, 0, 1), (44.5, 10, 0, 2), (47, -2, 340, 1),
                                  (58, -11, 0, 2), (61, 5, 90, 2), (-112, -12, 0, 2), (-82, -12, 10, 1)):
            for level in range(levels):
                put(stage, chance.choice(boxes), (x, z, yaw + chance.choice((0, 180)) + 3 * level), y=level * props.CONTAINER_HEIGHT)
        build(stage, OLD_TOWN, [(78, 4, 88, 12, "SN"), (91.5, 4, 101, 12, "SEN"), (106, 4, 118, 18, 1)], "NW")
        put(stage, gimmicks.slope(), (70.5, 8, 90))
        put(stage, gimmicks.catwalk(gimmicks.JUMP_GAP), (88, 10.5, 90))
        put(stage, furniture.stall("FISH", "#3f7df0"), (78, -8), (86, -10), (94, -8))
        put(stage, props.CRATE, (-103, 6, 10), (-102, 7.2), (-88, -2, 30), (-87, 6), (-46, -2, 15), (27, 3), (28.2, 3.4, 20), (70, -5, 40))
        put(stage, props.DRUM, (-30, -14), (-29.2, -13.5), (2, 4), (2.8, 4.4), (52, 4))
        put(stage, gimmicks.hurdle(), (-75, 0, 90), (-8, 0, 90), (53, -6, 90), (26, 12))
        put(stage, gimmicks.slide_gate(), (-62, 11, 90), (0, -4, 90))
        for kind, position, yaw in (("CashTransportCar", (-95, 0, 2), 90), ("Truck", (-38, 0, -10), 90), ("ATM_Triangle", (22, 0, -10), 0),
                                    ("ATM", (97, ROOF, 8), 90), ("ATM", (-63, 0, 3), 180)):
            chest(stage, kind, position, yaw)
        gold(stage, (-105, 0, -16), (100, 0, -16), 16)
        gold(stage, (-80, 0, 1), (66, 0, 0), 12)
        gold(stage, (80, ROOF, 7), (86, ROOF, 7), 3, 1000)

    stage.place(landmarks.sea(SHORE - 0.4), is_streamed=False)
    stage.plan.paint(rectangle(-200, -200, 200, SHORE), "#2f9fe8", -0.3)
    stage.place(Thing("QuayEdge").box((-125, -1, SHORE - 2), (125, 30, SHORE), "Stone", FENCE_LAYER, StageInvisibleWall={}))


ALL = (plaza, bank, tower_square, park, market, old_town, neon_quarter, petrol_station, car_park, ball_court, building_site, harbour)
