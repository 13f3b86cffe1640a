"""Scripts as a shell's programmer sees them: exit codes, what goes to which stream, and surroundings with little in them."""
import os
import resource
import shutil
import signal
import subprocess
import unittest

from harness import PATIENCE, PROGRAM, ProgramTest, until

FAILS = "⎕←'data'\n÷0\n⎕←'never'\n"


class Scripts(ProgramTest):
    def script(self, text, name="job.apl"):
        (self.folder / name).write_text(text, encoding="utf-8")
        return name

    def run_program(self, *arguments, **options):
        """The exit code, the standard output and the standard error."""
        given = {"stdin": subprocess.DEVNULL, "stdout": subprocess.PIPE, "stderr": subprocess.PIPE, "timeout": 300, **options}
        done = subprocess.run([PROGRAM, *arguments], cwd=self.folder, encoding="utf-8", **given)
        return done.returncode, done.stdout, done.stderr

    def test_errors_go_to_the_standard_error(self):
        self.script(FAILS)
        report = "DOMAIN ERROR: Divide by zero\n ÷0\n ∧\n"
        self.assertEqual(self.run_program("-script", "job.apl"), (4, "data\n", report))
        self.assertEqual(self.run_program("-script", "job.apl", stderr=subprocess.STDOUT), (4, "data\n" + report, None))
        # A line that the script has left open: it stays as it is, but where both lead to one place the report begins another.
        self.script("⍞←'half'\n÷0\n⍞←' a line'\n")
        self.assertEqual(self.run_program("-q", "-script", "job.apl"), (0, "half\n a line\n", report))
        self.assertEqual(self.run_program("-q", "-script", "job.apl", stderr=subprocess.STDOUT),
                         (0, f"half\n{report} a line\n", None))
        self.assertEqual(self.run_program("-C", stdin=None, input="⎕←1\n÷0\n")[::2], (2, ""))
        self.script("'m'⎕WC'MsgBox' 'Backup' 'Disk full' ⋄ ⊃⌽⎕DQ'm'")  # nobody would see the box
        nowhere = {key: value for key, value in os.environ.items() if key not in ("QT_QPA_PLATFORM", "DISPLAY", "WAYLAND_DISPLAY")}
        self.assertEqual(self.run_program("job.apl", env=nowhere)[2], "Backup: Disk full\n")
        self.script(")SH no-such-program\n")
        code, output, errors = self.run_program("job.apl")
        self.assertEqual((code, output, "Command interpreter failed" in errors), (0, "", True))

    def test_what_a_script_writes_to_a_stream_by_its_name_stands_in_its_place(self):
        self.script("⎕←1\n_←(⊂'2')⎕NPUT'/dev/stderr' 2\n⎕←3\n_←(⊂'4')⎕NPUT'/dev/stdout' 1\n_←(1 1⍴5)⎕CSV'/dev/stdout'\n÷0\n")
        with (self.folder / "all").open("w") as file:
            self.run_program("job.apl", stdout=file, stderr=file)
        self.assertEqual((self.folder / "all").read_text().splitlines()[:6], [*"12345", "DOMAIN ERROR: Divide by zero"])

    def test_what_comes_behind_a_line_is_there_for_those_who_read_the_input_by_its_name(self):
        self.script("⎕←⍞ ⋄ t←'/dev/stdin'⎕NTIE 0 ⋄ ⎕←(⎕NREAD t 80 2),⎕NSIZE t ⋄ ⎕←⍞ ⋄ ⎕←∊⊃⎕NGET'/dev/stdin' 1")
        self.assertEqual(self.run_program("job.apl", stdin=None, input="head\nabc\n1\n2\n", timeout=PATIENCE),
                         (0, "head\nab 8\nc\n12\n", ""))

    def test_a_table_is_read_in_pieces_from_a_pipe_and_whoever_reads_on_has_the_rest(self):
        lines = """_←⎕SH'mkfifo pipe' ⋄ _←⎕SH'(seq 3000 >pipe) >&- 2>&- &' ⋄ read←⎕CSV⍠'Records' 900
p←'pipe'⎕NTIE 0 0 ⋄ ⎕←+/∊{read p'' 2}¨⍳3 ⋄ ⎕←¯1↓⎕NREAD p 80 5 ⋄ ⎕←+/∊⎕CSV p'' 2
t←'/dev/stdin'⎕NTIE 0 ⋄ ⎕←+/∊{read t'' 2}¨⍳3 ⋄ ⎕←⎕NREAD t 80 3 ⋄ ⎕←⍞
"""
        rows = "".join(f"{row}\n" for row in range(1, 2701))
        behind = "abcde\n⎕←'next' ⋄ ⎕←⊃⎕NGET'/dev/stdin' 1\nrest\n"
        output = self.run_program("-q", stdin=None, input=lines + rows + behind, timeout=PATIENCE)[1]
        self.assertEqual(output.split(), ["3646350", "2701", "852449", "3646350", "abc", "de", "next", "rest"])

    def test_a_tied_stream_is_the_session_own(self):
        for name, access in ("/dev/stdout", ""), ("/dev/stdout", " 1"), ("/dev/fd/1", " 1"), ("/proc/self/fd/1", ""):
            self.script(f"⎕←1\nt←'{name}'⎕NTIE 0{access}\n⍞←2\n'3'⎕NAPPEND t\n⎕←4\n⎕NUNTIE t\n⎕←5\n")
            with (self.folder / "all").open("w") as file:
                self.run_program("job.apl", stdout=file)
            self.assertEqual("".join((self.folder / "all").read_text().split()), "12345")

    def test_a_long_text_goes_out_in_parts(self):
        self.script("⍞←3E7⍴'abc' ⋄ (⊂⎕SH'grep VmHWM /proc/$PPID/status')⎕NPUT'most'\n")
        self.assertEqual(len(self.run_program("job.apl")[1].strip()), 3E7)
        self.assertLess(int((self.folder / "most").read_text().split()[1]), 100_000)  # kilobytes

    def test_what_goes_into_a_file_or_program_is_not_folded(self):
        self.script("⎕←40000⍴'x'\n⎕PW←50\n⎕←60⍴'y'\n⎕LX←'⎕←40000⍴1 ⋄ ⎕OFF'\n)SAVE tool\n")
        self.assertEqual(self.run_program("job.apl")[1].splitlines()[:3], [40000 * "x", 50 * "y", "      " + 10 * "y"])
        self.assertEqual(self.run_program("tool.zws")[1].splitlines()[1:], [" ".join("1" * 40000)])

    def test_a_prompt_may_be_written_by_a_line_of_its_own(self):
        self.script("⍞←'Name: '\nname←6↓⍞\n⎕←name\n⍞←'Name: '\n:If 1\n⎕←6↓⍞\n:EndIf\n")
        self.assertEqual(self.run_program("job.apl", stdin=None, input="Christopher\nAnn\n")[1],
                         "Name: Christopher\nName: Ann\n")

    def test_a_long_block_takes_no_longer_than_its_lines(self):
        def most():
            resource.setrlimit(resource.RLIMIT_CPU, (3, 3))
        lines = 500 * ["  g←{", "    ⍵=0:1", "    {⍵}⍵", "  }"]
        for first, last, said in (["f←{"], ["  g ⍵}", "⎕←f 5"], "5\n"), ([":If 1"], [":EndIf", "⎕←g 5"], "5\n"), (["f←{", "{⍵"], [], ""):
            with self.subTest(first=first):
                self.script("\n".join([*first, *lines, *last]))
                self.assertEqual(self.run_program("job.apl", preexec_fn=most)[:2], (0 if said else 4, said))

    def test_lines_go_on_where_they_were_when_a_thread_fails(self):
        self.script("⎕FX'fail x' '{}⎕TGET x' '÷0'\nt←fail&1\n{}⎕TPUT 1 ⋄ {}⎕DL 0.1 ⋄ ⎕←'first'\n⎕←'second' ⎕TID\n")
        report = "1:DOMAIN ERROR: Divide by zero\nfail[2] ÷0\n        ∧\n"
        self.assertEqual(self.run_program("-q", "job.apl"), (0, "first\n second  0\n", report))
        self.assertEqual(self.run_program("job.apl"), (4, "", report))
        # A session's prompt goes to the thread that has failed, and the end of the input ends the session: nothing may
        # wait for ever for what that thread should have brought.
        self.assertEqual(self.run_program("-q", stdin=None, input="⎕FX'fail' '÷0'\n{}⎕TGET 1⊣fail&⍬\n", timeout=PATIENCE)[0], 0)

    def test_data_that_cannot_be_written_is_an_error(self):
        self.script("⎕←'data'\n")
        with open("/dev/full", "w") as full:
            self.assertEqual(self.run_program("job.apl", stdout=full),
                             (2, None, "The output cannot be written: No space left on device\n"))

    def test_whoever_works_in_a_form_outlasts_the_reader_of_its_output(self):
        tell = "⎕←'nobody' ⋄ ⎕←'reads'"
        form = ("'f'⎕WC'Form' ⋄ 'f.t'⎕WC'Timer' 10('Event' 'Timer' 'tick')\n"
                "∇tick\n→(~⎕NEXISTS'gone')/0\n%s⎕EX'f'\n∇\n''⎕NPUT'begun' ⋄ ⎕DQ'f'\n%s\n")
        plain = f"''⎕NPUT'begun'\n:While ~⎕NEXISTS'gone' ⋄ z←⎕DL 0.01 ⋄ :EndWhile\n{tell}\n"
        for text, reader, goes_on in ((form % (f"{tell}\n", ""), os.openpty, True), (form % ("", tell), os.pipe, True),
                                      (plain, os.openpty, False), (plain, os.pipe, False)):
            with self.subTest(text=text, reader=reader.__name__):
                self.script(f"{text}''⎕NPUT'done'\n")
                ours, theirs = reader()
                program = subprocess.Popen([PROGRAM, "job.apl"], cwd=self.folder, stdin=subprocess.DEVNULL, stdout=theirs,
                                           stderr=subprocess.DEVNULL)
                os.close(theirs)
                until((self.folder / "begun").exists, "its begin")
                os.close(ours)
                (self.folder / "gone").touch()
                self.assertEqual(program.wait(PATIENCE), 2)
                self.assertEqual((self.folder / "done").exists(), goes_on)
                for name in "begun", "gone", "done":
                    (self.folder / name).unlink(missing_ok=True)

    def test_a_command_that_does_nothing_ends_the_script(self):
        self.script("kept←1\n)SAVE other\n")
        self.assertEqual(self.run_program("job.apl")[0], 0)
        for copy in "twice", "twice.zws":
            shutil.copy(self.folder / "other.zws", self.folder / copy)
        for command in (")DROP twice", ")ED f", ")SAVE", ")SAVE no/such/folder", ")SAVE -newer x", ")LOAD none", ")XLOAD none", ")COPY none",
                        ")COPY other none", ")CS none", ")SVAE work"):
            with self.subTest(command):
                self.script(f"⎕←'before'\n{command}\n⎕←'after'\n")
                code, output, errors = self.run_program("job.apl")
                self.assertEqual((code, output), (4, "before\n"))
                self.assertTrue(errors)
                self.assertEqual(self.run_program("-q", "job.apl")[:2], (0, "before\nafter\n"))
        self.script(")COPY other none kept\n⎕←kept\n")  # something has come
        code, output, _ = self.run_program("job.apl")
        self.assertEqual((code, output.splitlines()[-1]), (0, "1"))

    def test_nothing_goes_on_without_the_file_to_begin_with(self):
        (self.folder / "broken.zws").write_text("no workspace")
        for name in "none", "none.zws", "broken.zws", "none.apln", "none.apl":
            with self.subTest(name):
                code, output, errors = self.run_program(name, stdin=None, input="⎕←'typed'\n")
                self.assertEqual((code, output), (1, ""))
                self.assertIn(name, errors)
        self.assertIn("typed", self.run_program("-q", "none.zws", stdin=None, input="⎕←'typed'\n")[1])

    def test_a_file_named_like_a_script_is_one(self):
        self.script("⎕←1↓2 ⎕NQ'.' 'GetCommandLineArgs'\nf←{\n  ⍵+1\n}\n:If 1\n  ⎕←f 2\n:EndIf\n")
        expected = (0, " one  a=b  +s  -c \n3\n", "")
        self.assertEqual(self.run_program("MAXWS=64M", "job.apl", "one", "a=b", "+s", "-c"), expected)
        self.assertEqual(self.run_program("-q", "-script", "job.apl", "one", "a=b", "+s", "-c"), expected)

    def test_names_that_are_no_utf8_reach_the_files(self):
        name = b"d\xfc.txt"
        (self.folder / os.fsdecode(name)).write_text("found")
        self.script("names←(2 ⎕NQ'.' 'GetEnvironment' 'NAME')(2⊃2 ⎕NQ'.' 'GetCommandLineArgs')(⊃⊃⎕NINFO⍠1⊢'d*')\n"
                    "⎕←{⊃⊃⎕NGET ⍵ 1}¨names\n⎕←{⊃⎕SH'cat ',⍵}¨names\n")
        self.assertEqual(self.run_program("job.apl", name, env={**os.environb, b"NAME": name}),
                         (0, 2 * " found  found  found \n", ""))

    def test_the_exit_code_is_the_whole_expression(self):
        for line, expected in ("⎕OFF 0≠2", 1), ("⎕OFF 10×0", 0), ("late←{2×⍵}\n{⎕OFF 1+late ⍵}3", 7), ("⎕OFF 1+÷0", 4):
            with self.subTest(line):
                self.script(line + "\n")
                self.assertEqual(self.run_program("job.apl")[0], expected)

    def test_a_destructor_writes_before_a_failing_line_ends_the_script(self):
        self.script("⎕FIX':Class Log' '∇End' ':Implements Destructor' '⎕←''written'' ⋄ ⎕OFF' '∇' ':EndClass'\nlog←⎕NEW Log\n÷0\n")
        self.assertEqual(self.run_program("job.apl")[:2], (4, "written\n"))

    def test_a_workspace_that_traps_the_end_of_its_input_works_on(self):
        for read, name in ("⍞", "texts"), ("⎕", "values"):
            with self.subTest(read):
                self.script(f"⎕LX←'{{1005::⎕←''all read'' ⋄ ∇{read}}}0 ⋄ {{1005::∇⍵ ⋄ {read}}}0'\n)SAVE {name}\n")  # who tries again is ended
                self.run_program("job.apl")
                self.assertEqual(self.run_program(f"{name}.zws", stdin=None, input="1\n2\n")[1].count("all read"), 1)

    def test_a_block_that_is_not_closed_is_an_error(self):
        self.script("⎕←1\nf←{\n⍵\n⎕←2\n")
        self.assertEqual(self.run_program("job.apl"), (4, "1\n", "don't know how to fix this\nf←{\n"))
        self.script(":If 1 ⋄ 5 ⋄ :EndWhile\n⎕←'next'\n")
        wrong = 'SYNTAX ERROR: Unmatched control structure: ":EndWhile"\n'
        self.assertEqual(self.run_program("job.apl"), (4, "", wrong))
        self.assertEqual(self.run_program("-q", "job.apl"), (0, "next\n", wrong))

    def interrupt(self, command):
        """Ctrl+C in a line for bash, once it has said that it runs: how it ended, and what it said after that."""
        shell = subprocess.Popen(["bash", "-c", command], cwd=self.folder, encoding="utf-8", stdin=subprocess.DEVNULL,
                                 stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, start_new_session=True)
        while "runs" not in shell.stdout.readline():
            pass
        os.killpg(shell.pid, signal.SIGINT)
        said, _ = shell.communicate(timeout=PATIENCE)
        return shell.returncode, said.strip()

    def test_an_interrupt_ends_the_shells_loop_too(self):
        self.script("⎕←'runs'\n⎕DL 1000\n")
        for program in f"{PROGRAM} job.apl", f"{PROGRAM} <job.apl":
            code, said = self.interrupt(f"for i in 1 2 3; do {program}; done; echo went on")
            self.assertEqual((code, "went on" in said), (-signal.SIGINT, False), program)
        self.script("{1003::⎕←'tidied up' ⋄ ⎕←'runs' ⋄ ⎕DL 1000}0\n÷0\n")  # that is what ends it
        self.assertEqual(self.interrupt(f"{PROGRAM} job.apl; echo $?"), (0, "tidied up\n4"))

    @unittest.skipIf(subprocess.run(["unshare", "-rpf", "true"], stderr=subprocess.DEVNULL).returncode, "no containers here")
    def test_an_interrupted_container_has_the_same_exit_code(self):
        self.script("⎕←'runs'\n⎕DL 1000\n")
        self.assertEqual(self.interrupt(f"unshare -rpf {PROGRAM} job.apl; echo $?"), (0, "130"))
