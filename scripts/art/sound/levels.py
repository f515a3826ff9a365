"""How loud each kind of sound is, and where the files lie. The check reads this too, so it needs no numpy."""

import collections

from synth import ROOT

SERVED = ROOT / "content/served/default"

# Every effect and voice is stored equally loud to the ear: its loudest WINDOW has this level, in decibels of full scale.
# That leaves a shot's first crack room above its body. The kind's `level` then becomes the volume of its record, so a new balance needs no new synthesis.
STORED_LEVEL = -17
WINDOW = 0.1
CEILING = -2.5  # for peaks; the encoder overshoots

NEAR, MIDDLE, FAR = 2002, 2001, 2003  # curve types: the sound manager's template gives their roll-offs

# What is heard again and again has some takes: they differ in their noise, and each play draws one.
Kind = collections.namedtuple("Kind", "level priority curve vary is_loop mixer takes", defaults=(MIDDLE, 0, False, None, 1))

STEP = Kind(-22, 20, NEAR, vary=0.08)
MOVE = Kind(-21, 50, NEAR, vary=0.05)
IMPACT = Kind(-23, 40, NEAR, vary=0.1, takes=3)
HANDLING = Kind(-20, 70, NEAR, vary=0.02)
RAPID = Kind(-17, 80, vary=0.05, takes=4)  # shots that overlap
SHOT = Kind(-14, 90, vary=0.035, takes=3)
SWING = Kind(-18, 80, vary=0.07, takes=2)
HIT = Kind(-16, 100, vary=0.06, takes=2)
ABILITY = Kind(-16, 120, vary=0.015)
BLAST = Kind(-13, 130, FAR, vary=0.05)
GOLD = Kind(-18, 140, vary=0.015)
SIGNAL = Kind(-18, 160)
FANFARE = Kind(-15, 200)
FINALE = Kind(-14, 200, mixer=2007)  # everything else makes room
AURA = Kind(-31, 60, NEAR, is_loop=True)
LOOP = Kind(-22, 110, is_loop=True)
AMBIENCE = Kind(-33, 190, is_loop=True)
GAUGE = Kind(-24, 190, is_loop=True)

GRUNT = Kind(-21, 60, 3001, vary=0.02)
CALL = Kind(-18, 100, 3001)
CRY = Kind(-16, 140, 3001)
CHATTER = Kind(-23, 30, 3001, vary=0.1)
ANNOUNCEMENT = Kind(-13, 200, 3001)

MUSIC_VOLUME = 0.38
SCENE_MUSIC_VOLUME = 0.54  # of the tutorial, and for a drawn gang
HOME_MUSIC_VOLUME = 0.75  # little else is heard there, and a match must not be louder; the title's music is as loud
