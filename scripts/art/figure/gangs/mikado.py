"""Mikado, the young lord of the cyber quarter: a tall court cap, wide sleeves, and a wheel of light behind him."""

from .. import garments, heads, legwear
from ..algebra import FORWARD, UP, cos, sin
from ..face import Face, spot, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED, WRIST
from ..sculpt import COAL, DIAMOND, GOLD, INK, WHITE, Hull, Part, around, bands, dark, lit, scaled, star

WIDE_SLEEVE = [(0.056, 0), (0.036, 0.05), (-0.02, 0.074), (-0.16, 0.09), (-0.25, 0.125), (-0.37, 0.165), (-0.42, 0.175),
               (-0.422, 0.16), (-0.38, 0.04), (WRIST, 0.035)]
BALL = (-0.06, 0.11, 0.04)  # above the palm


def marks(part):
    for _ in part.both_sides():
        stroke(part, (0.09, 1.452), (0.15, 1.492), 0.005, "#f5383f", 0)
        spot(part, 0.05, 1.575, 0.016, 0.011, INK)


def _bob(part):
    heads.scalp(part, forehead=36)
    for _ in part.both_sides():
        heads.lock(part, (5, 62, 0.19), (32, 40, 0.222), (58, 6, 0.215), 0.06)
        for turn in (72, 104, 136, 166):
            heads.lock(part, (turn, 34, 0.19), (turn, -6, 0.226), (turn, -42, 0.29), 0.066,
                       part.colours.streak if turn == 72 else None, sizes=(0.6, 1, 1, 1, 0.8))


def court_cap(part):
    _bob(part)
    cap = Hull([(1.68, 0.15, 0.16, -0.01), (1.73, 0.145, 0.155, -0.01), (1.76, 0.135, 0.15, -0.012),
                (1.92, 0.095, 0.14, -0.04), (2.06, 0.06, 0.125, -0.08), (2.12, 0, 0, -0.11)])
    part.hull(cap, bands(INK, 1.73, GOLD, 1.76, INK), around(10))
    part.badge(cap, 0, 1.86, scaled(DIAMOND, 0.06), lit(part.colours.glow))
    heads.tail(part, "Cap_Ribbon", [(0, 1.76, -0.15, 0.03, 0.006), (0, 1.78, -0.3, 0.045, 0.006),
                                    (0, 1.62, -0.38, 0.045, 0.006), (0, 1.42, -0.39, 0.045, 0.006)], part.colours.trim,
               sides=4, flat_side=FORWARD)


def top_hat(part):
    _bob(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.28, crown=0.36, taper=1.08, curl=0.05)


def robe(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.main)
        garments.patch(part, FITTED, [(1.14, 0, 0), (1.21, -0.04, 0.04), (1.285, -0.075, 0.075)], colours.inner)
        garments.patch(part, FITTED, [(1.03, -0.09, -0.05), (1.14, -0.015, 0.025), (1.21, 0.03, 0.07),
                                      (1.28, 0.065, 0.105)],
                       colours.trim, lift=0.01)
        garments.patch(part, FITTED, [(1.15, -0.025, 0.01), (1.21, -0.07, -0.03), (1.28, -0.105, -0.065)], colours.trim,
                       lift=0.007)
        garments.belt(part, FITTED, 0.98, colours.inner, 0.045, lit(colours.glow))
    for _ in part.both_sides():
        with part.bind("Spine2").at((0, 0, -0.01)):
            part.strand([(0.08, 1.27, 0, 0.1, 0.03), (0.2, 1.3, 0, 0.115, 0.024), (0.34, 1.35, 0, 0.07, 0.008),
                         (0.35, 1.355, 0, 0, 0)], bands(colours.inner, 0.6, GOLD), UP, pieces=5)
    with part.bind("Spine2").at((0, 1.4, -0.27), (90, 0, 0)):
        part.ring(0.42, 0.018, GOLD, 18)
        for angle in around(8):
            part.block((0.42 * sin(angle + 22.5), 0, 0.42 * cos(angle + 22.5)), 0.058, lit(colours.glow), sides=6)
    with garments.trunk(part):
        garments.emblem(part, FITTED, colours.trim, 0.075)
    garments.arms(part, WIDE_SLEEVE, bands(dark(colours.trim), -0.421, colours.trim, -0.37, colours.main))


def hakama(part):
    colours = part.colours
    legwear.seat(part, colours.legs, None)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, [(0.2, 0.04), (0.2, 0.165), (0.25, 0.162), (0.42, 0.145), (0.49, 0.138), (0.58, 0.128),
                                 (0.78, 0.1), (0.87, 0.06)], bands(colours.inner, 0.25, colours.legs),
                    dark(colours.legs))
        legwear.leg(part, side, legwear.BARE[:2], WHITE)
        legwear.shoe(part, side, WHITE, colours.shoes)


def _spin(seconds):
    def round_about(axis):
        return {"rotation": [[seconds * quarter / 4, axis * (90 * quarter)] for quarter in range(5)]}
    return {"loop": True, "tracks": {"Inner": round_about(UP), "Outer": round_about(FORWARD)}}


def charge_ball(part):
    """Two rings circle it, by an animator of its own."""
    part.block(BALL, 0.095, lit(part.colours.glow), sides=10)
    part.node("Muzzle", None, BALL)
    for name, radius, turn in (("Inner", 0.125, (70, 0, 0)), ("Outer", 0.15, (0, 0, 25))):
        part.node(name, None, BALL)
        ring = part.pieces[name] = Part()
        with ring.at(turn=turn):
            ring.ring(radius, 0.011, GOLD, 12, 3)
    part.components[None] = {"Animator": {"controller": {"layers": [{"states": [
        {"name": "idle", "clip": _spin(3)}, {"name": "charge", "clip": _spin(0.5)}]}]}}}


def fan(part):
    with part.bind("Hips").at((-0.17, 0.9, 0.1), (0, -35, 20)):
        part.slab([(0, -0.08), *((0.2 * sin(angle), 0.2 * cos(angle) - 0.08) for angle in (-30, -10, 10, 30))], 0.016,
                  GOLD, COAL)


GANG = Gang(
    4, "cb", "Mikado", Build(chest=0.92, waist=0.92, hips=0.95, hands=0.9, feet=0.85),
    Face("#fbdcc4", "#ff4f5e", 33, jaw=0.95, nose=0.7, eye_width=1.05, eye_height=0.8, lashes=0.9, brows=0,
         at_rest={"lid": -0.006, "tilt": 0.006, "open": -0.02, "wide": -0.012, "smirk": 0.002, "pupil": -0.12}), marks,
    day=Outfit(court_cap, robe, hakama), night=Outfit(top_hat, garments.tailcoat, legwear.trousers),
    colours=(Colours("#2b3566", "#35e0e8", "#f6f3ff", "#f5383f", "#2b2750", "#e0303c", "#2b2750", "#4ff0ff"),
             Colours("#f1efff", "#ff4fd0", "#2b2750", "#ffc933", "#8457e8", "#4b3a9a", "#ffc933", "#ff7ae0"),
             Colours("#2b3566", "#35e0e8", "#f1efff", "#f5383f", "#2b2750", "#f1efff", "#f5383f", "#4ff0ff")),
    pendant=star(1, 8, 0.6), weapon_a=charge_ball, weapon_b=fan)
