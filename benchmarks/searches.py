"""Indexing, searches, sets, order and key on a million items, next to NumPy. None should take 3 times as long."""
import numpy as np

import measure

SETUP = """⎕IO←0 ⋄ ⎕RL←1 ⋄ n←1000000
a←¯1000000+?n⍴2000001 ⋄ b←¯1000000+?n⍴2000001 ⋄ c←?n⍴100 ⋄ d←?n⍴100 ⋄ g←?n⍴10000 ⋄ h←?n⍴10000 ⋄ u←?n⍴2E9 ⋄ v←?n⍴2E9
p←?n⍴2 ⋄ x←?n⍴0 ⋄ y←?n⍴0 ⋄ i←?n⍴n ⋄ j←?1000⍴1000 ⋄ m←1000 1000⍴a ⋄ r←250000 4⍴a ⋄ k←?250000⍴250000
s←{⍵[⍋⍵]}1000↑a ⋄ f←{⍵[⍋⍵]}1000↑x ⋄ t←'abcdefghijklmnopqrstuvwxyz      '[?n⍴32] ⋄ z←a ⋄ q←p ⋄ e←j,¨⌽j"""

n = 1000000
random = np.random.default_rng(1)


def numbers(low, high, kind, count=n):
    return random.integers(low, high, count).astype(kind)


