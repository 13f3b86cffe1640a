⍝ A Grid's cells, lines, sizes, locks, tree, comments and undo, through its properties and methods.
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 400 600)
      v←3 4⍴⍳12 ⋄ 'f.g'⎕WC'Grid'v(0 0)(200 500)('CellHeights' 20)('TitleHeight' 20) ⋄ g←f.g
      g.(CurCell Index CellSet CellWidths TitleWidth)
 1 1  1 1  1 1 1 1  100 100 100 100   
»           1 1 1 1                    
»           1 1 1 1                    
      g.CellWidths←50 ⋄ g.CellWidths
50 50 50 50
      g.CellWidths←50 ¯1 70 20 ⋄ g.CellWidths
50 100 70 20
      g.GetCellRect 2 3
 40 250  19 69 
      (g.CellFromPoint 45 260)(g.CellFromPoint 5 110)(g.CellFromPoint 150 110)
 2 3  ¯1 1  ¯1 1 
⍝ A cell changes in the Grid's array, not in the one that it was given.
      2 ⎕NQ g'CellChange' 2 2 'two' ⋄ g.Values v
 1    2   3  4  1  2  3  4 
 5  two   7  8  5  6  7  8 
 9   10  11 12  9 10 11 12 
      g.Undo 1 ⋄ g.Values≡v
1
      g.CellMove 2 3 ⋄ g.CurCell
2 3
      g.RowChange 1(4 3 2 1) ⋄ g.ColChange 4 0 ⋄ g.Values
4  3  2 0
5  6  7 0
9 10 11 0
      g.RowChange 4 1
INDEX ERROR
»      g.RowChange 4 1
»      ∧
      g.RowChange 1(1 2)
LENGTH ERROR
»      g.RowChange 1(1 2)
»      ∧
      g.SetCellType 2 2 3 ⋄ g.SetCellSet 3 1 0 ⋄ g.(CellTypes CellSet)
 0 0 0 0  1 1 1 1 
 0 3 0 0  1 1 1 1 
 0 0 0 0  0 1 1 1 
⍝ Lines come and go with all that belongs to them.
      g.(RowTitles ResizeRows)←('aa' 'bb' 'cc')(1 0 1) ⋄ g.AddComment 3 2 'third'
      2 ⎕NQ g'AddRow' 2 'new' 33 ⋄ g.(Values RowTitles CellHeights ResizeRows)
 4  3  2 0   aa  new  bb  cc   20 33 20 20  1 0 0 1 
 0  0  0 0                                          
 5  6  7 0                                          
 9 10 11 0                                          
      g.GetComment 4 2
4 2  third  100 175
      all←'Values' 'CellTypes' 'CellSet' 'RowTitles' 'CellHeights' 'CellWidths' 'ResizeRows' ⋄ before←g.⎕WG all
      {0::⎕EN ⋄ g.DelRow ⍵}1.5 ⋄ before≡g.⎕WG all
11
1
      g.DelRow 3 ⋄ g.DelCol 1 ⋄ g.(Values RowTitles CellWidths)
  3  2 0   aa  new  cc   100 70 20 
  0  0 0                           
 10 11 0                           
      g.Undo 2 ⋄ before≡g.⎕WG all
1
      g.DelRow 4 ⋄ g.Undo 1 ⋄ g.DelCol 2 ⋄ g.Undo 1 ⋄ g.GetComment 4 2
4 2  third  100 175
      g.DuplicateRow 4 2 ⋄ g.(Values RowTitles) ⋄ g.GetComment 1 2
 9 10 11 0   cc  aa  new  bb  cc  
 4  3  2 0                        
 0  0  0 0                        
 5  6  7 0                        
 9 10 11 0                        
1 2  third  100 175
      g.Values←v ⋄ g.(CellSet CellHeights) ⋄ +g.Undo 1
 1 1 1 1  20 20 33 
 1 1 1 1           
 1 1 1 1           
0
      {}{2 ⎕NQ g'AddCol' 99}¨⍳9 ⋄ +g.Undo 9 ⋄ ⍴g.Values
0
3 5
      'f.e'⎕WC'Grid' ⋄ 2 ⎕NQ'f.e' 'AddRow' ⋄ f.e.Values ⋄ f.e.DelRow 1 ⋄ ⍴f.e.Values
0
0 1
      f.e.Values←2 2⍴'ab' 'cd' ⋄ 2 ⎕NQ'f.e' 'AddCol' 2 ⋄ ≢¨f.e.Values ⋄ f.e.DelRow¨1 1 1 ⋄ ⍴f.e.Values
2 0 2
2 0 2
0 3
⍝ A new line's title is a text, also where no title was.
      f.e.Values←2 2⍴0 ⋄ f.e.RowTitles←0⍴⊂'' ⋄ f.e.DuplicateRow 1 1 ⋄ f.e.RowTitles≡,⊂''
