#!/usr/bin/env python3
"""Makes the plain shapes in content/builtin/Meshes, each one metre across."""

from pathlib import Path

from mesh import Mesh, rectangle

FOLDER = Path(__file__).resolve().parents[2] / "content/builtin/Meshes"

Mesh().box((-0.5,) * 3, (0.5,) * 3).write(FOLDER / "Cube.mesh")
Mesh().flat(rectangle(-0.5, -0.5, 0.5, 0.5), uvs=rectangle(0, 0, 1, 1)).write(FOLDER / "Quad.mesh")
Mesh().ball((0, 0, 0), 0.5, sides=16).write(FOLDER / "Sphere.mesh")
Mesh().cylinder(0.5, -0.5, 0.5, sides=16).write(FOLDER / "Cylinder.mesh")
