⍝ Animation. The clip has three frames of 4 by 2 pixels.
      n←{,⍉⊖(4⍴256)⊤⍵} ⋄ chunk←{(⎕UCS ⍺),(n≢⍵),⍵} ⋄ list←{'LIST'chunk(⎕UCS ⍺),⍵}
      stream←{'strl'list('strh'chunk(⎕UCS ⍵),n 0 0 0 0 1 100),'strf'chunk n 40 4 2(1+24×65536)0 0 0 0 0 0}
      clip←{'RIFF'chunk(⎕UCS'AVI '),('hdrl'list∊stream¨⍵),'movi'list∊{'00db'chunk 24⍴⍵}¨1 2 3}
      put←{t←⍺ ⎕NCREATE 0 ⋄ _←(⎕UCS ⍵)⎕NAPPEND t 80 ⋄ _←⎕NUNTIE t}
      'mute.avi'put clip,⊂'vids' ⋄ 'loud.avi'put clip'vids' 'auds'
      'f'⎕WC'Form'('Coord' 'Pixel') ⋄ 'f.a'⎕WC'Animation'(5 5)(50 50)
      f.a.Event←('AnimStarted' 'AnimStopped')1
      f.a.AnimPlay ⍬
DOMAIN ERROR
»      f.a.AnimPlay ⍬
»      ∧
      2 ⎕NQ'f.a' 290 'none'
FILE ERROR 2 No such file or directory: Unable to open file
»      2 ⎕NQ'f.a' 290 'none'
»        ∧
      f.a.AnimOpen'loud'
AVI file includes sound data or is in a format not supported by the Animation object.
DOMAIN ERROR
»      f.a.AnimOpen'loud'
»      ∧
      f.a.AnimOpen'mute.bmp'
DOMAIN ERROR
»      f.a.AnimOpen'mute.bmp'
»      ∧
      f.a.AnimOpen'none' 'X'
FILE ERROR 2 No such file or directory: Unable to open file
»      f.a.AnimOpen'none' 'X'
»      ∧
      f.a.AnimOpen'mute' 1
DOMAIN ERROR
»      f.a.AnimOpen'mute' 1
»      ∧
      f.a.AnimOpen'mute' ⋄ f.a.(File Posn Size)
 mute  5 5  2 4 
      f.a.AnimPlay 2 1 2 ⋄ ⎕←⎕DQ f ⋄ ⎕←⎕DQ f
 f.a  AnimStarted 
 f.a  AnimStopped 
      f.a.AnimPlay 1 3
DOMAIN ERROR
»      f.a.AnimPlay 1 3
»      ∧
      f.a.AnimPlay ¯1 ⋄ ⎕←⎕DQ f ⋄ f.a.AnimStop ⋄ ⎕←⎕DQ f
 f.a  AnimStarted 
 f.a  AnimStopped 
⍝ A centred one keeps its size. One that was open is so again after a load.
      'f.a'⎕WC'Animation'(5 5)(50 50)'mute'('Align' 'Centre')('AutoPlay' 1)('Event'('AnimStarted' 'AnimStopped')1)
      f.a.AnimOpen ⍬ ⋄ ⎕←⎕DQ f ⋄ f.a.Size
 f.a  AnimStarted 
50 50
      _←0 ⎕SAVE'clip' ⋄ ⎕LOAD'clip'
      ⎕←⎕DQ f ⋄ f.a.AnimClose ⋄ ⎕←⎕DQ f
 f.a  AnimStarted 
 f.a  AnimStopped 
      f.a.onAnimStarted←'⍎⎕EX''f''' ⋄ f.a.AnimOpen ⍬ ⋄ ⎕DQ'f' ⋄ ⎕NC'f'
0
