#!/usr/bin/env python3
"""Draws the interface's icons, its mascot and the skyline, in the colours of the theme, as SVG files in content/."""
import random
import re
from pathlib import Path

CONTENT = Path(__file__).resolve().parents[2] / "content"
KIT = CONTENT / "builtin/UI/Kit"
SERVED = CONTENT / "served/default/UI/Icon"
THEME = dict(re.findall(r'"(\w+)": "(#[0-9a-f]{6})"', (KIT / "Theme.json").read_text()))
THEME.update(fur="#aaa3c6", furDeep="#7d74a3", skin="#ffd2b0")


def write(path, body, box=(128, 128), size=None, pen=7):
    """Everything has an ink outline unless it says otherwise. `$name` is a colour."""
    width, height = size or box
    text = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="0 0 {box[0]} {box[1]}">\n'
            f'<g stroke="$ink" stroke-width="{pen}" stroke-linejoin="round" stroke-linecap="round">\n{body}\n</g></svg>\n')
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(re.sub(r"\$(\w+)", lambda name: THEME[name[1]], text))


def shape(outline, fill="$white"):
    return f'<path d="{outline}" fill="{fill}"/>'


def flat(outline, fill, opacity=1):
    return f'<path d="{outline}" fill="{fill}" fill-opacity="{opacity}" stroke="none"/>'


def line(course, colour="$ink", width=7):
    return f'<path d="{course}" fill="none" stroke="{colour}" stroke-width="{width}"/>'


def inked(course, colour="$white", width=14):
    return line(course, width=width + 14) + line(course, colour, width)


def disc(x, y, radius, fill, outlined=True):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{fill}"' + ("/>" if outlined else ' stroke="none"/>')


def moved(transform, body):
    return f'<g transform="{transform}">{body}</g>'


def both_sides(body, width=256):
    return body + moved(f"translate({width} 0) scale(-1 1)", body)


# --- The mascot: a raccoon in a cap, born with a robber's mask ---

HEAD = "M128 62C80 62 48 88 40 122L12 150L34 156L18 180L48 182C62 212 94 228 128 228" \
       "C162 228 194 212 208 182L238 180L222 156L244 150L216 122C208 88 176 62 128 62Z"
EAR = "M44 108C22 78 22 44 34 22C64 26 90 46 100 72Z"
CAP = "M62 92C60 48 92 24 130 24C170 24 198 52 194 92C160 78 100 78 62 92Z"
PEAK = "M52 100C90 70 170 70 232 92C240 100 232 114 220 112C170 94 100 94 58 110C50 110 48 104 52 100Z"
DOLLAR = "M78 48C74 38 50 37 49 51C48 66 80 60 79 77C78 92 52 91 48 79M64 30V98"


def eye(pupil_x):
    return flat("M66 130L112 142C110 164 70 168 66 130Z", "$white") + disc(pupil_x, 146, 9, "$ink", False)


GRIN = (shape("M92 190C112 200 150 198 172 182C168 216 108 226 92 190Z")
        + flat("M144 194L158 190L158 204L145 210Z", "$goldDeep") + line("M114 198V210M130 198V213M144 195V210", width=4))
FACES = {
    "Cool": both_sides(eye(94)) + GRIN,
    "Happy": both_sides(line("M70 154C76 130 102 130 108 154", "$white", 10))
    + shape("M98 188C116 196 140 196 158 188C158 230 98 230 98 188Z", "$ink")
    + flat("M110 210C118 200 138 200 146 210C138 221 118 221 110 210Z", "$pink"),
    "Sly": eye(98) + line("M186 136L150 148L184 156", "$white", 9) + line("M102 196C124 208 152 202 168 184")
    + shape("M142 201L148 213L156 195Z").replace("/>", ' stroke-width="4"/>'),
    "Dizzy": both_sides(line("M76 132L104 158M104 132L76 158", "$white", 9))
    + line("M98 204L110 195L122 205L134 195L146 205L158 196")
    + shape("M222 112C206 138 210 152 224 152C240 152 240 134 222 112Z", "$cyan"),
}


