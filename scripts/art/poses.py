#!/usr/bin/env python3
# art: tool
"""Takes a contact sheet of clips on a gang's own body, straight from motion/. The example `still` must be built.

  poses.py /tmp/sheet.png arisa idle combo01 melee    a row for each clip
  poses.py /tmp/sheet.png all idle aim                the first pose of each clip, for all gangs
"""

import importlib
import sys

from actors import COMMON_CLIPS, KITS
from figure import studio
from figure.gangs import GANGS
from motion.clips import held

POSES_IN_A_ROW = 8
CELL_WIDTH, CELL_HEIGHT, PIXELS_A_METRE = 1.5, 2.3, 80
YAW = 50


def posed(kit, clip_name, share, column, row):
    clip = (COMMON_CLIPS | kit.hold.clips | {"idle": held(kit.stand)} | kit.clips)[clip_name]
    gang = next(gang for gang in GANGS if gang.folder.endswith(kit.name))
    return studio.posed(gang, (column * CELL_WIDTH, row * CELL_HEIGHT, 0), YAW, standing=clip.motion(clip.seconds * share))


def main(path, kit_name, *clip_names):
    kits = [importlib.import_module(f"motion.kits.{name}").KIT for name in KITS if kit_name in (name, "all")]
    columns = ([(kit, 0) for kit in kits if not kit.is_enemy] if kit_name == "all"
               else [(kits[0], i / (POSES_IN_A_ROW - 1)) for i in range(POSES_IN_A_ROW)])
    figures = [posed(kit, name, share, column, row)
               for row, name in enumerate(reversed(clip_names)) for column, (kit, share) in enumerate(columns)]
    width, height = len(columns) * CELL_WIDTH, len(clip_names) * CELL_HEIGHT
    studio.photograph(path, figures, ((width - CELL_WIDTH) / 2, height / 2 - 0.1), height,
                      (round(width * PIXELS_A_METRE), round(height * PIXELS_A_METRE)))


if __name__ == "__main__":
    main(*sys.argv[1:]) if len(sys.argv) > 3 else sys.exit(__doc__)
