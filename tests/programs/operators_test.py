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


def opaque(function):
    """The same function, as one that no operator knows."""
    return f"{{⍺←⊢ ⋄ (⍺({function})⍵)}}"


SCALAR = list("+-×÷⌈⌊|=≠<∧")


class Each(Comparison):
    def test_known_operands(self):
        monadic = ["⊢", "⊣", "⊂", "⊃", "⍕", "≢", "5⍨", "'ab'⍨", "≡⍨", ",⍨", "⌽", "{0}", "n.≢", "n.⍋"]
        dyadic = ["≡", "≢", "⊢", "⊣", "⊢⍨", "≡⍨", "(⊂1 2)⍨", "n.=", ",⍨⍨", ",", "∊", "⍳", "~"]
        shapes = [[], [0], [1], [1, 1], [11], [2, 3]]
        self.lines.append("n←⎕NS⍬ ⋄ n.⎕IO←0")
        for kind, shape in itertools.product(ITEMS, shapes):
            for other, left in [(kind, shape), (kind, []), (self.random.choice(list(ITEMS)), self.random.choice(shapes))]:
                self.given(x=array(other, left), y=array(kind, shape))
                for f in dyadic:
                    self.same(f"x({f})¨y", f"x{opaque(f)}¨y")
            for f in monadic:
                self.same(f"({f})¨y", f"{opaque(f)}¨y")
        for kind in ITEMS:
            other = self.random.choice(list(ITEMS))
            self.given(x=f"(⌽⍳40)⍴¨⊂{array(other, [40])}", y=f"(¯1+⍳40)↑¨⊂{array(kind, [40])}")
            self.same("⌽¨y", "{⌽⍵}¨y")
            for f in "⊃", "⊢/", "⊣/":
                self.same(f"{f}¨1↓x", f"{{{f}⍵}}¨1↓x")
            for f in "⊃⌷":
                self.same(f"2 5 1{f}¨⊂40⍴⊃x", f"2 5 1{{⍺{f}⍵}}¨⊂40⍴⊃x")
                self.same(f"0 41{f}¨⊂40⍴⊃x", f"0 41{{⍺{f}⍵}}¨⊂40⍴⊃x")
            self.same("(⊃¨1↓x,y)(↑¨y)", "({⊃⍵}¨1↓x,y)({↑⍵}¨y)")
            for both in "x,¨y", "y,¨'€'", "1,¨x", "(⌽⍳40),¨x", "(⍳40),¨5,39⍴1 300":
                self.same(both, both.replace(",¨", "{⍺,⍵}¨"))
            for f in "∊⍳~":
                for single in f"(5⊃9⊃y){f}¨y", f"(1 1⍴5⊃9⊃x){f}¨y", f"y{f}¨5⊃9⊃y":
                    self.same(single, single.replace(f"{f}¨", f"{{⍺{f}⍵}}¨"))
            for n in 0, 1, -1, 3, -3, 12:
                for f in "↑↓":
                    self.same(f"{vector([n])}{f}¨y", f"{vector([n])}{{⍺{f}⍵}}¨y")
            if kind != "nested":
                self.same("∊y", "⊃,/y")
        self.compare()

    def test_reductions_of_items_and_of_pieces(self):
        for kind, length, fr in itertools.product(ITEMS, (0, 1, 9, 200), (645, 1287)):
            self.given(**{"⎕FR": fr}, x=f"1=?{length}⍴{self.random.choice((3, 70))}", y=array(kind, [length]),
                       z="x⊂y", e="z,⊂⍬", m="z,⊂1 2 3")
            self.same("x(≢¨⊂)y", "≢¨z")
            for f in "+-⌈⌊∧∨⍱<≥=≠" + "×" * (length < 200):
                self.same(f"x({f}/¨⊂)y", f"{{{f}/⍵}}¨z")
                for items in "zem":
                    self.same(f"{f}/¨{items}", f"{{{f}/⍵}}¨{items}")
        self.compare()


