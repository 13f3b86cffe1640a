"""Source that is pasted at a prompt is kept as it was, in the window and on a terminal; copied, it has its colours."""
import re
import subprocess
import textwrap

from desktop import DesktopTest, until
from harness import TOP
from threads_test import Terminal

DIRECT = """\
mean←{
    ⍝ the sum

        ⍝ and how many
  tab←'\t'
  (+/⍵)÷≢⍵  ⍝ divided
 }
"""
TRADITIONAL = """\
∇ r←count to;i
  ⍝ from one on

r←⍳0
      ⍝ one by one
  :For i :In ⍳to
      r,←i
  :EndFor
∇
"""
SCRIPT = """\
:Class Account

    :Field Private sum←0
      ⍝ all of it is indented here
    ∇ Pay amount
      :Access Public
      sum+←amount

      ⍝ no more than that
    ∇
:EndClass
"""


def texts(further_prompt):
    """Names, their source, and forms in which it is pasted."""
    def log_of(source):  # it was typed in a session like this one
        first, *further = source.splitlines(True)
        return " " * 6 + first + "".join(" " * further_prompt + line for line in further)
    for name, source in ("mean", DIRECT), ("count", TRADITIONAL), ("Account", SCRIPT):
        log = log_of(source)
        of_web_page = textwrap.indent(source, "\u00A0" * 4)
        for pasted in source, log, log.lstrip(), textwrap.indent(source, "    "), of_web_page, "\n\n" + source:
            yield name, source, pasted
    for name, file in ("Toolbars", "gallery/toolbars.apln"), ("WebServer", "web_server.apln"):
        source = (TOP / "examples" / file).read_text()
        yield name, source, source


ANEW = """\
∇r←twice x
  r←x×{n}
∇
∇tell
  ⎕←'told',{n},twice 10
∇
∇taken x
  ⎕←'this must not run'
∇
"""

SAME = """
same←{
    source←⊃⎕NGET ⍵ 1
    9=⎕NC ⍺:source≡⎕SRC⍎⍺
    kept←⎕NR ⍺
    _←⎕EX ⍺
    new←⎕NR⊃2 ⎕FIX source
    _←⎕EX ⍺
    kept≡new
}
"""


class PastingTest(DesktopTest):
    def paste_all(self, further_prompt, paste, sees):
        (self.folder / "same").write_text(SAME)
        paste("_←2 ⎕FIX'file://same'")
        for number, (name, source, pasted) in enumerate(texts(further_prompt)):
            with self.subTest(pasted):
                (self.folder / "source").write_text(source)
                paste(pasted)
                paste(f"'text',{number},'{name}'same'source'")
                sees(f"text {number} 1")

    def paste_anew(self, paste, sees):
        paste("taken←1")
        for n in 2, 3:
            paste(ANEW.format(n=n))
            paste("tell")
            sees(f"told {n} {n}0")

    def paste_a_line_that_fails(self, paste, sees):
        paste("first←1\n÷0\nfirst←2")
        paste("'first is',first")
        sees("first is 1")

    def open_window(self):
        self.session = self.start("+s", env={**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "",
                                             "XDG_CONFIG_HOME": ""})
        self.desktop.window("CLEAR WS - Zalvor Tembor-64")

    def copied_runs(self, *keys):
        """What another program gets: pieces of text, and the ink of each."""
        self.desktop.keys(*keys, "ctrl+c")
        page = self.desktop.run("xclip", "-selection", "clipboard", "-o", "-target", "text/html")
        runs = re.findall(r'<span style="background-color: #\w{6}; color: #(\w{6});[^>]*>([^<]*)</span>', page)
        return {text: ink for ink, text in runs}

    def test_copied_code_has_its_colours(self):
        self.open_window()
        comment = " &#39;a&#39; &amp; &quot;b&quot;"
        subprocess.run(["xclip", "-selection", "clipboard"], input="less←{⍺<⍵} ⍝ 'a' & \"b\"", text=True, env=self.desktop.env)
        self.desktop.keys("ctrl+v")
        until(lambda: comment in self.copied_runs("End", "shift+Home"), "the line of the log")
        self.desktop.keys("End", "Return")
        self.desktop.type(")ed less\n")
        until(lambda: {"less", comment} <= set(self.copied_runs("ctrl+a")), "the function")
        inks = self.copied_runs("ctrl+a")
        self.assertIn("&lt;", "".join(inks))
        self.assertNotEqual(inks["less"], inks[comment])

    def test_in_the_window(self):
        self.open_window()

        def copied():
            return subprocess.run(["xclip", "-selection", "clipboard", "-o"], capture_output=True, env=self.desktop.env).stdout

        def log_after(text, *keys):
            """The log takes the text's place on the clipboard once the session has done what the keys say: no copy is under
            way any more that could take the place of the next text."""
            subprocess.run(["xclip", "-selection", "clipboard"], input=text.encode(), env=self.desktop.env)
            self.desktop.keys(*keys, "ctrl+a", "ctrl+c", "ctrl+End")
            return until(lambda: (now := copied()) != text.encode() and now, "the log").decode()

        def log():
            return log_after("not yet")

        def paste(text):
            log_after(text, "ctrl+End", "ctrl+v", "Return")

        def sees(words):
            until(lambda: words in log(), words)

        self.paste_all(6, paste, sees)
        self.paste_anew(paste, sees)
        self.paste_a_line_that_fails(paste, sees)
        self.assertNotIn("\nthis must", log())

    def test_on_a_terminal(self):
        terminal = Terminal(self, "ZALVOR_LINEEDITOR_MODE=1")
        def paste(text):
            terminal.type("\x1b[200~" + text.replace("\n", "\r") + "\x1b[201~\r")

        self.paste_all(7, paste, terminal.wait_for)
        self.paste_anew(paste, terminal.wait_for)
        self.paste_a_line_that_fails(paste, terminal.wait_for)
