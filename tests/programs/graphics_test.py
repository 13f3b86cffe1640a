"""Picture files against ImageMagick, damaged files, and shapes in a real form."""
import random
import socket
import subprocess
from pathlib import Path

from desktop import DesktopTest, until
from harness import ProgramTest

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
        return [[int(word) for word in line.split()] for line in output.splitlines() if "libpng" not in line]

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

    def test_it_reads_our_files(self):
        put = "Put←{t←⍺ ⎕NCREATE 0 ⋄ z←⍵ ⎕NAPPEND t 83 ⋄ z←⎕NUNTIE t}\n"
        for colours, shape in (2, "7 33"), (16, "5 7"), (256, "150 201"), (0, "9 11"):
            arrays = f"('Bits'(¯1+?{shape}⍴{colours}))('CMap'(¯1+?{colours} 3⍴256))" if colours else \
                f"('CBits'(?{shape}⍴16777215))"
            script = f"""{put}arrays←1↓0{arrays}
                'b'⎕WC'Bitmap' '{colours}.bmp',arrays ⋄ 'i'⎕WC'Icon' '{colours}.ico',arrays
                z←b.FileWrite ⍬ ⋄ z←i.FileWrite ⍬ ⋄ '{colours}.png'Put b.MakePNG ⋄ '{colours}.gif'Put b.MakeGIF
                z←{{⎕←⍵}}¨↓b.CBits"""
            ours = sum(self.numbers(script), [])
            for extension in "bmp", "png", "gif", "ico":
                self.assertEqual(pixels(Path(self.folder, f"{colours}.{extension}")), ours, (colours, extension))

    def test_pictures_are_sent_through_a_socket(self):
        with socket.create_server(("127.0.0.1", 0)) as listener:
            for format, start in ("'PNG'", b"\x89PNG"), ("", b"GIF"):
                [[sent]] = self.numbers(f"""'b'⎕WC'Bitmap'('CBits'(2 2⍴⍳4))
                    's'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort' {listener.getsockname()[1]})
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


class OnTheScreen(DesktopTest):
    SCENE = """
∇ Scene on
  (on,'.r')⎕WC'Rect'(10 10)(40 60)('FStyle' 5)('FillCol' 0 0 255)('LWidth' 3)('Radius' 12 12)
  (on,'.p')⎕WC'Poly'(3 2⍴60 10 110 60 60 90)('LStyle' 1)
  (on,'.c')⎕WC'Circle'(60 140)40('Start' 0)('End' 1.5)('ArcMode' 2)('FStyle' 0)('FillCol' 255 0 0)
  (on,'.t')⎕WC'Text' 'Shapes'(90 110)
∇
'b'⎕WC'Bitmap'('CBits'(120 200⍴16777215))('Coord' 'Pixel')('File' 'b.bmp') ⋄ Scene'b' ⋄ z←b.FileWrite ⍬
'f'⎕WC'Form' 'Shapes'('Coord' 'Pixel')('Size' 120 200)('BCol' 255 255 255) ⋄ Scene'f'
'f.gone'⎕WC'Ellipse'(5 5)(100 100)('FStyle' 0) ⋄ z←⎕DL 0 ⋄ z←⎕EX'f.gone'
{⍵ ⎕WS'Event' 'MouseDown' 1}¨'f' 'f.p' 'f.c'
⎕←'' ⋄ z←{⎕←'hit ',⊃⎕DQ'f'}¨⍳4
"""

    def test_a_form_shows_what_a_bitmap_does_and_finds_shapes_under_the_mouse(self):
        session = self.start(env=self.desktop.env)
        session.stdin.write(self.SCENE)
        session.stdin.flush()
        window, shot = self.desktop.window("Shapes"), Path(self.folder, "shot.png")
        without_text = ("-crop", "200x88+0+0")  # whose edges are smoothed for the screen
        drawn = pixels(Path(self.folder, "b.bmp"), *without_text)
        until(lambda: self.desktop.screenshot(shot, window) or pixels(shot, *without_text) == drawn, "the same picture")
        for (x, y), name in ((155, 45), "f.c"), ((125, 75), "f"), ((36, 85), "f.p"), ((55, 70), "f"):
            self.desktop.click(window, x, y)
            self.assertEqual(self.expect(session, "hit"), "hit " + name)
