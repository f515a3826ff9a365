#!/usr/bin/env python3
"""Makes what is seen as a special skill begins. Its player gets a close-up before a sunburst, a band with the gang's
portrait and the skill's name, and then a wide shot. The others get a pillar of light, and the place that the skill is
about to strike. The wind-up of a gang action, in the same colour, is made here too. See docs/gangs.md."""

import json
import math
import re
from collections import namedtuple

from effects import POP, RED, SERVED, SWELL, UP, WHITE, cone, lasting, node, particles, ring, save, square, timed
from kit_looks import WIDE_CIRCLE
from mesh import Mesh, mixed

MASTER_DATA = SERVED.parents[1] / "masterdata"
# The close-up lasts `close` seconds. The wide shot, from `distance` metres, ends `wide` seconds after the skill's start.
# It looks at a point `height` metres up, from `slope` metres above that for each metre of its distance.
Event = namedtuple("Event", "color close wide distance height slope", defaults=[0.55, 1.3, 7, 1.3, 0.42])
EVENTS = {
    "ch_001_gl": Event("#ffd21f", wide=0.7, distance=4),
    "ch_002_ds": Event("#ff7a1a", 0.55, 1.7, 8),
    "ch_003_an": Event("#b44dff", 0.75, 0.8, 4),
    "ch_004_cb": Event("#ff4fc3", height=2, slope=0.2),
    "ch_005_sg": Event("#ff3558", 0.5, 2.3, 7),
    "ch_006_fh": Event("#5dffb0"),
    "ch_007_mr": Event("#ff5c9d", wide=1.5, distance=7, height=3.2, slope=-0.2),
    "ch_008_pm": Event("#4da6ff", distance=8),
    "ch_009_nt": Event("#ff5a1a"),
    "ch_010_nm": Event("#8a5cff"),
    "ch_011_em": Event("#35e0ff"),
    "ch_012_vl": Event("#7dff5d", distance=8, height=2.4, slope=0.1),
    "ch_501_dn": Event("#ff3558", 0.5, 0.9, 11),
}
# The skills that strike around their player: the record, the way to its radius, and the seconds until the blow.
WARNINGS = {
    "ch_002_ds": ("punch", ["radius"], 0.92),
    "ch_008_pm": ("damageBarrier", ["radius"], 0.7),
    "ch_011_em": ("teslaCoil", ["energyField", "radius"], 0.7),
    "ch_501_dn": ("transformZizor", ["radius"], 1.22),
}
INK = "#1b1033"
BAND_SECONDS = 0.9


def played(seconds, tracks, ending, children, **components):
    """An object that plays these tracks as it appears. `ending` is "disableOnFinish" or "destroyOnFinish"."""
    clips = [{"start": 0, "duration": seconds, "clip": {"tracks": tracks}}]
    return {"components": {**components, "PlayableDirector": {"timeline": {"tracks": [{"type": "AnimationTrack", "clips": clips}]}},
                           "PlayableDirectorController": {ending: True}}, "children": children}


def shot(name, priority, seconds, ending, height, offset, yaws, fields_of_view, scenery=None):
    """A camera that circles the player's figure at this height, and zooms. It keeps out of walls, and the player in its
    picture, unless it has scenery of its own: then the picture has nothing else."""
    camera = {"priority": priority, "follow": "Pivot", "lookAt": "Pivot", "listensToImpulses": True,
              "lens": {"fieldOfView": fields_of_view[0], "nearClip": 0.15, "farClip": 600},
              "transposer": {"followOffset": offset}, "composer": {}}
    if not scenery:
        camera["wallAvoidance"] = {"layers": ["Default"], "maxTilt": 45, "minDistance": 3}
    tracks = {"Pivot": {"rotation": [[0, [0, yaws[0], 0]], [seconds, [0, yaws[1], 0], "OutCubic"]]},
              name: {"VirtualCamera.lens.fieldOfView": [[0, fields_of_view[0]], [seconds, fields_of_view[1], "OutCubic"]]}}
    return played(seconds, tracks, ending, [node("Pivot", children=scenery, position=[0, height, 0], rotation=[0, yaws[0], 0]),
                                            node(name, {"VirtualCamera": camera})])


