"""The clips that say something: emotes, the start and the end of a battle, the lobby's poses, and work on the ground."""

from figure.algebra import V, cos, sin
from figure.posing import Foot, Pose, Reach, Swing

from .clips import FIST_ON_HIP, KNEELING, LEFT_ARM, SQUAT, STAND, cycle, held, keyed
from .events import step, voice

TRIUMPH = STAND.but(hips=(-0.04, -0.03, 0), pelvis=(0, 8, -7), chest=(-10, -10, 12), head=(-4, 6, -12),
                    left_arm=Swing(8, 128, 30, -50), right_arm=Reach((0.4, 1.16, 0.1), (-72, 60, 0)))
SWAGGER = STAND.but(hips=(-0.05, -0.03, 0), pelvis=(0, -12, -7), chest=(-8, 4, 11), head=(-6, 10, -9),
                    left_foot=Foot(-0.13, -0.02, yaw=-18), right_foot=Foot(0.22, 0.1, yaw=22), left_arm=FIST_ON_HIP,
                    right_arm=Reach((0.34, 1.2, 0.14), (-80, 30, 0)))
WIDE = Pose(hips=(0, -0.06, 0), chest=(-8, 0, 0), left_foot=Foot(-0.24, 0, yaw=-20), right_foot=Foot(0.24, 0, yaw=20),
            left_arm=FIST_ON_HIP, right_arm=FIST_ON_HIP)
DEJECTED = STAND.but(hips=(0, -0.1, -0.04), pelvis=(10, 0, 0), chest=(36, 0, 0), head=(30, 0, 0),
                     left_arm=Swing(42, 8, 6), right_arm=Swing(42, 8, 6))


def repeating(first, second, start, beat, count):
    """Keys that go to and fro between two poses."""
    return [(start + beat * i, (first, second)[i % 2]) for i in range(count)]


def wave():
    up = STAND.but(hips=(0.04, -0.03, 0), chest=(-6, 6, -12), head=(-4, 0, -8), left_arm=Swing(14, 112, 10, -80))
    over = up.but(hips=(0.05, -0.05, 0), chest=(-6, 6, -17), head=(-4, 0, 2), left_arm=Swing(14, 122, 52, -85))
    return keyed((0, STAND), *repeating(up, over, 0.25, 0.18, 7), (1.7, STAND))


def fist_pump():
    raised = STAND.but(chest=(-12, 14, 0), head=(-12, -8, 0), left_arm=Swing(140, 24, 40))
    pulled = SQUAT.but(hips=(0, -0.17, -0.03), pelvis=(10, -8, 0), chest=(20, -20, 6), head=(-6, 20, 0),
                       left_arm=Swing(8, 18, 130), left_foot=Foot(-0.17, 0.14, 0.2, 30))
    return keyed((0, STAND), (0.28, raised), (0.42, pulled), (0.6, pulled.but(left_arm=Swing(55, 18, 105))),
                 (0.72, pulled), (1.1, pulled.but(left_foot=STAND.left_foot)), (1.4, STAND))


def clap():
    def hands(apart, dip):
        return STAND.but(hips=(0, -0.03 - dip, 0), pelvis=(2, 0, 0), chest=(-4 + dip * 150, 0, 0), head=(-4, 0, 6),
                         left_arm=Reach((-apart, 1.14 - dip, 0.26)), right_arm=Reach((apart, 1.14 - dip, 0.26)))

    return keyed((0, STAND), *repeating(hands(0.26, 0), hands(0.08, 0.03), 0.22, 0.12, 11), (1.7, STAND))


def bow():
    straight = Pose(hips=(0, -0.01, 0), chest=(-8, 0, 0), left_foot=Foot(-0.11, 0, yaw=-14),
                    right_foot=Foot(0.11, 0, yaw=14), left_arm=Swing(10, 70, 20), right_arm=Swing(0, 18, 8))
    low = straight.but(hips=(0, -0.04, -0.12), pelvis=(42, 0, 0), chest=(24, 0, 0), head=(12, 0, 0),
                       left_arm=Swing(36, 6, 100, 80), right_arm=Swing(-30, 50, 12))
    return keyed((0, STAND), (0.3, straight), (0.65, low), (1.2, low.but(chest=(28, 0, 0))), (1.55, straight), (1.8, STAND))


