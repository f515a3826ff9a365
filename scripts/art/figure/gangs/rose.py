"""Majestic Rose, the captain who swings heavy arms: golden ringlets, a plumed beret, epaulettes and a cape."""

from .. import garments, heads, legwear, weapons
from ..algebra import FORWARD, RIGHT, steps
from ..face import Face, spot
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, GOLD, INK, STEEL, WHITE, Hull, bands, dark, scaled, star

ROSE = star(1, 6, 0.8)
CAPE = Hull([(1.27, 0.23, 0.15, -0.03), (1.12, 0.33, 0.22, -0.05), (0.95, 0.38, 0.26, -0.06), (0.62, 0.46, 0.31, -0.09),
             (0.37, 0.52, 0.35, -0.11), (0.3, 0.535, 0.36, -0.115)])


def marks(part):
    spot(part, -0.07, 1.405, 0.005, 0.005, INK)
    for _ in part.both_sides():
        spot(part, 0.09, 1.52, 0.045, 0.016, "#b98ae0")


def _ringlets(part):
    hair = part.colours.hair
    heads.scalp(part)
    heads.lock(part, (30, 62, 0.19), (-8, 40, 0.235), (-58, 8, 0.22), 0.075)
    heads.lock(part, (10, 72, 0.19), (-45, 46, 0.235), (-82, 10, 0.23), 0.07)
    heads.lock(part, (28, 62, 0.19), (48, 38, 0.228), (68, 4, 0.22), 0.056)
    heads.side_locks(part, (135, 165), -48, 0.27, 0.07)
    for side in part.both_sides():
        coils = [(0.21 + 0.13 * t ** 0.5, 1.63 - 0.5 * t, -0.03 + 0.06 * t,
                  (0.115 - 0.07 * t) * (1 if i % 2 else 0.62) * (0 < t < 1))
                 for i, t in enumerate(steps(0, 1, 10))]
        heads.tail(part, f"Hair_{side}Ringlet", coils, lambda t: dark(hair, (0.92, 0.8, 0.7)) if int(t * 10) % 2
                   else hair, sides=8, pieces=10, flat_side=FORWARD, stiffness=260, maxDegrees=22)


def _flower(part, position, turn, size):
    with part.at(position, turn):
        for layer, paint in enumerate((dark(part.colours.streak), part.colours.streak, dark(part.colours.streak))):
            with part.at((0, 0, 0.014 * layer), (0, 0, 30 * layer)):
                part.slab(scaled(ROSE, size * (1 - 0.33 * layer)), 0.02, paint)


def beret(part):
    colours = part.colours
    _ringlets(part)
    with part.at((0.02, 1.675, -0.015), (-10, 0, -14)):
        part.turned([(-0.01, 0.17), (0, 0.19), (0.03, 0.19), (0.055, 0.25), (0.1, 0.24), (0.14, 0.14), (0.15, 0)],
                    bands(GOLD, 0.03, colours.trim), 12)
    _flower(part, (-0.135, 1.76, 0.18), (-10, -32, 0), 0.07)
    heads.tail(part, "Plume", [(-0.15, 1.77, 0.12, 0.015, 0.01), (-0.2, 1.94, 0.05, 0.06, 0.02),
                               (-0.2, 2.04, -0.08, 0.06, 0.02), (-0.18, 2.02, -0.25, 0, 0)], WHITE, sides=4,
               flat_side=RIGHT, stiffness=400, maxDegrees=18)


def picture_hat(part):
    _ringlets(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.42, crown=0.14, curl=-0.03, turn=(-14, 0, -9))
    _flower(part, (-0.13, 1.77, 0.15), (-20, -32, 0), 0.075)


