#!/usr/bin/env python3
# art: slow
"""Writes the music of the title and the home: street funk in E minor, two bars of intro and sixteen that loop.

It prints the loop's region, which belongs in content/builtin/Sound/Settings/BgmSettings.asset.
"""

import functools
import math

from synth import (RATE, SOUND_FOLDER, add, bell, decibels, filtered, hertz, layered, noise, saw, shaped, sine,
                   write_ogg)

STEP = 0.15  # a sixteenth at 100 beats a minute
BAR = 16 * STEP
SWING = 0.16 * STEP  # how late every second sixteenth comes
ECHO = 3 * STEP


# --- Instruments: a note and a length give a signal ---

def kick(_note, _seconds):
    body = sine(0.3, lambda time: 50 + 130 * math.exp(-time / 0.022))
    return [math.tanh(2 * sample) for sample in shaped(body, decay=0.075, attack=0.0005, release=0.05)]


def snare(_note, _seconds):
    shell = shaped(sine(0.15, lambda time: 185 + 70 * math.exp(-time / 0.01)), decay=0.04, attack=0.0005)
    wires = shaped(filtered(noise(0.3), "band", lambda _: 3200, resonance=0.6), decay=0.06, attack=0.0005)
    clap = shaped(filtered(noise(0.08), "band", lambda _: 1200, resonance=1.5), decay=0.012, attack=0.0005)
    return layered((shell, 0, 0.7), (wires, 0, 1.5), *((clap, 0.009 * hand, 1) for hand in range(3)))


def cymbal(_note, seconds):
    hiss = filtered(filtered(noise(seconds), "high", lambda _: 6500), "low", lambda _: 12000)
    return shaped(hiss, decay=seconds / 5, attack=0.0005)


def scratch(_note, seconds):
    """A record pushed forth and back."""
    def speed(time):
        return abs(math.sin(math.tau * time / seconds))

    groove = layered((saw(seconds, lambda time: 90 + 520 * speed(time)), 0, 1), (noise(seconds), 0, 0.5))
    return shaped(filtered(groove, "band", lambda time: 500 + 2200 * speed(time), resonance=2.5), attack=0.008)


def bass(note, seconds):
    thumb = bell(seconds, hertz(note), ratio=1, brightness=1.5, dulling=0.5)
    slap = filtered(saw(seconds, lambda _: hertz(note), 30), "low", lambda time: 350 + 2600 * math.exp(-time / 0.05), 2)
    return shaped(filtered(layered((thumb, 0, 0.7), (slap, 0, 0.6)), "high", lambda _: 35), decay=0.6, release=0.03)


def piano(note, seconds):
    tone = bell(seconds, hertz(note), ratio=1, brightness=1.8, dulling=0.35)
    tine = shaped(bell(seconds, hertz(note), ratio=7, brightness=1, dulling=0.05), decay=0.06)
    return shaped(layered((tone, 0, 1), (tine, 0, 0.3)), decay=0.9, release=0.05)


def guitar(note, seconds):
    """Muted, through a wah pedal."""
    strings = saw(seconds, lambda _: hertz(note), 14)
    return shaped(filtered(strings, "band", lambda time: 700 + 1900 * math.sin(math.pi * time / seconds), 4), decay=0.07)


def brass(note, seconds):
    players = [saw(seconds, lambda time: hertz(note) * (detune - 0.03 * math.exp(-time / 0.02)), 16)
               for detune in (0.996, 1.004)]
    section = layered(*((player, 0, 0.5) for player in players))
    blown = filtered(section, "low", lambda time: 1500 + 4000 * min(time / 0.03, 1) * math.exp(-time / 0.2), 1.1)
    return shaped(blown, decay=0.8, attack=0.012, release=0.04)


def whistle(note, seconds):
    def frequency(time):
        vibrato = 0.012 * min(time / 0.4, 1) * math.sin(math.tau * 5.8 * time)
        return hertz(note) * (1 - 0.08 * math.exp(-time / 0.025) + vibrato)

    return shaped(filtered(saw(seconds, frequency, 6), "low", lambda _: 2600), attack=0.015, release=0.05)


