"""A Grid under a user's hands: real keys, clicks and drags on a real display, and the real clipboard."""
import signal

from desktop import DesktopTest, until

ROW, COLUMN = 20, 60  # pixels; so are the titles

SHEET = f"""'f'⎕WC'Form' 'Sheet'(100 100)(300 500)('Coord' 'Pixel')('Event' 999 1)
'f.g'⎕WC'Grid'(100 6⍴⍳600)(0 0)(260 500)('Border' 0)('EdgeStyle' 'None')('ResizeCols' 1) ⋄ g←f.g
g.(CellHeights TitleHeight CellWidths TitleWidth)←{ROW} {ROW} {COLUMN} {COLUMN}
'f.g.e'⎕WC'Edit' ⋄ g.Input←g.e
'f.done'⎕WC'Button' 'Done'(270 0)(24 80)('Event' 'Select' 1)('Accelerator' 123 0)
_←⎕FX'Say m' '⎕←''>'',⍕m'
"""


def middle(row, column):
    return column * COLUMN + COLUMN // 2, row * ROW + ROW // 2


class GridTest(DesktopTest):
    def show(self, lines=""):
        self.session = self.start(env=self.desktop.env)
        self.say(SHEET + lines)
        self.window = self.served_form("Sheet", "_←⎕DQ'f'")

    def said(self, words):
        self.assertEqual(" ".join(self.expect(self.session, ">")[1:].split()), words)

    def holds(self, expression, words):
        """After all the input so far."""
        self.desktop.keys("F12")
        self.say(f"Say∊{expression} ⋄ _←⎕DQ'f'")
        self.said(words)

    def click(self, row, column):
        self.desktop.click(self.window, *middle(row, column))

    def test_typing_and_moving(self):
        self.show()
        self.click(2, 2)
        self.desktop.type("70\t80")
        self.desktop.keys("Return", "F2", "Left", "9", "Return")
        self.holds("g.(CurCell(Values[2 3;2 3]))", "4 3 70 80 14 195")
        self.desktop.keys("ctrl+End", "Up", "Home", "shift+Right", "shift+Up")
        self.holds("g.(SelItems(80<⊃Index))", "98 1 99 2 1")

    def answer_question(self, meanwhile=lambda: None):
        self.desktop.window("Question")
        meanwhile()
        self.desktop.keys("Return")
        self.desktop.window("Sheet")

    def test_what_is_typed_after_a_question_replaces_the_cell(self):
        self.show("""_←⎕FX'r←Ask m' '''q''⎕WC''MsgBox'' ''Question'' ''Sure?''' '_←⎕DQ''q''' 'r←1'
            g.onCellMove←'#.Ask' ⋄ ⎕NQ g'GotFocus'""")
        self.desktop.keys("Down")
        self.answer_question()
        self.desktop.type("8")
        self.holds("g.(CurCell,⍎e.Text)", "2 1 8")
        self.desktop.point_at(self.window, *middle(4, 2))
        self.desktop.do("mousedown", 1)
        self.answer_question(lambda: self.desktop.do("mouseup", 1))
        self.desktop.type("9")
        self.holds("g.(CurCell,⍎e.Text)", "4 2 9")

    def test_one_that_takes_its_time_is_shown_whole(self):
        self.show("f.Size←800 1200 ⋄ 'f.slow'⎕WC'Grid'(50 40⍴⊂1(2 3))(0 0)f.Size('CellHeights' 16)('CellWidths' 30)")
        until(lambda: self.desktop.pixel(50, 10, self.window) == "EFEFEF", "its titles, which are painted last")

    def test_another_kind_of_cell_has_the_keys_after_a_question(self):
        self.show("""_←⎕FX'r←Ask m' '''q''⎕WC''MsgBox'' ''Question'' ''Sure?''' '_←⎕DQ''q''' 'r←1'
            'f.g.c'⎕WC'Button' ''('Style' 'Check') ⋄ g.Input←g.(e c) ⋄ g.CellTypes←100 6⍴6⌿1 2 ⋄ g.Values[2;1]←0
            g.onCellMove←'#.Ask' ⋄ ⎕NQ g'GotFocus'""")
        self.desktop.keys("Down")
        self.answer_question()
        self.desktop.keys("space")
        self.holds("g.(CurCell,c.State)", "2 1 1")

    def test_the_mouse_selects_moves_and_resizes(self):
        self.show("_←⎕FX'Drop m' 'mode_undoable←m[6 7]' ⋄ g.onGridDropSel←'#.Drop'")
        self.desktop.drag(self.window, middle(1, 1), middle(2, 2))
        self.holds("g.SelItems", "1 1 2 2")
        self.desktop.drag(self.window, (3 * COLUMN - 2, 2 * ROW + 5), (5 * COLUMN - 2, 4 * ROW + 5))
        self.holds("mode_undoable g.(Values[3 4;3 4],CellSet[1 2;1])", "0 1 1 2 0 7 8 0")
        self.desktop.drag(self.window, middle(0, 5), middle(0, 3))
        self.holds("g.SelItems", "1 3 100 5")
        self.desktop.drag(self.window, (2 * COLUMN, 10), (2 * COLUMN + 25, 10))
        self.holds("2↑g.CellWidths", "85 60")

    def test_the_right_button_offers_a_menu_on_each_cell(self):
        self.show("'f.g.c'⎕WC'Combo' ⋄ 'f.g.s'⎕WC'Spinner' ⋄ 'f.g.l'⎕WC'Label' ⋄ g.Input←g.(e c s l) ⋄ "
                  "g.CellTypes←100 6⍴⍳4 ⋄ asked←0 ⋄ _←⎕FX'Ask m' 'asked+←1' ⋄ g.onContextMenu←'#.Ask'")
        for column in range(1, 5):
            self.click(1, column)
            self.desktop.click(self.window, *middle(1, column), button=3)
            self.desktop.click(self.window, *middle(3, column), button=3)
        self.holds("asked", "8")

    def test_callbacks_see_the_mouse_before_it_acts(self):
        self.show("Look←{} ⋄ g.(onCellDown onCellDblClick onSetColSize)←⊂'#.Look' ⋄ g.onCellMove←'#.Say'")
        self.desktop.point_at(self.window, *middle(2, 2))
        self.desktop.do("mousedown", 1)
        self.said("#.f.g CellMove 2 2 0 0 1 0")  # from here on a drag selects
        self.desktop.point_at(self.window, *middle(4, 3))
        self.desktop.do("mouseup", 1)
        self.holds("g.(CurCell SelItems)", "2 2 2 2 4 3")
        for place in middle(6, 1), (2 * COLUMN, 10):
            self.desktop.point_at(self.window, *place)
            self.desktop.do("click", "--repeat", 2, "--delay", 1, 1)
        self.said("#.f.g CellMove 6 1 0 0 1 0")
        self.holds("g.CurCell", "6 1")  # the F12 in here may come before SetColSize, which the double click raises
        self.holds("g.(InputMode(60>⊃CellWidths))", "InCell 1")
        self.desktop.click(self.window, *middle(3, 3), button=5)
        self.holds("g.Index", "4 1")

    def test_keys_typed_ahead_go_to_the_cells_that_were_clicked(self):
        self.show("Look←{} ⋄ g.(onCellDown onCellMove onCellChanged)←⊂'#.Look'")
        self.session.send_signal(signal.SIGSTOP)
        for row, column, value in (4, 3, 7), (2, 2, 8):
            self.click(row, column)
            self.desktop.type(value)
            self.desktop.keys("Return")
        self.session.send_signal(signal.SIGCONT)
        self.holds("g.Values[4 2;3 2]", "7 20 9 8")

    def test_a_click_back_counts_while_the_wrong_one_is_at_work(self):
        self.show("slow←{1⊣⎕DL 0.3} ⋄ g.onCellMove←'#.slow'")
        self.session.send_signal(signal.SIGSTOP)
        self.click(4, 4)
        self.click(1, 1)
        self.desktop.type("7")
        self.desktop.keys("Return")
        self.session.send_signal(signal.SIGCONT)
        self.holds("g.Values[1 4;1 4]", "7 4 19 22")

    def test_a_drag_selects_however_late_its_press_has_its_turn(self):
        self.show("slow←{1⊣⎕DL 0.3} ⋄ g.(onCellDown onCellMove)←⊂'#.slow'")
        for start in (1, 1), (3, 2):
            self.session.send_signal(signal.SIGSTOP)
            self.desktop.type("7")
            self.desktop.keys("Return")
            self.desktop.drag(self.window, middle(*start), middle(5, 3))
            self.session.send_signal(signal.SIGCONT)
            self.holds("g.SelItems", "%d %d 5 3" % start)

    def test_enter_in_a_list_leads_on_however_late(self):
        self.show("'f.g.c'⎕WC'Combo'('one' 'two' 'six') ⋄ g.(Values Input)←(4 1⍴⊂'one')'f.g.c' ⋄ ⎕NQ g'GotFocus'")
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.keys("alt+Down", "Down", "Return", "alt+Down", "Down", "Down", "Return")
        self.session.send_signal(signal.SIGCONT)
        self.holds("g.Values", "twosixoneone")

    def test_a_click_on_the_current_cell_comes_after_the_keys_before_it(self):
        self.show("_←⎕FX'Slow m' '_←⎕DL 0.1' ⋄ 'f.t'⎕WC'Edit' ''(270 100)(24 100)('Event' 'KeyPress' 'Slow')")
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.click(self.window, 150, 280)
        self.desktop.type("12")
        self.click(1, 1)
        self.desktop.type("7")
        self.desktop.keys("Return")
        self.session.send_signal(signal.SIGCONT)
        self.holds("f.t.Text(g.Values[1;1])", "12 7")

    def test_another_object_finds_the_new_value_in_the_cell(self):
        self.show("""'f.g.c'⎕WC'Combo'('red' 'blue') ⋄ g.Input←g.e g.c ⋄ g.(CellTypes←100 6⍴1 2)
            g.onCellOver←'⍎over←1' ⋄ over←0""")  # the Grid's own events leave the cell to the user
        for callback in "0", "'⍎told←1'":
            self.holds("1⊣g.onCellChange←" + callback, "1")
            for column, typed, value in (3, "70", "70"), (4, "b", "blue"):
                self.click(2, column)
                self.desktop.type(typed)
                self.desktop.point_at(self.window, *middle(4, column))
                self.holds("over,⊂⍕⊃g.(CurCell⌷Values)", "1 " + value)

    def test_what_is_being_typed_outlasts_a_change_by_the_program(self):
        slow = "{⍵⊣⎕DL 0.2×1<≢g.e.Text}"  # F12 comes while the line of the last key is at work
        self.show(f"g.onGridKeyPress←'⍎g.(Values CellTypes FormatString)←{slow}g.Values(100 6⍴1)''I5'''")
        self.click(2, 2)
        self.desktop.type("70")
        self.holds("g.Values[2;2]", "70")

    def test_a_click_comes_behind_the_keys_before_it(self):
        self.show("slow←{1⊣⎕DL 0.2} ⋄ g.onGridKeyPress←'#.slow'")
        self.click(2, 2)
        self.desktop.type("7")
        self.click(4, 4)
        self.holds("g.(CurCell,Values[2;2])", "4 4 7")

    def test_ctrl_picks_several_cells(self):
        self.show("g.CellSelect←'Multi'")
        self.click(1, 1)
        self.desktop.do("keydown", "ctrl")
        self.click(3, 2)
        self.click(5, 4)
        self.desktop.do("keyup", "ctrl")
        self.holds("g.(CurCell SelItems)", "5 4 1 1 3 2 5 4 1 1 3 2 5 4")

    def test_a_click_works_a_check_box_and_a_node(self):
        self.show("'f.g.b'⎕WC'Button' ''('Style' 'Check') ⋄ g.(Values Input ShowInput RowTreeDepth)←(4 2⍴0)g.b 1(0 1 1 0)")
        self.desktop.click(self.window, 8, middle(1, 0)[1])
        self.click(3, 2)
        self.click(1, 0)
        self.holds("g.(RowHiddenDepth Values)", "0 0 0 0 0 0 0 0 0 1 0 0")
        self.desktop.keys("Escape")
        for start in (1, 1), (2, 2):  # the current cell, and another: a drag only selects
            self.desktop.drag(self.window, (middle(*start)[0] - 20, middle(*start)[1] + 1), middle(4, 2))
            self.holds("g.SelItems(+/,g.Values)g.b.State", "%d %d 4 2 1 0" % start)

    def test_a_drag_from_a_list_a_number_or_a_date_selects(self):
        self.show("'f.g.c'⎕WC'Combo'('one' 'two') ⋄ 'f.g.s'⎕WC'Spinner' ⋄ 'f.g.d'⎕WC'DateTimePicker'\n"
                  "g.(Values Input CellTypes)←(4 3⍴'one' 2 45350)('f.g.c' 'f.g.s' 'f.g.d')(4 3⍴1 2 3)")
        self.desktop.with_menu_open(lambda: self.click(1, 1), "Escape")  # the list
        for start in (1, 1), (1, 2), (1, 3):
            x, y = middle(*start)
            self.desktop.drag(self.window, (x - 10, y), middle(3, 1))  # at the same place it would be a double click
            self.holds("g.SelItems", "1 1 3 %d" % start[1])

    def test_a_drag_may_begin_as_the_second_press_of_a_double_click(self):
        self.show()
        self.desktop.point_at(self.window, *middle(1, 1))
        self.desktop.do("click", 1, "mousedown", 1)
        self.desktop.point_at(self.window, *middle(3, 2))
        self.desktop.do("mouseup", 1)
        self.holds("g.SelItems", "1 1 3 2")
        self.desktop.point_at(self.window, *middle(2, 1))
        self.desktop.do("click", "--repeat", 2, "--delay", 20, 1)
        self.holds("g.InputMode", "InCell")

    def test_blocks_go_to_another_program_and_come_from_it(self):
        self.show()
        self.desktop.drag(self.window, middle(1, 1), middle(2, 2))
        self.desktop.keys("ctrl+c")
        self.holds("g.SelItems", "1 1 2 2")
        sheet, self.session = self.session, self.start(env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Other'(500 100)(200 300)('Coord' 'Pixel') ⋄ 'f.e'⎕WC'Edit'('Style' 'Multi')",
                 "'f.b'⎕WC'Button'('Event' 'Select' 1)('Accelerator' 123 0)('Posn' 0 0) ⋄ ⎕NQ'f.e' 'GotFocus'")
        self.served_form("Other", "_←⎕DQ'f' ⋄ ⎕←'>',⍕⎕UCS∊f.e.Text ⋄ _←⎕DQ'f'")
        self.desktop.keys("ctrl+v", "5", "ctrl+Tab", "x", "y", "ctrl+a", "ctrl+c", "F12")
        self.said("49 9 50 55 9 56 53 9 120 121")
        self.session = sheet
        self.click(5, 3)
        self.desktop.window("Sheet")
        self.click(6, 3)
        self.desktop.keys("ctrl+v")
        self.holds("⍕¨g.Values[6 7 8;3 4]", "12785xy")
