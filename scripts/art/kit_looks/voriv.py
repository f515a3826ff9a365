"""Voriv: the cuts of a great sword, and Zizor, a giant whose arms are a pair of shears."""

from effects import FADE, FLAT, RED, derived, lasting, node, particles, pow_star, puffs, ring, sparks, sphere, timed, trail
from figure.algebra import V, cos, sin
from figure.sculpt import COAL, DIAMOND, FORWARD, GOLD, INK, SLATE, STEEL, WHITE, around, bands, lit, scaled

from . import GROUND, dust_ring, gun, inrush, marks, model, redrawn, rubble, sculpted, swipe

CODE = "dn"
GLOW, PONCHO, TRIM, HAT = "#5affe0", "#14a5a8", "#ff8a2b", "#b9783c"
SKILL_SECONDS = 3.2  # as long as the skill's clip


def legs(part):
    part.block((0, 2.2, 0), (0.7, 0.45, 0.5), COAL, 3)
    part.brick((0, 2.35, 0.5), (0.25, 0.18, 0.05), GOLD)
    for _ in part.both_sides():
        part.strand([(0.4, 2.2, 0, 0.4), (0.95, 1.35, 0.3, 0.33), (1.05, 0.7, 0, 0.26)], COAL, FORWARD, 8, 4)
        part.spike((0.95, 1.35, 0.45), (1.05, 1.7, 1.05), 0.2, GOLD)
        with part.at((1.05, 0, 0)):
            part.turned([(0, 0), (0.01, 0.38), (0.7, 0.34), (0.95, 0.46), (0.96, 0)], bands(HAT, 0.7, TRIM))
            part.block((0.05, 0.2, 0.45), (0.33, 0.22, 0.6), HAT, 3)


def torso(part):
    """About its waist."""
    part.turned([(0, 0.5), (0.7, 0.7), (1.5, 1), (1.9, 0)], SLATE, 10, 0.7)

    def hem(t):
        return [V((0.35 + 1.25 * t ** 0.7) * sin(angle), 2 - t ** 1.7 * (1.7 - 1.2 * abs(sin(angle))), (0.35 + 0.7 * t ** 0.6) * cos(angle))
                for angle in around(16)]
    part.skin([hem(t) for t in (0, 0.25, 0.55, 0.68, 0.76, 0.88, 1)], bands(PONCHO, 2.5, WHITE, 3.5, TRIM, 4.5, PONCHO), lining=INK)
    part.block((0, 2.3, 0.1), (0.45, 0.5, 0.45), WHITE, 2.6, 10)
    for x in (-0.18, 0, 0.18):
        part.spike((x, 2.05, 0.42), (x, 1.72, 0.55), 0.09, WHITE)
    for _ in part.both_sides():
        part.block((0.2, 2.35, 0.48), (0.15, 0.12, 0.08), INK)
        part.block((0.2, 2.35, 0.54), (0.08, 0.06, 0.05), lit(GLOW), sides=6)
        part.strand([(0.4, 2.85, 0, 0.2), (0.95, 3.1, 0, 0.16), (1, 3.8, 0.1, 0)], GOLD, FORWARD)
    with part.at((0, 2.62, 0.05), (-10, 0, 0)):
        part.turned([(0, 0), (0.02, 1.1), (0.2, 1.45), (0.21, 1.4), (0.22, 0.55), (0.4, 0.5), (0.85, 0.35), (0.9, 0)], bands(HAT, 0.22, TRIM, 0.4, HAT), 14)


def arm(part, side):
    """Along x from the shoulder, with one blade of the shears."""
    with part.at(scale=(side, 1, 1)):
        part.block((0, 0, 0), 0.45, COAL)
        part.strand([(0, 0, 0, 0.32), (0.7, 0, -0.1, 0.26), (1.3, 0, 0, 0.3)], SLATE, FORWARD, 8, 3)
        with part.at((1.6, 0, 0), (90, 0, 0)):
            part.ring(0.42, 0.11, GOLD, 12)
        with part.at(turn=(50, 0, 0)):
            part.slab([(2, -0.3), (2, 0.25), (3.6, 0.3), (5.4, 0.35), (4.6, -0.25), (3.4, -0.55)], 0.14, STEEL, WHITE)
            for x in (2.5, 3.1, 3.7):
                with part.at((x, -0.08, 0)):
                    part.slab(scaled(DIAMOND, 0.2), 0.18, lit(GLOW))


def meshes():
    return {"ZizorLegs": sculpted(legs), "ZizorTorso": sculpted(torso), "ZizorRightArm": sculpted(arm, 1), "ZizorLeftArm": sculpted(arm, -1)}.items()


