"""Electra: lightning, on her and in her wake."""

from effects import CYAN, EXPAND, FADE, cone, lasting, node, particles, pow_star, ring, sparks, sphere, timed, trail

from . import GROUND, VOLT, bolts, dust_ring, gun, inrush, marks, part_of_object, redrawn, swipe, thunder

CODE = "gl"


def rush(radius, ring_size, wake):
    """A body of lightning. What it leaves behind would hide Electra from her own camera, which follows through it."""
    colors = [VOLT, CYAN]
    left_behind = [bolts(radius, [0.85 * radius, 1.4 * radius], 0.28, rate=30, rateOverDistance=2, space="World", colors=colors),
                   particles("Front", "Ring", at=[0, 0, 0.7], rate=16, space="World", look={"facing": "Object"}, size=ring_size, lifetime=0.25,
                             sizeOverLife=EXPAND, colorOverLife=FADE),
                   node("Trail", {"TrailRenderer": wake})]
    carried = [{**bolts(0.8 * radius, [0.6, 1], 0.12, rate=44, colors=colors), "name": "Charge"},
               particles("Bow", "Ring", at=[0, 0, 0.8], rate=10, look={"facing": "Object"}, size=0.8 * ring_size, lifetime=0.2, sizeOverLife=EXPAND,
                         colorOverLife=FADE)]
    return [*({**part, "tag": "OtherThanManualPlayer"} for part in left_behind), *carried]


def effects():
    yield from gun(CODE, VOLT, 1, redrawn("Slug", "Bolt", 0.5, aspect=4), node("Trail", {"TrailRenderer": trail(0.16, 0.1)}), flash_parts=[redrawn("Star", "Bolt", 1.1)])
    yield "fx_gl_melee", swipe(VOLT, marks("Bolt", 6, [0.35, 0.6]))
    yield "fx_gl_ga_charge", lasting(VOLT, bolts(0.7, [0.35, 0.6], rate=22), inrush(1.4, 18, 0.08, 0.25))
    yield "fx_gl_ga_start", timed(0.5, VOLT, ring(3.4, 0.3, "Object", at=[0, 0.9, 0.3]), dust_ring(6, [0.5, 0.8], [4, 6]))
    yield "fx_gl_ga_rush", lasting(VOLT, *rush(0.8, 2.4, trail(0.7, 0.22)))
    yield "fx_gl_gs_slide", lasting(CYAN, *rush(1.2, 3, trail(1, 0.3)),
                                    particles("Sparks", "Spark", turn=[-155, 0, 0], at=[0, -0.3, 0.3], rate=60, space="World", shape=cone(35, 0.3),
                                              speed=[4, 9], gravity=1.5, size=0.1, lifetime=0.35, colors=[VOLT],
                                              look={"facing": "Velocity", "aspect": 4}))
    yield "fx_gl_gs_burst", timed(1, CYAN, thunder(1, 16, 0.35, at=[0, 8.5, 0], colors=[VOLT]), pow_star(7, 0.25, at=[0, 1.2, 0], colors=[VOLT]),
                                  ring(11, 0.5, at=GROUND),
                                  bolts(4.6, [1.6, 2.8], 0.2, at=[0, 1.5, 0], looping=False, duration=0.55, rate=70, colors=[VOLT, CYAN]),
                                  sparks(26, [16, 26], sphere(0.5), 0.2, (0.3, 0.55), at=[0, 1, 0]))


def spawned_objects():
    field = lasting(VOLT, bolts(0.9, [0.6, 1], rate=24, at=[0, 1, 0.4]))
    yield "ElectricTackleClient", {"components": {"BulletElectricTackleClient": {}}, "children": [part_of_object("Field", field)]}
