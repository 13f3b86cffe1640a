"""No answer depends on the road taken: random programs print the same with every shortcut as with none.

PROGRAMS=5000 FIRST=1000 runs more of them, or others.
"""
import difflib
import os
import re

from harness import PATIENCE, ProgramTest
from random_operations import PRELUDE, Comparisons
from random_programs import ClosedProgram, Expressions, Program, Scopes

FIRST, COUNT = int(os.environ.get("FIRST", 0)), int(os.environ.get("PROGRAMS", 300))
MARK = "program number "


def difference(general, short):
    return "\n".join(list(difflib.unified_diff(general.split("\n"), short.split("\n"), n=2, lineterm=""))[2:16])


def without_threads(text):
    """When another thread gets its turn is not promised, and differs where steps or a slow machine take time."""
    return text.replace("&", "⍨")


class Roads(ProgramTest):
    def outputs(self, programs, **env):
        typed = "".join(f"'{MARK}{seed}'\n{text}\n" for seed, text in programs)
        session = self.start("MAXWS=256M", "DEFAULT_PW=200", env=env)
        output, _ = session.communicate(typed, timeout=1200)
        return output.split(MARK)[1:]

    def compare(self, count, kind=Program, change=str, **env):
        programs = [(seed, change(kind(seed).text())) for seed in range(FIRST, FIRST + count)]
        self.same(programs, self.outputs(programs, ZALVOR_RESUME="1"), self.outputs(programs, **env))

    def compare_compiled(self, count, **env):
        programs = [(seed, ClosedProgram(seed).text()) for seed in range(FIRST, FIRST + count)]
        plain, compiled = ([(seed, text.replace("COMPILE", how)) for seed, text in programs] for how in ("⊢", "2(400⌶)"))
        self.same(programs, self.outputs(plain, ZALVOR_RESUME="1"), self.outputs(compiled, **env))

    def test_step_by_step(self):
        """Each line that is typed goes step by step through all that it calls, as in a tracer. Steps pass a stop by,
        and levels that somebody looks at stay on the stack until they end, in spite of ∇: so ⎕SIGNAL finds another
        caller there, and their instances end later."""
        def without_looks_at_the_stack(text):
            lines = [line for line in without_threads(text).split("\n") if "⎕STOP" not in line]
            text = re.sub(r"≢?⎕(X?SI|LC)\b", "5", "\n".join(lines))
            return text.replace("⎕SIGNAL 11", "÷0").replace("#.log,←n", "{}n")

        self.compare(COUNT, change=without_looks_at_the_stack, ZALVOR_STEP="1")

    def same(self, programs, expected, got):
        differing = [(seed, difference(general, short))
                     for (seed, _), general, short in zip(programs, expected, got) if general != short]
        self.assertFalse(len(differing), "".join(f"\nprogram {seed}:\n{text}" for seed, text in differing[:5]))
        self.assertGreaterEqual(len(got), len(programs), got[-1])

    def test_as_users_run_it(self):
        self.compare(COUNT)

    def test_everything_translated_at_once(self):
        self.compare(COUNT, ZALVOR_HOT="0")

    def test_arrays_of_all_types(self):
        self.compare(COUNT, Expressions, ZALVOR_HOT="0")

    def test_names_that_others_have_too(self):
        for env in {}, {"ZALVOR_HOT": "0"}:
            self.compare(COUNT, Scopes, **env)

    def compare_operations(self, first, **env):
        lines = (line for seed in range(first, first + COUNT) for line in Comparisons(seed).lines())
        *differences, answered = self.run_script("\n".join([PRELUDE, *lines, "answered"]), "MAXWS=256M", env=env,
                                                 timeout=PATIENCE + 10 * COUNT).splitlines()
        self.assertEqual(len(differences), 0, "\n" + "\n".join(differences[:25]))
        self.assertGreater(int(answered), 200 * COUNT)  # of some 900; the others are errors

    def test_operations(self):
        """Operators, searches and selections do what they stand for, with data of all types."""
        self.compare_operations(FIRST)

    def test_operations_translated_at_once(self):
        self.compare_operations(FIRST + COUNT, ZALVOR_HOT="0")

    def test_loaded_before_each_line(self):
        """All goes on in a workspace that has been saved and loaded, whatever is suspended there."""
        def without_loads(outputs):
            return [re.sub(r"(?m)^ *(\./)?between\.zws saved .*\n|^ +", "", text) for text in outputs]

        programs = [(seed, without_threads(Program(seed).text())) for seed in range(FIRST, FIRST + COUNT // 30)]
        loaded = [(seed, text.replace("\n", "\n)SAVE between -force\n)LOAD between\n")) for seed, text in programs]
        self.same(programs, *(without_loads(self.outputs(typed)) for typed in (programs, loaded)))

    def test_compiled(self):
        self.compare_compiled(COUNT)

    def test_ticks_behind_last_statements(self):
        """Another thread's turn may come as a function ends that had nothing left to do."""
        calls = ["{⍵=0:#.wrong+←1}i", "{0::#.wrong+←1}i", "0{⍺←#.wrong+←1}i"]
        run = " ".join(f"'{line}'" for line in ["run n;i", ":For i :In ⍳n", *calls, ":EndFor"])
        output = self.run_script(f"wrong←0 ⋄ {{}}⎕FX {run}\nrun 1000000 ⋄ wrong", env={"ZALVOR_TICK": "0.00001"})
        self.assertEqual(output.strip(), "0")

    def test_a_line_of_very_many_statements(self):
        session = self.start()
        output, _ = session.communicate("x←0" + " ⋄ x←x+1" * 20000 + "\nx\n", timeout=PATIENCE)
        self.assertIn("20000", output)

    def test_while_the_heap_moves(self):
        self.compare(COUNT // 20, change=without_threads, ZALVOR_HOT="0", ZALVOR_STRESS="3")
        self.compare(COUNT // 60, Expressions, ZALVOR_HOT="0", ZALVOR_STRESS="3")
        self.compare(COUNT // 100, Scopes, without_threads, ZALVOR_HOT="0", ZALVOR_STRESS="3")
        self.compare_compiled(COUNT // 20, ZALVOR_STRESS="3")
