"""Tabs and property sheets on a real desktop: clicks and keys, and which page the user then sees."""
import os

from desktop import DesktopTest, until

START = """
_←⎕FX'tell m' '⎕←''event'',(⍕⊃m)(2⊃m)'
colours←(255 0 0)(0 255 0)(0 0 255)
"""
RED, GREEN, BLUE = "FF0000", "00FF00", "0000FF"


class TabsTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say(START, *lines)
        self.form = self.served_form("Tabs", "⎕DQ f ⋄ 'event ended'")

    def told(self, *events):
        self.assertEqual([" ".join(self.expect(self.session, "event").split()[1:]) for _ in events], list(events))

    def sees(self, colour):
        until(lambda: self.desktop.pixel(200, 130, self.form) == colour, f"the colour {colour}")

    def look(self, name):
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{name}.png", self.form)

    def begin_with_tabs(self, container, tab, pages_in):
        self.begin("'f'⎕WC'Form' 'Tabs'(50 50)(200 280)('Coord' 'Pixel')", f"'f.t'⎕WC{container}",
                   f"_←{{('f.t.',⍵)⎕WC'{tab}'('&',⍵)('Event' 'Select' 'tell')}}¨'abc'",
                   f"_←colours{{('{pages_in}.p',⍵)⎕WC'SubForm'('TabObj'('f.t.',⍵))('BCol'⍺)('EdgeStyle' 'Plinth')}}¨'abc'")
        self.sees(RED)

    def test_a_tab_control(self):
        self.begin_with_tabs("'TabControl'('TabSize' 20 100)", "TabButton", "f.t")
        self.desktop.click(self.form, 150, 10)
        self.told("f.t.b Select")
        self.sees(GREEN)
        self.desktop.keys("Left")  # the page has nothing to take the focus
        self.told("f.t.a Select")
        self.sees(RED)
        self.desktop.click(self.form, 270, 10)  # the arrow that scrolls on
        self.desktop.click(self.form, 150, 10)
        self.told("f.t.c Select")
        self.sees(BLUE)
        self.look("tab_control")
        self.desktop.keys("ctrl+Tab", "alt+b")
        self.told("f.t.a Select", "f.t.b Select")
        self.sees(GREEN)

    def test_a_tab_bar(self):
        self.begin_with_tabs("'TabBar'", "TabBtn", "f")
        self.desktop.click(self.form, 160, 12)
        self.told("f.t.c Select")
        self.sees(BLUE)
        self.desktop.keys("Left")
        self.told("f.t.b Select")
        self.sees(GREEN)
        self.look("tab_bar")

    def test_a_raised_tab_is_lit_from_the_left(self):
        self.begin_with_tabs("'TabBar'", "TabBtn", "f")
        left, right = (self.desktop.pixel(x, 12, self.form) for x in (1, 78))
        self.assertGreater(left, right)
        self.assertNotIn(RED, (left, right))

    def test_a_form_stays_in_front_of_the_form_that_owns_it(self):
        self.begin("'f'⎕WC'Form' 'Tabs'(50 50)(200 280)('Coord' 'Pixel')('Event' 'MouseDown' 'tell')",
                   "'f.g'⎕WC'Form' 'Owned'(150 200)(200 280)('Coord' 'Pixel')('BCol'(2⊃colours))")
        until(lambda: self.desktop.pixel(250, 200) == GREEN, "the form in front")
        self.desktop.click(self.form, 10, 10)
        self.told("f MouseDown")
        self.assertEqual(self.desktop.pixel(250, 200), GREEN)

    def begin_with_sheet(self, style):
        self.begin(f"'f'⎕WC'PropertySheet' 'Tabs'(50 50)(200 400)'{style}' 'Pixel'('Event' 'Close' 'tell')",
                   "events←'Page'∘,¨'Activate' 'Changed' 'Apply' 'Cancel' 'Help' 'Finish'",
                   "_←{('f.',⍵)⎕WC'PropertyPage'⍵('Event'events'tell')}¨'ab'",
                   "'f.a.e'⎕WC'Edit' ''(10 10)(26 100)",
                   "'f.b.s'⎕WC'Static'(60 100)(80 200)('BCol'(3⊃colours))", "f.PageActive←'f.a'")

    def test_a_property_sheet(self):
        self.begin_with_sheet("Standard")
        self.desktop.type("Ann")
        self.told("f.a PageChanged")
        self.desktop.keys("Tab", "Tab", "Tab")  # OK, Cancel, Apply
        self.look("sheet")
        self.desktop.keys("space")
        self.told("f.a PageApply", "f.a PageChanged")
        self.desktop.click(self.form, 70, 20)
        self.told("f.b PageActivate")
        self.sees(BLUE)
        self.desktop.keys("shift+Tab", "Return")  # from the tabs back to Help
        self.told("f.b PageHelp")
        self.desktop.keys("Tab", "Left", "Tab", "x")
        self.told("f.a PageActivate", "f.a PageChanged")
        self.desktop.click(self.form, 110, 180)  # OK
        self.told("f.a PageApply", "f Close", "ended")

    def test_a_wizard(self):
        self.begin_with_sheet("Wizard")
        self.desktop.click(self.form, 190, 180)  # Next
        self.told("f.b PageActivate")
        self.sees(BLUE)
        self.look("wizard")
        self.desktop.click(self.form, 190, 180)  # Finish has taken its place
        self.told("f.b PageFinish")
        self.desktop.keys("alt+b", "Escape")
        self.told("f.a PageActivate", "f.a PageCancel", "f Close", "ended")
