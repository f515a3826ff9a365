#!/usr/bin/env python3
"""Makes the effects and the spawned objects of Electra, Diesel, Anti and Judgement. See docs/gangs.md."""

from effects import (ANY_TURN, CYAN, EXPAND, FADE, GOLD, ORANGE, POP, RED, SWELL, UP, WHITE, comic, cone, derived, drawn,
                     lasting, line, node, particles, pow_star, puffs, ring, save, sparks, sphere, status_variants, timed, trail, twinkles)

VOLT, VOID, DUST, LAW = "#ffe23d", "#b44dff", "#d9c7a8", "#4da6ff"
GROUND = [0, 0.1, 0]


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


def electra():
    yield from gun("gl", VOLT, 1, redrawn("Slug", "Bolt", 0.5, aspect=4), node("Trail", {"TrailRenderer": trail(0.16, 0.1)}), flash_parts=[redrawn("Star", "Bolt", 1.1)])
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


def diesel():
    casings = particles("Casings", "Shard", 2, turn=[-55, 80, 0], at=[0, 0, -0.5], space="World", shape=cone(18), speed=[2.5, 4], gravity=1.3,
                        size=[0.09, 0.13], lifetime=0.45, spin=[500, 900], colors=[GOLD])
    yield from gun("ds", ORANGE, 1.5, flash_parts=[casings], flash_seconds=0.5)
    yield "fx_ds_melee", jab(ORANGE, marks("Shard", 7, [0.14, 0.26], gravity=1.5, colors=[DUST]))
    yield "fx_ds_ga_charge", lasting(ORANGE, inrush(1.1, 26, 0.1, 0.22), particles("Star", "Burst", order=3, rate=14, size=[0.5, 0.75],
                                                                                   lifetime=0.12, rotation=ANY_TURN))
    yield "fx_ds_ga_smoke_stay", timed(0.9, WHITE, dust_ring(10, [0.7, 1.1], [5, 7]), ring(4, 0.35, at=GROUND))
    yield "fx_ds_ga_smoke_follow", timed(1.5, ORANGE, particles("Puffs", "Puff", looping=False, duration=0.85, rate=26, space="World",
                                                                shape=sphere(0.25), size=[0.35, 0.55], lifetime=0.35, sizeOverLife=SWELL,
                                                                colors=[ORANGE, WHITE]))
    # Its weapon scales it across, from a radius of 10 m. The particles keep their own size.
    blow = node("Blow", children=[pow_star(4, 0.22, at=[0, 0.8, 0], colors=[VOLT]), ring(7.2, 0.4, at=GROUND),
                                  rubble(14, [6, 11], [0.25, 0.55], 1.4), dust_ring(12, [0.9, 1.4], [11, 15])], scale=[2.78, 1, 2.78])
    yield "fx_ds_ga_attack", timed(1.1, ORANGE, blow)
    yield "fx_ds_gs_punch", timed(1.4, ORANGE, pow_star(10, 0.42, at=[0, 1.8, 0.8], colors=[VOLT]),
                                  ring(16, 0.55, at=GROUND, bursts=[{"count": 1}, {"time": 0.14, "count": 1}], duration=0.2),
                                  particles("Spikes", "Spark", 40, turn=UP, at=[0, 0.5, 0], shape=cone(22, 5.5), speed=[10, 20], drag=4, size=[0.5, 0.9],
                                            lifetime=[0.4, 0.6], colors=[ORANGE, VOLT], look={"facing": "Velocity", "aspect": 6}),
                                  rubble(36, [8, 15], [0.4, 0.95], 4.5), dust_ring(22, [1.6, 2.4], [26, 36]))


def anti():
    star_for_others = {"name": "Star", "tag": "OtherThanManualPlayer"}  # it would fill the scope
    blast = {**ring(1.2, 0.2, "Object"), "name": "Blast", "tag": "OtherThanManualPlayer"}
    yield from gun("an", "#7dffd0", 2, node("Trail", {"TrailRenderer": trail(0.34, 0.5)}), flash_parts=[star_for_others, blast])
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


