#!/usr/bin/env python3
"""Makes the models of the treasure chests, and the smoke that grows as one takes damage. Their fronts point to -z."""

from city.buildings import CYAN, name_board
from city.furniture import GOLD, RED
from city.vehicles import GLASS, add_wheels, both_sides, lights_and_bumpers, profile
from city_houses import STEEL
from city_props import hazard_stripes
from mesh import Mesh, circle, rectangle
from stage import Output
from street_kit import CREAM, INK, PINK, YELLOW, write

GREEN = "#21c46b"
output = Output("default", "Props/TreasureChest")


def coin(mesh, position, radius):
    """Flat on a wall."""
    with mesh.at(position):
        mesh.paint(INK).flat(circle(radius * 1.12, 14), -0.01).paint(GOLD, glow=0.7).flat(circle(radius, 14), -0.02)
        write(mesh.paint(INK), "$", radius * 1.3, radius / 4.5, -0.03)


def cash_machine_front(mesh):
    mesh.paint(INK).flat(rectangle(-0.48, 0.95, 0.48, 1.72), -0.01).paint(CYAN, glow=1).flat(rectangle(-0.41, 1.18, 0.41, 1.65), -0.02)
    with mesh.at((0, 1.42, 0)):
        write(mesh.paint(INK), "$$$", 0.3, 0.055, -0.03)
    mesh.paint(CREAM).box((-0.5, 0.85, -0.2), (0.5, 1, 0), "+z").paint(INK).flat(rectangle(-0.32, 0.55, 0.32, 0.68), -0.01)
    mesh.paint(GREEN, glow=0.6).polygon([(-0.22, 0.36, -0.14), (-0.22, 0.62, -0.02), (0.22, 0.62, -0.02), (0.22, 0.36, -0.14)])
    name_board(mesh, "ATM", 2, RED, -0.12, 0.27)


def atm():
    mesh = Mesh().paint(GOLD, glow=0.25).box((-0.65, 0.15, -0.45), (0.65, 2.25, 0.45), "-y").paint(STEEL).box((-0.7, 0, -0.5), (0.7, 0.15, 0.5), "-y")
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)), mesh.at((0, 0, -0.45)):
            cash_machine_front(mesh)
        with mesh.at(turn=(0, yaw + 90, 0)):
            coin(mesh, (0, 1.4, -0.65), 0.35)
    return mesh


def atm_triangle():
    mesh = Mesh().paint(STEEL).cylinder(1.15, 0, 0.15, 9).paint(RED).cylinder(1.2, 2.3, 2.5, 9)
    for yaw in (0, 120, 240):
        with mesh.at(turn=(0, yaw, 0)), mesh.at((0, 0, -0.85)):
            cash_machine_front(mesh)
            mesh.paint(GOLD, glow=0.25).box((-0.6, 0.15, 0), (0.6, 2.3, 0.85), "-y +y +z")
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            coin(mesh, (0, 3, 0), 0.45)
    return mesh


def cash_van():
    mesh = Mesh()
    with mesh.at(turn=(0, 180, 0)):
        profile(mesh.paint(GOLD, glow=0.2), [(-2.4, 0.4), (-2.4, 2.3), (1, 2.3), (1.6, 1.45), (2.4, 1.3), (2.4, 0.4)], 1.05)
        mesh.paint(GLASS).polygon([(0.9, 1.58, 1.53), (0.9, 2.18, 1.11), (-0.9, 2.18, 1.11), (-0.9, 1.58, 1.53)])
        mesh.paint(RED, glow=1).box((-0.6, 2.3, 0.4), (0, 2.5, 0.8), "-y").paint(CYAN, glow=1).box((0, 2.3, 0.4), (0.6, 2.5, 0.8), "-y")
        for nose in both_sides(mesh, 1.05):
            mesh.paint(STEEL).flat(rectangle(-2.4, 0.4, 2.4, 1), -0.01).paint(GLASS).flat(rectangle(0.65 * nose - 0.35, 1.5, 0.65 * nose + 0.35, 2.1), -0.01)
            coin(mesh, (-1.1 * nose, 1.62, 0), 0.52)
        coin(mesh, (0, 1.65, -2.4), 0.45)
        lights_and_bumpers(mesh, 1.05, 2.4)
        add_wheels(mesh, 1.1, 0.45, (1.5, -1.4))
    return mesh


def truck():
    mesh = Mesh()
    with mesh.at(turn=(0, 180, 0)):
        profile(mesh.paint(RED), [(1.3, 0.4), (1.3, 2.4), (2.7, 2.4), (3, 1.5), (3, 0.4)], 1.15)
        mesh.paint(GLASS).polygon([(1, 1.6, 2.98), (1, 2.28, 2.76), (-1, 2.28, 2.76), (-1, 1.6, 2.98)])
        mesh.paint(GOLD, glow=0.2).box((-1.2, 0.9, -3), (1.2, 3, 1.2)).paint(STEEL).box((-1.1, 0.4, -3), (1.1, 0.9, 1.3), "+y")
        for nose in both_sides(mesh, 1.2):
            mesh.paint(GLASS).flat(rectangle(2.1 * nose - 0.5, 1.55, 2.1 * nose + 0.5, 2.2), 0.04)
            with mesh.at((-0.9 * nose, 0, 0)):
                name_board(mesh, "CASH", 2.05, GREEN, -0.04, 0.8)
                hazard_stripes(mesh, -2.1, 2.1, 0.9, 1.2, -0.01)
        coin(mesh, (0, 2, -3), 0.7)
        lights_and_bumpers(mesh, 1.15, 3)
        add_wheels(mesh, 1.2, 0.5, (2, -1, -2.1))
    return mesh


