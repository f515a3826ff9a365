#!/usr/bin/env python3
"""Makes the effects and the spawned objects of Marvelous Hot, Nemo, Emma and Rozaz, with their meshes. See docs/gangs.md."""

import flame
from effects import (ANY_TURN, CYAN, EXPAND, FADE, FLAT, GOLD, ORANGE, POP, RED, SERVED, STATUSES, SWELL, UP, WHITE, cone, derived, drawn,
                     lasting, line, node, particles, pow_star, ring, save, sparks, sphere, square, status_variants, timed, trail, twinkles)
from kit_effects import GROUND, VOLT, bolts, dust_ring, gun, inrush, jab, marks, part_of_object, rubble, shell, swipe, thunder
from figure.algebra import V, clamp, cos, sin
from figure.gangs.marvelous import GANG as MARVELOUS_HOT
from figure.posing import Foot, Pose, Swing
from figure.statue import statue
from mesh import Mesh, circle, mixed

DEMON, NIGHT, ROSE, MINT, COPPER = "#c13dff", "#21123d", "#ff4fa0", "#5dffd8", "#e08a3c"
# The giant: it flies fist first.
FLYING = Pose(hips=(0, 0.1, 0), pelvis=(38, 0, 0), chest=(4, -16, 0), head=(-30, 10, 0), left_foot=Foot(-0.16, -0.72, 0.5, 70), right_foot=Foot(0.16, -0.5, 0.28, 60),
              left_arm=Swing(-30, 48, 80), right_arm=Swing(150, 4, 4))
FIRE = ["#5a0f2c", "#e5262f", "#ff8a1f", "#ffe24f", "#fffbe0"]
COOLING = [[0, WHITE], [0.6, WHITE], [1, "#ff6070"]]


def model(name, mesh, **pose):
    return node(name, drawn(f"@Bullet/{mesh}.mesh", "@Materials/Toon.mat"), **pose)


def ablaze(color):
    """The same picture in the colours of fire, all aglow."""
    red, green, blue = (int(color[i:i + 2], 16) for i in (1, 3, 5))
    heat = clamp((0.5 * red + 0.4 * green + 0.1 * blue) / 250) ** 1.5 * (len(FIRE) - 1)
    step = min(int(heat), len(FIRE) - 2)
    return mixed(FIRE[step], FIRE[step + 1], heat - step) + "00"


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


def with_statuses(folder, name, effect):
    yield name, effect
    for suffix, variant in status_variants(f"{folder}/{name}"):
        yield name + suffix, variant


def marvelous_hot():
    # The weapon gives the mesh its length, and lets one ember live for each metre.
    embers = particles("Embers", "Flame", order=1, at=[0, 0, 0.8], rate=30, shape=cone(5, 0.1), space="World", speed=[14, 20], lifetime=[0.4, 0.6],
                       drag=1, force=[0, 5, 0], size=[0.18, 0.4], rotation=ANY_TURN, sizeOverLife=SWELL, colorOverLife=COOLING)
    fire = {"SkinnedMeshRenderer": {"mesh": "@Fx/fx_ch_nt_00/Flame.mesh", "materials": ["@Effects/Flame/Flame.mat"], "castsShadows": False}}
    yield from with_statuses("fx_ch_nt_00", "fx_nt_flame_thrower_00_bullet", lasting(
        ORANGE, node("Fire", fire, scale=[1, 1, flame.LENGTH]), embers, fades=True,
        FxFlameThrowerHolder={"mainRenderer": "Fire", "subParticle": "Embers"}))
    yield from with_statuses("fx_ch_nt_00", "fx_nt_flame_impact", timed(
        0.6, ORANGE, particles("Flames", "Flame", 2, shape=sphere(0.6), size=[0.3, 0.5], lifetime=0.4, force=[0, 6, 0], sizeOverLife=SWELL)))
    yield "fx_nt_melee", jab(ORANGE, marks("Flame", 8, [0.4, 0.65], rotation=[-20, 20], force=[0, 6, 0]))
    yield "fx_nt_charge", lasting(ORANGE, flames("Flames", 30, cone(5, 0.55), [0.4, 0.7], [1.5, 3], 0.4, at=[0, -0.7, 0]))
    yield "fx_nt_ga_nozzle", lasting(
        ORANGE, node("Jet", fire, position=[0.15, 0.45, 0.2], rotation=FLAT, scale=[1, 1, 3.2]),
        particles("Sparks", "Flame", turn=FLAT, at=[0.15, 0.2, 0.2], rate=20, space="World", shape=cone(16), speed=[8, 12], size=[0.3, 0.5],
                  lifetime=0.3, rotation=ANY_TURN, sizeOverLife=SWELL, colors=[ORANGE, VOLT]), fades=True)
    yield "fx_nt_gs_start", timed(1, ORANGE, pow_star(5, 0.22, at=[0, 1.4, 2], colors=[VOLT]), ring(10, 0.45, at=GROUND),
                                  dust_ring(14, [0.8, 1.3], [14, 20]))