def sunburst(color, reach=9):
    """Rays around a jagged star, which face -z."""
    def point(step, radius):
        return radius * math.sin(step * math.pi / 14), radius * math.cos(step * math.pi / 14)

    mesh = Mesh()
    for i in range(28):
        mesh.paint(mixed(color, INK, 0.72 if i % 2 else 0.3), glow=1).flat([(0, 0), point(i, reach), point(i + 1, reach)])
        for z, scale, paint in ((-0.01, 1.07, INK), (-0.02, 1, mixed(color, WHITE, 0.6))):
            mesh.paint(paint, glow=1).flat([(0, 0), *(point(j, scale * (0.72 if j % 2 else 1.05)) for j in (i, i + 1))], z)
    return mesh


def backdrop(mesh):
    """It stands behind the figure. From behind it can't be seen."""
    rays = node("Rays", {"MeshRenderer": {"mesh": mesh, "materials": ["@Materials/Toon.mat"], "castsShadows": False},
                         "UpdateRotation": {"torque": [0, 0, 50]}})
    return node("Backdrop", children=[rays], position=[0, 0.25, -1.1], rotation=[0, 180, 0])


def call(color, warning):
    """What the others see. The ring on the ground reaches the rim as the blow falls."""
    pillar = node("Pillar", tag="OtherThanManualPlayer", children=[
        particles("Rays", "Spark", turn=UP, looping=False, duration=0.4, rate=90, shape={**cone(2, 1.1), "thickness": 0.1}, speed=[18, 34],
                  size=[0.3, 0.55], lifetime=0.28, sizeOverLife=SWELL, colors=[color, color, WHITE], look={"facing": "Velocity", "aspect": 9}),
        particles("Sign", "Exclamation", 1, at=[0, 3.2, 0], order=4, size=1.9, lifetime=0.65, sizeOverLife=POP, colors=[RED]),
        ring(6, 0.4, at=[0, 0.1, 0], colors=[color])])
    if not warning:
        return timed(0.7, WHITE, pillar)
    record, way, seconds = warning
    radius = read_json(SERVED / f"Weapon/SpecialSkills/{record}.asset")
    for key in way:
        radius = radius[key]
    fuse = particles("Fuse", "Range", 1, at=[0, 0.14, 0], look={"facing": "Ground"}, size=2 * radius, lifetime=seconds, sizeOverLife=[[0, 0], [1, 1]])
    disc = square("Disc", WIDE_CIRCLE, position=[0, 0.1, 0], scale=[2 * radius, 2 * radius, 1])
    # The ground is seen at a flat angle, so signs stand along the rim too.
    signs = particles("Signs", "Exclamation", round(2.2 * radius), turn=UP, at=[0, 0.6, 0], shape={**cone(0, radius), "thickness": 0}, size=1.1,
                      lifetime=seconds, sizeOverLife=[[0, 0], [0.12, 1], [1, 1]], look={"facing": "Upright"})
    reach = node("Reach", {"FxTint": {"color": RED}}, [disc, fuse, signs], tag="OtherThanManualPlayer")
    return timed(seconds, WHITE, pillar, reach)


def wind_up(color):
    """What the others see while a gang action charges: rings that close in, under a warning sign."""
    rings = particles("Rings", "Ring", at=[0, 1, 0], rate=4, prewarm=True, size=3.6, lifetime=0.4, sizeOverLife=[[0, 1], [1, 0.45]])
    sign = particles("Sign", "Exclamation", at=[0, 2.9, 0], order=4, duration=0.3, bursts=[{"count": 1}], size=1.3, lifetime=0.31,
                     sizeOverLife=[[0, 1], [1, 0.75]])
    rays = particles("Rays", "Spark", turn=UP, rate=24, shape={**cone(0, 0.8), "thickness": 0.1}, speed=[4, 7], size=0.24, lifetime=0.35,
                     sizeOverLife=SWELL, look={"facing": "Velocity", "aspect": 7})
    return lasting(color, node("Signs", children=[rings, rays, sign], tag="OtherThanManualPlayer"))


