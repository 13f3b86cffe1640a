"""Features that no author thought of together, at random: properties, fields and variables that are watched are assigned
through all kinds of selections, in methods, threads, held and trapped code. On each road, also in a workspace that is
saved and loaded before each line, the same happens.

`SECONDS=3600 FIRST=1000 python3 -m unittest mixtures_test`, in this folder, goes on for an hour with other ones.
"""
import re

from random_lives import ComparedLives
from random_programs import Program

PHRASES = {
    "place": [(3, "t"), (3, "u"), (2, "x"), (3, "o.v"), (2, "#.o.w"), (2, "o.w"), (2, "o.S"), (2, "#.o.P"), (2, "o.P"), (1, "o.all"), (2, "n.x"), (1, "n.o.v"), (1, "⎕IO"), (1, "⎕PATH"), (1, "v"), (1, "P")],
    "number": [(5, "1"), (5, "2"), (2, "3"), (1, "0"), (1, "¯1"), (1, "0.5")],
    "value": [
        (5, "<number>"), (3, "1 2 3"), (2, "4 5"), (1, "⍬"), (1, "'abc'"), (1, "'a'"), (2, "(1 2)'bc'"), (1, "(⊂1 2)"), (1, "(2 2⍴⍳4)"), (1, "⎕NULL"), (1, "o"), (1, "n"),
        (4, "<place>"), (2, "(<value> <value>)"), (1, "(<value>,<value>)"), (1, "(⌽<value>)"), (1, "(⊂<value>)"), (1, "(<value>+<value>)"), (2, "(<run>)"),
        (2, "(⎕FREAD 1,<number>)"), (1, "(#.e¨<value>)"), (1, "(≢⎕SI)"), (1, "(⎕TSYNC {⍵}&<value>)"), (1, "(#.g <value>)"), (1, "(<value>#.g <value>)"), (1, "#.o[<number>]")],
    "selection": [
        (3, "<place>"), (3, "<place>[<number>]"), (2, "<place>[1 2]"), (1, "<place>[]"), (1, "<place>[⊂<number>]"), (1, "<place>[1;2]"), (3, "(<number>↑<place>)"), (2, "(⊃<place>)"), (2, "(<number>⊃<place>)"),
        (1, "(1 2⊃<place>)"), (1, "(⌽<place>)"), (1, "(,<place>)"), (1, "(∊<place>)"), (1, "((0≠<place>)/<place>)"), (1, "(1 0 1/<place>)"), (1, "(<number>⌷<place>)"), (1, "(⊃¨<place>)"), (1, "(<place> <place>)"), (1, "(⊃⌽<place>)"), (1, "(2 2⍴<place>)"), (1, "#.o[<number>]")],
    "act": [
        (8, "<selection>←<value>"), (4, "<selection>+←<value>"), (3, "<selection>,←<value>"), (1, "<selection>{⍺ ⍵}←<value>"), (1, "<selection>g←<value>"), (1, "<selection>⊢←<value>"), (3, "<value>"), (2, "<run>"),
        (2, "<value>⎕FAPPEND 1"), (2, "<value>⎕FREPLACE 1,<number>"), (1, "o←⎕NEW C"), (1, "o←⎕NEW C(<value>)"), (1, "o.v←o"), (1, "⎕EX'<place>'"), (1, "÷0"), (1, "⎕SIGNAL <number>"),
        (1, "⎕FIX c"), (1, "n←⎕NS n"), (1, "n←⎕NS o"), (1, "⎕NC'<place>'"), (1, "⎕TRAP"), (1, "n.o←o"), (1, "{<place>←⍵ ⋄ <place>}<value>"), (1, "⎕FX⎕NR'saw'"), (1, "(#.e'<place>')≡#.e'<place>'")],
    "run": [(3, "#.e <text>"), (3, "#.trapped <text>"), (2, "#.held <text>"), (2, "#.within <text>"), (2, "⎕TSYNC #.e&<text>"), (2, "#.o.Do <text>"), (1, "#.each <text>"), (1, "#.looped <text>"), (1, "#.n.{⍎⍵}<text>"), (1, "#.C.Do2 <text>")],
    "typed": [(4, "<act>"), (4, "<run>"), (2, ":Trap 0 ⋄ <act> ⋄ :Else ⋄ ⎕DMX.EM ⋄ :EndTrap"), (1, ":Hold 'k' ⋄ <act> ⋄ :EndHold"), (1, ":With o ⋄ <act> ⋄ :EndWith"), (1, ":For t :In <value> ⋄ <act> ⋄ :EndFor")],
}
CLASS = [
    ":Class C", ":Field Public v←1 2 3", ":Field Public w←4 5", ":Field Public Shared all←1 2 3", ":Field items←1 2 3",
    "∇make", ":Access Public", ":Implements Constructor", "∇", "∇make1 y", ":Access Public", ":Implements Constructor", "v←y", "∇",
    "∇gone", ":Implements Destructor", "#.log,←⊂'gone'", "∇",
    "∇seen a", ":Implements Trigger w", "#.log,←⊂a.Name w", "∇",
    ":Property S", ":Access Public", "∇r←get", "r←items", "∇", "∇set a", "items←a.NewValue", "∇", ":EndProperty",
    ":Property Numbered Default P", ":Access Public", "∇r←shape", "r←⍴items", "∇", "∇r←get a", "r←items[a.Indexers]", "∇",
    "∇set a", "items[a.Indexers]←a.NewValue", "∇", ":EndProperty",
    "∇r←Do y", ":Access Public", "r←⍎y", "∇", "∇r←Do2 y", ":Access Public Shared", "r←⍎y", "∇", ":EndClass"]