class Compositions(Comparison):
    def test_searches_for_a_comparison(self):
        forms = [("(∨/{})", "∨/"), ("(∧⌿{})", "∧⌿"), ("∧/⍤{}", "∧/"), ("(⍳∘1{})", "(⍳∘1)"), ("(⍳∘0{})", "(⍳∘0)"),
                 ("(0∊{})", "0∊"), ("(1⍳⍨{})", "1⍳⍨"), ("(2∊{})", "2∊")]
        for kind, (left, right) in itertools.product(ITEMS, [([], []), ([], [0]), ([1], [70]), ([5], []), ([2], [3]),
                                                             ([300], [300])]):
            for other in (kind, self.random.choice(list(ITEMS))):
                self.given(x=array(kind, left), y=array(other, right) if left != [300] else "(¯1↓x),3")
                for (short, plain), f in itertools.product(forms, "<=≥≠"):
                    self.same(f"x {short.format(f)} y", f"{plain}x{f}y")
        self.compare()

    def test_count_of_unique_cells(self):
        for kind, shape, ct in itertools.product(ITEMS, ([], [0], [3, 0], [2], [90], [90, 2], [90, 3], [90, 8]), (0, 1e-14)):
            self.given(**{"⎕CT": "1E¯14" if ct else 0}, y=array(kind, shape))
            self.same("(≢∪)y", "≢∪y")
        for values in ("?5000⍴4000", "1000000×¯2000+?5000⍴4000", "0.5,0,¯1×0.5 0", "¯2147483648 2147483647 0 0"):
            self.given(**{"⎕CT": 0}, y=values)
            self.same("≢⍤∪y", "≢∪y")
        self.compare()

    def test_roll_over_reshape(self):
        for origin, limit, shape in itertools.product((0, 1), (0, 1, 2, 127, 128, 32768, 2.5), ([], [0], [9], [2, 3], [-1])):
            self.given(**{"⎕IO": origin}, x=vector(shape), y=limit)
            self.same("(?9),x(?⍴)y⊣⎕RL←5 1", "(?9),?x⍴y⊣⎕RL←5 1")
        self.compare()


class Products(Comparison):
    def test_outer(self):
        shapes = [([], []), ([1], [4]), ([2, 2], []), ([3], [2, 2]), ([12], [11]), ([10], [11])]
        for kind, (left, right) in itertools.product(ITEMS, shapes):
            for other in (kind, self.random.choice(list(ITEMS))):
                self.given(x=array(kind, left), y=array(other, right))
                for f in SCALAR + list(",≡≢⍳∊") + ["(1 2⍨)"]:
                    self.same(f"x∘.{f}y", f"x∘.{opaque(f)}y")
        for kind, (rows, columns) in itertools.product(NUMBERS, [(3, 15), (3, 16), (3, 255), (3, 256), (83, 100)]):
            self.given(x=array(kind, [rows]), y=array(self.random.choice(NUMBERS), [columns]))
            for f in SCALAR:
                self.same(f"x∘.{f}y", f"↑{{⍵{f}y}}¨x")
        self.given(x="0,1,100,1E5,1E10,¯1", y="0.5×⍳300")  # each row asks for a wider type
        for f in "×*⌈":
            self.same(f"x∘.{f}⌈y÷50", f"↑{{⍵{f}⌈y÷50}}¨x")
        self.given(x="(?64⍴99)(?63⍴99)(70⍴⎕A)5", y="(?99⍴99)'AZ' 7")
        for f, (a, b) in itertools.product("⍳∪∊∩~", ("xy", "yx")):
            self.same(f"{a}∘.{f}{b}", f"{a}∘.{opaque(f)}{b}")
        self.compare()

    def test_inner(self):
        shapes = [([3], [3]), ([], [3]), ([3], [1]), ([2, 3], []), ([9, 2], [2]), ([9, 8], [8]), ([2, 64], [64]),
                  ([2, 63], [63]), ([16, 2], [2, 16]), ([15, 2], [2, 16]), ([4, 4, 2], [2, 2, 8]), ([2], [3])]
        for kind, (left, right) in itertools.product(ITEMS, shapes):
            for other in (kind, self.random.choice(list(ITEMS))):
                self.given(x=array(kind, left), y=array(other, right))
                for f, g in ["∧=", "∨≠", "∨=", "∧≤", "∨>", "∧≡", "+≢"]:
                    self.same(f"x{f}.{g}y", f"x{f}.{opaque(g)}y")
        self.compare()


