"""Operators in the first line that runs them, beside the same line once it is hot: the functions become hot on the way."""
import measure

TIMES = 30
SETUP = "⎕IO←0 ⋄ u←?100000⍴1000 ⋄ v←300↑u ⋄ m←300 300⍴u"
LINES = ["{⍵+≢⍵}¨u", "v∘.{⍺+≢⍵}v", "{⍺+≢⍵}/u", "{⍺+≢⍵}/m", "{⍺+≢⍵}\\v", "{⍵+≢⍵}⍣100000⊢0", "{⍵+≢⍵}⍣{⍺≥100000}⊢0", "{⍵+≢⍵}⍤0⊢u"]
AIM = 2


def typed(line):
    """The time of a line that is typed: nothing stays hot from one to the next."""
    now = f"⎕AI[{measure.PROCESSOR}]"
    answer = measure.session("\n".join([SETUP, f"∆z←{line}", f"∆t←{now}", *[f"∆z←{line}"] * TIMES, f"⍕({now}-∆t)÷{TIMES}"]))
    return float(answer.split()[-1])


lines = [line for line in LINES if measure.WORD in line]
for line, hot in zip(lines, measure.apl(SETUP, lines)):
    measure.show(line, typed(line), hot, "when it is hot", AIM)
