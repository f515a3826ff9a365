"""The shots. Each is a function from the beats since its start to a drawing; (0, 0) is the middle of the picture."""

import math
import random

from first_start import (BLUE, CONTENT, CYAN, GREEN, INK, ORANGE, PINK, RED, VIOLET, WHITE, YELLOW, at, banknote, box,
                         burst, coin, disc, dollar_sign, face, flat, inked, line, money_bag, polar, rays, skyline)

WIDTH, HEIGHT = 540, 960
WHOLE = box(-400, -600, 800, 1200)  # with room to shake
NIGHT, DUSK, STEEL, DARK_STEEL = "#1d1238", "#8a1f86", "#c9c4e6", "#6f6799"
CREW = (1, 0, 5)
LOGO = (CONTENT / "builtin/UI/Art/Logo.svg").read_text().replace(
    "<svg ", '<svg x="-250" y="-101" width="500" height="203" ', 1)
SKY = f'''<linearGradient id="sky" x2="0" y2="1"><stop offset=".1" stop-color="{NIGHT}"/>
<stop offset=".5" stop-color="#5a1fa8"/><stop offset=".8" stop-color="{PINK}"/></linearGradient>'''

# The English lettering. Each line has a scale, since it needs another width than the Japanese one.
ENGLISH = {"この街では、": ("In this town,", 1), "ドルがすべて。": ("cash is king.", 1), "度胸": ("GUTS", 0.7),
           "早業": ("SPEED", 0.7), "頭脳": ("WITS", 0.7), "組め！": ("TEAM UP!", 0.65), "ドカン!!": ("BOOM!!", 1),
           "奪え！": ("ROB!", 1), "逃げ切れ！": ("GET AWAY!", 0.88), "街ごと、いただき。": ("Take the whole town.", 0.9)}
LATIN_WIDTH = 0.52  # of a letter, on average, as a share of the font's size
language = "jp"  # the caller sets it before drawing


# --- Movement ---

def share(beat, start, length):
    return min(max((beat - start) / length, 0), 1)


def eased(beat, start, length):
    return 1 - (1 - share(beat, start, length)) ** 3


def popped(beat, start, length=0.5):
    """From 0 to 1, by way of a little more."""
    rest = share(beat, start, length) - 1
    return 1 + 3.2 * rest ** 3 + 2.2 * rest ** 2


def shaken(beat, start, strength, body):
    left = strength * (1 - share(beat, start, 0.8)) if beat >= start else 0
    return at(round(left * math.sin(beat * 47)), round(left * math.cos(beat * 31)), body)


def pop(beat, start, x, y, body, turn=0):
    return at(x, y, body, popped(beat, start), turn) if beat > start else ""


def slam(beat, start, x, y, body, turn=0):
    """Falls from the viewer onto the page."""
    return at(x, y, body, 2.6 - 1.6 * share(beat, start, 0.25), turn) if beat >= start else ""


# --- The comic's furniture ---

def letters(text, size, paint):
    return (f'<text y="{size * 0.36}" font-family="Noto Sans CJK JP" font-weight="bold" font-size="{size}" '
            f'text-anchor="middle" transform="skewX(-12)" {paint}>{text}</text>')


def translated(text, size):
    if language == "jp":
        return text, size
    english, scale = ENGLISH[text]
    return english, size * scale


def shout(text, size, color=YELLOW):
    text, size = translated(text, size)

    def stroked(stroke, width):
        return letters(text, size, f'fill="{stroke}" stroke="{stroke}" stroke-width="{size * width}"')
    return (stroked(WHITE, 0.32) + at(size * 0.06, size * 0.07, stroked(INK, 0.22)) + stroked(INK, 0.22)
            + stroked(color, 0.015))


def caption(text, size, color):
    text, size = translated(text, size)
    width = size * (len(text) * (LATIN_WIDTH if text.isascii() else 1) + 1)
    plate = f"M{-width / 2 + 12} {-size * 0.85}h{width}l-24 {size * 1.7}h{-width}z"
    return at(7, 8, flat(plate, INK)) + inked(plate, color, 5) + letters(text, size, f'fill="{INK}"')


