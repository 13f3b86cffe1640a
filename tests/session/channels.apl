⍝ ⎕ARBIN writes bytes and reads what comes back, up to a terminator or a number of bytes.
      (0(13 59))⎕ARBIN 'as' (107 63)
ask?¦é)wsid
195 169 41 119 115 105 100 13
      0 5⎕ARBIN ⍬
¦ab
¦c
97 98 13 99 13
      0 0⎕ARBIN ⍬

⍝ Only channels that others have opened for the session can be named.
      259 ⎕ARBOUT 65
DOMAIN ERROR
»      259 ⎕ARBOUT 65
»          ∧
      1 ⎕ARBOUT 65
DOMAIN ERROR
»      1 ⎕ARBOUT 65
»        ∧
