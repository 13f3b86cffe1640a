⍝ Shapes, seen in the pixels of a Bitmap: # is black, r red, g green, b blue.
⍝ stress every 100
      Blank←{'b'⎕WC'Bitmap'('CBits'(⍵⍴16777215))('Coord' 'Pixel')}
      Look←{'.#rgb?'[16777215 0 16711680 65280 255⍳b.CBits]}
      Draw←{z←Blank ⍺ ⋄ z←'b.'∘⎕WC¨⍵ ⋄ Look 0}
      Error←{0::⎕EM ⎕EN ⋄ 'none'⊣⍺ ⍺⍺ ⍵} ⋄ red green blue←↓3 3⍴255 0 0 0
      6 20 Draw('Rect'(1 1)(4 5))('Rect'(5 12)(¯4 ¯5)('FStyle' 0)('FillCol'red))('Poly'(3 2⍴1 14 1 18 5 18))
....................
.#####.#####..#####.
.#...#.#rrr#......#.
.#...#.#rrr#......#.
.#####.#####......#.
....................
      7 20 Draw('Poly'(3 2⍴0 0 0 6 6 0)('FStyle' 0)('FillCol'blue))('Poly'((0 6)(8 19))('FCol'red))
#######.r...........
#bbbb#...rr.........
#bbb#......rr.......
#bb#.........rr.....
#b#............rr...
##...............rr.
#...................
      4 50 Draw⊂'Poly'({2 2⍴⍵ 0 ⍵ 50}¨¯1+⍳4)('LStyle'(⍳4))('BCol'(0 red 0 0))
##################......##################......##
###rrr###rrr###rrr###rrr###rrr###rrr###rrr###rrr##
#########......###......#########......###......##
#########...###...###...#########...###...###...##
      10 40 Draw⊂'Rect'(0(0 10 20 30))(10 10)('FStyle' 1 2 3 4)('LStyle' 5)('FCol'(⊂blue))
............b...........b......b.......b
............b............b....b.......b.
............b.............b..........b..
bbbbbbbbbb..b..............b........b...
............b.......b.......b......b....
............b........b.......b....b.....
............b.........b..........b......
............b..........b........b.......
............b...........b......b.......b
............b............b....b.......b.
      10 12 Draw⊂'Rect'(2 2)(6 8)('LWidth' 3)
............
.##########.
.##########.
.##########.
.###....###.
.###....###.
.##########.
.##########.
.##########.
............
      xor←'Rect'(0 0)(3 4)('FCol' 0 255 255)('DrawMode' 7)
      (3 5 Draw,⊂xor)(3 5 Draw xor xor)
 rrrr.  ..... 
 r..r.  ..... 
 rrrr.  ..... 
      {12 12 Draw,⊂'Circle'(5 5)4('RadiusMode'⍵)}¨¯1 0 1
 ............  ............  ............ 
 ............  ...####.....  ...#####.... 
 ....###.....  ..#....#....  ..#.....#... 
 ...#...#....  .#......#...  .#.......#.. 
 ..#.....#...  .#......#...  .#.......#.. 
 ..#.....#...  .#......#...  .#.......#.. 
 ..#.....#...  .#......#...  .#.......#.. 
 ...#...#....  ..#....#....  .#.......#.. 
 ....###.....  ...####.....  ..#.....#... 
 ............  ............  ...#####.... 
 ............  ............  ............ 
 ............  ............  ............ 
      pie←41 41 Draw,⊂'Circle'(20 20)19('Start'(○0 0.5 1))('ArcMode' 2)('FStyle' 0)('FillCol'(red green blue))
      pie[(12 30)(12 12)(30 12)(30 30)]
rgbb
      9 62 Draw,⊂'Marker'({1 2⍴4 ⍵}¨3+9×¯1+⍳7)(¯1+⍳7)6
