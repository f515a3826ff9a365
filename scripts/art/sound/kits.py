"""Each gang's own sound effects. A row `name: (kind, recipe)` gives Sound/SE/Actors/ch_001_gl/se_ch001gl_NAME."""

from .blocks import *
from .levels import *


def melee(weight, colour=None):
    """A swing and its hit; `colour` makes what the gang's weapon adds to the hit."""
    return {"melee_swing00": (SWING, lambda: swing(weight)),
            "melee_hit00": (HIT, lambda: mix(punch(weight), (colour(), 0.9)) if colour else punch(weight))}


def sword(pitch, colour=None):
    return {"melee_swing00": (SWING, lambda: blade(pitch)),
            "melee_hit00": (HIT, lambda: mix(cut(pitch), (colour(), 0.9)) if colour else cut(pitch))}


def burst_loop(shot, rate):
    """Half a second of automatic fire, so that its end sound follows soon."""
    return looped(repeated(shot, round(rate * 1.3), 1 / rate), 0.5, 1)


def orb(pitch, seconds):
    """A ball of light that leaves the hand."""
    return room(mix(zap(pitch * 4, pitch, seconds), (bell(pitch * 3, seconds / 4), 0.4), (thump(pitch / 3, seconds / 6), 0.7),
                    (whoosh(3000, 600, seconds, 0.1), 0.5)))


def rocket(seconds):
    return mix(gunshot(1.5, 550), (struck(flame(seconds, 1500), seconds / 3, 0.03), 0.7), (whoosh(4500, 900, seconds, 0.15), 0.6))


def chain(count, seconds):
    return debris(count, seconds, 2200)


def dark_blade(pitch):
    return mix(blade(pitch, 0.22), (warp(pitch / 3, pitch / 12, 0.25), 0.45))


def wave(size):
    """A wall of air."""
    seconds = 0.5 * size
    return room(mix(thump(48, 0.1 * size), (whoosh(2600, 160, seconds, 0.08) * wobble(26, 0.7, seconds), 1), (zap(700, 55, seconds), 0.5)))


def guitar_chord(notes, seconds):
    strings = sum(saw(hertz(note) * wobble(5, 0.004, seconds), seconds) for note in notes.split())
    return room(struck(band(driven(strings, 9), 100, 3800), seconds / 2, 0.004))


ELECTRA = melee(1, lambda: spark(0.18)) | {
    "aim_fire00": (SHOT, lambda: mix(gunshot(0.7, 2700, 0.35), (zap(4200, 600, 0.12), 0.7), (click(2600), 0.25, 0.07))),
    "reload00": (HANDLING, lambda: mix(magazine(2000, 0.8), (riser(900, 3200, 0.25), 0.15, 0.7))),
    "action_start00": (ABILITY, lambda: mix(riser(120, 700, 0.6), (swelled(arc(0.6), 0.8), 0.7))),
    "action_loop00": (LOOP, lambda: loop(arc(STEADY), (hum(100, 8), 0.6))),
    "action_fire00": (ABILITY, lambda: room(mix(spark(0.7), (whoosh(400, 3500, 0.5, 0.2), 1), (thump(70, 0.07), 0.8)))),
    "action_hit00": (HIT, lambda: mix(punch(1.8), (spark(0.5), 0.8))),
    "skill_start00": (ABILITY, lambda: mix(servo(200, 520, 0.3), (rack(1300), 0.8, 0.3), (riser(150, 1300, 0.8), 0.8))),
    "skill_fire00": (ABILITY, lambda: mix(rocket(0.9), (spark(0.8), 0.6), (scrape(3500, 1500, 0.9), 0.4))),
    "skill_loop00": (LOOP, lambda: loop(flame(STEADY, 1400), (arc(STEADY, 160), 0.5), (motor(330, STEADY), 0.3))),
    "skill_hit00": (BLAST, lambda: mix(explosion(0.8), (spark(0.7), 0.6))),
    "skill_end00": (ABILITY, lambda: mix(riser(900, 90, 0.6), (puff(2500, 9000, 0.12, 0.02), 0.5, 0.2))),
}

