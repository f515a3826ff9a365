"""The gangs' figures: their skeleton, parts, faces and weapons. `scripts/art/figures.py` writes them."""
