"""How the figure moves: clips with their events, the controller, and each gang's actor. actors.py writes it."""
