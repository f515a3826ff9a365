"""The skull with mouth and brows, and the eyes. Features are prints, drawn again for each expression."""

from collections import defaultdict

from .algebra import V, clamp, cos, mix, sin, steps
from .sculpt import GOLD, INK, SKIN, WHITE, Hull, Part, around, chain, height, warm
from .skeleton import SIDES

SKULL = Hull([(1.335, 0, 0, 0.075), (1.343, 0.05, 0.06, 0.07), (1.37, 0.108, 0.115, 0.04), (1.41, 0.155, 0.15, 0.02),
              (1.46, 0.18, 0.168, 0.008), (1.52, 0.186, 0.174, 0), (1.58, 0.182, 0.174, 0), (1.64, 0.155, 0.15, 0),
              (1.69, 0.09, 0.09, 0), (1.71, 0, 0, 0)], squareness=2.25)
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


def _flattened(normal):
    """A comic face is lit as one plane, without a shadow across it."""
    return mix(normal, V(0, 0.45, 0.9), 0.7 * clamp(normal.z * 2 + 0.4))


def _print(part, edges, paint, layer):
    part.print_on(SKULL, edges, warm(paint), 0.0012 * (layer + 1), normal=_flattened)


def add_expressions(part, draw):
    """Draws the features, and gives the part every blend shape, also those that move nothing of it."""
    first = len(part.vertices)
    draw(part, defaultdict(float))
    for name, changes in EXPRESSIONS.items():
        changed = Part()
        draw(changed, defaultdict(float, changes))
        moves = {first + i: V(*vertex.position) - part.vertices[first + i].position
                 for i, vertex in enumerate(changed.vertices)}
        part.shapes[f"ch_001_face.{name}"] = {i: move for i, move in moves.items() if move.length() > 0.0005}


def _eye(part, mood, side, sign):
    half_width = 0.047

    def lids(u):
        """The heights of the lower and the upper lid, from the nose (-1) outwards."""
        bulge = (1 - clamp(abs(u)) ** 2.6) ** 0.55
        line = EYE_Y + 0.009 * u
        shut = line - 0.008 + bulge * mix(-0.01, 0.02, mood[f"arch{side}"])
        upper = line + bulge * (0.035 + mood["lid"] + mood["slant"] * u)
        return [mix(lid, shut, mood[f"close{side}"]) for lid in (line - 0.036 * bulge, upper)]

    def point(u, y):
        return sign * (EYE_X + u * half_width), y

    def disc(x, y, width, tall, paint, layer, low=-1):
        columns = [((x + width * cos(angle)) / half_width, tall * sin(angle)) for angle in steps(0, 180, 6)]
        _print(part, [[point(u, clamp(EYE_Y + y + edge * half, *lids(u))) for edge in (low, 1)] for u, half in columns],
               paint, layer)

    columns = [-cos(angle) for angle in steps(0, 180, 8)]
    _print(part, [[point(u, y) for y in steps(*lids(u), 2)] for u in columns], WHITE, 0)
    x, y, size = sign * mood["lookX"] - 0.005, mood["lookY"] + 0.003, 1 + mood["pupil"]
    disc(x, y, 0.028 * size, 0.036 * size, "#14618f", 1)
    disc(x, y - 0.012 * size, 0.021 * size, 0.02 * size, "#2fd6e0", 2)
    disc(x, y + 0.003, 0.013 * size, 0.019 * size, INK, 3)
    disc(x - sign * 0.011, y + 0.014, 0.0085, 0.0095, WHITE, 4)
    lashes = [[point(u, lids(u)[1] - 0.002), point(u * 1.06, lids(u)[1] + 0.0085 + 0.005 * u)] for u in columns]
    _print(part, [*lashes, [point(1.36, lids(1)[1] + 0.02)] * 2], INK, 5)
    _print(part, [[point(u, lids(u)[0] - 0.002 - 0.002 * u), point(u, lids(u)[0] + 0.001)] for u in columns[3:]], INK,
           5)


def _brows_and_mouth(part, mood):
    for _, sign in SIDES:
        line = [(0.036, 0.0, 0.004), (0.045, 0.001, 0.008), (0.085, 0.017, 0.0075), (0.115, 0.024, 0.006),
                (0.142, 0.019, 0)]
        _print(part, [[(sign * x, 1.548 + y + mood["brow"] + mood["frown"] * (x - 0.11) / 0.075 + edge * half)
                       for edge in (-1, 1)] for x, y, half in line], INK, 1)

    def lips(u, top, bottom, rim=0.0):
        upper = MOUTH_Y + mood["mouthY"] + (0.009 + mood["corners"]) * u * u + (0.006 + mood["smirk"]) * u
        gap = (0.02 + mood["open"]) * (1 - u * u) ** 0.6 * (1 + 0.35 * u)
        x = 0.004 + u * (0.043 + mood["wide"] + rim * 2)
        return [(x, upper + rim - min(top, gap)), (x, upper - rim - min(bottom, gap))]

    columns = [-cos(angle) for angle in steps(0, 180, 8)]
    _print(part, [lips(u, 0, 1, 0.0025) for u in columns], INK, 0)
    _print(part, [lips(u, 0.02, 1) for u in columns], "#e8506e", 1)
    _print(part, [lips(u, 0, 0.013) for u in columns], WHITE, 2)


def face(part):
    part.bind(chain(["Spine2", "Neck", "Head"], [(1.26, 1.31), (1.33, 1.39)], height))
    part.hull(Hull([(1.24, 0.07, 0.06, -0.005), (1.31, 0.052, 0.05, -0.01), (1.4, 0.055, 0.055, -0.01)]),
              warm("#e39c7c"), around(8))
    part.bind("Head").hull(SKULL, SKIN, around(20), _flattened)
    part.block(SKULL.on(0, 1.44, -0.004), (0.014, 0.012, 0.016), warm("#f7a988"), sides=6)
    for _, sign in SIDES:
        part.block((sign * 0.187, 1.475, 0), (0.024, 0.042, 0.03), SKIN, sides=6)
        part.strand([(sign * 0.2, 1.415 + 0.028 * cos(angle), 0.028 * sin(angle), 0.007, 0.007)
                     for angle in steps(0, 360, 8)], GOLD, lambda _: V(1, 0, 0), sides=4, pieces=8)
    for y in (1.425, 1.44):  # war paint
        _print(part, [[(-0.085, y - 0.004), (-0.085, y + 0.004)], [(-0.11, y - 0.002), (-0.11, y + 0.007)],
                      [(-0.138, y + 0.009)] * 2], "#ff4f8b", 1)
    add_expressions(part, _brows_and_mouth)


def eyes(part):
    part.bind("Head")
    add_expressions(part, lambda drawn, mood: [_eye(drawn, mood, side, sign) for side, sign in SIDES])
