⍝ ColorButton, ButtonEdit and ComboEx.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'e Click at' '1 ⎕NQ e ''MouseDown'',at,1 0 ⋄ 1 ⎕NQ e ''MouseUp'',at,1 0 ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Size' 400 600)('Coord' 'Pixel')('Event' 999 1)
      'f.c'⎕WC'ColorButton'('Posn' 10 10)('Size' 24 60) ⋄ f.c.(CurrentColor(⍴DefaultColors)(⍴CustomColors))
 0 0 0  4 4  1 16 
      f.c.DefaultColors[1;]
 0 0 0  255 255 255  255 0 0  0 255 0 
      'f.c'⎕WS'Event'('DropDown' 'ColorChange')'Log' ⋄ 'f.c'Click 5 5 ⋄ 'f.c'Type'UC' 'RC' 'DC' 'ER' ⋄ f.c.CurrentColor
 f.c  DropDown 
 f.c  ColorChange  255 255 0 
255 255 0
      f.c.(onDropDown onColorChange)←0 'No' ⋄ 'f.c'Type' ' 'LC' 'ER' ⋄ f.c.CurrentColor
 #.f.c  ColorChange  0 0 255 
255 255 0
      'f.c'Type' ' 'LC' 'EP' ⋄ f.c.onColorChange←0 ⋄ 1 ⎕NQ f.c'ColorChange'(1 2 3) ⋄ f.c.CurrentColor
1 2 3
⍝ DropDown comes in time to change the palette.
      _←⎕FX'Greys m' 'f.c.DefaultColors←3 2⍴3/¨⍳6' ⋄ f.c.onDropDown←'Greys' ⋄ 'f.c'Type' ' 'DC' 'DC' 'ER' ⋄ f.c.CurrentColor
3 3 3
      f.c.CustomColors←1 17⍴⊂0 0 0
LENGTH ERROR: Invalid CustomColors value
»      f.c.CustomColors←1 17⍴⊂0 0 0
»                      ∧
⍝ A ButtonEdit is an Edit whose button, and Alt+Down, raise DropDown.
      'f.e'⎕WC'ButtonEdit' '12'(50 10)(24 120)('FieldType' 'Numeric')('Event' 'DropDown' 'Log') ⋄ f.e.(Value Style Transparent)
12  FlatButtons  1
      'f.e'Type'RL' 'x' '3' ⋄ f.e.(Text SelText Changed)
 123  4 4  1
      'f.e'Click 10 20 ⋄ 'f.e'Click 10 110 ⋄ 1 ⎕NQ f.e'KeyPress' '' 0 40 4 ⋄ Run
 f.e  DropDown 
 f.e  DropDown 
      1 ⎕NQ f.e'MouseDown' 10 110 1 0 ⋄ 1 ⎕NQ f.e'MouseUp' 10 20 1 0 ⋄ Run
      'f.l'⎕WC'ButtonEdit' ''(80 10)(24 120)('Align' 'Left')('Event' 'DropDown' 'Log') ⋄ 'f.l'Click 10 90 ⋄ 'f.l'Click 10 ¯5
 f.l  DropDown 
⍝ A ComboEx is as high as its pictures, and finds an item whatever its case.
      'f.i'⎕WC'ImageList'('Size' 32 32) ⋄ 'f.i.'⎕WC'Bitmap'('CBits'(32 64⍴255))
      'f.x'⎕WC'ComboEx'('One' 'Two')('ImageListObj' 'f.i')('ImageIndex' 2 9)('Indents' 0 1)('Text' 'two') ⋄ f.x.(Text SelItems(38≤⊃Size))
 Two  0 1  1
      f.x.CaseSensitive←1 ⋄ f.x.Text←'one' ⋄ f.x.SelItems
0 0
      f.x.onSelect←'Log' ⋄ 'f.x'Type⊂'DC' ⋄ f.x.Text
 #.f.x  Select 
One
      'f.y'⎕WC'ComboEx'('One' 'Two')'other'('Style' 'DropEdit')('ImageListObj' 'f.i') ⋄ f.y.ImageIndex←2 1 ⋄ f.y.Text
other
      _←0 ⎕SAVE'buttons'
      ⎕LOAD'buttons'
      ⎕EX'f.i' ⋄ f.(c.CurrentColor e.Value x.Text x.Indents y.Text)
 3 3 3  123  One  0 1  other 
      _←⎕FX'Gone m' '⎕EX⍕⊃m' ⋄ f.c.onDropDown←'Gone' ⋄ f.e.onDropDown←'Gone' ⋄ 'f.c'Type' ' ⋄ 'f.e'Click 10 110 ⋄ ⎕NC↑'f.c' 'f.e'
0 0
