"""What a player vaults, slides under, climbs and hides behind. Yellow chevrons or stripes mark all of them."""

from functools import cache

from city_houses import STEEL
from city_props import hazard_stripes, ramp
from mesh import Mesh, circle, rectangle, turned
from stage import Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, write

# The players' motions are made for these sizes.
VAULT_HEIGHT, SLIDE_GAP, CLIMB_HEIGHT, JUMP_GAP = 1.0, 1.1, 3.0, 3.5
SLOPE_LENGTH = 7.5  # of a ramp onto a ledge


def chevron(mesh, x, y, size, z):
    """It points up; with a negative size, down."""
    outline = [(0, 0.5), (1, -0.1), (1, -0.6), (0, 0), (-1, -0.6), (-1, -0.1)]
    mesh.flat([(x + a * size, y + b * size) for a, b in outline], z)


def crossable(thing, kind, width):
    return thing.gimmick(f"{kind}Long", (0, 0, 0), (width, 1.5, 3.8)).gimmick(f"{kind}Short", (0, 0, 0), (width, 1.5, 1.2))


def low_wall(name, mesh, half, surface):
    return crossable(Thing(name, mesh).box((-half, 0, -0.3), (half, VAULT_HEIGHT, 0.3), surface), "GetOver", 2 * half - 0.6)


@cache
def hurdle():
    mesh = Mesh().paint("#ff7a29").box((-2, 0, -0.3), (2, 0.9, 0.3), "-y +y").paint(CREAM).box((-2.05, 0.9, -0.34), (2.05, 1, 0.34))
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            hazard_stripes(mesh, -1.8, 1.8, 0.4, 0.76, -0.31)
    return low_wall("Hurdle", mesh, 2, "Stone")


@cache
def flower_bed():
    mesh = Mesh().paint(CREAM).box((-2.5, 0, -0.35), (2.5, 0.45, 0.35), "-y").paint("#3fb35f").box((-2.4, 0.45, -0.3), (2.4, 1, 0.3), "-y")
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            for i in range(7):
                mesh.paint((PINK, YELLOW, CREAM)[i % 3], glow=0.3).flat(circle(0.11, 5, (i * 0.68 - 2.04, 0.62 + 0.2 * (i % 2))), -0.31)
    return low_wall("FlowerBed", mesh, 2.5, "Plain")


@cache
def slide_gate():
    mesh = Mesh().paint(TEAL).box((-2, SLIDE_GAP, -0.25), (2, 2.5, 0.25))
    thing = Thing("SlideGate", mesh).box((-2, SLIDE_GAP, -0.25), (2, 2.5, 0.25), "Tutanaga")
    for x in (-2.3, 2):
        mesh.paint(STEEL).box((x, 0, -0.3), (x + 0.3, 2.7, 0.3), "-y")
        thing.box((x, 0, -0.3), (x + 0.3, 2.7, 0.3), "Metal")
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            hazard_stripes(mesh, -2, 2, SLIDE_GAP, SLIDE_GAP + 0.25, -0.26)
            for x in (-1.2, 0, 1.2):
                chevron(mesh.paint(YELLOW, glow=0.4), x, 1.9, -0.45, -0.26)
    return crossable(thing, "Sliding", 3.2)


@cache
def sandbags():
    mesh = Mesh()
    for row in range(3):
        for i in range(4 - row % 2):
            mesh.paint(("#e8c58a", "#d9ab6e")[(i + row) % 2]).ball((i * 0.76 - 1.14 + row % 2 * 0.38, 0.17 + row * 0.33, 0), (0.46, 0.24, 0.36), 6)
    return low_wall("Sandbags", mesh, 1.5, "Cloth").gimmick("Crouch", (0, 0, 0), (2.6, 1.5, 1.8))


def climb_spot(thing, position, yaw=0, shift=0):
    """Makes a piece of a wall of CLIMB_HEIGHT climbable. `position` is at the wall's foot, which faces -z; `shift` goes along it."""
    along = turned((1, 0, 0), (0, yaw, 0))
    position = [a + shift * b for a, b in zip(position, along)]
    return thing.add(_climb_sign(), position, yaw).gimmick("Climb", position, (2.4, 1.5, 0.9), yaw)


@cache
def _climb_sign():
    mesh = Mesh().paint(INK).flat(rectangle(-1.2, 0, 1.2, CLIMB_HEIGHT), -0.16).paint(YELLOW, glow=0.4)
    mesh.box((-1.25, CLIMB_HEIGHT - 0.1, -0.22), (1.25, CLIMB_HEIGHT + 0.02, 0.1))
    for i in range(3):
        chevron(mesh, 0, 0.45 + i * 0.65, 0.65, -0.17)
    with mesh.at((0, 2.45, 0)):
        write(mesh.paint(CREAM, glow=0.6), "DASH", 0.64, 0.15, -0.18, (3.1, 0))
    return Thing("ClimbSign", mesh, casts_shadows=False)


@cache
def slope(color="#4f7fd9", width=3):
    """A ramp from its origin up to a ledge. Where its sides are low, wings let a runner up from there too."""
    thing, wings, low = ramp(f"Slope{color[1:]}x{width}", width, SLOPE_LENGTH, CLIMB_HEIGHT, color), Mesh().paint(color), 0.6
    for side in (-1, 1):
        front, top, back, tip = ((side * x, y, z) for x, y, z in (
            (width / 2, 0, 0), (width / 2, low, low * SLOPE_LENGTH / CLIMB_HEIGHT), (width / 2, 0, 2.6), (width / 2 + 1.4, 0, 0.7)))
        for face in ((front, top, tip), (tip, top, back)):
            wings.polygon(face[::side])
        thing.hull([front, top, back, tip], "Metal")
    return thing.add(Thing("", wings, casts_shadows=False))


@cache
def catwalk(length):
    """A bridge between two ledges, along z from its origin."""
    low, high = (-1.2, CLIMB_HEIGHT - 0.2, 0), (1.2, CLIMB_HEIGHT, length)
    mesh = Mesh().paint("#b9713f").box(low, high).paint("#f0b36b")
    for i in range(int(length / 0.6)):
        mesh.floor(rectangle(-1.1, 0.1 + i * 0.6, 1.1, 0.6 + i * 0.6), CLIMB_HEIGHT + 0.01)
    return Thing(f"Catwalk{length:g}", mesh).box(low, high, "Wood").plain_from_afar("#b9713f")


@cache
def keep_out_pad():
    """A low dome that pushes off whoever steps on it."""
    mesh = Mesh().paint(INK).lathe([(3.2, 0), (2.7, 0.15)], 16).paint("#f0333f", glow=0.3).floor(circle(2.7, 16), 0.15)
    for yaw in range(0, 360, 45):
        with mesh.at((0, 0.15, 0), turn=(90, yaw, 0)):
            chevron(mesh.paint(YELLOW, glow=0.6), 0, 2.1, 0.55, -0.01)
    with mesh.at((0, 0.15, 0), turn=(90, 0, 0)):
        write(mesh.paint(CREAM, glow=0.6), "OUT", 1, 0.24, -0.01)
    points = [(x, y, z) for radius, y in ((3.2, 0), (2.7, 0.15)) for x, z in circle(radius, 16)]
    return Thing("KeepOutPad", mesh, casts_shadows=False).hull(points, "Metal", BeltConveyor={"force": 4})
