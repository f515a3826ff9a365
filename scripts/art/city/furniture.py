"""The trees, stalls and other cover that give each district its look."""

from functools import cache

from city.buildings import awning, name_board
from city_houses import STEEL
from mesh import Mesh, add, circle, rectangle, turned
from stage import Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW

RED, GOLD, BARK = "#f0333f", "#ffc21f", "#7a4a3c"


def solid(name, mesh, half_width, height, half_depth, surface):
    return Thing(name, mesh).box((-half_width, 0, -half_depth), (half_width, height, half_depth), surface)


@cache
def leafy_tree(name, dark, light):
    mesh = Mesh().paint(BARK).lathe([(0.4, 0), (0.25, 0.8), (0.2, 3.6)], 5).paint(dark)
    for i in range(3):
        mesh.ball(add(turned((1.3, 0, 0), (0, i * 120, 0)), (0, 4.2 + i * 0.25, 0)), (1.7, 1.25, 1.7), 6)
    mesh.paint(light).ball((0, 5.5, 0), (1.7, 1.3, 1.7), 7)
    far = Mesh().paint(BARK).lathe([(0.3, 0), (0.2, 3.4)], 3).paint(dark).lathe([(0, 3), (2.8, 4.2), (1.8, 6), (0, 6.8)], 5)
    return Thing(name, mesh, far=far).post(0.3, 3.4, "Wood")


def cherry_tree():
    return leafy_tree("CherryTree", "#ff8fc0", "#ffc2dc")


def green_tree():
    return leafy_tree("GreenTree", "#3fb35f", "#86d95e")


@cache
def palm():
    mesh = Mesh().paint("#b9713f").lathe([(0.3, 0), (0.2, 1), (0.14, 6)], 5)
    for i in range(7):
        with mesh.at((0, 6, 0), turn=(i % 2 * 14 - 7, i * 51, 0)):
            mesh.paint(("#2fb56a", "#7ad95a")[i % 2])
            for leaf in ([(0, 0, 0), (-0.55, 0.55, 1.4), (0.55, 0.55, 1.4)], [(-0.55, 0.55, 1.4), (0, -0.5, 3.1), (0.55, 0.55, 1.4)]):
                mesh.polygon(leaf).polygon(leaf[::-1])
    return Thing("Palm", mesh, far=mesh).post(0.25, 5, "Wood")


@cache
def bush():
    mesh = Mesh().paint("#2a9a66").ball((-0.5, 0.6, 0), (1.1, 1, 1), 6).paint("#4fc46a").ball((0.6, 0.8, 0.1), (1.1, 1.2, 1.1), 6)
    return solid("Bush", mesh, 1.3, 1.7, 0.8, "Plain")


@cache
def rock():
    mesh = Mesh().paint("#a79fc9").ball((0, 0.6, 0), (1.6, 1.5, 1.2), 5).paint("#8b84b8").ball((1.2, 0.2, -0.5), 0.7, 5)
    return solid("Rock", mesh, 1.3, 1.9, 0.9, "Stone")


@cache
def bench():
    mesh = Mesh().paint("#f0b36b").box((-1, 0.4, -0.3), (1, 0.5, 0.3)).box((-1, 0.6, 0.24), (1, 1, 0.32)).paint(STEEL)
    for x in (-0.9, 0.8):
        mesh.box((x, 0, -0.25), (x + 0.1, 0.6, 0.3), "-y")
    return solid("Bench", mesh, 1, 0.9, 0.3, "Wood")


@cache
def dumpster():
    """As low as a vault's obstacle, so that a player can shoot over it."""
    mesh = Mesh().paint("#2a9a66").box((-1.1, 0.15, -0.6), (1.1, 0.88, 0.6)).paint(INK).box((-1.15, 0.88, -0.65), (1.15, 1, 0.65))
    mesh.box((-0.9, 0, -0.5), (0.9, 0.15, 0.5), "-y +y").paint(YELLOW).flat(rectangle(-0.5, 0.4, 0.5, 0.7), -0.61)
    return solid("Dumpster", mesh, 1.1, 1, 0.6, "Metal")


