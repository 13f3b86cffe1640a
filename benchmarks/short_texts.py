"""Texts of everyday size, in which the way to and from the work counts as much as the work, beside Python."""
import measure

SETUP = "t←1000⍴'the quick brown fox ' ⋄ v←⍕⍳1000 ⋄ w←⍕⍳20000 ⋄ c←10000 4⍴⍕¨⍳40000"
TEXT, NUMBERS, MANY = "the quick brown fox " * 50, " ".join(map(str, range(1000))), " ".join(map(str, range(20000)))
CELLS = [[str(10 * i + j) for j in range(4)] for i in range(10000)]

measure.beside_python(SETUP, [
    ("1⎕C t", TEXT.upper),
    ("2⊃⎕VFI v", lambda: [float(x) for x in NUMBERS.split()]),
    ("2⊃⎕VFI w", lambda: [float(x) for x in MANY.split()]),
    ("⍕c", lambda: "\n".join(" ".join(f"{cell:5}" for cell in row) for row in CELLS)),
], "Python", 1)
