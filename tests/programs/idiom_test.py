"""An idiom changes no answer, no error and no caret: the same session is typed with idioms and without."""
import harness

VALUES = [
    "5", "0", "1", "¯1", "2.5", "'a'", "' '", "⍬", "''", ",3", ",' '", ",1", "3 1 2", "1 1 0 1", "1 1 1", "0.5 ¯0.5 1.5 2.4999 1E300",
    "'  a b '", "'   '", "'⍴ ⍳ '", "⎕UCS 32 70000 32", "2 3⍴⍳6", "3 2⍴5 6 1 2 5 0", "3 4⍴' a b    c   '", "2 2 2⍴'a  b  c '", "1 1⍴' '",
    "3 9⍴1 1 1 1 1 1 1 1 1 1 0", "0 3⍴' '", "3 0⍴' '", "2 0⍴0", "1 1 1 1⍴7", "⊂1 2", "1 'a'", "(1 2)(3 4)", "('ab' 'c')(1 'e')",
    "('ab' 1)('cd' 2)('e' 3)", "(1 'a')(2 'b')", "(1 'a')(2 'b' 3)", "0⍴⊂1 2", "0⍴⊂'a' 1", "2 2⍴'ab' 1", "(2 3⍴1)5 ⍬", "#", "# #", "⎕NULL",
    "1 ⎕NULL", "⊂# #", "300⍴0 1 1", "300⍴9 ¯3 4", "1 2J3",
]
LEFT = ["1 0 1", "0 0 0", "1", "0", "2", "3 1 1", "¯1 1", "0 9", "1.5", "'a'", "⍬", "2 2⍴1 2", "(,1)(,2)", "#", "2 3⍴4 5 6 1 2 3", "1 4⍴' a b'"]
# Where P is the phrase.
PLACES = [
    "Px", "1Px", "x Px", "-Px", "f Px", "n Px", "n P1+x", "(P)x", "g←P ⋄ g x", "P¨x", "P/x", "P⍨x", "x P.+x", "P[1]x", "P⍣2⊢x", "⊢∘Px", "⊢op Px",
    "P f x", "P{⍵}x", "P y←x", "P y,←x", "P x[]", "P x x", "P 1/x", "P 2∘×x", "P 1⍨x", "P+/x", "P⍎'x'", "P⍎''", "P{}x", "P u", "P÷0", "P#.x",
    "#.Px", "(Py)←9 ⋄ y", "(P1↓y)←9 ⋄ y", "{P⍵}x", "{a←P⍵}x", "{P a←⍵ ⋄ 0}x", "{⊃P⍵:1 ⋄ 0}x", "x[Px]", "(+)Px", "+∘1Px", "(1 0 1)Px",
    "1 0 1{⍺P⍵}x", "+{⍺⍺ P⍵}x", "⎕CR'g'⊣g←{P⍵}", "(x P⊢)x", "PPx",
]


class IdiomTest(harness.ProgramTest):
    def setUp(self):
        super().setUp()
        self.phrases = [text.strip() for text in self.run_script("⎕←↑2031⌶1").splitlines()]
        self.assertEqual(len(self.phrases), 53)
        self.phrases = [text for text in self.phrases if text != "*○" and not text.endswith("←")]

    def compare(self, lines):
        typed = "\n".join(["show←{(⍴⍵)(≡⍵)(' '≡⊃⊃0⍴⊂⍵)⍵⊣⎕ML←1}", *lines, "'end'", ""])
        short, plain = (self.start("DEFAULT_PW=32767", env=env).communicate(typed, timeout=harness.PATIENCE)[0].split("⍞")
                        for env in ({}, {"ZALVOR_RESUME": "1"}))
        self.assertTrue(short[-1].strip().endswith("end"), short[-1])
        differences = [f"{a}\nis as written\n{b}" for a, b in zip(short, plain) if a != b]
        self.assertFalse(differences, "\n".join(differences[:20]))

    def typed(self, line):
        return "'⍞" + line.replace("'", "''") + "'\n" + line + "\n)RESET"

    def test_a_switch_makes_leading_blanks_count_in_floats(self):
        self.assertEqual(self.run_script("z←9608⌶1 ⋄ 181⌶(+/∧\\' '=2 40⍴'  a')"), "645\n")

    def test_arguments(self):
        self.compare([self.typed(f"⎕ML←{level} ⋄ ⎕IO←{level % 2} ⋄ show {phrase}⊢{value}")
                      for level in (1, 2) for phrase in self.phrases for value in VALUES])

    def test_left_arguments(self):
        self.compare([self.typed(f"⎕IO←{origin} ⋄ show ({left}){phrase}⊢{value}") for origin in (0, 1) for left in LEFT
                      for phrase in ("/⍳", "/⍳⍴", "⊃¨⊂", "{(↓⍺)⍳↓⍵}", "{⍵[⍋⍵]}") for value in VALUES[:40] + ["3"]])

    def test_places(self):
        setup = ["f←{⍵}", "op←{⍺⍺ ⍵⍵ ⍵}", "{}⎕FX'r←n' 'r←1 0 1'"]
        self.compare(setup + [self.typed(f"y←x←{value} ⋄ {place.replace('P', f' {phrase} ')}")
                              for value in ("3 1 2", "3", "' a'") for phrase in self.phrases for place in PLACES])
