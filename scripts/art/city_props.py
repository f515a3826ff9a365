"""What stands about in a city stage: cover, ledges, ramps, and the furniture of the street."""

import random
from functools import cache

import street_kit
from city_houses import STEEL, graffiti
from mesh import Mesh, circle, rectangle
from stage import FENCE_LAYER, Thing
from street_kit import CREAM, INK, PINK, TEAL, YELLOW, write

CONCRETE = "#b9b0d0"
CONTAINER_HEIGHT = 2.6


def hazard_stripes(mesh, left, right, bottom, top, z):
    mesh.paint(YELLOW).flat(rectangle(left, bottom, right, top), z).paint(INK)
    size = top - bottom
    for i in range(int((right - left) / (2 * size))):
        x = left + 2 * size * i
        mesh.flat([(x, bottom), (x + size, top), (x + 2 * size, top), (x + size, bottom)], z - 0.01)


@cache
def wheel_pair():
    mesh = Mesh()
    with mesh.at((0, 0.36, 0), turn=(90, 0, 0)):
        mesh.paint(INK).cylinder(0.36, -0.93, 0.93, 10).paint(CREAM).cylinder(0.17, -0.95, 0.95, 6)
    return Thing("Wheels", mesh, casts_shadows=False)


@cache
def litter(kind):
    """A patch of tar, a crack, a puddle or a splash of paint, so that the ground shows how fast one goes."""
    mesh, chance = Mesh(), random.Random(kind)

    def blob(radius, z, roughness):
        rim = [(x * size, y * size) for x, y in circle(radius, 14) for size in [chance.uniform(1 - roughness, 1)]]
        mesh.flat([(0, 0), *rim, rim[0]], z)

    with mesh.at(turn=(90, 0, 0)):
        mesh.paint("#5b597f").flat(rectangle(-3.4, -1.6, -1.9, 0.8), -0.004).flat(rectangle(1.2, 2.6, 3.4, 3.7), -0.004)
        mesh.paint("#3f3c63")
        crack = [(0.7 + 0.4 * i + chance.uniform(-0.3, 0.3), -3.5 + 0.35 * i + chance.uniform(-0.3, 0.3)) for i in range(6)]
        for (x, y), (next_x, next_y) in zip(crack, crack[1:]):
            mesh.flat([(x, y + 0.05), (next_x, next_y + 0.05), (next_x, next_y), (x, y)], -0.005)
        mesh.paint(("#8fb4f0", PINK, TEAL)[kind])
        for position, radius in (((-1.4, 3), 0.75), ((-0.5, 3.5), 0.2), ((-2.2, 2.2), 0.14)):
            with mesh.at((*position, 0)):
                blob(radius, -0.007, 0.55 if kind else 0.2)
        for _ in range(4):
            with mesh.at((chance.uniform(-4, 4), chance.uniform(-4, 4), 0), turn=(0, 0, chance.uniform(0, 90))):
                mesh.paint(chance.choice((CREAM, "#7be08a"))).flat(rectangle(0, 0, 0.16, 0.3), -0.008)
    return Thing(f"Litter{kind}", mesh, casts_shadows=False)


