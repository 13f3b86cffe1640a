"""Random users who type ahead: SECONDS and FIRST (random_lives.py) let more of them live, or others."""
from desktop import DesktopTest
from random_lives import lives, shortest


class RandomUsers(DesktopTest):
    """The same is done once by somebody who waits each time, and once in one go while the callbacks are still at work."""
    PROGRAM = """rest←{works⌽⍨←1 ⋄ ⎕DL 0.1×⊃works}
field←{0⊣(⍺,⍵)⎕WC'Edit' ''((¯20+30×'abce'⍳⍵)10)(24 200)}
button←{name←2⊃⍵ ⋄ 0⊣(⍺,'.',name)⎕WC'Button'⍵((¯30+40×'NDQTEO'⍳name)250)(30 100)('Event' 'Select'('do',name))}
begin←{_←'f'⎕WC'Form' 'Home'('Coord' 'Pixel')('Posn' 50 50)('Size' 330 380) ⋄ _←(⊂'f.')field¨'abce' ⋄ f.c.onKeyPress←'off' ⋄ f.e.onKeyPress←'anew' ⋄ _←'f'button¨'&New' '&Dialog' '&Question' '&Tell' ⋄ _←'f.m'⎕WC'MenuBar' ⋄ _←'f.m.f'⎕WC'Menu' '&File' ⋄ _←'f.m.f.s'⎕WC'MenuItem' '&Save'('Event' 'Select' 'save')}
make←{_←'g'⎕WC'Form' 'Client'('Coord' 'Pixel')('Posn' 50 600)('Size' 330 380) ⋄ _←'g.l'⎕WC'Label' '&City'(10 220) ⋄ _←'g'button¨'&Erase' '&OK' ⋄ _←'g.'field'a' ⋄ g.O.Default←1}
doN←{_←rest⍬ ⋄ 1⊣make⍬}
doD←{_←make⍬ ⋄ g.O.onSelect←1 ⋄ _←rest⍬ ⋄ _←⎕DQ'g' ⋄ 1⊣doO⍬}
doO←{saved,←'/',g.a.Text ⋄ ⎕EX'g'}
doE←{1⊣f.a.Text←g.a.Text←'erased'}
doQ←{_←rest⍬ ⋄ _←'q'⎕WC'MsgBox' 'Sure' ⋄ 1⊣⎕DQ'q'}
doT←{⎕←'told ',saved,∊'|',¨f.(a b c e).Text ⋄ ⎕EX'f'}
save←{1⊣saved,←'=',f.a.Text}
off←{f.c.Active←0 ⋄ _←rest⍬ ⋄ f.c.Active←1 ⋄ 1}
anew←{(4=6⊃⍵)∨1≠≢3⊃⍵:1 ⋄ text←f.e.Text,3⊃⍵ ⋄ _←⎕EX'f.e' ⋄ _←rest⍬ ⋄ _←'f.'field'e' ⋄ f.e.Text←text ⋄ f.e.onKeyPress←'anew' ⋄ 0}"""
    FIELDS = {name: 46 + 30 * i for i, name in enumerate("abce")}  # how high they lie
    STEPS = [  # {} is a word, a letter alone a field to click, ? a question that is waited for, and the others are keys
        "a {} alt+n {} Return",
        "b alt+n {} Return alt+n {} Return {}",
        "b {} alt+d {} Return {}",
        "a {} alt+f s {}",
        "a alt+f Return {}",
        "b {} alt+q ? Return {}",
        "c {} b {}",
        "e {} a {}",
    ]
    AT_ONCE = "0 0"
    WORDS = ["Chris", "Evans", "Miller", "Dent", "Quinn"]

    def live(self, steps, works):
        """What stands in the fields in the end. Who has `works` of no time waits for each."""
        self.say(f"works←{works} ⋄ saved←'' ⋄ begin⍬ ⋄ ⎕DQ'.'")
        home = self.desktop.window("Home")
        for i, what in enumerate([*" ".join(steps).split(), "alt+t"]):
            if what in self.FIELDS:
                self.desktop.click(home, 150 + 20 * (i % 3), self.FIELDS[what])  # twice at one place would select a word
            elif what == "?":
                self.desktop.window("Sure")
            elif what in self.WORDS:
                self.desktop.type(what)
            else:
                self.desktop.keys(what)
            if works == self.AT_ONCE:
                self.desktop.wait_for(self.session)
        return self.expect(self.session, "told")

    def test_who_types_ahead_leaves_the_same_texts_as_who_waits(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say(self.PROGRAM)

        def differ(steps):
            return len({self.live(steps, self.AT_ONCE), self.live(steps, works)}) > 1
        for number, r in lives():
            works = " ".join(str(r.randrange(5)) for _ in range(4))
            steps = [step.format(*r.sample(self.WORDS, 3)) for step in r.sample(self.STEPS, 4)]  # none clicks what it has taken away
            with self.subTest(life=number, works=works, steps=steps):
                if differ(steps):
                    steps = shortest(steps, differ)
                    self.fail(f"{steps}: {self.live(steps, self.AT_ONCE)}, {self.live(steps, works)}")
