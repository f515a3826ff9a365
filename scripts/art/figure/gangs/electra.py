"""Electra, the scrapyard's mechanic: a high ponytail, goggles, and a battery on the back of her bomber jacket."""

from .. import garments, heads, legwear, weapons
from ..algebra import RIGHT
from ..face import Face, stroke
from ..gang import Build, Colours, Gang, Outfit
from ..heads import lock
from ..sculpt import BOLT, COAL, GOLD, STEEL, WHITE, Hull, bands, lit, scaled

BOMBER = Hull([(0.93, 0.1, 0.08, 0), (0.935, 0.165, 0.13, 0), (0.975, 0.168, 0.134, 0), (1.0, 0.198, 0.162, 0),
               (1.11, 0.2, 0.168, 0), (1.18, 0.192, 0.155, -0.002), (1.245, 0.18, 0.128, -0.008),
               (1.29, 0.135, 0.095, -0.01), (1.305, 0.05, 0.05, -0.01)], 2.3)


def marks(part):
    for y in (1.425, 1.441):
        stroke(part, (-0.082, y), (-0.14, y + 0.01), 0.005, "#ff4f8b")
    for _ in part.both_sides():
        with part.at((0.2, 1.415, 0), (0, 0, 90)):
            part.ring(0.028, 0.007, GOLD, 6, 3)


def ponytail(part):
    colours = part.colours
    heads.scalp(part)
    lock(part, (35, 58, 0.19), (5, 36, 0.226), (-16, 4, 0.2), 0.058)
    lock(part, (0, 60, 0.19), (-34, 38, 0.232), (-55, 4, 0.232), 0.066, colours.streak)
    lock(part, (-30, 68, 0.19), (-66, 42, 0.235), (-88, 12, 0.285), 0.066)
    lock(part, (30, 56, 0.19), (36, 36, 0.222), (48, 14, 0.222), 0.046)
    lock(part, (45, 68, 0.19), (70, 44, 0.228), (88, 20, 0.28), 0.058)
    heads.side_locks(part, (68,), -46, 0.225, 0.036)
    heads.side_locks(part, (122, 160))
    heads.goggles(part, 44, colours.glow)
    knot = (0, 1.7, -0.135)
    with part.at(knot, (-42, 0, 0)):
        part.drum(-0.02, 0.05, 0.068, COAL)
    heads.tail(part, "Hair_Tail", [(*knot, 0.04), (0.03, 1.87, -0.25, 0.095), (0.1, 1.76, -0.42, 0.125),
                                   (0.16, 1.5, -0.42, 0.085), (0.27, 1.3, -0.48, 0)],
               bands(colours.hair, 0.75, colours.streak), sides=8, pieces=12, stiffness=280)
    with part.bind("Hair_Tail1").at((-0.08, 1.86, -0.2), (0, 0, 35)):
        part.slab(scaled(BOLT, 0.11), 0.03, colours.streak)


def cap(part):
    heads.scalp(part)
    heads.fringe(part, ((-42, 6), (-16, 9), (10, 4), (38, 8)), 0.046, -6, top=40)
    heads.side_locks(part, (68, 110, 160), flare=0.275)
    heads.ball_cap(part, part.colours.main)
    for side in part.both_sides():
        heads.tail(part, f"Hair_{side}Braid", [(0.13, 1.45, -0.15, 0.025), (0.24, 1.39, -0.21, 0.06),
                                               (0.29, 1.26, -0.25, 0.062), (0.26, 1.12, -0.28, 0)],
                   bands(part.colours.hair, 0.7, part.colours.streak), sides=6, pieces=6)


def bomber(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, BOMBER, garments.open_front(colours.inner, WHITE,
                                                         bands(colours.trim, 0.975, colours.main)))
        garments.emblem(part, BOMBER, COAL, 0.11)
        part.badge(BOMBER, 0, 1.14, scaled(BOLT, 0.05), lit(colours.glow))
        garments.patch(part, BOMBER, [(1.13, 0.095, 0.15), (1.155, 0.095, 0.15)], colours.trim)
        garments.roll_collar(part.bind("Spine2"), WHITE)
    garments.arms(part, garments.PUFFED, bands(colours.trim, -0.405, colours.main, -0.2, COAL, -0.14, WHITE, -0.09,
                                               colours.main),
                  COAL, garments.skin_of(part))


def work_trousers(part):
    legwear.cargo_trousers(part)
    heads.tail(part, "Strap", [(-0.17, 0.9, -0.07, 0.022, 0.006), (-0.215, 0.78, -0.11, 0.022, 0.006),
                               (-0.225, 0.63, -0.125, 0.022, 0.006)], bands(part.colours.shoes, 0.8, WHITE), "Hips", 4,
               5, RIGHT, stiffness=90)


def handgun(part):
    weapons.grip(part)
    part.side_view([(-0.05, 0.04), (-0.07, 0.12), (-0.04, 0.145), (0.22, 0.145), (0.24, 0.07), (0.2, 0.04)], 0.062,
                   STEEL)
    part.brick((0, 0.045, 0.12), (0.024, 0.022, 0.09), COAL)
    for z in (0.1, 0.14, 0.18):
        part.brick((0, 0.108, z), (0.037, 0.044, 0.01), lit(part.colours.glow))
    part.brick((0, 0.1, 0.02), (0.034, 0.02, 0.045), part.colours.hair)
    weapons.barrel(part, weapons.MUZZLE.y, 0.22, weapons.MUZZLE.z, 0.026, GOLD)
    weapons.muzzle(part, *weapons.MUZZLE[1:])


def battery(part):
    with part.bind("Hips").at((0, 0.89, -0.19), (0, 0, 82)):
        part.turned([(-0.14, 0), (-0.135, 0.06), (-0.08, 0.06), (0.08, 0.058), (0.135, 0.06), (0.137, 0.025),
                     (0.165, 0.025), (0.166, 0)], bands(COAL, -0.08, lit(part.colours.glow), 0.08, COAL, 0.136, GOLD))


GANG = Gang(
    1, "gl", "Electra", Build(), Face("#f9bf98", "#2fd6e0", 37), marks,
    day=Outfit(ponytail, bomber, work_trousers), night=Outfit(cap, garments.hoodie, legwear.shorts),
    colours=(Colours("#ff4f8b", "#f1efff", "#ffcf24", "#1fc9c9", COAL, "#3a3f8f", "#ff4f8b", "#4ff0ff"),
             Colours("#f1efff", "#8457e8", "#f5383f", "#40385e", COAL, "#40385e", "#f5383f", "#ffe24f"),
             Colours("#ff4f8b", "#f1efff", "#2f5fd5", "#b4ec3a", COAL, "#40385e", "#ffcf24", "#4ff0ff")),
    pendant=BOLT, weapon_a=handgun, weapon_b=battery,
    ready_dressed=(("Bomber", (1, 1)), ("RedBomber", (1, 2)), ("Hoodie", (2, 1))))
