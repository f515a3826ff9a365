"""Turns things and their places into the files of a stage: meshes, templates, colliders and the scenes of a battle."""

import json
import sys
import tempfile
from contextlib import contextmanager
from dataclasses import dataclass, field
from pathlib import Path

from mesh import Mesh, add, turned

STAGES = Path(__file__).resolve().parents[2] / "content/served/stage"
FENCE_LAYER = "Character Obstacle"  # stops feet, but no shots


@dataclass
class Thing:
    """What can be placed many times for the price of one mesh. It stands on its origin and faces -z."""

    name: str
    mesh: Mesh = None
    casts_shadows: bool = True
    colliders: list = field(default_factory=list)
    parts: list = field(default_factory=list)  # (thing, position, yaw); only their looks count

    def box(self, low, high, surface, layer=None):
        fields = {"center": [(a + b) / 2 for a, b in zip(low, high)], "size": [b - a for a, b in zip(low, high)]}
        return self._collider("BoxCollider", fields, surface, layer)

    def post(self, radius, height, surface):
        return self._collider("CapsuleCollider", {"center": [0, height / 2, 0], "radius": radius, "height": height + 2 * radius}, surface)

    def hull(self, points, surface):
        return self._collider("MeshCollider", {"points": points}, surface)

    def add(self, part, position=(0, 0, 0), yaw=0):
        self.parts.append((part, position, yaw))
        return self

    def _collider(self, kind, fields, surface, layer=None):
        node = {"components": {kind: {**fields, "material": f"@Physics/Stage_{surface}.physmat"}}}
        self.colliders.append({**node, "layer": layer} if layer else node)
        return self


def _rounded(value):
    if isinstance(value, dict):
        return {key: _rounded(each) for key, each in value.items()}
    if isinstance(value, (list, tuple)):
        return [_rounded(each) for each in value]
    if isinstance(value, float):
        return round(value) if round(value, 3) == round(value) else round(value, 3)
    return value


def _pose(position, yaw):
    return {**({"position": position} if any(position) else {}), **({"rotation": [0, yaw % 360, 0]} if yaw % 360 else {})}


class Stage:
    def __init__(self, folder, scene_name, origin):
        self.folder = folder
        self.scene_name = scene_name
        self.origin = origin
        self.air = []  # the objects of light and weather
        self.records = {}  # file name: JSON
        self._things = {}
        self._looks = []
        self._colliders = []
        self._markers = []
        self._space = ((0, 0, 0), 0)

    def asset(self, name):
        return f"@{self.folder}/{name}"

    @contextmanager
    def at(self, position, yaw=0):
        outer, self._space = self._space, self._in_stage(position, yaw)
        yield
        self._space = outer

    def place(self, thing, position=(0, 0, 0), yaw=0):
        pose = _pose(*self._in_stage(position, yaw))
        self._looks.append({**self._instance(thing), **pose})
        self._colliders += [{"name": thing.name, **pose, **collider} for collider in thing.colliders]

    def mark(self, name, position, yaw=0, components=None):
        """An object of the placement scene."""
        self._markers.append({"name": name, **_pose(*self._in_stage(position, yaw)), **({"components": components} if components else {})})

    def main(self):
        """Writes the stage; with --check, only tells whether its files are what would be written."""
        target = STAGES / self.folder
        with tempfile.TemporaryDirectory() as fresh:
            self._write(Path(fresh))
            wanted = {file.name: file.read_bytes() for file in Path(fresh).iterdir()}
        present = {file.name: file.read_bytes() for file in target.glob("*")}
        stale = sorted(name for name in {*wanted, *present} if wanted.get(name) != present.get(name))
        if "--check" in sys.argv:
            sys.exit(f"Run {sys.argv[0]}: these are not what it makes: {', '.join(stale)}" if stale else 0)
        target.mkdir(parents=True, exist_ok=True)
        for name in stale:
            (target / name).write_bytes(wanted[name]) if name in wanted else (target / name).unlink()

    def _in_stage(self, position, yaw):
        offset, turn = self._space
        return add(offset, turned(position, (0, turn, 0))), turn + yaw

    def _instance(self, thing):
        self._things[thing.name] = thing
        for part, _, _ in thing.parts:
            self._instance(part)
        return {"template": self.asset(f"{thing.name}.prefab")}

    def _write(self, folder):
        def write(name, children=None, **members):
            parts = [f'"{key}":{compact(value)}' for key, value in members.items()]
            if children:
                parts.append('"children":[\n' + ",\n".join(compact(child) for child in children) + "\n]")
            (folder / name).write_text(f"// Made by a script: change that, not this.\n{{{','.join(parts)}}}\n")

        def compact(value):
            return json.dumps(_rounded(value), separators=(",", ":"))

        for thing in list(self._things.values()):
            components = {}
            if thing.mesh:
                thing.mesh.write(folder / f"{thing.name}.mesh")
                components["MeshRenderer"] = {"mesh": self.asset(f"{thing.name}.mesh"), "materials": ["@Materials/Toon.mat"],
                                              "castsShadows": thing.casts_shadows}
            parts = [{**self._instance(part), **_pose(position, yaw)} for part, position, yaw in thing.parts]
            write(f"{thing.name}.prefab", parts, components=components)
        for name, record in self.records.items():
            write(name, **record)

        write("Looks.prefab", self.air + self._looks, position=self.origin)
        write("Colliders.prefab", self._colliders, position=self.origin)
        write("Ways.pathsource", scene=f"{self.folder}/Colliders.prefab", walker={"layers": ["Default", FENCE_LAYER]})
        looks, colliders = ({"template": self.asset(f"{name}.prefab")} for name in ("Looks", "Colliders"))
        # A battle loads either the first scene, or the second and the third; a server only the third. All load the last.
        write(f"{self.scene_name}.scene", [looks, colliders])
        write(f"{self.scene_name}_proxy.scene", [looks])
        write(f"{self.scene_name}_collision.scene", [colliders])
        write(f"{self.scene_name}_placement.scene", [
            {"name": "Ways", "components": {"PathSurface": {"mesh": self.asset("Ways.paths")}}},
            {"name": "Markers", "position": self.origin, "children": self._markers},
        ])
