"""Arisa, the schoolgirl with a sword: twin tails down to her knees, a sailor's collar and a long red scarf."""

from .. import garments, heads, legwear
from ..algebra import FORWARD, UP
from ..face import Face, spot
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, GOLD, STEEL, WHITE, bands, lit, star

BLOSSOM = star(1, 5, 0.68)


def marks(part):
    for _ in part.both_sides():
        spot(part, 0.11, 1.432, 0.026, 0.011, "#ffa3a3")


def _hair(part):
    heads.scalp(part)
    heads.fringe(part, ((-46, 4), (-24, 11), (0, 6), (24, 11), (46, 4)), 0.052)
    heads.side_locks(part, (66,), -56, 0.25, 0.038)


def twin_tails(part):
    colours = part.colours
    _hair(part)
    body = heads.back_collider(part, "Hair_Collider")
    for side in part.both_sides():
        heads.tail(part, f"Hair_{side}Tail", [(0.14, 1.68, -0.07, 0.03), (0.3, 1.76, -0.11, 0.075),
                                              (0.41, 1.5, -0.17, 0.095), (0.44, 1.1, -0.24, 0.075),
                                              (0.55, 0.72, -0.28, 0)],
                   bands(colours.hair, 0.75, colours.streak), sides=8, pieces=12, flat_side=FORWARD, stiffness=170,
                   colliders=body)
        with part.at((0.18, 1.72, -0.02), (0, 10, -38)):
            part.slab([(0, 0.015), (0.12, 0.075), (0.11, -0.05), (0, -0.015), (-0.11, -0.05), (-0.12, 0.075)], 0.045,
                      colours.trim)


def night_cap(part):
    _hair(part)
    heads.ball_cap(part, part.colours.main, turn=-14)
    heads.tail(part, "Hair_Tail", [(0, 1.56, -0.19, 0.04), (0, 1.53, -0.32, 0.08), (0, 1.25, -0.33, 0.1),
                                   (0, 0.85, -0.34, 0)],
               bands(part.colours.hair, 0.75, part.colours.streak), colliders=heads.back_collider(part,
                                                                                                  "Hair_Collider"))


def sailor_blouse(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, bands(colours.legs, 0.95, colours.main))
        for _ in part.both_sides():
            garments.patch(part, FITTED, [(1.13, 0, 0.01), (1.2, 0.03, 0.11), (1.245, 0.045, 0.15),
                                          (1.285, 0.06, 0.125)],
                           colours.legs, lift=0.007)
        garments.patch(part, FITTED, [(y, -0.125, 0.125) for y in (1.13, 1.18, 1.245, 1.28)], colours.legs, -1, 0.012)
        garments.patch(part, FITTED, [(y, -0.125, 0.125) for y in (1.145, 1.158)], WHITE, -1, 0.018)
        part.badge(FITTED, 0, 1.13, [(0, 0.014), (0.07, 0.035), (0.06, -0.03), (0.015, -0.01), (0.03, -0.1), (0, -0.07),
                                     (-0.03, -0.1), (-0.015, -0.01), (-0.06, -0.03), (-0.07, 0.035)], colours.trim)
        garments.roll_collar(part.bind("Spine2"), colours.trim, 0.95, gap=0)
    body = heads.back_collider(part, "Scarf_Collider")
    # A thinner scarf would vanish from the simple meshes of the lowest quality level.
    for name, x, end in (("Scarf_Long", 0.05, 0.72), ("Scarf_Short", -0.05, 0.9)):
        heads.tail(part, name, [(x, 1.32, -0.12, 0.03, 0.02), (x * 1.6, 1.2, -0.23, 0.05, 0.02),
                                (x * 2.2, (1.2 + end) / 2, -0.27, 0.055, 0.02), (x * 3, end, -0.32, 0.06, 0.018)],
                   bands(colours.trim, 0.75, WHITE, 0.87, colours.trim), "Spine2", 4, flat_side=FORWARD, stiffness=70,
                   drag=4, maxDegrees=75, colliders=body)
    garments.arms(part, garments.SHORT, bands(colours.trim, -0.391, garments.skin_of(part), -0.167, colours.legs, -0.13,
                                              colours.main))


def katana(part):
    """Its blade rises along y, with the edge forwards."""
    part.turned([(-0.15, 0), (-0.148, 0.024), (-0.125, 0.022), (0.075, 0.022)], bands(GOLD, -0.125, part.colours.trim),
                6)
    part.drum(0.07, 0.09, 0.062, GOLD)
    back = [(-0.02, 0.09), (-0.025, 0.45), (-0.055, 0.8), (-0.095, 1.02)]
    middle = [(0.014, 0.09), (0.01, 0.45), (-0.018, 0.8), (-0.058, 0.96)]
    edge = [(0.036, 0.09), (0.034, 0.45), (0.008, 0.8), (-0.028, 0.95), (-0.095, 1.02)]
    part.side_view(back + middle[::-1], 0.026, STEEL)
    part.side_view(middle + edge[::-1], 0.016, lit(part.colours.glow))
    part.node("Muzzle", None, (0, 1.0, -0.08))


def scabbard(part):
    part.bind("Hips").strand([(-0.2, 0.95, 0.17, 0.018, 0.036), (-0.23, 0.84, -0.18, 0.018, 0.036),
                              (-0.27, 0.76, -0.55, 0.016, 0.032), (-0.272, 0.758, -0.58, 0, 0)],
                             bands(GOLD, 0.1, COAL, 0.62, part.colours.trim), UP, pieces=8)


GANG = Gang(
    5, "sg", "Arisa", Build(chest=0.88, waist=0.84, hips=0.92, upper_arm=0.85, forearm=0.88, hands=0.85, thigh=0.95,
                            calf=0.92, feet=0.8),
    Face("#fcd0b4", "#ff5fa8", 33, jaw=0.94, nose=0.6, eye_height=1.15, lashes=1.15, brows=0.6,
         at_rest={"pupil": 0.1, "wide": -0.016, "open": -0.002, "smirk": -0.006, "frown": -0.005}), marks,
    day=Outfit(twin_tails, sailor_blouse, legwear.pleated_skirt), night=Outfit(night_cap, garments.hoodie,
                                                                               legwear.pleated_skirt),
    colours=(Colours("#33357e", "#ff8fc8", "#f8f6ff", "#f5383f", WHITE, "#2c3a80", "#7a4630", "#ffc4e6"),
             Colours("#ffb3d4", "#f8f6ff", "#35304f", "#1fc9c9", WHITE, "#a82a48", "#2a2440", "#9ff7ff"),
             Colours("#33357e", "#ff8fc8", "#ff7ab8", "#35304f", WHITE, "#35304f", "#ff7ab8", "#ffc4e6")),
    pendant=BLOSSOM, weapon_a=katana, weapon_b=scabbard)