def slash_holder(color, *slashes, path=""):
    """The parts that show during each of the floating sword's three slashes. `path` leads to it in its file."""
    names = ["attack01", "attack02", "attack03"]
    return {"components": {"FxFloatingSwordHolder": {name: path + name for name in names}, "FxTint": {"color": color}},
            "children": [node(name, children=parts, active=False) for name, parts in zip(names, slashes)]}


def sword_trails():
    """One for each enchantment. Each lies at its own place on the blade, since several may show together. They are narrow,
    or they would hide the fight from whoever the sword cuts."""
    statuses = {"Poison": "poison", "Slow": "debuff_speed", "Penetrate": "penetrate", "Paint": "paint", "Diarrhea": "diarrhea", "Stun": "stun"}
    colors = {"Default": DEMON, **{name: STATUSES[status][0] for name, status in statuses.items()}}
    for i, (name, color) in enumerate(colors.items()):
        streak = [node("Trail", {"TrailRenderer": {**trail(0.8, 0.16), "minVertexDistance": 0.15}}, position=[0, 0, 2.3 + 0.12 * i])]
        yield {"name": f"trail{name}", **slash_holder(color, streak, streak, streak, path=f"Blade/trail{name}/")}


def nemo():
    claws = [particles(f"Claw{i}", "Slash", 1, turn=[90, 0, 22 * i], look={"facing": "Object"}, size=2.9 + 0.3 * i, lifetime=0.24, rotation=55, spin=-460,
                       colorOverLife=FADE) for i in (-1, 1)]
    yield "fx_nm_melee", swipe(DEMON, *claws)
    yield "fx_nm_staff_light", lasting(DEMON, twinkles(sphere(0.2), (0.2, 0.4), at=[0, 0.65, 0], rate=18))
    yield "fx_nm_bind_target", beam(DEMON, 0.06)
    yield "fx_nm_bind_target_ring", lasting(DEMON, particles("Rings", "Ring", rate=4, size=2.2, lifetime=0.5, sizeOverLife=[[0, 1], [1, 0.4]],
                                                             colorOverLife=FADE))
    # A glint as it winds up, and then the arc. The sword plays them so fast that a slash takes one second.
    def slash(turn, spin):
        return [particles("Glint", "Twinkle", 1, at=[0, 0.6, -1], order=3, size=2.2, lifetime=0.36, spin=200, sizeOverLife=POP, colors=[WHITE]),
                particles("Arc", "Slash", 1, turn=turn, at=[0, 0, -1.2], look={"facing": "Object"}, size=5.4, lifetime=0.55, startDelay=0.42,
                          rotation=-spin / 4, spin=spin, sizeOverLife=[[0, 0.8], [0.3, 1], [1, 1.05]], colorOverLife=FADE)]
    yield "fx_nm_sword_ef_001_01", slash_holder(DEMON, slash(FLAT, 200), slash(FLAT, -200), slash([0, -90, 0], 200))
    yield "fx_nm_sword_ef_ground_impact", timed(1.2, DEMON, ring(5, 0.35, at=GROUND, startDelay=0.12),
                                                rubble(8, [4, 8], [0.2, 0.4], 0.6), pow_star(2.4, at=[0, 0.5, 0], startDelay=0.12))
    yield "fx_nm_physical_absorption", timed(0.6, RED, inrush(1, 40, 0.07, 0.22, looping=False, duration=0.25))
    yield "fx_nm_physical_absorption_soul", timed(
        0.7, RED, particles("Soul", "Flame", 1, size=0.4, lifetime=0.45), node("Trail", {"TrailRenderer": trail(0.12, 0.15)}),
        MoveToTarget={"duration": 0.45})
    yield "fx_nm_charge", lasting(DEMON, inrush(1.1, 26, 0.08, 0.25), particles("Orb", "Flame", rate=14, size=[0.35, 0.55], lifetime=0.25))
    yield "fx_nm_ga_wake", lasting(
        DEMON, flames("Flames", 40, sphere(0.7), [0.7, 1.2], 1, 0.35, space="World"),
        *(node(f"Claw{i}", {"TrailRenderer": trail(0.4, 0.3)}, position=[0, 0.7 * i - 0.7, 2.6]) for i in range(3)), fades=True)


