⍝ Metafiles, seen in the pixels of a Bitmap: # is black, r red.
      Error←{0::⎕EM ⎕EN ⋄ 'none'⊣⍺ ⍺⍺ ⍵} ⋄ Make←{⍺ ⎕WC ⍵}Error ⋄ Set←{⍺ ⎕WS ⍵}Error
      Blank←{⍺ ⎕WC'Bitmap'('CBits'(⍵⍴16777215))('Coord' 'Pixel')}
      Show←{z←'b'Blank ⍵ ⋄ z←'b.'⎕WC'Image'(0 0)('Picture'⍺)('Size'⍵) ⋄ '.#r?'[16777215 0 16711680⍳b.CBits]}
      Bytes←{t←⍵ ⎕NTIE 0 ⋄ all←256|⎕NREAD t 83(⎕NSIZE t) ⋄ all⊣⎕NUNTIE t}
      'm'⎕WC'Metafile' ⋄ m.(Size RealSize)
 100 100  0 0 
      'm'⎕WC'Metafile'('Size' 4 10)('Coord' 'Pixel') ⋄ 'm.'⎕WC'Rect'(0 0)(4 4) ⋄ 'm'Show 4 10
####......
#..#......
#..#......
####......
⍝ The picture accumulates, and is stretched over its place. Prop counts in its Size.
      'm.r'⎕WC'Rect'(50 50)(50 50)('Coord' 'Prop')('FStyle' 0)('FCol' 255 0 0) ⋄ 'm'Show 4 10
####......
#..#......
#..#.rrrrr
####.rrrrr
      'm'Show 4 12
#####.......
#...#.......
#...#.rrrrrr
#####.rrrrrr
      ('m.r'Set'Points'(1 1))('m.r'Set'Data' 1)('m.'Make'Poly'(2 2⍴0 0 0 40000))
 NONCE ERROR  none  LIMIT ERROR 
⍝ It may show itself, and is cut off at the edges of its place.
      'm.'⎕WC'Poly'(2 2⍴1 7 1 30) ⋄ 'm.'⎕WC'Image'(¯3 6)('Picture' 'm')('Size' 4 10)
      z←'b'Blank 4 14 ⋄ 'b.'⎕WC'Image'(0 1)('Picture' 'm')('Size' 4 10) ⋄ '.#r?'[16777215 0 16711680⍳b.CBits]
.####..####...
.#..#...###...
.#..#.rrrrr...
.####.rrrrr...
⍝ Its file has the real size in its header. What is drawn after reading lies over it.
      m.(File RealSize)←'one'(2540 5080) ⋄ z←m.FileWrite ⋄ 22↑Bytes'one.WMF'
215 205 198 154 0 0 0 0 0 0 126 4 63 2 63 2 0 0 0 0 111 83
      'n'⎕WC'Metafile' 'one'('Coord' 'Pixel') ⋄ n.(Size RealSize) ⋄ ('m'Show 9 30)≡'n'Show 9 30
 96 192  2540 5080 
1
      'n.'⎕WC'Rect'(0 96)(24 96)('FStyle' 0) ⋄ 'n'Show 4 10
####.#####
#..#...###
#..#.rrrrr
####.rrrrr
      z←n.FileRead ⋄ ('m'Show 9 30)≡'n'Show 9 30
1
      t←'bare.wmf'⎕NCREATE 0 ⋄ z←(⎕UCS 22↓Bytes'one.WMF')⎕NAPPEND t 80 ⋄ ⎕NUNTIE t
      'n'⎕WC'Metafile' 'bare.wmf' ⋄ n.RealSize ⋄ ('m'Show 9 30)≡'n'Show 9 30
10000 10000
1
      'n'⎕WC'Metafile' 'none'
FILE ERROR 2 No such file or directory: Unable to open file
»      'n'⎕WC'Metafile' 'none'
»         ∧
      m.File←'one.bmp' ⋄ 0{m.FileWrite}Error 0
DOMAIN ERROR
⍝ It is saved with its picture.
      before←'m'Show 9 30 ⋄ z←0 ⎕SAVE'kept'
      )clear
clear ws
      ⎕CY'kept' ⋄ before≡'m'Show 9 30
1
