"""Picture files against ImageMagick, damaged files, and shapes in a real form."""
import random
import signal
import socket
import struct
import subprocess
import time
from pathlib import Path

from desktop import DesktopTest, until
from harness import PATIENCE, ProgramTest
from threads_test import Terminal

OFFSCREEN = {"QT_QPA_PLATFORM": "offscreen"}


def magick(*words):
    return subprocess.run(["convert", *map(str, words)], check=True, capture_output=True).stdout


def pixels(file, *steps):
    """As CBits has them."""
    data = magick(file, *steps, "-alpha", "off", "-depth", 8, "rgb:-")
    return [int.from_bytes(data[i:i + 3], "big") for i in range(0, len(data), 3)]


class Files(ProgramTest):
    def numbers(self, script):
        output = self.run_script(script, env=OFFSCREEN)
        return [[int(word) for word in line.split()] for line in output.splitlines()]

    def samples(self):
        """File names, each with the class that reads it."""
        kinds = {"1.bmp": "-monochrome", "4.bmp": "-colors 16 -compress none", "8.bmp": "-colors 200 -compress none",
                 "runs.bmp": "-colors 200 -compress RLE", "565.bmp": "-define bmp:subtype=RGB565", "24.bmp": "",
                 "32.bmp": "-alpha on", "a.png": "", "a.gif": "", "a.ico": "", "4.ico": "-colors 16"}
        for name, options in kinds.items():
            magick("rose:", "-resize", "21x13!", *options.split(), Path(self.folder, name))
        return {name: "Icon" if name.endswith("ico") else "Bitmap" for name in kinds}

    def test_we_read_its_files(self):
        samples = self.samples()
        read = self.numbers("\n".join(f"'p'⎕WC'{kind}' '{name}' ⋄ ⎕←,p.CBits" for name, kind in samples.items()))
        for name, ours in zip(samples, read, strict=True):
            slack = 1 if name == "565.bmp" else 0  # five bits are widened in more than one way
            for a, b in zip(ours, pixels(Path(self.folder, name)), strict=True):
                self.assertTrue(all(abs((a >> n & 255) - (b >> n & 255)) <= slack for n in (0, 8, 16)), name)

    def test_files_that_it_does_not_write(self):
        def bitmap(height, depth, packing, rows):
            info = struct.pack("<IiiHHI12xI4x4I", 40, 5, height, 1, depth, packing, 4, 10, 11, 12, 13)
            return struct.pack("<2s8xI", b"BM", 14 + len(info)) + info + bytes(rows)

        def chunk(name, body):
            return name + struct.pack("<I", len(body)) + body + bytes(len(body) % 2)
        (self.folder / "down.bmp").write_bytes(bitmap(-2, 4, 0, [0x01, 0x23, 0x10, 0, 0x33, 0x22, 0x10, 0]))
        (self.folder / "runs.bmp").write_bytes(bitmap(2, 4, 2, [5, 0x12, 0, 0, 0, 2, 1, 0, 0, 3, 0x32, 0x10, 0, 1]))
        self.run_script("'k'⎕WC'Cursor'('Bits'(2 2⍴0 1 1))('HotSpot' 1 0)('File' 'k') ⋄ z←k.FileWrite")
        title = chunk(b"LIST", b"INFO" + chunk(b"INAM", b"The frames of an icon"))
        frames = chunk(b"LIST", b"fram" + chunk(b"icon", (self.folder / "k.CUR").read_bytes()) * 2)
        (self.folder / "k.ani").write_bytes(chunk(b"RIFF", b"ACON" + title + chunk(b"anih", bytes(36)) + frames))
        self.assertEqual(self.numbers("""z←{z←'b'⎕WC'Bitmap'⍵ ⋄ ⎕←,b.CBits-10}¨'down' 'runs'
                                         'k'⎕WC'Cursor' 'k.ani' ⋄ ⎕←∊k.(HotSpot Bits)"""),
                         [[0, 1, 2, 3, 1, 3, 3, 2, 2, 1], [0, 3, 2, 1, 0, 1, 2, 1, 2, 1], [1, 0, 0, 1, 1, 0]])

    def test_it_reads_our_files(self):
        put = "Put←{t←⍺ ⎕NCREATE 0 ⋄ z←⍵ ⎕NAPPEND t 83 ⋄ z←⎕NUNTIE t}\n"
        for colours, shape in (2, "7 33"), (16, "5 7"), (256, "150 201"), (0, "9 11"):
            arrays = f"('Bits'(¯1+?{shape}⍴{colours}))('CMap'(¯1+?{colours} 3⍴256))" if colours else \
                f"('CBits'(?{shape}⍴16777215))"
            script = f"""{put}arrays←1↓0{arrays}
                'b'⎕WC'Bitmap' '{colours}.bmp',arrays ⋄ 'i'⎕WC'Icon' '{colours}.ico',arrays
                z←b.FileWrite ⋄ z←i.FileWrite ⋄ '{colours}.png'Put b.MakePNG ⋄ '{colours}.gif'Put b.MakeGIF
                z←{{⎕←⍵}}¨↓b.CBits"""
            ours = sum(self.numbers(script), [])
            for extension in "bmp", "png", "gif", "ico":
                self.assertEqual(pixels(Path(self.folder, f"{colours}.{extension}")), ours, (colours, extension))

    def test_pictures_are_sent_through_a_socket(self):
        with socket.create_server(("127.0.0.1", 0)) as listener:
            for format, start in ("'PNG'", b"\x89PNG"), ("", b"GIF"):
                [[sent]] = self.numbers(f"""'b'⎕WC'Bitmap'('CBits'(2 2⍴⍳4))
                    's'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort' {listener.getsockname()[1]})('Style' 'Raw')
                    's'⎕WS'Event' 'TCPConnect' 1 ⋄ z←⎕DQ's' ⋄ ⎕←2 ⎕NQ's' 'TCPSendPicture' 'b' {format}""")
                with listener.accept()[0] as peer:
                    data = peer.makefile("rb").read()
                self.assertTrue(data.startswith(start) and len(data) == sent, data)

    def test_damaged_files_give_errors(self):
        chance, lines = random.Random(1), ["Try←{11::0 ⋄ z←'p'⎕WC ⍵ ⋄ 1⊣p.CBits}"]
        for name, kind in self.samples().items():
            whole = Path(self.folder, name).read_bytes()
            for n in range(60):
                data = bytearray(whole[:chance.randrange(len(whole) * 3 // 4)] if n < 15 else whole)
                for _ in range(0 if n < 15 else 3):
                    data[chance.randrange(chance.choice([60, len(data)]))] = chance.choice([0, 1, 4, 8, 127, 128, 255])
                Path(self.folder, f"{n}-{name}").write_bytes(data)
            lines.append(f"⎕←{{Try'{kind}'((⍕⍵),'-{name}')}}¨¯1+⍳60")
        for line, taken in zip(lines[1:], self.numbers("\n".join(lines)), strict=True):
            self.assertEqual(len(taken), 60)
            if "bmp" in line or "ico" in line:
                self.assertEqual(taken[:15], [0] * 15, line)


class Interrupts(ProgramTest):
    def test_drawing_that_would_take_hours_ends(self):
        setup = """'b'⎕WC'Bitmap'('CBits'(2000 2000⍴0))('Coord' 'Pixel') ⋄ 'f'⎕WC'Form'('Size' 1000 1000)('Coord' 'Pixel')
            at←?1E6 2⍴99"""
        for line in ("'b.'⎕WC'Circle'at 3000('FStyle' 6)", "'b.'⎕WC'Poly'(20×at)('LWidth' 999)",
                     "'f.r'⎕WC'Circle'at 3000('FStyle' 6) ⋄ ⎕DL 0"):
            session = self.start()
            print(setup, f"⎕←'under way' ⋄ {line} ⋄ ⎕DL 1E9", sep="\n", file=session.stdin, flush=True)
            self.assertIn("under way", session.stdout.readline())
            time.sleep(1)  # any moment will do, but most are more telling than the first
            session.send_signal(signal.SIGINT)
            self.assertIn("works", session.communicate("⎕EX'f' ⋄ 'works'\n", timeout=PATIENCE)[0], line)

    def test_the_prompt_comes_before_a_picture_that_would_take_hours(self):
        session = self.start()
        print("'f'⎕WC'Form'('Size' 1000 1000)('Coord' 'Pixel')\n'f.r'⎕WC'Circle'(?1E6 2⍴99)3000('FStyle' 6) ⋄ "
              "⎕←'made' ⋄ :While 1 ⋄ :EndWhile", file=session.stdin, flush=True)
        for awaited in "made", "INTERRUPT":
            while awaited not in (said := session.stdout.readline()):
                self.assertTrue(said, awaited)
            session.send_signal(signal.SIGINT)  # the second one is for the prompt
        self.assertIn("works", session.communicate("'works'\n", timeout=PATIENCE)[0])

    def test_so_does_a_line_that_is_typed_at_once(self):
        terminal = Terminal(self)
        terminal.type("'f'⎕WC'Form'('Size' 1000 1000)('Coord' 'Pixel') ⋄ "
                      "'f.r'⎕WC'Circle'(?1E6 2⍴99)3000('FStyle' 6) ⋄ 'ma','de'\r")
        terminal.wait_for("made", Terminal.RAW_MODE)
        terminal.type("'wor','ks'\r")
        terminal.wait_for("works")


class OnTheScreen(DesktopTest):
    SCENE = """
∇ Scene on
  (on,'.r')⎕WC'Rect'(10 10)(40 60)('FStyle' 5)('FillCol' 0 0 255)('LWidth' 3)('Radius' 12 12)
  (on,'.p')⎕WC'Poly'(3 2⍴60 10 110 60 60 90)('LStyle' 1)
  (on,'.c')⎕WC'Circle'(60 140)40('Start' 0)('End' 1.5)('ArcMode' 2)('FStyle' 0)('FillCol' 255 0 0)
  (on,'.t')⎕WC'Text' 'Shapes'(90 110)
∇
'b'⎕WC'Bitmap'('CBits'(120 200⍴16777215))('Coord' 'Pixel')('File' 'b.bmp') ⋄ Scene'b' ⋄ z←b.FileWrite
'f'⎕WC'Form' 'Shapes'('Coord' 'Pixel')('Size' 120 200)('BCol' 255 255 255) ⋄ Scene'f'
'f.gone'⎕WC'Ellipse'(5 5)(100 100)('FStyle' 0) ⋄ z←⎕DL 0 ⋄ z←⎕EX'f.gone'
{⍵ ⎕WS'Event' 'MouseDown' 1}¨'f' 'f.p' 'f.c' ⋄ ⎕←''
"""

    def test_a_form_shows_what_a_bitmap_does_and_finds_shapes_under_the_mouse(self):
        self.session = self.start(env=self.desktop.env)
        self.say(self.SCENE)
        window, shot = self.served_form("Shapes", "z←{⎕←'hit ',⊃⎕DQ'f'}¨⍳4"), Path(self.folder, "shot.png")
        without_text = ("-crop", "200x88+0+0")  # whose edges are smoothed for the screen
        drawn = pixels(Path(self.folder, "b.bmp"), *without_text)
        until(lambda: self.desktop.screenshot(shot, window) or pixels(shot, *without_text) == drawn, "the same picture")
        for (x, y), name in ((155, 45), "f.c"), ((125, 75), "f"), ((36, 85), "f.p"), ((55, 70), "f"):
            self.desktop.click(window, x, y)
            self.assertEqual(self.expect(self.session, "hit"), "hit " + name)

    def test_shapes_lie_above_stock_controls(self):
        self.session = self.start(env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Marked'('Coord' 'Pixel')('Size' 60 200) ⋄ 'f.b'⎕WC'Button' 'Go'(0 0)(30 20)",
                 "'f.b.r'⎕WC'Rect'(5 50)(9 9)('FStyle' 0)('FCol' 255 0 0)('AutoConf' 0)('Event' 'MouseDown' 1)",
                 "f.b.Style←'Check' ⋄ f.b.Size←30 200 ⋄ 'f.b'⎕WS'Event' 'Select' 1")
        window, shot = self.served_form("Marked", "z←{⎕←'hit ',⊃⎕DQ'f'}¨⍳2"), self.folder / "shot.png"
        until(lambda: self.desktop.screenshot(shot, window) or pixels(shot).count(0xFF0000) == 81, "the red square")
        for (x, y), name in ((54, 9), "f.b.r"), ((8, 15), "f.b"):
            self.desktop.click(window, x, y)
            self.assertEqual(self.expect(self.session, "hit"), "hit " + name)
