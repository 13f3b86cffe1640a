"""A kill, a failing disk or a power cut at each step of each kind of update leaves the old state or the new one."""
import itertools
import os
import random
import resource
import shutil

from harness import PATIENCE, ProgramTest

PRELUDE = """state←{f n←2↑⎕FSIZE ⍵ ⋄ f n (⎕FRDAC ⍵) (⎕FREAD ⍵ (f+¯1+⍳n-f))}
stored←{t←⍵ ⎕FSTIE 0 ⋄ (⎕FUNTIE t)⊢state t}
"""
# Fifteen components, so that the next one deepens the index, with holes between them.
BASE = "(⍳¨9×⍳15) ⎕FAPPEND¨1 ⋄ {'x' ⎕FREPLACE 1 ⍵}¨3 9 12 ⋄ 1 2 3 ⎕FSTAC 1"
UPDATES = ["(⍳1e5) ⎕FAPPEND 1", "'y' ⎕FREPLACE 1 3", "(⍳70) ⎕FREPLACE 1 15", "⎕FDROP 1 4", "⎕FDROP 1 ¯15", "4 5 6 ⎕FSTAC 1"]
IN_TRANSACTION = "_←3320⌶7 ⋄ 'y' ⎕FREPLACE 1 4 ⋄ _←3320⌶0 ⋄ _←3321⌶1"


