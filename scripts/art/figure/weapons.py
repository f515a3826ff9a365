"""Weapons, about the middle of the fist that holds them, pointing along z."""

from .algebra import V
from .sculpt import COAL, GOLD, INK, STEEL, WHITE, Hull, around, bands

MUZZLE = V(0, 0.105, 0.27)


def handgun(part):
    with part.at(turn=(12, 0, 0)):
        part.block((0, -0.005, 0), (0.024, 0.095, 0.036), COAL, 4)
        part.block((0, -0.095, 0), (0.03, 0.016, 0.044), GOLD, 4, sides=6)
    part.block((0, 0.068, 0.1), (0.028, 0.026, 0.135), COAL, 5)
    with part.at((0, MUZZLE.y, 0), (90, 0, 0)):
        slide = [(-0.062, 0), (-0.06, 0.03), (-0.045, 0.037), (0.15, 0.037), (0.18, 0.037), (0.235, 0.037),
                 (0.245, 0.03), (0.246, 0)]
        part.hull(Hull([(z, size * 0.9, size, 0) for z, size in slide], 5), bands(STEEL, 0.15, "#ff4f8b", 0.18, WHITE),
                  [angle + 15 for angle in around(12)])
        barrel = [(0.24, 0.023), (MUZZLE.z, 0.023), (MUZZLE.z + 0.001, 0.015), (MUZZLE.z + 0.002, 0)]
        part.hull(Hull([(z, size, size, 0) for z, size in barrel]), bands(GOLD, MUZZLE.z + 0.001, INK), around(8))
    for z in (-0.035, 0.215):
        part.block((0, 0.146, z), (0.009, 0.012, 0.014), COAL, 4, sides=4)


def spray_can(part):
    can = [(-0.1, 0), (-0.098, 0.04), (-0.085, 0.043), (0.06, 0.043), (0.085, 0.043), (0.11, 0.043), (0.13, 0.02),
           (0.132, 0.012), (0.155, 0.012), (0.156, 0)]
    part.hull(Hull([(y, size, size, 0) for y, size in can]),
              bands(STEEL, -0.085, "#2fd6e0", 0.06, WHITE, 0.085, "#ff4f8b", 0.11, STEEL, 0.132, WHITE), around(10))