a, b, u, v = (numbers(low, high, np.int32) for low, high in [(-n, n)] * 2 + [(0, 2 * 10**9)] * 2)
c, d, g, h = [numbers(0, 100, np.int8) for _ in "cd"] + [numbers(0, 10000, np.int16) for _ in "gh"]
p, t, x, y = numbers(0, 2, bool), numbers(97, 123, np.uint8), random.random(n), random.random(n)
i, j, k = numbers(0, n, np.intp), numbers(0, 1000, np.intp, 1000), numbers(0, n // 4, np.intp, n // 4)
m, r, s, f, z, q = a.reshape(1000, 1000), a.reshape(-1, 4), np.sort(a[:1000]), np.sort(x[:1000]), a.copy(), p.copy()
vowels = np.frombuffer(b"aeiou", np.uint8)


def index_of(table, sought):
    order = np.argsort(table, kind="stable")
    return order[np.searchsorted(table[order], sought) % len(table)]


def grade(items):
    return np.argsort(items, kind="stable")


measure.beside_python(SETUP, [
    ("a[i]", lambda: a[i]),
    ("c[i]", lambda: c[i]),
    ("p[i]", lambda: p[i]),
    ("x[i]", lambda: x[i]),
    ("a[c]", lambda: a[c]),
    ("m[j;]", lambda: m[j]),
    ("m[;j]", lambda: m[:, j]),
    ("m[j;j]", lambda: m[np.ix_(j, j)]),
    ("m[e]", lambda: m[j, j[::-1]]),
    ("r[k;]", lambda: r[k]),
    ("r[;1]", lambda: r[:, 1].copy()),
    ("r[;3 1]", lambda: r[:, [3, 1]]),
    ("z[i]←b", lambda: z.__setitem__(i, b)),
    ("z[i]←5", lambda: z.__setitem__(i, 5)),
    ("q[i]←p", lambda: q.__setitem__(i, p)),
    ("(p/z)←5", lambda: z.__setitem__(p, 5)),
    ("(1000↓z)←5", lambda: z.__setitem__(slice(1000, None), 5)),
    ("r[;1]←5", lambda: r.__setitem__((slice(None), 1), 5)),
    ("a⍳b", lambda: index_of(a, b)),
    ("c⍳d", lambda: index_of(c, d)),
    ("g⍳h", lambda: index_of(g, h)),
    ("u⍳v", lambda: index_of(u, v)),
    ("x⍳y", lambda: index_of(x, y)),
    ("a⍳5000000", lambda: np.argmax(a == 5000000)),
    ("a∊b", lambda: np.isin(a, b)),
    ("c∊d", lambda: np.isin(c, d)),
    ("g∊h", lambda: np.isin(g, h)),
    ("u∊v", lambda: np.isin(u, v)),
    ("x∊y", lambda: np.isin(x, y)),
    ("t∊'aeiou'", lambda: np.isin(t, vowels)),
    ("a∊1 2 3", lambda: np.isin(a, [1, 2, 3])),
    ("x∊0.5 0.25", lambda: np.isin(x, [0.5, 0.25])),
    ("t~'aeiou'", lambda: t[~np.isin(t, vowels)]),
    ("a∩b", lambda: a[np.isin(a, b)]),
    ("∪a", lambda: np.unique(a)),
    ("∪c", lambda: np.unique(c)),
    ("∪g", lambda: np.unique(g)),
    ("∪p", lambda: np.unique(p)),
    ("∪u", lambda: np.unique(u)),
    ("∪x", lambda: np.unique(x)),
    ("∪r", lambda: np.unique(r, axis=0)),
    ("s⍸b", lambda: np.searchsorted(s, b)),
    ("f⍸y", lambda: np.searchsorted(f, y)),
    ("'aeiou'⍸t", lambda: np.searchsorted(vowels, t)),
    ("'abc'⍷t", lambda: (t[:-2] == 97) & (t[1:-1] == 98) & (t[2:] == 99)),
    ("1 2⍷a", lambda: (a[:-1] == 1) & (a[1:] == 2)),
    ("1 0 1⍷p", lambda: p[:-2] & ~p[1:-1] & p[2:]),
    ("0.5 0.25⍷x", lambda: (x[:-1] == 0.5) & (x[1:] == 0.25)),
    ("⍋a", lambda: grade(a)),
    ("⍋c", lambda: grade(c)),
    ("⍋g", lambda: grade(g)),
    ("⍋p", lambda: grade(p)),
    ("⍋u", lambda: grade(u)),
    ("⍋x", lambda: grade(x)),
    ("⍋⍳n", lambda: grade(np.arange(n))),
    ("{⍵[⍋⍵]}a", lambda: np.sort(a)),
    ("{⍵[⍋⍵]}c", lambda: np.sort(c, kind="stable")),
    ("{⍵[⍋⍵]}g", lambda: np.sort(g, kind="stable")),
    ("{⍵[⍋⍵]}u", lambda: np.sort(u)),
    ("{⍵[⍋⍵]}x", lambda: np.sort(x)),
    ("{≢⍵}⌸c", lambda: np.bincount(c)),
    ("{≢⍵}⌸g", lambda: np.bincount(g)),
    ("{≢⍵}⌸p", lambda: np.bincount(p)),
    ("{⍺,≢⍵}⌸t", lambda: np.bincount(t)),
    ("{≢⍵}⌸a", lambda: np.unique(a, return_counts=True)),
    ("c{+/⍵}⌸x", lambda: np.bincount(c, x)),
    ("c{⊂⍵}⌸a", lambda: np.split(a[grade(c)], np.bincount(c).cumsum())),
], aim=3)

# Idioms beside the same phrase with a ⊢ in it, and searches beside related work.
measure.beside_apl(SETUP + """
w←(t≠' ')⊆t ⋄ l←↑w ⋄ o←↓?n 9⍴9 ⋄ e←↑o ⋄ k←1500⌶u ⋄ g←(l)(≢¨w) ⋄ h←w[?n 2⍴1000]""", [
    ("⊃⌽a", "⊃⊢⌽a", 0.1),
    ("p/⍳⍴p", "p/⊢⍳⊢⍴p", 1),
    ("+/∧\\' '=l", "+/⊢∧\\⊢' '=l", 1),
    ("~∘' '¨↓l", "~∘' '¨⊢↓l", 1),
    ("⎕SIZE'w'", "⌽¨w", 1),
    ("0=⍴⍴a", "0=⊢⍴⊢⍴a", 1),
    ("⍋o", "⍋e", 3),
    ("⍋h", "⍋,h", 3),
    ("k⍳5 6", "u⍳5 6", 0.01),
    ("g(8⌶)g", "w⍳w", 1),
])
