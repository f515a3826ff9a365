"""The things that effects are layered from. Each returns a signal; dsp.mix sets their levels."""

import numpy as np

from synth import hertz

from .dsp import (band, driven, drop, faded, flutter, glide, looped, mix, noise, resonant, room, saw, sine, square,
                  struck, swelled, swept, times, uniform, wobble)

STEADY = 2.4  # the length of a steady sound that `loop` takes two seconds from


def loop(*layers):
    """Whole frequencies and rates meet themselves at the seam."""
    return looped(mix(*layers), 2, 2.3)


def scattered(make, count, seconds, fall=0.25):
    """`count` events, dense at first, whose level falls to `fall`."""
    shares = [0] + [(index + uniform(-0.4, 0.4)) / count for index in range(1, count)]
    return mix(*((make(), fall ** share * uniform(0.6, 1), seconds * share ** 1.3) for share in shares))


def repeated(make, count, gap):
    return mix(*((make(), uniform(0.85, 1), index * gap) for index in range(count)))


# --- Knocks ---

def puff(low, high, decay, attack=0.0007):
    return struck(band(noise(decay * 6 + attack), low, high), decay, attack)


def thump(pitch, decay):
    """Saturated, so that a small speaker still plays its overtones."""
    return driven(struck(sine(drop(pitch * 3.2, pitch, decay / 4, decay * 5), decay * 5), decay), 2.2)


def ring(pitch, decay, partials=(1, 1.59, 2.14, 2.76, 3.9, 5.4)):
    """A struck body; by default a metal plate."""
    return mix(*((struck(sine(pitch * ratio, decay * 5), decay / ratio ** 0.6), uniform(0.6, 1) / ratio ** 0.5)
                 for ratio in partials if pitch * ratio < 14000))


def click(pitch):
    return mix(ring(pitch, 0.012), (puff(pitch, 9000, 0.005), 0.9))


def clank(pitch, decay=0.08):
    return mix(ring(pitch, decay), (puff(900, 8000, 0.012), 0.9), (thump(pitch / 4 + 50, 0.025), 0.5))


def knock(pitch):
    return mix(ring(pitch, 0.03, (1, 1.47, 2.3, 3.1)), (puff(400, 3000, 0.01), 0.6))


def punch(weight):
    return room(driven(mix((thump(105 / weight ** 0.5, 0.04 * weight), 0.7), (puff(250, 2200, 0.028 * weight), 1),
                           (puff(1500, 7000, 0.01), 1)), 2), 0.3, 0.15)


def shards(count, seconds, pitch=3500):
    return mix(scattered(lambda: ring(pitch * uniform(0.6, 1.7), 0.04, (1, 2.32, 3.1)), count, seconds),
               (puff(2500, 12000, seconds / 6), 0.7))


def debris(count, seconds, pitch=700):
    return scattered(lambda: clank(pitch * uniform(0.5, 2), 0.03), count, seconds, 0.12)


def grit(count, seconds, low=1500, high=7000):
    return scattered(lambda: puff(low * uniform(0.7, 1.4), high, 0.004), count, seconds)


# --- Guns ---

def gunshot(size, tone=1400, tail=0.5):
    """A crack, a body that rings at `tone`, a kick in the chest, two house fronts that answer, and the street's rumble."""
    body = struck(resonant(noise(0.3 * size), (tone / 3, tone, tone * 2.1), 1.6), 0.035 * size)
    blast = driven(mix((puff(1500, 13000, 0.005, 0.0002), 1.2), (body, 1.1), (thump(95 / size ** 0.5, 0.03 * size), 0.55)), 2.5)
    answer = band(blast, 350, 2600)
    return room(mix(blast, (answer, 0.15, 0.05 + 0.01 * size), (answer, 0.09, 0.13)), tail, 0.22)


def rack(pitch):
    """A slide pulled back and let go."""
    return mix((click(pitch), 0.7), (scrape(pitch, pitch * 1.6, 0.08), 0.35, 0.01), (clank(pitch * 0.7, 0.025), 1, 0.11))


def magazine(pitch, seconds):
    """Out, in, and the slide."""
    return room(mix((click(pitch * 1.3), 0.6), (scrape(pitch, pitch / 2, 0.12), 0.3, 0.03),
                    (clank(pitch / 2, 0.02), 0.9, seconds * 0.5), (rack(pitch), 1, seconds * 0.78)), 0.2, 0.12)


