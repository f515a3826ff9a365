"""Majestic Rose: a rocket, and a helicopter in her parade colours."""

from effects import (EXPAND, FADE, FLAT, GOLD, ORANGE, SWELL, WHITE, comic, derived, lasting, node, particles, pow_star, ring, sphere,
                     square, timed, trail)
from figure import sculpt
from figure.sculpt import COAL, INK, SLATE, bands, lit, star

from . import GROUND, WIDE_CIRCLE, dust_ring, gun, marks, model, part_of_object, sculpted, swipe

CODE = "mr"
CRIMSON, PINK = "#d81f4a", "#ff6f9c"


def rocket(part):
    with part.along_z():
        part.turned([(-0.4, 0), (-0.39, 0.09), (-0.2, 0.13), (0.08, 0.15), (0.14, 0.15), (0.3, 0.11), (0.46, 0)],
                    bands(sculpt.WHITE, 0.08, GOLD, 0.14, CRIMSON))
    for roll in (45, 135):
        with part.at(turn=(0, 0, roll)):
            part.side_view([(-0.1, 0), (-0.38, 0.28), (-0.48, 0.28), (-0.38, 0), (-0.48, -0.28), (-0.38, -0.28)], 0.03, CRIMSON)


def helicopter(part):
    """Its gun and its missile pods are where the game fires from."""
    with part.along_z(0, -1.3):
        part.turned([(-6.2, 0), (-6.1, 0.22), (-4.6, 0.3), (-4.1, 0.35), (-2.6, 0.6), (-1.6, 1.15), (-1.2, 1.25), (0.9, 1.3), (2.2, 0.95),
                     (2.5, 0.8), (3.2, 0)], bands(CRIMSON, -4.6, GOLD, -4.1, CRIMSON, -1.6, GOLD, -1.2, sculpt.WHITE, 2.2, GOLD, 2.5, CRIMSON), 12)
    part.block((0, -0.6, 1.35), (0.85, 0.8, 1.3), lit("#5fd0ff"), sides=10)
    part.block((0, -0.1, -0.6), (0.75, 0.5, 1.3), CRIMSON, 3)
    part.drum(0, 0.7, 0.16, SLATE)
    part.side_view([(-5, -1.3), (-6, 0.5), (-6.6, 0.5), (-6.2, -1.3), (-6.4, -2.1), (-5.9, -2.1)], 0.16, sculpt.WHITE, GOLD)
    part.block((0, -2.5, 1.6), 0.45, COAL)
    with part.along_z(0, -2.75):
        part.drum(1.5, 2.75, 0.2, SLATE, 6, lid=INK)
    for _ in part.both_sides():
        part.brick((2, -1.25, -0.2), (1.1, 0.09, 0.55), CRIMSON)
        part.brick((0.7, -1.25, -5), (0.6, 0.05, 0.3), sculpt.WHITE)
        with part.along_z(3, -1.6):
            part.drum(-1.1, 0.6, 0.42, sculpt.WHITE, lid=INK)
            part.drum(0.1, 0.4, 0.46, GOLD)
        part.spike((3, -1.6, 0.55), (3, -1.6, 1.05), 0.24, CRIMSON)
        part.strand([(1.2, -3, -1.6, 0.09), (1.2, -3, 1, 0.09), (1.2, -2.7, 1.8, 0.09)], GOLD, sculpt.RIGHT)
        for z in (-1, 0.6):
            part.brick((1, -2.6, z), (0.06, 0.45, 0.06), COAL, (0, 0, 25))
        with part.at((1.3, -1.5, 0.75)):
            part.side_view(star(0.5, 6, 0.8), 0.08, CRIMSON, GOLD)


def rotor(part):
    part.block((0, 0, 0), (0.4, 0.2, 0.4), GOLD)
    for turn in (0, 90, 180, 270):
        with part.at(turn=(0, turn, 0)):
            part.brick((0, 0, 2.3), (0.2, 0.03, 2.2), COAL)
            part.brick((0, 0, 4.85), (0.2, 0.03, 0.35), GOLD)


def meshes():
    return {"Rocket": sculpted(rocket), "Helicopter": sculpted(helicopter), "Rotor": sculpted(rotor)}.items()


