"""Turns things and their places into the files of a stage: meshes, templates, colliders and the scenes of a battle."""

import json
import tempfile
from collections import defaultdict
from contextlib import contextmanager
from dataclasses import dataclass, field
from pathlib import Path

from mesh import Mesh, add, rectangle, turned
from stage_plan import Plan

SERVED = Path(__file__).resolve().parents[2] / "content/served"
FENCE_LAYER = "Character Obstacle"  # stops feet, but no shots
SHIELD_LAYER = "Weapon Obstacle"  # stops shots, but no feet. A wall of both layers lets the camera pass
TOON = "@Materials/Toon.mat"
OBSTACLE = "@Materials/Obstacle.mat"  # gives way to the camera, with its children
KNEE = 0.4  # metres: what is lower, as the ground, hides nobody
# A player's capsule has no way to step up, so stages have slopes instead of steps, and paths take next to none.
WALKER = {"layers": ["Default", FENCE_LAYER], "stepHeight": 0.1, "steepestSlope": 26}


@dataclass
class Thing:
    """What can be placed many times for the price of one mesh. It stands on its origin and faces -z."""

    name: str
    mesh: Mesh = None
    casts_shadows: bool = True
    colliders: list = field(default_factory=list)
    parts: list = field(default_factory=list)  # (thing, position, yaw); only their looks count
    posts: list = field(default_factory=list)  # (thing, position): see stand_on
    awnings: list = field(default_factory=list)  # (thing, position, yaw): see hang
    solids: list = field(default_factory=list)  # (low, high) around each solid collider
    far: Mesh = None  # how it looks from a distant block; without it, it is not drawn there
    map_color: str = None  # without it, it is not on the minimap

    def box(self, low, high, surface, layer=None, **components):
        fields = {"center": [(a + b) / 2 for a, b in zip(low, high)], "size": [b - a for a, b in zip(low, high)]}
        return self._collider("BoxCollider", fields, [low, high], surface, layer, components)

    def post(self, radius, height, surface, x=0, layer=None, **components):
        fields = {"center": [x, height / 2, 0], "radius": radius, "height": height + 2 * radius}
        return self._collider("CapsuleCollider", fields, [(x - radius, 0, -radius), (x + radius, height, radius)], surface, layer, components)

    def hull(self, points, surface, **components):
        return self._collider("MeshCollider", {"points": points}, points, surface, None, components)

    def kerb(self, area, bottom, top, surface):
        """A slab over `area` (west, south, east, north) whose sides slope outwards."""
        west, south, east, north = area
        run = 3.5 * (top - bottom)
        foot = rectangle(west - run, south - run, east + run, north + run)
        return self.hull([(x, top, z) for x, z in rectangle(*area)] + [(x, bottom, z) for x, z in foot], surface)

    def gimmick(self, kind, position, size, yaw=0):
        """A trigger that stands on `position`. Players cross it along its z axis."""
        self.colliders.append({"gimmick": kind, "at": position, "yaw": yaw, "size": size})
        return self

    def add(self, part, position=(0, 0, 0), yaw=0):
        self.parts.append((part, position, yaw))
        return self

    def stand_on(self, post, *positions):
        """Places the post there with this thing, but as a thing of its own with its colliders."""
        self.posts += [(post, position) for position in positions]
        return self

    def hang(self, awning, position=(0, 0, 0), yaw=0):
        """As `add`, but before the camera the awning gives way alone, and this thing stays. Things share its mesh."""
        self.awnings.append((awning, position, yaw))
        return self

    def all_awnings(self):
        """Its own and those of its parts."""
        yield from self.awnings
        for part, position, yaw in self.parts:
            for awning, place, turn in part.all_awnings():
                yield awning, add(position, turned(place, (0, yaw, 0))), yaw + turn

    def plain_from_afar(self, color):
        """On the minimap and from a distance it is its solid boxes in one colour."""
        self.map_color, self.far = color, Mesh().paint(color)
        for low, high in self.solids:
            self.far.box(low, high, "-y")
        return self

    @property
    def drawn_by(self):
        """The object of its prefab that draws it; the root has no name."""
        return "" if self.casts_shadows else "Trim"

    def merged(self, drawn_by):
        """One mesh of those of it and its parts that this object draws."""
        mesh = Mesh()
        if self.mesh and self.drawn_by == drawn_by:
            mesh.include(self.mesh)
        for part, position, yaw in self.parts:
            with mesh.at(position, turn=(0, yaw, 0)):
                mesh.include(part.merged(drawn_by))
        return mesh

    def _collider(self, kind, fields, points, surface, layer=None, components=None):
        node = {"components": {kind: {**fields, "material": f"@Physics/Stage_{surface}.physmat"}, **(components or {})}}
        self.colliders.append({**node, "layer": layer} if layer else node)
        self.solids.append((tuple(map(min, *points)), tuple(map(max, *points))))
        return self