DIESEL = melee(1.9, lambda: clank(300)) | {
    "idle_loop00": (AURA, lambda: loop(engine(19, STEADY))),
    "aim_start00": (HANDLING._replace(level=-25), lambda: mix(faded(motor(glide(50, 320, 0.6), 0.6, 3000), 0.05, 0.1), (ratchet(12, 0.5, 1300)[::-1], 0.4))),
    "aim_loop00": (LOOP._replace(level=-28), lambda: loop(motor(320, STEADY, 3000), (rotor(40), 0.6))),
    "aim_end00": (HANDLING._replace(level=-25), lambda: mix(struck(motor(glide(320, 45, 0.9), 0.9, 3000), 0.4, 0.005), (ratchet(12, 0.8, 1300), 0.4))),
    "aim_fire00": (RAPID, lambda: mix(gunshot(0.75, 850, 0.3), (clank(640, 0.015), 0.3, 0.03))),
    "reload00": (HANDLING, lambda: mix(puff(2000, 8000, 0.14, 0.02), (chain(9, 0.4), 0.6, 0.35), (clank(280), 1, 0.85), (rack(900), 0.9, 1.05))),
    "action_start00": (ABILITY, lambda: faded(engine(glide(20, 75, 0.9), 0.9), 0.05, 0.15)),
    "action_fire00": (ABILITY, lambda: mix(ignition(0.6), (swing(2.5), 0.9), (clank(200), 0.6))),
    "action_hit00": (HIT, lambda: mix(punch(2.6), (clank(180, 0.12), 0.6))),
    "ga_landing": (BLAST, lambda: mix(explosion(0.8), (punch(3), 0.9), (debris(10, 0.7, 350), 0.35, 0.08))),
    "skill_start00": (ABILITY, lambda: mix(repeated(lambda: swelled(engine(glide(28, 90, 0.4), 0.4), 0.7), 2, 0.36), (clank(190, 0.15), 0.8, 0.72))),
    "skill_fire00": (ABILITY, lambda: mix(rocket(0.7), (swing(3), 0.8))),
    "skill_hit00": (BLAST, lambda: mix(explosion(1.4), (clank(130, 0.25), 0.7))),
}

ANTI = {
    "melee_swing00": (SWING, lambda: swing(0.9)),
    "aim_fire00": (BLAST, lambda: mix(gunshot(2, 2100, 1.2), (zap(5200, 260, 0.3), 0.35), (rack(1700), 0.2, 0.55))),
    "aim_charged00": (SIGNAL, lambda: tune("E6 B6", 0.05, beep, 0.02, 0.05)),
    "aim_hit00": (HIT, lambda: mix(punch(1.6), (zap(4200, 500, 0.12), 0.5), (ring(2100, 0.1), 0.4))),
    "reload00": (HANDLING, lambda: mix(rack(1400), (magazine(1500, 0.9), 1, 0.3))),
    "action_start00": (ABILITY, lambda: mix(warp(300, 900, 0.4), (tune("B5 F6", 0.08, beep, 0.02), 0.3))),
    "action_fire00": (ABILITY, lambda: mix(warp(260, 3200, 0.28), (thump(110, 0.03), 0.6, 0.24))),
    "skill_start00": (ABILITY, lambda: mix(riser(55, 330, 0.9), (rack(1100), 0.7, 0.75))),
    "skill_fire00": (BLAST, lambda: mix(gunshot(2, 700, 0.9), (warp(1500, 70, 0.7), 0.8))),
    "skill_fire00_exploded": (BLAST, lambda: mix((explosion(0.5)[::-1][-16000:], 0.7), (wave(2.4), 1, 0.48), (growl(42, 1.4), 0.5, 0.5))),
    "skill_loop00": (LOOP, lambda: loop(hum(41, 3, brightness=300), (wind(STEADY, 900) * wobble(3, 0.6, STEADY), 0.7))),
    "skill_hit00": (HIT, lambda: mix(warp(700, 90, 0.2), (punch(1), 0.7))),
    "skill_end00": (ABILITY, lambda: mix(warp(80, 2000, 0.35), (thump(60, 0.08), 0.9, 0.32))),
}

