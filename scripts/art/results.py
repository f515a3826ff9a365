#!/usr/bin/env python3
"""Makes what the end of a battle shows: the rank badges, the vaults, and each gang's camera work as MVP."""
import json
from math import cos, sin, tau

from interface_pictures import CONTENT, both_sides, disc, flat, inked, line, moved, shape, turned, write

SERVED = CONTENT / "served/default"
STAMP = "// Made by scripts/art/results.py\n"

# The colour, the deeper colour, and how many feathers its wings have.
TIERS = {"Bronze": ("#e39a5c", "#a85c2c", 0), "Silver": ("#eef2fa", "#9aa6c4", 1), "Gold": ("$gold", "$goldDeep", 2),
         "Platinum": ("$cyan", "$cyanDeep", 3), "Black": ("$dusk", "$night", 3)}
DIGITS = {1: "M56 50L66 42V82", 2: "M52 51C54 37 77 38 76 53C75 63 60 70 53 81H77",
          3: "M53 46C64 36 80 44 72 56L63 61C84 62 78 90 52 79", 4: "M70 83V42L50 71H79",
          5: "M75 43H56L54 60C82 50 84 92 52 79"}

# A shot is where the camera begins and where it ends: (height of its aim, pitch, yaw, roll, distance). A yaw of 0 looks
# the MVP in the face. The first shot catches the leap, the second the face, and the third pulls back for the name.
FINALE = ((1.15, -6, 14, 0, 3.0), (1.15, -3, -6, 0, 5.6))
STYLES = (
    (((0.9, -12, 48, -8, 3.0), (1.3, -10, 28, -4, 3.4)), ((1.5, -4, -26, 9, 1.9), (1.5, -2, -16, 6, 1.6))),
    (((1.0, 34, -30, 0, 5.5), (1.2, 10, -12, 0, 3.4)), ((1.45, -16, 20, -10, 1.7), (1.5, -10, 12, -7, 2.0))),
    (((1.0, -4, 75, 0, 3.6), (1.25, -8, 15, 5, 3.2)), ((0.9, -12, -18, -6, 1.9), (1.5, -4, -10, -6, 1.8))),
)
CUTS = (0, 1.25, 2.1, 4.2)


def write_json(path, content):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(STAMP + json.dumps(content, separators=(",", ":")) + "\n")


def badge(tier, step):
    colour, deep, feathers = TIERS[tier]
    trim = "$pink" if tier == "Black" else deep
    wing = "".join(shape(f"M40 {40 + 18 * i}L{5 + 5 * i} {24 + 22 * i}L{12 + 5 * i} {48 + 20 * i}L40 {62 + 16 * i}Z", trim)
                   for i in reversed(range(feathers)))
    return (wing + f'<g transform="translate(128 0) scale(-1 1)">{wing}</g>'
            + shape("M64 8L103 22V68C103 94 84 111 64 121C44 111 25 94 25 68V22Z", colour)
            + flat("M64 12L100 24V68C100 92 82 108 64 117Z", deep)
            + line(DIGITS[step], width=18) + line(DIGITS[step], "$white", 9))


def animation(tracks):
    return {"type": "AnimationTrack", "clips": [{"clip": {"tracks": tracks}}]}


def timeline(tracks):
    return {"wrapMode": "Hold", "timeline": {"tracks": [animation(tracks)]}}


# --- The vaults ---

DOOR = "M26 26H102V102H26Z"
HINGE = (32 + 26) / 192  # in the wide pictures
# By the vault's id. The colour, and the deeper colour.
VAULTS = {number: TIERS[tier][:2] for number, tier in enumerate(TIERS, 1)} | {5: ("#4a4554", "#2c2834")}


def vault_wheel(number):
    colour = "$pink" if number == 5 else "$white"
    return turned(3, inked("M64 41V87", colour, 4)) + disc(64, 64, 13, colour)


def vault_body(number):
    _, deep = VAULTS[number]
    return both_sides(shape("M24 106H42V122H24Z", "$ink"), 128) + shape("M12 12H116V114H12Z", deep) \
        + flat("M15.5 15.5H112.5V21H15.5Z", "$white", 0.3)


