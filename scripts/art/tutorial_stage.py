#!/usr/bin/env python3
"""Makes the tutorial's stage: a street that runs north, a container yard, a ball court and a crossroads.

Places are metres from where the player starts. The tutorial sets up its own obstacles and chests on the road, so
the road's middle stays free.
"""

import city_props as props
from city_houses import BOOM_TAG, GANG_TAG, HALF, LOT, row_of_houses, skyline
from mesh import Mesh, circle, rectangle
from stage import Stage, Thing
from street_kit import CREAM, KERB, PINK, TEAL, YELLOW, bunting

ROAD, FACADE = 6, 9  # from the middle line to the kerb, and to the houses
SOUTH, NORTH = -14, 166
# One letter of city_houses.HOUSES for each lot from south to north; a dot leaves it open.
WEST_SIDE = "TRHGPB...T.HRGP"
EAST_SIDE = "GP...RTHBP.RGTH"
YARD, COURT, CROSSROADS = 28, 76, 112  # the z of their middles
SQUARE = 3 * LOT  # the yard's and the court's side
NORTHWARDS, EASTWARDS, SOUTHWARDS, WESTWARDS = 0, 90, 180, 270

stage = Stage("Tutorial", "stage_tutorial", size=200, origin=(-100, 0, -370))
stage.plan.centre = (0, (SOUTH + NORTH) / 2)
# Two houses that meet in a corner share only an edge, and a body that is shoved there would slip out between them.
CORNER = Thing("Corner").box((-2, 0, 0), (2, 8, 2), "Brick")


def close_corners(half_width, z):
    """Of a dead end whose back wall is at `z`."""
    for side in (-1, 1):
        stage.place(CORNER, (side * half_width, 0, z))


def ground():
    mesh = Mesh()
    with mesh.at(turn=(90, 0, 0)):  # x and y are now x and z, and -z is up
        mesh.paint("#66648a")
        for z in range(SOUTH, NORTH, SQUARE):
            mesh.flat(rectangle(-FACADE, z, FACADE, z + SQUARE))
        for side in (-1, 1):
            mesh.flat(rectangle(side * 21 - LOT, CROSSROADS - HALF, side * 21 + LOT, CROSSROADS + HALF))
        road_markings(mesh)
        with mesh.at((FACADE, YARD - SQUARE / 2, 0)):
            yard_floor(mesh)
        with mesh.at((-FACADE - SQUARE / 2, COURT, 0)):
            court_floor(mesh)
        mesh.paint("#57557d").flat(rectangle(-250, -250, 250, 400), 0.5)  # for cameras above the roofs
    reach = FACADE + SQUARE
    stage.plan.paint(rectangle(-reach, SOUTH, reach, NORTH), "#66648a")
    return Thing("Ground", mesh, casts_shadows=False).box((-reach, -2, SOUTH), (reach, 0, NORTH), "Stone")


def road_markings(mesh):
    crossings = (7, 64, CROSSROADS - 8.5, CROSSROADS + 8.5)
    for z in crossings:
        for i in range(9):
            mesh.paint(CREAM).flat(rectangle(-5.35 + i * 1.25, z - 1.7, -4.65 + i * 1.25, z + 1.7), -0.01)
    for z in range(SOUTH + 2, NORTH - 4, 5):
        if all(abs(z + 1.4 - crossing) > 4 for crossing in (*crossings, CROSSROADS)):
            mesh.paint(YELLOW).flat(rectangle(-0.11, z, 0.11, z + 2.8), -0.01)
    for x, z in ((-2.2, 1.5), (1.8, 31), (-1.6, 83), (2, 137)):
        mesh.paint("#45436a").flat(circle(0.55, 10, (x, z)), -0.01).paint("#7b79a0").flat(circle(0.4, 10, (x, z)), -0.02)
    for x, z in ((2.4, 13), (-2.4, 44), (2.4, 92), (-2.4, 128)):
        with mesh.at((x, z, 0)):
            mesh.paint(CREAM).flat([(-0.6, 2), (0, 3.6), (0.6, 2)], -0.01).flat(rectangle(-0.17, 0, 0.17, 2), -0.01)


