"""Features that no author has thought of together: properties, fields and watched variables are assigned through all kinds
of selections, by methods, threads, and code that is trapped or held, while classes and functions are defined anew. On
each road the same happens, also if the workspace is saved and loaded in the middle.

`SECONDS=3600 FIRST=1000 python3 -m unittest mixtures_test`, in this folder, goes on for an hour with other ones.
"""
import re

from random_lives import ComparedLives
from random_programs import Program

CLASS = """:Class C
:Field Public v←1 2 3
:Field Public w←4 5
:Field Public Shared all←1 2 3
:Field items←1 2 3
∇make
:Access Public
:Implements Constructor
∇
∇make1 y
:Access Public
:Implements Constructor
v←y
∇
∇gone
:Implements Destructor
#.log,←⊂'gone'
∇
∇seen a
:Implements Trigger w
#.log,←⊂a.Name w
∇
:Property S
:Access Public
∇r←get
r←items
∇
∇set a
items←a.NewValue
∇
:EndProperty
:Property Numbered Default P
:Access Public
∇r←shape
r←⍴items
∇
∇r←get a
r←items[a.Indexers]
∇
∇set a
items[a.Indexers]←a.NewValue
∇
:EndProperty
∇r←Do y
:Access Public
r←⍎y
∇
∇r←Shared y
:Access Public Shared
r←⍎y
∇
:EndClass"""
DERIVED = """:Class D : C
:Field Public v←7 8 9
∇seen a
:Implements Trigger v
#.log,←⊂a.Name v
∇
:Property S
:Access Public
∇r←get
r←⌽⎕BASE.S
∇
∇set a
⎕BASE.S←⌽a.NewValue
∇
:EndProperty
∇r←Base y
:Access Public
r←⎕BASE.Do y
∇
:EndClass"""


def quoted(text):
    return "'%s'" % text.replace("'", "''")


def fix(function, lines):
    return "{}" + function + " ".join(map(quoted, lines))


START = [
    ")CLEAR", "⎕FUNTIE ⎕FNUMS ⋄ {0::⍵⎕FCREATE 1 ⋄ _←⍵⎕FERASE ⍵⎕FTIE 1 ⋄ ⍵⎕FCREATE 1}'ROAD'",
    "log←⍬", fix("⎕FIX ", CLASS.split("\n")), fix("⎕FIX ", DERIVED.split("\n")), "o←⎕NEW C ⋄ d←⎕NEW D ⋄ os←⎕NEW¨C D",
    "n←⎕NS'' ⋄ n.x←1 2 3 ⋄ n.o←o ⋄ t←1 2 3 ⋄ u←4 5 ⋄ x←1 2 3 ⋄ e←{0::⎕EN ⋄ ⍎⍵} ⋄ g←{⍺←0 ⋄ ⍺ ⍵} ⋄ each←{0::⎕EN ⋄ {⍎⍵}¨⍵ ⍵}",
    fix("⎕FX", ["saw a", ":Implements Trigger t,u", "log,←⊂a.Name(⍎a.Name)"]),
    fix("⎕FX", ["r←trapped y;⎕TRAP", "⎕TRAP←0 'C' '→caught'", "r←⍎y", "→0", "caught:r←'caught',⎕EN"]),
    fix("⎕FX", ["r←held y", ":Hold 'k',⍕⎕TID", "r←⍎y", ":End"]), fix("⎕FX", ["r←within y", ":With o", "r←⍎y", ":End"]),
    fix("⎕FX", ["r←looped y;i", "r←⍬", ":For i :In ⍳3", ":Trap 0", "r,←⊂⍎y", ":Else", "r,←⎕EN", ":End", ":End"]),
    fix("⎕FX", ["r←local y;t;u;x", "t←u←x←1 2 3", "r←⍎y", "r←r t u x"])]
LOOK = "#.log(e¨'t' 'u' 'x' 'n.x' 'o.(v w S P)' 'd.(v w S P)' 'os.(v w)') ⋄ #.log←⍬"

