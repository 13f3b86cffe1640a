"""The scalar and structural primitives, reductions and scans beside NumPy: on 10, 1600 and a million items of each type, and in rows of several widths."""
import math

import numpy as np

import measure

AIM = 3
SIZES = [10, 1600, 1000000]
N = SIZES[-1]
random = np.random.default_rng(1)

# How APL makes an array of the type, and how NumPy does.
TYPES = {
    "bool": ("?n⍴2", lambda: random.integers(0, 2, N).astype(bool)),
    "int8": ("1+?n⍴11", lambda: random.integers(1, 12, N, dtype=np.int8)),
    "int16": ("1+?n⍴180", lambda: random.integers(1, 181, N, dtype=np.int16)),
    "int32": ("1+?n⍴46000", lambda: random.integers(1, 46001, N, dtype=np.int32)),
    "float": ("?n⍴0", lambda: random.random(N)),
    "complex": ("(?n⍴0)+0J1×?n⍴0", lambda: random.random(N) + 1j * random.random(N)),
}
ALL, REAL = list(TYPES), ["int8", "int16", "int32", "float"]
WHOLE, NUMBERS, ORDERED = REAL[:3], REAL + ["complex"], ["bool"] + REAL


def wide(x):
    """The items in the type in which APL computes their elementary functions."""
    return x if x.dtype.kind in "fc" else x.astype(float)


def expanded(x):
    result = np.zeros(N, x.dtype)
    result[mask] = x[:np.count_nonzero(mask)]
    return result


# The line, its types, and NumPy's way with x and y.
VECTORS = [
    ("x+y", NUMBERS, np.add), ("x×y", ALL, np.multiply), ("x÷y", NUMBERS, np.divide), ("x⌈y", ORDERED, np.maximum),
    ("x+3", NUMBERS, lambda x, y: x + 3), ("x=y", ALL, np.equal), ("x<y", ORDERED, np.less),
    ("x|y", REAL, lambda x, y: y % x), ("7|x", REAL, lambda x, y: x % 7),
    ("x∨y", WHOLE, np.gcd), ("x∧y", WHOLE, np.lcm), ("x×p", NUMBERS, lambda x, y: x * mask),
    ("x*2", NUMBERS, lambda x, y: x ** 2), ("x*0.5", NUMBERS, lambda x, y: np.sqrt(wide(x))),
    ("x*y", ["float", "complex"], np.power), ("2⍟x", REAL, lambda x, y: np.log(wide(x)) / np.log(2)),
    ("1○x", NUMBERS, lambda x, y: np.sin(wide(x))), ("7○x", ["float"], lambda x, y: np.tanh(x)),
    ("-x", NUMBERS, lambda x, y: -x), ("|x", NUMBERS, lambda x, y: abs(x)), ("×x", REAL, lambda x, y: np.sign(x)),
    ("÷x", NUMBERS, lambda x, y: 1 / x), ("⌊x", ["float"], lambda x, y: np.floor(x)),
    ("*x", ["bool", "int8", "float", "complex"], lambda x, y: np.exp(wide(x))),
    ("⍟x", NUMBERS, lambda x, y: np.log(wide(x))), ("○x", ALL, lambda x, y: np.pi * x),
    ("+/x", ALL, lambda x, y: x.sum()), ("⌈/x", ORDERED, lambda x, y: x.max()), ("∨/x", WHOLE, lambda x, y: np.gcd.reduce(x)),
    ("×/x", ["float", "complex"], lambda x, y: x.prod()),
    ("+\\x", ALL, lambda x, y: x.cumsum()), ("⌈\\x", ORDERED, lambda x, y: np.maximum.accumulate(x)),
    ("2-/x", NUMBERS, lambda x, y: x[:-1] - x[1:]), ("2≠/x", ALL, lambda x, y: x[:-1] != x[1:]),
    ("3+/x", NUMBERS, lambda x, y: x[:-2] + x[1:-1] + x[2:]),
    ("⌽x", ALL, lambda x, y: x[::-1].copy()), ("5⌽x", ALL, lambda x, y: np.roll(x, -5)),
    ("x,y", ALL, lambda x, y: np.concatenate((x, y))), ("x,[0.5]y", ALL, lambda x, y: np.stack((x, y), 1)),
    ("3↓x", ALL, lambda x, y: x[3:].copy()), ("n⍴7↑x", ALL, lambda x, y: np.resize(x[:7], N)),
    ("p/x", ALL, lambda x, y: x[mask]), ("k/x", ALL, lambda x, y: x.repeat(counts)), ("3/x", ALL, lambda x, y: x.repeat(3)),
    ("p\\(+/p)↑x", ALL, lambda x, y: expanded(x)), ("⍸x", ["bool"], lambda x, y: np.flatnonzero(x)),
]
# The same with a matrix m.
MATRICES = [
    ("+/m", ALL, lambda m: m.sum(1)), ("+⌿m", ALL, lambda m: m.sum(0)),
    ("⌈/m", ORDERED, lambda m: m.max(1)), ("⌈⌿m", ORDERED, lambda m: m.max(0)),
    ("≠/m", ["bool"], lambda m: np.logical_xor.reduce(m, 1)), ("⊢/m", ALL, lambda m: m[:, -1].copy()),
    ("+\\m", ALL, lambda m: m.cumsum(1)), ("+⍀m", ALL, lambda m: m.cumsum(0)),
    ("∨\\m", ["bool"], lambda m: np.logical_or.accumulate(m, 1)), ("≠⍀m", ["bool"], lambda m: np.logical_xor.accumulate(m, 0)),
    ("2-/m", NUMBERS, lambda m: m[:, :-1] - m[:, 1:]), ("⍉m", ALL, lambda m: m.T.copy()),
    ("⌽m", ALL, lambda m: m[:, ::-1].copy()), ("⊖m", ALL, lambda m: m[::-1].copy()),
    ("1⌽m", ALL, lambda m: np.roll(m, -1, 1)), ("0 1↓m", ALL, lambda m: m[:, 1:].copy()),
    ("m,0", ALL, lambda m: np.pad(m, ((0, 0), (0, 1)))), ("m,m", ALL, lambda m: np.hstack((m, m))),
    ("((≢m)↑p)⌿m", ALL, lambda m: m[mask[:len(m)]]), ("2/m", ALL, lambda m: m.repeat(2, 1)),
    ("2⌿m", ALL, lambda m: m.repeat(2, 0)), ("m+[1]m[0;]", NUMBERS, lambda m: m + m[0]),
    ("m+[0]⊣/m", NUMBERS, lambda m: m + m[:, :1]),
]
WIDTHS = [5, 20, 1000]