@cache
def stall(word, color):
    mesh = Mesh().paint("#b9713f").box((-1.8, 0, -1), (1.8, 0.9, 1), "-y").paint(color).box((-1.8, 0.9, 0), (1.8, 2.9, 0.1))
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            awning(mesh, 2.1, color, 2.5, 1.5)
            mesh.paint(CREAM).flat(rectangle(-1.7, 0.5, 1.7, 0.75), -1.01)
            for i, fruit in enumerate(("#ff7a29", "#7ad95a", RED, YELLOW)):
                with mesh.at((i * 0.86 - 1.29, 0.9, -0.55)):
                    mesh.paint(fruit).lathe([(0.4, 0), (0.3, 0.25), (0, 0.4)], 5)
            name_board(mesh, word, 3.35, color, height=0.45)
    thing = solid(f"Stall{word.title()}", mesh, 1.8, 0.9, 1, "Wood").box((-1.8, 0, -0.1), (1.8, 2.9, 0.1), "Cloth")
    return thing.plain_from_afar(color)


@cache
def lanterns(span):
    """A string of paper lanterns between two poles, along x."""
    mesh, count = Mesh(), round(span / 1.6)
    points = [(span * (i / count - 0.5), 5.6 - 3 * (i / count) * (1 - i / count), 0) for i in range(count + 1)]
    for start, end in zip(points, points[1:]):
        mesh.paint(INK).beam(start, end, 0.04)
    for i, point in enumerate(points[1:-1]):
        with mesh.at(point):
            mesh.paint((RED, YELLOW)[i % 2], glow=0.8).lathe([(0, -0.7), (0.3, -0.55), (0.3, -0.2), (0, -0.05)], 5)
    return Thing(f"Lanterns{span}", mesh).stand_on(lantern_pole(), (-span / 2, 0, 0), (span / 2, 0, 0))


@cache
def lantern_pole():
    return Thing("LanternPole", Mesh().paint(RED).beam((0, 0, 0), (0, 5.8, 0), 0.18)).post(0.12, 5, "Wood")


@cache
def arch(word, color, half=6.4, height=7):
    """A sign over a street. The middle of its board is at that height, and the board reaches a metre down."""
    mesh = Mesh().paint(INK).box((-half, height - 0.6, -0.15), (half, height - 0.2, 0.15))
    for x in (-half, half):
        mesh.paint(YELLOW, glow=1).ball((x, height + 0.7, 0), 0.4, 6)
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            name_board(mesh, word, height, color, -0.3, 1.15)
    name, column = f"Arch{word.title().replace(' ', '')}", Mesh().paint(color).box((-0.25, -0.2, -0.25), (0.25, height + 0.4, 0.25), "-y")
    post = Thing(f"{name}Post", column, far=column).post(0.3, height, "Metal")
    return Thing(name, mesh, far=mesh).stand_on(post, (-half, 0, 0), (half, 0, 0))


@cache
def torii():
    mesh = Mesh().paint(RED).box((-2.7, 3.3, -0.12), (2.7, 3.6, 0.12)).box((-3, 4.1, -0.2), (3, 4.4, 0.2))
    mesh.paint(INK).prism([(-3.2, 4.4), (-3.5, 4.8), (3.5, 4.8), (3.2, 4.4)], -0.28, 0.28)
    thing = Thing("Torii", mesh, far=mesh)
    for x in (-2.1, 2.1):
        mesh.paint(RED).beam((x, 0.5, 0), (x, 4.1, 0), 0.4).paint(INK).box((x - 0.25, 0, -0.25), (x + 0.25, 0.5, 0.25), "-y")
        thing.post(0.25, 4, "Wood", x)
    return thing


