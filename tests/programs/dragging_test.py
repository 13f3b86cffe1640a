"""Real drags: of objects, of their handles and of a Locator; tips; the icon in a panel."""
import os

from desktop import DesktopTest, until
from harness import TOP

FORM = """
_←⎕FX'r←tell m' '⎕←''event'',1↓m ⋄ r←~refusing'
refusing←0
'f'⎕WC'Form' 'Drags'(50 50)(400 600)('Coord' 'Pixel')('Event' 1001 1)
'i'⎕WC'Icon'('CBits'(32 32⍴16711680))
"""
BLACK, RED, GREEN = "000000", "FF0000", "00FF00"


class DraggingTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", "DragHandleSize=9", env=self.desktop.env)
        self.say(FORM, *lines, "⎕NQ f 1001 ⋄ _←⎕DQ f")  # that brings it to the front
        self.form = self.served_form("Drags", "")

    def line(self, start):
        return " ".join(self.expect(self.session, start).split()[1:])

    def value(self, expression):
        self.say(f"'is',{expression}")
        return self.line("is")

    def event(self):
        return self.line("event")  # callbacks run while the session waits for a line

    def until_value(self, expression, wanted):
        until(lambda: self.value(expression) == wanted, f"{expression} to be {wanted}")

    def pixel(self, x, y):
        """On the screen, counted from the form's corner."""
        return self.desktop.pixel(50 + x, 50 + y)

    def until_pixel(self, x, y, colour, there=True):
        until(lambda: (self.pixel(x, y) == colour) == there, f"{colour} to be {there} at {x} {y}")

    def hold(self, start, end):
        self.desktop.point_at(self.form, *start)
        self.desktop.do("mousedown", 1)
        self.desktop.point_at(self.form, *end)

    def look(self, name):
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{name}.png")

    def test_a_control_is_moved_and_sized(self):
        self.begin("'f.b'⎕WC'Button' 'Go'(20 20)(30 80)('Dragable' 1)('Sizeable' 1)('Event'('Configure' 'Select')'tell')",
                   "'f.e'⎕WC'Edit' ''(200 20)(30 80)('Sizeable' 1)", "'f.g'⎕WC'Grid'(2 2⍴0)(200 300)(120 200)('Dragable' 1)",
                   "'f'⎕WS'Event' 'DragDrop' 'tell'")
        self.desktop.drag(self.form, (30, 30), (130, 80))
        self.assertEqual(self.event(), "DragDrop f.b 70 120 30 80 0")
        self.until_pixel(204, 104, BLACK)
        self.assertNotEqual(self.pixel(205, 104), BLACK)
        self.hold((200, 100), (260, 150))
        until(lambda: BLACK in (self.pixel(240, 149), self.pixel(241, 149)), "the outline")
        self.look("sizing")
        self.desktop.do("mouseup", 1)
        self.assertEqual(self.event(), "Configure 70 120 80 140")
        self.assertEqual(self.value("f.b.Size,refusing←1"), "80 140 1")
        self.desktop.drag(self.form, (120, 110), (300, 300))  # the left edge, beyond the right one
        self.assertEqual(self.event(), "Configure 70 260 80 40")
        self.assertEqual(self.value("f.b.(Posn,Size),refusing←0"), "70 120 80 140 0")
        self.desktop.click(self.form, 50, 210)  # the handles go with the focus
        self.until_pixel(103, 233, BLACK)
        self.until_pixel(263, 153, BLACK, False)
        self.value("f.e.Posn←300 20")
        self.until_pixel(103, 333, BLACK)
        self.value("f.e.Sizeable←0")
        self.until_pixel(103, 333, BLACK, False)
        self.desktop.drag(self.form, (470, 300), (480, 250))
        self.assertEqual(self.event(), "DragDrop f.g 150 310 120 200 0")

    def test_shapes_follow_the_mouse_into_another_form(self):
        self.begin("'g'⎕WC'Form' 'Other'(50 700)(200 200)('Coord' 'Pixel')('Event' 'DragDrop' 1)",
                   "'f.r'⎕WC'Rect'(20 20)(40 40)('FStyle' 0)('FillCol' 0 255 0)('Dragable' 1)('Event' 'MouseDown' 'tell')",
                   "'f.i'⎕WC'Image'(200 200)('Picture' 'i')('Dragable' 2)")
        self.desktop.point_at(self.form, 30, 30)
        self.desktop.do("mousedown", 1)
        self.assertEqual(self.event(), "MouseDown 30 30 1 0")
        self.say("'dropped',2↓⎕DQ f g")
        self.desktop.point_at(self.form, 700, 100)
        self.until_pixel(710, 110, GREEN)
        self.look("shape")
        self.desktop.do("mouseup", 1)
        self.assertEqual(self.line("dropped"), "f.r 90 40 40 40 0")
        self.until_pixel(710, 110, GREEN, False)
        self.desktop.point_at(self.form, 202, 202)
        self.desktop.do("mousedown", 1)
        until(lambda: self.desktop.do("getmouselocation").startswith("x:266 y:266"), "the pointer in the icon's middle")
        self.desktop.point_at(self.form, 316, 116)
        self.desktop.do("mouseup", 1)
        self.until_value("f.r.Points,f.i.Points", "20 20 100 300")

    def test_a_locator_follows_the_mouse_and_the_keys(self):
        self.begin("'f.l'⎕WC'Locator'(100 100)('Step' 10 10)('Event' 'Locator' 1)",
                   "'l'⎕WC'Locator'('Size' 50 60)('Sizeable' 0)('Coord' 'Pixel')('Event' 'Locator' 1)")
        self.desktop.point_at(self.form, 203, 158)
        self.say("'found',2↓⎕DQ f.l")
        self.until_pixel(199, 130, BLACK)
        self.look("locator")
        self.desktop.keys("Right", "shift", "ctrl+Right", "ctrl+Right", "Return")
        self.assertEqual(self.line("found"), "100 100 60 120 0 ER 0")
        self.until_pixel(100, 130, BLACK, False)
        self.say("'found',2↓⎕DQ l")  # on the screen, away from all forms
        self.until_pixel(215, 180, BLACK)
        self.desktop.do("mousemove", 900, 700, "click", 3)
        self.assertEqual(self.line("found"), "700 900 50 60 2 0")
        self.desktop.point_at(self.form, 10, 10)
        self.say("'found',2↓⎕DQ l")
        self.until_pixel(10, 30, BLACK)
        self.desktop.keys("Down", "x")
        self.assertEqual(self.line("found"), "70 60 50 60 0 x 0")

    def test_a_tip_stays_until_a_key_is_pressed(self):
        self.desktop.do("mousemove", 0, 0)
        self.begin("'f.t'⎕WC'TipField'('BCol' 0 255 0) ⋄ f.TipObj←f.t",
                   "'f.l'⎕WC'List'('one' 'two')(10 10)(100 100)('Tip' 'Choose one')")
        self.desktop.point_at(self.form, 30, 20)
        self.until_pixel(28, 40, GREEN)
        self.value("0⊣⎕DL 1.2")  # longer than Qt waits with a tip of its own
        self.assertEqual(self.pixel(28, 40), GREEN)
        self.look("tip")
        self.desktop.keys("a")
        self.until_pixel(28, 40, GREEN, False)

    def test_an_icon_in_the_panel_is_clicked(self):
        self.open_panel()
        self.begin("'f.s'⎕WC'SysTrayItem'('IconObj' i)('Tip' 'Mail')('Event'('MouseDown' 'BalloonShow' 'BalloonHide')'tell')",
                   "'f.s.m'⎕WC'Menu' ⋄ 'f.s.m.q'⎕WC'MenuItem' '&Quit'('Event' 'Select' 'tell') ⋄ f.s.Popup←f.s.m")
        self.until_pixel(-36, -36, RED)
        self.desktop.do("mousemove", 14, 14, "click", 3)
        self.assertEqual(self.event(), "MouseDown 0 0 2 0")
        self.desktop.do("click", 1)
        self.assertEqual(self.event(), "MouseDown 0 0 1 0")
        self.value("0")
        self.desktop.keys("q")
        self.assertEqual(self.event(), "Select")
        self.assertEqual(self.value("f.s.ShowBalloonTip'Mail' 'Three letters have come.' 1"), "1")
        self.assertEqual(self.event(), "BalloonShow")
        self.look("balloon")
        self.assertEqual(self.value("f.s.ShowBalloonTip'' ''"), "1")
        self.assertEqual(self.event(), "BalloonHide")
        self.value("⎕EX'f.s'")
        self.until_pixel(-36, -36, RED, False)

    def test_the_page_of_the_gallery(self):
        self.begin(f"_←2 ⎕FIX'file://{TOP}/examples/gallery/dragging.apln'",
                   "'f.p'⎕WC'SubForm' ''(0 0)(400 600) ⋄ dragging.Build f.p")
        self.say("'ended',⊃⎕DQ f")
        self.hold((50, 200), (200, 300))
        until(lambda: any(self.pixel(50, y) == BLACK for y in (230, 233)), "the band")
        self.desktop.do("mouseup", 1)
        self.until_pixel(49, 230, BLACK)
        self.desktop.click(self.form, 50, 60)
        self.look("gallery")
        self.desktop.drag(self.form, (300, 100), (450, 340))
        self.until_pixel(300, 100, "F0A028", False)