1
⍝ A title goes with the last of its lines. Undo puts all back, even into vectors that had shrunk to one item.
      'f.d'⎕WC'Grid'(1 3⍴⍳3)('ColTitles'('AB' 'a1' 'b1' 'C1'))('ColTitleDepth' 0 1 1 0)('ColLineTypes' 3 2 1) ⋄ d←f.d
      all←'ColTitles' 'ColTitleDepth' 'ColLineTypes' 'Values' ⋄ before←d.⎕WG all
      d.DelCol 2 ⋄ d.DelCol 1 ⋄ d.⎕WG all
  C1   0  1  3 
      d.DelCol 1 ⋄ d.Undo 3 ⋄ before≡d.⎕WG all
1
      d.CellHeights←30 ⋄ d.DelRow 1 ⋄ d.Undo 1 ⋄ d.CellHeights
30
⍝ Fitting a column to its text.
      g.Values←2 2⍴'i'(30⍴'W')1 2 ⋄ {}{2 ⎕NQ g'SetColSize'⍵ ¯2}¨1 2 ⋄ g.CellWidths<100
1 0
⍝ The selection, the clipboard and moved blocks.
      g.Values←v ⋄ g.SelItems←(1 1)(2 2) ⋄ 2 ⎕NQ g'GridCopy' ⋄ g.CurCell←2 3 ⋄ 2 ⎕NQ g'GridPaste' ⋄ g.(Values SelItems)
 1  2 3 4   2 3  3 4  
 5  6 1 2             
 9 10 5 6             
      g.Undo 1 ⋄ 2 ⎕NQ g'GridDelete'(2 2)(2 2) ⋄ g.CellSet
1 1 1 1
1 0 1 1
1 1 1 1
      g.Undo 1 ⋄ 2 ⎕NQ g'GridDropSel'(1 1)(2 2)(2 2) ⋄ g.(Values CellSet)
»       3  4  0 0 1 1 
    1  2  8  0 1 1 1 
 9  5  6 12  1 1 1 1 
      g.Undo 1 ⋄ g.Values≡v
1
      g.onGridPasteError←1 ⋄ g.CurCell←3 4 ⋄ 2 ⎕NQ g'GridPaste' ⋄ ¯3↑⎕DQ'f'
 3 4  4 5  5
      g.CellSelect←'Multi' ⋄ g.SelItems←(2 2⍴1 1 1 4)(2 2⍴2 1 2 4) ⋄ 2 ⎕NQ g'GridCut' ⋄ g.CellSet
0 1 1 0
0 1 1 0
1 1 1 1
      g.CurCell←2 2 ⋄ 2 ⎕NQ g'GridPaste' ⋄ g.Values
   2 3    
   1 4    
9  5 8 12 
      g.SelItems←(1 1)(1 1 1)
LENGTH ERROR: Invalid SelItems value
»      g.SelItems←(1 1)(1 1 1)
»                ∧
⍝ What other programs have copied is read as the field of each cell reads it, and lines are rows.
      'c'⎕WC'Clipboard' ⋄ Paste←{c.Text←⍺ ⋄ g.CurCell←⍵ ⋄ _←2 ⎕NQ g'GridPaste' ⋄ g.Values}
      'f.g.t'⎕WC'Edit'('FieldType' 'Char') ⋄ 'f.g.n'⎕WC'Edit'('FieldType' 'Numeric') ⋄ 'f.g.d'⎕WC'Edit'('FieldType' 'Date')
      g.Input←g.(t n d) ⋄ g.Values←3 3⍴0 ⋄ g.CellTypes←3 3⍴⍳3 ⋄ tab←⎕UCS 9
      2|⎕DR¨((¯1↓∊'12' '007' '25/12/25',¨tab)('x',tab,'1,5',tab,'45000'))Paste 1 1
0 1 1
0 0 1
1 1 1
      ,g.Values
 12  7 46015  x  1,5  45000 0 0 0
      'one' 'two'Paste 2 1 ⋄ c.Array←8 9 ⋄ g.CurCell←1 1 ⋄ 2 ⎕NQ g'GridPaste' ⋄ g.Values[1;]
 12     7  46015
 one  1,5  45000
 two    0      0
8 9 46015
⍝ Sizes may be given before there are cells, and a new line has that of the one whose place it takes.
      'f.s'⎕WC'Grid'('CellWidths'(50 60 70)) ⋄ f.s.Values←2 3⍴0 ⋄ f.s.CellHeights←40 30 ⋄ f.s.AddRow¨2 9 ⋄ f.s.(CellWidths CellHeights)
 50 60 70  40 30 30 30 
      f.s.CellWidths←20 30 40 50 ⋄ f.s.Values←1 4⍴0 ⋄ f.s.CellWidths
20 30 40 50
⍝ With fewer rows the Grid goes back as far as the last one needs, but not for a few, nor when they go one by one.
      f.s.(Size Values)←(200 500)(50 2⍴0) ⋄ f.s.CellHeights←20 ⋄ f.s.Index←42 1 ⋄ {f.s.Values←⍵ 2⍴0 ⋄ ⊃f.s.Index}¨48 50,(50-⍳7),50 13 50