def _rounded(value):
    if isinstance(value, dict):
        return {key: _rounded(each) for key, each in value.items()}
    if isinstance(value, (list, tuple)):
        return [_rounded(each) for each in value]
    if isinstance(value, float):
        return round(value) if round(value, 3) == round(value) else round(value, 3)
    return value


def pose(position, yaw=0):
    return {**({"position": position} if any(position) else {}), **({"rotation": [0, yaw % 360, 0]} if yaw % 360 else {})}


class Output:
    """The files of one folder of served content. The script owns the folder."""

    def __init__(self, group, folder):
        self.target = SERVED / group / folder
        self.folder = folder
        self._fresh = tempfile.TemporaryDirectory()

    def asset(self, name):
        return f"@{self.folder}/{name}"

    def text(self, name, text):
        (Path(self._fresh.name) / name).write_text(text)
        return self.asset(name)

    def record(self, name, children=None, **members):
        def compact(value):
            return json.dumps(_rounded(value), separators=(",", ":"), ensure_ascii=False).replace(',{"name":', ',\n{"name":')

        parts = [f'"{key}":{compact(value)}' for key, value in members.items()]
        if children:
            parts.append('"children":[\n' + ",\n".join(compact(child) for child in children) + "\n]")
        return self.text(name, f"// Made by a script: change that, not this.\n{{{','.join(parts)}}}\n")

    def renderer(self, name, mesh, material=TOON, casts_shadows=True):
        """Writes the mesh, and returns the components that draw it."""
        mesh.write(Path(self._fresh.name) / f"{name}.mesh")
        return {"MeshRenderer": {"mesh": self.asset(f"{name}.mesh"), "materials": [material], "castsShadows": casts_shadows}}

    def finish(self):
        """Brings the folder up to date."""
        wanted = {file.name: file.read_bytes() for file in Path(self._fresh.name).iterdir()}
        self._fresh.cleanup()
        present = {file.name: file.read_bytes() for file in self.target.glob("*")}
        stale = sorted(name for name in {*wanted, *present} if wanted.get(name) != present.get(name))
        self.target.mkdir(parents=True, exist_ok=True)
        for name in stale:
            (self.target / name).write_bytes(wanted[name]) if name in wanted else (self.target / name).unlink()


