"""People who mend, rename, copy, save and load namespaces while calls of theirs have stopped. A small model knows what each
name stands for: the session lives on, what was fixed is in force, and a stopped call keeps its local names.

`SECONDS=3600 FIRST=1000 python3 -m unittest mending_lives_test`, in this folder, goes on for an hour with other ones."""
import copy
import itertools
import random

from harness import DUMP_SETTING, PATIENCE, ProgramTest
from random_lives import lives, shortest

SPACES = "S", "T"
NAMES = "a", "b", "c", "In.a", "In.b", "In.c"
TEXTS = {  # of what a name may stand for. Each has a number of its own; functions answer it to 0
    "variable": "{name}←{n}",
    "short": "{name}←{{{n}}}",
    "derived": "{name}←{{{n}}}¨",
    "direct": "{name}←{{|0≡⍵:{n}|{gives}|r←÷#.on|#.look {n}|}}",
    "traditional": "∇ r←{name} x{own}|r←{n}|→(x≡0)/0|{gives}|{calls}|r←÷#.on|r←#.look {n}|∇"}
STOPPING = "direct", "traditional"
SETTING = "Editor\\InitFullScriptNormal=0"  # the keys EP and FX fix functions alone, S1 and S2 the whole script
START = [
    "see←{0=n←⌊⎕NC⊂⍵:n ⋄ n=3:(⍎⍵)0 ⋄ ⍎⍵}",
    "look←{⍵⊣⎕←'told',∊' ',¨⍕¨⍵,see¨%s}" % " ".join(f"'{space}.{name}'" for space in SPACES for name in NAMES),
    "put←{(3 ⍵)(2024⌶)⍺} ⋄ key←{(4 ⍵)(2024⌶)⍺} ⋄ notes←'told notes'"]


class Thing:
    """What a name stands for. A function that can stop gives its local names values, may call another one, fails unless #.on
    is 1, and looks at all names."""
    def __init__(self, r, numbers, name, kinds):
        self.kind, self.number, self.own, self.calls = r.choice(kinds), next(numbers), {}, ""
        if self.kind in STOPPING:
            others = [name[:-1] + letter for letter in "abc" if letter != name[-1]]
            for other in r.sample(others, r.randrange(3)):
                has_value = self.kind == "direct" or r.random() < 0.7
                self.own[other] = Thing(r, numbers, other, ["variable", "short"]) if has_value else None
            if self.kind == "traditional":
                self.calls = r.choice(["", *others])

    def text(self, name):
        gives = " ⋄ ".join(thing.text(own) for own, thing in self.own.items() if thing)
        return TEXTS[self.kind].format(
            name=name[-1], n=self.number, own="".join(f";{own[-1]}" for own in self.own), gives=gives or "⍝ gives",
            calls=f"r←{self.calls[-1]} x-1" if self.calls else "⍝ calls")


class Space(dict):
    """What the names in a namespace stand for, what its text says, and where that lies."""
    def __init__(self, file=""):
        super().__init__()
        self.script, self.text, self.file = {}, "", file


class Call:
    def __init__(self, space, name, function, depth, caller=None):
        self.space, self.name, self.function, self.depth, self.caller = space, name, function, depth, caller
        self.own, self.has_called = dict(function.own), False


def shown(space, name, calls):
    return next((call.own[name] for call in reversed(calls) if call.space is space and name in call.own), space.get(name))


def copied(space, calls, file=""):
    fresh = Space(file)
    fresh.script, fresh.text = space.script, space.text
    fresh.update((name, thing) for name in NAMES if (thing := shown(space, name, calls)))
    return fresh


def closing(name):
    """His text of a namespace, which gets another one now."""
    return f"'#.{name}'#.key'QT'\n"