START = [
    ")CLEAR", "⎕FUNTIE ⎕FNUMS ⋄ {0::⍵⎕FCREATE 1 ⋄ _←⍵⎕FERASE ⍵⎕FTIE 1 ⋄ ⍵⎕FCREATE 1}'ROAD'",
    "log←⍬ ⋄ c←" + " ".join("'" + line.replace("'", "''") + "'" for line in CLASS), "{}⎕FIX c ⋄ o←⎕NEW C ⋄ n←⎕NS'' ⋄ n.x←1 2 3 ⋄ n.o←o ⋄ t←1 2 3 ⋄ u←4 5 ⋄ x←1 2 3",
    "e←{0::⎕EN ⋄ ⍎⍵} ⋄ g←{⍺←0 ⋄ ⍺ ⍵} ⋄ each←{0::⎕EN ⋄ {⍎⍵}¨⍵ ⍵}",
    "{}⎕FX'saw a' ':Implements Trigger t,u' 'log,←⊂a.Name(⍎a.Name)'",
    "{}⎕FX'r←trapped y;⎕TRAP' '⎕TRAP←0 ''C'' ''→caught''' 'r←⍎y' '→0' 'caught:r←''caught'',⎕EN'",
    "{}⎕FX'r←held y' ':Hold ''k''' 'r←⍎y' ':End' ⋄ {}⎕FX'r←within y' ':With o' 'r←⍎y' ':End'",
    "{}⎕FX'r←looped y;i' 'r←⍬' ':For i :In ⍳3' ':Trap 0' 'r,←⊂⍎y' ':Else' 'r,←⎕EN' ':End' ':End'",
]


class Mixtures(Program):
    phrases = PHRASES

    def text(self):
        return "'%s'" % self.phrase("act").replace("'", "''")


class Mixed(ComparedLives):
    ROADS = [("general", {"ZALVOR_RESUME": "1"}), ("translated", {"ZALVOR_HOT": "0"}), ("loaded", {}), ("usual", {})]
    LINES = 10
    AT_ONCE = 50

    def steps(self, seed):
        mixtures = Mixtures(seed)
        return [mixtures.phrase("typed") for _ in range(self.LINES)]

    def script(self, steps, how):
        lines = [line for step in steps for line in [step, ")RESET", "log t u x ⋄ log←⍬"]]
        between = ["", ")SAVE between -force", ")LOAD between"] if how == "loaded" else [""]
        return "\n".join([*START, *(line for typed in lines for line in [*between, typed]), ""]).replace("ROAD", how)

    @staticmethod
    def agree(answers):
        def without_loads(text):
            return " ".join(re.sub(r"(\./)?between\.zws saved .*|\w+\.zcf", "", text or "").split())
        return ComparedLives.agree([without_loads(text) for text in answers])

    def test_lives(self):
        self.compare_lives()
