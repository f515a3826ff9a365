#!/usr/bin/env python3
"""Draws the pictures of the first screens: the title's city and money, the account icons, the welcome guide's pages."""

import math
import random
from pathlib import Path

CONTENT = Path(__file__).resolve().parents[2] / "content"
INK, WHITE, YELLOW, PINK, CYAN, GREEN = "#16121f", "#fffaf0", "#ffd21f", "#ff2e7e", "#3de8ff", "#5fdc7a"
VIOLET, ORANGE, BLUE, RED = "#8457e8", "#ff8a2b", "#2f86f5", "#f5383f"
SKINS = ("#ffd2b0", "#e8a878", "#a86a48")


def write(path, width, height, body, scale=1, script="first_start"):
    file = CONTENT / path
    file.parent.mkdir(parents=True, exist_ok=True)
    file.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width * scale:g}" height="{height * scale:g}" '
                    f'viewBox="0 0 {width} {height}">\n<!-- Made by scripts/art/{script}.py: change that, not this. -->\n'
                    f'<g stroke-linejoin="round" stroke-linecap="round">{body}</g>\n</svg>\n')


def inked(path, fill, width=4):
    return f'<path d="{path}" fill="{fill}" stroke="{INK}" stroke-width="{width}"/>'


def flat(path, fill, opacity=1):
    return f'<path d="{path}" fill="{fill}" opacity="{opacity}"/>'


def line(path, color=INK, width=4):
    return f'<path d="{path}" fill="none" stroke="{color}" stroke-width="{width}"/>'


def disc(x, y, radius):
    return f"M{x - radius} {y}a{radius} {radius} 0 1 0 {2 * radius} 0a{radius} {radius} 0 1 0 {-2 * radius} 0z"


def box(x, y, width, height):
    return f"M{x} {y}h{width}v{height}h{-width}z"


def at(x, y, body, scale=1, turn=0):
    return f'<g transform="translate({x} {y}) rotate({turn}) scale({scale})">{body}</g>'


def polar(radius, degrees):
    return f"{radius * math.cos(math.radians(degrees)):.0f} {radius * math.sin(math.radians(degrees)):.0f}"


def rays(radius, count=14):
    return "".join(f"M0 0L{polar(radius, 360 * i / count)}L{polar(radius, 360 * (i + 0.5) / count)}z" for i in range(count))


def burst(radius, points=12):
    return "M" + "L".join(polar(radius * (0.72 if i % 2 else 1), 180 * i / points) for i in range(2 * points)) + "z"


# --- Money, about the origin ---

def dollar_sign(color):
    return line("M8 -8C5 -14 -9 -14 -9 -6C-9 2 9 -2 9 6C9 14 -6 14 -9 8M0 -17V17", color, 4.5)


def banknote():
    return (inked("M-56 -26Q-20 -36 4 -28T56 -30V26Q26 32 4 28T-56 30z", GREEN) + flat(disc(0, 0, 21), "#d6ffd0")
            + flat(disc(-40, 1, 6) + disc(40, -1, 6), "#1f9e5a") + at(0, 0, dollar_sign("#14753f"), 0.9))


def coin():
    return inked(disc(0, 0, 29), YELLOW) + line(disc(0, 0, 22), "#ff9d1a", 3) + at(0, 0, dollar_sign(INK), 0.9)


def money_bag():
    return (inked("M-20 -44L-32 -70Q-12 -62 0 -72Q14 -62 32 -70L20 -44Q66 -6 60 32Q56 60 0 60T-60 32Q-66 -6 -20 -44z", "#f3d9a4", 5)
            + inked(box(-24, -50, 48, 11), PINK) + at(0, 12, dollar_sign("#14753f"), 1.8))


# --- Faces, in a square of 128 ---

HAIR = {
    "spikes": "M28 62L14 38L32 38L28 14L48 26L60 4L72 24L96 10L94 34L114 36L100 62L90 44L72 50L62 40L44 50L38 44z",
    "bob": "M20 98Q8 14 64 14T108 98L94 92L94 52Q74 52 58 34Q50 50 34 54V92z",
    "cap": "M28 50Q28 14 64 14T100 44L122 48Q120 58 100 56H28z",
    "crest": "M50 44L42 16L54 20L60 2L70 18L84 10L78 44Q64 50 50 44z",
    "hat": "M8 52Q20 44 32 44L38 12Q64 22 90 12L96 44Q108 44 120 52Q64 66 8 52z",
    "ears": "M26 66L20 8L48 26Q64 20 80 26L108 8L102 66Q92 42 64 50Q36 42 26 66z",
    "quiff": "M28 64Q14 34 38 26Q54 0 112 10Q116 34 96 42L100 64L88 46Q56 54 38 46z",
}
EYES = flat("M42 66l16 4q0 10 -8 10t-8 -14zM86 66l-16 4q0 10 8 10t8 -14z", INK) + flat(disc(49, 73, 2) + disc(77, 73, 2), WHITE)
GRIN = inked("M50 91Q66 94 80 88Q76 102 64 102T50 91z", WHITE, 3)
LOOKS = (
    EYES + GRIN,
    inked("M32 62H96L92 78Q76 86 67 72H61Q52 86 36 78z", INK, 3) + line("M43 74l6 -7M76 74l6 -7", CYAN, 3) + line("M54 96Q68 99 77 91"),
    EYES + inked("M29 82Q64 90 99 82Q92 108 64 124Q36 108 29 82z", RED) + flat(disc(50, 96, 3) + disc(66, 106, 3) + disc(78, 95, 3), WHITE),
)
ICON_COUNT = 20


