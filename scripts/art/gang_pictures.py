#!/usr/bin/env python3
"""Draws what the gang menu and the gangs' draw show beside a gang: its type's mark, its team's logo, and who plays its music."""
from hud_pictures import at, ring
from interface_pictures import CONTENT, THEME, both_sides, disc, flat, inked, line, moved, shape, turned, write

PICTURES = CONTENT / "served/default/UI"
THEME.update(blue="#2f86f5", orange="#ff8a2b", tan="#e8a878", brown="#a86a48", leather="#8a4a2a")


def layers(*parts):
    """The lowest first."""
    return "".join(parts)


def thin(drawing, pen=4):
    return drawing.replace("/>", f' stroke-width="{pen}"/>')


def place(x, y, scale, *parts):
    return moved(f"translate({x} {y}) scale({scale})", layers(*parts))


# --- Types, by their numbers: a white sign on a tile of 128 ---

def tile(ground, shade, *sign):
    return layers(shape("M64 5L117 35V93L64 123L11 93V35Z", ground), flat("M64 9L113.5 37V91L64 119Z", shade), *sign)


PISTOL = layers(shape("M4 24H118L124 32V58H78V66Q78 84 58 84H52L46 114H12L22 58H4Z"), line("M60 64V72Q60 76 54 76"),
                line("M72 41H110", "$haze", 8))
TYPES = [
    tile("$red", "$redDeep", at(65, 64, 0.58, PISTOL, -12)),
    tile("$violet", "$violetDeep", ring(25, "$white", 8), turned(4, inked("M64 29V45", width=7)), disc(64, 64, 5, "$white")),
    tile("$cyan", "$cyanDeep", shape("M64 27L97 39C97 70 87 89 64 103C41 89 31 70 31 39Z"),
         flat("M64 32L93 42.5C92 68 83 85 64 97Z", "$haze")),
    tile("$gold", "$goldDeep", *(shape(f"M{x} 38H{x + 20}L{x + 38} 64L{x + 20} 90H{x}L{x + 18} 64Z") for x in (28, 60))),
]


# --- Teams, by their ids: stickers of 256 ---

def sticker(outlines, *parts):
    """With a white rim, so that it stands out from any ground."""
    return moved("translate(10 10) scale(0.92)", layers(f'<g stroke="$white" stroke-width="28">{outlines}</g>', *parts))


def around(count, first, body):
    return layers(*(moved(f"rotate({first + 360 * i / count:g} 128 128)", body) for i in range(count)))


GEAR = turned(10, shape("M53 14L56 2H72L75 14Z", "$gold")) + disc(64, 64, 52, "$gold")


def junkyard():
    """A bulldog in a gear, with a nut for an eye."""
    gear, dog = "translate(6 1) scale(1.9)", "translate(14 2) scale(0.89)"
    ear = shape("M84 66Q60 40 34 52Q28 84 58 112Z", "$furDeep")
    band = shape("M62 206Q128 244 194 206L200 230Q128 268 56 230Z", "$pink")
    head = layers(shape("M66 96Q74 56 128 56T190 96L202 138Q210 186 174 200H82Q46 186 54 138Z", "$fur"),
                  flat("M128 60Q184 62 186 98L198 140Q204 180 172 196H140Z", "$furDeep", 0.55))
    jaws = layers(shape("M70 170H186L180 216Q128 240 76 216Z", "$paper"),
                  both_sides(shape("M128 130Q152 112 176 136Q202 166 184 186Q158 200 128 170Z", "$paper")),
                  both_sides(shape("M84 206L98 160L116 206Z")))
    nose = layers(shape("M100 124Q128 108 156 124Q154 148 128 152Q102 148 100 124Z", "$ink"),
                  line("M114 126Q120 121 128 121", "$white", 5), line("M128 150V172"),
                  both_sides(disc(82, 160, 3, "$ink", False) + disc(76, 172, 3, "$ink", False)))
    eyes = layers(shape("M70 100L112 112Q108 134 92 130Q74 124 70 100Z"), disc(95, 117, 6, "$ink", False), line("M66 92L112 108", width=11),
                  place(164, 106, 1, shape("M-24 0L-12 -21H12L24 0L12 21H-12Z", "$haze"), disc(0, 0, 10, "$ink", False)))
    studs = both_sides(disc(80, 229, 10, "$gold") + disc(111, 239, 10, "$gold"))
    return sticker(moved(gear, f'<g stroke-width="14">{GEAR}</g>') + moved(dog, both_sides(ear) + band),
                   moved(gear, layers(f'<g stroke-width="5">{GEAR}</g>', disc(64, 64, 49, "$gold", False), thin(disc(64, 64, 41, "$goldDeep")))),
                   moved(dog, layers(both_sides(ear), head, jaws, nose, eyes, band, studs)))


