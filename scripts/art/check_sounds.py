#!/usr/bin/env python3
# art: tool
"""Measures the committed sounds without making them again, and finds sounds that are
named but missing, and effects that nothing plays.

    check_sounds.py [WORD...]    with words, measures only the paths that contain one
"""

import array
import io
import json
import math
import operator
import re
import subprocess
import sys
import wave

from sound import levels
from synth import ROOT

FULL_SCALE = 32768
BUILTIN = ROOT / "content/builtin"
NAMED_SOUND = re.compile(r'"(Sound/(?:SE|VOICE|BGM)/[\w/]*[^\W_])"')


def listed_records():
    files = [*levels.SERVED.glob("Sound/Settings/*.asset"), *levels.SERVED.glob("Actors/*/*_VoiceSettings.asset")]
    settings = (json.loads(re.sub(r"//.*", "", file.read_text())) for file in files)
    return {record["filePath"]: record for asset in settings for record in asset.get("soundDataList", [])}


def files_of(records):
    """Each file's record."""
    return {path: record for record in records.values() for path in (record["filePath"], *record.get("otherTakes", ()))}


def decode(file):
    """The samples of the first channel, and their rate."""
    decoded = subprocess.run(["oggdec", "--quiet", "--output=-", file], check=True, capture_output=True).stdout
    with wave.open(io.BytesIO(decoded)) as wav:
        return array.array("h", decoded[44:])[::wav.getnchannels()], wav.getframerate()


def energy(samples):
    return sum(map(operator.mul, samples, samples))


def loudness(samples, rate):
    """Of the loudest window, in decibels of full scale."""
    quarter = round(levels.WINDOW * rate / 4)
    parts = [energy(samples[first:first + quarter]) for first in range(0, len(samples), quarter)]
    loudest = max(sum(parts[first:first + 4]) for first in range(len(parts)))
    return 10 * math.log10(max(loudest, 1) / (4 * quarter) / FULL_SCALE ** 2)


def faults(record, samples, rate):
    if max(max(samples), -min(samples)) >= FULL_SCALE - 1:
        yield "it clips"
    if abs(sum(samples)) / len(samples) > 0.01 * FULL_SCALE:
        yield "it has a DC offset"
    if "loopEndTimeSec" in record:
        start, end = (samples[round(record[key] * rate):][:rate // 5] for key in ("introEndTimeSec", "loopEndTimeSec"))
        if len(end) < len(start) or energy(list(map(operator.sub, start, end))) > 0.1 * energy(start):
            yield "the two ends of its loop differ"
        return
    # The ear, by which the levels are set, hears bass less, and treble better.
    level = loudness(samples, rate)
    if not -5 < level - levels.STORED_LEVEL < 7:
        yield f"its level is {level:.0f} dB"
    # A sound that ends in silence must begin there; any other is a loop, whose seam must be a step like the others.
    around = samples[-200:] + samples[:200]
    steps = [abs(after - before) for before, after in zip(around, around[1:])]
    seam = steps.pop(len(steps) // 2)
    if seam > max(1.5 * max(steps), 0.02 * FULL_SCALE):
        yield "it clicks at its ends"


def named_sounds():
    """(file, path) for each sound that the code or the content names in full."""
    for folder, suffixes in (("src", (".cpp", ".h")), ("content", (".asset", ".json", ".prefab", ".scene", ".timeline"))):
        for file in (file for file in (ROOT / folder).rglob("*") if file.suffix in suffixes and file.name != "SeSettings.asset"):
            for path in NAMED_SOUND.findall(file.read_text()):
                yield file.relative_to(ROOT), path


def misnamed_sounds(records):
    """Sounds that don't exist, and effects that nothing plays."""
    named = list(named_sounds())
    for file, path in named:
        if not any((root / f"{path}.{kind}").exists() for root in (levels.SERVED, BUILTIN) for kind in ("ogg", "wav")):
            yield f"{file}: there is no {path}"
    for path in records.keys() - {path for _, path in named}:
        if path.startswith("Sound/SE/"):
            yield f"{path}: nothing plays it"


def main(words):
    records = listed_records()
    complaints = list(misnamed_sounds(records))
    record_of = files_of(records)
    for file in sorted(levels.SERVED.glob("Sound/**/*.ogg")):
        path = str(file.relative_to(levels.SERVED).with_suffix(""))
        if path not in record_of:
            complaints.append(f"{path}: no row makes it")
        elif not words or any(word in path for word in words):
            complaints += [f"{path}: {fault}" for fault in faults(record_of[path], *decode(file))]
    print("\n".join(complaints) or f"{len(records)} sounds are fine")
    return bool(complaints)


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]))
