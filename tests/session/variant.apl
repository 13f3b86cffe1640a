⍝ Only functions that read options take them.
      +⍠'IC' 1⊢2
DOMAIN ERROR: Invalid use of variant
»      +⍠'IC' 1⊢2
»       ∧
      {⍵}⎕OPT 1⊢2
DOMAIN ERROR: Invalid use of variant
»      {⍵}⎕OPT 1⊢2
»         ∧
      1 ⎕VARIANT 1⊢2
DOMAIN ERROR: Invalid use of variant
»      1 ⎕VARIANT 1⊢2
»        ∧
      (⎕JSON⍠+)2
DOMAIN ERROR: Invalid use of variant
»      (⎕JSON⍠+)2
»      ∧
      (160⌶⍠1)'MAXWS'
DOMAIN ERROR: Invalid use of variant
»      (160⌶⍠1)'MAXWS'
»      ∧
      n←⎕NS''
      f←n.(160⌶)
      (f⍠1⍠2)'MAXWS'
DOMAIN ERROR: Invalid use of variant
»      (f⍠1⍠2)'MAXWS'
»      ∧
      )SI
