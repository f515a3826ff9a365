#!/usr/bin/env python3
"""Makes the trial's stage: a yard between houses, with an obstacle course in the west, a sample of every kind of ground
in the east, every kind of chest along the middle, and the enemies from there to the far end."""

import random

import city_props as props
from city import furniture, gimmicks, loot
from city.buildings import DOWNTOWN, VIOLET, low_shop
from city.ground import lettering, tiles
from city_houses import BOOM_TAG, GANG_TAG, row_of_houses, skyline
from mesh import Mesh, circle, rectangle
from stage import Stage, Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, bunting, burst

WEST, SOUTH, EAST, NORTH = -30, -42, 30, 42
START = -33  # the player's z
TRACK = -13  # the x of the obstacle course
ROOF = gimmicks.CLIMB_HEIGHT
SAMPLE = 6, 5  # the sides of a piece of ground
# A surface's colours, and the sides of its planks, plates or stones. A single number means round spots.
GROUNDS = {"Wood": (("#d9965a", "#c98552"), (6, 0.625)), "Metal": (("#8fa3d9", "#8398cf"), (1.5, 1.25)),
           "Plain": (("#6fcf63", "#5bbd55"), 0.35), "Soil": (("#b97a4f", "#a96d46"), (6, 0.5)),
           "Cloth": (("#e0467c", "#f2a0bd"), (1, 5)), "Brick": (("#e8705a", "#d9614d", "#f08468"), (0.75, 0.5)),
           "Gravel": (("#9d98b5", "#7f7a9a"), 0.2), "Marble": (("#f5ecf5", "#d3c3e3"), (1.5, 1.25)),
           "Mud": (("#7a5648", "#5f4238"), 0.6), "Sand": (("#f7dc94", "#e8c87a"), 0.12),
           "Tutanaga": (("#69b8ab", "#5aa597"), (0.4, 5)), "Wiremesh": (("#5c5a85", "#45436a"), (0.5, 0.5)),
           "Glass": (("#9fe6ff", "#b9eeff"), (2, 2.5)), "Stone": (("#b9b0d0", "#aaa1c4", "#c6bedb"), (1.2, 1))}

stage = Stage("Trial", "stage_trial", size=100)
floor = Mesh()


def ground():
    tiles(floor, (WEST, SOUTH, EAST, 21), 3, ("#9c93cf", "#9188c6"))
    tiles(floor, (WEST, 21, EAST, NORTH), 3, ("#e08a6d", "#d67d68"))
    floor.paint(CREAM).floor(rectangle(-3.2, SOUTH, 3.2, 2), 0.01).floor(circle(8.3, 24, (0, 8)), 0.01)
    tiles(floor, (-3, SOUTH, 3, 2), 2, (TEAL, "#2bd1bd"), 0.02).paint(TEAL).floor(circle(8, 24, (0, 8)), 0.025)
    lettering(floor, "GO!", (0, 0, START + 2.4), 1.3, YELLOW)
    lettering(floor, "FIGHT", (0, 0, START + 19), 1.1, YELLOW)
    with floor.at((0, 0, START + 11), turn=(90, 0, 0)):
        burst(floor.paint(PINK), (2.7, 2.7), -0.03)
    with floor.at((0, 0, 8), turn=(90, 0, 0)):
        burst(floor.paint(YELLOW), (7, 7), -0.035)
    with floor.at((0, 0, 21), turn=(90, 0, 0)):
        props.hazard_stripes(floor, WEST, EAST, -0.5, 0.5, -0.01)
    lettering(floor, "DANGER", (0, 0, 18.6), 1.8, PINK)
    floor.paint("#57557d").floor(rectangle(-250, -250, 250, 250), -0.5)  # for cameras above the roofs
    stage.place(Thing("Ground", floor, casts_shadows=False).box((WEST - 2, -2, SOUTH - 2), (EAST + 2, 0, NORTH + 2), "Stone"))
    for area, color in (((WEST, SOUTH, EAST, 21), "#9c93cf"), ((WEST, 21, EAST, NORTH), "#e08a6d"), ((-3, SOUTH, 3, 2), TEAL)):
        stage.plan.paint(rectangle(*area), color)
    stage.plan.paint(circle(8, 24, (0, 8)), TEAL)


