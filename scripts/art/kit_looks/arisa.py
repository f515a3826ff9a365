"""Arisa: crescents and cherry blossom, and the blue of stopped time."""

from effects import EXPAND, FADE, FLAT, POP, RED, WHITE, derived, drawn, lasting, line, node, particles, pow_star, ring, sparks, sphere, timed

from . import GROUND, WIDE_CIRCLE, inrush, part_of_object, shell, with_statuses

CODE = "sg"
BLOSSOM, FROST = "#ff8fc8", "#4d8dff"


def petals(count, speed, radius=0.3, **more):
    return particles("Petals", "Shard", count, order=3, shape=sphere(radius), speed=speed, drag=3, gravity=0.15, size=[0.12, 0.24],
                     lifetime=[0.5, 0.9], spin=[150, 400], colors=[BLOSSOM, WHITE], look={"facing": "Tumbling"}, **more)


def screen_look(profile):
    """Effects on the finished picture, as far as the player's quality level allows them."""
    return {"Volume": {"priority": 20, "profile": profile}, "ApplyVolumeQualityLevelSettings": {}}


def cuts(angles, size):
    """Strokes across the picture, one after another."""
    return [particles(f"Cut{i}", "Spark", 1, order=4, look={"aspect": 14}, rotation=angle, size=size, lifetime=0.3, startDelay=i * 0.05,
                      sizeOverLife=POP) for i, angle in enumerate(angles)]


def effects():
    crescent = particles("Arc", "Slash", 1, turn=FLAT, at=[0, 0, -0.9], look={"facing": "Object"}, size=3.6, lifetime=0.26, rotation=30, spin=-240,
                         sizeOverLife=[[0, 0.7], [0.3, 1], [1, 1.1]], colorOverLife=FADE)
    yield from with_statuses(CODE, "fx_sg_slash", timed(0.7, BLOSSOM, crescent, petals(6, [2, 5], 0.6), MoveToTarget={"speed": 26}))
    yield "fx_sg_melee", derived("base/slash", BLOSSOM)
    yield "fx_sg_ga_charge", lasting(BLOSSOM, inrush(1.3, 24, 0.08, 0.25))
    yield "fx_sg_ga_slash", derived("base/slash", RED, 1.3)
    yield "fx_sg_ga_hit", timed(0.95, RED, *cuts((40, -40), 0.34), pow_star(2), petals(16, [4, 8]))
    streak = lasting(BLOSSOM, node("Line", line("Band", 0.7, points=[[0, 0, 0], [0, 0, 1]], useWorldSpace=False)),
                     fades=True)
    streak["components"]["InOutEffect"] |= {"inEffect": {"duration": 0.01, "alpha": {"isEnabled": True, "from": 1, "to": 1}},
                                            "outTimer": {"isEnabled": True, "time": 0.25, "isOutFromStart": True}}
    yield "fx_sg_warp_line", streak
    yield "fx_sg_gs_hit", timed(1.2, RED, *cuts((20, -55, 80, -15), 0.55), pow_star(4, 0.3, startDelay=0.15), petals(44, [5, 12], startDelay=0.15))
    yield "fx_sg_gs_start", timed(0.9, FROST, ring(8, 0.5, at=GROUND), sparks(14, [8, 14], sphere(), at=[0, 1, 0]))
    # It hangs on the camera of a frozen player.
    frost = particles("Frost", "Twinkle", at=[0, 0, 1], rate=30, shape={"kind": "Circle", "radius": 0.7, "thickness": 0.4}, size=[0.1, 0.25],
                      lifetime=0.6, sizeOverLife=POP)
    rim = screen_look({"Vignette": {"intensity": 0.5, "color": FROST}})
    yield "fx_sg_gs_area_postEF", {"components": {
        "FxTint": {"color": FROST}, **rim, "InOutPostProcess": {"in": {"duration": 0.25, "curve": [[0, 0], [1, 1]]}}}, "children": [frost]}


def spawned_objects():
    """The sphere is drawn with a radius of 5 m."""
    dial = particles("Dial", "Ring", at=[0, 0.06, 0], rate=3, look={"facing": "Ground"}, size=10, lifetime=0.6, sizeOverLife=EXPAND, colorOverLife=FADE)
    hanging = particles("Petals", "Shard", rate=70, shape=sphere(4.6), speed=0.05, size=[0.07, 0.13], lifetime=0.7, rotation=[0, 360],
                        colors=[BLOSSOM, WHITE], sizeOverLife=POP)
    floor = node("Floor", drawn("@Meshes/Quad.mesh", WIDE_CIRCLE), rotation=FLAT, position=[0, 0.05, 0], scale=[10, 10, 1])
    dusk = node("Dusk", screen_look({"Vignette": {"intensity": 0.55, "color": "#141450"}}), active=False)
    yield "BulletWarpKillClient", {"components": {"BulletWarpKillClient": {"bgObject": "Dusk"}}, "children": [
        part_of_object("Sphere", lasting(FROST, shell(diameter=10), floor, dial, hanging, fades=True)), dusk]}