..............................................................
...........................#######..............#......####...
............#........#.....#.....#...#...#.....#.#....#....#..
............#.......###....#.....#....#.#.....#...#...#....#..
...#......######...######..#.....#.....#.....#.....#..#....#..
............#.......###....#.....#....#.#.....#...#...#....#..
............#......#.#.#...#.....#...#...#.....#.#.....####...
............#........#.....#######..#.....#.....#.............
..............................................................
      'p'⎕WC'Bitmap'('CBits'(2 2⍴255 65280 65280 16711680))('MaskCol'green)
      6 20 Draw('Rect'(0 0)(6 7)('FStyle' 'p'))('Marker'(2 9)p)('Image'(1 12)('Picture' 'p')('Size' 4 6))
#######.............
#r.r.r#.b...bbb.....
#.b.b.#..r..bbb.....
#r.r.r#........rrr..
#.b.b.#........rrr..
#######.............
      Side←{∨/¨,¨(20 40)(20 ¯40)(¯20 40)(¯20 ¯40)↑¨⊂'.'≠40 80 Draw,⊂'Text' 'Hi'(20 40),⍵}
      Side¨⍬(('HAlign' 2)('VAlign' 3))(,⊂'FontObj' 'Arial' 16 0 0 0 400 900)
 0 0 0 1  1 0 0 0  0 1 0 0 
      'f'⎕WC'Form'('Coord' 'Pixel')('Size' 100 200)('AutoConf' 3)
      'f.r'⎕WC'Rect'(10.4 19.5)(20 40) ⋄ f.r.(Points Size Radius LWidth FStyle LStyle FCol OnTop)
 10 20  20 40  0 0  1 ¯1 0 0 2
      f.r.Coord←'Prop' ⋄ f.r.(Points Size)
 10.4 9.75  20 20 
      'f.r'⎕WS('Coord' 'Pixel')('Points' 50 50) ⋄ f.r.(Points Size)
 50 50  20 40 
      'f.p'⎕WC'Poly'(((0 100)(50 200))(1 2⍴50 100)) ⋄ f.(YRange XRange)←(1 0)(10 20) ⋄ f.Coord←'User' ⋄ f.p.Points
  1 0  12.5 20   0.5 15 
      f.Coord←'Pixel' ⋄ 'f.c'⎕WC'Circle'(50 50)10('Coord' 'Prop')('AutoConf' 0)
      f.Size←200 400 ⋄ f.r.(Points Size)f.c.(Points Radius)
  100 100  40 80    25 25  5 
      f.c.OnTop←0 ⋄ f.p.OnTop←1 ⋄ ⎕WN'f'
 f.c  f.p  f.r 
      Make←{'f.x'⎕WC ⍵}Error ⋄ Set←{'f.r'⎕WS ⍵}Error
      ↑0 Make¨(,⊂'Poly')('Rect'(1 1))('Poly'((1 2 3)(4 5)))('Poly'(2 3⍴1))('Text' 'abc'(2 2⍴1))('Circle'(1 1)1E10)
DOMAIN ERROR
DOMAIN ERROR
LENGTH ERROR
LENGTH ERROR
LENGTH ERROR
LIMIT ERROR 
      ↑0 Make¨('Rect'(3 2⍴1)(2 2⍴1))('Circle'(1 1)(1 2)('Start' 1 2 3))('Rect'(3 2⍴1)(1 1)('FCol' 9 9 9))
LENGTH ERROR
LENGTH ERROR
DOMAIN ERROR
      {0::⎕DMX.Message ⋄ 'f.x'⎕WC ⍵}'Rect'(2 2⍴1)(1 1)('FCol' 9 9 9)
One colour for several shapes must be enclosed: FCol
      ↑0 Set¨('Points'(2 3⍴1))(('Points' 1 1)('LWidth' 1 2))('OnTop' 3)
