#!/usr/bin/env python3
"""Makes the base effects (Fx/base) and the common effects of the battle, with their meshes. See docs/effects.md."""

import json
from pathlib import Path

from mesh import Mesh

SERVED = Path(__file__).resolve().parents[2] / "content/served/default"
UP, FLAT = [-90, 0, 0], [90, 0, 0]  # an emitter that points up; a square that lies on the ground
GOLD, MONEY, WHITE, CYAN, RED, ORANGE = "#ffc619", "#4fd070", "#ffffff", "#35e0ff", "#ff3558", "#ff7a1a"
POP = [[0, 0.55], [0.18, 1], [0.65, 0.9], [1, 0]]
SHRINK = [[0, 1], [0.6, 0.8], [1, 0]]
SWELL = [[0, 0.3], [0.25, 1], [0.6, 0.9], [1, 0]]
EXPAND = [[0, 0.15], [0.3, 0.75], [1, 1]]
FADE = [[0, WHITE], [0.55, WHITE], [1, "#ffffff00"]]
THIN_OUT = [[0, "#ffffffb0"], [0.35, "#ffffff70"], [1, "#ffffff20"]]  # smoke must not hide a fight
SMALL_IN_THE_AIR = [[0, 0, 0, 5], [0.15, 0.5, 0, 0], [0.75, 0.5, 0, 0], [1, 1, 0, 0]]  # so that a throw hides no face
ANY_TURN = [0, 360]
# The suffix of a hit effect: its colour, and the picture that flies out of it.
STATUSES = {"stun": ("#fff23d", "Bolt"), "poison": ("#b44dff", "Bubble"), "penetrate": (CYAN, "Twinkle"),
            "debuff_speed": ("#4d7dff", "Arrow"), "paint": ("#ff4fc3", "Bubble"), "diarrhea": ("#a8742f", "Puff")}
SURFACES = {"default": "#d9d2e8", "stone": "#b9b4c9", "wood": "#d69a55", "metal": "#ffe27a", "soil": "#a67c52",
            "glass": "#aef0ff"}


def save(path, template, script="effects.py"):
    file = SERVED / f"{path}.prefab"
    file.parent.mkdir(parents=True, exist_ok=True)
    head = json.dumps({key: value for key, value in template.items() if key != "children"})
    children = "".join(f"  {json.dumps(child)},\n" for child in template.get("children", []))
    text = f'{head[:-1]}{", " if head != "{}" else ""}"children": [\n{children}]}}' if children else head
    file.write_text(f"// Made by scripts/art/{script}: change that, not this.\n{text}\n")


def comic(picture):
    return [f"@Effects/Comic/{picture}.mat"]


def node(name, components=None, children=None, **pose):
    return {"name": name, **pose, **({"components": components} if components else {}), **({"children": children} if children else {})}


def particles(name, picture, count=0, turn=None, at=None, look=None, order=0, **system):
    """One burst of `count`, or else a steady stream at the given `rate`."""
    timing = {"looping": False, "duration": 0.05, "bursts": [{"count": count}]} if count else {}
    tiles = {"tiles": [2, 2]} if picture in ("Burst", "Puff") else {}
    if picture == "Puff":
        system.setdefault("colorOverLife", THIN_OUT)
    renderer = {"materials": comic(picture), "castsShadows": False, "sortingOrder": order, **tiles, **(look or {})}
    pose = {**({"rotation": turn} if turn else {}), **({"position": at} if at else {})}
    return node(name, {"ParticleSystem": {**timing, "sizeOverLife": SHRINK, **system}, "ParticleRenderer": renderer}, **pose)


def pow_star(size, lifetime=0.2, **more):
    return particles("Star", "Burst", 1, order=2, size=size, lifetime=lifetime, rotation=ANY_TURN, sizeOverLife=POP, **more)


def sparks(count, speed, shape, size=0.1, lifetime=(0.18, 0.32), **more):
    return particles("Sparks", "Spark", count, order=1, look={"facing": "Velocity", "aspect": 3, "stretchSeconds": 0.04},
                     speed=speed, shape=shape, size=size, lifetime=lifetime, drag=5, **more)


