"""The clips of being hit, falling and getting up."""

from figure.algebra import FORWARD, Rotation, V, cos, sin
from figure.posing import Foot, Pose, Swing

from .clips import KNEELING, SQUAT, STAND, cycle, held, keyed
from .events import movement, step, voice

ON_THE_BACK = Pose(hips=(0, -0.76, -0.1), pelvis=(-86, 0, 0), chest=(6, 0, 0), head=(14, 24, 0),
                   left_foot=Foot(-0.2, 0.46, 0.005, -45, -20), right_foot=Foot(0.2, 0.73, 0.005, -65, 25),
                   left_arm=Swing(-6, 68, 25, -60), right_arm=Swing(-6, 48, 12, -50))
PRONE = Pose(hips=(0, -0.74, 0.2), pelvis=(86, 0, 0), chest=(-4, 0, 0), head=(-8, 65, 0),
             left_foot=Foot(-0.2, -0.8, 0.04, 140), right_foot=Foot(0.16, -0.84, 0.04, 150),
             left_arm=Swing(8, 125, 40, 80), right_arm=Swing(6, 30, 15, 60))
STRUCK = STAND.but(hips=(0, -0.07, -0.08), pelvis=(-6, 16, 0), chest=(-22, 14, 6), head=(-16, 12, 8),
                   left_arm=Swing(40, 45, 55), right_arm=Swing(30, 50, 50))
FLYING = Pose(hips=(0, -0.12, -0.1), pelvis=(-58, 0, 0), chest=(-10, 0, 0), head=(18, 0, 0),
              left_foot=Foot(-0.17, 0.42, 0.45, -40), right_foot=Foot(0.17, 0.45, 0.25, -20),
              left_arm=Swing(70, 50, 35), right_arm=Swing(60, 55, 30))
SLAMMED = ON_THE_BACK.but(head=(25, 0, 0), left_foot=Foot(-0.18, 0.34, 0.5, -85), right_foot=Foot(0.18, 0.44, 0.38, -75),
                          left_arm=Swing(40, 70, 30), right_arm=Swing(35, 60, 30))
BOUNCED = SLAMMED.but(hips=(0, -0.68, -0.1), chest=(16, 0, 0), left_foot=Foot(-0.2, 0.42, 0.34, -70),
                      right_foot=Foot(0.2, 0.5, 0.4, -80), left_arm=Swing(5, 75, 30, -40),
                      right_arm=Swing(5, 60, 25, -30))
# By int_damage_direction_type: the side that was hit, and the heading at which the hit travels.
KNOCKBACKS = {"F": 180, "L": 90, "B": 0, "R": -90}


def hit():
    doubled = STAND.but(hips=(0, -0.11, -0.05), chest=(16, 0, -4), head=(10, -6, 0),
                        left_arm=Swing(22, 20, 85, 50), right_arm=Swing(8, 30, 40))
    return keyed((0, STAND), (0.067, STRUCK), (0.24, doubled), (0.5, STAND))


def knockback(heading):
    """The chest goes first, a foot catches the weight, and the body swings back."""
    push = Rotation.of(0, heading) @ FORWARD
    lean = V(push.z, 0, -push.x)
    name = "right_foot" if push.x > 0.5 or push.z < -0.5 else "left_foot"
    foot = getattr(STAND, name)

    def stepped(share, lift):
        return {name: foot._replace(x=foot.x + push.x * 0.26 * share, z=foot.z + push.z * 0.34 * share, lift=lift)}

    thrown = STAND.but(hips=V(0, -0.07, 0) + push * 0.07, pelvis=lean * 14, chest=lean * 30, head=lean * -18,
                       left_arm=Swing(-55 * push.z + 10, 55 + 25 * push.x, 40),
                       right_arm=Swing(-45 * push.z + 10, 55 - 25 * push.x, 40), **stepped(0.3, 0.1))
    caught = thrown.but(hips=V(0, -0.2, 0) + push * 0.17, chest=lean * 14, head=lean * 22, **stepped(1, 0))
    braced = SQUAT.but(hips=V(0, -0.2, 0) + push * 0.1, pelvis=(14, 6, 0), chest=V(14, 0, 0) - lean * 8, **stepped(1, 0))
    return keyed((0, STAND), (0.06, thrown), (0.18, caught), (0.34, braced),
                 (0.48, STAND.but(hips=(0, -0.08, 0), **stepped(0.4, 0.06))), (0.6, STAND),
                 events=[voice(0, "Knockback"), step(0.17)])


def falling_backwards(cry):
    return keyed((0, STAND), (0.067, STRUCK), (0.22, FLYING), (0.38, SLAMMED), (0.5, BOUNCED), (0.66, ON_THE_BACK),
                 (0.8, ON_THE_BACK), events=[voice(0, cry), movement(0.38, "down")])


