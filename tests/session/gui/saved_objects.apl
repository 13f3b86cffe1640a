⍝ Objects come back from a file with their properties, bindings, order and unnamed children.
      'T'⎕WC'Timer' 500('Active' 0)('Data'(1 2)'x')('Event' 'Timer' 'T.tick' 7)
      'T.z'⎕WC'Timer' ⋄ 'T.'⎕WC'Timer' 44 ⋄ 'T.a'⎕WC'Timer' ⋄ T.Interval←600 ⋄ '.'⎕WS'Data' 'root'
      i←⎕NEW'Timer'(,⊂'Interval' 33) ⋄ kept←⎕OR'T'
      '⎕SE.s'⎕WC'Timer' ⋄ ⎕SE.s.Interval←22
      show←{⍵.(Interval Active Data onTimer),⊂(⎕WN ⍵).Interval}
      {}0 ⎕SAVE'objects'
      )CLEAR
clear ws
      (≢⎕WN #),(≢'.'⎕WG'Data'),⎕SE.s.Interval
0 0 22
      ⎕LOAD'objects'
      show T
600 0   1 2 x   tick  7  1000 44 1000 
      (⎕WN'T'),('.'⎕WG'Data')i.Interval ⎕SE.s.Interval(≢⎕WN #)
 T.z  T.a  root  33 22 2
⍝ Copies are objects of their own, whose names lead into the copy.
      'U'⎕WC T ⋄ 'V'⎕WC kept ⋄ 'W'⎕NS T ⋄ U.Data←0
      show U
600 0 0   tick  7  1000 1000 
      (T V W).(Data onTimer)
   1 2 x   tick  7     1 2 x   tick  7     1 2 x   tick  7  
      ⎕WN'V'
 V.z  V.a 
      )CLEAR
clear ws
      'T'⎕WC'Timer' ⋄ 'T'⎕CY'objects' ⋄ 'show'⎕CY'objects'
      show T
600 0   1 2 x   tick  7  1000 44 1000 
      ⎕WN #
 #.T 
⍝ So do those that come from a file into another namespace, as far as what they name comes along.
      {}⎕FX,⊂'tick' ⋄ 'P'⎕WC'Timer' 0('Event'(1001 'tick')(1002 'P.inner')(1003 'show')) ⋄ {}0 ⎕SAVE'moved'
      'home'⎕NS'' ⋄ 'P' 'tick'home.⎕CY'moved' ⋄ 2⊃¨'home.P'⎕WG'Event'
 home.tick  home.P.inner  show 
⍝ The serialised form has no place for an object, and doesn't drop it in silence.
      1(220⌶)⎕OR'P'
NONCE ERROR: GUI Object cannot be serialised
»      1(220⌶)⎕OR'P'
»       ∧
⍝ They run again, and hear that they are not new.
      {}⎕FX'note m' '⎕←m' ⋄ 'R'⎕WC'Timer' 1('Event'('Timer' 1)('Create' 'note')) ⋄ {}⎕DQ'R' ⋄ {}0 ⎕SAVE'running'
 R  Create  1
      ⎕LOAD'running'
      ⎕DQ'R'
 R  Create  0
