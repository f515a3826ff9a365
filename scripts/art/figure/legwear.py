"""What bottoms are made of, and the trousers and skirts that several gangs wear. A bottom has the shoes too."""

from .algebra import V, cos, mix, sin, smoothstep
from .garments import skin_of, trunk
from .sculpt import COAL, GOLD, INK, WHITE, Hull, around, bands, chain, dark, height
from .skeleton import ANKLE_HEIGHT, BALL, HIP_WIDTH, SHIN, SIDES

KNEE = ANKLE_HEIGHT + SHIN

# Rows of (y, radius).
_THIGH = [(0.66, 0.096), (0.78, 0.094), (0.87, 0.06)]
BAGGY = [(0.15, 0.045), (0.255, 0.05), (0.258, 0.064), (0.29, 0.068), (0.32, 0.102), (0.43, 0.11), (0.49, 0.106),
         (0.56, 0.107), (0.66, 0.106), *_THIGH[1:]]
STRAIGHT = [(0.17, 0.04), (0.172, 0.08), (0.21, 0.078), (0.42, 0.074), (0.49, 0.076), (0.56, 0.085), *_THIGH]
BARE = [(0.14, 0.04), (0.24, 0.044), (0.37, 0.062), (0.43, 0.058), (0.49, 0.058), (0.56, 0.07), (0.6, 0.077),
        (0.68, 0.086), (0.78, 0.088), (0.87, 0.06)]


def _hanging(strength, full_at):
    """Weights that let the thighs take cloth along, the more the lower it hangs."""
    def weights(position):
        share = strength * smoothstep(0.9, full_at, position.y)
        right = smoothstep(-0.1, 0.1, position.x)
        thighs = {"LeftUpLeg": round(share * (1 - right), 1), "RightUpLeg": round(share * right, 1)}
        return {bone: weight for bone, weight in (thighs | {"Hips": 1 - sum(thighs.values())}).items() if weight > 0.01}
    return weights


def seat(part, paint, buckle=GOLD):
    shape = Hull([(0.71, 0, 0, 0), (0.76, 0.16, 0.1, -0.006), (0.82, 0.19, 0.122, -0.008), (0.89, 0.168, 0.126, 0),
                  (0.93, 0.154, 0.118, 0), (0.99, 0.125, 0.095, 0)], 2.3)
    with trunk(part):
        part.bind(_hanging(0.6, 0.74)).hull(shape, bands(paint, 0.89, INK), around(12))
        if buckle:
            part.bind("Hips").brick((0, 0.905, 0.124), (0.034, 0.022, 0.01), buckle)


def skirt(part, hem, flare, paint, lining, pleats=0.0, sides=16):
    """`paint` may be a function of the numbers of the ring, 0 to 3 from the waist, and of the pleat."""
    rings = [[V(sin(angle), 0, 0.84 * cos(angle)) * mix(0.15, flare * (1 - pleats * (k % 2)), t ** 0.62)
              + V(0, mix(0.96, hem, t), -0.005) for k, angle in enumerate(around(sides))]
             for t in (0, 0.25, 0.74, 0.87, 1)]
    with trunk(part):
        part.bind(_hanging(0.8, 0.66)).skin(rings, paint)
        part.skin([rings[-1], [V(0, 0.84, 0)] * sides], lining, lining=lining)


def each_leg(part):
    """Yields the sides; for each, the origin is on the ground below the hip, and x points outwards."""
    for side, sign in SIDES:
        with part.at((sign * HIP_WIDTH, 0, 0), scale=(sign, 1, 1)):
            yield side


def leg(part, side, profile, paint, stripe=None):
    """`paint` may go by the height. A `stripe` runs down the outside."""
    build = part.gang.build
    part.bind(chain([f"{side}Leg", f"{side}UpLeg", "Hips"], [(KNEE - 0.07, KNEE + 0.07), (0.8, 0.96)], height))
    angles = [0, 42, 82, 98, 138, 180, 225, 270, 315] if stripe else around(8)
    rings = [[V(radius * (0.12 + sin(angle)), y, radius * 1.06 * cos(angle)) for angle in angles]
             for y, radius in profile]

    def paint_at(i, k):
        y = (profile[i][0] + profile[i + 1][0]) / 2
        return stripe if angles[k] == 82 and y > 0.29 else paint(y) if callable(paint) else paint
    with part.girth([(0.35, build.calf, build.calf), (0.7, build.thigh, build.thigh)]):
        part.skin(rings, paint_at)