def taunt():
    out = STAND.but(hips=(0, -0.1, 0.02), pelvis=(12, 24, 0), chest=(10, 14, 0), head=(-24, -34, 8),
                    left_arm=Swing(88, 34, 18, -10, 20), right_arm=FIST_ON_HIP)
    come = out.but(chest=(2, 14, 0), head=(-30, -34, 10), left_arm=Swing(74, 34, 88, -10, -50))
    return keyed((0, STAND), *repeating(out, come, 0.3, 0.17, 6), (1.45, come), (1.8, STAND))


def dance():
    def beat(side):
        arms = [Swing(20, 140, 10), Swing(-10, 40, 100, 70)][::side]
        feet = [Foot(0.3, 0.05, 0.01, 40, 25), Foot(0.14, 0, yaw=15)][::side]
        return Pose(hips=(0.1 * side, -0.05, 0), pelvis=(0, 12 * side, 13 * side), chest=(-6, -16 * side, -24 * side),
                    head=(-12, -18 * side, 8 * side), left_foot=feet[0]._replace(x=-feet[0].x, yaw=-feet[0].yaw),
                    right_foot=feet[1], left_arm=arms[0], right_arm=arms[1])

    dip = WIDE.but(hips=(0, -0.22, -0.03), chest=(18, 0, 0), left_arm=Swing(35, 20, 110, 50),
                   right_arm=Swing(35, 20, 110, 50))
    beats = [(0.2 + 0.22 * i, (dip, beat(1), dip, beat(-1))[i % 4]) for i in range(8)]
    spin = V(0, 360, 0)
    return keyed((0, STAND), *beats, (1.92, dip), (2.3, beat(1).but(tumble=spin)), (2.55, beat(1).but(tumble=spin)),
                 (2.8, STAND.but(tumble=spin)))


def sigh():
    inhaling = STAND.but(chest=(-14, 0, 0), head=(-18, 0, 0), left_arm=Swing(10, 40, 70), right_arm=Swing(10, 40, 70))
    return keyed((0, STAND), (0.3, inhaling), (0.6, DEJECTED),
                 *repeating(DEJECTED.but(head=(30, 22, 0)), DEJECTED.but(head=(30, -22, 0)), 0.85, 0.25, 3), (1.9, STAND))


def laugh():
    back = WIDE.but(hips=(0, -0.05, 0.05), pelvis=(-8, 0, 0), chest=(-22, 0, 0), head=(-26, 0, 0))
    doubled = WIDE.but(hips=(0, -0.14, -0.06), pelvis=(20, 0, 0), chest=(26, 0, 0), head=(-10, 0, 0),
                       left_arm=Swing(24, 10, 90, 75))
    return keyed((0, STAND), *repeating(back, back.but(hips=(0, -0.09, 0.05), chest=(-12, 0, 0)), 0.25, 0.1, 7),
                 *repeating(doubled, doubled.but(hips=(0, -0.1, -0.06), chest=(17, 0, 0)), 1.1, 0.1, 5), (1.9, STAND))


# In the order of the BattleEmotion table.
EMOTES = {"emote_wave": wave, "emote_fist": fist_pump, "emote_clap": clap, "emote_bow": bow, "emote_taunt": taunt,
          "emote_dance": dance, "emote_sigh": sigh, "emote_laugh": laugh}


def game_start():
    """Loosens the neck, and points at the city."""
    pointing = STAND.but(hips=(0, -0.1, 0.02), pelvis=(6, 26, 0), chest=(2, 22, 0), head=(-6, -44, 0),
                         left_arm=Reach((-0.12, 1.3, 0.62)), right_arm=Swing(-20, 34, 90))
    return keyed((0, STAND), (0.25, WIDE.but(head=(0, 0, 24))), (0.5, WIDE.but(head=(0, 0, -24))),
                 (0.75, STAND.but(chest=(-10, -24, 0), left_arm=Swing(60, 30, 130))), (0.9, pointing),
                 (1.4, pointing.but(hips=(0, -0.08, 0.03))), (1.7, STAND), events=[voice(0.75, "Game_Start")])


