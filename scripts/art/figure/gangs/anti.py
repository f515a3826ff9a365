"""Anti, the sniper whom nobody sees: thin as a rail, in a hood with long ears and a torn cloak."""

from .. import garments, heads, legwear, weapons
from ..algebra import FORWARD, V, cos, sin
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, INK, SLATE, STEEL, Hull, around, bands, dark, lit, scaled, star

CROSSHAIR = star(1, 4, 0.3)
CLOAK = Hull([(1.24, 0.2, 0.15, -0.02), (1.1, 0.27, 0.2, -0.04), (1.0, 0.29, 0.22, -0.05), (0.76, 0.32, 0.25, -0.07),
              (0.5, 0.36, 0.28, -0.09)])


def marks(part):
    for _ in part.both_sides():
        stroke(part, (0.088, 1.458), (0.094, 1.405), 0.007, "#8457e8")


def _hair(part):
    heads.scalp(part)
    heads.fringe(part, ((-44, -8), (-20, 2), (4, -4), (34, 12)), 0.056, -7, top=44, streak_at=-20)
    heads.side_locks(part, (62,), -44, 0.215, 0.04)


def hood(part):
    colours = part.colours
    _hair(part)
    # Rings from the opening to the tip behind: (z, half width, half height, y of the middle).
    sections = [(0.15, 0.2, 0.2, 1.515), (0.175, 0.228, 0.228, 1.52), (0.135, 0.246, 0.246, 1.525),
                (0, 0.262, 0.258, 1.535), (-0.15, 0.225, 0.225, 1.535), (-0.27, 0.11, 0.12, 1.52), (-0.4, 0, 0, 1.43)]
    part.skin([[V(width * sin(angle), y + tall * cos(angle), z + 0.05 * cos(angle) * (z > 0)) for angle in around(14)]
               for z, width, tall, y in sections], bands(INK, 0.5, colours.trim, 1.5, colours.main))
    for side in part.both_sides():
        heads.tail(part, f"Hood_{side}Ear", [(0.12, 1.72, 0, 0.05, 0.035), (0.17, 1.87, -0.02, 0.075, 0.03),
                                             (0.22, 2.0, -0.05, 0.055, 0.022), (0.29, 2.1, -0.06, 0, 0)],
                   bands(colours.main, 0.66, colours.trim), sides=6, pieces=6, flat_side=FORWARD, stiffness=420,
                   maxDegrees=25)
    with part.along_z(0.105, 1.665):
        part.drum(0.14, 0.27, 0.046, COAL, lid=lit(colours.glow))


def night_hat(part):
    _hair(part)
    heads.side_locks(part, (100, 135, 165), -50, 0.27)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.3, curl=-0.02)


def cloak(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.inner)
        garments.belt(part, FITTED, 0.93, SLATE, buckle=lit(colours.glow))
        for x in (-0.07, -0.025, 0.02, 0.065):
            part.brick(FITTED.on(x, 1.05 + x * 0.5, 0.008), (0.013, 0.035, 0.012), colours.trim, (0, 0, 20))
        garments.drape(part, "Cloak", "Spine2", CLOAK, 85, bands(dark(colours.main), 0.76, colours.main), colours.trim,
                       rags=0.13)
    mantle = Hull([(1.11, 0.3, 0.2, -0.025), (1.21, 0.275, 0.175, -0.02), (1.28, 0.21, 0.13, -0.012),
                   (1.33, 0.08, 0.08, -0.01)])
    part.bind("Spine2").skin([[mantle.point(y + 0.06 * (k % 2) * (y < 1.2), angle)
                               for k, angle in enumerate(around(16))]
                              for y, *_ in mantle.rows], colours.main, lining=INK)
    part.badge(mantle, 0, 1.21, scaled(CROSSHAIR, 0.07), lit(colours.glow), facing=-1)
    garments.roll_collar(part, colours.trim, 0.9, gap=0)
    garments.arms(part, garments.SLIM, bands(colours.trim, -0.388, SLATE, -0.27, colours.inner), COAL,
                  garments.skin_of(part))


def leggings(part):
    colours = part.colours
    legwear.seat(part, colours.legs, None)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.BARE, bands(colours.legs, 0.56, colours.trim, 0.6, colours.legs))
        legwear.boot(part, side, 0.4, colours.shoes, SLATE, lit(colours.glow))


def sniper_rifle(part):
    colours = part.colours
    weapons.grip(part)
    part.side_view([(-0.27, -0.03), (-0.27, 0.11), (-0.1, 0.1), (-0.05, 0.135), (0.36, 0.135), (0.44, 0.07),
                    (0.3, 0.04), (-0.12, 0.04), (-0.2, -0.03)], 0.052, SLATE, COAL)
    part.brick((0, 0.088, 0.2), (0.029, 0.012, 0.13), lit(colours.glow))
    part.brick((0, 0, 0.11), (0.018, 0.055, 0.032), colours.main, (-10, 0, 0))
    weapons.barrel(part, 0.105, 0.36, 0.86, 0.018, STEEL, sides=6)
    part.brick((0, 0.105, 0.88), (0.036, 0.026, 0.05), colours.main)
    with part.along_z(0, 0.185):
        part.turned([(-0.04, 0), (-0.039, 0.034), (0.1, 0.026), (0.2, 0.046), (0.202, 0)],
                    bands(COAL, 0.2, lit(colours.glow)))
    part.brick((0, 0.148, 0.07), (0.012, 0.018, 0.04), COAL)
    weapons.muzzle(part, 0.105, 0.93)


def beacon(part):
    with part.bind("LeftUpLeg").at((-0.19, 0.72, 0.01), (0, 0, 90)):
        part.drum(0, 0.04, 0.065, SLATE, lid=lit(part.colours.glow))


GANG = Gang(
    3, "an", "Anti", Build(head=0.95, chest=0.86, waist=0.8, hips=0.86, upper_arm=0.78, forearm=0.82, hands=0.88,
                           thigh=0.85, calf=0.85, feet=0.8),
    Face("#f3d9d2", "#a6f03a", 34, jaw=0.92, nose=0.7, eye_width=1.05, lashes=0.7, brows=0.6, brow_colour="#6f6794",
         at_rest={"lid": -0.021, "tilt": -0.004, "open": -0.02, "wide": -0.02, "corners": -0.011, "smirk": -0.005,
                  "frown": -0.008, "brow": -0.01}), marks,
    day=Outfit(hood, cloak, leggings), night=Outfit(night_hat, garments.tailcoat, legwear.trousers),
    colours=(Colours("#e8e6ff", "#b4ec3a", "#6b3fd1", "#b4ec3a", "#2d2747", "#2d2747", "#6b3fd1", "#b8ff4a"),
             Colours("#2d2747", "#ff4f8b", "#e6e9f7", "#ff4f8b", "#4a5078", "#4a5078", "#e6e9f7", "#ff6fb0"),
             Colours("#e8e6ff", "#b4ec3a", "#38266e", "#b4ec3a", "#f1efff", "#38266e", "#2d2747", "#8457e8")),
    pendant=CROSSHAIR, weapon_a=sniper_rifle, weapon_b=beacon)