def vault_door(number):
    colour, _ = VAULTS[number]
    bolts = "".join(disc(x, y, 3.5, "$ink", False) for x in (37, 91) for y in (37, 91))
    return shape(DOOR, colour) + flat("M29.5 29.5H74L46 98.5H29.5Z", "$white", 0.25) + bolts


def vault_inside():
    """A card lies in the light."""
    rays = "".join(f"M64 64L{64 + 100 * cos(angle):.1f} {64 + 100 * sin(angle):.1f}L{64 + 100 * cos(angle + 0.26):.1f} "
                   f"{64 + 100 * sin(angle + 0.26):.1f}Z" for angle in (tau * i / 12 for i in range(12)))
    return f'<clipPath id="door"><path d="{DOOR}"/></clipPath>' + shape(DOOR, "$goldDeep") \
        + f'<g clip-path="url(#door)">{flat(rays, "$gold")}</g>' + shape("M50 43H78V85H50Z") + line(DOOR)


def open_door(number):
    """Its back. It stands out to the left."""
    _, deep = VAULTS[number]
    return line("M-12 42H-20M-12 64H-20M-12 86H-20", width=10) + shape("M26 26L-12 14V114L26 102Z", deep) \
        + flat("M17 37L-3 31V97L17 91Z", "$ink", 0.3)


def centred(side):
    return {"size": [side, side]}


def vault_drop(number):
    """Of interface graphics, so that it lies in front of its screen."""
    tracks = {"Vault": {"position.y": [[0, 900], [0.55, 0, "OutBounce"]]},
              "Burst": {"scale": [[0.18, 0], [0.5, 1, "OutBack"]], "rotation": [[0.18, [0, 0, 0]], [1.5, [0, 0, 40], "Out"]]}}
    return {"components": {"RectTransform": centred(440), "PlayableDirector": timeline(tracks)},
            "children": [{"template": "@UI/Kit/Burst.prefab", "name": "Burst",
                          "components": {"RectTransform": centred(520), "Shape": {"spikes": 10 + 2 * number, "shadow": None}}},
                         {"name": "Vault", "components": {"RectTransform": centred(320), "RawImage": {
                             "texture": f"@UI/Icon/ui_Icon_Vault{number:02}.png", "raycastTarget": False}}}]}


def vault_unlock(number):
    """It lands, its wheel turns, its door swings open, and the light comes nearer."""
    folder = f"@Fx/fx_battle_result/vault_{number:02}"

    def picture(name, part):
        return {"name": name, "components": {"RectTransform": {"pivot": [HINGE, 0.5]},
                                             "RawImage": {"texture": f"{folder}_{part}.png", "raycastTarget": False}}}

    wheel = {"name": "Wheel", "components": {"RectTransform": centred(480), "RawImage": {
        "texture": f"{folder}_wheel.png", "raycastTarget": False}}}
    quarters = [[round(0.6 + 0.1 * i, 1), [0, 0, -90 * i]] for i in range(5)]
    tracks = {
        "Vault": {"position.y": [[0, 900], [0.5, 0, "OutBounce"]], "CanvasGroup.alpha": [[1.95, 1], [2.1, 0]],
                  "scale": [[1, 1], [1.07, 0.92], [1.3, 1.1, "OutBack"], [1.7, 1.1], [2.1, 2.6, "InCubic"]]},
        "Vault/Door/Wheel": {"rotation": quarters},
        "Vault/Door": {"scale.x": [[1.07, 1], [1.17, 0, "In"]]},
        "Vault/OpenDoor": {"scale.x": [[1.17, 0], [1.35, 1, "OutBack"]]},
        "Burst": {"scale": [[1.1, 0], [1.4, 1, "OutBack"], [1.7, 1], [2.1, 0]],
                  "rotation": [[1.1, [0, 0, 0]], [2.1, [0, 0, 40]]]}}
    return {"components": {"RectTransform": {"size": [720, 480]}, "PlayableDirector": timeline(tracks)},
            "children": [{"template": "@UI/Kit/Burst.prefab", "name": "Burst", "components": {
                "RectTransform": centred(900), "Shape": {"spikes": 10 + 2 * number, "shadow": None}}},
                         {"name": "Vault", "components": {"RectTransform": {}, "CanvasGroup": {}}, "children": [
                             picture("Inside", "inside"), picture("Door", "door") | {"children": [wheel]},
                             picture("OpenDoor", "open_door")]}]}


