⍝ List and Combo.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      'f'⎕WC'Form'('Coord' 'Pixel')('Event' 999 1) ⋄ on←'Event' 'Select' 'Log' ⋄ fruit←'pear' 'Fig' 'apple'
      'f.l'⎕WC'List'fruit(0 0)(100 100)('SelItems' 0 1 0)on ⋄ f.l.SelItems
0 1 0
      'f.l'Type⊂'DC' ⋄ f.l.SelItems
 f.l  Select 
0 0 1
      1 ⎕NQ'f.l' 'MouseDown' 5 5 1 0 ⋄ 1 ⎕NQ'f.l' 'MouseUp' 5 5 1 0 ⋄ Run ⋄ f.l.SelItems
 f.l  Select 
1 0 0
      f.l.SelItems←0 ⋄ f.l.SelItems
0 0 0
      f.l.SelItems←1 ⋄ f.l.SelItems
1 0 0
      f.l.SelItems←1 0
LENGTH ERROR
»      f.l.SelItems←1 0
»                  ∧
      f.l.SelItems←1 2 0
DOMAIN ERROR: Invalid SelItems value
»      f.l.SelItems←1 2 0
»                  ∧
      'f.l'⎕WS('SelItems' 0 1)('Items'(2 3⍴'abcdef')) ⋄ Run ⋄ f.l.(Items SelItems)
 abc  0 1 
 def      
      f.l.Items←0⍴⊂'' ⋄ ⍴f.l.SelItems
0
      f.l.Items←⍕¨⍳100 ⋄ f.l.Index←40 ⋄ Run ⋄ f.l.Index
40
      'f.m'⎕WC'List'fruit('Style' 'Multi')('SortItems' 1)('SelItems' 1) ⋄ f.m.(Items SelItems)
  apple  Fig  pear   1 1 1 
      f.m.Items←↑'b2' 'a1' 'c3' ⋄ f.m.SelItems←1 0 1 ⋄ f.m.(Items SelItems)
 a1  1 0 1 
 b2        
 c3        
⍝ While most items stay, so do the selection and the first in view.
      'f.n'⎕WC'List'(⍕¨⍳100)('Style' 'Multi')('SelItems'(100↑1 0 1))('Index' 40)
      f.n.Items[3 50]←'new' 'other' ⋄ f.n.(Index,⍸SelItems)
40 1 3
      f.n.Items,←'more' 'still' ⋄ f.n.Items←(⊂'top'),f.n.Items ⋄ f.n.(Index,⍸SelItems)
40 2 4
      f.n.Items←3↓f.n.Items ⋄ f.n.(Index,⍸SelItems)
40 1
      f.n.Items←⌽f.n.Items ⋄ f.n.(Index,⍸SelItems)
1
      f.n.SelItems←(⍳≢f.n.Items)∊2 4 ⋄ f.n.Items←(~f.n.SelItems)/f.n.Items ⋄ ∨/f.n.SelItems
0
      'f.b'⎕WC'Combo'fruit('SelItems' 0 1 0) ⋄ f.b.Items[2]←⊂'plum' ⋄ f.b.(Text SelItems)
 plum  0 1 0 
      f.b.Items←1↓f.b.Items ⋄ f.b.(Text SelItems)
 plum  1 0 
      f.b.Items←1↓f.b.Items ⋄ f.b.(Text SelItems)
   0 
⍝ In sorted ones a selected item may move.
      'f.s'⎕WC'List'(,¨'acdefg')('SortItems' 1)('Style' 'Multi')('SelItems' 0 1 0 0 1 0)
      f.s.Items[1]←⊂'cx' ⋄ ∊f.s.(SelItems/Items)
cf
      f.s.Items[1]←⊂,'b' ⋄ ∊f.s.(SelItems/Items)
f
      f.s.Items←,¨'aaadefg' ⋄ f.s.SelItems←0 1 0 0 0 0 1 ⋄ f.s.Items[4]←⊂'ex' ⋄ f.s.SelItems
0 1 0 0 0 0 1
⍝ A Combo's text follows its selection, and outlives its items where it can be typed.
      'f.c'⎕WC'Combo'fruit('SelItems' 0 0 1)on ⋄ f.c.(Text Style Rows)
 apple  Drop  10
      'f.c'Type⊂'UC' ⋄ f.c.(Text SelItems)
 f.c  Select 
 Fig  0 1 0 
      'f.d'⎕WC'Combo'fruit'plum'('Style' 'DropEdit')('Event' 'Change' 'Log') ⋄ f.d.Items←2↑fruit ⋄ f.d.(Text SelItems)
 plum  0 0 
      1 ⎕NQ'f.d' 'GotFocus' ⋄ f.d.SelText←2 5 ⋄ 'f.d'Type'i' 'e' 'HT' ⋄ f.d.(Text SelText)
 f.d  Change  f.l 
 pie  4 4 
      'f.s'⎕WC'Combo'fruit('Style' 'Simple')on ⋄ f.s.SelItems←0 1 0 ⋄ 'f.s'Type⊂'DC' ⋄ f.s.Text
 f.s  Select 
apple
⍝ An item is selected only while the field shows it.
      'f.t'⎕WC'Combo'fruit('Style' 'DropEdit')('SelItems' 0 1 0) ⋄ 'f.u'⎕WC'Combo'fruit('Style' 'Simple')('SelItems' 1)
      'f.t'Type'x' ⋄ f.u.Text←'plum' ⋄ f.(t u).SelItems
 0 0 0  0 0 0 
      f.s.Rows←3
NONCE ERROR
»      f.s.Rows←3
»              ∧
      {}0 ⎕SAVE'lists'
      ⎕LOAD'lists'
      f.l.Index,f.m.SelItems,f.(c d s).Text
40 1 0 1  Fig  pie  apple 
⍝ A menu is for the item under the mouse, which is chosen if somebody wants to offer one.
      _←⎕FX'l Right at' '1 ⎕NQ l ''MouseDown'',at,2 0 ⋄ 1 ⎕NQ l ''MouseUp'',at,2 0 ⋄ Run' ⋄ _←⎕FX'Log m' '⎕←2↑m'
      'f.r'⎕WC'List'('ann' 'bob' 'cid')(110 10)(100 100)('SelItems' 1 0 0)('Event'('MouseUp' 'Select')'Log')
      'f.r'Right 40 10 ⋄ f.r.SelItems
 f.r  MouseUp 
1 0 0
      f.onContextMenu←'Log' ⋄ 'f.r'Right 40 10 ⋄ f.r.SelItems
 f.r  MouseUp 
 f.r  Select 
 #.f  ContextMenu 
0 0 1