def lightning_field(color, radius, height):
    return lasting(color, disc(radius), field_pulses(2.5, radius, 0.45),
                   particles("Bolts", "Bolt", turn=UP, at=[0, height, 0], order=3, rate=16 * radius, shape=cone(0, 0.9 * radius), size=[0.7, 1.2],
                             lifetime=0.16, rotation=[-40, 40], sizeOverLife=POP, colors=[CYAN, VOLT]), grows=True)


def emma():
    # A bolt comes down where a coil lands, and a fence of bolts then shows how far its field reaches.
    strike = [thunder(1, 9, 0.3, at=[0, 4.4, 0], looping=False, colors=[VOLT]), {**pow_star(3.6, 0.2, at=[0, 0.5, 0], colors=[VOLT]), "name": "Strike"}]
    fence = particles("Fence", "Bolt", turn=UP, at=[0, 0.9, 0], order=2, rate=36, shape={**cone(0, 2.9), "thickness": 0}, size=[1.5, 2.1],
                      lifetime=0.22, sizeOverLife=POP, colors=[VOLT, VOLT, WHITE], look={"facing": "Upright", "aspect": 0.6})
    field = lightning_field(VOLT, 3, 0.6)
    yield "fx_em_coil_field", {**field, "children": [*field["children"], fence, *strike]}
    crackle = particles("Bolts", "Bolt", order=3, at=[0, 0, 0.5], rate=60, shape={"kind": "Box", "size": [0.3, 0.3, 1]}, size=[0.2, 0.3],
                        lifetime=0.12, rotation=ANY_TURN, colors=[VOLT, WHITE])
    yield "fx_em_beam", beam(VOLT, 0.4, crackle)
    cage = particles("Cage", "Bolt", turn=UP, at=[0, 1.2, 0], order=2, rate=60, shape={**cone(0, 4.9), "thickness": 0}, size=[2, 2.8],
                     lifetime=0.22, sizeOverLife=POP, colors=[VOLT, VOLT, WHITE], look={"facing": "Upright", "aspect": 0.7})
    field = lightning_field(CYAN, 5, 0.6)
    yield "fx_em_gs_field", {**field, "children": [*field["children"], shell(diameter=10), cage,
                                                   thunder(size=6, at=[0, 6.4, 0], turn=UP, rate=7, shape=cone(0, 1.2), colors=[VOLT])]}
    yield "fx_em_gs_start", timed(0.8, CYAN, thunder(1, 14, 0.3, at=[0, 7.5, 0], colors=[VOLT]), pow_star(5, at=[0, 1.2, 0], colors=[VOLT]),
                                  ring(13, 0.45, at=GROUND),
                                  sparks(24, [14, 22], sphere(0.5), 0.18, (0.3, 0.5), at=[0, 1, 0]))
    yield "fx_em_charge", lasting(CYAN, inrush(2, 40, 0.1, 0.3), bolts(0.8, [0.4, 0.7], rate=20))
    for level, color in enumerate((MINT, CYAN, GOLD), 1):
        yield f"fx_em_ga_level{level}", lasting(color, pulses(5, 2.4, 0.4, [0, 0.45 * level, 0]))
    yield "fx_em_ga_hit", derived("battle_common/fx_gs_barrier", MINT)
    yield "fx_em_ga_break", timed(0.9, MINT, particles("Shards", "Hexagon", 18, shape={**sphere(1.2), "thickness": 0}, speed=[3, 6], gravity=1.2,
                                                       size=[0.3, 0.5], lifetime=[0.5, 0.8], spin=[150, 400], look={"facing": "Tumbling"}))


