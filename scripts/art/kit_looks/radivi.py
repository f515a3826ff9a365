"""Radivi: Vazur with its mallet, a scout with a dish, and three thieves with claws."""

from effects import EXPAND, FADE, GOLD, STATUSES, UP, cone, lasting, node, particles, pow_star, ring, sparks, sphere, square, timed, trail
from figure.sculpt import COAL, FORWARD, INK, SLATE, WHITE, bands, lit

from . import GROUND, WIDE_CIRCLE, marks, model, part_of_object, sculpted, swipe

CODE = "fh"
TEAL, GLOW, FOX = "#18b9a0", "#8dffb0", "#ff8a2b"
THIEVES = ("#ff5c8a", "#ffc933", "#5c9dff")
TAILS = {"tailPoison": "poison", "tailSlow": "debuff_speed", "tailPenetrate": "penetrate", "tailPaint": "paint", "tailDiarrhea": "diarrhea",
         "tailStun": "stun"}


def drone(part, colour):
    """The fox's head that all her drones have."""
    part.block((0, 0, 0), (0.3, 0.25, 0.26), WHITE, 2.5, 10)
    part.block((0, 0.01, 0.15), (0.23, 0.15, 0.14), INK, 3)
    part.spike((0, -0.2, -0.06), (0, -0.54, -0.12), 0.1, lit(GLOW))
    for _ in part.both_sides():
        part.block((0.096, 0.024, 0.28), (0.04, 0.068, 0.02), lit(GLOW), sides=6)
        part.spike((0.16, 0.16, 0), (0.3, 0.48, 0), 0.116, colour, 4)
        part.strand([(0.26, -0.04, 0, 0.06, 0.1), (0.4, -0.08, -0.02, 0.04, 0.12), (0.52, -0.22, -0.06, 0, 0)], colour, FORWARD, 4, 3)


def mallet(part):
    part.drum(0, 0.75, 0.035, SLATE, 6)
    with part.along_z(0, 0.85):
        part.turned([(-0.32, 0), (-0.31, 0.21), (-0.2, 0.21), (0.2, 0.21), (0.31, 0.21), (0.32, 0)], bands(WHITE, -0.2, FOX, 0.2, WHITE), 10)


def claw(part):
    part.drum(0, 0.3, 0.04, COAL, 6)
    for _ in part.both_sides():
        part.strand([(0, 0.28, 0, 0.04), (0.13, 0.37, 0, 0.05), (0.13, 0.5, 0, 0.04), (0.03, 0.6, 0, 0)], GOLD, FORWARD, 5, 5)


def dish(part):
    part.drum(0, 0.35, 0.03, SLATE, 6)
    with part.at((0, 0.45, 0), (60, 0, 0)):
        part.turned([(-0.06, 0), (0, 0.25), (0.12, 0.42), (0.121, 0.4), (0.122, 0)], bands(WHITE, 0.12, FOX), 10)
        part.spike((0, 0.1, 0), (0, 0.45, 0), 0.05, lit(GLOW))


def meshes():
    yield from {"Vazur": sculpted(drone, TEAL), "Mallet": sculpted(mallet), "Claw": sculpted(claw), "Dish": sculpted(dish)}.items()
    for number, colour in enumerate(THIEVES, 1):
        yield f"Thief0{number}", sculpted(drone, colour)


def striker(mesh, tool):
    """A drone that swings its tool at `trg_attack`."""
    hover = {"loop": True, "tracks": {"Head": {"position.y": [[0, 0], [0.5, 0.08], [1, 0]]}}}
    blow = {"tracks": {"Head/Tool": {"rotation": [[0, [-60, 0, 0]], [0.07, [100, 0, 0]], [0.16, [95, 0, 0]], [0.36, [-40, 0, 0]]]},
                       "Head": {"rotation": [[0, [-15, 0, 0]], [0.07, [25, 0, 0]], [0.36, [0, 0, 0]]]}}}
    states = [{"name": "move", "clip": hover}, {"name": "attack", "clip": blow, "transitions": [{"to": "move", "exitTime": 1, "duration": 0.05}]}]
    controller = {"triggers": ["trg_move", "trg_attack"], "layers": [{"states": states, "anyState": [
        {"to": "attack", "when": ["trg_attack"], "duration": 0}, {"to": "move", "when": ["trg_move"], "duration": 0.2}]}]}
    return node("Model", {"Animator": {"controller": controller}},
                [model("Head", mesh, [model("Tool", tool, position=[0.36, -0.05, 0.05], rotation=[-25, 0, 0])])])


def loot(count, speed, size, shape, **more):
    return particles("Loot", "Coin", count, order=3, space="World", shape=shape, speed=speed, gravity=2, size=size, lifetime=[0.5, 0.9],
                     spin=[300, 600], colors=[GOLD], look={"facing": "Tumbling"}, **more)


