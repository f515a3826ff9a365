#!/usr/bin/env python3
# art: slow
"""Renders a portrait, a face icon and a wanted picture of each outfit, and the line-up of the README.

It needs ImageMagick, and the example program `still` built. Run figures.py first.
"""

import subprocess
import sys
import tempfile
from pathlib import Path

from figure import studio, wardrobe
from figure.algebra import cos, sin
from figure.gangs import GANGS
from figure.sculpt import INK, dark

PICTURES = studio.ROOT / "content/served/default/UI"
SHOT_PIXELS, SHOT_METRES, SHOT_CENTRE = 768, 1.6, 1.42
FACE_HEIGHT = 1.51
# Behind each gang: a colour that it doesn't wear.
BACKDROPS = {"Electra": "#2fd0e0", "Diesel": "#ffd23a", "Anti": "#b4ec3a", "Mikado": "#f5484f", "Arisa": "#ffa8d0",
             "Radivi": "#5a6ff0", "Rose": "#7fd8ff", "Judgement": "#ffe27a", "Marvelous": "#3fc4b0", "Nemo": "#ff4fae",
             "Emma": "#6fe8b0", "Rozaz": "#ff8a2b", "Voriv": "#a67cf5"}


def magick(*arguments):
    subprocess.run(["convert", *map(str, arguments)], check=True)


def save(path, *arguments, kind="PNG32"):
    path.parent.mkdir(parents=True, exist_ok=True)
    magick(*arguments, "-strip", "-depth", 8, f"{kind}:{path}")


def cut_out(gang, look, folder):
    """The figure without a background: what differs between a shot on black and one on white is not figure."""
    black, white, result = (folder / name for name in ("black.png", "white.png", "figure.miff"))
    for path, background in ((black, "#000000"), (white, "#ffffff")):
        studio.photograph(path, [studio.posed(gang, look=look)], (0, SHOT_CENTRE), SHOT_METRES, (SHOT_PIXELS,) * 2, background)
    magick(black, "-alpha", "off", "(", "+clone", "(", white, "-alpha", "off", ")", "-compose", "difference",
           "-composite", "-colorspace", "gray", "-negate", ")", "-compose", "CopyOpacity", "-composite", result)
    return result


def outlined(figure, centre, metres, pixels):
    """The arguments for a square of the cut-out about a height, with a bold line round the figure."""
    per_metre = SHOT_PIXELS / SHOT_METRES
    side = round(metres * per_metre)
    top = round(SHOT_PIXELS / 2 - (centre - SHOT_CENTRE) * per_metre - side / 2)
    return ["(", figure, "(", "+clone", "-channel", "A", "-morphology", "Dilate", "Disk:4", "+channel", "-fill", INK,
            "-colorize", 100, ")", "-compose", "DstOver", "-composite", "-crop",
            f"{side}x{side}+{(SHOT_PIXELS - side) // 2}+{top}", "+repage", "-resize", f"{pixels}x{pixels}", ")"]


def rays(colour, pixels):
    middle = pixels / 2
    wedges = " ".join(f"polygon {middle},{middle} "
                      + " ".join(f"{middle + pixels * sin(edge):.0f},{middle + pixels * cos(edge):.0f}"
                                                               for edge in (angle, angle + 12))
                      for angle in range(0, 360, 24))
    return ["-size", f"{pixels}x{pixels}", f"xc:{colour}", "-fill", dark(colour, (0.88, 0.84, 0.9)), "-draw", wedges]


def write_pictures(gang, look):
    """Those of the first look bear the gang's name alone."""
    suffix = "" if look == wardrobe.LOOKS[0] else "_{:03}_{:02}".format(*look)
    backdrop, over = BACKDROPS[gang.name], ["-compose", "Over", "-composite"]
    with tempfile.TemporaryDirectory() as folder:
        figure = cut_out(gang, look, Path(folder))
        save(PICTURES / f"Chara/ui_Chara3D_{gang.id:03}{gang.code}{suffix}.png", *outlined(figure, 1.57, 0.9, 256))
        save(PICTURES / f"WantedBgAndCh/ui_WantedBgAndCh_{gang.id:03}{suffix}.png", *rays(backdrop, 512),
             *outlined(figure, 1.52, 1.25, 512), *over, "-alpha", "off", "+dither", "-colors", 255, kind="PNG8")
        disc = "circle 127.5,127.5 127.5,6"
        save(PICTURES / f"Chara/ui_Chara3D_Circle_{gang.id:03}{suffix}.png", "-size", "256x256", f"xc:{backdrop}",
             *outlined(figure, FACE_HEIGHT, 0.62, 256), *over,
             "(", "-size", "256x256", "xc:black", "-fill", "white", "-draw", disc, ")", "-alpha", "off", "-compose",
             "CopyOpacity",
             "-composite", "-fill", "none", "-stroke", INK, "-strokewidth", 11, "-draw", disc, "-resize", "160x160")


def write_lineup():
    spacing, row_height, back_row = 1.3, 2.2, 7
    figures = [studio.posed(gang, ((i if i < back_row else i - back_row + 0.5) * spacing, row_height * (i < back_row),
                                   0))
               for i, gang in enumerate(GANGS)]
    studio.photograph(studio.ROOT / "docs/pictures/gangs.png", figures, (3 * spacing, row_height - 0.02),
                      2.1 * row_height, (1800, 900))


if __name__ == "__main__":
    for each in GANGS:
        if each.name in sys.argv[1:] or not sys.argv[1:]:
            for worn in wardrobe.LOOKS:
                write_pictures(each, worn)
    write_lineup()
