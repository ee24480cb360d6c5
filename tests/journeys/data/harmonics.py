"""Prints the amplitudes of the harmonics in a WAV file, against the first. Arguments: file, seconds in, hertz, count."""
import sys

from scipy.io import wavfile
from scipy.signal import periodogram

rate, samples = wavfile.read(sys.argv[1])
start, pitch, count = int(float(sys.argv[2]) * rate), int(sys.argv[3]), int(sys.argv[4])
power = periodogram(samples[start:start + rate].astype(float), rate, "flattop")[1]  # a bin for each hertz
print(*(power[pitch::pitch][:count] / power[pitch]) ** 0.5)
