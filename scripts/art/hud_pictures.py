#!/usr/bin/env python3
"""Draws the icons of the battle's HUD, and the pictures, frames and badges of the 45 skill cards, as SVG files in content/."""
import math
import random

from interface_pictures import (COIN, CONTENT, ICONS, THEME, both_sides, disc, flat, inked, line, moved, shape, turned,
                                write)

HUD = CONTENT / "builtin/UI/Battle/Icons"
CARDS = CONTENT / "served/default/UI/Revolver"
PAGES = CONTENT / "served/web"
RARITIES = CONTENT / "served/default/UI/Bullet"
THEME.update(lime="#9dff3d", green="#1fb85a", violet="#b45cff", violetDeep="#6a24c9", steel="#c3cde0", steelDeep="#7785a3")


def at(x, y, scale, body, angle=0):
    """Puts the middle of a drawing of 128 x 128 at that point."""
    return moved(f"translate({x} {y}) rotate({angle}) scale({scale}) translate(-64 -64)", body)


def ring(radius, colour, width, outlined=True):
    course = f"M64 {64 - radius}a{radius} {radius} 0 1 0 0.01 0Z"
    return (line(course, width=width + 9) if outlined else "") + line(course, colour, width)


def burst(spikes, fill, inner=36, outer=60):
    corners = [(64 + radius * math.sin(angle), 64 - radius * math.cos(angle))
               for i in range(2 * spikes) for radius, angle in [(inner if i % 2 else outer, math.pi * i / spikes)]]
    return shape("M" + "L".join(f"{x:.0f} {y:.0f}" for x, y in corners) + "Z", fill)


# --- Motifs, each 128 x 128 ---

def bullet(tip="$pink"):
    return ICONS["Bullet"].replace("$pink", tip)


def heart(fill="$red"):
    return shape("M64 114C4 72 4 22 38 18C52 17 60 26 64 36C68 26 76 17 90 18C124 22 124 72 64 114Z", fill) \
        + line("M26 48Q27 34 40 32", "$white", 6)


def shield(fill="$steel", shade="$steelDeep"):
    return shape("M64 8L112 24C114 72 98 102 64 122C30 102 14 72 16 24Z", fill) \
        + flat("M64 12L108 27C110 70 96 98 64 118Z", shade)


def drop(fill):
    return shape("M64 8C80 40 104 60 104 82A40 40 0 0 1 24 82C24 60 48 40 64 8Z", fill) + line("M40 84Q41 98 52 103", "$white", 6)


def cloud(fill):
    return shape("M30 98C2 98 2 58 28 56C26 24 70 12 82 44C120 34 134 98 98 98Z", fill)


def flame(fill="$red", core="$gold"):
    return shape("M62 4C70 34 92 38 94 58L104 44C126 92 96 122 64 122C26 122 6 88 32 46L42 62C40 36 56 28 62 4Z", fill) \
        + flat("M64 58C72 80 88 84 86 100C84 120 44 120 42 100C41 84 60 80 64 58Z", core)


def splat(fill):
    return shape("M60 34C56 4 86 4 78 36C104 14 122 40 94 54C130 60 122 88 92 78C108 112 78 122 70 92C60 128 30 116 44 86"
                 "C8 100 2 70 34 64C2 44 26 14 48 40Z", fill)


def chevrons(fill):
    return "".join(shape(f"M20 {y + 36}L64 {y}L108 {y + 36}V{y + 62}L64 {y + 26}L20 {y + 62}Z", fill) for y in (10, 54))


def web():
    """White threads on a dark ground of their own, as the full pictures lie on light paper."""
    def point(radius, eighths):
        angle = math.pi / 4 * eighths
        return f"{64 + radius * math.sin(angle):.1f} {64 - radius * math.cos(angle):.1f}"

    def sagging(radius):
        return f"M{point(radius, 0)}" + "".join(f"Q{point(0.74 * radius, i + 0.5)} {point(radius, i + 1)}" for i in range(8)) + "Z"

    spokes = "".join(f"M64 64L{point(60, i)}" for i in range(8))
    return shape(sagging(62), "$night") + line(spokes + sagging(56) + sagging(38) + sagging(20), "$white", 5)


