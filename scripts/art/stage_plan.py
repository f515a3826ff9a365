"""A stage seen from above: where a body fits, where it finds cover, and the minimap."""

import math

from mesh import add, circle, rectangle, turned

CELL = 0.5
KNEE, HEAD = 0.3, 1.8  # what lies between these heights is in a body's way
GRID_GAP, SCORE_RANGE, DIRECTIONS = 5, 10, 16  # the defaults of StageSettings
MAP_PIXELS = 768


def _cell(x, z):
    return round(x / CELL), round(z / CELL)


def _samples(low, high):
    count = math.ceil((high - low) / CELL * 1.5) or 1
    return [low + (high - low) * i / count for i in range(count + 1)]


class Plan:
    def __init__(self, size):
        self.size = size
        self.centre = (0, 0)
        self._blocked = set()
        self._shapes = []  # (height, outline, colour)

    def paint(self, outline, color, height=-1):
        """A patch of the minimap. Higher ones cover lower ones, and those above the ground get an outline."""
        self._shapes.append((height, outline, color))

    def add(self, thing, position, yaw):
        right, forward = (turned(axis, (0, yaw, 0)) for axis in ((1, 0, 0), (0, 0, 1)))

        def placed(x, z):
            return position[0] + x * right[0] + z * forward[0], position[2] + x * right[2] + z * forward[2]

        for low, high in thing.solids:
            if thing.map_color:
                self.paint([placed(*corner) for corner in rectangle(low[0], low[2], high[0], high[2])], thing.map_color,
                           position[1] + high[1])
            if position[1] + high[1] > KNEE and position[1] + low[1] < HEAD:
                self._blocked.update(_cell(*placed(x, z)) for x in _samples(low[0], high[0]) for z in _samples(low[2], high[2]))

    def is_free(self, x, z, radius):
        column, row = _cell(x, z)
        reach = range(-round(radius / CELL), round(radius / CELL) + 1)
        return not any((column + i, row + j) in self._blocked for i in reach for j in reach)

    def tactical_points(self):
        """For each cell of the grid, its best place on the ground. The score is the share of directions with cover."""
        reachable, columns = self._reachable_cells(), self.size // GRID_GAP
        points = []
        for column in range(columns):
            for row in range(columns):
                x, z = (index * GRID_GAP - self.size / 2 for index in (column, row))
                places = [(x + i, z + j) for i, j in ((0, 0), (-1.5, -1.5), (1.5, -1.5), (-1.5, 1.5), (1.5, 1.5))]
                scored = [self._score(*place) for place in places if _cell(*place) in reachable and self.is_free(*place, 1)]
                points.append(max(scored, key=lambda point: point["score"], default={}))
        return points

    def minimap(self):
        left, top = self.centre[0] - self.size / 2, self.centre[1] + self.size / 2
        lines = [f'<svg xmlns="http://www.w3.org/2000/svg" width="{MAP_PIXELS}" height="{MAP_PIXELS}" viewBox="0 0 {self.size} {self.size}">',
                 "<!-- Made by a script: change that, not this. -->"]
        for height, outline, color in sorted(self._shapes, key=lambda shape: shape[0]):
            points = " ".join(f"{x - left:.1f},{top - z:.1f}" for x, z in outline)
            ink = f' stroke="#2a2440" stroke-width="{self.size / 450:.2f}"' if height > KNEE else ""
            lines.append(f'<polygon points="{points}" fill="{color}"{ink}/>')
        return "\n".join(lines + ["</svg>\n"])

    def _reachable_cells(self):
        """Those that are connected to the free cell nearest to the middle."""
        limit = self.size / 2 / CELL
        start = next((0, -row) for row in range(int(limit)) if (0, -row) not in self._blocked)
        found, front = {start}, [start]
        while front:
            column, row = front.pop()
            for cell in ((column + 1, row), (column - 1, row), (column, row + 1), (column, row - 1)):
                if cell not in found and cell not in self._blocked and max(map(abs, cell)) < limit:
                    found.add(cell)
                    front.append(cell)
        return found

    def _score(self, x, z):
        cover, outlook = 0, (0, 0)
        for direction in circle(1, DIRECTIONS):
            for step in range(1, int(SCORE_RANGE / CELL)):
                if _cell(x + direction[0] * step * CELL, z + direction[1] * step * CELL) in self._blocked:
                    cover += 1 - step * CELL / SCORE_RANGE
                    break
            else:
                outlook = add(outlook, direction)
        return {"position": [x, 0, z], "angle": round(math.degrees(math.atan2(round(outlook[0], 6), round(outlook[1], 6)))),
                "score": round(cover / DIRECTIONS, 2)}
