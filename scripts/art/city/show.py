"""What frames a match in the city: the greeting, the camera flights, the bus run, the giant screens and the victory."""

import math

from city import landmarks
from city.furniture import GOLD
from city.ground import ROAD_LEVEL
from city.buildings import VIOLET, name_board
from mesh import Mesh, add, normalized, rectangle, subtract
from stage import Thing, pose
from street_kit import INK, PINK, YELLOW, burst, write

BUS_KPH = 54
BUS_CAMERA_HEIGHT = 7.6  # the signs over the streets hang higher
LANE, CORNER_RADIUS = 1.4, 7  # buses keep left of the middle line
# The crossings that each bus passes, from a tunnel at the city's edge.
ROUTES = {
    "A": [(-108, 25), (-25, 25), (-25, 75), (75, 75), (75, 45)],
    "B": [(25, 108), (25, 25), (75, 25), (75, -25), (45, -25)],
    "C": [(108, -25), (25, -25), (25, -75), (-75, -75), (-75, -45)],
    "D": [(-108, -75), (-25, -75), (-25, 25), (5, 25)],
    "E": [(108, 75), (25, 75), (25, -25), (-65, -25)],
}
# The keys of a flight: (seconds, where the camera is, what it looks at).
GREETING_FLIGHT = [(0, (-30, 12, -165), (-8, 10, -100)), (1.2, (-6, 24, -112), (0, 12, 0)), (2.4, (0, 26, -62), (0, 14, 50)),
                   (3.4, (0, 13, -34), (0, 12, 50))]
DESTINATION_FLIGHT = [(0, (-11, 2.5, -9), (0, 3.6, 0)), (1.2, (-4, 3, -12), (0, 4, 0)), (2.4, (0, 4.5, -16), (0, 6, 0))]


def greeting_areas(stage):
    """In an arc on the plaza, facing the great chest and the bank behind it."""
    for route, angle in zip(ROUTES, (180, 155, 205, 110, 250)):
        position = (12 * math.sin(math.radians(angle)), 0, 12 * math.cos(math.radians(angle)))
        stage.mark("GreetingArea", position, angle + 180, {"GreetingArea": {"busRoute": route}}, scale=[8, 1, 1.5])


def practice_start(stage):
    """For the trial's rule, which may be played here too."""
    stage.mark("PlayerSpawnArea", (0, 0, -13), components={"PlayerSpawnArea": {}})


def victory_square(stage):
    """On the bank's terrace. Its area is inactive, so that nobody waits there for a bus."""
    place = (0, landmarks.TERRACE, 44.5)
    stage.mark("ResultArea", place, 180, {"GreetingArea": {"isResultArea": True}}, active=False)
    mesh = Mesh()
    with mesh.at((0, 2, 3)):
        burst(mesh.paint(PINK, glow=0.9), (5.2, 4.6), 0.1, 14)
        burst(mesh.paint(YELLOW, glow=1), (3.8, 3.4), 0, 14)
    for x, levels in ((-3.4, 4), (-2.2, 2), (2.2, 3), (3.4, 5)):
        for level in range(levels):
            with mesh.at((x, level * 0.35, 1.8), turn=(0, 23 * level * x, 0)):
                mesh.paint("#21c46b", glow=0.4).box((-0.55, 0, -0.3), (0.55, 0.33, 0.3)).paint(GOLD).box((-0.12, 0, -0.31), (0.12, 0.34, 0.31))
    components = {**stage.output.renderer("VictoryBackdrop", mesh, casts_shadows=False),
                  "VictorySquare": {}, "VictorySquareObject": {"isUseInVictoryCutscene": True}}
    stage.scenery.append({"name": "VictorySquare", **pose(place), "components": components})


def top_player_screens(stage):
    """The poster shows through until the top player's camera has drawn into the screen."""
    picture, frame = rectangle(-5.6, 0, 5.6, 6.3), Mesh().paint(INK).box((-6, -0.4, 0.1), (6, 6.7, 0.6))
    frame.paint(VIOLET, glow=0.8).flat(picture, 0.07)
    with frame.at((0, 3.15, 0)):
        burst(frame.paint(PINK, glow=0.9), (5.2, 3), 0.05)
        write(frame.paint(YELLOW, glow=1), "WANTED", 1.7, 0.4, 0.03)
    name_board(frame, "TOP GANG", 7.4, YELLOW, 0, 0.9)
    material = stage.output.record("Screen.mat", shader="@Shaders/Unlit.shader", queue=3000, blend="Alpha")
    screen = stage.output.renderer("Screen", Mesh().paint("#ffffff").flat(picture, 0, rectangle(0, 0, 1, 1)), material, False)
    places, thing = (((-11.5, 5.4, -31), 180), ((31, 5.4, 12.5), 90)), Thing("ScreenFrame", frame, casts_shadows=False)
    for position, yaw in places:
        stage.place(thing, position, yaw, is_streamed=False)
    stage.scenery.append({"name": "TopPlayerScreens", "components": {"TopPlayerScreenObject": {}},
                          "children": [{"name": "Screen", **pose(*place), "components": screen} for place in places]})


