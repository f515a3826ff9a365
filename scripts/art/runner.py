#!/usr/bin/env python3
"""Draws the pictures of the runner, the game on the matching window's console."""

from first_start import BLUE, CYAN, INK, ORANGE, PINK, RED, VIOLET, WHITE, YELLOW, at, burst, coin, disc, face, flat, inked, line, write

PIXELS = {  # of the digits, in rows of three from the top
    0: "111101101101111", 1: "010110010010111", 2: "111001111100111", 3: "111001111001111", 4: "101101111001001",
    5: "111100111001111", 6: "111100111101111", 7: "111001010010010", 8: "111101111101111", 9: "111101111001111",
}


def save(name, width, height, body):
    write(f"builtin/MiniGame/Art/{name}.svg", width, height, body, script="runner")


def digit(number):
    cells = "".join(f"M{5 + 8 * (i % 3)} {5 + 8 * (i // 3)}h8v8h-8z" for i, on in enumerate(PIXELS[number]) if on == "1")
    return line(cells, INK, 9) + flat(cells, WHITE)


def limb(points, color, width=11):
    course = "M" + "L".join(f"{x} {y}" for x, y in points)
    return line(course, INK, width + 7) + line(course, color, width)


def leg(knee, foot, color):
    x, y = foot
    return limb(((46, 74), knee, foot), color) + inked(f"M{x - 7} {y - 5}h12q9 2 9 10h-21z", WHITE, 3.5)


def runner(near, far, hand, lift=0, lean=8):
    """From the side. Each leg is a knee and a foot; the feet stand at 104."""
    body = (inked("M20 34Q2 38 4 58T24 72T42 56T30 34z", "#f3d9a4", 4) + line("M18 46h12M18 56h12", "#14753f", 4)
            + inked("M32 42Q50 34 64 44L60 78H34z", PINK, 4) + limb(((50, 52), hand), PINK, 9)
            + at(34, -8, face(2), 0.46))
    return leg(*far, VIOLET) + leg(*near, BLUE) + at(0, lift, f'<g transform="rotate({lean} 46 74)">{body}</g>')


RUNNER = {
    "Run1": runner(((66, 80), (76, 96)), ((34, 86), (16, 84)), (74, 62)),
    "Run2": runner(((58, 86), (52, 99)), ((46, 88), (28, 92)), (66, 68), 3),
    "Run3": runner(((34, 86), (16, 84)), ((66, 80), (76, 96)), (36, 70)),
    "Run4": runner(((46, 88), (28, 92)), ((58, 86), (52, 99)), (50, 72), 3),
    "Up": runner(((68, 76), (58, 92)), ((36, 86), (20, 96)), (78, 36), -2, 0),
    "Land": runner(((64, 86), (56, 99)), ((30, 88), (34, 99)), (70, 76), 9, 14),
}


def boost(flame):
    fire = (inked(f"M26 60L{6 - flame} 52L8 66L{-14 - flame} 70L8 76L{4 - flame} 90L30 82z", ORANGE, 4)
            + flat(f"M28 64L10 68L{2 - flame / 2} 71L10 75L30 78z", YELLOW))
    return at(24, 0, fire + runner(((32, 84), (18, 94)), ((26, 78), (8, 84)), (84, 48), 0, 26))


def rival(near, far, frown=0):
    """Runs towards the player. The feet stand at 88."""
    def foot(x, y):
        return limb(((44, 62), (x + 4, y)), INK, 6) + inked(f"M{x + 8} {y - 5}h-12q-9 2 -9 10h21z", WHITE, 3.5)
    return (foot(*far) + foot(*near) + inked("M44 8Q78 8 78 42T44 74T10 42T44 8z", RED, 5)
            + flat("M11 34Q40 44 77 34V52Q40 60 11 52z", INK) + flat(disc(26, 45, 5) + disc(50, 46, 5), WHITE)
            + line(f"M16 {32 + frown}L34 40M60 {32 + frown}L42 40", YELLOW, 5) + line("M26 64Q36 58 48 64", INK, 4)
            + inked("M30 12L40 -2L48 10L60 0L60 14z", YELLOW, 4))


def puff(size, hole):
    ring = burst(size) if not hole else burst(size) + disc(0, 0, hole)
    return at(56, 56, f'<path d="{ring}" fill="{YELLOW}" fill-rule="evenodd" stroke="{INK}" stroke-width="5"/>'
              + ("" if hole else flat(burst(size * 0.6), WHITE)))


def main():
    for number in range(10):
        save(f"Digit{number}", 34, 50, digit(number))
    for name, body in RUNNER.items():
        save(name, 112, 118, at(8, 12, body))
    save("Boost1", 148, 118, at(8, 12, boost(0)))
    save("Boost2", 148, 118, at(8, 12, boost(12)))
    save("Rival1", 88, 98, at(0, 6, rival((28, 84), (58, 78))))
    save("Rival2", 88, 98, at(0, 6, rival((56, 84), (30, 78), 3)))
    for number, width in enumerate((1, 0.7, 0.2), 1):
        save(f"Coin{number}", 64, 64, f'<g transform="translate(32 32) scale({width} 1)">{coin()}</g>')
    for number, (size, hole) in enumerate(((30, 0), (50, 0), (54, 34)), 1):
        save(f"Puff{number}", 112, 112, puff(size, hole))
    save("Aerial", 60, 120, line("M30 118V10M10 26H50M16 42H44M30 62L48 118M30 62L12 118", INK, 6)
         + flat(disc(30, 9, 7), RED) + line("M10 26V18M50 26V18", CYAN, 5))


if __name__ == "__main__":
    main()