def rozaz():
    yield from gun("vl", ROSE, 1.2)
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
    speakers = [node(f"Speaker{i}", children=[model("Box", "Speaker"), pulses(2.35, 2.4, 0.4, [0, -0.25, -0.6], "Object")],
                     position=[round(5.9 * sin(yaw), 2), 0.85, round(5.9 * cos(yaw), 2)], rotation=[0, yaw, 0])
                for i, yaw in enumerate((22, 130, 230, 338))]
    stack = node("Stack", {"Animator": {"controller": {"layers": [{"states": [{"name": "thump", "clip": thump}]}]}}}, speakers)
    yield "fx_vl_gs_field", lasting(ROSE, disc(6.5), field_pulses(3.3, 6.5, 0.5), notes, stack, grows=True)
    yield "fx_vl_gs_start", timed(1, ROSE, pow_star(5, at=[0, 1.2, 0.5], colors=[VOLT]), ring(15, 0.5, at=GROUND), dust_ring(16, [1, 1.6], [20, 28]))


def meshes():
    sword = Mesh()
    for roll in (0, 90):  # Two crossed blades, so that it is never seen edge on.
        with sword.at(turn=(0, 0, roll)), sword.at(turn=(90, 0, 0)):
            sword.paint(NIGHT).prism([(-0.16, 0.6), (-0.26, 2.5), (0, 3.2), (0.26, 2.5), (0.16, 0.6)], -0.05, 0.05)
            sword.paint(DEMON, glow=1).prism([(-0.22, 0.6), (-0.34, 2.53), (0, 3.4), (0.34, 2.53), (0.22, 0.6)], -0.02, 0.02)
            sword.paint(GOLD, glow=0.4).prism([(-0.6, 0.8), (0, 0.66), (0.6, 0.8), (0, 0.4)], -0.08, 0.08)
    sword.paint(NIGHT).beam((0, 0, 0), (0, 0, 0.5), 0.11)
    sword.paint(RED, glow=1).ball((0, 0, 0), 0.13)
    yield "Sword", sword

    gate = Mesh()
    gate.paint(NIGHT, glow=1).cylinder(0.8, 0, 0.012, 24)
    for x, z in circle(0.97, 14):
        with gate.at((x, 0, z)):
            gate.paint("#f3e9ff", glow=0.4).lathe([(0.05, 0), (0.035, 0.1), (0, 0.24)], 5)
    for side in (-1, 1):  # The arch at its far side: two horns that meet under an eye.
        points = [(side * x, y, 0.85) for x, y in ((0.5, 0), (0.56, 0.4), (0.48, 0.75), (0.26, 1), (0, 1.1))]
        for start, end in zip(points, points[1:]):
            gate.paint(NIGHT).beam(start, end, 0.13)
            gate.paint(DEMON, glow=1).ball(end, 0.09, 6)
            with gate.at(end, turn=(0, 0, -35 * side)):
                gate.paint("#f3e9ff", glow=0.4).lathe([(0.05, 0), (0, 0.3)], 5)
    gate.paint("#5a1a8c", glow=1).prism([(-0.5, 0), (-0.56, 0.4), (-0.48, 0.75), (-0.26, 1), (0, 1.1), (0.26, 1), (0.48, 0.75), (0.56, 0.4), (0.5, 0)], 0.85, 0.86)
    gate.paint(VOLT, glow=1).ball((0, 0.62, 0.85), (0.3, 0.15, 0.05), 12)
    gate.paint(NIGHT, glow=1).ball((0, 0.62, 0.85), (0.04, 0.14, 0.07), 8)
    yield "Gate", gate

    yield "Avatar", statue(MARVELOUS_HOT, FLYING, ablaze, centre=V(0, 0.22, 0), scale=0.52)

    speaker = Mesh()  # It faces -z.
    speaker.paint(NIGHT, glow=0.5).box((-0.5, -0.75, -0.35), (0.5, 0.75, 0.35))
    speaker.paint(ROSE, glow=1).box((-0.55, -0.8, -0.3), (0.55, 0.8, -0.1))
    for y, radius in ((-0.27, 0.4), (0.44, 0.22)):
        speaker.paint(VOLT, glow=1).ball((0, y, -0.35), (radius, radius, 0.06), 12)
        speaker.paint(NIGHT, glow=1).ball((0, y, -0.39), (0.75 * radius, 0.75 * radius, 0.05), 12)
        speaker.paint(CYAN, glow=1).ball((0, y, -0.43), 0.3 * radius, 8)
    yield "Speaker", speaker

    coil = Mesh()
    coil.paint("#3b3560").cylinder(0.22, 0, 0.12)
    coil.paint(COPPER).cylinder(0.13, 0.12, 0.28)
    coil.paint(MINT, glow=1).ball((0, 0.32, 0), 0.11)
    yield "Coil", coil
    mast = Mesh()
    mast.paint("#3b3560").cylinder(0.05, 0, 1)
    for height, radius in ((0.45, 0.24), (0.6, 0.19), (0.75, 0.14)):
        mast.paint(COPPER, glow=0.3).cylinder(radius, height, height + 0.06)
    mast.paint(MINT, glow=1).ball((0, 1, 0), 0.17)
    yield "CoilMast", mast


