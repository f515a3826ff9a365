"""Emma, the family's arms dealer: a cloud of hair, round glasses, a fur stole and a bell of a dress."""

from .. import garments, heads, legwear
from ..algebra import V, cos, sin
from ..face import Face
from ..gang import Build, Colours, Gang, Outfit
from ..garments import FITTED
from ..sculpt import BOLT, COAL, GOLD, LEATHER, STEEL, WHITE, around, bands, dark, lit, scaled

HEART = [(0, -0.9), (0.9, 0.1), (0.85, 0.6), (0.45, 0.85), (0, 0.5), (-0.45, 0.85), (-0.85, 0.6), (-0.9, 0.1)]
CLOUD = V(0, 1.69, -0.11)


def marks(part):
    for _ in part.both_sides():
        with part.at((0.082, 1.488, 0.182), (90, 14, 0)):
            part.ring(0.066, 0.008, GOLD, 12, 3)
        with part.at((0.205, 1.385, 0.01), (90, 50, 0)):
            part.ring(0.052, 0.009, GOLD, 8, 3)
    part.brick((0, 1.5, 0.196), (0.02, 0.005, 0.004), GOLD)


def afro(part):
    colours = part.colours
    heads.scalp(part)
    part.spring_chain("Hair_Cloud", "Head", [(0, 1.5, -0.05), (0, 1.95, -0.12)], stiffness=600, drag=9, maxDegrees=6)
    part.block(CLOUD, (0.3, 0.26, 0.25), colours.hair, sides=10)
    puffs = [(0.27 * sin(angle), 0.22 * cos(angle), 0.06) for angle in range(-120, 121, 40)]
    puffs += [(0.19 * sin(angle), 0.17 * cos(angle), -0.15) for angle in around(5)]
    for puff in puffs:
        part.block(CLOUD + puff, 0.135, colours.hair)
    part.strand([(*heads.about_head(turn, 40 - abs(turn) * 0.36, 0.222), 0.026, 0.014) for turn in range(-90, 91, 30)],
                colours.streak, lambda point: point - heads.CENTRE, sides=4, pieces=8)
    with part.at((-0.2, 1.8, 0.13), (0, -25, 15)):
        part.slab(scaled(HEART, 0.075), 0.03, colours.streak)


def hat_and_puffs(part):
    heads.scalp(part)
    for _ in part.both_sides():
        part.block((0.25, 1.5, -0.1), 0.15, part.colours.hair, sides=10)
    heads.brimmed_hat(part, part.colours.main, part.colours.trim, brim=0.3, crown=0.2)


def fur_stole(part):
    colours = part.colours
    with garments.trunk(part):
        garments.torso(part, FITTED, bands(colours.main, 1.18, garments.skin_of(part)))
        garments.belt(part, FITTED, 0.98, COAL, 0.04)
        part.badge(FITTED, 0, 1.13, scaled(HEART, 0.035), GOLD)
    for angle in range(45, 316, 30):
        part.bind("Spine2").block((0.215 * sin(angle), 1.255 - 0.035 * abs(cos(angle)), 0.15 * cos(angle) - 0.02),
                                  0.088, colours.inner, sides=6)
    for side in part.both_sides():
        heads.tail(part, f"{side}Stole", [(0.14, 1.22, 0.11, 0.05), (0.135, 1.1, 0.17, 0.058), (0.135, 0.94, 0.19, 0)],
                   bands(colours.inner, 0.7, COAL), "Spine2", 6, 6, maxDegrees=18)
    garments.arms(part, garments.SLIM[:7] + [(garments.WRIST, 0.05)], bands(COAL, -0.2, garments.skin_of(part)), COAL)


def bell_dress(part):
    colours = part.colours
    legwear.skirt(part, 0.5, 0.39, lambda i, k: (GOLD if i == 2 else colours.inner if i == 3
                                                  else dark(colours.legs) if k % 4 == 0 else colours.legs),
                  dark(colours.legs), pleats=0.05, sides=20)
    for side in legwear.each_leg(part):
        legwear.leg(part, side, legwear.BARE[:8], COAL)
        legwear.boot(part, side, 0.26, colours.shoes, colours.inner)


def tesla_coil(part):
    part.turned([(-0.09, 0), (-0.085, 0.03), (0.07, 0.03), (0.08, 0.075), (0.11, 0.07), (0.12, 0.026), (0.3, 0.02)],
                bands(COAL, 0.07, GOLD, 0.12, STEEL))
    for y, radius in ((0.16, 0.07), (0.21, 0.058), (0.26, 0.046)):
        with part.at((0, y, 0)):
            part.ring(radius, 0.015, "#e07a3a", 8)
    part.block((0, 0.35, 0), 0.068, lit(part.colours.glow))
    part.node("Muzzle", None, (0, 0.35, 0))


def sample_case(part):
    with part.bind("Hips").at((0, 0.98, -0.21), (14, 0, 0)):
        part.block((0, 0, 0), (0.17, 0.11, 0.055), LEATHER, 6)
        for x in (-0.1, 0.1):
            part.brick((x, 0, 0), (0.014, 0.108, 0.056), GOLD)
        with part.at((0, 0, -0.055)):
            part.slab(scaled(BOLT, 0.06), 0.012, WHITE)


GANG = Gang(
    11, "em", "Emma", Build(head=0.96, chest=0.98, waist=0.8, hips=1.1, upper_arm=0.8, forearm=0.8, hands=0.85,
                            calf=0.9, feet=0.75),
    Face("#a9683f", "#ffc933", 37, nose=0.9, lashes=1.5, brows=0.75, lips="#8f1445",
         at_rest={"lid": -0.009, "brow": 0.012, "frown": -0.006, "wide": -0.004, "open": -0.005}), marks,
    day=Outfit(afro, fur_stole, bell_dress), night=Outfit(hat_and_puffs, garments.suit, legwear.trousers),
    colours=(Colours("#5a2a6e", "#ffc933", "#12a866", GOLD, "#fff4e6", "#12a866", "#12a866", "#8affe0"),
             Colours("#ff8fb8", "#f8f6ff", "#ffc21f", GOLD, "#40385e", "#ffc21f", "#40385e", "#fff08a"),
             Colours("#5a2a6e", "#ffc933", "#0f6b52", "#ffc933", WHITE, "#0f6b52", "#2a2440", "#ff4f8b")),
    pendant=HEART, weapon_a=tesla_coil, weapon_b=sample_case)