MIKADO = {
    "melee_swing00": (SWING, lambda: swing(0.9)),
    "aim_start00": (HANDLING, lambda: mix(riser(220, 880, 0.9), (sparkle(8, 0.8)[::-1], 0.3))),
    "aim_charged00": (SIGNAL, lambda: tune("A5 E6+A6", 0.05, last=0.16)),
    "aim_fire00": (SHOT, lambda: orb(330, 0.22)),
    "aim_fire01": (SHOT, lambda: mix(orb(165, 0.5), (gunshot(1.2, 800), 0.5))),
    "aim_hit00": (HIT, lambda: mix(orb(220, 0.14), (sparkle(4, 0.15), 0.4))),
    "reload00": (HANDLING, lambda: mix(tune("A4 B4 E5 F5 A5", 0.11, decay=0.07), (whoosh(500, 3000, 0.6, 0.8), 0.4))),
    "action_start00": (ABILITY, lambda: mix(riser(110, 520, 0.7), (ring(880, 0.2), 0.4))),
    "action_fire00": (BLAST, lambda: mix(explosion(0.9), (orb(130, 0.6), 0.7), (sparkle(10, 0.6), 0.25, 0.1))),
    "action_throw00": (SWING, lambda: mix(swing(1.4), (orb(260, 0.25), 0.6, 0.05))),
    "skill_start00": (ABILITY, lambda: mix(room(ring(147, 0.35), 0.8), (riser(80, 900, 1.2), 0.9), (choir("A3 E4 A4", 1.2), 0.5))),
    "skill_fire00": (BLAST, lambda: mix(orb(90, 0.9), (wave(1.5), 0.7))),
    "skill_hit00": (BLAST, lambda: mix(explosion(1.7), (ring(196, 0.4), 0.4), (sparkle(16, 1), 0.25, 0.2))),
}

ARISA = sword(3300) | {
    "aim_fire00": (SHOT, lambda: blade(3100, 0.18)),
    "aim_fire01": (SHOT, lambda: blade(3700, 0.15)),
    "aim_fire02": (SHOT, lambda: mix(blade(2500, 0.28), (swing(2), 0.7))),
    "aim_hit00": (HIT, lambda: cut(2900)),
    "reload00": (HANDLING, lambda: room(mix((scrape(5000, 2200, 0.35), 0.5), (click(2700), 1, 0.36), (knock(600), 0.6, 0.36)))),
    "action_start00": (ABILITY, lambda: mix(click(3000), (whoosh(300, 1800, 0.5, 0.85), 0.6), (ring(4200, 0.18), 0.4))),
    "action_fire00": (ABILITY, lambda: mix((warp(500, 4000, 0.16), 0.7), (blade(3500, 0.2), 1, 0.08))),
    "action_hit00": (HIT, lambda: mix(cut(2400), (cut(3600), 0.7, 0.07))),
    "skill_start00": (ABILITY, lambda: room(mix(knock(1250), (knock(1250), 1, 0.2), (thump(68, 0.13), 1, 0.42), (ring(4200, 0.25), 0.35, 0.42)), 0.8, 0.4)),
    "skill_fire00": (ABILITY, lambda: repeated(lambda: blade(uniform(2600, 4200), 0.12), 6, 0.085)),
    "skill_hit00": (BLAST, lambda: mix((click(2700), 0.6), (cut(2000), 1, 0.1), (explosion(0.6), 0.7, 0.1), (shards(10, 0.5), 0.4, 0.12))),
}

RADIVI = melee(0.8, lambda: mix(zap(2600, 380, 0.22), (tune("E6 B5", 0.07, beep, 0.02), 0.5, 0.04))) | {
    "aim_fire00": (SHOT, lambda: mix(zap(1900, 420, 0.14), (servo(700, 300, 0.12), 0.5), (whoosh(600, 3000, 0.25), 0.7))),
    "rezur_hammer": (SHOT, lambda: room(mix(clank(260, 0.1), (punch(1.8), 1), (zap(1200, 150, 0.15), 0.4)))),
    "reload00": (HANDLING, lambda: mix(servo(250, 520, 0.3), (servo(520, 330, 0.2), 0.8, 0.35), (tune("G5 C6 E6", 0.06, beep, 0.02), 0.6, 0.6))),
    "action_start00": (ABILITY, lambda: mix(tune("C6 A6 E6 G6 D6 C7", 0.05, beep, 0.014), (grit(9, 0.3), 0.5))),
    "action_fire00": (ABILITY, lambda: mix(swelled(motor(glide(120, 520, 0.7), 0.7, 3500), 0.3), (thump(130, 0.03), 0.7))),
    "action_loop00": (AURA, lambda: loop(motor(262, STEADY), (motor(267, STEADY), 0.8), (bell(1568, 0.1), 1.2, 0.5))),
    "skill_start00": (ABILITY, lambda: mix(tune("C5 G5 D#5 A#5 G5 D6 C6 G6", 0.06, beep, 0.018), (riser(130, 700, 0.7), 0.6))),
    "skill_fire00": (ABILITY, lambda: repeated(lambda: mix(swelled(motor(glide(150, uniform(450, 650), 0.5), 0.5, 3500), 0.2), thump(120, 0.03)), 3, 0.16)),
    "skill_loop00": (LOOP, lambda: loop(motor(220, STEADY), motor(277, STEADY), motor(331, STEADY))),
    "skill_hit00": (HIT, lambda: mix(coins(6, 0.25), (warp(400, 1800, 0.22), 0.7))),
}

