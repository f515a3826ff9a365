"""Rozaz, the rebuilt rider who keeps to himself: a pompadour like a cannon, studs, and wheels at his heels."""

from .. import garments, heads, legwear, weapons
from ..algebra import UP
from ..face import Face, draw, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED, WRIST
from ..sculpt import COAL, GOLD, INK, LEATHER, SLATE, STEEL, WHITE, bands, lit, outlined

CHEVRON = [(0, 0.1), (0.9, 0.9), (0.9, 0.1), (0, -0.9), (-0.9, 0.1), (-0.9, 0.9)]


def marks(part):
    draw(part, outlined([(y, 0.085, 0.15) for y in (1.405, 1.425, 1.448)]), STEEL, 1)
    stroke(part, (0.09, 1.427), (0.148, 1.427), 0.005, "#2fd6e0", 2)
    draw(part, outlined([(y, -0.032, 0.032) for y in (1.458, 1.472)]), "#fffaf2", 1)


def _slicked(part):
    heads.scalp(part, part.colours.streak, 0.2, forehead=34, nape=-42)
    for _ in part.both_sides():
        heads.lock(part, (72, 14, 0.19), (74, -12, 0.2), (62, -32, 0.195), 0.03, part.colours.streak)


def pompadour(part):
    colours = part.colours
    _slicked(part)
    for _ in part.both_sides():
        heads.lock(part, (50, 36, 0.19), (105, 34, 0.225), (165, 14, 0.32), 0.06)
    part.spring_chain("Hair_Quiff", "Head", [(0, 1.7, -0.05), (0, 1.86, 0.5)], stiffness=650, drag=8, maxDegrees=10)
    part.strand([(0, 1.66, -0.2, 0.02, 0.02), (0, 1.73, -0.07, 0.15, 0.08), (0, 1.77, 0.15, 0.16, 0.125),
                 (0, 1.83, 0.4, 0.16, 0.145), (0, 1.87, 0.58, 0.125, 0.115), (0, 1.89, 0.63, 0, 0)],
                bands(colours.hair, 0.6, WHITE, 0.7, colours.hair), UP, 10, 10)
    heads.lock(part.bind("Head"), (8, 42, 0.2), (16, 26, 0.225), (6, 10, 0.205), 0.02)


def cap_backwards(part):
    _slicked(part)
    heads.fringe(part, ((-25, 22), (0, 16), (25, 22)), 0.055, 8, top=44)
    heads.ball_cap(part, part.colours.trim, turn=165)


def studded_jacket(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, garments.open_front(colours.inner, STEEL, bands(colours.inner, 1.02, colours.main),
                                                         24), 24)
        part.badge(FITTED, 0, 1.14, [(x * 0.045, y * 0.045) for x, y in CHEVRON], lit(colours.glow))
        garments.emblem(part, FITTED, colours.trim, 0.1)
        garments.standing_collar(part, colours.main, colours.trim, 1.41, 0.19)
    for side in ("Left", "Right"):
        with garments.arm(part, side):
            part.bind(f"{side}Arm").block((0.02, 0, 0), (0.1, 0.085, 0.105), colours.trim)
            for y, z in ((0.05, -0.045), (0.05, 0.045), (-0.01, 0)):
                part.spike((0.07, y, z), (0.19, y * 2.2 + 0.04, z * 1.6), 0.028, STEEL)
    garments.sleeve(part, "Left", garments.SLIM, bands(colours.trim, -0.388, colours.main))
    garments.fist(part, "Left", COAL, garments.skin_of(part))
    garments.sleeve(part, "Right", [(0, 0.07), (-0.15, 0.07), (-0.152, 0.04), (-0.25, 0.04), (-0.26, 0.075),
                                    (-0.33, 0.08), (-0.36, 0.078), (WRIST + 0.01, 0.058), (WRIST, 0.02)],
                    bands(STEEL, -0.36, lit(colours.glow), -0.33, STEEL, -0.255, SLATE, -0.151, colours.main))
    garments.fist(part, "Right", SLATE, STEEL)


def wheeled_legs(part):
    colours = part.colours
    legwear.seat(part, colours.legs, STEEL)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.STRAIGHT[3:], colours.legs, colours.trim)
        part.bind(f"{side}Leg").turned([(0.13, 0.07), (0.2, 0.095), (0.3, 0.09), (0.33, 0.088), (0.46, 0.075),
                                        (0.47, 0.03)],
                                       bands(colours.shoes, 0.3, lit(colours.glow), 0.33, colours.shoes))
        part.spike((0.01, 0.45, 0.05), (0.01, 0.6, 0.15), 0.06, STEEL, 4)
        for y in (0.33, 0.41):
            part.strand([(0.05, y, -0.04, 0.024), (0.1, y + 0.03, -0.13, 0.024), (0.14, y + 0.12, -0.22, 0.032)], STEEL,
                        UP, 5, 3)
        legwear.shoe(part, side, colours.shoes, COAL, STEEL)
        with part.bind(f"{side}Foot").at((0.075, 0.145, -0.06), (0, 0, -90)):
            part.turned([(0, 0), (0.001, 0.12), (0.02, 0.14), (0.06, 0.14), (0.078, 0.115), (0.079, 0.085),
                         (0.08, 0.055), (0.1, 0)],
                        bands(INK, 0.079, lit(colours.glow), 0.08, STEEL), 12)


def shotgun(part):
    weapons.grip(part, LEATHER)
    part.side_view([(-0.2, -0.01), (-0.2, 0.09), (-0.04, 0.145), (0.12, 0.145), (0.12, 0.04), (-0.06, 0.04)], 0.07,
                   SLATE, COAL)
    part.brick((0, 0.05, 0.23), (0.048, 0.028, 0.09), part.colours.trim)
    for x in (-0.033, 0.033):
        weapons.barrel(part, 0.105, 0.1, 0.5, 0.036, STEEL, x)
    part.brick((0, 0.105, 0.42), (0.074, 0.042, 0.014), GOLD)
    weapons.muzzle(part, 0.105, 0.5)


def wave_emitter(part):
    with part.on_bone("LeftForeArm"), part.at((-0.05, -0.11, 0), (0, 0, 90)):
        part.drum(0, 0.05, 0.075, SLATE, lid=lit(part.colours.glow))


GANG = Gang(
    12, "vl", "Rozaz", Build(head=0.93, chest=1.14, waist=0.86, hips=0.88, forearm=1.05, hands=1.1, thigh=0.9,
                             calf=0.9),
    Face("#e8b088", "#ff3b4e", 37, jaw=1.05, chin=0.02, eye_height=0.72, lashes=0.2, brows=1.3,
         at_rest={"pupil": -0.4, "slant": 0.008, "frown": 0.01, "brow": -0.008, "smirk": 0.006, "wide": 0.004,
                  "corners": -0.004}), marks,
    day=Outfit(pompadour, studded_jacket, wheeled_legs), night=Outfit(cap_backwards, garments.hoodie, wheeled_legs),
    colours=(Colours("#2fd0f0", "#23407a", "#2c2a48", "#ffe22b", "#f1efff", "#3a5fb8", "#d9dff5", "#4ff0ff"),
             Colours("#ffd23a", "#6b3a1f", "#f1efff", "#e5262f", "#2c2a48", "#2c2a48", "#e5262f", "#ff8a3a"),
             Colours("#2fd0f0", "#23407a", "#2c2a48", "#ff4f8b", "#f1efff", "#2c2a48", "#666a92", "#ff6fd0")),
    pendant=CHEVRON, weapon_a=shotgun, weapon_b=wave_emitter)
