"""What weapons are made of. Each is modelled about the middle of the fist that holds it; a barrel points along z."""

from .algebra import V
from .sculpt import COAL, INK

MUZZLE = V(0, 0.105, 0.27)  # of a handgun


def grip(part, paint=COAL):
    part.brick((0, -0.01, 0), (0.02, 0.085, 0.03), paint, (12, 0, 0))


def barrel(part, y, start, end, radius, paint, x=0, sides=8):
    with part.along_z(x, y):
        part.drum(start, end, radius, paint, sides, lid=INK)


def muzzle(part, y, z, parent=None):
    """The node where shots and flashes start."""
    part.node("Muzzle", parent, (0, y, z))