def yamato():
    """A fox mask before the sun."""
    sun = disc(128, 128, 112, "$red")
    mask = shape("M128 236Q98 218 84 176Q50 128 58 24Q98 40 112 80H144Q158 40 198 24Q206 128 172 176Q158 218 128 236Z")
    tassel = shape("M32 204H56L60 240H28Z", "$cyan")
    cord = "M72 150Q40 168 44 196"
    paint = both_sides(layers(flat("M70 48Q92 62 100 90Q84 100 78 116Q68 82 70 48Z", "$red"), flat("M110 96L116 105L110 114L104 105Z", "$red"),
                              line("M76 158Q90 170 102 168M84 178Q94 186 106 182", "$red", 6)))
    eye = shape("M80 128Q108 124 118 154Q92 156 80 128Z", "$gold") + flat("M90 134Q106 132 112 148Q98 150 90 134Z", "$ink")
    return sticker(sun + both_sides(tassel) + mask,
                   sun, flat("M24 158Q76 190 128 190T232 158A108 108 0 0 1 24 158Z", "$redDeep"),
                   both_sides(layers(line(cord, width=13), line(cord, "$cyan", 5), tassel, disc(44, 200, 12, "$gold"))),
                   mask, flat("M128 232Q156 214 169 174Q200 128 195 30Q162 46 148 84H128Z", "$haze", 0.45),
                   paint, flat("M128 92L139 110L128 128L117 110Z", "$red"), both_sides(eye),
                   shape("M115 196Q128 188 141 196L128 210Z", "$ink"), line("M106 214Q118 222 128 212Q138 222 150 214", width=5))


def bureau():
    """A winged badge with a siren."""
    wing = shape("M84 74Q44 66 6 30Q4 62 20 80Q10 84 8 92Q18 114 36 118Q30 124 32 132Q52 152 84 150Z", "$gold")
    badge = shape("M128 44L202 64Q210 164 128 236Q46 164 54 64Z", "$steel")
    siren = shape("M100 46V34Q100 8 128 8T156 34V46Z", "$red") + shape("M90 44H166V58H90Z", "$ink")
    ray = "M84 26L72 18"
    return sticker(both_sides(wing + f'<path d="{ray}"/>') + badge + siren,
                   both_sides(wing + line("M20 80Q48 96 82 98M36 118Q56 126 82 124", width=6)), badge,
                   shape("M128 62L186 78Q190 156 128 214Q66 156 70 78Z", "$blue"), flat("M128 66L182 81Q185 154 128 209Z", "$dusk"),
                   shape("M128 88L140 118L172 120L147 141L155 172L128 155L101 172L109 141L84 120L116 118Z", "$gold"),
                   disc(128, 134, 9, "$ink", False), siren, line("M114 34Q114 22 124 20", "$white", 6), both_sides(inked(ray, "$red", 5)))


