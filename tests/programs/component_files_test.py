"""Component files as others see them: their bytes, files of other machines, forged files, several processes."""
import random
import signal

from component_format import checksum, components_of, made_file
from harness import PATIENCE, ProgramTest

ALL = "all←{f n←2↑⎕FSIZE ⍵ ⋄ ⎕FREAD ⍵ (f+¯1+⍳n-f)}"


class Format(ProgramTest):
    def test_any_work_leaves_a_file_that_another_reader_accepts(self):
        self.assertEqual(checksum(b"abcd").hex(), "2629c4c6")
        chance = random.Random(1)
        for level in 0, 1:
            model, first, end = {}, 1, 1
            self.run_script(f"'f{level}' (⎕FCREATE⍠'J' {level}) 1")
            for round_ in range(8):
                lines = [f"'f{level}' ⎕F{'S' * (round_ % 2)}TIE 1"]
                for _ in range(1500):
                    start, count = chance.randrange(10**5, 10**9), chance.choice([1, 3, 5, 9, 20, chance.randrange(1, 500)])
                    value, what = f"({start}+⍳{count})", chance.random()
                    if what < 0.01 and model:
                        dropped = chance.randrange(min(len(model), 70) + 1)
                        first, end = chance.choice([(first + dropped, end), (first, end - dropped)])
                        lines.append(f"⎕FDROP 1 {dropped if first - dropped in model else f'¯{dropped}'}")
                        model = {n: v for n, v in model.items() if first <= n < end}
                        continue
                    number = chance.randrange(first, end) if what < 0.55 and model else end
                    lines.append(f"{value} ⎕FAPPEND 1" if number == end else f"{value} ⎕FREPLACE 1 {number}")
                    model[number], end = list(range(start + 1, start + count + 1)), max(end, number + 1)
                lines += ["⎕FRESIZE 1"] * (round_ == 4) + [f"⎕FUNTIE 1 ⋄ ≢'{'rebuild' if round_ == 6 else 'force'}' ⎕FCHK 'f{level}'"]
                self.assertEqual(self.run_script("\n".join(lines)), "0\n")
                self.assertEqual(components_of((self.folder / f"f{level}.zcf").read_bytes()), model)

    def test_files_of_other_machines_and_older_headers(self):
        values = [[100000, -2, 3], list(range(70000, 70400))]
        for order, large, length, writes in [("<", True, 96, 1), (">", True, 0, 1), (">", True, 112, 1), ("<", False, 0, 0), (">", False, 0, 0)]:
            with self.subTest(order=order, large=large, length=length):
                (self.folder / "f.zcf").write_bytes(made_file(values, order, large, length, first=5))
                output = self.run_script(f"""{ALL} ⋄ ⎕PP←17 ⋄ values←(100000 ¯2 3)(69999+⍳400)
                    ≢'force' ⎕FCHK 'f' ⋄ 'f' ⎕FTIE 1 ⋄ ('ES' ⎕FPROPS 1),(values≡all 1),1↓⎕FRDCI 1 5
                    values≡all c←'copy' ⎕FCOPY 1 ⋄ 'copy' ⎕FERASE c
                    wrote←{{19::0 ⋄ _←'ab' ⎕FREPLACE 1 5 ⋄ 1⊣(⍳20) ⎕FAPPEND¨1}}0 ⋄ ⎕FUNTIE 1
                    faults←≢'force' ⎕FCHK 'f' ⋄ wrote,faults,wrote≡'ab'≡⊃all 'f' ⎕FTIE 0""", "APLNID=9")
                facts = f"{int(order == '>')} {64 if large else 32} 1 9 {(2**31 + 1) * 60 + 30}"
                self.assertEqual(output.split("\n"), ["0", facts, "1", f"{writes} 0 1", ""])

    def test_an_external_variable_writes_what_changes(self):
        """Its offsets, that is, and the new item, though the workspace is often compacted meanwhile."""
        changes, items, offset, new_item = 1000, 5000, 4, 300
        written = self.run_script(f"""'f' ⎕XT 'v' ⋄ v←{{⍵+⍳100}}¨⍳{items}
            written←{{⍎7↓2⊃⎕SH'cat /proc/$PPID/io'}} ⋄ before←written 0
            :For i :In ⍳{changes} ⋄ v[i]←⊂⍳5 ⋄ :EndFor ⋄ (written 0)-before""", "MAXWS=8M")
        self.assertLess(int(written), changes * (items * offset + new_item))

    def test_what_is_no_component_file_says_why(self):
        good = made_file([[100000]])
        cases = [(good[:50], "too short"), (good[:10], "Unable to read file header"), (good[:200], "Unable to read file header"),
                 (b"#" + good[1:], "bad magic number"), (good[:1] + b"\x15" + good[2:], "nascent"),
                 (good[:40] + bytes(8) + good[48:], "archaic"), (good[:4] + bytes(4) + b"\7" + good[9:], "Incompatible file architecture")]
        for data, text in cases:
            (self.folder / "f.zcf").write_bytes(data)
            self.assertIn(text, self.run_script("{22 23::⎕DMX.Message ⋄ 'f' ⎕FTIE 0}0"))

    def test_forged_files_give_errors(self):
        self.run_script("'good' ⎕FCREATE 1 ⋄ (⍳¨⍳40) ⎕FAPPEND¨1 ⋄ {'x' ⎕FREPLACE 1 ⍵}¨3×⍳12 ⋄ 1 2 3 ⎕FSTAC 1")
        good, chance, count = (self.folder / "good.zcf").read_bytes(), random.Random(2), 400
        pointers = [at for at in range(8, len(good) - 8, 8) if 256 <= int.from_bytes(good[at:at + 8], "little") < len(good)]
        for n in range(1, count + 1):
            data = bytearray(good)
            data[1] = chance.choice([14, 14, 12, 20, 22])
            for _ in range(chance.choice([1, 3, 20])):
                at, other = chance.choice([chance.choice(pointers), chance.randrange(len(data) // 8) * 8]), chance.choice(pointers)
                data[at:at + 8] = chance.choice([good[other:other + 8], chance.randbytes(8), bytes(8), other.to_bytes(8, "little")])
            (self.folder / f"{n}.zcf").write_bytes(data[:chance.randrange(len(data))] if n % 10 == 0 else data)
        output = self.run_script(f"""try←{{(10 11 16,17+⍳21)::0 ⋄ 0⊣⍎⍵}}
            doings←'''force'' ⎕FCHK name' 'name ⎕FTIE 1' '⎕FREAD 1 (⍳40)' '(⍳99) ⎕FREPLACE 1 7' '(⍳30) ⎕FAPPEND¨1' '⎕FDROP 1 20' '⎕FRESIZE 1'
            doings,←'''J'' 0 ⎕FPROPS 1' '⎕FUNTIE 1'
            ∧/{{name←⍕⍵ ⋄ _←try¨doings ⋄ 10 11 19 22 23::1 ⋄ 0=≢'rebuild' ⎕FCHK name⊣'rebuild' ⎕FCHK name}}¨⍳{count}""")
        self.assertEqual(output, "1\n")

    def test_a_damaged_header_loses_no_millions(self):
        """Of components that the file never had: they would fill the memory."""
        data = bytearray(made_file([[100000]]))
        data[16:20], data[80:88] = (2**24).to_bytes(4, "little"), (2**51).to_bytes(8, "little")  # the next one, and the end
        (self.folder / "f.zcf").write_bytes(data)
        self.assertEqual(self.run_script("10>≢'force' ⎕FCHK 'f'"), "1\n")


class Sharing(ProgramTest):
    def test_damaged_numbers_lead_to_no_other_component(self):
        """They stand in the bytes from 8 on. Each component is itself or an error, and a repair finds them all."""
        self.assertEqual(self.run_script("""'f' ⎕FCREATE 1 ⋄ _←⎕FDROP 1 2⊣(⍳¨⍳19) ⎕FAPPEND¨1 ⋄ ⎕FUNTIE 1
            damage←{_←'d.zcf' (⎕NCOPY⍠'IfExists' 'Replace') 'f.zcf' ⋄ t←'d.zcf' ⎕NTIE 0
                _←(256|(⊃⎕NREAD t 83 1 ⍵)+3 64[⎕IO+⍺]) ⎕NREPLACE t ⍵ 83 ⋄ ⎕NUNTIE t}
            good←{t←'d' ⎕FTIE 0 ⋄ (⎕FUNTIE t)⊢t {0::⍺⍺ ⋄ (⍳⍵)≡⎕FREAD ⍺ ⍵}¨2+⍳17}
            ∪,0 1∘.{_←⍺ damage ⍵ ⋄ read←∧/1 good ⍬ ⋄ _←'repair' 'force' ⎕FCHK 'd' ⋄ read,∧/0 good ⍬}8+0,⍳11""").split(), ["1", "1"])

    def test_four_processes_lose_no_update(self):
        rounds = 300
        for level in 0, 1:
            self.run_script(f"'f{level}' (⎕FCREATE⍠{level}) 1 ⋄ ⍬ ⎕FAPPEND 1")
            sessions = [self.start() for _ in range(4)]
            for who, session in enumerate(sessions):
                session.stdin.write(f"""'f{level}' ⎕FSTIE 1
                    held←{{_←⎕FHOLD 1 ⋄ _←((⎕FREAD 1 1),⍵ ⎕FAPPEND 1) ⎕FREPLACE 1 1 ⋄ ⎕FHOLD ⍬}}
                    free←{{⍵≡⎕FREAD 1,⍵ ⎕FAPPEND 1}}
                    ∧/{{_←held {who},⍵ ⋄ free ⍵⍴'x'}}¨⍳{rounds}\n""")
                session.stdin.flush()
            for session in sessions:
                self.assertEqual(session.communicate(timeout=PATIENCE)[0].split()[-1], "1")
            output = self.run_script(f"""≢'force' ⎕FCHK 'f{level}' ⋄ 'f{level}' ⎕FTIE 1 ⋄ 2⊃⎕FSIZE 1
                logged←⎕FREAD 1 (⎕FREAD 1 1) ⋄ logged[⍋logged]≡,0 1 2 3∘.,⍳{rounds}""")
            self.assertEqual(output, f"0\n{2 + 8 * rounds}\n1\n")

    def test_others_wait_for_a_hold_and_can_be_interrupted(self):
        self.run_script("'f' ⎕FCREATE 1 ⋄ (2 3⍴5 ¯1 0 6 2049 77) ⎕FSTAC 1", "APLNID=5")
        holder, waiter = self.start("APLNID=5"), self.start("APLNID=6")
        holder.stdin.write("'f' ⎕FSTIE 1 ⋄ ⎕FHOLD 1 ⋄ ⎕←'held' ⋄ ⍞\n")
        holder.stdin.flush()
        self.read_until(holder, "held")
        waiter.stdin.write("try←{0 1000::⎕EN ⋄ ⍎⍵} ⋄ try¨'''f'' ⎕FSTIE 0' '''f'' ⎕FTIE 0 77' '''f'' ⎕FSTIE 0 77' '1 ⎕FAPPEND 1 77'\n"
                           "try'⎕FHOLD ⍪1 77⊣{⎕←''runs beside it''⊣⎕DL 0.01}&0'\n")
        waiter.stdin.flush()
        self.read_until(waiter, "19 24 1 19")
        self.read_until(waiter, "runs beside it")
        waiter.send_signal(signal.SIGINT)
        self.read_until(waiter, "1003")
        holder.kill()
        self.assertEqual(waiter.communicate("⊢⎕FHOLD ⍪1 77\n", timeout=PATIENCE)[0].split()[-1], "1")

    def test_a_thread_that_waits_for_a_hold_lets_go_of_no_other(self):
        self.run_script("'f' ⎕FCREATE 1 ⋄ 'g' ⎕FCREATE 2 ⋄ 0 ⎕FAPPEND 2")
        holder, both, other = self.start(), self.start(), self.start()
        holder.stdin.write("'f' ⎕FSTIE 1 ⋄ ⎕FHOLD 1 ⋄ ⎕←'held' ⋄ ⍞\n")
        holder.stdin.flush()
        self.read_until(holder, "held")
        add = "add←{_←⎕FHOLD 2 ⋄ n←⎕FREAD 2 1 ⋄ _←⎕DL 0.05 ⋄ _←(n+1) ⎕FREPLACE 2 1 ⋄ _←⎕FHOLD ⍬ ⋄ ⎕DL 0.05}"
        both.stdin.write(f"{add} ⋄ 'f' 'g' ⎕FSTIE¨1 2 ⋄ t←{{⎕FHOLD 1}}&0 ⋄ z←⎕DL 0.1 ⋄ z←add¨⍳9 ⋄ ⎕TKILL t\n")
        other.stdin.write(f"{add} ⋄ 'g' ⎕FSTIE 2 ⋄ z←⎕DL 0.1 ⋄ z←add¨⍳9\n")
        for session in both, other:
            session.stdin.close()
        for session in both, other:
            session.wait(PATIENCE)
        self.assertEqual(self.run_script("⎕FREAD ('g' ⎕FSTIE 1) 1"), "18\n")

    def read_until(self, session, text):
        for line in session.stdout:
            if line.strip() == text:
                return
        self.fail(f"no {text}")
