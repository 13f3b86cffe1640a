⍝ run with: MAXWS=64M
⍝ A numbered property behaves as the array that it stands for, whatever meets it.
      c←':Class C' ':Field Public d' ':Field Public calls←0' ':Property Numbered Default P' ':Access Public' '∇r←Shape' 'r←⍴d' '∇'
      ⎕FIX c,'∇r←Get a' 'r←d[a.Indexers] ⋄ calls+←1' '∇' '∇Set a' 'd[a.Indexers]←a.NewValue' '∇' ':EndProperty' ':EndClass'
      x←⎕NEW C
      same←{(⍎'V'⎕R'x.P'⊢⍵)≡⍎'V'⎕R'x.d'⊢⍵}
      x.d←'ab' 'cde' 'f'
      same¨'2⊃V' '2 3⊃V' '0↑V' '3↓V' '0/V' 'V[⍬]' '1 ¯1 1/V' '5↑V' 'V[2 2⍴1 2]' 'V[]' '7 V[1]' 'V[⊂(,2)(,3)]' '{⌽V}¨1 2'
1 1 1 1 1 1 1 1 1 1 1 1 1
      x.d←2 3 1
      same¨'-⍣V[2]⊢1' '-⍣(⊃⌽V)⊢1' '0@V⍳4' '(V∘+)1' '(V+⊢)1' '{v←⍳3 ⋄ v[V]←V ⋄ v}0' '{f←V∘+ ⋄ f ⍵}1' '{⎕IO←0 ⋄ V[⍵]}0'
1 1 1 1 1 1 1 1
      to←{x.d←⍳5 ⋄ _←⍎'V'⎕R⍺⊢⍵ ⋄ x.d} ⋄ alike←'x.d'∘to≡'x.P'∘to
      alike¨'(2↑V)←8 9' '(⊃V)←7' '(2⊃V)+←7' 'V[2 3]+←1' '(1 0 1/3↑V)×←9' '(⌽V)←V' '(2 2⍴V)←⍳2 2' 'V[V⍳3]←0' '((V>2)/V)-←1'
1 1 1 1 1 1 1 1 1
      x.d←2 3⍴⍳6
      same¨'V[2;3]' 'V[;1]' 'V[⊂1 2]' '(⊂2 1)⊃V' '2⌷V' '⍉V' 'V[⍬;]'
1 1 1 1 1 1 1
      x[;2]←7 8 ⋄ x[1;1]+←10 ⋄ x[2 2;3]+←1 ⋄ x.d
11 7 3
 4 8 8
      {0::⎕EN ⋄ ⍎⍵}¨'x[3;1]' 'x[1]' 'x[1;.5]' 'x[1;]←1 2'
3 4 11 5
⍝ Only the items in use are asked for.
      x.calls←0 ⋄ (⊃⌽,x.P),x[1;2],⍴x.P ⋄ x.calls
8 7 2 3
2
⍝ One item of very many costs no more than one of few.
      ⎕FIX':Class Big' ':Property Numbered Default P' ':Access Public' '∇r←Shape' 'r←1E7' '∇' '∇r←Get a' 'r←a.Indexers' '∇' ':EndProperty' ':EndClass'
      (⎕NEW Big)[9999999 5]
9999999 5
⍝ Items that are arrays or references.
      x.d←(1 2)(3 4)5 ⋄ x.P[1],←9 ⋄ x.d
 1 2 9  3 4  5
      same¨'↑V' '⊆V' '{⎕ML←2 ⋄ ⊃V}0'
1 1 1
      x.d←⎕NS¨'' '' ⋄ x.d.n←1 2 ⋄ x.P[2].n←5 ⋄ same¨'V[2].n' '(⌽V).n' '⍴V[⍬]'
1 1 1
⍝ Brackets and ⌷ use a default property without asking for access, in translated code and as targets too.
      c←':Class D' ':Field v←10 20 30' ':Property Numbered Default P' '∇r←Shape' 'r←⍴v' '∇' '∇r←Get a' 'r←v[a.Indexers]' '∇' '∇Set a' 'v[a.Indexers]←a.NewValue' '∇' ':EndProperty'
      c,←⊂':EndClass' ⋄ ⎕FIX c ⋄ d←⎕NEW D ⋄ d[2] ⋄ ∪{-d[2]}¨⍳60 ⋄ ∪{(⍵-d[2])(5,d[2 3])}¨60⍴1 ⋄ (2⌷d)←55 ⋄ d[1]←7 ⋄ 2⌷d ⋄ d[⍳3]
20
¯20
 ¯19  5 20 30  
55
7 55 30
      c←':Class E' ':Property Keyed Default P' '∇r←Get a' 'r←⌽⊃⊃a.Indexers' '∇' ':EndProperty' ':EndClass' ⋄ ⎕FIX c ⋄ (⎕NEW E)[⊂'k']
k
⍝ What the accessor refuses is shown at the brackets.
      part←{k←3 ⋄ b←(⌈1)+d[⍵] ⋄ b} ⋄ part 9
INDEX ERROR
part[0] part←{k←3 ⋄ b←(⌈1)+d[⍵] ⋄ b} ⋄ part 9
»                            ∧
