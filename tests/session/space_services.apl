⍝ ⎕DF says how a space is shown.
      n←⎕NS'' ⋄ ⎕←n.⎕DF'mine' ⋄ n ⋄ (⍕n),'!' ⋄ ⎕←n.⎕DF 2 2⍴'abcd' ⋄ n 1
[Null]
mine
mine!
mine
 ab  1
 cd   
      n.⎕DF ⎕NULL ⋄ n
#.[Namespace]
      {0::⎕EN ⋄ n.⎕DF ⍵}¨1 n('a' 'bc') ⋄ {0::⎕EN ⋄ 1 ⎕DF ⍵}'a'
11 11 11
16
⍝ ⎕EXPORT decides what ⎕PATH finds.
      _←'lib'⎕NS'' ⋄ _←lib.⎕FX'r←f' 'r←1' ⋄ lib.g←{2} ⋄ lib.o←{⍺⍺ ⍵} ⋄ lib.v←3 ⋄ ⎕PATH←'lib'
      lib.⎕EXPORT↑,¨'fgovw' ⋄ f,g 0
1 1 1 0 0
1 2
      0 ⎕EXPORT'lib.f' 'lib.g' ⋄ {6::'hidden' ⋄ f}0 ⋄ {6::'hidden' ⋄ g ⍵}0
hidden
hidden
      ⎕←0 1 ⎕EXPORT'lib.f' 'lib.g' ⋄ g 0 ⋄ ⍴⎕EXPORT''
0 1
2
0
      {0::⎕EN ⋄ ⍵ ⎕EXPORT'lib.f' 'lib.g'}¨(1 1 1)(1 1⍴1)'a' ⋄ {0::⎕EN ⋄ ⎕EXPORT ⍵}¨'no.f' '1x' 5
5 4 11
11 11 11
⍝ ⎕OR makes data of a function; ⎕FX brings it back, in any space.
      _←⎕FX'r←at' 'r←⎕XSI,v' ⋄ twice←{⍵ ⍵} ⋄ v←1 ⋄ n.v←2
      kept←⎕OR¨'at' 'twice' ⋄ one←⎕OR'at' ⋄ ⎕EX'at' 'twice' ⋄ ⎕NC'one' ⋄ ⍴one ⋄ ⎕CR one
2

 r←at    
 r←⎕XSI,v
      n.⎕FX¨kept ⋄ n.at ⋄ n.twice 3
 #.[Namespace].at  2
3 3
      ⎕FX 0(220⌶)1(220⌶)one ⋄ at
 #.at  1
      copy←⎕OR'n' ⋄ n.v←5 ⋄ _←'m'⎕NS copy ⋄ m.v ⋄ ⎕OR'v'
2
1
      {0::⎕EN ⋄ ⎕OR ⍵}¨'none' '1x' 1
6 11 11
⍝ A weak reference doesn't keep its space.
      a←⎕NS'' ⋄ b←⎕NS'' ⋄ c←⎕NS'' ⋄ b.other←c ⋄ c.other←b ⋄ a.⎕DF'A' ⋄ b.⎕DF'B'
      2450⌶¨a b # a ⋄ _←⎕WA ⋄ 2451⌶¨1 2 ¯1
1 2 ¯1 3
AB # 
      target←{6::'gone' ⋄ ⊢r←2451⌶⍵}
      2452⌶1 ⋄ target¨0 1 3 11 ⋄ 2450⌶b
A
 gone  gone A gone 
1
      a←0 ⋄ target 3 ⋄ b←c←0 ⋄ _←⎕WA ⋄ target 2 ⋄ ↑4↑2453⌶0
gone
gone
0 1 0   
1 1 0   
2 1 0   
3 0 0   
      ≢2453⌶0 ⋄ 2450⌶¨8⍴n ⋄ ≢2453⌶0 ⋄ 2454⌶0 ⋄ ≢2453⌶0 ⋄ target 4
10
4 5 6 7 8 9 10 11
20
0
gone
      2450⌶1
DOMAIN ERROR
»      2450⌶1
»          ∧
⍝ A space that lives on only as the parent of another.
      p←⎕NS'' ⋄ p.⎕DF'parent' ⋄ child←p.⎕NS'' ⋄ 1400⌶0 ⋄ p←0 ⋄ 1400⌶0

 parent 
⍝ ⎕OR of derived functions, and of arguments and operands. Only what has a name can be fixed.
      mean←+/÷≢ ⋄ rep←⎕OR'mean' ⋄ ⎕CR rep ⋄ again←⊃0(220⌶)1(220⌶)rep ⋄ again 1 2 3 ⋄ {0::⎕EN ⋄ ⎕FX ⍵}rep
 +/ ÷≢
2
11
      {⎕OR'⍵'}3 ⋄ {⍵+1}{⎕CR ⎕OR'⍺⍺' ⋄ ⍺⍺}0
3
{⍵+1}
⍝ Representations match when their definitions do, in whatever space, and are their own prototypes.
      _←⎕FX'r←same x' 'r←x+1' ⋄ old←⎕OR'same' ⋄ _←n.⎕FX'r←same x' 'r←x+1' ⋄ _←⎕FX'r←same x' 'r←x+2' ⋄ old∘≡¨(n.⎕OR'same')(⎕OR'same')
1 0
      inc←{⍵+1} ⋄ dec←{⍵-1} ⋄ reps←⎕OR¨'inc' 'dec' 'mean' ⋄ reps⍳⎕OR¨'mean' 'dec' 'same' ⋄ (4⊃4↑reps)≡⊃reps
3 2 4
1
      each←¨ ⋄ back←⊃⎕OR'each' ⋄ ≢back'ab' 'c'
2 1
⍝ Functions whose code leads out of itself, or whose flags don't suit it, aren't let in.
      t←⎕NS'' ⋄ t.n←3 ⋄ f←{1+⍺⍺ t.n+⍵} ⋄ _←⎕FX'r←g y' 'r←y ⋄ r←r+1'
      with←{form←1(220⌶)⎕OR ⍺ ⋄ form[¯1+(⊃⍸(⊃⍵)⍷form)+⍳≢⊃⍵]←⊃⌽⍵ ⋄ 0::⎕EN ⋄ 0(220⌶)form}
      reference←(0 1 28)(0 99 28) ⋄ its_end←(0 1 29)(0 99 29) ⋄ statement←(3 0 102)(2 0 102)
      is_function←(4 0 4 0)(2 0 4 0) ⋄ has_stops←(4 0 4 0)(4 0 4 4) ⋄ is_ours←(4 0 4 0)(4 0 4 8)
      (⊂'f')with¨reference its_end is_function has_stops
11 11 11 11
      'g'with statement
11
      again←+⍣2 ⋄ at←⌽@2 ⋄ bound←-∘÷ ⋄ inner←+.× ⋄ fork←(+⌿÷≢)
      forged←{form←1(220⌶)⎕OR ⍺ ⋄ form[⊃⍵]←⊃⌽⍵ ⋄ 0::⎕EN ⋄ 0(220⌶)form}
      'again' 'at' 'bound' 'inner' 'fork'forged¨(99 82)(99 82)(99 69)(99 69)(139 72)
11 11 11 11 11
      h←⊃'f'with is_ours ⋄ -h 4
¯6
      {÷⍵}h ¯3
DOMAIN ERROR: Divide by zero
»      {÷⍵}h ¯3
»       ∧
