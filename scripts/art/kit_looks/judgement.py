"""Judgement: the blue of the law, and golden cuffs and badges."""

from effects import (ANY_TURN, EXPAND, FADE, GOLD, RED, SWELL, WHITE, cone, derived, lasting, line, node, particles, pow_star, ring, sparks,
                     sphere, timed, trail)

from . import GROUND, WITHOUT_COLLIDER, dust_ring, gun, jab, marks, part_of_object, shell

CODE = "pm"
LAW = "#4da6ff"


def effects():
    smoke = particles("Smoke", "Puff", 2, space="World", shape=cone(25), speed=[1, 2.5], force=[0, 3, 0], size=[0.3, 0.5], lifetime=0.45, sizeOverLife=SWELL,
                      colors=[WHITE])
    yield from gun(CODE, LAW, 1.7, node("Trail", {"TrailRenderer": trail(0.2, 0.16)}), flash_parts=[smoke], flash_seconds=0.5)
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
    yield "HandcuffObjectServer", WITHOUT_COLLIDER
    yield "DamageBarrierObjectServer", {"layer": "Bullet", "components": {"SphereCollider": {"isTrigger": True}}}
    looks = {"fxBase": "Whole", "fxDamage01": "Worn", "fxDamage02": "Failing"}
    yield "DamageBarrierObjectClient", {"components": {"BulletDamageBarrierClient": looks}, "children": [
        dome_look("Whole", LAW, 14, True), dome_look("Worn", GOLD, 22, False), dome_look("Failing", RED, 34, False)]}
