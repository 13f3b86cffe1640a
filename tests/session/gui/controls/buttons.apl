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
⍝ A click changes the State before Select is raised. A release elsewhere, or one that is refused, does nothing.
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
⍝ Tab enters a run of radio buttons at the one that is on, and passes over what is hidden or inactive.
      1 ⎕NQ'f' 'GotFocus' ⋄ Stop¨6⍴⊂,⊂'HT'
 #.f.e  #.f.c  #.f.g.r2  #.f.ok  #.f.no  #.f.e 
      Stop¨5⍴⊂'' 9 9 1
 #.f.no  #.f.ok  #.f.g.r2  #.f.c  #.f.e 
      f.c.Visible←0 ⋄ f.g.Active←0 ⋄ Stop¨3⍴⊂,⊂'HT' ⋄ f.c.Visible←f.g.Active←1
 #.f.ok  #.f.no  #.f.e 
⍝ Arrows stay among siblings, and choose the radio button that they come to.
      1 ⎕NQ'f.g.r2' 'GotFocus' ⋄ Key⊂'DC' ⋄ Key⊂'DC' ⋄ f.g.(r1 r2 r3).State
 f.g.r3  Select 
 f.g.r1  Select 
1 0 0
⍝ Mnemonics: a plain letter counts where it cannot be typed, else it needs Alt. A Label and a Group pass the focus on.
      Key'h' ⋄ f.c.State
 f.c  Select 
0
      Key'N' ⋄ Focus
#.f.e
      Key'h' ⋄ f.e.Text
h
      Key's' 115 83 4 ⋄ Focus
#.f.g.r1
⍝ Enter presses the Default button, or the push button that has the focus; Escape the Cancel button; a blank any.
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
⍝ The arrow of a split button.
      'f.s'⎕WC'Button' 'More'(0 0)(30 100)('Style' 'Split')on('Event' 'DropDown' 'Log')
      1 ⎕NQ'f.s' 'MouseDown' 10 95 1 0 ⋄ 1 ⎕NQ'f.s' 'MouseUp' 10 95 1 0 ⋄ Run
 f.s  DropDown 
⍝ Ctrl+Tab goes round the documents of an MDIClient. One without a Default button uses that of its frame.
      'm'⎕WC'Form' ⋄ 'm.c'⎕WC'MDIClient' ⋄ 'm.ok'⎕WC'Button'('Default' 1)on ⋄ {('m.c.',⍵)⎕WC'SubForm'}¨'abd' ⋄ Run
      1 ⎕NQ'm.c.b' 'GotFocus' ⋄ {_←1 ⎕NQ Focus 22 '' 9 9 ⍵ ⋄ Focus}¨2 2 3
 #.m.c.d  #.m.c.a  #.m.c.d 
      1 ⎕NQ Focus 22 'ER' ⋄ ⎕NQ'm' 'Close' ⋄ ⎕DQ'm'
 m.ok  Select 
⍝ A callback may wait for a form of its own; afterwards the focus is where it was.
      _←⎕FX'Ask m;d' '''d''⎕WC''Form'' ⋄ ''d.b''⎕WC''Button''(''Cancel'' 1)(''Event'' 30 1)' '⎕NQ''d'' 22 ''EP'' ⋄ ⊢⎕DQ''d'''
      f.c.onSelect←'Ask' ⋄ Click'f.c' ⋄ Focus
 d.b  30
#.f.c
⍝ What the desktop does meanwhile doesn't end a press that a program plays.
      f.c.onSelect←'Ask' ⋄ Click'f.c' ⋄ 1 ⎕NQ'f.no' 'MouseDown' 5 5 1 0 ⋄ _←⎕DL 0.1 ⋄ 1 ⎕NQ'f.no' 'MouseUp' 5 5 1 0 ⋄ Run
 d.b  30
 f.no  Select 
⍝ A callback may destroy its button, or the form.
      _←⎕FX'Gone m' '⎕EX''f.ok''' ⋄ f.ok.onSelect←'Gone' ⋄ Click'f.ok' ⋄ ⎕NC'f.ok'
0
      'f.e'⎕WS'Event' 'LostFocus' '⍎⎕EX''#.f''' ⋄ 1 ⎕NQ'f.e' 'GotFocus' ⋄ Key⊂'HT' ⋄ ⎕NC'f'
0
