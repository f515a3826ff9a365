#!/usr/bin/env python3
"""Makes the buses of the opening, one for each route, and the models of the drones. Their noses point to +z."""

from city.buildings import CYAN, VIOLET, name_board
from city.furniture import RED
from city.vehicles import GLASS, both_sides, lights_and_bumpers, profile, wheel, wheel_places
from city_houses import BOOM_TAG, CASH_TAG, GANG_TAG, STEEL
from mesh import Mesh, circle, rectangle
from stage import Output
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, write

BUSES = {"A": (YELLOW, GANG_TAG), "B": (PINK, CASH_TAG), "C": (TEAL, BOOM_TAG), "D": ("#ff7a29", CASH_TAG), "E": (VIOLET, GANG_TAG)}
HALF_WIDTH, HALF_LENGTH, WHEEL_RADIUS = 1.2, 4, 0.6


def bus_body(letter, color, tag):
    mesh = Mesh()
    profile(mesh.paint(color), [(-4, 0.5), (-4, 2.9), (-3.7, 3.15), (3.5, 3.15), (3.9, 2.9), (4, 1.6), (4, 0.5)], HALF_WIDTH)
    mesh.paint(GLASS).polygon([(1.05, 1.7, 4.01), (1.05, 2.8, 3.93), (-1.05, 2.8, 3.93), (-1.05, 1.7, 4.01)])
    mesh.flat(rectangle(-1, 1.95, 1, 2.75), -4.01).paint("#8fd0ff").flat([(-1, 2.1), (-1, 2.45), (-0.2, 2.75)], -4.02)
    name_board(mesh, "JYRN", 1.5, RED, -4.06, 0.38)
    for _ in both_sides(mesh, HALF_WIDTH):
        mesh.paint(INK).flat(rectangle(-4, 0.5, 4, 0.8), -0.01)
        for i in range(6):
            mesh.paint("#ffd977" if i % 2 else GLASS, glow=0.7 * (i % 2)).flat(rectangle(i * 1.22 - 3.6, 2.1, i * 1.22 - 2.55, 2.85), -0.01)
        with mesh.at((0, 1.4, 0), scale=(0.65, 0.6, 1)):
            mesh.include(tag.mesh)
    with mesh.at((0, 3.15, 0), turn=(90, 0, 0)):
        mesh.paint(CREAM).flat(rectangle(-0.95, -3.5, 0.95, 3.3), -0.01).paint(INK).flat(circle(0.85, 12, (0, -2)), -0.02)
        with mesh.at((0, -2, 0)):
            write(mesh.paint(color, glow=0.6), letter, 1.1, 0.25, -0.03)
    for x in (-0.55, 0.55):  # loudspeakers
        mesh.paint(STEEL).box((x - 0.4, 3.15, 0.5), (x + 0.4, 3.9, 1.4), "-y").paint(CYAN, glow=1).flat(circle(0.28, 8, (x, 3.53)), 0.49)
    lights_and_bumpers(mesh, HALF_WIDTH, HALF_LENGTH)
    return mesh


def smoke(**system):
    return {"ParticleSystem": {"lifetime": [0.5, 0.9], "speed": [0.6, 1.6], "size": [0.7, 1.3], "space": "World",
                               "colorOverLife": [[0, "#ffffffc0"], [1, "#ffffff00"]], **system},
            "ParticleRenderer": {"materials": ["@Effects/Smoke.mat"]}}


