"""TreeView and ListView on a real desktop: clicks, drags and typing."""
import os

from desktop import DesktopTest

FORM = """
_←⎕FX'r←tell m' '⎕←''event'',1↓m ⋄ r←~refusing'
_←⎕FX'stay m' '⎕←''event'',1↓m'
refusing←0
'f'⎕WC'Form' 'Views'(50 50)(400 600)('Coord' 'Pixel')
'f.i'⎕WC'ImageList'('Size' 16 16)
'f.i.'⎕WC'Bitmap'('CBits'(16 32⍴16/16711680 255))
"""
ROW = 20  # a picture's height, and a little


class ViewsTest(DesktopTest):
    def begin(self, *lines):
        self.session = self.start("DEFAULT_PW=999", env=self.desktop.env)
        self.say(FORM, *lines, "f.Event←1001 1 ⋄ ⎕NQ f 1001 ⋄ _←⎕DQ f")  # that brings it to the front
        self.form = self.served_form("Views", "")

    def value(self, expression):
        self.say(f"'is',{expression}")
        return " ".join(self.expect(self.session, "is").split()[1:])

    def event(self):
        """The next one: callbacks run while the session waits for a line."""
        return " ".join(self.expect(self.session, "event").split()[1:])

    def look(self, name):
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{name}.png", self.form)

    def test_a_tree_is_expanded_ticked_and_edited(self):
        self.begin("'f.t'⎕WC'TreeView'('Fruit' 'Apples' 'Pears' 'Nuts' 'Hazel')(0 0)(400 600)('Depth' 0 1 1 0 1)"
                   "('ImageListObj' 'f.i')('SelImageIndex' 2)('CheckBoxes' 1)('EditLabels' 1)",
                   "f.t.Event←('Expanding' 'Retracting' 'EndEditLabel' 'ItemUp')'tell'",
                   "f.t.onBeginEditLabel←'stay'")
        self.assertEqual(self.value("refusing←1"), "1")
        self.desktop.click(self.form, 10, 10 + ROW)
        self.assertEqual([self.event(), self.event()], ["Expanding 4", "ItemUp 4 1 0 16"])
        self.assertEqual(self.value("(refusing←0),f.t.GetItemState 4"), "0 0")
        self.desktop.click(self.form, 10, 10)
        self.assertEqual([self.event(), self.event()], ["Expanding 1", "ItemUp 1 1 0 16"])
        self.desktop.click(self.form, 50, 10 + 2 * ROW)
        self.assertEqual(self.event(), "ItemUp 3 1 0 64")
        self.assertEqual(self.value("f.t.GetItemState 3⊣f.t.SelItems←0 0 1 0 0"), str(4096 + 2))
        self.desktop.click(self.form, 100, 10 + 2 * ROW)
        self.assertEqual([self.event(), self.event()], ["ItemUp 3 1 0 4", "BeginEditLabel 3"])
        self.value("0")  # the field opens behind the callback
        self.desktop.type("Plu")
        self.value("f.t.AddItems 0 'Bread'")  # the field follows its item
        self.desktop.type("ms")
        self.look("tree")
        self.desktop.keys("Return")
        self.assertEqual(self.event(), "EndEditLabel 4 Plums")
        self.assertEqual(self.value("f.t.Items"), "Bread Fruit Apples Plums Nuts Hazel")
        self.desktop.keys("F2")
        self.assertEqual(self.event(), "BeginEditLabel 4")
        self.value("0")
        self.desktop.keys("Escape")
        self.assertEqual(self.event(), "EndEditLabel 4 Plums")
        self.desktop.keys("Down", "Right")
        self.assertEqual(self.event(), "Expanding 5")

    def test_a_list_has_titles_and_its_icons_are_dragged(self):
        self.begin("'f.l'⎕WC'ListView'('Apples' 'Pears' 'Nuts')(0 0)(400 600)('View' 'Report')('GridLines' 1)"
                   "('ColTitles'('Name' 'Price'))('ReportInfo'(⍪1.5 2 'dear'))('ColTitleAlign'('Left' 'Right'))"
                   "('ImageListObj'('f.i' 'f.i'))('ImageIndex' 1 2 1)('HeaderImageIndex' 0 ¯1)",
                   "f.l.Event←('ColumnClick' 'SetColSize' 'ItemDown' 'SetItemPosition')'tell'")
        self.desktop.click(self.form, 150, 10)
        self.assertEqual(self.event(), "ColumnClick 2 1 0")
        self.desktop.drag(self.form, (100, 10), (160, 10))
        self.assertEqual(self.event(), "SetColSize 1 160 0")
        y = int(self.value("⊃f.l.GetItemPosition 2"))
        self.desktop.click(self.form, 40, y + 5, button=3)
        self.assertEqual(self.event(), "ItemDown 2 2 0 4")
        self.assertEqual(self.value("f.l.SelItems"), "0 1 0")
        self.look("report")
        y, x = map(int, self.value("f.l.GetItemPosition 3⊣f.l.View←'Icon'").split())
        self.desktop.drag(self.form, (x + 40, y + 10), (340, 210))
        self.assertRegex(self.event(), "^ItemDown 3 1 0")
        self.assertEqual(self.event(), "SetItemPosition 3 200 300 1 0")
        self.assertEqual(self.value("f.l.GetItemPosition 3"), "200 300")
        self.look("icons")

    def test_double_clicks_reach_a_stock_control(self):
        self.begin("'f.t'⎕WC'TreeView'('Fruit' 'Apples')(0 0)(400 600)('Depth' 0 1)('ImageListObj' 'f.i')",
                   "f.t.Event←('ItemDblClick' 'stay')('Expanding' 'tell')")
        self.desktop.point_at(self.form, 60, 10)
        self.desktop.do("click", "--repeat", 2, "--delay", 20, 1)  # time for the control to see the first
        self.assertEqual([self.event(), self.event()], ["ItemDblClick 1 1 0 4", "Expanding 1"])
