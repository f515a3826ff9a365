#!/usr/bin/env python3
"""Draws what wanted posters are decorated with, as SVG files in content/: stamps, frames and backgrounds."""
import math
import random

from interface_pictures import (COIN, CONTENT, FACES, GEM, ICONS, both_sides, disc, flat, line, mascot, moved, shape, turned,
                                write)

PICTURES = CONTENT / "served/default/UI"
LETTERS = {  # strokes in a box of 20 by 30
    "W": "M0 0L5 30L10 10L15 30L20 0", "A": "M0 30L10 0L20 30M4 20H16", "N": "M1 30V0L19 30V0", "T": "M0 0H20M10 0V30",
    "E": "M18 0H2V30H18M2 15H15", "D": "M2 0V30H7Q20 28 20 15Q20 2 7 0Z", "O": "M10 0Q0 0 0 15Q0 30 10 30Q20 30 20 15Q20 0 10 0Z",
    "K": "M2 0V30M19 0L3 17M8 13L20 30", "!": "M10 0V19M10 28V30",
}


def lettering(word, colour, width=5, spacing=27):
    return "".join(moved(f"translate({i * spacing} 0)", line(LETTERS[letter], colour, width)) for i, letter in enumerate(word))


def star(x, y, outer, inner=None, points=5):
    corners = []
    for i in range(2 * points):
        radius = (inner or outer * 0.45) if i % 2 else outer
        angle = math.pi * i / points - math.pi / 2
        corners.append(f"{x + radius * math.cos(angle):.1f} {y + radius * math.sin(angle):.1f}")
    return "M" + "L".join(corners) + "Z"


def stamps():
    """Each in a box of 128."""
    return [
        moved("translate(64 64) rotate(-12) scale(0.9) translate(-64 -64)", shape("M4 38H124V90H4Z", "$red") + flat("M11 45H117V83H11Z", "$redDeep")
              + moved("translate(14 51) scale(0.66 0.85)", lettering("WANTED", "$white", 6, 26))),
        shape(star(64, 66, 60), "$gold") + flat(star(64, 66, 30), "$white", 0.6),
        COIN,
        ICONS["Heart"],
        ICONS["Crown"],
        shape("M64 8C28 8 12 32 14 62C15 78 26 84 30 90L32 112H96L98 90C102 84 113 78 114 62C116 32 100 8 64 8Z")
        + both_sides(flat("M26 60C28 46 52 46 56 62C58 78 30 82 26 60Z", "$ink"), 128) + flat("M64 74L56 90H72Z", "$ink")
        + line("M50 98V112M64 98V112M78 98V112", width=5),
        turned(8, line("M64 40L60 14", width=5)) + disc(64, 64, 26, "$haze") + disc(64, 64, 15, "$ink", False),
        shape("M74 4L22 72H58L46 124L108 50H70Z", "$cyan") + flat("M70 22L40 64H62L60 78L66 46Z", "$white", 0.6),
        moved("scale(0.5)", mascot(FACES["Cool"])),
        disc(58, 76, 44, "$dusk") + line("M28 70Q32 50 50 44", "$haze", 6) + shape("M78 30L92 42L102 30L88 18Z", "$haze")
        + line("M94 26Q100 14 108 18", "$goldDeep", 6) + flat(star(109, 18, 17, 8, 8), "$gold"),
        shape("M6 62C24 38 46 34 64 46C82 34 104 38 122 62C104 96 84 104 64 104C44 104 24 96 6 62Z", "$pink")
        + shape("M18 62C40 56 52 60 64 64C76 60 88 56 110 62C92 74 78 76 64 76C50 76 36 74 18 62Z", "$ink"),
        GEM,
    ]


def ring(width, colour, box=(300, 400)):
    w, h = box
    return (f'<path fill-rule="evenodd" fill="{colour}" d="M0 0H{w}V{h}H0ZM{width} {width}V{h - width}H{w - width}V{width}Z"/>')


def corners(body):
    """For a picture of 300 by 400: what is drawn for its upper left corner."""
    return both_sides(body + moved("translate(0 400) scale(1 -1)", body), 300)


def title(colour, ground):
    return shape("M62 8H238L230 58H70Z", ground) + moved("translate(78 18)", lettering("WANTED", colour, 6, 25))


