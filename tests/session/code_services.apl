⍝ 60⌶ cuts lines into tokens.
      show←{∊'|',¨⍵}
      ≢60⌶'a←1 2 ⋄ b' ⋄ show 60⌶'a←1 ¯2.5 3J4 ⋄ ⎕IO+.×''it''''s''  ⍝ note'
6
|a|←|1|¯2.5|3J4|⋄|⎕IO|+|.|×|'it''s'|⍝ note
      show 60⌶'l::If n.m[⌊0.5+x]' ⋄ show 60⌶'{⍺←0 ⋄ ⍺⍺ ⍵:∇ ⍬}' ⋄ ⍴60⌶'  '
|l|:|:If|n|.|m|[|⌊|0.5|+|x|]
|{|⍺←|0|⋄|⍺⍺|⍵|:|∇|⍬|}
0
      ↑show¨60⌶'f←{' 'a:1'(,'}') ⋄ ≢¨60⌶↑'1+2' 'x' ⋄ ⍴60⌶0⍴⊂'' ⋄ ⎕NC'x'
|f|←|{
|a|:|1
|}    
3 1
0
0
      {0::⎕EN ⋄ 60⌶⍵}¨'a'(1 2)(1 1 1⍴'a')('ab' 1)(1 1⍴⊂'ab')
4 11 4 11 4
⍝ 800⌶ runs a function at once, in a loop of its own, or gives the function.
      _←⎕FX'r←ff x' 'r←x+1' ⋄ plus←+ ⋄ 'n'⎕NS'' ⋄ n.si←{88⌶')SI'}
      800⌶'ff' 3 ⋄ 1(800⌶)'plus'(2 3) ⋄ g←800⌶'ff' ⋄ g 1 ⋄ g←800⌶,⊂'plus' ⋄ 2 g 3
4
3 4
2
5
      800⌶'n.si' 0 'label'
#.n.si[0]
»         label

      800⌶'ff' 'a'
DOMAIN ERROR
ff[1] r←x+1
»         ∧
      {0::⎕EN ⋄ 800⌶⍵}¨'show2' 1('_' 1)('ff' 1 'a' 2)(1 2⍴'ff' 1) ⋄ {0::⎕EN ⋄ 1(800⌶)⍵}'ff'
11 11 11 5 4
2
      1(801⌶)1
INTERNAL ERROR: STACK OVERFLOW: trying to add a new parser
»      1(801⌶)1
»       ∧
