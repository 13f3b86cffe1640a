"""Times typed functions on whole arrays next to NumPy: arrays.py PROGRAM [WORD in the names]."""
import subprocess
import sys
import time

import numpy as np

program, word = sys.argv[1], sys.argv[2] if len(sys.argv) > 2 else ""

# Name, how the data are made from n and random numbers r, the line that is timed, the same for NumPy.
cases = [
    ("int32 by a vector", "x←r n ⋄ i←1+n|r n", "x[i]", lambda d: d["int32"][d["index"]]),
    ("float64 by a vector", "x←0.5+r n ⋄ i←1+n|r n", "x[i]", lambda d: d["float64"][d["index"]]),
    ("booleans by a vector", "x←2|r n ⋄ i←1+n|r n", "x[i]", lambda d: d["bool"][d["index"]]),
    ("rows of four by a vector", "x←(4,⍨n÷4)⍴r n ⋄ i←1+(n÷4)|r n÷4", "x[i;]", lambda d: d["rows"][d["row index"]]),
    ("int32 stored by a vector", "x←r n ⋄ i←1+n|r n ⋄ v←r n", "x[i]←v",
     lambda d: d["int32"].__setitem__(d["index"], d["int32"])),
    ("grade int32", "x←r n", "⍋x", lambda d: np.argsort(d["int32"], kind="stable")),
    ("grade float64", "x←÷1+r n", "⍋x", lambda d: np.argsort(d["float64"], kind="stable")),
    ("grade int16", "x←(65536|r n)-32768", "⍋x", lambda d: np.argsort(d["int16"], kind="stable")),
    ("grade booleans", "x←2|r n", "⍋x", lambda d: np.argsort(d["bool"], kind="stable")),
    ("grade a permutation", "x←⍋r n", "⍋x", lambda d: np.argsort(d["permutation"], kind="stable")),
    ("reverse int32", "x←r n", "⌽x", lambda d: d["int32"][::-1].copy()),
    ("reverse float64", "x←0.5+r n", "⌽x", lambda d: d["float64"][::-1].copy()),
    ("reverse booleans", "x←2|r n", "⌽x", lambda d: d["bool"][::-1].copy()),
    ("catenate int32", "x←r n", "x,x", lambda d: np.concatenate((d["int32"], d["int32"]))),
    ("catenate float64", "x←0.5+r n", "x,x", lambda d: np.concatenate((d["float64"], d["float64"]))),
    ("catenate booleans", "x←2|r n", "x,x", lambda d: np.concatenate((d["bool"], d["bool"]))),
    ("compress int32", "x←r n ⋄ b←2|x", "b/x", lambda d: d["int32"][d["bool"]]),
    ("compress float64", "x←0.5+r n ⋄ b←2|r n", "b/x", lambda d: d["float64"][d["bool"]]),
    ("compress booleans", "x←2|r n", "x/x", lambda d: d["bool"][d["bool"]]),
]

repeats = 5


def ours(n, make, line, times):
    """Milliseconds for one pass of the line, in the best of several runs."""
    timed = f"t←⎕AI[3] ⋄ f {times} ⋄ ⎕AI[3]-t\n"
    typed = f"""n←{n}
r←{{m←2147483647 ⋄ ⌊m|48271×m|1234567×⍳⍵}}
{make}
⎕FX 'f k' ':While k>0' 'z←{line}' 'k←k-1' ':EndWhile'
""" + timed * repeats
    out = subprocess.run([program, "-q"], input=typed, capture_output=True, text=True).stdout
    return min(float(t) for t in out.split()[-repeats:]) / times


def numpys(call, data, times):
    best = float("inf")
    for _ in range(repeats):
        start = time.perf_counter()
        for _ in range(times):
            call(data)
        best = min(best, time.perf_counter() - start)
    return best / times * 1000


for n, times in [(1000, 50000), (1000000, 20), (10000000, 2)]:
    random = np.random.default_rng(1)
    data = {
        "int32": random.integers(0, 2**31, n, dtype=np.int32),
        "float64": random.random(n),
        "bool": random.integers(0, 2, n).astype(bool),
        "int16": random.integers(-2**15, 2**15, n, dtype=np.int16),
        "index": random.integers(0, n, n, dtype=np.int32),
        "row index": random.integers(0, n // 4, n // 4, dtype=np.int32),
        "permutation": random.permutation(n).astype(np.int32),
    }
    data["rows"] = data["int32"].reshape(-1, 4)
    for name, make, line, call in cases:
        if word in name:
            mine, theirs = ours(n, make, line, times), numpys(call, data, max(times // 10, 1))
            print(f"{n:9} {name:26} {mine:9.4f} ms, NumPy {theirs:9.4f} ms")