PLUS = shape("M46 12H82V46H116V82H82V116H46V82H12V46H46Z", "$white")
BOLT = shape("M78 4L22 74H58L46 124L108 48H70Z", "$gold")
SKULL = shape("M36 116V94C2 74 12 10 64 10C116 10 126 74 92 94V116Z") + both_sides(disc(44, 60, 14, "$ink", False), 128) \
    + flat("M64 74L72 90H56Z", "$ink") + line("M55 102V116M73 102V116", width=5)
LOCK = line("M40 60V40A24 24 0 0 1 88 40V60", width=22) + line("M40 60V40A24 24 0 0 1 88 40V60", "$steel", 9) \
    + shape("M22 56H106V118H22Z", "$gold") + disc(64, 80, 9, "$ink", False) + line("M64 84V102", width=8)
SIGHT = ring(42, "$white", 8) + turned(4, inked("M64 8V36", width=6)) + disc(64, 64, 9, "$red")
EYE = shape("M4 64Q64 0 124 64Q64 128 4 64Z") + disc(64, 64, 24, "$cyanDeep") + disc(64, 64, 10, "$ink", False)
SHOE = shape("M20 30L54 24C58 52 84 62 112 72C122 78 122 90 120 96H14Z", "$pink") + shape("M12 92H122V108H12Z") \
    + line("M54 56L66 46M68 66L78 56", "$white", 6)
FIST = shape("M34 120V96L16 66V36C16 22 38 22 39 34C40 16 62 16 63 30C66 16 86 18 87 34C92 24 110 28 110 42V76L94 98V120Z", "$skin") \
    + line("M39 34V56M63 30V54M87 34V58M18 66H58Q70 70 60 84", width=6) + shape("M30 104H98V122H30Z", "$pink")
BAG = shape("M48 36L36 10H92L80 36C128 70 126 120 64 120C2 120 0 70 48 36Z", "$card") + inked("M46 36H82", "$red", 4) + at(64, 82, 0.42, COIN)
MAGNET = shape("M14 14H48V66A16 16 0 0 0 80 66V14H114V66A50 50 0 0 1 14 66Z", "$red") + both_sides(shape("M14 14H48V38H14Z"), 128)
CAN = shape("M36 18H92V116H36Z", "$cyan") + shape("M40 8H88L94 20H34Z", "$steel") + at(64, 68, 0.55, BOLT)
KEY = moved("rotate(40 64 64)", inked("M64 50V120M64 96H84M64 116H88", "$gold", 9) + disc(64, 30, 26, "$gold") + disc(64, 28, 8, "$ink"))
FLASK = shape("M50 14H78V48L112 108Q114 118 104 118H24Q14 118 16 108L50 48Z") + flat("M40 74H88L108 114H20Z", "$lime") \
    + shape("M44 6H84V20H44Z", "$goldDeep")
WEB = web()
GHOST = shape("M20 118V56A44 46 0 0 1 108 56V118L93 102L79 118L64 102L49 118L35 102Z") \
    + both_sides(flat("M38 46L58 56Q52 72 40 64Z", "$ink"), 128) + line("M52 82Q64 92 76 82")
TOWER = shape("M24 120L32 52L20 42V10H40V24H54V10H74V24H88V10H108V42L96 52L104 120Z", "$steel") \
    + shape("M50 120V90A14 14 0 0 1 78 90V120Z", "$ink") + line("M32 52H96", width=5)
