"""Arrays hold no NaN and no infinity, save those that a few services forge from bytes. Any answer or error will do
for such a float, but nothing may crash or loop on it."""
from harness import ProgramTest

ARRAYS = """
nan←⊃9012⌶1 ⋄ boxed←⊃1(9010⌶),5
inf←⊃2(9064⌶)1 0 0 0 0 0 0 ¯16 127 ⋄ minus←⊃2(9064⌶)1 0 0 0 0 0 0 ¯16 ¯1
odd←nan inf minus boxed(nan,1.5,nan,2)(1.5 inf minus 2)(300⍴nan,1.5,inf,boxed,¯3,7.25,minus)
odd,←(2 2⍴nan,1 2 3)(2 2⍴inf,1 2 3)((nan,1)(2,nan)'a')(40 3⍴nan 1 inf 2.5 minus)
all←odd,2 0.5 ¯1 0 1J2(1 2 3 4)(2 2⍴1 2 3 5)(300⍴0.5 3)'abcd'({⎕FR←1287 ⋄ ÷⍵}3)
try←{99::⎕←'internal error' ⋄ 0::0 ⋄ ⍺←⊢ ⋄ 0⊣⍕⍺ f ⍵}
"""
FUNCTIONS = [
    *"+-×÷⌈⌊*⍟|!○~∨∧⍱⍲<≤=≥>≠≡≢⍴,⍪⍳↑↓?⍒⍋⍉⌽⊖∊⊥⊤⍕⌹⊂⊃∪∩⍷⌷⊆⍸/\\", *(f + op for f in "+×⌈|∨=" for op in "/\\"),
    *"""+.× ∧.= {⍺,≢⍵}⌸ {⊂⍵}⌸ {⍵[⍋⍵]} {⍵[⍒⍵;]} {⍺[⍵]} {-⍣⍺⊢⍵} {0@⍺⊢⍵} {⌊0.5+⍵} {(1500⌶⍺)⍳⍵} {(,⊂⍺)(8⌶),⊂⍵} ⊥⍣¯1
    {⎕CT←0⋄(⍺⍳⍵)(∪⍵)} {⎕FR←1287⋄⍺∨⍵} {⎕FR←1287⋄⍺!⍵} {⍋⍵,0J1} {20⍕⍵} {¯3⍕⍵} {'F9.2'⎕FMT⍵} {'G<99>'⎕FMT⍵} ⎕JSON {(⍪⍵)⎕CSV''}
    {¯1⎕DT⍵} {'YYYY'(1200⌶)⍵} {0(220⌶)1(220⌶)⍵} 8415⌶ 8417⌶ 667⌶ {(2⍴⍺)(16808⌶)'Gamma'3} {⎕DL⊃odd} {(⊃odd)⎕TGET⍳1}""".split()]


class ForgedFloats(ProgramTest):
    def test_every_function_survives_them(self):
        lines = [f"f←{f} ⋄ {{}}try¨odd ⋄ {{}}odd∘.try all ⋄ {{}}all∘.try odd ⋄ ⎕←{n}" for n, f in enumerate(FUNCTIONS)]
        output = self.run_script(ARRAYS + "\n".join(lines), "MAXWS=64M", "MAXDIZODUVS=0")
        self.assertEqual(output.split(), [str(n) for n in range(len(FUNCTIONS))])

    def test_they_are_not_shown_as_numbers(self):
        self.assertEqual(self.run_script(ARRAYS + "⎕←{0::⎕EN ⋄ ⍕⍵}¨nan inf").split(), ["11", "11"])
