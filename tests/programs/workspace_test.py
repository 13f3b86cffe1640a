"""Workspace files from outside: other processes, kills and full disks, damaged files and those of other machines."""
import itertools
import os
import random
import re
import resource
import shutil
import signal
import struct
import subprocess
import sys
import unittest

from harness import PATIENCE, PROGRAM, ProgramTest

TIME = re.compile(r"\w{3} \w{3} [ \d]\d \d\d:\d\d:\d\d \d{4}")
HEAP_OFFSET, CHECKSUM_OFFSET, LAYOUT_OFFSET = 64 + 129 * 8, 64 + 83 * 8, 56
RICH = """'a.b'⎕NS'' ⋄ a.v←(1 2) 'abc' 1.5 ⋄ a.b.up←a ⋄ m←+/÷≢ ⋄ d←{⍵<2:⍵ ⋄ ⍵+∇ ⍵-1}
    _←⎕FX'r←f n;i;x' 'r←0 ⋄ x←''local''' ':For i :In ⍳n' 'r+←÷i-2' ':EndFor' ⋄ x←'global'"""


class Workspaces(ProgramTest):
    def typed(self, lines, *arguments, env=None):
        """The answers of a session, without prompts and echoes, and with T for each time."""
        output, _ = self.start(*arguments, env=env).communicate(lines + "\n", timeout=PATIENCE)
        return [TIME.sub("T", line).strip() for line in output.splitlines() if line.strip()]

    def file(self, name):
        return self.folder / name


