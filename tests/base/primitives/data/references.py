"""references.py FUNCTION: writes the rows that the function yields, each a 32-bit count and as many doubles."""
import struct
import sys

import numpy
from numpy import float32

ZERO, ONE = float32(0), float32(1)
BLOCK = 1024


def windows():
    from scipy.signal import windows
    for count in 3, 4, 5, 64, 1001:
        yield windows.hann(count)
        yield windows.bartlett(count)
        yield windows.blackman(count)
        yield windows.general_cosine(count, [0.375, 0.5, 0.125])


def halves():
    """Every half; then floats a quarter, half and three quarters between all finite neighbours, and their halves."""
    values = numpy.arange(65536, dtype=numpy.uint16).view(numpy.float16).astype(float32)
    low, high = values[:0x7BFF], values[1:0x7C00]
    between = numpy.concatenate([sign * (low + (high - low) * share) for sign in (1, -1) for share in (0.25, 0.5, 0.75)])
    yield values
    yield between
    yield between.astype(numpy.float16).view(numpy.uint16)


def total(terms):
    return sum(terms, ZERO)


class Section:
    """A filter of any order in single precision, with every sum in the order of one processor level."""

    def __init__(self, taps, level):
        self.order, self.level = len(taps) // 2 - 1, level
        normalised = taps * (ONE / taps[self.order + 1])
        self.b, self.a = normalised[:self.order + 1], normalised[self.order + 1:]
        self.memory = [ZERO] * (self.order + 1)

    def filter(self, x):
        if self.level == 0:
            paired = len(x) & ~1 if self.order >= 2 else 0
            return [y for t in range(0, paired, 2) for y in self.pair(x[t], x[t + 1])] + self.steps(x[paired:])
        return [y for start in range(0, len(x), BLOCK) for y in self.block(x[start:start + BLOCK])]

    def steps(self, samples):
        b, a, d, outputs = self.b, self.a, self.memory, []
        for x in samples:
            outputs.append(y := b[0] * x + d[0])
            for k in range(self.order):
                d[k] = (b[k + 1] * x - a[k + 1] * y) + d[k + 1]
        return outputs

    def pair(self, x0, x1):
        b, a, d, n = self.b, self.a, self.memory, self.order
        y0 = b[0] * x0 + d[0]
        y1 = ((b[0] * x1 + d[1]) + b[1] * x0) - a[1] * y0
        for k in range(n - 1):
            d[k] = (((b[k + 1] * x1 - a[k + 1] * y1) + b[k + 2] * x0) - a[k + 2] * y0) + d[k + 2]
        d[n - 1] = b[n] * x1 - a[n] * y1
        return y0, y1

    def block(self, x):
        n = self.order
        by_eights = self.level == 4 and n == 2
        if n == 0 or len(x) <= (2 if by_eights else 4 * n):
            return self.steps(x)
        y = self.steps(x[:n])
        (self.extend_by_eights if by_eights else self.extend_by_fours)(x, y)
        for j in range(n):
            fed = [self.b[n - k] * x[j + k - n] for k in range(n - j)]
            self.memory[j] = total(fed + [-self.a[n - k] * y[j + k - n] for k in range(n - j)])
        return y

    def extend_by_fours(self, x, y):
        n = self.order
        rows = self.history_rows()
        h1, h2, h3 = rows[0][:3]
        excitation_rows = float32([[1, h1, h2, h3], [0, 1, h1, h2], [0, 0, 1, h1], [0, 0, 0, 1]])
        terms = lambda t: x[t - n:t + 1] * self.b[::-1]
        while len(x) - (t := len(y)) >= 4:
            e = [self.excitation_in_four(terms(t + k)) * excitation_rows[k] for k in range(4)]
            y.extend(self.four_outputs([None] + [y[-1 - k] * rows[k] for k in range(n)], *e))
        while (t := len(y)) < len(x):
            e = self.excitation_in_four(terms(t)) if n < 4 else total(terms(t))
            y.append(self.lone_output([None] + [y[-1 - k] * rows[k][0] for k in range(n)], e))

    def history_rows(self):
        A = [*-self.a, ZERO, ZERO, ZERO]
        rows = []
        for i in range(self.order):
            w0 = A[i + 1]
            w1 = A[1] * w0 + A[i + 2]
            w2 = (w1 * A[1] + A[2] * w0) + A[i + 3]
            rows.append([w0, w1, w2, ((w2 * A[1] + A[2] * w1) + A[3] * w0) + A[i + 4]])
        return float32(rows)

    @staticmethod
    def excitation_in_four(t):
        s = ZERO
        while len(t) >= 4:
            s, t = s + ((t[0] + t[1]) + (t[3] + t[2])), t[4:]
        return (s + t[2]) + (t[0] + t[1]) if len(t) == 3 else s + total(t)

    def four_outputs(self, p, e0, e1, e2, m):
        """p[k] is y[t - k] times its row."""
        left, s = self.order, ZERO
        if left == 1:
            return (p[1] + e0) + ((e1 + e2) + m)
        if left == 3:
            return ((p[3] + p[2]) + m) + ((p[1] + e0) + (e1 + e2))
        while left > 4:
            s, left = s + ((p[left] + p[left - 1]) + (p[left - 2] + p[left - 3])), left - 4
        if left == 1:
            return s + (((p[1] + e0) + m) + (e1 + e2))
        if left == 2:
            return s + ((p[2] + p[1]) + ((e0 + e1) + (e2 + m)))
        if left == 3:
            return (s + m) + ((e1 + e2) + ((p[3] + p[2]) + (p[1] + e0)))
        return s + (((p[4] + p[3]) + (p[2] + p[1])) + ((e0 + e1) + (e2 + m)))

    def lone_output(self, p, e):
        if self.order == 2:
            return p[1] + (e + p[2])
        if self.order == 3:
            return (p[1] + p[2]) + (e + p[3])
        if self.order == 4:
            return (p[1] + p[2]) + ((p[3] + p[4]) + e)
        return total(p[:0:-1]) + e

    def extend_by_eights(self, x, y):
        (b0, b1, b2), (_, a1, a2) = self.b, self.a
        table = numpy.zeros((12, 8), float32)
        for k in range(8):
            table[k:k + 3, k] = b2, b1, b0
        table[10, 0], table[11, 0], table[11, 1] = -a2, -a1, -a2
        table[:, 1] += -a1 * table[:, 0]
        for k in range(2, 8):
            table[:8, k] += -a1 * table[:8, k - 1] - a2 * table[:8, k - 2]
            table[8:, k] = (-a1 * table[8:, k - 1] + table[8:, k]) - a2 * table[8:, k - 2]
        while len(x) - (t := len(y)) >= 8:
            z = [sample * row for sample, row in zip([*x[t - 2:t + 8], *y[-2:]], table)]
            y.extend((((z[0] + z[1]) + (z[2] + z[3])) + ((z[4] + z[5]) + (z[6] + z[7]))) +
                     ((z[10] + z[11]) + (z[8] + z[9])))
        while (t := len(y)) < len(x):
            y.append((((b2 * x[t - 2] + b1 * x[t - 1]) + b0 * x[t]) - a1 * y[-1]) - a2 * y[-2])