def somersault(cry):
    """Thrown high, once over backwards, and flat on the back."""
    arched = FLYING.but(hips=(0, 0.25, 0), pelvis=(-35, 0, 0), chest=(-30, 0, 0), head=(-30, 0, 0),
                        left_foot=Foot(-0.17, 0.1, 0.45, 50), right_foot=Foot(0.17, 0.3, 0.4, 30),
                        left_arm=Swing(-20, 70, 20), right_arm=Swing(-10, 75, 20))
    over = V(-360, 0, 0)
    return keyed((0, STRUCK), (0.1, arched), (0.3, arched.but(hips=(0, 0.45, 0), tumble=over * 0.42)),
                 (0.52, FLYING.but(hips=(0, 0, -0.1), tumble=over * 0.88)), (0.66, SLAMMED.but(tumble=over)),
                 (0.78, BOUNCED.but(tumble=over)), (0.95, ON_THE_BACK.but(tumble=over)),
                 frame_rate=40, events=[voice(0, cry), movement(0.66, "down")])


def get_up():
    sitting = ON_THE_BACK.but(pelvis=(-38, 0, 0), chest=(36, 0, 0), head=(12, 0, 0),
                              left_foot=Foot(-0.18, 0.24, 0.02, -10, -12), right_foot=Foot(0.18, 0.3, 0.04, -20, 20),
                              left_arm=Swing(-32, 30, 25), right_arm=Swing(40, 25, 50))
    crouched = SQUAT.but(hips=(0, -0.52, -0.14), pelvis=(24, 6, 0), chest=(34, 0, 0), head=(-12, 0, 0),
                         left_arm=Swing(25, 34, 15), right_arm=Swing(70, 30, 65))
    return keyed((0, ON_THE_BACK), (0.18, sitting), (0.36, crouched), (0.58, STAND.but(head=(10, 14, -6))),
                 (0.7, STAND), events=[step(0.34, 1)])


SAGGING = STAND.but(hips=(0, -0.17, -0.03), chest=(22, 0, 8), head=(18, 0, 0),
                    right_foot=Foot(0.15, -0.25, 0.07, 40, 14), left_arm=KNEELING.left_arm)


def dying_start():
    return keyed((0, STAND), (0.1, STRUCK), (0.4, SAGGING), (0.62, KNEELING.but(chest=(14, 0, 0), head=(-8, 0, 0))),
                 (0.78, KNEELING.but(chest=(32, 0, 0), head=(14, 0, 0))), (1.0, KNEELING), events=[voice(0, "Dying")])


def falling_forwards():
    arched = STRUCK.but(hips=(0, -0.06, 0.1), chest=(-30, 0, 0), head=(-28, 0, 0), left_arm=Swing(-40, 50, 30),
                        right_arm=Swing(-35, 55, 30))
    tipping = KNEELING.but(hips=(0, -0.47, 0.08), pelvis=(52, 0, 0), head=(-14, 20, 0), left_arm=Swing(50, 60, 50, 50),
                           right_arm=Swing(-10, 55, 50, 40), left_foot=Foot(-0.18, -0.2, 0.05, 60))
    return keyed((0, STAND), (0.08, arched), (0.3, SAGGING), (0.48, KNEELING), (0.7, tipping), (0.86, PRONE),
                 (0.96, PRONE.but(hips=(0, -0.7, 0.21), head=(-18, 60, 0))), (1.1, PRONE),
                 events=[voice(0, "Dead"), movement(0.86, "down")])


def dizzy(phase):
    """The chest circles over weak knees, and the head lags behind."""
    def circling(degrees, late):
        return V(degrees * cos(360 * phase - late), 0, degrees * sin(360 * phase - late))

    return STAND.but(hips=(0.05 * sin(360 * phase), -0.15 + 0.02 * cos(720 * phase), -0.03 * cos(360 * phase)),
                     pelvis=V(8, 0, 0) + circling(5, 0), chest=V(16, 0, 0) + circling(14, 30),
                     head=V(8, 0, 0) + circling(20, 85), left_foot=Foot(-0.22, 0.02, yaw=20),
                     right_foot=Foot(0.22, -0.02, yaw=-20),
                     left_arm=Swing(22 + 12 * cos(360 * phase - 70), 18 + 10 * sin(360 * phase - 70), 10),
                     right_arm=Swing(22 + 12 * cos(360 * phase - 70), 18 - 10 * sin(360 * phase - 70), 10))


def clips():
    return {"hit": hit(), "knockdown": falling_backwards("Knockdown"), "launch": somersault("Knockdown"),
            "get_up": get_up(), "stun": cycle(1.2, dizzy), "dying_start": dying_start(), "dying": held(KNEELING, 1.6, 1.4),
            "dead": falling_backwards("Dead"), "dead_forwards": falling_forwards(), "dead_headshot": somersault("Dead"),
            **{f"knockback_{side.lower()}": knockback(heading) for side, heading in KNOCKBACKS.items()}}
