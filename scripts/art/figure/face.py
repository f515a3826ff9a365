"""The skull with mouth and brows, and the eyes. Features are prints, drawn again for each expression."""

from collections import Counter, defaultdict
from dataclasses import dataclass, field
from functools import cached_property

from .algebra import V, clamp, cos, mix, sin, steps
from .sculpt import INK, WHITE, Hull, Part, around, chain, dark, height, mirrored_angles, warm
from .skeleton import SIDES

EYE_X, EYE_Y, MOUTH_Y = 0.084, 1.492, 1.398

# The blend shapes, in the order in which the game numbers them, with what each changes in the drawing.
EXPRESSIONS = {
    "eye_close_R": {"closeRight": 1}, "eye_close_L": {"closeLeft": 1},
    "eye_smile_R": {"closeRight": 1, "archRight": 1}, "eye_smile_L": {"closeLeft": 1, "archLeft": 1},
    "eye_down": {"lid": -0.014}, "eye_angry": {"slant": 0.016, "lid": -0.008}, "eye_simper": {"lid": -0.022},
    "eye_surprise": {"lid": 0.012, "pupil": -0.25},
    "eyeball_right": {"lookX": 0.014}, "eyeball_left": {"lookX": -0.014},
    "eyeball_up": {"lookY": 0.012}, "eyeball_down": {"lookY": -0.012},
    "eyeball_pupil": {"pupil": -0.45}, "eyeball_unique01": {"pupil": 0.2}, "eyeball_unique02": {"pupil": -0.8},
    "eyeblow_up": {"brow": 0.016}, "eyeblow_down": {"brow": -0.012}, "eyeblow_smile": {"brow": 0.008, "frown": -0.012},
    "eyeblow_angry": {"brow": -0.008, "frown": 0.012}, "eyeblow_sad": {"frown": -0.028},
    "mouth_a": {"open": 0.022}, "mouth_i": {"wide": 0.012}, "mouth_u": {"wide": -0.026, "open": 0.004},
    "mouth_e": {"wide": 0.006, "open": 0.011}, "mouth_o": {"wide": -0.018, "open": 0.022}, "mouth_n": {"open": -0.016},
    "mouth_up": {"mouthY": 0.008}, "mouth_down": {"mouthY": -0.008},
    "mouth_corner_up": {"corners": 0.012}, "mouth_corner_down": {"corners": -0.024},
    "mouth_sideways": {"wide": 0.018}, "mouth_small": {"wide": -0.022, "open": -0.01}, "mouth_open": {"open": 0.026},
    "mouth_simper": {"smirk": 0.01, "open": -0.012}, "mouth_unique01": {"wide": 0.016, "open": 0.018, "corners": 0.008},
    "mouth_unique02": {"wide": 0.012, "corners": -0.02}, "mouth_unique03": {"smirk": -0.014},
}
# A face with fewer shapes lacks the first of these.
OPTIONAL_SHAPES = ("eyeball_unique01", "eyeball_unique02", "mouth_unique03", "mouth_unique02", "mouth_unique01")


@dataclass(frozen=True)
class Face:
    """What tells one face from another. The sizes are factors."""
    skin: str
    iris: str
    shape_count: int
    jaw: float = 1
    chin: float = 0  # metres longer
    nose: float = 1
    ear_tip: float = 0  # metres
    eye_width: float = 1
    eye_height: float = 1
    eye_white: str = WHITE
    lashes: float = 1
    brows: float = 1
    brow_colour: str = INK
    lips: str = INK
    at_rest: dict = field(default_factory=dict)  # as in EXPRESSIONS

    @cached_property
    def skull(self):
        jaw = [(1.335 - self.chin, 0, 0, 0.075), (1.343 - self.chin, 0.05 * self.jaw ** 2.5, 0.06 * self.jaw, 0.07),
               (1.37 - self.chin / 2, 0.108 * self.jaw ** 1.3, 0.115, 0.04), (1.41, 0.155 * self.jaw ** 0.5, 0.15,
                                                                              0.02)]
        return Hull([*jaw, (1.46, 0.18, 0.168, 0.008), (1.52, 0.186, 0.174, 0), (1.58, 0.182, 0.174, 0),
                     (1.66, 0.135, 0.13, 0), (1.71, 0, 0, 0)], squareness=2.25)

    @property
    def shape_names(self):
        return [name for name in EXPRESSIONS if name not in OPTIONAL_SHAPES[:len(EXPRESSIONS) - self.shape_count]]