def ring(size, lifetime, facing="Ground", **more):
    return particles("Ring", "Ring", 1, look={"facing": facing}, size=size, lifetime=lifetime, sizeOverLife=EXPAND,
                     colorOverLife=FADE, **more)


def puffs(name, count, size, speed, lifetime, shape=None, **more):
    return particles(name, "Puff", count, size=size, speed=speed, lifetime=lifetime, shape=shape or sphere(0.2),
                     rotation=[-25, 25], sizeOverLife=SWELL, drag=5, **more)


def twinkles(shape, size=(0.25, 0.45), **more):
    return particles("Twinkles", "Twinkle", order=3, shape=shape, size=size, lifetime=[0.35, 0.6], sizeOverLife=SWELL, **more)


def sphere(radius=0):
    return {"kind": "Sphere", "radius": radius}


def cone(angle, radius=0):
    return {"kind": "Cone", "angle": angle, "radius": radius}


def drawn(mesh, material):
    return {"MeshRenderer": {"mesh": mesh, "materials": [material], "castsShadows": False}}


def square(name, material, **pose):
    return node(name, drawn("@Meshes/Quad.mesh", material), rotation=FLAT, **pose)


def timed(seconds, color, *children, **components):
    return {"components": {"DestroyTimer": {"duration": seconds}, "FxTint": {"color": color}, **components}, "children": children}


def lasting(color, *children, grows=False, fades=False, **components):
    """It stays until it is stopped."""
    phases = [{"duration": 0.18}, {"duration": 0.22}]
    for phase, (start, end) in zip(phases, ((0, 1), (1, 0))):
        if grows:
            phase["scale"] = {"isEnabled": True, "from": [max(start, 0.01)] * 3, "to": [max(end, 0.01)] * 3,
                              "curve": [[0, 0, 0, 2.5], [1, 1, 0, 0]]}
        if fades:
            phase["alpha"] = {"isEnabled": True, "from": start, "to": end}
    in_out = {"inEffect": phases[0], "outEffects": phases[1:]}
    return {"components": {"InOutEffect": in_out, "FxTint": {"color": color}, **components}, "children": children}


def derived(base, color=None, scale=None, *children):
    return {"template": f"@Fx/{base}.prefab", **({"scale": [scale] * 3} if scale else {}),
            **({"components": {"FxTint": {"color": color}}} if color else {}), "children": children}


def status_variants(path):
    """The suffixes that a shot's riders add to the name of its tracer and its impact, each with that effect in its colour."""
    return [(f"_{status}", derived(path, color)) for status, (color, _) in STATUSES.items()]


def line(picture, width, **more):
    return {"LineRenderer": {"materials": comic(picture), "widthMultiplier": width, "castsShadows": False, **more}}


def trail(width, seconds):
    return {"materials": comic("Band"), "widthMultiplier": width, "width": [[0, 1], [1, 0]], "time": seconds,
            "minVertexDistance": 0.4, "castsShadows": False}


