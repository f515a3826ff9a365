"""What the sound scripts share: oscillators, envelopes, a filter, and writing files. A signal is a list of floats."""

import array
import itertools
import math
import operator
import pathlib
import random
import subprocess
import tempfile
import wave

RATE = 48000
ROOT = pathlib.Path(__file__).resolve().parents[2]
SOUND_FOLDER = ROOT / "content/builtin/Sound"
SEMITONES = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}


def hertz(note):
    """Of a name such as "F#3"."""
    semitones_above_a4 = SEMITONES[note[0]] + note.count("#") + 12 * (int(note[-1]) - 4) - SEMITONES["A"]
    return 440 * 2 ** (semitones_above_a4 / 12)


def decibels(level):
    return 10 ** (level / 20)


def times(seconds):
    return [frame / RATE for frame in range(round(seconds * RATE))]


def phases(seconds, frequency):
    """In radians, for a frequency that is a function of time."""
    return itertools.accumulate(math.tau * frequency(time) / RATE for time in times(seconds))


def sine(seconds, frequency):
    return [math.sin(phase) for phase in phases(seconds, frequency)]


def saw(seconds, frequency, harmonics=20):
    """Summed from sines, so that nothing folds back from above half the rate."""
    return [sum(math.sin(n * phase) / n for n in range(1, harmonics + 1)) / 2 for phase in phases(seconds, frequency)]


def bell(seconds, frequency, ratio, brightness, dulling):
    """A sine bent by another of `ratio` times its frequency, less and less: `dulling` is that time constant."""
    turn = math.tau * frequency
    return [math.sin(turn * time + brightness * math.exp(-time / dulling) * math.sin(ratio * turn * time))
            for time in times(seconds)]


def noise(seconds):
    generator = random.Random(1)
    return [generator.uniform(-1, 1) for _ in times(seconds)]


def filtered(signal, kind, cutoff, resonance=0.7):
    """A state-variable filter. `kind` is "low", "band" or "high"; `cutoff` is a function of time."""
    band_state = low_state = 0.0
    result = []
    for frame, sample in enumerate(signal):
        gain = math.tan(math.pi * cutoff(frame / RATE) / RATE)
        high = (sample - (1 / resonance + gain) * band_state - low_state) / (1 + gain * (gain + 1 / resonance))
        band = gain * high + band_state
        low = gain * band + low_state
        band_state, low_state = band + gain * high, low + gain * band
        result.append({"low": low, "band": band, "high": high}[kind])
    return result


def shaped(signal, decay=math.inf, attack=0.002, release=0.01):
    """With an envelope that begins and ends at exactly 0. `decay` is a time constant."""
    last = len(signal) - 1
    return [sample * math.exp(-frame / RATE / decay) * min(1, frame / RATE / attack, (last - frame) / RATE / release)
            for frame, sample in enumerate(signal)]


def add(track, signal, start=0.0, gain=1.0):
    """Adds `signal` from `start` seconds on; the track grows if it must."""
    first = round(start * RATE)
    end = first + len(signal)
    track.extend([0.0] * (end - len(track)))
    track[first:end] = map(operator.add, track[first:end], (sample * gain for sample in signal))


def layered(*layers):
    """Of (signal, start, gain) each."""
    track = []
    for layer in layers:
        add(track, *layer)
    return track


def write_wav(path, channels, peak):
    """16 bits, with the loudest sample at `peak` decibels of full scale."""
    samples = [sample for frame in zip(*channels) for sample in frame]
    scale = 32767 * decibels(peak) / max(map(abs, samples))
    path.parent.mkdir(parents=True, exist_ok=True)
    with wave.open(str(path), "wb") as file:
        file.setparams((len(channels), 2, RATE, 0, "NONE", ""))
        file.writeframes(array.array("h", (round(sample * scale) for sample in samples)).tobytes())


def write_ogg(path, channels, peak):
    path.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory() as folder:
        plain = pathlib.Path(folder) / "plain.wav"
        write_wav(plain, channels, peak)
        subprocess.run(["oggenc", "--quiet", "--quality=2", "--serial=1", f"--output={path}", plain], check=True)
