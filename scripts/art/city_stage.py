#!/usr/bin/env python3
"""Makes the city of the team battles: five by five blocks around the origin, with houses on three sides and the sea in
the south. city/districts.py fills the blocks; this script has the roads between them and the city's edge."""

import random

import city_props as props
from city import districts, furniture, landmarks, loot, show
from city.buildings import CYAN
from city.ground import ASPHALT, PITCH, ROAD_LEVEL, crossing, road
from city_houses import HOUSES, LOT, backdrop, row_of_houses, skyline
from mesh import Mesh, rectangle
from stage import FENCE_LAYER, Stage, Thing
from street_kit import PINK, TEAL

EDGE = 120
NEXT_STREET = EDGE + LOT + 14  # where the houses behind those at the edge begin
LARGE_MAP_UNITS = 900  # the side of the large map, in the units of the interface
# The middle and the yaw of each piece of road. Districts of several blocks have none inside.
ROADS = ([(column * PITCH, z, 90) for z in (-75, -25, 25, 75) for column in range(0 if z == 75 else -2, 3)] +
         [(x, row * PITCH, 0) for x, rows in ((-75, [-1]), (-25, range(-1, 3)), (25, range(-1, 3)), (75, range(3))) for row in rows])
NAMES = {"BANK": (0, 58), "TOWER": (0, 100), "PARK": (-75, 75), "MARKET": (-75, 0), "OLD_TOWN": (-75, -50), "NEON": (72, 58),
         "CASINO": (100, 104), "PARKING": (100, 0), "BUILDING_SITE": (75, -50), "HARBOR": (0, -100)}

stage = Stage("City", "stage_city", size=260, block_size=PITCH)


def roads():
    stage.plan.paint(rectangle(-130, -130, 130, 130), ASPHALT)
    stage.place(Thing("Bedrock").box((-EDGE - 4, -2, -EDGE - 2), (EDGE + 4, ROAD_LEVEL, EDGE + 4), "Stone"))
    for x, z, yaw in ROADS:
        stage.place(road(), (x, ROAD_LEVEL, z), yaw, is_streamed=False)
    for x in (-75, -25, 25, 75):
        for z in (-75, -25, 25, 75):
            if (x, z) != (-75, 75):
                stage.place(crossing(), (x, ROAD_LEVEL, z), is_streamed=False)


def street_furniture():
    """Cars park at the kerb, which leaves the middle of each road to the buses."""
    chance = random.Random(2)
    for i, (x, z, yaw) in enumerate(ROADS):
        for side in (0, 180):
            with stage.at((x, 0, z), yaw + side):
                stage.place(props.litter(i % 3), (0, ROAD_LEVEL, 7), 90 * i)
                stage.place(props.LAMP, (5.4, 0, -12))
                if chance.random() < 0.75:
                    stage.place(chance.choice((props.TAXI, props.COUPE, props.VAN)), (3.75, ROAD_LEVEL, chance.uniform(-8, 8)), 270)
                if max(abs(x), abs(z)) > 25:
                    stage.place(chance.choice((props.TREE, props.TREE, props.HYDRANT)), (5.6, 0, 10))
                if not side and i % 2:
                    stage.place(props.TRAFFIC_LIGHT, (5.4, 0, 19))
        if i % 3 == 0:
            with stage.at((x, 0, z), yaw):
                loot.gold(stage, (0, ROAD_LEVEL, -6), (0, ROAD_LEVEL, 6), 2)
    for word, color, x, z, yaw in (("NEON CITY", PINK, 38, 75, 90), ("PARADISE", CYAN, 75, 38, 0), ("OLD TOWN", "#f0333f", -88, -25, 90),
                                   ("HARBOUR", TEAL, -25, -44, 0)):
        stage.place(furniture.arch(word, color, 5.8, show.BUS_CAMERA_HEIGHT + 2.4), (x, 0, z), yaw)


