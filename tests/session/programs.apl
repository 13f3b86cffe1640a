⍝ stress every 1000
⍝ Three programs that run long enough to become hot. Their answers were computed by other means.
      _←⎕FX'r←Rnd n' 's←2147483647|s×16807' 'r←n|⌊s÷65536'
⍝ A parser: arithmetic is read by recursive descent. Each function gives a value and the tokens that remain.
      _←⎕FX'r←Make d;op;a;b' ':If d=0 ⋄ :OrIf 0=Rnd 4' 'r←⍕Rnd 100 ⋄ :Return' ':EndIf' 'op←''+-*''[1+Rnd 3] ⋄ a←Make d-1 ⋄ b←Make d-1 ⋄ r←a,op,b' ':If Rnd 2 ⋄ r←''('',r,'')'' ⋄ :EndIf'
      Tokens←{d←⍵∊⎕D ⋄ (1,1↓(~d)∨d>¯1↓0,d)⊂⍵}
      Atom←{t←⊃⍵ ⋄ t≡,'(':{(v r)←⍵ ⋄ v(1↓r)}Sum 1↓⍵ ⋄ (⍎t)(1↓⍵)}
      Product←{{(v r)←⍵ ⋄ (,'*')≢⊃r:v r ⋄ (w q)←Atom 1↓r ⋄ ∇(v×w)q}Atom ⍵}
      Sum←{{(v r)←⍵ ⋄ ~(⊃⊃r)∊'+-':v r ⋄ (w q)←Product 1↓r ⋄ '+'=⊃⊃r:∇(v+w)q ⋄ ∇(v-w)q}Product ⍵}
      s←7 ⋄ texts←Make¨300⍴4
      ⊃texts
(55*(30-37)-(96-73)+((94+21*97)+87))
      ≢∊texts
7991
      values←{⊃Sum Tokens ⍵}¨texts
      6↑values
1810 62 63 65 61 6193
      +/1000003|values
91276151
⍝ A simulation: customers of a bank with three counters.
      _←⎕FX'r←Bank n;i;k;start;free;waits;served;t' 't←0 ⋄ free←served←0 0 0 ⋄ waits←⍬' ':For i :In ⍳n' 't+←Rnd 10 ⋄ k←free⍳⌊/free ⋄ start←t⌈free[k]' 'waits,←start-t ⋄ free[k]←start+5+Rnd 17 ⋄ served[k]+←1' ':EndFor' 'r←t free served(+/waits)(⌈/waits)(+/0=waits)s'
      s←42 ⋄ Bank 2000
8997  9017 9012 9031  674 663 663  85556 124 213 722974724
⍝ Statistics of a text: its most frequent words and pairs of words, lengths, letters, and words that stand there once.
      s←5 ⋄ syllables←'ka' 'to' 'mi' 're' 'so' 'lu' 'ne'
      words←{n←1+Rnd 3 ⋄ ⊃,/{syllables[1+Rnd 7]}¨⍳n}¨⍳1500
      ≢∪words
318
      Frequent←{t←{⍺(≢⍵)}⌸⍵ ⋄ t←t[⍋t[;1];] ⋄ t[⍒t[;2];]}
      5↑Frequent words
   lu    87
   so    84
   re    74
   ne    71
   mi    70
      3↑Frequent 2,/⊂¨words
    lu    ka     8
    re    lu     8
    ka    re     6
      {⍵[⍋⍵;]}{⍺,≢⍵}⌸≢¨words
1 507
2 489
3 504
      ⍉{⍵[⍋⍵[;1];]}{⍺,≢⍵}⌸∊words
  a   e   i   k   l   m   n   o   r   s   t   u
434 889 408 434 422 408 437 844 452 419 425 422
      +/1={≢⍵}⌸words
113
