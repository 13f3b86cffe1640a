      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 500)
      'f.t'⎕WC'TreeView'('aa' 'bb' 'cc' 'dd')(0 0)(90 200)('Depth' 0 1 2 0)
      f.t.(AlwaysShowSelection CheckBoxes HasLines Index SelItems)
1 0 2 1  0 0 0 0 
      f.t.GetParentItem¨0 1 2 3 4 5
¯1 0 1 2 0 0
      f.t.SelItems←0 0 1 0 ⋄ f.t.GetItemState¨0 1 2 3 4 5
¯1 96 96 2 0 ¯1
      _←2 ⎕NQ'f.t' 'Retracting' 1 ⋄ f.t.SelItems
1 0 0 0
      (f.t.GetItemState 1),f.t.SetItemState 1(4096+32+16)
4208 66
      handle←f.t.GetItemHandle 4
      f.t.AddItems 2('x1' 'x2')(0 1)
4
      (f.t.AddItems 0 'top'),(f.t.AddChildren 1 'last'),(f.t.AddChildren 0 'end'),f.t.AddItems ¯1 'no'
1 6 7 ¯1
      ↑f.t.(Items Depth)
 top  aa  bb  cc  x1  x2  last  dd  end 
   0   0   1   2   1   2     1   0    0 
      handle=f.t.GetItemHandle 8
1
      f.t.AddItems 1('a1' 'b1')(0 2)
DOMAIN ERROR
»      f.t.AddItems 1('a1' 'b1')(0 2)
»      ∧
      f.t.AddItems 1 'ab' 0(1 1⍴1)
RANK ERROR
»      f.t.AddItems 1 'ab' 0(1 1⍴1)
»      ∧
      f.t.SetItemImage 2 3 ⋄ f.t.ImageIndex
1 3 1 1 1 1 1 1 1
      _←f.t.DeleteItems 6 2 ⋄ ↑f.t.(Items Depth ImageIndex)
 top  aa  bb  cc  x1  dd  end 
   0   0   1   2   1   0    0 
   1   3   1   1   1   1    1 
      _←f.t.DeleteChildren 3 1 ⋄ _←2 ⎕NQ'f.t' 'EndEditLabel' 3 'new' ⋄ ↑f.t.(Items Depth)
 top  aa  new  x1  dd  end 
   0   0    1   1   0    0 
      f.t.Depth←0 1 1 0 ⋄ f.t.GetParentItem¨⍳4
0 1 1 0
      _←f.t.ShowItem 3 ⋄ _←f.t.SetItemState 4 4098 ⋄ f.t.GetItemState¨⍳4
96 0 0 4098
      'f.deep'⎕WC'TreeView'(⍕¨⍳2000)('Depth'(¯1+⍳2000))
LIMIT ERROR
»      'f.deep'⎕WC'TreeView'(⍕¨⍳2000)('Depth'(¯1+⍳2000))
»              ∧
      'f.e'⎕WC'TreeView' ⋄ (f.e.AddItems 9 'one'),(f.e.DeleteItems 1 1),(f.e.ShowItem 1),≢f.e.SelItems
1 ¯1 ¯1 0
      f.e.Items←⍕¨⍳100 ⋄ f.e.Index←40 ⋄ f.e.Index
40
      _←f.e.DeleteItems 2 1000 ⋄ f.e.(Items Index)
  1   1
      'f.l'⎕WC'ListView'('aa' 'bb' 'cc')(100 0)(200 400)('ColTitles'('Name' 'Size'))('ReportInfo'(⍪1 2.5 'x'))
      f.l.(View Style AlwaysShowSelection ColTitle3D SelItems)
 Icon  Multi  1 1  0 0 0 
      f.l.SelItems←1 ⋄ f.l.SelItems
1 1 1
      f.l.(SelItems,GetItemState¨⍳4),f.l.SetItemState 2 4097
1 0 1 2 4097 2 ¯1 2
      _←2 ⎕NQ'f.l' 'SetItemPosition' 2 70 30 ⋄ f.l.GetItemPosition¨2 0
 70 30   
      f.l.View←'Report' ⋄ _←2 ⎕NQ'f.l' 'EndEditLabel' 3 'new' ⋄ f.l.(Items SelItems)
  aa  bb  new   1 0 1 
      f.l.Items[1]←⊂'one' ⋄ f.l.(Items SelItems) ⋄ f.l.Items[1]←⊂'aa' ⋄ f.l.SelItems
  one  bb  new   1 0 1 
