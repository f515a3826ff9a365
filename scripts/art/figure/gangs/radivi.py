"""Radivi, the hacker with a fox's ears and brush, and Vazur, the drone that hovers at her shoulder."""

from .. import garments, heads, legwear
from ..algebra import FORWARD, RIGHT, V
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..sculpt import COAL, INK, SLATE, WHITE, bands, lit

COMPANION = "Character2_Reference"
HOVERING = V(0.55, 1.5, -0.1)
FOX = [(0, -0.9), (0.9, -0.05), (0.8, 1), (0.3, 0.4), (-0.3, 0.4), (-0.8, 1), (-0.9, -0.05)]


def marks(part):
    for _ in part.both_sides():
        for y in (1.415, 1.434):
            stroke(part, (0.09, y), (0.15, y + (y - 1.42)), 0.004, "#d9603a")


def _hair_and_ears(part):
    colours = part.colours
    heads.scalp(part)
    heads.fringe(part, ((-48, 6), (-22, 14), (2, 0), (28, 14), (50, 6)), 0.056, 3, streak_at=2)
    heads.side_locks(part, (78, 112, 146, 170), -26, 0.31, 0.062)
    for side in part.both_sides():
        ear = [(0.12, 1.66, 0, 0.07, 0.045), (0.19, 1.79, 0, 0.105, 0.045), (0.26, 1.9, 0, 0.065, 0.03),
               (0.32, 2.0, 0, 0, 0)]
        part.spring_chain(f"Hair_{side}Ear", "Head", [ear[0][:3], ear[-1][:3]], stiffness=500, drag=9, maxDegrees=14)
        part.strand(ear, bands(colours.hair, 0.66, COAL))
        part.strand([(0.16, 1.72, 0.035, 0.03, 0.015), (0.195, 1.79, 0.035, 0.06, 0.018), (0.26, 1.9, 0.025, 0, 0)],
                    WHITE, sides=4, pieces=4)


def headset(part):
    _hair_and_ears(part)
    for _ in part.bind("Head").both_sides():
        with part.at((0.19, 1.48, 0.01), (0, 0, -90)):
            part.drum(0, 0.085, 0.08, COAL, 10, lid=lit(part.colours.glow))
    part.strand([(-0.24, 1.45, 0.05, 0.008), (-0.19, 1.39, 0.16, 0.008), (-0.1, 1.38, 0.2, 0.008)], COAL, sides=4,
                pieces=3)
    part.block((-0.095, 1.38, 0.2), 0.018, lit(part.colours.glow), sides=6)


def night_beanie(part):
    _hair_and_ears(part)
    heads.beanie(part, part.colours.main, part.colours.trim)


def _brush(part):
    colours = part.colours
    heads.tail(part, "Brush", [(0, 0.85, -0.1, 0.04), (-0.08, 0.7, -0.32, 0.12), (-0.24, 0.78, -0.52, 0.185),
                               (-0.4, 1.0, -0.56, 0.15), (-0.5, 1.28, -0.5, 0)], bands(colours.hair, 0.66, WHITE),
               "Hips", 10, 12, RIGHT, stiffness=240, maxDegrees=30, radius=0.1,
               colliders=[part.node("Brush_Collider", "Spine2", (0, 1.2, 0), SpringSphereCollider={"radius": 0.26})])


def shorts_and_brush(part):
    legwear.shorts(part)
    _brush(part)


def trousers_and_brush(part):
    legwear.cargo_trousers(part)
    _brush(part)


def vazur(part):
    colours = part.colours
    part.node(COMPANION, "Reference", HOVERING)
    part.spring_chain("Vazur", COMPANION, [HOVERING + (0, 0.3, 0), HOVERING], stiffness=40, drag=4, maxDegrees=30)
    part.node("Muzzle", COMPANION, HOVERING + (0, -0.1, 0.2))
    with part.at(HOVERING):
        part.block((0, 0, 0), (0.15, 0.125, 0.13), WHITE, 2.5, 10)
        part.block((0, 0.005, 0.075), (0.115, 0.075, 0.07), INK, 3)
        with part.along_z(0, -0.1):
            part.drum(0, 0.19, 0.028, SLATE, 6, lid=INK)
        part.spike((0, -0.1, -0.03), (0, -0.27, -0.06), 0.05, lit(colours.glow))
        for _ in part.both_sides():
            part.block((0.048, 0.012, 0.14), (0.02, 0.034, 0.01), lit(colours.glow), sides=6)
            part.spike((0.08, 0.08, 0), (0.15, 0.24, 0), 0.058, colours.main, 4)
            part.strand([(0.13, -0.02, 0, 0.03, 0.05), (0.2, -0.04, -0.01, 0.02, 0.06), (0.26, -0.11, -0.03, 0, 0)],
                        colours.main, FORWARD, 4, 3)


def keyboard(part):
    with part.on_bone("LeftForeArm"):
        part.brick((-0.115, -0.1, 0), (0.014, 0.075, 0.055), COAL)
        part.brick((-0.128, -0.1, 0), (0.004, 0.06, 0.042), lit(part.colours.glow))


GANG = Gang(
    6, "fh", "Radivi", Build(head=1.08, chest=0.98, waist=1.05, hips=1.02, forearm=1.25, hands=0.85, thigh=0.85,
                             calf=0.82, feet=1.12),
    Face("#f9c6a0", "#7be04a", 32, nose=0.6, eye_height=1.12, lashes=0.8, brows=0.7, brow_colour="#a8431f",
         at_rest={"tilt": 0.005, "wide": 0.004, "open": 0.004, "corners": 0.008, "smirk": -0.006, "frown": -0.008}),
            marks,
    day=Outfit(headset, garments.hoodie, shorts_and_brush), night=Outfit(night_beanie, garments.suit,
                                                                         trousers_and_brush),
    colours=(Colours("#ff8a2b", WHITE, "#18b9a0", "#d7f24a", WHITE, "#35304f", "#18b9a0", "#8dffb0"),
             Colours("#c9d2f5", "#8457e8", "#8457e8", "#ff7ab8", WHITE, "#2b2750", "#ff7ab8", "#ff9ae6"),
             Colours("#ff8a2b", WHITE, "#2b3a55", "#18d9b8", WHITE, "#2b3a55", "#ff8a2b", "#ff8a2b")),
    pendant=FOX, weapon_a=vazur, weapon_b=keyboard, holds=())
