"""One picture in a Bitmap, a form, a metafile and a PDF file; damaged metafiles; the clipboard between programs."""
import fcntl
import http.server
import os
import pathlib
import random
import re
import select
import signal
import struct
import subprocess
import threading
import unittest

import numpy

from desktop import DesktopTest, until
from graphics_test import magick, pixels
from harness import PATIENCE, PROGRAM, ProgramTest

HEIGHT, WIDTH = 200, 300
SCENE = f"""
∇ Scene on
  (on,'.font')⎕WC'Font' 'DejaVu Sans' 22
  (on,'.up')⎕WC'Font' 'DejaVu Sans' 17('Rotate'(○0.5))('Weight' 700)
  (on,'.r')⎕WC'Rect'(10 10)(40 60)('FStyle' 5)('FillCol' 0 0 255)('LWidth' 3)('Radius' 12 12)
  (on,'.p')⎕WC'Poly'(3 2⍴60 10 110 60 60 90)('LStyle' 1)
  (on,'.g')⎕WC'Poly'(4 2⍴10 200 70 290 10 290 70 200)('FStyle' 0)('FillCol' 0 160 0)
  (on,'.c')⎕WC'Circle'(60 140)40('Start' 0 2 4)('End' 1.5 3.5 6)('ArcMode' 2 1 0)('FStyle' 0)('FillCol'(⊂255 0 0))
  (on,'.e')⎕WC'Ellipse'(80 200)(30 90)('FStyle' 0)('FillCol' 255 200 0)('LWidth' 5)
  (on,'.k')⎕WC'Marker'(3 2⍴125 20 125 50 125 80)('Style' 5)('Size' 14)
  (on,'.d')⎕WC'Rect'(115 110)(25 50)('FStyle' 'tile')
  (on,'.i')⎕WC'Image'(2 2⍴110 180 115 220)('Picture' 'tile')('Size' 24 24)
  (on,'.t')⎕WC'Text' 'Paper ⍳⍴'(160 30)('FontObj'(on,'.font'))('FCol' 0 0 128)
  (on,'.u')⎕WC'Text' 'Up'(190 260)('FontObj'(on,'.up'))
∇
'tile'⎕WC'Bitmap'('CBits'(4/4⌿3 3⍴16711935 65535 16777215 255))('MaskCol' 255 255 255)
Blank←{{⍵ ⎕WC'Bitmap'('CBits'({HEIGHT} {WIDTH}⍴16777215))('Coord' 'Pixel')('File'(⍵,'.bmp'))}}
z←Blank'direct' ⋄ Scene'direct' ⋄ z←direct.FileWrite
'm'⎕WC'Metafile'('Size' {HEIGHT} {WIDTH})('Coord' 'Pixel') ⋄ Scene'm' ⋄ m.File←'scene.wmf' ⋄ z←m.FileWrite
Play←{{(⍺,'.')⎕WC'Image'(0 0)('Picture'⍵)('Size' {HEIGHT} {WIDTH})}}
"""