def base_effects():
    bullet = {"MoveToTarget": {"speed": 90, "disableOnFinish": True, "lookForward": True}}
    slug = particles("Slug", "Spark", 1, size=0.16, lifetime=3, speed=0.01, sizeOverLife=1, look={"facing": "Velocity", "aspect": 12})
    return {
        "flash": timed(0.2, GOLD, pow_star(0.75, 0.09, at=[0, 0, 0.15]), sparks(4, [9, 15], cone(16), 0.12, (0.07, 0.13))),
        "tracer": timed(3, GOLD, slug, **bullet),
        "impact": timed(0.4, GOLD, pow_star(1.2), sparks(8, [7, 12], sphere())),
        "slash": timed(0.35, CYAN, particles("Arc", "Slash", 1, turn=FLAT, look={"facing": "Object"}, size=3.4, lifetime=0.24,
                                             rotation=55, spin=-460, sizeOverLife=[[0, 0.75], [0.3, 1], [1, 1.05]], colorOverLife=FADE),
                       sparks(6, [6, 10], cone(55, 0.6), at=[0, 0, 1])),
        "ring": timed(0.65, CYAN, ring(4, 0.42, at=[0, 0.08, 0]),
                      puffs("Dust", 10, [0.45, 0.7], [6, 8], [0.4, 0.6], {"kind": "Circle", "radius": 0.3}, turn=UP, at=[0, 0.2, 0], colors=[WHITE])),
        "burst": timed(1.1, ORANGE, puffs("Smoke", 7, [1.2, 1.7], [3, 6], [0.7, 1], colors=["#5a4f7c", "#786c9c"], force=[0, 5, 0], startDelay=0.05),
                       puffs("Fire", 8, [1.1, 1.7], [3, 6], [0.35, 0.55], order=1), pow_star(4, 0.22, colors=["#ffe23d"]),
                       sparks(12, [10, 18], sphere(), 0.15, (0.3, 0.5), colors=[GOLD])),
        "beam": lasting("#ff4fc3", node("Line", line("Band", 0.4, points=[[0, 0, 0], [0, 0, 10]], useWorldSpace=False)),
                        particles("Star", "Burst", order=2, rate=24, size=[0.8, 1.1], lifetime=0.1, rotation=ANY_TURN), fades=True),
        "dome": lasting(CYAN, node("Shell", drawn("@Fx/base/Dome.mesh", "@Effects/Dome.mat"), scale=[3, 3, 3]), grows=True, fades=True),
        "flame": lasting(ORANGE, particles("Flames", "Flame", turn=UP, rate=26, space="World", shape=cone(8, 0.35), speed=[1.5, 2.8],
                                           size=[0.6, 1], lifetime=[0.4, 0.65], rotation=[-14, 14], sizeOverLife=SWELL,
                                           colorOverLife=[[0, WHITE], [1, "#ff6070"]])),
        "smoke": lasting("#c9c2e0", particles("Puffs", "Puff", turn=UP, rate=9, space="World", shape=cone(18, 0.2), speed=[1, 1.7],
                                              size=[0.7, 1.1], lifetime=[0.9, 1.3], spin=[-30, 30], sizeOverLife=SWELL)),
        "aura": lasting("#ffe23d", particles("Rays", "Spark", turn=UP, rate=26, shape={**cone(0, 0.65), "thickness": 0.2}, speed=[2.5, 4],
                                             size=0.13, lifetime=[0.35, 0.55], sizeOverLife=SWELL, look={"facing": "Velocity", "aspect": 6}),
                        particles("Ring", "Ring", at=[0, 0.08, 0], look={"facing": "Ground"}, duration=0.45, bursts=[{"count": 1}],
                                  size=2.2, lifetime=0.6, sizeOverLife=EXPAND, colorOverLife=FADE)),
        "area": lasting(RED, square("Disc", "@Effects/RangeCircle.mat", position=[0, 0.08, 0], scale=[4, 4, 1]), grows=True, fades=True),
        "trail": lasting(CYAN, node("Trail", {"TrailRenderer": trail(0.3, 0.25)}), fades=True),
    }


def gold_meshes():
    def bar(mesh, at, turn):
        with mesh.at(at, turn=(0, turn, 0)):
            mesh.paint(GOLD, glow=0.45).prism([(-0.15, 0), (-0.11, 0.15), (0.11, 0.15), (0.15, 0)], -0.3, 0.3)
            mesh.paint("#fff3a0", glow=0.7).box((-0.07, 0.15, -0.24), (0.07, 0.155, 0.24), without="-y -x +x -z +z")

    def bundle(mesh, at, turn):
        with mesh.at(at, turn=(0, turn, 0)):
            mesh.paint(MONEY, glow=0.4).box((-0.16, 0, -0.3), (0.16, 0.15, 0.3))
            mesh.paint("#fff6dc", glow=0.4).box((-0.17, -0.005, -0.06), (0.17, 0.16, 0.06))

    pyramid = [((x * 0.31 - 0.155 * (2 - row), row * 0.15, 0), 0) for row in range(3) for x in range(3 - row)]
    piles = {"01": [(bundle, (0, 0, 0), 0), (bundle, (0, 0.16, 0), 35)],
             "02": [(bundle, (-0.18, 0, 0), 0), (bundle, (0.18, 0, 0), 0), (bar, (0, 0.16, -0.16), 90), (bar, (0, 0.16, 0.16), 90),
                    (bar, (0, 0.31, 0), 20)],
             "03": [(bar, *place) for place in pyramid]}
    for tier, pieces in piles.items():
        mesh = Mesh()
        for make, at, turn in pieces:
            make(mesh, at, turn)
        mesh.write(SERVED / f"Fx/battle_common/Gold{tier}.mesh")
    dome = Mesh()
    dome.ball((0, 0, 0), 0.5, sides=24)
    dome.write(SERVED / "Fx/base/Dome.mesh")


