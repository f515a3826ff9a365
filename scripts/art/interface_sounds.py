#!/usr/bin/env python3
# art: slow
"""Writes the interface's sounds to content/builtin/Sound/SE/Common. They are in the key of the home's music."""

from synth import SOUND_FOLDER, bell, filtered, hertz, layered, noise, saw, shaped, sine, write_wav


def pluck(note, seconds=0.16):
    return shaped(bell(seconds, hertz(note), ratio=2, brightness=1.6, dulling=0.04), decay=seconds / 4)


def chime(note, seconds):
    return shaped(bell(seconds, hertz(note), ratio=3, brightness=1.1, dulling=0.12), decay=seconds / 4, release=0.05)


def tick():
    return shaped(filtered(noise(0.02), "band", lambda _: 3500, resonance=2), decay=0.004, attack=0.0005)


def swish(start, end, seconds=0.16):
    """A puff of spray that glides between two frequencies."""
    spray = filtered(noise(seconds), "band", lambda time: start * (end / start) ** (time / seconds), resonance=3)
    return shaped(spray, attack=0.05, release=0.09)


def buzz(note, seconds):
    pair = layered(*((saw(seconds, lambda _: hertz(note) * detune), 0, 1) for detune in (1, 1.06)))
    return shaped(filtered(pair, "low", lambda _: 1600), attack=0.004, release=0.025)


def tap():
    knock = shaped(sine(0.06, lambda time: hertz("E5") * (1 + max(0, 1 - time / 0.012))), decay=0.013)
    return layered((knock, 0, 1), (tick(), 0, 0.5))


def reward():
    run = [(chime(note, 0.3), 0.06 * index, 0.7) for index, note in enumerate(["E5", "G5", "B5", "D6"])]
    chord = [(chime(note, 0.7), 0.27, 0.5) for note in ["B5", "E6", "G#6"]]
    return layered(*run, *chord, (swish(4000, 10000, 0.4), 0.1, 0.08))


def drum_turning():
    """The clicks of a revolver's drum, ever faster."""
    clicks, time, gap = [], 0, 0.16
    while time < 1.5:
        clicks.append((layered((tick(), 0, 1), (pluck("E4", 0.05), 0, 0.4)), time, 0.6 + time / 4))
        time, gap = time + gap, max(gap * 0.88, 0.03)
    return layered(*clicks, (swish(500, 9000, 1.7), 0, 0.25))


def card_drawn(*notes):
    """The rarer the card, the longer its run."""
    run = [(chime(note, 0.35 + 0.12 * len(notes)), 0.08 * index, 0.8) for index, note in enumerate(notes)]
    return layered((tap(), 0, 0.8), (swish(2000, 8000), 0, 0.4), *run)


def vault_opening():
    """As `vault_unlock` in results.py shows it."""
    thud = shaped(sine(0.3, lambda time: 65 + 90 * max(0, 1 - time / 0.05)), decay=0.07)
    turning = [(layered((tick(), 0, 1), (pluck("E4", 0.06), 0, 0.5)), 0.6 + 0.08 * index, 0.6) for index in range(6)]
    light = [(chime(note, 0.6), 1.25 + 0.07 * index, 0.4) for index, note in enumerate(["E5", "B5", "E6"])]
    return layered((thud, 0.18, 1), (thud, 0.36, 0.4), *turning, (thud, 1.07, 0.8), (chime("E3", 0.4), 1.07, 0.6),
                   (swish(400, 3000, 0.3), 1.1, 0.5), *light, (swish(1500, 9000, 0.4), 1.7, 0.4))


# name: (signal, peak in decibels of full scale)
SOUNDS = {
    "se_system_tap00": (tap(), -9),
    "se_system_select00": (layered((pluck("B5", 0.12), 0, 1), (tick(), 0, 0.4)), -10),
    "se_system_ok00": (layered((tap(), 0, 0.6), (pluck("B5"), 0, 0.8), (chime("E6", 0.32), 0.07, 1)), -7),
    "se_system_cancel00": (layered((pluck("D5"), 0, 1), (pluck("A4", 0.22), 0.08, 1)), -9),
    "se_system_open00": (layered((swish(700, 5000), 0, 0.6), (pluck("E5"), 0.03, 0.5), (pluck("A5"), 0.09, 0.7)), -9),
    "se_system_close00": (layered((swish(4000, 500), 0, 0.6), (pluck("E4"), 0.08, 0.7)), -10),
    "se_system_error00": (layered((buzz("A#2", 0.1), 0, 1), (buzz("A#2", 0.2), 0.13, 1)), -9),
    "se_home_login_bonus": (reward(), -6),
    "se_gacha_gang_parts_omake": (layered((tap(), 0, 0.8), (chime("B5", 0.2), 0.05, 0.8), (chime("E6", 0.5), 0.14, 1)), -6),
    "se_gacha_bullet_start": (drum_turning(), -8),
    "se_gacha_bullet_n": (card_drawn("E5"), -8),
    "se_gacha_bullet_r": (card_drawn("E5", "B5"), -7),
    "se_gacha_bullet_sr": (card_drawn("E5", "G#5", "B5", "E6"), -6),
    "se_gacha_bullet_ur": (card_drawn("E5", "G#5", "B5", "E6", "G#6", "B6"), -5),
    "se_vault_unlock": (vault_opening(), -6),
}

if __name__ == "__main__":
    for name, (signal, peak) in SOUNDS.items():
        write_wav(SOUND_FOLDER / f"SE/Common/{name}.wav", [signal], peak)
