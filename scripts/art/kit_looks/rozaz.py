"""Rozaz: sound waves, and the loudspeakers that they come from."""

from effects import ANY_TURN, CYAN, FADE, GOLD, SWELL, UP, WHITE, cone, derived, lasting, node, particles, pow_star, ring, timed
from figure.algebra import cos, sin
from mesh import Mesh

from . import GROUND, NIGHT, VOLT, disc, dust_ring, field_pulses, gun, pulses, toon_model

CODE = "vl"
ROSE = "#ff4fa0"


def effects():
    yield from gun(CODE, ROSE, 1.2)
    yield "fx_vl_muzzle", derived("base/flash", ROSE, 1.6, particles(
        "Pellets", "Spark", 12, space="World", shape=cone(9), speed=[22, 32], size=0.07, lifetime=0.22, colors=[GOLD, ROSE],
        look={"facing": "Velocity", "aspect": 8}))
    yield "fx_vl_charge", lasting(ROSE, particles("Rings", "Ring", rate=7, size=2, lifetime=0.3, sizeOverLife=[[0, 1], [1, 0.1]]))
    # The weapon scales it to the fan's reach, and emits across the fan.
    front = {"space": "World", "speed": 1 / 0.35, "lifetime": 0.35}
    yield "fx_vl_ga_wave", timed(
        0.6, ROSE, particles("Front", "Chevron", size=0.2, sizeOverLife=[[0, 0.3], [1, 1]], colorOverLife=FADE, look={"facing": "Velocity", "aspect": 0.8}, **front),
        particles("Crests", "Burst", order=2, size=[0.12, 0.18], rotation=ANY_TURN, sizeOverLife=[[0, 0.2], [0.8, 1], [1, 0.3]], **front),
        particles("Streaks", "Spark", order=1, size=0.02, colors=[VOLT, WHITE], look={"facing": "Velocity", "aspect": 8}, **front))
    notes = particles("Beats", "Spark", turn=UP, rate=70, shape={**cone(0, 6.3), "thickness": 0.05}, speed=[4, 9], size=0.45, lifetime=0.4,
                      sizeOverLife=SWELL, colors=[ROSE, VOLT, CYAN], look={"facing": "Velocity", "aspect": 5})
    thump = {"loop": True, "tracks": {f"Speaker{i}": {"scale": [[0, [1.4, 1.35, 1.6]], [0.2, [1.1] * 3, "OutCubic"], [0.425, [1.1] * 3]]} for i in range(4)}}
    # They stand around the field and face its owner, where none comes before his camera.
    speakers = [node(f"Speaker{i}", children=[toon_model("Box", "Speaker"), pulses(2.35, 2.4, 0.4, [0, -0.25, -0.6], "Object")],
                     position=[round(5.9 * sin(yaw), 2), 0.85, round(5.9 * cos(yaw), 2)], rotation=[0, yaw, 0])
                for i, yaw in enumerate((22, 130, 230, 338))]
    stack = node("Stack", {"Animator": {"controller": {"layers": [{"states": [{"name": "thump", "clip": thump}]}]}}}, speakers)
    yield "fx_vl_gs_field", lasting(ROSE, disc(6.5), field_pulses(3.3, 6.5, 0.5), notes, stack, grows=True)
    yield "fx_vl_gs_start", timed(1, ROSE, pow_star(5, at=[0, 1.2, 0.5], colors=[VOLT]), ring(15, 0.5, at=GROUND), dust_ring(16, [1, 1.6], [20, 28]))


def meshes():
    speaker = Mesh()  # It faces -z.
    speaker.paint(NIGHT, glow=0.5).box((-0.5, -0.75, -0.35), (0.5, 0.75, 0.35))
    speaker.paint(ROSE, glow=1).box((-0.55, -0.8, -0.3), (0.55, 0.8, -0.1))
    for y, radius in ((-0.27, 0.4), (0.44, 0.22)):
        speaker.paint(VOLT, glow=1).ball((0, y, -0.35), (radius, radius, 0.06), 12)
        speaker.paint(NIGHT, glow=1).ball((0, y, -0.39), (0.75 * radius, 0.75 * radius, 0.05), 12)
        speaker.paint(CYAN, glow=1).ball((0, y, -0.43), 0.3 * radius, 8)
    yield "Speaker", speaker
