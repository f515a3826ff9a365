"""What a file in gangs/ tells of its gang."""

from collections import namedtuple
from dataclasses import dataclass
from typing import Callable

from .face import Face

# Factors on the common body. The skeleton is the same for all, so a build is a matter of girth alone.
Build = namedtuple("Build", "head chest waist hips upper_arm forearm hands thigh calf feet", defaults=[1] * 10)
# `glow` is for lamps and energy.
Colours = namedtuple("Colours", "hair streak main trim inner legs shoes glow")
# Each is a function that models into a Part.
Outfit = namedtuple("Outfit", "head top bottom")


@dataclass(frozen=True)
class Gang:
    id: int
    code: str
    name: str
    build: Build
    face: Face
    marks: Callable  # what else the face has: paint, a beard, glasses
    day: Outfit
    night: Outfit
    colours: tuple  # of the day outfit, of its second colouring, and of the night outfit
    pendant: list  # the outline of what hangs on its gold chain
    weapon_a: Callable = None
    weapon_b: Callable = None
    holds: tuple = (("wpA", "weapon_Right"),)  # which rigid weapon a ready-dressed figure has on which bone
    hidden_bones: tuple = ()  # which its actor keeps at scale 0 until they are needed
    ready_dressed: tuple = ()  # the (name, look) of its templates in Actors/Figures

    @property
    def folder(self):
        return f"ch_{self.id:03}_{self.code}"
