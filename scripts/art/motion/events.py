"""Motion events, written in seconds beside the poses of their clip.

In a path, {se} stands for the start of the gang's sound files, {fx} for the folder of its effects, and {code} for the
two letters in their names.
"""

from collections import namedtuple

# `records` is the list of the TimelineEventAsset that it goes into.
Event = namedtuple("Event", "seconds records fields")

AIM, DASH, DODGE, GANG_ACTION, SPECIAL_SKILL = 1, 2, 4, 8, 16  # what may cancel a motion
TARGETS = {"weapon": 0, "action": 1, "melee": 2, "skill": 3}
ADD_ENCHANT_NAME = 16  # a flag: the status effects on the attacker choose the variant of the effect
SKILL_CALL = "{fx}fx_{code}_gs_call"
VOICES = {"Melee_Attack": 1, "Reload": 2, "Aim_Start": 3, "Aim_Charge_Fire": 4, "Aim_Fire": 5, "Dash_Get_Over": 20,
          "Dash_Craw": 21, "Dash_Climb": 22, "Dash_Jump00_End": 23, "Action_Loop": 30, "Action_Fire_Start": 31,
          "Action_Fire": 32, "Action_Cancel": 33, "Skill_Start": 40, "Skill_Fire": 41, "Skill_End": 42,
          "Skill_Cancel": 43, "Dodge": 50, "Get_Over": 51, "Landing": 52, "Knockback": 53, "Dying": 54, "Dead": 55,
          "Rescue": 56, "Knockdown": 59, "Game_Start": 200, "Game_Win": 201}
VOICE_COOLDOWNS = {"Dodge": 3030, "Knockback": 5000, "Knockdown": 5000}
MUZZLE = "muzzle"  # as a bone: where the gang's kit says that its shots start


def _placed(bone, offset, fields):
    return {"base_bone": bone, "offset": list(offset), **fields}


def attack(seconds, kind, bone="", offset=(0, 0, 0), **fields):
    """The moment at which a "Weapon", a "Melee" or a "GangAction" strikes. `name` is the effect that it may make."""
    return Event(seconds, "m_attackEvents", {"type": 3, "attack_type": kind, **_placed(bone, offset, fields)})


def shot(seconds):
    """The main weapon fires from its muzzle, with the kit's tracer."""
    return attack(seconds, "Weapon", MUZZLE, name="{tracer}", flag=ADD_ENCHANT_NAME)


def special_skill(seconds):
    return Event(seconds, "m_attackEvents", {"type": 19, "attack_type": "GangSkill", "skill_index": 0})


def command(seconds, name, *numbers):
    """"attackable" and "throwable" take 1 or 0; "animation" and "cancelable" one of TARGETS and a number."""
    return Event(seconds, "m_paramEvents",
                 {"type": 31, "command": name, "i_param": [TARGETS.get(each, each) for each in numbers]})


def cancelable(seconds, by):
    return Event(seconds, "m_cancelableEvents", {"type": 26, "cancelAttr": by})


def effect(seconds, path, bone="", offset=(0, 0, 0), **fields):
    """Shown at every quality level, unless `quality_level` says otherwise."""
    return Event(seconds, "m_posEvents", {"type": 2, "name": path, "quality_level": 0, **_placed(bone, offset, fields)})


def sound(seconds, path, **fields):
    pitch = {"isRandom": True, "minOffset": -0.05, "maxOffset": 0.05}
    return Event(seconds, "m_soundEvents", {"type": 1, "name": path, "pitch_info": pitch, **fields})


def movement(seconds, name):
    """The sound of the body that all gangs share for this movement, such as "dodge"."""
    return sound(seconds, f"Sound/SE/Battle/se_move_{name}")


def step(seconds, foot=0, layer=0):
    """The sound of the ground under the left (0) or the right (1) foot."""
    return sound(seconds, "", extra_play=foot + 1, base_bone="Character1_Reference", layer=layer)


def voice(seconds, group):
    return Event(seconds, "m_soundEvents",
                 {"type": 6, "group_id": VOICES[group], "cooldown_id": VOICE_COOLDOWNS.get(group, 0)})


def skill_call():
    """How every special skill begins. skill_events.py makes the effect, which warns the others."""
    return [voice(0, "Skill_Start"), sound(0, "{se}skill_start00"), effect(0, SKILL_CALL)]


def flash(seconds, color, duration):
    return Event(seconds, "m_colorEvents", {"type": 27, "color": color, "duration": duration})


def event_asset(kit, clips):
    """The events of `clips`, by name, with what the kit fills in."""
    names = {"se": f"Sound/SE/Actors/{kit.name}/se_{kit.name.replace('_', '')}_", "fx": kit.fx_folder, "code": kit.name[-2:]}
    names |= {"tracer": kit.tracer.format(**names), "flash": kit.muzzle_flash.format(**names)}
    asset = {"class": "TimelineEventAsset", "ShortName": kit.name}
    for name, clip in clips.items():
        for event in clip.events:
            record = {"anim": name, "time": round(event.seconds * clip.frame_rate, 2), "layer": 0, **event.fields}
            if record.get("base_bone") == MUZZLE:
                record |= {"base_bone": kit.muzzle[0], "offset": list(kit.muzzle[1])}
            for path in ("name", "outro_name"):
                if path in record:
                    is_missing = kit.is_enemy and record[path].startswith("{se}") and record[path] not in kit.sounds
                    record[path] = "" if is_missing else kit.sounds.get(record[path], record[path]).format(**names)
            is_silenced = event.fields.get("name") and not record["name"] and event.records != "m_attackEvents"
            if not is_silenced and not (kit.is_enemy and "group_id" in record):
                asset.setdefault(event.records, []).append({key: value for key, value in record.items()
                                                            if value not in ("", [0, 0, 0])})
    return asset
