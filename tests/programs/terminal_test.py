"""A session on a terminal: what its keys, its width and pasted text do without any window."""
import fcntl
import os
import signal
import struct
import termios

from harness import PATIENCE, ProgramTest
from threads_test import Terminal


class TerminalSession(ProgramTest):
    def test_cutting_nothing_leaves_the_prompt(self):
        terminal = Terminal(self)
        for key in "\x15", "\x17":  # Ctrl+U, Ctrl+W
            terminal.type("⍞←'Name: ' ⋄ who←⍞\r")
            terminal.wait_for("Name: ", Terminal.RAW_MODE)
            terminal.type(key + "Ann\r'<',who,'>'\r")
            terminal.wait_for("<Name: Ann>")

    def test_functions_of_several_lines_are_taken(self):
        terminal = Terminal(self)
        terminal.type("\x1b[200~next←{\r  ⍝ one more\r  ⍵+1\r}\r:For i :In 41 42\r  'got',next i\r:EndFor\x1b[201~\r")
        terminal.wait_for("got 42", "got 43")
        terminal.type("∇r←twice x\r")
        terminal.wait_for("[1]")  # the editor of lines is as it was
        terminal.type("r←2×x\r∇\r'is',twice 21\r")
        terminal.wait_for("is 42")

    def test_an_open_definition_outlasts_a_request_to_end(self):
        for number in "", "-2":
            terminal = Terminal(self)
            terminal.type("∇r←twice x\r")
            terminal.wait_for("[1]")
            terminal.type("r←2×x\r")
            terminal.wait_for("[2]")
            terminal.process.terminate()
            terminal.wait_for("are in", f"dizoduv{number}.texts")
            self.assertEqual(terminal.process.wait(PATIENCE), 2)
            self.assertIn("\nr←twice x\nr←2×x\n", (self.folder / f"dizoduv{number}.texts").read_text())

    def test_an_open_definition_outlasts_its_terminal(self):
        terminal = Terminal(self)
        terminal.type("∇r←twice x\r")
        terminal.wait_for("[1]")
        terminal.type("r←2×x\r")
        terminal.wait_for("[2]")
        with open(os.devnull) as nobody:
            os.dup2(nobody.fileno(), terminal.ours)
        terminal.process.wait(PATIENCE)
        self.assertIn("\nr←twice x\nr←2×x\n", (self.folder / "dizoduv.texts").read_text())

    def test_an_interrupt_ends_a_long_list(self):
        for line, done, command, begins in [
                ("{}{⍎'v',(⍕⍵),'←0'}¨⍳50000 ⋄ 'rea','dy'", "ready", ")VARS", "v1000"),
                ("z←⎕FX'r n' '→n↓3' 'r n-1' '÷0' ⋄ r 50000", "DOMAIN ERROR", ")SI", "#.r[2]")]:
            with self.subTest(command):
                terminal = Terminal(self)
                terminal.type(line + "\r")
                terminal.wait_for(done, Terminal.RAW_MODE)
                terminal.type(command + "\r")
                terminal.wait_for(begins)  # the rest waits for a reader
                terminal.process.send_signal(signal.SIGINT)
                terminal.wait_for("INTERRUPT", Terminal.RAW_MODE)

    def test_the_print_width_follows(self):
        terminal = Terminal(self, "AUTO_PW=1")
        for columns in 150, 200:
            fcntl.ioctl(terminal.ours, termios.TIOCSWINSZ, struct.pack("4H", 40, columns, 0, 0))
            terminal.type("'wide',⎕PW\r")
            terminal.wait_for(f"wide {columns}")

    def test_a_key_saves_the_workspace_and_keeps_the_line(self):
        terminal = Terminal(self)
        terminal.type(")WSID work\r'ty','ped'")
        terminal.wait_for("was CLEAR WS", "'ty'")
        terminal.type("\x13")  # Ctrl+S
        terminal.wait_for("work.zws saved", "'ty','ped'")
        self.assertTrue((self.folder / "work.zws").exists())
        terminal.type("\r")
        terminal.wait_for("typed")
