      put←{_←(⊂⍵)⎕NPUT ⍺ 1}
      ⎕MKDIR'lib'
      'lib/a.apln'put':Require file://b.aplc' ':Namespace A' 'v←(⎕NEW #.B).n' ':EndNamespace'
      'lib/b.aplc'put'⍝!:Require file://a.apln' ':Class B' ':Field Public n←3' ':EndClass'
      'f.aplf'put'r←f x' 'r←x+1'
⍝ Files that require each other are fixed once; a required file changes no name that has a value.
      ⎕FIX'file://lib/a.apln'
      A.v
3
      ⎕FIX'file://lib/a.apln'
line(1,0) : warning AC0118: B already has a value, and cannot be overwritten by :Require ":Class B"
»                                                                                          ∧
      +2 ⎕FIX'file://f.aplf'
 f 
      ⎕FIX':Require file://none' ':Namespace' ':EndNamespace'
line(0,9) : error AC0116: cannot read required file ":Require file://none"
»                                                              ∧
Complete: 1 error.
DOMAIN ERROR: cannot read required file
»      ⎕FIX':Require file://none' ':Namespace' ':EndNamespace'
»      ∧
      ⎕FIX'file://none'
FILE NAME ERROR: none: Unable to open file ("No such file or directory")
»      ⎕FIX'file://none'
»      ∧
      'notes'put,⊂'some, words.'
      ⎕FIX'file://notes'
DOMAIN ERROR: The type of code in "notes" could not be inferred
»      ⎕FIX'file://notes'
»      ∧
⍝ A linked source is the file's, as it is now.
      ↑⎕SRC B
:Class B         
:Field Public n←3
:EndClass        
      'lib/b.aplc'put':Class B' ':EndClass'
      ↑⎕SRC B
:Class B 
:EndClass
      6↑5179⌶'f'
 f  #  3  f.aplf  0 2
      {⍵[⍋⍵]}4⊃¨5177⌶⍬
 f.aplf  lib/a.apln  lib/b.aplc 
      ⊃¨5174⌶'./f.aplf'
 f 
      ≢5176⌶⍬
3
      (5178⌶'f'),5178⌶'f'
0 1
      (⎕FIX⍠'Link' 0)'file://lib/b.aplc' ⋄ ⎕NDELETE'lib/b.aplc'
      ↑⎕SRC B
:Class B 
:EndClass
      ↑5175⌶¨(,⊂':class X')('⍝' 'r←f x')(,⊂'[1]')(,⊂'<a>')('f←{⍵}' 'g←{⍵}')(,⊂'')
1   512 1
1 16384 1
1    16 2
1   128 3
1 16384 1
0    16 0
⍝ The workspace keeps the text, too, for when the file can't be read.
      src←,¨':Class K' '∇ r←two' ':Access Public Shared' 'r←2' '∇' ':EndClass' ⋄ 'lib/k.aplc'put src ⋄ {}⎕FIX'file://lib/k.aplc' ⋄ {}0 ⎕SAVE'kept' ⋄ 'gone'⎕NMOVE'lib'
      ⎕LOAD'kept'
      src≡⎕SRC K ⋄ 'gone/k.aplc'put':Class K' ':EndClass' ⋄ 'lib'⎕NMOVE'gone' ⋄ ≢⎕SRC K
1
2
      ⎕NDELETE'lib/k.aplc' ⋄ ⎕MKDIR'lib/k.aplc' ⋄ src≡⎕SRC K
1
⍝ So it can be edited, and is fixed though there is no folder for the file. Where there is one, it gets its text back.
      ⎕NDELETE'lib/k.aplc' ⋄ 'gone'⎕NMOVE'lib' ⋄ t←3(2024⌶)'K' ⋄ t[4]←⊂'r←3' ⋄ (3 t)(2024⌶)'K' ⋄ (4 'EP')(2024⌶)'K' ⋄ K.two,⎕NEXISTS'lib'
There was an error ("FILE NAME ERROR: lib/k.aplc: Unable to create file (No such file or directory)") with the specified file
3 0
      'lib'⎕NMOVE'gone' ⋄ t←3(2024⌶)'K' ⋄ t[4]←⊂'r←4' ⋄ (3 t)(2024⌶)'K' ⋄ (4 'EP')(2024⌶)'K' ⋄ K.two(4⊃⊃⎕NGET'lib/k.aplc' 1)
