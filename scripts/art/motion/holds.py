"""The five ways to hold a main weapon. Each gives a kit its clips "aim", "fire" and "reload", and may give "carry"."""

from collections import namedtuple

from figure.posing import Reach, Swing

from .clips import ARMS, FRONT_LEG, RIGHT_ARM, STAND, blade, both_hands, held, keyed
from .events import MUZZLE, effect, shot, sound, voice

# `aim` is its pose, for kits that start their own clips from it.
Hold = namedtuple("Hold", "name front_leg aim clips")

# The shot comes before any weapon's next trigger.
FIRING = [shot(0.016), effect(0.016, "{flash}", MUZZLE, is_attach=True), sound(0.016, "{se}aim_fire00")]
RELOADING = [sound(0.1, "{se}reload00"), voice(0.1, "Reload")]


def aiming(pose):
    return held(pose, 2, 0.3, frame_rate=10)


def carrying(only=ARMS, **arms):
    """The arms keep the weapon like this during a walk or a dash."""
    return held(STAND.but(pelvis=(0, 0, 0), chest=(0, 0, 0), **arms), 0.6, 0.5, only=only)


def _pistol():
    aim = FRONT_LEG["Right"].but(chest=(2, -26, 0), head=(-1, 38, -5), left_arm=Swing(-12, 30, 100, 35),
                                 right_arm=Reach((0.16, 1.18, 0.585), (0, 0, 0)))
    kicked = aim.but(chest=(-4, -21, 0), head=(1, 34, -5), right_arm=Reach((0.17, 1.25, 0.48), (-30, 0, 0)))
    fire = keyed((0, aim), (0.02, aim), (0.06, kicked), (0.18, aim.but(right_arm=Reach((0.16, 1.17, 0.575), (3, 0, 0)))),
                 (0.3, aim), frame_rate=60, events=FIRING, calls=[(0.03, "OnShot")])

    raised = aim.but(chest=(6, 4, 0), head=(14, 18, 0), right_arm=Reach((0.13, 1.12, 0.3), (-50, -25, -10)),
                     left_arm=Reach((-0.27, 0.88, 0.02)))
    below = raised.but(left_arm=Reach((-0.02, 0.92, 0.3)))
    slapped = raised.but(chest=(0, 6, 0), right_arm=Reach((0.13, 1.18, 0.3), (-62, -25, -10)),
                         left_arm=Reach((0.03, 1.08, 0.3)))
    racking = raised.but(head=(8, 16, 0), right_arm=Reach((0.12, 1.06, 0.33), (-8, -30, 25)),
                         left_arm=Reach((-0.08, 1.15, 0.33)))
    racked = racking.but(chest=(3, -4, 0), left_arm=Reach((-0.1, 1.14, 0.2)))
    flicked = raised.but(right_arm=Reach((0.15, 1.07, 0.31), (-34, -20, -25)))
    reload = keyed((0, aim), (0.2, raised), (0.32, flicked), (0.55, below), (0.65, slapped), (0.82, racking),
                   (0.95, racked), (1.2, aim), events=RELOADING)
    return Hold("pistol", "Right", aim, {"aim": aiming(aim), "fire": fire, "reload": reload})


def _rifle():
    # So far to the right that its holder sees it past the figure's head.
    aim = FRONT_LEG["Left"].but(chest=(8, 26, 0), head=(-4, -36, -10), **both_hands((0.33, 1.08, 0.2)))
    kicked = aim.but(chest=(1, 31, 0), head=(0, -39, -10), **both_hands((0.335, 1.1, 0.13), (-7, 0, 0)))
    fire = keyed((0, aim), (0.02, aim), (0.05, kicked), (0.16, aim.but(**both_hands((0.33, 1.075, 0.21), (1, 0, 0)))),
                 (0.3, aim), frame_rate=60, events=FIRING)

    def tilted(left, pitch=-32):
        return aim.but(chest=(6, 8, 0), head=(16, -14, 0), right_arm=Reach((0.16, 1, 0.2), (pitch, -30, -20)),
                       left_arm=Reach(left))

    reload = keyed((0, aim), (0.2, tilted((0, 1, 0.32))), (0.36, tilted((-0.34, 0.9, 0.22), -26)),
                   (0.55, tilted((-0.24, 0.84, 0))), (0.76, tilted((-0.02, 0.9, 0.32))),
                   (0.85, tilted((0.02, 1.04, 0.32), -44)), (1, tilted((0, 1.2, 0.34), -20)),
                   (1.1, tilted((0.02, 1.16, 0.2), -16)), (1.3, aim), events=RELOADING)
    return Hold("rifle", "Left", aim, {"aim": aiming(aim), "fire": fire, "reload": reload,
                                       "carry": carrying(**both_hands((0.17, 1, 0.17), (-28, -55, 0)))})