def spawned_objects():
    fire = {"at": [0, 0.3, 0], "space": "World", "maxParticles": 120}
    yield "BulletFlameHoveringClient", {"children": [part_of_object("Fire", lasting(
        ORANGE, disc(10), flames("Rim", 110, {**cone(0, 9.2), "thickness": 0.25}, [1.3, 2.2], [1.5, 3], 0.5, **fire),
        field_pulses(3.3, 6.5, 0.4), fades=True))]}

    # Behind the giant, which must stay in sight from its owner's place too.
    wake = flames("Wake", 80, {"kind": "Box", "size": [0.7, 0.3, 0.1]}, [0.16, 0.28], [0.1, 0.4], [0.4, 0.65], at=[0, 0.05, -0.35], space="World")
    mane = flames("Mane", 26, sphere(0.2), [0.12, 0.22], [0.3, 0.6], 0.3, at=[0, 0.62, -0.3], space="World", colors=[VOLT, ORANGE])
    yield "BulletFlameAvatarClient", {"children": [part_of_object("Avatar", lasting(ORANGE, model("Figure", "Avatar"), mane, wake, grows=True))]}

    sword = part_of_object("Sword", lasting(DEMON, model("Steel", "Sword"), grows=True), False, playInWhenEnabled=False)
    trails = list(sword_trails())
    fields = {"blade": "Blade", "inoutEffect": "Blade/Sword", **{each["name"]: f"Blade/{each['name']}" for each in trails}}
    yield "BulletFloatingSwordClient", {"components": {"BulletFloatingSwordClient": fields}, "children": [node("Blade", children=[sword, *trails])]}

    swirl = particles("Swirl", "Slash", turn=FLAT, at=[0, 0.02, 0], look={"facing": "Object"}, rate=7, size=[1.2, 1.9], lifetime=0.7,
                      rotation=ANY_TURN, spin=380, sizeOverLife=[[0, 1], [1, 0.3]])
    eruption = node("Eruption", active=False, children=[
        flames("Pillar", 130, cone(0, 0.85), [0.25, 0.5], [1.2, 2.2], 0.55, looping=False, duration=1.1, colors=[DEMON, RED, DEMON]),
        pow_star(1.5, 0.25, at=[0, 0.3, 0], colors=[RED])])
    yield "BulletDemonGateClient", {"components": {"BulletDemonGateClient": {"eruption": "Gate/Eruption"}}, "children": [
        part_of_object("Gate", lasting(DEMON, model("Stone", "Gate"), disc(1, 0.015), swirl, eruption, grows=True))]}

    # Its layer meets only the stage.
    thrown = {"layer": "IgnoreRaycast", "components": {"Rigidbody": {"isContinuous": True, "interpolate": True}, "SphereCollider": {"radius": 0.15}}}
    yield "ThrowingObjectServer", thrown
    unfolding = {"tracks": {"Mast": {"scale": [[0, [0.01] * 3], [0.12, [0.8, 1.25, 0.8]], [0.22, [1, 1, 1]]]}}}
    controller = {"triggers": ["trg_landing"], "layers": [{
        "states": [{"name": "folded", "clip": {"tracks": {"Mast": {"scale": [[0, [0.01] * 3]]}}}}, {"name": "landing", "clip": unfolding}],
        "anyState": [{"to": "landing", "when": ["trg_landing"], "duration": 0}]}]}
    crackle = particles("Crackle", "Bolt", order=3, at=[0, 0.2, 0], rate=26, shape=sphere(0.4), size=[0.5, 0.85], lifetime=0.12, rotation=ANY_TURN,
                        sizeOverLife=POP, colors=[VOLT, CYAN])
    mast = node("Stand", {"Animator": {"controller": controller}}, [model("Mast", "CoilMast", scale=[0.01] * 3)])
    body = part_of_object("Body", lasting(MINT, model("Model", "Coil"), mast, node("Trail", {"TrailRenderer": trail(0.55, 0.35)}), crackle, grows=True))
    yield "ThrowingObjectClient", {**thrown, "children": [body]}

    yield "BarrierObjectServer", {"layer": "Bullet", "components": {"SphereCollider": {"isTrigger": True, "radius": 1.25, "center": [0, 0.9, 0]}}}
    cells = particles("Cells", "Hexagon", rate=16, shape={**sphere(1.25), "thickness": 0}, size=[0.3, 0.45], lifetime=0.6, sizeOverLife=SWELL)
    rim = particles("Rim", "Ring", rate=4, size=2.7, lifetime=0.5, sizeOverLife=1, colorOverLife=FADE)
    bubble = lasting(MINT, shell(diameter=2.5), cells, rim, grows=True, fades=True)
    broken = {"duration": 0.1, "alpha": {"isEnabled": True, "from": 1, "to": 0}, "otherEffectEvents": [{"name": "Fx/fx_ch_em_00/fx_em_ga_break"}]}
    endings = [*bubble["components"]["InOutEffect"]["outEffects"], broken]
    yield "BarrierObjectClient", {"children": [{**part_of_object("Bubble", bubble, outEffects=endings), "position": [0, 0.9, 0]}]}


