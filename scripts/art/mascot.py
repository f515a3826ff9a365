#!/usr/bin/env python3
"""Makes the raccoon that keeps a gang company in the lobby. It faces z, and its tail is a mesh of its own, which wags."""

import math

from mesh import Mesh
from stage import Output

FUR, DARK, CREAM, INK, PINK, YELLOW, WHITE = "#aaa3c6", "#4a4466", "#fff0d8", "#16101f", "#ff3d8b", "#ffdb2e", "#ffffff"
output = Output("default", "Actors/Mascot")


def both(mesh, make):
    """Makes the right half, and its mirror image."""
    for side in (1, -1):
        with mesh.at(scale=(side, 1, 1)):
            make()


def head(mesh):
    mesh.paint(FUR).ball((0, 0, 0), (0.215, 0.17, 0.165), 16)

    def half():
        mesh.paint(FUR).ball((0.15, -0.05, 0.01), (0.1, 0.07, 0.09), 8)  # the cheek's tuft
        with mesh.at((0.135, 0.15, -0.01), turn=(0, 0, -24)):
            mesh.paint(FUR).ball((0, 0, 0), (0.062, 0.085, 0.035), 10)
            mesh.paint(PINK).ball((0, -0.01, 0.022), (0.036, 0.055, 0.02), 8)
        with mesh.at((0.085, 0.005, 0.118), turn=(0, 28, -18)):
            mesh.paint(INK).ball((0, 0, 0), (0.085, 0.056, 0.045), 12)
            mesh.paint(WHITE).ball((-0.008, 0.008, 0.03), (0.036, 0.036, 0.024), 10)
            mesh.paint(INK).ball((-0.014, 0.008, 0.05), (0.017, 0.022, 0.012), 8)

    both(mesh, half)
    mesh.paint(CREAM).ball((0, -0.06, 0.145), (0.07, 0.05, 0.06), 12)
    mesh.paint(INK).ball((0, -0.035, 0.2), (0.026, 0.018, 0.02), 8)
    with mesh.at((0, 0.09, -0.01), turn=(-8, 0, 6)):
        mesh.paint(PINK).lathe([(0.168, 0), (0.162, 0.05), (0.12, 0.105), (0.05, 0.13), (0, 0.133)], 16)
        mesh.paint(YELLOW).lathe([(0.176, -0.012), (0.176, 0.014)], 16)
        with mesh.at((0, 0, 0.15), scale=(1, 1, 0.9)):
            mesh.ball((0, 0, 0.03), (0.13, 0.014, 0.1), 12)


def body():
    mesh = Mesh().paint(FUR).lathe(
        [(0, 0.07), (0.11, 0.08), (0.17, 0.16), (0.18, 0.25), (0.145, 0.36), (0.09, 0.45), (0, 0.49)], 16)
    mesh.paint(CREAM).ball((0, 0.235, 0.055), (0.125, 0.135, 0.14), 14)
    mesh.paint(PINK).lathe([(0.105, 0.415), (0.125, 0.43), (0.105, 0.455)], 14)  # a scarf

    def limbs():
        mesh.paint(DARK).ball((0.085, 0.045, 0.05), (0.062, 0.045, 0.1), 10)
        with mesh.at((0.15, 0.33, 0.03), turn=(18, 0, 34)):
            mesh.paint(FUR).ball((0, -0.07, 0), (0.045, 0.1, 0.045), 10)
            mesh.paint(DARK).ball((0, -0.165, 0.01), (0.042, 0.045, 0.045), 10)

    both(mesh, limbs)
    with mesh.at((0, 0.6, 0.02)):
        head(mesh)
    return mesh


def tail():
    """From its root at the origin, backwards and up."""
    mesh = Mesh()
    for i in range(7):
        bend = math.radians(i * 17)
        with mesh.at((0, 0.05 + 0.3 * (1 - math.cos(bend)), -0.05 - 0.28 * math.sin(bend)), turn=(90 - i * 17, 0, 0)):
            mesh.paint(DARK if i % 2 else FUR).ball((0, 0, 0), (0.075 + 0.004 * i if i < 6 else 0.06, 0.07, 0.075), 10)
    return mesh


def wag():
    """The body breathes, and the tail swings."""
    return {"layers": [{"states": [{"name": "idle", "clip": {
        "length": 1.6, "loop": True,
        "tracks": {"Body": {"scale": [[0, [1, 1, 1]], [0.8, [1.02, 0.97, 1.02]], [1.6, [1, 1, 1]]]},
                   "Tail": {"rotation": [[0, [0, -22, 0]], [0.8, [0, 22, 0]], [1.6, [0, -22, 0]]]}}}}]}]}


if __name__ == "__main__":
    parts = [{"name": name, **place, "components": output.renderer(name, mesh)} for name, mesh, place in
             [("Body", body(), {}), ("Tail", tail(), {"position": [0, 0.1, -0.13]})]]
    parts.append({"template": "@Actors/Common/shadow_effect.prefab", "name": "Shadow", "scale": [0.7, 1, 0.7]})
    output.record("mascot_home.prefab", parts, position=[1.36, 0, 2.4], rotation=[0, 207, 0], components={"Animator": {"controller": wag()}})
    output.finish()