def car(name, color, is_van=False):
    """Its nose points to -x."""
    body = [(-2.1, 0.28), (-2.15, 0.78), (-1.1, 0.98), (2, 0.98), (2.15, 0.8), (2.1, 0.28)]
    roof = 1.95 if is_van else 1.5
    cabin = [(-1.5, 0.9), (-1, roof), (2, roof), (2, 0.9)] if is_van else [(-1.1, 0.98), (-0.5, roof), (1.05, roof), (1.65, 0.98)]
    mesh = Mesh().paint(color).prism(body, -0.88, 0.88).prism(cabin, -0.8, 0.8)
    (front_x, sill), (roof_front, _), (roof_back, _), (back_x, _) = cabin
    low, high = sill + 0.2 * (roof - sill), roof - 0.15 * (roof - sill)
    front = [front_x + (roof_front - front_x) * part for part in (0.2, 0.85)]
    back = [back_x + (roof_back - back_x) * part for part in (0.2, 0.85)]
    mesh.paint("#8fd0ff")
    mesh.polygon([(front[0] - 0.02, low, 0.7), (front[1] - 0.02, high, 0.7), (front[1] - 0.02, high, -0.7), (front[0] - 0.02, low, -0.7)])
    mesh.paint("#35479c")
    mesh.polygon([(back[0] + 0.02, low, -0.7), (back[1] + 0.02, high, -0.7), (back[1] + 0.02, high, 0.7), (back[0] + 0.02, low, 0.7)])
    for side in (1, -1):
        with mesh.at(scale=(1, 1, side)):
            ends = (0.1, 0.1) if is_van else (back[1] - 0.1, back[0] - 0.14)
            mesh.paint("#35479c").flat([(front[0] + 0.14, low), (front[1] + 0.1, high), (ends[0], high), (ends[1], low)], -0.81)
            mesh.paint(CREAM).flat(rectangle(-2, 0.7, 2.05, 0.8), -0.89)
            mesh.paint("#fff3c4", glow=1).box((-2.17, 0.56, -0.8), (-2.1, 0.75, -0.42), "+x -y")
            mesh.paint("#ff2a4a", glow=1).box((2.1, 0.6, -0.82), (2.17, 0.77, -0.4), "-x -y")
    mesh.paint(INK).box((-2.24, 0.25, -0.9), (2.24, 0.45, 0.9), "-y")
    thing = Thing(name, mesh).add(wheel_pair(), (-1.3, 0, 0)).add(wheel_pair(), (1.3, 0, 0))
    # Too long to vault, so its ends are pointed: a dash glances off them.
    plan = [(-2.45, 0), (-1.75, -0.9), (1.75, -0.9), (2.45, 0), (1.75, 0.9), (-1.75, 0.9)]
    thing.hull([(x, y, z) for x, z in plan for y in (0, 0.98)], "Metal")
    return thing.hull([(x, y, z) for x, y in cabin for z in (-0.8, 0.8)], "Metal")


def container(name, color, shade, tag=None):
    low, high = (-3, 0, -1.25), (3, CONTAINER_HEIGHT, 1.25)
    mesh = Mesh().paint(color).box(low, high, "-y")
    for yaw, half, distance, ribs in ((0, 3, 1.25, 9), (180, 3, 1.25, 9), (90, 1.25, 3, 3), (270, 1.25, 3, 3)):
        with mesh.at(turn=(0, yaw, 0)):
            for i in range(ribs):
                x = (2 * i + 1 - ribs) * half / (ribs + 0.4)
                mesh.paint(shade).flat(rectangle(x - 0.14, 0.2, x + 0.14, CONTAINER_HEIGHT - 0.2), -distance - 0.01)
    thing = Thing(name, mesh).box(low, high, "Metal").plain_from_afar(color)
    return thing.add(tag, (0, 1.3, -1.27)) if tag else thing


def crate():
    mesh = Mesh().paint("#b9713f").box((-0.55, 0, -0.55), (0.55, 1.1, 0.55), "-y")
    for yaw in range(0, 360, 90):
        with mesh.at(turn=(0, yaw, 0)):
            mesh.paint("#f0b36b").flat([(-0.44, 0.99), (0.33, 0.99), (-0.44, 0.22)], -0.56)
            mesh.flat([(-0.33, 0.11), (0.44, 0.88), (0.44, 0.11)], -0.56)
    return Thing("Crate", mesh).box((-0.55, 0, -0.55), (0.55, 1.1, 0.55), "Wood")


def barrier():
    mesh = Mesh().paint(CONCRETE).box((-1.5, 0, -0.35), (1.5, 0.3, 0.35), "-y").box((-1.5, 0.3, -0.18), (1.5, 1, 0.18), "-y")
    for yaw in (0, 180):
        with mesh.at(turn=(0, yaw, 0)):
            hazard_stripes(mesh, -1.44, 1.44, 0.55, 0.9, -0.19)
    return Thing("Barrier", mesh).box((-1.5, 0, -0.3), (1.5, 1, 0.3), "Stone")