ROSE = melee(1.1, lambda: mix((knock(900), 1.2), (rack(1900), 0.9, 0.06))) | {
    "aim_fire00": (RAPID, lambda: mix(gunshot(0.8, 1250, 0.4), (click(1900), 0.25, 0.045))),
    "reload00": (HANDLING, lambda: magazine(1450, 1.1)),
    "action_start00": (HANDLING, lambda: mix(clank(330, 0.06), (scrape(600, 1200, 0.2), 0.5, 0.08), (rack(950), 1, 0.3))),
    "action_fire00": (BLAST, lambda: rocket(0.9)),
    "action_fire00_explosion": (BLAST, lambda: mix(explosion(1.3), (debris(8, 0.8), 0.2, 0.15))),
    "skill_start00": (ABILITY, lambda: mix((puff(900, 3000, 0.05), 0.6), (tune("A6 A6 A6", 0.1, beep, 0.02), 0.7, 0.1), (puff(900, 3000, 0.03), 0.6, 0.45))),
    "skill_fire00": (ABILITY, lambda: mix(gunshot(1, 700), (swelled(sine(glide(1300, 2800, 0.8), 0.8), 0.2), 0.2), (swelled(rotor(13, 1.5), 0.7), 0.8))),
    "skill_hit00": (IMPACT, lambda: mix(punch(1.2), (grit(9, 0.2), 0.5))),
    "skill_fire00_loop": (LOOP._replace(curve=FAR), lambda: loop(rotor(13))),
    "skill_fire00_shot_loop": (LOOP._replace(curve=FAR, level=-17), lambda: burst_loop(lambda: gunshot(0.8, 750, 0.3), 16)),
    "skill_fire00_shot_end": (SHOT._replace(curve=FAR, level=-18), lambda: mix(gunshot(0.9, 750, 0.9), (riser(400, 60, 0.6), 0.2))),
    "skill_fire00_missile_shot": (ABILITY, lambda: mix((clank(500, 0.03), 0.5), whoosh(5000, 700, 0.8, 0.08), (ignition(0.5), 0.7))),
    "skill_fire00_missile_explosion": (BLAST, lambda: explosion(1.1)),
}

JUDGEMENT = melee(1.9, lambda: mix((thump(62, 0.09), 0.8), (chain(7, 0.3), 0.7, 0.05))) | {
    "aim_fire00": (SHOT, lambda: mix(gunshot(1.5, 1100, 0.8), (ring(2300, 0.07), 0.12), (click(2300), 0.2, 0.24))),
    "reload00": (HANDLING, lambda: mix(click(1600), (coins(5, 0.2), 0.4, 0.12), (repeated(lambda: click(1900), 3, 0.11), 0.7, 0.42),
                                       (ratchet(8, 0.25), 0.6, 0.8), (clank(950, 0.03), 1, 1.08))),
    "action_start00": (HANDLING, lambda: mix(chain(9, 0.4), (repeated(lambda: swing(0.8), 3, 0.15), 0.6))),
    "action_fire00": (ABILITY, lambda: mix(swing(1), (chain(14, 0.5), 0.7, 0.05))),
    "action_hit00": (ABILITY, lambda: room(mix((ratchet(6, 0.13, 2900), 0.8), (clank(1150, 0.09), 1, 0.14), (thump(90, 0.04), 0.6, 0.14)))),
    "skill_start00": (ABILITY, lambda: mix(faded(siren(700, 1400, 3, 0.8), 0.03, 0.3), (knock(330), 1))),
    "skill_fire00": (ABILITY, lambda: mix(wave(1.2), (room(ring(390, 0.3)), 0.7), (riser(110, 440, 0.4), 0.5))),
    "GS_loop": (LOOP._replace(level=-26), lambda: loop(hum(98, 1), (sine(784, STEADY) * wobble(4, 1, STEADY), 0.08))),
    "skill_hit00": (HIT, lambda: mix(ring(640, 0.08), (zap(1700, 500, 0.1), 0.7))),
    "skill_end00": (ABILITY, lambda: mix(riser(440, 70, 0.7), (whoosh(3000, 400, 0.6, 0.1), 0.5))),
    "skill_break00": (BLAST, lambda: room(mix(shards(26, 0.8, 2600), (wave(1), 0.8)))),
}

