"""Searches, order, key and changes in place against their plain definitions, on both sides of the sizes where the way changes."""
import itertools

import harness

# What makes n items of each kind; some kinds repeat much, some hardly.
KINDS = {
    "bits": "?⍵⍴2", "few": "¯3+?⍵⍴7", "bytes": "¯128+?⍵⍴255", "pairs": "¯300+?⍵⍴600", "wide pairs": "¯32000+?⍵⍴64000",
    "close": "100000+?⍵⍴50", "millions": "¯1E6+?⍵⍴2E6", "ends": "(¯2147483648 2147483647 0 ¯1 5)[?⍵⍴5]",
    "far": "¯2E9+2×?⍵⍴2E9", "floats": "0.25×¯20+?⍵⍴40", "letters": "'ab c'[?⍵⍴4]", "glyphs": "⎕UCS 9000+?⍵⍴99",
    "astral": "⎕UCS 70000+?⍵⍴9",
}
LISTS = {
    "words": "{'abc '[?⍵⍴4]}¨¯1+?⍵⍴16", "mixed widths": "{(⎕UCS 0 97 300 70000)[?⍵⍴4]}¨¯1+?⍵⍴5",
    "number lists": "{(0 1 ¯1 300 1)[?⍵⍴5]}¨¯1+?⍵⍴9", "far lists": "{(¯2147483648 2147483647)[?⍵⍴2]}¨¯1+?⍵⍴3",
    "texts and numbers": "('' ⍬ 'a' (,'a') (,1) 'ab')[?⍵⍴6]",
    "pages": "{(248⍴'abc'),'ab'[?⍵⍴2]}¨¯1+?⍵⍴14",
}
PRELUDE = """⎕RL←7 1
check←{⍵:checked+←1 ⋄ ⎕←'differs: ',⍺}
checked←0
"""