def gem():
    return (inked("M-16 -23H16L29 -7L0 27L-29 -7z", CYAN) + flat("M-14 -21H0L-10 -7H-25z", WHITE, 0.9)
            + flat("M10 -7H26L0 24z", BLUE, 0.6) + line("M-28 -7H28M-10 -7L0 25L10 -7L0 -22z", INK, 2))


def dots(color, top, bottom, opacity=0.3):
    """Halftone that grows from `top` to `bottom`."""
    rows = range(top, bottom, 16 if bottom > top else -16)
    return flat("".join(disc(x + 16 * (row % 2), y, round(9 * row / len(rows), 1))
                        for row, y in enumerate(rows) for x in range(-304, 305, 32)), color, opacity)


def sunburst(color, turn, y=0):
    return flat(WHOLE, color) + at(0, y, flat(rays(900, 12), WHITE, 0.25), turn=turn)


def bust(number, scale):
    return at(-64 * scale, -70 * scale, face(number), scale)


def flying_money(beat, count, seed):
    """Thrown from the middle at beat 0, and sinking after."""
    chance, body = random.Random(seed), ""
    for i in range(count):
        angle = math.tau * (i + chance.random()) / count
        way = chance.uniform(230, 520) * eased(beat, 0, 1.6)
        thing = (banknote, coin, banknote, banknote, gem)[i % 5]()
        body += at(0.62 * way * math.cos(angle), way * math.sin(angle) + 14 * beat, thing, chance.uniform(0.7, 1.2),
                   chance.uniform(0, 360) + chance.uniform(-25, 25) * beat)
    return body


def city(far, near):
    return (at(*far, skyline(1080, 620, DUSK, "#ff7fae", 2)) + at(*near, skyline(2160, 460, NIGHT, YELLOW, 9)))


# --- The shots ---

def night(beat):
    rise = 1 - eased(beat, 0, 2.5)
    moon = flat(disc(0, 0, 200), YELLOW, 0.15) + inked(disc(0, 0, 160), YELLOW, 8)
    moon += line(disc(0, 0, 128), ORANGE, 9) + pop(beat, 2, 0, 0, at(0, 0, dollar_sign(INK), 5.2))
    beams = "".join(at(x, 480, flat("M0 0L-80 -1100H80z", CYAN, 0.25), turn=16 * math.sin(beat * 0.8 + x))
                    for x in (-170, 190))
    return (flat(WHOLE, "url(#sky)") + dots(PINK, -260, 300) + beams + at(30, -110 + 70 * rise, moon, turn=8)
            + city((-560, -70 + 260 * rise), (-620, 110 + 420 * rise))
            + pop(beat, 0.5, -80, -380, caption("この街では、", 44, WHITE), -5)
            + pop(beat, 2, 20, 310, caption("ドルがすべて。", 56, YELLOW), -5))


def crew_panel(index, beat):
    side = -1 if index % 2 else 1
    frame = "M-330 -112L330 -182V112L-330 182z"
    inside = (sunburst((CYAN, YELLOW, PINK)[index], 0) + dots(INK, 20, 200, 0.18)
              + at(side * (-125 + 7 * (beat - index)), 14 + 14 * side, bust(CREW[index], 2.75), turn=-6)
              + at(side * 135, -12 * side, shout(("度胸", "早業", "頭脳")[index], 84, WHITE), turn=-6))
    return at(side * 700 * (1 - eased(beat, index - 0.15, 0.5)), 312 * (index - 1),
              f'<clipPath id="panel{index}"><path d="{frame}"/></clipPath>'
              f'<g clip-path="url(#panel{index})">{inside}</g>' + line(frame, INK, 9))


def crew(beat):
    panels = "".join(crew_panel(index, beat) for index in range(len(CREW)))
    stamp = inked(burst(255, 14), RED, 9) + shout("組め！", 126)
    return flat(WHOLE, WHITE) + dots(VIOLET, -480, 480) + shaken(beat, 4.25, 12, panels + slam(beat, 4, 0, 0, at(0, 0, stamp, 0.86), -8))