MARVELOUS = melee(1.5, lambda: ignition(0.25)) | {
    "aim_start00": (HANDLING, lambda: mix((repeated(lambda: click(3200), 2, 0.06), 0.6), (ignition(0.4), 1, 0.1))),
    "aim_loop00": (LOOP._replace(level=-18), lambda: looped(flame(1.4, 1100), 1, 1.3)),
    "aim_end00": (HANDLING, lambda: mix(struck(flame(0.5, 800), 0.12, 0.003), (puff(3000, 9000, 0.07, 0.02), 0.3, 0.08))),
    "aim_hit00": (IMPACT, lambda: mix(puff(2500, 9000, 0.06, 0.01), (grit(9, 0.25), 0.8), (ignition(0.2), 0.5))),
    "reload00": (HANDLING, lambda: mix((ratchet(5, 0.25, 1200), 0.6), (puff(2500, 9000, 0.1, 0.01), 0.6, 0.3), (clank(380, 0.12), 1, 0.8))),
    "action_start00": (ABILITY, lambda: mix(whoosh(1500, 6000, 0.5, 0.8), (repeated(lambda: click(3200), 4, 0.1), 0.6))),
    "action_fire00": (ABILITY, lambda: mix(ignition(0.9), (explosion(0.5), 0.5))),
    "action_fire00_loop": (LOOP._replace(level=-18), lambda: looped(mix(flame(1.4, 700), (wind(1.4, 2200), 0.4)), 1, 1.3)),
    "action_fire00_end": (ABILITY, lambda: mix(struck(flame(0.8, 700), 0.2, 0.003), (repeated(lambda: thump(75, 0.025), 3, 0.11), 0.5, 0.1))),
    "action_hit00": (HIT, lambda: ignition(0.35)),
    "skill_start00": (ABILITY, lambda: mix(swelled(flame(1, 1200), 0.85), (riser(70, 300, 1), 0.5))),
    "skill_fire00": (BLAST, lambda: mix(ignition(1.4), (growl(75, 1.1), 0.7), (explosion(0.8), 0.6))),
    "skill_fire00_loop": (LOOP, lambda: loop(flame(STEADY, 400), (hum(55, 2, brightness=250), 0.35))),
    "skill_hit00": (HIT, lambda: mix(ignition(0.4), (punch(1.4), 0.8))),
    "skill_end00": (ABILITY, lambda: mix(puff(2000, 8000, 0.2, 0.03), (struck(flame(0.6), 0.15), 0.8))),
}

NEMO = sword(2100, lambda: mix(warp(520, 60, 0.3), (growl(70, 0.3), 0.6))) | {
    "aim_hit00": (HIT, lambda: mix(cut(1900), (growl(110, 0.15), 0.3))),
    "reload00": (HANDLING, lambda: mix((choir("D4 F4 A4", 0.8), 0.7), (tune("D6 F6 A6", 0.2, ring, 0.08), 1, 0.15))),
    "action_start00": (ABILITY, lambda: mix(growl(58, 0.7), (whoosh(200, 1200, 0.7, 0.85), 0.6))),
    "action_fire00": (ABILITY, lambda: mix(swing(3), (growl(85, 0.5), 0.8), (warp(600, 80, 0.4), 0.5))),
    "action_hit00": (BLAST, lambda: mix(punch(2.8), (grit(14, 0.2, 600, 4000), 0.6), (growl(50, 0.5), 0.5))),
    "skill_start00": (ABILITY, lambda: mix(room(ring(147, 0.4, (1, 2, 2.4, 3, 4.2, 5.4)), 0.9, 0.4), (choir("D3 A3 D4 D#4", 1.4), 0.8))),
    "skill_fire00": (BLAST, lambda: mix((scrape(200, 520, 0.8), 0.7), (chain(12, 0.7), 0.3), (wave(1.8), 1, 0.5), (growl(48, 1.2), 0.7, 0.5))),
    "skill_loop00": (LOOP, lambda: loop(resonant(hum(73, 0.5) + hum(78, 1), (420, 800), 4), (wind(STEADY), 0.6))),
    "skill_hit00": (HIT, lambda: mix(cut(1500), (warp(900, 120, 0.25), 0.6))),
    "skill_end00": (ABILITY, lambda: mix((whoosh(300, 2000, 0.35, 0.9), 0.6), (room(clank(110, 0.2), 0.8, 0.4), 1, 0.33))),
}

