"""The enemy of all gangs: a security robot with one eye. It is one ready-made model, not combined from parts."""

from . import garments, legwear, wardrobe, weapons
from .gang import Build, Colours, Gang
from .garments import FITTED
from .sculpt import COAL, DIAMOND, INK, SLATE, STEEL, Part, bands, lit

MESH_PATH = "Actors/Enemies/Guard.mesh"
TEMPLATE_PATH = "Actors/Enemies/Guard_model.prefab"
COLOURS = Colours(None, None, "#dfe3f5", "#ffc21f", COAL, SLATE, "#dfe3f5", "#ff3b4e")
GUARD = Gang(0, "en", "Guard", Build(chest=1.35, waist=0.85, upper_arm=0.8, forearm=1.45, hands=1.25, thigh=0.85,
                                     calf=1.2, feet=1.15),
             face=None, marks=None, day=None, night=None, colours=(COLOURS,), pendant=DIAMOND, holds=())


def _head(part):
    part.bind("Neck").turned([(1.27, 0.06), (1.4, 0.055)], COAL)
    part.bind("Head").block((0, 1.5, 0), (0.2, 0.155, 0.19), COLOURS.main, 3, 12)
    part.block((0, 1.495, 0.1), (0.165, 0.07, 0.105), INK, 3.5)
    part.block((0, 1.495, 0.195), (0.055, 0.045, 0.02), lit(COLOURS.glow))
    with part.at((0, 1.64, 0)):
        part.turned([(0, 0.07), (0.03, 0.068), (0.1, 0.05), (0.12, 0)], bands(COAL, 0.03, lit(COLOURS.glow)))
    for _ in part.both_sides():
        with part.at((0.18, 1.49, 0), (0, 0, -90)):
            part.drum(0, 0.055, 0.075, COLOURS.trim, lid=COAL)


def _body(part):
    with garments.trunk(part):
        garments.torso(part, FITTED, bands(COAL, 1.02, COLOURS.trim, 1.11, COLOURS.main))
        garments.emblem(part, FITTED, lit(COLOURS.glow))
        for x in (-0.1, -0.04, 0.02, 0.08):
            garments.patch(part, FITTED, [(1.025, x, x + 0.028), (1.105, x + 0.025, x + 0.053)], INK, lift=0.008)
    garments.arms(part, garments.SLIM, bands(COLOURS.trim, -0.388, COLOURS.main, -0.27, COAL), SLATE)
    for side in ("Left", "Right"):
        with garments.arm(part, side):
            part.bind(f"{side}Arm").block((0.04, -0.01, 0), (0.115, 0.11, 0.12), COLOURS.trim, 3)
    legwear.seat(part, COAL, None)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.STRAIGHT[3:], COLOURS.legs)
        legwear.boot(part, side, 0.47, COLOURS.shoes, COLOURS.trim)


def _rifle(part):
    with part.on_bone("weapon_Right"):
        weapons.grip(part)
        part.side_view([(-0.16, 0.02), (-0.16, 0.15), (0.3, 0.15), (0.33, 0.05), (-0.05, 0.04)], 0.075, COAL, SLATE)
        part.brick((0, 0.1, 0.14), (0.041, 0.014, 0.11), lit(COLOURS.glow))
        weapons.barrel(part, 0.105, 0.3, 0.46, 0.032, STEEL)
        weapons.muzzle(part, 0.105, 0.46, "weapon_Right")


def model():
    part = Part(GUARD, COLOURS)
    for shape in (_head, _body, _rifle):
        shape(part)
    part.declare_bones()
    return part


def template(part):
    return {"children": [wardrobe.skeleton_copy([part]), {"name": "Mesh", "components": wardrobe.renderer(MESH_PATH,
                                                                                                          part)}]}
