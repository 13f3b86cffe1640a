⍝ ⎕ATX.
      why←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      ⎕FX¨('{r}←{a}shy b' 'r←b')('(f op g)b' 'f b')(,⊂'none')
      direct←{⍺+⍵} ⋄ sum←+/ ⋄ array←⍳1000 ⋄ space←⎕NS ⍬
      names←'shy' 'op' 'none' 'direct' 'sum' 'array' 'space' 'nobody' '3x'
      ↑10 11 12 30 31 32 40 41 42⎕ATX names
¯1   0   0    1    1    0   0    0  0
¯2   1   0   ¯2   ¯2    0   0    0  0
 0   2   0    0    0    0   0    0  0
 1   1   1    1    0   ¯1   1   ¯1 ¯1
 1   1   1    1    0   ¯1   1   ¯1 ¯1
 1   1   1    1    0   ¯1   1   ¯1 ¯1
 3   4   3    3    3    2   9    0 ¯1
 1   1   1    2    3    1   1    0  0
 3.1 4.1 3.1  3.2  3.3  2.1 9.1  0 ¯1
      1⎕LOCK'shy' ⋄ 2⎕LOCK'op'
      30 31⎕ATX'shy' 'op'
 0 1  1 0 
      (⎕AN '' '')≡20⎕ATX'none' 'shy' 'array'
1
      ((2⎕AT'none')⍬)≡22⎕ATX'none' 'array'
1
      ((⊃1⎕DT⊂22⎕ATX'none'),¯1)≡21⎕ATX'none' 'array'
1
      (⎕SIZE names)≡23⎕ATX names
1
      +{⍺⍺ 42⎕ATX'⍺' '⍵' '⍺⍺' '∇'}1
0 2.1 3.3 3.2
      (0⎕ATX'op')(0 40⎕ATX'op')(0⎕ATX⊂'op')(40⎕ATX⊂'op')(40 41⎕ATX⊂'op')≡'op'('op' 4)(⊂'op')4(⊂4 1)
1
      (⍬⎕ATX'op')(40⎕ATX 0⍴⊂'')(⍬⎕ATX'op' 'op')≡(0⍴⊂'  ')⍬(0⍴⊂'  ' '  ')
1
      (('∇ r←one' '  r←1   ⍝ as typed' '∇' ':Namespace two' ':EndNamespace')'UTF-16LE-BOM'(13 10))⎕NPUT'both.apl'
      2⎕FIX'file://both.apl'
      50 51 53 54 55⎕ATX'one'
 both.apl  UTF-16LE-BOM  13 10  0 3
      54 55⎕ATX'two'
3 2
      ≢52⎕ATX'one'
8
      '' '' '' ⍬ 0 0(0⍴⊂'')≡50 51 52 53 54 55 60⎕ATX'none'
1
      ↑60⎕ATX'one'
∇ r←one           
  r←1   ⍝ as typed
∇                 
      ((⎕SRC two)(⎕NR'direct')(⎕NR'sum')(0⍴⊂''))≡62⎕ATX'two' 'direct' 'sum' 'shy'
1
      ⎕NDELETE'both.apl' ⍝ the workspace has its text, too
      60 61 62⎕ATX'one'
  ∇ r←one    r←1   ⍝ as typed  ∇     r←one   r←1   ⍝ as typed    ∇ r←one    
»      r←1   ⍝ as typed  ∇  
      ↑why¨'⎕ATX''op''' '63⎕ATX''op''' '1⎕ATX''op''' '''a''⎕ATX''op''' '(2 2⍴0)⎕ATX''op''' '0⎕ATX 2 2⍴''a''' '0⎕ATX 1 2' '0⎕ATX 1 1⍴⊂''op'''
SYNTAX ERROR: The function requires a left argument
DOMAIN ERROR: Invalid left argument                
DOMAIN ERROR: Invalid left argument                
DOMAIN ERROR: Invalid left argument                
RANK ERROR: Invalid left argument                  
RANK ERROR:                                        
DOMAIN ERROR:                                      
RANK ERROR: Invalid right argument                 