def shoe(part, side, upper, sole=WHITE, toe_cap=None):
    size = part.gang.build.feet
    part.bind(chain([f"{side}Foot", f"{side}ToeBase"], [(BALL - 0.045, BALL + 0.035)], lambda position: position.z))
    # From the heel to the toe: (z, half width, height).
    sections = [(-0.112, 0, 0.1), (-0.09, 0.064, 0.18), (0.02, 0.08, 0.2), (0.1, 0.092, 0.15), (0.17, 0.095, 0.125),
                (0.235, 0.062, 0.1), (0.255, 0, 0.06)]
    rings = []
    for z, width, top in sections:
        spring = 0.016 * smoothstep(BALL, 0.26, z)
        half = [(0.98, spring), (1.02, 0.045 + spring), (0.86, mix(0.05, top, 0.55)), (0.42, top)]
        rings.append([V(x * width * size, y * min(size, 1), z * size ** 0.5)
                      for x, y in [*half, *((-x, y) for x, y in half[::-1])]])
    part.skin(rings, lambda i, k: COAL if k == 7 else sole if k in (0, 6) else toe_cap if toe_cap and i > 3 else upper)


def boot(part, side, top, paint, cuff, sole=COAL, toe_cap=None):
    shoe(part, side, paint, sole, toe_cap)
    girth = (part.gang.build.feet + part.gang.build.calf) / 2
    part.bind(chain([f"{side}Foot", f"{side}Leg"], [(0.13, 0.23)], height))
    with part.at((0.006, 0, -0.005), scale=(girth, 1, girth)):
        part.turned([(0.11, 0.072), (min(0.21, top - 0.07), 0.066), (top - 0.055, 0.08), (top - 0.05, 0.093),
                     (top, 0.096), (top + 0.002, 0.04)], bands(paint, top - 0.055, cuff), depth=1.08)


def trousers(part):
    colours = part.colours
    seat(part, colours.legs)
    for side in each_leg(part):
        leg(part, side, STRAIGHT, bands(dark(colours.legs), 0.21, colours.legs), colours.trim)
        shoe(part, side, colours.shoes, COAL, WHITE)


def cargo_trousers(part):
    colours = part.colours
    seat(part, colours.legs)
    for side in each_leg(part):
        leg(part, side, BAGGY, bands(WHITE, 0.257, dark(colours.legs), 0.29, colours.legs), WHITE)
        out = 0.116 * part.gang.build.thigh
        part.bind(f"{side}UpLeg").brick((out, 0.62, 0), (0.022, 0.055, 0.055), dark(colours.legs))
        part.brick((out + 0.004, 0.668, 0), (0.024, 0.016, 0.06), colours.shoes)
        boot(part, side, 0.235, colours.shoes, COAL, WHITE, WHITE)


def shorts(part):
    colours = part.colours
    seat(part, colours.legs)
    for side in each_leg(part):
        leg(part, side, [(0.56, 0.05), (0.562, 0.12), (0.6, 0.118), (0.68, 0.108), *_THIGH[1:]],
            bands(WHITE, 0.6, colours.legs))
        leg(part, side, BARE[1:7], bands(COAL, 0.37, colours.trim, 0.43, skin_of(part)))
        boot(part, side, 0.29, colours.shoes, WHITE, WHITE)


def breeches(part):
    """With riding boots."""
    colours = part.colours
    seat(part, colours.legs)
    for side in each_leg(part):
        leg(part, side, [(0.36, 0.055), (0.44, 0.066), (0.49, 0.07), (0.56, 0.088), (0.67, 0.116), (0.78, 0.104),
                         (0.87, 0.06)],
            colours.legs, colours.trim)
        boot(part, side, 0.43, colours.shoes, dark(colours.shoes))


def pleated_skirt(part):
    colours = part.colours
    skirt(part, 0.66, 0.3, lambda i, k: WHITE if i == 2 else dark(colours.legs) if k % 2 else colours.legs,
          dark(colours.legs), pleats=0.1, sides=20)
    for side in each_leg(part):
        leg(part, side, BARE, bands(COAL, 0.56, colours.trim, 0.6, skin_of(part)))
        shoe(part, side, colours.shoes, WHITE)
