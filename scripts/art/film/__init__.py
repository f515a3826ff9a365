"""The opening movie: its shots and its music, both counted in beats."""
