"""Buttons, fields and lists under a user's hands: real keys and clicks on a real display."""
import signal
import struct
import time

from desktop import DesktopTest, until
from harness import ProgramTest

FORM = """'f'⎕WC'Form' 'Order'(100 100)(260 420)('Coord' 'Pixel')
'f.l'⎕WC'Label' '&Name'(10 10) ⋄ 'f.name'⎕WC'Edit' ''(10 70)(24 150)
'f.n'⎕WC'Edit' ''(40 70)(24 150)('FieldType' 'Numeric')('Decimals' 2)('ValidIfEmpty' 1)
'f.gift'⎕WC'Button' '&Gift'(70 70)(24 100)('Style' 'Check')
'f.list'⎕WC'List'('fig' 'pear' 'plum')(100 70)(80 150)
'f.size'⎕WC'Combo'(,¨'SML')''(10 250)(⍬ 100)
'f.ok'⎕WC'Button' 'OK'(200 70)(30 80)('Default' 1)('Event' 'Select' 1)
'f.no'⎕WC'Button' 'Cancel'(200 160)(30 80)('Cancel' 1)('Event' 'Select' 1)
_←⎕FX'Say m' '⎕←''>'',⍕m'
"""
ASK = "_←⎕FX'r←Ask m' '''q''⎕WC''MsgBox'' ''Question'' ''Sure?''' '_←⎕DQ''q''' 'r←1'\n"


