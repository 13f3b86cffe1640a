"""Functions that operators and trains derive from others, at random: on each road they print the same, and leave nothing
in memory, though errors, branches and missing results break them off.

`SECONDS=3600 FIRST=1000 python3 -m unittest derived_test`, in this folder, goes on for an hour with other ones.
"""
from random_lives import ComparedLives
from random_programs import Program

PHRASES = {
    "function": [(4, "<defined>"), (1, "<primitive>"), (8, "<derived>")],
    "defined": [(1, name) for name in [
        "pair", "both", "kept", "twos", "shy", "fails", "caught", "down", "line", "asks", "leaves", "{⍵ 1}", "{⍺←1 ⋄ ⍺+⍵}", "{⍵}"]],
    "primitive": [(1, c) for c in "+-×÷⌈,⍴⊂⊃≢⌽⊢⊣⍳↑≡∊"],
    # The first ones make the inner functions, too.
    "derived": [
        (4, "<function>¨"), (4, "<function>⍤0"), (2, "<function>⍤1"), (1, "<function>⍤¯1"), (1, "<function>⍤0 1"), (1, "<function>⍤99"),
        (2, "<function>⍨"), (1, "<function>⍣0"), (2, "<function>⍣2"), (1, "<function>⍣ends"), (2, "<function>@1"), (1, "<function>@(1 3)"),
        (1, "<function>@kept"), (1, "<function>@(2∘≡¨)"), (2, "<function>/"), (1, "<function>⌿"), (1, "<function>\\"), (1, "2<function>/"),
        (2, "<function>⌸"), (1, "<function>⌺2"), (2, "∘.<function>"), (1, "(2∘<function>)"), (1, "(<function>∘2)"), (2, "<function> twice"),
        (1, "<function> each"), (1, "<function> guarded"), (1, "{<function> ⍵}"), (1, "{⍺←2 ⋄ ⍺ <function> ⍵}"), (1, "{0::⎕EN ⋄ <function> ⍵}"),
        (3, "<function>.<function>"), (2, "<function>∘<function>"), (2, "<function>⍤<function>"), (2, "<function>⍥<function>"),
        (3, "(<function> <function>)"), (3, "(<function> <function> <function>)"), (2, "(1 2 <function> <function>)")],
    "argument": [
        (2, "2"), (1, "3"), (4, "1 2 3"), (2, "(⍳5)"), (2, "(2 2⍴⍳4)"), (1, "⍬"), (1, "(0 2⍴0)"), (1, "'abc'"), (2, "(1 2)(2 3)"),
        (1, "(⊂1 2)"), (1, "((1 2)3'ab')"), (1, "0.5 2"), (1, "(2 1 2⍴⍳4)"), (1, "(,2)")],
    "applied": [(3, "(<function>)<argument>"), (2, "<argument>(<function>)<argument>")],
    "typed": [(4, "<applied>"), (2, "z←<applied>"), (1, "⎕←<applied>"), (4, "run'<applied>'"), (1, "run'z←<applied>'"),
              (1, ":For i :In ⍳3 ⋄ :Trap 0 ⋄ <applied> ⋄ :EndTrap ⋄ :EndFor"),
              (1, ":For i :In ⍳40 ⋄ :Trap 0 ⋄ z←<applied> ⋄ :EndTrap ⋄ :EndFor ⋄ z")],
}
START = [
    ")CLEAR", "turns←0 ⋄ ends←{#.turns←#.turns+1 ⋄ (#.turns>20)∨0=2|#.turns} ⋄ run←{0::⎕EN ⋄ ⍎⍵}",
    "pair←{⍺←0 ⋄ ⍺ ⍵} ⋄ kept←{k←⍵ ⋄ k} ⋄ fails←{2≡⍵:÷0 ⋄ ⍵} ⋄ caught←{11::'caught' ⋄ fails ⍵} ⋄ shy←{k←⍵}",
    "twice←{⍺⍺ ⍺⍺ ⍵} ⋄ each←{⍺←⊢ ⋄ ⍺ ⍺⍺¨⍵} ⋄ guarded←{⍺←⊢ ⋄ 0::⎕EN ⋄ ⍺ ⍺⍺ ⍵} ⋄ down←{1 2 3∊⍨⊂⍵:∇ ⍵-1 ⋄ ⍵}",
    "_←⎕FX'r←{x}both y' 'r←y 1' ⋄ _←⎕FX'r←twos y' '→(2≢y)/0' 'r←y' ⋄ _←⎕FX'r←{x}line y;i' 'r←y' ':For i :In ⍳2' 'r←r,i' ':EndFor'",
    "_←⎕FX'{r}←asks y' 'r←y ⋄ :If 3≡y ⋄ →0 ⋄ :EndIf' 'r←⊂r' ⋄ _←⎕FX'r←leaves y' 'r←y' ':If 3≡y' '→' ':EndIf'",
]


class Derivations(Program):
    phrases = PHRASES

    def line(self):
        line = self.phrase("typed")
        return "run'%s'" % line[4:-1].replace("'", "''") if line.startswith("run") else line


class Derived(ComparedLives):
    ROADS = [("", {"ZALVOR_RESUME": "1"}), ("", {"ZALVOR_HOT": "0"}), ("", {"ZALVOR_COMPILE": "7"}), ("", {})]
    LINES = 12

    def steps(self, seed):
        derivations = Derivations(seed)
        return [derivations.line() + after for _ in range(self.LINES) for after in derivations.random.choices(["", "\n≢⎕SI", "\n)RESET"])]

    def script(self, steps, how):
        return "\n".join([*START, *steps, ""])

    def test_lives(self):
        self.compare_lives()
