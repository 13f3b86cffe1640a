"""No argument breaks a service of ⌶. The services are found by asking for every number, so new ones join by themselves.

./test runs this with the sanitizers too."""
import concurrent.futures
import os
import subprocess

from harness import PATIENCE, PROGRAM, ProgramTest

ARGUMENTS = """0 | 1 | 2 | ¯1 | 7 | 0.5 | 2147483647 | ¯2147483648 | 1E18 | 1E308 | 1J2 | {⎕FR←1287 ⋄ ÷⍵}3 | ⍬ | ,1 | 1 0 1 1
    3 1 2 | 1000 ¯1000 | 2E9 2E9 | 0.5 1E300 ¯2 | 70⍴1 0 | 1E5+⍳8 | 8⍴1 0 | 8 8⍴1E5
    2 2⍴⍳4 | 0 3⍴0 | 3 0⍴1 | 1E9 1E9 0⍴0 | 2 2 2⍴1 0 | '' | 'a' | 'name'
    'é⍳😀' | 2 3⍴'ab' | 1 'a' | ⊂1 2 | 0⍴⊂'' | 'ab' 'cd' | (1 2)(3 4) | (1 2 3)'a'⍬ | ⊂⊂,⊂⍬ | # | ⎕NS¨⍬ ⍬ | ⎕NULL | ⎕OR'name'"""
ARGUMENTS = [text.strip() for line in ARGUMENTS.splitlines() for text in line.split("|")]

ENDS_THE_PROCESS = 1300
TYPES_LINES = 1051  # which then run, and fail
SIGNALS_INTERNAL_ERROR = {801, 1301, 5201}

# A number has no service when it is refused at the same place as 0 or 9999.
FIND_SERVICES = """
refusal←{0::⎕DMX.(EN InternalLocation) ⋄ ⍬⊣(⍵⌶)1 1 1⍴⊂⊂⍬}
⎕←⍸~(refusal¨⍳65536)∊refusal¨0 9999
"""


def sweep(number):
    """Arguments are made anew for each call, since a service may change them; so may it the flags of trapping."""
    texts = " ".join("(,'" + text.replace("'", "''") + "')" for text in ARGUMENTS)
    return f"""
name←{{⍵}} ⋄ texts←{texts}
try←{{99::⎕←'internal error:'⍵ ⋄ 0::0 ⋄ r←⍎⍵ ⋄ r←600⌶2 ⋄ 0}}
{{}}try¨'({number}⌶)'∘,¨texts
monadic←{{2 16::1 ⋄ 0::∨/'I-Beam function'⍷⎕DMX.Message ⋄ 0⊣0({number}⌶)⍵}}0
{{}}(texts/⍨~monadic)∘.{{try'(',⍺,')({number}⌶)',⍵}}texts
⎕←'swept',0<⎕WA
"""


class Sweep(ProgramTest):
    def outcome(self, number):
        folder = self.folder / str(number)
        folder.mkdir()
        (folder / "sweep.apl").write_text(sweep(number), encoding="utf-8")
        try:
            run = subprocess.run([PROGRAM, "MAXWS=16M", "MAXDIZODUVS=0", "-script", "sweep.apl"], cwd=folder, timeout=PATIENCE,
                                 stdin=subprocess.DEVNULL, stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                                 encoding="utf-8", errors="replace")
        except subprocess.TimeoutExpired:
            return "no end"
        internal = "internal error:" in run.stdout and number not in SIGNALS_INTERNAL_ERROR
        sound = run.returncode == 0 and "swept 1" in run.stdout and "runtime error" not in run.stdout and not internal
        return None if sound else f"exit code {run.returncode}: {run.stdout[:1500]}"

    def test_every_service_survives_every_argument(self):
        numbers = sorted(set(map(int, self.run_script(FIND_SERVICES).split())) - {ENDS_THE_PROCESS, TYPES_LINES})
        self.assertTrue({8, 1200, 9016, 50100} <= set(numbers) and len(numbers) < 1000, numbers)
        with concurrent.futures.ThreadPoolExecutor(min(4, os.cpu_count())) as pool:
            faults = [f"{n}⌶: {fault}" for n, fault in zip(numbers, pool.map(self.outcome, numbers)) if fault]
        self.assertFalse(faults, "\n" + "\n".join(faults))

    def test_the_sweep_notices_a_crash(self):
        self.assertIn("Syserror", self.outcome(ENDS_THE_PROCESS))

    def test_a_number_without_a_service(self):
        self.assertEqual(self.run_script("⎕←{0::⎕EN ⋄ (⍵⌶)0}¨¯1 0 3 8999 9999 123456 2147483647").split(), ["11"] * 7)
