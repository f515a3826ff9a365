"""The sound effects that all gangs share, below Sound/SE/. A row is `name: (kind, recipe)`."""

from .blocks import *
from .levels import *


def step(surface, pitch):
    """A heel, and the sole after it. The ground speaks louder than the body's weight."""
    return mix((thump(pitch, 0.01), 0.25), surface(), (surface(), 0.4, uniform(0.055, 0.075)))


def swirl(pitch, rate):
    """The steady sound of a status effect."""
    return loop((hum(pitch, rate, brightness=pitch * 4), 1), (sine(pitch * 6, STEADY) * wobble(rate * 2, 1, STEADY), 0.2))


def ticking(notes):
    """A gauge that runs."""
    return looped(tune(" ".join([notes] * 6), 1 / 16, beep, 0.016), 0.5, 1.3)


def bubble():
    pitch = uniform(220, 600)
    return struck(sine(glide(pitch, pitch * 2.6, 0.08), 0.08), 0.03, 0.004)


def air_brake():
    return puff(2500, 9000, 0.13, 0.015)


def bus(firing, seconds):
    return mix(engine(firing, seconds), (band(noise(seconds), 120, 900), 0.25))


def cash_register():
    return mix((rack(1500), 0.6), (tune("E6+B6", 0, decay=0.22), 1, 0.1))


def stab(notes, gap, last=0.3):
    """Horns, with a drum and a cymbal on the final chord."""
    end = gap * (len(notes.split()) - 1)
    return mix(tune(notes, gap, horn, 0.05, last), (thump(60, 0.1), 0.6, end), (crash(0.25), 0.3, end))


# By Game::StageMaterial. Each gives se_footstep_NAME_1 and _2.
GROUNDS = {
    "Default": lambda: mix(puff(500, 3800, 0.011), (knock(uniform(430, 500)), 0.3), (grit(3, 0.02), 0.3)),
    "Stone": lambda: mix(puff(900, 5500, 0.008), (knock(uniform(540, 640)), 0.4), (grit(5, 0.05), 0.35)),
    "Wood": lambda: knock(uniform(190, 240)),
    "Metal": lambda: clank(uniform(330, 400), 0.045),
    "Plain": lambda: mix(puff(2000, 8000, 0.028, 0.012), (grit(6, 0.07), 0.4)),
    "Soil": lambda: mix(puff(150, 1100, 0.02, 0.004), (grit(4, 0.04), 0.2)),
    "Cloth": lambda: puff(200, 1400, 0.022, 0.008),
    "Brick": lambda: mix(puff(600, 3000, 0.012), (knock(uniform(600, 700)), 0.35)),
    "Gravel": lambda: mix(grit(16, 0.1, 900, 6000), (puff(300, 2000, 0.025), 0.4)),
    "Marble": lambda: room(mix(knock(uniform(950, 1100)), puff(1800, 8000, 0.005)), 0.3, 0.25),
    "Mud": lambda: mix(whoosh(350, 1700, 0.11, 0.2), (bubble(), 0.4, 0.03)),
    "Sand": lambda: mix(puff(1000, 6000, 0.03, 0.018), (grit(12, 0.09, 3000, 9000), 0.3)),
    "Tutanaga": lambda: mix(clank(uniform(170, 210), 0.06), (debris(3, 0.06, 900), 0.4)),
    "Wiremesh": lambda: debris(6, 0.07, 1700),
    "Glass": lambda: mix(ring(uniform(1700, 2000), 0.025, (1, 2.32, 3.1)), (puff(1500, 7000, 0.006), 0.8)),
}


def footstep_name(ground, foot):
    return f"se_footstep_{ground.lower()}_{foot}"


FOOTSTEPS = {footstep_name(ground, foot): (STEP, lambda surface=surface, foot=foot: step(surface, 78 + 12 * foot))
             for ground, surface in GROUNDS.items() for foot in (1, 2)}

MOTIONS = {
    "se_move_dash": (MOVE, lambda: mix(whoosh(400, 2200, 0.3, 0.2), (grit(5, 0.06), 0.5))),
    "se_move_dodge": (MOVE, lambda: mix(swing(1.6), (puff(150, 1300, 0.04), 0.8, 0.24), (grit(6, 0.12), 0.3, 0.25))),
    "se_move_jump": (MOVE, lambda: mix(step(GROUNDS["Stone"], 110), (whoosh(500, 2600, 0.25), 0.7))),
    "se_move_landing": (MOVE, lambda: mix(thump(70, 0.04), (puff(250, 2500, 0.03), 0.9), (grit(7, 0.12), 0.35))),
    "se_move_vault": (MOVE, lambda: mix(puff(400, 2600, 0.014), (swing(1.4), 0.8, 0.04))),
    "se_move_climb": (MOVE, lambda: repeated(lambda: mix(puff(300, 2400, 0.015), (scrape(900, 1800, 0.1), 0.4)), 3, 0.16)),
    "se_move_slide": (MOVE, lambda: mix(whoosh(2600, 700, 0.55, 0.12), (grit(22, 0.45), 0.4))),
    "se_move_down": (HIT, lambda: mix(thump(58, 0.07), (puff(120, 1200, 0.05), 1), (punch(0.7), 0.4, 0.16), (grit(8, 0.3), 0.2))),
}

