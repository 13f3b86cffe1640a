"""Which statements run, when functions jump and fail within nested structures: a small model says it, and the program
must agree on every road, also where it stops at each line. Now and then nothing takes an error. Then the user lets the
function go on there or a line below, or jumps to another line, sometimes after he has fixed the function again.

`PROGRAMS=20000 FIRST=1000 python3 -m unittest jumps_test`, in this folder, runs more of them, or others.
"""
import os
import random

from harness import ProgramTest

FIRST, COUNT = int(os.environ.get("FIRST", 0)), int(os.environ.get("PROGRAMS", 1000))
MARK = "program number "
MOST_STEPS = 3000
ERRORS = [11, 5, 3]
CLAUSES = ("case", "else if", "else")
# What happens by chance, in both worlds, is in a list of bits; after its end all is 0.
PRELUDE = ["id←0 ⋄ (n1 n2)←⎕NS¨⍬ ⍬ ⋄ n1.id←1 ⋄ n2.id←2",
           "{}⎕FX'r←next' 'r←⊃bits' 'bits↓⍨←1'",
           "{}⎕FX'y fail n' '⎕SIGNAL y/n'",
           "{}⎕FX'r←test n' '⎕SIGNAL next/n' 'r←next'"]


class Statement:
    def __init__(self, kind, structure=None, **more):
        self.kind, self.structure, self.label, self.target = kind, structure, None, None
        self.__dict__.update(more)

    def text(self):
        depth = self.structure.depth if self.structure else 0
        return {
            "log": lambda: f"#.log,←{self.place}+1000×id",
            "jump": lambda: f"{self.how}#.next/{self.target.label}",
            "exit": lambda: "→#.next/0",
            "fail": lambda: f"#.next #.fail {self.number}",
            "call": lambda: f"#.f{self.function}",
            "leave": lambda: ":Leave", "continue": lambda: ":Continue", "return": lambda: ":Return",
            "for": lambda: f":For i{depth} :In ⍳{self.passes}",
            "while": lambda: ":While #.next", "repeat": lambda: ":Repeat", "until": lambda: ":Until ~#.next",
            "if": lambda: f":If {self.condition()}", "else if": lambda: f":ElseIf {self.condition()}",
            "else": lambda: ":Else",
            "select": lambda: ":Select #.next+#.next", "case": lambda: f":Case {self.value}",
            "trap": lambda: f":Trap {' '.join(map(str, self.numbers))}",
            "hold": lambda: f":Hold '{self.token}'", "with": lambda: f":With #.n{self.space}",
            "end": lambda: ":End"}[self.kind]()

    def condition(self):
        return f"#.test {self.fails}" if self.fails else "#.next"


class Structure:
    def __init__(self, kind, depth):
        self.kind, self.depth, self.clauses, self.first, self.last = kind, depth, [], None, None

    def holds(self, place):
        return self.first.place < place <= self.last.place

    def clause_after(self, statement):
        return next((c for c in self.clauses if c.place > statement.place), None)


