#!/usr/bin/env python3
"""Makes the films of the gacha's draws, which GachaStage plays: a gang member walks on, fires a revolver at the sky, and
the cards' bullets fall; or a new gang member drops in."""

import json

from effects import (FADE, GOLD, SERVED, SWELL, UP, WHITE, cone, drawn, node, particles, pow_star, puffs, ring, save, sparks, sphere, timed,
                     trail, twinkles)
from mesh import Mesh, circle
from results import animation, camera_arm, camera_tracks
from skill_events import EVENTS, INK, backdrop, played, shot, sunburst

SCRIPT = "gacha_films.py"
HOME = "CameraEvent/HomeEvent"
# By the level of the build-up: the metal, and its shade.
METALS = (("#e39a5c", "#a85c2c"), ("#eef2fa", "#9aa6c4"), (GOLD, "#d98a00"))
RAY_COLORS = "#ff5c9d", "#4dc3ff", GOLD
FALL_SECONDS = 0.4
CUT_IN = 1.15, 1.8  # from and to
CUT_IN_SECONDS = 0.65
CUT_IN_UI = f"{HOME}/ev_cm_home_Barrett_get_all_BC_CutIn_UI"
TOON = "@Materials/Toon.mat"
DUSK = {"shader": "@Shaders/Sky.shader", "properties": {"_ZenithColor": "#2a1656", "_MiddleColor": "#8a3f9e", "_CloudColor": "#ff9ac4a0",
                                                        "_SunColor": "#ffd98a"}}


def revolver(metal, shade):
    """Its barrel points up, and its muzzle is 0.85 m above the middle of the drum."""
    mesh = Mesh()
    with mesh.at(turn=(0, 0, 90)):  # drawn as it lies, with the barrel along x
        mesh.paint(metal, glow=0.25).prism([(-0.2, -0.09), (-0.22, 0.12), (-0.12, 0.19), (0.2, 0.19), (0.22, -0.05), (0.04, -0.1)], -0.05, 0.05)
        mesh.paint("#5b3220").prism([(-0.4, -0.36), (-0.21, 0.05), (-0.03, -0.08), (-0.2, -0.46)], -0.055, 0.055)
        mesh.paint(shade).prism([(-0.3, 0.16), (-0.27, 0.27), (-0.2, 0.2), (-0.17, 0.12)], -0.025, 0.025)
        mesh.paint(INK).beam((0.02, -0.1, 0), (0.0, -0.2, 0), 0.03).beam((0.0, -0.2, 0), (-0.14, -0.2, 0), 0.03)
        mesh.paint(shade, glow=0.2).box((0.18, 0.165, -0.022), (0.8, 0.2, 0.022))
        with mesh.at((0, 0.11, 0), turn=(0, 0, -90)):
            mesh.paint(metal, glow=0.3).cylinder(0.062, 0.18, 0.78, 12)
            mesh.paint(shade, glow=0.2).cylinder(0.078, 0.74, 0.85, 12)
            mesh.paint(INK).cylinder(0.045, 0.84, 0.853, 12)
        with mesh.at((0, 0.05, 0), turn=(0, 0, -90)):
            mesh.paint(shade, glow=0.2).cylinder(0.14, -0.13, 0.13, 12)
            for x, z in circle(0.142, 6):
                mesh.paint(INK).ball((x, 0.03, z), (0.025, 0.09, 0.025), 6)
    return mesh


def bullet(metal, shade):
    """It falls with its tip first."""
    mesh = Mesh()
    mesh.paint(metal, glow=0.4).lathe([(0, -0.42), (0.07, -0.37), (0.13, -0.24), (0.15, -0.08), (0.15, -0.08), (0.15, 0)], 14)
    mesh.paint(shade, glow=0.3).lathe([(0.17, 0), (0.17, 0), (0.17, 0.3), (0.17, 0.3), (0.13, 0.33), (0.19, 0.36), (0.19, 0.36), (0.19, 0.41),
                                       (0.19, 0.41), (0, 0.41)], 14)
    return mesh


def ground():
    """Rays in the dusk, which meet where the gang stands."""
    mesh, rim = Mesh(), circle(26, 36)
    for i, corner in enumerate(rim):
        mesh.paint("#5a3d8a" if i % 2 else "#6d4aa3").floor([(0, 0), rim[i - 1], corner])
    return mesh


def stage(tracks, markers, children, **fields):
    """Its own light and air, since the street's are off. The last picture stays."""
    calls = [{"type": "CallMarker", "time": time, "function": function} for time, function in markers]
    director = {"playOnAwake": False, "wrapMode": "Hold",
                "timeline": {"tracks": [animation(tracks), {"type": "MarkerTrack", "markers": calls}]}}
    air = {"ambientSky": "#a99be8", "ambientGround": "#a06a9c", "sky": f"@{HOME}/Dusk.mat", "fogColor": "#ff7aa8", "fogDensity": 0.012, "fogStart": 7}
    return {"components": {"GachaStage": {"film": ".", "mark": "Mark", **fields}, "PlayableDirector": director}, "children": [
        node("Sun", {"Light": {"color": "#ffeed0", "shadowDistance": 12}}, rotation=[38, 205, 0]),
        node("Air", {"Environment": air, "InkLines": {}}),
        node("Glow", {"Volume": {"profile": {"Bloom": {"intensity": 0.6, "threshold": 0.95}}}, "ApplyVolumeQualityLevelSettings": {}}),
        node("Ground", drawn(f"@{HOME}/Ground.mesh", TOON)), node("Mark"), camera_arm(), *children]}


