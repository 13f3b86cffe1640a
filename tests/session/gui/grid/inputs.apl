⍝ Keys and input objects in a Grid.
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 400 600)('Event' 999 1)
      'f.g'⎕WC'Grid'(3 3⍴1 'ab' 0 2.5 'cd' 1 3 'ef' 0)(0 0)(200 500)('CellTypes'(3 3⍴1 2 3)) ⋄ g←f.g
      'f.g.n'⎕WC'Edit'('FieldType' 'Numeric')('ValidIfEmpty' 0) ⋄ 'f.g.t'⎕WC'Edit' ⋄ 'f.g.b'⎕WC'Button' ''('Style' 'Check')
      g.Input←g.(n t b) ⋄ g.FormatString←'F6.2' '' '' ⋄ g.n.(Text Visible)
 1.00  1
      Run←{_←⎕NQ'f' 999 ⋄ _←⎕DQ'f' ⋄ ⍵}
      Key←{_←{_←1 ⎕NQ(2 ⎕NQ'.' 'GetFocus')'KeyPress'⍵ ⋄ Run 0}¨⍵ ⋄ g.CurCell}
      Say←{⎕←1↓⍵}
      Run 0 ⋄ 1 ⎕NQ g'GotFocus'
0
      Key'4' '2' 'HT' 'x' 'y' 'HT' ' ' 'HT' ⋄ g.Values
2 1
42    xy  1
 2.5  cd  1
 3    ef  0
      Key'RC' '-' '7' 'DC' ⋄ 1+g.Values[2;2]
3 2
¯6
⍝ A bad value keeps the cell, and Escape brings the old one back.
      g.(onCellError onCellChanged)←⊂'#.Say'
      Key'LC' '-' 'UC' ⋄ Run 0
 CellError  3 1  -  #.f.g  2 1
3 1
0
      Key,⊂'EP' ⋄ g.n.Text
3 1
3.00
⍝ A callback may refuse a change or a move.
      _←⎕FX'r←No m' 'r←0' ⋄ g.onCellChange←'No' ⋄ Key'9' 'UC' ⋄ Run g.Values[3;1]
2 1
3
      g.onCellMove←'No' ⋄ Key,⊂'DC' ⋄ Run g.CurCell
2 1
2 1
      g.(onCellMove onCellChange)←0
⍝ Cells that cannot be entered are passed over, and the Grid grows at its end.
      g.t.ReadOnly←1 ⋄ g.EnterReadOnlyCells←0 ⋄ Key,⊂'RC'
2 3
      g.AutoExpand←1 0 ⋄ Key 3⍴⊂'ER' ⋄ ⍴g.Values
5 3
5 3
⍝ What has been typed is stored when the focus leaves, and before Enter presses a Default button.
      'f.ok'⎕WC'Button'('Default' 1)('Event' 'Select' 'Say') ⋄ g.(CurCell onCellChanged)←(1 1)0
      Key,'7' ⋄ 1 ⎕NQ f.ok'GotFocus' ⋄ ⊃g.Values
1 1
7
      1 ⎕NQ g'GotFocus' ⋄ Key'8' 'ER' ⋄ ⊃g.Values
 Select 
1 1
8
⍝ What is being typed outlasts a mark of its cell and the same values for its row, but not another one, nor its own.
      type←{g.CurCell←1 1 ⋄ _←Key'1' ⋄ _←⍎⍵,' ⋄ 0' ⋄ _←Key'2' 'DC' ⋄ ⊃g.Values}
      type¨'g.SetCellType 1 1 1' 'g.RowChange 1(g.Values[1;])' 'g.RowChange 1(9,1↓g.Values[1;])' 'g.CellChange 1 1 2'
12 12 2 2
⍝ A check box has no use for the arrow keys, even after a double click.
      g.(CurCell InputMode)←(1 3)'InCell' ⋄ 1 ⎕NQ g'GotFocus' ⋄ Key,⊂'DC'
2 3
⍝ An input may lie elsewhere.
      'f.bar'⎕WC'Edit' ''(300 0) ⋄ g.Input←f.bar ⋄ g.CurCell←1 2 ⋄ f.bar.Text
xy
      Key'q' 'r' 'DC' ⋄ f.bar.Text ⋄ Run g.Values[1;2]
2 2
-7
 qr 
⍝ It is with the Grid that has the focus, and the other one keeps what was typed.
      'f.h'⎕WC'Grid'(1 1⍴6)(210 0)(80 200)('Input' 'f.bar') ⋄ 1 ⎕NQ g'GotFocus' ⋄ Key'5'
2 2
      1 ⎕NQ f.h'GotFocus' ⋄ Run f.bar.Text,g.Values[2;2]
6 5
      ⎕EX'f.bar' ⋄ g.Input←'' ⋄ g.InputProperties←'Text' 'Value'
LENGTH ERROR
»      ⎕EX'f.bar' ⋄ g.Input←'' ⋄ g.InputProperties←'Text' 'Value'
»                                                 ∧
⍝ InputProperties names what carries the value.
      'f.g.k'⎕WC'Edit' ⋄ g.(Values CellTypes)←(2 1⍴('one' 'Hint 1')('two' 'Hint 2'))(2 1⍴1)
      g.⎕WS('Input' g.k)('InputProperties'(,⊂'Text' 'Hint'))('CurCell' 2 1) ⋄ g.k.(Text Hint)
 two  Hint 2 
      _←1 ⎕NQ g'GotFocus' ⋄ Key'z' 'UC' ⋄ ⊃g.Values[2;1]
1 1
z Hint 2 
⍝ A Sizeable input grows to hold its text.
      g.(InputProperties Values)←⍬(2 1⍴⊂60⍴'W') ⋄ g.k.Sizeable←1 ⋄ g.CurCell←2 1 ⋄ g.k.Size[2]>g.CellWidths
1
      g.CellWidths←1E7 ⋄ g.k.Size[2]
500
⍝ A change of the data is one of the page.
      'p'⎕WC'PropertySheet' ⋄ 'p.a'⎕WC'PropertyPage' ⋄ 'p.a.g'⎕WC'Grid'(2 2⍴1) ⋄ p.a.g.DelRow 1 ⋄ p.a.Changed
1
⍝ One whose Input leads back to it goes with its form, also in its own callback.
      n←≢⎕WN'.' ⋄ new←{_←'h'⎕WC'Form' ⋄ _←'h.g'⎕WC'Grid'(3 3⍴⍳9)('Event' 'CellMove' 'gone') ⋄ _←'h.g.e'⎕WC'Edit' ⋄ h.g.Input←h.g.e} ⋄ gone←{0⊣⎕EX'h'}
      new ⍬ ⋄ ⎕NQ'h.g' 'CellMove' 2 1 ⋄ ⎕DQ'h' ⋄ n-≢⎕WN'.'
0
      new ⍬ ⋄ 1 ⎕NQ'h.g' 'CellMove' 2 1 ⋄ n-≢⎕WN'.'
0