def record(kind, *words, tail=b""):
    body = struct.pack(f"<{len(words)}h", *words) + tail
    return struct.pack("<IH", 3 + len(body) // 2, kind) + body


def metafile(*records):
    body = b"".join(records) + record(0)
    return struct.pack("<3HIHIH", 1, 9, 0x300, 9 + len(body) // 2, 2, 99, 0) + body


def damaged(whole, count, chance):
    """A quarter of them are cut."""
    for n in range(count):
        data = bytearray(whole[:chance.randrange(len(whole))] if n < count // 4 else whole)
        for _ in range(0 if n < count // 4 else chance.choice([1, 3, 10])):
            data[chance.randrange(len(data))] = chance.choice([0, 1, 4, 8, 127, 128, 255])
        yield bytes(data)


def blurred(file):
    """Small enough to hide where two renderers put an edge or a hatch."""
    return numpy.frombuffer(magick(file, "-crop", f"{WIDTH}x{HEIGHT}+0+0", "+repage", "-scale", "10%", "-alpha", "off",
                                   "-depth", 8, "rgb:-"), numpy.uint8).astype(int)


class Spooler(http.server.BaseHTTPRequestHandler):
    """A queue of the system's, which keeps the paper of each job."""
    protocol_version = "HTTP/1.1"
    papers = []

    def do_POST(self):
        body = self.rfile.read(int(self.headers.get("Content-Length", 0)))
        next_chunk = lambda: self.rfile.read(int(self.rfile.readline(), 16) + 2)
        while "Transfer-Encoding" in self.headers and (chunk := next_chunk()) != b"\r\n":
            body += chunk
        self.papers += re.findall(rb"media\0.custom_(\w+)mm_", body)
        text = lambda kind, name, value: struct.pack(">BH", kind, len(name)) + name + struct.pack(">H", len(value)) + value
        answer = (b"\2\0\0\0" + body[4:8] + b"\1" + text(0x47, b"attributes-charset", b"utf-8") +
                  text(0x48, b"attributes-natural-language", b"en") + b"\2" + text(0x21, b"job-id", b"\0\0\0\1") +
                  b"\4" + text(0x42, b"printer-name", b"office") +
                  text(0x45, b"printer-uri-supported", b"ipp://localhost/printers/office") + b"\3")
        self.send_response(200)
        self.send_header("Content-Length", len(answer))
        self.end_headers()
        self.wfile.write(answer)

    def do_GET(self):
        self.send_error(404)

    def log_message(self, *_):
        pass


class Pictures(ProgramTest):
    def test_a_metafile_and_its_file_give_the_very_pixels(self):
        self.assertEqual(self.run_script(SCENE + """
            'read'⎕WC'Metafile' 'scene.wmf' ⋄ 'outer'⎕WC'Metafile'('Size' m.Size)('Coord' 'Pixel') ⋄ 'outer'Play'm'
            ⎕←{z←Blank'b' ⋄ z←'b'Play ⍵ ⋄ +/,b.CBits≠direct.CBits}¨'m' 'read' 'outer'""").split(), ["0"] * 3)

    def test_a_page_shows_the_same(self):
        self.run_script(SCENE + """
            'p'⎕WC'Printer' 'PDF,out.pdf'('Coord' 'Pixel')('Resolution' 96 96) ⋄ Scene'p' ⋄ p.NewPage ⋄ 'p'Play'm'
            p.(Orientation PaperSize)←'Landscape' 'A5' ⋄ 'p.'⎕WC'Text' 'Last'(9 9) ⋄ p.Print""")
        run = lambda *words: subprocess.run(words, cwd=self.folder, check=True, capture_output=True, text=True).stdout
        run("pdftoppm", "-r", "96", "out.pdf", "page")
        for page in "page-1.ppm", "page-2.ppm":
            self.assertLess(abs(blurred(self.folder / page) - blurred(self.folder / "direct.bmp")).max(), 64, page)
        self.assertRegex(run("pdftotext", "-l", "1", "out.pdf", "-"), r"Paper\s+⍳⍴")
        self.assertRegex(run("pdfinfo", "-l", "9", "out.pdf"), r"(?s)Pages: +3.*2 size: +595 x 842.*3 size: +595 x 420")

    def test_a_document_goes_into_a_pipe_unless_that_is_full_and_somebody_interrupts(self):
        os.mkfifo(self.folder / "pipe")
        reader = open(os.open(self.folder / "pipe", os.O_RDONLY | os.O_NONBLOCK), "rb")
        self.addCleanup(reader.close)
        printing = "'p'⎕WC'Printer' 'PDF,pipe' ⋄ 'p.'⎕WC'Text' 'Page'(9 9) ⋄ p.Print"
        self.run_script(printing)
        self.assertRegex(reader.read(), rb"(?s)^%PDF.*%%EOF\s*$")
        fcntl.fcntl(reader, fcntl.F_SETPIPE_SZ, 4096)
        session = self.start()
        print(printing, file=session.stdin, flush=True)
        facts = pathlib.Path(f"/proc/{session.pid}/stat")
        until(lambda: select.select([reader], [], [], 0)[0] and ") S " in facts.read_text(), "a full pipe")
        session.send_signal(signal.SIGINT)
        self.assertIn("INTERRUPT", session.communicate(timeout=PATIENCE)[0])

    @unittest.skipIf(subprocess.run(["unshare", "-rm", "true"], stderr=subprocess.DEVNULL).returncode, "no containers here")
    def test_a_full_disk_is_told_and_the_old_file_stays(self):
        (self.folder / "disk").mkdir()
        mounted = "mount -t tmpfs -o size=12k none disk && cd disk && echo old >out.pdf && "
        told = subprocess.run(
            ["unshare", "-rm", "sh", "-c", f"{mounted}{PROGRAM} -q; cat out.pdf"], cwd=self.folder, encoding="utf-8",
            errors="replace", input="'p'⎕WC'Printer' 'PDF,out.pdf' ⋄ 'p.'⎕WC'Text'(400 60⍴'hello ')(1 1) ⋄ p.Print", capture_output=True)
        self.assertRegex(told.stdout, r"(?s)Cannot print.*\bold\n$")

    def test_each_paper_is_a_job_of_its_own(self):
        with http.server.ThreadingHTTPServer(("127.0.0.1", 0), Spooler) as queue:
            threading.Thread(target=queue.serve_forever, daemon=True).start()
            self.run_script("""Page←{'p.t'⎕WC'Text' ⍵(9 9) ⋄ p.NewPage} ⋄ 'p'⎕WC'Printer' ⋄ Page'Letter'
                p.(Orientation PaperSize)←'Landscape' 'A4' ⋄ Page'Table' ⋄ p.PaperSize←'A6' ⋄ Page'Envelope' ⋄ p.Print""",
                            env={"CUPS_SERVER": f"127.0.0.1:{queue.server_port}"})
            queue.shutdown()
        self.assertEqual(Spooler.papers, [b"210x297", b"105x148"])

    def test_records_that_only_other_programs_write(self):
        red_brush, select, discard = record(0x2FC, 0, 255, 0, 0), record(0x12D, 1), record(0x1F0, 0)
        ring = lambda near, far: (near, near, far, near, far, far, near, far)
        (self.folder / "a.wmf").write_bytes(metafile(
            record(0x20B, 100, 0), record(0x20C, -100, 200),  # y runs upwards
            record(0xF7, 0x300, 0), red_brush, select, discard, record(0x2FA, 5, 0, 0, 0, 0), record(0x12D, 0),
            record(0x9999, 1, 2), record(0x538, 2, 4, 4, *ring(0, 60), *ring(20, 40)),
            record(0x2FA, 0, 0, 0, 0, 0), record(0x12D, 2), record(0x214, 80, 100), record(0x213, 80, 200)))
        picture = self.run_script("""'m'⎕WC'Metafile' 'a.wmf' ⋄ 'b'⎕WC'Bitmap'('CBits'(5 10⍴255))('Coord' 'Pixel')
            'b.'⎕WC'Image'(0 0)('Picture' 'm')('Size' 5 10) ⋄ ⎕←'.#r'[255 0⍳b.CBits]""")
        self.assertEqual(picture.split(), ["..........", ".....#####", "rrr.......", "r.r.......", "rrr......."])

    def test_damaged_metafiles_give_errors(self):
        self.run_script(SCENE)
        for n, data in enumerate(damaged((self.folder / "scene.wmf").read_bytes(), 400, random.Random(1))):
            (self.folder / f"{n}.wmf").write_bytes(data)
        taken = self.run_script("""'c'⎕WC'Clipboard' ⋄ 'b'⎕WC'Bitmap'('CBits'(40 60⍴0))
            Use←{z←'b.'⎕WC'Image'(0 0)('Picture' 'm')('Size' 100 100) ⋄ c.MetafileObj←m ⋄ 1⊣c.MetafileObj}
            ⎕←{0≡{11::0 ⋄ 'm'⎕WC'Metafile'⍵}(⍕⍵),'.wmf':0 ⋄ Use 0}¨¯1+⍳400""").split()
        self.assertEqual(taken[:100], ["0"] * 100)
        self.assertEqual((len(taken), set(taken[100:])), (400, {"0", "1"}))


class OnTheDesktop(DesktopTest):
    def session(self, script):
        session = self.start("DEFAULT_PW=32767", env=self.desktop.env)
        self.tell(session, script)
        return session

    def tell(self, session, script):
        session.stdin.write(script + "\n")
        session.stdin.flush()

    def ask(self, session, expression):
        self.tell(session, f"⎕←'' ⋄ ⎕←'= ',,⍕{expression}")
        return " ".join(self.expect(session, "=").split()[1:])

    def do(self, session, line):
        self.tell(session, line)
        self.ask(session, "0")

    def paste(self, media_type):
        return subprocess.run(["xclip", "-selection", "clipboard", "-out", "-target", media_type], env=self.desktop.env,
                              capture_output=True, timeout=PATIENCE).stdout

    def copy(self, session, media_type, data):
        """By another program. The session waits for ClipChange."""
        self.do(session, "z←⎕DL 0")
        self.tell(session, "c.onClipChange←1 ⋄ ⎕←'' ⋄ ⎕←'waiting' ⋄ z←⎕DQ'c' ⋄ c.onClipChange←0")
        self.expect(session, "waiting")
        owner = subprocess.Popen(["xclip", "-selection", "clipboard", "-quiet", "-target", media_type],
                                 env=self.desktop.env, stdin=subprocess.PIPE, stderr=subprocess.DEVNULL)
        self.addCleanup(owner.wait)
        self.addCleanup(owner.kill)
        with owner.stdin:
            owner.stdin.write(data)

    def test_a_form_shows_its_metafile(self):
        self.session(SCENE + "'f'⎕WC'Form' 'Played'('Coord' 'Pixel')('Size' m.Size)('BCol' 255 255 255)('Picture' 'm') ⋄ ⎕DQ'f'")
        window, shot = self.desktop.window("Played"), self.folder / "shot.png"
        without_text = ("-crop", f"{WIDTH}x150+0+0")  # whose edges are smoothed for the screen
        drawn = pixels(self.folder / "direct.bmp", *without_text)
        until(lambda: self.desktop.screenshot(shot, window) or pixels(shot, *without_text) == drawn, "the same picture")

    def test_others_paste_what_we_copy(self):
        first, second = self.session(SCENE + "'c'⎕WC'Clipboard'"), self.session("'c'⎕WC'Clipboard'")
        self.do(first, "c.Array←2 2⍴'a⍳' ¯1.5 (,'b') 2")
        self.assertEqual(self.paste("UTF8_STRING").decode(), "a⍳\t-1.5\nb\t2\n")
        self.assertEqual(self.ask(second, "c.Array≡2 2⍴'a⍳' ¯1.5 (,'b') 2"), "1")
        self.do(first, "'c'⎕WS('Picture'direct)('MetafileObj'm)('RTFText' '{\\rtf1 é}')")
        (self.folder / "pasted.png").write_bytes(self.paste("image/png"))
        self.assertEqual(pixels(self.folder / "pasted.png"), pixels(self.folder / "direct.bmp"))
        self.assertEqual(self.paste("image/wmf"), (self.folder / "scene.wmf").read_bytes())
        self.assertEqual(self.paste("text/rtf"), b"{\\rtf1 \xe9}")
        self.assertEqual(set(self.ask(second, "c.Formats").split()), {"Bits", "CBits", "Metafile", "RTFText"})

    def test_we_paste_what_others_copy(self):
        session = self.session("'c'⎕WC'Clipboard'")
        self.copy(session, "UTF8_STRING", "1\t2\n3\tπ".encode())
        self.assertEqual(self.ask(session, "c.(Formats(≢Text)(⍴Array)(,Array))"), "Text 2 2 2 1 2 3 π")
        self.copy(session, "image/png", magick("xc:red", "xc:blue", "+append", "png:-"))
        self.assertEqual(self.ask(session, "∊c.(Formats(,CBits)(,CMap[1+Bits;]))"), "BitsCBits 16711680 255 255 0 0 0 0 255")
        arc = record(0x817, 0, 0, 0, 10, 10, 10, 0, 0)  # it ends in its box's corner, and starts on its top edge
        self.copy(session, "image/x-wmf", metafile(record(0x214, 1, 2), record(0x213, 3, 4), record(0x213, 5, 6), arc))
        self.assertEqual(self.ask(session, "∊' ',¨⍕¨,¨⊃,/2⊃¨c.MetafileObj"),
                         "POLY 1 2 3 4 POLY 3 4 5 6 ELLIPSE 0 0 10 10 START 0 END 1.570796327")

    def test_damaged_data_gives_errors(self):
        session = self.session(SCENE + """'c'⎕WC'Clipboard'('Array'(2 2⍴'ab' 1.5 'c' 7)) ⋄ Read←{11::0 ⋄ 1⊣'c'⎕WG ⍵}""")
        self.do(session, "")
        samples = {kind: self.paste(kind) for kind in ("Zalvor2011", "Wk3", "XlTable")}
        self.do(session, "'c'⎕WS('Bits'(9 9⍴0 1))('CMap'(2 3⍴⍳6))('MetafileObj'm)")
        samples |= {kind: self.paste(kind) for kind in
                    ("application/x-zalvor-bitmap", "application/x-zalvor-palette", "image/png", "image/wmf")}
        chance = random.Random(2)
        for kind, whole in samples.items():
            self.assertTrue(whole, kind)
            for n, data in enumerate(damaged(whole, 12, chance)):
                self.copy(session, kind, data)
                array, *_, shapes = self.ask(session, "Read¨'Array' 'Bits' 'CMap' 'CBits' 'Formats' 'MetafileObj'").split()
                if n < 3 and data and "/" not in kind:
                    self.assertEqual(array, "0", (kind, data))
                if n < 3 and data and kind == "image/wmf":
                    self.assertEqual(shapes, "0", data)

    def test_setup_asks_the_user(self):
        (self.folder / "second.pdf.old").touch()  # offered while the name is typed
        session = self.session("'p'⎕WC'Printer' 'PDF,first.pdf'('Orientation' 'Landscape')('PaperSize' 'A5') ⋄ p.Setup")
        self.desktop.window("Print")
        self.desktop.keys("alt+f", "ctrl+a")
        closed = self.desktop.count_windows()
        self.desktop.type(f"{self.folder}/second.pdf")
        # What is typed before the folder has been read brings no offers.
        until(lambda: self.desktop.keys("BackSpace", "f") or self.desktop.count_windows() > closed, "the offers")
        self.desktop.keys("Return")
        self.assertEqual(self.ask(session, "p.(PName Orientation PaperSize)"), f"PDF,{self.folder}/second.pdf Landscape A5")
