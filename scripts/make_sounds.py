#!/usr/bin/python3
"""Makes every sound and all music of Glintara.

    scripts/make_sounds.py              everything
    scripts/make_sounds.py bomb win     only these

Needs numpy, scipy and oggenc (Debian: python3-scipy, vorbis-tools). The same program always makes
the same files.

Top to bottom: tools, the room, instruments, one recipe for each effect, the songs, the band that
plays them.

The key: all music is in G major. Effects use only D, E, F#, A and B: the notes of G major that
never lie a semitone above another one. So no effect can clash with any chord beneath it. Only the
end of a match, won or lost, adds a low G, to come home.
"""
import functools
import io
import pathlib
import subprocess
import sys

import numpy as np
from scipy import fft, signal
from scipy.io import wavfile

RATE = 44100
TOP = 14000  # Hz; no partial goes higher, so nothing can alias
ASSETS = pathlib.Path(__file__).resolve().parent.parent / "assets"


# ---------------------------------------------------------------- tools

def clock(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def midi(note):
    """'F#5' -> 78"""
    return "C C#D D#E F F#G G#A A#B ".index(note[:-1].ljust(2)) // 2 + 12 * int(note[-1]) + 12


def hz(note):
    if isinstance(note, str):
        note = midi(note)
    return 440 * 2 ** ((note - 69) / 12)


def fade(t, seconds):
    """A decay that has fallen by 60 dB after `seconds`."""
    return np.exp(-6.91 * t / seconds)


def soften(sound, start=0.001, end=0.01):
    """Rounds off both ends, so that neither clicks."""
    sound = sound.copy()
    for part, seconds in ((sound, start), (sound[::-1], end)):
        n = min(int(seconds * RATE), len(sound))
        part[:n] *= 0.5 - 0.5 * np.cos(np.pi * np.arange(n) / n)
    return sound


def ring(freq, modes, length, attack=0.001):
    """What sounds when something is struck. A mode is (ratio to freq, level, seconds to fade)."""
    t = clock(length)
    sound = sum(level * fade(t, seconds) * np.sin(2 * np.pi * freq * ratio * t)
                for ratio, level, seconds in modes if freq * ratio < TOP)
    return soften(sound, attack, 0.02)


def hiss(length, low, high, seed=1):
    """Noise between two frequencies, at a level of about 1."""
    noise = np.random.default_rng(seed).standard_normal(int(length * RATE) + 2000)
    band = signal.butter(2, (low, high), "bandpass", fs=RATE, output="sos")
    noise = signal.sosfilt(band, noise)[2000:]
    return noise / np.sqrt(np.mean(noise ** 2))


def mix(*parts):
    """Each part is (start in seconds, sound, level)."""
    out = np.zeros(max(int(start * RATE) + len(sound) for start, sound, _ in parts))
    for start, sound, level in parts:
        at = int(start * RATE)
        out[at:at + len(sound)] += level * sound
    return out


# ---------------------------------------------------------------- the room

@functools.lru_cache(None)
def echo(side=0):
    """The terrace by the lagoon: a few early reflections, then a short, dark tail. At level 1 a held
    note comes back about as loud as it went in. (A seed under which no note of the key booms.)"""
    t = clock(1.0)
    tail = sum(level * fade(t, seconds) * hiss(1.0, low, high, seed=210 + 10 * side + i)
               for i, (low, high, level, seconds) in enumerate(
                   ((220, 800, 0.8, 0.95), (800, 2600, 1.0, 0.8), (2600, 7500, 0.6, 0.45))))
    tail *= 1 - np.exp(-t / 0.012)
    for ms, level in ((9, 9), (14, -7), (21, 6), (29, -5)):
        tail[int((ms + 1.7 * side) * RATE / 1000)] += level
    spectrum = np.abs(fft.rfft(tail))
    return tail / np.sqrt(np.mean(spectrum[300:4000] ** 2))


def room(sound, wet):
    return mix((0, sound, 1), (0, signal.fftconvolve(sound, echo()), wet))


# ---------------------------------------------------------------- instruments

def glass(freq, length=1.0):
    """A glass chime: a clear tone that beats slowly, and a short 'ting' of a bar's upper modes."""
    long = 0.85 * (1200 / freq) ** 0.5
    return ring(freq, ((1, 0.7, long), (1.003, 0.35, long * 0.8), (2.756, 0.22, long * 0.3),
                       (5.404, 0.10, long * 0.12)), length, 0.0015)


def marimba(freq, length=1.0, force=1.0):
    """A rosewood bar over its pipe: partials 1 : 4 : 10, struck with a soft mallet."""
    long = 1.1 * (440 / freq) ** 0.6
    bar = ring(freq, ((1, 1, long), (4, 0.20 * force, long * 0.28), (10, 0.07 * force, long * 0.08)),
               length, 0.003)
    knock = hiss(0.03, 500, 2200, seed=2) * fade(clock(0.03), 0.025)
    return mix((0, bar, 1), (0, soften(knock, 0.001, 0.005), 0.06 * force))


def pluck(freq, length=1.8, force=1.0, spot=0.21):
    """A nylon string, plucked at `spot` of its length. High partials fade first; each one is a
    pair (the string swings in two planes), which makes the tone live."""
    t = clock(length)
    long = 4.2 * (196 / freq) ** 0.45
    rng = np.random.default_rng(int(freq))
    string = np.zeros(len(t))
    for n in range(1, int(min(28, 7500 / freq)) + 1):
        level = np.sin(np.pi * n * spot) / n * np.exp(-n * freq / (2600 * force))
        f = n * freq * (1 + 4e-5 * n * n)
        seconds = long / (1 + (n * freq / 1300) ** 1.1)
        phase = rng.uniform(-0.5, 0.5)
        string += level * (0.65 * fade(t, seconds) * np.sin(2 * np.pi * f * t + phase)
                           + 0.35 * fade(t, seconds * 0.45) * np.sin(2 * np.pi * (f + 0.7) * t))
    finger = hiss(0.02, 900, 3500, seed=3) * fade(clock(0.02), 0.018)
    body = ring(105, ((1, 1, 0.16), (1.95, 0.7, 0.11)), 0.2, 0.002)
    string *= min(freq / 440, 1)  # a low string rings longer, but should not be louder
    return mix((0, soften(string, 0.002, 0.06), 1), (0, finger, 0.03 * force), (0, body, 0.05))


def bass(freq, length=1.0):
    """A round upright bass. Its upper partials carry the line where a phone has no lows."""
    t = clock(length)
    tone = sum(level * fade(t, 2.6 / n ** 0.7) * np.sin(2 * np.pi * n * freq * t + n)
               for n, level in enumerate((1, 0.62, 0.34, 0.17, 0.08, 0.04), start=1))
    return soften(tone, 0.008, 0.07)


def bell(freq, length=1.6):
    """A warm hand bell: hum, tone and twelfth."""
    return ring(freq, ((0.5, 0.14, 1.6), (1, 0.7, 1.5), (1.0022, 0.35, 1.3), (2.0, 0.34, 0.9),
                       (3.0, 0.30, 0.55), (4.15, 0.12, 0.3), (5.43, 0.08, 0.18)), length, 0.002)


def wood(freq, length=0.16):
    """A small wooden tap."""
    tap = ring(freq, ((1, 1, 0.09), (2.57, 0.45, 0.05), (4.9, 0.18, 0.025)), length, 0.0008)
    click = hiss(0.01, 1200, 5000, seed=4) * fade(clock(0.01), 0.008)
    return mix((0, tap, 1), (0, soften(click, 0.0005, 0.003), 0.12))


def thud(freq, length=0.5):
    """A low, padded drum. It bends down in pitch and is driven a little, so that small speakers
    still find something to play."""
    t = clock(length)
    turns = np.cumsum(freq * (1 + 1.3 * np.exp(-t / 0.025))) / RATE
    skin = np.tanh(2.2 * np.sin(2 * np.pi * turns) * fade(t, length * 0.8))
    slap = hiss(0.08, 260, 900, seed=5) * fade(clock(0.08), 0.07)
    return mix((0, soften(skin, 0.002, 0.03), 0.8), (0, soften(slap, 0.001), 0.35))


def brush(length, low=1800, high=6500, peak=0.1, seed=6):
    """Wire brushes: a stroke that is loudest after `peak` of its length."""
    x = np.linspace(0, 1, int(length * RATE))
    swell = np.minimum(x / peak, 1) * np.exp(-5 * np.maximum(x - peak, 0) / (1 - peak))
    return soften(0.3 * hiss(length, low, high, seed) * swell, 0.001, length * 0.3)


def air(length, start, end, seed=7):
    """Moving air: a soft band of noise that glides from one frequency to another."""
    centres = np.geomspace(250, 8000, 22)
    path = np.linspace(np.log2(start), np.log2(end), int(length * RATE))
    wind = sum(hiss(length, f * 0.85, f * 1.18, seed + i) * np.exp(-((path - np.log2(f)) / 0.42) ** 2)
               for i, f in enumerate(centres))
    return 0.25 * soften(wind, length * 0.25, length * 0.6)


def bow(freq, length):
    """Three violins on one note, with a gentle start."""
    t = clock(length)
    out = np.zeros(len(t))
    for i, cents in enumerate((-6, 0, 7)):
        vibrato = 0.0007 * freq / 5.3 * np.sin(2 * np.pi * (5.3 + 0.3 * i) * t + i) * t / length
        turns = freq * 2 ** (cents / 1200) * t + vibrato
        out += sum(np.sin(2 * np.pi * n * turns + n * i) / n * np.exp(-n * freq / 3200)
                   for n in range(1, int(6000 / freq) + 1))
    return 0.3 * soften(out, 0.16, length * 0.55)


def winding(length, clicks, low="D5", high="B5"):
    """The key of a tin toy: clicks that come faster and higher."""
    times = length * (np.linspace(0, 1, clicks, endpoint=False) ** 0.75)
    pitches = np.geomspace(hz(low), hz(high), clicks)
    return mix(*((t, wood(f, 0.08), 0.55 + 0.45 * i / clicks)
                 for i, (t, f) in enumerate(zip(times, pitches))))


def run(instrument, notes, step, start=0.0, level=1.0, **how):
    """Notes one after another, as parts for mix."""
    return [(start + i * step, instrument(hz(n), **how), level) for i, n in enumerate(notes.split())]


# ---------------------------------------------------------------- effects
# Levels: the loudest 50 ms of a file, as a phone plays it (without the lows), in dB.
# Together with the music they make a duel of about -17.5 LUFS.
LEAD, BUSY, SMALL = -12, -14, -19
# The heart of the game, a little quieter than the swipe before it: a rocket plays it for every stone
# that it passes, and such copies add up.
STONE = -20

EFFECTS = {}


def effect(length, level, wet=0.18):
    """Registers a recipe under its name, with the length of the file in seconds."""
    def register(recipe):
        EFFECTS[recipe.__name__] = (recipe, length, level, wet)
        return recipe
    return register


@effect(0.16, SMALL, wet=0.1)
def button():
    return mix((0, wood(hz("A5")), 1), (0, marimba(hz("A4"), 0.15), 0.35))


@effect(0.22, SMALL, wet=0.1)
def back():
    return mix((0, wood(hz("A5")), 0.8), (0.06, wood(hz("E5")), 1), (0.06, marimba(hz("E4"), 0.15), 0.35))


@effect(0.20, SMALL, wet=0.1)
def close():
    return mix((0, wood(hz("D5")), 1), (0, marimba(hz("D4"), 0.18), 0.5))


@effect(0.17, SMALL, wet=0.12)
def move():
    """A stone slides over the table and touches the next one."""
    return mix((0, wood(hz("E5"), 0.05), 0.2), (0, brush(0.13, 1200, 5000, peak=0.45), 0.9),
               (0.055, wood(hz("B5"), 0.1), 0.35), (0.055, glass(hz("B6"), 0.11), 0.18))


@effect(0.60, STONE)
def correct_match():
    """One stroke, no run of notes: many copies may start within a moment. The glass swings against
    the marimba, which keeps their common peak 2 dB lower."""
    return mix((0, marimba(hz("D5"), 0.6), 0.5), (0, glass(hz("D6"), 0.6), -0.8),
               (0, glass(hz("A6"), 0.5), -0.45), (0, glass(hz("D7"), 0.3), -0.15))


@effect(0.38, SMALL)
def miss_match():
    return mix(*run(marimba, "B4 A4", 0.12, length=0.14, force=0.5))


@effect(1.0, BUSY)
def shuffle():
    """Stones are stirred, then lie still when the new board appears, 0.43 s after the start."""
    notes = "D6 A5 E6 B5 F#6 D6 A6 E6 B5 F#6 A5 D6 B6 E6".split()
    times = 0.42 * np.linspace(0, 1, len(notes)) ** 0.85
    return mix((0, air(0.55, 700, 3200), 0.8),
               *((t, glass(hz(n), 0.25), 0.22 + 0.02 * i) for i, (t, n) in enumerate(zip(times, notes))),
               *((t, wood(hz(n) / 2, 0.08), 0.3) for t, n in zip(times, notes)),
               (0.43, marimba(hz("D5")), 0.8), (0.43, glass(hz("A5")), 0.5), (0.43, glass(hz("D6")), 0.4))


@effect(1.2, LEAD)
def booster_ready():
    return mix(*run(pluck, "D5 A5 D6", 0.075, level=1.0, length=1.0, force=1.6),
               *run(glass, "D6 A6", 0.075, start=0.15, level=0.5), (0.225, bell(hz("F#6"), 0.95), 0.5))


@effect(0.75, LEAD, wet=0.18)
def booster_use():
    """A big log drum that bends upwards, and a cheeky tap as its answer."""
    t = clock(0.34)
    turns = np.cumsum(np.interp(t, (0, 0.05, 0.24), (hz("D4"), hz("D4"), hz("D5")))) / RATE
    log = sum(level * np.sin(2 * np.pi * n * turns) for n, level in ((1, 1), (2, 0.35), (4, 0.18)))
    log = soften(log * fade(t, 0.55), 0.002, 0.08)
    return mix((0, log, 0.9), (0, thud(hz("D3"), 0.2), 0.45), (0, wood(hz("D5")), 0.6),
               (0.25, wood(hz("A5")), 0.8), (0.34, wood(hz("D6")), 1), (0.34, marimba(hz("D5"), 0.35), 0.5))


@effect(1.5, LEAD, wet=0.22)
def your_turn():
    return mix((0, bell(hz("A4")), 0.9), (0.14, bell(hz("D5")), 1), (0.14, bell(hz("D6"), 0.9), 0.18))


@effect(0.55, BUSY)
def turn_end():
    return mix((0, thud(hz("E3"), 0.2), 0.6), (0.13, thud(hz("A2"), 0.36), 0.8),
               (0, marimba(hz("A4"), 0.2, 0.3), 0.4), (0.13, marimba(hz("D4"), 0.4, 0.3), 0.8))


@effect(5.0, SMALL + 3, wet=0.15)
def turn_end_five_sec():
    """A heartbeat: one a second, two a second at the end. A soft low marimba lets phones hear it
    above the music."""
    parts = []
    for i, start in enumerate((0, 1, 2, 3, 3.5, 4, 4.5)):
        force = 0.6 + 0.4 * i / 6
        parts += [(start, thud(hz("D2"), 0.26), 0.7 * force), (start, marimba(hz("D4"), 0.3, 0.3), 0.5 * force),
                  (start + 0.17, thud(hz("A2") / 2, 0.3), 0.55 * force),
                  (start + 0.17, marimba(hz("A3"), 0.3, 0.3), 0.42 * force)]
    return mix(*parts)


@effect(2.45, BUSY)
def coin_earn():
    """Ten coins leave within half a second, fly for 1.35 s and land one after another."""
    def coin(freq, length=0.45):
        return ring(freq, ((1, 0.8, 0.4), (1.006, 0.4, 0.35), (1.5, 0.35, 0.25), (3.2, 0.2, 0.1)), length)
    leaving = "B6 A6 D7 B6 A6 F#6 B6 A6 F#6 E6".split()
    landing = "D6 E6 F#6 A6 B6 D6 F#6 A6 B6 D7".split()
    return mix(*((0.05 * i, coin(hz(n), 0.2), 0.16) for i, n in enumerate(leaving)),
               (0.15, air(1.2, 900, 3800), 0.15),
               *((1.35 + 0.05 * i, coin(hz(n)), 0.45 + 0.04 * i) for i, n in enumerate(landing)),
               (1.8, bell(hz("D6"), 0.6), 0.5))


@effect(1.0, LEAD)
def power_up_create():
    return mix((0, winding(0.19, 6), 0.7), *run(glass, "D6 F#6 A6 D7", 0.045, start=0.19, level=0.5),
               (0.19, marimba(hz("D5")), 0.8), (0.19, air(0.4, 1500, 5000), 0.4))


@effect(1.1, BUSY)
def rocket():
    """Leaves after 0.12 s and passes a tile every 0.1 s."""
    return mix((0, winding(0.12, 4), 0.6), (0.10, air(0.75, 600, 5200), 1.0), (0.12, thud(hz("A3"), 0.16), 0.4),
               *run(pluck, "D5 E5 F#5 A5 B5 D6", 0.07, start=0.12, level=0.8, length=0.4, force=1.8),
               (0.54, glass(hz("F#6"), 0.5), 0.55))


@effect(1.2, LEAD)
def bomb():
    """Goes off after 0.1 s: a round, padded boom and a rain of small glass."""
    shards = "A6 E6 B6 D6 F#6 A5 D6 B5".split()
    return mix((0, winding(0.1, 3, "A5", "D6"), 0.5),
               (0.1, thud(hz("D2"), 0.65), 0.8), (0.1, thud(hz("D3"), 0.35), 0.8),
               (0.1, soften(hiss(0.5, 300, 2200, seed=8) * fade(clock(0.5), 0.4), 0.002), 0.28),
               (0.1, marimba(hz("D4"), 0.6), 0.8),
               *((0.17 + 0.045 * i, glass(hz(n), 0.4), 0.26 - 0.02 * i) for i, n in enumerate(shards)))


@effect(1.25, BUSY)
def propeller():
    """Takes off after 0.1 s, whirrs, and lands 0.6 s after the start."""
    wings = air(0.55, 900, 3600)
    wings *= 0.55 + 0.45 * np.sin(2 * np.pi * np.cumsum(np.linspace(14, 24, len(wings))) / RATE)
    return mix((0, winding(0.1, 4, "A5", "D6"), 0.6), (0.09, wings, 1.3),
               *run(marimba, "D5 A5 E5 B5 F#5 D6 A5 E6", 0.06, start=0.1, level=0.6, length=0.2),
               (0.6, thud(hz("D3"), 0.2), 0.5), (0.6, glass(hz("A6"), 0.6), 0.45), (0.6, marimba(hz("D6"), 0.5), 0.7))


@effect(2.4, LEAD, wet=0.22)
def super_stone():
    """Winds up, sends lightning from 0.6 s on, and clears its colour at 1.3 s."""
    spark = "D6 A6 B6 E6 F#6 B6 A6 D7 E6 A6 F#6 B6 D7 A6".split()
    return mix((0, winding(0.58, 15, "D4", "D6"), 0.5),
               *run(marimba, "D4 E4 F#4 A4 B4 D5 E5 F#5", 0.07, level=0.4, length=0.3),
               (0.55, air(0.8, 1200, 6000), 0.7),
               *((0.6 + 0.05 * i, glass(hz(n), 0.22), 0.2 + 0.012 * i) for i, n in enumerate(spark)),
               (1.3, thud(hz("D2"), 0.6), 0.7), (1.3, marimba(hz("D4"), 1.0), 0.7), (1.3, air(0.7, 5000, 900), 0.5),
               *run(glass, "D5 A5 D6 F#6 A6", 0.018, start=1.3, level=0.5), (1.34, bell(hz("D5"), 1.05), 0.6))


@effect(3.4, LEAD, wet=0.25)
def win():
    """Bells climb over strings that come home to G."""
    return mix(*((0, bow(hz(n), 1.0), 0.2) for n in "D4 F#4 A4".split()),
               *((0.66, bow(hz(n), 2.6), 0.2) for n in "G3 D4 B4 E5".split()),
               *run(bell, "A5 B5 D6", 0.165, level=0.6), *run(bell, "E6 D6", 0.33, start=0.66, level=0.6),
               (1.155, bell(hz("E6")), 0.5), (1.32, bell(hz("B6"), 1.8), 0.6), (1.32, bell(hz("B5"), 2.0), 0.6),
               *run(pluck, "G3 D4 B4", 0.02, start=1.32, level=0.65),
               *run(glass, "D6 E6 A6 B6", 0.06, start=1.5, level=0.14))


@effect(2.4, BUSY, wet=0.25)
def lose():
    """A few notes that sit down beside you."""
    return mix(*((0.24 * i, pluck(hz(n), 1.4, 0.9), 0.9) for i, n in enumerate("B5 A5 E5".split())),
               *((0.24 * i, marimba(hz(n), 0.8, 0.4), 0.45) for i, n in enumerate("B4 A4 E4".split())),
               *run(pluck, "G3 D4 B4", 0.02, start=0.8, level=0.5, length=1.5, force=0.8),
               (0.86, pluck(hz("D5"), 1.5, 0.9), 0.8), (0.86, marimba(hz("D5"), 0.9, 0.4), 0.4))


@effect(1.2, BUSY)
def rematch():
    return mix(*run(pluck, "D5 A5", 0.11, level=0.9, length=0.8, force=1.4),
               *run(pluck, "A5 D6", 0.11, start=0.33, level=0.9, length=0.8, force=1.4),
               *run(wood, "D5 D5", 0.22, level=0.4), (0.44, bell(hz("D6"), 0.75), 0.4))


def loudest(sound, seconds=0.05):
    """The RMS level in dB of the loudest 50 ms, without the lows that no phone plays."""
    heard = signal.sosfilt(signal.butter(2, 220, "highpass", fs=RATE, output="sos"), sound)
    n = int(seconds * RATE)
    power = np.convolve(np.pad(heard ** 2, (0, n)), np.ones(n) / n, "valid")
    return 10 * np.log10(power.max())


def make_effect(name):
    recipe, length, level, wet = EFFECTS[name]
    sound = room(recipe(), wet)
    sound = signal.sosfilt(signal.butter(2, 55, "highpass", fs=RATE, output="sos"), sound)
    sound = np.pad(sound, (0, int(length * RATE)))[:int(length * RATE)]
    sound = soften(sound, 0.0005, min(0.35 * length, 0.5))
    return sound * 10 ** ((level - loudest(sound)) / 20)


# ---------------------------------------------------------------- songs
# A chord: its bass note, the bass note that alternates with it, and four strings from low to high.
CHORDS = {name: (low.split(), strings.split()) for name, low, strings in (
    ("G", "G2 D3", "B3 D4 E4 A4"), ("Em", "E2 B2", "G3 B3 D4 A4"), ("Am", "A2 E2", "G3 C4 E4 G4"),
    ("C", "C3 G2", "A3 D4 E4 G4"), ("Bm", "B2 F#2", "A3 D4 F#4 B4"), ("D", "D3 A2", "F#3 C4 E4 A4"),
    ("Dsus", "D3 A2", "A3 C4 E4 G4"), ("D/F#", "F#2 A2", "A3 D4 F#4 A4"), ("G/B", "B2 G2", "B3 D4 G4 A4"))}

# A tune: bars between |, each note with its length in beats; - is a rest, an empty bar is silent.
SONGS = {
    # Lobby: an easy evening. Marimba asks, strings answer; at the end they play together.
    "background_music": dict(
        bpm=96, bar=4, groove="terrace terrace ripple",
        chords="""G Em Am D  G Em C Dsus
                  G Em Am D  Em Am D G
                  C Bm Am G  C Bm Am Dsus""",
        tunes=(("marimba", """
            D5:1.5 E5:.5 G5:1 A5:1 | B5:2 -:.5 A5:.5 G5:.5 E5:.5 | | |
            D5:1.5 E5:.5 G5:1 A5:1 | B5:1.5 D6:.5 B5:1 A5:1 | | |
            D5:1.5 E5:.5 G5:1 A5:1 | B5:2.5 A5:.5 G5:.5 E5:.5 | | |
            B5:2 A5:1 F#5:1 | G5:1.5 E5:.5 D5:1 B4:1 | D5:1 C5:.5 D5:.5 F#5:1 A5:1 | G5:3 -:1 |
            | -:1 D5:.5 F#5:.5 A5:1 B5:1 | | -:1 B4:.5 D5:.5 G5:1 B5:1 |
            | | | -:2 E5:.5 G5:.5 E5:.5 C5:.5"""),
               ("lead", """
            | | C5:1 E5:.5 G5:.5 A5:1.5 G5:.5 | F#5:1.5 E5:.5 D5:2 |
            | | G5:1.5 A5:.5 G5:1 E5:1 | D5:3 -:1 |
            B4:1.5 C5:.5 E5:1 F#5:1 | G5:2.5 F#5:.5 E5:.5 B4:.5 |
            C5:1 E5:.5 G5:.5 B5:1 A5:1 | F#5:1.5 A5:.5 C6:1 A5:1 |
            G5:2 F#5:1 D5:1 | E5:1.5 C5:.5 B4:1 G4:1 | A4:2 D5:1 F#5:1 | B4:3 -:1 |
            E5:1 G5:1 B5:1.5 A5:.5 | F#5:3 -:1 | C5:1 E5:1 G5:1.5 F#5:.5 | D5:3 -:1 |
            E5:1 G5:1 B5:1 D6:1 | D6:1.5 B5:.5 A5:1 F#5:1 | C5:1 E5:1 G5:1 B5:1 | A5:2 -:2"""))),

    # The other lobby theme: a boat song in 6/8; a beat is an eighth.
    "background_music2": dict(
        bpm=162, bar=6, groove="boat boat drift",
        chords="""G D/F# Em C  G/B Am Dsus D
                  G D/F# Em C  Bm Am D G
                  Em Bm C G  Em Bm Am Dsus""",
        tunes=(("lead", """
            D5:2 G5:1 B5:3 | A5:2 F#5:1 D5:3 | | |
            D5:2 G5:1 B5:2 D6:1 | C6:2 B5:1 A5:3 | | |
            D5:2 G5:1 B5:3 | A5:2 F#5:1 D5:3 | E5:2 G5:1 B5:2 D6:1 | D6:2 B5:1 G5:3 |
            F#5:2 A5:1 D6:2 B5:1 | C6:2 B5:1 A5:2 G5:1 | F#5:3 E5:1 F#5:1 A5:1 | G5:5 -:1 |
            | -:3 B4:1 D5:1 F#5:1 | | -:3 G5:1 D5:1 B4:1 |
            G4:2 B4:1 E5:3 | F#5:2 D5:1 B4:2 D5:1 | C5:3 A5:2 G5:1 | E5:5 -:1"""),
               ("marimba", """
            | | E5:2 G5:1 B5:2 A5:1 | G5:5 -:1 |
            | | G5:2 A5:1 G5:2 E5:1 | F#5:2 E5:1 D5:2 -:1 |
            | | B4:2 E5:1 G5:2 B5:1 | B5:2 G5:1 E5:3 |
            D5:2 F#5:1 B5:2 F#5:1 | A5:2 G5:1 E5:2 E5:1 | D5:3 C5:1 D5:1 F#5:1 | B4:5 -:1 |
            G4:2 B4:1 E5:3 | F#5:2 E5:1 D5:3 | E5:2 D5:1 E5:2 G5:1 | D5:5 -:1 |
            E5:2 G5:1 B5:2 G5:1 | A5:2 F#5:1 D5:2 F#5:1 | G5:2 E5:1 C6:2 B5:1 | A5:5 -:1"""))),

    # The duel: light on its feet, with room to think. The tune stays below the chimes of the stones.
    "board_music": dict(
        bpm=108, bar=4, groove="table table float",
        chords="""Em C G D/F#  Em C Am D
                  C D/F# Bm Em  C D/F# Am Dsus
                  Em G Am C  Em G Am D""",
        tunes=(("guitar", """
            -:.5 E4:.5 G4:.5 A4:.5 B4:1 -:1 | A4:.5 G4:.5 E4:1 -:2 |
            -:.5 D4:.5 E4:.5 G4:.5 A4:1 -:1 | F#4:.5 E4:.5 D4:1 -:2 |
            -:.5 E4:.5 G4:.5 A4:.5 B4:1 D5:1 | B4:.5 A4:.5 G4:1 -:2 |
            -:.5 C4:.5 E4:.5 G4:.5 A4:1 G4:1 | F#4:2 -:2 |
            E4:1.5 D4:.5 E4:1 G4:1 | F#4:2 D4:1 -:1 | D4:1.5 E4:.5 F#4:1 A4:1 | G4:2 E4:1 -:1 |
            E4:1.5 D4:.5 E4:1 G4:1 | A4:1.5 F#4:.5 A4:1 -:1 | B4:1 A4:.5 G4:.5 E4:1 C4:1 | D4:2 -:2 |
            B4:3 A4:1 | G4:2 D4:2 | E4:3 G4:1 | E4:3 -:1 |
            B4:3 A4:1 | G4:2 B4:2 | C5:1 A4:1 E4:1 C4:1 | D4:3 -:1"""),
               ("marimba", """
            | -:2 E5:.5 D5:.5 E5:1 | | -:2 D5:.5 A4:.5 D5:1 |
            | -:2 E5:.5 D5:.5 G5:1 | | -:2 A4:.5 C5:.5 D5:1 |
            | -:3 A4:.5 D5:.5 | | -:3 B4:.5 E5:.5 |
            | -:3 D5:.5 A4:.5 | | -:2 E5:.5 D5:.5 A4:1 |
            -:1 E5:.5 G5:.5 -:2 | -:2.5 D5:.5 E5:1 | -:1 C5:.5 E5:.5 -:2 | -:1.5 D5:.5 E5:1 -:1 |
            -:1 E5:.5 G5:.5 -:2 | -:2.5 D5:.5 E5:1 | | -:2 E5:.5 D5:.5 A4:1"""))),
}

# ---------------------------------------------------------------- the band
# Who plays what in each groove: one bar, or two that take turns. A song names a groove for every
# eight bars. A stroke is (beat, what, length).
# What: for the bass, which of the chord's two notes; for strings and bars, which string, or "all";
# for the rest, how hard.
GROOVES = {
    "terrace": dict(
        bass=[[(0, 0, 1.5), (1.5, 1, 0.5), (2, 1, 1.5), (3.5, 0, 0.5)]],
        strings=[[(0, "all", 1.55), (1.5, "all", 1.55), (3, "all", 1.05)],
                 [(1, "all", 1.55), (2.5, "all", 1.55)]],
        strokes=[[(0, 0.6, 1.4), (1, 1, 1.4), (2, 0.6, 1.4), (3, 1, 1.4)]],
        taps=[[(0.5, 0.3, 0), (1, 0.8, 0), (1.5, 0.4, 0), (2.5, 0.3, 0), (3, 0.8, 0), (3.5, 0.5, 0)]],
        wood=[[(1.5, 0.7, 0), (3, 1, 0)], [(1, 1, 0), (2.5, 0.7, 0)]]),
    "ripple": dict(
        bass=[[(0, 0, 2.4), (2.5, 0, 0.45), (3, 1, 0.95)]],
        strings=[[(i / 2, string, 2) for i, string in enumerate((0, 1, 2, 3, 1, 2, 3, 2))]],
        strokes=[[(1, 1, 1.8), (3, 1, 1.8)]],
        taps=[[(1, 0.6, 0), (3, 0.6, 0), (3.5, 0.4, 0)]]),
    "boat": dict(
        bass=[[(0, 0, 2.8), (3, 1, 2.7)]],
        strings=[[(0, 0, 5.5), (1, 1, 4.5), (2, 2, 3.8), (3, 3, 3), (4, 2, 2.2), (5, 1, 1.4)]],
        strokes=[[(0, 1, 3.5), (3, 0.8, 3.5)]],
        taps=[[(2, 0.4, 0), (3, 0.7, 0), (5, 0.5, 0)]]),
    "drift": dict(
        bass=[[(0, 0, 5.6)]],
        strings=[[(0, "all", 5.8), (3, 3, 2.8), (4, 2, 1.8), (5, 1, 0.9)]],
        strokes=[[(0, 1, 5)]],
        taps=[[(3, 0.5, 0)]]),
    "table": dict(
        bass=[[(0, 0, 0.9), (1.5, 0, 0.4), (2, 1, 0.9), (3.5, 1, 0.4)]],
        strings=[[(1, "all", 0.6), (3, "all", 0.6)], [(1, "all", 0.6), (2.5, "all", 1)]],
        bars=[[(0, 0, 1), (0.5, 2, 1), (1, 1, 1), (1.5, 3, 1), (2, 2, 1), (2.5, 1, 1), (3, 3, 1), (3.5, 2, 1)]],
        strokes=[[(1, 0.8, 1.2), (3, 0.8, 1.2)]],
        taps=[[(i / 2, 0.8 if i % 2 else 0.35, 0) for i in range(8)]],
        wood=[[(3.5, 0.6, 0)], [(0.5, 0.6, 0), (1.5, 0.8, 0)]]),
    "float": dict(
        bass=[[(0, 0, 2.8), (3, 1, 0.9)]],
        strings=[[(0, "all", 3.8)]],
        bars=[[(0.5, 1, 1), (1, 2, 1), (1.5, 3, 1), (2.5, 1, 1), (3, 3, 1), (3.5, 2, 1)]],
        taps=[[(1, 0.6, 0), (3, 0.6, 0)]]),
}
# Level, place from left (-1) to right (1), share of room.
SEATS = {"marimba": (0.80, 0.25, 0.27), "lead": (1.45, -0.2, 0.25), "guitar": (0.95, -0.2, 0.22),
         "strings": (0.42, -0.45, 0.18), "bars": (0.28, 0.5, 0.20), "bass": (0.37, 0.0, 0.06),
         "strokes": (0.17, 0.35, 0.1), "taps": (0.85, 0.4, 0.12), "wood": (0.27, -0.6, 0.3)}
MUSIC = -25  # dB, mean level of a song as a phone plays it


@functools.lru_cache(None)
def played(instrument, note, length, force):
    """One note of the band. Equal notes are made once."""
    if instrument == "strokes":
        return brush(length, 1500, 5500, peak=0.45, seed=note)
    if instrument == "taps":
        return brush(0.09, 2500, 8000, peak=0.03, seed=note)
    if instrument == "wood":
        return wood(hz("A5"), 0.1)
    if instrument == "bass":
        return bass(hz(note), length)
    if instrument == "bars":
        return marimba(hz(note + 12), 0.8, force)
    if instrument == "marimba":
        return marimba(hz(note), 1.2, force)
    return pluck(hz(note), length, 1.3 * force, 0.27 if instrument == "strings" else 0.16)


class Loop:
    """A stereo loop: what still rings at its end goes on at its beginning."""

    def __init__(self, seconds):
        self.length = round(seconds * RATE)
        self.dry = np.zeros((2, self.length))
        self.wet = np.zeros(self.length)
        self.human = np.random.default_rng(7)

    def play(self, instrument, start, note, length=1.0, force=1.0):
        """Nobody plays exactly on time or twice equally loud."""
        start += self.human.normal(0, 0.005)
        force *= 1 + self.human.normal(0, 0.07)
        level, place, wet = SEATS[instrument]
        sound = level * force * played(instrument, note, round(length, 2), round(force, 1))
        at = (round(start * RATE) + np.arange(len(sound))) % self.length
        angle = (place + 1) * np.pi / 4
        self.dry[0, at] += np.cos(angle) * sound
        self.dry[1, at] += np.sin(angle) * sound
        self.wet[at] += wet * sound

    def sound(self):
        """Adds the room, going round in a circle like everything else, and takes off the rumble."""
        spectrum = fft.rfft(self.wet)
        low = fft.rfftfreq(self.length, 1 / RATE) / 45
        sound = np.array([fft.irfft((fft.rfft(dry) + spectrum * fft.rfft(echo(side), self.length))
                                    * low ** 2 / (1 + low ** 2), self.length)
                          for side, dry in enumerate(self.dry)])
        # A slow hand on the fader: loud moments come down a little, quiet ones up.
        hand = np.hanning(int(0.4 * RATE))
        power = fft.irfft(fft.rfft(np.sum(sound ** 2, axis=0)) * fft.rfft(hand, self.length), self.length)
        power = np.roll(power, -len(hand) // 2)
        return sound * np.maximum(power / power.max(), 0.001) ** -0.2


def read_tune(text, bar):
    """Yields (bar, beat in it, note, length) and makes sure that every bar is full."""
    for number, notes in enumerate(text.split("|")):
        beat = 0
        for word in notes.split():
            note, length = word.split(":")
            if note != "-":
                yield number, beat, midi(note), float(length)
            beat += float(length)
        assert beat in (0, bar), f"bar {number + 1} has {beat} beats: {notes}"


def make_song(name):
    song = SONGS[name]
    beat, bar, chords = 60 / song["bpm"], song["bar"], song["chords"].split()
    loop = Loop(len(chords) * bar * beat)
    for instrument, text in song["tunes"]:
        for number, at, note, length in read_tune(text, bar):
            accent = 1.0 if at == 0 else 0.92 if at % 1 == 0 else 0.84
            breath = 0.88 + 0.16 * np.sin(np.pi * (number % 4 + at / bar) / 4)  # each phrase swells and rests
            loop.play(instrument, (number * bar + at) * beat, note, length * beat + 0.5, accent * breath)
    for number, chord in enumerate(chords):
        low, strings = CHORDS[chord]
        for instrument, rows in GROOVES[song["groove"].split()[number // 8]].items():
            for at, what, length in rows[number % len(rows)]:
                start, length = (number * bar + at) * beat, length * beat
                if instrument == "bass":
                    loop.play(instrument, start, midi(low[what]), length, 1 if at == 0 else 0.85)
                elif instrument in ("strings", "bars"):
                    for i, string in enumerate(strings if what == "all" else [strings[what]]):
                        loop.play(instrument, start + 0.012 * i, midi(string), length, 0.9 if at == 0 else 0.75)
                else:
                    loop.play(instrument, start, int(loop.human.integers(12)), length, what)
    sound = loop.sound()
    heard = signal.sosfilt(signal.butter(2, 220, "highpass", fs=RATE, output="sos"), sound)
    return sound * 10 ** (MUSIC / 20) / np.sqrt(np.mean(heard ** 2))


# ---------------------------------------------------------------- files

def write(file, sound, quality):
    wave = io.BytesIO()
    wavfile.write(wave, RATE, np.round(32767 * sound.T).astype(np.int16))
    subprocess.run(["oggenc", "-Q", "-q", str(quality), "--serial", "1", "-o", ASSETS / file, "-"],
                   input=wave.getvalue(), check=True)


def main():
    for name in sys.argv[1:] or [*SONGS, *EFFECTS]:
        if name in SONGS:
            write(f"music/{name}.ogg", make_song(name), quality=2)
        else:
            write(f"sounds/{name}.ogg", make_effect(name), quality=5)


if __name__ == "__main__":
    main()
