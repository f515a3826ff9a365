"""Gives synthetic speech a livelier voice: the mouth's resonances are kept, and the vocal folds are replaced.

Linear prediction measures the resonances every few milliseconds. A new source with a melody, unsteady pulses and breath
is then filtered through them.
"""

import collections

import numpy as np

from . import dsp

STEP = 0.005  # seconds between two measurements
ORDER = 24  # of the prediction: two for each resonance
LOWEST_PITCH, HIGHEST_PITCH = 55, 330  # of the speech that is measured

# One row for each step. `voicing` is 1 in a vowel and 0 in a hiss.
Mouth = collections.namedtuple("Mouth", "rate predictors gains loudness voicing")


def _smoothed(values, steps):
    window = np.hanning(steps + 2)[1:-1]
    return np.convolve(np.pad(values, steps // 2, "edge"), window / window.sum(), "valid")


def _correlations(speech, rate, seconds):
    """The autocorrelation around each step, and that of the window alone."""
    size = round(seconds * rate)
    window = np.hanning(size)
    pieces = np.lib.stride_tricks.sliding_window_view(np.pad(speech, size // 2 + 1), size)
    pieces = pieces[np.arange(0, len(speech), STEP * rate).astype(int)] * window
    return [np.fft.irfft(np.abs(np.fft.rfft(each, 2048)) ** 2) for each in (pieces, window)]


def measure(speech, rate):
    correlations = _correlations(speech, rate, 0.025)[0][:, :ORDER + 1]
    lags = np.arange(ORDER + 1)
    correlations *= np.exp(-(np.pi * 70 * lags / rate) ** 2)  # widens the resonances, so that none rings
    correlations[:, 0] = correlations[:, 0] * 1.00001 + 1e-3
    weights = np.linalg.solve(correlations[:, np.abs(lags[:-1, None] - lags[:-1])], correlations[:, 1:, None])[..., 0]
    predictors = np.hstack([np.ones((len(weights), 1)), -weights])
    gains = np.sqrt(np.maximum((predictors * correlations).sum(axis=1), 0))

    long, window = _correlations(speech, rate, 0.05)
    periods = slice(rate // HIGHEST_PITCH, rate // LOWEST_PITCH)
    regularity = (long[:, periods] / window[periods]).max(axis=1) * window[0] / (long[:, 0] + 1e-3)
    darkness = correlations[:, 1] / correlations[:, 0]  # near 1 when low frequencies dominate
    voicing = np.clip((regularity - 0.25) / 0.25, 0, 1) * np.clip((darkness - 0.45) / 0.25, 0, 1)
    return Mouth(rate, predictors, gains, dsp.normal(np.sqrt(correlations[:, 0])), _smoothed(voicing, 3))


def held(mouth, seconds):
    """Makes the last vowel longer by about that time."""
    vowels = np.flatnonzero(mouth.loudness * mouth.voicing > 0.25)
    if not len(vowels):
        return mouth
    steps = np.arange(len(mouth.gains))
    bell = np.exp(-((steps - max(vowels[-1] - 8, vowels[0])) / 7) ** 2)
    ends = np.cumsum(1 + bell / bell.sum() * seconds / STEP)
    rows = np.searchsorted(ends, np.arange(ends[-1]))
    return Mouth(mouth.rate, *(column[rows] for column in mouth[1:]))


def _source(pitch, voicing, breath):
    """Pulses and noise of the same power at all frequencies. The breath comes in puffs, one with each pulse."""
    seconds = len(pitch) / dsp.RATE
    phase = 2 * np.pi * np.cumsum(pitch) / dsp.RATE
    harmonics = int(0.45 * dsp.RATE / pitch.max())
    pulses = np.sin((harmonics + 0.5) * phase) / (2 * np.sin(phase / 2) + 1e-12) - 0.5
    pulses *= np.sqrt(pitch * 4 / dsp.RATE) * (0.85 + 0.3 * dsp.flutter(45, seconds))
    noise = dsp.noise(seconds) * np.sqrt(3)
    air = dsp.band(noise, 1800, 12000) * (1 + 0.7 * np.cos(phase))
    return np.sqrt(voicing) * (pulses + breath * air) + np.sqrt(1 - voicing) * noise


def voiced(mouth, melody, size, breath):
    """At dsp.RATE. `melody` returns a pitch for each sample, given the seconds and the loudness at each sample.

    A `size` above 1 makes the throat smaller.
    """
    hop, length = dsp.frames(STEP), 2048
    count = len(mouth.gains)

    def per_sample(values):
        return np.interp(np.arange((count + 1) * hop) / hop - 1, np.arange(count), values)

    pitch = melody((count + 1) * STEP, per_sample(_smoothed(mouth.loudness, 15)))
    source = _source(pitch, per_sample(mouth.voicing), breath)
    pieces = np.lib.stride_tricks.sliding_window_view(source, 2 * hop)[::hop] * np.hanning(2 * hop + 1)[:-1]

    turns = np.fft.rfftfreq(length, 1 / dsp.RATE) / size / mouth.rate
    responses = mouth.gains[:, None] / (mouth.predictors @ np.exp(-2j * np.pi * np.outer(np.arange(ORDER + 1), turns)))
    responses *= np.clip((0.5 - turns) / 0.05, 0, 1)
    voice = np.zeros(count * hop + length)
    for index, piece in enumerate(np.fft.irfft(np.fft.rfft(pieces, length) * responses)):
        voice[index * hop:index * hop + length] += piece
    return voice[:(count + 3) * hop]
