"""Small functions of the usual kinds, compiled by 400⌶ and beside themselves as they were: none should be slower."""
import measure
from measure import fix

LOOP = ":For i :In ⍳n"
FUNCTIONS = {  # what they do, their lines or braces, and the argument
    "stores items": (["v←n⍴0", LOOP, "v[i]←i*2", ":EndFor", "r←+/v"], 100000),
    "picks items": (["v←⍳100 ⋄ r←0", LOOP, "r←r+v[1+100|i]", ":EndFor"], 100000),
    "changes items": (["v←100⍴0", ":For i :In 1+100|⍳n", "v[i]+←i", ":EndFor", "r←v"], 100000),
    "changes a matrix": (["m←10 10⍴0", ":For i :In 1+10|⍳n", "m[i;3]←m[3;i]+1", ":EndFor", "r←m"], 50000),
    "changes texts": (["r←100⍴⊂''", ":For i :In 1+100|⍳n", "(i⊃r)←'ab'", ":EndFor"], 30000),
    "appends": (["r←⍬", LOOP, "r,←i", ":EndFor"], 100000),
    "builds a text": (["r←''", LOOP, "r←r,'<',(⍕i),'>'", ":EndFor"], 20000),
    "nests loops": (["r←0", ":For i :In ⍳n", ":For j :In ⍳n", "r←r+i×j", ":EndFor", ":EndFor"], 300),
    "counts": (["r←0 ⋄ i←0", ":While i<n", "i+←1", "r+←i", ":EndWhile"], 100000),
    "decides": (["r←0", LOOP, ":If 2|i", "r←r+i", ":Else", "r←r-1", ":EndIf", ":EndFor"], 100000),
    "selects": (["r←0", LOOP, ":Select 3|i", ":Case 0", "r←r+1", ":Case 1", "r←r+2", ":End", ":EndFor"], 100000),
    "branches": (["r←i←0", "top:→(n<i←i+1)/0", "r←r+i", "→top"], 100000),
    "sieves": (["r←n⍴1", ":For i :In 1↓⍳n", "j←i+i", ":While j≤n", "r[j]←0", "j←j+i", ":End", ":EndFor"], 10000),
    "calls": (["r←0", LOOP, "r←next r", ":EndFor"], 50000),
    "handles short arrays": (["r←0 ⋄ e←1 2 3", LOOP, "r←r++/⌽e+i", ":EndFor"], 50000),
    "is recursive": ("{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2}", 18),
    "ends in itself": ("{⍺←0 ⋄ ⍵=0:⍺ ⋄ (⍺+⍵)∇ ⍵-1}", 100000),
    "sorts": ("{1≥≢⍵:⍵ ⋄ p←⊃⍵ ⋄ (∇(⍵<p)/⍵),((⍵=p)/⍵),∇(⍵>p)/⍵}", "10007|7919×⍳3000"),
    "has guards": ("{+/{⍵=1:5 ⋄ ⍵=2:7 ⋄ 2|⍵:⍵ ⋄ -⍵}¨⍳⍵}", 30000),
    "names what it makes": ("{+/{a←⍵+1 ⋄ b←a×2 ⋄ a+b}¨⍳⍵}", 30000),
}
AIM = 1.2  # of the same speed: a busy machine makes a difference of its own

setup, rows = [fix("r←next x", "r←x+1")], []
for number, (what, (text, argument)) in enumerate(FUNCTIONS.items()):
    for name in (f"plain{number}", f"compiled{number}"):
        setup.append(f"{name}←{text}" if isinstance(text, str) else fix(f"r←{name} n;i;j;v;m;e", *text))
    setup.append(f"{{}}2(400⌶)'compiled{number}' ⋄ ÷1(400⌶)'compiled{number}'")
    rows.append((what, f"compiled{number} {argument}", f"plain{number} {argument}"))
rows = measure.chosen(rows)
times = measure.apl("\n".join(setup), [line for row in rows for line in row[1:]])
for (what, *_), compiled, plain in zip(rows, times[::2], times[1::2]):
    measure.show(f"a compiled function {what}", compiled, plain, "the same uncompiled", AIM)