class Function:
    def __init__(self, choose, number):
        self.choose, self.number, self.statements, self.labelled = choose, number, [], []
        self.block(1, [], 4)
        line, self.comment, self.comment_lines = 0, 1, 1
        for place, statement in enumerate(self.statements):
            statement.place = place
            is_behind_clause = place > 0 and self.statements[place - 1].kind in CLAUSES
            statement.begins_line = place == 0 or statement.label is not None or \
                choose.random() < (0.5 if is_behind_clause else 0.85)
            line += statement.begins_line
            statement.line = line
            if statement.kind == "jump":
                statement.target = choose.choice(self.labelled)

    def add(self, kind, structure=None, **more):
        self.statements.append(Statement(kind, structure, **more))
        return self.statements[-1]

    def maybe_label(self, chance=0.5):
        if self.choose.random() < chance:
            self.labelled.append(self.add("log"))
            self.labelled[-1].label = f"L{len(self.labelled)}"

    def block(self, depth, loops, most):
        self.maybe_label(1 if depth == 1 else 0.5)
        for _ in range(self.choose.randint(1, most)):
            if depth < 5 and self.choose.random() < 0.5:
                self.structure(depth, loops)
            else:
                self.simple(loops)
            self.maybe_label()

    def simple(self, loops):
        kinds = {"log": 10, "jump": 7, "fail": 5, "call": 2 * (self.number < 2), "leave": bool(loops),
                 "continue": bool(loops), "return": 0.3, "exit": 0.3}
        kind = self.choose.choices(list(kinds), list(kinds.values()))[0]
        self.add(kind, loop=loops[-1] if loops else None, number=self.choose.choice(ERRORS), function=self.number + 1,
                 how=self.choose.choice(["→", "→", ":GoTo "]))

    def structure(self, depth, loops):
        choose = self.choose
        kinds = {"for": 3, "while": 2, "repeat": 1, "if": 4, "select": 2, "trap": 5, "hold": 3, "with": 3}
        kind = choose.choices(list(kinds), list(kinds.values()))[0]
        s = Structure(kind, depth)
        inner = loops + [s] if kind in ("for", "while", "repeat") else loops
        s.first = self.add(kind, s, passes=choose.choice([0, 1, 2, 2, 3]), token=choose.choice("ab"),
                           numbers=choose.choice([[0], [11], [5], [11, 5], [3]]), space=choose.choice([1, 2]),
                           fails=choose.choice([0, 0, 0, 11, 5]))
        if kind != "select":
            self.block(depth + 1, inner, 2)

        def clause(kind, value=None):
            s.clauses.append(self.add(kind, s, value=value, fails=choose.choice([0, 0, 0, 11, 5])))
            self.block(depth + 1, inner, 2)

        if kind == "select":
            for _ in range(choose.randint(1, 2)):
                clause("case", choose.randrange(3))
        if kind == "if" and choose.random() < 0.4:
            clause("else if")
        if kind == "trap" and choose.random() < 0.3:
            clause("case", choose.choice(ERRORS))
        if kind == "hold" or (kind in ("if", "select", "trap") and choose.random() < 0.5):
            clause("else")
        s.last = self.add("until" if kind == "repeat" else "end", s)

    def text(self):
        lines = [f"f{self.number};i1;i2;i3;i4"]
        for statement in self.statements:
            if statement.begins_line:
                lines.append((f"{statement.label}:" if statement.label else "") + statement.text())
            else:
                lines[-1] += " ⋄ " + statement.text()
        lines[self.comment:self.comment] = ["⍝"] * self.comment_lines
        return "{}#.⎕FX" + " ".join("'" + line.replace("'", "''") + "'" for line in lines)


class TooLong(Exception):
    pass


class AplError(Exception):
    def __init__(self, number):
        super().__init__(number)
        self.number = number


class Kept:
    """What a structure keeps while the call is in it."""
    def __init__(self, structure, kind, **more):
        self.structure, self.kind, self.depth, self.has_ended = structure, kind, structure.depth, False
        self.__dict__.update(more)


class Trap:
    def __init__(self, statement):
        self.structure, self.depth, self.numbers = statement.structure, statement.structure.depth, statement.numbers
        self.has_caught = self.is_left = False

    def takes(self, number):
        return not (self.has_caught or self.is_left) and (0 in self.numbers or number in self.numbers)


