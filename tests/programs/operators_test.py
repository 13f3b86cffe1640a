"""The short ways of the operators against their plain spellings, on generated arguments.

A case is a pair of expressions in x and y. Both must give the same array, prototype included, or the same error.
"""
import itertools
import math
import random

from harness import ProgramTest

PRELUDE = """
⎕RL←7 1
Try←{0::'error' ⎕EN ⋄ ⊂⍎⍵}
answered←0
Same←{a←Try ⍺ ⋄ b←Try ⍵ ⋄ answered+←0=≢⍴a ⋄ a≡b:_←0 ⋄ ⎕←'differ:' ⍺ '|' arguments}
"""

# So many items of each kind; few values, so that equal ones meet.
ITEMS = {
    "bits": "1=?{n}⍴2",
    "int8": "¯2+?{n}⍴4",
    "int16": "10000×¯2+?{n}⍴4",
    "int32": "1000000000×¯2+?{n}⍴4",
    "float": "0.25×?{n}⍴4",
    "complex": "0J1+?{n}⍴3",
    "text": "'ab '[?{n}⍴3]",
    "wide": "'ab⍴'[?{n}⍴3]",
    "mixed": "('a' 1 2)[?{n}⍴3]",
    "nested": "('ab' (1 2) (,1) ⍬)[?{n}⍴4]",
}
NUMBERS = ["bits", "int8", "int16", "int32", "float"]


def vector(numbers):
    return "(," + " ".join(str(n).replace("-", "¯") for n in numbers) + ")" if numbers else "⍬"


def array(kind, shape):
    return f"{vector(shape)}⍴" + ITEMS[kind].format(n=math.prod(shape) or 1)


def quoted(text):
    return "'" + text.replace("'", "''") + "'"


class Comparison(ProgramTest):
    def setUp(self):
        super().setUp()
        self.random = random.Random(11)
        self.lines = [PRELUDE]

    def given(self, **values):
        line = " ⋄ ".join(f"{name}←{value}" for name, value in values.items())
        self.lines += [line, "arguments←" + quoted(line)]

    def same(self, short, plain):
        self.lines.append(f"{quoted(short)} Same {quoted(plain)}")

    def compare(self):
        cases = sum(" Same " in line for line in self.lines)
        for kernels in ("baseline", "widest"):
            *differences, answered = self.run_script("\n".join(self.lines + ["⎕←answered"]),
                                                     env={"ZALVOR_KERNELS": kernels}).splitlines()
            self.assertEqual(len(differences), 0, "\n" + "\n".join(differences[:25]))
            self.assertGreater(int(answered), cases // 4)  # the others are errors


class Stencil(Comparison):
    def test_windows_are_what_indexing_finds(self):
        self.lines.append("""Windows←{⎕IO←0 ⋄ s m←↓⍺ ⋄ l←(≢s)↑⍴⍵ ⋄ h←⌊2÷⍨s-1 ⋄ p←(l+2×h)↑(-l+h)↑⍵
                                      {(⍵+⍳¨s)⌷p}¨(⊂m)×,¨⍳⌈m÷⍨l-~2|s}""")
        for kind, rank, _ in itertools.product(ITEMS, (1, 2, 3), range(6)):
            shape = [self.random.randint(2, 6) for _ in range(rank)]
            sizes = [self.random.randint(1, n + 1) for n in shape[:self.random.randint(1, rank)]]
            self.given(x=f"2 {len(sizes)}⍴" + vector(sizes + [self.random.randint(1, 3) for _ in sizes]),
                       y=array(kind, shape))
            self.same("{⊂⍵}⌺x⊢y", "x Windows y")
        self.compare()

    def test_known_operands(self):
        bodies = ["⍵", "⊢⍵", ",⍵", "⊂⍵", "+/,⍵", "+/⍵", "∨/,⍵", "∧/,⍵", "=/,⍵", "≠/,⍵", "=/⍵", "+/,w×⍵",
                  "t≤+/,w×⍵", "0≠+/,w×⍵", "+/⍪v×⍤2⊢⍵", "t>+/⍪v×⍤2⊢⍵"]
        windows = [([0], [1]), ([1], [2]), ([4], [5]), ([9], [4]), ([70], [3]), ([70], [23]), ([1, 1], [1, 1]),
                   ([4, 5], [3, 3]), ([7, 24], [7, 13]), ([3, 9], [1, 5]), ([3, 520], [3, 3])]
        for kind, (shape, sizes) in itertools.product(ITEMS, windows):
            weights = self.random.choice(NUMBERS[:3] + ["float"])
            self.given(x=vector(sizes), y=array(kind, shape), w=array(weights, sizes), v=array(weights, [2] + sizes), t=1)
            for body in bodies:
                self.same(f"{{{body}}}⌺x⊢y", f"{{({body})}}⌺x⊢y")
        self.compare()
