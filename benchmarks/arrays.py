"""Times functions on whole arrays next to a plain C++ loop and NumPy."""
import ctypes
import os
import subprocess
import time

import numpy as np

import measure

build, word = os.path.dirname(measure.PROGRAM), measure.WORD
plain = ctypes.CDLL(f"{build}/libplain_loops.so").time_loop
plain.restype = ctypes.c_double
repeats = 3

# What the session calculates with; NumPy and the plain loops get numbers of the same kind and range.
made = {
    "bool": "x←2|?n⍴2 ⋄ y←2|?n⍴2",
    "int32": "x←?n⍴46340 ⋄ y←?n⍴46340",
    "float64": "x←?n⍴0 ⋄ y←?n⍴0",
}
common = "i←?n⍴n ⋄ b←2|?n⍴2"

# Name, line, and the same for NumPy with x, y, index i and mask b. The plain loops have the same order.
everywhere = [
    ("plus", "x+y", lambda x, y, i, b: x + y),
    ("minus", "x-y", lambda x, y, i, b: x - y),
    ("times", "x×y", lambda x, y, i, b: x * y),
    ("divide", "x÷y", lambda x, y, i, b: x / y),
    ("maximum", "x⌈y", lambda x, y, i, b: np.maximum(x, y)),
    ("minimum", "x⌊y", lambda x, y, i, b: np.minimum(x, y)),
    ("less", "x<y", lambda x, y, i, b: x < y),
    ("less or equal", "x≤y", lambda x, y, i, b: x <= y),
    ("equal", "x=y", lambda x, y, i, b: x == y),
    ("sum", "+/x", lambda x, y, i, b: x.sum()),
    ("largest", "⌈/x", lambda x, y, i, b: x.max()),
    ("index by a vector", "x[i]", lambda x, y, i, b: x[i]),
    ("reverse", "⌽x", lambda x, y, i, b: x[::-1].copy()),
    ("catenate", "x,y", lambda x, y, i, b: np.concatenate((x, y))),
    ("compress", "b/x", lambda x, y, i, b: x[b]),
    ("grade", "⍋x", lambda x, y, i, b: np.argsort(x, kind="stable")),
]
# Further shapes and types, without a plain loop.
others = [
    ("rows of four by a vector", "x←(4,⍨n÷4)⍴?n⍴m ⋄ i←?(n÷4)⍴n÷4", "x[i;]", lambda d: d["rows"][d["row index"]]),
    ("int32 stored by a vector", "x←?n⍴m ⋄ i←?n⍴n ⋄ v←?n⍴m", "x[i]←v",
     lambda d: d["int32"].__setitem__(d["index"], d["int32"])),
    ("grade int16", "x←(?n⍴65536)-32769", "⍋x", lambda d: np.argsort(d["int16"], kind="stable")),
    ("grade a permutation", "x←n?n", "⍋x", lambda d: np.argsort(d["permutation"], kind="stable")),
]


def sessions(n, make, lines, times):
    """Milliseconds for one pass of each line, in the best of several runs."""
    typed = f"n←{n} ⋄ m←2147483647 ⋄ {make}\n"
    for i, line in enumerate(lines):
        typed += f"⎕FX 'f{i} k' ':While k>0' 'z←{line}' 'k←k-1' ':EndWhile'\n"
    for _ in range(repeats):
        for i in range(len(lines)):
            typed += f"t←⎕AI[2] ⋄ f{i} {times} ⋄ ⎕AI[2]-t\n"
    out = subprocess.run([f"{build}/zalvor", "-q"], input=typed, capture_output=True, text=True).stdout
    took = [float(t) / times for t in out.split()[-repeats * len(lines):]]
    return [min(took[i::len(lines)]) for i in range(len(lines))]


def numpys(call, times):
    best = float("inf")
    for _ in range(repeats):
        start = time.process_time()
        for _ in range(times):
            kept = call()
        best = min(best, time.process_time() - start)
    return best / times * 1000


def loops(kind, which, outs, a, b, n, times):
    at = [ctypes.c_void_p(x.ctypes.data) for x in (*outs, a, b)]
    return min(plain(kind, which, *at, ctypes.c_size_t(n), times) for _ in range(repeats)) / times * 1000


def show(n, name, mine, loop, theirs):
    loop = f"plain loop {loop:9.4f}" if loop else " " * 20
    print(f"{n:9} {name:26} {mine:9.4f} ms, {loop}, NumPy {theirs:9.4f}", flush=True)


for n, times in [(1000, 20000), (1000000, 100), (10000000, 10)]:
    random = np.random.default_rng(1)
    index, mask = random.integers(0, n, n, dtype=np.int32), random.integers(0, 2, n).astype(bool)
    data = {
        "bool": [random.integers(0, 2, n).astype(bool) for _ in "xy"],
        "int32": [random.integers(1, 46340, n, dtype=np.int32) for _ in "xy"],
        "float64": [random.random(n) + 1e-9 for _ in "xy"],
    }
    outs = [np.ones(2 * n) for _ in range(2)]
    for kind, (x, y) in enumerate(data.values()):
        type_name = list(data)[kind]
        # Booleans have no quotient here, and NumPy adds them as bytes.
        cases = [(w, *c) for w, c in enumerate(everywhere) if word in f"{c[0]} {type_name}" and (kind or c[0] != "divide")]
        mine = sessions(n, f"{made[type_name]} ⋄ {common}", [line for _, _, line, _ in cases], times) if cases else []
        for took, (which, name, _, call) in zip(mine, cases):
            a, b = (x.view(np.int8), y.view(np.int8)) if kind == 0 and name in ("plus", "minus") else (x, y)
            second = index if "index" in name else mask if name == "compress" else y
            passes = 1 if name == "grade" and n > 1000 else times // 10
            show(n, f"{name} {type_name}", took, loops(kind, which, outs, x, second, n, passes),
                 numpys(lambda: call(a, b, index, mask), passes))
    more = {
        "int32": random.integers(0, 2**31, n, dtype=np.int32),
        "int16": random.integers(-2**15, 2**15, n, dtype=np.int16),
        "index": index,
        "row index": random.integers(0, n // 4, n // 4, dtype=np.int32),
        "permutation": random.permutation(n).astype(np.int32),
    }
    more["rows"] = more["int32"].reshape(-1, 4)
    for name, make, line, call in others:
        if word in name:
            show(n, name, *sessions(n, make, [line], times), None, numpys(lambda: call(more), times // 10))