class Call:
    def __init__(self, program, function):
        self.program, self.function, self.statements = program, function, function.statements
        self.kept, self.traps = [], []  # the outermost first
        self.entered = None  # a clause that runs, though the one above would end there

    def run(self):
        place = 0
        while place is not None and place < len(self.statements):
            self.program.count_step()
            self.at = place
            try:
                place = self.step(self.statements[place], place + 1)
            except AplError as error:
                if any(trap.takes(error.number) for call in self.program.calls for trap in call.traps):
                    place = self.catch(error)
                else:
                    place = self.program.go_on(self, self.at)
        self.leave(0)

    def step(self, at, following):
        program, s = self.program, at.structure
        entered, self.entered = self.entered, None
        if at == entered:
            return self.choose_condition(at) if s.kind == "if" else self.choose_clause(at)
        if at.kind == "log":
            program.log.append(at.place + 1000 * program.space)
        elif at.kind == "jump":
            return self.jump(at.target.place) if program.chance() else following
        elif at.kind == "exit":
            return None if program.chance() else following
        elif at.kind == "return":
            return None
        elif at.kind == "fail":
            if program.chance():
                raise AplError(at.number)
        elif at.kind == "call":
            program.call(at.function)
        elif at.kind in ("leave", "continue"):
            return self.end_pass(at.loop, leaves=at.kind == "leave")
        elif at.kind == "for":
            if at.passes == 0:
                return s.last.place + 1
            self.keep(s, "loop", to_come=at.passes - 1)
        elif at.kind == "while":
            return following if program.chance() else s.last.place + 1
        elif at.kind == "until":
            return s.first.place + 1 if program.chance() else following
        elif at.kind == "if":
            return self.choose_condition(at)
        elif at.kind == "select":
            self.keep(s, "value", value=program.chance() + program.chance())
            return self.choose_clause(s.clauses[0])
        elif at.kind == "trap":
            self.end_traps(s.depth)
            self.traps.append(Trap(at))
        elif at.kind == "hold":
            hold = self.keep(s, "hold", token=None)
            if at.token in program.tokens:
                return s.clauses[0].place + 1
            program.tokens.add(at.token)
            hold.token = at.token
        elif at.kind == "with":
            self.keep(s, "with", outer_space=program.space)
            program.space = at.space
        elif at.kind == "end" and s.kind == "for":
            return self.next_pass(s)
        elif at.kind == "end" and s.kind == "while":
            return s.first.place
        elif at.kind != "repeat":  # the end of it or of a clause
            if s.kind != "if":
                self.end(s)
            return s.last.place + 1
        return following

    # Structures.

    def keep(self, s, kind, **more):
        self.leave(s.depth)
        self.kept.append(Kept(s, kind, **more))
        return self.kept[-1]

    def leave(self, depth):
        while self.kept and self.kept[-1].depth >= depth:
            self.end_effect(self.kept.pop())

    def end_effect(self, gone):  # once
        if gone.kind == "with" and not gone.has_ended:
            self.program.space = gone.outer_space
        elif gone.kind == "hold" and not gone.has_ended:
            self.program.tokens.discard(gone.token)
        gone.has_ended = True

    def innermost(self, depth, kind):  # a jump may have led from one to another of that depth
        self.leave(depth + 1)
        return self.kept[-1] if self.kept and (self.kept[-1].depth, self.kept[-1].kind) == (depth, kind) else None

    def end_traps(self, depth):
        self.traps = [trap for trap in self.traps if trap.depth < depth]

    def end(self, s):
        self.leave(s.depth)
        if s.kind == "trap":
            self.end_traps(s.depth)

    def next_pass(self, s):
        loop = self.innermost(s.depth, "loop")
        if loop and loop.to_come > 0:
            loop.to_come -= 1
            return s.first.place + 1
        if loop:
            self.leave(s.depth)
        return s.last.place + 1

    def end_pass(self, loop, leaves):
        self.leave(loop.depth + (not leaves))
        self.end_traps(loop.depth)
        if leaves:
            return loop.last.place + 1
        return self.next_pass(loop) if loop.kind == "for" else (loop.first if loop.kind == "while" else loop.last).place

    def choose_clause(self, clause):
        s = clause.structure
        while clause and clause.kind == "case":
            selected = self.innermost(s.depth, "value")
            if selected and selected.value == clause.value:
                return clause.place + 1
            clause = s.clause_after(clause)
        if clause:
            return clause.place + 1
        self.end(s)
        return s.last.place + 1

    def choose_condition(self, at):
        while at and at.kind != "else" and not self.test(at):
            at = at.structure.clause_after(at)
        return at.place + 1 if at else self.statements[self.at].structure.last.place + 1

    def test(self, condition):
        self.at = condition.place
        if condition.fails and self.program.chance():
            raise AplError(condition.fails)
        return self.program.chance()

    # Jumps and errors.

    def begin_line_again(self, failed_at):
        first = self.statements[self.jump(failed_at)]
        if first.kind in CLAUSES and failed_at < first.structure.last.place:
            self.entered = first
        return first.place

    def leave_line_out(self, failed_at):
        place = failed_at + 1
        while place < len(self.statements) and not self.statements[place].begins_line:
            place += 1
        if place == len(self.statements):
            return place
        failed, following = self.statements[failed_at], self.statements[self.jump(place)]
        if following.kind == "else if" and failed.structure and failed.structure.clause_after(failed) == following:
            self.entered = following  # the condition above it has failed
        return place

    def jump(self, place):
        """What the line doesn't lie in is left. But for :With and :Hold it waits for a jump that leads back."""
        while not self.statements[place].begins_line:
            place -= 1
        for gone in reversed(self.kept):
            if not gone.structure.holds(place):
                self.end_effect(gone)
        for trap in self.traps:
            trap.is_left = not trap.structure.holds(place)
        return place

    def catch(self, error):
        trap = next((trap for trap in reversed(self.traps) if trap.takes(error.number)), None)
        if not trap:
            self.leave(0)
            raise error
        s = trap.structure
        self.leave(s.depth)
        self.end_traps(s.depth + 1)
        if not s.clauses:
            self.end_traps(s.depth)
            return s.last.place + 1
        trap.has_caught = True
        self.keep(s, "value", value=error.number)
        return self.choose_clause(s.clauses[0])