def compare(setup, rows):
    """Shows the rows, and answers their ratios."""
    rows, ratios = measure.chosen(rows), []
    for (name, _, call), ours in zip(rows, measure.apl(setup, [line for _, line, _ in rows])):
        theirs = measure.python(call)
        measure.show(name, ours, theirs, "NumPy", AIM)
        ratios.append(ours / theirs)
    return ratios


for N in SIZES:  # the rows read it, and what is made here
    mask, counts, ratios = random.integers(0, 2, N).astype(bool), random.integers(0, 4, N), []
    for kind, (made, make) in TYPES.items():
        setup = f"⎕IO←0 ⋄ n←{N} ⋄ x←{made} ⋄ y←{made} ⋄ p←?n⍴2 ⋄ k←?n⍴4"
        x, y = make(), make()
        ratios += compare(setup, [(f"{line} {kind}, {N} items", line, lambda f=f: f(x, y))
                                  for line, kinds, f in VECTORS if kind in kinds])
        for width in WIDTHS if N == SIZES[-1] else []:
            m = x.reshape(-1, width)
            compare(f"{setup} ⋄ m←(n÷{width}){width}⍴x",
                    [(f"{line} {kind}, rows of {width}", line, lambda f=f: f(m)) for line, kinds, f in MATRICES if kind in kinds])
    ratios = [ratio for ratio in ratios if ratio > 0]
    if ratios:
        print(f"-- {len(ratios)} rows of {N} items: {math.exp(sum(map(math.log, ratios)) / len(ratios)):.3f} × NumPy on average")
