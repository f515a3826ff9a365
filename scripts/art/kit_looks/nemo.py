"""Nemo: a demon's claws, sword and gate, in violet."""

from effects import (ANY_TURN, FADE, FLAT, GOLD, POP, RED, STATUSES, WHITE, cone, lasting, node, particles, pow_star, ring, sphere, timed,
                     trail, twinkles)
from mesh import Mesh, circle

from . import GROUND, NIGHT, VOLT, WITHOUT_COLLIDER, beam, disc, flames, inrush, part_of_object, rubble, swipe, toon_model

CODE = "nm"
DEMON = "#c13dff"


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


def effects():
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
    for side in (-1, 1):  # The open arch at its far side, through which its victims see: two horns that meet under an eye.
        points = [(side * x, y, 0.85) for x, y in ((0.5, 0), (0.56, 0.4), (0.48, 0.75), (0.26, 1), (0, 1.1))]
        for start, end in zip(points, points[1:]):
            gate.paint(NIGHT).beam(start, end, 0.13)
            gate.paint(DEMON, glow=1).ball(end, 0.09, 6)
            with gate.at(end, turn=(0, 0, -35 * side)):
                gate.paint("#f3e9ff", glow=0.4).lathe([(0.05, 0), (0, 0.3)], 5)
    gate.paint(VOLT, glow=1).ball((0, 1.22, 0.85), (0.26, 0.13, 0.05), 12)
    gate.paint(NIGHT, glow=1).ball((0, 1.22, 0.85), (0.035, 0.12, 0.07), 8)
    yield "Gate", gate


def spawned_objects():
    yield "BulletFloatingSwordServer", WITHOUT_COLLIDER
    sword = part_of_object("Sword", lasting(DEMON, toon_model("Steel", "Sword"), grows=True), False, playInWhenEnabled=False)
    trails = list(sword_trails())
    fields = {"blade": "Blade", "inoutEffect": "Blade/Sword", **{each["name"]: f"Blade/{each['name']}" for each in trails}}
    yield "BulletFloatingSwordClient", {"components": {"BulletFloatingSwordClient": fields}, "children": [node("Blade", children=[sword, *trails])]}

    swirl = particles("Swirl", "Slash", turn=FLAT, at=[0, 0.02, 0], look={"facing": "Object"}, rate=7, size=[1.2, 1.9], lifetime=0.7,
                      rotation=ANY_TURN, spin=380, sizeOverLife=[[0, 1], [1, 0.3]])
    eruption = node("Eruption", active=False, children=[
        flames("Pillar", 130, cone(0, 0.85), [0.25, 0.5], [1.2, 2.2], 0.55, looping=False, duration=1.1, colors=[DEMON, RED, DEMON]),
        pow_star(1.5, 0.25, at=[0, 0.3, 0], colors=[RED])])
    yield "BulletDemonGateClient", {"components": {"BulletDemonGateClient": {"eruption": "Gate/Eruption"}}, "children": [
        part_of_object("Gate", lasting(DEMON, toon_model("Stone", "Gate"), disc(1, 0.015), swirl, eruption, grows=True))]}
