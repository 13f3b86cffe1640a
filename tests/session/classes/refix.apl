      try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
⍝ Instances keep their fields, and get the new members.
      ⎕FIX':Class A' ':Field Public kept←1' ':Field Public gone←2' '∇r←f' ':Access Public' 'r←''old''' '∇' '∇r←g y' ':Access Public' 'r←y+kept' '∇' ':EndClass'
      ⎕FIX':Class B:A' ':Field Public b←0' ':EndClass'
      x←⎕NEW A ⋄ y←⎕NEW B ⋄ x.kept←5 ⋄ y.(kept b)←6 7 ⋄ class←,A ⋄ g←x.g
      ⎕FIX':Class A' ':Field Public kept←1' ':Field Public new←3' '∇r←f' ':Access Public' 'r←''new''' '∇' '∇r←g y;t' ':Access Public' 't←y×2' 'r←t÷y' '∇' ':EndClass'
      x.(kept new f)
5 3  new 
      y.(kept b new f)
6 7 3  new 
      try'x.gone'
VALUE ERROR: Undefined name: gone
      class≡,A
1
      g 1
6
⍝ A definition with errors, or one that would derive from itself, leaves the old one standing.
      try'(⎕FIX⍠''Quiet'' 1)'':Class A'' '':Field'' '':EndClass'''
DOMAIN ERROR: a field must have a name
      try'(⎕FIX⍠1)'':Class A'' '':Field a'''
DOMAIN ERROR: namespace, class, or interface not terminated
      try'(⎕FIX⍠''Quiet'' 1)'':Class A:B'' '':EndClass'''
DOMAIN ERROR: recursive class definition detected
      y.f
new
⍝ A suspended method goes on as the new one, with its local names.
⍝ (not compiled)
      ⎕FIX':Class S' ':Field Public k←1' '∇r←g y;t' ':Access Public' 't←y×2' 'r←t÷0' '∇' ':EndClass'
      s←⎕NEW S ⋄ s.k←50
      100+s.g 3
DOMAIN ERROR: Divide by zero
g[3] r←t÷0
»        ∧
      #.⎕FIX':Class S' ':Field Public k←1' '∇r←g y;t' ':Access Public' 't←y×2' 'r←t+k' '∇' ':EndClass'
      →⎕LC
156
⍝ So does a function of a namespace, and references lead to the new one.
⍝ (not compiled)
      ⎕FIX':Namespace N' '∇r←f y' 'r←y÷0' '∇' ':Class In' ':Field Public a←1' ':EndClass' ':EndNamespace'
      n←N ⋄ i←⎕NEW N.In
      N.f 2
DOMAIN ERROR: Divide by zero
f[1] r←y÷0
»        ∧
      #.⎕FIX':Namespace N' 'v←4' '∇r←f y' 'r←y×v' '∇' ':Class In' ':Field Public b←2' ':EndClass' ':EndNamespace'
      →⎕LC
8
      n.v i.b
4 2
      )si
⍝ A loop that runs in another thread meanwhile keeps its variables.
      ⎕FIX':Class W' ':Field Public n←0' '∇r←Go;i;j' ':Access Public' ':For i j :In (1 2)(3 4)' 'n+←⎕TGET 1' ':EndFor' 'r←n,i,j' '∇' ':EndClass'
      w←⎕NEW W ⋄ t←{w.Go}&0
      :While 0=≢⎕TREQ t ⋄ ⎕DL 0.001 ⋄ :EndWhile
      ⎕FIX ⎕SRC W ⋄ 5 ⎕TPUT 1 ⋄ 6 ⎕TPUT 1 ⋄ ⎕TSYNC t
11 3 4
⍝ A direct function goes on as the new one too, also under calls of itself.
⍝ (not compiled)
      ⎕FIX':Namespace D' 'f←{' 'a←⍵' '⍵>1:1+f ⍵-1' 'a÷0' '}' ':EndNamespace'
      D.f 3
DOMAIN ERROR: Divide by zero
f[3] a÷0
»      ∧
      #.⎕FIX':Namespace D' 'k←10' 'f←{' 'a←⍵' '⍵>1:1+f ⍵-1' 'a×k' '}' ':EndNamespace'
      →⎕LC
12
⍝ A repair also serves another thread that is suspended in the method.
⍝ (not compiled)
      ⎕FIX':Class V' ':Field k←5' '∇r←M x;t' ':Access Public' 't←x' 'l:r←t÷0' '∇' ':EndClass'
      v←⎕NEW V ⋄ 100+⎕TSYNC v.M&1
2:DOMAIN ERROR: Divide by zero
M[3] l:r←t÷0
»          ∧
      z←⎕TSYNC{#.⎕FIX':Class V' ':Field k←5' '∇r←M x;t' ':Access Public' 't←x' 'l:r←t+k' '∇' ':EndClass'}&0
      →⎕LC
106
⍝ What has been derived from a function follows it, also when a whole source is fixed again.
      )CLEAR
clear ws
      one←'∇r←f x' 'r←x+1' '∇' ⋄ two←'∇r←g x' 'r←-x' '∇' ⋄ _←2 ⎕FIX one,two ⋄ each←f¨ ⋄ both←f∘g
      one[2]←⊂'r←x×10' ⋄ _←2 ⎕FIX one,two ⋄ (each 1 2)(both 3)
 10 20  ¯30
      one[2]←⊂'r←x×99' ⋄ _←2 ⎕FIX one,(⊂':Namespace in'),(⊂':EndNamespaces')
line(4,0) : error AC0037: unrecognised keyword encountered ":EndNamespaces"
»                                                            ∧
Complete: 1 error.
DOMAIN ERROR: unrecognised keyword encountered
»      one[2]←⊂'r←x×99' ⋄ _←2 ⎕FIX one,(⊂':Namespace in'),(⊂':EndNamespaces')
»                             ∧
      (f 1)(each 1 2)(both 3)
99  99 198  ¯297
