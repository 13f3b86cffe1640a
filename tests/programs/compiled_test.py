"""Functions that copy what they are given, change it and use it again: interpreted, translated and compiled by 400⌶ they
print the same.

`SECONDS=3600 FIRST=1000 python3 -m unittest compiled_test`, in this folder, goes on for an hour with other ones.
"""
import itertools
import re

from random_lives import ComparedLives
from random_programs import Program

PHRASES = {
    "number": [
        (6, "<small>"), (6, "<single>"), (2, "n"), (2, "i"), (2, "j"), (3, "(≢<any>)"), (2, "<variable>[<place>]"),
        (2, "(<place>⊃<variable>)"), (2, "(+/<three>)"), (6, "(<number><scalar><number>)"), (6, "<asked>")],
    "three": [
        (4, "1 2 3"), (2, "(⍳3)"), (1, "(⌽<three>)"), (3, "(<number> <number> <number>)"), (3, "(<number>,<number>,<number>)"),
        (2, "(<three><scalar><number>)"), (2, "(<three><scalar><three>)")],
    "any": [
        (16, "<variable>"), (4, "<number>"), (4, "<three>"), (4, "<called>"), (2, "(⌽<variable>)"), (1, "(3↑<any>)"), (1, "(1↓<any>)"),
        (1, "((1 2)(3 4)5)"), (2, "(<small><scalar><variable>)"), (1, "(<variable> <small>)"), (1, "(<variable>,<number>)")],
    "small": [(1, c) for c in "01123"],
    "place": [(6, "1"), (6, "2"), (4, "3"), (1, "<number>")],
    "places": [(3, "1 3"), (1, "(⍳2)"), (1, "(2,<place>)")],
    "scalar": [(4, "+"), (4, "-"), (1, "⌈"), (1, "="), (1, ">")],
    "test": [
        (2, "1"), (4, "(<number>><number>)"), (4, "(<number>=<number>)"), (1, "(<test>∧<test>)"), (1, "(<variable>≡<variable>)")],
    "part": [(2, "2↑"), (2, "1↓"), (1, "⌽"), (1, "1 0 1/"), (1, "¯1↑"), (1, ","), (1, "(OWN≡¨1)/"), (1, "<places>⌷")],
    # OWN and OTHER are variables that the function may change, and SINGLE one that is always a number.
    "assignment": [
        (8, "OWN←<any>"), (8, "OWN←<variable>"), (5, "SINGLE←<number>"), (4, "SINGLE<scalar>←<number>"),
        (8, "OWN[<place>]←<number>"), (3, "OWN[<place>]←⊂<any>"), (5, "OWN[<place>]<scalar>←<number>"),
        (3, "OWN[<places>]←<number>"), (2, "OWN[<places>]<scalar>←<number>"), (5, "(<place>⊃OWN)←<any>"),
        (1, "(<place> <place>⊃OWN)←<number>"), (2, "(<place>⊃OWN)<scalar>←<number>"), (5, "(<part>OWN)←<number>"),
        (2, "(<part>OWN)<scalar>←<number>"), (3, "OWN<scalar>←<number>"), (3, "OWN,←<number>"), (2, "OWN←OWN,<number>"),
        (2, "OWN←1↓OWN"), (4, "OWN OTHER←<any> <any>"), (2, "(OWN OTHER)←<variable> <any>"),
        (2, "OWN SINGLE←<variable> <number>"), (3, "OWN←OTHER←<any>"), (2, "OWN OTHER←OTHER OWN")],
    "line": [
        (24, "<assignment>"), (2, "<any>"), (6, "<told>"), (2, "<assignment> ⋄ <line>"), (3, "<branch>"),
        (3, ":If <test>\n<block>\n:EndIf"), (2, ":If <test>\n<block>\n:ElseIf <test>\n<block>\n:Else\n<block>\n:EndIf"),
        (4, ":For <turn> :In <three>\n<block>\n<leaving>\n<block>\n:EndFor"), (1, ":For i j :In (1 2)<variable>\n<block>\n:EndFor"),
        (1, ":While 20>n←n+1\n<block>\n<leaving>\n<block>\n:EndWhile"), (1, ":Repeat\n<block>\n<leaving>\n:Until 20<n←n+3"),
        (2, ":Select <number>\n:Case <small>\n<block>\n:CaseList 2 3\n<block>\n:Else\n<block>\n:EndSelect")],
    "block": [(3, "<line>"), (2, "<line>\n<line>")],
    "turn": [(3, "i"), (2, "j"), (1, "OWN")],
    "leaving": [(3, "<line>"), (1, ":If <test> ⋄ :Leave ⋄ :EndIf"), (1, ":If <test> ⋄ :Continue ⋄ :EndIf")],
    "branch": [
        (3, "→((20>n←n+1)∧<test>)/<label>"), (1, "→<test>/0"), (1, "→(20>n←n+1)/<label>"),
        (1, ":If 20>n←n+1 ⋄ :GoTo <label> ⋄ :EndIf"), (1, "→(20>n←n+1)/<test>⌽<label>,<label>")],
    "label": [(1, "one"), (1, "two")],
    "guard": [(1, "<test>:<any>")],
}
# What changes global variables is only interpreted: its text, whose variables it uses, and how it is called.
CHANGERS = [
    ("'r←add y' 'r←s←s+y'", "s", "asked", "(add <number>)"),
    ("'r←next' 'r←t←t+1'", "t", "asked", "next"),
    ("'{r}←put y' 'r←a←y'", "a", "called", "(put <three>)"),
    ("'{r}←turned' 'r←b←⌽b'", "b", "called", "turned"),
    ("'none' 'c[1]+←1'", "c", "told", "none"),
    ("'nothing y' 'd←3⍴y'", "d", "told", "nothing <number>"),
]
START = [
    ")CLEAR", "run←{0::⎕EN ⋄ ⍎⍵} ⋄ compile←{COMPILE}",
    "begin←{#.(s t a b c d)←1 2(1 2 3)(4 5 6)(7 8 9)(3 2 1)} ⋄ begin 0",
    *(f"_←⎕FX{text}" for text, *_ in CHANGERS)]
