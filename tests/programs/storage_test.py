"""No answer depends on how the arguments are stored: the same numbers as bits, integers of any width, floats, decimals,
complex numbers or single items give the same array, or the same error. So do characters."""
import random
import re

from harness import ProgramTest

# Each function once; two blanks part them.
OF_ONE = r"""-⍵  ×⍵  ÷1+⍵  ⌈⍵÷2  ⌊⍵÷3  *⍵  ⍟1+|⍵  ○⍵  !|⍵  |⍵  ~⍵  ⍳⍵  ⍸⍵  ∊⍵  ⌽⍵  ⍉⍵  ⍪⍵  ↓⍵  ∪⍵  ≠⍵  ⍋⍵  ⍒⍵  ⍕⍵  ⌹⍵+0.5  1○⍵  5○⍵
2*⍵  ⍵*2  2|⍵  3⍟1+|⍵  6∨⍵  6∧⍵  +/⍵  -⌿⍵  ×/⍵  ÷/1+|⍵  ⌈/⍵  ⌊⌿⍵  ∧/⍵  ∨⌿⍵  =/⍵  ≠⌿⍵  </⍵  ≥/⍵  ⍲/⍵  ⍱⌿⍵  !/|⍵  ,/⍵  +\⍵  -⍀⍵
×\⍵  ⌈\⍵  ∧\⍵  ∨⍀⍵  ≠\⍵  <\⍵  >\⍵  ⍱\⍵  2-/⍵  2=/⍵  2</⍵  ¯3-/⍵  3⌊/⍵  3+⌿⍵  3×/⍵  2,/⍵  {⍺⍵}⌸⍵  {≢⍵}⌸⍵  {+/⍵}⌺3⊢⍵
{⌈/,⍵}⌺3 3⊢⍵  +.×⍨⍵  ≠.∧⍨⍵  ⌊.+⍨⍵  ∧.=⍨⍵  (⌽⍤1)⍵  ⍳¨⍵  ⍵[⍋⍵]  2⊥⍵  2 2 2⊤⍵  0 7⊤⍵  10⊥⍣¯1⊢|⍵  0@1⊢⍵  ×∘2@(>∘0)⊢⍵
⎕UCS 65+|⍵  ⎕FMT ⍵  'I5'⎕FMT ⍵  5 1⍕⍵  ⎕JSON ⍵  1 2⍷⍵  ⍵⍳⌈/⍵  5↑⍵  ¯1↓⍵  ⍵,0.5  'a',⍵  2/⍵  1 0 1\⍵  (5 5⍴⍳25)[⍵;]  {⍺+2×⍵}\⍵
{a←⍵ ⋄ a[1]←5 ⋄ a}⍵  {a←⍵ ⋄ a[1]←0.5 ⋄ a}⍵  {a←⍵ ⋄ a[;1]+←1 ⋄ a}⍵  {a←⍵ ⋄ (,a)←⌽,a ⋄ a}⍵  {a←⍳9 ⋄ a[⍵]+←1 ⋄ a}⍵"""
OF_TWO = r"""⍺+⍵  ⍺-⍵  ⍺×⍵  ⍺÷1+|⍵  ⍺|⍵  ⍺⌈⍵  ⍺⌊⍵  ⍺*|⍵  (2+|⍺)⍟1+|⍵  ⍺!⍵  ⍺<⍵  ⍺≥⍵  ⍺=⍵  ⍺≠⍵  ⍺∧⍵  ⍺∨⍵  ⍺⍲⍵  (⍺>0)≤⍵>0  ⍺⍴⍵
⍺,⍵  ⍺⍪⍵  ⍺⌽⍵  ⍺⊖⍵  ⍺⍉⍵  ⍺↑⍵  ⍺↓⍵  ⍺⊂⍵  ⍺⊆⍵  ⍺∊⍵  ⍺⍳⍵  ⍺⍸⍵  ⍺⍷⍵  ⍺∪⍵  ⍺∩⍵  ⍺~⍵  ⍺/⍵  ⍺⌿⍵  ⍺\⍵  ⍺⌷⍵  ⍺⊃⍵  ⍺≡⍵  ⍺⊥⍵  ⍺⊤⍵
⍺⌹⍵  ⍺+.×⍵  ⍺∧.=⍵  ⍺∨.∧⍵  ⍺≠.∧⍵  ⍺⌈.⌊⍵  ⍺∘.=⍵  ⍺∘.|⍵  ⍺∘.,⍵  ⍺(+⍤1)⍵  ⍺(⌽⍤0 1)⍵  ⍺{+/⍵}⌸⍵  ⍺{⍺⍵}⌸⍵  ⍺[⍵]  ⍺[⍵;]  ⍺+/⍵
⍺-/⍵  (⍺∊⍵)/⍺  (⍺>0)\⍵  +/⍺=⍵  ∨/⍺∊⍵  ⍺+[1]⍵  ⍺⍕⍵  {a←⍵ ⋄ a[⍺]←9 ⋄ a}  {a←⍵ ⋄ a[1;]←⍺ ⋄ a}  {a←⍵ ⋄ (⍺/a)←9 ⋄ a}
{a←⍵ ⋄ a+←⍺ ⋄ a}  {a←⍵ ⋄ a,←⍺ ⋄ a}  {a←⍵ ⋄ a[1 2]+←⍺ ⋄ a}"""
OF_TEXTS = r"""⍺=⍵  ⍺,⍵  ⍺∊⍵  ⍺⍳⍵  ⍺⍷⍵  ⍺∪⍵  ⍺~⍵  ⍺≡⍵  ⍺∧.=⍵  ⍺∘.=⍵  ⍺(∊⍤0 1)⍵  ⍺{≢⍵}⌸⍵  ⍺⍋⍵  ⍺⍸⍵  (⍺=⍵)/⍺  +/⍺=⍵  ⍺=⍥⎕C ⍵
(⍺≠'a')⊆⍵  ⍺<⍵  ⌽⍵  ≠⍵  ⍋⍵  ⍒⍵  ⍕⍵  2≠/⍵  1 ⎕C ⍵  ⎕UCS ⍵  ⎕FMT ⍵  ('a'⎕R'b')⍵  ⎕VFI ⍵  {a←⍵ ⋄ a[1]←5 ⋄ a}⍵  {a←⍵ ⋄ a[1;]←⍺ ⋄ a}"""

