⍝ Under each, answers of any form may follow whole numbers; errors are shown at the function.
      ⎕NA'I4 libc.so.6|abs I4' ⋄ 'zeros'⎕NA'libc.so.6|abs >I4[]' ⋄ 'aside'⎕NA'I4 libc.so.6|abs& I4'
      abs¨2 2⍴¯1 0 300 ¯70000 ⋄ aside¨¯1 2 ⋄ ≢∘⍴¨zeros¨1 1 2 1
  1     0
300 70000
1 2
0 0 1 0
      {+/abs¨⍵}¨(40⍴⊂¯1 2),⊂1 2.5
DOMAIN ERROR
»      {+/abs¨⍵}¨(40⍴⊂¯1 2),⊂1 2.5
»            ∧
      