def camera_tracks(shots, cuts, side=1):
    """The tracks of `camera_arm`, from one cut to the next."""
    heights, turns, distances = [], [], []
    for (first, last), start, end in zip(shots, cuts, cuts[1:]):
        for time, ease, (height, pitch, yaw, roll, distance) in ((start, "Step", first), (round(end - 0.001, 3), "Out", last)):
            heights.append([time, height, ease])
            turns.append([time, [pitch, 180 + yaw * side, roll * side], ease])
            distances.append([time, -distance, ease])
    return {"Arm": {"position.y": heights, "rotation": turns}, "Arm/Camera": {"position.z": distances}}


def camera_arm():
    camera = {"priority": 200, "lens": {"fieldOfView": 44}, "noise": {}}
    return {"name": "Arm", "children": [{"name": "Camera", "components": {"VirtualCamera": camera}}]}


def camera_work(style, side):
    mates = [{"name": f"ch_pos_01_{number:02}", "position": [x, 0, -1]} for number, x in ((1, -1.1), (2, 1.1))]
    return {"components": {"PlayableDirector": timeline(camera_tracks((*style, FINALE), CUTS, side))},
            "children": [camera_arm(), {"name": "Actors", "children": mates}]}


def main():
    for tier in TIERS:
        for step in DIGITS:
            for letter, side in (("S", 96), ("L", 384)):
                write(SERVED / f"UI/RankIcon/ui_RankIcon_{tier}{step:02}_{letter}.png.svg", badge(tier, step), size=(side, side), pen=6)
    pictures = CONTENT / "builtin/UI/Battle/Result"
    write(pictures / "Heart.svg", shape("M64 112C-14 60 22 -6 64 40C106 -6 142 60 64 112Z", "$pink"))
    write(pictures / "Bill.svg", shape("M5 5H145V81H5Z", "#21c46b") + flat("M16 16H134V70H16Z", "#8df0b0") + disc(75, 43, 25, "#21c46b", False)
          + line("M85 34C68 24 60 40 75 43C90 46 82 62 65 52M75 24V62", width=5), (150, 86), pen=6)

    effects = SERVED / "Fx/fx_battle_result"
    for number in VAULTS:
        write(SERVED / f"UI/Icon/ui_Icon_Vault{number:02}.png.svg",
              vault_body(number) + vault_door(number) + vault_wheel(number), size=(256, 256))
        write_json(effects / f"fx_vault_drop_{number:02}.prefab", vault_drop(number))
        write_json(effects / f"fx_vault_unlock_{number:02}.prefab", vault_unlock(number))
        write(effects / f"vault_{number:02}_wheel.png.svg", vault_wheel(number), size=(512, 512))
        # With room for the open door.
        for part, body in (("inside", vault_body(number) + vault_inside()), ("door", vault_door(number)),
                           ("open_door", open_door(number))):
            write(effects / f"vault_{number:02}_{part}.png.svg", moved("translate(32 0)", body), (192, 128), (768, 512))

    for index, gang in enumerate(sorted(folder.name for folder in (SERVED / "Actors").glob("ch_*"))):
        _, number, code = gang.split("_")
        write_json(SERVED / f"CameraEvent/ActorsEvent/{gang}/ch_cam_cm_{number}_anim_win_top_{code}01.prefab",
                   camera_work(STYLES[index % len(STYLES)], 1 if index % 2 else -1))
        write_json(SERVED / f"Actors/{gang}/{gang}_UIEventSettings.asset",
                   {"class": "UIEventSettings", "battleResult": {"mvpNameShowTiming": CUTS[1]}})


if __name__ == "__main__":
    main()
