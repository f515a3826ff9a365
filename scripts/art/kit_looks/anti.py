"""Anti: the void, for a teleport and for a shot."""

from effects import (ANY_TURN, FADE, SWELL, WHITE, derived, lasting, line, node, particles, pow_star, puffs, ring, sphere, timed, trail,
                     twinkles)

from . import WITHOUT_COLLIDER, gun, inrush, part_of_object, shell

CODE = "an"
VOID = "#b44dff"


def effects():
    star_for_others = {"name": "Star", "tag": "OtherThanManualPlayer"}  # it would fill the scope
    blast = {**ring(1.2, 0.2, "Object"), "name": "Blast", "tag": "OtherThanManualPlayer"}
    yield from gun(CODE, "#7dffd0", 2, node("Trail", {"TrailRenderer": trail(0.34, 0.5)}), flash_parts=[star_for_others, blast])
    yield "fx_an_ga_line", lasting(VOID, node("Line", line("Band", 0.22, points=[[0, 0, 0], [0, 0, 0]])), fades=True)
    yield "fx_an_ga_vanish", timed(0.7, VOID, pow_star(2.6), puffs("Smoke", 7, [0.6, 1], [2, 4], 0.55), ring(3, 0.3, "Camera"))
    yield "fx_an_ga_travel", lasting(VOID, twinkles(sphere(0.6), (0.4, 0.7), rate=10, rateOverDistance=2.5, space="World"),
                                     node("Trail", {"TrailRenderer": trail(0.8, 0.2)}))
    yield "fx_an_gs_loaded", lasting(VOID, inrush(0.55, 16, 0.04, 0.3),
                                     particles("Ring", "Ring", rate=3, size=0.55, lifetime=0.5, colorOverLife=FADE))
    yield "fx_an_gs_gather", timed(1, VOID, inrush(2.4, 60, 0.12, 0.3, looping=False, duration=0.55),
                                   pow_star(2.4, 0.25, startDelay=0.7))
    yield "fx_an_gs_muzzle", derived("base/flash", VOID, 1.6, star_for_others)
    yield "fx_an_gs_bullet", derived("base/tracer", VOID, 2.5, node("Trail", {"TrailRenderer": trail(0.4, 0.4)}))


def spawned_objects():
    marker = lasting(VOID, particles("Ring", "Ring", rate=7, size=2.6, lifetime=0.4, colorOverLife=FADE), inrush(1.4, 24, 0.08, 0.25), grows=True)
    yield "BulletTeleportClient", {"components": {"BulletTeleportClient": {"inoutEffect": "Marker"}},
                                   "children": [{**part_of_object("Marker", marker, False), "position": [0, 0.75, 0]}]}

    core = particles("Core", "Puff", order=4, rate=16, size=[0.4, 0.5], lifetime=0.5, rotation=ANY_TURN, spin=200, sizeOverLife=SWELL,
                     colors=["#1a0b33"], shape=sphere(0.03))
    swirl = particles("Swirl", "Slash", order=1, rate=9, size=[0.8, 1.4], lifetime=0.6, rotation=ANY_TURN, spin=520,
                      sizeOverLife=[[0, 1], [1, 0.3]], colorOverLife=[[0, "#ffffff00"], [0.3, WHITE], [1, WHITE]])
    hole = lasting(VOID, shell(), core, swirl, inrush(1, 40, 0.025, 0.5), grows=True, fades=True)
    yield "BlackholeObjectClient", {"components": {"BulletBlackholeClient": {"effectTransform": "Look"}},
                                    "children": [node("Look", children=[part_of_object("Hole", hole)])]}
    yield "BlackholeObjectServer", WITHOUT_COLLIDER
