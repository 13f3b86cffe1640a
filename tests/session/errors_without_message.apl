⍝ run with: DMXOUTPUTONERROR=0
      1÷0
DOMAIN ERROR
»      1÷0
»       ∧
      ⎕DMX.Message
Divide by zero
