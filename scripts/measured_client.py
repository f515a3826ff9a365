"""What measure-start and measure-screens share: a client with a new player, and the time that it takes."""

import os
import subprocess
from pathlib import Path

ROOT = Path(__file__).resolve().parents[1]
# From the title to the lobby.
REGISTER = '''tap "Start"; tap "Later"; tap "Card/Name"; type "Timer"; tap "Register"
tap "Next"; tap "Next"; tap "Next"; patience 60; await "Toggles/Battle"'''


def play(home, *options):
    """Starts a client whose data lies in the folder `home`."""
    return subprocess.Popen([ROOT / "play", "--headless", "--no-tutorial", *options],
                            env={**os.environ, "XDG_DATA_HOME": home}, stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                            text=True)


def main_thread_seconds(pid):
    return int(Path(f"/proc/{pid}/schedstat").read_text().split()[0]) / 1e9
