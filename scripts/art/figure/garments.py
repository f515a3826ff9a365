"""What tops are made of, and the jackets that several gangs wear at night. A top has the arms and fists too."""

from contextlib import contextmanager

from .algebra import RIGHT, UP, V, clamp, cos, mix, sin, steps
from .sculpt import GOLD, INK, WHITE, Hull, around, bands, chain, dark, height, mirrored_angles, outlined, scaled, shares, warm
from .skeleton import FOREARM, HIP_WIDTH, SIDES, UPPER_ARM, place

TRUNK = chain(["Hips", "Spine", "Spine1", "Spine2"], [(0.88, 1.0), (0.99, 1.1), (1.09, 1.2)], height)
WRIST = -UPPER_ARM - FOREARM

_SHOULDERS = [(1.18, 0.182, 0.146, 0), (1.245, 0.174, 0.122, -0.008), (1.29, 0.13, 0.092, -0.01),
              (1.305, 0.04, 0.04, -0.01)]
FITTED = Hull([(0.9, 0.12, 0.09, 0), (0.905, 0.176, 0.136, 0), (0.95, 0.164, 0.128, 0), (1.02, 0.152, 0.122, 0),
               (1.11, 0.172, 0.144, 0.004), *_SHOULDERS], 2.3)
LOOSE = Hull([(0.85, 0.12, 0.1, 0), (0.855, 0.205, 0.158, 0), (0.89, 0.21, 0.164, 0), (0.93, 0.218, 0.172, 0),
              (1.08, 0.194, 0.16, 0), (1.13, 0.188, 0.154, 0), *_SHOULDERS], 2.3)

# Sleeves: rows of (y below the shoulder, radius).
_CAP = [(0.056, 0), (0.036, 0.05), (-0.02, 0.074)]
SLIM = [*_CAP, (-0.12, 0.066), (-0.2, 0.06), (-0.27, 0.06), (-0.385, 0.056), (-0.39, 0.066), (WRIST + 0.015, 0.068),
        (WRIST + 0.01, 0.03)]
PUFFED = [*_CAP, (-0.09, 0.086), (-0.14, 0.09), (-0.2, 0.09), (-0.27, 0.094), (-0.36, 0.098), (-0.405, 0.06),
          (WRIST + 0.01, 0.054), (WRIST, 0.03)]
SHORT = [*_CAP, (-0.13, 0.086), (-0.165, 0.086), (-0.168, 0.05), (-0.24, 0.045), (-0.3, 0.049), (-0.39, 0.04),
         (-0.392, 0.054), (WRIST + 0.02, 0.054), (WRIST, 0.03)]


def skin_of(part):
    return warm(part.gang.face.skin)


@contextmanager
def trunk(part):
    """Within the block, all is made for the common body, takes the gang's girth and follows the spine."""
    build = part.gang.build
    with part.bind(TRUNK).girth([(0.88, build.hips, build.hips), (1.02, build.waist, build.waist),
                                 (1.2, build.chest, build.chest), (1.32, build.chest, build.chest)]):
        yield


def torso(part, hull, paint, opening=16):
    """`paint` is as for a hull; its edges in front lie at `opening` degrees and 7 further."""
    part.hull(hull, paint, mirrored_angles(opening, opening + 7, 55, 90, 125, 155))


def open_front(inner, edge, outer, opening=16):
    """The paint of an open jacket. `outer` may go by the height."""
    return lambda y, angle: (inner if angle < opening else edge if angle < opening + 7
                             else outer(y) if callable(outer) else outer)


def patch(part, hull, rows, paint, facing=1, lift=0.004):
    """A print, from rows of (y, left x, right x)."""
    part.print_on(hull, outlined(rows), paint, lift, facing)


def emblem(part, hull, paint, size=0.09):
    """The gang's sign on its back, which is what its player sees most."""
    part.badge(hull, 0, 1.12, scaled(part.gang.pendant, size), paint, facing=-1)


def belt(part, hull, y, paint, half=0.022, buckle=GOLD):
    part.hull(hull.grown(0.008, (y - half, y + half)), paint, around(14))
    if buckle:
        part.brick(hull.on(0, y, 0.01), (0.036, half + 0.006, 0.008), buckle)


def lapels(part, hull, paint):
    for _ in part.both_sides():
        patch(part, hull, [(1.04, 0, 0.004), (1.12, 0.025, 0.07), (1.2, 0.05, 0.125), (1.215, 0.055, 0.1),
                           (1.275, 0.07, 0.11)], paint, lift=0.008)


def shirt_and_tie(part, hull, shirt, tie):
    patch(part, hull, [(1.04, 0, 0), (1.12, -0.03, 0.03), (1.2, -0.055, 0.055), (1.25, -0.066, 0.066),
                       (1.285, -0.07, 0.07)], shirt)
    patch(part, hull, [(1.08, 0, 0), (1.12, -0.024, 0.024), (1.18, -0.018, 0.018), (1.245, -0.01, 0.01),
                       (1.275, -0.024, 0.024)], tie, lift=0.009)