class Life:
    def __init__(self):
        self.spaces, self.calls, self.saved, self.files = {}, [], None, {}
        self.typed, self.told, self.numbers = [*START], [], itertools.count(1)

    def look(self, number):
        things = [shown(self.spaces.get(space, {}), name, self.calls) for space in SPACES for name in NAMES]
        self.told.append(" ".join(["told", str(number), *(str(thing.number if thing else 0) for thing in things)]))

    def go_on(self, on):
        """Until a call stops, or all that the user's line has called have ended."""
        while self.calls:
            call = self.calls[-1]
            if not call.has_called:
                thing = call.function.calls and shown(call.space, call.function.calls, self.calls)
                if thing is None:
                    return
                call.has_called = True
                if thing and thing.kind in STOPPING and call.depth > 1:
                    self.calls.append(Call(call.space, call.function.calls, thing, call.depth - 1, call))
                    continue
            if not on:
                return
            self.look(call.function.number)
            self.calls.pop()
            if not call.caller:
                return

    def new_text(self, r, name, space):
        script = dict(space.script)
        for changed in r.sample(NAMES, r.randrange(1, 5)):
            script.pop(changed, None)
            if r.random() < 0.9:  # what has stopped stays of its kind
                kinds = [call.function.kind for call in self.calls if call.space is space and call.name == changed]
                script[changed] = Thing(r, self.numbers, changed, kinds or ["variable", "derived", "traditional", *STOPPING])
        outer, inner = ("|".join(["", *(thing.text(at) for at, thing in script.items() if ("." in at) == within)])
                        for within in (False, True))
        text = f":Namespace {name}{outer}|:Namespace In{inner}|:EndNamespace|:EndNamespace"
        return script, "'%s'" % text.replace("|", "' '")

    def fix(self, space, script, text, whole):
        """Only the functions, or the whole script: then he looks, and leaves all that has stopped."""
        if whole:
            space.clear()
        fixed = {name: thing for name, thing in script.items() if whole or thing.kind in STOPPING}
        space.update(fixed)
        space.script, space.text = script, text
        self.files[space.file] = text
        calls, waiting = [call for call in self.calls if call.space is space], [call.caller for call in self.calls]
        if whole and calls:
            self.look(0)
            self.calls.clear()
            return "\n#.look 0\n)RESET"
        for call in calls:
            if call.name in fixed and call not in waiting:  # it goes on in the new text
                call.function = fixed[call.name]
                for own in call.function.own if call.function.kind == "traditional" else []:
                    call.own.setdefault(own, shown(space, own, self.calls[:self.calls.index(call) + 1]))
        # Who has hidden a function by mistake takes its name out of the header.
        calls = [call for call in calls if call.function.kind == "traditional"]
        headers = {own for call in calls for own in fixed.get(call.name, call.function).own if own in call.own}
        hidden = {name for name in fixed if name not in headers and not shown(space, name, self.calls)}
        for call in calls:
            call.own = {own: thing for own, thing in call.own.items() if thing or own not in hidden}
        return ""

    # What he does: each answers what he types, or nothing where it can't be done.

    def call(self, r):
        space, name, depth = r.choice(SPACES), r.choice(NAMES), r.randrange(1, 4)
        function = shown(self.spaces.get(space, {}), name, self.calls)
        if not function or function.kind not in STOPPING:
            return None
        if function.kind == "direct" and any(call.function.number == function.number for call in self.calls[-1:]):
            return None  # it wouldn't see the names of its earlier call
        self.calls.append(Call(self.spaces[space], name, function, depth))
        self.go_on(False)
        return f"#.on←0 ⋄ {{}}#.{space}.{name} {depth}"

    def resume(self, _):
        self.go_on(True)
        return "#.on←1 ⋄ →⎕LC"

    def end(self, _):
        """The newest call, not the one that waits for it."""
        if not self.calls:
            return None
        call = self.calls.pop()
        if call.caller and call.function.kind == "direct":  # it has no result then
            call.caller.has_called = False
        elif call.caller:
            self.go_on(False)
        return "#.on←0 ⋄ →0"

    def leave(self, _):
        while self.calls and self.calls.pop().caller:
            pass
        return "→"

    def mend(self, r):
        """In the editor, where the text may stay open, changed or not. Another name in its first line makes another space."""
        name, new_name, key = r.choice(SPACES), r.choice(SPACES), r.choice(["EP", "EP", "EP", "FX", "FX", "S1", "S2", ""])
        space, is_new = self.spaces.get(name), new_name != name
        if space is None or is_new and new_name in self.spaces or space.file and self.files[space.file] != space.text:
            return None  # a question would come first
        script, text = self.new_text(r, new_name, space)
        typed = f"'#.{name}'#.put {text} ⋄ '#.{name}'#.key'{key}'"
        if not key:
            return typed
        if is_new:
            self.spaces[new_name] = Space(space.file)
        return typed + self.fix(self.spaces[new_name], script, text, is_new or key in ("S1", "S2"))

    def write(self, r):
        """A new text, or others have changed it."""
        name = r.choice(SPACES)
        space = self.spaces.setdefault(name, Space(r.choice([f"{name}.apln", ""])))
        script, text = self.new_text(r, name, space)
        afterwards = self.fix(space, script, text, True)
        if not space.file:
            return f"{{}}2#.⎕FIX {text}{afterwards}"
        return closing(name) + f"{{}}(⊂{text})⎕NPUT'{space.file}'1 ⋄ {{}}2#.⎕FIX'file://{space.file}'{afterwards}"

    def set_stop(self, r):
        function = f"'#.{r.choice(SPACES)}.{r.choice(NAMES)}'"
        return f"1 ⎕STOP{function} ⋄ ⍬ ⎕STOP{function}"

    def take_notes(self, _):
        self.told.append("told notes")
        return "⊃3(2024⌶)'#.notes' ⋄ '#.notes'#.key'QT'"

    def copy(self, r):
        source, target = r.sample(SPACES, 2)
        if source not in self.spaces:
            return None
        self.spaces[target] = copied(self.spaces[source], self.calls)
        return closing(target) + f"#.{target}←#.⎕NS #.{source}"

    def save(self, _):
        self.saved = copy.deepcopy((self.spaces, self.calls))
        return ")SAVE w -force"

    def load(self, _):
        if not self.saved:
            return None
        self.spaces, self.calls = copy.deepcopy(self.saved)
        return ")LOAD w"

    def bring(self, r):
        name = r.choice(SPACES)
        if not self.saved or name not in self.saved[0]:
            return None
        spaces, calls = copy.deepcopy(self.saved)
        self.spaces[name] = copied(spaces[name], calls if self.calls else [], spaces[name].file)  # )COPY looks behind local names
        return closing(name) + (f"'{name}'#.⎕CY'w'" if self.calls else f")COPY w {name}")


