⍝ A class says which events it raises, and with which parameters.
      c←':Class C' '∇r←Ask m' ':Access Public Shared' 'r←2 ⎕NQ ⎕THIS,m' '∇' '∇r←Read' ':Access Public Shared' 'r←Moved' '∇' ':EndClass'
      ⎕FIX c ⋄ try←{0::⎕EM ⎕EN ⋄ C.Ask ⍵}
      ⍴C.Ask⊂'GetAllEvents'
0
      z←C.Ask¨('SetEventInfo' 'Moved')('SetEventInfo' 'Ended')('SetEventInfo' 'Moved'(('to' 'Int32')('by' 'Double')))
      ('Ended'(,⊂'' ''))('Moved'(('' '')('to' 'Int32')('by' 'Double')))≡C.Ask⊂'GetAllEvents'
1
      try¨('SetEventInfo' 1)('SetEventInfo' 'Ab'(,⊂'aa' 'bb' 'cc'))('SetEventInfo' 'Ab'(,⊂'aa' 'b'))
 DOMAIN ERROR  LENGTH ERROR  RANK ERROR 
      {0::⎕EM ⎕EN ⋄ C.Read}0
VALUE ERROR