def rays(mesh, **pose):
    return node("Rays", {**drawn(mesh, TOON), "UpdateRotation": {"torque": [0, 0, 14]}}, rotation=[0, 180, 0], **pose)


def bullet_film():
    """The revolver drops from the sky, spins, and fires up there. In the last shot the cards' bullets fall."""
    (start, seen), caught, fired, end = CUT_IN, 2.15, 2.42, 2.8
    shots = (((0.95, -8, -24, -7, 4.4), (1.05, -9, -10, -3, 3.2)), ((2, -17, 22, 6, 5), (2.25, -18, 12, 3, 4.6)),
             ((1.5, 1, 0, 0, 6.2), (1.5, 1, 0, 0, 6)))
    gun = {"position.y": [[0, 9], [seen, 9], [caught, 2.75, "OutBack"], [fired, 2.75], [2.47, 2.45, "Out"], [2.72, 2.75]],
           "active": [[0, False], [seen, True], [end, False]],
           "rotation": [*([round(seen + (caught - seen) * i / 6, 3), [0, 0, 120 * i]] for i in range(7)), [fired, [0, 0, 0]], [2.48, [0, 0, 16], "Out"],
                        [2.72, [0, 0, 0]]]}
    tracks = {**camera_tracks(shots, (0, seen, end, end + 0.15)), "CutIn": {"active": [[0, False], [start, True], [seen, False]]},
              **{f"Level{number}/Gun": gun for number in (1, 2, 3)}, "Shot": {"active": [[0, False], [fired, True], [end + 0.1, False]]},
              "Mark": {"position": [[0, [0, 0, -1.5]], [start, [0, 0, 0]], [end - 0.001, [0, 0, 0]], [end, [-1.2, 0, -0.6], "Step"]]}}
    flash = [pow_star(2.6, 0.16), ring(2.4, 0.3, "Camera"), sparks(16, [9, 18], cone(30), 0.16, (0.3, 0.5), turn=UP),
             puffs("Smoke", 6, [0.6, 0.9], [2, 4], [0.4, 0.7], colors=[WHITE])]
    levels = []
    for number in (1, 2, 3):
        glitter = [twinkles(sphere(2.4), (0.3, 0.7), at=[0, 2, -3.6], rate=10 * number)] if number > 1 else []
        levels.append(node(f"Level{number}", children=[rays(f"@{HOME}/Rays{number}.mesh", position=[0, 1.6, -5], scale=[1.5] * 3),
                                                       node("Gun", drawn(f"@{HOME}/Revolver{number}.mesh", TOON)), *glitter], active=False))
    bars = {"template": "@UI/System/Canvas.prefab", "name": "Bars", "components": {"Canvas": {"sortOrder": 50}},
            "children": [{"template": f"@{CUT_IN_UI}.prefab"}]}
    return stage(tracks, [(0, "Walk"), (start, "Cheer")],
                 [*levels, node("Shot", {"FxTint": {"color": GOLD}}, flash, position=[-0.1, 3.65, 0], active=False), node("Landing", position=[0, 0, 0.6]),
                  node("CutIn", children=[bars], active=False)],
                 levels=[f"Level{number}" for number in (1, 2, 3)], landing="Landing")


def falling_bullet(number):
    metal, _ = METALS[number - 1]
    fall = {"Bullet": {"position.y": [[0, 7], [FALL_SECONDS, 0.5]], "active": [[0, True], [FALL_SECONDS, False]]}}
    impact = [pow_star(1.6 + number, 0.22), ring(3 + number, 0.4, at=[0, 0.06, 0]), sparks(8 * number, [7, 15], sphere(), 0.14, (0.3, 0.5)),
              puffs("Dust", 8, [0.5, 0.8], [3, 5], [0.4, 0.6], colors=[WHITE])]
    if number > 1:
        impact.append(particles("Coins", "Coin", 9 * number, turn=UP, shape=cone(38, 0.2), speed=[5, 9], gravity=1.5, size=[0.24, 0.36],
                                lifetime=[0.7, 1], spin=[300, 700], look={"facing": "Tumbling"}))
    for each in impact:
        each["components"]["ParticleSystem"]["startDelay"] = FALL_SECONDS
    body = node("Bullet", {**drawn(f"@{HOME}/Bullet{number}.mesh", TOON), "TrailRenderer": trail(0.3, 0.16)}, position=[0, 7, 0], scale=[1.7] * 3)
    return timed(1.6, metal, body, *impact,
                 PlayableDirector={"timeline": {"tracks": [animation(fall)]}})


