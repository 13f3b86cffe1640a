"""Code that goes in small steps, next to the same work in this Python, at n steps and at 4n.

Where the second ratio is much larger than the first, something is copied at each step that Python leaves in its place.
"""
import collections
import functools
import itertools
import operator
import types

import measure
from measure import fix

AIM = 3
N = 10000

SETUP = "\n".join([
    "down←{⍵+1-⍳⍵-2}",
    fix("r←stack n;i;q", "r←0 ⋄ q←⍳10", ":For i :In ⍳n", "q,←i ⋄ q,←i+1", "r+←⊃⌽q ⋄ q←¯1↓q", ":EndFor", "r+←≢q"),
    fix("r←queue n;i;q", "r←0 ⋄ q←⍳100", ":For i :In ⍳n", "q,←i", "r+←⊃q ⋄ q←1↓q", ":EndFor"),
    fix("r←jobs n;i;q", "r←0 ⋄ q←,¨⍳100", ":For i :In ⍳n", "q,←⊂i i", "r+←⊃⊃q ⋄ q←1↓q", ":EndFor"),
    fix("r←lists n;i", "r←⍬", ":For i :In ⍳n", "r←r,⊂i i", ":EndFor"),
    fix("r←rows n;i", "r←0 3⍴0", ":For i :In ⍳n", "r⍪←i i i", ":EndFor"),
    fix("r←runs t;c;l;k", "r←k←⍬ ⋄ l←' '", ":For c :In t", ":If c=l", "k[≢k]+←1", ":Else", "r,←c ⋄ k,←1 ⋄ l←c", ":EndIf",
        ":EndFor", "r←r k"),
    fix("r←words t;c;w", "r←w←''", ":For c :In t", ":If c=' '", "r,←⊂w ⋄ w←''", ":Else", "w,←c", ":EndIf", ":EndFor"),
    fix("r←deepest t;c;s", "r←0 ⋄ s←''", ":For c :In t", ":If c='('", "s,←c ⋄ r⌈←≢s", ":Else", "s←¯1↓s", ":EndIf", ":EndFor"),
    fix("r←keys n;k;c;i;j", "k←c←⍬", ":For i :In ⍳n", "j←k⍳⊂i i", ":If j>≢k", "k,←⊂i i ⋄ c,←0", ":EndIf", "c[j]+←1", ":EndFor", "r←k c"),
    fix("r←place x", "r←known⍳⊂x", ":If r>≢known", "known,←⊂x", ":EndIf"),
    fix("r←places n;known;i", "r←0 ⋄ known←⍬", ":For i :In ⍳n", "r+←place i i", ":EndFor"),
    fix("r←merge(x y);i;j", "r←⍬ ⋄ i←j←1", ":While (i≤≢x)∧j≤≢y", ":If x[i]≤y[j]", "r,←x[i] ⋄ i+←1", ":Else", "r,←y[j] ⋄ j+←1",
        ":EndIf", ":EndWhile", "r←r,((i-1)↓x),(j-1)↓y"),
    fix("r←fibs n;i", "r←1 1", ":For i :In ⍳n", "r,←1000|r[i]+r[i+1]", ":EndFor"),
    fix("r←walk n;i;p;d", "r←100 100⍴0 ⋄ p←50 50 ⋄ d←4 2⍴0 1 1 0 0 ¯1 ¯1 0", ":For i :In ⍳n", "p←1+100|p+d[1+4|i×i+1;]",
        "r[p[1];p[2]]+←1", ":EndFor"),
    fix("r←flood n;q;p;i", "r←n⍴0 ⋄ q←,1 ⋄ r[1]←1", ":While ×≢q", "p←⊃q ⋄ q←1↓q", ":For i :In (2×p)(1+2×p)", ":If i≤n",
        "r[i]←1+r[p] ⋄ q,←i", ":EndIf", ":EndFor", ":EndWhile"),
    "{}⎕FIX':Class Point' ':Field Public x' ':Field Public y' '∇make(a b)' ':Access Public' ':Implements Constructor' 'x y←a b' '∇' ':EndClass'",
    fix("t←node key", "t←⎕NS'' ⋄ t.(k l r)←key ⍬ ⍬"),
    fix("t put key;on", "on←1", ":While on", ":If key<t.k", ":If 0=≢t.l", "t.l←node key ⋄ on←0", ":Else", "t←t.l", ":EndIf",
        ":ElseIf 0=≢t.r", "t.r←node key ⋄ on←0", ":Else", "t←t.r", ":EndIf", ":EndWhile"),
    fix("r←tree n;t;x;i", "t←node ⌊n÷2 ⋄ r←0", ":For i :In ⍳n", "t put n|7919×i", ":EndFor", "x←,t", ":While ×≢x",
        "r+←(⊃x).k ⋄ t←⊃x ⋄ x←1↓x", ":If ×≢t.l ⋄ x,←t.l ⋄ :EndIf", ":If ×≢t.r ⋄ x,←t.r ⋄ :EndIf", ":EndWhile"),
    fix("r←tally n;i;o", "o←⎕NS'' ⋄ o.(n sum first last)←0 ⋄ {}o.⎕FX'add x' 'n+←1 ⋄ sum+←x'", ":For i :In ⍳n",
        "o.add i ⋄ o.n+←1 ⋄ o.(first last)←o.last i", ":EndFor", "r←o.(n sum first last)"),
    fix("r←roots n;i;k", "r←⍳n", ":For i :In 1↓⍳n", "k←⌊i÷2", ":While r[k]≠k", "k←r[k]", ":EndWhile", "r[i]←k", ":EndFor"),
    fix("r←pegs n;p;i;a;b;disk", "r←0 ⋄ p←(⌽⍳30)⍬⍬", ":For i :In ⍳n", "a←1+3|i ⋄ b←1+3|i+1", ":If 0<≢a⊃p",
        "disk←⊃⌽a⊃p ⋄ (a⊃p)↓⍨←¯1 ⋄ (b⊃p),←disk ⋄ r+←disk", ":EndIf", ":EndFor"),
    fix("r←machine n;code;s;at;op;arg;i", "code←('push' 1)('push' 2)('add' 0)('drop' 0)('jump' 1) ⋄ r←0 ⋄ s←⍬ ⋄ at←1",
        ":For i :In ⍳n", "(op arg)←at⊃code ⋄ at+←1", ":Select op", ":Case 'push'", "s,←arg", ":Case 'add'",
        "arg←⊃⌽s ⋄ s↓⍨←¯1 ⋄ s[≢s]+←arg", ":Case 'drop'", "r+←⊃⌽s ⋄ s↓⍨←¯1", ":Case 'jump'", "at←arg", ":EndSelect", ":EndFor"),
    fix("r←reached n;seen;s;i;j;k", "seen←,⊂0 0", ":For k :In ⍳n", "i←5|k ⋄ j←7|k", ":For s :In (i j)∘+¨(0 1)(1 0)(0 ¯1)(¯1 0)",
        ":If ~(⊂s)∊seen", "seen,←⊂s", ":EndIf", ":EndFor", ":EndFor", "r←≢seen"),
    fix("r←nearest n;q;d;p;i", "q←{⍵(⍵ ⍵)}¨⍳50", ":For i :In ⍳n", "q←q[⍋q] ⋄ (d p)←⊃q ⋄ q←1↓q ⋄ q,←⊂(d+60)p", ":EndFor",
        "r←⊃⊃q"),
])
STATE = "v←1000⍴⊂⍬ ⋄ w←1000⍴⊂1(2 3)4 ⋄ c←1000⍴0 ⋄ s←300 300⍴0 ⋄ u←↓s ⋄ o←⎕NS¨1000⍴⊂'' ⋄ o.a←0 ⋄ r←⍬ ⋄ t←n⍴'aab bbc ' ⋄ b←n⍴'(()())' ⋄ odd←1+2×⍳⌊n÷2 ⋄ even←2×⍳⌊n÷2"
STATE += " ⋄ pairs←,⍳70 70 ⋄ texts←⍕¨⍳4900 ⋄ some←n⍴pairs ⋄ few←n⍴texts ⋄ square←{⍵×⍵}"