# instrument: (level in decibels, place from -1 on the left to 1 on the right, level of its echo on the other side)
DESK = {
    kick: (-4, 0, 0), snare: (-7, 0, 0), cymbal: (-13, 0.3, 0), scratch: (-14, -0.3, 0.25), bass: (-8.5, 0, 0),
    piano: (-21, -0.35, 0.25), guitar: (-19, 0.6, 0.15), brass: (-12, -0.15, 0.25), whistle: (-12, 0.15, 0.35),
}


# --- The score. A bar gives each instrument its notes as "step:note+note:steps long"; "x" is a note without a pitch ---

def hits(steps, notes="x"):
    return " ".join(f"{step}:{notes}:1" for step in steps)


BEAT = {kick: hits([0, 3, 7, 10]), snare: hits([4, 12]), cymbal: hits([0, 2, 4, 6, 7, 8, 10, 12]) + " 14:x:4"}
FILL = {kick: hits([0, 3, 7, 10]), snare: hits([4, 12, 14, 15]), cymbal: hits([0, 2, 4, 6, 8, 10]),
        scratch: "8:x:2 10:x:1 11:x:1 13:x:2"}


def harmony(chord, chops, bass_line):
    return {piano: f"0:{chord}:3 3:{chord}:2 6:{chord}:6 14:{chord}:1", guitar: hits([2, 5, 8, 11, 13, 15], chops),
            bass: bass_line}


E_MINOR = harmony("G3+B3+D4+F#4", "G4+B4", "0:E2:2 3:E2:1 4:E3:1 6:D3:1 7:E3:1 10:G2:2 12:A2:1 14:B2:1 15:G2:1")
A_SEVEN = harmony("G3+B3+C#4+F#4", "G4+C#5", "0:A1:2 3:A1:1 4:A2:1 6:G2:1 7:A2:1 10:E2:2 12:G2:1 14:A2:1 15:B2:1")
C_MAJOR = harmony("G3+B3+D4+E4", "G4+B4", "0:C2:2 3:C2:1 4:C3:1 6:B2:1 7:C3:1 10:G2:2 12:E2:1 14:D2:1 15:C2:1")
A_MINOR = harmony("G3+B3+C4+E4", "G4+C5", "0:A1:2 3:A1:1 4:A2:1 6:G2:1 7:A2:1 10:E2:2 12:C2:1 14:A1:2")
B_MINOR = harmony("A3+B3+D4+F#4", "A4+D5", "0:B1:2 3:B1:1 4:B2:1 6:A2:1 7:B2:1 10:F#2:2 12:D2:1 14:B1:2")
B_SEVEN = harmony("A3+B3+D#4+F#4", "A4+D#5", "0:B1:2 3:B1:1 4:B2:1 6:A2:1 7:B2:1 10:F#2:2 12:A2:1 13:F#2:1 14:D#2:2")

HOOK = "0:E5+B4:2 3:E5+B4:1 4:D5+A4:1 6:B4+G4:2 8:D5+A4:1 10:E5+B4:2 13:G5+D5:3"
CRASH = {cymbal: BEAT[cymbal] + " 0:x:14"}

