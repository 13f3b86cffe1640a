⍝ Bitmaps, icons, cursors and image lists.
      Error←{0::⎕EM ⎕EN ⋄ 'none'⊣⍺ ⍺⍺ ⍵}
      Make←{⍺ ⎕WC ⍵}Error ⋄ Set←{⍺ ⎕WS ⍵}Error
      'b'⎕WC'Bitmap'('Bits'(2 3⍴0 1 2))('CMap'(3 3⍴255 0 0 0))
      b.Bits b.CBits b.Size(⍴b.CMap)
 0 1 2  16711680 65280 255  2 3  16 3 
 0 1 2  16711680 65280 255            
      b.CMap←3 3⍴0 0 1 0 0 2 0 0 3 ⋄ b.CBits
1 2 3
1 2 3
      b.Bits←1 2⍴1 0 ⋄ b.CBits(⍴b.CMap)
 2 1  2 3 
      b.Bits←1 2⍴2 200 ⋄ ⍴b.CMap
256 3
      b.CBits←2 2⍴1.7 16777215 4278190080 2155905152 ⋄ b.CBits(⍴b.Bits)
»          1   16777215  0 0 
 4278190080 2155905152      
      b.Size←2 4 ⋄ b.CBits
»         1          1   16777215   16777215
4278190080 4278190080 2155905152 2155905152
      b.Bits←1 2⍴0 1 ⋄ b.CBits
0 16777215
      ↑'b'∘Set¨('Bits'(1 1⍴256))('Bits'(1 2))('CBits'(1 1⍴'a'))('CBits'(1 1⍴¯1))('CMap'(2 2⍴0))('Size'(0 5))
DOMAIN ERROR
RANK ERROR  
DOMAIN ERROR
DOMAIN ERROR
LENGTH ERROR
LIMIT ERROR 
      b.CBits
0 16777215
      ↑'n'∘Make¨('Bitmap' '')('Bitmap' 'nothing')('Bitmap'('Bits'(1 1⍴5))('CMap'(4 3⍴0)))
FILE ERROR 2 No such file or directory
FILE ERROR 2 No such file or directory
LENGTH ERROR                          
      'c'⎕WC'Bitmap'('CBits'(3 5⍴1000003×⍳15))('File' 'c') ⋄ c.FileWrite ⋄ ⎕NEXISTS'c.BMP'
1
      'd'⎕WC'Bitmap' 'c' ⋄ d.CBits≡c.CBits
1
      0{2 ⎕NQ'd' 'FileWrite' 'copy'}Error 0 ⋄ 'd'⎕WC'Bitmap' 'c' ⋄ ⍴d.CBits
DOMAIN ERROR
3 5
      ↑0{d.FileWrite'copy'}Error 0 ⋄ 0{d.FileWrite⊂'copy'}Error 0 ⋄ 0{d.FileRead'c'}Error 0
DOMAIN ERROR
DOMAIN ERROR
DOMAIN ERROR
      4↑c.MakePNG
¯119 80 78 71
      {z←'e'(2032⌶)⍵ ⋄ e.CBits≡c.CBits}¨c.MakePNG c.MakeGIF
1 1
      'e'(2032⌶)Error¨'abc'(¯1 2 3)
 DOMAIN ERROR  LIMIT ERROR 
      d.File←'nothing' ⋄ 0{d.FileRead}Error 0
FILE ERROR 2 No such file or directory
      d.File←'d.png' ⋄ 0{d.FileWrite}Error 0
DOMAIN ERROR
      d.CBits≡c.CBits
1
      'i'⎕WC'Icon'('Bits'(2 2⍴0 1 2 1))('CMap'(3 3⍴0 0 0 9))('Mask'(2 2⍴1 0 0))('File' 'i') ⋄ i.FileWrite
      'j'⎕WC'Icon' 'i' ⋄ j.(Bits Mask CBits)
 0 1  1 0     0 589824 
 2 1  0 1  2304 589824 
      'k'⎕WC'Cursor'('Bits'(2 2⍴0 1))('HotSpot' 1 0)('File' 'k') ⋄ k.FileWrite
      'k'⎕WC'Cursor' 'k' ⋄ k.(HotSpot Bits Mask)
 1 0  0 1  0 0 
