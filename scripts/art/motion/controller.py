"""The controller that drives every actor. docs/animation.md tells its layers, and the slots that a kit fills."""

from figure.algebra import cos, sin

from . import gaits, travel
from .reactions import KNOCKBACKS

CLIP_FOLDER = "Actors/Common/Clips"
FULL_BANK = 180  # degrees a second

FLOATS = ("blend_move_speed blend_move_front blend_move_front_while_input blend_move_side blend_move_turn "
          "blend_weapon_type blend_throw_distance blend_reload_type blend_dodge_direction_type blend_damage_direction_x "
          "blend_damage_direction_y blend_combo_type blend_reaction value_climb_height").split()
SPEEDS = "walk aiming_walk crouch_walk dash dodge upper lower".split()
INTEGERS = ("lower_blend_type lower_front_leg_type dodge_type get_over_type sliding_type dead_type game_event_type "
            "emotion_type damage_direction_type prev_state_type combo_start combo_end action_type skill_type "
            "weapon_combo relax_type state_gang_place").split()
BOOLS = "crouch aiming attack reload revolver input_move is_far weapon_charged relax".split()
# Beside those that lead from any state.
OTHER_TRIGGERS = ("trg_state_gang_action_end trg_state_special_skill_end trg_state_steal_end trg_state_reload_upper "
                  "trg_weapon_charged trg_damage trg_crouch").split()


def clip(name):
    """A common clip. A kit's clip of the same name takes its place."""
    return {"clip": f"@{CLIP_FOLDER}/{name}.anim"}


def own(name):
    """A clip that only the kit has, for the kit's own states."""
    return {"clip": f"@{{own}}/{name}.anim"}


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


def _travel_states():
    walk = blend(["blend_move_front"], ([-gaits.BACK.speed], clip("walk_back")),
                 ([-gaits.EDGE_BACK.speed], clip("edge_back")), ([-gaits.CREEP_BACK.speed], clip("creep_back")),
                 ([0], clip("stand")), ([gaits.CREEP.speed], clip("creep")), ([gaits.STROLL.speed], clip("stroll")),
                 ([gaits.WALK.speed], clip("walk")), ([gaits.JOG.speed], banking("jog")),
                 ([gaits.RUN.speed], banking("run")))
    dash = blend(["blend_move_front"], ([gaits.JOG.speed], banking("jog")), ([gaits.RUN.speed], banking("run")),
                 ([gaits.DASH.speed], banking("dash")))
    sneak = blend(["blend_move_speed"], ([0], clip("crouch")), ([travel.SNEAK.speed], clip("sneak")),
                  ([travel.SNEAK_FAST.speed], clip("sneak_fast")))
    dodge = blend(["blend_dodge_direction_type"], *(([i], clip(name)) for i, name in enumerate(travel.DODGES)))
    return [
        state("idle", "idle", clip("idle"), when("bool_crouch", "crouch start", 0.05)),
        state("walk", "", walk, when("bool_crouch", "crouch loop", 0.15), speedParameter="float_walk_motion_speed"),
        state("crouch start", "idle", clip("crouch_start"), then("crouch loop", 0.05)),
        state("crouch loop", "idle", sneak, when("!bool_crouch, bool_input_move", "walk", 0.2),
              when("!bool_crouch", "crouch end", 0.05), speedParameter="float_crouch_walk_motion_speed"),
        state("crouch end", "idle", clip("crouch_end"), then("idle", 0.15, 0.7)),
        state("dash", "dash", dash, speedParameter="float_dash_motion_speed"),
        state("dodge", "", dodge, then("idle"), speedParameter="float_dodge_motion_speed"),
        state("jump", "jump", clip("jump"), then("fly")),
        state("fly", "fly", clip("fall")),
        state("landing", "landing", clip("land"), then("idle", 0.15, 0.8)),
        state("dash get over", "dash get over", clip("vault"), then("dash", 0.1, 0.95)),
        state("dash get over low speed", "dash get over", clip("vault_slow"), then("idle")),
        state("dash sliding", "dash sliding", clip("slide"), then("dash", 0.1, 0.92)),
        state("dash sliding lowspeed", "dash sliding", clip("slide_slow"), then("idle")),
        state("dash climb", "dash climb", clip("climb"), then("idle")),
        state("dash long jump start", "dash long jump", clip("long_jump"), then("dash long jump loop")),
        state("dash long jump loop", "dash long jump", clip("long_jump_loop")),
        state("dash landing", "dash landing", clip("dash_landing"), then("walk", 0.1, 0.95)),
    ]