class Commands(Workspaces):
    def test_a_suspended_function_goes_on_in_another_process(self):
        self.typed(RICH + "\n)CS a\n⎕FX'r←g' 'r←100+##.f 3' ⋄ ⎕LX←'''latent'''\ng\n)SAVE w")
        self.assertEqual(self.typed("⎕SI ⋄ x ⋄ i←4 ⋄ →⎕LC\nx←0 ⋄ #.x", "w"),
                         ["./w.zws saved T", "latent", "f  g", "local", "100.5", "global"])
        self.assertEqual(self.typed(")XLOAD w\n)RESET\n#.x\n)CLEAR\n)COPY w x nothing a.v\nx"),
                         ["./w.zws saved T", "global", "clear ws", "./w.zws saved T", "not found nothing", "global"])

    def test_a_saved_statement_goes_on_unless_the_load_is_quiet(self):
        self.typed("_←⎕FX'f' '''saved'',⎕SAVE''w''' '''next''' ⋄ f")
        self.assertEqual(self.typed(")LOAD w"), ["./w.zws saved T", "saved 0", "next"])
        self.assertEqual(self.typed("⎕SI", "-x", "w.zws"), ["./w.zws saved T", "f"])

    def test_protected_copies_and_unnamed_namespaces(self):
        self.typed(RICH + " ⋄ r←,a.b\n)SAVE w")
        self.assertEqual(self.typed("x←m←1\n)PCOPY w\nx (d 3)\n)CLEAR\n)COPY w r\n)COPY nowhere"), [
            "./w.zws saved T", "not copied m", "not copied x", "1 6", "clear ws", "./w.zws saved T",
            "Copied object created an unnamed copy of a namespace #.a", "ws not found."])

    def test_files_are_found_listed_and_dropped(self):
        self.file("lib").mkdir()
        self.file("text.zws").write_text("precious")
        self.assertEqual(self.typed(""")SAVE\n)SAVE "lib/a b"\n)SAVE text\n)WSID text\n)SAVE\n)LOAD text\n)SAVE w\n)SAVE w.old
            )LIB\n)LOAD "a b"\n)DROP w\n)DROP w.zws\n)DROP text""", "WSPATH=.;lib/;./", "WSEXT=.zws:.old"), [
            "Not saved, this ws is CLEAR WS", "lib/a b.zws saved T",
            "Not saved, this ws is lib/a b.zws. Use -force to overwrite", "was lib/a b.zws",
            "Can't save over non-workspace.", "./text.zws is not a ws.", "w.zws saved T", "w.old saved T",
            str(self.folder), "w.old   w.zws", str(self.folder / "lib"), "a b.zws", "lib/a b.zws saved T",
            "Multiple possibilities:", "w.zws", "w.old", "T", "ws not found"])
        self.assertEqual(self.file("text.zws").read_text(), "precious")

    def test_what_another_session_has_saved_meanwhile_is_not_overwritten(self):
        first = self.start()
        first.stdin.write("x←1\n)SAVE w\n⎕SAVE'w'\n)SAVE\n")
        first.stdin.flush()
        self.assertTrue(all("saved" in first.stdout.readline() for _ in range(2)))
        self.typed("x←2\n)SAVE", "w")
        said = first.communicate("{0::⎕←⎕DMX.Message ⋄ ⎕SAVE ⍵}'w'\n0 ⎕SAVE'other'\n)SAVE\n", timeout=PATIENCE)[0]
        self.assertIn("Another session has saved the workspace meanwhile", said)
        self.assertIn("Not saved, another session has saved it meanwhile. Use -force to overwrite", said)
        self.assertEqual(self.typed("x", "w")[1:], ["2"])

    def test_what_counts_is_the_file_and_what_it_holds(self):
        """Not its date, its rights, or the path that leads there."""
        w, backup = self.file("w.zws"), self.file("backup")
        self.typed("x←1 ⋄ long←⍳1E5\n)SAVE w")
        self.file("far").symlink_to(".")
        job = self.start("w")

        def saved(path, expected):
            job.stdin.write(f"x←{{0::⎕DMX.Message ⋄ 'saved'⊣⎕SAVE ⍵}}'{path}'\n'answer:',x\n")
            job.stdin.flush()
            answer = next(line for line in job.stdout if "answer:" in line).strip().removeprefix("answer:")
            self.assertEqual(answer, "saved" if expected else "Another session has saved the workspace meanwhile", path)

        os.utime(w, (1, 1))
        saved("w", True)
        shutil.copy(w, backup)
        w.unlink()
        shutil.copy(backup, w)  # another file, another date
        w.chmod(0o600)
        saved("w", True)
        os.link(w, self.file("second.zws"))
        saved("far/w", True)
        self.typed("long←⌽long\n)SAVE", "w")
        for path in "w", "far/w", "second", str(w):
            saved(path, False)
        shutil.copy(backup, w)
        saved("second", False)  # the backup is older than what the job has saved
        job.communicate("")

    def test_a_drive_that_was_mounted_anew_is_the_same(self):
        self.file("drive").mkdir()
        self.typed("x←'theirs'\n)SAVE other")
        mount_anew = "_←⎕SH'cp -r drive copy && rm -r drive && mv copy drive"  # its files have other numbers then
        self.assertEqual(self.typed(f"""x←1\n)SAVE drive/w\n{mount_anew}'\nx←2\n)SAVE
            {mount_anew} && cp other.zws drive/w.zws'\n)SAVE\n{{0::⎕DMX.Message ⋄ ⎕SAVE ⍵}}⎕WSID
            {mount_anew} && touch -d 2020-01-01 drive/w.zws'\n0 ⎕SAVE ⎕WSID
            _←⎕SH'cp drive/w.zws backup.zws'\n)WSID backup\n)SAVE"""), [
            "drive/w.zws saved T", "drive/w.zws saved T",
            "Not saved, another session has saved it meanwhile. Use -force to overwrite",
            "Another session has saved the workspace meanwhile",
            "was drive/w.zws", "Not saved, there is another workspace of that name. Use -force to overwrite"])
        self.assertEqual(self.typed("x", "drive/w")[1:], ["2"])  # what came back was older than ours

    def test_long_arrays_of_older_versions_have_no_checksum(self):
        self.typed("x←1E5⍴1E9\n)SAVE w")
        long_sum = 64 + 98 * 8
        first = sealed(patched(self.file("w.zws").read_bytes(), long_sum, bytes(8)))
        self.file("w.zws").write_bytes(first)
        job = self.start("w")
        self.assertIn("saved", job.stdout.readline())
        self.file("w.zws").write_bytes(patched(first, len(first) // 2, bytes(8)))
        self.assertIn("another session has saved it meanwhile", job.communicate("+/x=1E9\n)SAVE\n")[0])
        self.assertIn(self.typed("+/x≠1E9", "w")[1:], (["2"], ["3"]))

    def test_a_name_given_by_hand_makes_no_workspace_ours(self):
        self.typed("x←1\n)SAVE w")
        refused = "Not saved, there is another workspace of that name. Use -force to overwrite"
        self.assertEqual(self.typed("x←2\n)WSID w\n)SAVE\n)LOAD w\n)CLEAR\n)WSID w\n)SAVE\n)SAVE -force"),
                         ["was CLEAR WS", refused, "./w.zws saved T", "clear ws", "was CLEAR WS", refused, "w.zws saved T"])
        self.assertEqual(self.typed("⎕WSID←'new' ⋄ x←1 ⎕SAVE ⎕WSID\n)SAVE\n)CONTINUE"),
                         ["new.zws saved T", "CONTINUE.zws saved T"])
        self.assertEqual(self.typed("x←2\n)CONTINUE"), ["CONTINUE.zws saved T"])

    def test_what_another_session_saves_while_ours_is_written_stays(self):
        self.typed("x←1\n)SAVE w\nx←2\n)SAVE other")
        said = ""
        for line in self.watch(")LOAD w\nx←3\n)SAVE"):
            said += line
            if "ZALVOR_FAULT" in line and self.file("other.zws").exists():
                self.file("other.zws").replace(self.file("w.zws"))
        self.assertIn("another session has saved it meanwhile. Use -force to overwrite", said)
        self.assertEqual(self.typed("x", "w")[1:], ["2"])

    def test_links_and_permissions_stay(self):
        self.typed(")SAVE real")
        self.file("real.zws").chmod(0o640)
        self.file("link.zws").symlink_to("real.zws")
        self.typed("x←5\n)SAVE -force link")
        self.assertTrue(self.file("link.zws").is_symlink())
        self.assertEqual(self.file("real.zws").stat().st_mode & 0o777, 0o640)
        self.assertEqual(self.typed("x", "real")[1:], ["5"])
        self.assertEqual(self.typed(")SAVE\n)SAVE real\n⎕SAVE'link'\n)SAVE", "link")[1:],
                         ["./link.zws saved T", "real.zws saved T", "real.zws saved T"])

    def test_the_session_is_saved_only_when_asked_for(self):
        self.typed("x←1 ⋄ ⎕SE.f←{'secret words'} ⋄ ⎕PW←50\n)SAVE w\n)SAVE -onlyse s\n⎕SE.r←⎕NS'' ⋄ r←⎕SE.r\n)SAVE -andse both")
        self.assertNotIn(b"secret words", self.file("w.zws").read_bytes())
        self.assertEqual(self.typed("y←1\n)LOAD s\n⎕SE.f 0 ⋄ ⎕PW,≢⎕NL 2\n)LOAD both\nx,r=⎕SE.r"),
                         ["./s.zws saved T", "secret words", "50 0", "./both.zws saved T", "1 1"])

    @unittest.skipIf("sanitize" in PROGRAM, "that library cannot be loaded into Python")
    def test_a_host_with_windows_starts_with_its_session_file(self):
        self.typed("⎕SE.k←42\n)SAVE -onlyse s\nx←7 ⋄ ⎕LX←'⎕←x,⎕SE.k ⋄ ⎕OFF'\n)SAVE w")
        session_file = bytearray(self.file("s.zws").read_bytes())
        session_file[1] = 7
        self.file("s.zse").write_bytes(session_file)
        host = f"""import ctypes
z = ctypes.CDLL({PROGRAM!r}.rpartition('/')[0] + '/libzalvor.so')
assert z.Zalvor_Initialize(2, (ctypes.c_char_p * 3)(b'host', b'SESSION_FILE=s', None), 0x5002)
assert not z.Zalvor_LoadWorkspace(None) and z.Zalvor_LoadWorkspace(b'w')
z.Zalvor_RunLX()"""
        done = subprocess.run([sys.executable, "-c", host], cwd=self.folder, input="", text=True, capture_output=True, timeout=PATIENCE)
        self.assertEqual(done.stdout.split(), ["7", "42"], done.stderr)

    def test_continue(self):
        self.assertEqual(self.typed("x←1\n)CONTINUE\n'too late'"), ["CONTINUE.zws saved T"])
        sessions = [self.start(*loaded) for loaded in (["CONTINUE"], ["CONTINUE"], [], [])]
        for number, session in enumerate(sessions, 2):
            thread = "{}{⎕DL 100}&0 ⋄ " * (number == 5)  # with one there is no )SAVE
            session.stdin.write(f"{thread}x←{number} ⋄ 2704⌶1 ⋄ 'ready'\n")
            session.stdin.flush()
            while "ready" not in session.stdout.readline():
                pass
        for session in sessions:
            session.send_signal(signal.SIGTERM)
            session.send_signal(signal.SIGHUP)  # as at the end of a login
        self.assertEqual([session.wait(timeout=PATIENCE) for session in sessions], [2] * 4)
        kept = [self.typed("x", file.name)[1] for file in self.folder.glob("CONTINUE*")]
        self.assertLessEqual({"2", "3", "4", "5"}, set(kept))  # none has overwritten another

    def test_continue_is_the_latest_and_others_make_room(self):
        """But not for an empty workspace, nor for one that can't be saved."""
        latest = {"CONTINUE": "4", "CONTINUE2": "1", "CONTINUE3": "3"}
        for typed, loaded, most_bytes, expected in [
                ("x←1\n)CONTINUE", [], -1, {"CONTINUE": "1"}),
                ("x←2", [], -1, {"CONTINUE": "2", "CONTINUE2": "1"}),
                ("x←3\n)CONTINUE", ["CONTINUE"], -1, {"CONTINUE": "3", "CONTINUE2": "1"}),
                ("x←4", ["CONTINUE2"], -1, latest),
                ("2+3\n)CONTINUE", [], -1, latest),
                ("2+3", [], -1, latest),
                ("x←5\n)CONTINUE", [], 1000, latest),
                ("x←5", [], 1000, latest)]:
            session = self.start(*loaded, env={"HOME": str(self.folder)},
                                 preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (most_bytes, most_bytes)))
            session.stdin.write(f"2704⌶1 ⋄ {typed}\n'rea','dy'\n")
            session.stdin.flush()
            if any("ready" in line for line in session.stdout):  # else it has ended
                session.send_signal(signal.SIGHUP)  # the connection breaks
            session.wait(timeout=PATIENCE)
            kept = {file.stem: self.typed("x", file.name)[1] for file in self.folder.glob("CONTINUE*")}
            self.assertEqual(kept, expected, typed)
            (self.folder / "CONTINUE.zws").chmod(0o600)
        self.assertEqual({file.stat().st_mode & 0o777 for file in self.folder.glob("CONTINUE*")}, {0o600})

    def test_continue_has_the_work_when_empty_sessions_end_with_it(self):
        for _ in range(4):
            sessions = [self.start() for _ in range(5)]
            for session, line in zip(sessions, ["2+3", "2+3", "x←5", "2+3", "2+3"]):
                session.stdin.write(f"2704⌶1 ⋄ {line}\n'rea','dy'\n")
                session.stdin.flush()
                next(said for said in session.stdout if "ready" in said)
            for session in sessions:
                session.send_signal(signal.SIGHUP)
            for session in sessions:
                session.wait(timeout=PATIENCE)
            self.assertEqual(self.typed("x", "CONTINUE")[1:], ["5"])
            for file in self.folder.glob("CONTINUE*"):
                file.unlink()

    def test_what_continues_is_kept_at_home_where_its_folder_takes_nothing(self):
        session = self.start(cwd="/proc", env={"HOME": str(self.folder)})
        session.stdin.write("x←42 ⋄ 2704⌶1 ⋄ 'ready'\n")
        session.stdin.flush()
        while "ready" not in session.stdout.readline():
            pass
        session.terminate()
        session.wait(timeout=PATIENCE)
        self.assertEqual(self.typed("x", "CONTINUE")[1], "42")

    def test_marks_holds_and_external_variables(self):
        self.assertEqual(self.typed(RICH + """ ⋄ _←1 2 ⎕STOP'f' ⋄ _←2400⌶1\n)SAVE w\n≢⎕STOP'f'
            _←⎕FUNTIE'c'⎕FCREATE 1 ⋄ _←⎕FHOLD'c'⎕FSTIE 1 ⋄ {0::⎕EN ⋄ ⎕SAVE ⍵}'w'\n'e'⎕SE.⎕XT'v'\n)LOAD w"""), [
            "0 Trace bits cleared.", "2 Stop bits cleared.", "0 Monitor bits cleared.", "w.zws saved T", "0", "12",
            "Can't load with connection to shared or external variable in session object."])

    def test_a_core_file_gives_up_its_names(self):
        self.typed(RICH + "\n1300⌶1", "DIZODUVNAME=core.bin", "zalvor_core_file=")
        self.assertEqual(self.typed("⎕CY'core.bin' ⋄ x (d 3) (f 1) (3⊃a.b.up.v)"), ["global  6 ¯1 1.5"])


    def test_forms_wait_for_a_display(self):
        nowhere = {"DISPLAY": "", "WAYLAND_DISPLAY": "", "QT_QPA_PLATFORM": ""}
        self.typed("'F'⎕WC'Form' 'Title'('Size' 30 40) ⋄ 'F.B'⎕WC'Button' 'Press'\n)SAVE w")
        self.assertIn("VALUE ERROR", self.typed(")LOAD w\n{0::⎕EM ⎕EN ⋄ F.Caption}0\n)SAVE w2", env=nowhere))
        self.assertEqual(self.typed("F.Caption F.Size F.B.Caption", "w2")[1:],
                         ["Title  30 40  Press"])


class Faults(Workspaces):
    def at_each_step(self, fault, save):
        self.typed("x←1 ⋄ big←⍳1E5\n)SAVE old")
        for step in itertools.count(1):
            shutil.copy(self.file("old.zws"), self.file("w.zws"))
            said = self.typed(f")LOAD w\nx←2\n{save}\nx,+/big", env={"ZALVOR_FAULT": f"{fault}:{step}"})
            if not any("ZALVOR_FAULT" in line for line in said):
                self.assertGreater(step, 6)
                return
            self.assertIn(self.typed("x,+/big", "w")[1:], (["1 5000050000"], ["2 5000050000"]), (fault, step))
            yield said

    def test_a_kill_leaves_the_old_workspace_or_the_new(self):
        for fault, save in ("stop", ")SAVE"), ("tear", "0 ⎕SAVE'w'"):
            for said in self.at_each_step(fault, save):
                for rest in self.folder.glob(".zalvor-*"):  # the new one has a name only to be renamed
                    self.assertIn("ZALVOR_FAULT rename", said)
                    self.typed(")LOAD old\n)SAVE")  # clears up
                    self.assertFalse(rest.exists())

    def test_a_full_disk_is_reported_and_leaves_nothing_behind(self):
        for fault in "fail", "full":
            for said in self.at_each_step(fault, ")SAVE"):
                self.assertEqual(said[-2:], ["Can't save - write failed (disk full?). No space left on device.",
                                             "2 5000050000"])
                self.assertEqual({file.name for file in self.folder.iterdir()}, {"old.zws", "w.zws"})


class Damage(Workspaces):
    def refusals(self, files, operation):
        """One session tries them all, and still has its own names afterwards."""
        for n, data in enumerate(files):
            self.file(f"{n}.zws").write_bytes(data)
        said = self.typed("mine←'kept' ⋄ try←{0::⎕DMX.Message ⋄ 'accepted'⊣" + operation + " ⍕⍵}\n" +
                          "".join(f"try {n}\n" for n in range(len(files))) + "mine", "-Dw", "MAXWS=64M")
        self.assertEqual(said[-1], "kept")
        self.assertEqual(len(said), len(files) + 1, said[-5:])
        return said[:-1]

    def saved(self, lines):
        self.typed(lines)
        return self.file("w.zws").read_bytes()

    def test_cut_and_changed_files_are_refused(self):
        whole = self.saved(RICH + "\nf 3\n)SAVE w")
        chance = random.Random(1)
        files = [whole[:end] for end in (0, 63, 64, 500, HEAP_OFFSET, len(whole) - 9, len(whole) - 1)]
        for at in chance.sample(range(64, len(whole) - 8), 300):
            files.append(patched(whole, at, bytes([whole[at] ^ 1 << chance.randrange(8)])))
        whole = self.saved("long←⍳40000\n)SAVE -force w")
        files += [patched(whole, at, bytes([whole[at] ^ 64])) for at in range(len(whole) - 50000, len(whole) - 8, 4999)]
        self.assertEqual(set(self.refusals(files, "⎕LOAD")), {"Not a workspace"})

    def test_headers_of_other_versions(self):
        whole = self.saved(RICH + "\nf 3\n)SAVE w")
        files = [patched(whole, at, data) for at, data in (
            (2, b"\x12\x23"), (2, b"\x0A\x00"), (2, b"\x11\x77"), (2, b"\x11\x10"), (1, b"\x07"), (LAYOUT_OFFSET, b"\x63"))]
        self.assertEqual(self.refusals(files, "⎕LOAD"), [
            "Workspace generated by a later version of the interpreter", "Workspace predates version 11.0", "Load failed",
            "Not a workspace", "Not a workspace", "Version 18.x workspace contains an unsupported execution stack"])
        self.assertEqual(self.typed(")COPY 5\nx (d 3)")[1:], ["global  6"])

    def test_only_what_earlier_versions_would_lose_has_a_later_format(self):
        scripted = "_←⎕FIX':Namespace s' ':Namespace in' ':EndNamespace' ':EndNamespace' ⋄ all←⎕NS s"
        for later, lines in ((False, RICH), (False, scripted), (True, scripted + " ⋄ part←⎕NS s.in"),
                             (True, "_←⎕FX'watch a' ':Implements Trigger v' '⎕←a.NewValue' ⋄ v←1")):
            with self.subTest(lines):
                self.assertEqual(self.saved(lines + "\n)SAVE -force w")[2:4], b"\x12\x22" if later else b"\x12\x21")
        self.assertEqual(self.typed("v←2", "w")[1:], ["2"])

    def test_forged_words_do_no_harm(self):
        whole = patched(self.saved(RICH + "\n0 ⎕SAVE'w'"), CHECKSUM_OFFSET, bytes(8))
        self.file("w.zws").write_bytes(whole)
        self.assertEqual(self.typed("x (d 3) (m 1 2) (f 1) ⋄ a.b.up ⋄ ⎕IO", "w")[1:], ["global  6 1.5 ¯1", "#.a", "1"])
        chance = random.Random(2)
        places = range(HEAP_OFFSET, len(whole), 8)
        words = [whole[at:at + 8] for at in places] + [struct.pack("<q", n) for n in (0, 1, -1, 511, 1 << 62)] * 50
        files = [patched(whole, at, chance.choice(words)) for at in places]
        at, called = HEAP_OFFSET, []
        while length := abs(struct.unpack_from("<q", whole, at)[0]):
            itself = struct.pack("<q", at - HEAP_OFFSET + 512)
            if whole[at + 16:at + 18] == b"\x45\x51":  # a direct function keeps frames for its next calls: names instead
                called += [patched(whole, at + 8 * word, name) for word in (16, 17)]
            elif whole[at + 16] & 15 == 1:
                name = itself
            if whole[at + 16] & 15 in (1, 5) and length > 6:  # names and records: a link to itself, no counted words
                files += [patched(whole, at + 24, itself), patched(whole, at + 32, itself), patched(whole, at + 32, bytes(8))]
            at += 8 * length
        self.assertLessEqual({"accepted", "Not a workspace"}, set(self.refusals(files, "(⎕NS'').⎕CY")))
        self.assertEqual({"Not a workspace"}, set(self.refusals(called, "{s←⎕NS'' ⋄ _←s.⎕CY ⍵ ⋄ s.d 3}")))

    def test_one_that_was_damaged_before_it_was_saved_gives_up_the_rest(self):
        whole = self.saved("nest←(1 2)'abc',⍳5 ⋄ same←nest ⋄ f←{⍵+1}\n0 ⎕SAVE'w'")
        vector_of_seven = struct.pack("<QQ", 0x617, 7)
        first_item = whole.index(vector_of_seven, HEAP_OFFSET) + len(vector_of_seven)
        self.file("w.zws").write_bytes(sealed(patched(whole, first_item, whole[first_item:first_item + 8])))
        self.assertEqual(self.typed("≢¨nest", "w")[1:], ["2 3 1 1 1 1 1"])
        said = "Items of arrays that were missing in the workspace, and are ⍬ now: 1"
        self.file("w.zws").write_bytes(sealed(patched(whole, first_item, bytes(8))))
        self.assertEqual(self.typed(")LOAD w\n≢¨nest\n)CLEAR\n)COPY w\n≢¨same"), [
            said, "./w.zws saved T", "0 3 1 1 1 1 1", "clear ws", said, "./w.zws saved T", "0 3 1 1 1 1 1"])
        characters_offset = 7 * 8
        name = whole.index("nest".encode("utf-16-le"), HEAP_OFFSET) - characters_offset  # it can be no item
        self.file("w.zws").write_bytes(sealed(patched(whole, first_item, struct.pack("<Q", name - HEAP_OFFSET + 512))))
        self.assertEqual(self.typed(")LOAD w\n)COPY w\nf 1\n⎕NL 2"), [
            "./w.zws is not a ws.", "The file is damaged. What is copied may not be what was saved.", "./w.zws saved T", "not copied nest", "not copied same", "2"])

    def test_a_workspace_that_is_too_large_leaves_the_active_one(self):
        self.typed("x←⍳4E6 ⋄ ⎕SAVE'full' ⋄ 0 ⎕SAVE'names'")
        self.assertEqual(self.typed("y←1\n)LOAD full\n)LOAD names\n)COPY full\ny", "MAXWS=8M"), [
            "ws too large.", "ws too large.", "./full.zws saved T", "WS FULL", "copy did not complete", "1"])

    def test_workspaces_of_other_machines(self):
        for order, width, version in itertools.product("<>", (4, 8), (0x0E04, 0x1000, 0x1221)):
            self.file("w.zws").write_bytes(foreign_workspace(order, width, version))
            with self.subTest(order=order, width=width, version=hex(version)):
                self.assertEqual(self.typed("ab ⋄ ⎕IO", "w")[1:], ["1 ¯2 300  cd", "1"])


def patched(data, at, replacement):
    return data[:at] + replacement + data[at + len(replacement):]


def sealed(data):
    """With the checksum that belongs to it."""
    total, totals, at = 1, 0, 0
    words = [n for n, in struct.iter_unpack("<Q", data[HEAP_OFFSET:])]
    summed = []
    while words[at]:
        length = words[at] - (words[at] >> 63 << 64)
        summed += words[at:at + (4 if length < -8192 else -length)]  # nothing of a free block, the head of a long vector
        at += abs(length)
    roots = bytearray(data[64:HEAP_OFFSET])
    struct.pack_into("<Q", roots, CHECKSUM_OFFSET - 64, 0)
    for n in summed + [n for n, in struct.iter_unpack("<Q", roots)]:
        total = total + n & 2 ** 64 - 1
        totals = totals + total & 2 ** 64 - 1
    return patched(data, CHECKSUM_OFFSET, struct.pack("<Q", max(1, total ^ (totals << 31 | totals >> 33) & 2 ** 64 - 1)))


def foreign_workspace(order, width, version):
    """ab←(1 ¯2 300) 'cd', as the edition with 8-bit characters keeps it."""
    base, heap = 512, bytearray()

    def words(*numbers):
        return struct.pack(f"{order}{len(numbers)}{'iq'[width == 8]}", *numbers)

    def block(native_type, foreign_type, fields, data=b""):
        """On a big-endian machine the fields of a type word begin at its top."""
        kind = struct.pack("<I", native_type) if order == "<" else struct.pack(">I", foreign_type)
        body = words(1) + kind.ljust(width, b"\0") + words(*fields) + data + bytes(-len(data) % width)
        address = base + len(heap)
        heap.extend(words(-1 - len(body) // width) + body)
        return address

    numbers = block(0x31F, 0xF1300000, [3], struct.pack(order + "3h", 1, -2, 300))
    text = block(0x01F, 0xF1000000, [2], bytes([19, 20]))
    value = block(0x617, 0x71600000, [2, numbers, text])
    table_at = base + len(heap) + 7 * width
    name = block(0x2801, 0x10120000, [0, table_at, value], bytes([17, 18, 0]))
    table = block(0x1001, 0x10010000, [name, 0, 0], b"\xFF\0")
    root = block(0x58D5, 0x58D50000, [0, 8, table, 0, 0, 0, 0, 0, 0, 0, 2])
    roots = [0] * 129
    roots[89] = root
    start = bytes([0xAA, 3, version >> 8, version & 255, 18, 2, 199, 0x80 * (order == "<") | 0x20 * (width == 8)])
    if version < 0x0F02:
        roots[:2] = -129 - len(heap) // width, 129
        return start + words(base, *roots) + heap
    header = struct.pack("<QqqII", base, len(heap) + width, 129 * width, 1, 0) + struct.pack("<3Q", 2, 0, 0) * (version >= 0x1200)
    return start + header + words(*roots) + heap + words(0)
