"""A new user's keyboard knows no APL: the session offers to type it with the right Alt key."""
import signal
import unittest

from desktop import DesktopTest, until

TITLE = "CLEAR WS - Zalvor Tembor-64"
RIGHT_ALT, SHIFT = 108, 50
# Keys by their places on a US keyboard; what stands on them depends on the layout.
PLACES = dict(zip("1234567890-=", range(10, 22))) | dict(zip("qwertyuiop[]", range(24, 36))) | {"d": 40, "f": 41, "l": 46, "`": 49, "x": 53}


class SymbolKeysTest(DesktopTest):
    def open(self, **env):
        self.session = self.start("+s", env={**self.desktop.env, "HOME": str(self.folder), "XDG_DATA_HOME": "",
                                             "XDG_CONFIG_HOME": "", **env})

    def symbols(self, places, shift=False):
        held = [RIGHT_ALT, SHIFT][:1 + shift]
        self.desktop.do(*(word for key in held for word in ("keydown", key)), "key", *(PLACES[p] for p in places),
                        *(word for key in held for word in ("keyup", key)))

    def line(self):
        self.desktop.keys("ctrl+a", "ctrl+c", "ctrl+End")
        return self.desktop.run("xclip", "-selection", "clipboard", "-o").split("\n")[-1].strip()

    def test_they_are_typed_at_once_and_the_layout_keeps_what_apl_needs(self):
        self.desktop.run("setxkbmap", "us")
        self.open(IgnoreKeyboardWarning="0")
        self.desktop.window("Zalvor APL Keyboard")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.type("x")
        self.symbols("[i")
        self.desktop.type("5")
        typed = "x←⍳5"
        until(lambda: self.line() == typed, typed)
        for layout, places, plain, with_shift in (
                ("us", "`q278-=[", "⋄⋄¯>≠×÷←", "⌺⍰⍫⊖⍟!⌹⍞"),  # with Shift, f is free, and opens no menu
                ("de", "q27890-=e[]", "@¯{[]}\\÷€←~", "⍰⍫⊖≠∨∧×⌹∊⍞→"),
                ("fr", "27890-=e[]", "¯`\\^@]}€←→", "⍫⊖≠∨∧×÷∊⍞⍬")):
            with self.subTest(layout):
                self.desktop.run("setxkbmap", layout)
                self.symbols(places)
                self.symbols(places + "f" * (layout == "us"), shift=True)
                typed += plain + with_shift
                until(lambda: self.line() == typed, typed)

    def test_one_that_is_typed_as_a_menu_closes_stands_in_its_place(self):
        self.desktop.run("setxkbmap", "us")
        self.open(RightAltTypesSymbols="1")
        self.desktop.window(TITLE)
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.session.send_signal(signal.SIGSTOP)
        self.desktop.keys("Escape", "x")
        self.symbols("[i")
        self.desktop.type("5")
        self.session.send_signal(signal.SIGCONT)
        until(lambda: self.line() == "x←⍳5", "the line")

    def test_in_the_windows_of_programs_the_letters_of_the_keyboard_go_first(self):
        self.desktop.run("setxkbmap", "pl")
        self.open(IgnoreKeyboardWarning="0")
        self.desktop.window("Zalvor APL Keyboard")
        self.desktop.keys("Return")
        self.desktop.window(TITLE)
        self.desktop.open_menu(lambda: self.desktop.keys("alt+f"))
        self.desktop.keys("o")
        self.desktop.window("Load Log")
        self.symbols("lo")
        until(lambda: self.line() == "⎕○", "symbols in a dialog of the session")
        self.desktop.keys("Escape")
        self.desktop.window(TITLE)
        self.desktop.type("'f'")
        self.symbols("l")
        self.desktop.type("WC'Form' 'City'")
        self.desktop.keys("Return")
        self.desktop.type("'f.e'")
        self.symbols("l")
        self.desktop.type("WC'Edit'")
        self.desktop.keys("Return")
        self.desktop.click(until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^City$"), "the form"), 5, 5)
        self.desktop.window("City")
        self.symbols("l", shift=True)
        self.symbols("o")
        self.desktop.type("d")
        self.symbols("x[")
        until(lambda: self.line() == "Łódź←", "the name of a city")

    def test_a_right_alt_key_that_the_desktop_takes_away_is_no_longer_down(self):
        self.desktop.run("setxkbmap", "us")
        self.open(IgnoreKeyboardWarning="0")
        self.desktop.window("Zalvor APL Keyboard")
        self.desktop.keys("Return")
        window = self.desktop.window(TITLE)
        self.desktop.type("'f'")
        self.symbols("l")
        self.desktop.type("WC'Form' 'Other'")
        self.desktop.keys("Return")
        other = until(lambda: self.desktop.do("search", "--onlyvisible", "--name", "^Other$"), "the form")
        self.desktop.click(window, 50, 400)
        self.desktop.window(TITLE)
        self.desktop.do("keydown", "--window", other, RIGHT_ALT)  # only the program hears of it, not the keyboard
        self.desktop.type("i")
        until(lambda: self.line() == "i", "a letter")

    def test_keys_that_the_user_has_chosen_for_characters(self):
        settings = self.folder / ".config/zalvor/settings"
        settings.parent.mkdir(parents=True)
        settings.write_text("KeyboardShortcuts\\chars\\0x2373:hex=49020000\n"  # Ctrl+I
                            "KeyboardShortcuts\\chars\\9076:hex=52040000\n")  # Alt+R
        self.open()
        self.desktop.window(TITLE)
        self.desktop.keys("ctrl+i", "alt+r", "5")
        until(lambda: self.line() == "⍳⍴5", "both")

    def test_the_tip_of_a_symbol_goes_when_another_program_is_active(self):
        self.open()
        window = self.desktop.window(TITLE)
        without_tip = self.desktop.open_menu(lambda: self.desktop.point_at(window, 100, 78))
        other = self.start(env=self.desktop.env)
        other.stdin.write("'f'⎕WC'Form' 'Other' ⋄ ⎕DQ'f'\n")
        other.stdin.flush()
        self.desktop.window("Other")
        until(lambda: self.desktop.count_windows() == without_tip + 1, "the form alone")


if __name__ == "__main__":
    unittest.main()