def grown(step, start=()):
    """What the APL function answers to its own result, again and again; Python's list grows where it lies."""
    def run(n):
        r = list(start)
        for i in range(n):
            step(r, i)
        return r
    return run


def to_all(step, make=list):
    def run(n):
        r = make()
        return [step(r, i) for i in range(n)]
    return run


def put(r, place, value):
    r[place] = value
    return 0


def add(r, place, value):
    r[place] += value
    return value


def stack(n):
    r, q = 0, list(range(10))
    for i in range(n):
        q.append(i)
        q.append(i + 1)
        r += q[-1]
        q.pop()
    return r + len(q)


def queue(n, make=int):
    r, q = 0, collections.deque(range(100))
    for i in range(n):
        q.append(make(i))
        r += 1
        q.popleft()
    return r


def runs(n):
    r, k, last = [], [], " "
    for c in ("aab bbc " * n)[:n]:
        if c == last:
            k[-1:] = [k[-1] + 1] if k else []
        else:
            r.append(c)
            k.append(1)
            last = c
    return r, k


def words(n):
    r, w = [], ""
    for c in ("aab bbc " * n)[:n]:
        if c == " ":
            r.append(w)
            w = ""
        else:
            w += c
    return r


def deepest(n):
    r, s = 0, []
    for c in ("(()())" * n)[:n]:
        if c == "(":
            s.append(c)
            r = max(r, len(s))
        else:
            s.pop()
    return r