class ControlsTest(DesktopTest):
    def show(self, wait, lines="", title="Order", form=FORM):
        self.session = self.start(env=self.desktop.env)
        self.say(form + lines)
        self.window = self.served_form(title, wait)

    def said(self, words):
        self.assertEqual(" ".join(self.expect(self.session, ">")[1:].split()), words)

    def click(self, x, y):
        self.desktop.click(self.window, x, y)

    def test_a_click_ends_the_wait(self):
        self.show("⎕←'>',⍕⎕DQ'f'", "'f'⎕WC'Form' 'Hello' ⋄ 'f.b'⎕WC'Button' 'Quit'('Event' 'Select' 1)", "Hello", "")
        self.click(*(length // 2 for length in self.desktop.size(self.window)))
        self.said("f.b Select")

    def test_a_form_is_filled_in_by_keys_alone(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.(name.Text n.Text gift.State list.SelItems size.Text) ⋄ Say⊃⎕DQ'f'")
        self.desktop.keys("alt+n")
        self.desktop.type("Ann Lee\t1x.5\t \t")
        self.desktop.keys("Down", "End", "Tab", "m", "Return")
        self.said("f.ok")
        self.said("Ann Lee 1.50 1 0 0 1 M")
        self.desktop.keys("Escape")
        self.said("f.no")

    def test_a_field_as_low_as_its_text_shows_the_dots_of_a_capital_letter(self):
        fields = "'f'⎕WC'Form' 'Low'('Coord' 'Pixel') ⋄ 'f.a'⎕WC'Edit' 'ÄÖÜg'(10 10)(14 50) ⋄ 'f.b'⎕WC'Edit' 'ÄÖÜg'(40 10)(28 50) ⋄ f.(a b).EdgeStyle←⊂'None'"
        self.show("⎕DQ'f'", fields, "Low", "")
        low, high = (sum(byte < 128 for byte in self.desktop.pixels(f"22x{height}+14+{top}", self.window))
                     for top, height in ((10, 14), (40, 28)))
        self.assertEqual(low, high)

    def test_a_letter_with_alt_is_the_typed_one_or_else_the_latin_one_of_its_key(self):
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("setxkbmap", "ru")
        self.show("⎕DQ'f'", "'f.m'⎕WC'MenuBar' ⋄ 'f.m.file'⎕WC'MenuItem' '&Архив' ⋄ 'f.find'⎕WC'Button' '&Find' ⋄ 'f.print'⎕WC'Button' '&Print'\n"
                  "'f.m.edit'⎕WC'Menu' '&Edit' ⋄ 'f.m.edit.copy'⎕WC'MenuItem' '&Copy' ⋄ 'f.save'⎕WC'Button' '&Печать'\n"
                  "f.(m.file m.edit.copy find print save).onSelect←⊂'Say'")
        alt, f, g, p = 64, 41, 42, 33  # these type а, п and з
        for key, expected in (f, "m.file"), (g, "save"), (p, "print"):
            self.desktop.do("keydown", alt, "key", key, "keyup", alt)
            self.said(f"#.f.{expected} Select")
        e, c = 26, 54
        self.desktop.with_menu_open(lambda: self.desktop.do("keydown", alt, "key", e, "keyup", alt), c)
        self.said("#.f.m.edit.copy Select")

    def test_the_latin_letter_of_a_key_is_that_of_the_users_other_layout(self):
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("setxkbmap", "ru,de")
        self.show("⎕DQ'f' ⋄ 'q'⎕WC'MsgBox' 'Question' 'Sure?' 'Query'('Btns' 'Yes' 'No')('Event'('MsgBtn1' 'MsgBtn2')1) ⋄ Say⊃⌽⎕DQ'q'",
                  "'f.y'⎕WC'Button' '&Yes'('Event' 'Select' 1) ⋄ 'f.z'⎕WC'Button' '&Zoom'('Event' 'Select' 'Say')")
        alt, y, z = 64, 52, 29  # as a German keyboard has them
        self.desktop.do("keydown", alt, "key", z, "key", y, "keyup", alt)
        self.said("f.z Select")
        self.desktop.window("Question")
        time.sleep(0.5)  # he reads it
        self.desktop.keys(y)
        self.said("MsgBtn1")

    def test_who_types_i_finds_its_turkish_capital(self):
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("setxkbmap", "tr")
        self.show("⎕DQ'f'", "f.list.Items←'Iğdır' 'İzmir' 'İzmit' ⋄ _←⎕FX'Tell m' 'Say m,f.list.(SelItems/Items)'\n"
                  "'f.m'⎕WC'MenuBar' ⋄ 'f.m.d'⎕WC'Menu' '&Dosya' ⋄ 'f.m.d.a'⎕WC'MenuItem' '&Iptal' ⋄ 'f.m.d.b'⎕WC'MenuItem' '&İndir'\n"
                  "'f.a'⎕WC'Button' '&Iptal' ⋄ 'f.b'⎕WC'Button' '&İndir' ⋄ f.(m.d.a m.d.b a b).onSelect←⊂'Tell'")
        self.click(100, 170)  # below the items
        self.desktop.type("izmit")
        self.desktop.keys("alt+i")
        self.said("#.f.b Select İzmit")
        self.desktop.with_menu_open(lambda: self.desktop.keys("alt+d"), "i")
        self.said("#.f.m.d.b Select İzmit")

    def test_a_screen_reader_finds_buttons_and_named_fields(self):
        env = self.read_aloud()
        self.session = self.start(env={**self.desktop.env, **env})
        self.say(FORM)
        self.served_form("Order", "_←⎕DQ'f'")
        self.desktop.keys("alt+n")
        self.reads(env, "text Name", "push button OK", "check box Gift")

    def test_a_screen_reader_is_told_no_password(self):
        env = self.read_aloud()
        listener = self.reader(env, "listen")
        self.expect(listener, "ready")
        self.session = self.start(env={**self.desktop.env, **env})
        self.say(FORM, "'f.secret'⎕WC'Edit'('Password' '*') ⋄ ⎕NQ f.secret'GotFocus'")
        self.served_form("Order", "_←⎕DQ'f'")
        self.desktop.type("xyz")
        self.desktop.keys("alt+n")
        self.desktop.type("w")
        heard = "".join(iter(lambda: listener.stdout.readline().strip(), "w"))
        self.assertFalse(set("xyz") & set(heard), heard)

    def test_keys_are_told_in_order_and_pasting_is_checked(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say'n',f.n.Text", "'f.n'⎕WS'Event'('KeyPress' 'KeyError')'Say' ⋄ f.name.Text←'12a'")
        self.desktop.keys("Tab", "ctrl+a", "ctrl+c", "Tab", "ctrl+v", "F3", "shift+Left", "A", "7", "Return")
        for words in ["KeyPress PT 22 86 2", "KeyError PT 22 86 2", "KeyPress F3 0 114 0", "KeyPress Lc 0 37 1"]:
            self.said("f.n " + words)
        self.assertEqual(self.expect(self.session, ">n"), ">n7.00")

    def test_a_click_comes_behind_the_keys_before_it(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.(name n).Text", "slow←{_←⎕DL 0.2 ⋄ 1} ⋄ f.(name n).onKeyPress←⊂'#.slow'")
        self.click(100, 20)
        self.desktop.type("ab")
        self.click(100, 50)
        self.desktop.type("12")
        self.click(100, 215)
        self.said("f.ok")
        self.said("ab 12.00")

    def test_a_button_comes_up_though_a_question_has_its_release(self):
        self.show("Say⊃⎕DQ'f'", ASK + "f.gift.onMouseDown←'Ask'")
        self.desktop.point_at(self.window, 78, 82)
        self.desktop.do("mousedown", 1)
        self.desktop.window("Question")
        self.desktop.do("mouseup", 1)
        self.desktop.keys("Return")
        self.desktop.window("Order")
        self.desktop.keys("Return")
        self.said("f.ok")
        self.desktop.point_at(self.window, 400, 250)
        until(lambda: self.desktop.pixel(78, 82, self.window) == "FFFFFF", "the mark's usual colour")

    def test_a_press_ends_though_a_question_came_while_the_button_was_down(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.list.SelItems", ASK + "f.list.onMouseDown←'Ask' ⋄ f.list.onSelect←1")
        self.desktop.point_at(self.window, 100, 140)
        self.desktop.do("mousedown", 1)
        self.desktop.window("Question")
        self.desktop.keys("Return")
        self.desktop.window("Order")
        self.desktop.do("mouseup", 1)
        self.desktop.point_at(self.window, 101, 141)
        self.said("#.f.list")
        self.said("0 0 1")

    def test_a_choice_is_told_though_a_question_has_the_release(self):
        self.show("Say⊃⎕DQ'f'", ASK + "f.name.onChange←'Ask' ⋄ f.list.onSelect←1")
        self.click(100, 20)
        self.desktop.keys("a")
        self.desktop.point_at(self.window, 100, 140)
        self.desktop.do("mousedown", 1)
        self.desktop.window("Question")
        self.desktop.do("mouseup", 1)
        time.sleep(0.5)  # he reads it
        self.desktop.keys("Return")
        self.said("#.f.list")

    def choose_through_a_question(self, *lines):
        """He types into the name and clicks on the list; the Change that this raises asks him something."""
        self.click(100, 20)
        self.desktop.keys("a")
        for y in lines or [140]:
            self.click(100, y)
        self.desktop.window("Question")
        time.sleep(0.5)  # he reads it
        self.desktop.keys("Return")

    def test_a_choice_is_told_though_another_one_has_gone(self):
        self.show("Say⊃⎕DQ'f'", ASK + "_←⎕FX'r←Change m' 'r←Ask m' 'f.list.Items←1↓f.list.Items'\n"
                  "'f.list'⎕WC'List'('fig' 'pear' 'plum')(100 70)(80 150)('Style' 'Multi')('SelItems' 1 0 0)\n"
                  "f.name.onChange←'Change' ⋄ f.list.onSelect←1")
        self.click(100, 20)
        self.desktop.keys("a")
        self.desktop.do("keydown", "ctrl")
        self.click(100, 140)
        self.desktop.do("keyup", "ctrl")
        self.desktop.window("Question")
        time.sleep(0.5)  # he reads it
        self.desktop.keys("Return")
        self.said("#.f.list")

    def test_each_choice_is_told_in_its_turn_though_the_list_is_renewed(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f'",
                  ASK + "_←⎕FX'r←Change m' '_←⎕DL 0.5' 'r←Ask m' 'f.list.Items←f.list.Items'\n"
                  "f.name.onChange←'Change' ⋄ f.(list gift).onSelect←1")
        self.choose_through_a_question(123, 82, 140)
        for told in "#.f.list", "#.f.gift", "#.f.list":
            self.said(told)

    def test_a_choice_is_not_told_once_it_no_longer_is(self):
        # At last he corrects himself before the question opens.
        self.show("Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f'",
                  ASK + "_←⎕FX'r←Change m' '_←⎕DL 0.2×1=≢changes' 'r←Ask m' '⍎⊃changes' 'changes←1↓changes'\n"
                  "changes←'f.list.SelItems←1 0 0' 'f.list.Items←''ash'' ''elm'' ''oak'''\n"
                  "f.name.onChange←'Change' ⋄ f.list.onSelect←1")
        for lines in [140], [123, 140]:
            self.choose_through_a_question(*lines)
            self.desktop.window("Order")
            self.desktop.keys("Return")
            self.said("f.ok")

    def test_a_choice_is_told_though_it_is_moved(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f'",
                  ASK + "_←⎕FX'r←Change m;chosen' 'r←Ask m' 'chosen←f.list.(SelItems/Items)' 'f.list.SelItems×←1<≢orders'"
                  " 'f.list.Items←f.list.Items[⊃orders]' 'f.list.SelItems←f.list.Items∊chosen' 'orders←1↓orders'\n"
                  "orders←(1 2 4 3)(4 1 2 3)(2 3 4 1) ⋄ f.list.Items←'ash' 'elm' 'fig' 'oak'\n"
                  "f.name.onChange←'Change' ⋄ f.list.onSelect←1")
        for _ in range(3):  # to the end, so that all are elsewhere, and while nothing is selected
            self.choose_through_a_question()
            self.said("#.f.list")

    def test_a_choice_is_told_if_the_thread_that_renews_the_list_keeps_it(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f'",
                  ASK + "_←⎕FX'r←Change m' 'r←Ask m' '_←⎕TSYNC renew&⊃keeps' 'keeps←1↓keeps' ⋄ keeps←0 1\n"
                  "renew←{chosen←⍵×f.list.SelItems ⋄ f.list.SelItems←0 ⋄ f.list.Items←f.list.Items,¨'%' ⋄ 0⊣f.list.SelItems←chosen}\n"
                  "f.name.onChange←'Change' ⋄ f.list.onSelect←1")
        for told in "f.ok", "#.f.list":
            self.choose_through_a_question()
            self.desktop.window("Order")
            self.desktop.keys("Return")
            self.said(told)

    def test_a_choice_in_a_list_that_is_off_is_told_unless_it_stays_off(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say⊃⎕DQ'f' ⋄ f.list.Active←1 ⋄ Say⊃⎕DQ'f'",
                  "comes_back←1 ⋄ f.list.onSelect←1 ⋄ f.name.onChange←'Change'\n"
                  "_←⎕FX'Change m;t' 'f.list.Active←0' '''t''⎕WC''Timer'' 300(''Event'' ''Timer'' 1)' '_←⎕DQ''t'''"
                  " 'f.list.Active←comes_back' 'comes_back←0'")

        def choose():
            self.click(100, 20)
            self.desktop.keys("a")
            self.desktop.point_at(self.window, 100, 140)
            self.desktop.do("mousedown", 1, "sleep", 0.1, "mouseup", 1)
        choose()
        self.said("#.f.list")
        choose()
        for _ in range(2):
            self.desktop.keys("Return")
            self.said("f.ok")

    def test_a_click_is_one_step_though_a_question_has_the_release(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.(bar track).Thumb",
                  ASK + "'f.bar'⎕WC'Scroll'('Posn' 70 250)('Size' 20 100)('HScroll' ¯1) ⋄ f.bar.onScroll←'Ask'\n"
                  "'f.track'⎕WC'TrackBar'('Posn' 100 250)('Size' 30 100)('Limits' 1 100) ⋄ f.track.onScroll←'Ask'")
        for x, y in (342, 80), (320, 112):
            self.desktop.point_at(self.window, x, y)
            self.desktop.do("mousedown", 1)
            self.desktop.window("Question")
            self.desktop.do("mouseup", 1)
            time.sleep(1)  # he reads it
            self.desktop.keys("Return")
            self.desktop.window("Order")
            time.sleep(1)  # another step would ask again
        self.desktop.keys("Return")
        self.said("f.ok")
        self.said("2 6")

    def paste_all_then_the_first_character(self):
        """From the name into the number, by the middle button; Return ends the wait."""
        for keys in ["ctrl+a"], ["Home", "shift+Right"]:
            self.click(200, 20)
            self.desktop.keys(*keys)
            self.desktop.click(self.window, 100, 50, button=2)
            self.expect(self.session, ">")
        self.desktop.keys("Return")

    def test_pasting_by_the_mouse_is_checked(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say'n',f.n.Text", "f.name.Text←'12a' ⋄ 'f.n'⎕WS'Event' 'MouseUp' 'Say'")
        self.paste_all_then_the_first_character()
        self.assertEqual(self.expect(self.session, ">n"), ">n1.00")

    def test_so_is_pasting_into_lines(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say'n',∊f.n.Text",
                  "f.name.Text←'12a' ⋄ 'f.n'⎕WC'Edit' ''f.n.Posn f.n.Size'Multi'('FieldType' 'Numeric')('Event' 'MouseUp' 'Say')")
        self.paste_all_then_the_first_character()
        self.assertEqual(self.expect(self.session, ">n"), ">n1")

    def test_the_mouse(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.(gift.State list.SelItems size.Text),⍴f.l.Caption",
                  "'f.name'⎕WS'Event' 'Change' 'Say' ⋄ 'f.name'⎕WS'Event' 'KeyPress' 'Say'\n"
                  "{⍵⎕WS'Event' 'Select' 'Say'}¨'f.gift' 'f.list' 'f.size' ⋄ 'f.size'⎕WS'Event' 'DropDown' 'Say'\n"
                  "'f.gift'⎕WS('Hint' 'wrapped')('HintObj' 'f.l')('Event' 'MouseEnter' '⍎Say f.l.Caption')")
        self.click(100, 20)
        self.desktop.type("x")
        self.said("f.name KeyPress x 120 88 0")
        self.click(80, 82)
        for words in ["wrapped", "f.name Change f.gift", "f.gift Select"]:
            self.said(words)
        self.click(100, 108)
        self.said("f.list Select")
        self.click(300, 20)
        self.said("f.size DropDown")
        self.desktop.keys("End", "Return")
        self.said("f.size Select")
        self.click(100, 215)
        self.said("f.ok")
        self.said("1 1 0 0 L 0")

    def test_an_accelerator_selects_its_object(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say f.name.Text", "f.ok.Accelerator←116 2 ⋄ f.name.Accelerator←118 0")
        self.desktop.keys("Tab", "Tab", "F5", "F7", "x", "ctrl+F5")
        self.said("f.ok")
        self.said("x")

    def test_a_failed_callback_is_repaired_and_the_wait_goes_on(self):
        self.show("Say⊃⎕DQ'f'\nx←4 ⋄ →⎕LC", "_←⎕FX'Bad m' 'Say÷x' ⋄ x←0 ⋄ f.gift.onSelect←'Bad'")
        self.desktop.keys("alt+g")
        self.said("0.25")
        self.desktop.keys("Return")
        self.said("f.ok")

    def test_a_callback_clears_the_workspace(self):
        self.show("⎕DQ'f'\n⎕←'>',⍕⎕NC'f'", "f.gift.onSelect←'⍎⎕CLEAR'")
        self.click(80, 82)
        self.said("0")
        until(lambda: not self.desktop.do("search", "--name", "Order"), "the form to go")

    def test_an_interrupt_ends_the_wait(self):
        self.show("⎕DQ'f'\nSay'over'", "'f.name'⎕WS'Event' 'KeyPress' 'Say'")
        self.desktop.keys("Tab", "q")
        self.said("f.name KeyPress q 113 81 0")
        self.session.send_signal(signal.SIGINT)
        self.said("over")

    def test_letters_by_alt_gr_and_dead_keys_choose_in_lists_and_name_files(self):
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("setxkbmap", "es")
        (self.folder / "Martinez.txt").touch()
        self.show("Say⊃⎕DQ'f' ⋄ Say(f.list.(SelItems/Items)),⊂f.size.Text ⋄ Say 2⊃⎕NPARTS 3⊃⎕DQ'b'",
                  "f.(list size).Items←⊂'Madrid' 'Alba' 'Málaga' 'Łódź' 'Wrocław' ⋄ 'b'⎕WC'FileBox' 'Save'('FileMode' 'Write')('Event' 71 1)")
        alt_gr, l = 108, 46
        self.desktop.do("key", "alt+n", "Tab", "Tab", "Tab", "dead_acute", "sleep", 1)  # an accent by mistake
        self.desktop.do("key", "w", "r", "o", "c", "keydown", alt_gr, "key", l, "keyup", alt_gr)
        self.desktop.keys("Tab", "m", "dead_acute", "a", "Return")
        self.said("f.ok")
        self.said("Wrocław Málaga")
        self.desktop.window("Save")
        self.desktop.open_menu(lambda: self.desktop.type("Mart"))  # the names that begin so
        self.desktop.keys("dead_acute", *"inez", "period", *"txt", "Return")
        self.said("Martínez")

    def test_a_name_of_a_file_may_have_a_quotation_mark(self):
        self.show("Say⊃⎕DQ'f' ⋄ Say 2⊃⎕NPARTS 3⊃⎕DQ'b'", "'b'⎕WC'FileBox' 'Save'('FileMode' 'Write')('Event' 71 1)")
        self.desktop.keys("Return")
        self.said("f.ok")
        self.desktop.window("Save")
        self.desktop.type('27" frame.txt')
        self.desktop.keys("Return")
        self.said('27" frame')


class KeyLogTest(ProgramTest):
    def test_keys_are_logged_with_their_time(self):
        log = self.folder / "apllog"
        log.symlink_to(self.folder / "elsewhere")
        self.start("-DK").communicate("1 2\n")
        self.assertEqual(log.lstat().st_mode & 0o777, 0o600)  # for its owner alone, and no link
        records = list(struct.iter_unpack(">IIIi", log.read_bytes()))
        self.assertEqual([record[3] for record in records], [ord("1"), -26, ord("2"), -4])
        self.assertGreaterEqual(records[0][0], 13)  # thousands of millions of seconds since 1601
