"""One module for each gang. Each has its CODE, and gives its effects(), spawned_objects() and meshes() by name."""

from effects import node, status_variants
from figure.sculpt import Part

WIDE_CIRCLE = "@Bullet/WideCircle.mat"


def sculpted(make, *arguments):
    part = Part()
    make(part, *arguments)
    return part


def model(name, mesh, children=None, spin=None, **pose):
    """A node that draws one of the meshes, like a figure. `spin` is in degrees a second."""
    components = {"MeshRenderer": {"mesh": f"@Bullet/Meshes/{mesh}.mesh", "materials": ["@Actors/Common/Figure.mat"]}}
    return node(name, components | ({"UpdateRotation": {"torque": spin}} if spin else {}), children, **pose)


def with_statuses(code, name, effect):
    """The effect, and a variant for each status that an attack may carry."""
    yield name, effect
    for suffix, variant in status_variants(f"fx_ch_{code}_00/{name}"):
        yield name + suffix, variant
