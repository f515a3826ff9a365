"""Builds .mesh files (docs/rendering.md) from faces and simple solids.

    mesh = Mesh()
    with mesh.at((0, 1, 0), turn=(0, 45, 0)):
        mesh.paint("#ff8800").box((-1, 0, -1), (1, 2, 1))
    mesh.write("Crate.mesh")

Axes and angles are the engine's: x right, y up, z forward; (pitch, yaw, roll) in degrees. Seen from its front, a face
runs clockwise.
"""

import math
from collections import namedtuple
from contextlib import contextmanager
from pathlib import Path

Vertex = namedtuple("Vertex", "position normal color uv weights")


def add(a, b):
    return tuple(x + y for x, y in zip(a, b))


def subtract(a, b):
    return tuple(x - y for x, y in zip(a, b))


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def normalized(vector):
    length = math.hypot(*vector) or 1
    return tuple(x / length for x in vector)


def turned(vector, angles):
    """About z, then x, then y."""
    result = list(vector)
    for axis in (2, 0, 1):
        sine, cosine = math.sin(math.radians(angles[axis])), math.cos(math.radians(angles[axis]))
        i, j = (axis + 1) % 3, (axis + 2) % 3
        result[i], result[j] = result[i] * cosine - result[j] * sine, result[i] * sine + result[j] * cosine
    return tuple(result)


def mixed(color, other, share):
    """The "#rrggbb" colour that has such a share of the other one."""
    ends = [[int(each[i:i + 2], 16) for i in (1, 3, 5)] for each in (color, other)]
    return "#" + "".join(f"{round(a + (b - a) * share):02x}" for a, b in zip(*ends))


def circle(radius, sides=12, centre=(0, 0)):
    """A clockwise outline, for `flat` and `prism`."""
    angles = (math.tau * i / sides for i in range(sides))
    return [(centre[0] + radius * math.sin(angle), centre[1] + radius * math.cos(angle)) for angle in angles]


def rectangle(left, bottom, right, top):
    return [(left, bottom), (left, top), (right, top), (right, bottom)]


def _numbers(values, digits=3):
    texts = (f"{round(value, digits) + 0.0:g}" for value in values)
    return " ".join(text.replace("0.", ".", 1) if text.lstrip("-").startswith("0.") else text for text in texts)