def parade_coat(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, garments.open_front(colours.inner, GOLD, colours.main, 24), 24)
        for y in (1.06, 1.12, 1.18):
            garments.patch(part, FITTED, [(y, -0.075, 0.075), (y + 0.018, -0.075, 0.075)], GOLD, lift=0.008)
        garments.belt(part, FITTED, 0.96, COAL, 0.03)
        garments.standing_collar(part, colours.trim, GOLD, 1.36, 0.13)
    garments.drape(part, "Cape", "Spine2", CAPE, 100, bands(GOLD, 0.37, colours.trim), dark(colours.trim))
    part.bind("Spine2")
    _flower(part, (0, 1.16, -0.27), (-22, 180, 0), 0.085)
    for _ in part.both_sides():
        with part.at((0.245, 1.3, -0.01), (0, 0, -14)):
            part.turned([(-0.075, 0.125), (-0.01, 0.118), (0, 0.128), (0.03, 0.1), (0.045, 0)],
                        lambda y, angle: dark(GOLD) if y < -0.01 and angle // 30 % 2 else GOLD, 12)
    garments.arms(part, garments.SLIM, bands(GOLD, -0.388, colours.main), WHITE)


def assault_rifle(part):
    weapons.grip(part)
    part.side_view([(-0.25, -0.02), (-0.25, 0.13), (0.38, 0.15), (0.42, 0.06), (0.36, 0.04), (-0.1, 0.04)], 0.07, WHITE,
                   STEEL)
    part.brick((0, 0.095, 0.27), (0.04, 0.03, 0.09), part.colours.trim)
    part.side_view([(0.07, 0.04), (0.15, 0.04), (0.2, -0.1), (0.13, -0.13)], 0.042, GOLD)
    part.side_view([(-0.04, 0.13), (0, 0.2), (0.17, 0.2), (0.2, 0.14)], 0.026, COAL)
    weapons.barrel(part, 0.105, 0.38, 0.56, 0.028, GOLD)
    weapons.muzzle(part, 0.105, 0.56)


def bazooka(part):
    weapons.grip(part)
    with part.along_z(0, 0.16):
        part.turned([(-0.4, 0), (-0.48, 0.11), (-0.481, 0.125), (-0.36, 0.085), (-0.1, 0.085), (0, 0.088),
                     (0.36, 0.085), (0.42, 0.125), (0.56, 0.14), (0.561, 0.115), (0.562, 0)],
                    bands(GOLD, -0.36, WHITE, -0.1, GOLD, 0, WHITE, 0.36, part.colours.trim, 0.561, INK), 10)
    part.brick((-0.1, 0.24, 0.14), (0.03, 0.035, 0.05), COAL)
    weapons.muzzle(part, 0.16, 0.56)


GANG = Gang(
    7, "mr", "Rose", Build(head=0.93, chest=1.15, waist=0.88, hips=1.1, upper_arm=1.08, thigh=1.08, calf=0.92,
                           feet=0.88),
    Face("#fbcdb0", "#4aa8ff", 33, jaw=0.96, chin=0.01, nose=0.8, eye_height=0.88, lashes=1.6, brows=0.7,
         brow_colour="#a8702a",
         lips="#d81f4a", at_rest={"lid": -0.007, "tilt": 0.004, "wide": -0.01, "open": -0.01, "brow": 0.002}), marks,
    day=Outfit(beret, parade_coat, legwear.breeches), night=Outfit(picture_hat, garments.tailcoat, legwear.breeches),
    colours=(Colours("#ffd95a", "#ff6f9c", "#f8f6ff", "#d81f4a", "#d81f4a", "#f8f6ff", "#8f1838", "#ff8fb0"),
             Colours("#e6e0ff", "#6fb8ff", "#2a2440", "#2a52c8", "#2a52c8", "#2a2440", "#e6e0ff", "#8fd0ff"),
             Colours("#ffd95a", "#ff3b5e", "#5e1638", "#ff6f9c", WHITE, "#2a2440", "#5e1638", "#ff3b5e")),
    pendant=ROSE, weapon_a=assault_rifle, weapon_b=bazooka)
