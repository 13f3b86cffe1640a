⍝ Roll, deal and ⎕RL. A seed makes every sequence certain.
      ⎕RL←42 1
      x←?1000⍴6
      ⎕RL←42 1
      x≡?1000⍴6
1
      x≡?1000⍴6
0
      ⎕RL←42 1 ⋄ x≡1000↑?(1000⍴6),9
1
      (∧/x∊⍳6)(∧/(⍳6)∊x)
1 1
      state←⎕RL
      y←?5⍴1E9
      ⎕RL←state
      y≡?5⍴1E9
1
      ⎕RL←42 0
      ⎕RL
42 0
      ?10 10 10
1 6 8
      ⎕RL
1579310009 0
      ?1 1 1
1 1 1
      0 5<?0 5
1 0
      ?(1 1)(2 1⍴1)
 1 1  1 
»      1 
      ?3000000000
DOMAIN ERROR: The selected random number generator does not produce a sufficient range of values
»      ?3000000000
»      ∧
      ?¯1
DOMAIN ERROR: Roll right argument must consist of non-negative integer(s)
»      ?¯1
»      ∧
      ?2.5
DOMAIN ERROR: Roll right argument must consist of non-negative integer(s)
»      ?2.5
»      ∧
      ?'a'
DOMAIN ERROR
»      ?'a'
»      ∧
⍝ An error leaves the generator where it was.
      ⎕RL←42 0
      ?0 2.5
DOMAIN ERROR: Roll right argument must consist of non-negative integer(s)
»      ?0 2.5
»      ∧
      ⎕RL
42 0
⍝ Deal.
      x←10?10
      x[⍋x]
1 2 3 4 5 6 7 8 9 10
      ⎕RL←7 1
      x←1000?1000000
      (⍴x)(≢∪x)(∧/x≤1000000)
 1000  1000 1
      ⎕RL←⍬ 1
      ⎕RL
   1
      x←100?150
      (⍴x)(≢∪x)(∧/x∊⍳150)
 100  100 1
      0?5

      3?2
DOMAIN ERROR: Deal right argument must be greater than or equal to the left argument
»      3?2
»       ∧
      ¯1?5
DOMAIN ERROR: Deal left argument must be non-negative
»      ¯1?5
»        ∧
      2?¯5
DOMAIN ERROR: Deal right argument must be non-negative
»      2?¯5
»       ∧
      1 2?5
LENGTH ERROR
»      1 2?5
»         ∧
⍝ Every space has its own.
      ⎕RL←42 0
      'a'⎕NS ''
      a.⎕RL←5 0
      ⎕RL
42 0
⍝ What isn't a seed.
      ⎕RL←5 7
DOMAIN ERROR: Invalid random number generator selected
»      ⎕RL←5 7
»         ∧
      ⎕RL←¯1 1
DOMAIN ERROR: Invalid seed value
»      ⎕RL←¯1 1
»         ∧
      ⎕RL←'' 1
DOMAIN ERROR: Invalid seed value
»      ⎕RL←'' 1
»         ∧
      ⎕RL←2 2⍴1
RANK ERROR: Invalid seed value
»      ⎕RL←2 2⍴1
»         ∧
      ⎕RL←1 2 3
LENGTH ERROR: Invalid seed value
»      ⎕RL←1 2 3
»         ∧
      ⎕RL←5 2
DOMAIN ERROR: Invalid seed value
»      ⎕RL←5 2
»         ∧
      ⎕RL
42 0
      ⎕RL←⍬ 2
      ⎕RL
   2
      ∧/(?100⍴2)∊1 2
1
      ⎕IO←0
      ∧/(?100⍴2)∊0 1
1
      x←5?5
      x[⍋x]
0 1 2 3 4
⍝ The sequence is the same however it is cut into calls, also when somebody else holds the state.
      ⎕RL←7 1 ⋄ all←?2000⍴1E9 ⋄ ⎕RL←7 1 ⋄ all≡{?1E9}¨⍳2000 ⋄ ⎕RL←7 1 ⋄ all≡∊{held←⎕RL ⋄ ?⍵⍴1E9}¨200⍴3 17
1
1
⍝ A state that gives zeros for ever is none.
      ⎕RL←(625⍴0)1
DOMAIN ERROR: Invalid seed value
»      ⎕RL←(625⍴0)1
»         ∧
