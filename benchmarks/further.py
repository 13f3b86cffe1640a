"""What users do with a million items that no other topic times: texts, pieces, parts and rolls, next to Python. None
should take 3 times as long."""
import numpy as np

import measure

N = 1000000
SETUP = f"""⎕IO←0 ⋄ n←{N} ⋄ t←'abcdefghijklmnopqrstuvwxyz      '[?n⍴32] ⋄ w←(t≠' ')⊆t ⋄ e←n⍴'é€x' ⋄ u←'UTF-8'⎕UCS e
a←?n⍴n ⋄ x←?n⍴0 ⋄ y←?n⍴0 ⋄ z←x+0J1×y ⋄ m←1000 1000⍴x ⋄ ⎕RL←1"""

random = np.random.default_rng(1)
text = "".join(random.choice(list("abcdefghijklmnopqrstuvwxyz      "), N))
words, foreign, a, x = text.split(), "é€x" * (N // 3), random.integers(0, N, N).tolist(), random.random(N)
values = x.tolist()
encoded, z, m = foreign.encode(), x + 1j * random.random(N), x.reshape(1000, 1000)

measure.beside_python(SETUP, [
    ("'UTF-8'⎕UCS e", foreign.encode),
    ("'UTF-8'⎕UCS u", encoded.decode),
    ("∊w", lambda: "".join(words)),
    ("⊃,/w", lambda: "".join(words)),
    ("∊w,¨' '", lambda: " ".join(words)),
    ("w,¨w", lambda: [word + word for word in words]),
    ("'a'∊¨w", lambda: ["a" in word for word in words]),
    ("w~¨'a'", lambda: [word.replace("a", "") for word in words]),
    ("1↓¨w", lambda: [word[1:] for word in words]),
    ("⊃¨w", lambda: [word[0] for word in words]),
    ("⊢/¨w", lambda: [word[-1] for word in words]),
    ("a⌷¨⊂x", lambda: [values[i] for i in a]),
    ("a,¨a", lambda: [*zip(a, a)]),
    ("9○z", lambda: z.real.copy()),
    ("11○z", lambda: z.imag.copy()),
    ("10○z", lambda: abs(z)),
    ("12○z", lambda: np.angle(z)),
    ("10+/x", lambda: np.convolve(x, np.ones(10), "valid")),
    ("+/⍤1⊢m", lambda: m.sum(1)),
    ("?n⍴100", lambda: random.integers(0, 100, N)),
    ("?n⍴0", lambda: random.random(N)),
], "Python", aim=3)