class Mesh:
    def __init__(self):
        self.vertices = []
        self.faces = []  # each a list of vertex numbers
        self.bones = {}  # name: (position, angles) at rest, in the mesh's space
        self.shapes = {}  # name: {vertex number: how far it moves}
        self._color = None
        self._weights = None
        self._spaces = []

    # --- What holds for all that follows ---

    def paint(self, color, glow=0.0):
        """`color` is "#rrggbb". The toon shader lets a vertex glow by what its alpha lacks."""
        self._color = color + (f"{round(255 * (1 - glow)):02x}" if glow else "")
        return self

    def bone(self, name, position, angles=(0, 0, 0)):
        self.bones[name] = (position, angles)

    def bind(self, weights):
        """A bone's name, {name: weight}, or a function that gives either for a position in the mesh's space."""
        self._weights = weights
        return self

    @contextmanager
    def at(self, position=(0, 0, 0), turn=(0, 0, 0), scale=(1, 1, 1)):
        """Within the block, all is scaled, turned and moved. A negative scale mirrors."""
        self._spaces.append((position, turn, scale))
        yield self
        self._spaces.pop()

    @contextmanager
    def shape(self, name, move):
        """What is made within the block takes part in a blend shape: `move(position)` is how far a vertex goes."""
        first = len(self.vertices)
        yield self
        moves = self.shapes.setdefault(name, {})
        moves.update({i: move(self.vertices[i].position) for i in range(first, len(self.vertices))})

    # --- Faces ---

    def vertex(self, position, normal, uv=None):
        for offset, angles, scale in reversed(self._spaces):
            position = add(turned([x * s for x, s in zip(position, scale)], angles), offset)
            normal = turned([x / s for x, s in zip(normal, scale)], angles)
        weights = self._weights(position) if callable(self._weights) else self._weights
        weights = {weights: 1} if isinstance(weights, str) else weights
        self.vertices.append(Vertex(position, normalized(normal), self._color, uv, weights))
        return len(self.vertices) - 1

    def face(self, corners):
        """Of vertex numbers. It becomes a fan around the first."""
        is_mirrored = math.prod(math.prod(scale) for _, _, scale in self._spaces) < 0
        self.faces.append([corners[0], *reversed(corners[1:])] if is_mirrored else list(corners))

    def polygon(self, points, uvs=None):
        normal = cross(subtract(points[1], points[0]), subtract(points[2], points[0]))
        self.face([self.vertex(point, normal, uv) for point, uv in zip(points, uvs or [None] * len(points))])
        return self

    def flat(self, outline, z=0, uvs=None):
        """An outline in x and y, which faces -z."""
        return self.polygon([(x, y, z) for x, y in outline], uvs)

    def floor(self, outline, y=0):
        """An outline in x and z, which faces up."""
        return self.polygon([(x, y, z) for x, z in outline])

    def include(self, other):
        """Adds the faces of a rigid mesh with their own colours."""
        first, color = len(self.vertices), self._color
        for vertex in other.vertices:
            self._color = vertex.color
            self.vertex(vertex.position, vertex.normal, vertex.uv)
        self._color = color
        for face in other.faces:
            self.face([first + corner for corner in face])
        return self

    # --- Solids ---

    def beam(self, start, end, thickness):
        """A square bar without ends."""
        x, y, z = subtract(end, start)
        half = thickness / 2
        with self.at(start, turn=(-math.degrees(math.atan2(y, math.hypot(x, z))), math.degrees(math.atan2(x, z)), 0)):
            return self.box((-half, -half, 0), (half, half, math.dist(start, end)), "-z +z")

    def box(self, low, high, without=""):
        """`without` names the faces that nobody will see, such as "-y +z"."""
        for axis, letter in enumerate("xyz"):
            i, j = (axis + 1) % 3, (axis + 2) % 3
            for sign, side in (("-", low), ("+", high)):
                if sign + letter in without:
                    continue
                corners = [{axis: side[axis], i: a, j: b} for a, b in rectangle(low[i], low[j], high[i], high[j])]
                points = [(corner[0], corner[1], corner[2]) for corner in corners]
                self.polygon(points if sign == "-" else points[::-1])
        return self

    def prism(self, outline, front, back):
        """A clockwise outline in x and y, drawn out along z."""
        self.flat(outline, front).flat(outline[::-1], back)
        for a, b in zip(outline, outline[1:] + outline[:1]):
            self.polygon([(*a, front), (*a, back), (*b, back), (*b, front)])
        return self

    def lathe(self, profile, sides=10):
        """A smooth surface around y, from (radius, height) pairs that go upwards. A pair given twice is a sharp edge."""
        rings = []
        for i, (radius, height) in enumerate(profile):
            outwards, upwards = subtract(profile[min(i + 1, len(profile) - 1)], profile[max(i - 1, 0)])
            normal = (upwards, -outwards) if radius else (0, -outwards)
            ring = circle(1, sides)
            rings.append([self.vertex((x * radius, height, z * radius), (x * normal[0], normal[1], z * normal[0]))
                          for x, z in ring])
        for i in range(len(rings) - 1):
            if profile[i] != profile[i + 1]:
                for k in range(sides):
                    self.face([rings[i][k - 1], rings[i][k], rings[i + 1][k], rings[i + 1][k - 1]])
        return self

    def cylinder(self, radius, bottom, top, sides=10):
        return self.lathe([(0, bottom), *[(radius, bottom)] * 2, *[(radius, top)] * 2, (0, top)], sides)

    def ball(self, centre, radii, sides=10):
        """`radii` is one number, or one for each axis."""
        steps = sides // 2 + 1
        angles = [math.pi * i / steps for i in range(steps + 1)]
        with self.at(centre, scale=radii if isinstance(radii, tuple) else (radii,) * 3):
            return self.lathe([(round(math.sin(angle), 6), -math.cos(angle)) for angle in angles], sides)

    @property
    def top(self):
        return max(vertex.position[1] for vertex in self.vertices)

    # --- The file ---

    def write(self, path):
        lines = [f"bone {name} {_numbers(position)} {_numbers(angles)}" for name, (position, angles) in self.bones.items()]
        writer = _VertexWriter(self, lines)
        lines.append("submesh")
        for face in self.faces:
            writer.write_face(face)
        for name, moves in self.shapes.items():
            lines.append(f"shape {name}")
            lines += [f"d {writer.numbers[i]} {_numbers(move)}" for i, move in moves.items() if any(move)]
        Path(path).parent.mkdir(parents=True, exist_ok=True)
        Path(path).write_text("# Made by a script: change that, not this.\n" + "\n".join(lines) + "\n")


class _VertexWriter:
    """Writes each vertex before the first face that has it, and of its properties only those that change."""

    def __init__(self, mesh, lines):
        self.mesh = mesh
        self.lines = lines
        self.numbers = {}  # from the mesh's numbers to the file's
        self.holding = {}

    def write_face(self, face):
        new = [corner for corner in face if corner not in self.numbers]
        for corner in new:
            self.numbers[corner] = len(self.numbers)
            self.write_vertex(self.mesh.vertices[corner])
        self.lines.append("f" if new == face else "f " + " ".join(str(self.numbers[corner]) for corner in face))

    def write_vertex(self, vertex):
        self.hold("n", _numbers(vertex.normal, 2))
        self.hold("c", vertex.color)
        if vertex.weights:
            bones = list(self.mesh.bones)
            self.hold("w", " ".join(f"{bones.index(name)} {_numbers([weight], 2)}"
                                    for name, weight in vertex.weights.items() if weight > 0))
        self.lines.append("v " + _numbers((*vertex.position, *(vertex.uv or ()))))

    def hold(self, kind, text):
        if text and self.holding.get(kind) != text:
            self.holding[kind] = text
            self.lines.append(f"{kind} {text}")