def gold_effects():
    for tier, scale in (("01", 0.65), ("02", 0.7), ("03", 0.8)):
        pile = node("Pile", {**drawn(f"@Fx/battle_common/Gold{tier}.mesh", "@Materials/Toon.mat"),
                             "UpdateRotation": {"torque": [0, 110, 0], "isLocal": False}},
                    position=[0, 0.15, 0], rotation=[14, 0, 0], scale=[scale] * 3)
        glitter = twinkles({**sphere(0.5 * scale), "thickness": 0.3}, (0.35, 0.6), at=[0, 0.45, 0], rate=3 + 2 * int(tier))
        far = {"CustomCulling": {"radius": 1}, "FxLOD": {"particleSystems": ["Twinkles"], "renderers": ["Twinkles"]}}
        for suffix, effect in (("", lasting("#ffe95c", pile, glitter, grows=True, **far)), ("_low", lasting(GOLD, pile, grows=True))):
            in_out = effect["components"]["InOutEffect"]
            in_out["isStopEmissionWhenHide"] = False
            in_out["inEffect"]["duration"] = 0.9
            in_out["inEffect"]["scale"]["curve"] = SMALL_IN_THE_AIR
            in_out["outEffects"][0]["duration"] = 0.18  # shorter than the flight to whoever takes it
            yield f"fx_gold_{tier}{suffix}", effect
    yield "fx_bill_01", timed(
        1.4, GOLD, pow_star(2.4, 0.2, at=[0, 0.9, 0]),
        particles("Coins", "Coin", 26, turn=UP, at=[0, 0.8, 0], order=1, shape=cone(32, 0.3), speed=[5.5, 9], gravity=1.5,
                  size=[0.28, 0.4], lifetime=[0.6, 0.9], spin=[300, 700], look={"facing": "Tumbling"}),
        particles("Bills", "Bill", 20, turn=UP, at=[0, 0.8, 0], shape=cone(40, 0.3), speed=[7, 12], gravity=0.2, drag=3, turbulence=4,
                  size=[0.3, 0.4], lifetime=[0.9, 1.3], rotation=ANY_TURN, spin=[150, 400], colors=[MONEY], look={"facing": "Tumbling"}),
        twinkles(sphere(1.2), (0.35, 0.7), at=[0, 2.9, 0], looping=False, duration=0.8, rate=32))
    yield "fx_gold_remittance", timed(
        0.9, GOLD, particles("Coins", "Coin", rate=6, rateOverDistance=0.8, maxParticles=24, space="World", shape=sphere(0.2), speed=0.6,
                             size=[0.25, 0.36], lifetime=0.35, looping=False, duration=0.5),
        node("Trail", {"TrailRenderer": trail(0.14, 0.2)}), MoveToTarget={"duration": 0.45, "lookForward": True})


def hit_effects():
    for number, color, scale in ((1, GOLD, 0.8), (2, ORANGE, 1.15), (3, RED, 0.8), (4, RED, 1.15)):
        head_shot = [ring(1.9, 0.25, "Camera")] if number % 2 == 0 else []
        yield f"fx_hit_000{number}", derived("base/impact", color, scale, *head_shot)
    for number in (1, 2):
        for status, (color, picture) in STATUSES.items():
            signs = particles("Signs", picture, 4, order=3, shape=sphere(0.2), speed=[2.5, 4], drag=4, size=[0.35, 0.5], lifetime=0.36)
            yield f"fx_hit_000{number}_{status}", derived(f"battle_common/fx_hit_000{number}", color, None, signs)
    yield "fx_hit_blow_0001", derived("base/impact", "#ffe23d", 1.5, ring(1.9, 0.28, "Camera", colors=[WHITE]))