def flattened(normal):
    """A comic face is lit as one plane, without a shadow across it."""
    return mix(normal, V(0, 0.45, 0.9), 0.7 * clamp(normal.z * 2 + 0.4))


def draw(part, edges, paint, layer=1):
    """A strip on the face, above those of lower layers."""
    part.print_on(part.gang.face.skull, edges, warm(paint), 0.0012 * (layer + 1), normal=flattened)


def _add_expressions(part, features):
    """Draws the features, and gives the part every blend shape, also those that move nothing of it: the first part
    that has any sets their order in a combined mesh."""
    def drawn(changes):
        mood = Counter(part.gang.face.at_rest)
        mood.update(changes)
        return defaultdict(float, mood)

    first = len(part.vertices)
    features(part, drawn({}))
    for name in part.gang.face.shape_names:
        changed = Part(part.gang)
        features(changed, drawn(EXPRESSIONS[name]))
        moves = {first + i: part.placed(vertex.position)[0] - part.vertices[first + i].position
                 for i, vertex in enumerate(changed.vertices)}
        part.shapes[f"ch_{part.gang.id:03}_face.{name}"] = {i: move for i, move in moves.items()
                                                            if move.length() > 0.0005}


def _eye(part, mood, side, sign):
    looks = part.gang.face
    half_width, half_height = 0.047 * looks.eye_width, 0.036 * looks.eye_height

    def lids(u):
        """The heights of the lower and the upper lid, from the nose (-1) outwards."""
        bulge = (1 - clamp(abs(u)) ** 2.6) ** 0.55
        line = EYE_Y + (0.009 + mood["tilt"]) * u
        shut = line - 0.008 + bulge * mix(-0.01, 0.02, mood[f"arch{side}"])
        lower = line - half_height * bulge
        upper = max(line + bulge * (half_height + mood["lid"] + mood["slant"] * u), lower)
        return [mix(lid, shut, mood[f"close{side}"]) for lid in (lower, upper)]

    def point(u, y):
        return sign * (EYE_X + u * half_width), y

    def disc(x, y, width, tall, paint, layer, pieces=6):
        columns = [((x + width * cos(angle)) / half_width, tall * sin(angle)) for angle in steps(0, 180, pieces)]
        draw(part, [[point(u, clamp(EYE_Y + y + edge * half, *lids(u))) for edge in (-1, 1)] for u, half in columns],
             paint, layer)

    columns = [-cos(angle) for angle in steps(0, 180, 8)]
    draw(part, [[point(u, y) for y in steps(*lids(u), 2)] for u in columns], looks.eye_white, 0)
    x, y, size = sign * mood["lookX"] - 0.005, mood["lookY"] + 0.003, max(1 + mood["pupil"], 0.1)
    disc(x, y, 0.028 * size, 0.036 * size, dark(looks.iris, (0.45, 0.45, 0.62)), 1)
    disc(x, y - 0.012 * size, 0.021 * size, 0.02 * size, looks.iris, 2)
    disc(x, y + 0.003, 0.013 * size, 0.019 * size, INK, 3, 4)
    disc(x - sign * 0.011 * size, y + 0.012 * size, 0.009 * size, 0.01 * size, WHITE, 4, 4)
    lashes = [[point(u, lids(u)[1] - 0.002), point(u * 1.06, lids(u)[1] + 0.0085 + 0.005 * u * looks.lashes)]
              for u in columns]
    draw(part, [*lashes, [point(1.08 + 0.28 * looks.lashes, lids(1)[1] + 0.02 * looks.lashes)] * 2], INK, 5)
    draw(part, [[point(u, lids(u)[0] - 0.002 - 0.002 * u), point(u, lids(u)[0] + 0.001)] for u in columns[3:]], INK, 5)