def _heavy():
    def braced(back=0.0, pitch=0, lean=0):
        return FRONT_LEG["Left"].but(chest=(4 - lean, 24, -4), head=(-2 + lean, -36, 2),
                                     **both_hands((0.24, 0.92, 0.1 - back), (pitch, 0, 0), (-0.13, 0.1, 0.2)))

    aim = braced()
    fire = keyed((0, aim), (0.02, aim), (0.045, braced(0.045, -3, 4)), (0.09, braced(0.01, 1, 1)),
                 (0.13, braced(0.025, -1, 2)), (0.3, aim), frame_rate=60, events=FIRING)

    def venting(left, pitch=-58):
        return aim.but(chest=(-8, 10, 6), head=(-8, 6, 0), right_arm=Reach((0.3, 1.02, 0.16), (pitch, 0, 0)),
                       left_arm=Reach(left))

    away, knocking = (-0.2, 1.24, 0.3), (0.14, 1.14, 0.3)
    reload = keyed((0, aim), (0.28, venting(away)), (0.44, venting(knocking, -50)), (0.6, venting(away)),
                   (0.74, venting(knocking, -48)), (0.95, venting(away, -62)), (1.2, braced(0, 10, -8)), (1.4, aim),
                   events=RELOADING)
    return Hold("heavy", "Left", aim, {
        "aim": aiming(aim), "fire": fire, "reload": reload,
        "carry": carrying(**both_hands((0.24, 0.96, 0.1), (-22, -35, 0), (-0.12, 0.06, 0.2)))})


def _blade():
    aim = FRONT_LEG["Right"].but(chest=(8, 4, 0), head=(-8, 10, 0), left_arm=Swing(30, 30, 85, 40),
                                 right_arm=blade((0.2, 1, 0.34), (-0.15, 0.8, 0.6)))
    wound = aim.but(chest=(-4, 48, 0), head=(0, -32, 0), left_arm=Swing(70, 10, 60, 50),
                    right_arm=blade((0.38, 1.38, -0.05), (0.3, 0.7, -0.6)))
    cutting = aim.but(chest=(14, 0, 0), right_arm=blade((0.14, 1.12, 0.52), (0.1, 0.15, 1)))
    through = aim.but(chest=(22, -42, 4), head=(-16, 48, 0), left_arm=Swing(-35, 45, 50),
                      right_arm=blade((-0.24, 0.86, 0.34), (-0.85, -0.4, -0.1)))
    fire = keyed((0, aim), (0.08, wound), (0.13, cutting), (0.19, through), (0.3, through), (0.5, aim), frame_rate=60,
                 events=[sound(0.07, "{se}aim_fire00"), shot(0.13)])
    flicked = aim.but(chest=(4, 22, 0), head=(10, 10, 0), right_arm=blade((0.48, 0.9, 0.16), (0.8, -0.5, 0.3)))
    reload = keyed((0, aim), (0.2, aim.but(right_arm=blade((0, 1.25, 0.34), (-0.6, 0.8, 0)))), (0.32, flicked),
                   (0.55, flicked), (0.8, aim), events=RELOADING)
    return Hold("blade", "Right", aim, {
        "aim": aiming(aim), "fire": fire, "reload": reload,
        "carry": carrying(RIGHT_ARM, right_arm=blade((0.36, 0.88, -0.12), (0.3, -0.05, -1)))})


def _cast():
    """For what is thrown, or sent off with the right hand."""
    aim = FRONT_LEG["Left"].but(chest=(-2, 26, 0), head=(2, -38, 0), left_arm=Reach((-0.16, 1.14, 0.5), (8, 0, 8)),
                                right_arm=Reach((0.42, 1.28, -0.08), (-70, 30, 0)))
    wound = aim.but(chest=(-12, 42, -4), head=(8, -52, 0), right_arm=Reach((0.36, 1.4, -0.3), (-110, 30, 0)))
    released = aim.but(chest=(12, -30, 4), head=(-10, 16, 0), left_arm=Swing(-10, 36, 95),
                       right_arm=Reach((0.14, 1.28, 0.56), (-10, 0, 0)))
    through = released.but(chest=(24, -44, 6), head=(-20, 28, 0), right_arm=Reach((-0.04, 0.94, 0.5), (40, -30, 0)))
    fire = keyed((0, aim), (0.05, wound), (0.12, released), (0.21, through), (0.5, aim), frame_rate=60,
                 events=[sound(0.08, "{se}aim_fire00"), shot(0.12)])

    def gathering(apart, turn):
        return aim.but(chest=(10, -6, 0), head=(18, -6, 0), left_arm=Reach((-apart, 1.04 + turn, 0.3), (20, 30, 10)),
                       right_arm=Reach((apart, 1.04 - turn, 0.3), (-20, -40, 0)))

    reload = keyed((0, aim), (0.22, gathering(0.13, 0.08)), (0.42, gathering(0.12, -0.08)), (0.62, gathering(0.13, 0.08)),
                   (0.78, gathering(0.34, 0).but(chest=(-8, -6, 0))), (1, aim), events=RELOADING)
    return Hold("cast", "Left", aim, {"aim": aiming(aim), "fire": fire, "reload": reload})


PISTOL, RIFLE, HEAVY, BLADE, CAST = _pistol(), _rifle(), _heavy(), _blade(), _cast()


def clip_name(hold, slot):
    """The pistol's clips are those that the controller names."""
    return slot if hold is PISTOL else f"{hold.name}_{slot}"


def clips():
    return {clip_name(hold, slot): clip for hold in (PISTOL, RIFLE, HEAVY, BLADE, CAST) for slot, clip in hold.clips.items()}