def field_area():
    def art_set(name, color, active):
        parts = {"imageFieldAreaCircleOrFan": "Circle", "imageFieldAreaSquare": "Square", "projectorCube": "Projector",
                 "sphere": "Sphere", "sphereRenderer": "Sphere", "line": "Line", "lineEnd": "LineEnd", "imageMarker": "Marker"}
        hidden = [square("Circle", "@Effects/RangeCircle.mat"), square("Square", "@Effects/RangeSquare.mat"),
                  node("Projector", {"Projector": {"materials": comic("Range")}}, rotation=FLAT),
                  node("Sphere", drawn("@Fx/base/Dome.mesh", "@Effects/Dome.mat")),
                  square("LineEnd", comic("Ring")[0], scale=[1.2, 1.2, 1]), square("Marker", comic("Hexagon")[0], scale=[1.2, 1.2, 1])]
        children = [{**part, "active": False} for part in hidden] + [node("Line", line("Band", 0.2))]
        fields = {field: f"{name}/{part}" for field, part in parts.items()}
        return node(name, {"FxFieldAreaResource": fields, "FxTint": {"color": color}}, children, active=active)

    collision = node("MarkerCollision", {"BoxCollider": {"isTrigger": True}, "CollisionChecker": {}}, layer="Bullet", active=False)
    fields = {"markerCollision": "MarkerCollision", "defaultType": "Default", "custom05Type": "Custom05", "custom08Type": "Custom08"}
    return {"position": [0, 0.2, 0], "components": {"FxFieldArea": fields},
            "children": [art_set("Default", CYAN, True), art_set("Custom05", RED, False), art_set("Custom08", GOLD, False), collision]}


def indicators():
    yield "fx_field_area", field_area()
    parts = {"targetRingRoot": "RingRoot", "targetRing": "RingRoot/Ring", "targetArrowRoot": "ArrowRoot",
             "targetArrowHeadRoot": "HeadRoot", "targetArrowHead": "HeadRoot/Head", "arrowRootPositionOffset": -1,
             "arrowHeadRootPositionOffset": -0.7}
    yield "fx_target_circle_00", {"components": {"FxTargetCircle": parts, "FxTint": {"color": CYAN}}, "children": [
        node("RingRoot", children=[node("Ring", children=[square("Picture", comic("Ring")[0])])], position=[0, 0.1, 0], scale=[0, 1, 0]),
        node("ArrowRoot", children=[square("Arrow", "@Effects/Plain.mat", position=[0, 0.1, 0.5], scale=[0.25, 1, 1])], active=False),
        node("HeadRoot", children=[node("Head", drawn("@Meshes/Quad.mesh", comic("Arrow")[0]), position=[0, 0.11, 0], rotation=[90, 180, 0])], active=False)]}
    pin = particles("Pin", "Arrow", at=[0, 1.7, 0], turn=FLAT, duration=0.7, bursts=[{"count": 1}], lifetime=0.7, speed=1, size=1, sizeOverLife=1)
    guide = {"lineRenderer": "Line", "iconStart": "Start", "iconEnd": "End", "linePositionOffset": [0, 0.15, 0], "navMeshQueryNodeCapacity": 2048}
    yield "fx_navigation_line_personal", {"components": {"FxNavigationLine": guide, "FxTint": {"color": CYAN}}, "children": [
        node("Line", line("Chevron", 0.3, facing="Object", materials=["@Effects/Plain.mat"]), rotation=FLAT),
        node("Start", children=[square("Ring", comic("Ring")[0], scale=[1.1, 1.1, 1])], active=False),
        node("End", children=[square("Ring", comic("Ring")[0], scale=[2, 2, 1]), pin], active=False)]}


