"""Operators, searches and selections on random data of all types, each beside what it stands for.

Each function meets all the data of its program: it is cold at first and hot in the end, and types change under way. A
script shows only what differs: a program's number, the short spelling, the source of its arguments, and both answers.

One in some thousand programs may differ for a good reason: a decimal number becomes a float beside complex ones, and the
bit that ≠ makes of a single item stays an integer.

To cover a new short way, add its spelling to SPELLINGS, or to MEANINGS with an expression that gives the same.
"""
import random
import re

# So few values that equal ones meet, and negative ones among them.
POOLS = [
    ["0", "1"], ["3", "¯1", "0", "1", "4"], ["¯128", "127", "¯1", "3"], ["300", "¯300", "32767", "¯32768", "¯1"],
    ["2147483647", "¯2147483648", "¯1", "3"], ["4294967295", "65535", "¯1"], ["¯2147483649", "3", "¯1"], ["1E300"],
    ["0.5", "¯1.25", "3", "¯1", "0"], ["3J4", "0J¯1", "¯1", "3"],
    ["'a'", "'b'", "' '"], ["'a'", "'⍳'", "'é'"], ["'a'", "'⍳'", "(⎕UCS 128512)"], ["3", "'a'", "¯1", "'⍳'"],
    ["(3 ¯1)", "'ab'", "3", "(,3)", "⍬", "''", "(2 2⍴¯1)"], ["(3 ¯1)", "(¯1 3)", "(0 1)"],
]
LENGTHS = [3] * 20 + [0, 1, 2, 5, 9, 16, 70, 300]
SHAPES = ["2 3", "3 3", "3 1", "0 3", "1 1", "2 3 2"]
SETTINGS = [""] * 8 + ["⎕IO←0", "⎕CT←0", "⎕FR←1287", "⎕ML←3", "⎕DIV←1"]

# F and G stand for functions.
FUNCTIONS = [*"+-×÷*⌈⌊|<≤=≥>≠∧∨⍲⍱!○~⍳∊≡≢⍴,⍪⌽⊖⍉↑↓⊂⊃∪∩⍋⍒⍷⌷⊢⊣⊥⊤⍕⍸⊆"]
FUNCTIONS += ["{%s}" % body for body in [
    "⍵+1", "⍺+⍵", "1=1÷⍵", "⍺-2×⍵", "⍺≤⍵", "⍵=3", "⍵×⍵<3", "≢⍵", "+/⍵", "⌈/⍵", "+/,⍵", "⍺,≢⍵", "⍺(≢⍵)", "⊂⍵", "⍺ ⍵", "⍺", "⍺≡⍵",
    "⍵[⍋⍵]", "0"]]
