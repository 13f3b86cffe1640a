⍝ An open text shows what its name stands for, whoever has changed that. Here texts are asked for by their numbers.
      lines←{↑3(2024⌶)⍵} ⋄ key←{(4 ⍺)(2024⌶)⍵}
      A←'xyz' ⋄ {}lines'A'
      A[2]←'Q'
      lines 1
xQz
      A,←'zz'
      lines 1
xQzzz
      (2↑A)←'12'
      lines 1
12zzz
      {}⎕FX'hot n;i' ':For i :In ⍳n' 'A[1+3|i]←''abc''[1+3|i]' 'A,←''.''' ':End' ⋄ hot 100
      ⍴lines 1
1 105
      ⎕EX'A' ⋄ A←'one' 'two'
      lines 1
one
two
      ⎕EX'A' ⋄ A←{⍵+1}
      lines 1
A←{⍵+1}
⍝ Numbers are only shown, and followed, too.
      N←1 2 3 ⋄ {}lines'N'
      N[2]←9
      lines 2
1 9 3
      N←'text'
      lines 2
text
⍝ What the user has typed stays.
      'x'key 2
      N←'newer'
      lines 2
xtext
      'QT'key 2 ⋄ 'QT'key 1
⍝ Functions and scripts, however they are defined, and in a namespace.
      'ns'⎕NS'' ⋄ ns.f←{⍵} ⋄ {}lines'ns.f' ⋄ ns.f←{⍵+222}
      lines 1
f←{⍵+222}
      ns.(⎕FX'f x' 'x')
f
      lines 1
 f x
 x  
      {}⎕FIX':Namespace S' 'a←1' ':EndNamespace' ⋄ {}lines'S' ⋄ {}⎕FIX':Namespace S' 'b←2' ':EndNamespace'
      lines 2
:Namespace S 
b←2          
:EndNamespace
      'QT'key 1 ⋄ 'QT'key 2 ⋄ C←'copied' ⋄ ⎕SAVE'other'
      C←'mine' ⋄ {}lines'C'
      'C'⎕CY'other'
      lines 1
copied
      )ERASE C
      lines 1
copied
⍝ A text that was written here takes newer values as one step: Undo brings back what was written.
      'b'key 1 ⋄ 'FX'key 1 ⋄ C
bcopied
      C←'cc'
      C←'dd'
      lines 1
dd
      'BK'key 1 ⋄ lines 1 ⋄ 'QT'key 1
bcopied
⍝ A function from a file that others have changed and fixed again.
      (⊂'r←q' 'r←1')⎕NPUT'q.aplf' ⋄ {}2⎕FIX'file://q.aplf' ⋄ {}lines'q'
      (⊂'r←q' 'r←2')⎕NPUT'q.aplf'1 ⋄ {}2⎕FIX'file://q.aplf'
      lines 1
r←q
r←2
      'QT'key 1
⍝ Stops that are set in the session outlast an edit, and so do those that the editor's user has set.
      {}⎕FX'f' 'a' 'b' 'c' ⋄ {}lines'f' ⋄ 'DC'key 1 ⋄ 'DC'key 1 ⋄ 'DC'key 1 ⋄ 'BP'key 1
      1 2⎕STOP'f'
      'UC'key 1 ⋄ 'x'key 1 ⋄ 'EP'key 1 ⋄ ⎕STOP'f'
1 2 3
⍝ A line above has come meanwhile.
      ⍬⎕STOP'f' ⋄ {}lines'f' ⋄ 'DC'key 1 ⋄ 'ER'key 1
      3⎕STOP'f'
      'EP'key 1 ⋄ ⎕STOP'f'
4
⍝ A function that is derived from another has no lines that could have stops.
      ⎕FIX':Namespace lib' 'v←1' 'each←{⍵}¨' ':EndNamespace' ⋄ {}lines'lib' ⋄ 'DC'key 1 ⋄ 'x'key 1
      1⎕STOP'f'
      2⊃3(2024⌶)1 ⋄ 'QT'key 1
xv←1
⍝ The text of a file stays whole when its function becomes a copy of another one.
      (⊂'ff←{1}' '∇ r←gg x' 'r←x' '∇')⎕NPUT'fg.aplf' ⋄ {}2 ⎕FIX'file://fg.aplf' ⋄ {}lines'ff' ⋄ ff←gg
      lines 1
ff←{1}  
∇ r←gg x
r←x     
∇       