def surroundings():
    for letters, start, yaw in (("RPBHT", (WEST, 0, NORTH), 0), ("GTRHPBR", (EAST, 0, NORTH), 90),
                                ("PHGRT", (EAST, 0, SOUTH), 180), ("TRBPGHP", (WEST, 0, SOUTH), 270)):
        row_of_houses(stage, letters, start, yaw)
    corner = Thing("Corner").box((-2, 0, -2), (2, 8, 2), "Brick")
    for x, z in rectangle(WEST - 1.9, SOUTH - 1.9, EAST + 1.9, NORTH + 1.9):
        stage.place(corner, (x, 0, z))
    stage.place(skyline((0, 0), (105, 120)))
    stage.place(furniture.arch("TRAINING", PINK, 4.4), (0, 0, -8))
    flags = Thing("Bunting", bunting(14, 8.8))
    for z in (-34, -3):
        for side in (-1, 1):
            stage.place(furniture.palm(), (4.4 * side, 0, z), 40 * z * side)
        stage.place(flags, (4.4, 5.4, z))
        stage.place(flags, (-4.4, 5.4, z), 180)
    for side in (-1, 1):
        stage.place(furniture.palm(), (6.5 * side, 0, -17), 100 * side)
    for z in range(-36, 20, 12):
        for side in (-1, 1):
            stage.place(furniture.cherry_tree() if z % 24 else furniture.green_tree(), (26 * side, 0, z), 7 * z)
            stage.place(furniture.bench(), (27 * side, 0, z + 5), 90 * side)
    for thing, x, z, yaw in ((gimmicks.flower_bed(), -4.4, -22, 90), (gimmicks.flower_bed(), 4.4, -22, 90), (props.TAXI, -20, -38, 10),
                             (props.COUPE, 20, -38, 170), (props.VENDING_MACHINE, 7, SOUTH, 180), (furniture.poster_column(), -6.5, -6, 0),
                             (furniture.poster_column(), 6.5, -6, 20), (props.CONE, -2.4, -13, 0), (props.CONE, 2.2, -11, 0)):
        stage.place(thing, (x, 0, z), yaw)


def obstacle_course():
    floor.paint(CREAM).floor(rectangle(TRACK - 2.6, -38, TRACK + 2.6, -8), 0.01)
    floor.paint("#f0654f").floor(rectangle(TRACK - 2.4, -37.8, TRACK + 2.4, -8), 0.02)
    stage.plan.paint(rectangle(TRACK - 2.6, -38, TRACK + 2.6, -8), "#f0654f")
    with stage.at((TRACK, 0, 0)):
        for word, z in (("VAULT", -32), ("SLIDE", -22), ("CLIMB", -11)):
            lettering(floor, word, (TRACK, 0, z), 1)
        stage.place(gimmicks.hurdle(), (0, 0, -29))
        stage.place(gimmicks.slide_gate(), (0, 0, -19))
        stage.place(low_shop("TakeOffRoof", 3, 4, DOWNTOWN, "S", "E"), (0, 0, -4))
        stage.place(low_shop("LandingRoof", 3, 4, DOWNTOWN, "W", "E"), (0, 0, 4 + gimmicks.JUMP_GAP))
        stage.place(gimmicks.slope(), (0, 0, 8 + gimmicks.JUMP_GAP + gimmicks.SLOPE_LENGTH), 180)
        stage.place(gimmicks.slope(), (-3 - gimmicks.SLOPE_LENGTH, 0, -4), 90)
        lettering(floor, "JUMP", (TRACK, ROOF, -2), 1.2, INK)
        loot.gold(stage, (0, 0, -25), (0, 0, -14), 2)
        loot.gold(stage, (0, ROOF, -5), (0, ROOF, 8), 2, 2000)