def roll_collar(part, paint, size=1.0, gap=18):
    """Of fur or wool. With a `gap` in degrees it is open in front."""
    sizes = (0, 0.85, *[1] * 7, 0.85, 0) if gap else [1] * 11
    part.strand([((0.085 + 0.036 * size) * sin(angle), 1.3 - 0.035 * cos(angle),
                  (0.075 + 0.036 * size) * cos(angle) - 0.012,
                  0.036 * size * share, 0.046 * size * share)
                 for angle, share in zip(steps(gap, 360 - gap, 10), sizes)],
                paint, UP, pieces=12)


def standing_collar(part, paint, lining, top=1.37, flare=0.17):
    part.skin([[V(radius * sin(angle), y - 0.02 * cos(angle), radius * 0.9 * cos(angle) - 0.02)
                for angle in steps(40, 320, 8)]
               for y, radius in ((1.26, 0.11), (mix(1.26, top, 0.5), mix(0.11, flare, 0.65)), (top, flare))],
              paint, is_closed=False, lining=lining)


# --- Arms ---

@contextmanager
def arm(part, side):
    """Within the block, y runs up the arm from the shoulder, and x points outwards."""
    shoulder, rotation = place(f"{side}Arm")
    down = rotation @ -UP
    with part.on_bone(f"{side}Arm"), part.at(scale=(dict(SIDES)[side], 1, 1)):
        part.bind(chain([f"{side}Shoulder", f"{side}Arm", f"{side}ForeArm"],
                        [(-0.14, 0.0), (UPPER_ARM - 0.06, UPPER_ARM + 0.06)],
                        lambda point: (point - shoulder).dot(down)))
        yield


def fist(part, side, glove, fingers=None, size=None):
    """The thumb is in front, and the palm faces the body."""
    size = 1.12 * (size or part.gang.build.hands)
    with part.on_bone(f"{side}Hand"), part.at(scale=(dict(SIDES)[side] * size, size, size)):
        part.block((0.008, -0.046, 0), (0.046, 0.06, 0.06), glove, 2.8, sides=6)
        for z in (-0.036, 0, 0.036):
            part.strand([(0.03, -0.07, z, 0.018, 0.02), (0.016, -0.114, z, 0.02, 0.024), (-0.03, -0.11, z, 0.02, 0.023),
                         (-0.042, -0.055, z, 0.01, 0.012)], fingers or glove, sides=4, pieces=3)
        part.strand([(0, -0.025, 0.04, 0.026), (-0.024, -0.056, 0.066, 0.024), (-0.044, -0.088, 0.052, 0.02),
                     (-0.05, -0.1, 0.03, 0)], fingers or glove, RIGHT, sides=5, pieces=3)


def sleeve(part, side, profile, paint):
    build = part.gang.build
    with arm(part, side), part.girth([(y, girth, girth) for y, girth in (
            (-0.08, build.upper_arm), (-0.32, build.forearm), (WRIST, (build.forearm + build.hands) / 2))]):
        part.turned([(y * build.upper_arm if y > 0 else y, radius) for y, radius in profile], paint, 10)


def arms(part, profile, paint, glove=None, fingers=None):
    for side, _ in SIDES:
        sleeve(part, side, profile, paint)
        fist(part, side, glove or skin_of(part), fingers)


# --- Cloth ---

def drape(part, name, parent, hull, opening, paint, lining, rags=0.0):
    """Cloth that hangs from the top of a hull, open in front by `opening` degrees to each side, on five chains of cloth
    bones that the legs and the trunk push away. `paint` is as for a hull; `rags` is how deeply its hem is torn."""
    heights = [row[0] for row in reversed(hull.rows)]
    levels, turns = steps(heights[0], heights[-1], 3), steps(opening, 360 - opening, 4)
    part.node(name, parent, (0, levels[0], 0))
    chains = [part.bone_chain(f"{name}_{letter}", name, [hull.point(y, turn) for y in levels],
                              lambda i: {"ClothBoneProxy": {"inverseMass": int(i > 0), "radius": 0.07,
                                                            "bendingStiffness": 900}})
              for letter, turn in zip("ABCDE", turns)]
    build = part.gang.build
    # Each is (bone, middle, radius, length, axis). The feet are as wide as the gaps between the chains, so that a heel
    # lifts the cloth where no chain hangs too.
    capsules = [("Spine", (0, 1.0, 0), 0.13 * build.hips, 0.55, "Y")]
    for side, sign in SIDES:
        x = sign * HIP_WIDTH
        capsules += [(f"{side}UpLeg", (x, 0.64, 0), 0.095 * build.thigh, 0.48, "Y"),
                     (f"{side}Leg", (x, 0.3, 0), 0.1, 0.48, "Y"), (f"{side}Foot", (x, 0.08, 0.03), 0.16, 0.5, "X")]
    colliders = [part.node(f"{name}_{bone}", bone, place(bone)[0], ClothBoneCapsuleColliderProxy={
        "center": [round(a - b, 3) + 0 for a, b in zip(middle, place(bone)[0])], "radius": round(radius, 3),
        "height": length, "axis": axis}) for bone, middle, radius, length, axis in capsules]
    part.components[name] = {"ClothBoneGroupProxy": {
        "bones": [f"**/{bone}" for bones in chains for bone in bones], "capsuleColliders": colliders,
        "stretchConstraints": [{"bone0": f"**/{left[i]}", "bone1": f"**/{right[i]}", "stiffness": 1, "phase": 1 + k % 2}
                               for k, (left, right) in enumerate(zip(chains, chains[1:])) for i in (2, 3)],
        "maxPhase": 2, "damping": 0.05, "groundCollision": True}}

    angles = steps(opening, 360 - opening, 12)
    rings = [[hull.point(y + (rags if y == heights[-1] and k % 2 else 0), angle) for k, angle in enumerate(angles)]
             for y in heights]
    weights = {}
    for y, ring in zip(heights, rings):
        level = 3 * (heights[0] - y) / (heights[0] - heights[-1])
        for k, point in enumerate(ring):
            pulls = {bones[int(clamp(level - 0.01, 0, 2))]: 1 - abs(k / 3 - i) for i, bones in enumerate(chains)
                     if abs(k / 3 - i) < 1}
            weights[part.placed(point)[0]] = shares(pulls) if level else parent

    def paint_at(i, k):
        angle = (angles[k] + angles[k + 1]) / 2
        return paint((heights[i] + heights[i + 1]) / 2, min(angle, 360 - angle))
    part.bind(weights.get).skin(rings, paint_at if callable(paint) else paint, is_closed=False, lining=lining)
    part.bind(TRUNK)