# As they stand, against functions that no short way knows. Each has the most short ways.
SPELLINGS = [
    "F ⍵", "⍺ F ⍵", "(⊃⍺)F⊃⍵", "⍺ F G ⍵", "(⍺ G ⍵)F ⍵", "F(⍳≢⍵)G ⍵",
    *3 * ["F¨⍵", "⍺ F¨⍵", "⍺ F¨⊂⍵", "(⊂⍺)F¨⍵", "(⊃⍺)F¨⍵", "⍺ F¨⊃⍵", "(≢⍺)F¨⍵", "⍺ F¨3⍴⍵", "⍺ F¨¨⍵", "F¨G¨⍵", "⍺ F∘G¨⍵", "(F G)¨⍵", "⍺(F G)¨⍵"],
    "F/⍵", "F⌿⍵", "F/[1]⍵", "F\\⍵", "2 F/⍵", "¯2 F/⍵", "3 F/⍵", "F/¨⍵", "F/G ⍵", "F/⍺ G¨⍵", "⍺(F/G¨)⍵",
    "⍺∘.F ⍵", "⍺∘.F⍨⍵", "⍺∧.F ⍵", "⍺⌈.F ⍵", "⍺ G.F ⍵",
    "F⍤0⊢⍵", "F⍤1⊢⍵", "F⍤¯1⊢⍵", "F/⍤1⊢⍵", "F\\⍤1⊢⍵", "F⌿⍤2⊢⍵", "⍺(F G)⍤1⊢⍵", *(f"⍺ F⍤{rank}⊢⍵" for rank in ("0", "1", "2", "¯1", "0 1", "1 0", "0 2")),
    "F[1]⍵", "⍺ F[1]⍵", "⍺ F[2]⍵", "⍺(F¨⊂)⍵", "⍺ F¨⍳≢⍵", "(⍳3)F¨⊂⍵", "F¨↓⍵", "F¨⊂[1]⍵", "∨/⍺ F ⍵", "1⍳⍨⍺ F ⍵", "≢∪⍺ F ⍵",
    "F⌸⍵", "⍺ F⌸⍵", "(F G)⌸⍵", "G F⌸⍵", "⍺(F⌸G)⍵", "F⌺3⊢⍵", "F⌺3 3⊢⍵", "F@1 3⊢⍵", "⍺ F@2⊢⍵", "F¨@2 3⊢⍵", "F@{⍵∊3 'a'}⊢⍵",
    "(G F)⍵", "⍺(G F)⍵", "⍺(F G⊢)⍵", "⍺(F⍨)⍵", "⍺(F∘G)⍵", "⍺(F⍥G)⍵", "F⍣2⊢⍵",
    "r←⍺ ⋄ r F←⍵ ⋄ r", "r←⊃⍺ ⋄ _←{r F←⍵}¨⍵ ⋄ r", "r←⊃⍺ ⋄ _←{r←r F ⍵}¨⍵ ⋄ r", "r←3⍴⍺ ⋄ r[2]F←⊃⍵ ⋄ r", "r←3⍴⍺ ⋄ (2⊃r)F←⍵ ⋄ r",
    "r←3⍴⍺ ⋄ r[1 3 1]F←⊃⍵ ⋄ r", "r←3⍴⍺ ⋄ r[1 3 1]F←3⍴⍵ ⋄ r", "r←3 3⍴⍺ ⋄ r[2;]F←3⍴⍵ ⋄ r", "r←3 3⍴⍺ ⋄ r[2;3 1]F←⊃⍵ ⋄ r",
]
# S selects from a matrix, T from an item. Each spelling is followed by what it means.
SELECTIONS = {
    "S": [",", "⌽", "⊖", "⍉", "1↓", "¯1↓", "2↑", "¯2↑", "1⌽", "2 2⍴", "(⊂2 1)⌷", "1 0 1 1/", "1 0 1⌿", "1⌷", "⌽1↓", ",2↑", "1↓,"],
    "T": ["1↑", "¯1↑", "2↑", "⌽", ",", "1↓", "¯1↓"],
}
MEANINGS = [
    ("⍺ F¨⍵", "⍺(F loop)⍵"), ("⍺∘.F ⍵", "(s⍴(×/⍴⍵)/,⍺)(F loop)⍵⍴⍨s←(⍴⍺),⍴⍵"),
    ("⍺∊⍵", "⍺ among ⍵"), ("(,⍺)⍳⍵", "(,⍺)place ⍵"), ("(,⍺)~⍵", "(,⍺){(~⍺ among ⍵)/⍺}⍵"), ("∪,⍵", "{((⍵ place ⍵)=⍳≢⍵)/⍵},⍵"),
    ("(,⍺)∩,⍵", "(,⍺){(⍺ among ⍵)/⍺}⍵"), ("(,⍺)∪,⍵", "(,⍺){⍺,(~⍵ among ⍺)/⍵},⍵"),
    ("⍋70 2⍴(,⍺),,⍵", "{up←{¯1+⎕IO~⍨⍋#,⍵} ⋄ last←up ⍵[;⎕IO+1] ⋄ last[up ⍵[last;⎕IO]]}70 2⍴(,⍺),,⍵"),  # beside a namespace, items are compared
    *3 * [
        ("r←3⍴⍵ ⋄ r[⎕IO+1]←⊂⍺ ⋄ r", "r←3⍴⍵ ⋄ (1↑r),(⊂⍺),2↓r"),
        ("r←3 4⍴⍵ ⋄ (S r)←⍺ ⋄ r", "r←12⍴⍵ ⋄ r[S 3 4⍴⍳12]←⍺ ⋄ 3 4⍴r"),
        ("r←3 4⍴⍵ ⋄ (S r)F←⍺ ⋄ r", "r←12⍴⍵ ⋄ r[S 3 4⍴⍳12](F plain)←⍺ ⋄ 3 4⍴r"),
        ("r←12⍴⍵ ⋄ ((r∊3 'a')/r)←⍺ ⋄ r", "r←12⍴⍵ ⋄ r[⍸r∊3 'a']←⍺ ⋄ r"),
        ("r←3⍴⍵ ⋄ (T¨r)←⊃∊⍺ ⋄ r", "(⊃∊⍺){r←⍵ ⋄ (T r)←⍺ ⋄ r}¨3⍴⍵"),
        ("r←3⍴⍵ ⋄ (T¨r)F←⊃∊⍺ ⋄ r", "(⊃∊⍺){r←⍵ ⋄ (T r)(F plain)←⍺ ⋄ r}¨3⍴⍵"),
    ],
]
PAIRS = [(spelling, re.sub(r"([FG])(\[.])?", r"(\g<0> plain)", spelling)) for spelling in SPELLINGS] + MEANINGS
EXCEPTIONS = re.compile(r"[⍱⍲]\\|⌷⍤|^\+⍤")  # these take less than their parts do, or have another fill item

