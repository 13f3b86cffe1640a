"""Work that is linear by nature, at n and at 4n items: it should take about 4 times as long, where quadratic time shows as 16."""
import measure

AIM = 8


def loop(start, line):
    return f":If 1 ⋄ r←{start} ⋄ :For i :In ⍳n ⋄ {line} ⋄ :EndFor ⋄ :EndIf"


PASS_UP = "\n".join([measure.fix("r←up n", ":Trap 0", "r←÷n", "r←up n-1", ":Else", "⎕SIGNAL 11", ":End"),
                     measure.fix("r←locked n", "r←up n"), "{}⎕LOCK 'locked'"])
BESIDE = measure.fix("r←beside n;texts;t;u;v;i", "texts←⍕¨⍳100×n", ":For i :In ⍳n", "t←⍳50000 ⋄ u←t+1 ⋄ v←t,u", ":EndFor", "r←≢v")
SHADOW = measure.fix("r←shadow n", "{}⎕SHADOW 'q'", "r←0", "→(n=0)/0", "r←1+shadow n-1")

# What is timed, what is set up, n.
ROWS = [
    ("+\\x", "⎕FR←1287 ⋄ x←0.5+⍳n", 2000),
    ("+\\n⍴2000000000", "⎕FR←1287", 2000),
    ("⌈\\x", "⎕FR←1287 ⋄ x←0.5+⍳n", 2000),
    ("×\\n⍴1.0001", "⎕FR←1287", 2000),
    ("+\\0J1×⍳n", "", 2000),
    ("×\\n⍴0J1", "", 2000),
    ("∨\\⍳n", "", 2000),
    ("∧\\n⍴2", "", 2000),
    ("⊃,/n⍴⊂⍳10", "", 25000),
    (",/n⍴⊂'abcdefghi'", "", 25000),
    ("{⍺,',',⍵}/n⍴⊂'abcdefghi'", "", 25000),
    ("⍪/n⍴⊂2 3⍴1000", "", 10000),
    (",/n⍴(1 2)'ab'", "", 5000),
    (",[1]/n⍴⊂2 3⍴1000", "", 10000),
    ("⍪/n⍴5(2 3⍴1000)", "", 10000),
    ("s.+\\n⍴2", "s←⎕NS⍬", 25000),
    (loop("n⍴⊂⍬", "r[i],←i"), "", 10000),
    (loop("n⍴⊂⍬", "r[i]←i"), "", 25000),
    (loop("⍳n", "(3↑r)←i"), "", 10000),
    (loop("⍬", "r,←i"), "", 50000),
    (loop("⍬", "r,←⌊i"), "", 50000),
    (loop("⍬", "r,←i i"), "", 50000),
    (loop("⍬", "r,←⊂i i"), "", 10000),
    (loop("''", "r,←'abcdefgh'"), "", 50000),
    (loop("0 3⍴0", "r⍪←i i i"), "", 25000),
    (loop("⍬", "r,←⎕NS⍬"), "", 5000),
    (loop("1500⌶⍬", "r,←i+r⍳i"), "", 25000),
    (loop("1500⌶⍬", "r,←⊂⍕i,r⍳⊂'x'"), "", 10000),
    (loop("1500⌶0.5+⍳n", "r↓⍨←-0<r⍳i+0.5"), "", 25000),
    (loop("⍳n", "r,←i i ⋄ r↓⍨←¯1"), "", 50000),
    (loop("⍳n", "r↓⍨←¯1"), "", 50000),
    (loop(",¨⍳n", "r↓⍨←¯1"), "", 5000),
    (loop(",¨⍳n", "r↓⍨←1"), "", 5000),
    (loop(",¨⍳n", "r←1↓r"), "", 5000),
    ("beside n", BESIDE, 1000),
    ("{⍵.a}¨objects", "objects←(⎕JSON'{\"items\":[',((¯1+8×n)⍴'{\"a\":1},'),']}').items", 1000),
    ("shadow n", SHADOW, 1000),
    ("'zz'⎕R''⊢text", "text←n⍴'lïne ⍳→ x'", 1250000),
    ("{0::0 ⋄ up ⍵}n", PASS_UP, 2000),
    ("{0::0 ⋄ locked ⍵}n", PASS_UP, 2000),
    ("{0::÷⍵=top ⋄ ⍵=0:÷0 ⋄ 1+∇ ⍵-1}top←n", "", 2000),
]

for line, setup, n in measure.chosen(ROWS):
    small, large = (measure.apl(f"n←{size}\n{setup}", [line])[0] for size in (n, 4 * n))
    name = " ⋄ ".join(line.split(" ⋄ ")[1:-2:2]) if line.startswith(":") else line
    measure.show(f"{name}{', decimal' * ('1287' in setup)}, n={4 * n}", large, small, "n÷4", AIM)
