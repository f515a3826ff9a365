"""Hair and hats that several gangs have, and what each gang's own is made of."""

from .algebra import RIGHT, UP, Spline, V, cos, mix, sin, steps
from .sculpt import COAL, INK, WHITE, Hull, around, bands, dark, lit, scaled

CENTRE = V(0, 1.535, -0.008)


def about_head(turn, rise, radius):
    """Degrees from the front and above the level, and metres from the middle of the head."""
    return CENTRE + V(sin(turn) * cos(rise), sin(rise), cos(turn) * cos(rise)) * radius


def scalp(part, paint=None, radius=0.208, forehead=30, nape=-52):
    paint = paint or part.colours.hair
    hairline = Spline([(0, forehead), (45, forehead - 6), (75, 0), (100, -14), (130, nape + 10), (180, nape)])
    edge = {turn: hairline(min(turn, 360 - turn))[0] for turn in around(14)}
    rings = [[about_head(turn, rise, 0.15) for turn, rise in edge.items()]]
    rings += [[about_head(turn, mix(rise, 90, t), radius) for turn, rise in edge.items()] for t in steps(0, 1, 5)]
    part.bind("Head").skin(rings, bands(dark(paint), 0.5, paint))


def lock(part, root, middle, tip, width, paint=None, sizes=(0.5, 0.95, 1, 0.68, 0)):
    """A pointed lock of hair through three places about the head."""
    way = Spline([(0, *root), (0.5, *middle), (1, *tip)])
    rows = [(*about_head(*way(t)), width * size, width * size * 0.45) for t, size in zip(steps(0, 1, 4), sizes)]
    part.strand(rows, paint or part.colours.hair, lambda point: point - CENTRE, sides=4, pieces=5)


def fringe(part, tips, width=0.05, sweep=0, top=62, streak_at=None):
    """Locks over the forehead, which end at these (turn, rise)."""
    for turn, rise in tips:
        lock(part, (turn * 0.7 - sweep, top, 0.195), (turn, (top + rise) / 2, 0.222), (turn + sweep, rise, 0.205),
             width, part.colours.streak if turn == streak_at else None)


def side_locks(part, turns, drop=-42, flare=0.26, width=0.056):
    for _ in part.both_sides():
        for turn in turns:
            lock(part, (turn, 28, 0.19), (turn, -10, 0.22), (turn - 4, drop, flare), width)


def tail(part, name, rows, paint=None, parent="Head", sides=7, pieces=8, flat_side=RIGHT, **spring):
    """A swinging strand through rows of (x, y, z, half width[, half thickness])."""
    joints = [rows[0], rows[len(rows) // 2], rows[-1]]
    part.spring_chain(name, parent, [row[:3] for row in joints], **{"stiffness": 220, "drag": 6, "maxDegrees": 40}
                      | spring)
    part.strand(rows, paint or part.colours.hair, flat_side, sides, pieces)
    part.bind(parent)


def back_collider(part, name):
    """For a `tail` that would swing through the trunk."""
    return [part.node(name, "Spine1", (0, 0.92, 0), SpringCapsuleCollider={"radius": 0.17, "height": 0.32})]


def goggles(part, rise, lens):
    """Pushed up on the hair."""
    with part.bind("Head").at(CENTRE, (-rise, 0, 0)):
        part.ring(0.218, 0.01, COAL, 12, tall=0.026)
        for _ in part.both_sides():
            with part.at(turn=(0, 18, 0)), part.along_z():
                part.drum(0.2, 0.272, 0.062, "#e9a93a", lid=lit(lens))


def brimmed_hat(part, paint, band, brim=0.33, crown=0.17, taper=0.82, curl=0.03, turn=(-10, 0, 5)):
    with part.bind("Head").at((0, 1.635, -0.015), turn):
        def rim(radius, y, lift=0):
            return [V(radius * sin(angle), y + lift * sin(angle) ** 2, radius * 1.06 * cos(angle))
                    for angle in around(14)]
        middle = (brim + 0.2) / 2
        part.skin([rim(0.15, -0.01), rim(middle, -0.012, curl * 0.3), rim(brim, -0.004, curl),
                   rim(middle, 0.012, curl * 0.3),
                   rim(0.203, 0.016), rim(0.2, 0.065), rim(0.2 * taper, crown), rim(0.15 * taper, crown + 0.022),
                   rim(0, crown)], bands(dark(paint), 1.5, paint, 3.5, band, 4.5, paint))


def peak(part, paint, reach=0.38, droop=0.01):
    """A cap's, in the space of its crown."""
    part.strand([(0, 0.014, 0.1, 0.19, 0.014), (0, 0.012, 0.24, 0.175, 0.015), (0, 0.008 - droop, reach - 0.04, 0.13,
                                                                                0.014),
                 (0, -droop, reach, 0, 0)], paint, UP, sides=6, pieces=5)


def ball_cap(part, paint, turn=24):
    with part.bind("Head").at((0, 1.605, -0.012), (-14, turn, 0)):
        crown = Hull([(-0.004, 0.19, 0.19, 0), (0, 0.222, 0.228, 0), (0.1, 0.2, 0.21, 0.004),
                      (0.155, 0.14, 0.155, 0.006), (0.184, 0, 0, 0)])
        part.hull(crown, lambda y, angle: WHITE if angle < 50 and 0 < y < 0.155 else paint, around(14))
        part.badge(crown, 0, 0.08, scaled(part.gang.pendant, 0.05), INK)
        peak(part, COAL)


def beanie(part, paint, cuff):
    with part.bind("Head").at((0, 1.6, -0.015), (-14, 0, 0)):
        knit = Hull([(y, radius, radius, z) for y, radius, z in (
            (-0.005, 0.19, 0), (0, 0.228, 0), (0.065, 0.228, 0), (0.07, 0.21, 0), (0.15, 0.18, -0.01),
                                                                 (0.22, 0.11, -0.03),
            (0.25, 0, -0.05))])
        part.hull(knit, bands(cuff, 0.068, paint))
        part.badge(knit, 0, 0.034, scaled(part.gang.pendant, 0.028), INK)