def ratchet(count, seconds, pitch=2400):
    """Slows down."""
    return mix(*((click(pitch * uniform(0.95, 1.05)), 1 - 0.4 * index / count, seconds * (index / count) ** 1.6)
                 for index in range(count)))


def ricochet(pitch):
    return mix(clank(pitch / 2, 0.02), (struck(sine(glide(pitch, pitch * 0.45, 0.3) * wobble(70, 0.02, 0.3), 0.3), 0.08), 0.35))


def explosion(size):
    seconds = 0.9 * size
    fire = swept(noise(seconds), drop(6000, 260, 0.12 * size, seconds)) * (0.5 + flutter(35, seconds))
    blast = mix((struck(fire, 0.25 * size), 1.3), (thump(58, 0.1 * size), 0.65), (puff(900, 10000, 0.02), 0.9))
    return room(mix(driven(blast, 3), (grit(14, 0.6 * size), 0.16, 0.12)), 0.8, 0.25)


# --- Air, blades and fire ---

def whoosh(start, end, seconds, peak=0.4):
    return swelled(swept(noise(seconds), glide(start, end, seconds), 0.7), peak)


def scrape(start, end, seconds):
    return swelled(swept(noise(seconds), glide(start, end, seconds), 0.25) * (0.4 + flutter(180, seconds)), 0.6)


def swing(weight):
    seconds = 0.14 + 0.08 * weight
    return mix(whoosh(500 / weight, 2200 / weight, seconds), (whoosh(3500, 1200, seconds), 0.3), (puff(900, 4000, 0.02), 0.15))


def blade(pitch, seconds=0.2):
    """A cut through the air, and steel that sings after it."""
    return room(mix(whoosh(1200, 6500, seconds, 0.3), (ring(pitch, 0.11, (1, 1.34, 2.09, 2.9)), 0.3, seconds * 0.25),
                    (whoosh(700, 300, seconds), 0.4)), 0.35, 0.15)


def cut(pitch):
    return mix((punch(0.8), 0.8), (whoosh(7000, 1800, 0.14, 0.06), 1), (ring(pitch, 0.08), 0.4))


def flame(seconds, roar=500):
    rumble = band(noise(seconds), 70, roar) * (0.5 + flutter(24, seconds))
    sparks = band(noise(seconds) * (noise(seconds) > 0.996), 1200, 6000)
    return mix(rumble, (band(noise(seconds), 1200, 5000) * (0.4 + flutter(11, seconds)), 0.3), (sparks, 0.5))


def ignition(seconds):
    return mix(struck(flame(seconds, 900), seconds / 3, 0.03), (thump(65, 0.08), 0.6, 0.02), (whoosh(300, 2500, 0.2), 0.6))


def wind(seconds, centre=600):
    return swept(noise(seconds), centre * (0.6 + flutter(1.5, seconds)), 0.9) * (0.5 + flutter(2, seconds))


# --- Electricity and magic ---

def zap(start, end, seconds):
    pitch = drop(start, end, seconds / 4, seconds)
    return struck(mix(sine(pitch, seconds, 2 * sine(pitch * 1.41, seconds)), (saw(pitch / 2, seconds), 0.5)), seconds / 3)


def arc(seconds, pitch=110):
    buzz = saw(pitch * (0.7 + 0.9 * flutter(40, seconds)), seconds) + 0.8 * noise(seconds)
    return band(driven(buzz, 5) * flutter(70, seconds) ** 2, 400, 8000)


def spark(seconds):
    return mix(struck(arc(seconds), seconds / 3), (zap(4000, 300, 0.09), 0.6))


def riser(start, end, seconds):
    pitch = glide(start, end, seconds)
    tone = swept(saw(pitch, seconds) + saw(pitch * 1.505, seconds), pitch * 4) * (1 + 0.5 * sine(glide(9, 32, seconds), seconds))
    return swelled(mix(tone, (swept(noise(seconds), pitch * 5, 0.6), 0.5)), 0.88 if end > start else 0.08)