def stripes(count, colour):
    return "".join(flat(f"M{x} 0h18l-24 24h-18ZM{x} 376h18l-24 24h-18Z", colour) for x in range(0, 320, 36)) + \
        "".join(flat(f"M0 {y}l24 -24v18l-24 24ZM276 {y}l24 -24v18l-24 24Z", colour) for y in range(36, 36 * count, 36))


def frames():
    """Each in a box of 300 by 400, and open in the middle."""
    wood = "".join(line(f"M{x} 3V397", "$redDeep", 2) for x in (7, 15, 285, 293)) + \
        "".join(line(f"M24 {y}H276", "$redDeep", 2) for y in (7, 15, 385, 393))
    neon = line("M14 14H286V386H14Z", "$pink", 14) + line("M14 14H286V386H14Z", "$white", 4) \
        + line("M30 30H270V370H30Z", "$cyan", 8) + line("M30 30H270V370H30Z", "$white", 2)
    return [
        ring(22, "$goldDeep") + wood + corners(disc(11, 11, 6, "$haze")) + title("$ink", "$card"),
        ring(24, "$gold") + stripes(11, "$ink") + line("M0 0H300V400H0ZM24 24V376H276V24Z", width=5) + title("$gold", "$ink"),
        neon + corners(shape(star(24, 24, 22), "$gold")),
        ring(18, "$dusk") + corners(moved("translate(4 4) scale(0.42)", ICONS["Bullet"]) + disc(70, 9, 5, "$gold") + disc(9, 90, 5, "$gold"))
        + title("$white", "$pink"),
    ]


def backgrounds():
    """Each in a box of 300 by 400."""
    draw = random.Random(3)
    paper = flat("M0 0H300V400H0Z", "$card") + "".join(
        disc(draw.randint(0, 300), draw.randint(0, 400), draw.randint(2, 7), "$goldDeep", False).replace("/>", ' fill-opacity="0.2"/>')
        for _ in range(60)) + corners(flat("M0 0H100Q60 12 34 10Q22 40 10 44Q14 90 0 120Z", "$goldDeep", 0.35))

    def rays(dark, bright):
        beams = "".join(f"M150 230L{150 + 500 * math.cos(a):.0f} {230 + 500 * math.sin(a):.0f}"
                        f"L{150 + 500 * math.cos(a + 0.13):.0f} {230 + 500 * math.sin(a + 0.13):.0f}Z"
                        for a in (2 * math.pi * i / 24 for i in range(24)))
        return flat("M0 0H300V400H0Z", dark) + flat(beams, bright)

    dots = flat("M0 0H300V400H0Z", "$cyan") + "".join(
        disc(x + (9 if row % 2 else 0), 400 - 16 * row, 8 - row * 0.4, "$cyanDeep", False) for row in range(20) for x in range(0, 310, 18))
    heights = flat("M0 0H300V400H0Z", "$paper") + "".join(
        line(f"M0 {y}H300", "$haze", 5 if y % 80 == 0 else 2) for y in range(40, 400, 20)) + flat("M0 372H300V400H0Z", "$dusk")
    windows = flat("M0 0H300V400H0Z", "$night") + disc(214, 96, 46, "$gold", False) + "".join(
        flat(f"M{x} 400V{top}h{wide}V400Z", "$dusk") + "".join(
            flat(f"M{left} {y}h9v13h-9Z", "$gold") for left in range(x + 10, x + wide - 12, 18) for y in range(top + 14, 390, 26) if draw.random() < 0.4)
        for x, wide, top in ((0, 64, 210), (68, 50, 150), (122, 76, 250), (202, 44, 180), (250, 50, 230)))
    money = flat("M0 0H300V400H0Z", "$pinkDeep") + "".join(
        moved(f"translate({x + (35 if row % 2 else 0)} {row * 66 - 20}) scale(0.4) rotate({draw.randint(-25, 25)} 64 64)",
              flat("M4 34H124V94H4Z", "$pink") + disc(64, 64, 18, "$pinkDeep", False))
        for row in range(7) for x in range(-40, 300, 70))
    return [paper, rays("$pinkDeep", "$pink"), dots, heights, windows, money]


def main():
    for folder, pictures, box, pen in (("WantedStamp", stamps(), (128, 128), 7), ("WantedFlame", frames(), (300, 400), 5),
                                       ("WantedBg", backgrounds(), (300, 400), 5)):
        for number, body in enumerate(pictures, 1):
            write(PICTURES / folder / f"ui_{folder}_{number:04}.png.svg", body, box, (3 * box[0], 3 * box[1]), pen)


if __name__ == "__main__":
    main()
