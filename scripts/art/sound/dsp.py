"""Oscillators, filters and envelopes on numpy arrays. A frequency is a number, or an array with one for each sample."""

import zlib

import numpy as np

RATE = 32000
_random = np.random.default_rng(0)


def seed(name):
    """Makes the noise that follows depend on this name alone."""
    global _random
    _random = np.random.default_rng(zlib.crc32(name.encode()))


def uniform(low, high):
    return _random.uniform(low, high)


def frames(seconds):
    return round(seconds * RATE)


def times(seconds):
    return np.arange(frames(seconds)) / RATE


def glide(start, end, seconds):
    """Even in pitch."""
    return start * (end / start) ** (times(seconds) / seconds)


def drop(start, end, speed, seconds):
    """Quickly at first; `speed` is the time constant."""
    return end + (start - end) * np.exp(-times(seconds) / speed)


def wobble(rate, depth, seconds):
    """A factor that swings about 1."""
    return 1 + depth * sine(rate, seconds)


def flutter(rate, seconds):
    """A factor that wanders between 0 and 1."""
    points = _random.uniform(0, 1, int(seconds * rate) + 2)
    return np.interp(times(seconds) * rate, np.arange(len(points)), points)


def _steps(frequency, seconds):
    return np.broadcast_to(np.asarray(frequency, float) / RATE, frames(seconds))


def sine(frequency, seconds, bend=0):
    """`bend` is added to the phase, for frequency modulation."""
    return np.sin(2 * np.pi * np.cumsum(_steps(frequency, seconds)) + bend)


def saw(frequency, seconds, start=0.5):
    """The jump is rounded off, so that little folds back from above half the rate."""
    step = _steps(frequency, seconds)
    phase = (np.cumsum(step) + start) % 1
    after, before = np.maximum(1 - phase / step, 0), np.maximum(1 - (1 - phase) / step, 0)
    return 2 * phase - 1 + after ** 2 - before ** 2


def square(frequency, seconds, width=0.5):
    return (saw(frequency, seconds, 0) - saw(frequency, seconds, width)) / 2


def noise(seconds):
    return _random.uniform(-1, 1, frames(seconds))


def normal(signal):
    return signal / max(np.abs(signal).max(), 1e-9)


def _fft_size(length):
    return 1 << (length - 1).bit_length()


def filtered(signal, response):
    """`response` gives the gain for an array of frequencies."""
    size = _fft_size(len(signal) + 1024)
    return np.fft.irfft(np.fft.rfft(signal, size) * response(np.fft.rfftfreq(size, 1 / RATE)), size)[:len(signal)]


def band(signal, low, high):
    """Falls by 12 dB an octave on both sides, as an analogue filter does: nothing sounds before its cause."""
    def response(hertz):
        under, over = 1j * hertz / low, 1j * hertz / high
        return under ** 2 / (under ** 2 + 1.414 * under + 1) / (over ** 2 + 1.414 * over + 1)

    return filtered(signal, response)


def resonant(signal, centres, sharpness):
    def response(hertz):
        turns = [1j * hertz / centre for centre in centres]
        return sum(turn / sharpness / (turn ** 2 + turn / sharpness + 1) for turn in turns)

    return filtered(signal, response)


def weighted(signal):
    """As the ear weighs its frequencies (ITU-R BS.1770): bass counts little."""
    def response(hertz):
        back = np.exp(-2j * np.pi * hertz / 48000)
        shelf = np.polyval((1.19839281, -2.69169619, 1.53512486), back) / np.polyval((0.73248077, -1.69065929, 1), back)
        return shelf * (1 - back) ** 2 / np.polyval((0.99007225, -1.99004745, 1), back)

    return filtered(signal, response)


def swept(signal, centre, octaves=None):
    """A filter that moves: a band of that width about `centre`, or without a width a low-pass."""
    hop = 128
    count = len(signal) // hop + 2
    padded = np.concatenate([np.zeros(hop), signal, np.zeros(2 * hop)])
    window = np.sin(np.pi * (np.arange(2 * hop) + 0.5) / (2 * hop))
    spectra = np.fft.rfft(np.lib.stride_tricks.sliding_window_view(padded, 2 * hop)[::hop][:count] * window)
    centres = centre[np.minimum(np.arange(count) * hop, len(centre) - 1), None]
    ratio = np.maximum(np.fft.rfftfreq(2 * hop, 1 / RATE), 40) / centres
    gains = np.exp(-(np.log2(ratio) / octaves) ** 2) if octaves else 1 / np.sqrt(1 + ratio ** 4)
    pieces = np.fft.irfft(spectra * gains) * window
    return (pieces[:-1, hop:] + pieces[1:, :hop]).ravel()[:len(signal)]


def faded(signal, attack, release):
    count = np.arange(len(signal))
    return signal * np.minimum(1, np.minimum(count / (attack * RATE), count[::-1] / (release * RATE)))


def struck(signal, decay, attack=0.0007):
    """Dies away; `decay` is the time constant."""
    return faded(signal * np.exp(-np.arange(len(signal)) / RATE / decay), attack, min(0.02, len(signal) / RATE / 4))


def swelled(signal, peak=0.5):
    """Rises until that share of its length, and falls after it."""
    return signal * np.interp(np.linspace(0, 1, len(signal)), [0, peak, 1], [0, 1, 0]) ** 1.7


def driven(signal, amount):
    return np.tanh(normal(signal) * amount)


def mix(*layers):
    """Each layer is a signal, (signal, gain) or (signal, gain, start). The gain is that of its peak."""
    layers = [(*layer, 0)[:3] if isinstance(layer, tuple) else (layer, 1, 0) for layer in layers]
    track = np.zeros(max(frames(start) + len(signal) for signal, _, start in layers))
    for signal, gain, start in layers:
        track[frames(start):frames(start) + len(signal)] += normal(signal) * gain
    return track


def echoes(signal, seconds):
    """What a street gives back of the signal, with about its energy."""
    answer = band(noise(seconds), 180, 4000) * np.exp(-6 * times(seconds) / seconds)
    answer = faded(answer, 0.02, 0.05)
    length = len(signal) + len(answer)
    size = _fft_size(length)
    return np.fft.irfft(np.fft.rfft(signal, size) * np.fft.rfft(answer / np.linalg.norm(answer), size), size)[:length]


def room(signal, seconds=0.5, wet=0.25):
    result = echoes(signal, seconds) * wet
    result[:len(signal)] += signal
    return result


def looped(signal, seconds, end):
    """The `seconds` before `end`, blended at their end into what precedes them."""
    first, last, blend = frames(end) - frames(seconds), frames(end), frames(0.04)
    loop = signal[first:last].copy()
    share = np.linspace(0, 1, blend)
    loop[-blend:] = loop[-blend:] * (1 - share) + signal[first - blend:first] * share
    return loop - loop.mean()