def coat_tails(part, paint, lining, hem=0.3, flare=0.34, opening=40, rags=0.0):
    rows = [(mix(0.96, hem, t), mix(0.172, flare, t ** 0.6), mix(0.138, flare * 0.86, t ** 0.6), -0.04 * t)
            for t in (0, 0.16, 1 / 3, 2 / 3, *[0.88] * (not rags), 1)]
    drape(part, "Coat", "Hips", Hull(rows), opening, paint, lining, rags)


# --- Whole tops ---

def hoodie(part, hood_down=True):
    colours = part.colours
    with trunk(part):
        part.hull(LOOSE, bands(dark(colours.main), 0.89, colours.main, 1.08, WHITE, 1.13, colours.trim, 1.18,
                               colours.main),
                  around(14))
        patch(part, LOOSE, [(0.925, -0.11, 0.11), (0.97, -0.11, 0.11), (1.04, -0.07, 0.07)], dark(colours.main),
              lift=0.012)
        part.badge(LOOSE, 0, 1.0, scaled(part.gang.pendant, 0.065), colours.trim, facing=-1)
        part.bind("Spine2")
        roll_collar(part, colours.trim, gap=0)
        if hood_down:
            part.spring_chain("Hood", "Spine2", [(0, 1.33, -0.11), (0, 1.16, -0.215)], stiffness=300, drag=8,
                              maxDegrees=18)
            with part.at((0, 1.26, -0.175), (25, 0, 0)):
                part.block((0, 0, 0), (0.135, 0.115, 0.065), colours.trim)
        for side in part.both_sides():
            way = [(0.045, 1.26, 0.125), (0.055, 1.11, 0.18)]
            part.spring_chain(f"{side}Cord", "Spine2", way, stiffness=200, drag=4, maxDegrees=25)
            part.strand([(*point, 0.008) for point in way], WHITE, sides=4, pieces=1)
            part.brick(way[1], (0.011, 0.02, 0.011), INK)
    arms(part, PUFFED, bands(colours.trim, -0.405, colours.main, -0.14, WHITE, -0.09, colours.main))


def suit(part):
    colours = part.colours
    with trunk(part):
        torso(part, FITTED, colours.main)
        shirt_and_tie(part, FITTED, colours.inner, colours.glow)
        lapels(part, FITTED, colours.trim)
        emblem(part, FITTED, colours.trim)
        for y in (1.01, 0.955):
            part.badge(FITTED, 0, y, scaled([(0, 1), (1, 0), (0, -1), (-1, 0)], 0.016), GOLD)
        standing_collar(part, colours.inner, colours.inner, 1.325, 0.115)
    arms(part, SLIM, bands(colours.inner, -0.388, colours.main), colours.trim)


def tailcoat(part):
    suit(part)
    with trunk(part):
        coat_tails(part, part.colours.main, part.colours.trim, hem=0.42, flare=0.3, opening=70)


def gold_chain(part):
    body = LOOSE.grown(0.012, (1.05, 1.13, 1.18, 1.245, 1.29))
    with trunk(part):
        part.bind("Spine2").strand([(*body.on(0.105 * sin(angle), 1.29 - 0.14 * cos(angle), 0.012), 0.017)
                                    for angle in steps(-88, 88, 8)], lambda t: dark(GOLD) if int(t * 12) % 2 else GOLD,
                                   sides=4, pieces=12)
        top = body.on(0, 1.15, 0.02)
        part.spring_chain("Pendant", "Spine2", [top, top + (0, -0.12, 0.015)], stiffness=160, drag=5, maxDegrees=20)
        with part.at(top + (0, -0.06, 0.008)):
            part.slab(scaled(part.gang.pendant, 0.065), 0.02, GOLD, dark(GOLD))