SWORD = moved("rotate(40 64 64)", shape("M52 84V12L64 -8L76 12V84Z", "$steel") + inked("M64 92V122", "$red", 7) + inked("M38 88H90", "$gold", 6))
MIRROR = shape("M12 12H78V92H12Z", "$cyan") + shape("M50 36H116V116H50Z") + at(83, 76, 0.5, bullet())
WINGS = both_sides(shape("M62 84C40 80 6 60 2 14C18 34 34 36 44 38C46 54 56 58 62 60Z", "$gold"), 128)
LEAF = shape("M20 108C4 44 56 14 116 12C118 76 84 120 20 108Z", "$lime") + line("M10 120L84 46M46 84V56M46 84H76", width=6)
GUN = shape("M4 36H122V58H64L60 76H44L38 110H10L20 60H4Z", "$steel") + flat("M22 64H42L35 106H15Z", "$goldDeep") + line("M70 47H112", "$white", 5)
WAVES = ring(56, "$white", 5) + ring(36, "$white", 7)
PORTAL = moved("translate(26 0) scale(0.6 1)", disc(64, 64, 58, "$violet") + disc(64, 64, 36, "$night"))
ARROW = shape("M6 50H70V24L122 64L70 104V78H6Z", "$gold")
STAR = burst(5, "$gold", 28)

# By card id: the main motif, and a small one in the corner.
MOTIFS = [
    (burst(10, "$gold") + at(64, 64, 0.8, bullet()), chevrons("$red")), (heart() + at(64, 58, 0.42, PLUS), ""),
    (SHOE, chevrons("$cyan")), (shield(), ""), (FIST, COIN), (GUN, SIGHT), (CAN, ""), (KEY, ""),
    (bullet("$white"), splat("$white")), (cloud("$white"), at(64, 64, 1, ARROW, 90)), (MAGNET, COIN),
    (ICONS["Clothes"], shield()), (bullet("$violet"), drop("$violet")), (bullet("$gold"), BOLT), (GUN, splat("$pink")),
    (FLASK, PLUS), (bullet("$red"), burst(8, "$red")), (BAG, LOCK), (bullet("$goldDeep"), COIN),
    (WAVES + at(64, 64, 0.55, FIST), ""), (shield("$cyan", "$cyanDeep"), SIGHT), (SHOE, EYE), (bullet("$cyan"), CAN),
    (LEAF, heart()), (heart("$violet"), drop("$red")), (shield() + at(64, 64, 0.95, bullet()), ""), (flame(), ""),
    (cloud("$violet"), SKULL), (WEB, ""), (WAVES + at(64, 64, 0.55, EYE), ""), (BAG, drop("$gold")),
    (PORTAL + at(52, 64, 0.7, ARROW), ""), (at(44, 58, 0.85, bullet()) + at(86, 72, 0.85, bullet("$cyan")), ""),
    (bullet("$pink"), STAR), (GHOST, ""), (at(64, 44, 1, cloud("$steelDeep")) + at(64, 88, 0.7, BOLT), ""),
    (flame() + at(64, 80, 0.58, SKULL), ""), (TOWER, shield("$gold", "$goldDeep")), (SWORD, ICONS["Crown"]), (MIRROR, ""),
    (at(38, 86, 0.62, COIN) + at(90, 86, 0.62, COIN) + at(64, 44, 0.7, COIN), chevrons("$gold")),
    (WINGS + at(64, 76, 0.72, flame()), ""), (ICONS["Gift"], COIN), (splat("$goldDeep") + disc(64, 64, 24, "$pink"), EYE),
    (disc(64, 64, 58, "$night") + at(64, 64, 0.8, STAR), ICONS["Close"].replace("$white", "$red")),
]
# By the card's category: none, attack, strengthening, hindrance, recovery, special.
GROUNDS = {0: ("$dusk", "$night"), 1: ("$red", "$redDeep"), 2: ("$cyan", "$cyanDeep"), 3: ("$violet", "$violetDeep"),
           4: ("$lime", "$green"), 5: ("$pink", "$pinkDeep")}


def card(motif, corner, category):
    light, deep = GROUNDS[category]
    rays = at(60, 66, 1, turned(10, flat("M64 64L44 -60H84Z", light, 0.6)))
    return flat("M0 0H120V160H0Z", deep) + rays + at(58, 66, 0.76, motif) + (at(91, 103, 0.4, corner) if corner else "")


SPARKLE = shape("M64 4Q70 58 124 64Q70 70 64 124Q58 70 4 64Q58 58 64 4Z")


