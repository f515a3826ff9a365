#!/usr/bin/env python3
"""Writes what motion/ describes into the served content: clips, controller, and each gang's actor and events.

  actors.py               everything
  actors.py electra       one file of motion/kits; "common" is what all share
  actors.py vault slide   only these common clips, while posing them
"""

import importlib
import json
import pkgutil
import sys
from pathlib import Path

from figure.posing import solve
from figure.skeleton import object_name
from motion import controller, events, gestures, holds, kits, reactions, slots, templates, travel
from motion.clips import held
from readable_json import json_text

CONTENT = Path(__file__).resolve().parents[2] / "content/served/default"
COMMON_CLIPS = travel.clips() | reactions.clips() | gestures.clips() | holds.clips() | slots.clips()
SHARED_CONTROLLER = f"{templates.COMMON}/Gang.controller"
KITS = [module.name for module in pkgutil.iter_modules(kits.__path__)]


def frames(vectors, digits):
    rows = [[round(value, digits) if round(value, digits) % 1 else round(value) for value in vector]
            for vector in vectors]
    return {"frames": rows[:1] if all(row == rows[0] for row in rows) else rows}


def clip_file(name, clip):
    times = [frame / clip.frame_rate for frame in range(round(clip.seconds * clip.frame_rate) + 1)]
    try:
        solved = [solve(clip.motion(time)) for time in times]
    except ValueError as error:
        sys.exit(f"{name}: {error}")
    tracks = {bone: {"rotation": frames((rotations[bone].angles() for _, rotations in solved), 1)}
              for bone in solved[0][1] if clip.only is None or bone.endswith(clip.only)}
    if "Hips" in tracks:
        tracks["Hips"]["position"] = frames((hips for hips, _ in solved), 4)
    calls = [{"time": time, "function": function, "isOptional": True} for time, function in clip.calls]
    return ({"length": round(times[-1], 5), "loop": clip.loop, "frameRate": clip.frame_rate}
            | ({"events": calls} if calls else {})
            | ({"rootMotion": frames(map(clip.travel, times), 3)} if clip.travel else {})
            | {"tracks": {f"**/{object_name(bone)}": properties for bone, properties in (tracks | clip.tracks).items()}})


def common_clip_path(name):
    return f"{controller.CLIP_FOLDER}/{name}.anim"


def common_files():
    yield f"{templates.COMMON}/Skeleton.prefab", templates.skeleton_template()
    yield f"{templates.COMMON}/Body.prefab", templates.body_template()
    yield templates.DASH_LINE["EffectName"] + ".prefab", templates.dash_line_template()
    yield SHARED_CONTROLLER, controller.controller()
    for name, clip in COMMON_CLIPS.items():
        yield common_clip_path(name), clip_file(name, clip)


def kit_files(module_name):
    kit = importlib.import_module(f"motion.kits.{module_name}").KIT
    folder = templates.folder(kit)
    own = {"idle": held(kit.stand)} | kit.clips
    for name, clip in own.items():
        yield f"{folder}/Clips/{name}.anim", clip_file(f"{module_name}'s {name}", clip)

    held_clips = {slot: holds.clip_name(kit.hold, slot) for slot in kit.hold.clips if slot not in own}
    overrides = {slot: common_clip_path(name) for slot, name in held_clips.items() if name != slot}
    overrides |= {name: f"{folder}/Clips/{name}.anim" for name in own if name in COMMON_CLIPS}
    unused = set(holds.clips()) - set(held_clips.values())
    played = {name: clip for name, clip in COMMON_CLIPS.items() if name not in unused} | own
    yield templates.events_path(kit), events.event_asset(kit, played)

    controller_path = SHARED_CONTROLLER
    if kit.states or kit.entries:
        controller_path = f"{folder}/{kit.name}.controller"
        text = json.dumps(controller.controller(kit.states, kit.entries))
        yield controller_path, json.loads(text.replace("{own}", f"{folder}/Clips"))
    if kit.is_enemy:
        yield f"{folder}/{kit.name}.prefab", templates.enemy_template(kit, controller_path, overrides)
    else:
        yield f"{folder}/{kit.name}01.prefab", templates.gang_template(kit, controller_path, overrides)
        yield f"{folder}/{kit.name}01_home.prefab", templates.home_template(kit)
        yield f"{folder}/{kit.name}_HomeSettings.asset", templates.home_settings()
        yield templates.motion_effects_path(kit), templates.motion_effects(kit)


def files(names):
    """Each as (path, text)."""
    for name in names:
        if name == "common":
            made = common_files()
        elif name in KITS:
            made = kit_files(name)
        elif name in COMMON_CLIPS:
            made = [(common_clip_path(name), clip_file(name, COMMON_CLIPS[name]))]
        else:
            sys.exit(f"'{name}' is no kit and no common clip\n{__doc__}")
        for path, content in made:
            yield CONTENT / path, f"// Made by scripts/art/actors.py: change that, not this.\n{json_text(content)}\n"


def write(names):
    for path, text in files(names):
        path.parent.mkdir(parents=True, exist_ok=True)
        if not path.exists() or path.read_text() != text:
            path.write_text(text)


if __name__ == "__main__":
    write(sys.argv[1:] or ["common", *KITS])
