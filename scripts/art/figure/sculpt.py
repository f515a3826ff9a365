"""Smooth shapes for the figure's parts: hulls, strands, rounded blocks, and prints that lie on a hull."""

import math
from collections import namedtuple
from contextlib import contextmanager

from mesh import Mesh

from .algebra import FORWARD, ZERO, Spline, V, clamp, cos, mix, sin, smoothstep, steps
from .skeleton import BONES, Bone, place

# A paint is "#rrggbb", or one of a part's two colours, which its materials give: so one mesh serves every colouring.
Tint = namedtuple("Tint", "sub_mesh shade glow", defaults=[0])
MAIN, MAIN_DARK, ACCENT = Tint(1, "#ffffff"), Tint(1, "#b9aec9"), Tint(2, "#ffffff")
INK, COAL, WHITE, GOLD, STEEL = "#1d1530", "#352c4d", "#fffaf2", "#ffc933", "#c5cbe6"


def warm(colour):
    """A paint that glows a little, so that it doesn't turn grey in the shade: for skin and eyes."""
    return Tint(0, colour, 0.3)


SKIN = warm("#f9bf98")


def chain(bones, joints, measure):
    """Weights that pass from each bone to the next, as `measure(position)` goes through the (from, to) of a joint."""
    def weights(position):
        result, left = {}, 1
        for bone, joint in zip(bones, joints):
            passed = round(smoothstep(*joint, measure(V(*position))), 1)
            result[bone], left = left * (1 - passed), left * passed
        return {bone: share for bone, share in (result | {bones[-1]: left}).items() if share > 0.005}
    return weights


def height(position):
    return position.y


def _rounded(angle, squareness):
    """A point of an outline between a circle (2) and a square."""
    return [math.copysign(abs(value) ** (2 / squareness), value)
            for value in (round(sin(angle), 9), round(cos(angle), 9))]


def around(count):
    return steps(0, 360, count)[:-1]


class Hull:
    """A solid about y, from rows of (y, half width, half depth, z of the centre). Angle 0 is its front."""

    def __init__(self, rows, squareness=2.0):
        self.rows = sorted(rows)
        self.profile = Spline(self.rows)
        self.squareness = squareness

    def point(self, y, angle):
        width, depth, centre = self.profile(y)
        x, z = _rounded(angle, self.squareness)
        return V(x * width, y, centre + z * depth)

    def on(self, x, y, lift, facing=1):
        """The point just above its front, or with `facing` -1 its back."""
        width, depth, centre = self.profile(y)
        z = depth * (1 - min(abs(x / width), 1) ** self.squareness) ** (1 / self.squareness)
        return V(x, y, centre + facing * z) + self.normal(x, y, z, facing) * lift

    def normal(self, x, y, z, facing):
        width, depth, _ = self.profile(y)
        slope = (self.profile(y + 0.01)[1] - self.profile(y - 0.01)[1]) / 0.02
        return (V(x / width ** 2, 0, facing * z / depth ** 2).unit() - V(0, slope, 0)).unit()