def screen_flash(color):
    """Lights up the edges of the battle's canvas, so a hit also shows on the levels without post-processing."""
    seconds, width = 0.3, 70
    sides = [("Left", [width, 0], 0), ("Right", [width, 0], 180), ("Bottom", [0, width], 90), ("Top", [0, width], -90)]
    edges = [node(side, {"RectTransform": {"anchor": f"{side}Stretch", "size": size},
                         "Shape": {"color": f"{color}a0", "gradient": f"{color}00", "gradientAngle": angle}})
             for side, size, angle in sides]
    fade = {"tracks": {"Edges": {"CanvasGroup.alpha": [[0, 1], [seconds, 0]]}}}
    timeline = {"tracks": [{"type": "AnimationTrack", "clips": [{"clip": fade}]}]}
    return {"components": {"RectTransform": {}, "DestroyTimer": {"duration": seconds},
                           "PlayableDirector": {"wrapMode": "Hold", "timeline": timeline}},
            "children": [node("Edges", {"RectTransform": {}, "CanvasGroup": {"blocksRaycasts": False}}, edges)]}


def common_effects():
    yield "fx_screen_damage", screen_flash("#e0102c")
    yield "fx_screen_shield", screen_flash("#20d8ff")
    yield from gold_effects()
    yield from hit_effects()
    yield from indicators()
    yield "fx_heal00", timed(1.5, "#4dff88", ring(2.2, 0.6, at=[0, 0.08, 0]),
                             particles("Crosses", "Plus", turn=UP, at=[0, 0.3, 0], looping=False, duration=0.7, rate=14, shape=cone(0, 0.6),
                                       speed=[1.4, 2.2], size=[0.25, 0.42], lifetime=0.75, sizeOverLife=SWELL))
    # A figure that is being put together. The effect's origin is the figure's middle.
    yield "fx_loading", lasting("#cfc4ff", particles("Cloud", "Puff", turn=UP, at=[0, -0.8, 0], rate=18, prewarm=True, shape=cone(0, 0.28), speed=[1.9, 2.5],
                                                     size=[0.62, 0.82], lifetime=[0.65, 0.8], orbit=280, spin=[-90, 90], sizeOverLife=SWELL, colorOverLife=FADE),
                                twinkles(sphere(0.75), (0.35, 0.6), rate=8, colors=[GOLD]))
    # A weapon that cools down.
    yield "fx_overheat", lasting("#ffffff", particles("Steam", "Puff", space="World", rate=18, shape=sphere(0.04), speed=0.25, force=[0, 5, 0], drag=1.5,
                                                      size=[0.13, 0.25], lifetime=[0.5, 0.8], spin=[-90, 90], sizeOverLife=SWELL, colorOverLife=FADE),
                                 particles("Sparks", "Spark", space="World", order=1, rate=14, shape=sphere(0.04), speed=[1, 2], gravity=0.8, size=0.05,
                                           lifetime=[0.2, 0.35], colors=[ORANGE, RED], look={"facing": "Velocity", "aspect": 3}))
    shield = {"look": {"facing": "Object"}, "sizeOverLife": POP, "colorOverLife": [[0, "#ffffffc0"], [1, "#ffffff40"]]}
    yield "fx_gs_barrier", timed(0.4, "#ffe23d", particles("Shield", "Hexagon", 1, size=1.2, lifetime=0.3, **shield), sparks(5, [4, 7], cone(70)))
    yield "fx_wall", timed(0.6, RED, particles("Shield", "Hexagon", 1, size=1.6, lifetime=0.5, **shield), ring(3, 0.5, "Object"))


def blast(color, picture, size=0.2, **more):
    """What a card sends out on all sides, over a radius of 2 m: a ring, and a wave of pictures that tell what it does."""
    wave = particles("Wave", picture, 24, turn=UP, at=[0, 0.25, 0], order=2, shape={"kind": "Circle", "radius": 0.25}, speed=[3.2, 4.4], lifetime=[0.42, 0.5],
                     size=[0.75 * size, size], sizeOverLife=SWELL, **more)
    return timed(0.7, color, ring(4, 0.45, at=[0, 0.08, 0]), wave, pow_star(0.55, 0.2, at=[0, 0.35, 0]))


