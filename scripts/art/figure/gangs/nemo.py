"""Nemo, the killer who gave his name to a demon: horns, a bat's wings, a coat to the shins and a pointed tail."""

from .. import garments, heads, legwear
from ..algebra import RIGHT, UP
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, DIAMOND, GOLD, INK, bands, lit, scaled

HAND = "wpB_hand01"
WING = [(0, 0.03), (0.2, 0.26), (0.3, 0.36), (0.29, 0.27), (0.56, 0.1), (0.43, 0.05), (0.44, -0.14), (0.3, -0.06),
        (0.22, -0.22), (0.14, -0.08), (0, -0.06)]


def marks(part):
    stroke(part, (-0.085, 1.46), (-0.08, 1.385), 0.006, "#d62a8a")
    for _ in part.both_sides():
        part.spike((0.026, 1.403, 0.168), (0.026, 1.378, 0.166), 0.008, "#ffffff", 4)


def horns(part):
    colours = part.colours
    heads.scalp(part, forehead=34)
    heads.lock(part, (-10, 60, 0.19), (12, 34, 0.226), (24, -6, 0.2), 0.05)
    heads.lock(part, (-10, 60, 0.19), (-24, 40, 0.226), (-46, 14, 0.21), 0.05)
    for _ in part.both_sides():
        for turn, rise in ((20, 50), (55, 36), (80, 10)):
            heads.lock(part, (turn, rise, 0.19), (turn / 2 + 80, rise + 8, 0.235), (turn / 4 + 140, rise - 22, 0.35),
                       0.065)
        heads.lock(part, (150, 10, 0.19), (155, -25, 0.22), (160, -52, 0.29), 0.06)
        part.strand([(0.11, 1.66, 0.07, 0.055), (0.25, 1.73, 0.07, 0.058), (0.32, 1.87, 0.04, 0.04),
                     (0.23, 2.05, 0.02, 0)],
                    bands(COAL, 0.6, colours.streak), pieces=8)


def hat_and_horns(part):
    horns(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.29, turn=(-6, 0, 0))


def long_coat(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.main)
        garments.shirt_and_tie(part, FITTED, colours.inner, INK)
        garments.lapels(part, FITTED, colours.trim)
        garments.belt(part, FITTED, 0.96, colours.trim)
        garments.standing_collar(part, colours.main, colours.trim, 1.46, 0.27)
        garments.coat_tails(part, colours.main, colours.trim, hem=0.3, flare=0.42, rags=0.12)
    for side in part.both_sides():
        part.spring_chain(f"{side}Wing", "Spine2", [(0.05, 1.17, -0.13), (0.5, 1.3, -0.3)], stiffness=320, drag=7,
                          maxDegrees=16)
        with part.at((0.05, 1.17, -0.13), (0, 22, 6)):
            part.slab(WING, 0.014, colours.trim, INK)
            part.strand([(0, 0.02, 0, 0.024), (0.25, 0.28, 0, 0.022), (0.56, 0.1, 0, 0.004)], INK, sides=4, pieces=2)
    garments.arms(part, garments.SLIM, bands(colours.trim, -0.388, colours.main), colours.inner)


def trousers_and_tail(part):
    legwear.trousers(part)
    heads.tail(part, "Tail", [(0, 0.9, -0.1, 0.022), (0.08, 0.8, -0.38, 0.018), (0.26, 0.66, -0.5, 0.016),
                              (0.42, 0.76, -0.5, 0.012)],
               INK, "Hips", 4, flat_side=UP, stiffness=150)
    with part.bind("Tail2").at((0.45, 0.8, -0.5), (0, 0, -40)):
        part.slab([(0, 0.1), (0.06, -0.04), (0, -0.015), (-0.06, -0.04)], 0.02, part.colours.trim)


def staff(part):
    part.turned([(-0.75, 0), (-0.66, 0.018), (0.48, 0.018), (0.52, 0.042), (0.56, 0)], bands(COAL, 0.48, GOLD), 6)
    for _ in part.both_sides():
        part.strand([(0, 0.52, 0, 0.022), (0.11, 0.6, 0, 0.026), (0.12, 0.74, 0, 0.018), (0.05, 0.87, 0, 0)], GOLD,
                    sides=4)
    part.block((0, 0.69, 0), (0.06, 0.1, 0.06), lit(part.colours.glow), sides=4)
    part.node("Muzzle", None, (0, 0.69, 0))


def demon_hand(part):
    """A claw that reaches forwards. The actor keeps its bone at scale 0 but for the gang action."""
    glow = lit(part.colours.glow)
    part.node(HAND, "Reference", (0, 1.5, 1))
    with part.on_bone(HAND):
        part.block((0, 0, 0), (0.11, 0.28, 0.27), COAL, 2.6)
        part.spike((0, 0, -0.15), (0, 0, -0.85), 0.17, glow, 6)
        for _ in part.both_sides():
            with part.at((0.11, 0, 0), (0, 90, 90)):
                part.slab(scaled(DIAMOND, 0.13), 0.02, glow)
        for y, reach in ((0.2, 0.9), (0.07, 1), (-0.07, 0.95), (-0.2, 0.8)):
            part.strand([(0, y, 0.15, 0.07), (0.05, y * 1.6, 0.48 * reach, 0.07), (-0.08, y * 1.8, 0.7 * reach, 0.055),
                         (-0.3, y * 1.7, 0.85 * reach, 0)], bands(COAL, 0.66, glow), UP, 5)
        part.strand([(0, 0.2, -0.08, 0.08), (-0.08, 0.42, 0, 0.07), (-0.26, 0.52, 0.2, 0)], bands(COAL, 0.6, glow),
                    RIGHT, 5, 5)


GANG = Gang(
    10, "nm", "Nemo", Build(head=0.9, chest=1.0, waist=0.8, hips=0.84, upper_arm=0.88, forearm=0.88, thigh=0.85,
                            calf=0.85, feet=0.85),
    Face("#d9cdf0", "#ffd23a", 32, jaw=0.9, chin=0.022, nose=0.9, ear_tip=0.1, eye_height=0.7, eye_white="#3a1840",
         lashes=0.6,
         brows=0.8, at_rest={"tilt": 0.008, "pupil": -0.15, "open": -0.018, "wide": 0.004, "corners": 0.004,
                             "smirk": -0.004}), marks,
    day=Outfit(horns, long_coat, trousers_and_tail), night=Outfit(hat_and_horns, garments.suit, trousers_and_tail),
    colours=(Colours("#f1efff", "#ff2f9a", "#2c2244", "#d6248a", "#f1efff", "#3d3260", "#2c2244", "#ff5ad0"),
             Colours("#2c2244", "#2fe0c0", "#ece8fa", "#1a9c98", "#2c2244", "#cfc9e8", "#2c2244", "#5affd8"),
             Colours("#f1efff", "#ff2f9a", "#7a1f5c", "#2c2244", "#f1efff", "#7a1f5c", "#2c2244", "#ffd23a")),
    pendant=DIAMOND, weapon_a=staff, weapon_b=demon_hand, holds=(("wpA", "weapon_Left"),), hidden_bones=(HAND,))
