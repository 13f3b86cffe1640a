⍝ A function's local names go along into a :With, and come back. What the space has under those names is hidden meanwhile.
      'a.b'⎕NS'' ⋄ x←'root' ⋄ a.x←'a' ⋄ a.v←10
      _←⎕FX'r←n add y;x;⎕IO;f' 'x←1 ⋄ ⎕IO←0 ⋄ f←{⍵+x}' ':With n' 'r←v+f y ⋄ made←⍳2 ⋄ x←2' ':With b ⋄ r,←x ⋄ x←3 ⋄ :End' ':EndWith' 'r,←x,⎕THIS'
      ∪{a add 5}¨⍳40 ⋄ x a.x a.made ⎕IO a.⎕IO ⋄ a.⎕NL-2 3
 16 2 3  #  
 root a 0 1  1 1
 made  v  x 
⍝ References can be used there, also after a jump out of it, but are no names of that space.
      own←⎕JSON'{"v":1,"other":{"v":2}}'
      _←⎕FX'r←lent ref;other;more;late;i' 'other←⎕JSON''{"v":3}'' ⋄ more←ref' ':For i :In 0⍴⍨40' ':With ref' 'ref.v+←1 ⋄ r←(⎕NL ¯9)(other.v,more.v)((⎕NS ref).⎕NL ¯9) ⋄ late←⎕THIS' ':With more ⋄ r,←⊂(⎕NL ¯2 9),v,ref.v ⋄ :End' 'more←other' ':End' 'more←ref' ':End' 'r,←(⎕NL ¯9)(other.v,more.v,late≡ref)'
      lent own ⋄ own.⎕NL ¯2 9
   3 41     i  r  v  41 41   a  late  more  other  own  ref   3 41 1 
 other  v 
      _←⎕FX'r←jump other;i' 'i←0' 'again:i+←1' ':With other ⋄ →(i<3)/again ⋄ :End' 'r←i other.v' ⋄ jump own
3 41
      own.other.v
2
      _←⎕FX'r←drop ref' ':With ref' 'r←⎕EX''ref'' ⋄ r,←⎕NC''ref'' ⋄ ref←5 ⋄ r,←ref' ':End' 'r,←ref' ⋄ drop own ⋄ own.⎕NC'ref'
1 0 5 5
0
      _←⎕FX'r←inside ref' 'r←ref' ':With r ⋄ →0 ⋄ :End' ⋄ own≡inside own
1
      _←⎕FX'torn ref' ':With ref' 'ref.v÷0' ':End' 'ref' ⋄ torn own
DOMAIN ERROR: Divide by zero
torn[2] ref.v÷0
»             ∧
      ⎕THIS≡ref ⋄ ⎕NL ¯9 ⋄ →⎕LC+1
1
 other 
#.[JSON object]
⍝ It is left by a trapped error, by :Return and by :Continue.
      _←⎕FX'r←caught x' ':Trap 11' ':With a' '÷0' ':End' ':End' 'r←⎕THIS x' ⋄ caught 1
 #  1
      _←⎕FX'r←early x' ':With a' 'r←x' ':Return' ':End' ⋄ (early 1)⎕THIS x a.x
1  #  root a
      _←⎕FX'r←each l;n' 'r←⍬' ':For n :In l' ':With n' ':If n=#.a ⋄ :Continue ⋄ :End' 'r,←⎕THIS' ':End' ':End' ⋄ each a # a.b
 #  #.a.b 
⍝ A suspension stands in it.
      _←⎕FX'r←halt x' ':With a' 'r←x÷0' ':End' 'r←r x ⎕THIS' ⋄ halt 4
DOMAIN ERROR: Divide by zero
halt[2] r←x÷0
»           ∧
      r←x+v ⋄ →⎕LC+1
14 4  # 
⍝ Each thread has its own, and a method keeps what is private to it.
      _←⎕FX'r←wait x' ':With #.a' '⎕TPUT x+10 ⋄ {}⎕TGET x ⋄ r←x' ':End' ⋄ t←wait&¨1 2 ⋄ {}⎕TGET 11 12 ⋄ a.x ⋄ ⎕TPUT 2 1 ⋄ ⎕TSYNC t
a
1 2
      ⎕FIX':Class C' ':Field p←7' '∇r←M o' ':Access Public' ':With o ⋄ r←v ⋄ :End' ':With ⎕THIS ⋄ r,←p ⋄ :End' 'r,←p' '∇' ':EndClass'
      (⎕NEW C).M a
10 7 7
⍝ The names of a loop follow ⎕CS too.
      _←⎕FX'r←roam;i;j' 'r←0' ':For i j :In 60⍴(1 2)(2 3)(3 4)' '⎕CS i⊃#.a # #.a.b' 'r+←j' ':End' ⋄ roam ⋄ ⎕NC↑'i' 'j' 'a.i'
180
0 0 0
      i←500+500 ⋄ _←⎕FX'r←stray n;i' ':For i :In ⍳n' '⎕CS #.a' ':End' 'r←i' ⋄ stray 60 ⋄ i
60
1000