class SearchTest(harness.ProgramTest):
    def compare(self, cases, prelude=""):
        """Cases are (name, what is set up, line, its definition)."""
        lines = [f"{setup} ⋄ '{name}: {line.replace(chr(39), '')}' check ({line})≡{plain}" for name, setup, line, plain in cases]
        for kernels in "", "baseline":
            output = self.run_script(PRELUDE + prelude + "\n" + "\n".join(lines) + "\nchecked", "MAXWS=1G",
                                     env={"ZALVOR_KERNELS": kernels})
            self.assertEqual(output.strip(), str(len(lines)))

    def test_sets(self):
        sizes = [(0, 300), (300, 0), (8, 255), (8, 256), (9, 257), (3, 4100), (300, 16), (300, 17), (2100, 300)]
        cases = []
        for (a, b), (n, m) in itertools.product(
                [(k, k) for k in KINDS] + [("few", "pairs"), ("close", "bytes"), ("floats", "few"), ("bytes", "floats"),
                                           ("letters", "glyphs"), ("few", "bits"), ("letters", "few")], sizes):
            name = f"{n} {a}, {m} {b}"
            setup = f"⎕IO←1 ⋄ x←{{{KINDS[a]}}}{n} ⋄ y←{{{KINDS[b]}}}{m} ⋄ y←{m}⍴({m // 2}↑y),x,y ⋄ ⎕IO←{n % 2}"
            cases += [(name, setup, "x⍳y", "⎕IO++/∧\\y∘.≠x"), (name, "", "y∊x", "∨/y∘.=x"),
                      (name, "", "y~x", "(∧/y∘.≠x)/y"), (name, "", "≠x", "(⍳≢x)=⎕IO++/∧\\x∘.≠x")]
        self.compare(cases)

    def test_order(self):
        # Beside a namespace, items can only be graded by comparing them.
        prelude = "up←{¯1+1~⍨⍋#,⊂⍤¯1⊢⍵}\ndown←{¯1+1~⍨⍒#,⊂⍤¯1⊢⍵}"
        cases = []
        for (kind, make), n in itertools.product((KINDS | LISTS).items(), [2, 15, 16, 127, 128, 1023, 1024, 3000]):
            for columns in [""] + ([" 2", " 4", " 8", " 3"] if n in (128, 1024) else []):
                name, setup = f"{n}{columns} {kind}", f"x←{n}{columns}⍴{{{make}}}×/{n}{columns} ⋄ u←up x ⋄ d←down x"
                cases += [(name, setup, "⍋x", "u"), (name, "", "⍒x", "d"), (name, "", "{(⊂⍋⍵)⌷⍵}x", "(⊂u)⌷x"),
                          (name, "", "{(⊂⍒⍵)⌷⍵}x", "(⊂d)⌷x"), (name, "x←(⊂d)⌷x", "(⍋x)(⍒x)", "(up x)(down x)")]
        cases += [(kind, f"x←{{{KINDS[kind]}}}40000", "⍋x", "up x") for kind in ("wide pairs", "millions", "far")]
        cases += [("fractions", "x←5000⍴0.5-?3000⍴0", "⍒x", "down x")]
        cases += [(f"{n} {kind}", f"x←{{⍵[⍋⍵]}}{{{KINDS[kind]}}}{n} ⋄ y←x,{{{KINDS[kind]}}}37", "x⍸y", "+/y∘.≥x")
                  for kind in ("few", "far", "floats") for n in (1, 2, 7, 100)]
        self.compare(cases, prelude)

    def test_last_of_more_items_than_32_bits_count(self):
        lines = "x←(5+2*32)⍴0 ⋄ _←{(⊃⌽x)←1 ⋄ 0}0 ⋄ x⍳1"
        output = self.run_script(lines, "MAXWS=1G", env={"ZALVOR_HOT": "0"})
        self.assertEqual(output.split(), ["4294967301"])

    def test_find(self):
        cases = []
        for kind, (n, m) in itertools.product(KINDS, [(65, 3), (66, 3), (2049, 2), (2050, 2), (5000, 4), (300, 64), (300, 65)]):
            setup = f"y←{{{KINDS[kind]}}}{n} ⋄ x←¯{m}↑y ⋄ t←5 {n}⍴y"
            cases += [(f"{m} in {n} {kind}", setup, "x⍷y", f"{n}↑x∘≡¨{m},/y"),
                      (f"rows of {n} {kind}", "", f"(2 {m}⍴x)⍷t", f"5↑4 {n}⍴{n}↑x∘≡¨{m},/y")]
        self.compare(cases)

    def test_assigned_selections(self):
        """(S x)←v changes exactly the items that S shows, in the order in which it shows them."""
        inner = ["", "⌽", "⊖", "⍉", ",", "1⌽", "¯1⊖", "1↓"]
        outer = ["", "⌽", "⍉", ",", "∊", "2↑", "¯2↑", "¯1↓", "3⍴", "2 2⍴", "1⌷", "(⊂3 1)⌷", "⊃", "1 0 1⌿3↑"]
        cases = []
        for shape, kind, first, last in itertools.product(["6", "4 5", "5 4 6"], ["bits", "pairs", "floats", "letters"], inner, outer):
            select, name = last + first, f"{shape} {kind}"
            setup = f"x←y←{shape}⍴{{{KINDS[kind]}}}120 ⋄ p←{select}(⍴x)⍴⍳×/⍴x ⋄ v←(⍴p)⍴⌽,x"
            cases.append((name, setup, f"x⊣({select}x)←v", "(⍴y)⍴{a←,⍵ ⋄ a[,p]←,v ⋄ a}y"))
        self.compare(cases)

    def test_key(self):
        prelude = "groups←{u←∪⍺ ⋄ i←u⍳⍺ ⋄ v←⍵ ⋄ {(i=⍵)⌿v}¨⍳≢u}"
        cases = []
        for kind, n in itertools.product(["bits", "few", "pairs", "close", "floats", "letters"], [1, 2, 63, 64, 1100, 8191, 8192]):
            for columns in [""] + [" 2", " 8"] * (kind in ("bits", "letters") and n in (64, 8192)):
                name, setup = f"{n}{columns} {kind}", f"k←{n}{columns}⍴{{{KINDS[kind]}}}×/{n}{columns} ⋄ g←k groups⍳{n}"
                if columns == " 8" and kind == "letters" and n > 64:
                    continue
                cases += [(name, setup, "{≢⍵}⌸k", "≢¨g"), (name, "", "{⊂⍵}⌸k", "g"), (name, "", "{⍺,≢⍵}⌸k", "(∪k),⍪≢¨g"),
                          (name, f"v←?{n}⍴1000", "k{+/⍵}⌸v", "{+/v[⍵]}¨g")]
                cases += [(name, f"v←{values}", "k{⊂⍵}⌸v", "{(⊂⍵)⌷v}¨g") for values in (
                    f"?{n}⍴0", f"2|?{n}⍴2", f"?{n} 3⍴99", f"{n} 2⍴'abc'", f"{n}⍴1 'a' (2 3)", f"{n} 0⍴''")]
        self.compare(cases, prelude)

    def test_hashed_arrays_follow_their_changes(self):
        prelude = """∇ok←(make churn)n;h;p;v;i;k
h←1500⌶p←make n ⋄ ok←1
:For i :In ⍳150
v←make ?6 ⋄ k←-?5
:If 1=?3 ⋄ h↓⍨←k ⋄ p←k↓p ⋄ :Else ⋄ h⍪←v ⋄ p←p⍪v ⋄ :EndIf
:If 1=?30 ⋄ {}⎕WA ⋄ :EndIf
:If 1<?4 ⋄ v←v⍪p⍪make 3 ⋄ ok∧←((h⍳v)≡p⍳v)∧(h≡p)∧0≠1(1500⌶)h ⋄ :EndIf
:EndFor
∇"""
        makers = KINDS | LISTS | {"rising": "top+←⍵ ⋄ top+⍳⍵", "rows": "?⍵ 3⍴4", "float rows": "0.5×?⍵ 2⍴9",
                                  "widening": "?⍵⍴⌈top×←1.1", "turning nested": "(1 2 3 'a' 'bc')[?⍵⍴2+?3]"}
        self.compare([(f"{n} {kind}", "top←1", f"{{{make}}}churn {n}", "1") for kind, make in makers.items() for n in (1, 60)], prelude)

    def test_exact_lookups(self):
        cases = []
        for (kind, make), flags in itertools.product(KINDS.items(), (0, 12)):
            setup = f"⎕CT←0 ⋄ {{}}9609⌶{flags} ⋄ x←200 8⍴{{{make}}}400 ⋄ y←(⊖x)⍪x[;8?8]"
            cases += [(kind, setup, f"x({n}⌶)y", "x⍳y") for n in (9170, 9174)]
        for a, b in itertools.product(KINDS, repeat=2):
            setup = f"x←{{{KINDS[a]}}}¨99 8 ⋄ y←{{{KINDS[b]}}}¨99 8 ⋄ t←(⊃x)(99 8⍴⊃y) ⋄ s←(⌽∊x)(107 8⍴∊⌽y)"
            cases += [(f"{a}, {b}", setup, f"t({n}⌶)s", "(⊃,/⍪¨t)⍳⊃,/⍪¨s") for n in (8, 9202)]
        setup = "x←(?300⍴4)⍪⍤0⊢(1 300 7E4 0.5)[?300⍴4] ⋄ x,←('ab' '' 'a⍴' (,'a'))[?300⍴4] ⋄ y←⊖x ⋄ x←30↑x"
        self.compare(cases + [("records", setup, f"x({n}⌶)y", "x⍳y") for n in (9180, 9182, 9184)])
