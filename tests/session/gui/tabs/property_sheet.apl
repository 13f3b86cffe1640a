⍝ The page that was made last is in front. All fill the same room, and follow the sheet's size.
      's'⎕WC'PropertySheet' 'Options'('Coord' 'Pixel')('Size' 300 400) ⋄ s.Event←1001 1
      ⍴s.PageActive
0
      's.a'⎕WC'PropertyPage' '&One' ⋄ 's.a.e'⎕WC'Edit' ⋄ 's.a.k'⎕WC'Button' 'Tic&k'('Style' 'Check')
      's.b'⎕WC'PropertyPage' '&Two' ⋄ 's.b.l'⎕WC'ListView'('x' 'y',¨'!')('CheckBoxes' 1)('SelItems' 1 0)
      s.PageActive,s.a.(Posn Size)≡s.b.(Posn Size)
#.s.b 1
      was←s.a.Size ⋄ s.Size+←10 20 ⋄ s.a.Size-was
10 20
      s.PageActive←'s.a.e'
DOMAIN ERROR
»      s.PageActive←'s.a.e'
»                  ∧
      s.PageActiveObject←s.a ⋄ s.PageActive
#.s.a
⍝ Typing marks the page, once.
      s.(a b).Event←⊂('PageChanged' 'PageApply' 'PageCancel' 'PageActivate' 'PageDeactivate')'#.tell'
      _←⎕FX'tell message' '⎕←message'
      wait←{0=⎕NC's':'closed' ⋄ _←⎕DQ s⊣⎕NQ s 1001}
      key←{_←1 ⎕NQ s.PageActive'KeyPress',⍵ ⋄ _←wait¨⍳3}
      wait 0 ⋄ s.GetFocus
#.s.a.e
      _←{1 ⎕NQ s.a.e'KeyPress'⍵}¨'xy' ⋄ wait 0 ⋄ s.(a b).Changed
 s.a  PageChanged  1
1 0
⍝ Apply goes to the pages that have changed.
      key'a' 97 65 4 ⋄ s.(a b).Changed
 s.a  PageApply 
 s.a  PageChanged  0
0 0
⍝ Ctrl+Tab and a mnemonic turn the pages. A tick in a list marks its page, and so does a button.
      key'' 0 9 2 ⋄ 1 ⎕NQ s.b.l'KeyPress' '' 0 36 0 ⋄ 1 ⎕NQ s.b.l'KeyPress' ' ' ⋄ wait 0
 s.a  PageDeactivate 
 s.b  PageActivate  s.a 
 s.b  PageChanged  1
      key'o' 111 79 4 ⋄ key'k' 107 75 4
 s.b  PageDeactivate 
 s.a  PageActivate  s.b 
 s.a  PageChanged  1
      2 ⎕NQ s.a'PageChanged' 0 ⋄ s.(a b).Changed
0 1
⍝ A mnemonic on a covered page does nothing. The page in front is saved.
      2 ⎕NQ s.b'PageActivate' ⋄ key'k' 107 75 4 ⋄ s.a.k.State
1
      _←0 ⎕SAVE'sheet'
      ⎕LOAD'sheet'
      s.PageActive,s.(a b).Changed
#.s.b 0 1
⍝ Escape cancels; Close may be refused. Enter applies and closes.
      s.onClose←¯1 ⋄ wait 0 ⋄ key'' 0 27 0
 s.b  PageCancel 
      s.onClose←0 ⋄ key'' 0 13 0 ⋄ ⎕NC's'
 s.b  PageApply 
0
⍝ Enter takes a wizard forward, unless a callback refuses or chooses another page. Finish closes nothing by itself.
      's'⎕WC'PropertySheet'('Style' 'Wizard')('Event' 1001 1)
      _←{('s.',⍵)⎕WC'PropertyPage'('Event' 'PageFinish' 'tell')}¨'abc'
      s.PageActive←'s.a' ⋄ s.onSetWizard←'tell' ⋄ wait 0
      s.a.onPageNext←¯1 ⋄ key'' 0 13 0 ⋄ s.PageActive
#.s.a
      s.a.onPageNext←0 ⋄ key'' 0 13 0 ⋄ s.PageActive
 #.s  SetWizard  1 1 0   
#.s.b
      skip←{s.PageActive←'s.c' ⋄ 1} ⋄ s.b.onPageBack←'skip' ⋄ key'b' 98 66 4 ⋄ s.PageActive
#.s.c
      key'' 0 13 0
 s.c  PageFinish 
      2 ⎕NQ s.c'PageBack' ⋄ s.PageActive
#.s.b
      s.SetWizard 1 0 0 ⋄ key'n' 110 78 4 ⋄ s.PageActive
#.s.b
      s.SetWizard 0 0 1 'D&one' ⋄ key'o' 111 79 4
 s.b  PageFinish 
⍝ What the methods have done to the buttons is saved.
      s.CancelToClose ⋄ _←0 ⎕SAVE'sheet'
      ⎕LOAD'sheet'
      s.b.onPageCancel←'tell' ⋄ s.onClose←¯1 ⋄ key'b' 98 66 4 ⋄ key'' 0 27 0 ⋄ key'o' 111 79 4
 s.b  PageFinish 
⍝ When the page in front goes, the first takes over.
      ⎕EX's.b' ⋄ s.PageActive
#.s.a
      s.a.onPageNext←'end' ⋄ end←{_←⎕EX's'} ⋄ wait 0 ⋄ key'' 0 13 0 ⋄ ⎕NC's'
0
⍝ A date that the user changes marks its page too.
      's'⎕WC'PropertySheet' ⋄ 's.a'⎕WC'PropertyPage' ⋄ 's.a.d'⎕WC'DateTimePicker' ⋄ 's.b'⎕WC'PropertyPage' ⋄ 's.b.d'⎕WC'Calendar'
      {s.PageActiveObject←⍵ ⋄ was←⍵.Changed ⋄ _←1 ⎕NQ ⍵.d'GotFocus' ⋄ _←1 ⎕NQ ⍵.d'KeyPress' '' 0 38 0 ⋄ was,⍵.Changed}¨s.(a b)
 0 1  0 1 
⍝ So does an item that he chooses in a tree or list.
      's'⎕WC'PropertySheet' ⋄ 's.a'⎕WC'PropertyPage' ⋄ 's.a.d'⎕WC'TreeView'('aa' 'bb') ⋄ 's.b'⎕WC'PropertyPage' ⋄ 's.b.d'⎕WC'ListView'('aa' 'bb')('View' 'Report')
      {s.PageActiveObject←⍵ ⋄ ⍵.d.SelItems←1 0 ⋄ was←⍵.Changed ⋄ _←1 ⎕NQ ⍵.d'GotFocus' ⋄ _←⍵.d{1 ⎕NQ ⍺'KeyPress' '' 0 35 0}¨1 2 ⋄ was,⍵.Changed}¨s.(a b)
 0 1  0 1 
