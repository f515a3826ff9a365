"""Judgement, the policeman with a law of his own: all chin and chest, a huge cap, and sirens on his shoulders."""

from .. import garments, heads, legwear, weapons
from ..algebra import FORWARD
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import COAL, GOLD, INK, LEATHER, STEEL, WHITE, Hull, around, bands, dark, lit, star
from ..skeleton import SIDES

LINK = 0.083  # between the bones of the cuffs' chain, along their -x


def marks(part):
    stroke(part, (0, 1.335), (0, 1.305), 0.004, "#c98a6a")
    for _ in part.both_sides():
        part.strand([(0, 1.424, 0.178, 0.012), (0.045, 1.414, 0.18, 0.022, 0.016), (0.095, 1.412, 0.162, 0.015),
                     (0.135, 1.445, 0.145, 0)], part.gang.face.brow_colour, sides=5, pieces=5)


def _hair(part):
    heads.scalp(part, radius=0.2, nape=-40)
    heads.side_locks(part, (76,), -30, 0.2, 0.034)


def peaked_cap(part):
    colours = part.colours
    _hair(part)
    with part.at((0, 1.615, -0.008), (-12, 0, 0)):
        crown = Hull([(-0.004, 0.18, 0.18, 0), (0, 0.208, 0.21, 0), (0.025, 0.208, 0.21, 0), (0.07, 0.206, 0.21, 0),
                      (0.15, 0.29, 0.285, 0.025), (0.175, 0.285, 0.28, 0.025), (0.215, 0, 0, 0)])
        part.hull(crown, bands(GOLD, 0.025, INK, 0.07, colours.main, 0.15, colours.inner, 0.175, colours.main),
                  around(14))
        with part.at((0, 0.115, 0.285), (22, 0, 0)):
            part.slab(star(0.07), 0.02, GOLD)
        heads.peak(part, INK, 0.33, 0.015)


def trilby(part):
    _hair(part)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim)


def _siren(part, side, sign, colour):
    """On a shoulder board that turns half as far as the arm below it."""
    board = f"{side}Siren"
    part.node(board, f"{side}Shoulder", (sign * 0.185, 1.24, -0.01), RotationConstraint={
        "sources": [{"bone": f"**/Character1_{side}Arm", "weight": 1}], "weight": 0.25, "rotationOffset": [0, 0,
                                                                                                           -sign * 42]})
    with part.bind(board).at((sign * 0.255, 1.3, -0.01), (0, 0, -sign * 16)):
        part.block((0, 0, 0), (0.115, 0.03, 0.105), COAL, 4, 6)
        part.turned([(0.015, 0.072), (0.04, 0.07), (0.1, 0.058), (0.13, 0.035), (0.138, 0)],
                    bands(STEEL, 0.04, lit(colour)))


def uniform(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, colours.main)
        garments.shirt_and_tie(part, FITTED, colours.inner, INK)
        garments.belt(part, FITTED, 0.94, WHITE, 0.028)
        part.badge(FITTED, -0.105, 1.17, star(0.042), GOLD)
        garments.patch(part, FITTED, [(1.1, 0.07, 0.135), (1.16, 0.07, 0.135)], dark(colours.main))
        garments.patch(part, FITTED, [(1.16, 0.065, 0.14), (1.18, 0.065, 0.14)], colours.trim)
        garments.emblem(part, FITTED, GOLD)
        garments.standing_collar(part, colours.inner, colours.inner, 1.325, 0.115)
    for (side, sign), colour in zip(SIDES, ("#ff3b4e", "#3bb4ff")):
        _siren(part, side, sign, colour)
    garments.arms(part, garments.SLIM, bands(WHITE, -0.388, colours.main, -0.2, colours.trim, -0.12, colours.main),
                  WHITE)


def revolver_and_cuffs(part):
    """Skinned, as the last bone of the chain flies off with the cuff that he throws."""
    with part.on_bone("weapon_Right"):
        weapons.grip(part, LEATHER)
        part.side_view([(-0.04, 0.04), (-0.075, 0.16), (-0.03, 0.14), (0.33, 0.14), (0.345, 0.17), (0.36, 0.14),
                        (0.36, 0.06), (0.14, 0.04)], 0.036, STEEL)
        with part.along_z(0, 0.09):
            part.drum(0.02, 0.125, 0.058, GOLD, 6)
        weapons.barrel(part, 0.105, 0.12, 0.38, 0.028, STEEL)
        weapons.muzzle(part, 0.105, 0.38, "weapon_Right")
    links = [f"{part.gang.folder}01_wpA001_w2_{number:02}" for number in range(1, 5)]
    with part.on_bone("weapon_Left"):
        part.node(links[0], "weapon_Left", (0, 0, -0.06), (0, 90, 0))
    for above, link in zip(links, links[1:]):
        with part.on_bone(above):
            part.node(link, above, (-LINK, 0, 0))
    with part.on_bone(links[1]), part.at(turn=(90, 0, 0)):
        part.ring(0.062, 0.015, STEEL, 8)
    start, end = (part.place(link)[0] for link in links[2:])
    part.bind(lambda point: links[2] if (point - start).length() < (point - end).length() else links[3])
    part.strand([(*start - (end - start) * 0.3, 0.011), (*end, 0.011)], GOLD, FORWARD, 4, 1)
    with part.on_bone(links[3]), part.at((-0.055, 0, 0), (90, 0, 0)):
        part.ring(0.062, 0.015, STEEL, 8)


def baton(part):
    with part.bind("Hips").at((-0.2, 0.86, -0.1), (35, 0, -12)):
        part.turned([(-0.34, 0), (-0.33, 0.026), (-0.02, 0.022), (0.02, 0.03), (0.12, 0.022), (0.13, 0)],
                    bands(INK, -0.02, GOLD, 0.02, LEATHER), 6)


GANG = Gang(
    8, "pm", "Judgement", Build(head=0.92, chest=1.32, waist=1.0, hips=0.95, upper_arm=1.3, forearm=1.15, hands=1.15,
                                calf=0.9),
    Face("#f2b48a", "#3b8cff", 33, jaw=1.28, chin=0.045, nose=1.6, eye_width=0.92, eye_height=0.68, lashes=0, brows=1.7,
         brow_colour="#7a4420", at_rest={"pupil": -0.35, "brow": -0.012, "frown": 0.006, "wide": 0.012,
                                         "mouthY": -0.018, "open": -0.004, "smirk": -0.005}), marks,
    day=Outfit(peaked_cap, uniform, legwear.breeches), night=Outfit(trilby, garments.tailcoat, legwear.trousers),
    colours=(Colours("#a8642a", "#f1efff", "#2a62e0", "#ffc933", "#dff0ff", "#23306e", "#2a2440", "#3bb4ff"),
             Colours("#d9dcec", "#f1efff", "#f1efff", "#2a62e0", "#2a2440", "#d9dcec", "#2a2440", "#3bb4ff"),
             Colours("#a8642a", "#f1efff", "#c79a5b", "#4a3328", "#f1efff", "#3a3550", "#4a3328", "#e23b4e")),
    pendant=star(1), weapon_a=revolver_and_cuffs, weapon_b=baton, holds=())