def scatter_litter():
    places = [(0, z) for z in range(SOUTH + 6, NORTH - 4, 9)]
    places += [(14, YARD - 9), (14, YARD + 1), (15, YARD + 11), (24, YARD + 8), (-13.5, COURT), (-13.5, COURT - 9)]
    for i, (x, z) in enumerate(places):
        stage.place(props.litter(i % 3), (x, 0, z), 90 * (i * 3 // 2))


def yard_floor(mesh):
    for i in range(36):
        x, z = i % 6 * 6, i // 6 * 6
        mesh.paint("#a394b5" if (i + i // 6) % 2 else "#9889ad").flat(rectangle(x, z, x + 6, z + 6))
    for i in range(5):
        mesh.paint(YELLOW).flat(rectangle(3 + i * 3.2, 0.5, 3.15 + i * 3.2, 6), -0.01)


def court_floor(mesh):
    half = SQUARE / 2
    mesh.paint("#e08a6d").flat(rectangle(-half, -half, half, half))
    mesh.paint(CREAM).flat(rectangle(-7.2, -12.2, 7.2, 12.2), -0.01)
    for mirror in (1, -1):
        with mesh.at(scale=(1, mirror, 1)):
            mesh.paint(TEAL).flat(rectangle(-7, 0.1, 7, 12), -0.02)
            mesh.paint(CREAM).flat(circle(2.2, 16, (0, 7)), -0.03).paint(PINK).flat(rectangle(-2.2, 7, 2.2, 12), -0.04)
    mesh.paint(CREAM).flat(circle(2.2, 16), -0.03).paint(YELLOW).flat(circle(2, 16), -0.04)


def pavement():
    """In front of one lot, whose house would stand at the origin."""
    low, high = (-HALF, 0, ROAD - FACADE), (HALF, KERB, 0)
    mesh = Mesh().paint("#e3cbbd").box(low, high, "-y")
    with mesh.at((0, KERB, 0), turn=(90, 0, 0)):
        mesh.paint(CREAM).flat(rectangle(-HALF, low[2], HALF, low[2] + 0.3), -0.01).paint("#c4a9a8")
        for i in range(8):
            mesh.flat(rectangle(-HALF + i * 1.5, low[2] + 0.3, 0.05 - HALF + i * 1.5, 0), -0.01)
    return Thing("Pavement", mesh, casts_shadows=False).kerb((-HALF, low[2], HALF, 0), 0, KERB, "Stone")


def street():
    row_of_houses(stage, WEST_SIDE, (-FACADE, 0, SOUTH), WESTWARDS)
    row_of_houses(stage, EAST_SIDE[::-1], (FACADE, 0, NORTH), EASTWARDS)
    row_of_houses(stage, "HBT", (-1.5 * LOT, 0, NORTH), NORTHWARDS)
    row_of_houses(stage, "PBH", (1.5 * LOT, 0, SOUTH), SOUTHWARDS)
    slab = pavement()
    for side, yaw, letters in ((-1, WESTWARDS, WEST_SIDE), (1, EASTWARDS, EAST_SIDE)):
        for lot, letter in enumerate(letters):
            if letter == ".":
                continue
            with stage.at((side * FACADE, 0, SOUTH + HALF + lot * LOT), yaw):
                stage.place(slab)
                stage.place(props.LAMP if lot % 2 else props.TREE, (4 * side, KERB, -2.4), WESTWARDS)
                if letter in "RH":
                    stage.place(props.VENDING_MACHINE, (2.6, KERB, 0))
                if letter in "GP":
                    stage.place(props.HYDRANT, (-1, KERB, -2.4))

    for thing, x, z in ((props.TAXI, -4.9, 14), (props.COUPE, 4.9, 0), (props.VAN, -4.9, 35), (props.COUPE, -4.9, 53),
                        (props.TAXI, 4.9, 74), (props.VAN, 4.9, 95), (props.TAXI, -4.9, 131), (props.COUPE, 4.9, 141)):
        stage.place(thing, (x, 0, z), 270 if x > 0 else 90)
    flags = Thing("Bunting", bunting(26, 2 * FACADE))
    for z in (4, 90, 128, 146):
        stage.place(flags, (FACADE, 6.4, z))
        stage.place(flags, (-FACADE, 6.4, z), SOUTHWARDS)
    stage.place(props.railway_bridge(FACADE), (0, 0, 49))
    for x in (-4.5, -1.5, 1.5, 4.5):
        stage.place(props.BARRIER, (x * 1.1, 0, NORTH - 3))


def crossroads():
    for yaw, letters in ((EASTWARDS, "BGT"), (WESTWARDS, "RTG")):
        with stage.at((0, 0, CROSSROADS), yaw):
            row_of_houses(stage, letters[0], (-HALF, 0, FACADE + 2 * LOT), NORTHWARDS)
            row_of_houses(stage, letters[1], (-HALF, 0, FACADE + LOT), WESTWARDS)
            row_of_houses(stage, letters[2], (HALF, 0, FACADE + 2 * LOT), EASTWARDS)
            close_corners(HALF, FACADE + 2 * LOT)
            stage.place(props.BARRIER, (-2.5, 0, 13), 10)
            stage.place(props.BARRIER, (2.5, 0, 19), -8)
            stage.place(props.VAN, (-2, 0, 27), 25)
        with stage.at((0, 0, CROSSROADS), yaw - 90):
            stage.place(props.TRAFFIC_LIGHT, (ROAD + 0.5, KERB, HALF + 0.6))


def enclose_square(left, back, right):
    """Around a square that opens from the origin towards +z. The street's own houses are its first on each side."""
    row_of_houses(stage, left, (-SQUARE / 2, 0, LOT), WESTWARDS)
    row_of_houses(stage, back, (-SQUARE / 2, 0, SQUARE), NORTHWARDS)
    row_of_houses(stage, right, (SQUARE / 2, 0, SQUARE), EASTWARDS)
    close_corners(SQUARE / 2, SQUARE)


def yard():
    dock = 1.3
    with stage.at((FACADE, 0, YARD), EASTWARDS):
        enclose_square("TG", "GBT", "HG")
        for x in (-15, -9, 15):
            stage.place(props.FENCE, (x, 0, 0.3))
        # A ramp leads onto the dock, and a second one from there onto the containers.
        stage.place(props.ramp("DockRamp", 4, 6, dock), (0, 0, 10))
        stage.place(props.platform("Dock", 16, 12, dock), (0, 0, 16))
        stage.place(props.ramp("ContainerRamp", 2.5, 4.5, props.CONTAINER_HEIGHT - dock), (3.5, dock, 26), EASTWARDS)
        for thing, position, yaw in (
                (props.GREEN_CONTAINER, (11, 0, 26), 0), (props.BLUE_CONTAINER, (11, 0, 23.5), 0),
                (props.BLUE_CONTAINER, (-1, 0, 29.3), 0), (props.RED_CONTAINER, (-0.5, props.CONTAINER_HEIGHT, 29.3), 4),
                (props.RED_CONTAINER, (-13, 0, 14), 80), (props.GREEN_CONTAINER, (-13.5, 0, 24), 95),
                (props.BLUE_CONTAINER, (-13.4, props.CONTAINER_HEIGHT, 23.6), 270), (props.RED_CONTAINER, (12.5, 0, 12), 60),
                (props.CRATE, (-5.5, dock, 19), 10), (props.CRATE, (-6.4, dock, 20.1), 35), (props.CRATE, (-6, dock + 1.1, 19.6), 0),
                (props.CRATE, (5.5, dock, 18), 20), (props.CRATE, (4.2, 0, 15.2), 0), (props.BARRIER, (-6, 0, 8), 15),
                (props.DRUM, (-3.2, 0, 15.3), 0), (props.DRUM, (-4.1, 0, 15.1), 0), (props.DRUM, (7, 0, 6), 0),
                (props.CONE, (-2.4, 0, 9.7), 0), (props.CONE, (2.4, 0, 9.7), 30), (props.VAN, (13.2, 0, 3.6), 0)):
            stage.place(thing, position, yaw)


def court():
    with stage.at((-FACADE, 0, COURT), WESTWARDS):
        enclose_square("GR", "TPH", "BT")
        stage.place(props.graffiti_wall("VioletWall", "#5a55d6", GANG_TAG), (-13, 0, 1))
        stage.place(props.graffiti_wall("TealWall", "#1f9e8f", BOOM_TAG), (13, 0, 1))
        for x, yaw in ((-12.3, WESTWARDS), (12.3, EASTWARDS)):
            stage.place(props.HOOP, (x, 0, SQUARE / 2), yaw)
        for step, name in enumerate(("LowStand", "HighStand")):
            stage.place(props.platform(name, 12, 2.5, 0.8 * (step + 1)), (0, 0, 27.5 + 2.5 * step))
        stage.place(props.ramp("StandRamp", 2.5, 4, 0.8), (-10, 0, 28.75), EASTWARDS)
        for x, z in ((-15, 7), (15, 7), (-15, 30), (15, 30)):
            stage.place(props.TREE, (x, 0, z), x * z)
        for x in (-5, 5):
            stage.place(props.BARRIER, (x, 0, 6))


def markers():
    """No chests, gold or enemies: the tutorial takes the first of each that it finds for its own."""
    stage.mark("PlayerSpawnArea", (0, 0, 0), components={"PlayerSpawnArea": {}})


if __name__ == "__main__":
    stage.place(ground())
    stage.place(skyline((0, 76), (105, 150)))
    for part in (street, scatter_litter, crossroads, yard, court, stage.daylight, markers):
        part()
    stage.settings |= {"seAmbient": "Sound/SE/Battle/se_ambient_city", "bgmLoop": "Sound/BGM/Battle/battle_junk_inst"}
    stage.main()
