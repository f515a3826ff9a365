"""Diesel: fire, dust and flying rubble."""

from effects import ANY_TURN, GOLD, ORANGE, SWELL, UP, WHITE, cone, lasting, node, particles, pow_star, ring, sphere, timed

from . import DUST, GROUND, VOLT, dust_ring, gun, inrush, jab, marks, rubble

CODE = "ds"


def effects():
    casings = particles("Casings", "Shard", 2, turn=[-55, 80, 0], at=[0, 0, -0.5], space="World", shape=cone(18), speed=[2.5, 4], gravity=1.3,
                        size=[0.09, 0.13], lifetime=0.45, spin=[500, 900], colors=[GOLD])
    yield from gun(CODE, ORANGE, 1.5, flash_parts=[casings], flash_seconds=0.5)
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