def grenade_orbit():
    pose = {"position": [0, 0, 0.1], "rotation": [0, 180, 0], "scale": [6, 6, 1]}
    marker = node("Marker", children=[node("Disc", drawn("@Meshes/Quad.mesh", "@Effects/RangeCircle.mat"), **pose),
                                      node("Rim", drawn("@Meshes/Quad.mesh", "@Effects/Comic/Ring.mat"), **pose)])
    orbit = {"lineRenderer": "Line", "fxBoundPoint": "Marker", "iterationLength": 48, "iterationTimeLength": 0.06,
             "isCheckCollision": True}
    return lasting(VOLT, node("Line", line("Band", 0.2)), marker, fades=True, GrenadeOrbit=orbit)


def main():
    script = "kit_effects_9_to_12.py"
    for name, mesh in meshes():
        mesh.write(SERVED / f"Bullet/{name}.mesh")
    for code, effects in (("nt", marvelous_hot), ("nm", nemo), ("em", emma), ("vl", rozaz)):
        for name, effect in effects():
            save(f"Fx/fx_ch_{code}_00/{name}", effect, script)
    for name, template in spawned_objects():
        save(f"Bullet/{name}", template, script)
    save("Fx/battle_common/fx_grenade_orbit", grenade_orbit(), script)
    save("Fx/fx_elite_00/fx_elite_stungun", derived("base/aura", VOLT, None, bolts(0.7, [0.4, 0.7], at=[0, 1, 0], rate=18)), script)


if __name__ == "__main__":
    main()
