"""The vector kernels give what the plain spellings give: for every element type, on both sides of the sizes at which the road changes, with both instruction sets."""
import numpy as np

from harness import ProgramTest

# `same` takes two lines and shows the first unless they give the same value, or the same error.
PRELUDE = """
⎕CT←⎕DCT←0 ⋄ ⎕RL←42 1 ⋄ checks←0
try←{4 5 7 11::'error' ⎕EN ⋄ ⍎⍵}
same←{checks+←1 ⋄ a b←try¨⍺ ⍵ ⋄ (a≡b)∧(⊃0⍴⊂a)≡⊃0⍴⊂b:_←0 ⋄ ⎕←⍺ (⍴x) (⎕DR x) ⎕FR}
of←{⍵[?⍺⍴≢⍵]}
"""
NUMBERS = "(0 1)(0,20⍴1)(1,20⍴0)(¯128 127 ¯1 2 0)(¯32768 32767 300 1)(¯1E5 7 1E5)(¯2147483648 2147483647 1)(0.5 ¯2 1 0.25)"
OTHERS = "(0J1 1 ¯1 2)'abc' 'a⍺'(1 'a')((1 2)(3 4)5)"


class KernelsTest(ProgramTest):
    def agree(self, script, least):
        for kernels in "baseline", "avx2", "widest":
            with self.subTest(kernels):
                output = self.run_script(f"{PRELUDE}{script}\nchecks≥{least}", env={"ZALVOR_KERNELS": kernels})
                self.assertEqual(output[:3000], "1\n")

    def operator(self, forms, functions, shapes, kinds, representations="645"):
        """f under each form, as a primitive and inside a direct function."""
        self.agree(f"""
check←{{x⊢←⍺ of ⍵ ⋄ _←'{functions}'∘.{{l r←⍵ ⋄ (l,⍺,r,'x')same l,'{{⍺',⍺,'⍵}}',r,'x'}}{forms}}}
x←0
_←{{⎕FR←⍵ ⋄ _←({shapes})∘.check {kinds}}}¨{representations}""", 50)

    def test_reduce(self):
        shapes = "(,¨1 2 31 33 65 130 300),(9,¨1 2 3 4 5 48 49 64 65),(2 3 4)(300 7)(1100 2)(3 300)"
        self.operator("('' '/')('' '⌿')('' '/[2]')", "+-⌈⌊∧∨≠=<⍲⊢⊣", shapes, NUMBERS)

    def test_reduce_of_other_types(self):
        self.operator("('' '/')('' '⌿')", "+-×⌈∨=,⍪⊢÷", "(,5)(40 2)(3 4)(2 1 3)", NUMBERS + OTHERS, "645 1287")

    def test_scan(self):
        self.operator("('' '\\')('' '⍀')", "+-⌈⌊≠=<", "(,¨2 31 32 70),(30 5)(3 40)(3 65)(2 3 2)(0 3)", NUMBERS)

    def test_scan_of_other_types(self):
        kinds = "(0 1)(2 4 ¯1)(2147483647 1)(0.5 ¯2 1)(0J1 1 ¯1)'abc'((1 2)(3 4)5)((0 1)(1 1))((1 2)⍬ 'ab')"
        self.operator("('' '\\')('' '⍀')", "+-⌈|,", "(,9)(3 4)", kinds, "645 1287")
        self.operator("('' '\\')('' '⍀')", "×∨∧", "(,9)(3 4)", "(0 1)(2 4 6 3)(0.5 2 1)", "645 1287")

    def test_long_runs(self):
        self.agree(f"""
check←{{x⊢←⍺ of ⍵ ⋄ _←'2-⍨/0,+\\x'same'x' ⋄ _←'+/x'same'⊃⌽+\\x' ⋄ _←'(3+/0,0,x)(¯3+/0,0,x)'same'(3{{⍺+⍵}}/0,0,x)(¯3{{⍺+⍵}}/0,0,x)' ⋄ _←'{{⍵≡x⌈(⊃x),¯1↓⍵}}⌈\\x'same'1' ⋄ '2≠/0,≠\\x>0'same'x>0'}}
x←0 ⋄ _←255 256 257 4095 4161 32769 70001∘.check {NUMBERS}""", 100)

    def test_windows(self):
        forms = ",('2' '¯2' '3' '¯5' '6' '11')∘.{⍺ ⍵}'/⌿'"
        self.operator(forms, "+-×⌈∨≠=<,", "(,¨3 70),(12 11)(3 6 3)", NUMBERS + OTHERS, "645 1287")

    def test_joins(self):
        kinds = ("(⍬ '' 1 'a')(⍬ '')((1 2)(,300)0.5 ⍬)((1 0)1 0)('ab' '⍺')((⊂1 2)(1 'a')5)((2 3⍴⍳6)(2 1⍴'a')(7 8))"
                 "((2 3⍴1 0)(0 3⍴'')(1 0 1))((2 0⍴0)(2 0⍴'')(2 0⍴⊂1 2))((2 2⍴1)5)((2 2 2⍴⍳8)(2 2⍴0))((0 2⍴0)(0 1⍴''))")
        self.operator("('' '/')('' '⌿')", ",⍪", "(20⍴,¨2 3 9),⊂3 4", kinds)

    def test_structure(self):
        """NumPy rearranges the places of the items, from 1; a 0 stands for the fill."""
        random = np.random.default_rng(1)
        lines = ["kinds←(0 1)(1 ¯5 99)(300 2)(1E5 3)(0.5 7)(0J1 2)'abc' 'a⍺'('ab' 'cd')",
                 "check←{s l←⍺ ⍵ ⋄ _←{x⊢←s of ⍵ ⋄ l same'((1↑0⍴x),,x)[1+i]'}¨kinds} ⋄ x←0"]
        text = lambda a: "(" + " ".join(map(str, np.ravel(a))).replace("-", "¯") + ")" if np.size(a) else "⍬"
        shapes = [(33, w) for w in (1, 2, 3, 5, 8, 16, 17, 31, 63, 64, 65)] + [(31, 4), (2, 700), (300, 2), (35, 3, 2)]
        for shape in shapes:
            places = np.arange(1, np.prod(shape) + 1).reshape(shape)
            cases = [("⍉x", places.T), ("x,x", np.concatenate((places, places), -1)),
                     ("x,[1.5]x", np.stack((places, places), 1))]
            for axis in 0, 1:
                n, k = shape[axis], f"[{axis + 1}]"
                padded = lambda before, after: np.pad(places, [(before, after) if a == axis else (0, 0) for a in range(len(shape))])
                mask, counts = random.integers(0, 2, n), random.integers(0, 4, n) * random.choice([1, 1, 1, 23], n)
                spread = random.permutation([1] * n + [0] * 3)
                cases += [(f"⌽{k}x", np.flip(places, axis)), (f"2⌽{k}x", np.roll(places, -2, axis)),
                          (f"{n + 2}↑{k}x", padded(0, 2)), (f"¯{n + 1}↑{k}x", padded(1, 0)),
                          (f"1↓{k}x", places.take(range(1, n), axis)), (f"1↑{k}x", places.take([0], axis)),
                          (f"{text(mask)}/{k}x", places.compress(mask, axis)), (f"3/{k}x", places.repeat(3, axis)),
                          (f"{text(counts)}/{k}x", places.repeat(counts, axis)),
                          (f"{text(spread)}\\{k}x", padded(1, 0).take(spread * spread.cumsum(), axis))]
            lines += [f"i←{text(made.shape)}⍴{text(made)} ⋄ {text(shape)}check'{line}'" for line, made in cases]
        self.agree("\n".join(lines), 1000)

    def test_booleans_and_counts(self):
        self.agree("""
bits←{x⊢←⍺ of ⍵ ⋄ _←'⍸x'same'0~⍨x×⍳≢x' ⋄ _←'x⊆⍳≢x'same'(2×x)⊆⍳≢x' ⋄ '(*x)(○x)(!x)'same'({*⍵}¨x)({○⍵}¨x)({!⍵}¨x)'}
x←0 ⋄ _←15 16 127 128 4096 4097 32767 32768 40000∘.bits(0 1)(0,99⍴1)(1,999⍴0)
rows←{x⊢←20 ⍺ of ⍵ ⋄ _←'∨/x'same'{∨/⍵}⍤1⊢x' ⋄ '∧/x'same'{∧/⍵}⍤1⊢x'}
x←0 ⋄ _←33 64 65 100 129 300∘.rows(0 1)(1,150⍴0)(0,150⍴1)(,0)(,1)
wider←{x⊢←⍵⍴2↓2 2,(×/⍵)⍴0 1 1 ⋄ '⍸x'same'⍸1=x'} ⋄ _←wider¨0 1 2 63 64 65 1000 40000(5 7)(0 3)
x←200 of 0 1 ⋄ _←{(⍵,'/x')same',⍉',⍵,' 200⍴x'}∘⍕¨2 7 31 32 33 64 65 200
_←{x⊢←40000 of ⍵ ⋄ '⍸x'same'∊x⍴¨⍳≢x'}¨(0 1 3)(0 0 0 0 200)
_←{x⊢←400 of ⍵ ⋄ '!x'same'{!⍵}¨x'}¨(0 1 1)(0 5)(3 12)(13 170)(2 171)(¯1 3)
_←(2 0)(5 2)(,0)(0 2)(0 ¯2)(1 0)(3 ¯2)∘.{x⊢←⍵ ⋄ l←⍕⍺ ⋄ (l,'⍕x')same'↑,/(',l,')∘⍕¨x'}(400 of ¯128 127 0 9 ¯1)(3 5 of 0 1)
""", 100)

    def test_sets(self):
        """Membership needs no positions, and small ranges, wide ones and floats have tables of their own."""
        self.agree("""
lines←('∪x' '¯0.5+∪0.5+x')('≠x' '(⍳≢x)=x⍳x')('x∊y' '(≢y)≥y⍳x')('y~x' '(~y∊x)/y')
check←{x⊢←⍺[1]+?⍵⍴⍺[2] ⋄ y⊢←⍺[1]+?300⍴⍺[2] ⋄ _←same/¨lines ⋄ _←x⊢←x,1↑x ⋄ same/¨lines}
x←y←0 ⋄ _←(0 9)(¯100 1022)(300 1023)(¯32769 1024)(0 1025)(¯5 9000)(¯2147483648 70000)(1E5 1E6)∘.check 2 17 100 5000 50000
""", 200)

    def test_scalar_shortcuts(self):
        self.agree(f"""
lines←('x*2' 'x*2+0×x')('(|x)*0.5' '{{⍵*0.5}}¨|x')('⌊x' '{{⌊⍵}}¨x')('⌈x' '{{⌈⍵}}¨x')('2⍟1⌈|x' '{{2⍟⍵}}¨1⌈|x')
x←0 ⋄ _←{{x⊢←600 of ⍵ ⋄ _←same/¨lines}}¨(0 1)(¯128 127 2)(46341 ¯2)(0.5 2.25 1)(2147483647.5 ¯7.5)(1E200 3)(0J1 2)
_←{{x⊢←⍵ ⋄ '2*x'same'{{2*⍵}}¨x'}}¨(¯1022 ¯3 0 17 1022)(1 1023)(1 1024)(¯1074 ¯1023 5)
x←70 of ¯5 0 300 ⋄ 'x∧70⍴0 1'same'x{{⍺∧⍵}}¨70⍴0 1'
x←70 of 0.3 ¯1.7 ⋄ _←{{(⍵,'x')same'{{',⍵,'⍵}}¨x'}}¨{{'*∘',(⍕⍵),'⊢'}}¨¯1+⍳17
axes←{{x⊢←2 40 3 of ⍵ ⋄ y⊢←(⍴x)[⍺]of ⍵ ⋄ k⊢←⍺ ⋄ 'x-[k]y'same'x-(k,(⍳3)~k)⍉y∘.⊣(⍴x)[(⍳3)~k]⍴0'}}
y←k←0 ⋄ _←((,¨1 2 3),(1 2)(3 1)(2 3)(3 1 2))∘.axes {NUMBERS}(0J1 1)((1 2)3)""", 100)

    def test_elementary(self):
        """An item alone gives the digits that it gives among others, in a short row or a long one."""
        numbers = "(0.5 ¯3 1E5 1E¯9)(1E17 ¯1E300 0.1)(0 1 2 0.25)(1.5 2 7 1E9)"
        lines = "'1○' '2○' '3○' '7○' '¯3○' '¯1○1⌊' '0○1⌊' '4○' '⍟1E¯300⌈|' '2⍟1E¯300⌈|' '0.3*99.5⌊|' '1.5*⍨1E200⌊|' '2*⍨1E150⌊' '0.5*⍨|'"
        self.agree(f"""
row←{{x⊢←⍺⍺ of ⍵ ⋄ x+←(≢x)⍴(?70⍴0)×0.01×70⍴x ⋄ _←{{(⍵,'x')same'{{',⍵,'⍵}}¨x'}}¨{lines}}}
x←y←0 ⋄ _←{{(⍵ row)¨{numbers}}}¨2 7 8 9 33 1000
complex←{{x⊢←⍵ of 3J4 0J1 2 0 1E200J1 ¯1J1E¯9 0.1J0.7 ⋄ y⊢←⍵ of 3J4 1J2 2 1E¯200J1 0.1J0.7
 _←{{(⍵,'x')same'{{',⍵,'⍵}}¨x'}}¨(,'|')'0.5*⍨' '3J4×' '÷∘3J4⊢' ⋄ _←{{('x',⍵,'y')same'x{{⍺',⍵,'⍵}}¨y'}}¨'÷=≠'}}
_←complex¨2 3 4 5 8 9 64 65 700
x←12 18 ¯30 ⋄ _←'∨/x'same'{{⍺∨⍵}}/x'
""", 280)

    def test_types_change_no_digit(self):
        """Numbers give the same alone as among others that bring them into a wider type."""
        self.agree("""
among←{f l r←⍵ ⋄ line←'¯1↓(x,',l,')',f,'y,',r ⋄ 11::0 ⋄ _←⍎line ⋄ line same'x{⍺',f,'⍵}¨y'}
neighbours←('1' '0.75')('1' '40000')('1' '2J1')('0.75' '1')('2J1' '1')
check←{x⊢←(200 of ⍺)×1+(∨/⍺≠⌊⍺)×?200⍴0 ⋄ y⊢←200 of ⍵ ⋄ '+-×÷*⍟○!|∨∧⌈⌊<='∘.{among ⍺,⍵}neighbours}
x←y←0 ⋄ _←(0.5 1.7 0.3)(1 2 7 11)(¯5 3 ¯2)(¯1.5 2.25)∘.check(3 5 7 ¯1 0)(0.5 3 16 2 2.5 17 ¯6)(20 31 ¯19 4)(0.7 0.1 0.9)
""", 500)

    def test_threads_change_no_answer(self):
        self.agree(f"""
with←{{_←1111⌶⍺ ⋄ ⍎⍵}} ⋄ _←1112⌶100
check←{{x⊢←1003 of ⍺ ⋄ y⊢←1003 of ⍵ ⋄ _←{{('5 with''',⍵,'''')same'1 with''',⍵,''''}}¨lines}}
lines←(,'+-×÷⌈|*⍟○<=∨'∘.{{⍵[1],⍺,⍵[2]}}'xy' 'x3' '3y'),'*⍟⌊!',¨'x'
x←y←0 ⋄ _←∘.check⍨(0 1)(¯128 127 3)(2147483647 1 2)(0.5 1E308 2)(0.5 0.25)(0J1 2)
⎕FR←1287 ⋄ _←∘.check⍨(1 2)(0.5 1E6000)
x←(99999⍴1),2147483647 ⋄ _←'4 with''x+x'''same'1 with''x+x''' ⋄ _←'4 with''x⍟⌽x'''same'1 with''x⍟⌽x'''
""", 1000)
