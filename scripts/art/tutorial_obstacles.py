#!/usr/bin/env python3
"""Makes the row of hurdles that the tutorial's lessons put across their street, from house to house."""

from city.gimmicks import VAULT_HEIGHT, hurdle
from mesh import Mesh
from stage import Output

WIDTH = 20
PLACE = [-100, 0, -270]


def trigger(kind, depth):
    return {"name": kind, "layer": "Battle Area", "components": {
        "BoxCollider": {"center": [0, 0.75, 0], "size": [WIDTH, 1.5, depth], "isTrigger": True},
        "CollisionChecker": {"checkLayerNames": ["Player"]},
        f"StageGimmick{kind}": {"collision": kind}}}


if __name__ == "__main__":
    output = Output("default", "Props/TutorialObstacles")
    row = Mesh()
    for x in range(2 - WIDTH // 2, WIDTH // 2, 4):
        with row.at((x, 0, 0)):
            row.include(hurdle().mesh)
    wall = {"center": [0, VAULT_HEIGHT / 2, 0], "size": [WIDTH, VAULT_HEIGHT, 0.6], "material": "@Physics/Stage_Stone.physmat"}
    output.record("Obstacles.prefab", [trigger("GetOverLong", 3.8), trigger("GetOverShort", 1.2)], position=PLACE,
                  components={**output.renderer("Obstacles", row), "BoxCollider": wall})
    output.finish()
