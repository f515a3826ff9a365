"""Hair and hats. The main colour is the hair's."""

from .algebra import RIGHT, UP, Spline, V, cos, mix, sin, steps
from .face import add_expressions
from .sculpt import ACCENT, COAL, MAIN, MAIN_DARK, WHITE, Hull, around, bands
from .skeleton import SIDES

CENTRE = V(0, 1.535, -0.008)


def _about_head(turn, rise, radius):
    """Degrees from the front and above the level, and metres from the middle of the head."""
    return CENTRE + V(sin(turn) * cos(rise), sin(rise), cos(turn) * cos(rise)) * radius


def _scalp(part):
    hairline = Spline([(0, 30), (45, 24), (75, 0), (100, -14), (130, -42), (180, -52)])
    edge = {turn: hairline(min(turn, 360 - turn))[0] for turn in around(20)}
    rings = [[_about_head(turn, rise, 0.15) for turn, rise in edge.items()]]
    rings += [[_about_head(turn, mix(rise, 90, t), 0.208) for turn, rise in edge.items()] for t in steps(0, 1, 7)]
    part.bind("Head").skin(rings, bands(MAIN_DARK, 0.5, MAIN))


def _lock(part, root, middle, tip, width, paint=MAIN):
    """A pointed lock of hair through three places about the head."""
    way = Spline([(0, *root), (0.5, *middle), (1, *tip)])
    sizes = (0.5, 0.95, 1, 0.68, 0)
    rows = [(*_about_head(*way(t)), width * size, width * size * 0.45) for t, size in zip(steps(0, 1, 4), sizes)]
    part.strand(rows, paint, lambda point: point - CENTRE, sides=6, pieces=7)


def _without_features(part):
    """The head comes first in a combined mesh, so it sets the order of the blend shapes."""
    add_expressions(part, lambda *_: None)


def ponytail(part):
    _scalp(part)
    _lock(part, (35, 68, 0.19), (5, 42, 0.232), (-16, 2, 0.2), 0.058)
    _lock(part, (15, 72, 0.19), (-30, 46, 0.24), (-55, 4, 0.232), 0.068, ACCENT)
    _lock(part, (-10, 78, 0.19), (-62, 48, 0.235), (-88, 12, 0.275), 0.066)
    _lock(part, (30, 66, 0.19), (36, 42, 0.226), (48, 14, 0.222), 0.046)
    _lock(part, (35, 72, 0.19), (68, 48, 0.228), (88, 20, 0.27), 0.058)
    _lock(part, (25, 55, 0.19), (20, 72, 0.26), (-50, 70, 0.33), 0.04)
    for _, sign in SIDES:
        _lock(part, (sign * 66, 36, 0.19), (sign * 70, -2, 0.212), (sign * 58, -46, 0.225), 0.036)
        _lock(part, (sign * 115, 20, 0.19), (sign * 122, -16, 0.212), (sign * 122, -40, 0.27), 0.055)
        _lock(part, (sign * 160, 10, 0.19), (sign * 160, -24, 0.21), (sign * 160, -48, 0.26), 0.055)

    knot = V(0, 1.7, -0.135)
    with part.at(knot, (-42, 0, 0)):
        part.hull(Hull([(-0.02, 0.05, 0.05, 0), (0, 0.068, 0.068, 0), (0.035, 0.068, 0.068, 0), (0.05, 0.04, 0.04, 0)]),
                  COAL, around(8))
    way = [knot, V(0, 1.79, -0.27), V(0, 1.65, -0.4), V(0, 1.42, -0.39), V(0, 1.19, -0.47)]
    part.spring_chain("Hair_Tail", "Head", [way[0], way[1], way[3], way[4]], stiffness=260, drag=5, maxDegrees=40)
    part.strand([(*point, size, size * 0.9) for point, size in zip(way, (0.04, 0.088, 0.112, 0.08, 0))],
                bands(MAIN, 0.75, ACCENT), lambda _: RIGHT, sides=10, pieces=16)
    for _, sign in SIDES:
        part.strand([(*knot, 0.02, 0.02), (sign * 0.06, 1.79, -0.25, 0.055, 0.045),
                     (sign * 0.11, 1.68, -0.35, 0.05, 0.04),
                     (sign * 0.17, 1.53, -0.36, 0, 0)], MAIN, lambda _: RIGHT, pieces=8)
    _without_features(part)


def cap(part):
    _scalp(part)
    for turn, tip in ((-42, 6), (-16, 9), (10, 4), (38, 8)):
        _lock(part, (turn * 0.8, 48, 0.19), (turn, 27, 0.208), (turn * 1.1 - 6, tip, 0.2), 0.046)
    for _, sign in SIDES:
        for turn in (68, 104, 136, 166):
            _lock(part, (sign * turn, 30, 0.18), (sign * turn, -10, 0.218), (sign * (turn - 6), -40, 0.275), 0.058)

    with part.at((0, 1.605, -0.012), (-8, 24, 0)):
        crown = Hull([(-0.004, 0.19, 0.19, 0), (0, 0.22, 0.226, 0), (0.03, 0.222, 0.228, 0), (0.1, 0.2, 0.21, 0.004),
                      (0.155, 0.14, 0.155, 0.006), (0.18, 0.06, 0.07, 0), (0.184, 0, 0, 0)])
        part.hull(crown, lambda y, angle: WHITE if angle < 45 and 0.03 < y < 0.155 else ACCENT, around(16))
        part.print_on(crown, [[(0, 0.04)] * 2, [(-0.04, 0.085), (0.04, 0.085)], [(0, 0.135)] * 2], COAL, 0.008)
        part.block((0, 0.186, 0), (0.022, 0.014, 0.022), WHITE, sides=6)
        part.strand([(0, 0.012, 0.1, 0.19, 0.014), (0, 0.014, 0.25, 0.17, 0.015), (0, 0.008, 0.35, 0.135, 0.014),
                     (0, 0.002, 0.39, 0, 0)], COAL, lambda _: UP, sides=8, pieces=8)

    for side, sign in SIDES:
        way = [V(sign * 0.13, 1.45, -0.15), V(sign * 0.22, 1.39, -0.23), V(sign * 0.25, 1.26, -0.27),
               V(sign * 0.22, 1.12, -0.3)]
        part.bind("Head").block(mix(way[0], way[1], 0.35), (0.045, 0.045, 0.045), ACCENT, sides=6)
        part.spring_chain(f"Hair_{side}Braid", "Head", [way[0], way[2], way[3]], stiffness=180, drag=5, maxDegrees=45)
        part.strand([(*point, size, size) for point, size in zip(way, (0.025, 0.058, 0.062, 0))], MAIN, pieces=10)
    _without_features(part)


def headphones(part):
    part.bind("Head")
    part.strand([(0.235 * sin(angle), 1.5 + 0.295 * cos(angle), 0.01, 0.028, 0.013) for angle in steps(-90, 90, 8)],
                COAL, lambda point: point - CENTRE, pieces=10)
    for _, sign in SIDES:
        with part.at((sign * 0.195, 1.485, 0.005), (0, 0, -sign * 90)):
            cup = [(0, 0.06), (0.015, 0.084), (0.035, 0.08), (0.045, 0.082), (0.072, 0.07), (0.082, 0.042), (0.085, 0)]
            part.hull(Hull([(y, size, size, 0) for y, size in cup]), bands(COAL, 0.035, WHITE, 0.082, "#2fd6e0"))
