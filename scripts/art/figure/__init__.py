"""The figure: its skeleton, poses and parts. `scripts/art/figures.py` writes the parts; motion/ moves them."""
