"""Trousers with their shoes. The main colour is the cloth's, the accent the shoes'."""

from .algebra import RIGHT, V, cos, sin, smoothstep
from .sculpt import ACCENT, COAL, GOLD, INK, MAIN, MAIN_DARK, SKIN, WHITE, Hull, around, bands, chain, height
from .skeleton import ANKLE_HEIGHT, BALL, HIP_WIDTH, SHIN, SIDES

KNEE = ANKLE_HEIGHT + SHIN


def _seat(part):
    def weights(position):
        thigh = round(0.6 * smoothstep(0.88, 0.74, position[1]) * smoothstep(0, 0.1, abs(position[0])), 1)
        return {"Hips": 1 - thigh, "LeftUpLeg" if position[0] < 0 else "RightUpLeg": thigh}

    seat = Hull([(0.7, 0, 0, 0), (0.72, 0.08, 0.06, 0), (0.77, 0.165, 0.104, -0.006), (0.82, 0.19, 0.122, -0.008),
                 (0.87, 0.182, 0.128, -0.004),
                 (0.895, 0.17, 0.126, 0), (0.93, 0.158, 0.12, 0), (0.99, 0.13, 0.1, 0)], 2.3)
    part.bind(weights).hull(seat, bands(MAIN, 0.895, INK), around(16))
    part.bind("Hips").block((0, 0.908, 0.126), (0.036, 0.025, 0.012), GOLD, 4)


def _leg(part, side, profile, paint):
    """In the leg's space, with x outwards. `profile` has rows of (y, radius)."""
    part.bind(chain([f"{side}Leg", f"{side}UpLeg", "Hips"], [(KNEE - 0.07, KNEE + 0.07), (0.8, 0.96)], height))
    angles = [0, 36, 72, 84, 96, 108, 144, 180, 225, 270, 315]
    rings = [[V(radius * (0.12 + sin(angle)), y, radius * 1.06 * cos(angle)) for angle in angles]
             for y, radius in profile]
    part.skin(rings, lambda i, k: paint((profile[i][0] + profile[i + 1][0]) / 2, angles[k]))


def _shoe(part, side, upper, sole, toe_cap):
    part.bind(chain([f"{side}Foot", f"{side}ToeBase"], [(BALL - 0.045, BALL + 0.035)], lambda position: position.z))
    # From the heel to the toe: (z, half width, height).
    sections = [(-0.115, 0, 0.1), (-0.105, 0.048, 0.15), (-0.06, 0.076, 0.19), (0.02, 0.08, 0.2), (0.09, 0.092, 0.155),
                (0.15, 0.097, 0.13), (0.2, 0.088, 0.12), (0.24, 0.058, 0.1), (0.255, 0, 0.07)]
    lower, higher = [], []
    for z, width, top in sections:
        spring = 0.016 * smoothstep(BALL, 0.26, z)
        outline = [(-0.9, spring), (-1.04, 0.018 + spring), (-1.0, 0.052 + spring)]
        lower.append([V(x * width, y, z) for x, y in [*outline, *((-x, y) for x, y in outline[::-1])]])
        outline = [(-0.94, 0), (-0.9, 0.5), (-0.55, 0.92)]
        higher.append([V(x * width, 0.045 + y * (top - 0.045), z * 0.96)
                       for x, y in [*outline, (0, 1.02), *((-x, y) for x, y in outline[::-1])]])
    part.skin(lower, lambda _, k: COAL if k == 5 else sole)
    part.skin(higher, bands(COAL, 1.5, upper, 4.5, toe_cap))


def _laces(part, paint):
    for z, y in ((0.07, 0.172), (0.11, 0.148)):
        part.strand([(-0.056, y - 0.022, z, 0.012, 0.007), (0, y, z, 0.012, 0.008),
                     (0.056, y - 0.022, z, 0.012, 0.007)],
                    paint, lambda _: V(0, 1, 0.5), sides=4, pieces=4)


def _each_leg(part):
    for side, sign in SIDES:
        with part.at((sign * HIP_WIDTH, 0, 0), scale=(sign, 1, 1)):
            yield side


def cargo_trousers(part):
    _seat(part)
    for side in _each_leg(part):
        _leg(part, side, [(0.15, 0.045), (0.255, 0.05), (0.258, 0.062), (0.29, 0.066), (0.31, 0.098), (0.36, 0.112),
                          (0.43, 0.11), (0.49, 0.106), (0.55, 0.107), (0.66, 0.106), (0.78, 0.094), (0.86, 0.07),
                          (0.9, 0)],
             lambda y, angle: WHITE if y < 0.257 or (angle == 84 and y > 0.29) else MAIN_DARK if y < 0.29 else MAIN)
        part.bind(f"{side}UpLeg").block((0.112, 0.62, 0), (0.028, 0.062, 0.062), MAIN_DARK, 4)
        part.block((0.118, 0.668, 0), (0.028, 0.02, 0.067), ACCENT, 4, sides=6)
        _shoe(part, side, ACCENT, WHITE, WHITE)
        _laces(part, WHITE)
        part.bind(f"{side}Foot")
        part.hull(Hull([(0.13, 0.07, 0.082, -0.012), (0.19, 0.072, 0.08, -0.012), (0.21, 0.08, 0.088, -0.012),
                        (0.232, 0.074, 0.082, -0.012), (0.234, 0.04, 0.04, -0.01)]), bands(ACCENT, 0.19, COAL),
                  around(10))
        with part.at((0, 0.22, 0.07), (14, 0, 0)):
            part.block((0, 0, 0), (0.042, 0.05, 0.016), WHITE, 2.6, sides=6)

    way = [V(-0.17, 0.9, -0.07), V(-0.215, 0.78, -0.11), V(-0.225, 0.63, -0.125)]
    part.spring_chain("Strap", "Hips", way, stiffness=90, drag=4, maxDegrees=50)
    part.strand([(*point, 0.022, 0.006) for point in way], bands(ACCENT, 0.8, WHITE), lambda _: RIGHT, sides=4,
                pieces=5)


def shorts(part):
    _seat(part)
    for side in _each_leg(part):
        _leg(part, side, [(0.56, 0.05), (0.562, 0.118), (0.6, 0.12), (0.602, 0.112), (0.68, 0.108), (0.78, 0.095),
                          (0.86, 0.07), (0.9, 0)], bands(WHITE, 0.601, MAIN))
        _leg(part, side, [(0.2, 0.046), (0.32, 0.056), (0.37, 0.062), (0.395, 0.062), (0.42, 0.06), (0.445, 0.058),
                          (0.49, 0.06), (0.54, 0.066), (0.62, 0.07)],
             bands(COAL, 0.37, ACCENT, 0.395, COAL, 0.445, SKIN))
        _shoe(part, side, ACCENT, COAL, ACCENT)
        _laces(part, COAL)
        part.bind(chain([f"{side}Foot", f"{side}Leg"], [(0.13, 0.23)], height))
        part.hull(Hull([(0.12, 0.072, 0.085, -0.01), (0.2, 0.07, 0.078, -0.005), (0.26, 0.076, 0.082, 0),
                        (0.275, 0.09, 0.095, 0), (0.31, 0.088, 0.093, 0), (0.315, 0.04, 0.04, 0)]),
                  bands(ACCENT, 0.26, WHITE), around(10))
