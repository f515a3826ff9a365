"""One module for each gang, with its CODE and the effects() of its kit by name. Some have spawned_objects() and meshes() too.
kit_objects.py finds the modules by itself. What several gangs use is here."""

from effects import (ANY_TURN, EXPAND, FADE, POP, SWELL, UP, WHITE, comic, cone, derived, drawn, lasting, line, node, particles, pow_star,
                     puffs, ring, sphere, square, status_variants, timed)
from figure.sculpt import Part

WIDE_CIRCLE = "@Bullet/WideCircle.mat"
VOLT, DUST, NIGHT = "#ffe23d", "#d9c7a8", "#21123d"
GROUND = [0, 0.1, 0]
COOLING = [[0, WHITE], [0.6, WHITE], [1, "#ff6070"]]
# For the servers that look for their targets by queries.
WITHOUT_COLLIDER = {"template": "@Bullet/BulletObjectServer.prefab"}


def bolts(radius, size, lifetime=0.14, **more):
    return particles("Bolts", "Bolt", order=3, shape=sphere(radius), size=size, lifetime=lifetime, rotation=ANY_TURN,
                     sizeOverLife=POP, **more)


def thunder(count=0, size=9, lifetime=0.18, **more):
    """Bolts from the sky. Their middles are at the emitter."""
    return particles("Thunder", "Bolt", count, order=3, size=size, lifetime=lifetime, sizeOverLife=[[0, 1], [0.7, 1], [1, 0.8]],
                     look={"facing": "Upright", "aspect": 0.4}, **more)


def rubble(count, speed, size, radius):
    return particles("Rubble", "Shard", count, turn=UP, order=2, shape=cone(38, radius), speed=speed, gravity=2.2, size=size,
                     lifetime=[0.6, 1], spin=[200, 600], colors=["#8d7f9c", DUST])


def dust_ring(count, size, speed):
    return puffs("Dust", count, size, speed, [0.5, 0.8], {"kind": "Circle", "radius": 0.5}, turn=UP, at=[0, 0.3, 0], colors=[DUST, WHITE])


def inrush(radius, rate, size, lifetime, **more):
    """Streaks that fly to the middle."""
    return particles("Inrush", "Spark", order=2, rate=rate, shape={**sphere(radius), "thickness": 0}, speed=-radius / lifetime, size=size,
                     lifetime=lifetime, sizeOverLife=SWELL, look={"facing": "Velocity", "aspect": 5}, **more)


def flames(name, rate, shape, size, speed, lifetime, **more):
    return particles(name, "Flame", rate=rate, shape=shape, size=size, speed=speed, lifetime=lifetime,
                     **{"turn": UP, "rotation": [-14, 14], "sizeOverLife": SWELL, "colorOverLife": COOLING, **more})


def pulses(rate, size, lifetime, at=GROUND, facing="Ground", fade=FADE):
    return particles("Pulses", "Ring", at=at, rate=rate, look={"facing": facing}, size=size, lifetime=lifetime, sizeOverLife=EXPAND,
                     colorOverLife=fade)


def field_pulses(rate, radius, lifetime):
    """They are faint: they run past everyone who fights there, and the field's border stands out without them."""
    return pulses(rate, 2 * radius, lifetime, fade=[[0, "#ffffff58"], [0.55, "#ffffff58"], [1, "#ffffff00"]])


def disc(radius, height=0.08):
    return square("Disc", "@Effects/RangeCircle.mat", position=[0, height, 0], scale=[2 * radius, 2 * radius, 1])


def beam(color, width, *parts):
    """It is 1 m long, and its owner stretches it."""
    return lasting(color, node("Line", line("Band", width, points=[[0, 0, 0], [0, 0, 1]], useWorldSpace=False)), *parts, fades=True)


def shell(diameter=2):
    return node("Shell", drawn("@Fx/base/Dome.mesh", "@Effects/Dome.mat"), scale=[diameter] * 3)


def gun(code, color, scale, *tracer_parts, flash_parts=(), flash_seconds=None):
    """A muzzle flash, and a tracer with a variant for each status that a shot may carry."""
    flash = derived("base/flash", color, scale, *flash_parts)
    if flash_seconds:
        flash["components"]["DestroyTimer"] = {"duration": flash_seconds}
    yield f"fx_{code}_muzzle", flash
    yield f"fx_{code}_bullet", derived("base/tracer", color, scale, *tracer_parts)
    for suffix, variant in status_variants(f"fx_ch_{code}_00/fx_{code}_bullet"):
        yield f"fx_{code}_bullet{suffix}", variant


def redrawn(part, picture, size, **look):
    """Another picture for a part of a base effect."""
    return {"name": part, "components": {"ParticleSystem": {"size": size}, "ParticleRenderer": {"materials": comic(picture), "tiles": [1, 1], **look}}}


def swipe(color, *parts):
    """A kick or a stroke: the arc that it hits, and a gang's own mark."""
    return derived("base/slash", color, None, *parts)


def marks(picture, count, size, **more):
    """They fly out of a blow, within its arc."""
    return particles("Marks", picture, count, order=3, at=[0, 0, 0.9], shape=cone(60, 0.5), speed=[3, 6], drag=4, size=size, lifetime=[0.22, 0.34],
                     **{"rotation": ANY_TURN, "sizeOverLife": SWELL, **more})


def jab(color, *parts):
    """A punch: what it hits lies straight ahead."""
    return timed(0.4, color, pow_star(2.2, 0.2, at=[0, 0, 0.75]), ring(3.2, 0.28, "Object", at=[0, 0, 0.6]), *parts)


def part_of_object(name, effect, active=True, **in_out):
    """A lasting effect that a replica owns, and that no manager starts."""
    effect["components"]["InOutEffect"] |= {"playInWhenEnabled": True, "inactivateInsteadDestroyWhenOut": True, **in_out}
    return {"name": name, "active": active, **effect}


def with_statuses(code, name, effect):
    """The effect, and a variant for each status that an attack may carry."""
    yield name, effect
    for suffix, variant in status_variants(f"fx_ch_{code}_00/{name}"):
        yield name + suffix, variant


def sculpted(make, *arguments):
    part = Part()
    make(part, *arguments)
    return part


def model(name, mesh, children=None, spin=None, **pose):
    """A node that draws one of the meshes, like a figure. `spin` is in degrees a second."""
    components = {"MeshRenderer": {"mesh": f"@Bullet/Meshes/{mesh}.mesh", "materials": ["@Actors/Common/Figure.mat"]}}
    return node(name, components | ({"UpdateRotation": {"torque": spin}} if spin else {}), children, **pose)


def toon_model(name, mesh, **pose):
    return node(name, drawn(f"@Bullet/{mesh}.mesh", "@Materials/Toon.mat"), **pose)
