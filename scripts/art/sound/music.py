"""The music of the six teams. Each song gives a battle piece and a lounge mix, both with a twin that nobody sings in, and the
battle piece's last chorus."""

import collections
import functools

import numpy as np

from synth import decibels, hertz

from . import blocks, dsp
from .dsp import band, driven, drop, faded, mix, noise, saw, sine, square, struck, swept, times


# --- Instruments: a frequency and a length give a signal ---

def vibrato(pitch, seconds, scoop=0.04):
    time = times(seconds)
    return pitch * (1 - scoop * np.exp(-time / 0.03) + 0.011 * np.minimum(time / 0.35, 1) * sine(5.7, seconds))


def acid_bass(pitch, seconds):
    tone = swept(saw(pitch, seconds), drop(2600, 420, 0.07, seconds))
    return faded(driven(tone, 2) + 0.45 * sine(pitch, seconds), 0.003, 0.015)


def finger_bass(pitch, seconds):
    return struck(sine(pitch, seconds, drop(2.4, 0.9, 0.08, seconds) * sine(pitch, seconds)), 0.5, 0.003)


def guitar(pitch, seconds):
    """A power chord; a short one is muted by the palm."""
    strings = saw(pitch, seconds) + saw(pitch * 1.498, seconds) + 0.6 * saw(pitch * 2.004, seconds)
    return struck(band(driven(strings, 8), 130, 3600 if seconds > 0.13 else 1700), 0.9 if seconds > 0.13 else 0.09, 0.002)


def lead_guitar(pitch, seconds):
    tone = vibrato(pitch, seconds, 0.07)
    return faded(band(driven(saw(tone, seconds) + 0.5 * sine(tone * 2, seconds), 5), 300, 3400), 0.004, 0.03)


def synth(pitch, seconds):
    tone = vibrato(pitch, seconds, 0.01)
    return faded(swept(sum(saw(tone * detune, seconds, detune * 50) for detune in (0.993, 1, 1.007)), drop(7000, 2800, 0.15, seconds)), 0.004, 0.03)


def chip(pitch, seconds):
    return struck(band(square(pitch, seconds, 0.25), 200, 5000), 0.12, 0.002)


def brass(pitch, seconds):
    tone = vibrato(pitch, seconds)
    return faded(swept(saw(tone * 0.997, seconds) + saw(tone * 1.003, seconds), drop(5200, 1900, 0.15, seconds)), 0.012, 0.035)


def flute(pitch, seconds):
    tone = vibrato(pitch, seconds, 0.06)
    breath = dsp.resonant(noise(seconds), (pitch * 2,), 5)
    return faded(mix(sine(tone, seconds, 0.9 * sine(tone, seconds)), (breath, 0.25)), 0.025, 0.04)


def shamisen(pitch, seconds):
    seconds += 0.1
    string = swept(saw(drop(pitch * 1.03, pitch, 0.015, seconds), seconds), drop(8000, 1500, 0.06, seconds))
    return mix(struck(band(string, 350, 9000), 0.13), (blocks.click(1500), 0.25))


def piano(pitch, seconds):
    seconds += 0.05
    return struck(sine(pitch, seconds, drop(2, 0.5, 0.25, seconds) * sine(pitch, seconds)), 0.6, 0.002)


def organ(pitch, seconds):
    pipes = sum(sine(pitch * rank, seconds) / rank ** 0.7 for rank in (1, 2, 3, 4, 6, 8))
    return faded(pipes * dsp.wobble(6.5, 0.15, seconds), 0.008, 0.03)


def vibes(pitch, seconds):
    return blocks.bell(pitch, min(0.1 + seconds / 3, 0.25))


def pad(pitch, seconds):
    return faded(band(saw(pitch * 0.995, seconds) + saw(pitch * 1.005, seconds), 200, 1900), 0.08, 0.12)


def singer(pitch, seconds):
    """An octave below the lead, opening from "oo" to "ah"."""
    throat = saw(vibrato(pitch / 2, seconds, 0.08), seconds) + 0.05 * noise(seconds)
    opened = 1 - np.exp(-times(seconds) / 0.06)
    return faded(dsp.resonant(throat, (350, 800), 5) * (1 - opened) + dsp.resonant(throat, (800, 1250, 2900), 6) * opened, 0.02, 0.04)