class JumpProgram:
    def __init__(self, seed):
        self.choose = random.Random(seed)
        self.functions = [Function(self.choose, number) for number in range(3)]
        self.bits = [self.choose.randrange(2) for _ in range(60)]
        self.typed = [f"'{MARK}{seed}'", "log←⍬ ⋄ bits←" + " ".join(map(str, self.bits)),
                      *(function.text() for function in self.functions), "f0"]
        self.log, self.tokens, self.space, self.calls, self.steps = [], set(), 0, [], 0
        self.call(0)
        self.typed.append("⎕←'says',log,¯1,id,≢⎕TRAP")
        self.answer = "says " + " ".join(map(str, self.log)) + " ¯1 0 0"

    def chance(self):
        return self.bits.pop(0) if self.bits else 0

    def count_step(self):
        self.steps += 1
        if self.steps > MOST_STEPS:
            raise TooLong

    def call(self, number):  # in the function's own space
        outer_space, self.space = self.space, 0
        self.calls.append(Call(self, self.functions[number]))
        try:
            self.calls[-1].run()
        finally:
            self.calls.pop()
            self.space = outer_space

    def go_on(self, call, failed_at):
        way = self.choose.random()
        if way < 0.5:
            self.typed += [call.function.text()] * (way < 0.2) + ["→⎕LC" if way < 0.3 else "→⎕LC+1"]
            return call.begin_line_again(failed_at) if way < 0.3 else call.leave_line_out(failed_at)
        return self.go_on_elsewhere(call, failed_at)

    def go_on_elsewhere(self, call, failed_at):
        if self.choose.random() < 0.5:
            call.function.comment = self.choose.randint(1, call.statements[-1].line)
            call.function.comment_lines = self.choose.randint(1, 4)
            self.typed.append(call.function.text())
        lines = [s for s in call.statements if s.begins_line and s.kind not in CLAUSES]
        near = [s for s in lines if abs(s.place - failed_at) < 4]
        to = self.choose.choice(near or lines)
        comment_lines = call.function.comment_lines if to.line >= call.function.comment else 0
        self.typed.append(f"→{to.line + comment_lines}")
        return call.jump(to.place)


def programs():
    for seed in range(FIRST, FIRST + COUNT):
        try:
            yield JumpProgram(seed)
        except TooLong:
            pass


class Jumps(ProgramTest):
    def compare(self, **env):
        expected = list(programs())
        typed = PRELUDE + [line for program in expected for line in program.typed]
        output, _ = self.start("DEFAULT_PW=32767", env=env).communicate("\n".join(typed) + "\n", timeout=1200)
        answers = output.split(MARK)[1:]
        differing = ["\n".join(program.typed + [program.answer, answer]) for program, answer in zip(expected, answers)
                     if program.answer not in answer]
        self.assertEqual(len(differing), 0, min(differing, key=len, default=""))
        self.assertEqual(len(answers), len(expected))
        self.assertGreater(len(expected), COUNT // 2)

    def test_as_users_run_them(self):
        self.compare()

    def test_translated_at_once(self):
        self.compare(ZALVOR_HOT="0")

    def test_without_shortcuts(self):
        self.compare(ZALVOR_RESUME="1")

    def test_step_by_step(self):
        self.compare(ZALVOR_STEP="1")
