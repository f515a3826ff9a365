"""How scripts write large JSON files, so that people can read them and their changes."""

import json

LINE_WIDTH = 120


def json_text(value, indent=""):
    """On one line where that is short enough, and always for a list of numbers and for a track's frames."""
    line = json.dumps(value)
    if len(indent + line) <= LINE_WIDTH or not isinstance(value, (dict, list)):
        return line
    if "frames" in value:
        return json.dumps(value, separators=(",", ":"))
    inner = indent + "  "
    if isinstance(value, dict):
        return "{\n" + ",\n".join(f'{inner}"{name}": {json_text(each, inner)}'
                                  for name, each in value.items()) + f"\n{indent}}}"
    if all(isinstance(each, (int, float)) for each in value):
        return line
    return "[\n" + ",\n".join(inner + json_text(each, inner) for each in value) + f"\n{indent}]"
