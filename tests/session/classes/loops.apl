⍝ Code that runs often is translated: it must still tell instances and levels apart, and keep out of what is private.
⍝ stress every 50
      a←':Class A' ':Field Public n←0' ':Field own←1' ':Field Public Shared log←⍬' ':Field Public ReadOnly k←2'
      a,←'∇r←Step x;j' ':Access Public' ':For j :In ⍳x' 'n+←twice own' ':EndFor' 'log,←x ⋄ r←n' '∇' 'twice←{k×⍵}'
      ⎕FIX a,'∇r←Sum x' ':Access Public' 'r←{⍵=0:own ⋄ ⍵+∇ ⍵-1}x' '∇' ':EndClass'
      ⎕FIX':Class B:A' ':Field own←10' '∇Both x;j' ':Access Public' ':For j :In ⍳x' 'n←own+Step 1' ':EndFor' '∇' ':EndClass'
      x←⎕NEW A ⋄ y←⎕NEW B
      z←⎕FX'run m;j;o' ':For j :In ⍳m' ':For o :In x y' 'o.n←1+o.Step 3' 'o.n+←1' ':EndFor' 'y.Both 2' ':EndFor'
      run 200
      x.n y.n (≢A.log)
1600 6400 800
      +/(200⍴x y).Sum 4
2200
      z←⎕FX'r←peek all;o' 'r←0' ':For o :In all' ':Trap 6' 'r+←o.own' ':EndTrap' ':EndFor'
      p←⎕NS'' ⋄ p.own←1 ⋄ peek 300⍴p x y
100
⍝ Methods as operands and under names keep their level.
      f←y.Sum ⋄ (f∘f)2
11
      (y.Sum⍣2)2
11
      x.Sum{⍺⍺ ⍵}3
7
⍝ Instances that call each other, each in the middle of the same method.
      ⎕FIX':Class L' ':Field Public next←0' ':Field Public v' '∇r←Total;t' ':Access Public' 't←v ⋄ r←0' ':If next≢0 ⋄ r←next.Total ⋄ :EndIf' 'r+←t' '∇' ':EndClass'
      l←⎕NEW¨100⍴L ⋄ l.v←⍳100 ⋄ (¯1↓l).next←1↓l
      (⊃l).Total
5050
      ⎕EX'l' ⋄ ≢⎕INSTANCES L
0
