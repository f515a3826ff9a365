"""Marvelous Hot: flames, and a burning giant with his own figure."""

import flame
from effects import ANY_TURN, FLAT, ORANGE, SWELL, cone, lasting, node, particles, pow_star, ring, sphere, timed
from figure.algebra import V, clamp
from figure.gangs.marvelous import GANG
from figure.posing import Foot, Pose, Swing
from figure.statue import statue
from mesh import mixed

from . import COOLING, GROUND, VOLT, disc, dust_ring, field_pulses, flames, jab, marks, part_of_object, toon_model, with_statuses

CODE = "nt"
# The giant: it flies fist first.
FLYING = Pose(hips=(0, 0.1, 0), pelvis=(38, 0, 0), chest=(4, -16, 0), head=(-30, 10, 0), left_foot=Foot(-0.16, -0.72, 0.5, 70), right_foot=Foot(0.16, -0.5, 0.28, 60),
              left_arm=Swing(-30, 48, 80), right_arm=Swing(150, 4, 4))
FIRE = ["#5a0f2c", "#e5262f", "#ff8a1f", "#ffe24f", "#fffbe0"]


def ablaze(color):
    """The same picture in the colours of fire, all aglow."""
    red, green, blue = (int(color[i:i + 2], 16) for i in (1, 3, 5))
    heat = clamp((0.5 * red + 0.4 * green + 0.1 * blue) / 250) ** 1.5 * (len(FIRE) - 1)
    step = min(int(heat), len(FIRE) - 2)
    return mixed(FIRE[step], FIRE[step + 1], heat - step) + "00"


def effects():
    # The weapon gives the mesh its length, and lets one ember live for each metre.
    embers = particles("Embers", "Flame", order=1, at=[0, 0, 0.8], rate=30, shape=cone(5, 0.1), space="World", speed=[14, 20], lifetime=[0.4, 0.6],
                       drag=1, force=[0, 5, 0], size=[0.18, 0.4], rotation=ANY_TURN, sizeOverLife=SWELL, colorOverLife=COOLING)
    fire = {"SkinnedMeshRenderer": {"mesh": "@Fx/fx_ch_nt_00/Flame.mesh", "materials": ["@Effects/Flame/Flame.mat"], "castsShadows": False}}
    yield from with_statuses(CODE, "fx_nt_flame_thrower_00_bullet", lasting(
        ORANGE, node("Fire", fire, scale=[1, 1, flame.LENGTH]), embers, fades=True,
        FxFlameThrowerHolder={"mainRenderer": "Fire", "subParticle": "Embers"}))
    yield from with_statuses(CODE, "fx_nt_flame_impact", timed(
        0.6, ORANGE, particles("Flames", "Flame", 2, shape=sphere(0.6), size=[0.3, 0.5], lifetime=0.4, force=[0, 6, 0], sizeOverLife=SWELL)))
    yield "fx_nt_melee", jab(ORANGE, marks("Flame", 8, [0.4, 0.65], rotation=[-20, 20], force=[0, 6, 0]))
    yield "fx_nt_charge", lasting(ORANGE, flames("Flames", 30, cone(5, 0.55), [0.4, 0.7], [1.5, 3], 0.4, at=[0, -0.7, 0]))
    yield "fx_nt_ga_nozzle", lasting(
        ORANGE, node("Jet", fire, position=[0.15, 0.45, 0.2], rotation=FLAT, scale=[1, 1, 3.2]),
        particles("Sparks", "Flame", turn=FLAT, at=[0.15, 0.2, 0.2], rate=20, space="World", shape=cone(16), speed=[8, 12], size=[0.3, 0.5],
                  lifetime=0.3, rotation=ANY_TURN, sizeOverLife=SWELL, colors=[ORANGE, VOLT]), fades=True)
    yield "fx_nt_gs_start", timed(1, ORANGE, pow_star(5, 0.22, at=[0, 1.4, 2], colors=[VOLT]), ring(10, 0.45, at=GROUND),
                                  dust_ring(14, [0.8, 1.3], [14, 20]))


def meshes():
    yield "Avatar", statue(GANG, FLYING, ablaze, centre=V(0, 0.22, 0), scale=0.52)


def spawned_objects():
    fire = {"at": [0, 0.3, 0], "space": "World", "maxParticles": 120}
    yield "BulletFlameHoveringClient", {"children": [part_of_object("Fire", lasting(
        ORANGE, disc(10), flames("Rim", 110, {**cone(0, 9.2), "thickness": 0.25}, [1.3, 2.2], [1.5, 3], 0.5, **fire),
        field_pulses(3.3, 6.5, 0.4), fades=True))]}

    # Behind the giant, which must stay in sight from its owner's place too.
    wake = flames("Wake", 80, {"kind": "Box", "size": [0.7, 0.3, 0.1]}, [0.16, 0.28], [0.1, 0.4], [0.4, 0.65], at=[0, 0.05, -0.35], space="World")
    mane = flames("Mane", 26, sphere(0.2), [0.12, 0.22], [0.3, 0.6], 0.3, at=[0, 0.62, -0.3], space="World", colors=[VOLT, ORANGE])
    yield "BulletFlameAvatarClient", {"children": [part_of_object("Avatar", lasting(ORANGE, toon_model("Figure", "Avatar"), mane, wake, grows=True))]}