def blasts():
    yield "push", blast("#6be4ff", "Spark", 0.1, look={"facing": "Velocity", "aspect": 7})
    yield "stun", blast("#ffe23d", "Bolt", 0.34, rotation=ANY_TURN)
    yield "poison", blast("#a33dff", "Bubble", force=[0, 3, 0])
    yield "paint", blast("#ff4fb0", "Puff", 0.3, rotation=ANY_TURN, colorOverLife=FADE)
    yield "slow", blast("#7a8cff", "Arrow", 0.24)
    yield "steal", blast("#c86bff", "Twinkle", 0.3, colors=[GOLD, "#c86bff"])


def other_effects():
    def card(size, **pose):
        return node("Card", {"SpriteRenderer": {}, "CardArtScaleFix": {"drawModeSize": size}}, **pose)

    def shown_for(seconds, effect):
        effect["components"]["InOutEffect"]["outTimer"] = {"isEnabled": True, "time": seconds, "isOutFromStart": True}
        return effect

    def exclamation(height):
        return timed(1, RED, particles("Mark", "Exclamation", 1, at=[0, height, 0], order=3, size=0.8, lifetime=0.9,
                                       sizeOverLife=[[0, 0.2], [0.1, 1.3], [0.2, 1], [0.85, 1], [1, 0]]),
                     pow_star(1.4, 0.5, at=[0, height, 0], colors=["#ffe23d"]))

    def halo(size):
        return particles("Halo", "Burst", 1, order=-1, size=size, lifetime=1.2, spin=60, sizeOverLife=1)

    # In a brawl several players use cards at once. Those who stand near need no larger sign than others.
    over_head = node("Holder", {"Billboard": {"fullSizeDistance": 10}}, [card(0.6, rotation=[0, 180, 0]), halo(1.05)], position=[0, 2.6, 0])
    for name, effect in blasts():
        yield f"skill/fx_blast_{name}", effect
    yield "skill/fx_bullet_art", shown_for(1, lasting("#ffe23d", over_head, grows=True))
    before_camera = node("Holder", children=[card(0.8), halo(1.3)], position=[0, 0.22, 1], scale=[0.17] * 3)
    yield "skill/fx_bullet_change", shown_for(0.7, lasting("#ffe23d", before_camera, fades=True))
    yield "fx_elite_00/fx_elite_exclamation", exclamation(2.4)
    yield "fx_drone_00/fx_drone_exclamation", exclamation(1)
    yield "fx_drone_00/fx_drone_00_muzzle", derived("base/flash", RED)
    yield "fx_drone_00/fx_drone_00_bullet", derived("base/tracer", RED, 1.3)
    scrap = particles("Scrap", "Shard", 10, order=2, shape=sphere(0.3), speed=[5, 9], gravity=1.5, size=[0.2, 0.4], lifetime=[0.6, 1],
                      spin=[200, 600], colors=["#8d93b5"])
    yield "fx_drone_00/fx_drone_00_explosion", derived("base/burst", None, 0.7, scrap)
    yield "fx_handgun_00/fx_handgun_00_muzzle", derived("base/flash")
    yield "fx_handgun_00/fx_handgun_00_bullet", derived("base/tracer")
    for surface, color in SURFACES.items():
        chips = particles("Chips", "Shard", 4, order=1, shape=cone(50), speed=[2.5, 5], gravity=1.5, size=[0.09, 0.16], lifetime=0.4, spin=[200, 600])
        parts = [pow_star(0.5, 0.1), sparks(6, [5, 9], cone(60), 0.06)] if surface == "metal" else [puffs("Dust", 3, [0.3, 0.5], [1, 3], 0.4, cone(40)), chips]
        yield f"fx_default_impact/fx_impact_{surface}", timed(0.5, color, *parts)
    yield "fx_battle_start/fx_landing", derived("base/ring", WHITE)


def main():
    gold_meshes()
    for name, effect in base_effects().items():
        save(f"Fx/base/{name}", effect)
    for name, effect in common_effects():
        save(f"Fx/battle_common/{name}", effect)
    for name, effect in other_effects():
        save(f"Fx/{name}", effect)
    for name in ("fx_handgun_00/fx_handgun_00_bullet", *(f"fx_default_impact/fx_impact_{surface}" for surface in SURFACES)):
        for suffix, variant in status_variants(name):
            save(f"Fx/{name}{suffix}", variant)


if __name__ == "__main__":
    main()
