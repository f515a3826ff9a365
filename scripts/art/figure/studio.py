"""Takes pictures of posed figures with the game's own renderer, through the example program `still`."""

import json
import math
import os
import subprocess
import tempfile
from functools import cache
from pathlib import Path

from . import wardrobe
from .gangs import GANGS
from .posing import Foot, Pose, Reach, Swing, solve, stance
from .skeleton import object_name

ROOT = Path(__file__).resolve().parents[3]
CAMERA_DISTANCE = 40
SETTLING_SECONDS = 0.5  # for hair and cloth

_FIRM = Pose(hips=(0, -0.035, 0), left_foot=Foot(-0.2, 0.04, yaw=-16), right_foot=Foot(0.2, -0.04, yaw=20))
_EASY = Pose(hips=(0.035, -0.015, 0), pelvis=(0, 0, 5), chest=(0, 0, -8), head=(0, -8, 6),
             left_foot=Foot(-0.15, 0.07, yaw=-18), right_foot=Foot(0.11, 0, yaw=10))
_ON_HIP = Reach((-0.25, 0.98, 0.03), (55, 70, 0), (1, 0, -0.4))
_RAISED = Reach((0.38, 1.2, 0.16), (-68, 40, 0), (0.6, -1, -0.2))
_LEVELLED = {"right_arm": Reach((0.2, 0.98, 0.16), (-14, -58, 0)), "left_arm": Reach((-0.09, 0.97, 0.27),
                                                                                     (-14, 10, 60))}
POSES = {
    "Electra": _EASY.but(left_arm=_ON_HIP, right_arm=_RAISED),
    "Diesel": _FIRM.but(left_arm=Swing(5, 42, 40), right_arm=Swing(5, 42, 55), chest=(4, 0, 0), head=(-4, -8, 0)),
    "Anti": _EASY.but(left_arm=Swing(0, 16, 12), right_arm=Reach((0.33, 1.0, 0.16), (-76, 70, 0)), head=(6, -8, -5)),
    "Mikado": _FIRM.but(left_arm=Swing(0, 38, 25), right_arm=Reach((0.44, 1.12, 0.22), (0, 40, -60))),
    "Arisa": _EASY.but(left_arm=Swing(-8, 26, 20), right_arm=Reach((0.36, 0.95, 0.16), (8, 70, -12))),
    "Radivi": _EASY.but(left_arm=Reach((-0.36, 1.36, 0.18), (-80, 0, 0), (0.6, -1, 0)), right_arm=Swing(0, 28, 20)),
    "Rose": _FIRM.but(left_arm=_ON_HIP, right_arm=_RAISED, head=(-4, -8, 0)),
    "Judgement": _FIRM.but(left_arm=Swing(0, 34, 35), right_arm=_RAISED, chest=(-5, 0, 0), head=(3, -8, 0)),
    "Marvelous": _FIRM.but(left_arm=Swing(0, 46, 40), right_arm=Reach((0.45, 1.05, 0.16), (-42, 35, 0))),
    "Nemo": _EASY.but(left_arm=Reach((-0.4, 1.05, 0.2), (0, -20, 4)), right_arm=Swing(0, 22, 15), head=(6, -8, 3)),
    "Emma": _EASY.but(left_arm=_ON_HIP, right_arm=Reach((0.42, 1.12, 0.2), (0, 30, -8))),
    "Rozaz": _FIRM.but(**_LEVELLED, head=(3, -16, 0)),
    "Voriv": _FIRM.but(left_arm=Reach((-0.38, 0.98, 0.16), (0, -70, 0)), right_arm=Swing(10, 26, 25), head=(5, -8, 0)),
}


@cache
def _models(name):
    return wardrobe.models(next(gang for gang in GANGS if gang.name == name))


def posed(gang, position=(0, 0, 0), yaw=20, look=wardrobe.LOOKS[0], standing=None):
    """`yaw` is how far it is turned away from the camera, and `standing` a stance in place of its portrait's."""
    figure = wardrobe.figure_template(gang, wardrobe.worn(_models(gang.name), look), base=None)
    hips, rotations = solve(standing or stance(POSES[gang.name]))
    changes = [{"at": f"**/{object_name(bone)}", "rotation": rotation.angles()} | ({"position": hips} if bone == "Hips"
                                                                                   else {})
               for bone, rotation in rotations.items()]
    changes += [{"at": f"**/{bone}", "scale": [0, 0, 0]} for bone in gang.hidden_bones]
    return {"name": gang.name, "position": position, "rotation": [0, 180 - yaw, 0], "children": figure["children"]
            + changes}


def photograph(path, figures, centre, height, size, background="#e9e4f5"):
    """`height` is how many metres the picture shows about `centre`, and `size` its (width, height) in pixels."""
    camera = {"background": background, "nearClip": CAMERA_DISTANCE - 5, "farClip": CAMERA_DISTANCE + 5,
              "shadows": False,
              "antiAliasing": "Fast", "fieldOfView": 2 * math.degrees(math.atan(height / 2 / CAMERA_DISTANCE))}
    scene = [{"name": "Camera", "position": [*centre, -CAMERA_DISTANCE], "components": {"Camera": camera}},
             {"name": "Sun", "rotation": [32, 28, 0], "components": {"Light": {"color": "#fff0d8", "intensity": 0.7}}},
             {"name": "Air", "components": {"Environment": {"ambientSky": "#a5a8dc", "ambientGround": "#ac94b4"},
                                            "InkLines": {"fadeDistance": 500}}},
             *({"template": f"@Figure{i}.prefab"} for i in range(len(figures)))]
    program = ROOT / "build" / os.environ.get("QEL_PRESET", "play") / "bin/still"
    with tempfile.TemporaryDirectory() as name:
        folder = Path(name)
        for i, figure in enumerate(figures):  # each in a file of its own, within which its bones are looked for
            (folder / f"Figure{i}.prefab").write_text(json.dumps(figure))
        (folder / "Still.prefab").write_text(json.dumps({"children": scene}))
        subprocess.run([program, folder / "Still.prefab", "--headless", "--stepped", "--screen", "{}x{}".format(*size),
                        "--seconds", str(SETTLING_SECONDS + 0.05), "--capture", folder / "shots",
                        "--capture-rate", str(round(1 / SETTLING_SECONDS))], check=True, timeout=300)
        Path(path).write_bytes(max((folder / "shots").iterdir()).read_bytes())
