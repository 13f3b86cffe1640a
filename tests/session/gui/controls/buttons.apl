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
⍝ A click changes the State before Select is raised. A release elsewhere, or one that is refused, does nothing.
      Click'f.c' ⋄ f.c.State
      Click'f.g.r3' ⋄ f.g.(r1 r2 r3).State
      f.g.r2.State←1 ⋄ f.g.(r1 r2 r3).State
      1 ⎕NQ'f.c' 'MouseDown' 5 5 1 0 ⋄ 1 ⎕NQ'f.c' 'MouseUp' 500 5 1 0 ⋄ Run ⋄ f.c.State
      f.c.ReadOnly←1 ⋄ Click'f.c' ⋄ f.c.ReadOnly←0 ⋄ f.c.State
⍝ Tab enters a run of radio buttons at the one that is on, and passes over what is hidden or inactive.
      1 ⎕NQ'f' 'GotFocus' ⋄ Stop¨6⍴⊂,⊂'HT'
      Stop¨5⍴⊂'' 9 9 1
      f.c.Visible←0 ⋄ f.g.Active←0 ⋄ Stop¨3⍴⊂,⊂'HT' ⋄ f.c.Visible←f.g.Active←1
⍝ Arrows stay among siblings, and choose the radio button that they come to.
      1 ⎕NQ'f.g.r2' 'GotFocus' ⋄ Key⊂'DC' ⋄ Key⊂'DC' ⋄ f.g.(r1 r2 r3).State
⍝ Mnemonics: a plain letter counts where it cannot be typed, else it needs Alt. A Label and a Group pass the focus on.
      Key'h' ⋄ f.c.State
      Key'N' ⋄ Focus
      Key'h' ⋄ f.e.Text
      Key's' 115 83 4 ⋄ Focus
⍝ Enter presses the Default button, or the push button that has the focus; Escape the Cancel button; a blank any.
      Key⊂'ER'
      Key⊂'EP'
      Key' '
      1 ⎕NQ'f.no' 'GotFocus' ⋄ Key⊂'ER'
      1 ⎕NQ'f.e' 'GotFocus' ⋄ f.ok.Active←0 ⋄ Key⊂'ER' ⋄ f.ok.Active←1
      f.no.Default←1 ⋄ f.c.Default←1 ⋄ f.(ok no c).Default
      f.no.Style←'Check' ⋄ Key⊂'ER' ⋄ Click'f.no' ⋄ f.no.(Default Cancel State)
⍝ The arrow of a split button.
      'f.s'⎕WC'Button' 'More'(0 0)(30 100)('Style' 'Split')on('Event' 'DropDown' 'Log')
      1 ⎕NQ'f.s' 'MouseDown' 10 95 1 0 ⋄ 1 ⎕NQ'f.s' 'MouseUp' 10 95 1 0 ⋄ Run
⍝ A callback may destroy its button, or the form.
      _←⎕FX'Gone m' '⎕EX''f.ok''' ⋄ f.ok.onSelect←'Gone' ⋄ Click'f.ok' ⋄ ⎕NC'f.ok'
      'f.e'⎕WS'Event' 'LostFocus' '⍎⎕EX''#.f''' ⋄ 1 ⎕NQ'f.e' 'GotFocus' ⋄ Key⊂'HT' ⋄ ⎕NC'f'
