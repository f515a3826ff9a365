"""One file for each gang, and one for the enemy. Each has a KIT; actors.py finds them by itself."""