def petals(count, speed, size):
    return particles("Petals", "Shard", count, order=3, shape=sphere(0.4), speed=speed, drag=3, gravity=0.3, size=size, lifetime=[0.7, 1.05],
                     spin=[150, 400], colors=[CRIMSON, PINK], look={"facing": "Tumbling"})


def effects():
    yield from gun(CODE, PINK, 1.5, node("Trail", {"TrailRenderer": trail(0.08, 0.1)}), flash_parts=[petals(2, [1.5, 3], [0.1, 0.17])], flash_seconds=0.5)
    yield "fx_mr_melee", swipe(PINK, marks("Shard", 7, [0.18, 0.3], colors=[CRIMSON, PINK]))
    yield "fx_mr_ga_muzzle", derived("base/flash", ORANGE, 2.4)
    yield "fx_mr_ga_backblast", timed(0.9, WHITE, dust_ring(8, [0.6, 1], [4, 7]))
    yield "fx_mr_explosion", derived("base/burst", None, None, petals(18, [5, 10], [0.14, 0.26]))
    yield "fx_mr_gs_missile_explosion", derived("fx_ch_mr_00/fx_mr_explosion", None, 1.4)
    yield "fx_mr_gs_muzzle", derived("base/flash", GOLD, 2.6)
    yield "fx_mr_gs_bullet", derived("base/tracer", GOLD, 2.2)
    yield "fx_mr_gs_wall_hit", derived("base/impact", GOLD, 0.9)
    yield "fx_mr_gs_signal", timed(1.2, PINK, pow_star(2, 0.3, at=[0, 2.2, 0]), ring(6, 0.5, at=GROUND), petals(30, [4, 9], [0.14, 0.26]))


def projectile(component, explosion, scale):
    flame = particles("Flame", "Burst", at=[0, 0, -0.55], order=1, rate=30, size=[0.5, 0.7], lifetime=0.08, rotation=[0, 360], colors=[ORANGE])
    smoke = lasting(WHITE, particles("Puffs", "Puff", rateOverDistance=1.3, rate=0, space="World", size=[0.35, 0.6], lifetime=0.6, spin=[-60, 60],
                                     sizeOverLife=SWELL), node("Trail", {"TrailRenderer": trail(0.16, 0.15)}))
    return {"components": {component: {"fxBullet": "Rocket", "fxExplode": f"Fx/fx_ch_mr_00/{explosion}"}},
            "children": [model("Rocket", "Rocket", [flame], spin=[0, 0, 500], scale=[scale] * 3), part_of_object("Smoke", smoke)]}


def spawned_objects():
    yield "BulletBazookaClient", projectile("BulletBazookaClient", "fx_mr_explosion", 1.2)
    yield "HeliMissileClient", projectile("BulletHeliMissileClient", "fx_mr_gs_missile_explosion", 1.5)
    yield "HeliObjectServer", {}

    wash = particles("Wash", "Ring", rate=2.5, look={"facing": "Ground"}, size=9, lifetime=0.7, sizeOverLife=EXPAND, colorOverLife=FADE, colors=[WHITE])
    shadow = lasting("#1d153070", square("Shadow", comic("Range")[0], scale=[4, 8, 1]), wash, grows=True)
    area = lasting(PINK, square("Disc", WIDE_CIRCLE, scale=[20, 20, 1]), grows=True, fades=True)
    blur = particles("Blur", "Slash", turn=FLAT, at=[0, 0.7, 0], rate=12, look={"facing": "Object"}, size=11, lifetime=0.2, rotation=[0, 360],
                     spin=-900, sizeOverLife=1, colors=["#ffffff60"])
    rotors = [model("Rotor", "Rotor", spin=[0, 1130, 0], position=[0, 0.7, 0]), blur,
              model("TailRotor", "Rotor", spin=[0, 1400, 0], position=[0.25, -0.2, -6.1], rotation=[0, 0, 90], scale=[0.22, 0.6, 0.22])]
    fields = {"body": "Body", "groundMarks": "Ground", "areaObject": "Ground/Range"}
    yield "HeliObjectClient", {"components": {"BulletHeliClient": fields}, "children": [
        model("Body", "Helicopter", rotors),
        node("Ground", children=[part_of_object("Shadow", shadow), node("Range", children=[part_of_object("Area", area)])])]}
