⍝ Branches
      z←⎕FX 'r←count n' 'r←⍳0' 'again:→(n=0)/done' 'r←r,n' 'n←n-1' '→again' 'done:'
      count 5
5 4 3 2 1
      again
VALUE ERROR: Undefined name: again
»      again
»      ∧
      z←⎕FX 'r←early n' 'r←1' '→0' 'r←2'
      early 0
1
      →5
      →⍳0
      →'a'
DOMAIN ERROR
»      →'a'
»      ∧
      →2 2⍴1
RANK ERROR
»      →2 2⍴1
»      ∧
      z←→3
SYNTAX ERROR
»      z←→3
»        ∧
⍝ Results and arguments
      z←⎕FX 'r←a two b' 'r←a b'
      two 1
SYNTAX ERROR: The function requires a left argument
»      two 1
»      ∧
      1 two 2
1 2
      1 two 2 two 3
1  2 3 
      z←⎕FX 'r←one b' 'r←b'
      1 one 2
SYNTAX ERROR: The function does not take a left argument
»      1 one 2
»        ∧
      z←⎕FX 'r←{a}maybe b' ':Trap 6' 'r←a+b' ':Else' 'r←b' ':EndTrap'
      maybe 1
1
      5 maybe 1
6
      z←⎕FX 'nothing x' 'z←x'
      nothing 5
      1+nothing 5
VALUE ERROR: No result was provided when the context expected one
»      1+nothing 5
»        ∧
      z←⎕FX 'r←unset x' 'z←x'
      unset 5
      1+unset 5
VALUE ERROR: No result was provided when the context expected one
»      1+unset 5
»        ∧
      z←⎕FX '{r}←shy x' 'r←x'
      shy 5
      1+shy 5
6
      z←⎕FX '(p q)←twin x' 'p←x ⋄ q←-x'
      twin 5
5 ¯5
      z←⎕FX 'r←sum(a b c)' 'r←a+b+c'
      sum 1 2 3
6
      sum 1 2
LENGTH ERROR: Right argument must be a vector of correct length
»      sum 1 2
»      ∧
      sum 2 2⍴1
RANK ERROR: Right argument must be a vector of correct length
»      sum 2 2⍴1
»      ∧
      z←⎕FX 'nil' '''called'''
      nil
called
      z←⎕FX 'r←seven' 'r←7'
      seven+seven
14
      seven seven
7 7
⍝ Operators
      z←⎕FX 'r←(f twice)x' 'r←f f x'
      -twice 3
3
      {⍵×2}twice 3
12
      z←⎕FX 'r←a(f between g)b' 'r←(f a)g(f b)'
      3 -between+ 4
¯7
      z←⎕FX 'r←(a plus)b' 'r←a+b'
      5 plus 1
6
⍝ ⍎
      ⍎'1 ⋄ 2 ⋄ 3'
1
2
3
      1+⍎'1 ⋄ 2'
1
3
      ⍎''
      1+⍎''
VALUE ERROR: No result was provided when the context expected one
»      1+⍎''
»        ∧
      ⍎1
DOMAIN ERROR
»      ⍎1
»      ∧
      ⍎2 2⍴'a'
RANK ERROR
»      ⍎2 2⍴'a'
»      ∧
      5+⍎'z←6'
11
      -⍎'2×⍎''3'''
¯6
      ⍎'1÷0'
⍎DOMAIN ERROR: Divide by zero
»      1÷0
»       ∧
⍝ ⎕ as a value
      z←⎕FX 'r←ask' 'r←1+⎕'
      ask
⎕:
      5
6