def mascot(face):
    outlines = both_sides(f'<path d="{EAR}"/>') + "".join(f'<path d="{part}"/>' for part in (HEAD, CAP, PEAK))
    return "\n".join([
        f'<g stroke="$white" stroke-width="22">{outlines}</g>',
        both_sides(shape(EAR, "$fur") + flat("M52 88C42 72 40 54 44 38C60 44 72 54 78 66Z", "$pink")),
        shape(HEAD, "$fur"),
        flat("M26 178C70 150 186 150 230 178L206 179C190 212 160 225 128 225C96 225 66 212 50 179Z", "$paper"),
        flat("M40 124C90 96 166 96 216 124L208 104C160 80 96 80 48 104Z", "$furDeep"),
        both_sides(flat("M129 136C104 112 60 110 42 128L28 152C48 182 96 182 116 162L129 160Z", "$ink")),
        line(HEAD),
        shape("M114 168C122 163 134 163 142 168C142 178 134 183 128 183C122 183 114 178 114 168Z", "$ink"),
        face,
        shape(CAP, "$pink"), flat("M160 34C184 46 193 66 191 88L168 82C172 66 170 48 160 34Z", "$pinkDeep"),
        shape(PEAK, "$gold"),
        moved("translate(92 19) scale(0.54)", inked(DOLLAR, "$gold", 11)),
        '<circle cx="27" cy="84" r="11" fill="none" stroke-width="13"/>',
        '<circle cx="27" cy="84" r="11" fill="none" stroke="$gold" stroke-width="6"/>',
    ])


# --- Icons. The white ones take the colour of their image ---

def turned(count, body):
    return "".join(moved(f"rotate({360 * i // count} 64 64)", body) for i in range(count))


MICROPHONE = inked("M28 58C28 108 100 108 100 58M64 96V114M42 116H86", width=8) \
    + shape("M44 34C44 4 84 4 84 34V60C84 90 44 90 44 60Z", "$white") + line("M58 36H70M58 52H70", width=6)

