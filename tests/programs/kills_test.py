"""Sessions are killed, or their disk fails, while they write one file again and again. Each later session finds the old
state or the new one, and goes on from there.

SECONDS and FIRST (random_lives.py) run more of them, or others."""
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
FAULTS = "stop", "fail", "full"  # of ZALVOR_FAULT; "kill" comes after some time
HEADER, ROUNDS = 256, 12
REPAIR = "⎕←'damaged',⍕'force' 'repair'⎕FCHK'f'"


def after(state, what, a, s):
    """The state that a step leaves: the numbers of the values."""
    place = a % len(state)
    return {"add": state + (s,), "put": state[:place] + (s,) + state[place + 1:], "cut": state[place:],
            "chop": state[:len(state) - place]}.get(what, state)


def with_one_lost(states):
    return states | {state[:i] + (-1,) + state[i + 1:] for state in states for i in range(len(state))}


def follow(states, steps, said, failures, killed):
    """The states that are possible after what a session has said of its steps."""
    told = re.split(r"step \d+\n", said)[1:]
    if len(told) < len(steps) and not killed:
        raise AssertionError(f"it ended: {said}")
    for number, ((what, a, s), text) in enumerate(zip(steps, told)):
        following = {after(state, what, a, s) for state in states}
        if found := re.search(r"has ([¯\d ]*)\n", text):
            found = tuple(int(word.replace("¯", "-")) for word in found[1].split())
            if found not in states:
                raise AssertionError(f"it found {found}, not {states}")
            following = {found}
        elif "did\n" not in text:
            following |= states
            if not (killed and number == len(told) - 1):
                failures -= 1
            if failures < 0:
                raise AssertionError(f"{what}: {text}")
        states = following
    return states


class KillsTest(ProgramTest):
    def session(self, folder, kind, steps, fault, moment):
        """What a session says, and whether it was killed."""
        lines = [PRELUDE, *[KINDS[kind]["open"]] * 2]  # the first may fail, too
        for number, (what, a, s) in enumerate(steps):
            statement = KINDS[kind][what].format(a=a, s=s)
            lines.append(f"⎕←'step {number}'")
            if what == "read":
                lines.append(f"⎕←'has ',⍕{statement}")
            elif kind == "workspace":
                lines.append(f"{statement} ⋄ _←0 ⎕SAVE'f' ⋄ ⎕←'did'\n)LOAD f")
            else:
                lines.append(f"{statement} ⋄ ⎕←'did'")
        session = self.start("DEFAULT_PW=32767", cwd=folder, env={"ZALVOR_FAULT": f"{fault}:{moment}"} if fault in FAULTS else {})
        if fault != "kill":
            return session.communicate("\n".join(lines) + "\n", timeout=PATIENCE)[0], session.returncode < 0
        session.stdin.write("\n".join(lines) + "\n⍞\n")
        session.stdin.flush()
        said = ""
        while "has" not in said and (line := session.stdout.readline()):
            said += line
        time.sleep(moment / 5000)
        session.kill()
        return said + session.stdout.read(), True

    def trouble(self, kind, rounds):
        """What went wrong in a life, if anything did."""
        with tempfile.TemporaryDirectory(dir=self.folder) as folder:
            self.start(cwd=folder).communicate(f"{PRELUDE}{KINDS[kind]['make']}\n", timeout=PATIENCE)
            states, killed = {(1,)}, False
            for number, (fault, moment, byte, steps) in enumerate(rounds):
                repair = killed and kind == "without a journal"
                if byte and not killed and "'C' 0" not in KINDS[kind]["make"] and "FCREATE" in KINDS[kind]["make"]:
                    repair = True
                    path = pathlib.Path(folder, "f.zcf")
                    data = bytearray(path.read_bytes())
                    data[HEADER + byte % (len(data) - HEADER)] ^= 1 << byte % 8
                    path.write_bytes(data)
                if repair:  # one that is stopped can be done again
                    states = with_one_lost(states)
                    self.start(cwd=folder, env={"ZALVOR_FAULT": f"stop:{moment}"}).communicate(REPAIR + "\n", timeout=PATIENCE)
                    if "damaged\n" not in (said := self.start(cwd=folder).communicate(REPAIR + "\n", timeout=PATIENCE)[0]):
                        return f"round {number}: the repair said {said}"
                said, killed = self.session(folder, kind, steps, fault, moment)
                try:
                    states = follow(states, steps, said, {"fail": 1, "full": len(steps)}.get(fault, 0), killed)
                except AssertionError as error:
                    return f"round {number}: {error}"
        return None

    def test_everything_goes_on(self):
        for number, r in lives():
            kind = list(KINDS)[number % len(KINDS)]
            value = itertools.count(2)
            rounds = []
            for _ in range(ROUNDS):
                steps = [("read", 0, 0)] + [(r.choice(STEPS), r.randrange(1000), next(value)) for _ in range(r.randrange(12))]
                fault = r.choice(["", "stop", "stop", "kill"] + ["fail", "full"] * (kind != "without a journal"))
                rounds.append((fault, r.choice([r.randrange(1, 12), r.randrange(1, 90)]), r.choice([0, r.randrange(1, 10**6)]), steps))
            if trouble := self.trouble(kind, rounds):
                rounds = shortest(rounds, lambda fewer: self.trouble(kind, fewer))
                trouble = self.trouble(kind, rounds) or trouble
                self.fail(f"life {number}, {kind}: {trouble}\n" + "\n".join(map(str, rounds)))
