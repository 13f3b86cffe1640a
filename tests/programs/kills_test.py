"""Sessions are killed, or their disk fails, while they write one file again and again. Each later session finds the old
state or the new one, and goes on from there.

SECONDS and FIRST (random_lives.py) run more of them, or others."""
import collections
import itertools
import pathlib
import re
import tempfile
import time

from harness import PATIENCE, ProgramTest
from random_lives import lives, shortest

# Every value is another one, and tells its number: ¯1 where it is lost, ¯2 where any of it is wrong.
PRELUDE = """make←{⍵,(⊂(90×3|⍵)⍴⎕UCS 97+26|⍵),(4|⍵)⍴⊂⍵+⍳800×4|⍵}
told←{0::¯2 ⋄ ⍵≡make⊃⍵:⊃⍵ ⋄ ¯2}
count←{-/⌽2↑⎕FSIZE ⍵}
kept←{t←⍵ ⋄ {38::¯1 ⋄ told ⎕FREAD t ⍵}¨(⊃⎕FSIZE t)+¯1+⍳count t}
"""
ARRAY = {"read": "told¨v", "add": "v,←⊂make {s}", "put": "v[1+(≢v)|{a}]←⊂make {s}", "cut": "v↓⍨←(≢v)|{a}",
         "chop": "v↓⍨←-(≢v)|{a}", "tidy": "v←v"}
COMPONENTS = {"read": "kept t", "add": "_←(make {s})⎕FAPPEND t", "put": "_←(make {s})⎕FREPLACE t,(⊃⎕FSIZE t)+(count t)|{a}",
              "cut": "_←⎕FDROP t,(count t)|{a}", "chop": "_←⎕FDROP t,-(count t)|{a}", "tidy": "_←⎕FRESIZE t"}
STEPS = ["read", "add", "add", "put", "put", "put", "put", "cut", "chop", "tidy"]


def components(how, tie="⎕FTIE"):
    return {**COMPONENTS, "make": f"t←'f'(⎕FCREATE⍠{how})0 ⋄ _←(make 1)⎕FAPPEND t", "open": f"t←'f'{tie} 0"}


KINDS = {
    "variable": {**ARRAY, "make": "_←'f'⎕XT'v' ⋄ v←,⊂make 1", "open": "_←'f'⎕XT'v'"},
    "workspace": {**ARRAY, "make": "v←,⊂make 1\n)SAVE f", "open": ")LOAD f"},
    "journaled": components("1"),
    "shared": components("1", "⎕FSTIE"),
    "synced": components("('J' 3)('Z' 1)"),
    "without checksums": components("('J' 1)('C' 0)"),
    "without a journal": components("('J' 0)('C' 1)"),  # a kill may damage it; then it is repaired
}
REPAIRED = "journaled", "synced", "without a journal"
HEADER, ROUNDS = 256, 12
REPAIR = "⎕←'repair ',⍕'force' 'repair'⎕FCHK'f'"

# The first step of each round reads everything.
Round = collections.namedtuple("Round", "fault moment damage steps")


def random_round(r, kind, value):
    fault = r.choice(["", "stop", "stop", "kill"] + ["fail", "full"] * (kind != "without a journal"))
    steps = [(r.choice(STEPS), r.randrange(1000), next(value)) for _ in range(r.randrange(12))]
    damage = r.randrange(10**6), r.choice([1, 1, 600])  # where and how long
    return Round(fault, r.choice([r.randrange(1, 12), r.randrange(1, 90)]), r.choice([None, damage]), [("read", 0, 0), *steps])


def typed(kind, steps):
    for number, (what, a, s) in enumerate(steps):
        statement = KINDS[kind][what].format(a=a, s=s)
        yield f"⎕←'step {number}'"
        if what == "read":
            yield f"⎕←'has ',⍕{statement}"
        elif kind == "workspace":
            yield f"{statement} ⋄ _←0 ⎕SAVE'f' ⋄ ⎕←'did'\n)LOAD f"
        else:
            yield f"{statement} ⋄ ⎕←'did'"


def numbers_behind(word, said):
    found = re.search(word + r" ([¯\d ]*)\n", said)
    return found and tuple(int(number.replace("¯", "-")) for number in found[1].split())


def after(state, what, a, s):
    """The state that a step leaves: the numbers of the values."""
    place = a % len(state)
    return {"add": state + (s,), "put": state[:place] + (s,) + state[place + 1:], "cut": state[place:],
            "chop": state[:len(state) - place]}.get(what, state)


def follow(states, steps, said, failures=0, killed=False):
    """The states that are possible after what a session has said of its steps."""
    told = re.split(r"step \d+\n", said)[1:]
    if len(told) < len(steps) and not killed:
        raise Trouble(f"it ended: {said}")
    for number, ((what, a, s), text) in enumerate(zip(steps, told)):
        following = {after(state, what, a, s) for state in states}
        if found := numbers_behind("has", text):
            if found not in states:
                raise Trouble(f"it found {found}, not {states}")
            following = {found}
        elif "did\n" not in text:
            following |= states
            if not (killed and number == len(told) - 1):
                failures -= 1
            if failures < 0:
                raise Trouble(f"{what}: {text}")
        states = following
    return states