def hum(pitch, rate, brightness=900):
    """A field of force that pulses `rate` times a second."""
    tone = saw(pitch, STEADY) + saw(pitch + 1, STEADY) + 0.6 * saw(round(pitch * 1.5), STEADY)
    return swept(tone, brightness * wobble(rate, 0.5, STEADY))


def warp(start, end, seconds):
    pitch = glide(start, end, seconds) * wobble(38, 0.18, seconds)
    return room(mix((swelled(sine(pitch, seconds, 1.5 * sine(pitch * 2, seconds)), 0.3), 0.7), whoosh(start * 2, end * 2, seconds)))


def growl(pitch, seconds):
    throat = saw(glide(pitch * 1.3, pitch * 0.75, seconds) * (0.9 + 0.2 * flutter(50, seconds)), seconds)
    rough = (throat + 0.4 * noise(seconds)) * wobble(29, 0.6, seconds)
    return room(swelled(driven(resonant(rough, (380, 760, 2100), 4), 3), 0.2), 0.6, 0.3)


def choir(notes, seconds):
    singers = sum(saw(hertz(note) * detune * wobble(uniform(4, 6), 0.006, seconds), seconds)
                  for note in notes.split() for detune in (0.995, 1.005))
    return room(swelled(resonant(singers, (600, 1000, 2600), 5), 0.35), 0.8, 0.4)


# --- Machines ---

def motor(pitch, seconds, brightness=1800):
    return band(saw(pitch, seconds) + 0.5 * square(pitch * 2, seconds, 0.3) + 0.3 * noise(seconds), 90, brightness)


def engine(firing, seconds):
    """A diesel that fires that often in a second."""
    strokes = (0.5 - 0.5 * saw(firing, seconds)) ** 3
    return mix(resonant(strokes * (1 + noise(seconds)), (85, 170, 390), 3),
               (band(noise(seconds), 900, 3500) * strokes, 0.22), (sine(firing * 24, seconds), 0.03))


def servo(start, end, seconds):
    return mix(faded(motor(glide(start, end, seconds), seconds, 3500), 0.02, 0.04), (click(1800), 0.9, seconds - 0.02))


def rotor(rate, seconds=STEADY):
    chop = (0.5 - 0.5 * saw(rate, seconds)) ** 4
    return mix(band(noise(seconds), 60, 900) * (chop + 0.12), (sine(rate * 5, seconds) * chop, 0.5), (sine(2300, seconds), 0.03))


def siren(low, high, rate, seconds):
    return band(square((low + high) / 2 + (high - low) / 2 * sine(rate, seconds), seconds, 0.4), 500, 2800)


# --- Notes ---

def bell(pitch, decay):
    seconds = decay * 5
    return struck(sine(pitch, seconds, 1.3 * np.exp(-times(seconds) / 0.08) * sine(pitch * 3, seconds)), decay)


def beep(pitch, decay):
    return struck(band(square(pitch, decay * 3, 0.3), 200, 5000), decay * 1.5, 0.002)


def horn(pitch, decay):
    seconds = decay * 3
    players = saw(pitch * 0.995, seconds) + saw(pitch * 1.005, seconds) + 0.5 * saw(pitch / 2, seconds)
    return faded(swept(players, drop(5500, 1400, decay, seconds)), 0.012, decay * 1.5)


def tune(notes, gap, voice=bell, decay=0.09, last=None):
    """Notes apart by spaces, those of a chord joined by "+". `last` is the decay of the final one."""
    chords = notes.split()
    return room(mix(*((voice(hertz(note), last if last and index == len(chords) - 1 else decay), 1, index * gap)
                      for index, chord in enumerate(chords) for note in chord.split("+"))), 0.5, 0.2)


def sparkle(count, seconds):
    scale = [hertz(note) for note in "E6 G6 A6 B6 D7 E7 G7 B7".split()]
    return scattered(lambda: bell(scale[int(uniform(0, len(scale)))], 0.05), count, seconds)


def coins(count, seconds):
    return scattered(lambda: mix(ring(uniform(2900, 4600), 0.06, (1, 1.51, 2.3)), (click(4000), 0.3)), count, seconds, 0.4)


def crash(decay):
    return mix(puff(3500, 13000, decay), (ring(1700, decay * 0.6), 0.2))
