"""A heist in E minor for bass, drums and horns, with a hit on every cut."""

import array
import math
import random
import wave

RATE = 48000
BEAT = 0.4  # seconds
E2 = 82.41
PEAK = 0.8
RIFF = (0, 0, 3, 0, 5, 6, 7, 10)  # in semitones, one for each half of a beat
MINOR, MAJOR, NINTH = (24, 27, 31), (24, 28, 31), (12, 24, 27, 31, 33, 38)
chance = random.Random(1)


def sound(seconds, sample):
    """Without a click at either end."""
    return [sample(i / RATE) * min(1, i / 60, (seconds * RATE - i) / 400) for i in range(int(seconds * RATE))]


def noise():
    return chance.uniform(-1, 1)


def reed(semitones, seconds, brightness, decay):
    """One sine bends another, less and less."""
    speed = math.tau * E2 * 2 ** (semitones / 12)
    return sound(seconds, lambda t: math.exp(-decay * t) * math.sin(speed * t + brightness * math.exp(-decay * t) * math.sin(speed * t)))


def thump(seconds, decay):
    return sound(seconds, lambda t: math.exp(-decay * t) * math.sin(math.tau * (46 * t + 3.5 * (1 - math.exp(-32 * t)))))


def hiss(seconds, decay):
    return sound(seconds, lambda t: math.exp(-decay * t) * noise())


def rumble(seconds):
    level, samples = 0, []
    for sample in hiss(seconds, 3):
        level += 0.04 * (sample - level)
        samples.append(8 * level)
    return samples


def siren(seconds):
    return sound(seconds, lambda t: math.sin(math.pi * t / seconds) * math.sin(math.tau * 900 * t + 190 * math.sin(math.tau * 1.25 * t)))


def score():
    """Yields the beat, the loudness and the samples of every note."""
    def horns(beat, chord, shift=0, seconds=0.3, decay=6):
        return ((beat, 0.13, reed(note + shift, seconds, 3, decay)) for note in chord)

    for half in (*range(20), *range(28, 44)):  # the band holds its breath for the vault
        beat = half / 2
        yield beat, 0.4, reed(RIFF[half % 8] + (5 if 18 <= beat < 20 else 7 if beat >= 20 else 0), 0.19, 2.2, 6)
        yield beat, 0.05, hiss(0.06, 70)
        if beat >= 4 and half % 2 == 0:
            yield beat, 0.6, thump(0.22, 16)
        if beat >= 4 and half % 4 == 2:
            yield beat, 0.28, hiss(0.18, 22)
    for beat, shift in ((2, 0), (4, 0), (5, 3), (6, 5), (15, 0), (19, 5), (20.5, 7), (21, 7), (21.5, 10)):
        yield from horns(beat, MINOR if shift in (0, 5) else MAJOR, shift)
    yield from horns(8, MAJOR, 7, 0.7, 3)
    for tick in range(4):
        yield 10 + tick / 2, 0.25, reed(43 + tick, 0.08, 1, 50)
    yield 10.3, 0.04, hiss(0.68, 0)
    for beat in (12, 22):
        yield beat, 0.8, thump(0.9, 5)
        yield beat, 0.6, rumble(1.4)
        yield beat, 0.2, hiss(1.4, 3.5)
    for coin, note in enumerate((48, 55, 51, 58, 55, 60)):
        yield 14 + coin / 4, 0.13, reed(note, 0.3, 0.8, 12)
    yield 18, 0.07, siren(4 * BEAT)
    yield from horns(22, NINTH, 0, 0.7, 2)
    yield from horns(24, NINTH, 0, 2.3, 1.5)
    yield 24, 0.5, reed(0, 2.3, 2, 1.6)


def write(path, beats):
    mix = [0.0] * round(beats * BEAT * RATE)
    for beat, loudness, samples in score():
        for i, sample in zip(range(round(beat * BEAT * RATE), len(mix)), samples):
            mix[i] += loudness * sample
    with wave.open(str(path), "wb") as file:
        file.setparams((1, 2, RATE, 0, "NONE", ""))
        file.writeframes(array.array("h", (round(32767 * PEAK * math.tanh(sample)) for sample in mix)))