def noir():
    """The ace of spades, with a hat over its horns."""
    spade = shape("M128 56C154 104 226 116 220 172C214 212 164 214 146 190Q150 220 172 240"
                  "H84Q106 220 110 190C92 214 42 212 36 172C30 116 102 104 128 56Z", "$night")
    hat = moved("rotate(-6 128 80)", layers(
        both_sides(shape("M84 80Q40 70 44 14Q62 46 104 52Z", "$pink")),
        shape("M88 70L96 20Q112 10 128 22Q144 10 160 20L168 70Z", "$dusk"), flat("M140 20Q150 14 157 22L164 66H146Z", "$ink", 0.4),
        shape("M87 54H169L172 72H84Z", "$pink"), shape("M42 78Q128 50 214 78Q200 100 128 94Q56 100 42 78Z", "$dusk")))
    eye = shape("M72 136L116 152Q110 176 90 170Q74 162 72 136Z", "$gold") + flat("M92 146L100 149L98 168L90 166Z", "$ink")
    return sticker(spade + hat,
                   spade, flat("M128 66C154 108 220 120 215 170C210 204 166 206 148 184Q152 218 168 236H128Z", "$violetDeep", 0.6),
                   both_sides(eye), shape("M84 180Q128 200 172 180Q162 214 128 214Q94 214 84 180Z"),
                   line("M106 188V208M128 191V212M150 188V208", width=5), hat)


def rozaz():
    """A rose for a hub, in a burning wheel."""
    def petal(reach, fill):
        top, half, wide = 128 - reach, 0.375 * reach, 0.9 * reach
        return shape(f"M{128 - half} 128C{128 - wide} {top} {128 - half} {top} 128 {top + 4}"
                     f"C{128 + half} {top} {128 + wide} {top} {128 + half} 128Z", fill)
    flames = around(8, 0, shape("M84 62Q88 26 130 10Q126 24 140 30Q160 18 162 4Q186 34 170 62Z", "$cyan"))
    return sticker(flames, flames,
                   disc(128, 128, 90, "$ink"), around(20, 0, flat("M121 43L135 47V55L121 51Z", "$haze")), disc(128, 128, 70, "$steel"),
                   around(4, 45, shape("M128 92Q98 64 128 36Q158 64 128 92Z", "$green") + line("M128 84V54", width=5)),
                   around(5, 0, petal(62, "$redDeep")), around(5, 36, petal(46, "$red")), around(3, 0, petal(28, "$pink")),
                   disc(128, 128, 17, "$pink"), line("M120 132Q116 120 129 119Q139 122 135 133", width=5))


TEAMS = [junkyard, yamato, bureau, noir, rozaz]


# --- Artists: photographs of 256. Heads and bodies are in a box of 128 ---

EYES = both_sides(flat("M40 64L59 69Q59 80 50 80Q42 79 40 64Z", "$ink") + disc(50, 74, 2, "$white", False), 128)
SHUT = both_sides(line("M40 72Q49 80 58 73", width=5), 128)
SHADES = shape("M30 60H98L94 78Q76 88 67 72H61Q52 88 34 78Z", "$ink") + line("M42 74L48 66M76 74L82 66", "$cyan", 4)
GRIN = thin(shape("M48 90Q64 95 82 87Q77 104 64 104Q51 104 48 90Z"))
SMIRK = line("M54 96Q68 100 78 90", width=5)
SINGS = layers(thin(shape("M51 88Q64 84 77 88Q76 108 64 108Q52 108 51 88Z", "$redDeep")),
               flat("M54 89Q64 86 74 89L73 95H55Z", "$white"), flat("M57 103Q64 97 71 103Q68 106 64 106Q60 106 57 103Z", "$pink"))
MICROPHONE = moved("rotate(-40 70 124)", layers(shape("M61 132H79L76 190H64Z", "$dusk"), disc(70, 120, 16, "$haze"),
                                                line("M56 120H84M70 106V134", width=4)))


def head(skin, *look):
    return layers(both_sides(disc(29, 72, 7, skin), 128), shape("M30 54Q30 24 64 24T98 54V76Q96 102 64 112Q32 102 30 76Z", skin), *look)


def body(coat, *details):
    return layers(shape("M2 280V180Q4 116 46 108H82Q124 116 126 180V280Z", coat), *details)


def ground(fill):
    return flat("M0 0H256V256H0Z", fill)


def beams(x, y, angles, fill, opacity=1):
    return layers(*(moved(f"translate({x} {y}) rotate({angle:g})", flat("M0 0L300 -40V40Z", fill, opacity)) for angle in angles))


