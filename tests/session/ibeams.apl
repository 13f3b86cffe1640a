⍝ The number: one whole item of any rank.
      (1 1⍴7357)⌶97
97
      8.5⌶1
DOMAIN ERROR: Invalid I-Beam function selection
»      8.5⌶1
»         ∧
      'a'⌶1
DOMAIN ERROR: Invalid I-Beam function selection
»      'a'⌶1
»         ∧
      2 3⌶1
LENGTH ERROR: Invalid I-Beam function selection
»      2 3⌶1
»         ∧
      +⌶1
SYNTAX ERROR: Invalid I-Beam function selection
»      +⌶1
»       ∧
      ¯1⌶1
DOMAIN ERROR: Invalid I-Beam function selection
»      ¯1⌶1
»        ∧
      123456⌶1
DOMAIN ERROR: Invalid I-Beam function selection
»      123456⌶1
»            ∧
⍝ Numbers that once were, that other systems have, that have no owner yet.
      19⌶2
DOMAIN ERROR: I-Beam function 19 has been withdrawn
»      19⌶2
»        ∧
      1(73⌶)0
DOMAIN ERROR: I-Beam function 73 is not supported by this interpreter
»      1(73⌶)0
»       ∧
      4000⌶0
DOMAIN ERROR: I-Beam function 4000 is not supported by this interpreter
»      4000⌶0
»          ∧
⍝ Arguments that a service doesn't take, or misses.
      1(667⌶)5
SYNTAX ERROR: The function does not take a left argument
»      1(667⌶)5
»       ∧
      (85⌶)'1'
SYNTAX ERROR: The function requires a left argument
»      (85⌶)'1'
»      ∧
⍝ Services.
      1(85⌶)'2+3'
5
      0(85⌶)'x←2+3'
5
      x
5
      88⌶')WSID'
is CLEAR WS

      1051⌶'2+3' '⌽⍞' 'abc'   ⍝ lines that run as if they had been typed
»      2+3
5
»      ⌽⍞
abc
cba
      1051⌶'÷0' '⎕DL 0 ⋄ ''this must not run'''
»      ÷0
DOMAIN ERROR: Divide by zero
»      ÷0
»      ∧
      ⎕←88⌶')NOTHING'
Incorrect command

      f←+/∘(2×⊢)
      183⌶'f'
 3 4  4  2 3 3 
      183⌶'x'
2
      183⌶'zz'
0
      a←1(5170⌶)0
      5170⌶0
1
      2(10000⌶)5
SYNTAX ERROR: The function does not take a left argument
»      2(10000⌶)5
»       ∧
      (10000⌶)5
0
      (10000⌶)0
5
      1(7357⌶)2
1 2
      ¯1(5201⌶)11
DOMAIN ERROR: Invalid left argument
»      ¯1(5201⌶)11
»        ∧
      {41(5201⌶)⍵}11
DOMAIN ERROR: Invalid left argument
»      {41(5201⌶)⍵}11
»      ∧
      ≤/210⌶¨0 0
1
      160⌶'NO_SUCH_SETTING'
   Not defined 
      x←1 2 3
      102⌶x
2
      102⌶300⌶x
1
⍝ How values are stored and shown.
      1234⌶1.5
000000000000f83f
      1234⌶2 1⍴0.5 1J2
000000000000e03f0000000000000000
000000000000f03f0000000000000040
      1234⌶1 2
DOMAIN ERROR
»      1234⌶1 2
»          ∧
      3↑25600⌶0
 ¯128
 ¯127
 ¯126
      ¯2↑25600⌶1
  126
  127
      ⎕FX 'r←f' 'r←120000000 12'
      4(10⌶)1
SYNTAX ERROR: The function does not take a left argument
»      4(10⌶)1
»       ∧
      (10⌶)4
34
      ⎕CR 'f'
 r←f       
 r←1.2E8 12
      (10⌶)99
4
      (10⌶)¯1
34
      (10⌶)34
¯1
⍝ What the system knows: messages, names.
      815≤≢2031⌶2
1
      (2031⌶2)[1 2 815]
 0    0  %ls   1  General  1  Divide by zero   32  Random Number Generation 
»       22  Left argument for the Weibull distribution is two positive number
»      s greater than epsilon  
      4↑2031⌶8
 ⎕Á  ⎕A  ⎕AI  ⎕AV 
      2031⌶10
 ⎕R  ⎕S  ⎕OPT 
      2031⌶11
DOMAIN ERROR
»      2031⌶11
»          ∧
      (4014⌶⍬)>1
1
      4014⌶0
DOMAIN ERROR: Invalid right argument
»      4014⌶0
»          ∧
⍝ No error any more.
      511⌶0
1
      ⎕DMX.EN
0
      88⌶''
DOMAIN ERROR: Invalid right argument
»      88⌶''
»        ∧
⍝ One that is written in APL.
      667⌶¨1 2 360 1001
 1  2  2 2 2 3 3 5  7 11 13 
      1+667⌶'a'
DOMAIN ERROR
»      1+667⌶'a'
»           ∧
⍝ Options and counts of system commands: what is left, and what they hold.
      2329⌶'-null x -int=¯5 "a -b" -STR="p q"'
1  x         "a -b"             1 ¯5  p q 
      ⊃¨2329⌶¨'-int=2.5' '-int=2x' '-nullx' '-str=a-b' '-null -null' '-null=1' '-int' '-int=2'
0 0 0 0 0 0 0 1
      2330⌶¨'  ¯12 ' '7 ⍝ x' '12 3' '' '99999999999'
 1 ¯12  1 7  0 0  2 0  0 0 
⍝ Choices of behaviour; the answer is what was chosen before.
      ⎕←5977 (1050⌶) 0
1
      ⍳⍬
1
      ⎕←5977⌶1
0
      ≡⍳⍬
2
      5977⌶3
DOMAIN ERROR: Invalid right argument
»      5977⌶3
»          ∧
      ⍴¨161⌶¨0 5
 0 5  0 5 
⍝ Switches that make counts come as floats.
      z9←9607⌶2 ⋄ z9←9608⌶1 ⋄ 181⌶(2 3⍴⍳6)⍳⍤1 0⊢2 4
645
      (9607⌶0),9608⌶0
2 1
⍝ What the session looks for, and where a word is explained.
      before←(4454⌶)0
      _←('a' 'bc' 33)(4454⌶)1 ⋄ (4454⌶)0
 a  bc  33
      _←'xy'(4454⌶)1 ⋄ (4454⌶)0
 xy  bc  33
      _←before(4454⌶)1 ⋄ before≡(4454⌶)0
1
      ('a' 'b' 3 4)(4454⌶)1
LENGTH ERROR
»      ('a' 'b' 3 4)(4454⌶)1
»                   ∧
      (4454⌶)2
VALUE ERROR: Invalid right argument
»      (4454⌶)2
»      ∧
      ∨/'functions.html#'⍷911⌶'⌽' ⋄ ∨/'errors.html#DOMAIN-ERROR'⍷911⌶'DOMAIN ERROR'
1
1
      ⍴911⌶'nowhere'
0
      (⊂':EndIf' 'syntax.html#if-elseif-else-endif')∊912⌶⍬
1
