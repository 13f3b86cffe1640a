⍝ Edit: its text and selection, keys, and the events of the focus.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.e'⎕WC'Edit' 'hello'('SelText' 2 4) ⋄ 'f.b'⎕WC'Button'
      f.e.(Text SelText Changed)
 hello  2 4  0
      'f.e'Type'X' 'RL' '⍳' 'LC' 'DB' 'ER' ⋄ f.e.(Text SelText Changed)
 hXl⍳  4 4  1
      f.e.Text←,'a' ⋄ (⍴⍴f.e.Text),f.e.Changed
0 0
      f.e.Text←'abc' ⋄ f.e.SelText←0 99 ⋄ f.e.SelText
1 4
      f.e.Text←'ab' 'cd'
DOMAIN ERROR
»      f.e.Text←'ab' 'cd'
»              ∧
      f.e.SelText←(1 1)(1 2)
DOMAIN ERROR
»      f.e.SelText←(1 1)(1 2)
»                 ∧
      f.e.ReadOnly←1 ⋄ 'f.e'Type'z' ⋄ f.e.ReadOnly←0 ⋄ f.e.Text
abc
      1 ⎕NQ'f.e' 'KeyPress' 'XY'
KEY CODE UNRECOGNISED
»      1 ⎕NQ'f.e' 'KeyPress' 'XY'
»        ∧
⍝ Lines read back in the form that they were given in. Enter makes one only with Ctrl or WantsReturn.
      'f.m'⎕WC'Edit'('one' 'two' 'three')('Style' 'Multi') ⋄ f.m.SelText←(1 3)(99 2) ⋄ f.m.SelText
 1 3  3 2 
      'f.m'Type'-' 'ER' ⋄ 1 ⎕NQ'f.m' 'KeyPress' '' 13 13 2 ⋄ ≢¨f.m.Text
3 4
      f.m.Text←2 2⍴'abcd' ⋄ f.m.Text
ab
cd
      'f.m'⎕WC'Edit'('Style' 'Multi')('WantsReturn' 1) ⋄ 'f.m'Type'a' 'ER' 'b' ⋄ ≢f.m.Text
2
⍝ A callback may change a key or refuse it. One that doesn't fit is a KeyError.
      _←⎕FX'm←Upper m' 'm[3]←1 ⎕C m[3]' ⋄ f.e.(Text MaxLength)←'' 2 ⋄ f.e.onKeyPress←'Upper' ⋄ f.e.onKeyError←'Log'
      'f.e'Type'abc' ⋄ f.e.Text
 #.f.e  KeyError C 67 0 0
AB
      f.e.onKeyPress←'No' ⋄ 'f.e'Type⊂'DB' ⋄ f.e.Text
 #.f.e  KeyPress  DB 
AB
⍝ Change comes once, before LostFocus, and only for the user's changes. Refused, it comes again.
      'f.e'⎕WC'Edit' ⋄ Go'f.e' ⋄ 'f.e'⎕WS'Event'('Change' 'LostFocus')'Log' ⋄ f.b.onGotFocus←'Log'
      'f.e'Type'a' ⋄ Go'f.b' ⋄ f.e.Changed
 #.f.b  GotFocus 
 f.e  Change  f.b 
 f.e  LostFocus  f.b 
 #.f.b  GotFocus  #.f.e 
0
      f.b.onGotFocus←0 ⋄ Go'f.e' ⋄ f.e.Text←'ours' ⋄ Go'f.b'
 f.e  LostFocus  f.b 
      f.e.onLostFocus←0 ⋄ f.e.onChange←'No' ⋄ Go'f.e' ⋄ 'f.e'Type'a' ⋄ Go'f.b' ⋄ Go'f.e' ⋄ Go'f.b' ⋄ f.e.Changed
 #.f.e  Change  #.f.b 
 #.f.e  Change  #.f.b 
1
⍝ A refused LostFocus brings the focus back.
      f.e.onChange←0 ⋄ Go'f.e' ⋄ f.e.onLostFocus←'No' ⋄ Go'f.b' ⋄ ⊢2 ⎕NQ'.' 'GetFocus'
 #.f.e  LostFocus  #.f.b 
#.f.e
⍝ What was typed comes back with the workspace.
      'f.e'⎕WC'Edit' ⋄ 'f.e'Type'k' 'e' 'p' 't' 'Lc' ⋄ 'f.d'⎕WC'Edit'('FieldType' 'Date')('Value' 1) ⋄ {}0 ⎕SAVE'typed'
      ⎕LOAD'typed'
      f.e.(Text SelText),f.d.(Text Value),f.m.Text
 kept  4 5  01/01/1900  1  a  b 