def rusty_gears():
    gear = GEAR.replace("$gold", "$steel") + disc(64, 64, 26, "$steelDeep")
    crest = shape("M46 40L30 2L52 14L58 -14L72 10L92 -8L86 40Q64 50 46 40Z", "$orange")
    spikes = shape("M28 60L8 40L28 38L18 12L42 22L50 0L66 18L88 2L88 24L112 16L102 38L120 44L100 60Q64 34 28 60Z", "$pink")
    cap = shape("M26 50Q26 12 64 12T102 50Z", "$cyan") + shape("M22 46H106V58H22Z", "$cyanDeep")
    scarf = shape("M29 82Q64 92 99 82Q92 110 64 126Q36 110 29 82Z", "$red")
    collar = shape("M46 108L64 136L82 108Z") + both_sides(disc(30, 134, 5, "$gold"), 128)
    guitar = moved("rotate(-24 128 209)", layers(
        shape("M140 201H270V217H140Z", "$steel"), shape("M40 158L104 190H158V228H104L40 260L64 209Z", "$red"),
        flat("M50 172L100 196H120V204H72Z", "$white", 0.4), line("M96 200V218M128 200V218", width=8), line("M96 209H262", "$white", 2)))
    return layers(ground("$orange"), beams(128, 150, range(0, 360, 30), "$gold"), place(-22, -18, 0.9, gear), place(172, -36, 0.9, gear),
                  place(0, 70, 0.84, body("$green", line("M40 112L64 150L88 112")), head("$brown", EYES, scarf), cap),
                  place(150, 70, 0.84, body("$violet", line("M64 112V190")), head("$tan", SHADES, SMIRK), crest),
                  place(57, 40, 1.1, body("$dusk", collar), head("$skin", EYES, GRIN), spikes), guitar)


def red_lantern():
    lantern = layers(shape("M-14 -6H14V8H-14Z", "$ink"), shape("M-34 40Q-34 4 0 4T34 40T0 76T-34 40Z", "$red"),
                     line("M-12 8Q-24 40 -12 72M12 8Q24 40 12 72", "$redDeep", 5), shape("M-14 70H14V82H-14Z", "$ink"),
                     line("M0 82V104", "$gold", 6))
    hair = shape("M16 128Q4 12 64 12T112 128Q104 150 88 150V60H40V150Q24 150 16 128Z", "$night")
    fringe = shape("M30 66Q22 16 64 18T98 66L84 58H44Z", "$night") + line("M52 30V54M76 30V54", "$dusk", 5)
    band = "M24 70Q20 6 64 6T104 70"
    headphones = layers(line(band, width=17), line(band, "$gold", 7), both_sides(shape("M14 58H32V94H14Z", "$red"), 128))
    lips = thin(shape("M52 94L60 90L64 92L68 90L76 94Q64 104 52 94Z", "$red"), 3)
    kimono = shape("M46 106L64 146L82 106L92 110L66 200H46L74 150L36 110Z", "$white")
    turntable = layers(shape("M20 226Q20 208 64 208T108 226T64 244T20 226Z", "$ink"), line("M40 226Q42 218 64 218", "$haze", 4),
                       disc(64, 226, 7, "$gold"))
    return layers(ground("$night"), disc(128, 108, 92, "$gold", False),
                  flat("M0 190Q32 168 64 190T128 190T192 190T256 190V256H0Z", "$violetDeep"),
                  line("M34 0V46M222 0V66", width=5), place(34, 46, 0.9, lantern), place(222, 66, 0.9, lantern),
                  place(55, 48, 1.14, hair, body("$red", kimono), head("$skin", SHUT, lips), fringe, headphones),
                  shape("M-8 214H264V264H-8Z", "$dusk"), both_sides(turntable))