def _combat_states():
    return [
        state("aiming", "aiming", clip("aim"), when("bool_reload", "aim reload", 0.1)),
        state("fire", "fire", clip("fire"), when("bool_reload", "aim reload", 0.1, exitTime=0.5), then("aiming", 0.05)),
        state("aim reload", "reload", clip("reload"), then("aim normal", 0.05)),
        # Waits for the end of the reload, so that a weapon that cools for longer doesn't play the clip again.
        state("aim normal", "aiming", clip("aim"), when("!bool_reload", "aiming", 0.05, keepPhase=True)),
        state("reload", "reload", clip("reload"), when("bool_aiming", "aiming", 0.05, exitTime=1), then("idle", 0.2)),
        state("melee attack", "melee attack", clip("melee"), then("idle", 0.15, 0.95)),
        state("gang action charging start", "gang action charging", clip("charge_start"),
              then("gang action charging", 0.05)),
        state("gang action charging", "gang action charging", clip("charge")),
        state("gang action", "gang action", clip("action"), then("idle", 0.15)),
        state("gang action start", "gang action", clip("action_start"), then("gang action loop", 0.03)),
        state("gang action loop", "gang action", clip("action_loop"),
              when("trg_state_gang_action_end", "gang_action_end", 0.05)),
        state("gang_action_end", "gang action", clip("action_end"), then("idle", 0.15)),
        state("special skill", "special skill", clip("skill"), then("idle", 0.15)),
        state("special skill start", "special skill", clip("skill_start"), then("special skill moving loop", 0.03)),
        state("special skill moving loop", "special skill", clip("skill_loop"),
              when("trg_state_special_skill_end", "special skill end", 0.05)),
        state("special skill end", "special skill", clip("skill_end"), then("idle", 0.15)),
    ]


def _reaction_states():
    return [
        *(state(f"knockback {side}", "knockback", clip(f"knockback_{side.lower()}"), then("idle", 0.15, 0.9))
          for side in KNOCKBACKS),
        state("knockdown", "knockdown", clip("knockdown"), then("knockdown end", 0)),
        state("knockdown end", "knockdown", clip("get_up"), then("idle", 0.15, 0.9)),
        state("upper", "upper", clip("launch"), then("upper end", 0)),
        state("upper end", "upper", clip("get_up"), then("idle", 0.15, 0.9)),
        state("stun", "", clip("stun")),
        state("dying start", "dying start", clip("dying_start"), then("dying loop")),
        state("dying loop", "dying", clip("dying")),
        state("dead", "dead", clip("dead")),
        state("dead F", "dead", clip("dead_forwards")),
        state("dead headshot", "dead", clip("dead_headshot")),
        state("respawn", "respawn", clip("get_up"), then("idle")),
    ]


# By int_state_gang_place: the state's tag, and its clip.
HOME_PLACES = {"centor": ("idle center", "idle"), "left": ("idle", "swagger"), "right": ("idle", "proud")}
REACTIONS = ("emote_wave", "emote_fist", "emote_laugh", "emote_taunt", "emote_clap")