ICONS = {
    "Close": inked("M34 34L94 94M94 34L34 94", width=18),
    "Check": inked("M24 68L52 96L106 30", width=18),
    "Back": inked("M80 24L38 64L80 104", width=18),
    "Next": inked("M48 24L90 64L48 104", width=18),
    "Plus": inked("M64 26V102M26 64H102", width=18),
    "Menu": "".join(inked(f"M28 {y}H100", width=12) for y in (32, 64, 96)),
    "Gear": turned(8, shape("M54 30V10H74V30Z")) + disc(64, 64, 40, "$white")
    + turned(8, flat("M57.5 34V14H70.5V34Z", "$white")) + disc(64, 64, 14, "$ink"),
    "Zoom": inked("M86 86L110 110", "$gold", 12) + disc(54, 54, 38, "$white") + disc(54, 54, 24, "$cyan") + line("M54 42V66M42 54H66", width=8),
    "Crown": shape("M22 102L10 38L42 60L64 20L86 60L118 38L106 102Z", "$gold") + shape("M22 102H106V116H22Z", "$goldDeep")
    + disc(64, 78, 9, "$pink"),
    "Gift": shape("M20 60H108V116H20Z", "$pink") + shape("M12 40H116V64H12Z", "$pink") + shape("M54 40H74V116H54Z", "$gold")
    + both_sides(shape("M64 40C50 4 18 14 34 38Z", "$gold"), 128),
    "House": shape("M64 12L120 62H102V114H26V62H8Z", "$cyan") + shape("M52 114V76H76V114Z", "$gold"),
    "Charging": shape("M74 8L26 72H60L50 120L102 52H68Z", "$gold"),
    "Phone": shape("M34 8H94Q104 8 104 18V110Q104 120 94 120H34Q24 120 24 110V18Q24 8 34 8Z", "$white")
    + shape("M36 24H92V98H36Z", "$cyan") + disc(64, 109, 4, "$ink", False),
    "Vault": shape("M26 106H46V120H26ZM82 106H102V120H82Z", "$dusk") + shape("M12 14H116V108H12Z", "$haze")
    + disc(64, 61, 30, "$night"),
    "VaultFull": shape("M26 106H46V120H26ZM82 106H102V120H82Z", "$dusk") + shape("M12 14H116V108H12Z", "$goldDeep")
    + disc(64, 61, 30, "$gold") + line("M64 40V82M43 61H85", width=9),
    "Warning": shape("M64 10L122 114H6Z", "$gold") + line("M64 48V78", width=14) + disc(64, 98, 8, "$ink", False),
    "NoSignal": "".join(shape(f"M{x} 114V{top}H{x + 26}V114Z", fill)
                        for x, top, fill in ((14, 82, "$gold"), (50, 54, "$card"), (86, 16, "$card")))
    + inked("M18 18L50 50M50 18L18 50", "$red", 11),
    "Cylinder": disc(64, 64, 58, "$gold") + turned(6, disc(64, 29, 13, "$ink", False) + disc(64, 29, 5, "$pink", False))
    + disc(64, 64, 9, "$white"),
    "Gang": shape("M28 52H100V76C98 102 80 120 64 120C48 120 30 102 28 76Z", "$skin")
    + shape("M29 88Q64 98 99 88C92 106 76 118 64 123C52 118 36 106 29 88Z", "$pink")
    + flat("M26 60H102L97 80Q76 90 67 74H61Q52 90 31 80Z", "$ink") + line("M42 76L48 68M78 76L84 68", "$cyan", 4)
    + shape("M30 46L38 8Q64 20 90 8L98 46Z", "$dusk") + flat("M36 32H92L95 44H33Z", "$gold")
    + shape("M6 48Q64 36 122 48Q64 70 6 48Z", "$dusk"),
    "Clothes": shape("M44 14H84L108 26L122 92L102 96L96 66V116H32V66L26 96L6 92L20 26Z", "$cyan")
    + flat("M36 100H92V113H36Z", "$cyanDeep") + both_sides(shape("M44 12L64 40L50 52L34 24Z"), 128)
    + line("M64 40V116M42 82L50 72M86 82L78 72", width=5),
    "News": shape("M10 20H100V110H10Z") + shape("M100 46H118V98C118 106 112 110 106 110H100Z", "$card")
    + flat("M22 32H88V50H22Z", "$pink") + flat("M22 62H52V98H22Z", "$cyan") + line("M62 66H88M62 81H88M62 96H88", width=6),
    "Target": disc(64, 64, 56, "$red") + disc(64, 64, 37, "$white") + disc(64, 64, 19, "$red")
    + line("M64 64L104 24", width=9) + shape("M98 30L96 12L110 4L112 16L124 18L116 32Z", "$gold"),
    "Talk": shape("M34 48H118V100H104V120L82 100H34Z", "$gold") + shape("M10 12H92V66H50L28 88V66H10Z")
    + "".join(disc(x, 39, 6, "$ink", False) for x in (32, 51, 70)),
    "Team": both_sides(disc(28, 50, 17, "$cyan") + shape("M4 112C4 84 14 74 30 74C46 74 54 84 54 112Z", "$cyan"), 128)
    + disc(64, 38, 22, "$gold") + shape("M30 120C30 84 44 70 64 70C84 70 98 84 98 120Z", "$gold"),
    "Heart": shape("M64 116C22 84 8 60 12 38C18 12 50 10 64 36C78 10 110 12 116 38C120 60 106 84 64 116Z", "$pink")
    + line("M28 48Q29 34 42 31", "$white", 8),
    "Poster": shape("M20 8H108V120H20Z", "$card") + line("M34 24H94", width=9) + shape("M34 38H94V92H34Z")
    + disc(64, 60, 13, "$skin") + shape("M42 92C42 78 52 74 64 74C76 74 86 78 86 92Z", "$dusk") + line("M38 106H90", width=6),
    "Megaphone": shape("M40 80L50 114H70L62 80Z", "$goldDeep") + shape("M10 46H40V84H10Z", "$pink")
    + shape("M40 46L92 14V116L40 84Z", "$gold") + line("M106 48L120 40M108 65H122M106 82L120 90", width=8),
    "Video": shape("M8 22H120V106H8Z", "$red") + shape("M50 42L86 64L50 86Z"),
    "Camera": shape("M84 56L120 34V96L84 74Z", "$dusk") + shape("M8 32H88V98H8Z", "$dusk") + disc(34, 65, 15, "$red"),
    "Screen": line("M44 6L64 28L84 6") + shape("M8 28H120V108H8Z", "$dusk") + shape("M22 42H86V94H22Z", "$cyan")
    + disc(103, 52, 6, "$gold", False) + disc(103, 72, 6, "$white", False) + line("M34 120V110M94 120V110"),
    "Bullet": moved("rotate(30 64 64)", shape("M44 54C44 30 52 16 64 4C76 16 84 30 84 54Z", "$pink")
                    + shape("M41 54H87V108H41Z", "$gold") + flat("M72 58H84V105H72Z", "$goldDeep")
                    + shape("M37 106H91V119H37Z", "$goldDeep") + line("M53 66V94", "$white", 6)),
    "Send": shape("M8 60L120 10L88 114L60 78Z", "$white") + shape("M60 78L120 10L46 68L50 108Z", "$card"),
    "Fruit": shape("M64 40C84 24 116 36 114 68C112 96 92 122 78 119Q64 114 50 119C36 122 16 96 14 68C12 36 44 24 64 40Z", "$white")
    + shape("M66 34C64 18 76 8 90 8C90 24 80 34 66 34Z", "$cyan"),
    "LetterF": disc(64, 64, 56, "$cyan") + inked("M84 32Q62 26 62 50V100M44 64H80", width=13),
    "Microphone": MICROPHONE,
    "MicrophoneOff": MICROPHONE + inked("M20 16L108 112", "$red", 11),
}