EMMA = {
    "melee_swing00": (SWING, lambda: swing(0.9)),
    "aim_fire00": (SWING, lambda: mix((click(2000), 0.7), (swing(1.2), 1, 0.03), (zap(600, 1800, 0.15), 0.3))),
    "aim_landing00": (HANDLING, lambda: mix(clank(480, 0.05), (servo(260, 700, 0.22), 0.6, 0.08), (riser(300, 1600, 0.3), 0.4, 0.2))),
    "aim_loop00": (AURA, lambda: loop(hum(120, 10, brightness=1800), (arc(STEADY), 0.5))),
    "aim_hit00": (SHOT, lambda: room(mix(spark(0.28), (puff(1500, 12000, 0.01), 1), (thump(120, 0.02), 0.5)), 0.3)),
    "aim_end00": (HANDLING, lambda: mix(riser(1100, 90, 0.4), (spark(0.12), 0.6))),
    "reload00": (HANDLING, lambda: mix(ratchet(7, 0.45, 1700), (riser(400, 2400, 0.45), 0.4, 0.3), (click(2200), 1, 0.76))),
    "action_start00": (ABILITY, lambda: mix(riser(200, 800, 0.35), (click(1800), 0.7))),
    "action_fire00": (ABILITY, lambda: mix(warp(200, 1400, 0.25), (tune("F#5+C#6", 0, ring, 0.18), 0.8, 0.18), (thump(85, 0.05), 0.7, 0.18))),
    "action_loop00": (AURA, lambda: loop(hum(185, 3))),
    "action_hit00": (HIT, lambda: mix(ring(980, 0.06), (zap(2400, 800, 0.09), 0.7))),
    "action_break00": (ABILITY, lambda: mix(shards(14, 0.4), (riser(900, 100, 0.4), 0.6))),
    "skill_start00": (ABILITY, lambda: mix(riser(90, 1100, 1), (swelled(arc(1), 0.9), 0.5))),
    "skill_fire00": (BLAST, lambda: mix(wave(1.4), (spark(0.9), 0.6), (choir("F#4 C#5 F#5", 1), 0.5))),
    "skill_loop00": (LOOP, lambda: loop(hum(92, 4, brightness=1400), (arc(STEADY, 184), 0.3))),
    "skill_hit00": (HIT, lambda: mix(spark(0.25), (bell(1480, 0.05), 0.5))),
    "skill_end00": (ABILITY, lambda: mix(riser(740, 60, 0.8), (spark(0.2), 0.4))),
}

ROZAZ = {
    "melee_swing00": (SWING, lambda: swing(1.5)),
    "aim_fire00": (SHOT._replace(level=-13), lambda: mix(gunshot(1.9, 700, 0.7), (puff(900, 7000, 0.05), 0.5), (rack(1000), 0.35, 0.36))),
    "reload00": (HANDLING, lambda: mix((repeated(lambda: mix(knock(520), (click(1500), 0.8, 0.04)), 3, 0.24), 0.7), (rack(950), 1, 0.8))),
    "action_start00": (ABILITY, lambda: mix(swelled(engine(glide(35, 130, 0.6), 0.6), 0.7), (riser(80, 400, 0.6), 0.5))),
    "action_fire00": (BLAST, lambda: mix(wave(1.2), (gunshot(1.4, 500), 0.6))),
    "action_hit00": (HIT, lambda: mix(punch(1.8), (wave(0.5), 0.6))),
    "skill_start00": (ABILITY, lambda: mix(scrape(3200, 500, 0.5), (guitar_chord("E2 B2 E3", 0.8), 1, 0.42))),
    "skill_fire00": (BLAST, lambda: mix(wave(2), (guitar_chord("E2 B2 E3 B3", 1.3), 0.7), (explosion(0.8), 0.6))),
    "skill_loop00": (LOOP, lambda: loop(hum(41, 4, brightness=500), (rotor(4), 0.8))),
    "skill_hit00": (HIT, lambda: mix(wave(0.7), (punch(1.3), 0.7))),
    "skill_end00": (ABILITY, lambda: mix(riser(330, 45, 0.7), (whoosh(1800, 200, 0.6, 0.1), 0.6))),
}