»      0 1  0 0 
      'j'⎕WC'Icon' ⋄ ⍴j.Mask
32 32
      'n'∘Make¨('Icon'('Bits'(2 2⍴1))('CMap'(100 3⍴0)))('Icon'('Bits'(2 2⍴1))('Mask'(1 1⍴1)))('Icon'('i.ICO' 'A'))
 DOMAIN ERROR  LENGTH ERROR  DOMAIN ERROR 
      'l'⎕WC'ImageList'('Size' 2 2) ⋄ 'l.'⎕WC'Bitmap'('CBits'(2 7⍴⍳14)) ⋄ 'l.'⎕WC'Icon' 'i' ⋄ l.ImageCount
4
      'l.'Make'Bitmap'('CBits'(1 1⍴0))
LIMIT ERROR
⍝ On a dense screen they grow with their list, unless they were made for that.
      x←2034⌶200 ⋄ 'd'⎕WC'ImageList'('Size' 2 2)('Coord' 'ScaledPixel') ⋄ d∘{'d.'⎕WC'Bitmap'('CBits'⍵)}¨(2 7⍴0)(4 8⍴0)
      x←2034⌶x ⋄ d.ImageCount ⋄ ⎕EX'd'
5
      'b'⎕WC'Bitmap'('CBits'(2 2⍴4278190080))('Coord' 'Pixel') ⋄ 'b.r'⎕WC'Rect'(0 0)(1 2)('DrawMode' 6)
      before←b.CBits i.Mask i.Bits l.ImageCount ⋄ z←0 ⎕SAVE'pictures'
      z←⎕EX¨'bil' ⋄ ⎕CY'pictures'
      before≡b.CBits i.Mask i.Bits l.ImageCount
1
⍝ In scaled pixels a picture grows with all else.
      {}2034⌶200 ⋄ {}2035⌶'ScaledPixel' ⋄ 'g'⎕WC'Form'('Coord' 'Pixel') ⋄ 'g.p'⎕WC'Bitmap'('CBits'(20 30⍴0))
      'g.b'⎕WC'Button' ''('Picture' 'g.p') ⋄ g.b.Size
20 30
      'g.o'⎕WC'Bitmap'('' 'BM_TRACE')('KeepBits' 1) ⋄ Face←{_←'g.c'⎕WC'Button' ''('Picture' 'g.o') ⋄ ⊃g.c.Size}
      before←Face 0 ⋄ z←0 ⎕SAVE'pictures' ⋄ ⎕EX'g' ⋄ ⎕CY'pictures' ⋄ before,Face 0
16 16
      {}2035⌶'RealPixel' ⋄ {}2034⌶100 ⋄ ⎕EX'g'
⍝ The system's own pictures.
      'i'⎕WC'Icon'('' 'aplicon')('Style' 'Small') ⋄ 'k'⎕WC'Cursor'('' 'SPY') ⋄ 'b'⎕WC'Bitmap'('' 'BM_TRACE')
      i.Size k.HotSpot(⊃b.Size)('n'Make'Cursor'('' 'none'))
 16 16  16 16  16  DOMAIN ERROR 
⍝ What is half transparent stays multiplied by its opacity when it is drawn; an Image follows each change of its Bitmap.
      'h'⎕WC'Bitmap'('CBits'(1 1⍴256⊥127 50 50 50))('Coord' 'Pixel') ⋄ 'b'⎕WC'Bitmap'('CBits'(1 1⍴256⊥255 0 0 0))
      'b.i'⎕WC'Image'(0 0)('Picture' 'h') ⋄ (4⍴256)⊤⊃b.CBits
127 50 50 50
      {z←'h.'⎕WC'Marker'(0 0)0('FCol' 0 0 ⍵) ⋄ b.i.OnTop←2 ⋄ ⊃b.CBits}¨1 2 3
1 2 3
      'n'∘Make¨{'Bitmap'(⍵(1 40000⍴0))}¨'Bits' 'CBits'
 LIMIT ERROR  LIMIT ERROR 
