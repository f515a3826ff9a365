"""Vectors, rotations and splines, with the engine's axes and angles."""

import bisect
import math


class V(tuple):
    """A vector of any length."""

    def __new__(cls, *values):
        return super().__new__(cls, values)

    def __add__(self, other):
        return V(*(a + b for a, b in zip(self, other)))

    def __sub__(self, other):
        return V(*(a - b for a, b in zip(self, other)))

    def __mul__(self, factor):
        return V(*(a * factor for a in self))

    def __neg__(self):
        return self * -1

    x = property(lambda self: self[0])
    y = property(lambda self: self[1])
    z = property(lambda self: self[2])

    def dot(self, other):
        return sum(a * b for a, b in zip(self, other))

    def cross(self, other):
        return V(*(self[i - 2] * other[i - 1] - self[i - 1] * other[i - 2] for i in range(3)))

    def length(self):
        return math.sqrt(self.dot(self))

    def unit(self):
        return self * (1 / (self.length() or 1))

    def across(self, axis):
        """Its direction at a right angle to the unit vector `axis`."""
        return (self - axis * self.dot(axis)).unit()


ZERO, RIGHT, UP, FORWARD = V(0, 0, 0), V(1, 0, 0), V(0, 1, 0), V(0, 0, 1)


def sin(degrees):
    return math.sin(math.radians(degrees))


def cos(degrees):
    return math.cos(math.radians(degrees))


def clamp(value, low=0.0, high=1.0):
    return min(max(value, low), high)


def mix(a, b, share):
    return a + (b - a) * share


def smoothstep(low, high, value):
    t = clamp((value - low) / (high - low))
    return t * t * (3 - 2 * t)


def steps(first, last, count):
    """`count` + 1 evenly spaced numbers."""
    return [mix(first, last, i / count) for i in range(count + 1)]


class Rotation:
    """A unit quaternion. `a @ b` applies b first; `a @ vector` turns the vector."""

    def __init__(self, lanes=(0, 0, 0, 1)):
        self.lanes = V(*lanes).unit()

    @staticmethod
    def about(axis, degrees):
        return Rotation((*(axis * sin(degrees / 2)), cos(degrees / 2)))

    @staticmethod
    def of(pitch=0, yaw=0, roll=0):
        return Rotation.about(UP, yaw) @ Rotation.about(RIGHT, pitch) @ Rotation.about(FORWARD, roll)

    @staticmethod
    def with_axes(right, up):
        return Rotation.of(*_angles(right, right.cross(up)))

    def inverse(self):
        return Rotation((*-V(*self.lanes[:3]), self.lanes[3]))

    def __matmul__(self, other):
        axis, w = V(*self.lanes[:3]), self.lanes[3]
        if not isinstance(other, Rotation):
            twice = axis.cross(other) * 2
            return twice * w + other + axis.cross(twice)
        other_axis, other_w = V(*other.lanes[:3]), other.lanes[3]
        return Rotation((*(other_axis * w + axis * other_w + axis.cross(other_axis)),
                         w * other_w - axis.dot(other_axis)))

    def angles(self):
        return _angles(self @ RIGHT, self @ FORWARD)


def _angles(right, forward):
    pitch = math.degrees(math.atan2(-forward.y, math.hypot(forward.x, forward.z)))
    yaw = math.degrees(math.atan2(forward.x, forward.z)) if abs(forward.y) < 1 - 1e-9 else 0
    unrolled = Rotation.of(pitch, yaw)
    return V(pitch, yaw, math.degrees(math.atan2(right.dot(unrolled @ UP), right.dot(unrolled @ RIGHT))))


def hermite(start, start_slope, end, end_slope, t):
    rest = 1 - t
    return (start * (1 + 2 * t) + start_slope * t) * (rest * rest) + (end * (3 - 2 * t) - end_slope * rest) * (t * t)


class Spline:
    """A smooth way through rows of (time, number, ...). It never overshoots, so what two rows agree on stands still."""

    def __init__(self, rows, rests_at_ends=False):
        self.times = [row[0] for row in rows]
        self.values = [V(*row[1:]) for row in rows]
        chords = [(self.values[i + 1] - self.values[i]) * (1 / (self.times[i + 1] - self.times[i]))
                  for i in range(len(rows) - 1)]
        inner = [V(*(2 * a * b / (a + b) if a * b > 0 else 0 for a, b in zip(*pair)))
                 for pair in zip(chords, chords[1:])]
        at_ends = 0 if rests_at_ends else 1
        self.slopes = [chords[0] * at_ends, *inner, chords[-1] * at_ends]

    def __call__(self, time):
        i = clamp(bisect.bisect(self.times, time) - 1, 0, len(self.times) - 2)
        span = self.times[i + 1] - self.times[i]
        return hermite(self.values[i], self.slopes[i] * span, self.values[i + 1], self.slopes[i + 1] * span,
                       clamp((time - self.times[i]) / span))
