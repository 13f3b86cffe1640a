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
⍝ Namespaces whose members are read and given in hot code: what fails shows its place, and the line goes on from there.
      z←⎕FX 'r←walk n;i;x;t' 't←⎕NS'''' ⋄ t.(k next)←0 ⍬ ⋄ x←,t' ':For i :In ⍳n' 't←⎕NS'''' ⋄ t.(k next)←(≢x)(⊃⌽x) ⋄ x,←t' ':EndFor' 'r←0' ':While ×≢t.next' 'r+←÷(⊃⌽x).k≠half ⋄ t←t.next ⋄ x←¯1↓x' ':EndWhile'
      half←150 ⋄ walk 300
DOMAIN ERROR: Divide by zero
walk[7] r+←÷(⊃⌽x).k≠half ⋄ t←t.next ⋄ x←¯1↓x
»           ∧
      ≢x ⋄ t≡⊃⌽x ⋄ t.(k next.k)
151
1
150 149
      half←0 ⋄ →⎕LC
300
      z←⎕FX 'r←fill v;o;i' 'o←⎕NS'''' ⋄ o.(k l)←0' ':For i :In v' 'o.(k l)←i' ':EndFor' 'r←o.(l k)'
      fill (99⍴⊂1 2),⊂3 4 5
LENGTH ERROR
fill[3] o.(k l)←i
»               ∧
      o.(k l) ⋄ i←7 8 ⋄ →⎕LC
1 2
8 7
⍝ A trigger or a function that appears there later is met by the same code.
      o←⎕NS'' ⋄ o.seen←0 ⋄ set←{o.(a b)←⍵ ⋄ o.(b a)}
      ⊃⌽set¨99⍴⊂1 2
2 1
      z←o.⎕FX 'when x' ':Implements Trigger b' 'seen+←b'
      z←set¨3⍴⊂5 10 ⋄ o.seen
30
      o.⎕EX 'a' ⋄ z←o.⎕FX 'r←a' 'r←9'
      set 5 6
SYNTAX ERROR: Can't change nameclass on assignment
set[0] o←⎕NS'' ⋄ o.seen←0 ⋄ set←{o.(a b)←⍵ ⋄ o.(b a)}
»                                       ∧
      o.b
10
⍝ The first store changes the way to the second name, and a pick looks in the space before its dot.
      o←⎕NS'' ⋄ o.x←,o ⋄ x←,⎕NS'' ⋄ x.k←0
      ⊃⌽{o.o←o ⋄ o.o.(o k)←⍵ 2 ⋄ o.(o k),o.(⊃x).k}¨⍳99
99 2 2
⍝ An instance goes with the last list that holds it, and a field may get its first value anywhere.
      log←⍬ ⋄ z←⎕FIX ':Class E' ':Field Public n' '∇give x' ':Access Public' 'n←x' '∇' '∇gone' ':Implements Destructor' '#.log,←n' '∇' ':EndClass'
      z←⎕FX 'r←pass n;i;x;e' 'x←⍬ ⋄ r←0' ':For i :In ⍳n' 'e←⎕NEW E ⋄ e.give i ⋄ x,←e ⋄ e←0' 'x[1]←⊃⌽x ⋄ x←⊃⌽x ⋄ r+←x.n=1+≢log' ':EndFor'
      pass 200 ⋄ log≡⍳200
200
1
