"""Spinners, calendars, palettes and the faces of buttons on a real desktop."""
import subprocess

from desktop import DesktopTest, until

FORM = """
_←⎕FX'tell m' '⎕←''event'',1↓m'
'f'⎕WC'Form' 'Pickers'(50 50)(400 600)('Coord' 'Pixel')
"""


class PickersTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say(FORM, *lines)
        self.form = self.served_form("Pickers", "⎕DQ f")

    def told(self, *events):
        self.assertEqual([" ".join(self.expect(self.session, "event").split()[1:]) for _ in events], list(events))

    def colour_at(self, x, y):
        return self.desktop.pixel(x, y, self.form)

    def test_a_held_arrow_goes_on_stepping(self):
        self.begin("'f.s'⎕WC'Spinner'('Posn' 10 10)('Size' 24 100)('Thumb' 7)('Event' 'Spin' 'tell')")
        self.desktop.click(self.form, 102, 29)
        self.desktop.keys("ctrl+a", "4", "0", "Up", "Up")
        self.told("Spin 6 ¯1", "Spin 41 1", "Spin 42 1")
        self.desktop.point_at(self.form, 102, 14)
        self.desktop.do("mousedown", 1)
        self.addCleanup(self.desktop.do, "mouseup", 1)
        self.told("Spin 43 1", "Spin 44 1", "Spin 45 1")

    def test_what_is_being_typed_outlasts_a_change_by_the_program(self):
        self.begin("'f.s'⎕WC'Spinner'('Posn' 10 10)('Size' 24 100)",
                   "'f.c'⎕WC'Combo'('red' 'blue')('Posn' 50 10)('Size' 24 100)('Style' 'DropEdit')",
                   "'f.e'⎕WC'Edit'('Posn' 90 10)('Size' 24 100)('FieldType' 'LongNumeric')",
                   "f.(s c).onKeyPress←⊂'⍎n+←1 ⋄ f.s.Limits←0 500 ⋄ f.c.Items←''red'' ''blue''(⍕n)' ⋄ n←0",
                   "'f.t'⎕WC'Edit' ''('Posn' 130 10)('Size' 24 100)",
                   "f.e.onKeyPress←'⍎f.e.Decimals←2' ⋄ f.t.onKeyPress←'⍎f.t.Text←1 ⎕C f.t.Text'",
                   "'f.ok'⎕WC'Button'('Accelerator' 123 0)('Event' 'Select' '⍎tell 0 f.s.Thumb f.c.Text f.e.Text f.t.Text')")
        self.desktop.click(self.form, 40, 22)
        self.desktop.keys("ctrl+a", "3", "4", "5")
        self.desktop.click(self.form, 40, 62)
        self.desktop.type("green")
        self.desktop.click(self.form, 40, 102)
        self.desktop.type("1234.5")
        self.desktop.keys("F12")
        self.told("345 green 1,234.50")
        self.desktop.keys("BackSpace", "7", "F12")  # behind what has got its form
        self.told("345 green 1,234.57")
        self.desktop.click(self.form, 40, 142)
        self.desktop.type("abde")
        self.desktop.keys("Left", "Left", "c", "F12")
        self.told("345 green 1,234.57 ABCDE")

    def test_a_thumb_stays_under_the_mouse_while_a_program_changes_the_limits(self):
        self.begin("'f.t'⎕WC'TrackBar'('Posn' 10 10)('Size' 30 200)('Limits' 0 100)",
                   "f.t.onThumbDrag←'⍎f.t.Limits←0 99 ⋄ tell 0 0' ⋄ f.t.onScroll←'end'",
                   "_←⎕FX'end m' 'tell 0(40<4⊃m)'")
        self.addCleanup(self.desktop.do, "mouseup", 1)
        self.desktop.point_at(self.form, 16, 22)
        self.desktop.do("mousedown", 1)
        self.desktop.point_at(self.form, 110, 22)
        self.told("0")
        self.desktop.do("mouseup", 1)
        self.told("1")

    def test_days_are_selected_by_dragging(self):
        self.begin("'f.c'⎕WC'Calendar'(0 0)(260 280)('Style' 'Multi')('HasToday' 0)('SelDate' 45350)",
                   "f.c.Event←('SelDateChange' 'CalendarUp')'tell'")
        self.desktop.drag(self.form, (20, 110), (140, 110))
        self.told("SelDateChange 45326 45326", "SelDateChange 45326 45329", "CalendarUp 45329 1 0 2")

    def test_a_calendar_drops_down_and_keeps_enter_from_the_form(self):
        self.begin("'f.d'⎕WC'DateTimePicker'(10 10)(24 200)('DateTime' 45350 9)",
                   "f.d.Event←('DropDown' 'CloseUp' 'DateTimeChange')'tell'",
                   "'f.ok'⎕WC'Button' 'OK'(300 400)('Default' 1)('Event' 'Select' 'tell')")
        self.desktop.click(self.form, 200, 20)
        self.told("DropDown")
        self.desktop.click(self.form, 410, 310)  # beside it: that only closes it
        self.desktop.keys("alt+Down", "Up", "Return", "Return")
        self.told("CloseUp", "DropDown")
        self.assertCountEqual([self.expect(self.session, "event").split()[1] for _ in range(3)],
                              ["DateTimeChange", "CloseUp", "Select"])

    def test_dates_follow_the_locale(self):
        for name, shown in {"de_DE": "03.02.2024 0", "ja_JP": "2024/02/03 6", "hi_IN": "3/2/2024 6"}.items():
            subprocess.run(["localedef", "-i", name, "-f", "UTF-8", self.folder / f"{name}.UTF-8"], check=True)
            said = self.run_script(FORM + "'f.c'⎕WC'Calendar' ⋄ 'f.s'⎕WC'Spinner'('FieldType' 'Date')('Limits' 0 1E5)\n"
                                   "f.s.Thumb←45324 ⋄ f.s.Text,' ',⍕f.c.FirstDay\n",
                                   env={"LOCPATH": str(self.folder), "LC_ALL": f"{name}.UTF-8"})
            self.assertEqual(said.strip(), shown)

    def test_a_colour_is_picked_for_a_cell(self):
        self.begin("'f.g'⎕WC'Grid'(2 1⍴(255 0 0)(0 0 0))(0 0)(300 300)('TitleWidth' 0)('TitleHeight' 0)('CellHeights' 30)",
                   "'f.g.c'⎕WC'ColorButton'('Event' 'DropDown' 'tell') ⋄ f.g.(Input ShowInput onCellChanged)←f.g.c 1 'tell'")
        self.desktop.click(self.form, 20, 45)
        self.told("DropDown")
        self.desktop.click(self.form, 13, 92)
        self.desktop.keys("Up")
        self.told("CellChanged 2 1 0 0 255")
        until(lambda: self.colour_at(20, 45) == "0000FF", "the cell in its new colour")

    def test_a_simple_combo_shows_the_chosen_picture_in_its_field(self):
        self.begin("'f.il'⎕WC'ImageList'('Size' 16 16) ⋄ {'f.il.'⎕WC'Bitmap'('CBits'(16 16⍴⍵))}¨16711680 255",
                   "'f.x'⎕WC'ComboEx'('red' 'blue')('Style' 'Simple')('Posn' 0 0)('Size' 100 100)('ImageListObj' f.il)",
                   "f.x.(ImageIndex SelItems)←(1 2)(1 0)")
        until(lambda: self.colour_at(10, 10) == "FF0000", "the first picture")
        self.desktop.click(self.form, 60, 50)
        until(lambda: self.colour_at(10, 10) == "0000FF", "the second picture")

    def test_buttons_show_their_pictures(self):
        self.begin("'red'⎕WC'Bitmap'('CBits'(10 10⍴16711680)) ⋄ 'blue'⎕WC'Bitmap'('CBits'(10 10⍴255))",
                   "'f.a'⎕WC'Button' ''(0 0)(40 100)('Picture' 'red' 2)",
                   "'f.b'⎕WC'Button' ''(50 0)(40 100)('Picture' 'red' 3)",
                   "'f.c'⎕WC'Button' ''(100 0)(10 10)('Style' 'Check')('BtnPix' 'red' 'blue' 'red')")
        until(lambda: self.colour_at(10, 10) == "FF0000", "the stretched picture")
        self.assertEqual([self.colour_at(x, y) == "FF0000" for x, y in ((10, 60), (50, 70), (0, 100))], [False, True, True])
        self.desktop.click(self.form, 5, 105)
        until(lambda: self.colour_at(0, 100) == "0000FF", "the second picture")
