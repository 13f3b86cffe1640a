⍝ Edit: its text and selection, keys, and the events of the focus.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.e'⎕WC'Edit' 'hello'('SelText' 2 4) ⋄ 'f.b'⎕WC'Button'
      f.e.(Text SelText Changed)
      'f.e'Type'X' 'RL' '⍳' 'LC' 'DB' 'ER' ⋄ f.e.(Text SelText Changed)
      f.e.Text←,'a' ⋄ (⍴⍴f.e.Text),f.e.Changed
      f.e.Text←'abc' ⋄ f.e.SelText←0 99 ⋄ f.e.SelText
      f.e.Text←'ab' 'cd'
      f.e.SelText←(1 1)(1 2)
      f.e.ReadOnly←1 ⋄ 'f.e'Type'z' ⋄ f.e.ReadOnly←0 ⋄ f.e.Text
      1 ⎕NQ'f.e' 'KeyPress' 'XY'
⍝ Lines read back in the form that they were given in. Enter makes one only with Ctrl or WantsReturn.
      'f.m'⎕WC'Edit'('one' 'two' 'three')('Style' 'Multi') ⋄ f.m.SelText←(1 3)(99 2) ⋄ f.m.SelText
      'f.m'Type'-' 'ER' ⋄ 1 ⎕NQ'f.m' 'KeyPress' '' 13 13 2 ⋄ ≢¨f.m.Text
      f.m.Text←2 2⍴'abcd' ⋄ f.m.Text
      'f.m'⎕WC'Edit'('Style' 'Multi')('WantsReturn' 1) ⋄ 'f.m'Type'a' 'ER' 'b' ⋄ ≢f.m.Text
⍝ A callback may change a key or refuse it. One that doesn't fit is a KeyError.
      _←⎕FX'm←Upper m' 'm[3]←1 ⎕C m[3]' ⋄ f.e.(Text MaxLength)←'' 2 ⋄ f.e.onKeyPress←'Upper' ⋄ f.e.onKeyError←'Log'
      'f.e'Type'abc' ⋄ f.e.Text
      f.e.onKeyPress←'No' ⋄ 'f.e'Type⊂'DB' ⋄ f.e.Text
⍝ Change comes once, before LostFocus, and only for the user's changes. Refused, it comes again.
      'f.e'⎕WC'Edit' ⋄ Go'f.e' ⋄ 'f.e'⎕WS'Event'('Change' 'LostFocus')'Log' ⋄ f.b.onGotFocus←'Log'
      'f.e'Type'a' ⋄ Go'f.b' ⋄ f.e.Changed
      f.b.onGotFocus←0 ⋄ Go'f.e' ⋄ f.e.Text←'ours' ⋄ Go'f.b'
      f.e.onLostFocus←0 ⋄ f.e.onChange←'No' ⋄ Go'f.e' ⋄ 'f.e'Type'a' ⋄ Go'f.b' ⋄ Go'f.e' ⋄ Go'f.b' ⋄ f.e.Changed
⍝ A refused LostFocus brings the focus back.
      f.e.onChange←0 ⋄ Go'f.e' ⋄ f.e.onLostFocus←'No' ⋄ Go'f.b' ⋄ ⊢2 ⎕NQ'.' 'GetFocus'
⍝ What was typed comes back with the workspace.
      'f.e'⎕WC'Edit' ⋄ 'f.e'Type'k' 'e' 'p' 't' 'Lc' ⋄ 'f.d'⎕WC'Edit'('FieldType' 'Date')('Value' 1) ⋄ {}0 ⎕SAVE'typed'
      ⎕LOAD'typed'
      f.e.(Text SelText),f.d.(Text Value),f.m.Text
