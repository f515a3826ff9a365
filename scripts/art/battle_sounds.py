#!/usr/bin/python3
# art: slow
"""Writes the served sound effects, voices and music, and their settings, from the tables in sound/.

    battle_sounds.py            makes the files that are missing: run it after adding a row
    battle_sounds.py WORD...    also makes anew those whose path contains one of the words

It needs Debian's Python with python3-numpy, and espeak-ng for voices. check_sounds.py measures the result.
"""

import json
import subprocess
import sys

import numpy as np

from sound import dsp, effects, kits, levels, music, voices
from synth import decibels

EFFECTS = {f"Sound/SE/{name}": row for name, row in (effects.ROWS | kits.ROWS).items()}


def other_takes(path, kind):
    return [f"{path}_take{number}" for number in range(2, kind.takes + 1)]


def loudness(signal):
    """The root mean square of the loudest window, as the ear hears it."""
    window = dsp.frames(levels.WINDOW)
    energy = np.cumsum(np.concatenate([[0], dsp.weighted(signal) ** 2, np.zeros(window)]))
    return np.sqrt((energy[window:] - energy[:-window]).max() / window)


def mastered(signal, kind):
    """At the stored level, with the peaks rounded off, and unless it loops without silence or a click at its ends."""
    if not kind.is_loop:
        signal = dsp.band(signal, 30, 15000)
        audible = np.flatnonzero(np.abs(signal) > decibels(-50) * np.abs(signal).max())
        signal = dsp.faded(signal[audible[0]:audible[-1]], 0.001, 0.03)
    ceiling = decibels(levels.CEILING)
    gain = decibels(levels.STORED_LEVEL) / loudness(signal)
    for _ in range(3):
        result = ceiling * np.tanh(signal * gain / ceiling)
        gain *= decibels(levels.STORED_LEVEL) / loudness(result)
    return result - result.mean() if kind.is_loop else result


def write_ogg(file, channels, quality, rate=dsp.RATE):
    file.parent.mkdir(parents=True, exist_ok=True)
    samples = np.round(np.atleast_2d(channels) * 32767).astype("<i2")
    subprocess.run(["oggenc", "--quiet", "--raw", f"--raw-chan={len(samples)}", f"--raw-rate={dsp.RATE}", f"--resample={rate}",
                    f"--quality={quality}", "--serial=1", f"--output={file}", "-"], input=samples.T.tobytes(), check=True)


def write_settings(path, class_name, **fields):
    """A list gets a line for each record."""
    def text(value):
        if isinstance(value, list):
            return "[\n" + ",\n".join(f"    {json.dumps(item)}" for item in value) + "\n  ]"
        return json.dumps(value)

    body = ",\n".join(f'  "{name}": {text(value)}' for name, value in ({"class": class_name} | fields).items())
    file = levels.SERVED / f"{path}.asset"
    file.parent.mkdir(parents=True, exist_ok=True)
    file.write_text(f"// Written by scripts/art/battle_sounds.py.\n{{\n{body}\n}}\n")


def record(path, kind):
    fields = {"filePath": path, "volume": round(decibels(kind.level - levels.STORED_LEVEL), 3), "priority": kind.priority,
              "curveType": kind.curve}
    if kind.takes > 1:
        fields["otherTakes"] = other_takes(path, kind)
    if kind.vary:
        fields |= {"pitchMin": round(1 - kind.vary, 3), "pitchMax": round(1 + kind.vary, 3)}
    return fields | ({"mixer": kind.mixer} if kind.mixer else {})


def voice_record(line):
    return record(line.path, line.kind) | {"vowel": voices.vowels(line.text)} | ({"groupId": line.group} if line.group else {})


def music_volume(path):
    if path.startswith("Sound/BGM/Battle/"):
        return levels.MUSIC_VOLUME
    return levels.HOME_MUSIC_VOLUME if "/home_" in path else levels.SCENE_MUSIC_VOLUME


def write_all_settings():
    write_settings("Sound/Settings/SeSettings", "SeSettings", soundDataList=[record(path, kind) for path, (kind, _) in EFFECTS.items()])
    write_settings("Sound/Settings/VoiceSettings", "VoiceSettings", soundDataList=list(map(voice_record, voices.common_lines())))
    for gang in voices.GANGS:
        write_settings(f"Actors/{gang}/{gang}_VoiceSettings", "VoiceSettings", soundDataList=list(map(voice_record, voices.gang_lines(gang))))
    write_settings("Sound/Settings/BgmSettings", "BgmSettings", soundDataList=[
        {"filePath": path, "volume": music_volume(path), "isLoopWholeAudio": False,
         "introEndTimeSec": round(piece.loop_start, 8), "loopEndTimeSec": round(piece.loop_end, 8)}
        for path, piece in music.PIECES.items()])

    # All gangs wear the same shoes. The default group serves enemies, and only its default ground is ever asked for.
    grounds = [(0, ground) for ground in effects.GROUNDS] + [(-1, "Default")]
    feet = {f"dataList{foot}": [{"groupId": group, "stageMaterial": ground, "soundFile": f"Sound/SE/Battle/{effects.footstep_name(ground, foot)}"}
                                for group, ground in grounds] for foot in (1, 2)}
    write_settings("Sound/Settings/WalkGroundSeSettings", "WalkGroundSeSettings",
                   charaGroupList=[{"charaId": int(gang[3:6]), "groupId": 0} for gang in voices.GANGS], **feet)


def main(words):
    def due(paths):
        for path in paths:
            file = levels.SERVED / f"{path}.ogg"
            if not file.exists() or any(word in path for word in words):
                dsp.seed(path)
                yield path, file

    write_all_settings()
    takes = {take: row for path, row in EFFECTS.items() for take in (path, *other_takes(path, row[0]))}
    for path, file in due(takes):
        kind, recipe = takes[path]
        write_ogg(file, mastered(recipe(), kind), quality=5 if kind.is_loop else 3)
    for path, file in due(music.PIECES):
        write_ogg(file, music.PIECES[path].render(), quality=1)
    lines = {line.path: line for lines in (voices.common_lines(), *map(voices.gang_lines, voices.GANGS)) for line in lines}
    for path, file in due(lines):
        write_ogg(file, mastered(voices.speak(lines[path]), lines[path].kind), quality=1, rate=voices.RATE)


if __name__ == "__main__":
    main(sys.argv[1:])
