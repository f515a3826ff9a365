"""Smooth shapes for the figures' parts: hulls, strands, rounded blocks, slabs, and prints that lie on a hull."""

import math
from collections import namedtuple
from contextlib import contextmanager
from functools import cache

from mesh import Mesh, Vertex

from .algebra import FORWARD, RIGHT, UP, ZERO, Rotation, Spline, V, clamp, cos, mix, sin, smoothstep, steps
from .skeleton import BONES, SIDES, Bone, place

# A paint is "#rrggbb", or a Glow. It is stored in the vertices, so that one material draws a whole figure.
Glow = namedtuple("Glow", "colour strength")
INK, COAL, SLATE, WHITE, GOLD, STEEL = "#1d1530", "#352c4d", "#666a92", "#fffaf2", "#ffc933", "#c5cbe6"
LEATHER = "#8a4f35"


def warm(colour):
    """A paint that glows a little, so that it doesn't turn grey in the shade: for skin and eyes."""
    return Glow(colour, 0.3)


def lit(colour):
    return Glow(colour, 0.75)


def dark(colour, tint=(0.73, 0.68, 0.79)):
    """The colour as it is in a fold."""
    return "#" + "".join(f"{round(int(colour[i:i + 2], 16) * share):02x}" for i, share in zip((1, 3, 5), tint))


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
        self.profile = cache(Spline(self.rows))
        self.squareness = squareness

    def grown(self, gap, heights):
        """What lies `gap` above it, with rows at these heights."""
        return Hull([(y, *self.profile(y) + (gap, gap, 0)) for y in heights], self.squareness)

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
    """The mesh of one exchangeable part, with the nodes that it adds to the skeleton."""

    def __init__(self, gang=None, colours=None):
        super().__init__()
        self.gang = gang
        self.colours = colours
        self.nodes = {}  # name: Bone
        self.components = {}  # node: {component: fields}
        self.pieces = {}  # node: the Part that it carries, for what moves on a rigid model
        self._moves = []  # from the outermost space inwards: each maps a (position, normal) to the space around it

    # --- Spaces ---

    @contextmanager
    def _within(self, move, scale=(1, 1, 1)):
        self._moves.append(move)
        with super().at(scale=scale):  # which tells the faces whether they are mirrored
            yield self
        self._moves.pop()

    def at(self, position=ZERO, turn=ZERO, scale=(1, 1, 1)):
        """`scale` may be one number."""
        scale = scale if isinstance(scale, tuple) else (scale,) * 3
        rotation = Rotation.of(*turn)
        axes = list(zip(*(rotation @ axis for axis in (RIGHT, UP, FORWARD))))

        def turned(x, y, z):
            return V(*(a * x + b * y + c * z for a, b, c in axes))
        return self._within(lambda point, normal: (turned(*(p * s for p, s in zip(point, scale))) + position,
                                                   turned(*(n / s for n, s in zip(normal, scale)))), scale)

    def girth(self, rows):
        """Within the block, all is thickened about y, by rows of (y, factor for x, factor for z)."""
        factors = Spline(sorted(rows))

        def move(point, normal):
            x, z = factors(point[1])
            return V(point[0] * x, point[1], point[2] * z), V(normal[0] / x, normal[1], normal[2] / z)
        return self._within(move)

    def both_sides(self):
        """Yields "Left" and "Right"; for each, x points outwards."""
        for side, sign in SIDES:
            with self.at(scale=(sign, 1, 1)):
                yield side

    def along_z(self, x=0, y=0, z=0):
        """Within the block, y points forwards: for barrels."""
        return self.at((x, y, z), (90, 0, 0))

    @contextmanager
    def on_bone(self, bone):
        """Within the block, all is made in the bone's space at rest, and follows it."""
        position, rotation = self.place(bone)
        with self.bind(bone).at(position, rotation.angles()):
            yield

    def placed(self, position, normal=UP):
        """A (position, normal) of the present space, in the mesh's."""
        for move in reversed(self._moves):
            position, normal = move(position, normal)
        return V(*position), V(*normal).unit()

    def vertex(self, position, normal, uv=None):
        position, normal = self.placed(position, normal)
        weights = self._weights(position) if callable(self._weights) else self._weights
        weights = {weights: 1} if isinstance(weights, str) else weights
        self.vertices.append(Vertex(position, normal, self._color, uv, weights))
        return len(self.vertices) - 1

    # --- Nodes ---

    def place(self, bone):
        return place(bone, bones=BONES | self.nodes)

    def node(self, name, parent, position, angles=ZERO, **components):
        """Adds a node at a position of the present space. The parent of a rigid model's nodes is None."""
        origin, rotation = self.place(parent) if parent else (ZERO, Rotation())
        self.nodes[name] = Bone(parent, rotation.inverse() @ (self.placed(position)[0] - origin), angles)
        self.components[name] = components
        return f"**/{name}"

    def bone_chain(self, name, parent, points, components):
        """Adds a bone at each point, with `components(its number)`. Returns their names."""
        names = [f"{name}{i + 1}" for i in range(len(points))]
        for i, (bone, above, point) in enumerate(zip(names, [parent, *names], points)):
            self.node(bone, above, point, **components(i))
        return names

    def spring_chain(self, name, parent, points, **spring):
        """Adds swinging bones from each point to the next, and binds what follows to them."""
        names = self.bone_chain(name, parent, points, lambda i: {"SpringBone": spring} if i < len(points) - 1 else {})
        joints = [self.placed(point)[0] for point in points]

        def weights(position):
            nearness = [((position - mix(start, end, 0.5)).length() + 1e-4) ** -4
                        for start, end in zip(joints, joints[1:])]
            return shares(dict(zip(names, nearness)))
        self.bind(weights)

    def declare_bones(self):
        """Those that its vertices use; call it last."""
        used = {bone for vertex in self.vertices for bone in vertex.weights or ()}
        for bone in filter(used.__contains__, BONES | self.nodes):
            position, rotation = self.place(bone)
            self.bone(bone, position, rotation.angles())

    # --- Surfaces ---

    def use(self, paint):
        return self.paint(*paint) if isinstance(paint, Glow) else self.paint(paint)

    def skin(self, rings, paint, normal=None, is_closed=True, lining=None):
        """A smooth surface through rings of points. `paint` may be a function of (ring, point) numbers, which gives
        None for a hole. With a paint for its `lining`, it has an inside too."""
        count = len(rings[0])
        normals = [[_grid_normal(rings, i, k, is_closed) for k in range(count)] for i in range(len(rings))]
        centre = sum((point for ring in rings for point in ring), ZERO) * (1 / count / len(rings))
        outwards = sum(n.dot(point - centre) for row, ring in zip(normals, rings) for n, point in zip(row, ring)) > 0
        made = {}

        def corner(i, k, colour, is_front):
            if (i, k, colour, is_front) not in made:
                smooth = (normals[i][k] if is_front else -normals[i][k]).unit()
                made[i, k, colour, is_front] = self.vertex(rings[i][k], normal(smooth) if normal else smooth)
            return made[i, k, colour, is_front]

        for i in range(len(rings) - 1):
            for k in range(count if is_closed else count - 1):
                outside = paint(i, k) if callable(paint) else paint
                quad = [(i, k), (i, (k + 1) % count), (i + 1, (k + 1) % count), (i + 1, k)]
                quad = [(a, b) for (a, b), (c, d) in zip(quad, quad[1:] + quad[:1])
                        if (rings[a][b] - rings[c][d]).length() > 1e-6]
                for colour, is_front in ((outside, outwards), (lining, not outwards)):
                    if outside and colour and len(quad) > 2:
                        self.use(colour)
                        self.face([corner(*at, colour, is_front) for at in (quad if is_front else quad[::-1])])

    def hull(self, hull, paint, angles=around(12), normal=None):
        """`paint` may be a function of a face's height and its angle away from the front."""
        heights = [row[0] for row in hull.rows]
        ends = [*angles[1:], angles[0] + 360]

        def paint_at(i, k):
            angle = (angles[k] + ends[k]) / 2 % 360
            return paint((heights[i] + heights[i + 1]) / 2, min(angle, 360 - angle))
        self.skin([[hull.point(y, angle) for angle in angles] for y in heights],
                  paint_at if callable(paint) else paint, normal)

    def turned(self, profile, paint, sides=8, depth=1.0, squareness=2.0):
        """A solid about y, from rows of (y, radius)."""
        self.hull(Hull([(y, radius, radius * depth, 0) for y, radius in profile], squareness), paint,
                  [angle + 180 / sides * (squareness > 2) for angle in around(sides)])

    def drum(self, low, high, radius, paint, sides=8, lid=None):
        """A cylinder about y, whose upper end may have a paint of its own."""
        bevel = min(radius, high - low) * 0.1
        self.turned([(low, 0), (low + bevel, radius), (high - bevel, radius), *([(high, radius * 0.75)] * bool(lid)),
                     (high + 0.001, 0)], bands(paint, high, lid), sides)

    def block(self, centre, radii, paint, squareness=2.0, sides=8):
        """A ball, or with more squareness a box with rounded edges. `radii` may be one number."""
        radii = radii if isinstance(radii, tuple) else (radii,) * 3
        outlines = [_rounded(angle + 180 / sides * (squareness > 2), squareness) for angle in around(sides)]
        levels = [_rounded(angle, squareness) for angle in steps(0, 180, sides // 2 + 1)]
        self.skin([[V(*centre) + V(x * size * radii[0], y * radii[1], z * size * radii[2]) for x, z in outlines]
                   for size, y in levels], paint)

    def brick(self, centre, radii, paint, turn=ZERO):
        with self.at(centre, turn):
            self.use(paint).box(-V(*radii), radii)

    def spike(self, base, tip, radius, paint, sides=5):
        along = (V(*tip) - base).unit()
        out = V(0.1, 0.23, 1).across(along)
        self.skin([[V(*base) + (out * cos(angle) + out.cross(along) * sin(angle)) * radius for angle in around(sides)],
                   [V(*tip)] * sides], paint)

    def strand(self, rows, paint, flat_side=FORWARD, sides=6, pieces=6):
        """A smooth tube through rows of (x, y, z, half width[, half thickness]). `paint` may go by the way, 0 to 1.
        `flat_side` is the direction of its thickness, or a function of the place."""
        way = Spline([(i / (len(rows) - 1), *row, *row[3:] * (len(row) == 4)) for i, row in enumerate(rows)])
        rings = []
        for t in steps(0, 1, pieces):
            *point, width, thickness = way(t)
            along = V(*(way(clamp(t + 0.05)) - way(clamp(t - 0.05)))[:3]).unit()
            out = (flat_side(V(*point)) if callable(flat_side) else flat_side).across(along)
            rings.append([V(*point) + out * (thickness * cos(angle)) + out.cross(along) * (width * sin(angle))
                          for angle in around(sides)])
        self.skin(rings, (lambda i, _: paint((i + 0.5) / pieces)) if callable(paint) else paint)

    def ring(self, radius, thickness, paint, pieces=10, sides=4, tall=None):
        """About y. `paint` may be a function of the piece's number."""
        self.skin([[V(sin(turn), 0, cos(turn)) * (radius + thickness * sin(angle))
                    + UP * (tall or thickness) * cos(angle)
                    for angle in around(sides)] for turn in steps(0, 360, pieces)],
                  (lambda i, _: paint(i)) if callable(paint) else paint)

    def slab(self, outline, thickness, paint, edge=None):
        """A flat thing about z = 0, from any outline in x and y."""
        outline = list(outline) if _area(outline) < 0 else list(outline)[::-1]
        half = thickness / 2
        self.use(paint)
        for facing in (-1, 1):
            corners = [self.vertex((x, y, facing * half), (0, 0, facing)) for x, y in outline]
            for triangle in _triangles(outline):
                self.face([corners[i] for i in triangle[::-facing]])
        self.use(edge or paint)
        for a, b in zip(outline, outline[1:] + outline[:1]):
            self.polygon([(*a, -half), (*a, half), (*b, half), (*b, -half)])

    def side_view(self, outline, thickness, paint, edge=None):
        """A slab about x = 0, from an outline in z and y: for guns and blades."""
        with self.at(turn=(0, -90, 0)):
            self.slab(outline, thickness, paint, edge)

    def badge(self, hull, x, y, outline, paint, facing=1):
        """A slab that is pinned on a hull."""
        point = hull.on(x, y, 0.004, facing)
        normal = hull.on(x, y, 1.004, facing) - point
        with self.at(point, (-math.degrees(math.asin(normal.y)), math.degrees(math.atan2(normal.x, normal.z)), 0)):
            self.slab([(-across, up) for across, up in outline], 0.016, paint)

    def print_on(self, hull, edges, paint, lift=0.003, facing=1, normal=None):
        """A strip on a hull. Each of `edges` is a row of (x, y) points across it."""
        self.use(paint)
        grid = []
        for row in edges:
            points = [hull.on(x, y, lift, facing) for x, y in row]
            normals = [(hull.on(x, y, lift + 1, facing) - point) for (x, y), point in zip(row, points)]
            grid.append([self.vertex(point, normal(n) if normal else n) for point, n in zip(points, normals)])
        outline = [*edges[0], *(row[-1] for row in edges), *edges[-1][::-1], *(row[0] for row in edges[::-1])]
        area = _area(outline)
        for row, after in zip(grid, grid[1:]):
            for k in range(len(row) - 1):
                corners = [row[k], row[k + 1], after[k + 1], after[k]]
                self.face(corners if area * facing >= 0 else corners[::-1])


def _area(outline):
    """Twice the area; negative for a clockwise outline."""
    return sum(a[0] * b[1] - a[1] * b[0] for a, b in zip(outline, [*outline[1:], outline[0]]))


def _triangles(outline):
    """Cuts the ears off a clockwise outline, and yields each as three point numbers."""
    left = list(range(len(outline)))

    def is_ear(ear):
        a, b, c = (outline[i] for i in ear)
        return _area([a, b, c]) < 1e-9 and not any(
            all(_area([start, end, outline[i]]) < 1e-9 for start, end in ((a, b), (b, c), (c, a)))
            for i in left if i not in ear)

    while len(left) > 2:
        ear = next(filter(is_ear, ((left[i - 2], left[i - 1], left[i]) for i in range(len(left)))))
        left.remove(ear[1])
        yield ear


def _grid_normal(rings, i, k, is_closed):
    ring, last = rings[i], len(rings) - 1
    sideways = (ring[(k + 1) % len(ring)] - ring[k - 1] if is_closed
                else ring[min(k + 1, len(ring) - 1)] - ring[max(k - 1, 0)])
    if sideways.length() < 1e-6:  # a tip takes the mean of the ring beside it
        beside = 1 if i == 0 else i - 1
        return sum((_grid_normal(rings, beside, j, is_closed) for j in range(len(ring))), ZERO) * (1 / len(ring))
    return sideways.cross(rings[min(i + 1, last)][k] - rings[max(i - 1, 0)][k])


def bands(*limits_and_paints):
    """bands(paint, limit, paint, limit, paint): the paint for a number, by the limits that it has passed."""
    paints, limits = limits_and_paints[::2], limits_and_paints[1::2]
    return lambda value, *_: paints[sum(value > limit for limit in limits)]


def outlined(rows, across=2):
    """The edges for `print_on`, from rows of (y, left x, right x)."""
    return [[(x, y) for x in steps(left, right, across)] for y, left, right in rows]


def shares(amounts):
    """The two largest of {bone: amount}, as weights in tenths."""
    (first, larger), (second, smaller) = [*sorted(amounts.items(), key=lambda each: -each[1]), (None, 0)][:2]
    share = round(smaller / (larger + smaller), 1)
    return {first: 1 - share} | ({second: share} if share else {})


def mirrored_angles(*half):
    """The angles all round a hull, from those between its front and its back."""
    return [0, *half, 180, *(360 - angle for angle in reversed(half))]


def star(radius, points=5, inner=0.48):
    return [(sin(angle) * radius * (inner if i % 2 else 1), cos(angle) * radius * (inner if i % 2 else 1))
            for i, angle in enumerate(around(points * 2))]


def scaled(outline, factor):
    return [(x * factor, y * factor) for x, y in outline]


# Outlines about one metre from the middle to the top.
BOLT = [(0.45, 1), (0.12, 0.22), (0.6, 0.22), (-0.4, -1), (-0.1, -0.14), (-0.58, -0.14), (-0.15, 1)]
FLAME = [(0.1, 1), (0.35, 0.3), (0.6, 0.5), (0.7, -0.3), (0.35, -0.8), (-0.35, -0.8), (-0.7, -0.3), (-0.5, 0.35),
         (-0.25, 0.1)]
DIAMOND = [(0, 1), (0.65, 0), (0, -1), (-0.65, 0)]