class Rank(Comparison):
    def frames_and_cells(self, cells):
        """Arguments with a frame on either side or on both."""
        for kind, (left, right) in itertools.product(ITEMS, cells):
            for frames in (([3], [3]), ([], [2, 2]), ([3], [])):
                other = self.random.choice([kind, kind, *ITEMS][:self.random.choice((2, 12))])
                self.given(x=array(other, frames[0] + left), y=array(kind, frames[1] + right))
                yield f"⍤{len(left)} {len(right)}⊢y"

    def test_functions_of_two_cells(self):
        cells = [([], []), ([], [2]), ([2], []), ([1], [2]), ([2], [2]), ([3], [2]), ([8], [8]), ([5], [5]), ([2], [2, 2]),
                 ([], [2, 3]), ([2, 3], [2, 3]), ([2, 3], [3]), ([1], [1, 1, 2])]
        for rest in self.frames_and_cells(cells):
            for f in [*"+=,⍪≡≢⍳", "{⍺⍵}"]:
                self.same(f"x{f}{rest}", f"x{opaque(f)}{rest}")
        self.compare()

    def test_functions_along_cells(self):
        for kind, shape in itertools.product(ITEMS, ([2, 3], [2, 3, 2], [0, 3], [2, 0, 2])):
            self.given(y=array(kind, shape))
            for k in range(len(shape)):
                for f in [*",⍪⍉⊂⊢⌽⊖", "+⌿", "⌈\\", "⊂⍤⌽", "⊂∘,", "⊂⍉", "{⍵[⍋⍵]}", "{⍵[⍒⍵]}", "{⍵[⍋⍵;]}", "{⍵[⍒⍵;]}"]:
                    self.same(f"({f})⍤{k}⊢y", f"{opaque(f)}⍤{k}⊢y")
                for f, left in itertools.product("↑↓⍉/⌿", ("1", "¯4", "0", "2 1", "1 1", "1 0 2", "0.5")):
                    self.same(f"{left}({f})⍤1 {k}⊢y", f"{left}{opaque(f)}⍤1 {k}⊢y")
                if k and all(shape[:-k]):
                    frame = vector(shape[:-k])
                    for left in ("2", f"{frame}⍴2 1", f"{frame}⍴1", f"{frame}⍴1 4", f"{frame}⍴1.5"):
                        self.same(f"({left})⌷⍤0 {k}⊢y", f"({left}){opaque('⌷')}⍤0 {k}⊢y")
            self.same("2 1⌷⍤0 9⊢y", f"2 1{opaque('⌷')}⍤0 9⊢y")
            self.same("{⍵[⍒⍵]}⍤1⊢2 65⍴y", "{(⍵[⍒⍵])}⍤1⊢2 65⍴y")
            self.same("9 11○⍤1 0⊢y", "(9○y),[0.5+≢⍴y]11○y")
        self.compare()


class Assignment(Comparison):
    def test_at_is_an_assignment_to_a_copy(self):
        for kind, other, shape in itertools.product(ITEMS, ITEMS, ([], [0], [9], [3, 4])):
            self.given(y=array(kind, shape), m=array("bits", shape), x=array(other, []))
            self.same("x@{m}y", "(⍴y)⍴{a←,y ⋄ a[⍸,m]←x ⋄ a}0")
            self.same("⌽@{m}y", "(⍴y)⍴{a←,y ⋄ a[⍸,m]←⌽(,m)/a ⋄ a}0")
            if shape:
                self.same("⌽@(⍸m)⊢y", "⌽@{m}y")
        self.compare()

    def test_additions_at_repeated_positions(self):
        for kind, other, count in itertools.product(ITEMS, NUMBERS + ["text"], (0, 3, 40)):
            self.given(x=array(kind, [7]), k=f"1,1,?{count}⍴7" if count else "⍬", y=f"(⍴k)⍴{array(other, [9])}")
            for target, value in (("a[k]", "y"), ("a[k]", "⊃y"), ("a[k]", "1E308"), ("((⊂k)⌷¯8↑a)", "y")):
                short, plain = (f"{{a←x,⍬ ⋄ b←x ⋄ {target}{f}←{value} ⋄ {target.replace('a', 'b')}{f}←1 ⋄ a b x}}0"
                                for f in ("+", "{⍺+⍵}"))
                self.same(short, plain)
        self.compare()
