"""Methods, fields, properties and new instances, next to the same work in this Python; and among many other instances."""
import measure
from measure import fix
from types import SimpleNamespace

N, MADE = 200000, 20000

SCRIPT = [":Class C", ":Field Public f←0",
          "∇Make x", ":Access Public", ":Implements Constructor", "f←x", "∇",
          "∇r←Inc x", ":Access Public", "r←x+1", "∇",
          ":Property P", ":Access Public", "∇r←Get", "r←f", "∇", ":EndProperty", ":EndClass"]


def loop(name, statement):
    return fix(f"r←{name} n;x;j", "r←0 ⋄ x←⎕NEW C 0", ":For j :In ⍳n", statement, ":EndFor")


SETUP = "\n".join(["⎕FIX " + " ".join(f"(,'{line}')" for line in SCRIPT),
                   loop("calls", "r←x.Inc r"), loop("updates", "x.f←x.f+1"), loop("reads", "r←x.P"),
                   loop("instances", "x←⎕NEW C j"), loop("records", "x←⎕NS'' ⋄ x.a←j ⋄ x.b←r")])


class C:
    def __init__(self, x):
        self.f = x

    def inc(self, x):
        return x + 1

    @property
    def p(self):
        return self.f


def calls():
    r, x = 0, C(0)
    for _ in range(N):
        r = x.inc(r)


def updates():
    x = C(0)
    for _ in range(N):
        x.f = x.f + 1


def reads():
    x = C(0)
    for _ in range(N):
        r = x.p


def instances():
    for j in range(MADE):
        x = C(j)


def records():
    for j in range(MADE):
        x = SimpleNamespace()
        x.a, x.b = j, 0


USES = [(f"calls {N}", calls), (f"updates {N}", updates), (f"reads {N}", reads)]
MAKING = [(f"instances {MADE}", instances), (f"records {MADE}", records)]
measure.beside_python(SETUP, USES, "Python", aim=2)
measure.beside_python(SETUP, MAKING, "Python", aim=3)

LINES = [line for line, _ in measure.chosen(USES + MAKING)]
crowded = measure.apl(SETUP + "\nothers←{⎕NEW C ⍵}¨⍳50000", LINES)
for line, among_many, alone in zip(LINES, crowded, measure.apl(SETUP, LINES)):
    measure.show(line + ", among 50000 instances", among_many, alone, "alone", aim=1.5)
