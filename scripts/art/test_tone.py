#!/usr/bin/env python3
# art: tool
"""Writes the Ogg file that tests play and damage: half a second of 440 Hz at half of full scale."""

from synth import ROOT, shaped, sine, write_ogg

write_ogg(ROOT / "tests/engine/sound/tone.ogg", [shaped(sine(0.5, lambda _: 440))], peak=-6)
