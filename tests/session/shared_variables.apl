⍝ Shared variables that nobody has come for yet. Partners are in tests/programs/shared_variables_test.py.
      ⎕WSID←'lonely'
      x←1 2 3 ⋄ ns←⎕NS'' ⋄ ns.y←'text' ⋄ f←+
      'DDE:'⎕SVO↑'x' ' #.ns.y other ' 'f'
1 1 0
      'TCP:'⎕SVO'z'
0
      ⎕SVO↑'x' 'ns.y' 'z'
1 1 0
      x[2]←7 ⋄ x,←4 ⋄ x+←1 ⋄ x
2 8 4 5
      ⎕NC'x'
2
      copy←⎕NS'x' ⋄ copy.x←0 ⋄ x,⎕SVO'copy.x'
2 8 4 5 0
      1 0 0 1 ⎕SVC⍪'xz'
1 0 0 1
0 0 0 0
      ⎕SVS'x'
0 0 0 0
      ⍴⎕SVC 0 3⍴''
0 4
      ⍴⎕SVQ'DDE:'
0 0
      )SAVE
Cannot perform operation with variables shared.
      ⎕SVR⍪'xz'
1 0
      x,⎕SVO'x'
2 8 4 5 0
      ns.self←ns ⋄ ⎕EX'ns' ⋄ _←⎕WA
      {v←⍵ ⋄ 'DDE:'⎕SVO'v'}5
1
      _←⎕SAVE'lonely'
      Try←{0::⊃⎕DM ⋄ ⍎⍵}
      ↑Try¨'''DDE:''⎕SVO''z''' '''DDE:zalvor|LONELY''⎕SVO''z''' '''DDE:|a''⎕SVO''z''' '(2 4⍴''DDE:'')⎕SVO''x'''
⍎VALUE ERROR 
⍎DOMAIN ERROR
⍎DOMAIN ERROR
⍎LENGTH ERROR
      ↑Try¨'⎕SVO'' ''' '⎕SVO''1x''' '⎕SVO''#''' '⎕SVO''no.x''' '⎕SVO 1' '⎕SVO 1 1 1⍴''x'''
⍎DOMAIN ERROR
⍎DOMAIN ERROR
⍎DOMAIN ERROR
⍎VALUE ERROR 
⍎DOMAIN ERROR
⍎RANK ERROR  
      ↑Try¨'1 0 1 ⎕SVC''x''' '1 0 1 2 ⎕SVC''x''' '(2 4⍴1)⎕SVC''x''' '1 ⎕SVR''x''' '⎕SVQ''DDE'''
protocol is not DDE
⍎LENGTH ERROR
⍎DOMAIN ERROR
⍎LENGTH ERROR
⍎SYNTAX ERROR
⍎NONCE ERROR 
      