4  r←4 
⍝ Without their link they keep the text that was fixed, and so does what stands in them.
      (⊂':Namespace V' ':EndNamespace' ':Namespace W' 'v←1' ':Class In' ':EndClass' 'f←{v}' ':EndNamespace')⎕NPUT'vw' ⋄ {}2 ⎕FIX'file://vw'
      (5178⌶'V'),(5178⌶'W'),5178⌶'W' ⋄ ⎕NDELETE'vw' ⋄ 2⊃¨⎕SRC¨V W W.In
1 0 1
 :EndNamespace  v←1  :EndClass 
      2⊃3(2024⌶)'W.f'
v←1
      (5178⌶K),5178⌶K ⋄ 4⊃⎕SRC K
0 1
r←4
⍝ Who loads a workspace from elsewhere, or copies from it, finds the sources that lie beside it.
      )CLEAR
clear ws
      ⎕MKDIR'p' ⋄ (⊂':Namespace U' 'v←1' ':EndNamespace')⎕NPUT'u.apln' ⋄ ⎕FIX'file://u.apln' ⋄ {}0 ⎕SAVE'p/w' ⋄ 'p/u.apln'⎕NMOVE'u.apln'
      (⊂':Namespace U' 'v←2' ':EndNamespace')⎕NPUT'p/u.apln' 1
      ⎕LOAD'p/w'
      ¯2↑'/'(≠⊆⊢)4⊃⊃5177⌶⍬
 p  u.apln 
      2⊃⎕SRC U
v←2
      )CLEAR
clear ws
      'U'⎕CY'p/w' ⋄ 2⊃⎕SRC U
v←2
⍝ So does he who has a file of that name himself; what came from this one stays with it.
      ⎕EX'U' ⋄ (⊂':Namespace U' 'v←3' ':EndNamespace')⎕NPUT'u.apln' ⋄ ⎕FIX'file://u.apln'
      'x'⎕NS'' ⋄ 'U'x.⎕CY'p/w' ⋄ 2⊃¨⎕SRC¨U x.U
 v←3  v←2 
⍝ Single functions take their links along as well, and those of ⎕SE keep them when the workspace goes.
      (⊂,⊂'r←Tax y')⎕NPUT'p/tax.aplf' ⋄ {}2 ⎕FIX'file://p/tax.aplf' ⋄ {}⎕SE.(2 ⎕FIX'file://p/tax.aplf') ⋄ {}0 ⎕SAVE'taxes'
      )CLEAR
clear ws
      'Tax'⎕CY'taxes' ⋄ 4⊃¨5179⌶¨'Tax' '⎕SE.Tax'
 p/tax.aplf  p/tax.aplf 
      ⎕SE.⎕EX'Tax'
⍝ Each part is found by its name, wherever it stands by now. One that the file no longer has is as it was fixed.
      )CLEAR
clear ws
      put←{_←(⊂⍵)⎕NPUT ⍺ 1}
      'parts'put':Namespace X' 'in←1' ':Namespace In' ':EndNamespace' ':EndNamespace' 'f←{⍵' '}' '∇r←g x' 'r←x' '∇' ':Class Y' ':EndClass'
      {}2 ⎕FIX'file://parts' ⋄ 'parts'put'⍝ theirs' 'f←{' '⍝ new' '⍵}' ':Namespace In' ':EndNamespace' ':Namespace X' ':Namespace In' '⍝ in' ':EndNamespace' ':EndNamespace' '∇g' '∇'
      ↑⎕SRC¨X X.In Y
 :Namespace X   :Namespace In  ⍝ in           :EndNamespace  :EndNamespace 
 :Namespace In  ⍝ in           :EndNamespace                               
 :Class Y       :EndClass                                                  
      62 ⎕ATX(,'f')(,'g')
  f←{  ⍝ new  ⍵}    ∇g  ∇  
      'parts'put'⍝ cut short' ':Namespace X' ':Namespace In' 'in←2' ⋄ ⎕SRC¨X X.In
  :Namespace X  :Namespace In  in←2    :Namespace In  in←2  
