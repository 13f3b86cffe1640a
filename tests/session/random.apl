⍝ Roll, deal and ⎕RL. A seed makes every sequence certain.
      ⎕RL←42
      x←?1000⍴6
      ⎕RL←42
      x≡?1000⍴6
1
      ∧/x∊⍳6
1
      ∧/(⍳6)∊x
1
⍝ The published twister: its words for the seed 5489, and the first that it makes out of them.
      ⎕RL←5489 1
      ⎕FR←1287 ⋄ ⎕PP←34
      (?10*18)(?10*18)