def vault_door(mesh):
    with mesh.at((0, 2.1, 0), turn=(-90, 0, 0)):
        mesh.paint(STEEL).cylinder(1.55, 0, 0.1, 16).paint("#dfe3f5").cylinder(1.35, 0.1, 0.25, 16).paint(RED).cylinder(0.5, 0.25, 0.5, 10)
    for x, y in circle(1.05, 6):
        mesh.paint(STEEL).beam((0, 2.1, -0.38), (x, 2.1 + y, -0.38), 0.13).paint(GOLD, glow=0.5).ball((x, 2.1 + y, -0.38), 0.16, 5)
    coin(mesh, (0, 2.1, -0.5), 0.38)


def bank_safe():
    mesh = Mesh().paint(GOLD, glow=0.3).box((-2, 0.4, -2), (2, 3.8, 2), "-y +y").paint(STEEL)
    mesh.box((-2.15, 0, -2.15), (2.15, 0.4, 2.15), "-y").box((-2.15, 3.8, -2.15), (2.15, 4.1, 2.15))
    for yaw in range(0, 360, 90):
        with mesh.at(turn=(0, yaw, 0)), mesh.at((0, 0, -2)):
            mesh.paint("#e08a1a").box((1.75, 0.4, -0.1), (2.1, 3.8, 0.25), "-y +y")
            hazard_stripes(mesh, -2.1, 2.1, 0.05, 0.35, -0.16)
            coin(mesh, (0, 2.1, 0), 1.25) if yaw % 180 else vault_door(mesh)
            for i in range(3):  # the points of a crown
                mesh.paint(GOLD, glow=0.6).prism([(i - 1.5, 4.1), (i - 1, 5.2), (i - 0.5, 4.1)], 0.5, 0.65).paint(PINK, glow=1).ball((i - 1, 5.25, 0.57), 0.17, 5)
    return mesh


def slot_machine():
    mesh = Mesh().paint(PINK, glow=0.2).box((-1.4, 0.3, -1), (1.4, 3.2, 1), "-y").paint(GOLD, glow=0.3).box((-1.5, 0, -1.15), (1.5, 0.9, 1.15), "-y")
    mesh.paint(CREAM).beam((1.4, 1.5, 0), (1.8, 2.9, 0), 0.12).paint(RED, glow=0.6).ball((1.82, 3, 0), 0.27, 7)
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            name_board(mesh, "JACKPOT", 2.85, YELLOW, -1.15, 0.42)
            mesh.paint(INK).flat(rectangle(-1.25, 1.15, 1.25, 2.35), -1.01).flat(rectangle(-0.8, 0.3, 0.8, 0.65), -1.16)
            for x in (-0.8, 0, 0.8):
                with mesh.at((x, 1.75, -1.02)):
                    write(mesh.paint(CREAM, glow=1).flat(rectangle(-0.35, -0.5, 0.35, 0.5)).paint(RED, glow=0.7), "7", 0.7, 0.18, -0.01)
        with mesh.at(turn=(0, yaw + 90, 0)):
            coin(mesh, (0, 2, -1.4), 0.7)
    return mesh


# name: (mesh, the size of its solid box)
CHESTS = {"Truck": (truck, (2.4, 3, 6)), "ATM": (atm, (1.4, 2.25, 1)), "CashTransportCar": (cash_van, (2.2, 2.3, 4.8)),
          "ATM_Triangle": (atm_triangle, (2, 2.5, 2)), "BankSafe": (bank_safe, (4.3, 4.1, 4.3)),
          "BankSafeCasino": (slot_machine, (3, 3.2, 2.3))}


def damage_smoke(name, height, size):
    """The chest plays "hp animation" at the share of its life that it has lost."""
    clip = {"tracks": {"Smoke": {"scale": [[0, 0.3 * size], [1, size]]}, "Sparks": {"active": [[0, False], [0.6, True]]}}}
    controller = {"layers": [{"states": [{"name": "hp animation", "clip": clip, "speed": 0}]}]}

    def emitter(child, material, **system):
        return {"name": child, "position": [0, height, 0], "rotation": [-90, 0, 0],
                "components": {"ParticleSystem": system, "ParticleRenderer": {"materials": [material]}}}

    output.record(f"{name}.prefab", [
        emitter("Smoke", "@Effects/Smoke.mat", rate=5, lifetime=[0.9, 1.4], speed=[1, 1.8], size=[0.7, 1.2], colors=["#4a4466c0"],
                colorOverLife=[[0, "#ffffffff"], [1, "#ffffff00"]], shape={"kind": "Cone", "angle": 18}),
        emitter("Sparks", "@Effects/Glow.mat", rate=12, lifetime=[0.3, 0.6], speed=[3, 6], size=0.16, gravity=1, colors=[YELLOW],
                shape={"kind": "Cone", "angle": 60}),
    ], components={"Animator": {"controller": controller}})


if __name__ == "__main__":
    for name, (make, size) in CHESTS.items():
        body = {"BoxCollider": {"center": [0, size[1] / 2, 0], "size": size, "material": "@Physics/Stage_Metal.physmat"}}
        drawn = output.renderer(name, make(), "@Materials/Breakable.mat")
        outline = {"enabled": False, "mesh": drawn["MeshRenderer"]["mesh"], "material": "@Effects/ChestSilhouette.mat"}
        model = {"name": "Model", "components": {**drawn, "RegisterDrawInstancedMesh": outline}}
        output.record(f"{name}.prefab", [model], components=body)
    damage_smoke("DamageSmoke", 2.2, 1)
    damage_smoke("DamageSmokeLarge", 3.8, 1.8)
    output.finish()
