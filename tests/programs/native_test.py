"""Native calls, where a transcript cannot reach: faults, signals, another process."""
import pathlib
import signal
import subprocess

from harness import PATIENCE, PROGRAM, TOP, ProgramTest

FAULTS = "⎕NA'P libc.so.6|strlen P' ⋄ 'later'⎕NA'P libc.so.6|strlen& P'\n"


class NativeCalls(ProgramTest):
    def interrupted(self, line, afterwards):
        """What a session answers that is interrupted when the line has printed something."""
        session = self.start()
        print(line, file=session.stdin, flush=True)
        while session.stdout.readline().strip() != "started":
            self.assertIsNone(session.poll())
        session.send_signal(signal.SIGINT)
        while "INTERRUPT" not in session.stdout.readline():
            self.assertIsNone(session.poll())
        return session.communicate(afterwards + "\n", timeout=PATIENCE)[0]

    def test_a_fault_is_an_error_when_that_is_asked_for(self):
        script = FAULTS + "⎕←{0::⎕EN ⋄ strlen ⍵}¨8 8\n⎕←{0::⎕EN ⋄ later ⍵}¨8 8"
        self.assertEqual(self.run_script(script, "ErrorOnExternalException=1").split(), ["91"] * 4)

    def test_and_otherwise_fatal(self):
        for function, number in ("strlen", 995), ("later", 996):
            session = self.start("MAXDIZODUVS=0", "zalvor_core_file=")
            self.assertIn(f"Syserror: {number}", session.communicate(f"{FAULTS}{function} 8\n", timeout=PATIENCE)[0])
            self.assertEqual(session.returncode, 3)

    def test_an_interrupt_ends_all_callbacks_of_a_call(self):
        line = ("⎕NA'libc.so.6|qsort =I4[] P P ∇(P P)' ⋄ endless←{⎕←'started' ⋄ {⍵}⍣{0}0} ⋄ "
                "qsort(⍳1E5)1E5 4 'endless'")
        self.assertIn("4", self.interrupted(line, "2+2"))

    def test_an_interrupt_ends_a_row_of_calls_after_the_one_that_runs(self):
        line = ("⎕NA'I4 libc.so.6|usleep U4' ⋄ "  # by the thirtieth time the line is hot
                ":For i :In (30⍴0),1E8 ⋄ ⍎(i>0)/'⎕←''started''' ⋄ z←usleep¨i⍴1000 ⋄ :EndFor")
        self.assertIn("4", self.interrupted(line, "2+2"))

    def test_a_call_goes_on_by_itself_after_an_interrupt(self):
        line = "⎕NA'libc.so.6|sleep& U4' ⋄ t←{⎕←'started'}&0 ⋄ sleep 1000"
        self.assertIn("A previous asynchronous call has not yet completed", self.interrupted(line, "sleep 0"))

    def test_another_process_binds_them_again(self):
        (self.folder / "gone.so").symlink_to("/usr/lib/x86_64-linux-gnu/libz.so.1")
        self.run_script("⎕NA'F8 libm.so.6|cos F8' ⋄ ⎕NA'U8 ./gone.so|compressBound U8' ⋄ {}0 ⎕SAVE'w'")
        (self.folder / "gone.so").unlink()
        answers = self.start().communicate(")LOAD w\n'cos' (cos 0)\ncompressBound 1\n", timeout=PATIENCE)[0]
        self.assertIn("cos  1", answers)
        self.assertIn("VALUE ERROR: External function no longer exists", answers)

    def test_a_host_starts_the_interpreter_and_calls_its_functions(self):
        self.run_script("Count←{⍳2×⍵} ⋄ 'S'⎕WC'OLEServer' ⋄ {}S.⎕FX'r←Twice n' 'r←2×n' ⋄ {}0 ⎕SAVE'w'")
        built, host = pathlib.Path(PROGRAM).parent, self.folder / "host"
        subprocess.run(["cc", TOP / "tests/native/host.c", f"-I{TOP}/include", f"-L{built}", f"-Wl,-rpath,{built}", "-lzalvor",
                        "-pthread", "-o", host], check=True)
        open_input, ended_input = subprocess.PIPE, subprocess.DEVNULL
        for workspace, lines, answers in [("w", open_input, "0 14 -1 0 400"), ("w", ended_input, "0 14 -1 0 400"),
                                          ("missing", open_input, "-6 7 -6 0 0")]:
            with subprocess.Popen([host, workspace], cwd=self.folder, stdin=lines, stdout=subprocess.PIPE,
                                  stderr=subprocess.PIPE) as process:
                try:
                    self.assertEqual(process.wait(timeout=PATIENCE), 0)
                finally:
                    process.kill()
                self.assertIn(f"answers: {answers}", process.stdout.read().decode())
                self.assertEqual(process.stderr.read(), b"")  # the interpreter still waits for a line as its host ends
