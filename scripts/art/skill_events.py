#!/usr/bin/env python3
"""Makes what a player sees as their own special skill begins: a close-up, a band with the gang's portrait and the
skill's name, and then a wide shot. See docs/gangs.md."""

import json
import re
from collections import namedtuple

from effects import SERVED, node, save

MASTER_DATA = SERVED.parents[1] / "masterdata"
# The close-up lasts `close` seconds. The wide shot, from `distance` metres, ends `wide` seconds after the skill's start.
Event = namedtuple("Event", "color close wide distance", defaults=[0.55, 1.3, 7])
EVENTS = {
    "ch_001_gl": Event("#ffd21f", wide=0.7, distance=4),
    "ch_002_ds": Event("#ff7a1a", 0.55, 1.7, 8),
    "ch_003_an": Event("#b44dff", 0.75, 0.8, 4),
    "ch_004_cb": Event("#ff4fc3"),
    "ch_005_sg": Event("#ff3558", 0.5, 2.3, 9),
    "ch_006_fh": Event("#5dffb0"),
    "ch_007_mr": Event("#ff5c9d", wide=1.5, distance=6),
    "ch_008_pm": Event("#4da6ff", distance=8),
    "ch_009_nt": Event("#ff5a1a"),
    "ch_010_nm": Event("#8a5cff"),
    "ch_011_em": Event("#35e0ff"),
    "ch_012_vl": Event("#7dff5d"),
    "ch_501_dn": Event("#ff3558", 0.5, 0.9, 11),
}
INK = "#1b1033"
BAND_SECONDS = 0.9


def played(seconds, tracks, ending, children, **components):
    """An object that plays these tracks as it appears. `ending` is "disableOnFinish" or "destroyOnFinish"."""
    clips = [{"start": 0, "duration": seconds, "clip": {"tracks": tracks}}]
    return {"components": {**components, "PlayableDirector": {"timeline": {"tracks": [{"type": "AnimationTrack", "clips": clips}]}},
                           "PlayableDirectorController": {ending: True}}, "children": children}


def shot(name, priority, seconds, ending, height, offset, yaws, fields_of_view, cuts_away=None):
    """A camera that circles the player's figure at this height, and zooms. It keeps out of walls, or else it doesn't
    show what is nearer to it than `cuts_away`."""
    camera = {"priority": priority, "follow": "Pivot", "lookAt": "Pivot", "listensToImpulses": True,
              "lens": {"fieldOfView": fields_of_view[0], "nearClip": cuts_away or 0.15, "farClip": 600},
              "transposer": {"followOffset": offset}, "composer": {}}
    if not cuts_away:
        camera["wallAvoidance"] = {"layers": ["Default"]}
    tracks = {"Pivot": {"rotation": [[0, [0, yaws[0], 0]], [seconds, [0, yaws[1], 0], "OutCubic"]]},
              name: {"VirtualCamera.lens.fieldOfView": [[0, fields_of_view[0]], [seconds, fields_of_view[1], "OutCubic"]]}}
    return played(seconds, tracks, ending, [node("Pivot", position=[0, height, 0], rotation=[0, yaws[0], 0]),
                                            node(name, {"VirtualCamera": camera})])


def band(gang, color, skill_id):
    def graphic(name, kind, place, beside=None, **fields):
        return node(name, {"RectTransform": place, kind: {"raycastTarget": False, **fields}, **(beside or {})})

    caption = {"TextLocalization": {"textType": "TextGang", "hashKey": f"GANG_SKILL_{skill_id}_NAME"}}
    pattern = {"kind": "Stripes", "color": "#ffffff38", "spacing": 46, "thickness": 0.35, "angle": 70}
    parts = [
        graphic("Back", "Shape", {"size": [3800, 190]}, color=color, outline={"width": 10, "color": INK}, pattern=pattern),
        graphic("Burst", "Shape", {"size": [430, 430], "position": [-340, 50]}, color="#ffffff", spikes=14, outline={"width": 8, "color": INK}),
        graphic("Portrait", "RawImage", {"size": [400, 400], "position": [-340, 105]},
                texture=f"@UI/Chara/ui_Chara3D_{gang[3:6]}{gang[-2:]}.png"),
        graphic("Name", "Text", {"size": [640, 150], "position": [190, 0]}, caption, size=92, minSize=40, bold=True, italic=True,
                wrap=False, color="#ffffff", outline={"width": 10, "color": INK}),
    ]
    sweep = [[0, -2600], [0.14, -30, "OutCubic"], [BAND_SECONDS - 0.15, 30], [BAND_SECONDS, 3200, "InCubic"]]
    tracks = {"Band": {"position.x": sweep, "CanvasGroup.alpha": [[BAND_SECONDS - 0.12, 1], [BAND_SECONDS, 0]]},
              "Band/Burst": {"rotation": [[0, [0, 0, 0]], [BAND_SECONDS, [0, 0, -50]]]}}
    holder = node("Band", {"RectTransform": {"anchor": [0.5, 0.17, 0.5, 0.17], "size": [1080, 190], "position": [-2600, 0]}, "CanvasGroup": {}},
                  parts, rotation=[0, 0, 5])
    return {"layer": "UI", **played(BAND_SECONDS, tracks, "destroyOnFinish", [holder], RectTransform={})}


def table(name):
    """The master data's files have comments and trailing commas."""
    text = re.sub(r"^\s*//.*$", "", (MASTER_DATA / f"{name}.json").read_text(), flags=re.M)
    return json.loads(re.sub(r",(\s*[]}])", r"\1", text))


def main():
    skills = {row["id"]: row["skillId"] for row in table("GangData")}
    for gang, event in EVENTS.items():
        behind = [0, event.distance * 0.42, -event.distance]
        templates = {
            "": shot("SkillEventCamera", 10, event.wide, "disableOnFinish", 1.3, behind, (-24, 0), (70, 66)),
            "_CutIn_Camera": shot("SkillCutInCamera", 20, event.close, "destroyOnFinish", 0.8, [0, 0.6, 3.2], (-40, -14), (54, 44), 1.8),
            "_CutIn_UI": band(gang, event.color, skills[int(gang[3:6])]),
        }
        for suffix, template in templates.items():
            save(f"CameraEvent/ActorsEvent/{gang}/{gang}_EventSpecialSkill{suffix}", template, "skill_events.py")


if __name__ == "__main__":
    main()
