⍝ Instances that are made in loops which have been translated.
      ⎕FIX':Class C' ':Field Public f←0' '∇make x' ':Access Public' ':Implements Constructor' 'f←100÷x' (,'∇') ':EndClass'
      ⎕FX'r←last v;i' ':For i :In v' 'r←⎕NEW C i' ':EndFor'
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
      +/safe¨(99⍴50),0 50 0 ⋄ ≢⎕TRAP
178
0
      ⎕FX'r←local i;⎕IO' '⎕IO←0' 'r←⎕NEW C i'
      ∪({local ⍵}¨99⍴1).⎕IO ⋄ ⎕IO
0
1
      
⍝ The argument is taken as its strand would hold it. Plain spaces get their names in such loops too.
      ⎕FIX':Class D' ':Field Public f' '∇one x' ':Access Public' ':Implements Constructor' 'f←x' (,'∇') '∇two(x y)' ':Access Public' ':Implements Constructor' 'f←x-y' (,'∇') ':EndClass'
      ⊃⌽{((⎕NEW D ⍵)(⎕NEW D(⍵ 1))(⎕NEW D(⍵ 1 2))(⎕NEW D D)).f}¨⍳99
99 98  99 1 2  #.D 
      r←{n←⎕NS'' ⋄ n.b←⍵ ⋄ n.a←⎕NS ⍬ ⋄ n.a.up←n ⋄ n}¨⍳99 ⋄ +/r.a.up.b ⋄ (⊃⌽r).⎕NL-2 9
4950
 a  b 
⍝ The size of an instance counts its fields.
      x←⎕NEW D 1 ⋄ small←⎕SIZE'x' ⋄ x.f←1E4⍴0.5 ⋄ ⌊0.5+((⎕SIZE'x')-small)÷1E4
8
⍝ An argument holds its items until the call ends, also where a copy of it would be saved: destructors run no sooner.
      z←⎕SE.⎕FIX ':Class D' '∇gone' ':Implements Destructor' '#.log,←1' '∇' ':EndClass' ⋄ log←⍬
      lost←{v←⍵ ⋄ v[1]←0 ⋄ ≢log} ⋄ +/(⍳200)-{lost(⎕SE.⎕NEW ⎕SE.D),99⍴0}¨⍳200
200
      ⎕SE.⎕EX'D'