HITS = {
    "se_battle_hit_player01": (HIT._replace(takes=4), lambda: mix(punch(0.7), (bell(1900, 0.018), 0.5))),
    "se_battle_hit_headshot": (HIT, lambda: mix((punch(0.9), 0.8), (ring(2350, 0.12, (1, 1.5, 2.01)), 1))),
    "se_battle_hit_shield": (HIT, lambda: mix(zap(2600, 900, 0.12), (ring(1500, 0.05), 0.7), (thump(130, 0.02), 0.5))),
    "se_battle_hit_drone": (HIT, lambda: mix(clank(820, 0.05), (spark(0.12), 0.5))),
    "se_battle_shieldbreak": (ABILITY, lambda: room(mix(shards(18, 0.45), (zap(2200, 140, 0.4), 0.6), (thump(80, 0.06), 0.7)))),
    "se_battle_atm_hit": (HIT._replace(takes=4), lambda: mix(clank(520, 0.06), (coins(2, 0.08), 0.35, 0.03))),
    "se_battle_car_hit": (HIT, lambda: mix(clank(210, 0.11), (thump(70, 0.04), 0.6), (coins(2, 0.1), 0.2, 0.04))),
    "se_impact_stone": (IMPACT, lambda: mix(puff(700, 6000, 0.014), (grit(7, 0.16), 0.4), (thump(150, 0.012), 0.5))),
    "se_impact_metal": (IMPACT, lambda: ricochet(3300)),
    "se_impact_wood": (IMPACT, lambda: mix(knock(340), (grit(5, 0.08, 900), 0.4))),
    "se_impact_soil": (IMPACT, lambda: mix(puff(140, 1300, 0.03), (grit(9, 0.2), 0.25))),
    "se_impact_glass": (IMPACT, lambda: shards(6, 0.16)),
}

GOLD_AND_CHESTS = {
    "se_game_money_get00": (GOLD, lambda: mix(tune("B5 E6", 0.055, decay=0.04, last=0.1), (coins(2, 0.06), 0.45))),
    "se_game_money_get01": (GOLD, lambda: mix(tune("B5 E6 G#6 B6", 0.045, decay=0.05, last=0.13), (coins(7, 0.25), 0.55))),
    "se_game_money_get02": (GOLD, lambda: mix(cash_register(), (coins(20, 0.6), 0.6, 0.1),
                                              (tune("E6 G#6 B6 E7", 0.06, last=0.18), 0.6, 0.2))),
    "se_game_money_drop00": (GOLD, lambda: mix(coins(10, 0.4), (tune("A5 F5 D5", 0.06, beep, 0.03), 0.35))),
    "se_ambient_atm_exploded": (BLAST, lambda: mix(explosion(0.8), (cash_register(), 0.5, 0.12), (coins(26, 1), 0.5, 0.2))),
    "se_ambient_car_exploded": (BLAST, lambda: mix(explosion(1.7), (debris(12, 1.1, 400), 0.4, 0.15), (coins(40, 1.7), 0.4, 0.3))),
    "se_ambient_atm_loop": (AURA, lambda: loop((hum(100, 1, brightness=350), 0.35), (tune("E6 B5 E6", 0.12, decay=0.06), 1, 0.5))),
    "se_ambient_atm_alarm": (LOOP, lambda: loop(repeated(lambda: ring(1250, 0.07), 39, 1 / 16))),
    "se_ambient_car_loop": (AURA, lambda: loop(engine(22, STEADY))),
    "se_ambient_car_alarm": (LOOP, lambda: loop(siren(700, 1300, 2, STEADY), (engine(22, STEADY), 0.6))),
}

