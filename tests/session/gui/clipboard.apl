⍝ The Clipboard. Without a display it is the process's own.
      Error←{0::⎕EM ⎕EN ⋄ 'none'⊣⍺ ⍺⍺ ⍵} ⋄ Set←{'c'⎕WS ⍵}Error⍨ ⋄ Get←{'c'⎕WG ⍵}Error⍨
      'c'⎕WC'Clipboard' ⋄ ⍴¨c.(Formats Text RTFText Bits CMap CBits MetafileObj)
 0  0  0  0 0  0 0  0 0  0 
      Get¨'Array' 'Picture' 'Bitmap'
 DOMAIN ERROR  DOMAIN ERROR  DOMAIN ERROR 
      'c'⎕WC'Clipboard'('Text' 'hi ⍳') ⋄ c.(Text Formats Array)
 hi ⍳   Text   hi ⍳ 
      {c.Text←⍵ ⋄ ⍴¨⊆c.Text}¨(2 3⍴'ab ')('one' '' 'three')('a',(⎕UCS 13 10),'b',⎕UCS 10)
  3  3    3  0  5    1  1  0  
⍝ One ⎕WS replaces all, with as many forms as it gives. After an error all is as it was.
      'c'⎕WS('Text' 'bold')('RTFText' '{\rtf1\b bold}') ⋄ c.(Formats RTFText)
  Text  RTFText   {\rtf1\b bold} 
      ⍪Set¨('Text' 1)('RTFText' '⍳⍳')('Picture' 'c')('MetafileObj' 'none')(('Bits'(1 1⍴3))('CMap'(2 3⍴0)))('Bits'(1 1⍴256))
 DOMAIN ERROR 
 DOMAIN ERROR 
 DOMAIN ERROR 
 DOMAIN ERROR 
 LENGTH ERROR 
 DOMAIN ERROR 
      c.Data←1 ⋄ c.Text
bold
⍝ Arrays go as they are, and as text.
      v←2 2⍴'ab' ¯2.5 1E20 'c⍝' ⋄ c.Array←v ⋄ (v≡c.Array)(v≡2200⌶⍬) ⋄ c.Formats ⋄ c.Text≡{⍵,⊂''}{⊃{⍺,(⎕UCS 9),⍵}/⍵}¨('ab' '-2.5')('1E20' 'c⍝')
1 1
 Text  Array 
1
      ∧/{c.Array←⍵ ⋄ ⍵≡c.Array}¨⍬ 'a'(0 3⍴⊂'')(2 2 2 2⍴0J1)(⊂⊂⊂1 2)(300 300⍴1 0)
1
      c.Text←{⍵,(⎕UCS 9),'7'}¨'a' '-1' ⋄ c.Array
 a  7
¯1  7
⍝ A text becomes a number only where nothing is lost, and marks count only where they group three digits.
      Number←{c.Text←⍵ ⋄ 2|⎕DR c.Array}
      Number¨'12.50' '1,234.00' '-3' '1.2E+05' '1E+05' '4111111111111111' '0.30000000000000004' '0' '2J-1.5'
1 1 1 1 1 1 1 1 1
      Number¨'007' '-01' '1E5' '12345678901234567890' '1,2' '0,123' '1,2345' '1234,567' '192.168.1.10' '5J007'
0 0 0 0 0 0 0 0 0 0
⍝ Cells with tabs, line ends and quotes come back as they were. One plain line is what it is.
      c.Array←q←3 2⍴('a',(⎕UCS 9),'b')(,'x')('1',(⎕UCS 10),'2')'"q"' 'say "hi"' 7 ⋄ c.Text←c.Text ⋄ c.Formats ⋄ q≡c.Array
 Text 
1
      c.Text←'"plain"' ⋄ c.Array
"plain"
⍝ Libraries reach it too.
      ⎕NA'libsamples|copy <PP' ⋄ ⎕NA'I4 libsamples|paste >PP' ⋄ ⎕NA'I4 libsamples|can_paste'
      z←copy⊂v ⋄ can_paste((0 v)≡paste 0)(v≡c.Array)
1 1 1
⍝ Pictures keep their colour tables.
      'c'⎕WS('Bits'(2 2⍴0 1 2 1))('CMap'(3 3⍴255 0 0 0)) ⋄ c.(Formats Bits CBits(⍴CMap))
  Bits  CBits  CMap   0 1  16711680 65280  16 3 
»                      2 1       255 65280       
      can_paste
0
      'c'⎕WS('Bits'(1 2⍴299 1))('CMap'(⍉256 256 256⊤⍳300)) ⋄ c.(CBits Bits(2↑CMap))
 300 2  0 1  0 1 44 
»             0 0  2 
      c.CBits←1 2⍴255 4278190080 ⋄ c.CBits
255 4278190080
      c.CMap←1 3⍴1 2 3 ⋄ c.(Formats CMap(⍴Bits))
  CMap   1 2 3  0 0 
»         0 0 0      
      'b'⎕WC'Bitmap'('Bits'(1 2⍴1 0))('CMap'(2 3⍴⍳6)) ⋄ c.Picture←b ⋄ c.(Bits CMap CBits)≡b.(Bits CMap CBits)
1
⍝ A metafile comes back as the shapes that would draw it.
      'm'⎕WC'Metafile'('Coord' 'Pixel') ⋄ c.MetafileObj←m ⋄ c.Formats(⍴c.MetafileObj)(⍴¨⊃c.MetafileObj)
  Metafile   0   1  0  
      'm.'⎕WC'Poly'(2 2⍴1 2 3 4)('LStyle' 1)('BCol' 1 2 3) ⋄ 'm.'⎕WC'Poly'(3 2⍴⍳6)('FStyle' 3)('FillCol' 0 0 255)('LWidth' 2)
      'm.'⎕WC'Rect'(5 6)(7 8)(2 4) ⋄ 'm.'⎕WC'Circle'(20 20)10('FStyle' 0)
      'c'⎕WS'Metafile' 'm' ⋄ ↑{1↓∊' ',¨' '(≠⊆⊢)⍕(⊂⊃⍵),,¨2⊃⍵}¨c.MetafileObj
c1 POLY 1 2 3 4 LSTYLE 1 FCOL 0 0 0 LWIDTH ¯1 BCOL 1 2 3          
c2 POLY 1 2 3 4 5 6 FSTYLE 3 FILLCOL 0 0 255 FCOL 0 0 0 LWIDTH ¯2 
c3 RECT 5 6 7 8 2 4 FCOL 0 0 0 LWIDTH ¯1                          
c4 ELLIPSE 10 10 20 20 FSTYLE 0 FILLCOL 0 0 0 FCOL 0 0 0 LWIDTH ¯1
      'm'⎕WC'Metafile'('Coord' 'Pixel') ⋄ 'm.'⎕WC'Text' 'a⍳é'(3 4)('FontObj'('Liberation Sans' 20))('FCol' 9 8 7)
      c.MetafileObj←m ⋄ ⍪c.MetafileObj
  c1   FONT  Liberation Sans  20 0 0 0 400 0 0     
  c2   TEXT  a⍳é  3 4   FONT  c1    FCOL  9 8 7    
      'f'⎕WC'Form'('Coord' 'Pixel') ⋄ {⊃f.⎕WC/⍵}¨c.MetafileObj
 #.f.c1  #.f.c2 
⍝ Every Clipboard hears of a change.
      z←⎕DL 0 ⋄ 'd'⎕WC'Clipboard'('Event' 'ClipChange' 1) ⋄ c.Text←'news' ⋄ ⊢⎕DQ'd'
 d  ClipChange 
