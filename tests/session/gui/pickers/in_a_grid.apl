⍝ Spinner, DateTimePicker, ColorButton and ComboEx as the inputs of cells.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'e Click at' '1 ⎕NQ e ''MouseDown'',at,1 0 ⋄ 1 ⎕NQ e ''MouseUp'',at,1 0 ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Size' 400 600)('Coord' 'Pixel')('Event' 999 1)
      'f.g'⎕WC'Grid'(2 5⍴5 'two' 45322(255 0 0)'b' 'none' 'four' 'never' 'x' 7)('CellTypes'(2 5⍴⍳5))('ShowInput' 1)
      'f.g.n'⎕WC'Spinner'('Limits' 1 9) ⋄ 'f.g.i'⎕WC'Spinner'('one' 'two' 'three') ⋄ 'f.g.d'⎕WC'DateTimePicker'
      'f.g.c'⎕WC'ColorButton' ⋄ 'f.x'⎕WC'ComboEx'(,¨'abc') ⋄ f.g.Input←f.g.(n i d c),f.x
      'f.g'⎕WS('Event'('CellChanged' 'CellError')'Log')('InputMode' 'AlwaysInCell') ⋄ Go'f.g'
⍝ Going through them changes nothing, whatever the cells hold.
      (9⍴f.g.Input)Type¨⊂⊂'HT' ⋄ f.g.CurCell
2 5
⍝ A cell without a date doesn't show that of the cell before.
      f.g.CurCell←1 3 ⋄ f.g.CurCell←2 3 ⋄ ≢f.g.d.DateTime
0
      f.g.CurCell←1 1 ⋄ f.g.n Type'UC' 'HT'
 f.g  CellChanged  1 1 6
      f.g.i.Text ⋄ f.g.i Type'UC' 'HT'
two
 f.g  CellChanged  1 2  three 
      f.g.d.DateTime ⋄ f.g.d Type'DC' 'HT'
45322 0 0 0
 f.g  CellChanged  1 3  45350 0 0 0 
      f.g.c.CurrentColor ⋄ f.g.c Type' ' 'RC' 'ER' 'HT'
255 0 0
 f.g  CellChanged  1 4  0 255 0 
      f.x.Text ⋄ f.x Type'DC' 'HT'
b
 f.g  CellChanged  1 5  c 
      f.g.Values[1;]
6  three  45350 0 0 0  0 255 0  c 
⍝ A number beyond the limits is refused; Escape takes a change back.
      f.g.CurCell←1 1 ⋄ f.g.n Type'4' '2' 'HT'
 f.g  CellError  1 1  42  f.g  1 2
      f.g.n Type'EP' 'UC' 'EP' 'HT' ⋄ ⊃f.g.Values
6