def band(color, skill_id):
    def graphic(name, kind, place, beside=None, **fields):
        return node(name, {"RectTransform": place, kind: {"raycastTarget": False, **fields}, **(beside or {})})

    caption = {"TextLocalization": {"textType": "TextGang", "hashKey": f"GANG_SKILL_{skill_id}_NAME"}}
    pattern = {"kind": "Stripes", "color": "#ffffff38", "spacing": 46, "thickness": 0.35, "angle": 70}
    parts = [
        graphic("Back", "Shape", {"size": [3800, 190]}, color=color, outline={"width": 10, "color": INK}, pattern=pattern),
        graphic("Burst", "Shape", {"size": [430, 430], "position": [-340, 50]}, color="#ffffff", spikes=14, outline={"width": 8, "color": INK}),
        graphic("Portrait", "SpriteImage", {"size": [400, 400], "position": [-340, 105]}),
        graphic("Name", "Text", {"size": [640, 150], "position": [190, 0]}, caption, size=92, minSize=40, bold=True, italic=True,
                wrap=False, color="#ffffff", outline={"width": 10, "color": INK}),
    ]
    sweep = [[0, -2600], [0.14, -30, "OutCubic"], [BAND_SECONDS - 0.15, 30], [BAND_SECONDS, 3200, "InCubic"]]
    tracks = {"Band": {"position.x": sweep, "CanvasGroup.alpha": [[BAND_SECONDS - 0.12, 1], [BAND_SECONDS, 0]]},
              "Band/Burst": {"rotation": [[0, [0, 0, 0]], [BAND_SECONDS, [0, 0, -50]]]}}
    holder = node("Band", {"RectTransform": {"anchor": [0.5, 0.17, 0.5, 0.17], "size": [1080, 190], "position": [-2600, 0]}, "CanvasGroup": {},
                           "ParticipantView": {"imagePortrait": "Band/Portrait"}},
                  parts, rotation=[0, 0, 5])
    return {"layer": "UI", **played(BAND_SECONDS, tracks, "destroyOnFinish", [holder], RectTransform={})}


def read_json(file):
    """The content's files have comments and trailing commas."""
    text = re.sub(r"^\s*//.*$", "", file.read_text(), flags=re.M)
    return json.loads(re.sub(r",(\s*[]}])", r"\1", text))


def main():
    skills = {row["id"]: row["skillId"] for row in read_json(MASTER_DATA / "GangData.json")}
    for gang, event in EVENTS.items():
        behind = [0, event.distance * event.slope, -event.distance]
        folder, code = f"CameraEvent/ActorsEvent/{gang}", gang[-2:]
        sunburst(event.color).write(SERVED / f"{folder}/Sunburst.mesh")
        save(f"Fx/fx_ch_{code}_00/fx_{code}_gs_call", call(event.color, WARNINGS.get(gang)), "skill_events.py")
        save(f"Fx/fx_ch_{code}_00/fx_{code}_ga_wind_up", wind_up(event.color), "skill_events.py")
        templates = {
            "": shot("SkillEventCamera", 10, event.wide, "disableOnFinish", event.height, behind, (-24, 0), (70, 66)),
            "_CutIn_Camera": shot("SkillCutInCamera", 20, event.close, "destroyOnFinish", 0.8, [0, 0.6, 3.2], (-40, -14), (54, 44),
                                  [backdrop(f"@{folder}/Sunburst.mesh")]),
            "_CutIn_UI": band(event.color, skills[int(gang[3:6])]),
        }
        for suffix, template in templates.items():
            save(f"{folder}/{gang}_EventSpecialSkill{suffix}", template, "skill_events.py")


if __name__ == "__main__":
    main()