LENGTH ERROR
LENGTH ERROR
DOMAIN ERROR
      f.r.Points(⎕NC'f.x')
 100 100  0 
      f.r.(Points Size FStyle)←(10 10)(5 5)'p' ⋄ z←1 ⎕NQ'f' 'DragDrop' 'f.r' 30 50 5 5 0 ⋄ f.r.Points
30 50
      z←0 ⎕SAVE'shapes' ⋄ z←⎕EX¨'fp' ⋄ ⎕CY'shapes' ⋄ (⎕WN'f')('f.r'⎕WG'Points' 'FStyle')
  f.c  f.p  f.r    30 50  p  
      z←Blank 2 2 ⋄ 'b.i'⎕WC'Image'(0 0)('Picture' 'q') ⋄ 'q'⎕WC'Bitmap'('CBits'(1 2⍴255)) ⋄ b.i.OnTop←2 ⋄ Look 0
bb
..
⍝ Round shapes fill their boxes and are symmetrical, the slices of a pie leave no gaps, and no pixel is inverted twice.
      Round←{'.'≠16 16 Draw,⊂⍺,(0 0)⍵('DrawMode' 6)('FStyle' 0)}
      Fits←{m←⍵↑⍺ ⋄ (⍺≡16 16↑m)∧(m≡⌽m)∧(m≡⊖m)∧(∧/∨/m)∧∧/∨⌿m}
      ∧/,{((⊂'Ellipse')Round ⍵)Fits ⍵}¨⍳14 14
1
      ∧/,{('.'≠16 16 Draw,⊂'Rect'(0 0)⍵('Radius' 8 12)('LWidth' 3)('LStyle' 6))Fits ⍵}¨⍳14 14
1
      pie←('Start' 0 1 2.5 4)('ArcMode' 2)('FStyle' 0)('LStyle' 5)('DrawMode' 6)
      ∧/,{((⊂'Ellipse')Round ⍵)≡'.'≠16 16 Draw,⊂'Ellipse'(0 0)⍵,pie}¨⍳14 14
1
      {11 11 Draw,⊂'Circle'(5 5)5('RadiusMode' 1)('Start' 0)('End'(○1.5))('FStyle' 0)('FillCol'red)('ArcMode'⍵)}¨0 1 2
 ...#####...  ...#####...  ...#####... 
 ..#.....#..  ..#rrrrr#..  ..#rrrrr#.. 
 .#.......#.  .#rrrrrrr#.  .#rrrrrrr#. 
 #.........#  #rrrrrrrrr#  #rrrrrrrrr# 
 #.........#  #rrrrrrrrr#  #rrrrrrrrr# 
 #.........#  #rrrrrrrrr#  #rrrr###### 
 #..........  #rrrrrrrr#.  #rrrr#..... 
 #..........  #rrrrrrr#..  #rrrr#..... 
 .#.........  .#rrrrr#...  .#rrr#..... 
 ..#........  ..#rrr#....  ..#rr#..... 
 ...##......  ...###.....  ...###..... 
      {z←'b'⎕WC'Bitmap'('CBits'(3 3⍴2147483658))('Coord' 'Pixel') ⋄ z←'b.'⎕WC'Rect'(0 0)(3 3)('FStyle' 0)('FCol' 0 0 12)('DrawMode'⍵) ⋄ 16|b.CBits[2;2]}¨⍳16
