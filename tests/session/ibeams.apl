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
      9000⌶0
NONCE ERROR
»      9000⌶0
»          ∧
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