def effects():
    yield "fx_fh_rezur_001_01", {"children": [{**striker("Vazur", "Mallet"), "scale": [0.8] * 3}]}
    yield "fx_fh_melee", swipe(GLOW, marks("Hexagon", 6, [0.2, 0.35]))
    yield "fx_fh_blow", timed(0.45, FOX, pow_star(1.7, 0.22, colors=[GOLD], startDelay=0.05), ring(2.4, 0.28, "Camera", startDelay=0.05),
                              sparks(6, [6, 11], sphere(0.1), startDelay=0.05))
    yield "fx_fh_ga_charge", lasting(GLOW, particles("Code", "Hexagon", rate=12, shape=sphere(0.7), size=[0.15, 0.3], lifetime=0.4))
    # With a radius of 50 m.
    pulse = particles("Pulse", "Ring", at=GROUND, rate=0.9, look={"facing": "Object"}, turn=[90, 0, 0], size=100, lifetime=1.1, sizeOverLife=EXPAND,
                      colorOverLife=[[0, "#ffffff90"], [1, "#ffffff00"]])
    yield "fx_fh_ga_area", lasting(GLOW, square("Disc", WIDE_CIRCLE, position=[0, 0.15, 0], scale=[100, 100, 1]), pulse,
                                   grows=True, fades=True)
    yield "fx_fh_gs_release", timed(1.2, GLOW, pow_star(4, 0.25, at=[0, 2.2, 0]), ring(12, 0.5, at=GROUND), loot(26, [8, 14], [0.4, 0.65], cone(28, 0.6), turn=UP),
                                    particles("Code", "Hexagon", 18, at=[0, 1.5, 0], shape=sphere(0.4), speed=[4, 9], drag=4, size=[0.3, 0.55], lifetime=0.6))
    yield "fx_fh_gs_blow", timed(0.7, GOLD, pow_star(1.3, 0.18), loot(4, [3, 6], [0.22, 0.32], sphere(0.1)))


def tail(name, colour, **pose):
    return node(name, {"TrailRenderer": trail(0.3, 0.25), "FxTint": {"color": colour}}, **pose)


def spawned_objects():
    tails = [tail("tailNormal", GLOW), *(tail(name, STATUSES[status][0], active=False) for name, status in TAILS.items())]
    fields = {"body": "Body", **{each["name"]: f"Body/{each['name']}" for each in tails}}
    yield "BulletKillerDroneClient", {"components": {"BulletKillerDroneClient": fields}, "children": [node("Body", children=tails)]}

    ping = particles("Ping", "Ring", rate=1.5, look={"facing": "Ground"}, size=3.2, lifetime=0.9, sizeOverLife=EXPAND, colorOverLife=FADE)
    sweep = particles("Sweep", "Slash", turn=[90, 0, 0], rate=1, look={"facing": "Object"}, size=4, lifetime=1.05, spin=360, sizeOverLife=1)
    scout = lasting(GLOW, model("Head", "Vazur", [model("Dish", "Dish", position=[0, 0.2, 0])], spin=[0, 140, 0], scale=[0.9] * 3), ping,
                    sweep, grows=True)
    yield "BulletSearchDroneClient", {"components": {"BulletSearchDroneClient": {"areaRoot": "Area"}},
                                      "children": [{**part_of_object("Scout", scout), "position": [0, 3.6, 0]}, node("Area")]}

    halo = particles("Halo", "Ring", at=[0, -0.5, 0], rate=4, look={"facing": "Ground"}, size=1.2, lifetime=0.45, sizeOverLife=EXPAND, colorOverLife=FADE)
    coins = particles("Coins", "Coin", rate=6, space="World", shape=sphere(0.4), speed=1.5, gravity=0.8, size=[0.25, 0.35], lifetime=0.6,
                      spin=[300, 600], look={"facing": "Tumbling"})
    # The third strikes at a victim's back, and would hide them from the camera if it hovered no higher.
    for number, (colour, height) in enumerate(zip(THIEVES, (0, 0, 0.8)), 1):
        look = lasting(colour, {**striker(f"Thief0{number}", "Claw"), "scale": [0.9] * 3}, node("Trail", {"TrailRenderer": trail(0.3, 0.3)}),
                       halo, coins, grows=True)
        yield f"BulletStealDroneClient0{number}", {"components": {"BulletStealDroneClient": {"droneAnimator": "Look/Model", "fxBlow": "Fx/fx_ch_fh_00/fx_fh_gs_blow"}},
                                                   "children": [{**part_of_object("Look", look), "position": [0, height, 0]}]}
