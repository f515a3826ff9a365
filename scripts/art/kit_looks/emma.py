"""Emma: tesla coils, and a shield of mint-green cells."""

from effects import (ANY_TURN, CYAN, FADE, GOLD, POP, SWELL, UP, WHITE, cone, derived, drawn, lasting, line, node, particles, pow_star,
                     ring, sparks, sphere, timed, trail)
from mesh import Mesh

from . import GROUND, VOLT, beam, bolts, disc, field_pulses, inrush, part_of_object, pulses, shell, thunder, toon_model

CODE = "em"
MINT, COPPER = "#5dffd8", "#e08a3c"


def lightning_field(color, radius, height):
    return lasting(color, disc(radius), field_pulses(2.5, radius, 0.45),
                   particles("Bolts", "Bolt", turn=UP, at=[0, height, 0], order=3, rate=16 * radius, shape=cone(0, 0.9 * radius), size=[0.7, 1.2],
                             lifetime=0.16, rotation=[-40, 40], sizeOverLife=POP, colors=[CYAN, VOLT]), grows=True)


def effects():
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


def grenade_orbit():
    pose = {"position": [0, 0, 0.1], "rotation": [0, 180, 0], "scale": [6, 6, 1]}
    marker = node("Marker", children=[node("Disc", drawn("@Meshes/Quad.mesh", "@Effects/RangeCircle.mat"), **pose),
                                      node("Rim", drawn("@Meshes/Quad.mesh", "@Effects/Comic/Ring.mat"), **pose)])
    orbit = {"lineRenderer": "Line", "fxBoundPoint": "Marker", "iterationLength": 48, "iterationTimeLength": 0.06,
             "isCheckCollision": True}
    return lasting(VOLT, node("Line", line("Band", 0.2)), marker, fades=True, GrenadeOrbit=orbit)


def meshes():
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
    # Its layer meets only the stage.
    thrown = {"layer": "IgnoreRaycast", "components": {"Rigidbody": {"isContinuous": True, "interpolate": True}, "SphereCollider": {"radius": 0.15}}}
    yield "ThrowingObjectServer", thrown
    unfolding = {"tracks": {"Mast": {"scale": [[0, [0.01] * 3], [0.12, [0.8, 1.25, 0.8]], [0.22, [1, 1, 1]]]}}}
    controller = {"triggers": ["trg_landing"], "layers": [{
        "states": [{"name": "folded", "clip": {"tracks": {"Mast": {"scale": [[0, [0.01] * 3]]}}}}, {"name": "landing", "clip": unfolding}],
        "anyState": [{"to": "landing", "when": ["trg_landing"], "duration": 0}]}]}
    crackle = particles("Crackle", "Bolt", order=3, at=[0, 0.2, 0], rate=26, shape=sphere(0.4), size=[0.5, 0.85], lifetime=0.12, rotation=ANY_TURN,
                        sizeOverLife=POP, colors=[VOLT, CYAN])
    mast = node("Stand", {"Animator": {"controller": controller}}, [toon_model("Mast", "CoilMast", scale=[0.01] * 3)])
    body = part_of_object("Body", lasting(MINT, toon_model("Model", "Coil"), mast, node("Trail", {"TrailRenderer": trail(0.55, 0.35)}), crackle, grows=True))
    yield "ThrowingObjectClient", {**thrown, "children": [body]}

    yield "BarrierObjectServer", {"layer": "Bullet", "components": {"SphereCollider": {"isTrigger": True, "radius": 1.25, "center": [0, 0.9, 0]}}}
    cells = particles("Cells", "Hexagon", rate=16, shape={**sphere(1.25), "thickness": 0}, size=[0.3, 0.45], lifetime=0.6, sizeOverLife=SWELL)
    rim = particles("Rim", "Ring", rate=4, size=2.7, lifetime=0.5, sizeOverLife=1, colorOverLife=FADE)
    bubble = lasting(MINT, shell(diameter=2.5), cells, rim, grows=True, fades=True)
    broken = {"duration": 0.1, "alpha": {"isEnabled": True, "from": 1, "to": 0}, "otherEffectEvents": [{"name": "Fx/fx_ch_em_00/fx_em_ga_break"}]}
    endings = [*bubble["components"]["InOutEffect"]["outEffects"], broken]
    yield "BarrierObjectClient", {"children": [{**part_of_object("Bubble", bubble, outEffects=endings), "position": [0, 0.9, 0]}]}
