⍝ run with: Colour=green
      call←{0::⎕DMX.EM ⋄ ⊢2 ⎕NQ(⊂,'.'),⍵}
      ↑{call'IDNToDate' ⍵}¨1 0 60 36525 2958464 ¯109512 2147483647
   1900  1  1 0
   1899 12 31 6
   1900  3  1 3
   2000  1  1 5
   9999 12 31 4
   1600  3  1 2
5881510  7 11 0
      call¨('IDNToDate' ¯109513)(,⊂'IDNToDate')('IDNToDate' 3E9)
 DOMAIN ERROR  1899 12 30 5  DOMAIN ERROR 
      {call'DateToIDN' ⍵}¨(1900 1 1)(1600 3 1)(2000 2 29 12)(1600 2 29)(1900 2 29)(2000 13 1)(2000 1)(9999999 1 1)
1 ¯109512 36584  DOMAIN ERROR  DOMAIN ERROR  DOMAIN ERROR  DOMAIN ERROR  DOM
»      AIN ERROR 
      call¨('DateToIDN' 2000 1 1)('DateToIDN' 2000 1)
36525  DOMAIN ERROR 
      d←¯109512+9973×¯1+⍳300 ⋄ d≡{call'DateToIDN'(call'IDNToDate' ⍵)}¨d
1
      {}2401⌶1 ⋄ #.IDNToDate #.DateToIDN 2024 2 29
2024 2 29 3
      call'GetEnvironment' ' Colour '
green
      ≢¨call'GetEnvironment'('Colour' 'NoSuchSetting')
5 0
      call¨(,⊂'GetEnvironment')('GetEnvironment' 1)('GetEnvironment'(1 1⍴⊂'ab'))
 LENGTH ERROR  DOMAIN ERROR  RANK ERROR 
      ∨/'Colour=green'⍷#.GetCommandLine
1
      ≡#.GetCommandLineArgs
2
      'abcde'⎕NAPPEND n←'five'⎕NCREATE 0 ⋄ ⎕NUNTIE n ⋄ {call'GetBuildID' ⍵}¨'five' 'none'
 64636204  00000000 
      call¨('SetDFlags' 4)('SetDFlags' 0)(,⊂'DumpWS')(,⊂'wscheck')(,⊂'Flush')
0 4 ¯1 0 1
      call'DumpWS' 'dump' ⋄ ⎕NEXISTS'dump'
0
1
      ⍴¨call¨(,⊂'GetFocus')('NameFromHandle' 12345)
 0  0 
⍝ Numbers without any effect give 0; those of other classes do nothing, and give 1.
      call¨(,4)(,6)(,23)(,374)(,250)(,33)
0 0 1 1 1 1
⍝ The monitor answers the file that it has written; the table of characters is the root's ⎕AVU.
      {}call'Aplmon' 'times' ⋄ {}+/⍳9 ⋄ call'Aplmon' '' ⋄ ⎕NEXISTS'times'
times
1
      call'Aplmon'(260⍴'a')
LIMIT ERROR
      {}2 ⎕NQ'.' 'SetUnicodeTable'(9731@256⊢⎕AVU) ⋄ ⊃⌽⎕AV
☃
      call¨('GreetBitmap' 1 'no such file')('GreetBitmap' 0)
1 1
      call'SetInputEncoding' 0 'utf-8'
DOMAIN ERROR
⍝ These two have numbers, and are in no list.
      (⊂'née⍋',⎕UCS 13 10)⎕NPUT'text' ⋄ call 149 'text' ⋄ call 149 'text' 77 ⋄ call 994
née⍋


DOMAIN ERROR
0
⍝ Detach leaves the namespace.
      call,270
DOMAIN ERROR
      't'⎕WC'Timer' ⋄ t.v←5 ⋄ t.Detach ⋄ t.v,≢⎕WN'.'
5 0
⍝ Status output.
      2107⌶1
0
      2108⌶'information',⎕UCS 10
information