def _gesture_states():
    back_home = (when(f"int_state_gang_place == {i}", f"home {place}", 0.25, exitTime=0.9)
                 for i, place in enumerate(HOME_PLACES))
    return [
        *(state(f"emotion {slot}", "emotion", clip(f"emotion0{slot + 1}"), then("idle", 0.2, 0.93)) for slot in (0, 1)),
        state("game start", "game event", clip("game_start"), then("idle", 0.2, 0.93)),
        state("game clear", "game event", clip("emote_fist"), then("game win 01", 0.2, 0.85)),
        state("game fail", "game event", clip("lose"), then("game fail loop")),
        state("game fail loop", "game event", clip("lose_loop")),
        state("game win 00", "game event", clip("win"), then("game win00 loop")),
        state("game win00 loop", "game event", clip("win_loop")),
        state("game win 01", "game event", clip("swagger")),
        state("game win 10", "game event", clip("emote_clap"), then("game win 01", 0.2, 0.85)),
        state("steal start", "", clip("steal_start"), then("steal loop", 0)),
        state("steal loop", "", clip("steal_loop"), when("trg_state_steal_end", "steal end", 0.1)),
        state("steal end", "", clip("steal_end"), then("idle")),
        state("rescue start", "", clip("rescue_start"), then("rescue loop", 0)),
        state("rescue loop", "", clip("rescue_loop")),
        *(state(f"home {place}", tag, clip(name)) for place, (tag, name) in HOME_PLACES.items()),
        state("wanted", "", clip("wanted")),
        state("battle idle", "idle", clip("idle")),
        state("battle aim idle loop", "idle", clip("aim")),
        state("bullet gacha walk", "", clip("walk")),
        state("touch reaction", "", blend(["blend_reaction"], *(([i], clip(name)) for i, name in enumerate(REACTIONS))),
              *back_home),
    ]


def _entries():
    """The transitions from any state, by trigger. The first one whose further conditions hold is taken."""
    def to(target, duration, condition=None, **fields):
        return {"to": target, "when": [condition] if condition else [], "duration": duration, **fields}

    def by(parameter, duration, *targets):
        """The first target is also for any other number."""
        return [*(to(target, duration, f"{parameter} == {i}") for i, target in enumerate(targets) if target != targets[0]),
                to(targets[0], duration)]

    crouched = to("crouch loop", 0.15, "bool_crouch", keepPhase=True)
    entries = {
        "aim": [to("aiming", 0.1)],
        "fire": [to("fire", 0.02)],
        "idle": [crouched, to("idle", 0.18)],
        "walk": [crouched, to("walk", 0.14, keepPhase=True)],
        "dash": [to("dash", 0.14, keepPhase=True)],
        "reload": [to("reload", 0.1)], "dodge": [to("dodge", 0.04)], "jump": [to("jump", 0.05)],
        "fly": [to("fly", 0.2)], "landing": [to("landing", 0.04)],
        "dash_jump": [to("dash long jump start", 0.08)], "dash_landing": [to("dash landing", 0.06)],
        "get_over": by("int_get_over_type", 0.06, "dash get over", "dash get over low speed"),
        "sliding": by("int_sliding_type", 0.06, "dash sliding", "dash sliding lowspeed"),
        "climb": [to("dash climb", 0.05)], "melee_attack": [to("melee attack", 0.06)],
        "gang_action_charging": [to("gang action charging start", 0.08)],
        "gang_action": by("int_action_type", 0.05, "gang action", "gang action start"),
        "special_skill": by("int_skill_type", 0.08, "special skill", "special skill start"),
        "steal": [to("steal start", 0.1)], "rescue": [to("rescue start", 0.1)],
        "knockback": by("int_damage_direction_type", 0.04, *(f"knockback {side}" for side in KNOCKBACKS)),
        "knockdown": [to("knockdown", 0.04)], "upper": [to("upper", 0.04)], "stun": [to("stun", 0.15)],
        "dying": [to("dying start", 0.06)],
        "dead": by("int_damage_direction_type", 0.06, "dead", "dead", "dead F", "dead", "dead headshot"),
        "respawn": [to("respawn", 0)],
        "emotion": by("int_emotion_type", 0.15, "emotion 0", "emotion 1"),
        "game_event": by("int_game_event_type", 0.15, "game start", "game clear", "game fail", "game win 00",
                         "game win 01", "game win 10"),
        **{f"idle_{place}": [to(f"home {place}", 0.2)] for place in HOME_PLACES},
        "gang_select": [to("battle idle", 0.2)], "gang_select_weapon": [to("battle aim idle loop", 0.2)],
        "bullet_gacha_walk": [to("bullet gacha walk", 0.2)], "touch_reaction": [to("touch reaction", 0.15)],
    }
    triggers = {name: "trg_fire" if name == "fire" else f"trg_state_{name}" for name in entries}
    return {triggers[name]: [each | {"when": [triggers[name], *each["when"]]} for each in transitions]
            for name, transitions in entries.items()}