NAMES = ["f0", "f1", "f2", "f3"]


def quoted(line):
    return "(,'%s')" % line.replace("'", "''")


class Functions(Program):
    """Each function may call those before it, unless one of these would find its local names: only the interpreter
    shows them."""
    phrases = PHRASES
    VARIABLES = "abcd"

    def __init__(self, seed):
        super().__init__(seed)
        self.calls = [(set(used), *how) for _, used, *how in CHANGERS]

    def used(self, names):
        name = self.random.choice(names)
        if name not in self.own:
            self.outer.add(name)
        return name

    def variable(self):
        return self.used([*self.VARIABLES, *self.arguments * 4])

    def single(self):
        return self.used("stu")

    def call(self, kinds, otherwise):
        possible = [(used, text) for used, kind, text in self.calls if kind in kinds and not used & self.own]
        if not possible:
            return otherwise
        used, text = self.random.choice(possible)
        self.outer |= used
        return self.expand(text)

    def asked(self):
        return self.call(["asked"], "1")

    def called(self):
        return self.call(["called"], "1 2 3")

    def told(self):
        return self.call(["told", "called"], "1")

    def phrase(self, kind):
        text = super().phrase(kind)
        if kind in ("assignment", "turn"):
            own, other = self.random.sample(sorted(self.own & {*self.VARIABLES, "y", "r"}), 2)
            text = text.replace("OWN", own).replace("OTHER", other)
            text = text.replace("SINGLE", self.random.choice(sorted(self.own & {*"stu"})))
        return text

    def first_values(self):
        values = {"i": "0", "j": "0", "n": "0", "s": "1", "t": "2", "u": "3"}
        others = ["4 5 6", "⍳3"] + self.arguments[:1] * 4
        return [f"{name}←{values.get(name) or self.random.choice(others)}" for name in sorted(self.own - {"y"})]

    def direct(self, name):
        self.arguments = ["⍵", "⍵", "y"]
        first = ["y←⍵", *self.first_values()]
        lines = [self.phrase(self.random.choice(["assignment"] * 5 + ["guard"])) for _ in range(self.random.randrange(2, 8))]
        return "called", f"({name} <any>)", [f"{name}←{{", *first, *lines, self.phrase("any"), "}"]

    def with_header(self, name):
        form = self.random.choice(["r←F y"] * 6 + ["{r}←F y", "r←x F y", "r←F", "F y"])
        self.arguments = ["y", "x"] if "x" in form else ["y"]
        lines = "\n".join(self.phrase("line") for _ in range(self.random.randrange(2, 7))).split("\n")
        for label, at in zip(["one", "two"], self.random.sample(range(len(lines)), 2)):
            lines[at] = f"{label}:{lines[at]}"
        header = ";".join([form.replace("F", f" {name} "), *sorted(self.own - {*form})])
        call = re.sub("[xy]", "<any>", form.split("←")[-1].replace("F", f" {name} "))
        first = self.first_values() if "y" in form else ["y←1 2 3", *self.first_values()]
        return ("told", call, [header, *first, *lines]) if form == "F y" else ("called", f"({call})", [header, *first, *lines])

    def steps(self):
        """The lines of functions, each with the function's name, and those that are typed."""
        for name in NAMES:
            self.own = {*"ijnuyr", *self.random.sample("abcdst", self.random.randrange(1, 6))}
            self.outer = set()
            kind, call, lines = self.random.choice([self.direct, self.with_header, self.with_header])(name)
            yield from ((name, line) for line in lines)
            self.calls.append((self.outer, kind, call))
            self.own, self.arguments = set(), ["a"]
            for _ in range(3):
                yield "", "run'%s' ⋄ a b c d s t" % self.expand(call).replace("'", "''")


def script(steps, compile):
    lines = [line.replace("COMPILE", compile) for line in START]
    for name, group in itertools.groupby(steps, lambda step: step[0]):
        texts = [line for _, line in group]
        lines += [f"_←⎕FX{''.join(map(quoted, texts))} ⋄ _←compile'{name}'"] if name else texts
    return "\n".join([*lines, ""])


class Compiled(ComparedLives):
    ROADS = [("⍵", {"ZALVOR_RESUME": "1"}), ("⍵", {"ZALVOR_HOT": "0"}), ("2(400⌶)⍵", {})]

    def steps(self, seed):
        return list(Functions(seed).steps())

    def script(self, steps, how):
        return script(steps, how)

    def test_lives(self):
        self.compare_lives()