class Stage:
    """Collects what a script places. With a `block_size`, what is seen is cut into square blocks that are streamed."""

    def __init__(self, folder, scene_name, size, origin=(0, 0, 0), block_size=None):
        self.output = Output("stage", folder)
        self.scene_name = scene_name
        self.origin = origin
        self.plan = Plan(size)
        self.settings = {"size": size}  # the fields of its StageSettings
        self.scenery = []  # objects that are always there to be seen, written by hand
        self._block_size = block_size
        self._things = {}
        self._blocks = defaultdict(list)  # (column, row): [(thing, position, yaw)]
        self._colliders = []
        self._markers = []
        self._space = ((0, 0, 0), 0)

    @contextmanager
    def at(self, position, yaw=0):
        outer, self._space = self._space, self.in_stage(position, yaw)
        yield
        self._space = outer

    def in_stage(self, position, yaw=0):
        offset, turn = self._space
        return add(offset, turned(position, (0, turn, 0))), turn + yaw

    def is_free(self, position, radius):
        x, _, z = self.in_stage(position)[0]
        return self.plan.is_free(x, z, radius)

    def place(self, thing, position=(0, 0, 0), yaw=0, is_streamed=True):
        for named in (thing, *(awning for awning, *_ in thing.all_awnings())):
            if self._things.setdefault(named.name, named) is not named:
                raise ValueError(f"two things are called {named.name}")
        with self.at(position, yaw):
            self._colliders += [self._collider_node(thing, collider) for collider in thing.colliders]
            for post, place in thing.posts:
                self.place(post, place, is_streamed=is_streamed)
        position, yaw = self.in_stage(position, yaw)
        self.plan.add(thing, position, yaw)
        if not (thing.mesh or thing.parts):
            return
        if self._block_size and is_streamed:
            self._blocks[round(position[0] / self._block_size), round(position[2] / self._block_size)].append((thing, position, yaw))
        else:
            self.scenery.append(self._instance(thing, position, yaw))

    def mark(self, name, position, yaw=0, components=None, **members):
        """Adds an object to the placement scene, and returns the path by which others refer to it."""
        name = f"{name}{len(self._markers)}"
        self._markers.append({"name": name, **pose(*self.in_stage(position, yaw)), "components": components or {}, **members})
        return f"Markers/{name}"

    def daylight(self, sun_yaw=38, fog_density=0.0045):
        sky = self.output.record("Sky.mat", shader="@Shaders/Sky.shader",
                                 properties={"_ZenithColor": "#3a5fe0", "_MiddleColor": "#7cc4f7", "_CloudColor": "#fff3e4"})
        light = {"color": "#ffe2b0", "intensity": 0.85, "shadowDistance": 32, "shadowResolution": 1536}
        environment = {"ambientSky": "#b2b0ea", "ambientGround": "#bc9cbc", "sky": sky,
                       "fogColor": "#ffc4cc", "fogDensity": fog_density, "fogStart": 20}
        self.scenery += [{"name": "Sun", "rotation": [46, sun_yaw, 0], "components": {"Light": light}},
                         {"name": "Air", "components": {"Environment": environment, "InkLines": {}}},
                         {"name": "Global Volume", "components": {"Volume": {"profile": {"Bloom": {"intensity": 0.6, "threshold": 0.95}}},
                                                          "ApplyVolumeQualityLevelSettings": {}}}]

    def main(self):
        output = self.output
        for thing in self._things.values():
            self._write_thing(thing)
        if self._blocks:
            self._write_blocks()
        looks = {"template": output.record("Looks.prefab", self.scenery, position=self.origin)}
        colliders = {"template": output.record("Colliders.prefab", self._colliders, position=self.origin)}
        output.record("Ways.pathsource", scene=f"{output.folder}/Colliders.prefab", walker=WALKER)
        # A battle loads either the first scene, or the second and the third; a server only the third. All load the last.
        output.record(f"{self.scene_name}.scene", [looks, colliders])
        output.record(f"{self.scene_name}_proxy.scene", [looks])
        output.record(f"{self.scene_name}_collision.scene", [colliders])
        output.record(f"{self.scene_name}_placement.scene", [
            {"name": "Stage", "components": {"Stage": {"stageSettings": self._write_settings()}}},
            {"name": "Ways", "components": {"PathSurface": {"mesh": output.asset("Ways.paths")}}},
            {"name": "Markers", "position": self.origin, "children": self._markers},
        ])
        output.finish()

    def _instance(self, thing, position, yaw):
        return {"template": self.output.asset(f"{thing.name}.prefab"), **pose(position, yaw)}

    def _collider_node(self, thing, collider):
        if "gimmick" not in collider:
            return {"name": thing.name, **pose(*self._space), **collider}
        name, size = f"{collider['gimmick']}{len(self._colliders)}_{thing.colliders.index(collider)}", collider["size"]
        return {"name": name, "layer": "Battle Area", **pose(*self.in_stage(collider["at"], collider["yaw"])), "components": {
            "BoxCollider": {"center": [0, size[1] / 2, 0], "size": size, "isTrigger": True},
            "CollisionChecker": {"checkLayerNames": ["Player"]},
            f"StageGimmick{collider['gimmick']}": {"collision": name}}}

    def _write_thing(self, thing):
        meshes = [(name, mesh) for name in ("", "Trim") for mesh in [thing.merged(name)] if mesh.vertices]
        material = OBSTACLE if any(mesh.top > KNEE for _, mesh in meshes) else TOON
        drawn = [(name, self.output.renderer(thing.name + name, mesh, TOON if i else material, casts_shadows=not name))
                 for i, (name, mesh) in enumerate(meshes)]
        if drawn:
            children = [{"name": name, "components": each} for name, each in drawn[1:]]
            children += [self._instance(*awning) for awning in thing.all_awnings()]
            self.output.record(f"{thing.name}.prefab", children, components=drawn[0][1])

    def _write_blocks(self):
        nodes, size = [], self._block_size
        for (column, row), placed in sorted(self._blocks.items()):
            name, far = f"{self.scene_name}_block_{column}_{row}".replace("-", "m"), Mesh()
            for thing, position, yaw in placed:
                if thing.far:
                    with far.at(position, turn=(0, yaw, 0)):
                        far.include(thing.far)
            twin = self.output.renderer(f"{name}_hlod", far, casts_shadows=False) if far.vertices else {}
            root = {"name": name, "active": False, "position": self.origin}
            self.output.record(f"{name}.scene", [{**root, "children": [self._instance(*each) for each in placed]}])
            self.output.record(f"{name}_hlod.scene", [{**root, "components": twin}])
            bounds = {"center": add(self.origin, (column * size, 8, row * size)), "size": [size, 20, size]}
            nodes.append({"name": name, "bounds": bounds, "hasObjects": True})
        tree = self.output.record("Blocks.asset", **{"class": "BoundingVolumeNodeData"}, rootNodes=nodes)
        runtime = {"boundingVolumeNodeData": tree, "detailUpDistanceScale": 2.3, "detailDownDistanceOffset": 8}
        self.scenery.append({"name": "Blocks", "components": {"SceneOptimizationRuntime": runtime}})

    def _write_settings(self):
        self.output.text("Minimap.png.svg", self.plan.minimap())
        centre = add(self.origin, (self.plan.centre[0], 0, self.plan.centre[1]))
        settings = {"class": "StageSettings", "mapScaleRateByZoomMode": 2.5, "mapCenterPositionOffset": [-centre[0], -centre[2]],
                    "spriteMap": self.output.record("Minimap.sprite", picture=self.output.asset("Minimap.png")), **self.settings}
        if not any(centre):  # the tactical grid always lies around the origin
            settings["tpBaseLayer"] = self.plan.tactical_points()
        return self.output.record("StageSettings.asset", **settings)