def ask(session, lines, answer):
    session.stdin.write("\n".join([*lines, ""]))
    session.stdin.flush()
    said = ""
    while answer not in said and (line := session.stdout.readline()):
        said += line
    return said


class Trouble(Exception):
    pass


class KillsTest(ProgramTest):
    def say(self, folder, lines, fault="", moment=0):
        """What a session says, and whether it was killed."""
        session = self.start("DEFAULT_PW=32767", cwd=folder, env={"ZALVOR_FAULT": f"{fault}:{moment}"} if fault else None)
        return session.communicate("\n".join(lines) + "\n", timeout=PATIENCE)[0], session.returncode < 0

    def say_until_killed(self, folder, lines, moment):
        with self.start("DEFAULT_PW=32767", cwd=folder) as session:  # hundreds of them would keep too many files open
            said = ask(session, [*lines, "⍞"], "has")
            time.sleep(moment / 5000)
            session.kill()
            return said + session.stdout.read(), True

    def repaired(self, folder, states, moment, one_byte):
        """What a repair leaves: no value that was replaced, unless it says so. One that is stopped can be done again."""
        earlier = self.say(folder, [REPAIR], "stop", moment)[0] if one_byte else ""
        said, _ = self.say(folder, [REPAIR, PRELUDE, "t←'f'⎕FTIE 0 ⋄ ⎕←'first ',⍕⊃⎕FSIZE t ⋄ ⎕←'has ',⍕kept t"])
        doubtful, first, found = (numbers_behind(word, earlier + said) for word in ("repair", "first", "has"))
        if found and "sync" in earlier:  # the file was whole by then, and nobody was told
            return {found}
        for state in states if found and doubtful is not None else []:
            changed = {first[0] + i: now for i, (before, now) in enumerate(zip(state, found)) if before != now}
            told = all(now == -1 or number in doubtful for number, now in changed.items())
            if len(found) == len(state) and told and (not one_byte or len({*changed, *doubtful}) < 2):
                return {found}
        raise Trouble(f"the repair left {found}, not {states}: {said}")

    def live(self, kind, rounds):
        with tempfile.TemporaryDirectory(dir=self.folder) as folder:
            self.say(folder, [PRELUDE, KINDS[kind]["make"]])
            path, states, killed = pathlib.Path(folder, "f.zcf"), {(1,)}, False
            beside = kind == "shared" and self.start("DEFAULT_PW=32767", cwd=folder)  # it has the file tied all the time
            if beside:
                ask(beside, [PRELUDE, KINDS[kind]["open"], "⎕←'tied'"], "tied\n")
            for number, (fault, moment, damage, steps) in enumerate(rounds):
                if damage and not killed and kind in REPAIRED:
                    data, (place, length) = bytearray(path.read_bytes()), damage
                    place = HEADER + place % (len(data) - HEADER)
                    data[place:place + length] = bytes(byte ^ 1 << place % 8 for byte in data[place:place + length])
                    path.write_bytes(data)
                    states = self.repaired(folder, states, moment, length == 1)
                elif killed and kind == "without a journal":
                    states = self.repaired(folder, states, moment, False)
                lines = [PRELUDE, *[KINDS[kind]["open"]] * 2, *typed(kind, steps)]  # the first one may fail, too
                if fault == "kill":
                    said, killed = self.say_until_killed(folder, lines, moment)
                else:
                    said, killed = self.say(folder, lines, fault, moment)
                states = follow(states, steps, said, {"fail": 1, "full": len(steps)}.get(fault, 0), killed)
                if beside:
                    steps = [("read", 0, 0), ("put", moment, 10000 + number), ("add", 0, 20000 + number), ("read", 0, 0)]
                    states = follow(states, steps, ask(beside, [*typed(kind, steps), "⎕←'ready'"], "ready\n"))
            if beside:
                beside.communicate(timeout=PATIENCE)

    def trouble(self, kind, rounds):
        try:
            self.live(kind, rounds)
        except Trouble as trouble:
            return trouble

    def test_everything_goes_on(self):
        for number, r in lives():
            kind, value = list(KINDS)[number % len(KINDS)], itertools.count(2)
            rounds = [random_round(r, kind, value) for _ in range(ROUNDS)]
            if trouble := self.trouble(kind, rounds):
                rounds = shortest(rounds, lambda fewer: self.trouble(kind, fewer))
                trouble = self.trouble(kind, rounds) or trouble
                self.fail("\n".join(map(str, [f"life {number}, {kind}: {trouble}", *rounds])))
