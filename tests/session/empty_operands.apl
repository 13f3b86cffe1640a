⍝ Without items a scalar function has nothing to fail on.
      ⍴¨(1 2∘.÷⍬)(1 2∘.⍟⍬)('ab'∘.+⍬)(1 2∘.<'')
 2 0  2 0  2 0  2 0 
      ⍴¨(÷⍤1⊢0 3⍴0)(⍟⍤1⊢0 3⍴0)(-⍤1⊢0 3⍴'a')
 0 3  0 3  0 3 
      ⍴¨(1 2 3÷⍤1⊢0 3⍴0)(1÷⍤0 1⊢0 3⍴0)('a'+⍤0 1⊢0 3⍴0)(1 2÷⍤0 1⊢2 0⍴0)
 0 3  0 3  0 3  2 0 
⍝ Nor have ⌹ and ⌷ without cells; their shapes must still agree.
      ⍴¨(⌹⍤2⊢0 3 2⍴0)(⌹⍤1⊢0 3⍴0)((0 3⍴0)⌹⍤1 2⊢0 3 2⍴0)((0 3 4⍴0)⌹⍤2⊢3 2⍴0)(⍬⌷⍤0 1⊢0 3⍴0)
 0 2 3  0 3  0 2  0 2 4  0 
      Try←{0::⎕EN ⋄ ⍎⍵}
      Try¨'⌹⍤2⊢0 2 3⍴0' '(0 4⍴0)⌹⍤1 2⊢0 3 2⍴0' '⌹⍤3⊢0 2 2 2⍴0' '1 2÷⍤1⊢0 3⍴0' '1⌷⍤0 0⊢2 3⍴⍳6'
5 5 4 5 4
      (0⍴#).{⍵}1 ⍝ there is no namespace to run in
NONCE ERROR: An empty array of namespaces has no prototype
»      (0⍴#).{⍵}1 ⍝ there is no namespace to run in
»          ∧
