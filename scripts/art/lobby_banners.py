#!/usr/bin/env python3
"""Draws the banners of news, gachas and login bonuses: 960 by 320, without words."""

from first_start import (BLUE, CYAN, ORANGE, PINK, VIOLET, WHITE, YELLOW, at, banknote, box, bullet_cards, burst, coin, face, flat,
                         inked, money_bag, rays, skyline, write)


def banner(ground, body):
    return flat(box(0, 0, 960, 320), ground) + at(480, 190, flat(rays(620, 20), WHITE, 0.28)) + body


def gacha():
    cards = "".join(at(270 + 140 * i, 176 + 8 * abs(2 * i - 3), card, 1.1, 9 * i - 13.5) for i, card in enumerate(bullet_cards()))
    return banner(VIOLET, at(90, 90, coin(), 1.3, -12) + at(860, 240, coin(), 1.6, 10) + at(880, 80, banknote(), 1, 24) + cards)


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


if __name__ == "__main__":
    for drawing in (gacha, shop, seven_days, welcome):
        write(f"served/web/banner/{drawing.__name__}.png.svg", 960, 320, drawing(), script="lobby_banners")
