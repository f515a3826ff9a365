"""What all streets share: the palette, block letters, and small things for the pavement."""

import math

from mesh import Mesh, add, circle, rectangle, turned

INK, CREAM, PINK, YELLOW, TEAL = "#2a2440", "#fff1d6", "#ff3d7f", "#ffc933", "#17c3b2"
STOREY, GROUND_FLOOR, KERB = 2.6, 3.4, 0.14

# Each letter is some lines in a box of 2 by 4.
LETTERS = {
    "!": [[(1, 4), (1, 1.6)], [(1, 0.1), (1, 0)]],
    " ": [],
    "$": [[(2, 3.3), (0.6, 3.5), (0, 2.7), (2, 1.4), (1.4, 0.5), (0, 0.7)], [(1, 4.2), (1, -0.2)]],
    "7": [[(0, 4), (2, 4), (0.7, 0)]],
    "A": [[(0, 0), (1, 4), (2, 0)], [(0.4, 1.2), (1.6, 1.2)]],
    "B": [[(0, 0), (0, 4), (1.4, 4), (1.8, 3.1), (0.7, 2.1), (2, 1.2), (1.5, 0), (0, 0)]],
    "C": [[(2, 3.6), (0.7, 4), (0, 3), (0, 1), (0.7, 0), (2, 0.4)]],
    "D": [[(0, 0), (0, 4), (1.2, 4), (2, 3), (2, 1), (1.2, 0), (0, 0)]],
    "E": [[(2, 0), (0, 0), (0, 4), (2, 4)], [(0, 2), (1.5, 2)]],
    "F": [[(0, 0), (0, 4), (2, 4)], [(0, 2), (1.5, 2)]],
    "G": [[(2, 3.7), (0.7, 4), (0, 3), (0, 0.8), (0.7, 0), (2, 0.2), (2, 1.9), (1.2, 1.9)]],
    "H": [[(0, 0), (0, 4)], [(2, 0), (2, 4)], [(0, 2), (2, 2)]],
    "I": [[(1, 0), (1, 4)], [(0.3, 0), (1.7, 0)], [(0.3, 4), (1.7, 4)]],
    "J": [[(2, 4), (2, 0.6), (1.2, 0), (0, 0.5)]],
    "K": [[(0, 0), (0, 4)], [(2, 4), (0.2, 2), (2, 0)]],
    "L": [[(0, 4), (0, 0), (2, 0)]],
    "M": [[(0, 0), (0, 4), (1, 1.8), (2, 4), (2, 0)]],
    "N": [[(0, 0), (0, 4), (2, 0), (2, 4)]],
    "O": [[(1, 0), (0, 0.7), (0, 3.3), (1, 4), (2, 3.3), (2, 0.7), (1, 0)]],
    "P": [[(0, 0), (0, 4), (1.5, 4), (2, 3), (1.5, 1.8), (0, 1.8)]],
    "R": [[(0, 0), (0, 4), (1.5, 4), (2, 3), (0.3, 1.9), (2, 0)]],
    "S": [[(2, 3.8), (0.6, 4), (0, 2.9), (2, 1.3), (1.4, 0), (0, 0.2)]],
    "T": [[(0, 4), (2, 4)], [(1, 4), (1, 0)]],
    "U": [[(0, 4), (0, 0.7), (1, 0), (2, 0.7), (2, 4)]],
    "V": [[(0, 4), (1, 0), (2, 4)]],
    "W": [[(0, 4), (0.3, 0), (1, 2.2), (1.7, 0), (2, 4)]],
    "X": [[(0, 0), (2, 4)], [(0, 4), (2, 0)]],
    "Y": [[(0, 4), (1, 2), (2, 4)], [(1, 2), (1, 0)]],
    "Z": [[(0, 4), (2, 4), (0, 0), (2, 0)]],
}


def write(mesh, text, height, thickness, z, step=(2.9, 0)):
    """Block letters that face -z, around the origin."""
    unit = height / 4
    for i, letter in enumerate(text):
        shift = i - (len(text) - 1) / 2
        for line in LETTERS[letter]:
            points = [((x - 1 + shift * step[0]) * unit, (y - 2 + shift * step[1]) * unit) for x, y in line]
            for a, b in zip(points, points[1:]):
                half = thickness / 2
                with mesh.at((*a, z), turn=(0, 0, math.degrees(math.atan2(b[1] - a[1], b[0] - a[0])))):
                    length, tip = math.dist(a, b), half * 0.9
                    mesh.flat([(0, half), (length, half), (length + tip, 0), (length, -half), (0, -half), (-tip, 0)])


def burst(mesh, radii, z, spikes=11):
    rim = [(x * radii[0] * (0.7 if i % 2 else 1), y * radii[1] * (0.7 if i % 2 else 1))
           for i, (x, y) in enumerate(circle(1, spikes * 2))]
    mesh.flat([(0, 0), *rim, rim[0]], z)


