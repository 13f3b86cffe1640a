⍝ 201⌶ names the codes of colours: group, code, name, class in a colour scheme. 200⌶ gives one for each character.
      t←201⌶0 ⋄ ⍴t ⋄ (⊂34 54 71+1)⌷t ⋄ ¯1↑t
      c←{⍺←1 ⋄ ↑{⊃,/'.',¨⍕¨(1,2≠/⍵)/⍵}¨200⌶⍵ ⍺}
⍝ Names in the header are local, and so are those on lines behind it, and labels.
      c 'r←a f b;⎕IO;x' ' ;y' 'L:x←⎕io+y⊣z ⍝ why' '→L ⋄ ''open'
⍝ A keyword without its partner, and with it.
      c 'f' ':If a' ':For i :In b' ':EndFor' ⋄ c 'f' ':If a' ':EndIf'
⍝ Direct functions and operators, brackets on several lines, idioms.
      c 'g←{' 'a:({⍵' '}5)' '}' ⋄ c 'f' 'o←{⍺⍺ ⍵⍵ ⍵}' 'x←{⍵}3' '⊃⌽,(a['
⍝ A fault in one function of a script leaves the others alone.
      512 c ':Class A: B,C' ':Field Public Shared N←1' '∇r←f x' ':Implements Method m' ':If x' 'r←x' '∇' '∇g' ':If 1' ':EndIf' '∇' ':EndClass'
      256 c ':Namespace' ':Using System, "a b"' ':Require file://x ⍝ y' ':Require x' ':Section any text'
⍝ Lines of the session: commands, and names that are local now.
      ⎕FX 'r←h x' 'r←2048 c ''x←y+⎕io'' '')load x ⍝ y'' '']a b''' ⋄ h 1
      {0::⎕EN ⋄ 200⌶⍵}¨(1 2)'abc'(2 2⍴⊂'a')(⊂2 2⍴'a')('a' 1)