def _smooth(keys, column, seconds):
    """A Catmull-Rom curve through one column of the keys."""
    i = max(k for k in range(len(keys) - 1) if keys[k][0] <= seconds)
    t = (seconds - keys[i][0]) / (keys[i + 1][0] - keys[i][0])
    points = (keys[min(max(k, 0), len(keys) - 1)][column] for k in range(i - 1, i + 3))
    return tuple(b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))) / 2 for a, b, c, d in zip(*points))


def _camera(priority, field_of_view, **fields):
    return {"VirtualCamera": {"priority": priority, "lens": {"fieldOfView": field_of_view}, **fields}}


def _director(keys):
    """Plays a flight on the child "Camera"."""
    positions, rotations = [], []
    for frame in range(round(keys[-1][0] * 30) + 1):
        position = _smooth(keys, 1, frame / 30)
        x, y, z = normalized(subtract(_smooth(keys, 2, frame / 30), position))
        positions.append(position)
        rotations.append((-math.degrees(math.asin(y)), math.degrees(math.atan2(x, z)), 0))
    clip = {"tracks": {"Camera": {"position": {"frames": positions}, "rotation": {"frames": rotations}}}}
    timeline = {"tracks": [{"type": "AnimationTrack", "target": ".", "clips": [{"start": 0, "clip": clip}]}]}
    return {"PlayableDirector": {"timeline": timeline}, "PlayableDirectorController": {}}


def camera_flights(stage):
    for name, keys, priority in (("Greeting", GREETING_FLIGHT, 200), ("Destination", DESTINATION_FLIGHT, 201)):
        camera = {"name": "Camera", "position": keys[0][1], "components": _camera(priority, 66)}
        stage.settings[f"cameraEventPrefab{name}"] = stage.output.record(f"{name}Flight.prefab", [camera], components=_director(keys))
        views = [{"name": "View", "position": key[1], "components": {"SceneOptimizationViewPositionProxy": {}}} for key in keys[1::2]]
        stage.settings[f"cameraEventPrefab{name}LodPositions"] = stage.output.record(f"{name}FlightViews.prefab", views)


def robbery_start(stage):
    """As the players may leave the buses, the last picture of the opening fades out below the HUD."""
    image = {"name": "Image", "active": False, "components": {"RectTransform": {}, "RawImage": {"raycastTarget": False}}}
    stage.settings["screenEffectPrefab"] = stage.output.record("RobberyStart.prefab", [image], components={
        "RectTransform": {}, "Canvas": {"sortOrder": -1}, "ScreenTransitionEffect": {"targetImage": "Image", "playTime": 0.4}})


def _lane_points(crossings):
    """Each corner becomes the two ends of its curve, with a point before and after that keeps the straights straight."""
    points = []
    corners = [(x, ROAD_LEVEL, z) for x, z in crossings]
    for i, (start, end) in enumerate(zip(corners, corners[1:])):
        x, _, z = normalized(subtract(end, start))
        first, last = CORNER_RADIUS * (i > 0), math.dist(start, end) - CORNER_RADIUS * (i < len(corners) - 2)
        points += [add(start, (x * along - z * LANE, 0, z * along + x * LANE)) for along in (first, first + 5, last - 5, last)]
    return points


def bus_run(stage):
    children, paths = [], []
    for name, crossings in ROUTES.items():
        points, root = _lane_points(crossings), f"Route{name}"
        x, _, z = subtract(points[1], points[0])
        follow = _camera(150, 68, follow=f"{root}/Bus", lookAt=f"{root}/Bus", composer={"trackedObjectOffset": [0, 3, 1]},
                         transposer={"followOffset": [0, BUS_CAMERA_HEIGHT, -10], "damping": [0.3, 0.3, 0.15]})
        route = {"busController": f"{root}/Bus", "cameraRoot": f"{root}/Camera"}
        children.append({"name": root, "components": {"BusRoute": route}, "children": [
            {"name": "Line", "components": {"Spline": {"points": points}}},
            {"name": "Bus", "active": False, "template": f"@Bus/Bus{name}.prefab", **pose(points[0], math.degrees(math.atan2(x, z))),
             "components": {"BusController": {"spline": f"{root}/Line", "maxSpeedKPH": BUS_KPH}}},
            {"name": "Camera", "active": False, "components": follow}]})
        times = [sum(map(math.dist, points[:i], points[1:i + 1])) * 3.6 / BUS_KPH for i in range(len(points))]
        paths.append({"elapsedTimes": times, "positions": points})
    stage.settings["busrunPaths"] = paths
    stage.settings["busrunPrefab"] = stage.output.record("Busrun.prefab", children)