def face(number):
    colors = (YELLOW, CYAN, PINK, GREEN, VIOLET, ORANGE, BLUE)
    hair, coat = (colors[(number * 3 + shift + number // 7) % 7] for shift in (2, 4))
    return (inked("M10 134Q14 106 48 104H80Q114 106 118 134z", coat) + inked(disc(29, 74, 7) + disc(99, 74, 7), SKINS[number // 2 % 3])
            + inked("M30 56Q30 26 64 26T98 56V76Q96 102 64 112Q32 102 30 76z", SKINS[number // 2 % 3]) + LOOKS[number % 3]
            + inked(list(HAIR.values())[number % 7], hair))


def account_icon(number):
    ground = (YELLOW, CYAN, PINK, GREEN, VIOLET, ORANGE, BLUE)[number * 3 % 7]
    return flat(box(0, 0, 128, 128), ground) + at(64, 70, flat(rays(110), WHITE, 0.35)) + at(3, 6, face(number), 0.96)


# --- The city ---

def skyline(width, height, color, lit, seed):
    """Both ends stand on the ground, so that copies join."""
    chance, walls, windows, x = random.Random(seed), "", "", 0
    while x < width:
        wide = chance.randrange(56, 120, 16)
        wide = width - x if width - x - wide < 56 else wide
        top = chance.randint(70, height * 2 // 3)
        walls += box(x, top, wide + 1, height - top)
        middle = x + wide // 2
        walls += chance.choice((box(x + 12, top - 22, wide - 24, 23), f"M{middle - 5} {top + 1}l5 -64l5 64z",
                                f"M{middle - 16} {top + 1}v-34l16 -12l16 12v34h-5v-10h-22v10z", f"M{x} {top + 1}l{wide} -30v30z"))
        for row in range(top + 18, height - 12, 26):
            windows += "".join(box(column, row, 8, 13) for column in range(x + 12, x + wide - 14, 16) if chance.random() < 0.3)
        x += wide
    return flat(walls, color) + flat(windows, lit)


# --- The welcome guide: 800 by 520 ---

def page(ground, body):
    return flat(box(0, 0, 800, 520), ground) + at(400, 290, flat(rays(600, 18), WHITE, 0.28)) + body


def flying_notes(places):
    return "".join(at(x, y, banknote(), 1.1, turn) for x, y, turn in places)


def team_page():
    crew = at(50, 238, face(1), 2.2) + at(468, 238, face(5), 2.2) + at(227, 176, face(0), 2.7)
    return page(PINK, at(0, 120, skyline(800, 400, "#3a1a78", YELLOW, 4)) + flying_notes(((110, 90, -20), (680, 80, 24), (400, 70, 8))) + crew)


def loot_page():
    coins = "".join(at(x, y, coin(), size) for x, y, size in ((215, 430, 1.5), (590, 440, 1.7), (660, 340, 1.1), (130, 330, 1.1)))
    return page(CYAN, at(400, 270, inked(burst(250), YELLOW, 8)) + flying_notes(((110, 110, -30), (690, 130, 28), (720, 450, -14)))
                + at(400, 290, money_bag(), 2.7, -6) + coins)


def bullet_cards():
    signs = (inked("M6 -30L-20 6H-2L-8 30L20 -8H2z", WHITE), inked("M0 26C-44 -2 -18 -38 0 -14C18 -38 44 -2 0 26z", WHITE),
             inked(burst(30, 8), WHITE), inked("M0 -28L24 -18Q26 16 0 30Q-26 16 -24 -18z", WHITE))
    return [inked("M-46 84V-30Q-46 -80 0 -108Q46 -80 46 -30V84z", color, 5) + flat("M-34 40V-30Q-34 -66 -8 -88Q-24 -60 -24 -30V40z", WHITE, 0.5)
            + inked(box(-46, 52, 92, 22), "#c98a1a", 5) + inked(box(-52, 74, 104, 16), "#ffe9a0", 5) + at(4, -8, sign)
            for color, sign in zip((YELLOW, PINK, ORANGE, CYAN), signs)]


def bullet_page():
    return page(VIOLET, "".join(at(130 + 180 * i, 275 + 12 * abs(2 * i - 3), card, 1.6, 9 * i - 13.5)
                                for i, card in enumerate(bullet_cards())))


if __name__ == "__main__":
    write("builtin/UI/Art/FarCity.svg", 1080, 520, skyline(1080, 520, "#8a1f86", "#ff7fae", 2))
    write("builtin/UI/Art/NearCity.svg", 1080, 420, skyline(1080, 420, "#1d1238", YELLOW, 9))
    write("builtin/UI/Art/Banknote.svg", 120, 76, at(60, 38, banknote()))
    write("builtin/UI/Art/Crew.svg", 340, 150, at(0, 22, face(1)) + at(212, 22, face(5)) + at(95, 0, face(0), 1.17))
    for icon in range(ICON_COUNT):
        write(f"served/default/UI/AccountIcon/ui_AccountIcon_{icon + 1:04}.png.svg", 128, 128, account_icon(icon), 1.5)
    for number, drawing in enumerate((team_page, loot_page, bullet_page), 1):
        write(f"served/web/welcome/page{number}.png.svg", 800, 520, drawing())
