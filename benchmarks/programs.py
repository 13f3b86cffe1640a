"""Small whole programs, written as users write them, next to the same programs in this Python."""
import types

import measure
from measure import fix

N = 20000
TEXT = "the quick brown fox (jumps over) the lazy dog, 12 times " * (N // 56)

SETUP = "\n".join([
    f"n←{N} ⋄ text←{len(TEXT)}⍴'{TEXT[:56]}' ⋄ numbers←10007|7919×⍳n",
    fix("r←tokens s;c;word;depth", "r←⍬ ⋄ word←'' ⋄ depth←0", ":For c :In s", ":Select c", ":CaseList ' ,'",
        ":If 0<≢word", "r,←⊂word ⋄ word←''", ":EndIf", ":Case '('", "depth+←1", ":Case ')'", "depth-←1", ":Else",
        ":If c∊⎕D ⋄ :Continue ⋄ :EndIf", "word,←c", ":EndSelect", ":EndFor"),
    fix("r←a distance b;i;j;row;next;cost", "row←0,⍳≢b", ":For i :In ⍳≢a", "next←(1+≢b)↑i", ":For j :In ⍳≢b",
        "cost←a[i]≠b[j]", "next[j+1]←(row[j]+cost)⌊1+row[j+1]⌊next[j]", ":EndFor", "row←next", ":EndFor", "r←⊃⌽row"),
    fix("(q r)←divide(a b)", "r←b|a", "q←(a-r)÷b"),
    fix("r←digits n;i;d;k", "r←0", ":For i :In ⍳n", "k←i", ":Repeat", "(k d)←divide k 10", "r+←d", ":Until k=0", ":EndFor"),
    fix("r←insertion r;i;j", ":For i :In 1↓⍳≢r", "j←i", ":While j>1", ":If r[j-1]≤r[j] ⋄ :Leave ⋄ :EndIf",
        "r[j-0 1]←r[j-1 0]", "j-←1", ":EndWhile", ":EndFor"),
    "'stack'⎕NS'' ⋄ stack.items←⍬",
    "{}stack." + fix("push x", "items,←x")[2:], "{}stack." + fix("r←pop", "r←⊃⌽items", "items↓⍨←¯1")[2:],
    "'util'⎕NS'' ⋄ util.square←{⍵×⍵} ⋄ util.limit←100",
    fix("r←spaces n;i", "r←0", ":For i :In ⍳n", "stack.push util.square util.limit|i", ":If 0=2|i",
        "r+←stack.pop-stack.pop", ":EndIf", ":EndFor"),
    fix("r←bank n;accounts;a;amount;k", "accounts←{a←⎕NS'' ⋄ a.(sum count)←0 ⋄ a}¨⍳10",
        ":For k amount :InEach(1+10|⍳n)(⍳n)", "a←k⊃accounts", "a.sum+←amount", "a.count+←1", ":EndFor", "r←accounts.sum"),
    fix("r←guarded n;i", "r←0", ":For i :In ⍳n", ":Trap 11", "r+←÷i", ":EndTrap", ":EndFor"),
    "gcd←{⍵=0:⍺ ⋄ ⍵ ∇ ⍺|⍨⍵} ⋄ root←{x←⍵ ⋄ {0.5×⍵+x÷⍵}⍣{1E¯9>|⍺-⍵}x}",
    "queens←{n←⍵ ⋄ safe←{~∨/(⍵=⍺)∨(|⍵-⍺)=⌽⍳≢⍺} ⋄ place←{n=≢⍵:1 ⋄ q←⍵ ⋄ +/{q safe ⍵:place q,⍵ ⋄ 0}¨⍳n} ⋄ place ⍬}",
    "label←{name size←⍵ ⋄ big←size>50 ⋄ name,': ',(⍕size),big/'!'}",
    "mean←+/÷≢ ⋄ spread←{⎕IO←0 ⋄ m←mean ⍵ ⋄ (⌈/⍵-m),⍵[0]}",
])
NUMBERS = [i * 7919 % 10007 for i in range(1, N + 1)]


def tokens(text):
    found, word, depth = [], "", 0
    for c in text:
        if c in " ,":
            if word:
                found.append(word)
                word = ""
        elif c == "(":
            depth += 1
        elif c == ")":
            depth -= 1
        elif c not in "0123456789":
            word += c


def distance(a, b):
    row = list(range(len(b) + 1))
    for i in range(len(a)):
        following = [i + 1] + [0] * len(b)
        for j in range(len(b)):
            following[j + 1] = min(row[j] + (a[i] != b[j]), 1 + min(row[j + 1], following[j]))
        row = following


def divide(a, b):
    rest = a % b
    return (a - rest) // b, rest


def digits():
    total = 0
    for k in range(1, N + 1):
        while k:
            k, digit = divide(k, 10)
            total += digit


def insertion(items):
    for j in range(1, len(items)):
        while j > 0 and items[j - 1] > items[j]:
            items[j], items[j - 1] = items[j - 1], items[j]
            j -= 1


def spaces():
    items, total = [], 0
    stack = types.SimpleNamespace(push=lambda x: items.append(x), pop=lambda: items.pop())
    util = types.SimpleNamespace(square=lambda x: x * x, limit=100)
    for i in range(1, N + 1):
        stack.push(util.square(i % util.limit))
        if i % 2 == 0:
            total += stack.pop() - stack.pop()


def bank():
    accounts = [types.SimpleNamespace(sum=0, count=0) for _ in range(10)]
    for k, amount in zip([i % 10 for i in range(N)], range(N)):
        account = accounts[k]
        account.sum += amount
        account.count += 1


def guarded():
    total = 0
    for i in range(1, N + 1):
        try:
            total += 1 / i
        except ZeroDivisionError:
            pass


def gcd(a, b):
    return a if b == 0 else gcd(b, a % b)


def until(step, done, value):
    while not done(following := step(value), value):
        value = following
    return following


def root(x):
    return until(lambda g: 0.5 * (g + x / g), lambda a, b: abs(a - b) < 1e-9, x)


def queens(n):
    def safe(placed, row):
        return not any(row == q or abs(row - q) == len(placed) - i for i, q in enumerate(placed))

    def place(placed):
        return 1 if len(placed) == n else sum(place(placed + [row]) if safe(placed, row) else 0 for row in range(n))
    return place([])


def label(pair):
    name, size = pair
    return name + ": " + str(size) + "!" * (size > 50)


def spread(items):
    mean = sum(items) / len(items)
    return [max(x - mean for x in items), items[0]]


def largest(items):
    best = items[-1]
    pick = lambda a, b: a if a > b else b
    for item in items:
        best = pick(item, best)


ROWS = [
    ("tokens text", lambda: tokens(TEXT)),
    ("(150↑text)distance ¯150↑text", lambda: distance(TEXT[:150], TEXT[-150:])),
    ("digits n", digits),
    ("insertion 300↑numbers", lambda: insertion(NUMBERS[:300])),
    ("spaces n", spaces),
    ("bank n", bank),
    ("guarded n", guarded),
    ("numbers gcd¨360", lambda: [gcd(x, 360) for x in NUMBERS]),
    ("root¨⍳2000", lambda: [root(x) for x in range(1, 2001)]),
    ("queens 7", lambda: queens(7)),
    ("{label'box'⍵}¨numbers", lambda: [label(("box", x)) for x in NUMBERS]),
    ("{spread ⍵ 3 8 1}¨numbers", lambda: [spread([x, 3, 8, 1]) for x in NUMBERS]),
    ("{⍺>⍵:⍺ ⋄ ⍵}/numbers", lambda: largest(NUMBERS)),
]

if __name__ == "__main__":
    measure.beside_python(SETUP, ROWS, "Python", aim=1)