def skyline(chance, width, top):
    """Roofs up to `top`, and lit windows. It stands on the lower edge."""
    houses, windows, x = "", "", -10
    while x < width:
        broad, roof = chance.randint(34, 62), chance.randint(top, top + 46)
        houses += shape(f"M{x} 500V{roof}H{x + broad}V500Z", "$night")
        windows += "".join(f"M{x + 9 + 12 * i} {roof + 12 + 15 * j}h5v7h-5z" for i in range((broad - 12) // 12)
                           for j in range(8) if chance.random() < 0.45)
        x += broad
    return houses + flat(windows, "$gold")


def illustration(number, motif, corner, category, rarity):
    """The card's full picture: the rarer, the more there is to see."""
    light, deep = GROUNDS[category]
    chance = random.Random(number)
    rays = at(180, 210, 3.4, turned(12, flat("M64 64L46 -70H82Z", light, 0.65)))
    dots = "".join(line(f"M{row % 2 * 6} {270 + 11 * row}H372", light, 1.8 + 0.5 * row).replace("/>", ' stroke-dasharray="0 12"/>')
                   for row in range(19))
    # Small things fly out of the burst.
    count, flying = 5 + 2 * rarity, ""
    for i in range(count):
        turn = math.tau * (i + chance.uniform(-0.2, 0.2)) / count
        body = SPARKLE if rarity > 1 and i % 2 else corner or COIN
        flying += at(180 + 165 * math.sin(turn), 205 + 190 * math.cos(turn), chance.uniform(0.28, 0.46), body, chance.randint(-40, 40))
    bang = at(187, 219, 2.6, burst(13, "$ink", 45, 63)) + at(180, 210, 2.6, burst(13, "$gold", 45, 63)) \
        + at(180, 210, 2.15, burst(13, "$paper", 47, 60).replace("/>", ' stroke="none"/>'))
    ground = flat("M0 0H360V480H0Z", deep) + dots + rays + skyline(chance, 360, 372)
    return ground + flying + bang + at(180, 210, 1.75, motif, -4) + (at(272, 322, 0.9, corner, 8) if corner else "")


# --- Rarity: a frame, which is tinted, and a badge. The frame reaches 12 beyond a card of 138 x 180 ---

BORDER = shape("M24 12H138Q150 12 150 24V180Q150 192 138 192H24Q12 192 12 180V24Q12 12 24 12ZM23 23V181H139V23Z")
CORNERS = both_sides(shape("M12 62V24Q12 12 24 12H62L50 27H34L27 34V50Z") + line("M21 30L30 21", "$haze", 5)
                     + shape("M12 142V180Q12 192 24 192H62L50 177H34L27 170V154Z") + line("M21 174L30 183", "$haze", 5), 162)
SPIKES = both_sides(shape("M14 82L6 102L14 122L25 102Z") + flat("M14 102H22L14 117L8 102Z", "$haze"), 162) \
    + shape("M58 192L81 201L104 192L81 180Z") + flat("M65 192H97L81 199Z", "$haze")
CROWN = shape("M11 60L6 8L31 25L50 6L62 22L81 2L100 22L112 6L131 25L156 8L151 60L135 46Q135 32 122 32H40Q27 32 27 46Z") \
    + both_sides(flat("M12 26L25 36L15 50Z", "$haze"), 162) + flat("M81 10L89 19L81 28L73 19Z", "$haze")
FRAMES = {"N": BORDER, "R": BORDER + CORNERS, "SR": BORDER + CORNERS + SPIKES, "UR": BORDER + CORNERS + SPIKES + CROWN}

LETTERS = {"N": "M0 40V0L26 40V0", "R": "M0 40V0H14Q26 0 26 11T14 22H0M13 22L27 40", "U": "M0 0V26Q0 40 13 40T26 26V0",
           "S": "M25 6Q21 0 13 0Q1 0 1 10Q1 18 13 20T25 30Q25 40 13 40Q4 40 0 33"}
BADGES = {"N": ("$haze", "$dusk"), "R": ("$cyan", "$cyanDeep"), "SR": ("$gold", "$goldDeep"), "UR": ("$pink", "$pinkDeep")}


def badge(rarity):
    light, deep = BADGES[rarity]
    words = "".join(moved(f"translate({64 - 20 * len(rarity) + 40 * i} 0)", line(LETTERS[letter], width=18)
                          + line(LETTERS[letter], "$white", 9)) for i, letter in enumerate(rarity))
    outline = "M22 6H124L106 74H4Z"
    plate = shape(outline, light) + flat("M13 42H114L106 74H4Z", deep) + line(outline, width=6)
    return plate + moved("translate(14 20) skewX(-12)", words)


def sample(picture, rarity, colour):
    """A card as the player sees it, for the help page."""
    return f'<svg x="21" y="22" width="120" height="160">{picture}</svg>' + FRAMES[rarity].replace("$white", colour) \
        + moved("translate(82 12) scale(0.56)", badge(rarity))


HIT = "M2 98Q64 66 126 98L121 120Q64 92 7 120ZM34 76L64 12L94 76Q64 70 34 76Z"  # an arrowhead on an arc
CORNER = line("M10 38V10H38", width=15) + line("M10 38V10H38", "$white", 7)
HUD_ICONS = {
    "Ring": ring(57, "$white", 11, False),
    "Arc": line("M106.4 21.6A60 60 0 0 1 106.4 106.4", "$white", 5),
    "ArcGround": line("M106.4 21.6A60 60 0 0 1 106.4 106.4", "$ink", 8),
    "Corners": turned(4, CORNER),
    "Corner": CORNER,
    "Arrow": shape("M64 14L118 106L64 84L10 106Z"),
    "Hit": line(HIT, width=18) + line(HIT, "$white", 9) + flat(HIT, "$red"),
    "Weight": ring(14, "$steel", 5).replace("M64 50", "M64 10") + shape("M34 38H94L116 116H12Z", "$steelDeep") + at(64, 78, 0.42, COIN),
    "Lock": LOCK, "Skull": SKULL, "Fist": FIST, "Bag": BAG, "Gun": GUN, "Raise": chevrons("$white"), "Star": STAR,
}


def write_card(name, picture):
    for letter, size in (("S", (144, 192)), ("", (384, 512))):
        write(CARDS / f"ui_Bullet{letter}_{name}.png.svg", picture, (120, 160), size)


def write_rarities(pictures):
    for rarity in FRAMES:
        for letter, scale in (("", 1), ("L", 4)):
            write(RARITIES / f"ui_Bullet_Frame{letter}_{rarity}.png.svg", FRAMES[rarity], (162, 204), (162 * scale, 204 * scale), 4)
            write(RARITIES / f"ui_Bullet_Rarity{letter}_{rarity}.png.svg", badge(rarity), (128, 80), (96 * scale, 60 * scale), 5)
    samples = zip((pictures[number - 1] for number in (3, 14, 27, 42)), FRAMES, ("$paper", "$cyan", "$red", "$lime"))
    row = "".join(moved(f"translate({24 + 183 * i} {40 + 8 * (i % 2)})", sample(*each)) for i, each in enumerate(samples))
    write(PAGES / "help/rarities.png.svg", shape("M4 4H756V296H4Z", "$dusk") + row, (760, 300), (1140, 450), 4)


def main():
    for name, body in HUD_ICONS.items():
        write(HUD / f"{name}.svg", body)
    table = (CONTENT / "masterdata/BulletData.json").read_text()
    rows = [[int(row.split(f'"{field}": ')[1][0]) for field in ("category", "rarity")]
            for row in table.splitlines() if '"category"' in row]
    pictures = [card(motif, corner, category) for (motif, corner), (category, _) in zip(MOTIFS, rows, strict=True)]
    for number, picture in enumerate(pictures, 1):
        write_card(f"{number:04}", picture)
        write(PAGES / f"bullet/{number:04}.png.svg", illustration(number, *MOTIFS[number - 1], *rows[number - 1]), (360, 480), (900, 1200), 4)
    write_card("dummy", card(ICONS["Cylinder"], "", 0))
    write_rarities(pictures)


if __name__ == "__main__":
    main()