0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15
⍝ Borders: - is light and + dark.
      Edge←{z←'m'⎕WC'Metafile'('Size' 9 10)('Coord' 'Pixel') ⋄ z←'m.'⎕WC'Rect'(2 2)(5 6),⍵ ⋄ Shown 0}
      Shown←{z←'b'⎕WC'Bitmap'('CBits'(9 10⍴255))('Coord' 'Pixel') ⋄ z←'b.'⎕WC'Image'(0 0)('Picture' 'm')('Size' 9 10) ⋄ '.-+'[255 16777215⍳b.CBits]}
      Edge¨{('EdgeStyle'(⊃⍵))('LWidth'(2⊃⍵))}¨('Plinth' 1)('Recess' 2)('Shadow' 1)('Groove' 1)('Ridge' 4)
 ..........  ..........  ..........  ..........  -------... 
 ..........  .+++++++-.  ..........  ..........  --------.. 
 ..-----+..  .++++++--.  ..+++++-..  ..+++++...  --+++++++. 
 ..-....+..  .++....--.  ..+....-..  ..+-----..  --++++++++ 
 ..-....+..  .++....--.  ..+....-..  ..+-..+-..  --++..--++ 
 ..-....+..  .++....--.  ..+....-..  ..+-+++-..  --++----++ 
 ..++++++..  .+-------.  ..------..  ...-----..  .-++----++ 
 ..........  .--------.  ..........  ..........  ..++++++++ 
 ..........  ..........  ..........  ..........  ...+++++++ 
⍝ A length in cells depends on where it starts.
      'f.g'⎕WC'Grid'(5 5⍴0)('CellWidths' 20 100 30 40 50)('CellHeights' 20) ⋄ 'f.g.r'⎕WC'Rect'(1 1)(1 1)('Coord' 'Cell')
      f.g.r.Coord←'Pixel' ⋄ f.g.r.(Points Size) ⋄ f.g.r.Coord←'Cell' ⋄ f.g.r.(Points Size)
 19 19  21 101 
 1 1  1 1 
      z←1 ⎕NQ'f.g' 'DragDrop' 'f.g.r' 60 160 5 5 0 ⋄ f.g.r.Coord←'Pixel' ⋄ f.g.r.Size
21 101
⍝ Stock controls take shapes; a window's Picture reads back with its mode; a Bitmap measures text in its own units.
      {z←'f.x'⎕WC ⍵ ⋄ z←'f.x.r'⎕WC'Rect'(0 0)(9 9) ⋄ z←'f.x.'⎕WC'Circle'(5 5)3 ⋄ z←⎕DL 0 ⋄ ⊃⎕WN'f.x'}¨'Edit' 'ListView' 'Spinner' 'Button'
 f.x.r  f.x.r  f.x.r  f.x.r 
      f.x.Style←'Check' ⋄ f.x.r.Points←1 1 ⋄ z←⎕DL 0
      f.Picture←'p' ⋄ f.Picture ⋄ f.Picture←q 2 ⋄ f.Picture←f.Picture ⋄ f.Picture ⋄ f.Picture←'' ⋄ f.Picture≡'' 3
 p  3
 #.q  2
1
      z←Blank 200 200 ⋄ high←⊃b.GetTextSize'W' ⋄ b.Coord←'Prop' ⋄ high=2×⊃b.GetTextSize'W'
1
⍝ Three pairs are neither one set of points nor three.
      {0::⎕EN ⋄ 'made'⊣'f.p'⎕WC'Poly'⍵}¨((1 2)(3 4)(5 6))(3 2⍴⍳6)((1 2)(3 4))
5  made  made 
⍝ A copied shape is drawn where only drawing lasts. With a copied picture come its pixels.
      'f'⎕WC'Form'('Coord' 'Pixel') ⋄ 'f.a'⎕WC'Rect'(10 10)(20 30)('FStyle' 0)
      'b'⎕WC'Bitmap'('CBits'(40 50⍴16777215)) ⋄ 'b.a'⎕WC ⎕OR'f.a' ⋄ +/,0=b.CBits
120
      b.CBits←40 50⍴16777215 ⋄ 'c'⎕WC ⎕OR'b' ⋄ +/,0=c.CBits
0
      'p'⎕WC'Printer' 'PDF,copied.pdf' ⋄ 'p.a'⎕WC ⎕OR'f.a' ⋄ p.Print ⋄ ⎕EX'f' ⋄ ⎕NEXISTS'copied.pdf'
1