def judgement():
    smoke = particles("Smoke", "Puff", 2, space="World", shape=cone(25), speed=[1, 2.5], force=[0, 3, 0], size=[0.3, 0.5], lifetime=0.45, sizeOverLife=SWELL,
                      colors=[WHITE])
    yield from gun("pm", LAW, 1.7, node("Trail", {"TrailRenderer": trail(0.2, 0.16)}), flash_parts=[smoke], flash_seconds=0.5)
    yield "fx_pm_melee", jab(LAW, marks("Coin", 4, [0.25, 0.35], colors=[GOLD]))
    yield "fx_pm_ga_charge", lasting(GOLD, particles("Whirl", "Slash", rate=9, size=1.1, lifetime=0.2, rotation=ANY_TURN, spin=900,
                                                     sizeOverLife=1, colorOverLife=FADE))
    yield "fx_pm_ga_chain", lasting(GOLD, node("Line", line("Chevron", 0.85, tileLength=0.55, points=[[0, 0, 0], [0, 0, 0]])),
                                    particles("Cuff", "Ring", rate=16, size=2.3, lifetime=0.12, sizeOverLife=1),
                                    particles("Shine", "Burst", rate=14, size=[1.2, 1.6], lifetime=0.1, rotation=ANY_TURN), fades=True)
    yield "fx_pm_ga_hit", timed(0.7, GOLD, pow_star(3.6, 0.24), sparks(16, [8, 14], sphere(), 0.18), ring(4.6, 0.35, "Camera"),
                                particles("Cuffs", "Ring", 2, look={"facing": "Ground"}, shape=sphere(0.3), size=2.6, lifetime=0.6))
    yield "fx_pm_gs_start", timed(0.7, LAW, ring(9, 0.45, at=GROUND), dust_ring(12, [0.7, 1.1], [12, 16]), pow_star(3.5, at=[0, 1.2, 0]))
    yield "fx_pm_gs_barrier_hit", derived("battle_common/fx_gs_barrier", LAW, 1.3)
    shards = particles("Shards", "Hexagon", 26, shape={**sphere(3), "thickness": 0}, speed=[3, 7], gravity=1.2, size=[0.5, 0.9],
                       lifetime=[0.5, 0.8], spin=[150, 400], look={"facing": "Tumbling"})
    yield "fx_pm_gs_barrier_break", timed(0.9, RED, shards)


def part_of_object(name, effect, active=True, **in_out):
    """A lasting effect that a replica owns, and that no manager starts."""
    effect["components"]["InOutEffect"] |= {"playInWhenEnabled": True, "inactivateInsteadDestroyWhenOut": True, **in_out}
    return {"name": name, "active": active, **effect}


def shell(diameter=2):
    return node("Shell", drawn("@Fx/base/Dome.mesh", "@Effects/Dome.mat"), scale=[diameter] * 3)


def dome_look(name, color, rate, grows):
    cells = particles("Cells", "Hexagon", rate=rate, shape={**sphere(1), "thickness": 0}, size=[0.18, 0.28], lifetime=0.6, sizeOverLife=SWELL)
    floor = particles("Ring", "Ring", at=[0, -0.24, 0], rate=2.8, look={"facing": "Ground"}, size=1.95, lifetime=0.6, sizeOverLife=EXPAND,
                      colorOverLife=FADE)
    # His badge circles the dome, below its owner's camera.
    badges = [particles(f"Badge{i}", "Coin", at=[x, -0.1, z], order=2, rate=10, size=0.2, lifetime=0.15, sizeOverLife=1, colors=[GOLD])
              for i, (x, z) in enumerate(((1, 0), (0, 1), (-1, 0), (0, -1)))]
    look = lasting(color, shell(), cells, floor, node("Orbit", {"UpdateRotation": {"torque": [0, 110, 0]}}, badges), grows=True, fades=True)
    phases = look["components"]["InOutEffect"]
    if not grows:
        phases["inEffect"] = {"duration": 0.01, "alpha": {"isEnabled": True, "from": 1, "to": 1}}
    broken = {"duration": 0.12, "alpha": {"isEnabled": True, "from": 1, "to": 0},
              "otherEffectEvents": [{"name": "Fx/fx_ch_pm_00/fx_pm_gs_barrier_break", "isRelativeInitialParent": False}]}
    return part_of_object(name, look, False, outEffects=[*phases["outEffects"], broken])


def spawned_objects():
    field = lasting(VOLT, bolts(0.9, [0.6, 1], rate=24, at=[0, 1, 0.4]))
    yield "ElectricTackleClient", {"components": {"BulletElectricTackleClient": {}}, "children": [part_of_object("Field", field)]}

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

    # The server looks for their targets by queries, so these need no collider.
    for name in ("BlackholeObjectServer", "HandcuffObjectServer", "BulletFloatingSwordServer"):
        yield name, {"template": "@Bullet/BulletObjectServer.prefab"}
    yield "DamageBarrierObjectServer", {"layer": "Bullet", "components": {"SphereCollider": {"isTrigger": True}}}
    looks = {"fxBase": "Whole", "fxDamage01": "Worn", "fxDamage02": "Failing"}
    yield "DamageBarrierObjectClient", {"components": {"BulletDamageBarrierClient": looks}, "children": [
        dome_look("Whole", LAW, 14, True), dome_look("Worn", GOLD, 22, False), dome_look("Failing", RED, 34, False)]}


def main():
    for code, effects in (("gl", electra), ("ds", diesel), ("an", anti), ("pm", judgement)):
        for name, effect in effects():
            save(f"Fx/fx_ch_{code}_00/{name}", effect, "kit_effects.py")
    for name, template in spawned_objects():
        save(f"Bullet/{name}", template, "kit_effects.py")


if __name__ == "__main__":
    main()