def vault_door(turn):
    bolts = "".join(at(0, 0, inked(box(188, -15, 58, 30), DARK_STEEL, 6), turn=30 * i) for i in range(12))
    spokes = "".join(f"M0 0L{polar(128, 60 * i)}" for i in range(6))
    wheel = line(spokes, INK, 28) + line(spokes, YELLOW, 15) + line(disc(0, 0, 96), INK, 32) + line(disc(0, 0, 96), YELLOW, 18)
    return (bolts + inked(disc(0, 0, 212), STEEL, 9) + inked(disc(0, 0, 165), DARK_STEEL, 6)
            + line(f"M{polar(189, 200)}A189 189 0 0 1 {polar(189, 255)}", WHITE, 13)
            + at(0, 0, wheel, turn=turn) + at(0, 0, coin(), 1.7))


def dynamite(beat):
    sticks = "".join(inked(box(-85, y, 170, 32), RED, 6) for y in (-48, -16, 16)) + inked(box(-16, -52, 32, 104), WHITE, 6)
    fuse = 95 + 120 * (1 - share(beat, 0.5, 1.5))
    spark = at(fuse, 0, inked(burst(40, 7), YELLOW, 5) + flat(burst(20, 7), WHITE), turn=200 * beat)
    return line(f"M85 0H{fuse}", INK, 15) + line(f"M85 0H{fuse}", WHITE, 6) + sticks + spark


def vault(beat):
    stripes = flat("".join(f"M{x} 0h44l-40 70h-44z" for x in range(-340, 380, 88)), INK)
    tape = inked(box(-400, 0, 800, 70), YELLOW, 7) + stripes
    wall = flat(WHOLE, BLUE) + dots(NIGHT, -200, 520) + at(0, -410, tape, turn=-6) + at(0, 340, tape, turn=-6)
    door = vault_door(60 * (int(beat * 2) + eased(beat * 2 % 1, 0, 0.6)))
    return wall + at(0, -20, door + pop(beat, 0.3, -60, 165, dynamite(beat), -18), 0.95 + 0.07 * beat)


def blast(beat):
    fire = "".join(at(0, 0, inked(burst(radius, 11), color, 9), 0.3 + 0.7 * popped(beat, 0, 0.6) + 0.05 * beat, turn)
                   for radius, color, turn in ((470, RED, 0), (360, ORANGE, 14), (250, YELLOW, 3)))
    way = eased(beat, 0, 2.2)
    door = at(330 * way, -620 * way, vault_door(0), 1 - 0.4 * way, 160 * way)
    return shaken(beat, 0, 24, sunburst(NIGHT, 0) + fire + door + slam(beat, 0.1, 0, 0, shout("ドカン!!", 118, WHITE), -12))


def loot(beat):
    bounce = abs(math.sin(math.pi * beat))
    bag = at(0, -26 * bounce, money_bag(), 3, 5 * math.sin(math.pi * beat))
    return (sunburst(CYAN, 4 * beat, -50) + dots(BLUE, 140, 500, 0.5) + at(0, -50, flying_money(beat, 15, 3))
            + pop(beat, -0.1, 0, -50, inked(burst(235), YELLOW, 8) + bag)
            + slam(beat, 1, 10, 300, shout("奪え！", 140), -8))


def wheels(beat, places):
    wheel = inked(disc(0, 0, 44), NIGHT, 6) + inked(disc(0, 0, 24), WHITE, 4) + line("M-22 0H22M0 -22V22", INK, 5)
    return "".join(at(x, 62, wheel, turn=230 * beat) for x in places)


def getaway_car(beat):
    riders = "".join(at(x, -62 - 9 * abs(math.sin(math.pi * beat + x)), bust(number, 1.05), turn=-8)
                     for x, number in zip((-85, 0, 80), (5, 1, 0)))
    body = inked("M-215 58L-222 -34L-150 -12H120L205 4Q226 14 222 58z", PINK, 7) + flat(box(-208, 14, 424, 13), WHITE)
    return (at(-168, -64, money_bag(), 0.95, -18) + riders + inked("M150 -8L118 -78L134 -80L176 -2z", CYAN, 5) + body
            + inked(disc(206, 22, 13), YELLOW, 5) + wheels(beat, (-125, 130)))


