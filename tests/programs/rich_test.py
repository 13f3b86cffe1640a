"""RichEdit, Animation and the comments of a Grid: damaged files, paper, and real keys, drags and pixels."""
import os
import random
import signal
import struct
import subprocess

from desktop import DesktopTest, until
from harness import PATIENCE, ProgramTest, seconds_used

LETTER = (rb"{\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f0\fswiss\fcharset0 Arial;}{\f1\fcharset128 G{\*\falt H};}}"
          rb"{\colortbl;\red255\green0\blue9;}\pard{\*\pn\pnlvlbody\pnucrm}\qj\li700\fi-300\ri90\tx900\sb20\fs30 one\tab"
          rb"{\b\cf1\highlight1\up4 tw\'f6}\line{\f1\'82\'a0}\uc1\u-10179?\u-8704?\par\page{\pict\bin3 }}}}{\protect end}}")


def chunk(name, body):
    return name + struct.pack("<I", len(body)) + body + b"\0" * (len(body) % 2)


def avi(frames, depth=8, packing=1, size=(4, 2)):
    table = struct.pack("<3I", 0xFF0000, 0x00FF00, 0x0000FF) if depth == 8 else b""
    form = struct.pack("<IiiHH6I", 40, *size, 1, depth, packing, 0, 0, 0, len(table) // 4, 0) + table
    stream = chunk(b"LIST", b"strl" + chunk(b"strh", b"vids" + struct.pack("<6I", 0, 0, 0, 0, 1, 50)) + chunk(b"strf", form))
    movie = b"".join(chunk(b"LIST", b"rec " + chunk(b"00dc", frame)) for frame in frames)
    return chunk(b"RIFF", b"AVI " + chunk(b"LIST", b"hdrl" + stream) + chunk(b"JUNK", b"x") + chunk(b"LIST", b"movi" + movie))


# Red with a green right half; the same again; then only the upper right pixel turns blue.
RUNS = avi([bytes([2, 0, 2, 1, 0, 0, 2, 0, 2, 1, 0, 1]), b"", bytes([0, 2, 3, 1, 1, 2, 0, 1])])
PLAIN = avi([bytes(range(24))] * 2, depth=24, packing=0)


def forged(whole, chance, pieces):
    data = bytearray(whole)
    for _ in range(chance.randint(1, 4)):
        at, piece = chance.randrange(len(data)), chance.choice(pieces + [chance.randbytes(1)])
        data[at:at + (len(piece) if whole.startswith(b"RIFF") else chance.randrange(3))] = piece
    return bytes(data)


class DamagedFilesTest(ProgramTest):
    def outcomes(self, files, suffix, line):
        """For each file 0, or the number of the error of the line, which has the file's name in ⍵."""
        for i, data in enumerate(files, 1):
            (self.folder / f"{i}{suffix}").write_bytes(data)
        output = self.run_script("'f'⎕WC'Form' ⋄ 'f.r'⎕WC'RichEdit' ⋄ 'f.a'⎕WC'Animation' ⋄ f.Event←1001 1\n"
                                 "paint←{_←⎕NQ f 1001 ⋄ ⎕DQ f}\n"
                                 f"⎕←{{0::⎕EN ⋄ {line} ⋄ _←paint 0 ⋄ 0}}¨⍕¨⍳{len(files)}")
        return [int(word) for word in output.splitlines()[-1].split()]

    def read(self, files):
        """What is read must also be written, read again, and printed."""
        return self.outcomes(files, ".rtf", "f.r.File←⍵ ⋄ _←2 ⎕NQ f.r'FileRead' ⋄ t←f.r.Text ⋄ f.r.RTFText←f.r.RTFText ⋄ "
                                            "t≢f.r.Text:¯1 ⋄ _←f.r.RTFPrint'PDF,out.pdf'('Pages' 1 2)")

    def play(self, files):
        return self.outcomes(files, ".avi", "_←f.a.AnimOpen⊂⍵ ⋄ _←f.a.AnimPlay 1 0")

    def test_cut_files_are_refused(self):
        for whole, attempt in (LETTER, self.read), (RUNS, self.play), (PLAIN, self.play):
            self.assertEqual(attempt([whole[:n] for n in range(1, len(whole) + 1)]), [11] * (len(whole) - 1) + [0])

    def test_forged_files_are_read_or_refused(self):
        chance = random.Random(5)
        words = [b"{", b"}", b"\\", b"-", b";", b"99999999999", b"32767", b"\\u", b"\\uc", b"\\bin", b"\\'", b"\\*", b"\\par", b"\xff"]
        numbers = [struct.pack("<I", n) for n in (0, 1, 1000, 2**31 - 1, 2**31, 2**32 - 1)] + [b"LIST"]
        self.assertEqual(set(self.read([forged(LETTER, chance, words) for _ in range(300)])), {0, 11})
        self.assertEqual(set(self.play([forged(whole, chance, numbers) for whole in [RUNS, PLAIN] * 300])), {0, 11})

    def test_deep_nesting_and_huge_counts(self):
        many, huge = 200_000, b"99999999999999"
        texts = {b"{" * many + b"}" * many: 11, b"{" * 900 + b"x" + b"}" * 900: 0, rb"\bin" + huge + b" x": 11, rb"\bin-1 x": 11,
                 rb"\tx9" * many + b"x": 0, b"\\" + b"a" * many: 0, rb"{\fonttbl\f0 " + rb"a\b " * many + rb"}\f0 x": 0,
                 b"".join(b"\\" + word + sign + huge + b" x\\par" for sign in (b"", b"-")
                          for word in b"fs up dn li fi ri sb tx cf f ansicpg u uc".split()): 0}
        self.assertEqual(self.read([rb"{\rtf1 " + text + b"}" for text in texts]), list(texts.values()))
        nested = b"".join(b"LIST" + struct.pack("<I", 12 * n + 4) + b"movi" for n in reversed(range(many)))
        self.assertEqual(self.play([chunk(b"RIFF", b"AVI " + nested), avi([b"\0\1"], size=(30000, 30000)),
                                    avi([b"\0\1"] * many, size=(1000, 1000))]), [11, 11, 0])


class PrintingTest(ProgramTest):
    def pages(self, name):
        """The words of each."""
        text = subprocess.check_output(["pdftotext", "-layout", self.folder / f"{name}.pdf", "-"], text=True)
        return [page.split() for page in text.split("\f")[:-1]]

    def test_every_word_is_printed_once_on_the_pages_that_are_asked_for(self):
        self.run_script(r"""
            'f'⎕WC'Form' ⋄ 'f.r'⎕WC'RichEdit'('PageWidth' 4000)
            f.r.RTFText←'{\rtf1\fs60\qj ',(∊{'w{\b ',(⍕⍵),'} '}¨⍳150),'\page\ql ',(99⍴'x'),'\par{\*\pn\pnlcrm}a\par b}'
            _←f.r.RTFPrint⊂'PDF,all.pdf'
            _←f.r.RTFPrint'PDF,second.pdf'('Pages' 2)
            _←f.r.RTFPrint'PDF,rest.pdf'('pages' 2 99)
            f.r.SelText←(1 4)(1 9) ⋄ 'p'⎕WC'Printer' 'PDF,joined.pdf'('PrintRange' 'Selection')
            _←f.r.RTFPrint p ⋄ p.NewPage ⋄ _←f.r.RTFPrint'#.p'('Pages' 1) ⋄ p.Print
            f.r.Text←'' ⋄ _←f.r.RTFPrint⊂'PDF,none.pdf'""")
        *words, last = pages = self.pages("all")
        self.assertGreater(len(words), 1)
        self.assertEqual(sum(words, []), [f"w{n}" for n in range(1, 151)])
        self.assertEqual(("".join(last[:-4]), last[-4:]), ("x" * 99, ["i.", "a", "ii.", "b"]))
        self.assertEqual([self.pages(name) for name in ("second", "rest", "joined")],
                         [pages[1:2], pages[1:], [["w2", "w3"], pages[0]]])
        self.assertFalse((self.folder / "none.pdf").exists())


class InterruptTest(ProgramTest):
    def test_filling_ends_half_way_and_the_control_goes_on(self):
        session = self.start("MAXWS=1G")
        print("'f'⎕WC'Form' ⋄ 'f.r'⎕WC'RichEdit' ⋄ lines←200000⍴⊂'a line'",
              "fill←{1000::≢f.r.Text ⋄ ⎕←'filling' ⋄ {f.r.Text←lines ⋄ ∇⍵}⍵}",
              "partly←{(1<n)∧(≢lines)>n←fill ⍵:'partly' ⋄ ∇⍵}", "partly 0", sep="\n", file=session.stdin, flush=True)
        for attempt in range(24):  # ever later: a filling has other phases, and machines differ
            if "filling" not in (said := session.stdout.readline()):
                break
            enough = seconds_used(session) + 0.05 * 1.3 ** attempt
            until(lambda: seconds_used(session) > enough, "a session that computes")
            session.send_signal(signal.SIGINT)
        self.assertIn("partly", said)
        output, _ = session.communicate("f.r.Text←'one' 'two' ⋄ f.r.(Text SelText)\n", timeout=PATIENCE)
        self.assertEqual(output.split(), "one two 1 1 1 1".split())


class RealInputTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Rich'(50 50)(400 600)('Coord' 'Pixel')('Event' 1001 1)", *lines, "⎕NQ f 1001 ⋄ _←⎕DQ f")
        self.form = self.served_form("Rich", "")

    def value(self, expression):
        self.say(f"⎕NQ f 1001 ⋄ _←⎕DQ f ⋄ 'is',{expression}")
        return " ".join(self.expect(self.session, "is").split()[1:])

    def await_value(self, expression, wanted):
        until(lambda: self.value(expression) == wanted, f"{expression} to be {wanted}")

    def await_pixels(self, places, wanted):
        form = " ".join(f"%[hex:p{{{x},{y}}}]" for x, y in places)
        until(lambda: self.value("0") and self.desktop.run("import", "-window", self.form, "-depth", 8, "-format", form, "info:")
              == wanted, f"the pixels {wanted}")
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{self._testMethodName}.png", self.form)

    def test_a_drag_from_inside_the_selection_selects_anew(self):
        self.begin("'f.r'⎕WC'RichEdit'('one two' 'three')(0 0)(200 300)('SelText'(1 1)(2 6))",
                   "'f.e'⎕WC'Edit'('one two' 'three')(200 0)(200 300)('Style' 'Multi')('SelText'(1 1)(2 6))")
        for name, top in (("r", 0), ("e", 200)):
            self.desktop.drag(self.form, (3, top + 10), (200, top + 10))
            self.await_value(f"f.{name}.(SelText,Text)", "1 1 1 8 one two three")

    def test_typing_and_pasting_keep_formats(self):
        self.begin("'f.r'⎕WC'RichEdit' ''(0 0)(400 600)",
                   r"f.r.RTFText←'{\rtf1 {\protect\i Name:} \par}' ⋄ refused←0 ⋄ f.r.onProtected←'⍎refused+←1'")
        self.desktop.click(self.form, 300, 200)
        self.await_value("f.r.SelText", "1 7 1 7")
        self.value("f.r.CharFormat←'Bold'")
        self.desktop.type("Ada")
        self.desktop.keys("ctrl+a", "ctrl+x", "End", "shift+Left", "shift+Left", "ctrl+c", "End", "Return", "ctrl+v", "shift+Home")
        self.await_value("f.r.Text,f.r.SelText,refused", "Name: Ada da 2 1 2 3 1")
        self.assertEqual(self.value("⊃f.r.CharFormat"), "AutoColour Bold")
        self.desktop.keys("ctrl+z", "ctrl+a", "ctrl+c", "End", "ctrl+v")
        self.await_value("f.r.Text", "Name: Ada Name: Ada")
        self.assertEqual(self.value("{f.r.SelText←⍵ ⋄ ⊃f.r.CharFormat}(2 1)(2 3)"), "AutoColour Italic Protected")
        self.value("{f.r.SelText←⍵ ⋄ f.r.CharFormat←'Protected'}(1 1)(9 9)")
        self.desktop.keys("ctrl+z", "ctrl+Home", "End", "BackSpace")
        self.await_value("f.r.Text,refused", "Name: Ada Name: Ada 2")

    def test_the_print_box_answers_what_printing_takes(self):
        self.begin("'f.r'⎕WC'RichEdit'(⍕⍪⍳200) ⋄ 'p'⎕WC'Printer' 'PDF,out.pdf'")
        self.say("chosen←p.RTFPrintSetup('Pages' 2 3 9)1 0")
        self.desktop.window("Print")
        self.desktop.keys("Return")
        self.assertEqual(self.value("1↓chosen"), "Pages 2 3 9 1 0")
        self.assertEqual(self.value("⎕NEXISTS'out.pdf'⊣f.r.RTFPrint chosen"), "1")
        self.say("chosen←f.r.RTFPrintSetup ⍬")  # without any printer
        self.desktop.window("Print")
        self.desktop.keys("Return")
        self.assertEqual(self.value("⎕NEXISTS'print.pdf'⊣f.r.RTFPrint chosen"), "1")

    def test_a_frame_in_runs_is_laid_over_the_one_before(self):
        (self.folder / "runs.avi").write_bytes(RUNS)
        self.begin("'f.a'⎕WC'Animation'(0 0)('BCol' 255 255 0) ⋄ f.a.AnimOpen'runs'")
        corners = [(0, 0), (3, 0), (3, 1)]
        self.await_pixels(corners, "FF0000 00FF00 00FF00")
        self.say("f.a.Transparent←1 ⋄ f.a.AnimPlay 1")
        self.await_pixels(corners, "FFFF00 0000FF 00FF00")

    def test_a_comment_is_rich_and_is_moved_and_sized(self):
        self.begin("'f.g'⎕WC'Grid'(9 6⍴⍳54)(0 0)(400 600)('TitleWidth' 40)('TitleHeight' 20)('CellWidths' 80)('CellHeights' 20)",
                   "'f.g.e'⎕WC'Edit' ⋄ f.g.Input←f.g.e",
                   r"f.g.AddComment 1 1 '{\rtf1{\colortbl;\blue255;}{\highlight1\fs40    }{\b Mind} the ⍴\par\qr\i of it}'",
                   "2 ⎕NQ f.g'ShowComment' 1 1")
        self.await_pixels([(147, 35), (316, 80), (118, 21)], "0000FF 000000 FF0000")  # its text, its shadow, the mark
        self.desktop.drag(self.form, (200, 80), (300, 180))
        self.await_pixels([(247, 135), (416, 180)], "0000FF 000000")
        self.desktop.drag(self.form, (413, 220), (433, 250))
        self.await_value("¯2↑f.g.GetComment 1 1", "130 195")
        self.say("_←0 ⎕SAVE'sheet' ⋄ ⎕LOAD'sheet'", "2 ⎕NQ f.g'ShowComment' 1 1 ⋄ ⎕NQ f 1001 ⋄ _←⎕DQ f")
        self.form = until(lambda: self.value("0") and self.desktop.window("Rich"), "the form")
        self.await_pixels([(247, 135), (436, 180)], "0000FF 000000")