@cache
def fountain():
    mesh = Mesh().paint(CREAM).lathe([(2.4, 0), (2.4, 0.8), (2.4, 0.8), (2.1, 0.8)], 10).lathe([(0.5, 0.7), (0.3, 1.7), (1.2, 2.1)], 8)
    mesh.paint("#4fd0f5", glow=0.4).floor(circle(2.15, 10), 0.72).floor(circle(1.2, 8), 2.1)
    mesh.paint("#d8f6ff", glow=0.8).lathe([(0.1, 2.1), (0.2, 3.1), (0.65, 3.2), (0.3, 3.6), (0, 3.7)], 6)
    basin = [(x, y, z) for x, z in circle(2.4, 10) for y in (0, 0.8)]
    return Thing("Fountain", mesh, far=mesh).hull(basin, "Marble").post(0.4, 2, "Marble")


@cache
def poster_column():
    mesh = Mesh().paint(STEEL).lathe([(0.85, 0), (0.85, 0.4)], 8).lathe([(0, 2.9), (1.05, 2.9), (1.05, 2.9), (0, 3.7)], 8)
    for i in range(8):
        with mesh.at(turn=(0, i * 45 + 22.5, 0)):
            mesh.paint((PINK, YELLOW, TEAL, CREAM)[i % 4], glow=0.3).flat(rectangle(-0.33, 0.4, 0.33, 2.9), -0.78)
            mesh.paint(INK).flat(circle(0.2, 5, (0, 1.4 + i % 2 * 0.8)), -0.79)
    return Thing("PosterColumn", mesh).post(0.8, 2.6, "Metal")


@cache
def pipe_stack():
    mesh = Mesh()
    for x, y in ((-0.65, 0.65), (0.65, 0.65), (0, 1.75)):
        with mesh.at((x, y, 0), turn=(90, 0, 0)):
            mesh.paint("#b9b0d0").cylinder(0.65, -2.5, 2.5, 8).paint(INK).cylinder(0.48, -2.51, 2.51, 8)
    return solid("PipeStack", mesh, 1.25, 2.2, 2.5, "Stone").plain_from_afar("#b9b0d0")


@cache
def mound(name, color, radius, height, surface, top=2):
    """A flat-topped hill that can be walked up."""
    rings = ((radius, 0), (top, height))
    mesh = Mesh().paint(color).lathe(list(rings), 12).floor(circle(top, 12), height)
    return Thing(name, mesh, casts_shadows=False, far=mesh).hull([(x, y, z) for r, y in rings for x, z in circle(r, 12)], surface)


@cache
def excavator():
    mesh = Mesh().paint(INK)
    for z in (-1.4, 0.7):
        mesh.prism([(-2, 0), (-2.4, 0.5), (-2, 0.95), (2, 0.95), (2.4, 0.5), (2, 0)], z, z + 0.7)
    mesh.paint(YELLOW).box((-1.4, 0.9, -1.3), (2.2, 2, 1.3)).box((-1.4, 2, -1.3), (0.3, 3.2, 0.1), "-y")
    mesh.beam((-1, 1.8, 0.7), (-3.8, 5, 0.7), 0.6).beam((-3.7, 5.1, 0.7), (-5.8, 3.3, 0.7), 0.45)
    mesh.paint("#35479c").box((-1.42, 2.2, -1.32), (0, 3, -0.1), "-y +y").paint(STEEL).prism([(-6.5, 3.5), (-5.3, 3.5), (-5.1, 2.6), (-6.2, 2.3)], 0.1, 1.3)
    return solid("Excavator", mesh, 2.3, 2, 1.4, "Metal").box((-1.4, 2, -1.3), (0.3, 3.2, 0.1), "Glass").plain_from_afar(YELLOW)


@cache
def bollard():
    return Thing("Bollard", Mesh().paint(INK).lathe([(0.25, 0), (0.2, 0.5), (0.36, 0.6), (0, 0.8)], 6)).post(0.25, 0.6, "Metal")