def _strafing(leg, rings, standing):
    places = (([round(gait.speed * sin(heading), 3), round(gait.speed * cos(heading), 3)], clip(name))
              for name, (gait, heading) in travel.strafes(leg, rings).items())
    return blend(["blend_move_side", "blend_move_front"], ([0, 0], clip(standing)), *places)


def _legs_layer():
    """The legs go their own way while the arms aim or reload. Its clips have no tracks above the hips."""
    aims = "int_lower_blend_type > 0, int_lower_blend_type < 3"
    leaving = [when("int_lower_blend_type < 1", "default", 0.1), when("int_lower_blend_type > 2", "default", 0.05)]
    entering, states = [], []
    for leg, condition in (("Left", "int_lower_front_leg_type == 0"), ("Right", "int_lower_front_leg_type > 0")):
        upright, crouched = f"aiming walk front leg {leg[0]}", f"aiming crouch front leg {leg[0]}"
        entering.append(when(f"{aims}, {condition}", upright, 0.1))
        states += [state(upright, "", _strafing(leg, travel.UPRIGHT_RINGS, "strafe_stand"), *leaving,
                         when("bool_crouch", crouched, 0.1), speedParameter="float_aiming_walk_motion_speed"),
                   state(crouched, "", _strafing(leg, travel.CROUCHED_RINGS, f"duck_{leg[0].lower()}"), *leaving,
                         when("!bool_crouch", upright, 0.15), speedParameter="float_crouch_walk_motion_speed")]
    return {"name": "Legs Layer", "states": [state("default", "", {}, *entering), *states]}


def _damage_layer():
    return {"name": "Damage Layer", "weight": 0.45, "mask": ["**/Character1_Spine"],
            "states": [state("empty", "", {}), state("damage", "", clip("hit"), then("empty", 0.2, 0.4))],
            "anyState": [when("trg_damage", "damage", 0.04)]}


def _carry_layer(triggers):
    """Keeps the arms on a long weapon during a walk or a dash."""
    carried = ("trg_state_walk", "trg_state_dash")
    return {"name": "Carry Layer", "states": [
        state("empty", "", {}, *(when(trigger, "carry", 0.14) for trigger in carried)),
        state("carry", "", clip("carry"), *(when(trigger, "empty", 0.1) for trigger in triggers if trigger not in carried))]}


def _card_layer():
    return {"name": "Card Layer", "states": [
        state("empty", "", {}, when("bool_revolver, int_lower_blend_type == 0", "revolver start", 0.08)),
        state("revolver start", "", clip("revolver_start"), then("revolver loop", 0.05)),
        state("revolver loop", "", clip("revolver_loop"), when("!bool_revolver", "revolver end", 0.05),
              when("int_lower_blend_type != 0", "empty", 0.1)),
        state("revolver end", "", clip("revolver_end"), then("empty", 0.15, 0.5))]}


def _combo_legs_layer():
    """In place of the legs' layer during a sword's combo, which restarts it with each cut."""
    return {"name": "Combo Legs Layer", "weight": 0, "states": [
        state("aiming walk combo", "", _strafing("Right", travel.UPRIGHT_RINGS, "strafe_stand"),
              speedParameter="float_lower_motion_speed")]}


def controller(kit_states=(), kit_entries=None):
    """A kit's states and entries are added to the base layer, or replace those of the same name or trigger."""
    states = [*_travel_states(), *_combat_states(), *_reaction_states(), *_gesture_states(), *kit_states]
    entries = _entries() | (kit_entries or {})
    base = {"name": "Base Layer", "states": list({each["name"]: each for each in states}.values()),
            "anyState": [transition for transitions in entries.values() for transition in transitions]}
    return {"floats": dict.fromkeys(FLOATS, 0) | {f"float_{name}_motion_speed": 1 for name in SPEEDS},
            "integers": {f"int_{name}": int(name == "lower_front_leg_type") for name in INTEGERS},
            "bools": {f"bool_{name}": False for name in BOOLS},
            "triggers": list(dict.fromkeys([*entries, *OTHER_TRIGGERS])),
            "layers": [base, _legs_layer(), _damage_layer(), _carry_layer(entries), _card_layer(), _combo_legs_layer()]}
