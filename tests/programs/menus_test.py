"""Menus, boxes and bars on a real desktop, and the list editor of the examples, used as a person would."""
import os
import time

from desktop import Desktop, DesktopTest, until
from harness import TOP

MENU_BAR = 24  # about its height: points count from above it


class MenusTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say(*lines)

    def enter(self, text):
        self.desktop.type(text)
        self.desktop.keys("Return")

    def answer_file_box(self, title, name):
        self.desktop.window(title)
        self.enter(name)

    def test_a_long_text_is_whole_in_a_box_on_a_wide_screen(self):
        wide = Desktop("2560x1080")
        self.addCleanup(wide.close)
        self.session = self.start(env=wide.env)
        self.say("'m'⎕WC'MsgBox' 'Wide'(300⍴'word') ⋄ ⎕DQ'm'")
        self.assertGreater(wide.size(wide.window("Wide"))[0], 2560 / 2)  # which its text takes

    def test_an_upright_separator_begins_a_column(self):
        self.begin("'f'⎕WC'Form' 'Columns' ⋄ 'f.b'⎕WC'MenuBar' ⋄ 'f.b.m'⎕WC'Menu' '&M' ⋄ 'f.b.m.a'⎕WC'MenuItem' 'a'",
                   "'f.b.m.s'⎕WC'Separator'('Style' 'Vert') ⋄ 'f.b.m.z'⎕WC'MenuItem' 'z'('Event' 'Select' 1)")
        form = self.served_form("Columns", "⊃⎕DQ'f'")
        self.desktop.point_at(form, 10, 10)  # a menu takes clicks only of a pointer that has moved since it was seen last
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+m"), lambda: self.desktop.click(form, 170, MENU_BAR + 10))
        self.expect(self.session, "f.b.m.z")

    def test_the_list_editor(self):
        desktop, shopping = self.desktop, self.folder / "shopping.txt"
        shopping.write_text("Pears\nCoffee\nFlour\nOlive oil\n")
        self.begin(f"{{}}2 ⎕FIX'file://{TOP}/examples/list_editor.apln' ⋄ ListEditor.Run ⋄ 'ended'")
        desktop.window("List editor")  # it is called so when all is there
        desktop.keys("ctrl+o")
        self.answer_file_box("Open", shopping.name)
        form = desktop.window("List editor - shopping.txt")

        desktop.click(form, 100, MENU_BAR + 24)
        self.enter("Apples")
        self.enter("bread")
        desktop.click(form, 100, MENU_BAR + 55)  # Pears
        desktop.click(form, 360, MENU_BAR + 95)  # Remove
        self.desktop.with_menu_open(lambda: desktop.keys("alt+e"), "s")
        desktop.keys("ctrl+q")
        desktop.window("Are you sure?")
        desktop.keys("Return")  # No
        desktop.window("List editor - shopping.txt")
        desktop.keys("ctrl+s")
        self.answer_file_box("Save As", "sorted.txt")
        desktop.window("List editor - sorted.txt")
        self.assertEqual((self.folder / "sorted.txt").read_text(), "Apples\nbread\nCoffee\nFlour\nOlive oil\n")
        desktop.keys("ctrl+q")
        self.expect(self.session, "ended")

    def test_a_pop_up_menu_is_filled_as_it_drops_down(self):
        self.begin("'f'⎕WC'Form' 'Pop'('Event' 1001 1) ⋄ 'f.m'⎕WC'Menu'('Posn' 10 10)('Event' 'DropDown' 'fill')",
                   "{}⎕FX'fill' '''f.m.late''⎕WC''MenuItem'' ''&Late''(''Event'' ''Select'' 1)'",
                   "⎕NQ'f' 1001 ⋄ {}⎕DQ'f'")  # that brings it to the front
        self.served_form("Pop", "")
        self.desktop.with_menu_open(lambda: self.say("'got ',⍕⎕DQ'f.m'"), "l")
        self.assertEqual(self.expect(self.session, "got").split(), ["got", "f.m.late", "Select"])
        self.desktop.with_menu_open(lambda: self.say("'then ',⍕⍴⎕DQ'f.m'"), "Escape")
        self.assertEqual(self.expect(self.session, "then"), "then 0")

    def test_a_menu_shows_pictures_and_a_hint(self):
        self.begin(
            "'f'⎕WC'Form' 'Hinted' ⋄ 'f.l'⎕WC'Label' ⋄ f.HintObj←f.l ⋄ 'il'⎕WC'ImageList'('Size' 16 16)('Masked' 0)",
            "{}{'il.'⎕WC'Bitmap'('CBits'(16 16⍴256⊥⍵))}¨(9 9 9)(18 52 86) ⋄ 'f.b'⎕WC'MenuBar'",
            "'f.b.m'⎕WC'Menu' '&Go'('ImageListObj' 'il') ⋄ 'f.b.m.i'⎕WC'MenuItem' 'On'('Hint' 'Onward')('ImageIndex' 2)",
            "'t'⎕WC'Timer' 20('Event' 'Timer' '⍎''hint '',f.l.Caption')")
        self.served_form("Hinted", "⎕DQ'.'")
        self.desktop.keys("alt+g")
        self.addCleanup(self.desktop.keys, "Escape")
        self.expect(self.session, "hint Onward")

        def colours():
            self.desktop.screenshot(self.folder / "screen.png")
            return self.desktop.run("convert", self.folder / "screen.png", "-depth", 8, "-unique-colors", "txt:")
        until(lambda: "#123456" in colours(), "the picture")

    def test_boxes_tell_what_was_chosen(self):
        (self.folder / "inner").mkdir()
        for name in "a.x", "b.x":
            (self.folder / name).touch()
        here = os.path.realpath(self.folder)
        self.begin(
            "'m'⎕WC'MsgBox' 'Ask' 'Well?'('Btns' 'Yes' 'No' 'Cancel')('Event'(61 62 63)1) ⋄ 'button ',⍕2⊃⎕DQ'm'",
            "'n'⎕WC'MsgBox' 'Long'((⊂300⍴'word'),80⍴⊂'line') ⋄ ⎕DQ'n'",
            "'b'⎕WC'FileBox' 'Some'('Style' 'Multi')('Event' 71 1) ⋄ paths←3⊃⎕DQ'b'",
            "'files',∊' ',¨paths,b.File,⊂b.Directory",
            "'d'⎕WC'BrowseBox' 'Where'('HasEdit' 1) ⋄ ⎕DQ'd' ⋄ 'folder ',d.Target")
        self.desktop.window("Ask")
        time.sleep(0.5)  # he reads what nobody has asked for
        self.desktop.keys("Escape")
        self.assertEqual(self.expect(self.session, "button"), "button 63")
        width, height = self.desktop.size(self.desktop.window("Long"))
        self.assertLess(height, 700)  # its button is on the screen
        self.assertGreater(width, 600)
        time.sleep(0.5)
        self.desktop.keys("Return")
        self.answer_file_box("Some", '"a.x" "b.x"')
        self.assertEqual(self.expect(self.session, "files"), f"files {here}/a.x {here}/b.x a.x b.x {here}/")
        self.answer_file_box("Where", "inner")
        self.assertEqual(self.expect(self.session, "folder"), f"folder {here}/inner/")

    def test_a_file_box_only_chooses(self):
        (self.folder / "kept.x").touch()
        self.begin("'b'⎕WC'FileBox' 'Some'('Event' 71 1) ⋄ 'chosen ',3⊃⎕DQ'b'")
        first_file = 145, 72
        self.desktop.click(self.desktop.window("Some"), *first_file)
        self.desktop.keys("Delete", "Return")  # a question whether to delete it would take the Return
        self.assertEqual(self.expect(self.session, "chosen"), f"chosen {os.path.realpath(self.folder)}/kept.x")

    def test_a_callback_steers_a_scroll_bar(self):
        self.begin("'f'⎕WC'Form' 'Bars'('Coord' 'Pixel')('Size' 100 300)",
                   "{}⎕FX'r←at m' '''at '',⍕2↓m' 'r←(2↑m),0,10+4⊃m'",
                   "'f.s'⎕WC'Scroll'(0 0)(20 300)('HScroll' ¯1)('Event' 'Scroll' 'at')")
        form = self.served_form("Bars")
        for x, told in (292, "at 1 2"), (200, "at 2 22"), (8, "at ¯1 31"):
            self.desktop.click(form, x, 10)
            self.assertEqual(self.expect(self.session, "at"), told)

    def test_a_thumb_is_dragged_and_a_held_arrow_repeats(self):
        self.begin("'f'⎕WC'Form' 'Held'('Coord' 'Pixel')('Size' 100 300) ⋄ {}⎕FX'at m' '''at '',⍕1↓m'",
                   "'f.s'⎕WC'Scroll'(0 0)(20 300)('HScroll' ¯1)('Limits' 1 100000)('Event' 'ThumbDrag' 'at')",
                   "'f.u'⎕WC'UpDown'(40 0)(40 20)('Event' 'Spin' 'at')")
        form = self.served_form("Held")
        self.desktop.drag(form, (24, 10), (290, 10))
        self.assertEqual(self.expect(self.session, "at").split(), ["at", "ThumbDrag", "100000"])
        self.desktop.point_at(form, 10, 48)
        self.desktop.do("mousedown", 1)
        self.addCleanup(self.desktop.do, "mouseup", 1)
        self.expect(self.session, "at  Spin  3")
