"""Plain code on small arrays, as users type it, next to the same work in this Python."""
import types

import measure
from measure import fix

N = 200000
WORDS = ["word%d" % (i % 1000) for i in range(N // 2)]
NUMBERS = [(i * 7919) % 10007 for i in range(1, 10001)]

SETUP = "\n".join([
    f"n←{N} ⋄ words←{{'word',⍕1000|⍵}}¨⍳n÷2 ⋄ numbers←10007|7919×⍳10000",
    fix("r←member n;e;j", "e←⎕NS'' ⋄ e.f←0", ":For j :In ⍳n", "e.f←e.f+1", ":EndFor", "r←e.f"),
    fix("r←append n;j", "r←⍬", ":For j :In ⍳n", "r,←j", ":EndFor"),
    fix("r←extend n;j", "r←''", ":For j :In ⍳n", "r←r,'<',(⍕j),'>'", ":EndFor"),
    fix("r←picks n;j", "r←100⍴⊂''", ":For j :In 1+100|⍳n", "(j⊃r)←'ab'", ":EndFor"),
    fix("r←small n;e;j", "r←0 ⋄ e←1 2 3", ":For j :In ⍳n", "r←r++/⌽e+j", ":EndFor"),
    fix("r←count n;j", "r←0", ":For j :In ⍳n", "r←r+j", ":EndFor"),
    fix("r←inc x", "r←x+1"),
    fix("r←calls n", "r←0", ":While r<n", "r←inc r", ":EndWhile"),
    fix("r←sieve n;i;j", "r←n⍴1", ":For i :In 1↓⍳n", ":If r[i]", "j←i+i", ":While j≤n", "r[j]←0", "j+←i", ":EndWhile",
        ":EndIf", ":EndFor"),
    fix("r←classify n;j", "r←0", ":For j :In ⍳n", ":Select 3|j", ":Case 0", "r+←1", ":Case 1", "r+←2", ":Else", ":Continue",
        ":EndSelect", ":EndFor"),
    fix("r←letters w;s;c", "r←0", ":For s :In w", ":For c :In s", "r+←c='o'", ":EndFor", ":EndFor"),
    "tree←{⍵=0:0 ⋄ (∇ ⍵-1)(∇ ⍵-1)} ⋄ leaves←{0=≡⍵:1 ⋄ +/∇¨⍵}",
    "fib←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2}",
    "sort←{1≥≢⍵:⍵ ⋄ p←⊃⍵ ⋄ (∇(⍵<p)/⍵),((⍵=p)/⍵),∇(⍵>p)/⍵}",
    "collatz←{⍺←0 ⋄ ⍵=1:⍺ ⋄ 2|⍵:(⍺+1)∇ 1+3×⍵ ⋄ (⍺+1)∇ ⍵÷2}",
    "helpers←{⎕IO←0 ⋄ twice←{⍵+⍵} ⋄ k←twice ⍵ ⋄ k+twice 1}",
    "stored←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2} ⋄ {}2(400⌶)'stored'",
])


def member():
    e = types.SimpleNamespace(f=0)
    for _ in range(N):
        e.f = e.f + 1


def append():
    r = []
    for j in range(N):
        r.append(j)


def extend():
    r = ""
    for j in range(N):
        r += "<%d>" % j  # a longer sum would copy r


def picks():
    r = [""] * 100
    for j in range(N):
        r[j % 100] = "ab"


def small():
    r, e = 0, [1, 2, 3]
    for j in range(N):
        r = r + sum([x + j for x in e][::-1])


def count():
    r = 0
    for j in range(N):
        r = r + j


def inc(x):
    return x + 1


def calls():
    r = 0
    while r < N:
        r = inc(r)


def sieve():
    r = [1] * (N + 1)
    for i in range(2, N + 1):
        if r[i]:
            j = i + i
            while j <= N:
                r[j] = 0
                j += i


def classify():
    r = 0
    for j in range(N):
        k = j % 3
        if k == 0:
            r += 1
        elif k == 1:
            r += 2
        else:
            continue


def letters():
    r = 0
    for s in WORDS:
        for c in s:
            r += c == "o"


def tree(n):
    return 0 if n == 0 else (tree(n - 1), tree(n - 1))


def leaves(t):
    return 1 if t == 0 else sum(map(leaves, t))


def fib(n):
    return n if n < 2 else fib(n - 1) + fib(n - 2)


def sort(v):
    if len(v) <= 1:
        return v
    p = v[0]
    return sort([x for x in v if x < p]) + [x for x in v if x == p] + sort([x for x in v if x > p])


def collatz(n):
    steps = 0
    while n != 1:
        n, steps = 3 * n + 1 if n % 2 else n // 2, steps + 1
    return steps


def pairs():
    step, pair = lambda p: (p[0] + 1, p[1] + 1), (0, 0)
    for _ in range(N):
        pair = step(pair)


def until(step, done, value):
    while not done(following := step(value), value):
        value = following


def helpers(x):
    def twice(y):
        return y + y
    k = twice(x)
    return k + twice(1)


ROWS = [  # line, the same in Python, aim
    ("member n", member, 1),
    ("append n", append, 0.7),
    ("extend n", extend, 3),
    ("picks n", picks, 4),
    ("leaves tree 16", lambda: leaves(tree(16)), 0.7),
    ("small n", small, 0.3),
    ("{(≢⍵),⊃⍵}¨words", lambda: list(map(lambda w: [len(w), w[0]], WORDS)), 0.3),
    ("count n", count, 0.7),
    ("fib 25", lambda: fib(25), 0.7),
    ("sort numbers", lambda: sort(NUMBERS), 0.2),
    ("stored 25", lambda: fib(25), 1),
    ("calls n", calls, 1),
    ("sieve n", sieve, 1),
    ("classify n", classify, 1),
    ("letters words", letters, 1),
    ("collatz¨⍳3000", lambda: [collatz(i) for i in range(1, 3001)], 1),
    ("{a b←⍵ ⋄ (a+1)(b+1)}⍣n⊢0 0", pairs, 1),
    ("{⍵+1}⍣{⍺≥n}⊢0", lambda: until(lambda x: x + 1, lambda a, b: a >= N, 0), 1),
    ("helpers¨⍳n", lambda: [helpers(i) for i in range(N)], 1),
]

if __name__ == "__main__":
    rows = measure.chosen(ROWS)
    for (line, call, aim), ours in zip(rows, measure.apl(SETUP, [row[0] for row in rows])):
        measure.show(line, ours, measure.python(call), "Python", aim)