# name: (recipe, level in decibels, place from -1 on the left to 1 on the right)
DRUMS = {
    "kick": (lambda: mix(blocks.thump(52, 0.06), (blocks.puff(1500, 6000, 0.004), 0.3)), -5, 0),
    "snare": (lambda: dsp.room(mix((blocks.thump(180, 0.025), 0.7), blocks.puff(1200, 9000, 0.045)), 0.35, 0.25), -6, 0),
    "hat": (lambda: blocks.puff(7000, 14000, 0.014), -17, 0.5),
    "open": (lambda: blocks.puff(6000, 13000, 0.07), -18, 0.35),
    "crash": (lambda: blocks.crash(0.24), -13, -0.3),
    "tom": (lambda: mix(blocks.thump(105, 0.06), (blocks.knock(260), 0.3)), -9, -0.25),
    "taiko": (lambda: dsp.room(mix(blocks.thump(72, 0.1), (blocks.knock(190), 0.6))), -7, 0.15),
    "anvil": (lambda: blocks.clank(930, 0.05), -15, -0.5),
    "rim": (lambda: blocks.knock(820), -15, -0.3),
}

# --- The songs ---
# A rhythm has a character for each step of a bar. For drums "x" is a hit. For the bass and the chords a digit picks a
# note of the bar's chord (see chord_note), "x" is all of it, and "-" holds the note. A theme has a bar between bars |,
# with "note:steps" for each note; a lone "-" is a rest. Verse and chorus have eight bars, over four chords played twice.

# The instrument `second` leads the second verse.

Song = collections.namedtuple("Song", "tempo beat bass bass_line backing chops arp lead second verse_chords verse chorus_chords chorus swing",
                              defaults=(0,))

