"""Diesel, the scrapyard's giant: a mohawk, exhaust pipes, an iron fist, and a minigun for a right hand."""

from .. import garments, heads, legwear, weapons
from ..algebra import RIGHT, Spline, cos, mix, sin, steps
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED, WRIST
from ..sculpt import COAL, GOLD, INK, SLATE, STEEL, around, bands, dark, lit, star

ROTOR = "Character1_shoot_muzzle_rotation"
MUSCLES = [(0.056, 0), (0.036, 0.052), (-0.03, 0.074), (-0.09, 0.066), (-0.15, 0.074), (-0.22, 0.056), (-0.3, 0.06)]


def marks(part):
    looks = part.gang.face
    edge = Spline([(0, 1.356), (25, 1.362), (50, 1.405), (72, 1.43), (88, 1.5)])
    jaw = looks.skull.grown(0.012, (1.31, 1.325, 1.36, 1.41, 1.46, 1.52))
    part.skin([[jaw.point(mix(1.31, edge(abs(angle))[0], t), angle) for angle in steps(-88, 88, 12)]
               for t in (0, 0.15, 0.5, 1)],
              looks.brow_colour, is_closed=False)
    part.block((0, 1.315, 0.11), (0.085, 0.05, 0.06), looks.brow_colour, 3, 6)
    stroke(part, (0.115, 1.59), (0.095, 1.43), 0.006, "#e8a184", 0)


def mohawk(part):
    colours = part.colours
    heads.scalp(part, dark(part.gang.face.skin), 0.196, forehead=38, nape=-36)
    for i, rise in enumerate((42, 68, 94, 120, 146, 172)):
        length = 0.44 - 0.022 * abs(i - 1.5)
        part.strand([(*heads.about_head(0, rise, 0.16), 0.075, 0.05), (*heads.about_head(0, rise, 0.28), 0.07, 0.042),
                     (*heads.about_head(0, rise + 12, length), 0, 0)], bands(colours.hair, 0.6, colours.streak), RIGHT,
                    4, 3)


def woolly_hat(part):
    heads.scalp(part, dark(part.gang.face.skin), 0.196, forehead=38, nape=-36)
    heads.beanie(part, part.colours.hair, part.colours.trim)


def _iron_arms(part, upper_arm):
    colours = part.colours
    for side in ("Left", "Right"):
        garments.sleeve(part, side, MUSCLES, upper_arm)
        with garments.arm(part, side):
            part.bind(f"{side}ForeArm").turned(
                [(-0.25, 0.07), (-0.265, 0.125), (-0.31, 0.14), (-0.35, 0.142), (-0.39, 0.142), (WRIST, 0.13),
                 (WRIST - 0.01, 0.05)],
                bands(SLATE, -0.39, colours.trim, -0.35, COAL, -0.31, colours.trim), 8)
    garments.fist(part, "Left", SLATE, STEEL, size=2)
    with part.on_bone("weapon_Right"):
        part.node(ROTOR, "weapon_Right", (0, 0, 0.1))
        with part.along_z():
            part.drum(-0.1, 0.08, 0.118, COAL)
        part.brick((0, 0.135, -0.06), (0.03, 0.03, 0.07), lit(colours.glow))
        weapons.muzzle(part, 0, 0.44, "weapon_Right")
    with part.on_bone(ROTOR):
        for angle in around(5):
            weapons.barrel(part, 0.064 * cos(angle), -0.04, 0.34, 0.03, STEEL, 0.064 * sin(angle), sides=5)
        with part.along_z():
            part.drum(0.2, 0.26, 0.108, colours.trim)


def engine_vest(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, garments.open_front(colours.inner, COAL, colours.main, 30), 30)
        garments.belt(part, FITTED, 0.935, COAL, 0.03, STEEL)
        part.badge(FITTED, 0, 1.14, star(0.062, 6, 0.72), colours.main)
    part.bind("Spine2").block((0, 1.15, -0.24), (0.19, 0.15, 0.1), SLATE, 4)
    for y in (1.1, 1.15, 1.2):
        part.brick((0, y, -0.335), (0.11, 0.013, 0.01), lit(colours.glow))
    for _ in part.both_sides():
        part.strand([(0.14, 1.08, -0.27, 0.045), (0.25, 1.25, -0.27, 0.045), (0.27, 1.55, -0.27, 0.045)], STEEL,
                    pieces=4)
        with part.at((0.27, 1.53, -0.27), (-12, 0, -14)):
            part.drum(0, 0.17, 0.064, GOLD, lid=INK)
    for side in ("Left", "Right"):
        with garments.arm(part, side), part.at((0.035, -0.01, 0), (0, 0, -32)):
            part.bind(f"{side}Arm").turned([(-0.03, 0.1), (-0.028, 0.175), (0.015, 0.172), (0.09, 0.125), (0.135, 0)],
                                           bands(COAL, 0.015, colours.trim), 10)
            for z in (-0.07, 0.07):
                part.spike((0.04, 0.08, z), (0.1, 0.21, z * 1.5), 0.036, STEEL)
    _iron_arms(part, garments.skin_of(part))


def doorman_jacket(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.main)
        garments.shirt_and_tie(part, FITTED, colours.inner, colours.glow)
        garments.lapels(part, FITTED, colours.trim)
        garments.emblem(part, FITTED, colours.trim)
        garments.roll_collar(part.bind("Spine2"), colours.inner, 1.3, gap=45)
    _iron_arms(part, colours.main)


def work_boots(part):
    colours = part.colours
    legwear.seat(part, colours.legs, None)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.BAGGY[3:], colours.legs)
        part.bind(f"{side}Leg").block((0.012, 0.48, 0.1), (0.075, 0.08, 0.04), SLATE, 3, 6)
        legwear.boot(part, side, 0.3, colours.shoes, colours.trim, toe_cap=STEEL)


GANG = Gang(
    2, "ds", "Diesel", Build(head=0.9, chest=1.55, waist=1.4, hips=1.18, upper_arm=1.7, forearm=1.6, thigh=1.15,
                             feet=1.25),
    Face("#b9774f", "#ffb02e", 34, jaw=1.35, chin=0.02, nose=2, eye_width=0.9, eye_height=0.62, lashes=0, brows=2.1,
         brow_colour="#3b2230", at_rest={"pupil": -0.4, "brow": -0.014, "frown": 0.004, "wide": 0.02, "smirk": -0.005}),
            marks,
    day=Outfit(mohawk, engine_vest, work_boots), night=Outfit(woolly_hat, doorman_jacket, legwear.trousers),
    colours=(Colours("#ff5a1f", "#ffcf24", "#4f7d3a", "#ff8a1f", "#f1e6d0", "#4a5568", "#7a4630", "#ffb02e"),
             Colours("#39d0ff", "#f1efff", "#40385e", "#e23b4e", "#c5cbe6", "#6b5b3a", "#352c4d", "#ff5a4f"),
             Colours("#e23b4e", "#ffcf24", "#33304f", "#ffc933", "#f1efff", "#33304f", "#7a4630", "#ff5a1f")),
    pendant=star(1, 6, 0.72), holds=())
