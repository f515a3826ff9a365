"""The gangs' figure: its skeleton, parts, clips and controller. `scripts/art/actors.py` writes them."""