def police_car(beat):
    lamp = at(-10, -98, flat(burst(80, 8), RED, 0.6), turn=90 * beat) + inked(box(-44, -108, 68, 26), RED, 6)
    return (lamp + inked("M-130 -10L-95 -84H60L112 -10z", WHITE, 7) + inked("M-96 -18L-76 -66H48L80 -18z", BLUE, 5)
            + inked("M-200 58V-12H120L190 4L198 58z", WHITE, 7) + flat(box(-198, 24, 392, 32), INK) + wheels(beat, (-115, 120)))


def chase(beat):
    chance = random.Random(5)
    streaks = "".join(f"M{(chance.uniform(0, 1100) - 520 * beat) % 1100 - 640:.0f} {chance.uniform(-330, 330):.0f}h{chance.uniform(90, 220):.0f}"
                      for _ in range(12))
    road = inked(box(-500, 100, 1000, 600), "#3a2a66", 8) + flat(
        "".join(box(x - round(420 * beat) % 240, 420, 130, 16) for x in range(-480, 720, 240)), YELLOW)
    notes = "".join(at(-110 - 420 * way, 70 - 330 * way + 40 * math.sin(i * 2), banknote(), 0.5 + 0.4 * way, 300 * way + 70 * i)
                    for i, way in ((i, (beat * 0.55 + i / 6) % 1) for i in range(6)))
    lead = -420 * (1 - eased(beat, 0, 0.9)) + 12 * beat + 620 * share(beat, 3.2, 0.8) ** 2
    cars = (at(-520 + 420 * eased(beat, 0.7, 1.6), 70, police_car(beat), 0.62) + at(lead, 170, notes)
            + at(lead, 290, getaway_car(beat), 1.02, -3 + math.sin(beat * 13)))
    street = city((-380 - round(36 * beat), -330), (-400 - round(216 * beat), -200)) + road + line(streaks, WHITE, 4) + cars
    return (flat(WHOLE, "url(#sky)") + at(0, 0, street, turn=-7)
            + slam(beat, 1, 0, -320, shout("逃げ切れ！", 94, GREEN), -7))


def title(beat):
    rise = 1 - eased(beat, 1, 0.6)
    gang = "".join(at(x, y + 420 * rise, bust(number, scale))
                   for x, y, number, scale in ((-172, 372, 1, 1.9), (172, 372, 5, 1.9), (0, 345, 0, 2.3)))
    page = (sunburst(VIOLET, 14 * eased(beat, 0, 5), -130) + dots(PINK, 0, 500, 0.6) + at(-540, 130, skyline(1080, 420, NIGHT, YELLOW, 9))
            + at(0, -150, flying_money(min(beat, 1.6), 10, 8)) + pop(beat, -0.1, 0, -130, inked(burst(262, 14), PINK, 8))
            + gang + slam(beat, 0, 0, -130, LOGO, -6) + pop(beat, 2, 0, 62, caption("街ごと、いただき。", 42, WHITE), -6))
    iris = disc(0, -130, 700 * (1 - share(beat, 6.6, 1.2)) ** 2)
    return shaken(beat, 0.25, 18, page) + f'<path d="{WHOLE}{iris}" fill-rule="evenodd"/>'


# Each with its length in beats. The music is written to these.
SHOTS = ((night, 4), (crew, 6), (vault, 2), (blast, 2), (loot, 4), (chase, 4), (title, 8))
BEATS = sum(length for _, length in SHOTS)


def picture(beat):
    for shot, length in SHOTS:
        if beat < length:
            break
        beat -= length
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{WIDTH}" height="{HEIGHT}" '
            f'viewBox="{-WIDTH / 2} {-HEIGHT / 2} {WIDTH} {HEIGHT}">{SKY}'
            f'<g stroke-linejoin="round" stroke-linecap="round">{shot(beat)}</g></svg>')