def cut_in():
    """Two bars that leave a slit for the close-up."""
    length = CUT_IN_SECONDS
    stripes = {"kind": "Stripes", "color": "#ffffff30", "spacing": 60, "thickness": 0.35, "angle": 70}

    def bar(name, y, color):
        return node(name, {"RectTransform": {"anchor": "MiddleStretch", "size": [1600, 900], "position": [0, y]},
                           "Shape": {"raycastTarget": False, "color": color, "outline": {"width": 14, "color": INK}, "pattern": stripes}})

    sweep = [[0, -2800], [0.12, 0, "OutCubic"], [length - 0.12, 0], [length, 2800, "InCubic"]]
    tracks = {"Top": {"position.x": sweep}, "Bottom": {"position.x": [[time, -x, *ease] for time, x, *ease in sweep]}}
    return {"layer": "UI", "rotation": [0, 0, 7], **played(length, tracks, "disableOnFinish", [bar("Top", 860, GOLD), bar("Bottom", -860, "#ff4f9a")],
                                                           RectTransform={})}


def gang_film(sunburst_mesh, yaw):
    """The gang drops from the sky. The last shot leaves room for the name."""
    landed = 0.75
    shots = (((1.7, -13, yaw, 5, 5), (1.1, -9, yaw / 2, 3, 4.4)), ((1.4, 4, -yaw, 8, 2.3), (1.45, 2, -yaw / 2, 5, 2.1)),
             ((1.15, -2, yaw / 2, 0, 3.8), (1.1, -2, 0, 0, 5.4)))
    tracks = {**camera_tracks(shots, (0, 1.25, 2, 2.9)),
              "Mark": {"position.y": [[0, 14], [0.35, 14], [landed, 0, "In"]]},
              "Landing": {"active": [[0, False], [landed, True], [2.2, False]]}}
    return stage(tracks, [(0, "Fly"), (landed - 0.05, "Land"), (1.2, "Pose")],
                 [rays(sunburst_mesh, position=[0, 1.3, -4.5], scale=[1.8] * 3),
                  node("Landing", children=[{"template": "@Fx/fx_gang_gacha/fx_gang_landing.prefab", "name": "Blow"}], active=False)])


def gang_landing():
    return timed(1.4, WHITE, pow_star(3.6, 0.2, at=[0, 0.3, 0]), ring(7, 0.5, at=[0, 0.06, 0]), sparks(16, [8, 15], sphere(), 0.16, (0.3, 0.5)),
                 puffs("Dust", 16, [0.7, 1.1], [6, 9], [0.5, 0.8], {"kind": "Circle", "radius": 0.4}, turn=UP, at=[0, 0.25, 0], colors=[WHITE]),
                 particles("Bills", "Bill", 26, turn=UP, at=[0, 0.4, 0], shape=cone(45, 0.5), speed=[6, 12], gravity=0.2, drag=3, turbulence=4,
                           size=[0.28, 0.4], lifetime=[0.9, 1.3], rotation=[0, 360], spin=[150, 400], colors=["#4fd070"], colorOverLife=FADE,
                           sizeOverLife=SWELL, look={"facing": "Tumbling"}))


def main():
    for number, metals in enumerate(METALS, 1):
        revolver(*metals).write(SERVED / f"{HOME}/Revolver{number}.mesh")
        bullet(*metals).write(SERVED / f"{HOME}/Bullet{number}.mesh")
        sunburst(RAY_COLORS[number - 1], reach=16).write(SERVED / f"{HOME}/Rays{number}.mesh")
        save(f"Fx/fx_bullet_gacha/fx_bullet_fall_e{number}", falling_bullet(number), SCRIPT)
    ground().write(SERVED / f"{HOME}/Ground.mesh")
    save("Fx/fx_gang_gacha/fx_gang_landing", gang_landing(), SCRIPT)
    (SERVED / f"{HOME}/Dusk.mat").write_text(f"// Made by scripts/art/{SCRIPT}\n{json.dumps(DUSK)}\n")
    save(f"{HOME}/BulletFilm", bullet_film(), SCRIPT)
    save(CUT_IN_UI, cut_in(), SCRIPT)

    for index, gang in enumerate(EVENTS):
        folder, code = f"CameraEvent/ActorsEvent/{gang}", gang[-2:]
        burst = f"@{folder}/Sunburst.mesh"
        close_up = shot("CutInCamera", 220, CUT_IN_SECONDS, "disableOnFinish", 1.32, [0, 0.1, 2.7], (-34, -16), (40, 34),
                        [backdrop(burst)])
        film = {"template": f"@{HOME}/BulletFilm.prefab",
                "children": [{"name": "CutIn", "children": [{"template": f"@{folder}/ev_cm_home_Barrett_get_{code}01_BC_CutIn_Camera.prefab"}]}]}
        save(f"{folder}/ev_cam_cm_home_Barrett_get_{code}01_A", film, SCRIPT)
        save(f"{folder}/ev_cm_home_Barrett_get_{code}01_BC_CutIn_Camera", close_up, SCRIPT)
        save(f"{folder}/ev_cam_cm_home_gang_result_{code}01_A", gang_film(burst, (24, -18, -32, 14)[index % 4]), SCRIPT)


if __name__ == "__main__":
    main()
