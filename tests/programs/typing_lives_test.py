"""Random users who type ahead, while callbacks take up to 0.4 seconds: SECONDS and FIRST (random_lives.py) let more of
them live, or others."""
import signal
import time

from desktop import DesktopTest
from random_lives import lives, shortest


class RandomUsers(DesktopTest):
    PROGRAM = """⎕PW←1000
rest←{works⌽⍨←1 ⋄ ⎕DL 0.1×⊃works}
field←{0⊣(⍺,⍵)⎕WC'Edit' ''((¯20+30×'abce'⍳⍵)10)(24 200)}
button←{name←2⊃⍵ ⋄ 0⊣(⍺,'.',name)⎕WC'Button'⍵((¯30+40×'NDQKTEOP'⍳name)250)(30 100)('Event' 'Select'('do',name))}
begin←{_←'f'⎕WC'Form' 'Home'('Coord' 'Pixel')('Posn' 50 50)('Size' 330 380) ⋄ _←(⊂'f.')field¨'abce' ⋄ f.c.onKeyPress←'off' ⋄ f.e.onKeyPress←'anew' ⋄ _←'f'button¨'&New' '&Dialog' '&Question' '&Keep' '&Tell' '&Pop' ⋄ menus⍬}
menus←{_←'f.m'⎕WC'MenuBar' ⋄ _←'f.m.f'⎕WC'Menu' '&File' ⋄ _←'f.m.f.s'⎕WC'MenuItem' '&Save'('Accelerator' 116 0)('Event' 'Select' 'save') ⋄ _←'f.p'⎕WC'Menu' ⋄ _←'f.p.n'⎕WC'MenuItem' '&New'('Event' 'Select' 'make&') ⋄ grid⍬}
grid←{_←'f.d'⎕WC'Grid'(2 2⍴⊂'')(150 10)(100 220)('TitleHeight' 0)('TitleWidth' 0) ⋄ _←'f.d.i'⎕WC'Edit' ⋄ f.d.Input←f.d.i ⋄ f.d.onCellChanged←'changed'}
make←{_←'g'⎕WC'Form' 'Client'('Coord' 'Pixel')('Posn' 50 600)('Size' 330 380) ⋄ _←'g.l'⎕WC'Label' '&City'(10 220) ⋄ _←'g'button¨'&Erase' '&OK' ⋄ _←'g.'field'a' ⋄ g.O.Default←1}
doN←{_←rest⍬ ⋄ 1⊣make⍬}
dialog←{_←make⍬ ⋄ g.O.onSelect←1 ⋄ _←rest⍬ ⋄ ⎕DQ'g'}
doD←{_←dialog⍬ ⋄ _←rest⍬ ⋄ doO⍬}
doK←{_←dialog⍬ ⋄ ask⍬}
doO←{saved,←'/',g.a.Text ⋄ _←⎕EX'g' ⋄ 1⊣⎕←'gone'}
doE←{1⊣f.a.Text←g.a.Text←'erased'}
doQ←{_←rest⍬ ⋄ ask⍬}
ask←{_←'q'⎕WC'MsgBox' 'Sure' ⋄ _←⎕DQ'q' ⋄ 1⊣⎕←'gone'}
doT←{⎕←'told ',saved,(∊'|',¨f.(a b c e).Text),'|',∊f.d.Values ⋄ ⎕EX¨'f' 'g'}
changed←{1⊣rest⍬}
doP←{_←rest⍬ ⋄ 0⊣⎕DQ'f.p'}
save←{saved,←'=',f.a.Text ⋄ 1⊣⎕←'gone'}
off←{f.c.Active←0 ⋄ _←rest⍬ ⋄ f.c.Active←1 ⋄ 1}
anew←{(4=6⊃⍵)∨1≠≢3⊃⍵:1 ⋄ text←f.e.Text,3⊃⍵ ⋄ _←⎕EX'f.e' ⋄ _←rest⍬ ⋄ _←'f.'field'e' ⋄ f.e.Text←text ⋄ f.e.onKeyPress←'anew' ⋄ 0}"""
    PLACES = {**{name: (200, 46 + 30 * i) for i, name in enumerate("abce")}, "d": (50, 184), "N": (300, 49), "D": (300, 89)}
    # What he does, and what comes of it. 0, 1 and 2 are words, and a letter is a field to click. Where ? stands he waits
    # for a question, where @ does for a dialog, and where ! does until a form, box or menu has gone. What he does between
    # stop and go is done before the program sees any of it; so may all be. Then a0 is a word in a field, /0 one in a new
    # form, and = saves the first field.
    STEPS = [
        ("a 0 alt+n 1 Return !", "a0 /1"),
        ("b alt+n 0 Return ! alt+n 1 Return ! 2", "/0 /1 b2"),
        ("b 0 alt+d 1 Return ! 2", "b0 /1 b2"),
        ("b 0 alt+d @ stop 1 Return 2 go !", "b0 /1 b2"),
        ("b 0 alt+d @ 1 Return a 2 !", "b0 /1 a2"),
        ("b 0 alt+d @ stop 1 Return a 2 go !", "b0 /1 a2"),
        ("D 0 Return D 1 Return ! ! a 2", "/0 /1 a2"),
        ("D 0 Return N 1 Return ! ! b 2", "/0 /1 b2"),
        ("D 0 Return b 1 !", "/0 b1"),
        ("b 0 alt+p n 1 Return !", "b0 /1"),
        ("b 0 alt+k @ 1 Return ? Return ! 2", "b0 b2"),  # the dialog stays
        ("a 0 alt+f s ! 1", "a0 = a1"),
        ("a alt+f Return ! 0", "= a0"),
        ("b 0 F5 ! 1", "b0 = b1"),
        ("b 0 alt+q ? Return ! 1", "b0 b1"),
        ("b 0 stop alt+q 1 Return go ? Return ! 2", "b0 b2"),
        ("c 0 b 1", "c0 b1"),
        ("e 0 a 1", "e0 a1"),
        ("d 0 Tab alt+f s !", "d0 ="),
    ]
    WORDS = ["Chris", "Evans", "Miller", "Dent", "Quinn"]

    def expected(self, steps):
        saved, fields = "", dict.fromkeys("abced", "")
        for words, (_, effects), _ in steps:
            for where, *word in effects.split():
                word = "".join(words[int(i)] for i in word)
                if where in fields:
                    fields[where] += word
                else:
                    saved += where + (word or fields["a"])
        return "told " + "|".join([saved, *fields.values()])

    def live(self, steps, works):
        """What stands in the fields in the end."""
        self.say(f"works←{works} ⋄ saved←'' ⋄ begin⍬ ⋄ ⎕DQ'.'")
        home = self.desktop.window("Home")
        for words, (does, _), at_once in [*steps, ([], ("alt+t", ""), False)]:
            if at_once:
                does = "stop " + does.replace("!", "") + " go" + " !" * does.count("!")
            for what in does.split():
                if what in self.PLACES:
                    self.desktop.click(home, *self.PLACES[what])
                    self.desktop.keys("End")
                elif what == "?":
                    self.desktop.window("Sure")
                    time.sleep(0.6)  # it may have thrown keys away, and hears none before he has rested
                elif what == "@":
                    self.desktop.window("Client")
                elif what == "stop":
                    self.session.send_signal(signal.SIGSTOP)
                elif what == "go":
                    self.session.send_signal(signal.SIGCONT)
                elif what == "!":
                    self.expect(self.session, "gone")
                    self.desktop.window("Home")
                elif what.isdigit():
                    self.desktop.type(words[int(what)])
                else:
                    self.desktop.keys(what)
        return self.expect(self.session, "told")

    def test_all_that_is_typed_ahead_comes_where_it_was_meant_to(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.PROGRAM)
        for number, r in lives():
            works = " ".join(str(r.randrange(5)) for _ in range(4))
            steps = [(r.sample(self.WORDS, 3), step, r.random() < 0.5 and not {"?", "@"} & set(step[0]))
                     for step in r.sample(self.STEPS, 4)]
            with self.subTest(life=number, works=works):
                if self.live(steps, works) != self.expected(steps):
                    steps = shortest(steps, lambda fewer: self.live(fewer, works) != self.expected(fewer))
                    self.assertEqual(self.live(steps, works), self.expected(steps), steps)
