⍝ In an isolate f& answers a future. It is stored and moved about without waiting, and waited for where it is used.
      iso←⎕NS'' ⋄ iso.later←{⍺⍺&⍵} ⋄ later←iso.later ⋄ 1(700⌶)iso ⋄ 700⌶iso
0
1
      f←{⍵×⊃⎕TGET 1}later 6 ⋄ both←f 5 ⋄ deep←⌽(1 f)f ⋄ ⍴deep
2
      702⌶'both' ⋄ 0(702⌶)'f'
  [Null]  5  0 5   [Null]  [Null]  
0 0 0
      ⎕TPUT 2 ⋄ 7 ⎕TPUT 1 ⋄ f+1
43
      both ⋄ ∊deep ⋄ 702⌶'both'
42 5
42 1 42
 42 5  5 5   [Null]  [Null]  
      +/{×⍨later ⍵}¨⍳20 ⋄ {{r←⍵+1}later ⍵}later 1
2870
2
⍝ Several threads may wait for one.
      f←{⊃⎕TGET ⍵}later 3 ⋄ waiting←{⍵+f}&¨10 20 ⋄ _←{4 ⎕TPUT 3}&0 ⋄ ⎕TSYNC waiting
14 24
⍝ A failure shows where the value is used, each time; the traps of whoever started it don't see it.
      f←{0::'trapped' ⋄ {1÷⍵}later ⍵}0
      f+1
FUTURE ERROR: DOMAIN ERROR:       f←{0::'trapped' ⋄ {1÷⍵}later ⍵}0
»      f+1
»       ∧
      {86::⎕DMX.Message ⋄ -f}0 ⋄ 2⊃702⌶'f' ⋄ ⎕SI
DOMAIN ERROR:       f←{0::'trapped' ⋄ {1÷⍵}later ⍵}0
3

      _←⎕FX,⊂'nothing y' ⋄ f←nothing later 0
      -f
VALUE ERROR: Future has no value
»      -f
»      ∧
      _←⎕FX'r←leaves y' ':Trap 0 ⋄ ÷0 ⋄ :EndTrap' '→' ⋄ f←leaves later 0 ⍝ not the error of long ago
      -f
VALUE ERROR: Future has no value
»      -f
»      ∧
      f←{⎕TGET ⍵}later 9 ⋄ _←{⎕TKILL ⎕TNUMS~0 ⎕TID}&0 ⋄ -f
FUTURE ERROR: Future has no value
»      f←{⎕TGET ⍵}later 9 ⋄ _←{⎕TKILL ⎕TNUMS~0 ⎕TID}&0 ⋄ -f
»                                                        ∧
      {0::⎕EN ⋄ ⍎⍵}¨'702⌶''later''' '702⌶1' '2(700⌶)iso' '700⌶1'
11 11 11 11
⍝ They are saved with their values.
      f←⍳later 3 ⋄ both←f f ⋄ +/f ⋄ _←0 ⎕SAVE'kept'
6
      )CLEAR
clear ws
      ⎕LOAD'kept'
      +/¨both
6 6
⍝ The names behind an isolate's dot are answered by two of its functions.
      there←⎕NS'' ⋄ there.v←1 2 3 ⋄ there.add←{⍺←100 ⋄ ⍺+⍵} ⋄ _←there.⎕FX'r←now' 'r←''noon'''
      iso←⎕NS'' ⋄ _←1(700⌶)iso
      iso.v
DOMAIN ERROR: isolate function iSyntax does not exist or is not valid
»      iso.v
»          ∧
      _←iso.⎕FX,⊂'iSyntax←{⍵≡''now'':3 32 ⋄ 3=#.there.⎕NC ⍵:3 60 ⋄ 2 0}'
      _←iso.⎕FX'r←{a}iEvaluate y' '#.asked←y' ':If 3=≢y ⋄ r←#.there⍎⊃y' ':ElseIf 2=2⊃y ⋄ #.there⍎(⊃y),''←#.asked⊃⍨4''' ':ElseIf 0=⎕NC''a'' ⋄ r←(#.there⍎⊃y)&4⊃y' ':Else ⋄ r←a(#.there⍎⊃y)&4⊃y ⋄ :End'
      iso.v ⋄ asked ⋄ iso.v[2] ⋄ 1+iso.now≡'noon' ⋄ asked
1 2 3
 v  2 0
2
2
 now  3 32
      iso.add 1 2 ⋄ asked ⋄ 5 iso.add¨1 2 ⋄ g←iso.add ⋄ g g 1 ⋄ (iso iso).v
101 102
 add  3 60  1 2 
6 7
201
 1 2 3  1 2 3 
      1+iso.w←7 ⋄ asked ⋄ there.w ⋄ iso.⎕NL-2 ⋄ (iso.w iso.v)←8 9 ⋄ there.(w v)
8
 w  2 0 7
7
8 9
      iso.w+←1 ⋄ there.w
9
      iso.w←⍳3 ⋄ iso.w[2]←0 ⋄ there.w
1 0 3
      (1↑iso.w)←5 ⋄ there.w ⋄ (⊃⌽iso.w)←6 ⋄ there.w
5 0 3
5 0 6
      iso.w←{⍵}
SYNTAX ERROR: invalid assignment into an isolate
»      iso.w←{⍵}
»          ∧
      _←iso.⎕FX,⊂'iSyntax←{#.told}' ⋄ {0::⎕EN ⋄ #.told←⍵ ⋄ iso.v}¨'ab'(2 0 0)(4 0)
11 5 11
⍝ System names wait for them.
      there←⎕NS'' ⋄ there.later←{⍺⍺&⍵} ⋄ soon←there.later ⋄ _←1(700⌶)there ⋄ ⎕PP←⊢soon 5 ⋄ ⎕←⍳soon 2 ⋄ ⎕PP
1 2
5
⍝ So do operators for their operands and for what these answer.
      0@(⍳soon 2)⊢⍳4 ⋄ (⍳soon 2)@3 4⊢⍳4 ⋄ -⍣(⊢soon 3)⊢1 ⋄ 0@{⌽soon 0 1}3 4 ⋄ {⍵+1}⍣{⊢soon 1}1
0 0 3 4
1 2 1 2
¯1
0 4
2
⍝ And assignments for the items of a value, or of the variable that they change a part of.
      a b←⍳soon 2 ⋄ b ⋄ (a(b c))←1(⍳soon 2) ⋄ c ⋄ x←3⍴0 ⋄ x[2 3]←⍳soon 2 ⋄ x,←⍳soon 2 ⋄ x
2
2
0 1 2 1 2
      x←⍳soon 3 ⋄ x[1]+←8 ⋄ x ⋄ x←{⍳soon ⍵}¨2 3 ⋄ (⊃¨x)←0 ⋄ x ⋄ x←{⍳soon ⍵}¨2 3 ⋄ x[⊂2 3]←0 ⋄ x
9 2 3
 0 2  0 2 3 
 1 2  1 2 0 
⍝ One item takes a future without waiting, neither for it nor for its neighbours.
      x←2⍴0 ⋄ x[1]←{⊃⎕TGET ⍵}soon 1 ⋄ x[2]←{⊃⎕TGET ⍵}soon 2 ⋄ 2⊃702⌶'x' ⋄ 7 ⎕TPUT 1 ⋄ 8 ⎕TPUT 2 ⋄ x+0
0 0
7 8