def night_shift():
    star = thin(shape("M64 8L69 20L82 21L72 29L76 41L64 34L52 41L56 29L46 21L59 20Z", "$gold"))
    police_cap = layers(shape("M26 40Q-4 8 64 2T102 40Z", "$dusk"), shape("M24 38H104L100 58Q64 46 28 58Z", "$ink"), star)
    nurse_cap = layers(shape("M26 40Q18 6 64 2T102 40Q64 28 26 40Z"),
                       thin(shape("M58 10H70V18H78V30H70V38H58V30H50V18H58Z", "$red")))
    tie = shape("M46 106L64 128L82 106L90 112L74 138H54L38 112Z") + shape("M58 126H70L74 184L64 196L54 184Z", "$ink")
    badge = shape("M84 140H96V148H104V160H96V168H84V160H76V148H84Z", "$red")
    tube = "M97 140Q124 164 112 206Q104 236 80 222L76 196"
    saxophone = layers(line(tube, width=25), line(tube, "$gold", 13), shape("M56 178H98L92 204H66Z", "$gold"),
                       *(disc(x, y, 5, "$white") for x, y in ((113, 152), (117, 172), (113, 192))))
    return layers(ground("$blue"), flat("M140 0H256V256H108Z", "$red"), beams(124, 40, range(-10, 200, 40), "$white", 0.3),
                  shape("M92 44Q92 8 124 8T156 44Z", "$cyan"), shape("M82 42H166V58H82Z", "$ink"),
                  place(118, 66, 1.04, body("$white", line("M64 112V190"), badge), shape("M20 100Q10 20 64 18T108 100Z", "$violetDeep"),
                        head("$tan", EYES, SINGS), shape("M28 62Q40 34 100 44L98 66L84 54Z", "$violetDeep"), nurse_cap),
                  place(2, 60, 1.08, body("$dusk", tie), head("$skin", SHADES, SMIRK), police_cap, place(-2, -44, 1, saxophone)),
                  place(116, 84, 1, MICROPHONE))


def nero_quartet():
    def gentleman(skin, colour, *look):
        suit = layers(line("M40 110L64 156L88 110", "$haze", 4), shape("M40 108L64 150L88 108Z"),
                      shape("M58 120H70L74 160L64 172L54 160Z", colour))
        return layers(body("$ink", suit), head(skin, *look), shape("M32 40L40 4Q64 -6 88 4L96 40Z", "$dusk"),
                      shape("M35 18H93L96 34H32Z", colour), shape("M6 46Q64 24 122 46Q112 60 64 58Q16 60 6 46Z", "$dusk"))
    trumpet = moved("translate(64 100) rotate(12)", layers(
        shape("M-4 -6H78L100 -24V30L78 12H-4Z", "$gold"), line("M26 -6V-18M40 -6V-18M54 -6V-18"), line("M24 12Q24 28 40 28T56 12", width=6)))
    drumsticks = inked("M10 190L62 130", "$card", 4) + inked("M118 190L66 130", "$card", 4)
    bass = layers(shape("M-7 -60H7V60H-7Z", "$ink"), shape("M-30 64Q-34 40 0 40T30 64Q22 84 32 98Q44 140 0 142T-32 98Q-22 84 -30 64Z", "$goldDeep"),
                  line("M-14 86V108M14 86V108", width=5), line("M-3 -50V126M3 -50V126", "$white", 2),
                  shape("M-11 -74Q0 -88 11 -74V-54H-11Z", "$goldDeep"))
    return layers(ground("$pinkDeep"), flat("M70 0H186L270 256H-14Z", "$pink"),
                  place(34, 26, 0.68, gentleman("$tan", "$gold", SHADES, SMIRK)), place(136, 26, 0.68, gentleman("$skin", "$cyan", EYES, GRIN)),
                  place(128, 96, 0.9, bass), place(4, 112, 0.86, gentleman("$skin", "$red", SHUT), trumpet),
                  place(144, 112, 0.86, gentleman("$brown", "$pink", SHADES, GRIN), drumsticks))


