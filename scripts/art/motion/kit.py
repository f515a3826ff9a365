"""What a file in kits/ says about one gang. docs/animation.md has the recipe."""

from collections import namedtuple
from dataclasses import dataclass, field

from figure.posing import Pose

from .holds import Hold

# A weapon model of the part "A" or "B", below a node of this name on this bone.
Mount = namedtuple("Mount", "identifier bone kind")
# A node of the actor's template, which the server's bodies have too. The parent is a bone, or a node named earlier.
Node = namedtuple("Node", "parent position scale components", defaults=[(0, 0, 0), 1, {}])
IN_RIGHT_HAND = Mount("weapon_0", "weapon_Right", "A")


def with_events(clip, *events):
    return clip._replace(events=[*clip.events, *events])


def during(effect, bone, *states):
    """For `motion_effects`: a lasting effect that shows on this bone in these states, and faces as the figure does."""
    return {"EffectName": effect, "BoneName": bone, "AnimationNames": list(states), "FixRotation": True}


@dataclass(frozen=True)
class Kit:
    name: str  # "ch_001_gl"
    hold: Hold
    stand: Pose
    # By name. One that is named like a common clip takes its place; others are for `states`.
    clips: dict = field(default_factory=dict)
    # With either of these, the gang gets a controller of its own: see controller.controller.
    states: tuple = ()
    entries: dict = field(default_factory=dict)

    mounts: tuple = (IN_RIGHT_HAND,)
    combines: tuple = (False, True)  # whether the weapon parts A and B are skinned, and so join the body's mesh
    nodes: dict = field(default_factory=dict)
    muzzle: tuple = ("weapon_Right", (0, 0.105, 0.27))  # a bone, and the offset from it
    tracer: str = "Fx/fx_handgun_00/fx_handgun_00_bullet"
    muzzle_flash: str = "Fx/fx_handgun_00/fx_handgun_00_muzzle"
    sounds: dict = field(default_factory=dict)  # other paths for those that common clips name; "" for silence
    motion_effects: tuple = ()  # records of the MotionEffectAsset
    actor: dict = field(default_factory=dict)  # further fields of the Actor

    @property
    def is_enemy(self):
        return not self.name.startswith("ch_")

    @property
    def fx_folder(self):
        return f"Fx/fx_ch_{self.name[-2:]}_00/"
