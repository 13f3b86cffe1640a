⍝ A Font reads back as it came out
      'a'⎕WC'Font' 'DejaVu Sans Mono' 20
      'a'⎕WG'PName' 'Size' 'Fixed' 'Italic' 'Weight' 'CharSet' 'Coord'
 DejaVu Sans Mono  20 1 0 400 0  RealPixel 
      'a'⎕WS('Italic' 1)('Weight' 700)('Size' 40)('Rotate'(○0.5))
      a.(Size Italic Weight),a.Rotate÷○1
40 1 700 0.5
      'b'⎕WC'Font' 'No such face' ⋄ b.PName≡'No such face' ⋄ (⊂b.PName)∊⊃¨'.'⎕WG'FontList'
0
1
      'a'⎕WS'Coord' 'ScaledPixel'
DOMAIN ERROR
»      'a'⎕WS'Coord' 'ScaledPixel'
»         ∧
⍝ FontObj is a description, or names a Font
      '.'⎕WS('Coord' 'Pixel')('FontObj' 'DejaVu Sans Mono' 16)
      '.'⎕WG'FontObj'
 DejaVu Sans Mono  16 1 0 0 400 0 0
      '.'⎕WS'FontObj'('x' 1 0 0 0 0 0 0 0)
LENGTH ERROR: There was an error processing the property at position 0 of the right argument
»      '.'⎕WS'FontObj'('x' 1 0 0 0 0 0 0 0)
»         ∧
      one←2 ⎕NQ'.' 'GetTextSize' 'abcd' ⋄ ⊃one
16
      one≡'.'⎕WG⊂'TextSize' 'abcd'
1
      ⊃2 ⎕NQ'.' 'GetTextSize' 'abcd' 'a'
40
      '.'⎕WS'FontObj' 'a' ⋄ '.'⎕WG'FontObj' ⋄ a.Size←30 ⋄ ⊃2 ⎕NQ'.' 'GetTextSize' 'abcd'
a
30
⍝ Rows are as high as all, and as wide as the longest
      one←2 ⎕NQ'.' 'GetTextSize' 'abcd'
      ⌊0.5+one÷⍨2 ⎕NQ'.' 'GetTextSize'(↑'ab' 'abcd')
2 1
      ⌊0.5+one÷⍨2 ⎕NQ'.' 'GetTextSize'('ab' 'abcd' 'c')
3 1
      ⊢2 ⎕NQ'.' 'GetTextSize' ''
0 0
      {0::⎕EN ⋄ ≢'.'⎕WG⊂'TextSize' 'abc'⍵}¨(2 2⍴⍳4)(2 2⍴'a')'no such font'⍬
11 4 2 2
      '.'⎕WG⊂'TextSize'(1 2)
DOMAIN ERROR
»      '.'⎕WG⊂'TextSize'(1 2)
»         ∧
      '.'⎕WG⊂'TextSize'(2 2 2⍴'a')
RANK ERROR
»      '.'⎕WG⊂'TextSize'(2 2 2⍴'a')
»         ∧
      '.'⎕WG⊂'TextSize' 'ab' 'a' 3
LENGTH ERROR
»      '.'⎕WG⊂'TextSize' 'ab' 'a' 3
»         ∧
⍝ With nobody to answer, the box is cancelled
      b.ChooseFont
0
