"""One file for each gang: its build, face, colours, outfits and weapons."""

from . import anti, arisa, diesel, electra, emma, judgement, marvelous, mikado, nemo, radivi, rose, rozaz, voriv

GANGS = [each.GANG for each in (electra, diesel, anti, mikado, arisa, radivi, rose, judgement, marvelous, nemo, emma,
                                rozaz, voriv)]