def direct_biquad(taps, level, samples):
    b0, b1, b2, _, a1, a2 = taps * (ONE / taps[3])
    x1 = x2 = y1 = y2 = ZERO
    for x in samples:
        rest = [b1 * x1, b2 * x2, -a1 * y1, -a2 * y2]
        x2, x1, y2, y1 = x1, x, y1, total([b0 * x] + rest if level == 4 else rest + [b0 * x])
        yield y1


def single_precision_filters():
    """For each case: level, order and stages in direct form; taps; lengths of the calls; input; output."""
    random = numpy.random.default_rng(1)
    noise = lambda count: float32(random.uniform(-1, 1, count))
    stable = lambda order: float32([*noise(order + 1), 3, *noise(order) * 2.9 / max(order, 1)])
    for level in 0, 1, 3, 4:
        for order in range(10):
            taps = stable(order)
            pieces = [1, 2, 3, *range(4 * order or 1, 4 * order + 12), BLOCK + 20 if order == 2 else 99]
            calls, section = [noise(size) for size in pieces], Section(taps, level)
            yield from ([level, order, 0], taps, pieces, numpy.concatenate(calls))
            yield [y for x in calls for y in section.filter(x)]
        first, second, x = stable(2), stable(2), noise(60)
        yield from ([level, 2, 2], [*first, *second], [1, 2, 57], x)
        yield list(direct_biquad(second, level, direct_biquad(first, level, x)))


with numpy.errstate(invalid="ignore"):  # signalling NaN
    for row in globals()[sys.argv[1]]():
        sys.stdout.buffer.write(struct.pack("I", len(row)) + numpy.asarray(row, numpy.float64).tobytes())
