"""Splitters and docking with a real mouse."""
import signal

from desktop import DesktopTest, until

SETUP = """{}⎕FX'see m' '⎕←(⍕⊃m),1↓m'
{}⎕FX'tell m' '⎕←m[2],⍎report'
'.'⎕WS'Coord' 'Pixel'
'main'⎕WC'Form' 'Main'(100 100)(300 400)('DockChildren' 'tools')
'main.text'⎕WC'Edit' ''(0 0)(300 400)('Style' 'Multi')
"""
TOOLS = """'tools'⎕WC'Form' 'Tools'(200 700)(100 200)('Dockable' 'Always') ⋄ t←tools
'tools.name'⎕WC'Edit' ''(0 0)(30 200)('Event' 'KeyPress' '#.see')
t.(onDockStart onDockCancel onClose)←⊂'#.see' ⋄ t.onDockEnd←'#.tell' ⋄ report←'t.(Type,Posn,Size)'
"""


class DockingTest(DesktopTest):
    def open(self, lines, beside="Main"):
        self.session = self.start(env=self.desktop.env)
        self.say(SETUP + lines)
        self.addCleanup(self.desktop.do, "mouseup", 1)
        self.served_form("Main", "⎕DQ'.'")
        until(lambda: self.desktop.do("search", "--onlyvisible", "--name", beside), beside)

    def sees(self, words):
        self.assertEqual(self.expect(self.session, words.split()[0]).split(), words.split())

    def grasp(self, start, end):
        """Points are on the screen."""
        self.desktop.do("mousemove", *start, "mousedown", 1, "mousemove", *end)

    def drag(self, start, end):
        self.grasp(start, end)
        self.desktop.do("mouseup", 1)

    def click(self, x, y, button=1):
        self.desktop.do("mousemove", x, y, "click", button)

    def test_a_bar_pushes_another_and_lets_it_back(self):
        self.open("'main.b'⎕WC'Static' ⋄ 'main.c'⎕WC'Static' ⋄ 'main.s'⎕WC'Splitter' 'main.text' 'main.b'(0 100)\n"
                  "'main.t'⎕WC'Splitter' 'main.b' 'main.c'(0 200) ⋄ report←'main.(s t).(2⊃Posn)'\n"
                  "main.s.(onStartSplit onSplitting onEndSplit)←⊂'#.tell'")
        self.click(201, 250)
        self.sees("StartSplit 100 200")
        self.sees("EndSplit 100 200")
        self.grasp((201, 250), (351, 260))
        self.sees("Splitting 250 253")
        self.desktop.do("mousemove", 251, 250)
        self.sees("Splitting 150 200")
        self.desktop.do("mousemove", 900, 250, "mouseup", 1)
        self.sees("EndSplit 394 397")

    def test_a_form_goes_into_another_and_out_again(self):
        self.open(TOOLS, "Tools")
        self.grasp((760, 188), (300, 390))
        self.sees("#.tools DockStart")
        self.desktop.keys("Escape")
        self.sees("#.tools DockCancel")
        self.desktop.do("mouseup", 1)

        self.drag((760, 188), (300, 390))
        self.sees("DockEnd SubForm 241 0 59 400")
        self.click(200, 350)
        self.desktop.type("a")
        self.sees("main.tools.name KeyPress a 97 65 0")

        self.drag((200, 333), (800, 500))
        self.sees("DockEnd Form 514 704 100 200")
        self.desktop.window("Tools")
        self.desktop.type("b")
        self.sees("tools.name KeyPress b 98 66 0")

    def test_a_form_that_is_dropped_while_apl_computes_goes_there_afterwards(self):
        self.open(TOOLS, "Tools")
        self.say("⎕←'computes' ⋄ ⍋1E5⍴⊂1E6⍴'a'")
        windows = self.desktop.count_windows()
        self.grasp((760, 188), (300, 390))
        self.sees("#.tools DockStart")
        until(lambda: self.desktop.count_windows() > windows, "the outline")
        self.session.send_signal(signal.SIGINT)
        self.expect(self.session, "computes")
        self.desktop.do("mouseup", 1)
        until(lambda: self.desktop.count_windows() == windows, "its end")
        self.session.send_signal(signal.SIGINT)
        self.sees("DockEnd SubForm 241 0 59 400")

    def test_what_stood_beside_a_pane_gets_its_room(self):
        self.open("'main.tools'⎕WC'SubForm' 'Tools'('Dockable' 'Always') ⋄ t←main.tools ⋄ t.onDockEnd←'#.tell'\n"
                  "'main.s'⎕WC'Splitter' 'main.text' 'main.tools'(0 200) ⋄ report←'t.Type,main.text.Size'")
        self.drag((312, 260), (800, 500))
        self.sees("DockEnd Form 300 400")

    def test_the_buttons_and_the_menu_of_a_docked_form(self):
        self.open(TOOLS + "t.onConfigure←'#.see'", "Tools")
        self.drag((760, 188), (300, 110))
        self.sees("DockEnd SubForm 19 0 59 400")
        self.click(471, 111)
        self.sees("#.main.tools Configure 19 0 277 400")
        self.click(200, 111, button=3)
        until(lambda: self.desktop.do("search", "--onlyvisible", "--class", "zalvor").count("\n"), "the menu")
        self.desktop.keys("u")
        self.sees("DockEnd Form 200 700 100 200")
        self.desktop.window("Tools")
        self.click(890, 188)
        self.sees("#.tools Close")

    def pull_off(self, grip):
        self.grasp(grip, (700, 500))
        nudge = ("mousemove_relative", 1, 0)
        until(lambda: self.desktop.do(*nudge, "search", "--onlyvisible", "--class", "zalvor").count("\n"), "the outline")
        self.desktop.do("mousemove", 800, 500, "mouseup", 1)

    def test_a_band_comes_off_its_bar_and_goes_back(self):
        self.open("'main.bar'⎕WC'CoolBar'('DockChildren' 'find') ⋄ 'main.bar.other'⎕WC'CoolBand'('Size' 30 100)\n"
                  "'main.bar.find'⎕WC'CoolBand' 'Find'('Dockable' 'Always')('Event' 'DockEnd' '#.tell') ⋄ b←main.bar.find\n"
                  "'main.bar.find.word'⎕WC'Edit'('Size' 24 200) ⋄ report←'b,b.(Type word.Size)'")
        self.pull_off((104, 144))
        self.sees("DockEnd #.main.find Form 24 200")
        self.desktop.window("Find")
        self.drag((850, 503), (300, 110))
        self.assertEqual(self.expect(self.session, "DockEnd").split()[1:3], ["#.main.bar.find", "CoolBand"])
        self.pull_off((104, 115))
        self.assertEqual(self.expect(self.session, "DockEnd").split()[1:3], ["#.main.find", "Form"])