VORIV = sword(1700, lambda: mix((clank(2600, 0.05), 0.7), (thump(75, 0.06), 0.7), (clank(1900, 0.09), 1, 0.09))) | {
    "aim_fire00": (RAPID._replace(level=-17), lambda: mix(gunshot(1.1, 1500), (ring(3100, 0.06), 0.4))),
    "aim_fire01": (RAPID._replace(level=-17), lambda: mix(gunshot(1.3, 900), (ring(2300, 0.07), 0.4))),
    "reload00": (HANDLING, lambda: mix((repeated(lambda: swing(0.6), 3, 0.1), 0.5), (magazine(2300, 0.5), 1, 0.3), (rack(1800), 0.9, 0.78))),
    "action_start00": (HANDLING, lambda: mix(scrape(1300, 3800, 0.28), (ring(1700, 0.16), 0.7, 0.22))),
    "action_fire00": (ABILITY, lambda: mix(blade(1900, 0.4), (whoosh(300, 2500, 0.4, 0.2), 0.9), (thump(75, 0.05), 0.6))),
    "action_fire01": (SHOT, lambda: mix(blade(1700, 0.22), (swing(1.8), 0.7))),
    "action_fire02": (SHOT, lambda: mix(blade(2100, 0.18), (swing(1.4), 0.7))),
    "action_fire03": (SHOT, lambda: mix(blade(1300, 0.34), (swing(2.8), 0.9))),
    "action_hit00": (HIT, lambda: mix(cut(1500), (punch(1.7), 0.8))),
    "skill_start00": (ABILITY, lambda: mix(riser(45, 260, 1.1), (swelled(arc(1.1, 70), 0.9), 0.4), (choir("C3 G3 C4", 1.2), 0.6))),
    "skill_fire00": (BLAST, lambda: mix(growl(62, 1.5), (explosion(1.1), 0.8))),
    "skill_swing00": (ABILITY, lambda: mix(swing(4), (growl(70, 0.4), 0.5))),
    "skill_step00": (HIT, lambda: mix(thump(42, 0.11), (puff(80, 700, 0.08), 0.8), (grit(9, 0.3), 0.2))),
    "skill_hit00": (BLAST, lambda: mix(punch(3.2), (explosion(0.9), 0.8), (debris(8, 0.6, 300), 0.3, 0.1))),
    "skill_end00": (ABILITY, lambda: mix(riser(260, 45, 0.9), (puff(1500, 7000, 0.2, 0.05), 0.5))),
}

KITS = {
    "ch_001_gl": ELECTRA, "ch_002_ds": DIESEL, "ch_003_an": ANTI, "ch_004_cb": MIKADO, "ch_005_sg": ARISA,
    "ch_006_fh": RADIVI, "ch_007_mr": ROSE, "ch_008_pm": JUDGEMENT, "ch_009_nt": MARVELOUS,
    "ch_010_nm": NEMO, "ch_011_em": EMMA, "ch_012_vl": ROZAZ, "ch_501_dn": VORIV,
}

ROWS = {f"Actors/{gang}/se_{gang.replace('_', '')}_{name}": row for gang, kit in KITS.items() for name, row in kit.items()}
# The floating swords ask for these three, with the letters of the gang's code swapped.
ROWS |= {f"Actors/ch_010_nm/se_ch010mn_aim_fire00{suffix}": (SHOT, lambda pitch=pitch: dark_blade(pitch))
         for suffix, pitch in {"_a": 2350, "_b": 2790, "_c": 3520}.items()}