class Part(Mesh):
    """The mesh of one exchangeable part, with the bones that it adds to the skeleton."""

    def __init__(self):
        super().__init__()
        self.extra_bones = {}
        self.springs = {}  # bone: the fields of its SpringBone

    def use(self, paint):
        tint = paint if isinstance(paint, Tint) else Tint(0, paint)
        return self.sub_mesh(tint.sub_mesh).paint(tint.shade, tint.glow)

    @contextmanager
    def on_bone(self, bone):
        """Within the block, all is made in the bone's space at rest, and follows it."""
        position, rotation = place(bone)
        with self.bind(bone).at(position, rotation.angles()):
            yield

    def spring_chain(self, name, parent, points, **spring):
        """Adds swinging bones from each point to the next, and binds what follows to them."""
        names = [f"{name}{i + 1}" for i in range(len(points))]
        origins = [place(parent)[0], *points]
        for bone, above, origin, point in zip(names, [parent, *names], origins, points):
            self.extra_bones[bone] = Bone(above, V(*point) - origin)
        self.springs |= {bone: spring for bone in names[:-1]}

        def weights(position):
            nearness = {bone: (V(*position) - mix(V(*start), V(*end), 0.5)).length() ** -4
                        for bone, start, end in zip(names, points, points[1:])}
            return {bone: share / sum(nearness.values()) for bone, share in nearness.items()}
        self.bind(weights)

    def declare_bones(self):
        """Those that its vertices use; call it last."""
        bones = BONES | self.extra_bones
        used = {bone for vertex in self.vertices for bone in vertex.weights or ()}
        for bone in filter(used.__contains__, bones):
            position, rotation = place(bone, bones=bones)
            self.bone(bone, position, rotation.angles())

    def skin(self, rings, paint, normal=None):
        """A smooth surface through closed rings of points. `paint` may be a function of (ring, point) numbers."""
        count = len(rings[0])
        normals = [[_grid_normal(rings, i, k) for k in range(count)] for i in range(len(rings))]
        centre = sum((point for ring in rings for point in ring), ZERO) * (1 / count / len(rings))
        outwards = sum(n.dot(point - centre) for row, ring in zip(normals, rings) for n, point in zip(row, ring)) > 0
        made = {}

        def corner(i, k, colour):
            if (i, k, colour) not in made:
                smooth = (normals[i][k] if outwards else -normals[i][k]).unit()
                made[i, k, colour] = self.vertex(rings[i][k], normal(smooth) if normal else smooth)
            return made[i, k, colour]

        for i in range(len(rings) - 1):
            for k in range(count):
                colour = paint(i, k) if callable(paint) else paint
                self.use(colour)
                after = (k + 1) % count
                corners = [corner(*at, colour) for at in ((i, k), (i, after), (i + 1, after), (i + 1, k))]
                self.face(corners if outwards else corners[::-1])

    def hull(self, hull, paint, angles=around(12), normal=None):
        """`paint` may be a function of a face's height and its angle away from the front."""
        heights = [row[0] for row in hull.rows]
        ends = [*angles[1:], 360]

        def paint_at(i, k):
            angle = (angles[k] + ends[k]) / 2
            return paint((heights[i] + heights[i + 1]) / 2, min(angle, 360 - angle))
        self.skin([[hull.point(y, angle) for angle in angles] for y in heights],
                  paint_at if callable(paint) else paint, normal)

    def block(self, centre, radii, paint, squareness=2.0, sides=8):
        """A ball, or with more squareness a box with rounded edges."""
        outlines = [_rounded(angle + 180 / sides * (squareness > 2), squareness) for angle in around(sides)]
        levels = [_rounded(angle, squareness) for angle in steps(0, 180, sides // 2 + 1)]
        self.skin([[V(*centre) + V(x * size * radii[0], y * radii[1], z * size * radii[2]) for x, z in outlines]
                   for size, y in levels], paint)

    def strand(self, rows, paint, flat_side=lambda point: FORWARD, sides=8, pieces=6):
        """A smooth tube through rows of (x, y, z, half width, half thickness). `paint` may go by the way, 0 to 1."""
        way = Spline([(i / (len(rows) - 1), *row) for i, row in enumerate(rows)])
        rings = []
        for t in steps(0, 1, pieces):
            *point, width, thickness = way(t)
            along = V(*(way(clamp(t + 0.05)) - way(clamp(t - 0.05)))[:3]).unit()
            out = flat_side(V(*point)).across(along)
            rings.append([V(*point) + out * (thickness * cos(angle)) + out.cross(along) * (width * sin(angle))
                          for angle in around(sides)])
        self.skin(rings, (lambda i, _: paint((i + 0.5) / pieces)) if callable(paint) else paint)

    def print_on(self, hull, edges, paint, lift=0.003, facing=1, normal=None):
        """A strip on a hull. Each of `edges` is a row of (x, y) points across it."""
        self.use(paint)
        grid = []
        for row in edges:
            points = [hull.on(x, y, lift, facing) for x, y in row]
            normals = [(hull.on(x, y, lift + 1, facing) - point) for (x, y), point in zip(row, points)]
            grid.append([self.vertex(point, normal(n) if normal else n) for point, n in zip(points, normals)])
        outline = [*edges[0], *(row[-1] for row in edges), *edges[-1][::-1], *(row[0] for row in edges[::-1])]
        area = sum(a[0] * b[1] - a[1] * b[0] for a, b in zip(outline, outline[1:] + outline[:1]))
        for row, after in zip(grid, grid[1:]):
            for k in range(len(row) - 1):
                corners = [row[k], row[k + 1], after[k + 1], after[k]]
                self.face(corners if area * facing >= 0 else corners[::-1])


def _grid_normal(rings, i, k):
    ring, last = rings[i], len(rings) - 1
    sideways = ring[(k + 1) % len(ring)] - ring[k - 1]
    if sideways.length() < 1e-6:  # a tip takes the mean of the ring beside it
        beside = 1 if i == 0 else i - 1
        return sum((_grid_normal(rings, beside, j) for j in range(len(ring))), ZERO) * (1 / len(ring))
    return sideways.cross(rings[min(i + 1, last)][k] - rings[max(i - 1, 0)][k])


def bands(*limits_and_paints):
    """bands(paint, limit, paint, limit, paint): the paint for a number, by the limits that it has passed."""
    paints, limits = limits_and_paints[::2], limits_and_paints[1::2]
    return lambda value, *_: paints[sum(value > limit for limit in limits)]


def outlined(rows, across=2):
    """The edges for `print_on`, from rows of (y, left x, right x)."""
    return [[(x, y) for x in steps(left, right, across)] for y, left, right in rows]
