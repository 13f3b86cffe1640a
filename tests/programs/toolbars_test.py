"""ToolControls, their menus, CoolBars and the size grip on a real desktop: clicks, drags and keys."""
import os

from desktop import DesktopTest, until

FORM = """
_←⎕FX'tell m' '⎕←''event'',(⍕⊃m),'' '',2⊃m'
'f'⎕WC'Form' 'Tools'(50 50)(300 500)('Coord' 'Pixel')
'f.i'⎕WC'ImageList'('Size' 20 20) ⋄ 'f.i.'⎕WC'Bitmap'('' 'TB_NORMAL')
'f.end'⎕WC'Button'('Posn' 250 300)('Accelerator' 113 0)('Event' 'Select' 1)('Visible' 0) ⍝ F2 ends a wait
't'⎕WC'Timer' 30('Event' 'Timer' 1)
"""
BUTTON = 30  # a picture, and what lies round it


class ToolbarsTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say(FORM, *lines, "f.Event←1001 1 ⋄ ⎕NQ f 1001 ⋄ _←⎕DQ f")  # that brings it to the front
        self.form = self.served_form("Tools", "")

    def serve(self):
        """What comes before ⎕DQ would find no callback."""
        self.say("⎕←'serves' ⋄ _←⎕DQ f")
        self.expect(self.session, "serves")

    def value(self, expression):
        self.say(f"'is ',{expression}")
        return " ".join(self.expect(self.session, "is").split()[1:])

    def becomes(self, expression, wanted):
        until(lambda: self.value(f"{{{expression}}}⎕DQ f t") == wanted, f"{expression} to be {wanted}")

    def event(self):
        return self.expect(self.session, "event").split("f.")[-1]

    def middle(self, name):
        y, x = map(int, self.value(f"⌊{name}.(Posn+Size÷2)").split())
        return x, y

    def look(self, name):
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{name}.png")

    def test_buttons_are_clicked_and_reached_by_keys(self):
        self.begin("'f.t'⎕WC'ToolControl'('ImageListObj' 'f.i')('ButtonsAcceptFocus' 1)('ShowCaptions' 0)",
                   "'f.m'⎕WC'Menu' ⋄ 'f.m.x'⎕WC'MenuItem' 'X'('Event' 'Select' 'tell') ⋄ f.m.onDropDown←'tell'",
                   "'f.t.a'⎕WC'ToolButton'('ImageIndex' 1)('Style' 'Check')('Event'('Select' 'MouseDown')'tell')",
                   "'f.t.b'⎕WC'ToolButton'('ImageIndex' 2)('Style' 'DropDown')('Popup' 'f.m')('Event' 'Select' 'tell')",
                   "'f.e'⎕WC'Edit'('Posn' 100 10)('Size' 24 200) ⋄ 'f.l'⎕WC'Label' ''(150 10)(24 200)",
                   "f.t.a.(Hint HintObj Tip)←'Begins afresh' 'f.l' 'New'")
        self.serve()
        self.desktop.click(self.form, 10, 10)
        self.assertEqual([self.event(), self.event()], ["t.a MouseDown", "t.a Select"])
        self.desktop.keys("F2")
        self.assertEqual(self.value("f.t.a.State,f.l.Caption"), "1 Begins afresh")
        self.serve()
        self.desktop.click(self.form, BUTTON + 10, 10)
        self.assertEqual(self.event(), "t.b Select")
        self.desktop.click(self.form, 2 * BUTTON + 8, 10)
        self.assertEqual(self.event(), "m DropDown")
        self.desktop.keys("Down", "Return")
        self.assertEqual(self.event(), "m.x Select")
        self.desktop.click(self.form, 20, 110)
        self.desktop.keys("Tab", "space")
        self.assertEqual(self.event(), "t.a Select")
        self.desktop.keys("Right", "Down")
        self.assertEqual(self.event(), "m DropDown")
        self.desktop.keys("Return")
        self.assertEqual(self.event(), "m.x Select")
        self.desktop.keys("Tab", "z", "F2")
        self.assertEqual(self.value("f.t.a.State,f.e.Text"), "0 z")

    def test_the_menus_of_a_bar_lead_to_each_other(self):
        self.begin("'f.t'⎕WC'ToolControl' ⋄ 'f.t.m'⎕WC'MenuBar' ⋄ 'f.e'⎕WC'Edit'('Posn' 200 10)('Size' 24 200)",
                   "{_←('f.t.m.',⍵)⎕WC'Menu'('&',10⍴⍵)('Event' 'DropDown' 'tell')}¨'abc' ⋄ f.t.m.b.Active←0",
                   "{_←('f.t.m.',⍵,'.x')⎕WC'MenuItem' 'X'('Event' 'Select' 'tell')}¨'abc'",
                   "'f.t.z'⎕WC'ToolButton'('Event' 'Select' 'tell') ⋄ _←1 ⎕NQ f.e'GotFocus'")
        button = self.middle("f.t.z")
        self.serve()
        steps = [("alt+a", "a DropDown"), ("Right", "c DropDown"), ("Right", "a DropDown"), ("Left", "c DropDown"),
                 ("Return", "c.x Select"), ("F10 Left Down", "c DropDown"), ("Escape a", "a DropDown"), ("Return", "a.x Select")]
        for keys, event in steps:
            self.desktop.keys(*keys.split())
            self.assertEqual(self.event(), "t.m." + event, keys)
        self.desktop.keys("F10", "Escape", "z")
        self.desktop.click(self.form, 20, 10)
        self.assertEqual(self.event(), "t.m.a DropDown")
        self.desktop.point_at(self.form, button[0] - 2 * BUTTON, 10)
        self.assertEqual(self.event(), "t.m.c DropDown")
        self.look("menus")
        self.desktop.do("click", 1)  # it closes, and does not open again
        self.desktop.click(self.form, *button)
        self.assertEqual(self.event(), "t.z Select")
        self.desktop.keys("F2")
        self.assertEqual(self.value("f.e.Text"), "z")

    def test_bands_are_dragged_and_the_grip_sizes_the_form(self):
        self.begin("'f.c'⎕WC'CoolBar' ⋄ 'f.below'⎕WC'ToolBar' ⋄ 'f.s'⎕WC'StatusBar'",
                   "{_←('f.c.',⍵)⎕WC'CoolBand'⍵ ⋄ _←('f.c.',⍵,'.e')⎕WC'Edit'('Size' 30 100)}¨'abc'")
        places = "(∊f.c.(a b c).Posn),(⊃f.below.Posn)"
        self.desktop.drag(self.form, (5, 45), (205, 15))
        self.becomes(places, "0 0 0 200 30 0 60")
        self.desktop.drag(self.form, (205, 15), (305, 15))
        self.becomes(places, "0 0 0 300 30 0 60")
        self.desktop.click(self.form, 305, 15)
        self.becomes("f.c.b.Posn<50", "1 1")
        self.look("bands")
        self.desktop.drag(self.form, (5, 15), (5, 80))
        self.becomes(places + ",f.c.(a b c).Index", "60 0 0 0 30 0 90 3 1 2")
        self.value("f.c.FixedOrder←1")
        self.desktop.drag(self.form, (5, 75), (255, 15))
        self.desktop.drag(self.form, (5, 45), (105, 15))
        self.becomes(places, "30 0 0 0 0 100 60")
        self.desktop.drag(self.form, (495, 295), (535, 325))
        self.becomes("f.Size,f.c.a.Size", "330 540 30 540")
