"""One file for each gang: its build, face, colours, outfits and weapons."""

from . import anti, diesel, electra, judgement

GANGS = [each.GANG for each in (electra, diesel, anti, judgement)]