SONGS = {
    # Big beat on scrap metal.
    "junk": Song(
        138, {"kick": "x.....x...x..x..", "snare": "....x.......x...", "hat": "x.x.x.xxx.x.x.x.", "anvil": "..x......x....x."},
        acid_bass, "0-.0.03-0-.0.23.", guitar, "0--0..0-0.0.0-0.", chip, synth, lead_guitar,
        "Em Em G A", "E5:3 E5:3 G5:2 E5:2 D5:2 B4:4|-:2 B4:2 D5:2 E5:2 G5:2 F#5:2 E5:4|G5:3 G5:3 B5:2 A5:2 G5:2 D5:4|E5:3 A5:3 G5:2 E5:6 -:2|"
        "E5:3 E5:3 G5:2 E5:2 D5:2 B4:4|-:2 B4:2 D5:2 E5:2 G5:2 A5:2 B5:4|D6:3 B5:3 G5:2 A5:2 B5:2 G5:4|A5:8 -:2 E5:2 G5:2 A5:2",
        "C D Em Bm", "G5:6 E5:2 G5:2 A5:2 B5:4|A5:6 F#5:2 D5:4 F#5:2 A5:2|B5:6 A5:2 G5:2 A5:2 B5:4|F#5:10 -:2 E5:2 F#5:2|"
        "G5:6 E5:2 G5:2 B5:2 C6:4|D6:6 A5:2 F#5:4 A5:4|B5:4 G5:2 E5:6 G5:4|F#5:4 D5:4 B4:6 -:2"),
    # A festival at a run, in the in scale.
    "japan": Song(
        152, {"kick": "x...x...x...x...", "snare": "....x.......x...", "hat": "..x...x...x...xx", "taiko": "x..x..x.......x.", "rim": "..x..x..x.x....."},
        acid_bass, "..0-..0-..0-.03-", shamisen, "3.323.2.3.323.42", shamisen, flute, shamisen,
        "Am Am F E", "A5:4 B5:2 C6:2 B5:2 A5:2 E5:4|F5:2 E5:2 F5:2 A5:2 E5:8|F5:4 A5:2 B5:2 C6:4 A5:4|B5:6 F5:2 E5:6 -:2|"
        "A5:4 B5:2 C6:2 E6:4 C6:4|B5:2 C6:2 B5:2 A5:2 E5:8|F5:2 A5:2 C6:4 B5:2 A5:2 F5:4|E5:12 -:4",
        "Dm Am F E", "D6:6 E6:2 F6:4 E6:2 D6:2|E6:6 C6:2 A5:8|C6:4 A5:2 C6:2 E6:4 C6:4|B5:10 -:2 A5:2 B5:2|"
        "D6:6 E6:2 F6:4 A5:4|E6:4 C6:2 B5:2 A5:4 E5:4|F5:4 A5:4 C6:4 A5:4|B5:6 E6:8 -:2"),
    # A chase from a police series.
    "koumuin": Song(
        132, {"kick": "x...x...x...x..x", "snare": "....x.......x...", "hat": "xx.xxx.xxx.xxx.x", "open": "..x...x...x...x."},
        finger_bass, "0.30.03.0.30.232", piano, "x-.x..x-..x..x-.", chip, brass, synth,
        "Dm Dm Gm A", "D5:2 -:1 D5:1 F5:2 A5:4 G5:2 F5:2 D5:2|A5:2 D5:2 A5:2 D5:2 C6:3 A5:5|G5:2 -:1 G5:1 A#5:2 D6:4 C6:2 A#5:2 G5:2|A5:3 E5:3 C#5:2 E5:6 -:2|"
        "D5:2 -:1 D5:1 F5:2 A5:4 G5:2 F5:2 D5:2|A5:2 D5:2 A5:2 D5:2 C6:3 D6:5|A#5:3 A5:3 G5:2 D5:4 G5:4|A5:2 -:1 A5:2 -:1 A5:6 -:4",
        "A# C Dm A", "F5:6 A#5:6 D6:4|C6:6 G5:6 E5:4|F5:3 G5:3 A5:2 D6:4 A5:4|C#6:6 A5:6 -:4|"
        "F5:6 A#5:6 D6:4|E6:6 C6:6 G5:4|A5:3 D6:3 F6:2 E6:4 D6:4|C#6:4 E6:4 A5:6 -:2"),
    # Electric swing.
    "mafia": Song(
        122, {"kick": "x...x...x...x...", "snare": "....x.......x...", "hat": "x.xxx.xxx.xxx.xx", "rim": "...x......x....x"},
        finger_bass, "0-1-2-1-3-2-1-2-", piano, "..x...x...x..x.x", vibes, brass, vibes,
        "Cm Cm Fm G", "G5:1 F#5:1 G5:2 D#5:2 C5:1 D#5:3 G5:2 C6:4|B5:1 C6:1 G5:2 F#5:1 F5:1 D#5:2 C5:4 -:4|G#5:1 G5:1 G#5:2 F5:2 C5:1 F5:3 G#5:2 C6:4|B5:3 G5:3 F5:2 D5:4 -:4|"
        "G5:1 F#5:1 G5:2 D#5:2 C5:1 D#5:3 G5:2 C6:4|D#6:2 D6:1 C6:3 G5:2 D#5:4 -:4|F5:2 G#5:1 C6:3 G#5:2 G5:2 F5:2 D#5:2 F5:2|G5:2 -:1 B4:3 D5:2 G5:4 -:4",
        "G# D# Fm G", "C6:6 G#5:1 C6:3 D#6:6|A#5:6 G5:1 D#5:5 -:4|G#5:3 G5:3 F5:2 C6:4 G#5:4|G5:3 B5:3 D6:6 -:4|"
        "D#6:6 C6:1 G#5:3 C6:6|A#5:3 G5:3 A#5:2 D#6:6 -:2|C6:3 G#5:3 F5:2 G#5:2 G5:2 F5:4|D5:2 F5:1 G5:3 B5:6 -:4", swing=0.3),
    # Hard rock for the motorway.
    "rozaz": Song(
        168, {"kick": "x.x...x.x.x...x.", "snare": "....x.......x...", "open": "x...x...x...x...", "hat": "..x...x...x...x."},
        acid_bass, "0-0-0-0-0-0-0-2-", guitar, "0--0.00.0--0.00.", synth, lead_guitar, synth,
        "F#m F#m D E", "F#5:6 C#5:2 E5:2 F#5:4 A5:2|G#5:2 F#5:2 E5:2 F#5:8 -:2|A5:6 F#5:2 D5:4 F#5:4|G#5:6 E5:2 B4:6 -:2|"
        "F#5:6 C#5:2 E5:2 F#5:4 A5:2|B5:2 C#6:4 B5:2 A5:2 F#5:6|D6:4 C#6:2 B5:2 A5:4 F#5:4|G#5:4 A5:4 B5:8",
        "D E A C#m", "D6:8 A5:4 D6:4|B5:8 G#5:4 E5:4|C#6:6 B5:2 A5:4 C#6:4|G#5:12 -:4|"
        "F#5:4 A5:4 D6:4 F#6:4|E6:8 B5:4 D6:4|C#6:4 E6:4 C#6:2 B5:2 A5:4|G#5:4 E5:4 C#5:6 -:2"),
    # A gothic waltz, twelve steps to the bar.
    "dmc": Song(
        156, {"kick": "x.xx..x...x.", "snare": "....x...x...", "hat": "x.x.x.x.x.x."},
        acid_bass, "0--03-0-2-0-", guitar, "0---0.0.0-0.", organ, organ, vibes,
        "Gm D# Cm D", "G5:4 A#5:2 A5:2 G5:2 D5:2|D#5:6 G5:2 A#5:4|C6:4 A#5:2 A5:2 G5:2 D#5:2|F#5:6 A5:2 D5:4|"
        "G5:4 A#5:2 C6:2 D6:4|D#6:6 D6:2 A#5:4|C6:2 D#6:2 C6:2 A5:2 G5:4|F#5:4 A5:4 D6:4",
        "Cm Gm D# D", "D#6:8 C6:4|D6:6 A#5:2 G5:4|A#5:4 G5:4 D#6:4|D6:8 -:2 A5:2|"
        "C6:4 D#6:4 G6:4|D6:6 C6:2 A#5:4|G5:4 A#5:4 G5:4|A5:4 F#5:4 D5:4"),
}
LOUNGE_BEAT = {"kick": "x......x..x.....", "rim": "....x.......x...", "hat": "x.x.x.xxx.x.x.x."}

