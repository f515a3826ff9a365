"""Jackets, with the arms and fists."""

from .algebra import UP, V, cos, sin, steps
from .sculpt import (ACCENT, COAL, GOLD, INK, MAIN, MAIN_DARK, SKIN, WHITE, Hull, around, bands, chain, height,
                     outlined)
from .skeleton import FOREARM, SIDES, UPPER_ARM, place

TRUNK = chain(["Hips", "Spine", "Spine1", "Spine2"], [(0.88, 1.0), (0.99, 1.1), (1.09, 1.2)], height)
WRIST = -UPPER_ARM - FOREARM
LIGHTNING = [(1.0, -0.035, -0.035), (1.055, -0.022, 0.022), (1.108, -0.008, 0.075), (1.11, -0.07, 0.075),
             (1.135, -0.06, 0.09), (1.137, -0.06, 0.022), (1.18, -0.04, 0.05), (1.225, -0.02, 0.078)]


def _fist(part, side, sign):
    """In a fingerless glove. The thumb is in front, and the palm faces the body."""
    with part.on_bone(f"{side}Hand"), part.at(scale=(sign * 1.12, 1.12, 1.12)):
        part.block((0.008, -0.048, 0), (0.046, 0.062, 0.06), COAL, 2.8)
        for z in steps(-0.042, 0.042, 3):
            part.strand([(0.03, -0.075, z, 0.016, 0.016), (0.016, -0.114, z, 0.017, 0.02),
                         (-0.028, -0.112, z, 0.017, 0.019),
                         (-0.044, -0.07, z, 0.014, 0.015)], SKIN, lambda _: V(0, 0, 1), sides=5, pieces=4)
        part.strand([(0, -0.025, 0.04, 0.025, 0.025), (-0.024, -0.056, 0.066, 0.022, 0.022),
                     (-0.044, -0.088, 0.05, 0.019, 0.019), (-0.05, -0.1, 0.03, 0, 0)], SKIN, lambda _: V(1, 0, 0),
                    pieces=4)
        part.block((0.05, -0.052, 0), (0.01, 0.026, 0.036), GOLD, 3, sides=6)


def _arms(part, profile, paint):
    """`profile` has rows of (y below the shoulder, radius)."""
    for side, sign in SIDES:
        shoulder, rotation = place(f"{side}Arm")
        down = rotation @ -UP
        with part.on_bone(f"{side}Arm"):
            part.bind(chain([f"{side}Shoulder", f"{side}Arm", f"{side}ForeArm"],
                            [(-0.12, 0.03), (UPPER_ARM - 0.06, UPPER_ARM + 0.06)],
                            lambda position: (position - shoulder).dot(down)))
            part.hull(Hull([(y, radius, radius, 0) for y, radius in profile]), paint, around(12))
        _fist(part, side, sign)


