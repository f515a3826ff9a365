"""Marvelous Hot, the fireman who changed sides: round as a boiler, with a burning helmet and two tanks on his back."""

from .. import garments, heads, legwear, weapons
from ..algebra import V, cos, sin
from ..face import Face, spot
from ..gang import Build, Colours, Gang, Outfit
from ..sculpt import COAL, FLAME, GOLD, INK, SLATE, STEEL, WHITE, Hull, around, bands, dark, lit, scaled

BELLY = Hull([(0.76, 0.12, 0.1, 0), (0.765, 0.19, 0.16, 0.01), (0.83, 0.205, 0.18, 0.015), (0.89, 0.2, 0.185, 0.02),
              (0.93, 0.188, 0.18, 0.022), (1.02, 0.178, 0.175, 0.022), (1.11, 0.188, 0.17, 0.012),
              (1.18, 0.19, 0.155, 0), (1.245, 0.176, 0.128, -0.008), (1.29, 0.13, 0.095, -0.01),
              (1.305, 0.04, 0.04, -0.01)], 2.1)


def marks(part):
    for _ in part.both_sides():
        spot(part, 0.12, 1.43, 0.03, 0.018, "#f58a70")


def _whiskers(part):
    heads.scalp(part, radius=0.2, nape=-40)
    for _ in part.both_sides():
        for rise, tip in ((4, 2), (-14, -20), (-28, -40)):
            heads.lock(part, (68, rise, 0.17), (82, rise - 4, 0.225), (92, tip, 0.3), 0.05)


def helmet(part):
    colours = part.colours
    _whiskers(part)
    with part.at((0, 1.615, -0.01), (-12, 0, 0)):
        def rim(radius, y, reach=0):
            return [V(radius * sin(angle), y - reach * 0.4 * max(-cos(angle), 0),
                      radius * cos(angle) - reach * max(-cos(angle), 0))
                    for angle in around(14)]
        part.skin([rim(0.17, 0), rim(0.29, -0.02, 0.13), rim(0.29, 0, 0.13), rim(0.222, 0.02), rim(0.218, 0.06),
                   rim(0.19, 0.14),
                   rim(0.11, 0.2), rim(0, 0.215)], bands(INK, 0.5, GOLD, 1.5, colours.trim, 2.5, COAL, 3.5,
                                                         colours.trim))
        with part.at((0, 0.125, 0.215), (-14, 0, 0)):
            part.slab(scaled(FLAME, 0.105), 0.03, GOLD)
    part.spring_chain("Helmet_Flame", "Head", [(0, 1.8, -0.04), (0, 2.1, -0.1)], stiffness=140, drag=4, maxDegrees=35)
    for x, z, size in ((0, -0.05, 1), (0.07, -0.08, 0.62), (-0.07, -0.06, 0.7)):
        part.strand([(x, 1.79, z, 0.04), (x * 1.3, 1.8 + 0.1 * size, z, 0.085 * size), (x * 2 - 0.02, 1.8 + 0.22 * size,
                                                                                        z - 0.04, 0.045 * size),
                     (x * 2 + 0.03, 1.8 + 0.36 * size, z - 0.07, 0)], bands(lit("#ffe24f"), 0.33, lit(colours.glow),
                                                                            0.66, lit("#ff4a2b")))


def bowler(part):
    _whiskers(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.27, crown=0.15, taper=0.78, curl=0.05)


def turnout_coat(part):
    colours = part.colours
    stripes = bands(colours.main, 0.83, colours.inner, 0.89, colours.main, 1.11, colours.inner, 1.18, colours.main)
    with garments.trunk(part):
        garments.torso(part, BELLY, garments.open_front(COAL, dark(colours.main), stripes, 5), 5)
        for y in (0.92, 1.0, 1.08):
            part.brick(BELLY.on(0, y, 0.004), (0.03, 0.011, 0.008), STEEL)
        garments.roll_collar(part.bind("Spine2"), COAL, 1.05)
    garments.arms(part, garments.PUFFED, bands(COAL, -0.405, colours.main, -0.36, colours.inner, -0.27, colours.main),
                  COAL)


def waders(part):
    colours = part.colours
    legwear.seat(part, colours.legs, None)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.BAGGY[3:], bands(colours.legs, 0.43, colours.inner, 0.49, colours.legs))
        legwear.boot(part, side, 0.31, colours.shoes, colours.trim, GOLD)


def flame_thrower(part):
    weapons.grip(part)
    with part.along_z(0, 0.105):
        part.turned([(-0.16, 0), (-0.15, 0.055), (0.14, 0.055), (0.16, 0.032), (0.36, 0.032), (0.38, 0.06), (0.52, 0.1),
                     (0.521, 0.08), (0.522, 0)], bands(part.colours.trim, 0.14, STEEL, 0.36, GOLD, 0.521,
                                                       lit(part.colours.glow)), 10)
        for z in (0.22, 0.29):
            part.drum(z, z + 0.025, 0.058, COAL)
    part.strand([(0, 0.15, -0.08, 0.014), (0, 0.23, -0.03, 0.014), (0, 0.23, 0.08, 0.014), (0, 0.15, 0.12, 0.014)],
                COAL, V(1, 0, 0), 4, 5)
    part.block((0, 0, 0.2), (0.045, 0.06, 0.06), WHITE)
    weapons.muzzle(part, 0.105, 0.53)


def tanks(part):
    for _ in part.bind("Spine2").both_sides():
        with part.at((0.15, 1.14, -0.32), (0, 0, -8)):
            part.turned([(-0.36, 0), (-0.359, 0.08), (-0.27, 0.05), (-0.22, 0.125), (-0.05, 0.128), (0.06, 0.128),
                         (0.24, 0.125), (0.32, 0.08), (0.345, 0.03), (0.41, 0.04), (0.415, 0)],
                        bands(lit(part.colours.glow), -0.359, SLATE, -0.27, part.colours.trim, -0.05, WHITE, 0.06,
                              part.colours.trim, 0.345, GOLD), 10)
    with part.at((0, 1.16, -0.44), (0, 180, 0)):
        part.slab(scaled(FLAME, 0.1), 0.03, GOLD)


GANG = Gang(
    9, "nt", "Marvelous", Build(head=0.98, chest=1.38, waist=1.8, hips=1.5, upper_arm=1.25, forearm=1.2, hands=1.3,
                                thigh=1.3, calf=1.15, feet=1.15),
    Face("#f7b58e", "#ff7a1f", 33, jaw=1.25, chin=0.025, nose=2.3, eye_width=0.88, eye_height=0.95, lashes=0, brows=1.8,
         brow_colour="#c2381c",
         at_rest={"pupil": -0.42, "wide": 0.032, "open": 0.012, "corners": 0.012, "smirk": -0.006, "frown": -0.004}),
            marks,
    day=Outfit(helmet, turnout_coat, waders), night=Outfit(bowler, garments.suit, legwear.trousers),
    colours=(Colours("#e8481f", GOLD, "#ff8a1f", "#e5262f", "#f4ff7a", "#3d3858", "#2a2440", "#ff9a2b"),
             Colours("#f1efff", GOLD, "#c9cfe8", "#2a62e0", "#4ff0ff", "#8a90b8", "#2a2440", "#5ab8ff"),
             Colours("#e8481f", GOLD, "#b81f33", "#2a2440", WHITE, "#2a2440", "#b81f33", "#ffc933")),
    pendant=FLAME, weapon_a=flame_thrower, weapon_b=tanks)