42 42 42 42 42 42 42 42 42 42 6 6
⍝ Locked lines stay while the others scroll; only the last place is told.
      g.Values←1000 20⍴⍳20 ⋄ g.(CellHeights CellWidths)←20 50 ⋄ g.LockRows 1 2
1 2
1 2
      g.onIndexChanged←1 ⋄ g.Index←5 1 ⋄ g.Index←11 1 ⋄ 2↓⎕DQ'f' ⋄ g.onIndexChanged←0
11 1
      ⊃¨{g.CellFromPoint ⍵ 110}¨25 45 65
1 2 13
      g.CurCell←900 1 ⋄ ⊃¨{g.CellFromPoint ⍵ 110}¨25 45 165
1 2 900
      g.CurCell←3 1 ⋄ g.Index
1 1
      g.LockColumns⊂2 2⍴5 1 1 2
5 1
1 2
      g.LockColumns⊂3 1⍴1
LENGTH ERROR
»      g.LockColumns⊂3 1⍴1
»      ∧
      g.DelRow 1 ⋄ g.LockRows ⍬ 0
1
1
⍝ The row tree.
      'f.t'⎕WC'Grid'(5 1⍴⍳5)('RowTreeDepth' 0 1 2 1 0) ⋄ t←f.t ⋄ t.RowHiddenDepth
0 1 2 1 0
      {}2 ⎕NQ t'Expanding' 1 ⋄ {}2 ⎕NQ t'Expanding' 1 ⋄ t.RowHiddenDepth
0 0 1 0 0
      t.CurCell←4 1 ⋄ {}2 ⎕NQ t'Retracting' 1 ⋄ t.(RowHiddenDepth CurCell)
 0 1 2 1 0  1 1 
      t.RowSetVisibleDepth 1 ⋄ t.RowHiddenDepth
0 0 1 0 0
⍝ A node that goes shows its children, and Undo brings it back as it was.
      t.DelRow 2 ⋄ t.(RowTreeDepth RowHiddenDepth) ⋄ t.Undo 1 ⋄ t.(RowTreeDepth RowHiddenDepth)
 0 2 1 0  0 0 0 0 
 0 1 2 1 0  0 0 1 0 0 
      t.DelRow 3 ⋄ t.Undo 1 ⋄ t.RowHiddenDepth ⋄ t.DuplicateRow 2 3 ⋄ t.Undo 1 ⋄ t.RowHiddenDepth
0 0 1 0 0
0 0 1 0 0
⍝ A callback cannot refuse Undo.
      _←⎕FX'r←No m' 'r←0' ⋄ t.AddRow 1 ⋄ t.Event←'All' '#.No' ⋄ _←1 ⎕NQ t'Undo' ⋄ t.Event←'All' 0 ⋄ ≢t.Values
5
⍝ Comments.
      g.AddComment 2 2('one' 'two')40 ⋄ 2 ⎕NQ g'ShowComment' 2 2 'other' 9 9 ⋄ g.GetComment 2 2
2 2   one  two   40 175
      g.ShowComment 2 2 ⋄ g.HideComment 2 2 ⋄ g.CellMove 2 1 ⋄ g.CurCell
2 1
      g.AddComment 1 1 'a' ⋄ g.AddComment 1 2 'b' ⋄ g.ShowComment 1 1 ⋄ g.DelComment 1 1 ⋄ g.AddComment 1 2 'c'
      (5=≢g.GetComment 1 1),3⊃g.GetComment 1 2
0 c
      g.AddComment ¯2 1 'x'
DOMAIN ERROR
»      g.AddComment ¯2 1 'x'
»      ∧
⍝ Shapes lie on the cells, wherever those have been scrolled to.
      'f.s'⎕WC'Grid'(50 5⍴0)(0 0)(200 500)('CellHeights' 20)('CellWidths' 50 80 50 50 50)('Index' 9 1)
      'f.s.r'⎕WC'Rect'(2.5 1)(1 2)('Coord' 'Cell') ⋄ f.s.r.Coord←'Pixel' ⋄ f.s.r.Points
49 49
      f.s.r.Coord←'Cell' ⋄ f.s.r.Points
2.5 1
      'f.s.b'⎕WC'Button' ''(9 1)(2 1)('Coord' 'Cell') ⋄ f.s.b.(Posn Size) ⋄ f.s.b.Coord←'Pixel' ⋄ f.s.b.Size
 9 1  2 1 
39 79
⍝ All of it is saved.
      g.CellWidths←60 ⋄ g.DelRow 5 ⋄ ⎕EX'g' 't' 'd'
      _←0 ⎕SAVE'grid' ⋄ ⎕LOAD'grid'
      (f.g.LockColumns ⍬ 0)(f.g.GetComment 2 2)(⊃f.g.CellWidths)f.t.RowHiddenDepth
 5 1  2 2   one  two   40 175  60  0 0 1 0 0 
 1 2                                         
      f.g.Undo 1 ⋄ ⍴f.g.Values
999 20
