#!/usr/bin/env python3
# art: slow
"""Makes the opening movie in both languages, in content/served/web/movie. Needs the packages ffmpeg and librsvg2-bin."""

import subprocess
import tempfile
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

from film import music, shots
from first_start import CONTENT

FILMS = {"jp": CONTENT / "served/web/movie/opening.mp4", "us": CONTENT / "served/web/movie/opening_us.mp4"}
FRAMES_PER_BEAT = 12
COLORS = ("-vf scale=out_color_matrix=bt709,format=yuv420p"
          " -colorspace bt709 -color_primaries bt709 -color_trc iec61966-2-1")
ENCODING = "-c:v libx264 -preset veryslow -tune animation -crf 30 -c:a aac -b:a 64k -movflags +faststart -bitexact"


def draw(folder, frame):
    picture = shots.picture(frame / FRAMES_PER_BEAT)
    subprocess.run(["rsvg-convert", "-o", folder / f"{frame:04}.png"], input=picture.encode(), check=True)


def make(language, film):
    shots.language = language
    with tempfile.TemporaryDirectory() as name, ThreadPoolExecutor(4) as pool:
        folder = Path(name)
        list(pool.map(lambda frame: draw(folder, frame), range(shots.BEATS * FRAMES_PER_BEAT)))
        music.write(folder / "music.wav", shots.BEATS)
        film.parent.mkdir(parents=True, exist_ok=True)
        subprocess.run(["ffmpeg", "-v", "error", "-y", "-framerate", f"{FRAMES_PER_BEAT / music.BEAT:g}",
                        "-i", folder / "%04d.png", "-i", folder / "music.wav", *COLORS.split(), *ENCODING.split(), film],
                       check=True)
    print(f"{film.name}: {film.stat().st_size // 1024} KB")


if __name__ == "__main__":
    for each in FILMS.items():
        make(*each)
