"""Who gets the keys that a user types while a program is at work."""
import re
import signal
import sys
import time

from desktop import DesktopTest
from harness import until

# Home has a button that opens Client. There a letter of each word that is typed stands for a label, or erases all.
HOME = """'f'⎕WC'Form' 'Home'('Coord' 'Pixel')('Posn' 50 50)('Size' 260 380) ⋄ 'f.a'⎕WC'Edit' 'kept'(10 10)(24 200)
_←⎕FX'r←make m' 'r←1 ⋄ _←⎕DL work' '''g''⎕WC''Form'' ''Client''(''Coord'' ''Pixel'')(''Posn'' 50 600)(''Size'' 200 300)' '''g.l''⎕WC''Label'' ''&City''(10 10)' '''g.e''⎕WC''Button'' ''&Erase all''(100 10)(''Event'' ''Select'' ''erase'')' '''g.a''⎕WC''Edit'' ''''(10 70)(24 200) ⋄ g.onClose←''tell'''
tell←{⎕←'told ',f.a.Text,' ',g.a.Text} ⋄ erase←{f.a.Text←g.a.Text←'gone'} ⋄ ask←{_←'q'⎕WC'MsgBox' 'Sure' ⋄ _←⎕DQ'q'}
'f.n'⎕WC'Button' '&New…'(50 10)(30 80)('Event' 'Select' 'new')
"""
NEW = {
    "at once": "new←{make⍵}",
    "by an event of its own": "new←{⎕NQ'f' 1001} ⋄ f.on1001←'make'",
    "in a thread": "f.n.onSelect←'make&' ⋄ work←0",  # Home is served meanwhile
    "as a dialog": "new←{_←make⍵ ⋄ _←⎕DQ'g' ⋄ 0}",
    "before a question": "new←{_←make⍵ ⋄ ask⍵}",
    "behind a question": "new←{_←ask⍵ ⋄ make⍵}",
}

# What a desktop says of a new window that it hides until it has a place for it (1), and then (0).
TELL_IT_IS_HIDDEN = """
import ctypes as c, sys
x = c.CDLL("libX11.so.6"); x.XOpenDisplay.restype = c.c_void_p; server = c.c_void_p(x.XOpenDisplay(None))
window, is_hidden = map(int, sys.argv[1:]); atom = lambda name: x.XInternAtom(server, name, 0); atoms, normal, iconic = 4, 1, 3
def note(name, kind, *words):
    x.XChangeProperty(server, c.c_ulong(window), c.c_ulong(atom(name)), c.c_ulong(kind), 32, 0, (c.c_long * 2)(*words), len(words))
note(b"_NET_WM_STATE", atoms, *[atom(b"_NET_WM_STATE_HIDDEN")] * is_hidden)
note(b"WM_STATE", atom(b"WM_STATE"), iconic if is_hidden else normal, 0)
moved = (c.c_long * 24)(22, 0, 1, 0, window, window, 70 | 70 << 32, 300 | 200 << 32)  # ConfigureNotify
x.XSendEvent(server, c.c_ulong(window), 0, c.c_long(0), moved); x.XSync(server, 0)
"""