CARDS_AND_STATUS = {
    "se_game_revolver_roll00": (SIGNAL, lambda: room(mix((ratchet(8, 0.26), 0.6), (clank(900, 0.04), 0.9, 0.3), (gunshot(0.9, 2000), 0.6, 0.36),
                                                          (tune("E5+B5 E6+B6", 0.07, last=0.2), 0.8, 0.38)), 0.25, 0.15)),
    "se_battle_bullet_available01": (SIGNAL, lambda: mix((rack(2000), 0.6), (tune("A5 E6", 0.07, last=0.14), 1, 0.1))),
    "se_battle_bullet_end01": (SIGNAL, lambda: mix(tune("E5 B4", 0.08, decay=0.06), (whoosh(2500, 500, 0.25), 0.3))),
    "se_game_liferecovery": (SIGNAL, lambda: mix(tune("E5 G#5 B5 E6 G#6 B6", 0.12, decay=0.16), (choir("E4 B4", 1.1), 0.4))),
    "se_battle_level_up": (FANFARE, lambda: mix(tune("E5 G#5 B5 E6+B5", 0.07, beep, 0.035, 0.14), (sparkle(9, 0.5), 0.5, 0.2))),
    "se_battle_gangskill_charge": (FANFARE, lambda: mix((riser(180, 900, 0.35), 0.6), (tune("E5+B5+E6", 0, decay=0.25), 1, 0.32),
                                                        (sparkle(8, 0.4), 0.4, 0.35))),
    "se_battle_gangskill_fire": (FANFARE, lambda: mix((whoosh(400, 7000, 0.2, 0.85), 0.7), (stab("E3+B3+E4+G4", 0, 0.22), 1, 0.17),
                                                      (blade(3100), 0.5, 0.12))),
    "se_gang_an_charge": (SIGNAL, lambda: mix((click(1700), 0.8), riser(260, 1500, 1))),
    "se_battle_buff_status01": (ABILITY, lambda: mix((riser(220, 880, 0.3), 0.6), (tune("A4 E5 A5", 0.07, last=0.18), 1, 0.12))),
    "se_battle_buff_status02": (ABILITY, lambda: mix(tune("D5 A5 D6", 0.06, last=0.16), (coins(6, 0.3), 0.5, 0.1))),
    "se_battle_buff_guard": (ABILITY, lambda: mix((whoosh(400, 2500, 0.2, 0.8), 0.6), (room(ring(520, 0.22)), 1, 0.16))),
    "se_battle_buff_search": (SIGNAL, lambda: mix(*((room(bell(1480, 0.12), 0.6, 0.5), 0.5 ** n, 0.22 * n) for n in range(3)))),
    "se_battle_debuff_slow": (ABILITY, lambda: mix(riser(520, 70, 0.6), (thump(60, 0.08), 0.5))),
    "se_battle_debuff_poison": (ABILITY, lambda: mix(scattered(bubble, 12, 0.5), (puff(3000, 8000, 0.12, 0.04), 0.3))),
    "se_batte_debuff_stun": (ABILITY, lambda: mix(spark(0.5), (tune("B6 G6 B6 G6 B6", 0.09, decay=0.04), 0.45, 0.15))),
    "se_battle_buff_status01_loop": (AURA, lambda: swirl(220, 2)),
    "se_battle_buff_status02_loop": (AURA, lambda: loop((hum(294, 2), 0.5), (scattered(lambda: coins(1, 0), 9, STEADY, 1), 0.8))),
    "se_battle_buff_guard_loop": (AURA, lambda: swirl(130, 1)),
    "se_battle_buff_search_loop": (AURA, lambda: loop((hum(185, 1), 0.15), (room(bell(1480, 0.14), 0.8, 0.6), 1, 0.4))),
    "se_battle_debuff_slow_loop": (AURA, lambda: swirl(62, 0.5)),
    "se_battle_debuff_poison_loop": (AURA, lambda: loop(scattered(bubble, 26, STEADY, 1), (hum(58, 1, brightness=250), 0.3))),
}

WORLD = {
    "se_battle_drone_move": (AURA, lambda: loop(motor(186 * wobble(1, 0.02, STEADY), STEADY), (motor(191, STEADY), 0.8), (rotor(31), 0.5))),
    "se_battle_drone_break": (ABILITY, lambda: mix(explosion(0.5), (spark(0.35), 0.5), (riser(700, 90, 0.6), 0.35), (debris(7, 0.5), 0.4, 0.1))),
    "se_battle_drone_alert": (HANDLING, lambda: tune("A5 D#6 A5 D#6", 0.07, beep, 0.022)),
    "se_battle_drone_shot": (RAPID, lambda: room(mix(zap(2400, 380, 0.15), (gunshot(0.5, 2400, 0.2), 0.5)), 0.3)),
    "se_battle_elite_shot": (RAPID, lambda: mix(gunshot(0.9, 1000), (zap(1500, 200, 0.1), 0.3))),
    "se_battle_stungun": (ABILITY, lambda: mix(spark(0.6), (gunshot(0.6, 2200), 0.6))),
    "se_btl_bus_drive01a": (SIGNAL, lambda: mix(faded(bus(drop(17, 44, 0.45, 1.6), 1.6), 0.08, 0.03), (air_brake(), 0.3))),
    "se_btl_bus_drive01b": (LOOP, lambda: looped(bus(44, 1.4), 1, 1.3)),
    "se_btl_bus_drive01c": (SIGNAL, lambda: mix(faded(bus(glide(44, 18, 1.5), 1.5), 0.004, 0.8), (air_brake(), 0.5, 1),
                                                (swelled(sine(2600 * wobble(11, 0.01, 0.6), 0.6)), 0.08, 0.4))),
    "se_btl_bus_dooropen01": (SIGNAL, lambda: room(mix(air_brake(), (servo(130, 190, 0.35), 0.4, 0.1), (clank(240), 0.9, 0.45)))),
    "se_btl_bus_buzzer": (SIGNAL, lambda: mix((click(1500), 0.4), (tune("E6 C6", 0.22, decay=0.16, last=0.25), 1, 0.02))),
    "se_ambient_city": (AMBIENCE, lambda: looped(mix(wind(9, 420), (band(noise(9), 45, 170), 0.8), (swelled(engine(glide(40, 31, 4), 4)), 0.4, 1),
                                                     (room(swelled(siren(620, 860, 0.6, 3)), 1, 2), 0.05, 4.5)), 8, 8.8)),
}

