#!/usr/bin/env python3
"""Makes the effects, the models and the spawned objects of the kits: what the files of kit_looks/ describe. See docs/gangs.md."""

import importlib
import pkgutil

import kit_looks
from effects import SERVED, derived, save
from figure.sculpt import Part
from kit_looks import VOLT, bolts, emma

SCRIPT = "kit_objects.py"


def main():
    for module in pkgutil.iter_modules(kit_looks.__path__):
        gang = importlib.import_module(f"kit_looks.{module.name}")
        for name, effect in gang.effects():
            save(f"Fx/fx_ch_{gang.CODE}_00/{name}", effect, SCRIPT)
        for name, template in getattr(gang, "spawned_objects", tuple)():
            save(f"Bullet/{name}", template, SCRIPT)
        for name, mesh in getattr(gang, "meshes", tuple)():
            # Where model() and toon_model() look for it.
            mesh.write(SERVED / ("Bullet/Meshes" if isinstance(mesh, Part) else "Bullet") / f"{name}.mesh")

    save("Fx/battle_common/fx_grenade_orbit", emma.grenade_orbit(), SCRIPT)
    stungun = bolts(0.7, [0.4, 0.7], at=[0, 1, 0], rate=18)
    save("Fx/fx_elite_00/fx_elite_stungun", derived("base/aura", VOLT, None, stungun), SCRIPT)


if __name__ == "__main__":
    main()