PRELUDE = r"""
plain←{⍺←⊢ ⋄ (⍺(⍺⍺)⍵)}
among←{v←,⍵ ⋄ {∨/(⊂⍵)(≡plain)¨v}¨⍺}
place←{v←⍺ ⋄ {⎕IO++/∧\~(⊂⍵)(≡plain)¨v}¨⍵}
∇r←x(f loop)y;i
:If (1=×/⍴x)∧(1≠×/⍴y)∨(≢⍴x)<≢⍴y
    x←(⍴y)⍴x
:ElseIf 1=×/⍴y
    y←(⍴x)⍴y
:EndIf
⎕SIGNAL(((⍴x)≢⍴y)∨0∊⍴y)/no_loop
r←(×/⍴y)⍴0
:For i :In ⍳⍴r
    r[i]←⊂(i⊃,x)f i⊃,y
:EndFor
r←(⍴y)⍴r
∇
no_loop←999 ⋄ ws_full←1
answered←0

⍝ An error's number, or the value with its type and prototype. ⌈ ⌊ and | leave floats what they are among decimals.
answer←{0::⎕EN ⋄ r←⍺ ⍺⍺ ⍵ ⋄ r(645@(=∘1287)⎕DR r)(0⍴⊂r)}
same←{⎕CT←⎕DCT←1E¯11 ⋄ ⍺≡⍵} ⍝ sums may be taken in another order
⍝ Without items a primitive knows what it would give; another function runs on fill items, and may fail.
hollow←{0=≢,⍵:1 ⋄ 2>|≡⍵:0 ⋄ ∨/∇¨,⍵}
fails_on_fills←{short long←⍺ ⋄ (0=≡long)∧((long≡11)∨0≠≡short)∧hollow short ⍵}
compare←{
    f←⍺⍺ ⋄ g←⍵⍵ ⋄ name←⍵
    _←{
        x y source←⍵
        short long←(x(f answer)y)(x(g answer)y)
        answered+←0≠≡short
        short same long:0
        (short≡ws_full)∨(⊂long)∊ws_full no_loop:0
        short long fails_on_fills x y:0
        ⎕←300↑∊⍕¨name source short long ⋄ 0
    }¨data
}
"""


class Comparisons:
    """The lines of a script, to follow PRELUDE."""
    DATA, FUNCTIONS = 30, 30

    def __init__(self, seed):
        self.seed, self.random = seed, random.Random(seed)
        self.pool = self.random.choice(POOLS)

    def vector(self):
        if self.random.random() < 0.3:
            self.pool = self.random.choice(POOLS)
        length = self.random.choice(LENGTHS)
        return "(%d⍴%s)" % (length, " ".join(self.random.choices(self.pool, k=max(1, min(length, 5)))))

    def array(self):
        form = self.random.random()
        if form < 0.35:
            return self.vector()
        if form < 0.6:
            return "(%s)" % "".join(self.vector() for _ in range(3))
        if form < 0.8:
            return self.random.choice(self.pool)
        return "(%s⍴%s)" % (self.random.choice(SHAPES), self.vector())

    def pair(self):
        choices = {"F": FUNCTIONS, "G": FUNCTIONS, **SELECTIONS}
        chosen = {letter: self.random.choice(texts) for letter, texts in choices.items()}
        return (re.sub("[FGST]", lambda found: chosen[found[0]], text) for text in self.random.choice(PAIRS))

    def lines(self):
        yield "⎕IO ⎕CT ⎕FR ⎕ML ⎕DIV←1 1E¯14 645 1 0 ⋄ data←⍬"
        yield self.random.choice(SETTINGS)
        for _ in range(self.DATA):
            source = f"{self.array()} {self.array()}"
            yield "data,←⊂%s '%s'" % (source, source.replace("'", "''"))
        yield self.random.choice(SETTINGS)
        for _ in range(self.FUNCTIONS):
            short, long = self.pair()
            if not EXCEPTIONS.search(short):
                yield "{%s}compare{%s}'%d: %s'" % (short, long, self.seed, short.replace("'", "''"))