def bomber(part):
    body = Hull([(0.93, 0.1, 0.08, 0), (0.935, 0.165, 0.13, 0), (0.975, 0.168, 0.134, 0), (0.99, 0.192, 0.156, 0),
                 (1.04, 0.205, 0.17, 0), (1.11, 0.2, 0.168, 0), (1.18, 0.192, 0.155, -0.002),
                 (1.245, 0.18, 0.128, -0.008),
                 (1.29, 0.135, 0.095, -0.01), (1.305, 0.05, 0.05, -0.01)], 2.3)

    def paint(y, angle):
        if angle < 22:
            return COAL if angle < 16 else WHITE
        return ACCENT if y < 0.975 else MAIN

    half = [0, 16, 22, 45, 68, 90, 112, 135, 158]
    part.bind(TRUNK).hull(body, paint, [*half, 180, *(360 - angle for angle in half[:0:-1])])
    part.print_on(body, outlined([(y, -right, -left) for y, left, right in LIGHTNING]), COAL, 0.004, facing=-1)
    part.print_on(body, outlined([(1.13, 0.095, 0.15), (1.15, 0.095, 0.15)]), ACCENT, 0.004)
    part.print_on(body, outlined([(1.16, 0.095, 0.15), (1.172, 0.095, 0.15)]), COAL, 0.004)
    part.strand([(*body.on(0.05 * sin(angle), 1.27 - 0.11 * cos(angle), 0.008), 0.008, 0.008)
                 for angle in steps(-85, 85, 6)],
                GOLD, sides=4)
    part.block(body.on(0, 1.135, 0.01), (0.028, 0.03, 0.01), GOLD)

    collar = [(0.125 * sin(angle), 1.305 - 0.035 * cos(angle), 0.115 * cos(angle) - 0.012, 0.036 * size, 0.048 * size)
              for angle, size in zip(steps(18, 342, 10), (0, 0.85, *[1] * 7, 0.85, 0))]
    part.bind("Spine2").strand(collar, WHITE, lambda _: UP, pieces=16)
    _arms(part, [(0.058, 0), (0.05, 0.035), (0.028, 0.062), (-0.015, 0.08), (-0.07, 0.086), (-0.1, 0.088),
                 (-0.125, 0.089), (-0.15, 0.09),
                 (-0.2, 0.09), (-0.25, 0.092), (-0.31, 0.098), (-0.36, 0.097), (-0.39, 0.082), (-0.405, 0.06),
                 (WRIST + 0.01, 0.054), (WRIST, 0.03)],
          bands(ACCENT, -0.405, MAIN, -0.15, COAL, -0.125, WHITE, -0.1, COAL, -0.07, MAIN))


def hoodie(part):
    body = Hull([(0.85, 0.12, 0.1, 0), (0.855, 0.205, 0.158, 0), (0.89, 0.208, 0.162, 0), (0.92, 0.216, 0.17, 0),
                 (1.0, 0.205, 0.166, 0), (1.09, 0.192, 0.158, 0), (1.13, 0.19, 0.154, 0), (1.17, 0.188, 0.148, -0.002),
                 (1.245, 0.178, 0.124, -0.008), (1.29, 0.135, 0.095, -0.01), (1.305, 0.05, 0.05, -0.01)], 2.3)
    part.bind(TRUNK).hull(body, bands(MAIN_DARK, 0.89, MAIN, 1.09, WHITE, 1.13, ACCENT, 1.17, MAIN), around(16))
    part.print_on(body, outlined([(0.925, -0.125, 0.125), (0.97, -0.125, 0.125), (1.04, -0.075, 0.075)], 4), MAIN_DARK,
                  0.005)
    part.bind("Spine2").strand([(0.115 * sin(angle), 1.305 - 0.03 * cos(angle), 0.105 * cos(angle) - 0.012, 0.036, 0.04)
                                for angle in steps(0, 360, 8)], ACCENT, lambda _: UP, pieces=12)
    way = [V(0, 1.33, -0.11), V(0, 1.16, -0.215)]
    part.spring_chain("Hood", "Spine2", way, stiffness=300, drag=8, maxDegrees=18)
    with part.at((0, 1.26, -0.175), (25, 0, 0)):
        part.block((0, 0, 0), (0.135, 0.115, 0.065), ACCENT, sides=10)
    for side, sign in SIDES:
        way = [V(sign * 0.045, 1.26, 0.125), V(sign * 0.055, 1.11, 0.18)]
        part.spring_chain(f"{side}Cord", "Spine2", way, stiffness=200, drag=4, maxDegrees=25)
        part.strand([(*point, 0.008, 0.008) for point in way], WHITE, sides=4, pieces=1)
        part.block(way[1], (0.014, 0.022, 0.014), INK, sides=6)
    _arms(part, [(0.056, 0), (0.048, 0.034), (0.026, 0.06), (-0.02, 0.078), (-0.1, 0.086), (-0.17, 0.092),
                 (-0.22, 0.094), (-0.27, 0.09),
                 (-0.285, 0.072), (-0.31, 0.066), (-0.312, 0.046), (-0.39, 0.04), (-0.392, 0.054),
                 (WRIST + 0.02, 0.054), (WRIST, 0.03)],
          bands(ACCENT, -0.391, SKIN, -0.311, WHITE, -0.285, MAIN))
