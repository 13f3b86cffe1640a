"""Scripts that go wrong in every way: the old definition stands, its instances work, and the heap is whole."""
import pathlib
import random
import signal

from harness import PATIENCE, ProgramTest

BANK = (pathlib.Path(__file__).parent / "bank.apln").read_text(encoding="utf-8").splitlines()
CHECK_HEAP = "-Dw"  # after each line
STRAY_LINES = [":EndClass", ":Class X:Account", ":Class Account:Savings", ":Namespace Dict", ":Interface Savings", "∇", "∇ f",
               "g←{", "}", ":Field Public", ":Property Numbered Z", ":EndProperty", ":Include Dict", ":Include ##", "'",
               ":Implements Trigger Owner", ":Implements Destructor", ":Access Public Shared Override", "⎕NEW Account",
               "⎕EX'Account'", "→", "⎕CS #", ":Signature a←b c", ":Attribute a 1 2", ":Require file://none", "÷0"]
OPEN = ["⎕FIX'file://bank.apln'", "s←⎕NEW Bank.Savings('sue' 200 .5)", "i←Bank.IReport ⎕CLASS s", "good←⎕SRC Bank"]
WORKS = "((i.Report≡'sue: 200')∧(good≡⎕SRC Bank)∧(s[1]=200)∧⎕THIS≡#)"


def spoilt(rng):
    lines = list(BANK)
    for _ in range(rng.randint(1, 3)):
        at = rng.randrange(len(lines))
        line, cut = lines[at], rng.randrange(len(lines[at]) + 1)
        lines[at:at + 1] = rng.choice([[], [line, line], [line[:cut]], [line[:cut] + line[cut + 1:]],
                                       [line, rng.choice(BANK)], [line, rng.choice(STRAY_LINES)]])
    return lines


class Classes(ProgramTest):
    def setUp(self):
        super().setUp()
        self.write("bank.apln", BANK)

    def write(self, name, lines):
        (self.folder / name).write_text("\n".join(lines) + "\n", encoding="utf-8")

    def test_a_spoilt_script_changes_everything_or_nothing(self):
        rng, lines, count = random.Random(13), ["try←{0::0 ⋄ ⍎⍵}"], 150
        for n in range(count):
            self.write(f"{n}.apln", spoilt(rng))
            lines += [*OPEN, f"failed←{{0::1 ⋄ 0⊣(⎕FIX⍠('Quiet' 1)('Link' 0))⍵}}'file://{n}.apln'",
                      f"⎕←{n},{{⍵:{WORKS} ⋄ 1⊣try¨'i.Report' 's[1]←1' 's.Withdraw 1'}}failed",
                      "⎕FIX good ⋄ _←try'#.(s i)←0'"]
        self.assertEqual(self.run_script("\n".join(lines), CHECK_HEAP).splitlines(), [f"{n} 1" for n in range(count)])

    def test_a_long_chain_of_spaces_goes_at_once(self):
        lines = ["⎕FIX':Class Link' ':Field Public next' ':EndClass'",
                 "⎕FIX':Class Last' '∇gone' ':Implements Destructor' '⎕←0' (,'∇') ':EndClass'"]
        for making in ("⎕NEW Link", "⎕NS''"):
            lines += [f"x←{{n←{making} ⋄ n.next←⍵ ⋄ n}}⍣200000⊢⎕NEW Last", "x←1", "⎕←x"]
        self.assertEqual(self.run_script("\n".join(lines), "MAXWS=512M").split(), ["0", "1"] * 2)

    def test_an_argument_is_destroyed_after_its_call(self):
        """Though x←⍵ is the last that needs it; also one that has come with a workspace, be that an external one."""
        making = ["⎕FIX':Class D' ':Field n' '∇make x' ':Access Public' ':Implements Constructor' 'n←x' (,'∇')"
                  " '∇gone' ':Implements Destructor' '#.log,←n' (,'∇') ':EndClass'",
                  "queue←{(⎕NEW D ⍵),70⍴⊂⍳3}¨⍳300", "next←{r←⊃queue ⋄ queue↓⍨←1 ⋄ r}",
                  "call←{x←⍵ ⋄ x[1]←0 ⋄ log,←0 ⋄ ≢x}"]
        calls = "log←⍬ ⋄ z←{call next ⍵}¨⍳290 ⋄ ⎕←¯4↑log"
        self.run_script("\n".join([*making, "8667⌶1 'external'", ")SAVE w"]))
        for bringing in ")LOAD w", "_←8666⌶'external'":
            self.assertIn("\n0 289 0 290\n", "\n" + self.run_script(f"{bringing}\n{calls}"))
        self.assertEqual(self.run_script("\n".join([*making, calls])), "0 289 0 290\n")

    def test_the_workspace_fills_at_every_step(self):
        lines = [*OPEN, "many←{⎕NEW Bank.Account}¨⍳5",
                 "steps←'(⎕FIX⍠''Quiet'' 1)good' '⎕NEW Bank.Savings(''al'' 1 2)' 's.Entry'",
                 "try←{1 11::0 ⋄ filler←(0⌈⎕WA-⍺)⍴'x' ⋄ 1⊣⍎⍵}"]
        for room in range(0, 150_000, 1500):
            lines += [f"done←{room} try {step}⊃steps ⋄ ⎕←done,{WORKS}∧(5⍴0)≡many.Balance" for step in (1, 2, 3)]
        self.assertEqual(set(self.run_script("\n".join(lines), CHECK_HEAP, "MAXWS=2M").splitlines()), {"0 1", "1 1"})

    def test_an_interrupt_ends_a_fix(self):
        self.write("slow.apln", [BANK[0], "⎕←'under way' ⋄ {∇⍵}0", *BANK[1:]])
        session = self.start()
        print(*OPEN, "⎕FIX'file://slow.apln'", sep="\n", file=session.stdin, flush=True)
        self.assertIn("under way", session.stdout.readline())
        session.send_signal(signal.SIGINT)
        output, _ = session.communicate(f"'works:',⍕{WORKS}\n", timeout=PATIENCE)
        self.assertIn("INTERRUPT", output)
        self.assertIn("works:1", output)
