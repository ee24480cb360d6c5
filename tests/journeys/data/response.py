"""Prints the level in dB at each frequency in a file, of the impulse response in another one. Both hold doubles."""
import os
import sys

os.environ["OPENBLAS_NUM_THREADS"] = "1"  # more of them crawl on a busy machine
import numpy
from scipy.signal import freqz

rate, impulse_response, frequencies = float(sys.argv[1]), numpy.fromfile(sys.argv[2]), numpy.fromfile(sys.argv[3])
grid, response = freqz(impulse_response, worN=1 << 18, fs=rate)
print(*numpy.interp(frequencies, grid, 20 * numpy.log10(abs(response))))