SHAPES = ["⍬", "0", "1", "2", "9", "20", "70", "2 3", "3 3", "1 4", "5 1", "0 3", "17 17", "2 2 3", "300"]
NUMBERS = ["0 1", "0", "1", "¯2 ¯1 0 1 2 3", "1 2 3 4 5", "0 1 100 ¯100", "127 ¯128 1"]
LETTERS = ["'ab '", "'a'", "'x1 2'", "'aAbB'"]
# An array that once ended with one of these is stored as it was then.
NUMBERS_BEHIND = ["⍬", "300", "99999", "0.5", "1J1", "1E400", "'a'"]
LETTERS_BEHIND = ["''", "'⍋'", "'😀'", "1"]
PRELUDE = """⎕RL←7 1 ⋄ answers←0
try←{⍺←⊢ ⋄ 0::'error'⎕EN ⋄ ⍺ ⍺⍺ ⍵}
after←{0∊⍴⍵:⍵ ⋄ (⍴⍵)⍴(,⍵),⍺}
check←{answers+←'error'≢⊃⍺ ⋄ ⍺≡⊃⍵:_←0 ⋄ ⎕←'differs:'(1↓⍵)}
"""


class StorageTest(ProgramTest):
    def compare(self, functions, values, behind, rounds):
        choose = random.Random(5).choice
        lines = []
        for function in re.split(r"  |\n", functions) * rounds:
            shape = choose(SHAPES)
            x, y = (f"({of})⍴{{⍵[?400⍴≢⍵]}},{choose(values)}" for of in (shape, choose([shape, choose(SHAPES)])))
            stored = f"({choose(behind)}after x){{{function}}}try {choose(behind)}after y"
            lines.append(f"x←{x} ⋄ y←{y} ⋄ (x{{{function}}}try y)check({stored})'{stored.replace(chr(39), chr(39) * 2)}'x y")
        output = self.run_script(PRELUDE + "\n".join(lines) + f"\nanswers>{len(lines) // 3}")
        self.assertEqual(output[:3000], "1\n")

    def test_numbers(self):
        self.compare(OF_ONE, NUMBERS, NUMBERS_BEHIND, 30)
        self.compare(OF_TWO, NUMBERS, NUMBERS_BEHIND, 60)

    def test_characters(self):
        self.compare(OF_TEXTS, LETTERS, LETTERS_BEHIND, 30)
