"""Mikado: balls of light with golden rings."""

from effects import ANY_TURN, FADE, GOLD, WHITE, lasting, node, particles, pow_star, puffs, ring, sparks, sphere, timed, trail, twinkles
from figure.sculpt import lit

from . import GROUND, bolts, inrush, model, sculpted, shell, thunder, with_statuses

CODE = "cb"
GLOW, MAGENTA = "#4ff0ff", "#ff4fd0"


def ball(part):
    """Half a metre across, with its rings."""
    part.block((0, 0, 0), 0.17, lit(GLOW), sides=10)
    for radius, turn in ((0.22, (70, 0, 0)), (0.26, (0, 0, 25))):
        with part.at(turn=turn):
            part.ring(radius, 0.016, lit(GOLD), 14, 3)


def meshes():
    return [("Ball", sculpted(ball))]


def effects():
    thrown = [model("Ball", "Ball", spin=[500, 700, 0], scale=[0.8] * 3), node("Trail", {"TrailRenderer": trail(0.25, 0.12)})]
    yield from with_statuses(CODE, "fx_cb_attack_00_bullet", timed(
        2, GLOW, *thrown, MoveToTarget={"speed": 70, "disableOnFinish": True}, TrailCapScaler={"trailRenderer": "Trail", "capObject": "Ball"}))
    pulse = particles("Pulse", "Ring", rate=1.6, size=0.9, lifetime=0.55, sizeOverLife=[[0, 0.4], [1, 1]], colorOverLife=FADE)
    yield "fx_cb_attack_00_bulletstay_001_01", lasting(GLOW, model("Ball", "Ball", spin=[70, 160, 0], scale=[1.3] * 3), pulse,
                                                       bolts(0.4, [0.25, 0.4], rate=9, colors=[MAGENTA]), grows=True)
    yield "fx_cb_charge", lasting(GLOW, inrush(0.4, 20, 0.03, 0.22))
    # With a radius of one metre.
    yield "fx_cb_explosion", timed(0.6, GLOW, pow_star(1.7, 0.2), ring(2.1, 0.3, "Camera", colors=[MAGENTA]),
                                   puffs("Fire", 6, [0.28, 0.42], [2, 3.5], [0.25, 0.4], sphere(0.1), colors=[GLOW, WHITE]),
                                   sparks(10, [4, 7], sphere(), 0.06, colors=[MAGENTA]))
    yield "fx_cb_gs_appear", timed(0.6, MAGENTA, thunder(1, 9, 0.3, at=[0, 4.5, 0], colors=[GLOW, MAGENTA]), pow_star(3),
                                   twinkles(sphere(0.7), count=5))
    yield "fx_cb_ga_snap", timed(0.4, MAGENTA, pow_star(1), ring(2.4, 0.3, "Camera"))
    wheel = particles("Wheel", "Hexagon", 1, at=[0, 1.5, -0.4], look={"facing": "Object"}, size=3.2, lifetime=0.9, rotation=ANY_TURN, spin=200,
                      sizeOverLife=[[0, 0.2], [0.6, 0.9], [0.8, 1.3], [1, 0]], colorOverLife=[[0, "#ffffff90"], [1, "#ffffff90"]])
    yield "fx_cb_gs_gather", timed(1.3, GLOW, wheel, bolts(1.4, [0.5, 0.9], at=[0, 1.2, 0], looping=False, duration=0.7, rate=26, colors=[MAGENTA]),
                                   ring(14, 0.5, at=GROUND, startDelay=0.68))


def spawned_objects():
    fields = {"previewSphere": "Preview", "fxExplode": "Fx/fx_ch_cb_00/fx_cb_explosion", "fxStart": "Fx/fx_ch_cb_00/fx_cb_gs_appear",
              "fxStartDuration": 0.15}
    preview = node("Preview", {"FxTint": {"color": f"{MAGENTA}48"}}, [shell(diameter=1)], active=False)
    yield "ExplosionBallClient", {"components": {"BulletExplosionBallClient": fields}, "children": [preview]}