def places(n):
    known = {}
    return sum(known.setdefault((i, i), len(known)) for i in range(n))


def keys(n):
    r = {}
    for i in range(n):
        r[i, i] = r.get((i, i), 0) + 1
    return r


def merge(n):
    x, y = range(3, n + 2, 2), range(2, n + 1, 2)
    r, i, j = [], 0, 0
    while i < len(x) and j < len(y):
        if x[i] <= y[j]:
            r.append(x[i])
            i += 1
        else:
            r.append(y[j])
            j += 1
    return r + list(x[i:]) + list(y[j:])


def walk(n):
    r, p = [[0] * 100 for _ in range(100)], (50, 50)
    steps = ((0, 1), (1, 0), (0, -1), (-1, 0))
    for i in range(n):
        d = steps[i * (i + 1) % 4]
        p = (p[0] + d[0]) % 100, (p[1] + d[1]) % 100
        r[p[0]][p[1]] += 1
    return r


class Point:
    def __init__(self, x, y):
        self.x, self.y = x, y


class Node:
    def __init__(self, k):
        self.k, self.l, self.r = k, None, None

    def put(self, k):
        t = self
        while True:
            if k < t.k:
                if t.l is None:
                    t.l = Node(k)
                    return
                t = t.l
            elif t.r is None:
                t.r = Node(k)
                return
            else:
                t = t.r