ACTS = {Life.call: 6, Life.mend: 8, Life.resume: 2, Life.end: 1, Life.leave: 1, Life.write: 1, Life.set_stop: 1,
        Life.take_notes: 1, Life.copy: 1, Life.save: 1, Life.load: 1, Life.bring: 1}


def random_steps(r):
    return [(act, r.random()) for act in [Life.write, *r.choices([*ACTS], ACTS.values(), k=24)]]


class Mending(ProgramTest):
    def trouble(self, steps):
        """Empty when all is well."""
        life = Life()
        for act, seed in steps:
            if line := act(life, random.Random(seed)):
                life.typed += [line, "#.look 0"]
                life.look(0)
        session = self.start("DEFAULT_PW=32767", SETTING, DUMP_SETTING)
        said, _ = session.communicate("\n".join([*life.typed, ""]), timeout=PATIENCE)
        if session.returncode == 0 and life.told == [line.strip() for line in said.splitlines() if "told" in line]:
            return ""
        return "\n".join([*life.typed, "must tell:", *life.told, "says:", said])

    def test_lives(self):
        for number, r in lives(20):
            steps = random_steps(r)
            if self.trouble(steps):
                self.fail(f"life {number}, {SETTING}\n{self.trouble(shortest(steps, self.trouble))}")
