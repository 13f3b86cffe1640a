"""Forms under a real window manager, with a real mouse; and where there is no display."""
import resource

from desktop import Desktop, DesktopTest, until

SETUP = """{}⎕FX'see m' '⎕←1↓m'
{}⎕FX'r←unless m' '⎕←1↓m' 'r←allowed' 'allowed←1'
'.'⎕WS'Coord' 'Pixel' ⋄ allowed←0
"""
RED, BLUE = "FF0000", "0000FF"


class FormTest(DesktopTest):
    def open(self, lines, given="", desktop=None):
        desktop = desktop or self.desktop
        self.session = self.start(env=desktop.env)
        self.say(f"{SETUP}'f'⎕WC'Form' 'Form'(100 100)(300 400){given}\n{lines}\n⎕←'complete' ⋄ ⎕DQ'f' ⋄ 'ended'")
        self.expect(self.session, "complete")
        self.form = desktop.window("Form")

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

    def test_a_window_that_another_program_destroys_is_gone(self):
        self.open("")
        self.desktop.do("windowclose", self.form)
        self.expect(self.session, "ended")
        self.say("⎕NC'f'")
        self.sees("0")

    def test_a_document_has_a_window_menu_and_gives_its_buttons_to_the_menu_bar(self):
        self.open("'f.m'⎕WC'MenuBar' ⋄ 'f.m.f'⎕WC'Menu' 'File' ⋄ 'f.c'⎕WC'MDIClient'\n"
                  "'f.c.d'⎕WC'SubForm' 'Doc'(50 20)(100 200)('Event'('StateChange' 'Close')'see')")
        self.desktop.with_menu_open(lambda: self.desktop.click(self.form, 80, 60, button=3), "x")
        self.sees("StateChange 2")
        self.desktop.window("Form - [Doc]")
        self.desktop.click(self.form, 385, 10)
        self.sees("Close")
        self.desktop.window("Form")

    def test_a_child_that_has_rolled_in_is_painted(self):
        self.open("'f.s'⎕WC'SubForm' ''(0 0)(200 200)('BCol' 255 0 0)('Visible' 0)\n"
                  "f.onKeyPress←'⍎⎕←''shown'',f.s.Animate 1 300'")
        self.desktop.keys("a")
        self.sees("shown 1")
        until(lambda: self.desktop.pixel(190, 100, self.form) == RED, "its colour")

    def test_mask_colour_makes_holes_and_animate_ends_whole(self):
        self.open("'f.b'⎕WC'Form' 'Above'(100 100)(300 400)('MaskCol' 255 0 0)('Visible' 0)('OnTop' 1)\n"
                  "'f.b.r'⎕WC'Rect'(0 0)(100 100)('FStyle' 0)('FillCol' 255 0 0) ⋄ f.b.onMouseUp←'see'\n"
                  "f.onMouseDown←'see' ⋄ f.onKeyPress←'⍎⎕←''shown'',⌽f.b.(Visible,Animate 16 100)'")
        self.desktop.keys("a")
        self.sees("shown 1 1")
        self.desktop.click(self.form, 50, 50)
        self.sees("MouseDown 50 50 1 0")
        self.desktop.click(self.form, 390, 290)
        self.sees("MouseUp 290 390 1 0")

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

    def test_a_form_appears_though_its_line_goes_on_computing(self):
        self.session = self.start(env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Late' ⋄ ⍋1E5⍴⊂1E6⍴'a'")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Late$"), "the form")

    def test_a_line_that_is_bound_to_close_runs_before_the_form_goes(self):
        self.open("f.onClose←'⍎⎕←''closing'' f.Caption'")
        self.desktop.keys("alt+F4")
        self.sees("closing Form")
        self.sees("ended")

    def test_a_click_on_the_form_that_waits_does_not_hide_the_question(self):
        self.open("{}⎕FX'ask m' '''q''⎕WC''Form'' ''Question''(200 200)(100 200)' 'q.onMouseDown←''see''' '⎕DQ''q'''\n"
                  "f.onKeyPress←'ask'")
        self.desktop.keys("a")
        self.desktop.window("Question")
        self.desktop.click(self.form, 20, 20)
        self.desktop.do("mousemove", 250, 250, "click", 1)
        self.sees("MouseDown 50 50 1 0")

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

    def test_a_document_out_of_sight_is_scrolled_to_and_closed_by_keys(self):
        self.open("'f.m'⎕WC'MDIClient' ⋄ 'f.m.a'⎕WC'SubForm' 'A'(40 20)(80 150) ⋄ 'f.m.b'⎕WC'SubForm' 'B'(400 20)(46 150)\n"
                  "'f.m.b.e'⎕WC'Edit'('Style' 'Multi') ⋄ f.m.(a b).onMDIActivate←⊂'#.see' ⋄ f.m.b.onClose←1")
        self.desktop.click(self.form, 393, 250)
        self.desktop.click(self.form, 30, 285)
        self.desktop.keys("ctrl+F6")
        self.sees("MDIActivate #.f.m.b")
        self.desktop.keys("ctrl+F6")
        self.sees("MDIActivate #.f.m.a")
        self.desktop.keys("ctrl+F4")
        self.sees("ended")
        self.say("'at',∊f.m.(a b).(Posn Size)")
        self.sees("at ¯110 20 80 150 250 20 46 150")

    def test_icons_lie_at_their_icon_posn_until_they_are_arranged(self):
        self.open("'f.m'⎕WC'MDIClient' ⋄ 'f.m.a'⎕WC'SubForm'('Event' 'FrameContextMenu' '⍎f.m.MDIArrange ⋄ ⎕A')\n"
                  "'f.m.a'⎕WS('State' 1)('IconPosn' 100 200)('Event' 'StateChange' 'see')")
        self.desktop.with_menu_open(lambda: self.desktop.click(self.form, 220, 110, button=3), "Escape")
        self.expect(self.session, "ABC")
        self.desktop.click(self.form, 108, 286)
        self.sees("StateChange 0")

    def test_help_context_menus_and_thumb_drags(self):
        self.open("'f.s'⎕WC'SubForm' 'S'(50 50)(100 100)('Moveable' 1)('Event'('ContextMenu' 'FrameContextMenu')'see')",
                  "('VScroll' ¯1)('Range' 9 1)('Event'('Help' 'VThumbDrag')'see')")
        self.desktop.click(self.form, 60, 70, button=3)
        self.sees("ContextMenu 20 10")
        self.desktop.click(self.form, 60, 40, button=3)
        self.sees("FrameContextMenu ¯10 10")
        self.desktop.keys("F1")
        self.sees("Help 40 60 1")
        self.desktop.drag(self.form, (406, 25), (406, 290))
        self.sees("VThumbDrag 9")

    def test_the_user_goes_on_in_his_field_when_the_form_is_put_in_front(self):
        self.open("'f.a'⎕WC'Edit' ⋄ 'f.b'⎕WC'Edit'('Event' 'KeyPress' '⍎⎕←''front'',f.OnTop←~f.OnTop')")
        self.desktop.keys("Tab", "Tab")
        for on_top in 1, 0, 1:
            self.desktop.keys("x")
            self.sees(f"front {on_top}")
            self.desktop.wait_for(self.session)
            self.assertEqual(self.desktop.do("getwindowfocus"), self.form)

    def test_nothing_is_seen_to_change_while_redraw_is_off(self):
        def shows(colour):
            return self.desktop.pixel(9, 9, self.form) == colour
        self.open("f.onMouseDown←1", "('BCol' 255 0 0)")
        until(lambda: shows(RED), "a red form")
        self.desktop.click(self.form, 50, 50)
        self.say("f.Redraw←0 ⋄ f.BCol←0 0 255 ⋄ ⎕DL 0.1 ⋄ 'changed'")
        self.sees("changed")
        self.assertTrue(shows(RED))
        self.say("f.Redraw←3")
        until(lambda: shows(BLUE), "a blue form")

    def test_scroll_bars_ask_before_they_move(self):
        self.open("", "('VScroll' ¯1)('Thumb' 5 1)('Event' 'VScroll' 'unless')")
        for expected in ("VScroll 2 15", "VScroll 2 15", "VScroll 2 25"):
            self.desktop.click(self.form, 406, 250)
            self.sees(expected)

    def test_a_form_shows_while_one_primitive_or_foreign_function_takes_for_ever(self):
        for forever in "(1∘+⍣≡)0", "{}⎕NA'I libc.so.6|pause' ⋄ pause":
            self.session = self.start(env=self.desktop.env)
            self.say(f"'f'⎕WC'Form' 'Form'(100 100)(300 400)('BCol' 255 0 0)('Coord' 'Pixel')\n{forever}")
            until(lambda: self.desktop.pixel(200, 200) == RED, "the form")
            form = self.desktop.do("search", "--onlyvisible", "--name", "^Form$")
            self.desktop.do("windowmove", form, 1200, 100)  # most of it leaves the screen
            until(lambda: self.desktop.pixel(200, 200) != RED, "it to leave")
            self.desktop.do("windowmove", form, 100, 100)
            until(lambda: self.desktop.pixel(300, 200) == RED, "what had left")
            self.session.kill()
            self.session.wait()

    def test_a_form_shows_before_the_same_line_waits_or_computes(self):
        for waits in "⎕DL 1000", "⎕TGET 1", "⎕SH'sleep 9'", "pause", "{∇⍵}0":
            with self.subTest(waits):
                self.session = self.start(env=self.desktop.env)
                self.say("{}⎕NA'I libc.so.6|pause'\n"
                           f"'f'⎕WC'Form' 'Form'(100 100)(300 400)('BCol' 255 0 0)('Coord' 'Pixel') ⋄ {waits}")
                until(lambda: self.desktop.pixel(200, 200) == RED, "the form")
                self.session.kill()
                self.session.wait()

    def test_what_is_made_hidden_stays_so_while_its_line_computes(self):
        self.session = self.start(env=self.desktop.env)
        self.say("'g'⎕WC'Form' 'Hidden'('Visible' 0) ⋄ 'f'⎕WC'Form' 'Form'(100 100)(300 400)('BCol' 0 0 255)('Coord' 'Pixel') ⋄ "
                 "'f.s'⎕WC'SubForm' ''(0 0)(300 400)('BCol' 255 0 0)('Visible' 0) ⋄ ⍋1E5⍴⊂1E6⍴'a'")
        until(lambda: self.desktop.pixel(200, 200) == BLUE, "the form")
        self.assertEqual(self.desktop.do("search", "--onlyvisible", "--name", "^Hidden$"), "")

    def test_a_form_of_a_form_is_in_front_of_it_after_load(self):
        self.session = self.start(env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'Outer'(100 100)(300 400)('BCol' 0 0 255)('Coord' 'Pixel')\n"
                   "'f.g'⎕WC'Form' 'Inner'(150 150)(200 200)('BCol' 255 0 0)\n"
                   ")save forms\n)load forms\n'loaded'")
        self.expect(self.session, "loaded")
        until(lambda: self.desktop.pixel(480, 380) == BLUE, "the outer form")
        until(lambda: self.desktop.pixel(250, 250) == RED, "the inner one")

    def test_forms_come_and_go_under_a_busy_mouse(self):
        self.session = self.start(env={**self.desktop.env, "MALLOC_PERTURB_": "165"})  # so that nobody reads what is freed
        self.say("{}⎕FX'change m' '→(9≠⎕NC''f'')/4' '⎕EX''f''' '→0' '''f''⎕WC''Form'' ''''(100 100)(300 300)'",
                 "'.'⎕WS'Coord' 'Pixel' ⋄ 't'⎕WC'Timer' 20('Event' 'Timer' 'change') ⋄ ⎕DQ'.'")
        for _ in range(30):
            self.desktop.do(*("mousedown 1" + " mousemove 200 200 mousemove 300 300" * 5 + " mouseup 1").split() * 40)
        self.assertIsNone(self.session.poll())

    def test_a_lost_display_ends_the_forms_but_not_the_session(self):
        own = Desktop()
        self.addCleanup(own.close)
        self.open("'f.s'⎕WC'SubForm' ⋄ f.s.mine←'kept'", desktop=own)
        own.server.terminate()
        self.sees("ended")
        self.say("f.s.mine ⋄ {}0 ⎕SAVE'orphans' ⋄ ⎕LOAD'orphans'\nf.s.mine,⎕NC'f'\n'g'⎕WC'Form'")
        self.sees("kept")
        self.sees("kept 9")
        self.expect(self.session, "LIMIT ERROR")

    def test_without_a_display_a_form_is_an_error(self):
        for wayland, missing in ("", "there is no display"), ("wayland-0", "Debian's package xwayland"):
            self.session = self.start(env={"DISPLAY": "", "WAYLAND_DISPLAY": wayland, "QT_QPA_PLATFORM": ""})
            self.say("'f'⎕WC'Form'\n'left',⎕NC'f'")
            self.expect(self.session, "LIMIT ERROR: The object could not be created: " + missing)
            self.sees("left 0")

    def test_a_form_for_which_too_many_files_are_open_is_an_error(self):
        self.session = self.start(env=self.desktop.env, preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_NOFILE, (64, 64)))
        self.say("t←{('t',⍕⍵)⎕NCREATE 0}¨⍳26 ⋄ 'f'⎕WC'Form'")
        self.expect(self.session, "LIMIT ERROR: The object could not be created: Windows need more")
        self.say("⎕NUNTIE t ⋄ 'f'⎕WC'Form' ⋄ 'made',⎕NC'f'")
        self.sees("made 9")

    def test_a_form_that_cannot_come_back_says_why(self):
        no_display = {"DISPLAY": "", "WAYLAND_DISPLAY": "", "QT_QPA_PLATFORM": ""}
        self.run_script("'f'⎕WC'Form' ⋄ 0 ⎕SAVE'forms'")
        loaded = self.run_script("⎕LOAD'forms'", env=no_display)
        self.assertIn("(Form). Could not rebuild object: there is no display", loaded)
