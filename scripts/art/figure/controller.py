"""The controller that drives the figure's clips. docs/animation.md lists its parameters."""

from . import gaits
from .algebra import cos, sin
from .clips import DODGES, STRAFES

CLIP_FOLDER = "Actors/Common/Clips"
FULL_BANK = 180  # degrees a second


def clip(name):
    return {"clip": f"@{CLIP_FOLDER}/{name}.anim"}


def blend(parameters, *children):
    """Each child is (its place, a motion)."""
    return {"blendBy": parameters, "children": [{"at": at, **motion} for at, motion in children]}


def banking(name):
    return blend(["blend_move_turn"], ([-FULL_BANK], clip(f"{name}_left")), ([0], clip(name)),
                 ([FULL_BANK], clip(f"{name}_right")))


def state(name, tag, motion, *transitions, **fields):
    return {"name": name, "tag": tag, **motion, **fields, "transitions": list(transitions)}


def when(conditions, to, duration, **fields):
    return {"to": to, "when": conditions.split(", "), "duration": duration, **fields}


def then(to, duration=0.1, exit_time=1):
    return {"to": to, "exitTime": exit_time, "duration": duration}


def base_layer():
    walk = blend(["blend_move_front"], ([-gaits.BACK.speed], clip("walk_back")),
                 ([-gaits.EDGE_BACK.speed], clip("edge_back")), ([-gaits.CREEP_BACK.speed], clip("creep_back")),
                 ([0], clip("stand")), ([gaits.CREEP.speed], clip("creep")),
                 ([gaits.STROLL.speed], clip("stroll")),
                 ([gaits.WALK.speed], clip("walk")), ([gaits.JOG.speed], banking("jog")),
                 ([gaits.RUN.speed], banking("run")))
    dash = blend(["blend_move_front"], ([gaits.JOG.speed], banking("jog")), ([gaits.RUN.speed], banking("run")),
                 ([gaits.DASH.speed], banking("dash")))
    dodge = blend(["blend_dodge_direction_type"], *(([number], clip(name)) for number, name in enumerate(DODGES)))
    states = [
        state("idle", "idle", clip("idle")),
        state("walk", "", walk, speedParameter="float_walk_motion_speed"),
        state("dash", "dash", dash, speedParameter="float_dash_motion_speed"),
        state("aiming", "aiming", clip("aim")),
        state("fire", "fire", clip("fire"), then("aiming", 0.05)),
        state("reload", "reload", clip("reload"), {**then("aiming", 0.05), "when": ["bool_aiming"]}, then("idle", 0.2)),
        state("dodge", "", dodge, then("idle"), speedParameter="float_dodge_motion_speed"),
        state("jump", "jump", clip("jump"), then("fly")),
        state("fly", "fly", clip("fall")),
        state("landing", "landing", clip("land"), then("idle")),
        state("knockback", "knockback", clip("hit"), then("idle")),
        state("knockdown", "knockdown", clip("knockdown"), then("knockdown end", 0)),
        state("knockdown end", "knockdown", clip("get_up"), then("idle")),
        state("dying start", "dying start", clip("dying_start"), then("dying loop")),
        state("dying loop", "dying", clip("dying")),
        state("dead", "dead", clip("dead")),
        state("respawn", "respawn", clip("get_up"), then("idle")),
        state("game win 00", "game event", clip("win"), then("game win00 loop")),
        state("game win00 loop", "game event", clip("win_loop")),
    ]
    # Where two triggers are set in one frame, the later one here has the last word.
    entries = [("idle", "idle", 0.18), ("walk", "walk", 0.14), ("dash", "dash", 0.14), ("aim", "aiming", 0.1),
               ("reload", "reload", 0.1), ("dodge", "dodge", 0.05), ("jump", "jump", 0.05), ("fly", "fly", 0.2),
               ("landing", "landing", 0.04), ("knockback", "knockback", 0.04), ("knockdown", "knockdown", 0.04),
               ("dying", "dying start", 0.06), ("dead", "dead", 0.15), ("respawn", "respawn", 0),
               ("game_event", "game win 00", 0.15)]
    any_state = [when(f"trg_state_{trigger}", to, duration, **({"keepPhase": True} if to in ("walk", "dash") else {}))
                 for trigger, to, duration in entries]
    any_state.insert(4, when("trg_fire", "fire", 0.02))
    return {"name": "Base Layer", "states": states, "anyState": any_state}


def lower_layer():
    """The legs go their own way while the arms aim or reload. Its clips have no tracks above the hips."""
    rings = (([round(gait.speed * sin(heading), 3), round(gait.speed * cos(heading), 3)], clip(name))
             for name, (gait, heading) in STRAFES.items())
    strafe = blend(["blend_move_side", "blend_move_front"], ([0, 0], clip("strafe_stand")), *rings)
    return {"name": "Lower Layer", "states": [
        state("default", "", {}, when("int_lower_blend_type > 0, int_lower_blend_type < 3", "aiming walk front leg R",
                                      0.1)),
        state("aiming walk front leg R", "", strafe, when("int_lower_blend_type < 1", "default", 0.1),
              when("int_lower_blend_type > 2", "default", 0.05), speedParameter="float_aiming_walk_motion_speed"),
    ]}


def damage_layer():
    return {"name": "Damage Layer", "weight": 0.6, "mask": ["**/Character1_Spine"],
            "states": [state("empty", "", {}), state("damage", "", clip("hit"), then("empty", 0.2, 0.4))],
            "anyState": [when("trg_damage", "damage", 0.04)]}


def controller():
    layers = [base_layer(), lower_layer(), damage_layer()]
    moves = ("blend_move_front", "blend_move_side", "blend_move_turn", "blend_dodge_direction_type")
    speeds = (f"float_{name}_motion_speed" for name in ("walk", "aiming_walk", "dash", "dodge"))
    return {"floats": dict.fromkeys(moves, 0) | dict.fromkeys(speeds, 1),
            "integers": {"int_lower_blend_type": 0},
            "bools": {"bool_aiming": False},
            "triggers": [transition["when"][0] for layer in layers for transition in layer.get("anyState", ())],
            "layers": layers}