INTRO = [
    {piano: "0:G3+B3+D4+E4:14", brass: "0:E5+B4+G4:2 3:E5+B4+G4:1 6:G5+D5+B4:5", kick: hits([0, 3, 6]),
     bass: "0:C2:2 3:C2:1 6:C2:6", cymbal: "6:x:10", scratch: "12:x:2 14:x:1 15:x:1"},
    {piano: "0:A3+B3+D#4+F#4:10", brass: "0:F#5+D#5+A4:2 3:F#5+D#5+A4:1 6:A5+D#5+B4:3", kick: hits([0, 3, 6]),
     bass: "0:B1:2 3:B1:1 6:B1:3 14:D2:2", snare: hits([10, 12, 13, 14, 15]), scratch: "8:x:2"},
]
LOOP = [
    BEAT | E_MINOR | CRASH | {brass: HOOK},
    BEAT | A_SEVEN | {brass: "2:F#5+C#5:1 4:E5+B4:4", whistle: "10:B5:1 11:A5:1 12:G5:2 14:E5:2"},
    BEAT | C_MAJOR | {brass: HOOK},
    BEAT | B_SEVEN | {brass: "2:A5+D#5:1 4:F#5+B4:4", scratch: "10:x:2 12:x:1 13:x:1 14:x:2"},
    BEAT | E_MINOR | {brass: HOOK},
    BEAT | A_SEVEN | {brass: "2:F#5+C#5:1 4:E5+B4:4", whistle: "10:E5:1 11:G5:1 12:A5:2 14:B5:2"},
    BEAT | C_MAJOR | {brass: HOOK},
    FILL | B_SEVEN | {brass: "0:B5+F#5:2 3:A5+D#5:1 6:F#5+B4:2"},

    BEAT | C_MAJOR | CRASH | {whistle: "0:B5:6 6:A5:2 8:G5:2 10:A5:3 13:B5:3"},
    BEAT | B_MINOR | {whistle: "0:F#5:6 6:D5:2 8:B4:4", brass: hits([12, 14], "D5+A4")},
    BEAT | A_MINOR | {whistle: "0:G5:6 6:E5:2 8:D5:2 10:E5:3 13:G5:3"},
    BEAT | E_MINOR | {whistle: "0:E5:8", scratch: "10:x:2 12:x:1 13:x:1 14:x:2"},
    BEAT | C_MAJOR | {whistle: "0:B5:6 6:A5:2 8:G5:2 10:A5:3 13:B5:3"},
    BEAT | B_MINOR | {whistle: "0:D6:6 6:B5:2 8:A5:4", brass: hits([12, 14], "F#5+D5")},
    BEAT | A_MINOR | {whistle: "0:G5:3 3:A5:3 6:B5:4 10:A5:3 13:G5:3"},
    FILL | B_SEVEN | {whistle: "0:F#5:8", brass: hits([0, 3, 6], "D#5+A4")},
]


# --- The mix ---

@functools.cache
def played(instrument, note, steps):
    legato = 0.92
    return instrument(note, steps * STEP * legato)


def place(channels, signal, start, gain, side):
    angle = (side + 1) * math.pi / 4
    for channel, share in zip(channels, (math.cos(angle), math.sin(angle))):
        add(channel, signal, start, gain * share)


def mix(bars):
    channels = [], []
    for index, bar in enumerate(bars):
        for instrument, notes in bar.items():
            level, side, echo = DESK[instrument]
            for step, chord, steps in (note.split(":") for note in notes.split()):
                is_offbeat = int(step) % 2
                start = index * BAR + int(step) * STEP + is_offbeat * SWING
                gain = decibels(level - 2 * is_offbeat)
                signal = layered(*((played(instrument, note, int(steps)), 0, 1) for note in chord.split("+")))
                place(channels, signal, start, gain, side)
                if echo:
                    place(channels, signal, start + ECHO, gain * echo, -math.copysign(0.8, side))
    return channels


def main():
    # The region begins one bar into the loop, and ends after that bar's repeat: so the same notes ring across both of
    # its ends. A beat more follows, so that the encoder too sees the same on both sides.
    loop_start = (len(INTRO) + 1) * BAR
    loop_end = loop_start + len(LOOP) * BAR
    length = round((loop_end + 4 * STEP) * RATE)
    channels = [shaped([math.tanh(sample) for sample in channel[:length]], attack=0.0005, release=0.1)
                for channel in mix(INTRO + LOOP + LOOP[:2])]

    write_ogg(SOUND_FOLDER / "BGM/Home/home_1file_loop.ogg", channels, peak=-3)  # the encoder overshoots
    print(f'"introEndTimeSec": {loop_start:g}, "loopEndTimeSec": {loop_end:g}')


if __name__ == "__main__":
    main()