def drum():
    mesh = Mesh().paint("#f0333f").cylinder(0.36, 0, 1, 8).paint(CREAM).lathe([(0.37, 0.38), (0.37, 0.62)], 8)
    return Thing("Drum", mesh).box((-0.32, 0, -0.32), (0.32, 1, 0.32), "Metal")


def vending_machine():
    mesh = Mesh().paint("#f0333f").box((-0.55, 0, -0.8), (0.55, 1.95, 0), "-y +z")
    mesh.paint("#d8f6ff", glow=1).flat(rectangle(-0.45, 0.9, 0.45, 1.82), -0.81).paint(INK).flat(rectangle(-0.4, 0.25, 0.4, 0.5), -0.81)
    for i in range(8):
        x, y = -0.39 + i % 4 * 0.21, 1 + i // 4 * 0.42
        mesh.paint([PINK, TEAL, YELLOW][i % 3], glow=0.6).flat(rectangle(x, y, x + 0.14, y + 0.28), -0.82)
    return Thing("VendingMachine", mesh).box((-0.55, 0, -0.8), (0.55, 1.95, 0), "Metal")


def platform(name, width, depth, height):
    """A ledge, from its front edge back."""
    low, high = (-width / 2, 0, 0), (width / 2, height, depth)
    mesh = Mesh().paint(CONCRETE).box(low, high, "-y")
    with mesh.at((0, height + 0.01, 0), turn=(90, 0, 0)):
        mesh.paint("#948ab5")
        for x in range(2, int(width), 2):
            mesh.flat(rectangle(low[0] + x, 0, low[0] + x + 0.05, depth))
        for z in range(2, int(depth), 2):
            mesh.flat(rectangle(low[0], z, high[0], z + 0.05))
    hazard_stripes(mesh, low[0], high[0], height - 0.4, height, -0.01)
    with mesh.at((low[0], 0, depth / 2), turn=(0, 90, 0)):
        hazard_stripes(mesh, -depth / 2, depth / 2, height - 0.4, height, -0.01)
    return Thing(name, mesh).box(low, high, "Stone")


def ramp(name, width, length, height, color="#4f7fd9"):
    """It rises from its origin towards +z."""
    mesh, half = Mesh(), width / 2
    with mesh.at(turn=(0, -90, 0)):
        mesh.paint(color).prism([(0, 0), (length, height), (length, 0)], -half, half)
    arrow = [(0, 0.45), (0.9, -0.1), (0.9, -0.6), (0, -0.05), (-0.9, -0.6), (-0.9, -0.1)]
    for i in range(1, int(length / 1.4) + 1):
        middle = i * 1.4 - 0.55
        mesh.paint(YELLOW).polygon([(x, (middle + z) * height / length + 0.01, middle + z) for x, z in arrow])
    points = [(x, y, z) for x in (-half, half) for y, z in ((0, 0), (0, length), (height, length))]
    return Thing(name, mesh, far=mesh, map_color=color).hull(points, "Metal")


def fence():
    mesh = Mesh().paint(STEEL).box((-3, 2.3, -0.04), (3, 2.4, 0.04))
    for x in (-3, 2.9):
        mesh.box((x, 0, -0.05), (x + 0.1, 2.6, 0.05), "-y")
    for i in range(1, 15):
        bar = rectangle(-3.02 + i * 0.4, 0, -2.98 + i * 0.4, 2.3)
        mesh.flat(bar).flat(bar[::-1])
    return Thing("Fence", mesh).box((-3, 0, -0.1), (3, 2.4, 0.1), "Wiremesh", FENCE_LAYER)


def graffiti_wall(name, color, tag):
    mesh = Mesh().paint(color).box((-3, 0, -0.2), (3, 2.8, 0.2), "-y +y").paint(CREAM).box((-3.1, 2.8, -0.3), (3.1, 2.95, 0.3))
    return Thing(name, mesh).add(tag, (0, 1.45, -0.2)).add(tag, (0, 1.45, 0.2), 180).box((-3, 0, -0.2), (3, 2.95, 0.2), "Brick")