def _brows_and_mouth(part, mood):
    looks = part.gang.face
    for _, sign in SIDES:
        line = [(0.036, 0.0, 0.004), (0.045, 0.001, 0.008), (0.085, 0.017, 0.0075), (0.115, 0.024, 0.006),
                (0.142, 0.019, 0)]
        draw(part,
             [[(sign * x, 1.548 + y + mood["brow"] + mood["frown"] * (x - 0.11) / 0.075 + edge * half * looks.brows)
                     for edge in (-1, 1)] for x, y, half in line], looks.brow_colour, 6)

    def lips(u, top, bottom, rim=0.0):
        upper = MOUTH_Y + mood["mouthY"] + (0.009 + mood["corners"]) * u * u + (0.006 + mood["smirk"]) * u
        gap = max(0.02 + mood["open"], 0) * (1 - u * u) ** 0.6 * (1 + 0.35 * u)
        x = 0.004 + u * (max(0.043 + mood["wide"], 0.008) + min(rim, 0.003) * 2)
        rim = mix(min(rim, 0.0025), rim, 1 - u * u)
        return [(x, upper + rim - min(top, gap)), (x, upper - rim - min(bottom, gap))]

    columns = [-cos(angle) for angle in steps(0, 180, 8)]
    draw(part, [lips(u, 0, 1, 0.0025 if looks.lips == INK else 0.008) for u in columns], looks.lips, 1)
    draw(part, [lips(u, 0.02, 1) for u in columns], "#e8506e", 2)
    draw(part, [lips(u, 0, 0.013) for u in columns], WHITE, 3)


def face(part):
    looks = part.gang.face
    skin, flushed = warm(looks.skin), warm(dark(looks.skin, (0.97, 0.86, 0.86)))
    part.bind(chain(["Spine2", "Neck", "Head"], [(1.26, 1.31), (1.33, 1.39)], height))
    neck = looks.jaw ** 2
    part.hull(Hull([(1.24, 0.07 * neck, 0.06 * neck, -0.005), (1.31, 0.052 * neck, 0.05 * neck, -0.01),
                    (1.41, 0.055 * neck, 0.055 * neck, -0.01)]), warm(dark(looks.skin, (0.9, 0.8, 0.8))), around(8))
    part.bind("Head").hull(looks.skull, skin, mirrored_angles(16, 34, 54, 76, 100, 138), flattened)
    part.block(looks.skull.on(0, 1.443, -0.004), tuple(V(0.014, 0.012, 0.016) * looks.nose), flushed, sides=6)
    for _ in part.both_sides():
        part.block((0.187, 1.475, 0), (0.024, 0.042, 0.03), skin, sides=5)
        if looks.ear_tip:
            part.spike((0.18, 1.485, 0), (0.2 + looks.ear_tip, 1.5 + looks.ear_tip / 2, -0.04), 0.036, skin, 4)
    part.gang.marks(part)
    _add_expressions(part, _brows_and_mouth)


def eyes(part):
    part.bind("Head")
    _add_expressions(part, lambda drawn, mood: [_eye(drawn, mood, side, sign) for side, sign in SIDES])


def spot(part, x, y, width, tall, paint, layer=0):
    """An oval on the face."""
    draw(part, [[(x + width * cos(angle), y + edge * tall * sin(angle)) for edge in (-1, 1)]
                for angle in steps(0, 180, 5)], paint, layer)


def stroke(part, start, end, width, paint, layer=1):
    """A line on the face that is pointed at both ends."""
    start, end = V(*start), V(*end)
    across = V(start.y - end.y, end.x - start.x).unit() * width
    draw(part, [[mix(start, end, t) + across * (edge * size) for edge in (-1, 1)]
                for t, size in ((0, 0), (0.3, 1), (0.65, 0.9), (1, 0))], paint, layer)