def piece_of_ground(colors, pattern):
    """It shows by its look what steps on it sound like."""
    mesh, (width, depth) = Mesh(), SAMPLE
    if isinstance(pattern, tuple):
        with mesh.at(scale=(pattern[0], 1, pattern[1])):
            return tiles(mesh, (0, 0, width / pattern[0], depth / pattern[1]), 1, colors, 0.01, len(colors) == 2)
    chance = random.Random(colors[0])
    mesh.paint(colors[0]).floor(rectangle(0, 0, width, depth), 0.01).paint(colors[1])
    for _ in range(round(7 / pattern)):
        radius = chance.uniform(0.6, 1) * pattern
        mesh.floor(circle(radius, 6, [chance.uniform(radius, side - radius) for side in SAMPLE]), 0.02)
    return mesh


def ground_samples():
    width, depth = SAMPLE
    for i, (surface, (colors, pattern)) in enumerate(GROUNDS.items()):
        thing = Thing(f"{surface}Sample", piece_of_ground(colors, pattern), casts_shadows=False, map_color=colors[0])
        stage.place(thing.box((0, -1, 0), (width, 0.005, depth), surface), (10 + i % 2 * width, 0, -34 + i // 2 * depth))
    stage.place(gimmicks.keep_out_pad(), (13, 0, 6))
    stage.place(furniture.mound("Hill", "#6fcf63", 5, 1.2, "Plain"), (19, 0, 13))
    loot.gold(stage, (19, 1.2, 13), value=2000)


def battlefield():
    for thing, x, z, yaw in ((props.RED_CONTAINER, -15, 25, 0), (props.BLUE_CONTAINER, 0, 28, 0), (props.GREEN_CONTAINER, 15, 25, 0),
                             (props.graffiti_wall("VioletWall", VIOLET, GANG_TAG), -21, 25, 10),
                             (props.graffiti_wall("TealWall", "#1f9e8f", BOOM_TAG), 21, 25, -10),
                             (gimmicks.sandbags(), -7, 22.5, 0), (gimmicks.sandbags(), 7, 22.5, 0), (gimmicks.hurdle(), 0, 34, 90),
                             (props.CRATE, -8, 33, 20), (props.CRATE, 9, 32, 0), (props.DRUM, 10.2, 32.3, 0), (props.VAN, -24, 34, 70),
                             (furniture.pipe_stack(), 25, 34, 15)):
        stage.place(thing, (x, 0, z), yaw)
    for x in (-6, 6):  # whoever comes to the great chest sees them, and has a fight
        loot.enemies(stage, loot.THUG, (x, 0, 17), ((x, 17), (x / 3, 17)), 14, 10)
    loot.enemies(stage, loot.ELITE, (0, 0, 39), ((-8, 39), (8, 39)), 24, 15)
    loot.enemies(stage, loot.GUN_DRONE, (-18, 0, 33), ((-18, 30), (-18, 38), (-5, 38)), 30, 10)
    loot.enemies(stage, loot.HEAVY_DRONE, (18, 0, 33), ((18, 30), (18, 38), (5, 38)), 30, 15)


def treasure():
    stage.mark("PlayerSpawnArea", (0, 0, START), components={"PlayerSpawnArea": {"randomPositionSpawning": False}})
    loot.gold(stage, (0, 0, START + 5), (0, 0, START + 8), 3)
    loot.chest(stage, "ATM", (0, 0, START + 11))
    loot.gold(stage, (1.5, 0, -17), (-1.5, 0, -3), 5)
    loot.chest(stage, "ATM_Triangle", (-6.5, 0, -12))
    loot.chest(stage, "CashTransportCar", (7, 0, -12), 20)
    loot.chest(stage, "BankSafe", (0, 0, 8), maxHp=3000, goldDropNum=16)
    loot.chest(stage, "Truck", (-22, 0, 9), 340)
    loot.chest(stage, "BankSafeCasino", (9, 0, 14), 30)


if __name__ == "__main__":
    for part in (ground, surroundings, obstacle_course, ground_samples, battlefield, treasure, stage.daylight):
        part()
    stage.settings |= {"seAmbient": "Sound/SE/Battle/se_ambient_city", "bgmLoop": "Sound/BGM/Battle/battle_junk_inst"}
    stage.main()
