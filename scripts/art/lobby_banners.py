#!/usr/bin/env python3
"""Draws the banners of the lobby's news, gachas, login bonuses and ranked season: 960 by 320, without words."""
from string import Template

from first_start import (BLUE, CYAN, GREEN, INK, ORANGE, PINK, RED, VIOLET, WHITE, YELLOW, at, banknote, box, bullet_cards, burst,
                         coin, disc, face, flat, inked, line, money_bag, rays, skyline, write)
from interface_pictures import THEME
from results import TIERS, badge


def banner(ground, body):
    return flat(box(0, 0, 960, 320), ground) + at(480, 190, flat(rays(620, 20), WHITE, 0.28)) + body


def gacha():
    cards = "".join(at(270 + 140 * i, 176 + 8 * abs(2 * i - 3), card, 1.1, 9 * i - 13.5) for i, card in enumerate(bullet_cards()))
    return banner(VIOLET, at(90, 90, coin(), 1.3, -12) + at(860, 240, coin(), 1.6, 10) + at(880, 80, banknote(), 1, 24) + cards)


def daily_bullet():
    return banner(PINK, at(480, 165, inked(burst(175, 14), YELLOW, 7)) + at(480, 172, bullet_cards()[3], 1.45, 8)
                  + at(200, 200, coin(), 1.5, -10) + at(110, 90, banknote(), 1.1, -20) + at(770, 110, coin(), 1.2, 14)
                  + at(860, 230, banknote(), 1.2, 16))


def ticket(color):
    return (inked("M-92 -46H92V-16A16 16 0 0 0 92 16V46H-92V16A16 16 0 0 0 -92 -16z", color, 5)
            + f'<path d="M-50 -38V38" fill="none" stroke="{INK}" stroke-width="4" stroke-dasharray="7 9"/>')


def tickets(color, ground, sign):
    fan = "".join(at(480 + 215 * i, 158 + 24 * abs(i), ticket(color) + at(22, 0, sign), 1.3, 12 * i) for i in (-1, 1, 0))
    return banner(ground, at(480, 165, flat(burst(200, 14), WHITE, 0.5)) + fan)


def bullet_tickets():
    return tickets(CYAN, VIOLET, inked("M6 -30L-20 6H-2L-8 30L20 -8H2z", WHITE))


def rare_tickets():
    return tickets(YELLOW, "#b01048", inked("M0 -34L10 -11L35 -9L16 8L22 33L0 20L-22 33L-16 8L-35 -9L-10 -11z", WHITE))


def gangs():
    places = ((70, 142, 1.35, 6), (715, 142, 1.35, 2), (198, 108, 1.6, 4), (552, 108, 1.6, 5), (358, 62, 1.95, 0))
    return banner(GREEN, "".join(at(x, y, face(number), size) for x, y, size, number in places))


def jacket(color, trim):
    return (line("M0 -78V-92A13 13 0 1 1 13 -105M-62 -54L0 -80L62 -54", INK, 6)
            + inked("M-24 -66L-62 -52L-104 34L-70 50L-54 14V84H54V14L70 50L104 34L62 -52L24 -66Q0 -46 -24 -66z", color, 5)
            + inked("M-11 -56H11V84H-11z", trim, 4) + inked("M-54 66H54V84H-54z", trim, 4) + flat(disc(-32, 8, 8) + disc(32, 8, 8), WHITE))


def costumes():
    rail = line("M40 42H920", INK, 12) + line("M40 42H920", WHITE, 5)
    looks = ((PINK, YELLOW), (YELLOW, BLUE), (VIOLET, CYAN), (GREEN, PINK))
    return banner(ORANGE, rail + "".join(at(165 + 210 * i, 172, jacket(*colors), 1.08) for i, colors in enumerate(looks)))


def shop():
    coins = "".join(at(x, y, coin(), size) for x, y, size in ((300, 262, 1.5), (365, 285, 1.1), (655, 268, 1.6), (590, 290, 1)))
    return banner(CYAN, at(480, 170, inked(burst(190), YELLOW, 7)) + at(130, 100, banknote(), 1.2, -18) + at(830, 110, banknote(), 1.2, 20)
                  + at(480, 178, money_bag(), 1.9, -6) + coins)


def seven_days():
    days = "".join(at(150 + 110 * i, 88, inked(burst(50), YELLOW if i < 6 else PINK, 5) + at(0, 0, coin(), 0.95)) for i in range(7))
    return banner(BLUE, at(0, 60, skyline(960, 260, "#1d1238", YELLOW, 6)) + at(268, 190, face(1), 1.1) + at(552, 190, face(5), 1.1)
                  + at(396, 158, face(0), 1.35) + days)


def welcome():
    return banner(ORANGE, at(0, 40, skyline(960, 280, "#3a1a78", YELLOW, 4)) + at(250, 130, face(3), 1.6) + at(510, 130, face(4), 1.6)
                  + at(372, 88, face(0), 1.85) + at(110, 90, banknote(), 1.1, -20) + at(850, 80, banknote(), 1.1, 24))


def season():
    def ranked(tier):
        return f'<g stroke="{INK}" stroke-width="6">{Template(badge(tier, 1)).substitute(THEME)}</g>'

    steps = zip(TIERS, (1.05, 1.2, 1.4, 1.65, 2), (50, 190, 345, 520, 690))
    return banner(RED, at(0, 60, skyline(960, 260, "#4a0f3c", YELLOW, 8))
                  + "".join(at(x, 292 - 124 * size, ranked(tier), size) for tier, size, x in steps))


if __name__ == "__main__":
    for drawing in (daily_bullet, gacha, bullet_tickets, rare_tickets, gangs, costumes, shop, seven_days, welcome, season):
        write(f"served/web/banner/{drawing.__name__}.png.svg", 960, 320, drawing(), script="lobby_banners")
