"""Forms under a real window manager, with a real mouse; and where there is no display."""
from desktop import Desktop, DesktopTest, until

SETUP = """{}⎕FX'see m' '⎕←1↓m'
{}⎕FX'r←unless m' '⎕←1↓m' 'r←allowed' 'allowed←1'
'.'⎕WS'Coord' 'Pixel' ⋄ allowed←0
"""


class FormTest(DesktopTest):
    def open(self, lines, given="", desktop=None):
        desktop = desktop or self.desktop
        self.session = self.start(env=desktop.env)
        self.enter(f"{SETUP}'f'⎕WC'Form' 'Form'(100 100)(300 400){given}\n{lines}\n⎕DQ'f' ⋄ 'ended'")
        self.form = desktop.window("Form")

    def enter(self, line):
        self.session.stdin.write(line + "\n")
        self.session.stdin.flush()

    def sees(self, words):
        self.assertEqual(self.expect(self.session, words.split()[0]).split(), words.split())

    def test_mouse_events_count_in_the_units_of_the_form(self):
        self.open("f.Coord←'Prop' ⋄ 'f'⎕WS'Event'('MouseDown' 'MouseUp' 'MouseWheel' 'ContextMenu')'see'")
        self.desktop.click(self.form, 100, 150)
        self.sees("MouseDown 50 25 1 0")
        self.sees("MouseUp 50 25 1 0")
        self.desktop.click(self.form, 200, 30, button=5)
        self.sees("MouseWheel 10 50 0 0 ¯120 3 120")
        self.desktop.click(self.form, 40, 30, button=3)
        self.sees("MouseDown 10 10 2 0")

    def test_closing_sizing_and_maximising_can_be_refused(self):
        self.open("'f.s'⎕WC'SubForm'('Attach' 'Top' 'Left' 'Bottom' 'Right')('Event' 'Configure' 'see')\n"
                  "'f'⎕WS'Event'('Close' 'StateChange')'unless'")
        self.desktop.do("windowsize", self.form, 500, 350)
        self.sees("Configure 0 0 350 500")
        self.desktop.keys("alt+F10")
        self.sees("StateChange 2")
        until(lambda: self.desktop.size(self.form) == (500, 350), "the form to be restored")
        self.desktop.keys("alt+F4")
        self.sees("Close")
        self.sees("ended")

    def test_documents_are_dragged_activated_and_closed(self):
        self.open("'f.m'⎕WC'MDIClient' ⋄ 'f.m.a'⎕WC'SubForm' 'A'(40 20)(80 150) ⋄ 'f.m.b'⎕WC'SubForm' 'B'(180 200)(80 150)\n"
                  "f.m.a.(onMDIActivate onConfigure onStateChange onClose)←⊂'#.see' ⋄ f.m.a.onClose←1")
        self.desktop.drag(self.form, (40, 30), (70, 50))
        self.sees("MDIActivate #.f.m.b")
        self.sees("Configure 60 50 80 150")
        self.desktop.keys("ctrl+Tab", "ctrl+Tab")
        self.sees("MDIActivate #.f.m.b")
        self.desktop.click(self.form, 172, 50)
        self.sees("StateChange 2")
        self.sees("Configure 23 4 273 392")
        self.desktop.click(self.form, 388, 12)
        self.sees("ended")

    def test_scroll_bars_ask_before_they_move(self):
        self.open("", "('VScroll' ¯1)('Thumb' 5 1)('Event' 'VScroll' 'unless')")
        for expected in ("VScroll 2 15", "VScroll 2 15", "VScroll 2 25"):
            self.desktop.click(self.form, 406, 250)
            self.sees(expected)

    def test_a_lost_display_ends_the_forms_but_not_the_session(self):
        own = Desktop()
        self.addCleanup(own.close)
        self.open("'f.s'⎕WC'SubForm'", desktop=own)
        own.server.terminate()
        self.sees("ended")
        self.enter("⎕NC'f'\n'g'⎕WC'Form'")
        self.sees("0")
        self.expect(self.session, "LIMIT ERROR")

    def test_without_a_display_a_form_is_an_error(self):
        self.session = self.start(env={"DISPLAY": "", "WAYLAND_DISPLAY": "", "QT_QPA_PLATFORM": ""})
        self.enter("'f'⎕WC'Form'\n'left',⎕NC'f'")
        self.expect(self.session, "LIMIT ERROR: The object could not be created")
        self.sees("left 0")
