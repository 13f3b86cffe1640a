"""Scalar functions of 4 million floats on four threads, beside one. These times are by the clock: they need idle cores."""
import measure

LINES = [line for line in ("1○x", "x*x", "⍟x", "*x", "x÷x") if measure.WORD in line]
one, four = (measure.apl(f"x←?4000000⍴0 ⋄ _←1111⌶{threads}", LINES, clock=measure.CLOCK) for threads in (1, 4))
for line, alone, together in zip(LINES, one, four):
    measure.show(line, together, alone, "one thread")