# The phrases of a kind stand between commas, those of the first list come up more often.
PHRASES = {
    "place": ("t,u,o.v,o.w,o.S,o.P,#.o.P,n.x,d.v,d.P,os.v", "x,#.t,##.t,v,P,o.all,n.o.v,d.S,os.w,os.P,os.S,(⊃os).P,os[2].w,(n os).x,⎕IO,⎕PATH"),
    "number": ("1,2,3", "0,¯1,0.5"),
    "code": ("e,saw,held,n,o", ""),
    "value": (
        "<number>,1 2 3,<place>,<place>", "4 5,⍬,'a','abc',(1 2)'bc',(⊂1 2),(2 2⍴⍳4),⎕NULL,o,n,os,(⎕NEW D),(⎕OR'<code>'),(≢⎕SI),(⎕SRC C),#.o[<number>],"
        "(<value> <value>),(<value>+<value>),(<value>≡<value>),(<value>⍳<value>),(⌽<value>),(⊂<value>),(+/<value>),({⍺ ⍵}⌸<value>),(<value>@1⊢<value>),"
        "(<run>),(⎕FREAD 1 <number>),(#.e¨<value>),(⎕TSYNC{⍵}&<value>),(<value>#.g <value>),(⎕JSON <value>),(⍕<value>)"),
    "selection": (
        "<place>,<place>[<number>],(<number>↑<place>),(⊃<place>),(<number>⊃<place>)", "#.o[<number>],<place>[1 2],<place>[],<place>[⊂<number>],<place>[1;2],(1 2⊃<place>),"
        "(⌽<place>),(∊<place>),((0≠<place>)/<place>),(1 0 1/<place>),(<number>⌷<place>),(⊃¨<place>),(<place> <place>),(⊃⌽<place>),(2 2⍴<place>)"),
    "act": (
        "<selection>←<value>,<selection>←<value>,<selection>+←<value>,<selection>⍪←<value>,<value>,<run>", "<selection>{⍺ ⍵}←<value>,<selection>⊢←<value>,{<place>←⍵ ⋄ <place>}<value>,"
        "<value>⎕FAPPEND 1,<value>⎕FREPLACE 1 <number>,o←⎕NEW C(<value>),o.v←o,n.o←o,os←⎕NEW¨C D,n←⎕NS n,n←⎕NS o,<code>←<value>,⎕EX'<place>',⎕EX'<code>',⎕NC'<place>',"
        "÷0,⎕SIGNAL <number>,⎕TRAP,⎕FIX ⎕SRC C,⎕FIX ⎕SRC D,⎕FX ⎕NR'saw',⎕FX ⎕NR'held',2(400⌶)'<code>',⎕TPUT <number>,0 ⎕TGET <number>"),
    "run": (
        "#.e <text>,#.trapped <text>,#.held <text>,#.within <text>,⎕TSYNC #.e&<text>,#.o.Do <text>",
        "#.each <text>,#.looped <text>,#.local <text>,⎕TSYNC #.local&<text>,#.n.{⍎⍵}<text>,#.C.Shared <text>,#.d.Do <text>,#.d.Base <text>"),
    "typed": ("<act>,<run>", ":Trap 0 ⋄ <act> ⋄ :Else ⋄ ⎕DMX.EM ⋄ :EndTrap,:Hold 'k' ⋄ <act> ⋄ :EndHold,:With o ⋄ <act> ⋄ :EndWith,:For t :In <value> ⋄ <act> ⋄ :EndFor"),
}


class Mixtures(Program):
    phrases = {kind: [(weight, phrase) for weight, row in zip((3, 1), rows) for phrase in row.split(",") if phrase]
               for kind, rows in PHRASES.items()}

    def text(self):
        return quoted(self.phrase("act"))


class Mixed(ComparedLives):
    ROADS = [("general", {"ZALVOR_RESUME": "1"}), ("translated", {"ZALVOR_HOT": "0"}), ("loaded", {}), ("usual", {})]
    LINES = 10

    def steps(self, seed):
        mixtures = Mixtures(seed)
        return [mixtures.phrase("typed") for _ in range(self.LINES)]

    def script(self, steps, how):
        typed = [line for step in steps for line in (step, ")RESET", LOOK)]
        if how == "loaded":
            typed.insert(len(typed) // 2, ")SAVE between -force\n)LOAD between")
        return "\n".join([*START, *typed, ""]).replace("ROAD", how)

    @staticmethod
    def agree(answers):
        return ComparedLives.agree([
            " ".join(re.sub(r"(\./)?between\.zws saved .*|\w+\.zcf", "", answer or "").split()) for answer in answers])

    def test_mixtures(self):
        self.compare_lives(10)