def window(glass, glow):
    mesh = Mesh().paint(CREAM).box((-0.52, 0, -0.07), (0.52, 1.5, 0), "+z").box((-0.64, -0.1, -0.18), (0.64, 0, 0), "+z")
    mesh.paint(glass, glow)
    for left in (-0.43, 0.03):
        mesh.flat(rectangle(left, 0.08, left + 0.4, 0.92), -0.075).flat(rectangle(left, 0.98, left + 0.4, 1.41), -0.075)
    return mesh.paint("#bfe6ff", glow).flat([(-0.43, 0.3), (-0.43, 0.55), (-0.03, 0.9), (-0.03, 0.65)], -0.08)


def shop_front(mesh, width, stripe):
    """Along +x from the origin, facing -z."""
    shop_window(mesh, width)
    striped_awning(mesh, width, stripe)


def shop_window(mesh, width):
    mesh.paint(INK).box((0.3, KERB, -0.06), (width - 0.3, 2.5, 0), "+z -y")
    panes = round(width / 1.3)
    pane = (width - 0.7) / panes
    mesh.paint("#ffcf70", glow=0.9)
    for i in range(panes):
        mesh.flat(rectangle(0.4 + i * pane, 0.8, 0.3 + (i + 1) * pane, 2.4), -0.07)
    mesh.paint("#f08a3c", glow=0.7)
    for i in range(panes):  # the counter and its bowls, seen through the glass
        left = 0.4 + i * pane
        mesh.flat(rectangle(left, 0.8, left + pane - 0.1, 1.15), -0.072)
        for x in (left + 0.3, left + pane - 0.45):
            mesh.flat([(x - 0.07, 1.15), (x - 0.16, 1.31), (x + 0.16, 1.31), (x + 0.07, 1.15)], -0.072)


def striped_awning(mesh, width, stripe):
    stripes = round(width / 0.45)
    for i in range(stripes):
        left, right = (0.15 + (width - 0.3) * k / stripes for k in (i, i + 1))
        mesh.paint(CREAM if i % 2 else stripe)
        slope = [(left, 2.55, -1), (left, 3.15, 0), (right, 3.15, 0), (right, 2.55, -1)]
        mesh.polygon(slope).polygon(slope[::-1])
        mesh.flat([(left, 2.38), (left, 2.55), (right, 2.55), (right, 2.38), ((left + right) / 2, 2.29)], -1)


def lamp():
    mesh = Mesh().paint("#27506b").lathe([(0.13, 0), (0.13, 0.6), (0.06, 0.8), (0.045, 4.3), (0, 4.35)], 8)
    mesh.box((-0.9, 4.15, -0.03), (0, 4.22, 0.03))
    with mesh.at((-0.9, 3.95, 0)):
        mesh.lathe([(0, 0), (0.3, 0), (0.3, 0), (0.16, 0.18), (0, 0.24)], 8)
        return mesh.paint("#fff3c4", glow=1).ball((0, -0.03, 0), 0.15, 8)


def cone():
    mesh = Mesh().paint(INK).box((-0.2, 0, -0.2), (0.2, 0.05, 0.2), "-y")
    mesh.paint("#ff7a29").lathe([(0.16, 0.05), (0.115, 0.26)]).lathe([(0.085, 0.4), (0.04, 0.62), (0, 0.63)])
    return mesh.paint(CREAM).lathe([(0.115, 0.26), (0.085, 0.4)])


def hydrant():
    mesh = Mesh().paint("#f0333f").cylinder(0.18, 0, 0.07).cylinder(0.12, 0, 0.58).ball((0, 0.58, 0), 0.15, 8)
    with mesh.at((0, 0.4, 0), turn=(0, 0, 90)):
        return mesh.paint(YELLOW).cylinder(0.06, -0.2, 0.2, 6)


def tree():
    mesh = Mesh().paint("#7a4a3c").lathe([(0.16, 0), (0.1, 2.6)], 6).paint("#5cc457")
    for i in range(4):
        mesh.ball(add(turned((0.55, 0, 0), (0, i * 95, 0)), (0, 2.9 + i * 0.12, 0)), 0.75, 8)
    return mesh.paint("#86d95e").ball((0, 3.75, 0), 0.8, 8)


def bunting(flags=18, span=10.2):
    """Across the road, from the origin towards -x."""
    mesh = Mesh()
    points = [(-span * i / flags, -3.2 * (i / flags) * (1 - i / flags)) for i in range(flags + 1)]
    for i, (right, left) in enumerate(zip(points, points[1:])):
        mesh.paint(INK).flat([left, add(left, (0, 0.03)), add(right, (0, 0.03)), right])
        mesh.paint([PINK, YELLOW, TEAL, CREAM][i % 4], glow=0.35)
        mesh.flat([left, right, ((left[0] + right[0]) / 2, left[1] - 0.55)])
    return mesh
