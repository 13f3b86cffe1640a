⍝ ⎕DMX is put back when the trap that caught an error ends; ⎕EN and ⎕DM stay with the latest error.
      'first' ⎕SIGNAL 501
first
»      'first'⎕SIGNAL 501
»             ∧
      z←⎕FX 'r←t1 x' ':Trap 0' 'r←⍎x' ':Else' 'r←⎕DMX.EN' ':EndTrap' 'r,←⎕DMX.EN ⎕EN'
      t1 '÷0'
11 501 11
      ⊃⎕DM
⍎DOMAIN ERROR
      t1 '{''own''⎕SIGNAL 502}0'
502 501 502
      ⊃⎕DM
⍎own
      {0::⎕DMX.EN ⋄ ÷⍵}0
11
      ⎕DMX.(EN EM)
501  first 
      {0::⎕DMX.EN,({0::⎕DMX.EN ⋄ ⍵+⍳3}1 2),⎕DMX.EN ⋄ ÷⍵}0
11 5 11
      z←⎕FX 'r←t2;⎕TRAP' '⎕TRAP←0 ''E'' ''→3''' '{5::0 ⋄ ÷⍵}0' 'r←⎕DMX.EN'
      t2,⎕DMX.EN
11 501
      {5::0 ⋄ ÷⍵}0
DOMAIN ERROR: Divide by zero
»      {5::0 ⋄ ÷⍵}0
»              ∧
      ⎕DMX.Message
Divide by zero
      {0::⎕DMX.EN ⋄ 11::⍵+⍳3 ⋄ ÷0}1 2
5
⍝ A trap that has let the error pass is over with it, so the next one of its kind brings back no older ⎕DMX.
      z←⎕FX 'r←t3' ':Trap 0' ':Trap 11' 'r←⍬[1]' ':EndTrap' ':Else' ':Trap 11' ':EndTrap' 'r←⎕DMX.EN' ':EndTrap'
      t3,⎕DMX.EN
3 11
⍝ A saved workspace keeps them apart too.
      'kept' ⎕SIGNAL 503
kept
»      'kept'⎕SIGNAL 503
»            ∧
      z←{0::0 ⋄ ÷⍵}0
      z←⎕SAVE'kept' ⋄ ⎕EN ⎕DMX.EN,1↑⎕DM
11 503  DOMAIN ERROR 
      ⎕SIGNAL 0
      ⎕LOAD'kept'
11 503  DOMAIN ERROR 