class Faults(ProgramTest):
    def prepare(self, options, update, base=BASE):
        self.run_script(f"1 ⎕NDELETE 'old.zcf' ⋄ 'old' (⎕FCREATE⍠{options}) 1 ⋄ {base}")
        shutil.copy(self.folder / "old.zcf", self.folder / "new.zcf")
        self.run_script(f"'new' ⎕FTIE 1 ⋄ {update}")

    def at_each_step(self, fault, lines):
        """What the session said, and the file that it left."""
        for step in itertools.count(1):
            shutil.copy(self.folder / "old.zcf", self.folder / "f.zcf")
            output, _ = self.start(env={"ZALVOR_FAULT": f"{fault}:{step}"}).communicate(lines + " ⋄ ⎕OFF\n", timeout=PATIENCE)
            if "ZALVOR_FAULT" not in output:
                self.assertGreater(step, 2)
                return
            yield output.split(), (self.folder / "f.zcf").read_bytes()

    def watched(self, line):
        """Of one run: the kind of each step with the file before it, and the file at the end."""
        file = shutil.copy(self.folder / "old.zcf", self.folder / "f.zcf")
        steps = [(said.split()[-1], file.read_bytes())
                 for said in self.watch(line + " ⋄ ⎕OFF") if "ZALVOR_FAULT" in said]
        self.assertGreater(len(steps), 2)
        return steps + [("end", file.read_bytes())]

    def verdicts(self, files, judge, definitions=""):
        """The different words that an APL function answers to the names of these files."""
        for n, data in enumerate(files, 1):
            (self.folder / f"{n}.zcf").write_bytes(data)
        return set(self.run_script(PRELUDE + f"{definitions}\n{judge}∘⍕¨⍳{len(files)}").split())

    def assert_old_or_new(self, files):
        self.assertEqual(self.verdicts(files, "{whole ⍵:'whole' ⋄ 'broken:',⍵}", """both←stored¨'old' 'new'
            sound←{0=≢'force' ⎕FCHK ⍵}
            whole←{0::0⊣⎕FUNTIE ⎕FNUMS ⋄ ~(⊂stored ⍵)∊both:0 ⋄ ~sound ⍵:0 ⋄ _←⎕FUNTIE 1⊣0 ⎕FAPPEND ⍵ ⎕FTIE 1 ⋄ sound ⍵}"""),
                         {"whole"})

    def test_killed(self):
        cases = [(options, update) for options in ["('J' 1)('C' 0)", "3"] for update in UPDATES]
        cases += [("1", "⎕FRESIZE 1"), ("('J' 1)('C' 0)", "('C' 1)('J' 2) ⎕FPROPS 1"), ("1", "'C' 0 ⎕FPROPS 1"), ("'B' 1", IN_TRANSACTION)]
        for options, update in cases:
            with self.subTest(options=options, update=update):
                self.prepare(options, update)
                line = f"'f' ⎕FTIE 1 ⋄ {update}"
                torn = [data for _, data in self.at_each_step("tear", line)] if options == "3" else []
                self.assert_old_or_new(torn + [data for _, data in self.watched(line)])

    def test_killed_again_while_recovering(self):
        self.prepare("1", UPDATES[2])
        _, half_applied = self.watched(f"'f' ⎕FTIE 1 ⋄ {UPDATES[2]}")[-5]
        (self.folder / "old.zcf").write_bytes(half_applied)
        self.assert_old_or_new([data for _, data in self.at_each_step("tear", "'f' ⎕FSTIE 1")])

    def test_failing_disk_leaves_the_tie_usable(self):
        for options, update in [("2", update) for update in UPDATES] + [("'B' 1", IN_TRANSACTION)]:
            with self.subTest(update=update):
                self.prepare(options, update)
                lines = PRELUDE + f"""old new←stored¨'old' 'new' ⋄ 'f' ⎕FTIE 1
                    done←{{21 26::0 ⋄ 1⊣⍎'{update.replace("'", "''")} ⋄ 0'}}0
                    now←{{26::'later' ⋄ state 1}}0 ⋄ 'verdict',⍕(now≡new)∨(~done)∧(⊂now)∊old 'later'"""
                for fault in "fail", "full":
                    results = list(self.at_each_step(fault, lines))
                    self.assertEqual([said for said, _ in results if "verdict1" not in said], [])
                    self.assert_old_or_new([data for _, data in results])

    def test_a_new_file_is_whole_or_not_there(self):
        """Neither a kill nor a failure leaves half of one; what fails leaves no tie, either."""
        try:
            os.close(os.open(self.folder, os.O_TMPFILE | os.O_RDWR))
            possible = {"whole"}
        except OSError:  # here files have a name from the start
            possible = {"whole", "refused"}
        self.prepare("1", "")
        made = self.folder / "made.zcf"
        for making, whole in [(f"'made' (⎕FCREATE⍠{level}) 2", "1 1 (0 3⍴0) ⍬") for level in (0, 1, 3)] + [
                (f"_←'made' (⎕FCOPY⍠{options}) 1", "stored 'old'") for options in ("0", "3", "'RawMode' 1")]:
            with self.subTest(making=making):
                files = []
                line = f"""'f' ⎕FTIE 1 ⋄ 'ties',⍕{{21 26::≢⎕FNUMS ⋄ _←⍎'{making.replace("'", "''")} ⋄ 0' ⋄ 'done'}}0"""
                for fault in "stop", "tear", "fail":
                    for said, _ in self.at_each_step(fault, line):
                        if fault == "fail":
                            self.assertIn("tiesdone" if made.exists() else "ties1", said)
                        if made.exists():
                            files.append(made.read_bytes())
                            made.unlink()
                    files.append(made.read_bytes())
                    made.unlink()
                self.assertEqual(self.verdicts(files, f"{{22::'refused' ⋄ (stored ⍵)≡{whole}:'whole' ⋄ 'wrong'}}"), possible)

    def test_a_stopped_rebuild_can_be_done_again(self):
        self.prepare("1", "")
        files = [data for _, data in self.at_each_step("tear", "_←'rebuild' ⎕FCHK 'f'")]
        judge = "{0≠≢'rebuild' ⎕FCHK ⍵:'damaged' ⋄ (stored 'old')≡stored ⍵:'whole' ⋄ 'wrong'}"
        self.assertEqual(self.verdicts(files, judge), {"whole"})

    def test_an_external_variable_is_old_or_new(self):
        self.run_script("'old.zcf' ⎕XT 'v' ⋄ v←(⍳¨⍳200) 'b' (⍳9000)")
        for update in "v[2 3]←'xy'", "((1 7)⊃v)←0", "v←⍳9":
            with self.subTest(update=update):
                line = f"'f.zcf' ⎕XT 'v' ⋄ {update}"
                files = [data for fault in ("stop", "fail") for _, data in self.at_each_step(fault, line)]
                judge = f"""judge←{{v←o←(⍳¨⍳200) 'b' (⍳9000) ⋄ {update} ⋄ _←(⍵,'.zcf') ⎕XT 'x' ⋄ was←x
                    later←was,⊂⍳5000 ⋄ later[2]←⊂⍳7000
                    x,←⊂⍳5000 ⋄ x[2]←⊂⍳7000 ⋄ x≢later:'lost' ⋄ (o v⍳⊂was)⊃'old' 'new' 'wrong'}}"""
                self.assertEqual(self.verdicts(files, "judge", judge), {"old", "new"})

    def test_power_cut(self):
        """Of the writes since the last sync, any may have reached the disk."""
        chance = random.Random(3)
        for options, update in [("3", update) for update in UPDATES] + [("('B' 1)('J' 3)", IN_TRANSACTION)]:
            with self.subTest(update=update):
                self.prepare(options, update.replace("1e5", "999"))
                steps = self.watched(f"'f' ⎕FTIE 1 ⋄ {update.replace('1e5', '999')}")
                durable, unsynced, files = steps[0][1], [], []
                for (kind, before), (_, data) in zip(steps, steps[1:]):
                    if kind == "sync":
                        durable, unsynced = data, []
                        continue
                    unsynced.append([(i, byte) for i, byte in enumerate(data) if before[i:i + 1] != data[i:i + 1]])
                    for _ in range(4):
                        cut = bytearray(durable.ljust(len(data), b"\0"))
                        for i, byte in itertools.chain(*(write for write in unsynced if chance.random() < 0.5)):
                            cut[i] = byte
                        files.append(cut)
                self.assert_old_or_new(files)

    def test_full_disk_leaves_the_file_as_it_was_at_every_level(self):
        for level in 0, 1, 3:
            self.prepare(str(level), "")
            size = (self.folder / "old.zcf").stat().st_size
            for room in range(0, 3200, 160):
                shutil.copy(self.folder / "old.zcf", self.folder / "f.zcf")
                session = self.start(preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (size + room,) * 2))
                output, _ = session.communicate(PRELUDE + """old←stored 'old' ⋄ 'f' ⎕FTIE 1 ⋄ v←⍳1000
                    done←{21 26::0 ⋄ 1⊣v ⎕FAPPEND 1}0 ⋄ same←(4⊃state 1)≡(4⊃old),done/⊂v ⋄ ⎕FUNTIE 1
                    'verdict',⍕same∧0=≢'force' ⎕FCHK 'f'\n""")
                self.assertIn("verdict1", output.split(), (level, room))
