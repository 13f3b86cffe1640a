"""⎕SH with real processes: much output, interrupts, and nothing left behind."""
import fcntl
import os
import select
import signal
import termios
import time

from harness import PATIENCE, ProgramTest


def next_byte(pipe):
    return os.read(pipe, 1) if select.select([pipe], [], [], 60)[0] else None


class Shell(ProgramTest):
    def test_a_hundred_megabytes(self):
        output = self.run_script("lines←⎕SH'yes $(printf %099d 7) | head -c 100000000' ⋄ ⎕←(≢lines),≢¨∪lines", "MAXWS=400M")
        self.assertEqual(output.split(), ["1000000", "99"])

    def test_endless_output_fills_the_workspace_and_no_more(self):
        output = self.run_script(r"""⎕←{0::⎕EN ⋄ ⎕SH ⍵}¨'yes' 'yes | tr -d "\n"'""", "MAXWS=16M")
        self.assertEqual(output.split(), ["1", "1"])

    def test_the_child_has_three_descriptors(self):
        inherited = os.open(self.folder, os.O_RDONLY)
        self.addCleanup(os.close, inherited)
        session = self.start(pass_fds=[inherited])
        output, _ = session.communicate("n←'a'⎕NCREATE 0 ⋄ f←'b'⎕FCREATE 0 ⋄ ∊⎕SH'ls /proc/$$/fd; true'\n", timeout=PATIENCE)
        self.assertEqual(output.split(), ["012"])

    def test_an_interrupt_ends_the_command(self):
        os.mkfifo(self.folder / "alive")
        for command in ["sleep 1000", "exec >&-; sleep 1000", "yes", 'trap "" INT TERM; sleep 1000',
                        'trap "trap \\"\\" HUP TERM; while :; do :; done" TERM; while :; do :; done']:
            with self.subTest(command):
                session = self.start(start_new_session=True)
                session.stdin.write(f"{{1000::'stopped' ⋄ ≢⎕SH ⍵}}'exec 5>alive; echo >&5; {command}; sleep 1000'\n"
                                    "≢⎕SH'grep -l \"^PPid:.$PPID$\" /proc/[0-9]*/status 2>&-; true'\n")
                session.stdin.flush()
                alive = os.open(self.folder / "alive", os.O_RDONLY | os.O_NONBLOCK)
                self.assertEqual(next_byte(alive), b"\n")  # the command runs
                session.send_signal(signal.SIGINT)
                self.assertEqual(next_byte(alive), b"")  # and all of it has gone
                os.close(alive)
                self.assertEqual(session.communicate(timeout=PATIENCE)[0].split(), ["stopped", "1"])  # that one: the counter

    def test_on_a_terminal_an_interrupt_ends_all_that_the_command_has_started(self):
        """Ctrl+C reaches the shell, too, which leaves behind what ignores that. The red tool and ⎕TKILL reach nobody else."""
        os.mkfifo(self.folder / "alive")
        ours, theirs = os.openpty()
        self.addCleanup(os.close, ours)
        self.addCleanup(os.close, theirs)
        stubborn = 'sh -c "trap \\"\\" INT TERM; sleep 1000; true"'
        for interrupt in lambda session: session.send_signal(signal.SIGINT), lambda session: os.killpg(session.pid, signal.SIGINT):
            for command in ["sleep 1000", "sleep 1000 & sleep 1000", f"true | {stubborn}", "timeout 1000 sleep 1000",
                            'trap "exit 0" INT; sleep 1000 & wait']:
                with self.subTest(command):
                    session = self.start(start_new_session=True, preexec_fn=lambda: fcntl.ioctl(theirs, termios.TIOCSCTTY, 1))
                    session.stdin.write("stays←⊃⎕SH'sleep 1000 >&- 2>&- & echo $!'\n"
                                        f"{{1000::'stopped' ⋄ ≢⎕SH ⍵}}'exec 5>alive; echo >&5; {command}; true'\n"
                                        "⎕SH'kill ',stays,' && echo stayed'\n")
                    session.stdin.flush()
                    alive = os.open(self.folder / "alive", os.O_RDONLY | os.O_NONBLOCK)
                    self.assertEqual(next_byte(alive), b"\n")
                    interrupt(session)
                    self.assertEqual(next_byte(alive), b"")
                    os.close(alive)
                    self.assertEqual(session.communicate(timeout=PATIENCE)[0].split(), ["stopped", "stayed"])

    def test_what_is_meant_to_go_on_does_and_may_still_write(self):
        os.mkfifo(self.folder / "told")
        (self.folder / "job").write_text("exec 5>told; echo begun >&5; while test -e wait; do sleep .01; done; echo; echo lives >&5")
        for command, cause in [("⎕SH'nohup sh job 2>&1'", signal.SIGHUP),
                               ("⎕SH'nohup sh job & sleep 1000; true'", signal.SIGINT),
                               (")SH sh job &", signal.SIGINT)]:
            with self.subTest(command):
                (self.folder / "wait").touch()
                session = self.start(start_new_session=True)
                session.stdin.write(f"{command}\n'the ','prompt'\n")
                session.stdin.flush()
                with open(self.folder / "told") as told:
                    self.assertEqual(told.readline(), "begun\n")
                    time.sleep(0.5)  # the shell may have to end
                    session.send_signal(cause)
                    next((line for line in session.stdout if "the prompt" in line), None)
                    (self.folder / "wait").unlink()
                    self.assertEqual(told.read(), "lives\n")

    def test_a_command_that_ends_takes_no_other_along(self):
        """Though that writes to the same pipe, as a program does that serves others."""
        output = self.run_script("""ended←{⎕SH'echo $$ >pid; mv pid ended; sleep 1000; true'}&0
serves←{∊⎕SH'until test -e ended; do sleep .01; done; exec 5>/proc/$(cat ended)/fd/1; echo >shared; sleep 1; echo lives'}&0
{}{⎕DL 0.01}⍣{⎕NEXISTS'shared'}0 ⋄ ⎕TKILL ended ⋄ ⎕←⎕TSYNC serves""", timeout=PATIENCE)
        self.assertEqual(output.split(), ["lives"])

    def test_a_command_may_be_as_long_as_the_shell_takes(self):
        output = self.run_script("⎕SH'printf %s ',(9E4⍴'a'),' | wc -c' ⋄ {0::⎕DMX.OSError ⋄ ⎕SH ⍵}2E5⍴'a'")
        self.assertIn("90000", output)
        self.assertIn("too long", output)

    def test_a_started_program_leaves_no_zombie(self):
        self.run_script("process←'/proc/',⍕⎕CMD'true' '' ⋄ {}{⎕DL 0.01}⍣{~⎕NEXISTS process}0", timeout=PATIENCE)

    def test_a_starter_that_ignores_its_children(self):
        session = self.start(preexec_fn=lambda: signal.signal(signal.SIGCHLD, signal.SIG_IGN))
        self.assertEqual(session.communicate("⎕SH'echo once'\n", timeout=PATIENCE)[0].split(), ["once"])

    def test_settings_choose_the_shell_and_frame_the_command(self):
        self.assertEqual(self.run_script("⎕SH'b'", "cmd_prefix=echo a", "cmd_postfix=c $0", "COMSPEC=bash"), "abc bash\n")
        self.assertIn("failed to start", self.run_script("{0::⎕DMX.Message ⋄ ⎕SH ⍵}'true'", "COMSPEC=/no/shell"))
