⍝ Instances that are made in loops which have been translated.
      ⎕FIX':Class C' ':Field Public f←0' '∇make x' ':Access Public' ':Implements Constructor' 'f←100÷x' (,'∇') ':EndClass'
      ⎕FX'r←last v;i' ':For i :In v' 'r←⎕NEW C i' ':EndFor'
last
      (last 99⍴4).f ⋄ ≢⎕INSTANCES C
25
0
      (last(99⍴4),0).f
DOMAIN ERROR: Divide by zero
make[3] f←100÷x
»             ∧
      )SI
[#.[C]] #.C.make[3]*
#.last[2]
      x←5 ⋄ →⎕LC
20
      ⎕FX'r←safe i' ':Trap 11' 'r←⎕NEW C i' 'r←r.f' ':Return' ':Else' 'r←-⎕EN' ':EndTrap'
safe
      +/safe¨(99⍴50),0 50 0 ⋄ ≢⎕TRAP
178
0
      ⎕FX'r←local i;⎕IO' '⎕IO←0' 'r←⎕NEW C i'
local
      ∪({local ⍵}¨99⍴1).⎕IO ⋄ ⎕IO
0
1
      