def crimson_bloom():
    hair = shape("M64 4Q6 4 12 70Q-14 96 6 128Q-16 160 12 196H116Q144 160 122 128Q142 96 116 70Q122 4 64 4Z", "$red")
    fringe = shape("M28 74Q14 14 66 16Q112 16 100 74Q92 50 70 38Q46 60 28 74Z", "$red") + line("M46 34Q56 24 70 24", "$white", 5)
    flower = layers(disc(40, 40, 40, "$pink"), line("M40 60Q14 56 20 34T46 16T62 40T42 50T34 36", width=9),
                    shape("M70 62Q98 60 104 86Q76 88 70 62Z", "$green"))
    neck = shape("M46 108Q64 128 82 108L92 112Q64 150 36 112Z", "$skin")
    stem = "M-6 34Q60 -8 128 26T262 24"
    thorns = (thin(shape(f"M{x - 8} {y}L{x + 4} {y + tip}L{x + 9} {y}Z", "$green"))
              for x, y, tip in ((34, 21, 22), (84, 19, 22), (132, 22, -24), (176, 35, 22), (226, 26, -24)))
    bloom = layers(disc(40, 40, 40, "$redDeep"), disc(40, 40, 25, "$red"), line("M44 50Q28 50 32 36T50 34"))
    return layers(ground("$night"), beams(128, 150, range(0, 360, 36), "$violetDeep"),
                  place(48, 52, 1.26, hair, body("$ink", neck), head("$skin", SHUT, SINGS), fringe, place(88, 12, 0.42, flower)),
                  place(38, 62, 1.3, MICROPHONE), line(stem, width=17), line(stem, "$green", 8), *thorns,
                  place(6, 0, 0.5, bloom), place(196, 2, 0.5, bloom))


def drifter():
    hat = layers(shape("M30 44L40 4Q64 -12 88 4L98 44Z", "$leather"), shape("M28 32H100L102 46H26Z", "$red"),
                 shape("M-22 44Q6 58 64 34Q122 58 150 44Q126 74 64 68Q2 74 -22 44Z", "$leather"))
    cloth = "M-14 204Q2 112 46 104H82Q126 112 142 204"
    poncho = layers(shape(cloth + "Z", "$green"), line("M2 164Q64 196 126 164", "$gold", 12), line("M-4 184Q64 216 132 184", "$white", 8),
                    line(cloth))
    guitar = moved("rotate(-20 120 210)", layers(
        shape("M148 196H270V210H148Z", "$leather"),
        shape("M44 204Q40 168 76 172Q98 184 112 178Q152 164 156 204T112 230Q98 224 76 236Q40 240 44 204Z", "$goldDeep"),
        disc(110, 204, 15, "$ink"), shape("M62 192H72V216H62Z", "$ink"), line("M68 204H264", "$white", 3)))
    straw = line("M50 92Q64 100 80 90", width=5) + line("M78 92L104 82", "$gold", 5)
    cactus = "M14 200V120Q14 108 24 108T34 120V146Q44 146 44 136V128Q44 120 51 120T58 128V146Q58 162 34 162V200Z"
    return layers(ground("$goldDeep"), flat("M0 0H256V70H0Z", "$pink"), flat("M0 70H256V112H0Z", "$orange"), disc(176, 120, 62, "$gold", False),
                  flat("M0 150L30 120H76L96 150H170L190 128H230L256 150V200H0Z", "$redDeep"),
                  flat("M0 178Q128 150 256 178V256H0Z", "$leather"), shape(cactus, "$green"),
                  place(62, 58, 1.08, poncho, head("$tan", flat("M31 48H97V72Q64 84 31 72Z", "$ink", 0.45), EYES, straw), hat), guitar)


# By the track that a draw shows. Its other versions have no picture, as nothing shows them.
ARTISTS = {100101: rusty_gears, 100201: red_lantern, 100301: night_shift, 100401: nero_quartet, 100501: crimson_bloom, 100601: drifter}


def main():
    for number, mark in enumerate(TYPES):
        write(PICTURES / f"GangType/ui_GangType_{number:03}.png.svg", mark)
    for number, logo in enumerate(TEAMS, 1):
        write(PICTURES / f"GangLogo/ui_TeamLogo_{number:03}.png.svg", logo(), (256, 256), pen=8)
    for track, photograph in ARTISTS.items():
        write(PICTURES / f"ArtistPhoto/ui_ArtistPhoto_{track}.png.svg", photograph(), (256, 256), pen=6)


if __name__ == "__main__":
    main()
