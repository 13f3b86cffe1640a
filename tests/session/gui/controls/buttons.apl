⍝ Buttons, and the keys that a form keeps for itself. `Key` and `Click` act as the user would; `Run` runs what waits.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'Key k' '1 ⎕NQ (Focus ''KeyPress''),k ⋄ Run'
      _←⎕FX'r←Focus' 'r←2 ⎕NQ ''.'' ''GetFocus'''
      _←⎕FX'r←Stop k' 'Key k ⋄ r←Focus'
      _←⎕FX'Click b' '1 ⎕NQ b ''MouseDown'' 5 5 1 0 ⋄ 1 ⎕NQ b ''MouseUp'' 5 5 1 0 ⋄ Run'
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400)('Event' 999 1)
      on←'Event' 'Select' 'Log'
      'f.l'⎕WC'Label' '&Name' ⋄ 'f.e'⎕WC'Edit' ⋄ 'f.c'⎕WC'Button' 'C&heck && see'('Style' 'Check')on
      'f.g'⎕WC'Group' '&Size' ⋄ {('f.g.r',⍵)⎕WC'Button'⍵('Style' 'Radio')('State'(⍵='2'))on}¨'123'
      'f.ok'⎕WC'Button' 'OK'('Default' 1)on ⋄ 'f.no'⎕WC'Button' 'Cancel'('Cancel' 1)on
      f.ok.(Style State Default Cancel Justify)
 Push  0 1 0  None 
      Click'f.c' ⋄ f.c.State
 f.c  Select 
1
      Click'f.g.r3' ⋄ f.g.(r1 r2 r3).State
 f.g.r3  Select 
0 0 1
      f.g.r2.State←1 ⋄ f.g.(r1 r2 r3).State
0 1 0
      1 ⎕NQ'f.c' 'MouseDown' 5 5 1 0 ⋄ 1 ⎕NQ'f.c' 'MouseUp' 500 5 1 0 ⋄ Run ⋄ f.c.State
1
      f.c.ReadOnly←1 ⋄ Click'f.c' ⋄ f.c.ReadOnly←0 ⋄ f.c.State
 f.c  Select 
1
      1 ⎕NQ'f' 'GotFocus' ⋄ Stop¨6⍴⊂,⊂'HT'
 #.f.e  #.f.c  #.f.g.r2  #.f.ok  #.f.no  #.f.e 
      Stop¨5⍴⊂'' 9 9 1
 #.f.no  #.f.ok  #.f.g.r2  #.f.c  #.f.e 
      f.c.Visible←0 ⋄ f.g.Active←0 ⋄ Stop¨3⍴⊂,⊂'HT' ⋄ f.c.Visible←f.g.Active←1
 #.f.ok  #.f.no  #.f.e 
      1 ⎕NQ'f.g.r2' 'GotFocus' ⋄ Key⊂'DC' ⋄ Key⊂'DC' ⋄ f.g.(r1 r2 r3).State
 f.g.r3  Select 
 f.g.r1  Select 
1 0 0
      Key'h' ⋄ f.c.State
 f.c  Select 
0
      Key'N' ⋄ Focus
#.f.e
      Key'h' ⋄ f.e.Text
h
      Key's' 115 83 4 ⋄ Focus
#.f.g.r1
      Key⊂'ER'
 f.ok  Select 
      Key⊂'EP'
 f.no  Select 
      Key' '
 f.g.r1  Select 
      1 ⎕NQ'f.no' 'GotFocus' ⋄ Key⊂'ER'
 f.no  Select 
      1 ⎕NQ'f.e' 'GotFocus' ⋄ f.ok.Active←0 ⋄ Key⊂'ER' ⋄ f.ok.Active←1
      f.no.Default←1 ⋄ f.c.Default←1 ⋄ f.(ok no c).Default
0 1 0
      f.no.Style←'Check' ⋄ Key⊂'ER' ⋄ Click'f.no' ⋄ f.no.(Default Cancel State)
 f.no  Select 
0 0 1
      'f.s'⎕WC'Button' 'More'(0 0)(30 100)('Style' 'Split')on('Event' 'DropDown' 'Log')
      1 ⎕NQ'f.s' 'MouseDown' 10 95 1 0 ⋄ 1 ⎕NQ'f.s' 'MouseUp' 10 95 1 0 ⋄ Run
 f.s  DropDown 
      _←⎕FX'Gone m' '⎕EX''f.ok''' ⋄ f.ok.onSelect←'Gone' ⋄ Click'f.ok' ⋄ ⎕NC'f.ok'
0
      'f.e'⎕WS'Event' 'LostFocus' '⍎⎕EX''#.f''' ⋄ 1 ⎕NQ'f.e' 'GotFocus' ⋄ Key⊂'HT' ⋄ ⎕NC'f'
0
