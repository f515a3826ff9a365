#!/usr/bin/env python3
"""Makes the effects, the models and the spawned objects of the gangs in kit_looks. See docs/gangs.md."""

from effects import SERVED, save
from kit_looks import arisa, mikado, radivi, rose, voriv


def main():
    for gang in (rose, arisa, mikado, radivi, voriv):
        for name, effect in gang.effects():
            save(f"Fx/fx_ch_{gang.CODE}_00/{name}", effect, "kit_objects.py")
        for name, template in gang.spawned_objects():
            save(f"Bullet/{name}", template, "kit_objects.py")
        for name, mesh in gang.meshes():
            (SERVED / "Bullet/Meshes").mkdir(exist_ok=True)
            mesh.write(SERVED / f"Bullet/Meshes/{name}.mesh")


if __name__ == "__main__":
    main()