def edge():
    chance, lots = random.Random(9), 2 * EDGE // LOT
    for start, yaw in (((-EDGE, 0, -EDGE), 270), ((-EDGE, 0, EDGE), 0), ((EDGE, 0, EDGE), 90)):
        letters = "".join("".join(chance.sample(sorted(HOUSES), len(HOUSES))) for _ in range(4))[:lots]
        row_of_houses(stage, letters, start, yaw)
    wall = Thing("CityLimit").box((-EDGE - 4, -1, EDGE + 0.2), (EDGE + 4, 40, EDGE + 4), "Stone", FENCE_LAYER, StageInvisibleWall={})
    for yaw in (270, 0, 90):
        stage.place(wall, yaw=yaw)
    for x, z, yaw in ROADS:
        if abs(x if yaw else z) == 2 * PITCH:
            end = ((EDGE if x > 0 else -EDGE, 0, z), 90 if x > 0 else 270) if yaw else ((x, 0, EDGE), 0)
            stage.place(landmarks.tunnel(), *end)
    land = Mesh().paint("#7d74b8")
    for area in ((-700, -EDGE, -EDGE, 700), (EDGE, -EDGE, 700, 700), (-EDGE, EDGE, EDGE, 700)):
        land.floor(rectangle(*area), -0.2)
    stage.place(Thing("Land", land, casts_shadows=False), is_streamed=False)
    for side, place, yaw, length in (("West", (-NEXT_STREET, 0, 15), 270, 2 * EDGE + 30), ("North", (0, 0, NEXT_STREET), 0, 2 * NEXT_STREET),
                                     ("East", (NEXT_STREET, 0, 15), 90, 2 * EDGE + 30)):
        stage.place(backdrop(f"Backdrop{side}", length), place, yaw, is_streamed=False)
    stage.place(skyline((0, 10), (195, 195), 60, southmost=-110), is_streamed=False)


def guards():
    """The smaller matches take the first four enemies and the first three drones."""
    for kind, patrol in ((loot.ELITE, ((0, 34), (-14, 28), (14, 28))),
                         (loot.THUG, ((-95, -104), (-111, -96), (-111, -108))),
                         (loot.THUG, ((75, -56), (61, -56), (67, -44), (85, -44))),
                         (loot.THUG, ((-75, 68), (-63, 68), (-61, 82), (-75, 82))),
                         (loot.ELITE, ((103, 90), (87, 92), (87, 76), (103, 76))),
                         (loot.THUG, ((-62, 0), (-78, 0), (-46, 0))),
                         (loot.THUG, ((0, 95), (-14, 87), (14, 87))),
                         (loot.THUG, ((52, -92), (36, -86), (36, -98)))):
        loot.enemies(stage, kind, (patrol[0][0], 0, patrol[0][1]), patrol)
    for kind, patrol in ((loot.HEAVY_DRONE, ((25, 25), (25, -25), (-25, -25), (-25, 25))),
                         (loot.GUN_DRONE, ((75, 75), (75, 25), (25, 25), (25, 75))),
                         (loot.GUN_DRONE, ((-75, -75), (-75, -25), (-25, -25), (-25, -75))),
                         (loot.GUN_DRONE, ((-75, 100), (-75, 82), (-45, 75))),
                         (loot.GUN_DRONE, ((100, -25), (75, -25), (75, 25), (100, 25))),
                         (loot.HEAVY_DRONE, ((75, -75), (25, -75), (100, -75)))):
        loot.enemies(stage, kind, (patrol[0][0], 0, patrol[0][1]), patrol, reach=130, respawn_time=40)


if __name__ == "__main__":
    roads()
    for part in (*districts.ALL, show.greeting_areas, show.practice_start, show.victory_square, show.top_player_screens,
                 show.camera_flights, show.bus_run, show.robbery_start):
        part(stage)
    for part in (edge, street_furniture, guards):
        part()
    stage.daylight(sun_yaw=28, fog_density=0.002)
    scale = LARGE_MAP_UNITS / stage.plan.size
    stage.settings |= {"mapScaleRateByZoomMode": 3, "seAmbient": "Sound/SE/Battle/se_ambient_city", "bgmLoop": "Sound/BGM/Battle/battle_junk",
                       "landmarks": [{"name": f"LANDMARK_{name}", "position": [x * scale, z * scale]} for name, (x, z) in NAMES.items()]}
    stage.main()