def hoop():
    mesh = Mesh().paint(STEEL).cylinder(0.09, 0, 3.4, 6).paint(CREAM).box((-0.9, 2.9, -0.2), (0.9, 4, -0.1))
    mesh.paint(PINK).flat(rectangle(-0.35, 3.05, 0.35, 3.55), -0.21)
    with mesh.at((0, 3.05, -0.48)):
        mesh.paint("#ff7a29").lathe([(0.27, 0), (0.27, 0.06), (0.22, 0.06), (0.22, 0)], 8).paint(CREAM).lathe([(0.14, -0.4), (0.24, 0)], 8)
    return Thing("Hoop", mesh).post(0.1, 3.4, "Metal")


def traffic_light():
    """Its arm reaches towards -x."""
    mesh = Mesh().paint("#27506b").cylinder(0.09, 0, 5.4, 6).box((-4, 5.1, -0.05), (0, 5.22, 0.05))
    mesh.paint(YELLOW).box((-4.3, 4.85, -0.2), (-2.7, 5.45, 0.1))
    for i, (color, glow) in enumerate((("#3dffb0", 1), (INK, 0), (INK, 0))):
        mesh.paint(color, glow).flat(circle(0.2, 8, (-4 + i * 0.5, 5.15)), -0.21)
    return Thing("TrafficLight", mesh).post(0.1, 5.4, "Metal")


def railway_bridge(half_span):
    """Across the street, with a train on it."""
    mesh = Mesh().paint("#1f9e8f").box((-half_span, 6, -2), (half_span, 7.4, 2), "-x +x")
    piers = [((x - 0.35, 0, -1.6), (x + 0.35, 6, 1.6)) for x in (0.5 - half_span, half_span - 0.5)]
    for low, high in piers:
        mesh.box(low, high, "-y +y")
    mesh.paint(CREAM).box((-half_span, 7.5, -1.3), (5, 10, 1.3), "-y")
    with mesh.at((5, 7.5, 0)):
        mesh.paint("#f0333f").prism([(0, 0), (0, 2.5), (0.9, 2.3), (1.8, 0.8), (1.8, 0)], -1.3, 1.3)
    for mirror in (1, -1):
        with mesh.at(scale=(1, 1, mirror)):
            hazard_stripes(mesh, -half_span, half_span, 6, 6.45, -2.02)
            mesh.paint("#f0333f").flat(rectangle(-half_span, 7.9, 5, 8.4), -1.33)
            for i in range(7):
                mesh.paint("#35479c").flat(rectangle(-8.6 + i * 1.9, 8.65, -7.2 + i * 1.9, 9.55), -1.33)
    with mesh.at((0, 6.93, 0)):
        write(mesh.paint(CREAM, glow=0.5), "BACKSTREET", 0.55, 0.14, -2.03, step=(4.2, 0))
    thing = Thing("RailwayBridge", mesh).box((-half_span, 6, -2), (half_span, 7.4, 2), "Metal")
    for low, high in piers:
        thing.box(low, high, "Metal")
    return thing


LAMP = Thing("Lamp", street_kit.lamp()).post(0.13, 4.3, "Metal")
TREE = Thing("Tree", street_kit.tree()).post(0.18, 2.6, "Wood")
HYDRANT = Thing("Hydrant", street_kit.hydrant()).post(0.16, 0.6, "Metal")
CONE = Thing("Cone", street_kit.cone())
TAXI, COUPE, VAN = car("Taxi", YELLOW), car("Coupe", PINK), car("Van", TEAL, is_van=True)
RED_CONTAINER = container("RedContainer", "#f04a3f", "#c22f45")
BLUE_CONTAINER = container("BlueContainer", "#3f7df0", "#2f56c2", graffiti("RUSH", YELLOW, PINK, 0.8))
GREEN_CONTAINER = container("GreenContainer", "#4fc46a", "#2a9a66")
CRATE, BARRIER, DRUM, VENDING_MACHINE = crate(), barrier(), drum(), vending_machine()
FENCE, HOOP, TRAFFIC_LIGHT = fence(), hoop(), traffic_light()