1 0 1
⍝ With more or fewer items these may be others, which he has not chosen.
      'f.n'⎕WC'ListView'('aa' 'bb' 'cc')('SelItems' 0 1 0) ⋄ f.n.Items,←⊂'dd' ⋄ f.n.SelItems
0 0 0 0
⍝ The list doesn't go back to the chosen one.
      f.n.(View EditLabels Items)←'Report' 1(⍕¨⍳99) ⋄ f.n.SetItemState 1 3 ⋄ f.n.BeginEditLabel 90
      was←f.n.GetItemPosition 1 ⋄ f.n.Items,←⊂'new' ⋄ (0>⊃was)(was≡f.n.GetItemPosition 1)
1 1
      'f.o'⎕WC'TreeView'('aa' 'bb' 'cc' 'dd')('Depth' 0 1 2 0)('SelItems' 0 0 1 0)
      f.o.Items[3 4]←'one' 'two' ⋄ f.o.Items ⋄ f.o.GetItemState¨⍳4
 aa  bb  one  two 
96 96 2 0
      f.o.Depth←0 1 1 0 ⋄ f.o.GetItemState¨⍳4
0 0 0 0
      'f.s'⎕WC'ListView'('aa' 'bb' 'cc')('Style' 'Single')('SelItems' 1) ⋄ f.s.SelItems
1 0 0
      _←f.s.SetItemState 3 2 ⋄ f.s.SelItems
0 0 1
      f.s.Items←0⍴⊂'' ⋄ ≢f.s.SelItems
0
      f.s.ItemGroups≡,⊂'' ⍬ 0 0 ''
1
      f.l.ItemGroups←('One'(3 1 2 9))('Two' 2 8 2 'end') ⋄ f.l.(ItemGroups SelItems)
   One  1 3  0 0      Two  2  8 2  end    1 0 1 
      f.l.ItemGroups←,⊂'One'(1 2)(,1)
RANK ERROR
»      f.l.ItemGroups←,⊂'One'(1 2)(,1)
»                    ∧
      f.l.ItemGroupMetrics←⍬(1 2 3 4)(,⊂9 8 7) ⋄ f.l.ItemGroupMetrics←,⊂,⊂1 2 3 ⋄ f.l.ItemGroupMetrics
  1 2 3  0 0 0   2 1 4 3   0 0 0  9 8 7  0 0 0  0 0 0  
      f.l.ItemGroupMetrics←⍬(⍳5)
LENGTH ERROR
»      f.l.ItemGroupMetrics←⍬(⍳5)
»                          ∧
      f.s.Items←'aa' 'bb'
      _←f.t.AddChildren 2 'late' ⋄ _←0 ⎕SAVE'views'
      )CLEAR
clear ws
      ⎕LOAD'views'
      ↑f.t.(Items Depth SelItems(GetItemState¨⍳5))
 top  aa  late  new    x1  dd  end 
   0   1     2    1     0   0    0 
   0   0     0    0     1   0    0 
  96   0     0    0  4098   0    0 
      f.l.(Items View SelItems(GetItemState¨⍳3))
  aa  bb  new   Report  1 0 1  2 4096 2 
      
      f.l.(ItemGroups ItemGroupMetrics)
   One  1 3  0 0      Two  2  8 2  end      1 2 3  0 0 0   2 1 4 3   0 0 0  
»      9 8 7  0 0 0  0 0 0   
⍝ A long label under the lower scroll bar brings that bar; it isn't hidden again by it, and so on for ever.
      'f'⎕WC'Form' ''('Coord' 'Pixel')('Size' 300 400)
      'f.t'⎕WC'TreeView'('C' 'Fields' 'a' 'Methods that have a long name' 'b')(0 0)(100 140)('Depth'(0 1 2 1 2))
      f.t.Expanding¨1 2 4
      {f.t.Size←⍵ 140 ⋄ ⎕DL 0.001}¨⌽40+⍳40 ⋄ 'it stands still'
it stands still
