"""Calls into .NET, arrays on their way there and back, and code that only has ⎕USING set."""
import measure

N = 100000
SETUP = f"⎕USING←'System' ⋄ d←⎕NEW DateTime(2024 2 29) ⋄ v←⍳{N} ⋄ x←?1000000⍴0 ⋄ l←⎕NEW Collections.ArrayList ⋄ {{}}l.Add⊂x\n"
MICROSECOND = N / 1000  # of one pass, in milliseconds of the whole loop

ROWS = measure.chosen([  # a loop, and how long one pass may take
    (":For i :In v ⋄ r←d.Year ⋄ :EndFor", 2),
    (":For i :In v ⋄ r←Math.Max i 5 ⋄ :EndFor", 5),
    (":For i :In v ⋄ r←⎕NEW DateTime(2024 2 29) ⋄ :EndFor", 20),
])
for (line, limit), ours in zip(ROWS, measure.apl(SETUP, [line for line, _ in ROWS])):
    measure.show(line, ours, limit * MICROSECOND, f"{limit} µs a pass", 1)

copied = bytearray(8000000).copy
measure.beside_python(SETUP, [("Buffer.ByteLength⊂x", copied), ("l[0]", copied)], "a copy of them", 5)

LOOP = ":For i :In v ⋄ r←i+1 ⋄ :EndFor"
for row in measure.chosen([(LOOP,)]):
    with_types, without = (measure.apl(f"{using}v←⍳{N * 10}\n", row)[0] for using in ("⎕USING←'System'\n", ""))
    measure.show(LOOP, with_types, without, "the same without ⎕USING", 1.05)