def buses():
    """A bus drives through whoever has jumped off before it. Its collider is for when it is parked."""
    output = Output("stage", "Bus")
    tyre = output.renderer("Wheel", wheel(WHEEL_RADIUS), casts_shadows=False)
    skids, wheels = [], []
    for i, (x, y, z) in enumerate(wheel_places(HALF_WIDTH + 0.05, WHEEL_RADIUS, (2.6, -2.4))):
        wheels.append({"name": f"Wheel{i}", "position": [x, y, z], "components": tyre})
        effects = {**smoke(rate=14, playOnEnable=False), "WheelEffects": {"smoke": f"Skid{i}"}}
        skids.append({"name": f"Skid{i}", "position": [x, 0.1, z], "rotation": [-90, 0, 0], "components": effects})
    stop = {"name": "StopSmoke", "active": False, "position": [0, 2.5, 3.6], "rotation": [-90, 0, 0],
            "components": smoke(rate=5, colors=["#4a4466"])}
    drive = {"wheelMeshes": [f"Body/{each['name']}" for each in wheels], "wheelEffects": [each["name"] for each in skids],
             "busStopEffect": "StopSmoke", "interpolateRotEnable": True, "interpolateRotRate": 0.15, "changeSpeed": True,
             "corneringAngleBorder": 0.4, "corneringSpeedRate": 14, "skiddingGap": 2, "rollRate": 4, "driftRate": 8, "accel": 30}
    box = {"enabled": False, "center": [0, 1.65, 0], "size": [2 * HALF_WIDTH, 3.1, 2 * HALF_LENGTH]}
    components = {"BusController": drive, "BoxCollider": box, "NavigationObstacle": box}
    for letter, (color, tag) in BUSES.items():
        looks = output.renderer(f"Bus{letter}", bus_body(letter, color, tag), "@Materials/BreakableObstacle.mat")
        body = {"name": "Body", "components": looks, "children": wheels}  # so they give way to the camera together
        output.record(f"Bus{letter}.prefab", [body, stop, *skids], components=components)
    output.finish()


def drone_body(color, girth):
    """Its muzzles are where the game fires from: 0.375 to each side, 0.75 up and 0.8 ahead."""
    mesh = Mesh().paint(color).ball((0, 1, 0), (girth, girth * 0.8, girth * 1.1), 10)
    mesh.paint(INK).ball((0, 1.03, girth * 0.55), (girth * 0.75, girth * 0.45, girth * 0.65), 8)
    mesh.paint(RED, glow=1).ball((0, 1.03, girth * 1.1), (0.17, 0.12, 0.12), 6)
    for side, light in ((-1, RED), (1, CYAN)):
        mesh.paint(light, glow=1).box((side * 0.11 - 0.1, 0.95 + girth * 0.8, -0.08), (side * 0.11 + 0.1, 1.12 + girth * 0.8, 0.08), "-y")
        with mesh.at((side * 0.375, 0.75, 0), turn=(90, 0, 0)):
            mesh.paint(STEEL).cylinder(0.13, -0.2, 0.4, 6).paint(INK).cylinder(0.06, 0.4, 0.72, 6).paint(YELLOW).cylinder(0.085, 0.7, 0.8, 6)
        with mesh.at((side * (girth + 0.3), 1.15, 0)):
            mesh.paint(YELLOW).lathe([(0.34, -0.07), (0.38, 0), (0.34, 0.07), (0.3, 0), (0.34, -0.07)], 10)
            mesh.paint(STEEL).beam((0, -0.05, 0), (-side * 0.45, -0.1, 0), 0.09)
    return mesh


def drones():
    output = Output("default", "Actors/Drones")
    blade = output.renderer("Rotor", Mesh().paint(CREAM).box((-0.29, 0, -0.05), (0.29, 0.02, 0.05)), casts_shadows=False)
    spin = {"rotation": {"frames": [[0, frame * 50 % 360, 0] for frame in range(37)]}}
    hover = {"loop": True, "tracks": {"Body": {"position.y": [[0, 0], [0.6, 0.08, "InOut"], [1.2, 0, "InOut"]]},
                                      "Body/Rotor0": spin, "Body/Rotor1": spin}}
    for name, color, girth in (("GunDrone", "#e8ecff", 0.4), ("HeavyDrone", "#3d3a8c", 0.55)):
        rotors = [{"name": f"Rotor{i}", "position": [side * (girth + 0.3), 1.15, 0], "components": blade} for i, side in enumerate((-1, 1))]
        body = {"name": "Body", "components": output.renderer(name, drone_body(color, girth)), "children": rotors}
        output.record(f"{name}.prefab", [body], layer="Player Hit", components={
            "SphereCollider": {"center": [0, 1, 0], "radius": girth + 0.2, "isTrigger": True},
            "Animator": {"controller": {"layers": [{"states": [{"name": "hover", "clip": hover}]}]}}})
    output.finish()


if __name__ == "__main__":
    buses()
    drones()
