"""The parts that trucks, vans and buses share. Their noses point to +z."""

from mesh import Mesh, rectangle
from street_kit import CREAM, INK

GLASS = "#35479c"


def wheel(radius):
    mesh = Mesh()
    with mesh.at(turn=(0, 0, 90)):
        return mesh.paint(INK).cylinder(radius, -0.2, 0.2, 10).paint(CREAM).cylinder(radius / 2, -0.22, 0.22, 5)


def wheel_places(half_width, radius, axles):
    return [(side * (half_width - 0.15), radius, z) for z in axles for side in (-1, 1)]


def add_wheels(mesh, half_width, radius, axles):
    for place in wheel_places(half_width, radius, axles):
        with mesh.at(place):
            mesh.include(wheel(radius))


def profile(mesh, outline, half_width):
    """A body from its clockwise outline in z and y."""
    with mesh.at(turn=(0, -90, 0)):
        mesh.prism(outline, -half_width, half_width)


def both_sides(mesh, half_width):
    """Draw in the loop as on a wall at z = 0. It yields the sign of x that points to the nose."""
    for side in (1, -1):
        with mesh.at((side * half_width, 0, 0), turn=(0, -90 * side, 0)):
            yield side


def lights_and_bumpers(mesh, half_width, half_length):
    for yaw, color in ((180, "#fff3c4"), (0, "#ff2a4a")):
        with mesh.at(turn=(0, yaw, 0)):
            mesh.paint(INK).box((-half_width - 0.03, 0.35, -half_length - 0.12), (half_width + 0.03, 0.65, 0.3 - half_length))
            for x in (0.12 - half_width, half_width - 0.52):
                mesh.paint(color, glow=1).flat(rectangle(x, 0.8, x + 0.4, 1.08), -half_length - 0.02)