def effects():
    yield from gun(CODE, GLOW, 1.1, node("Trail", {"TrailRenderer": trail(0.07, 0.2)}), flash_parts=[redrawn("Star", "Twinkle", 1.15)])
    yield "fx_dn_melee", swipe(GLOW, marks("Twinkle", 4, [0.4, 0.7]))
    yield "fx_dn_ga_charge", lasting(GLOW, inrush(1.2, 22, 0.08, 0.25))
    yield "fx_dn_ga_slash", derived("base/slash", GLOW, 2.4, marks("Twinkle", 6, [0.5, 0.9]))
    yield "fx_dn_ga_stinger", timed(0.5, GLOW, node("Trail", {"TrailRenderer": trail(1.3, 0.32)}, tag="OtherThanManualPlayer"),
                                    node("OwnTrail", {"TrailRenderer": trail(0.4, 0.16)}), ring(4.2, 0.35, "Object", at=[0, 0, 1.2]),
                                    pow_star(2.2, 0.2, at=[0, 0, 1.6]))
    yield "fx_dn_ga_smash", timed(1, GLOW, pow_star(3, at=[0, 0.5, 0]), ring(6, 0.4, at=GROUND), rubble(10, [5, 9], [0.2, 0.45], 0.8))
    yield "fx_dn_gs_change", timed(0.9, GLOW, pow_star(8, 0.22, at=[0, 2.5, 0]),
                                   puffs("Smoke", 12, [1.6, 2.4], [5, 9], 0.5, sphere(0.8), at=[0, 2, 0], colors=["#5a4f7c", "#786c9c"]))
    arcs = particles("Arcs", "Slash", turn=FLAT, at=[0, 1.4, 0], look={"facing": "Object"}, looping=False, duration=0.25, rate=14, size=16, lifetime=0.26,
                     rotation=[0, 360], spin=-900, sizeOverLife=1, colorOverLife=FADE)
    yield "fx_dn_gs_slash", timed(0.9, GLOW, arcs, dust_ring(16, [1.2, 1.8], [22, 30]))
    yield "fx_dn_gs_burst", timed(1.3, RED, pow_star(8, 0.28, at=[0, 1, 3], colors=[GLOW]), ring(17, 0.55, at=GROUND),
                                  rubble(32, [8, 15], [0.4, 0.95], 5), sparks(24, [16, 28], sphere(0.5), 0.25, (0.3, 0.55), at=[0, 1, 0], colors=[GLOW]))


def giant_clip():
    """It grows, opens its shears, whirls round, raises them, and brings them down."""
    def arm_track(side):
        keys = [(0.55, 70, -40), (0.85, -20, 25), (1.1, -30, 0), (1.25, 0, -24), (1.55, 0, -24), (1.95, 20, 75), (2.18, 10, 85), (2.3, 95, -38),
                (2.8, 95, -38)]
        return {"rotation": [[time, [0, -side * forwards, side * up]] for time, forwards, up in keys]}

    turns = [(0.9, 0), (1.15, 50), (1.24, -60), (1.32, -170), (1.41, -280), (1.6, -360)]
    return {"length": SKILL_SECONDS, "tracks": {
        "Legs": {"scale": [[0.5, [0.3] * 3], [0.8, [1] * 3, "OutBack"], [2.7, [1] * 3], [2.87, [0.3] * 3]],
                 "rotation": [[time, [0, yaw, 0]] for time, yaw in turns],
                 "position.y": [[1.8, 0], [2.15, 1.3, "OutCubic"], [2.3, 0, "InCubic"]]},
        "Legs/Torso": {"rotation": [[0.55, [25, 0, 0]], [0.85, [-14, 0, 0]], [1.25, [10, 0, 0]], [1.7, [6, 0, 0]], [2.18, [-20, 0, 0]],
                                    [2.3, [30, 0, 0]], [2.8, [24, 0, 0]]]},
        "Legs/Torso/Right": arm_track(1), "Legs/Torso/Left": arm_track(-1)}}


def spawned_objects():
    arms = [model(side, f"Zizor{side}Arm", position=[x, 1.4, 0]) for side, x in (("Right", 1.15), ("Left", -1.15))]
    animator = {"controller": {"layers": [{"states": [{"name": "special skill", "clip": giant_clip()}]}]}}
    giant = node("Zizor", {"Animator": animator}, [model("Legs", "ZizorLegs", [model("Torso", "ZizorTorso", arms, position=[0, 2.4, 0])])], active=False)
    yield "BulletRavovOdudoClient", {"components": {"BulletRavovOdudoClient": {"fxZizor": "Zizor"}}, "children": [giant]}
