"""Voriv, the bounty hunter from out of town: a vast hat, a striped poncho, a pistol, and a sword as broad as a door."""

from .. import garments, heads, legwear, weapons
from ..algebra import V, cos, sin
from ..face import Face, spot, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, DIAMOND, GOLD, INK, LEATHER, SLATE, STEEL, WHITE, around, bands, dark, lit, scaled, star

SPUR = star(1, 7, 0.5)


def marks(part):
    stroke(part, (-0.03, 1.585), (-0.17, 1.47), 0.006, INK, 7)
    spot(part, -0.084, 1.495, 0.056, 0.044, INK, 8)
    part.spike((0, 1.35, 0.135), (0, 1.27, 0.165), 0.03, part.gang.face.brow_colour)
    part.strand([(0.03, 1.398, 0.165, 0.004), (0.1, 1.4, 0.24, 0.004), (0.17, 1.38, 0.28, 0.01), (0.2, 1.365, 0.29, 0)],
                GOLD, sides=3, pieces=3)


def _hair(part):
    heads.scalp(part)
    heads.fringe(part, ((-36, 14), (8, 12), (40, 6)), 0.05, 8, top=42)
    heads.side_locks(part, (105, 150), -34, 0.28)
    heads.tail(part, "Hair_Braid", [(0, 1.44, -0.18, 0.04), (0, 1.32, -0.28, 0.05), (0, 1.12, -0.32, 0.045),
                                    (0, 0.92, -0.33, 0)],
               bands(part.colours.hair, 0.62, part.colours.trim, 0.75, part.colours.hair), sides=6, maxDegrees=30)


def great_hat(part):
    colours = part.colours
    _hair(part)
    heads.brimmed_hat(part, colours.shoes, colours.trim, brim=0.52, crown=0.25, taper=0.66, curl=0.12, turn=(-13, 0, 4))
    part.strand([(0.17, 1.72, 0.02, 0.01, 0.006), (0.24, 1.86, -0.06, 0.05, 0.01), (0.3, 2.02, -0.2, 0, 0)],
                bands(WHITE, 0.66, colours.main), sides=4)


def gamblers_hat(part):
    _hair(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.37, crown=0.13, taper=0.95, curl=0.06)


def poncho(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.inner)
        garments.belt(part, FITTED, 0.93, LEATHER, 0.028)
        garments.coat_tails(part, colours.shoes, dark(colours.shoes), hem=0.42, flare=0.31, opening=62)

    def ring(t):
        """It hangs to a point in front and behind, and leaves the arms free."""
        return [V((0.09 + 0.29 * t ** 0.7) * sin(angle), 1.345 - t ** 1.7 * (0.4 - 0.25 * abs(sin(angle))),
                  (0.085 + 0.16 * t ** 0.6) * cos(angle) - 0.01) for angle in around(16)]
    part.bind("Spine2").skin([ring(t) for t in (0, 0.25, 0.55, 0.68, 0.76, 0.88, 1)],
                             bands(colours.main, 2.5, WHITE, 3.5, colours.trim, 4.5, colours.main), lining=INK)
    garments.roll_collar(part, colours.trim, 0.85, gap=0)
    garments.arms(part, garments.SLIM[2:], bands(LEATHER, -0.27, colours.inner), LEATHER)


def spurred_boots(part):
    colours = part.colours
    legwear.seat(part, colours.legs)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, [(0.3, 0.06), *legwear.STRAIGHT[3:]], colours.legs)
        legwear.boot(part, side, 0.36, colours.shoes, colours.main, toe_cap=GOLD)
        with part.bind(f"{side}Foot").at((0, 0.12, -0.15)):
            part.side_view(scaled(SPUR, 0.055), 0.012, GOLD)


def long_pistol(part):
    weapons.grip(part, WHITE)
    part.side_view([(-0.04, 0.04), (-0.08, 0.165), (-0.02, 0.14), (0.34, 0.135), (0.34, 0.075), (0.12, 0.04)], 0.046,
                   COAL, GOLD)
    part.side_view([(0.14, 0.05), (0.32, 0.075), (0.42, 0.06), (0.3, 0.02)], 0.012, STEEL)
    weapons.barrel(part, 0.105, 0.3, 0.37, 0.024, GOLD)
    weapons.muzzle(part, 0.105, 0.37)


def broadsword(part):
    """Its blade rises along y, with the edge forwards."""
    part.turned([(-0.19, 0), (-0.16, 0.038), (-0.13, 0.022), (0.09, 0.022)], bands(GOLD, -0.13, LEATHER), 6)
    part.brick((0, 0.1, 0), (0.035, 0.024, 0.15), GOLD)
    part.side_view([(-0.09, 0.12), (-0.1, 0.7), (-0.05, 0.74), (-0.1, 0.79), (-0.105, 1.12), (0.07, 0.98),
                    (0.055, 0.12)], 0.034, SLATE)
    part.side_view([(0.055, 0.12), (0.07, 0.98), (-0.105, 1.12), (-0.105, 1.19), (0.125, 1.01), (0.1, 0.12)], 0.014,
                   STEEL)
    for y in (0.28, 0.44, 0.6):
        with part.at((0, y, -0.015)):
            part.side_view(scaled(DIAMOND, 0.055), 0.042, lit(part.colours.glow))
    part.node("Muzzle", None, (0, 1.1, 0))


GANG = Gang(
    501, "dn", "Voriv", Build(head=0.92, chest=1.08, waist=0.95, hips=0.95, hands=1.05, thigh=0.95, feet=0.95),
    Face("#dc9f74", "#35e0c0", 37, jaw=1.1, chin=0.025, nose=1.3, eye_height=0.72, lashes=0.2, brows=1.3,
         brow_colour="#8a2a22",
         at_rest={"pupil": -0.25, "lid": -0.005, "brow": -0.008, "open": -0.011, "smirk": 0.003}), marks,
    day=Outfit(great_hat, poncho, spurred_boots), night=Outfit(gamblers_hat, garments.tailcoat, spurred_boots),
    colours=(Colours("#b8352a", WHITE, "#14a5a8", "#ff8a2b", "#f1e6d0", "#3a3550", "#b9783c", "#5affe0"),
             Colours("#2c2a48", WHITE, "#e8a81f", "#8f2a6e", "#40385e", "#6b4a3a", "#3a3550", "#ffb03a"),
             Colours("#b8352a", WHITE, "#1f3d4f", "#14c5c8", WHITE, "#1f3d4f", "#2a2440", "#ff8a2b")),
    pendant=SPUR, weapon_a=long_pistol, weapon_b=broadsword, holds=(("wpA", "weapon_Right"), ("wpB", "weapon_Left")))
