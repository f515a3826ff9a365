"""A gang's figure as one rigid mesh in a pose, such as the giant that it calls."""

from functools import cache

from mesh import Mesh, Vertex

from . import wardrobe
from .algebra import ZERO, V
from .posing import solve, stance
from .skeleton import BONES, place


def statue(gang, pose, paint, centre=ZERO, scale=1.0):
    """In its day outfit and unarmed. `paint` maps each "#rrggbb" to a vertex colour. `centre` becomes the origin."""
    result = Mesh()
    hips, rotations = solve(stance(pose))
    held = {kind for kind, _ in gang.holds}
    for key, part in wardrobe.worn(wardrobe.models(gang), wardrobe.LOOKS[0]).items():
        if key.kind in held:
            continue
        bones = BONES | part.nodes

        @cache
        def moved(bone):
            """From where the bone is at rest to where the pose has it."""
            (origin, turn), (goal, goal_turn) = place(bone, bones=bones), place(bone, rotations, hips, bones)
            return origin, goal_turn @ turn.inverse(), goal

        first = len(result.vertices)
        for vertex in part.vertices:
            position, normal = ZERO, ZERO
            for bone, share in vertex.weights.items():
                origin, turn, goal = moved(bone)
                position += (goal + turn @ (V(*vertex.position) - origin)) * share
                normal += turn @ V(*vertex.normal) * share
            result.vertices.append(Vertex((position - centre) * scale, normal.unit(), paint(vertex.color[:7]), None, None))
        result.faces += [[first + corner for corner in face] for face in part.faces]
    return result