class TypingTest(DesktopTest):
    def open(self, *lines, title="Home", wait="⎕DQ'.'"):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(*lines)
        return self.served_form(title, wait)

    def told(self):
        return self.expect(self.session, "told")[5:]

    def answer(self, question):
        """One that he hasn't asked for, once he has seen it."""
        self.desktop.window(question)
        time.sleep(0.5)
        self.desktop.keys("Return")

    def test_a_new_form_gets_what_is_typed_since_it_was_asked_for(self):
        for way, new in NEW.items():
            for work in 0, .3:
                with self.subTest(way, work=work):
                    home = self.open(HOME, f"work←{work}", new)
                    self.desktop.keys("alt+n") if work else self.desktop.click(home, 50, 65)
                    if "question" in way:
                        self.desktop.window("Sure")
                        self.desktop.keys("Return")
                    self.desktop.type("Evans")
                    self.desktop.window("Client")
                    self.desktop.keys("alt+F4")
                    self.assertEqual(self.told(), "kept Evans")
                    self.session.kill()

    def test_so_does_one_that_a_slow_desktop_hides_until_it_has_a_place(self):
        self.open(HOME, "work←0", NEW["at once"])
        self.desktop.manager.send_signal(signal.SIGSTOP)
        self.desktop.keys("alt+n")
        until(lambda: self.desktop.do("search", "--name", "^Client$"), "the new form")
        client = self.desktop.do("search", "--name", "^Client$")
        time.sleep(0.3)  # until the program believes what it hears of the window
        self.desktop.run(sys.executable, "-c", TELL_IT_IS_HIDDEN, client, 1)
        time.sleep(0.3)
        self.desktop.type("Evans")
        self.desktop.run(sys.executable, "-c", TELL_IT_IS_HIDDEN, client, 0)
        self.desktop.manager.send_signal(signal.SIGCONT)
        self.desktop.window("Client")
        self.desktop.wait_for(self.session)
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "kept Evans")

    def test_so_does_one_behind_the_question_of_a_timer(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(HOME, "work←0.3 ⋄ late←{t.Active←0 ⋄ _←ask 0 ⋄ make 0} ⋄ 't'⎕WC'Timer' 10('Event' 'Timer' 'late') ⋄ ⎕DQ'.'")
        self.answer("Sure")
        self.desktop.type("Evans")
        self.desktop.window("Client")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "kept Evans")

    def test_a_key_that_is_held_types_on_but_presses_nothing_in_the_form_that_it_opens(self):
        self.desktop.repeat_held_keys()
        default = "1⊣g.e.Default←1"
        for way, new, keys in [("a button", f"make⍵ ⋄ {default}", []), ("a menu", f"make⍵ ⋄ {default}", ["alt+f"]),
                               ("a dialog", f"make⍵ ⋄ _←{default} ⋄ ⎕DQ'g'", [])]:
            for work in 0, .4:
                with self.subTest(way, work=work):
                    home = self.open(HOME, f"work←{work} ⋄ new←{{_←{new} ⋄ 0}} ⋄ f.n.Default←1",
                                     "'f.b'⎕WC'MenuBar' ⋄ 'f.b.f'⎕WC'Menu' '&File' ⋄ 'f.b.f.n'⎕WC'MenuItem' 'New'('Event' 'Select' 'new')")
                    self.desktop.click(home, 100, 45)
                    if keys:
                        self.desktop.open_menu(lambda: self.desktop.keys(*keys, "Down"))
                    self.desktop.do("keydown", "Return", "sleep", 1, "keyup", "Return")
                    self.desktop.window("Client")
                    self.desktop.type("Evans")
                    self.desktop.do("keydown", "x", "sleep", 1, "keyup", "x")
                    self.desktop.keys("alt+F4")
                    self.assertRegex(self.told(), "^kept Evansx{3,}$")
                    self.session.kill()

    def test_a_key_that_is_held_goes_on_after_a_form_that_showed_for_a_moment(self):
        self.desktop.repeat_held_keys()
        home = self.open(HOME, "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text}",
                         "f.a.onKeyPress←'flash' ⋄ flash←{_←'w'⎕WC'Form' ⋄ _←⎕DL 0.02 ⋄ _←⎕EX'w' ⋄ 1}")
        self.desktop.click(home, 100, 20)
        self.desktop.keys("End")
        self.desktop.wait_for(self.session)
        self.desktop.window("Home")
        self.desktop.do("keydown", "x", "sleep", 2, "keyup", "x")
        self.desktop.window("Home")
        self.desktop.keys("alt+F4")
        self.assertRegex(self.told(), "^keptx{8,}$")

    def test_a_key_that_is_held_types_nothing_in_another_program(self):
        self.desktop.repeat_held_keys()
        sessions, forms = {}, {}
        for title, top in ("First", 50), ("Second", 500):
            forms[title] = self.open(f"'f'⎕WC'Form' '{title}'('Coord' 'Pixel')('Posn' {top} 50)('Size' 100 380) ⋄ 'f.a'⎕WC'Edit' ''(10 10)(24 200)",
                                     "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text}", title=title)
            sessions[title] = self.session

        def go_to(title):  # a form that is still new may come back to the front once
            until(lambda: self.desktop.click(forms[title], 100, 20) or self.desktop.do("getactivewindow", "getwindowname") == title, title)
            self.desktop.window(title)

        go_to("First")
        self.desktop.do("keydown", "x")
        go_to("Second")
        self.desktop.do("sleep", 0.5, "keyup", "x", "key", "x")
        for title, text in ("Second", "x"), ("First", "x+"):
            go_to(title)
            self.desktop.keys("alt+F4")
            self.assertRegex(self.expect(sessions[title], "told"), f"^told {text}$")

    def test_a_key_that_stands_for_another_types_in_each_window(self):
        keys = self.desktop.run("setxkbmap", "us", "-print")
        redirected = 'key <AD01> { type="ONE_LEVEL", symbols[1]=[q], actions[1]=[RedirectKey(keycode=<AD02>)] };'
        keymap = self.folder / "keys.xkb"
        keymap.write_text(re.sub(r'(xkb_symbols.*?")(\s*\})', rf"\1 {redirected} \2", keys))
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("xkbcomp", keymap, self.desktop.env["DISPLAY"])
        home = self.open(HOME, "work←0", NEW["at once"])
        self.desktop.click(home, 100, 20)
        q = 24  # the key's number
        self.desktop.keys("End", q)
        self.desktop.click(home, 50, 65)
        self.desktop.window("Client")
        self.desktop.keys(q, q)
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "keptw ww")

    def test_who_clicks_twice_for_a_form_goes_on_in_it(self):
        home = self.open(HOME, "work←0 ⋄ new←{0≠⎕NC'g':1 ⋄ make⍵} ⋄ f.a.onKeyPress←'slow' ⋄ slow←{1⊣⎕DL 0.1}")
        self.desktop.click(home, 100, 20)
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.keys("End", "x")
        for _ in range(2):
            self.desktop.click(home, 50, 65)
        self.desktop.type("Evans")
        self.session.send_signal(signal.SIGCONT)
        self.desktop.window("Client")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "keptx Evans")

    def test_who_marks_a_text_behind_keys_that_wait_types_over_it(self):
        home = self.open(HOME, "'f.b'⎕WC'Edit' 'last'(100 10)(24 200) ⋄ f.onClose←'tell' ⋄ tell←{⎕←'told ',⍕f.(a b).Text} ⋄ f.a.onKeyPress←'slow' ⋄ slow←{1⊣⎕DL 0.1}")
        self.desktop.click(home, 100, 20)
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.keys("End", "x")
        self.desktop.drag(home, (100, 112), (12, 112))
        self.desktop.type("new")
        self.session.send_signal(signal.SIGCONT)
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told().split(), ["keptx", "new"])

    def test_who_has_gone_to_another_program_stays_there(self):
        for way in "at once", "as a dialog":
            with self.subTest(way):
                self.open("'f'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 500 50)('Size' 100 380) ⋄ 'f.a'⎕WC'Edit' ''(10 10)(24 200) ⋄ f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text}", title="Other")
                other, second = self.desktop.window("Other"), self.session
                home = self.open(HOME, "work←1.5", NEW[way])
                self.desktop.click(home, 50, 65)
                self.desktop.click(other, 100, 20)
                self.desktop.window("Other")
                self.desktop.type("Miller")
                until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Client$"), "the new form")
                self.desktop.wait_for(self.session)
                self.desktop.type("Evans")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.expect(second, "told"), "told MillerEvans")
                self.session.kill()
                second.kill()

    def test_who_comes_back_to_a_form_that_waits_is_led_to_the_one_that_answers_first(self):
        for way, clicked, answers in ("as a dialog", "Home", "Client"), ("at once", "Client", "Home"):  # ⎕DQ'f' serves no Client
            with self.subTest(way):
                other = self.open("'o'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 500 50)('Size' 100 380)", title="Other", wait="⎕DQ'o'")
                second = self.session
                self.desktop.click(self.open(HOME, "work←0", NEW[way], wait="⎕DQ'f'"), 50, 65)
                until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Client$"), "the new form")
                self.desktop.window(answers)
                self.desktop.click(other, 100, 20)
                self.desktop.window("Other")
                self.desktop.click(self.desktop.do("search", "--onlyvisible", "--name", f"^{clicked}$").split()[-1], 8, 190)
                self.desktop.window(answers)
                self.session.kill()
                second.kill()

    def test_one_that_is_opened_again_begins_in_its_first_field(self):
        home = self.open(HOME, "work←0 ⋄ new←{_←make⍵ ⋄ 1⊣'g.b'⎕WC'Edit' ''(130 10)(24 200)}")
        for field, word in (142, "Miller"), (None, "Evans"):
            self.desktop.window("Home")
            self.desktop.click(home, 50, 65)
            client = self.desktop.window("Client")
            if field:
                self.desktop.click(client, 100, field)
            self.desktop.type(word)
            self.desktop.keys("alt+F4")
            told = self.told()
        self.assertEqual(told, "kept Evans")

    def test_a_new_form_has_its_accelerators_for_it(self):
        self.open(HOME, "work←0.3 ⋄ new←{_←make⍵ ⋄ 1⊣g.e.Accelerator←116 0} ⋄ 'f.b'⎕WC'Button' 'Old'(100 10)('Accelerator' 116 0)('Event' 'Select' 'old') ⋄ old←{f.a.Text←'old'}")
        self.desktop.keys("alt+n", "F5")
        self.desktop.window("Client")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "gone gone")

    def test_a_callback_moves_the_focus_for_what_is_typed_behind_its_key(self):
        self.open(HOME, "'f.b'⎕WC'Edit' ''(100 10)(24 200) ⋄ 'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'add') ⋄ all←''",
                  "add←{all,←f.a.Text,'-',f.b.Text,'/' ⋄ _←⎕DL 0.4 ⋄ f.(a b).Text←⊂'' ⋄ _←⎕NQ f.a 'GotFocus' ⋄ 3>+/'/'=all:1 ⋄ ⎕←'told ',all}", "f.a.Text←''")
        for person in "Miller\t\t12", "Dent\t\t13", "Quinn\t\t14":
            self.desktop.type(person)
            self.desktop.keys("Return")
        self.assertEqual(self.told(), "Miller-12/Dent-13/Quinn-14/")

    def test_a_closing_or_an_accelerator_comes_behind_what_the_keys_before_it_do(self):
        for last in "alt+F4", "F5":
            with self.subTest(last):
                self.open(HOME, "'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'add') ⋄ 'f.x'⎕WC'Button' 'End'(200 10)('Accelerator' 116 0)('Event' 'Select' 'end') ⋄ f.onClose←'end'",
                          "f.a.Text←all←'' ⋄ add←{_←⎕DL 0.8 ⋄ all,←f.a.Text,'/' ⋄ 1⊣f.a.Text←''} ⋄ end←{⎕←'told ',all}")
                for person in "Miller", "Dent":
                    self.desktop.type(person)
                    self.desktop.keys("Return")
                self.desktop.keys(last)
                self.assertEqual(self.told(), "Miller/Dent/")
                self.session.kill()

    def test_so_does_one_that_is_chosen_in_a_menu(self):
        for way, choose in [("by letter", ["e"]), ("by arrows", ["Down", "Down", "Return"])]:
            for work, makes in (0, "make"), (.3, "make"), (0, "make&"):
                with self.subTest(way, work=work, makes=makes):
                    home = self.open(HOME, f"work←{work}", f"'f.m'⎕WC'Menu' ⋄ 'f.m.o'⎕WC'MenuItem' 'Open' ⋄ 'f.m.e'⎕WC'MenuItem' '&Edit…'('Event' 'Select' '{makes}')",
                                     "f.onContextMenu←'menu' ⋄ menu←{_←⎕DL work ⋄ _←⎕DQ'f.m' ⋄ 0}")
                    self.desktop.click(home, 250, 200, button=3)
                    self.desktop.keys(*choose)
                    self.desktop.type("Miller")
                    self.desktop.window("Client")
                    self.desktop.keys("alt+F4")
                    self.assertEqual(self.told(), "kept Miller")
                    self.session.kill()

    def test_no_other_window_comes_forward_while_a_menu_is_open(self):
        home = self.open(HOME, "work←0.3 ⋄ f.n.onSelect←'other&' ⋄ other←{_←'o'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 500 50)('Size' 100 380) ⋄ ⎕DQ'o'}",
                         "'f.m'⎕WC'Menu' ⋄ 'f.m.e'⎕WC'MenuItem' '&Edit…'('Event' 'Select' 'edit') ⋄ f.onContextMenu←'menu' ⋄ menu←{_←⎕DQ'f.m' ⋄ 0}",
                         "edit←{_←make⍵ ⋄ _←⎕TSYNC{⎕DQ''}&0 ⋄ 0}")  # so another thread shows the new form
        self.desktop.click(home, 50, 65)
        other = self.desktop.window("Other")
        self.desktop.click(home, 100, 20)
        self.desktop.window("Home")
        self.desktop.open_menu(lambda: self.desktop.click(home, 250, 200, button=3))
        for window in other, home:  # as some desktops do by themselves
            self.desktop.do("windowfocus", "--sync", window)
            self.desktop.wait_for(self.session)
        self.desktop.window("Home")
        self.desktop.keys("e")
        self.desktop.window("Client")
        self.desktop.wait_for(self.session)
        self.desktop.type("Miller")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "kept Miller")

    def test_a_field_that_a_callback_takes_away_has_the_rest_when_it_is_back(self):
        again = "'f.a'⎕WC'Edit'text(10 10)(24 200)('Event' 'KeyPress' 'change')"
        for way, change, expected in [("switched off", "f.a.Active←0 ⋄ _←⎕DL 0.2 ⋄ f.a.Active←1 ⋄ 1", "Ellen kept"),
                                      ("hidden", "f.a.Visible←0 ⋄ _←⎕DL 0.2 ⋄ f.a.Visible←1 ⋄ 1", "Ellen kept"),
                                      ("made anew", f"text←f.a.Text,3⊃⍵ ⋄ _←⎕EX'f.a' ⋄ _←⎕DL 0.2 ⋄ 0⊣{again}", "Ellen kept"),
                                      ("gone", "_←⎕EX'f.a' ⋄ _←⎕DL 0.2 ⋄ f.a←⎕NS'' ⋄ f.a.Text←'' ⋄ 0", " kept")]:
            with self.subTest(way):
                home = self.open(HOME, f"text←'' ⋄ {again}", "'f.b'⎕WC'Edit' 'kept'(100 10)(24 200) ⋄ 'f.e'⎕WC'Button' '&Erase'(150 10)('Event' 'Select' 'erase')",
                                 "erase←{f.b.Text←'gone'} ⋄ f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text,' ',f.b.Text}",
                                 f"first←1 ⋄ change←{{~first:1 ⋄ first-←1 ⋄ {change}}}")
                self.desktop.click(home, 100, 20)
                self.desktop.type("Ellen")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), expected)
                self.session.kill()

    def test_so_it_has_when_it_is_away_for_a_moment_while_its_form_is_served(self):
        field, button = (100, 20), (50, 65)
        off, erased = "f.a.Active←0", "text,←f.a.Text ⋄ _←⎕EX'f.a'"
        for place, takes, gives, expected in [(field, off, "f.a.Active←1", "kept Miller other"),
                                              (field, "f.a.Visible←0", "f.a.Visible←1", "kept Miller other"),
                                              (field, erased, "_←'f.a'⎕WC'Edit'text(10 10)(24 200)", "kept Miller other"),
                                              (field, erased, "_←'f.a'⎕WC'Button' ''(10 10)('Event' 'Select' 'press') ⋄ f.a.Text←'button'", "button other"),
                                              (field, off, "", "kept other"),  # Return works all the same
                                              (button, "f.n.Active←0", "f.n.Active←1", "kept other")]:
            with self.subTest(takes, gives=gives):
                home = self.open(HOME, "'f.b'⎕WC'Edit' 'other'(100 10)(24 200) ⋄ f.(a.onKeyPress n.onSelect)←⊂'take' ⋄ text←''",
                                 f"take←{{f.a.onKeyPress←0 ⋄ f.n.onSelect←'press' ⋄ _←give&0 ⋄ 0}} ⋄ give←{{{takes} ⋄ _←⎕DL 1 ⋄ {gives}}} ⋄ press←{{f.b.Text←'pressed'}}",
                                 "'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'tell') ⋄ tell←{⎕←'told ',f.a.Text,' ',f.b.Text}")
                self.desktop.click(home, *place)
                self.desktop.keys("End")
                self.desktop.type(" Millerx")
                self.desktop.keys("BackSpace", "Return")
                self.assertEqual(self.told(), expected)
                self.session.kill()

    def test_but_no_act_waits_for_a_field_that_a_callback_locks_or_a_timer_only_writes_into(self):
        write = "f.a.Active←1 ⋄ f.a.Text←'new' ⋄ f.a.Active←0 ⋄ ⎕←'away'"
        for take, expected in ("f.a.Active←0 ⋄ _←{_←⎕DL 1 ⋄ f.a.Active←1}&0 ⋄ ⎕←'away'", "kept Miller"), ("f.t.Active←1", "new"):
            with self.subTest(expected):
                home = self.open(HOME, f"'f.b'⎕WC'Edit' ''(100 10)(24 200) ⋄ f.a.onKeyPress←'take' ⋄ take←{{f.a.onKeyPress←0 ⋄ {take} ⋄ 0}}",
                                 f"'f.t'⎕WC'Timer' 100('Active' 0)('Event' 'Timer' 'write') ⋄ write←{{{write}}}",
                                 "'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'tell') ⋄ tell←{⎕←'told ',f.a.Text,' ',f.b.Text}")
                self.desktop.click(home, 100, 20)
                self.desktop.keys("End", "End")
                self.expect(self.session, "away")
                self.desktop.type("Miller")
                self.desktop.keys("Return")
                self.assertEqual(self.told(), expected)
                self.session.kill()

    def test_who_leaves_a_field_that_is_switched_off_by_tab_comes_to_the_next_one(self):
        home = self.open(HOME, "'f.b'⎕WC'Edit' 'kept'(100 10)(24 200) ⋄ 'f.c'⎕WC'Edit' ''(140 10)(24 200) ⋄ f.b.onKeyPress←'off' ⋄ off←{f.b.Active←0}",
                         "f.onClose←'tell' ⋄ tell←{⎕←'told ',⍕f.(a b c).Text}")
        self.desktop.click(home, 100, 110)
        self.desktop.keys("End", "Tab")
        self.desktop.type("Miller")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told().split(), ["kept", "kept", "Miller"])

    def test_he_goes_on_in_the_field_when_its_whole_form_is_made_anew(self):
        for erase in "", "_←⎕EX'f' ⋄ ":
            with self.subTest(erase):
                home = self.open("build←{_←'f'⎕WC'Form'⍵('Coord' 'Pixel')('Posn' 50 50) ⋄ _←'f.a'⎕WC'Edit' 'first'(10 10)(24 200) ⋄ _←'f.b'⎕WC'Edit'text(50 10)(24 200)('Event' 'KeyPress' 'change') ⋄ 0⊣f.onClose←'tell'}",
                                 f"tell←{{⎕←'told ',f.a.Text,' ',f.b.Text}} ⋄ change←{{'Home'≢f.Caption:1 ⋄ _←⎕DL 0.4 ⋄ text←f.b.Text,3⊃⍵ ⋄ {erase}build'Again'}}", "text←'' ⋄ _←build'Home'")
                self.desktop.click(home, 100, 60)
                self.desktop.type("Ellen")
                self.desktop.window("Again")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), "first Ellen")
                self.session.kill()

    def test_a_menu_gets_the_keys_behind_the_one_that_opens_it(self):
        for keys in ["alt+f", "s"], ["alt+f", "Down", "Return"], ["F10", "Down", "Return"]:
            with self.subTest(keys):
                home = self.open(HOME, "'f.b'⎕WC'MenuBar' ⋄ 'f.b.f'⎕WC'Menu' '&File' ⋄ 'f.b.f.o'⎕WC'MenuItem' 'Open' ⋄ 'f.b.f.s'⎕WC'MenuItem' '&Save'('Event' 'Select' 'save')",
                                 "'f.g'⎕WC'Grid'(3 2⍴⊂'')(100 10)(120 300)⋄ 'f.g.e'⎕WC'Edit' ⋄ f.g.Input←f.g.e ⋄ f.g.onCellChanged←'slow'",
                                 "slow←{_←⎕DL 0.4 ⋄ 1} ⋄ save←{⎕←'told ',⍕,f.g.Values}")
                self.desktop.click(home, 150, 170)
                self.desktop.type("x\t")
                self.desktop.keys(*keys)
                self.desktop.type("y\t")
                self.assertEqual(self.told().split(), ["x"])
                self.session.kill()

    def test_what_is_typed_as_something_closes_is_for_the_form_below(self):
        waits = "_←'g'⎕WC'Form' 'Client' ⋄ _←'g.o'⎕WC'Button' 'OK'('Default' 1)('Event' 'Select' 1) ⋄ _←⎕DQ'g' ⋄ ⎕EX'g'"
        for key, title, new in ("alt+f", "", ""), ("alt+n", "Sure", "ask⍵"), ("alt+n", "Client", waits):
            with self.subTest(title or "a menu"):
                home = self.open(HOME, f"new←{{{new}}} ⋄ f.onClose←'tell' ⋄ tell←{{⎕←'told ',f.a.Text}}",
                                 "'f.b'⎕WC'MenuBar' ⋄ 'f.b.f'⎕WC'Menu' '&File' ⋄ 'f.b.f.o'⎕WC'MenuItem' 'Open'")
                self.desktop.click(home, 100, 45)
                self.desktop.keys("End")
                self.desktop.keys(key) if title else self.desktop.open_menu(lambda: self.desktop.keys(key))
                if title:
                    self.desktop.window(title)
                self.session.send_signal(signal.SIGSTOP)
                self.desktop.keys("Return")
                self.desktop.type(" Miller")
                self.session.send_signal(signal.SIGCONT)
                self.desktop.window("Home")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), "kept Miller")
                self.session.kill()

    def test_a_click_that_comes_before_the_menu_has_opened_closes_it(self):
        for field, letter, expected in (44, [], "keptmy x"), (134, [], "kept xmy"), (44, ["m"], "keptmy x+"):
            with self.subTest(field, letter=letter):
                home = self.open(HOME, "'f.b'⎕WC'MenuBar' ⋄ 'f.b.f'⎕WC'Menu' '&File' ⋄ 'f.b.f.m'⎕WC'MenuItem' '&Move'('Event' 'Select' 'move') ⋄ move←{f.c.Text,←'+'}",
                                 "'f.c'⎕WC'Edit' ''(100 10)(24 200)('Event' 'KeyPress' 'slow') ⋄ slow←{_←⎕DL 0.3}",
                                 "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text,' ',f.c.Text}")
                self.desktop.click(home, 100, 134)
                self.desktop.keys("x", "alt+f", *letter)
                self.desktop.click(home, 100, field)
                self.desktop.keys("End", "m", "y", "alt+F4")
                self.assertEqual(self.told(), expected)
                self.session.kill()

    def test_a_form_that_a_change_opens_stays_behind(self):
        home = self.open(HOME, "work←0.3 ⋄ 'f.b'⎕WC'Edit' ''(100 10)(24 200) ⋄ f.a.onChange←'make' ⋄ f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text,' ',f.b.Text}")
        self.desktop.click(home, 100, 20)
        self.desktop.keys("End", "x")
        self.desktop.click(home, 100, 110)
        self.desktop.type("Mil")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Client$"), "the new form")
        self.desktop.wait_for(self.session)
        self.desktop.type("ler")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "keptx Miller")

    def test_the_first_form_that_shows_has_the_keyboard_whoever_opens_it(self):
        for first, late in ((0, "f.(Caption Visible)←'Late' 1"), (0, "'f'⎕WC'Form' 'Late'"), (0, "'g'⎕WC'Form' 'Late'"),
                            (1, "_←⎕EX'f' ⋄ 'g'⎕WC'Form' 'Late'")):
            with self.subTest(late):
                self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
                self.say(f"'f'⎕WC'Form' 'First'('Visible' {first}) ⋄ late←{{t.Active←0 ⋄ {late}}}",
                         "'t'⎕WC'Timer' 300('Event' 'Timer' 'late') ⋄ ⎕DQ'.'")
                self.desktop.window("Late")
                self.session.kill()

    def test_who_was_in_a_form_that_hides_for_a_moment_goes_on_there(self):
        for in_a_thread in "", "&":
            with self.subTest(in_a_thread):
                home = self.open(HOME, "'t'⎕WC'Timer' 300('Active' 0)('Event' 'Timer' 'late') ⋄ begin←{1⊣t.Active←1} ⋄ f.a.onKeyPress←'begin'",
                                 f"blink←{{f.Visible←0 ⋄ 1⊣f.Visible←1}} ⋄ late←{{t.Active←0 ⋄ f.a.onKeyPress←0 ⋄ _←blink{in_a_thread}⍬ ⋄ _←⎕DL 0.1 ⋄ ⎕←'back'}}",
                                 "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text}")
                self.desktop.click(home, 100, 20)
                self.desktop.keys("End", "x")
                self.expect(self.session, "back")
                self.desktop.window("Home")
                self.desktop.type(" Miller")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), "keptx Miller")
                self.session.kill()

    def test_the_desktop_s_choice_meanwhile_gets_nothing_of_what_he_types(self):
        home = self.open(HOME, "'h'⎕WC'Form' 'Other'('Coord' 'Pixel')('Posn' 400 50)('Size' 150 300) ⋄ 'h.a'⎕WC'Edit' 'other'(10 10)(24 200)",
                         "'t'⎕WC'Timer' 300('Active' 0)('Event' 'Timer' 'late') ⋄ begin←{1⊣t.Active←1} ⋄ f.a.onKeyPress←'begin'",
                         "late←{t.Active←0 ⋄ f.a.onKeyPress←0 ⋄ f.Visible←0 ⋄ ⎕←'hidden' ⋄ _←⎕DL 1 ⋄ 1⊣f.Visible←1}",
                         "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text,' ',h.a.Text}")
        self.desktop.click(home, 100, 20)
        self.desktop.keys("End", "x")
        self.expect(self.session, "hidden")
        self.desktop.window("Other")
        self.desktop.type(" Miller")
        self.desktop.window("Home")
        self.desktop.type(" Evans")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "keptx Miller Evans other")

    def test_a_click_on_the_form_behind_a_dialog_waits_for_what_may_close_that(self):
        button, field, closes = (50, 65), (100, 20), "1⊣⎕NQ'g' 'Close'"
        makes_home_anew = "_←⎕EX'f' ⋄ _←'f'⎕WC'Form' 'Home' ⋄ 1⊣'f.a'⎕WC'Edit' 'new'"
        for clicked, then, window, told in [(button, closes, "Client", "kept Evans"), (field, closes, "Home", "keptEvans"),
                                            (field, "1", "Client", "kept DunnEvans"), (field, "ask⍵", "Client", "kept Dunn"),
                                            (field, makes_home_anew, "Client", "new DunnEvans")]:
            with self.subTest(clicked=clicked, then=then):
                home = self.open(HOME, "work←0 ⋄ new←{_←make⍵ ⋄ g.e.(Default onSelect)←1 'ok' ⋄ _←⎕DQ'g' ⋄ 0}",
                                 f"ok←{{⎕←'at work' ⋄ _←⎕DL 0.4 ⋄ ⎕←'done' ⋄ {then}}}",
                                 "f.onClose←'tell' ⋄ tell←{⎕←'told ',f.a.Text,' ',{0::'' ⋄ g.a.Text}⍬}")
                self.desktop.click(home, *button)
                self.desktop.window("Client")
                self.desktop.type("Dunn")
                self.desktop.keys("Return")
                self.expect(self.session, "at work")
                self.desktop.click(home, *clicked)
                if then != makes_home_anew:
                    self.desktop.type("Evans")
                self.expect(self.session, "done")
                if then == closes:
                    self.assertEqual(self.told(), "kept Dunn")
                if "ask" in then:
                    self.answer("Sure")
                self.desktop.window(window)
                if then == makes_home_anew:
                    self.desktop.wait_for(self.session)
                    self.desktop.type("Evans")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), told)
                self.session.kill()

    def test_so_does_a_right_click(self):
        home = self.open(HOME, "work←0 ⋄ new←{_←make⍵ ⋄ g.e.(Default onSelect)←1 'ok' ⋄ _←⎕DQ'g' ⋄ 0} ⋄ ok←{⎕←'at work' ⋄ _←⎕DL 0.4 ⋄ 1⊣⎕NQ'g' 'Close'}",
                         "'f.m'⎕WC'Menu' ⋄ 'f.m.e'⎕WC'MenuItem' '&Edit'('Event' 'Select' 'edit') ⋄ edit←{⎕←'edited'}",
                         "f.onContextMenu←'menu' ⋄ menu←{0⊣⎕DQ'f.m'}")
        self.desktop.click(home, 50, 65)
        self.desktop.window("Client")
        self.desktop.keys("Return")
        self.expect(self.session, "at work")
        self.desktop.click(home, 300, 150, button=3)
        self.desktop.keys("e")
        self.expect(self.session, "edited")

    def test_a_key_that_closes_a_list_does_nothing_else(self):
        for keys in ["Down", "Return"], ["Escape", "alt+n"]:
            with self.subTest(keys):
                home = self.open(HOME, "work←0 ⋄ 'f.c'⎕WC'Combo'('red' 'Other…')('Posn' 100 10)('Size' 24 200)('Event' 'Select' 'new') ⋄ new←make",
                                 "'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'own') ⋄ 'f.x'⎕WC'Button' 'No'(200 10)('Cancel' 1)('Event' 'Select' 'own') ⋄ own←{f.a.Text←'own'}")
                self.desktop.open_menu(lambda: self.desktop.click(home, 200, 112))
                self.desktop.keys(*keys)
                self.desktop.type("Miller")
                self.desktop.window("Client")
                self.desktop.keys("alt+F4")
                self.assertEqual(self.told(), "kept Miller")
                self.session.kill()

    def test_a_letter_answers_a_question_at_once(self):
        for letter in "n", "alt+n":
            with self.subTest(letter):
                self.open(HOME, "new←{_←'q'⎕WC'MsgBox' 'Sure' 'Really?' 'Query'('Btns' 'Yes' 'No')('Event'('MsgBtn1' 'MsgBtn2')1) ⋄ 0⊣⎕←'told ',2⊃⎕DQ'q'}")
                self.desktop.keys("alt+n")
                self.desktop.window("Sure")
                time.sleep(0.5)  # he reads it
                self.desktop.do("key", "--delay", 20, letter, "Return")
                self.assertEqual(self.told(), "MsgBtn2")
                self.session.kill()

    def test_a_right_click_does_not_close_its_own_menu(self):
        home = self.open(HOME, "'f.m'⎕WC'Menu' ⋄ 'f.m.e'⎕WC'MenuItem' '&Edit'('Event' 'Select' 'edit') ⋄ edit←{⎕←'edited'}",
                         "f.(onMouseDown onContextMenu)←'menu' 'other' ⋄ menu←{_←⎕DL 0.3 ⋄ 0⊣⎕DQ'f.m'} ⋄ other←{0}")
        self.desktop.click(home, 300, 150, button=3)
        self.desktop.keys("e")
        self.expect(self.session, "edited")

    def test_who_has_gone_on_in_another_program_stays_there_when_a_timer_opens_a_form(self):
        other = self.open(HOME)
        self.addCleanup(self.session.kill)
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("'f'⎕WC'Form' 'First'('Event' 'KeyPress' 'hide') ⋄ hide←{f.Visible←0 ⋄ t.Active←1} ⋄ late←{t.Active←0 ⋄ 'g'⎕WC'Form' 'Late'}",
                 "'t'⎕WC'Timer' 2500('Active' 0)('Event' 'Timer' 'late') ⋄ ⎕DQ'.'")
        self.desktop.window("First")
        self.desktop.keys("a")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Late$"), "the new form")
        self.desktop.wait_for(self.session)
        self.assertEqual(self.desktop.do("getwindowfocus"), other)

    def test_a_dialog_of_a_timer_gets_nothing_that_was_typed_before_it_showed(self):
        for dialog in ("_←'g'⎕WC'Form' 'Client' ⋄ _←'g.b'⎕WC'Button' 'OK'('Default' 1)('Event' 'Select' 1) ⋄ _←⎕DQ'g' ⋄ _←⎕EX'g'",
                       "_←'g'⎕WC'MsgBox' 'Client' ⋄ _←⎕DQ'g'"):
            with self.subTest(dialog):
                home = self.open(HOME, "typed←{⎕NEXISTS'typed':⎕NDELETE'typed' ⋄ _←⎕DL 0.05 ⋄ ∇0}",
                                 "'f.ok'⎕WC'Button' 'OK'(150 10)('Default' 1)('Event' 'Select' 'ok') ⋄ ok←{⎕←'told ',f.a.Text}",
                                 f"late←{{t.Active←0 ⋄ ⎕←'begins' ⋄ _←typed 0 ⋄ {dialog}}} ⋄ 't'⎕WC'Timer' 500('Event' 'Timer' 'late')")
                self.expect(self.session, "begins")
                self.desktop.click(home, 100, 20)
                self.desktop.keys("End")
                self.desktop.type(" Miller")
                self.desktop.keys("Return")
                (self.folder / "typed").touch()
                self.answer("Client")
                self.assertEqual(self.told(), "kept Miller")
                self.session.kill()
