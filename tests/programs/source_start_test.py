"""A session that starts with a source file in place of a workspace."""
from harness import PATIENCE, ProgramTest


class SourceStart(ProgramTest):
    def started_with(self, name, *lines):
        if lines:
            (self.folder / name).write_text("\n".join(lines) + "\n", encoding="utf-8")
        output, _ = self.start(f"LOAD={name}").communicate("'⎕LX:',⎕LX\n", timeout=PATIENCE)
        return [line.strip() for line in output.splitlines() if line.strip()]

    def test_it_is_fixed_and_started(self):
        self.assertEqual(self.started_with("x.apln", ":Namespace x", "∇Run a", "'items',⍕≢a", "∇", ":EndNamespace"),
                         ['Loaded: #.x from "x.apln"', "items0", "⎕LX:"])
        self.assertEqual(self.started_with("f.APLF", "f", "'ran'"), ['Loaded: #.f from "f.APLF"', "ran", "⎕LX:"])

    def test_its_name_may_be_shorter_in_lower_case(self):
        self.assertIn('Loaded: #.x from "ẞẞẞẞẞ.apln"',
                      self.started_with("ẞẞẞẞẞ.apln", ":Namespace x", ":EndNamespace"))

    def test_it_tells_how_to_start(self):
        output, _ = self.start("--help").communicate("'ty','ped'\n", timeout=PATIENCE)
        self.assertIn("-script FILE", output)
        self.assertNotIn("typed", output)

    def test_what_cannot_be_started_says_so(self):
        self.assertIn('"y.aplc" does not define the function y.Run', self.started_with("y.aplc", ":Class y", ":EndClass"))
        self.assertEqual(self.started_with("none.apln"), ['Unable to load "none.apln":', "FILE NAME ERROR", "⎕LX:"])