def tree(n):
    t, r = Node(n // 2), 0
    for i in range(n):
        t.put(7919 * i % n)
    x = collections.deque([t])
    while x:
        t = x.popleft()
        r += t.k
        if t.l is not None:
            x.append(t.l)
        if t.r is not None:
            x.append(t.r)
    return r


class Tally:
    def __init__(self):
        self.n = self.sum = self.first = self.last = 0

    def add(self, x):
        self.n += 1
        self.sum += x


def tally(n):
    o = Tally()
    for i in range(n):
        o.add(i)
        o.n += 1
        o.first, o.last = o.last, i
    return o.n, o.sum, o.first, o.last


def flood(n):
    r, q = [0] * (n + 1), collections.deque([1])
    r[1] = 1
    while q:
        p = q.popleft()
        for i in (2 * p, 2 * p + 1):
            if i <= n:
                r[i] = 1 + r[p]
                q.append(i)
    return r


def roots(n):
    r = list(range(n + 1))
    for i in range(2, n + 1):
        k = i // 2
        while r[k] != k:
            k = r[k]
        r[i] = k
    return r


def pegs(n):
    r, p = 0, [list(range(30, 0, -1)), [], []]
    for i in range(1, n + 1):
        a, b = i % 3, (i + 1) % 3
        if p[a]:
            p[b].append(p[a].pop())
            r += p[b][-1]
    return r


def machine(n):
    code = ("push", 1), ("push", 2), ("add", 0), ("drop", 0), ("jump", 0)
    r, s, at = 0, [], 0
    for _ in range(n):
        op, arg = code[at]
        at += 1
        if op == "push":
            s.append(arg)
        elif op == "add":
            arg = s.pop()
            s[-1] += arg
        elif op == "drop":
            r += s.pop()
        elif op == "jump":
            at = arg
    return r


def reached(n):
    seen = {(0, 0)}
    for k in range(1, n + 1):
        i, j = k % 5, k % 7
        for s in [(i + x, j + y) for x, y in ((0, 1), (1, 0), (0, -1), (-1, 0))]:
            if s not in seen:
                seen.add(s)
    return len(seen)


def nearest(n):
    q = [(i, (i, i)) for i in range(1, 51)]
    for _ in range(n):
        q.sort()
        d, p = q.pop(0)
        q.append((d + 60, p))
    return min(q)[0]


def digits(n):
    def of(i):
        r = []
        while i:
            r.append(i % 2)
            i //= 2
        return r
    return [of(i) for i in range(n)]


def primes(n):
    r = [2]
    for i in range(3, n // 10):
        if all(i % p for p in r):
            r.append(i)
    return r


def lists(count, item=()):
    return lambda: [list(item) for _ in range(count)]


def objects():
    return [types.SimpleNamespace(a=0) for _ in range(1000)]


def count(o):
    o.a += 1
    return 0


def numbers():
    return [0] * 1000


def square():
    return lists(300, [0] * 300)()


def text(n):
    r = ""
    for i in range(n):
        r += str(i)
    return r


def handed_on(n):
    def step(v, i):
        v[i % 5000] += 1
        return v, i + 3
    state = [0] * 5000, 1
    for _ in range(n):
        state = step(*state)
    return state


def squared(x):
    return x * x


def found(items):
    def run(n):
        places = {item: i for i, item in enumerate(items)}
        return sum(places[items[i % len(items)]] for i in range(n))
    return run


PAIRS, TEXTS = [(i, j) for i in range(70) for j in range(70)], [str(i) for i in range(4900)]

# The line of APL, and the same in Python as a function of n.
ROWS = [
    ("{⍵,⊂1 2}⍣n⊢⍬", grown(lambda r, i: r.append((1, 2)))),
    ("{⍵,≢⍵}⍣n⊢⍬", grown(lambda r, i: r.append(len(r)))),
    ("{⍵,'ab'}⍣n⊢''", grown(lambda r, i: r.extend("ab"))),
    ("{⍵⍪1 2 3}⍣n⊢0 3⍴0", grown(lambda r, i: r.append([1, 2, 3]))),
    ("{1↓⍵,≢⍵}⍣n⊢⍳5000", grown(lambda r, i: (r.append(len(r)), r.pop(0)), range(5000))),
    ("⍬{⍵=0:⍺ ⋄ (⍺,⍵)∇ ⍵-1}n", grown(lambda r, i: r.append(i))),
    ("⍬{⍵=0:⍺ ⋄ (⍺,⊂⍵(⍵+1))∇ ⍵-1}n", grown(lambda r, i: r.append((i, i + 1)))),
    ("{⍵,⊂⍺(⍺+1)}/⍳n", grown(lambda r, i: r.append((i, i + 1)))),
    ("{⍵,⍺×2}/⍳n", grown(lambda r, i: r.append(i * 2))),
    ("{s←⍵ ⋄ s[5;7]+←1 ⋄ s}⍣n⊢s", grown(lambda r, i: add(r[5], 7, 1), square())),
    ("{s←⍵ ⋄ s[9]←≢s ⋄ s}⍣n⊢c", grown(lambda r, i: put(r, 9, len(r)), numbers())),
    ("{s←⍵ ⋄ (3⊃s),←1 ⋄ s}⍣n⊢v", to_all(lambda r, i: r[2].append(1), lists(1000))),
    ("{r⊢←r,⍵×2 ⋄ 0}¨⍳n⊣r←⍬", to_all(lambda r, i: r.append(i * 2))),
    ("{r,←⍵×2}¨⍳n⊣r←⍬", to_all(lambda r, i: r.append(i * 2))),
    ("{r,←⊂⍵ 2 ⋄ 0}¨⍳n⊣r←⍬", to_all(lambda r, i: r.append((i, 2)))),
    ("{s[⊂⍵ 7]←1 ⋄ 0}¨n⍴⍳300", to_all(lambda r, i: put(r[i % 300], 7, 1), square)),
    ("{(⍵ 7⌷s)←1 ⋄ 0}¨n⍴⍳300", to_all(lambda r, i: put(r[i % 300], 7, 1), square)),
    ("{(⍵ 3⊃w)+←1 ⋄ 0}¨n⍴⍳1000", to_all(lambda r, i: put(r[i % 1000], 2, r[i % 1000][2] + 1), lists(1000, [1, [2, 3], 4]))),
    ("{(⍵⊃u)[7]←1 ⋄ 0}¨n⍴⍳300", to_all(lambda r, i: put(r[i % 300], 7, 1), square)),
    ("{(7⊃⍵⊃u)+←1 ⋄ 0}¨n⍴⍳300", to_all(lambda r, i: add(r[i % 300], 7, 1), square)),
    ("{s[⍵;7]←1}¨n⍴⍳300", to_all(lambda r, i: put(r[i % 300], 7, 1), square)),
    ("{c[⍵]+←1}¨n⍴⍳1000", to_all(lambda r, i: add(r, i % 1000, 1), numbers)),
    ("{c[⍵]←c[1]+⍵ ⋄ 0}¨n⍴⍳1000", to_all(lambda r, i: put(r, i % 1000, r[0] + i), numbers)),
    ("{((1001-⍵)⊃v),←⍵ ⋄ 0}¨n⍴⍳1000⊣v←1000⍴⊂⍬", to_all(lambda r, i: r[999 - i % 1000].append(i), lists(1000))),
    ("{(⍵⊃v),←⊂⍵ 1 ⋄ 0}¨n⍴⍳1000⊣v←1000⍴⊂⍬", to_all(lambda r, i: r[i % 1000].append((i, 1)), lists(1000))),
    ("{v[⍵],←3 ⋄ 0}¨n⍴⍳1000⊣v←1000⍴⊂⍬", to_all(lambda r, i: r[i % 1000].append(3), lists(1000))),
    ("{((1001-⍵)⊃v)←'def' ⋄ 0}¨n⍴⍳1000", to_all(lambda r, i: put(r, 999 - i % 1000, "def"), lists(1000))),
    ("{(⍵ 2 1⊃w)←9 ⋄ 0}¨n⍴⍳1000", to_all(lambda r, i: put(r[i % 1000][1], 0, 9), lists(1000, [1, [2, 3], 4]))),
    ("{(⍵⊃o).a+←1 ⋄ 0}¨n⍴⍳1000", to_all(lambda r, i: count(r[i % 1000]), objects)),
    ("{(v i)←⍵ ⋄ v[1+5000|i]+←1 ⋄ v(i+3)}⍣n⊢(5000⍴0)1", handed_on),
    ("{(v i)←⍵ ⋄ i>3×n:i ⋄ v[1+5000|i]+←1 ⋄ ∇ v(i+3)}(5000⍴0)1", handed_on),
    ("+/{pairs⍳⊂⍵}¨some", found(PAIRS)),
    ("+/{texts⍳⊂⍵}¨few", found(TEXTS)),
    ("{(pairs⍳⊂⍵)+texts⍳⊂'70'}¨some", lambda n: found(PAIRS)(n) + found(TEXTS)(n)),
    ("{+/k←⍵ 2}¨⍳n", to_all(lambda r, i: sum((i, 2)))),
    ("{-¨k←⍵ 2}¨⍳n", to_all(lambda r, i: [-k for k in (i, 2)])),
    ("{square¨k←⍵ 2}¨⍳n", to_all(lambda r, i: [squared(k) for k in (i, 2)])),
    ("{2⌊⍨k←⍵+1}¨⍳n", to_all(lambda r, i: min(i + 1, 2))),
    ("{⊃⌽v}¨⍳n", to_all(lambda r, i: r[-1], lists(1000))),
    ("0{n=≢⍵:≢⍵ ⋄ (⍺+1)∇⍵,⍺}⍬", grown(lambda r, i: r.append(i))),
    ("stack n", stack),
    ("queue n", queue),
    ("jobs n", lambda n: queue(n, lambda i: (i, i))),
    ("lists n", grown(lambda r, i: r.append((i, i)))),
    ("rows n", grown(lambda r, i: r.append([i, i, i]))),
    ("fibs n", grown(lambda r, i: r.append((r[i] + r[i + 1]) % 1000), (1, 1))),
    ("runs t", runs),
    ("words t", words),
    ("deepest b", deepest),
    ("keys n", keys),
    ("places n", places),
    ("merge odd even", merge),
    ("walk n", walk),
    ("tree n", tree),
    ("tally n", tally),
    ("{⎕NEW Point(⍵ 2)}¨⍳n", to_all(lambda r, i: Point(i, 2))),
    ("flood n", flood),
    ("roots n", roots),
    ("pegs n", pegs),
    ("machine n", machine),
    ("reached n", reached),
    ("nearest n", nearest),
    ("{⍬{⍵=0:⍺ ⋄ (⍺,2|⍵)∇⌊⍵÷2}⍵}¨⍳n", digits),
    ("{0∊⍺|⍨⍵:⍵ ⋄ ⍵,⍺}/(down ⌊n÷10),⊂,2", primes),
    ("{r,←⍕⍵ ⋄ 0}¨⍳n⊣r←''", text),
]

# Functions made of defined ones, and errors that somebody traps.
MADE = "\n".join([
    "near←{⍵>5:⍵-1 ⋄ ⍵+1} ⋄ lower←{⍺>⍵:⍵ ⋄ ⍺-1}",
    "below←{⍵=0:+/{0::1 ⋄ ÷0}¨⍳n ⋄ 1+∇ ⍵-1} ⋄ five←3 1 4 1 5 ⋄ refuse←{⎕SIGNAL 11} ⋄ shift←5 ⋄ shifted←{⍵+shift}",
    fix("r←traps n;i", "r←0", ":For i :In ⍳n", ":Trap 11", "r+←÷0", ":Else", "r+←1", ":EndTrap", ":EndFor"),
    "under←{⍵=0:⍺⍺¨⍳n ⋄ 1+⊃⍺⍺ ∇∇ ⍵-1} ⋄ apart←{3::0 ⋄ (⍵+5)⊃five}",
    fix("r←postfix text;s;t", "s←⍬", ":For t :In ' '(≠⊆⊢)text", ":Select ⊃t", ":Case '+' ⋄ s←(¯2↓s),s[¯1+≢s]+⊃⌽s",
        ":Case '-' ⋄ s←(¯2↓s),s[¯1+≢s]-⊃⌽s", ":Case '×' ⋄ s←(¯2↓s),s[¯1+≢s]×⊃⌽s", ":Case '÷' ⋄ s←(¯2↓s),s[¯1+≢s]÷⊃⌽s",
        ":Else ⋄ s,←⍎t", ":EndSelect", ":EndFor", "r←⊃s"),
])


def near(x):
    return x - 1 if x > 5 else x + 1


def lower(x, y):
    return y if x > y else x - 1


def fold(step):
    return lambda n: functools.reduce(lambda y, x: step(x, y), range(n, 0, -1))


def steps(step):
    def run(n):
        x = 0
        for _ in range(n):
            x = step(x)
        return x
    return run


def each(step):
    return lambda n: [step(i) for i in range(1, n + 1)]


def until_same(step):
    def run(n):
        x = 0
        while (y := step(x, n)) != x:
            x = y
        return x
    return run


def changed(x):
    x[1] = near(x[1])
    return x


SHIFT = 5


def shifted(x):
    return x + SHIFT


def refuse(x):
    raise ValueError(x)


def refused(x):
    try:
        refuse(x)
    except ValueError:
        return 0


def reduced(*items):
    return functools.reduce(lambda y, x: lower(x, y), reversed(items))


def added(x, y):
    try:
        return [a + b for a, b in zip(x, y, strict=True)]
    except ValueError:
        return 0


def outside(items):
    def item(i):
        try:
            return items[i]
        except IndexError:
            return 0
    return each(lambda i: item(i + 5))


def mixed(x):
    try:
        return x + "a"
    except TypeError:
        return 0


def unknown(_):
    try:
        return eval("nowhere")
    except NameError:
        return 0


SUMS = ["3 4 + 2 ×", "5 1 2 + 4 × + 3 -", "1 0 ÷", "7 x +", "2 3 × 4 5 × +", "+ 3", "9 3 ÷ 1 -", "6 2 - 4 ×"]
STATE += " ⋄ sums←n⍴" + " ".join(f"'{line}'" for line in SUMS)
MEANINGS = {"+": operator.add, "-": operator.sub, "×": operator.mul, "÷": operator.truediv}


def postfix(line):
    try:
        stack = []
        for word in line.split():
            if word in MEANINGS:
                y = stack.pop()
                stack.append(MEANINGS[word](stack.pop(), y))
            else:
                stack.append(int(word))
        return stack[0]
    except (ArithmeticError, LookupError, ValueError):
        return "bad"


def fail(_):
    try:
        return 1 / 0
    except ZeroDivisionError:
        return 1


ROWS += [
    ("(near lower)/⍳n", fold(lambda x, y: near(lower(x, y)))),
    ("(lower⌊near⍤⊢)/⍳n", fold(lambda x, y: min(lower(x, y), near(y)))),
    ("lower⍨/⍳n", fold(lambda x, y: lower(y, x))),
    ("lower⍥near/⍳n", fold(lambda x, y: lower(near(x), near(y)))),
    ("near∘near¨⍳n", each(lambda x: near(near(x)))),
    ("3∘lower¨⍳n", each(lambda x: lower(3, x))),
    ("(near near)⍣n⊢0", steps(lambda x: near(near(x)))),
    ("n∘{⍺⌊⍵+2}∘near⍣≡0", until_same(lambda x, n: min(n, near(x) + 2))),
    ("{(near+near)⍵}¨⍳n", each(lambda x: near(x) + near(x))),
    ("{near∘near ⍵}¨⍳n", each(lambda x: near(near(x)))),
    ("{near¨¨(⍵ 1)(2 3)}¨⍳n", each(lambda x: [[near(y) for y in z] for z in ((x, 1), (2, 3))])),
    ("{+/shifted¨⍵ 2 3}¨⍳n", each(lambda x: sum(shifted(y) for y in (x, 2, 3)))),
    ("{near⍤0⊢⍵ 2 3}¨⍳n", each(lambda x: [near(y) for y in (x, 2, 3)])),
    ("{1 2∘.lower ⍵ 3}¨⍳n", each(lambda x: [[lower(z, y) for y in (x, 3)] for z in (1, 2)])),
    ("{2 lower/⍵ 2 3 4}¨⍳n", each(lambda x: [lower(*pair) for pair in itertools.pairwise((x, 2, 3, 4))])),
    ("{lower\\⍵ 2 3 4}¨⍳n", each(lambda x: [reduced(*(x, 2, 3, 4)[:k]) for k in (1, 2, 3, 4)])),
    ("{lower/¨(⍵ 2)(3 4 5)}¨⍳n", each(lambda x: [reduced(x, 2), reduced(3, 4, 5)])),
    ("{⍵ 2 3+.lower 3 4 5}¨⍳n", each(lambda x: sum(map(lower, (x, 2, 3), (3, 4, 5))))),
    ("{⍵ 2 3 lower.lower 3 4 5}¨⍳n", each(lambda x: reduced(*map(lower, (x, 2, 3), (3, 4, 5))))),
    ("{near@2⊢⍵ 2 3}¨⍳n", each(lambda x: changed([x, 2, 3]))),
    ("{c[1 2]+←⍵ ⋄ 0}¨⍳n", to_all(lambda r, i: add(r, 0, i) and add(r, 1, i), numbers)),
    ("{(⊃⌽v),←⍵ ⋄ 0}¨⍳n⊣v←1000⍴⊂⍬", to_all(lambda r, i: r[-1].append(i), lists(1000))),
    ("{(⊃v)+←⍵ ⋄ 0}¨⍳n⊣v←(1 2 3)(4 5)", to_all(lambda r, i: put(r, 0, [k + i for k in r[0]]), lambda: [[1, 2, 3], [4, 5]])),
    ("{0::1 ⋄ ÷0}¨⍳n", each(fail)),
    ("traps n", lambda n: sum(map(fail, range(n)))),
    ("below 1000", each(fail)),
    ("{+/⍎¨⍕⍵}¨⍳n", each(lambda x: sum([int(c) for c in str(x)]))),
    ("{3::0 ⋄ five[⍵+5]}¨⍳n", outside([3, 1, 4, 1, 5])),
    ("{5::0 ⋄ five+⍵ 2}¨⍳n", each(lambda x: added([3, 1, 4, 1, 5], [x, 2]))),
    ("{11::0 ⋄ refuse ⍵}¨⍳n", each(refused)),
    ("{6::0 ⋄ ⍎'nowhere'}¨⍳n", each(unknown)),
    ("{3::0 ⋄ (⍵+5)⊃five}¨⍳n", outside([3, 1, 4, 1, 5])),
    ("{11::0 ⋄ ⍵+'a'}¨⍳n", each(mixed)),
    ("apart under 1000", outside([3, 1, 4, 1, 5])),
    ("{0::'bad' ⋄ postfix ⍵}¨sums", lambda n: [postfix(SUMS[i % len(SUMS)]) for i in range(n)]),
]

rows = measure.chosen(ROWS)
times = [measure.apl(f"{SETUP}\n{MADE}\nn←{n}\n{STATE}", [line for line, _ in rows]) for n in (N, 4 * N)]
for (line, call), *ours in zip(rows, *times):
    for n, time in zip((N, 4 * N), ours):
        measure.show(f"{line}, n={n}", time, measure.python(lambda: call(n)), "Python", AIM)
