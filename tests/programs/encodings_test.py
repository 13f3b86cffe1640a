"""The encodings that a program chooses for its standard streams."""
from harness import ProgramTest


class EncodingsTest(ProgramTest):
    def test_output_and_input(self):
        script = self.folder / "script.apl"
        script.write_text("""'é'
            {}2 ⎕NQ'.' 'SetInputEncoding' 0 'UTF-32BE' ⋄ line←⍞
            {}2 ⎕NQ'.' 'SetOutputEncoding' 1 'UTF-16LE' ⋄ line
            {}2 ⎕NQ'.' 'SetOutputEncoding' ¯1 'ASCII' 1 ⋄ 'aé'
            """, encoding="utf-8")
        session = self.start("-script", script)
        session.stdin.buffer.write("⍳😀\n".encode("utf-32-be"))
        session.stdin.close()
        self.assertEqual(session.stdout.buffer.read(), "é\n".encode() + "⍳😀\r\n".encode("utf-16-le") + b"a?\n")