def win():
    leaping = TRIUMPH.but(hips=(0, 0.36, 0), left_foot=Foot(-0.17, 0.1, 0.72, 30),
                          right_foot=Foot(0.18, -0.25, 0.6, 75))
    winding = SQUAT.but(left_arm=Swing(-10, 25, 115), right_arm=Swing(-30, 28, 50))
    return keyed((0, STAND), (0.24, winding), (0.48, leaping), (0.7, TRIUMPH.but(hips=(0, -0.04, 0))),
                 (0.8, TRIUMPH.but(hips=(0, -0.22, -0.03), chest=(10, -6, 4), left_arm=Swing(20, 85, 95, -50))),
                 (1.1, TRIUMPH), events=[voice(0.3, "Game_Win"), step(0.7)])


def lose():
    clutching = STAND.but(chest=(-16, 0, 0), head=(-22, 0, 0), left_arm=Swing(110, 55, 125, 20),
                          right_arm=Swing(110, 55, 125, 20))
    return keyed((0, STAND), (0.25, clutching), (0.6, clutching.but(chest=(-20, 8, 0))), (0.95, DEJECTED),
                 (1.3, BEATEN.but(chest=(40, 0, 0))), (1.6, BEATEN))


BEATEN = KNEELING.but(chest=(32, 0, 0), head=(28, 0, 0), right_arm=Swing(58, 16, 12))


def working(phase, reach):
    """On one knee, with both hands busy in turn at `reach`."""
    def hand(side):
        turn = 360 * phase + 90 * side
        return Reach((0.14 * side, reach[0] + 0.06 * sin(turn), reach[1] + 0.09 * cos(turn)))

    return KNEELING.but(chest=(24, 9 * sin(360 * phase), 0), head=(-6, 0, 0), left_arm=hand(-1), right_arm=hand(1))


def card():
    """The left hand spins the cards before the chest, over whatever the body does."""
    raised = STAND.but(left_arm=Swing(48, 22, 95, 35, -20))
    flicked = STAND.but(left_arm=Swing(70, 60, 20, -20, 25))
    return {"revolver_start": keyed((0, STAND), (0.133, raised), only=LEFT_ARM),
            "revolver_loop": cycle(0.6, lambda phase: STAND.but(left_arm=Swing(48, 22, 95 + 5 * sin(360 * phase), 35,
                                                                               -20 + 14 * cos(360 * phase))), only=LEFT_ARM),
            "revolver_end": keyed((0, raised), (0.1, flicked), (0.3, STAND), only=LEFT_ARM)}


def poster():
    """Not a motion: six poses, of which the wanted poster holds one."""
    pointing = WIDE.but(chest=(6, 16, 0), head=(4, -12, 0), left_arm=Swing(84, 8, 4))
    crossed = WIDE.but(chest=(-6, 0, 0), left_arm=Reach((0.08, 1.12, 0.24)), right_arm=Reach((-0.08, 1.18, 0.26)))
    low = SQUAT.but(hips=(0, -0.34, 0), pelvis=(20, 0, 0), chest=(10, 0, 0), head=(-16, 0, 10),
                    left_arm=Swing(34, 24, 60, 40), right_arm=Swing(34, 24, 60, 40))
    poses = (SWAGGER, TRIUMPH, pointing, crossed, low, STAND.but(head=(0, 30, 8), left_arm=FIST_ON_HIP))
    return keyed(*((0.2 * i, pose) for i, pose in enumerate(poses)), frame_rate=5)


def clips():
    stealing, rescuing = (0.62, 0.46), (0.42, 0.44)
    return {name: make() for name, make in EMOTES.items()} | card() | {
        # The two slots in which an actor puts the emote that it plays.
        "emotion01": keyed((0, STAND), (0.2, STAND)), "emotion02": keyed((0, STAND), (0.2, STAND)),
        "game_start": game_start(), "win": win(), "win_loop": held(TRIUMPH, 1.2, 1.6, frame_rate=30),
        "swagger": held(SWAGGER), "proud": held(WIDE), "lose": lose(), "lose_loop": held(BEATEN, 2, 1.2),
        "wanted": poster(),
        "steal_start": keyed((0, STAND), (0.3, working(0, stealing))),
        "steal_loop": cycle(0.4, lambda phase: working(phase, stealing)),
        "steal_end": keyed((0, working(0, stealing)), (0.2, SQUAT.but(left_arm=Swing(-30, 30, 100))), (0.4, STAND)),
        "rescue_start": keyed((0, STAND), (0.3, working(0, rescuing)), events=[voice(0, "Rescue")]),
        "rescue_loop": cycle(0.9, lambda phase: working(phase, rescuing)),
    }