CALLS_AND_RESULTS = {
    "se_alert_info": (SIGNAL, lambda: tune("A5+E6 E5+B5 A5+E6 E5+B5", 0.14, beep, 0.045)),
    "se_battle_countdown": (SIGNAL, lambda: mix(tune("B4+B5", 0, beep, 0.06), (knock(700), 0.5))),
    "se_battle_gamestart_readyfire": (FANFARE, lambda: mix((rack(1500), 0.6), (gunshot(1.8), 0.9, 0.22), (stab("E4+B4+E5", 0), 1, 0.22))),
    "se_battle_kingpin": (FANFARE, lambda: mix(stab("E4+B4 E4+B4 G4+D5 A4+E5+A5", 0.13), (coins(14, 0.7), 0.35, 0.4))),
    "se_battle_chat_window_open": (SIGNAL, lambda: mix((whoosh(700, 4000, 0.12), 0.5), (tune("E5 A5", 0.05, decay=0.035), 1, 0.02))),
    "se_battle_chat_windowclose": (SIGNAL, lambda: mix((whoosh(4000, 700, 0.12), 0.5), (tune("A5 E5", 0.05, decay=0.035), 1, 0.02))),
    "se_battle_chat_window_button": (SIGNAL, lambda: mix(bubble(), (tune("B5", 0, decay=0.05), 0.7, 0.04))),
    "se_result_gameend": (FINALE, lambda: mix(repeated(lambda: ring(880, 0.3, (1, 2.02, 2.74, 4.1)), 3, 0.17),
                                              (stab("E3+B3+E4+G#4", 0, 0.45), 1, 0.5))),
    "se_result_win": (FINALE, lambda: mix(stab("B3+E4 E4+G#4 G#4+B4 B4+E5 A4+C#5 B4+D#5 E4+B4+E5+G#5", 0.14, 0.55), (sparkle(16, 1), 0.3, 0.85))),
    "se_result_stamp": (SIGNAL, lambda: mix((whoosh(3000, 500, 0.1, 0.8), 0.4), (punch(1.5), 1, 0.09))),
    "se_battle_resalt_guage_up": (GAUGE, lambda: ticking("E5 G#5 B5 E6")),
    "se_battle_resalt_guage_down": (GAUGE, lambda: ticking("B4 G4 E4 B3")),
    "se_battle_resalt_rank_up": (FANFARE, lambda: mix(stab("E4+B4 G#4+E5 B4+E5+G#5", 0.11, 0.4), (sparkle(14, 0.8), 0.4, 0.25))),
    "se_battle_resalt_rank_down": (FANFARE, lambda: mix(tune("B3+E4 A#3+D#4 E3+G3+A#3", 0.2, horn, 0.07, 0.3), (debris(6, 0.4, 400), 0.4, 0.4))),
    "se_battle_safe_gauge_up": (GAUGE, lambda: looped(repeated(lambda: mix(coins(1, 0), (click(2200), 0.6)), 24, 1 / 16), 1, 1.3)),
    "se_battle_safe_gauge_max": (FANFARE, lambda: mix(clank(150, 0.16), (thump(52, 0.1), 0.9), (cash_register(), 0.7, 0.15), (sparkle(9, 0.5), 0.3, 0.3))),
}

ROWS = {f"Battle/{name}": row for table in (FOOTSTEPS, MOTIONS, HITS, GOLD_AND_CHESTS, CARDS_AND_STATUS, WORLD, CALLS_AND_RESULTS)
        for name, row in table.items()}