# `section` is one of intro, verse, chorus, break and build. `opens` and `fills` are set for its first and its last bar,
# and `again` for a verse or a chorus that comes back.
Bar = collections.namedtuple("Bar", "section chord theme opens fills again")


def section(name, chords, theme=None, again=False):
    themes = theme.split("|") if theme else [""] * len(chords.split())
    chords = chords.split()
    return [Bar(name, chords[index % len(chords)], notes, index == 0, index == len(themes) - 1, again) for index, notes in enumerate(themes)]


def chord_note(chord, degree, octave):
    """Degrees 0 to 2 are root, third and fifth, 3 to 5 the same an octave up. Roots lie from A to the G# above it."""
    root = hertz(chord.rstrip("m") + str(octave + (chord[0] not in "AB")))
    return root * 2 ** ((0, 3 if chord.endswith("m") else 4, 7)[degree % 3] / 12 + degree // 3)


def notes_of(rhythm):
    """(step, sign, steps long) for each note."""
    for step, sign in enumerate(rhythm):
        if sign not in ".-":
            rest = rhythm[step + 1:]
            yield step, sign, 1 + len(rest) - len(rest.lstrip("-"))


class Studio:
    """Plays bars onto a stereo track. A step is a whole number of samples, so that a repeated bar is exactly the same."""

    def __init__(self, song, tempo, bar_count):
        self.song = song
        self.steps = len(song.bass_line)
        self.step = dsp.frames(15 / tempo)
        self.bar = self.steps * self.step
        self.track = np.zeros((2, (bar_count + 2) * self.bar))
        self.origin = 0
        self.sound = functools.cache(lambda make, *arguments: dsp.normal(make(*arguments)))

    def put(self, signal, step, level, side):
        first = self.origin + step * self.step + round(step % 2 * self.song.swing * self.step)
        angle = (side + 1) * np.pi / 4
        self.track[:, first:first + len(signal)] += np.outer([np.cos(angle), np.sin(angle)], signal * decibels(level))

    def note(self, instrument, pitch, step, steps, level, side=0, has_echo=False):
        signal = self.sound(instrument, pitch, 0.94 * steps * self.step / dsp.RATE)
        self.put(signal, step, level, side)
        if has_echo:
            self.put(signal, step + 3, level - 11, -0.8)
            self.put(signal, step + 6, level - 16, 0.8)

    def drums(self, beat, level=0):
        for drum, rhythm in beat.items():
            recipe, own_level, side = DRUMS[drum]
            for step, _, _ in notes_of(rhythm[:self.steps]):
                self.put(self.sound(recipe), step, level + own_level - 3 * (step % 2), side)

    def figure(self, instrument, rhythm, chord, octave, level, side=0, detune=1, has_echo=False):
        for step, sign, steps in notes_of(rhythm[:self.steps]):
            degrees = (0, 1, 2) if sign == "x" else (int(sign),)
            for degree in degrees:
                self.note(instrument, chord_note(chord, degree, octave) * detune, step, steps, level - 3 * (len(degrees) - 1), side, has_echo)

    def theme(self, instrument, notes, level, side=0, octaves=0):
        step = 0
        for name, steps in (note.split(":") for note in notes.split()):
            if name != "-":
                self.note(instrument, hertz(name) * 2 ** octaves, step, int(steps), level, side, has_echo=True)
            step += int(steps)
        assert step in (0, self.steps), f"this bar has {step} steps: {notes}"

    def battle_bar(self, bar, is_sung):
        song, held = self.song, "x" + "-" * (self.steps - 1)
        is_thin = bar.section in ("intro", "break")
        beat = {drum: rhythm for drum, rhythm in song.beat.items() if not (is_thin and drum in ("kick", "snare"))}
        if bar.again:
            beat |= {"open": "..x...x...x...x."[:self.steps]}
        if bar.fills:
            beat |= {"snare": "....x...x.xxxxxx"[-self.steps:], "tom": "......xx.x..x.x."[-self.steps:]}
        self.drums(beat | ({"crash": "x", "kick": beat.get("kick", "x")} if bar.opens else {}))
        self.figure(song.bass, held.replace("x", "0") if is_thin else song.bass_line, bar.chord, 1, -13 if is_thin else -10)
        if bar.section != "break":
            for side, detune in ((-0.75, 0.998), (0.75, 1.002)):
                self.figure(song.backing, song.chops, bar.chord, 2 if song.backing is guitar else 3, -16, side, detune)
        if bar.section != "verse":
            for side, detune in ((-0.8, 0.996), (0.8, 1.004)):
                self.figure(pad, held, bar.chord, 3, -17, side, detune)
            self.figure(song.arp, "0123432101234532", bar.chord, 4, -23 if bar.theme else -16, 0.45, has_echo=not bar.theme)
        is_second_verse = bar.again and bar.section == "verse"
        self.theme(song.second if is_second_verse else song.lead, bar.theme, -12)
        if bar.again and bar.section == "chorus":
            self.theme(song.second, bar.theme, -21, 0.5, octaves=1)
        if is_sung and bar.theme:
            self.theme(singer, bar.theme, -10 if bar.section == "chorus" else -15, -0.1)

    def lounge_bar(self, bar, is_sung):
        self.drums(LOUNGE_BEAT, -3)
        self.figure(finger_bass, "0-----.2--3-.2-.", bar.chord, 1, -11)
        self.figure(piano, "x--x--x-----..x-", bar.chord, 3, -14, -0.4)
        self.figure(pad, "x" + "-" * (self.steps - 1), bar.chord, 3, -22, 0.5)
        self.theme(vibes, bar.theme, -14, 0.2)
        if is_sung and bar.section == "chorus":
            self.theme(singer, bar.theme, -14)


class Piece:
    """One file. Its region begins one bar into the loop and ends after that bar's repeat, so that the same notes ring
    across both ends."""

    def __init__(self, song, is_lounge, is_sung, is_climax=False):
        self.song, self.is_lounge, self.is_sung = song, is_lounge, is_sung
        self.tempo = round(song.tempo * 0.78) if is_lounge else song.tempo
        self.intro = section("intro", " ".join(song.chorus_chords.split()[-1 if is_lounge else -2:]))
        self.loop = section("verse", song.verse_chords, song.verse) + section("chorus", song.chorus_chords, song.chorus)
        if not is_lounge:
            self.loop += section("break", song.verse_chords) + section("build", song.chorus_chords)
            self.loop += section("verse", song.verse_chords, song.verse, again=True) + section("chorus", song.chorus_chords, song.chorus, again=True)
        if is_climax:
            self.intro, self.loop = [], section("chorus", song.chorus_chords, song.chorus, again=True)
        bar_seconds = len(song.bass_line) * dsp.frames(15 / self.tempo) / dsp.RATE
        self.loop_start = (len(self.intro) + 1) * bar_seconds
        self.loop_end = self.loop_start + len(self.loop) * bar_seconds

    def render(self):
        bars = self.intro + self.loop + self.loop[:2]
        studio = Studio(self.song, self.tempo, len(bars))
        for index, bar in enumerate(bars):
            studio.origin = index * studio.bar
            (studio.lounge_bar if self.is_lounge else studio.battle_bar)(bar, self.is_sung)
        track = studio.track[:, :dsp.frames(self.loop_end + 0.4)]  # the encoder too must see the same on both sides
        # Small speakers have no bass to spare, and the explosions need some.
        track = np.stack([dsp.filtered(channel, lambda hertz: 1 - 0.4 / (1 + (hertz / 110) ** 4)) for channel in track])
        track = np.tanh((track - track.mean(axis=1, keepdims=True)) * decibels(-14) / track.std())
        return np.stack([faded(channel, 0.002, 0.1) for channel in track]) * decibels(-2)


PIECES = {f"Sound/BGM/{place}_{team}{twin}": Piece(song, place == "Home/home", not twin)
          for team, song in SONGS.items() for place in ("Battle/battle", "Home/home") for twin in ("", "_inst")
          if (place, team) != ("Home/home", "junk")}  # that team's home music is the title's
PIECES |= {f"Sound/BGM/Home/battle_{team}_climax": Piece(song, is_lounge=False, is_sung=True, is_climax=True)  # greets a drawn gang
           for team, song in SONGS.items()}
PIECES["Sound/BGM/Home/bgm_home_jnk_01"] = Piece(SONGS["junk"], is_lounge=True, is_sung=False)  # for the tutorial