COIN = disc(64, 64, 57, "$goldDeep") + disc(64, 64, 44, "$gold", False) + line("M30 54Q34 36 50 29", "$white", 6) \
    + line(DOLLAR, width=10)
GEM = shape("M34 20H94L120 52L64 116L8 52Z", "$cyan") + flat("M86 52H116L64 112Z", "$cyanDeep") \
    + flat("M36 23H62L42 52H12Z", "$white", 0.75) + line("M8 52H120M42 52L64 116L86 52L64 20L42 52", width=5)
VIP = moved("rotate(-8 64 64)", shape("M8 28H120V102H8Z", "$gold") + flat("M12 84H117V99H12Z", "$goldDeep")
            + line("M24 46L35 78L46 46M62 46V78M80 78V46H92C106 46 106 65 92 65H82", width=9))


def ticket(colour):
    return moved("rotate(-12 64 64)", shape("M10 32H118V52C104 54 104 74 118 76V96H10V76C24 74 24 54 10 52Z", colour)
                 + line("M90 42V48M90 60V68M90 80V86", width=4)
                 + shape("M54 42L60 57L76 58L64 68L68 84L54 75L40 84L44 68L32 58L48 57Z").replace("/>", ' stroke-width="5"/>'))


def skyline(width=1300, height=620):
    draw = random.Random(7)
    parts = []
    for colour, lowest, highest, lit in (("$night", 330, 580, "$dusk"), ("$ink", 150, 380, "$gold")):
        x = 0
        while x < width:
            wide = min(draw.choice((104, 130, 156)), width - x)
            top = height - draw.randint(lowest, highest)
            roof = draw.choice((f"H{x + wide}", f"L{x + wide} {top + 36}", f"h30v-36h{max(wide - 60, 0)}v36H{x + wide}"))
            parts.append(flat(f"M{x - 1} {height}V{top}{roof}V{height}Z", colour))
            windows = [f"M{left} {y}h13v20h-13Z" for left in range(x + 19, x + wide - 24, 26)
                       for y in range(top + 50, height - 50, 40) if draw.random() < 0.25]
            parts.append(flat("".join(windows), lit))
            x += wide
    return "\n".join(parts)


def main():
    for name, face in FACES.items():
        write(KIT / f"Pictures/Mascot{name}.svg", mascot(face), (256, 256))
    write(KIT / "Pictures/Skyline.svg", skyline(), (1300, 620))
    for name, body in {**ICONS, "Coin": COIN, "Gem": GEM}.items():
        write(KIT / f"Icons/{name}.svg", body)

    sized = {"Coin": COIN, "Gc": GEM, "VIP": VIP}
    sized.update({f"Ticket{i:02}": ticket(colour) for i, colour in enumerate(("$cyan", "$gold", "$pink", "$red"), 1)})
    for name, body in sized.items():
        for letter, side in (("S", 128), ("L", 384)):
            write(SERVED / f"ui_Icon_{name}_{letter}.png.svg", body, size=(side, side))


if __name__ == "__main__":
    main()
