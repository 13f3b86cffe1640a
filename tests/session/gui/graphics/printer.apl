⍝ The Printer, on the one that writes PDF files.
      Error←{0::⎕EM ⎕EN ⋄ 'none'⊣⍺ ⍺⍺ ⍵} ⋄ Make←{⍺ ⎕WC ⍵}Error ⋄ Set←{⍺ ⎕WS ⍵}Error
      Pages←{t←⍵ ⎕NTIE 0 ⋄ all←⎕NREAD t 80(⎕NSIZE t) ⋄ z←⎕NUNTIE t ⋄ +/'/MediaBox'⍷all}
      'p'⎕WC'Printer' 'PDF,out.pdf'
      p.(PName Orientation Copies Collate ColorMode Duplex PaperSize Resolution)
 PDF,out.pdf  Portrait  1 0 1  Simplex  A4  600 600 
      p.DevCaps
 7016 4961  297 210  ¯1 100
      (5⊃p.PaperSizes)p.Resolutions(⍴p.PaperSources)(⍴p.PrintRange)
  A4  2970 2100    150 150  300 300  600 600  1200 1200   0  0 
      p.(Orientation Duplex Resolution PaperSize ColorMode)←'landscape' 'VERTICAL' 'draft' 'letter' 0
      p.(Orientation Duplex Resolution PaperSize ColorMode DevCaps)
 Landscape  Vertical  Draft  Letter  0   1275 1650  216 279  2 100 
      p.Resolution←600 300 ⋄ p.PaperSize←2970 2100 ⋄ p.(Resolution PaperSize(⊃DevCaps))
 600 300  2970 2100  2480 7016 
      {p.PaperSize←⍵ ⋄ p.PaperSize}¨'a10' 'A1' 'A4 Plus'
 A10  A1  A4 
      {p.PrintRange←⍵ ⋄ p.PrintRange}¨'all' 'Selection'('pages' 2)('Pages' 2 5 9)('Pages' 1 2 'p')
 All  Selection   Pages  2 2   Pages  2 5 9   Pages  1 2  #.p  
⍝ What is refused.
      ⍪'p'∘Set¨('Copies' 0)('PaperSize' 'Napkin')('PaperSize'(99 99))('PaperSource' 'Drawer')('Resolution'(0 300))('PName' 'a,b')
 DOMAIN ERROR 
 DOMAIN ERROR 
 DOMAIN ERROR 
 DOMAIN ERROR 
 DOMAIN ERROR 
 NONCE ERROR  
      ⍪'p'∘Set¨{'PrintRange'⍵}¨'Some'('Pages' 'a')('Pages'(1 2))('Pages'(1 1⍴1))('Pages' 1 2 '#')
 DOMAIN ERROR 
 DOMAIN ERROR 
 LENGTH ERROR 
 RANK ERROR   
 DOMAIN ERROR 
      p.Orientation←'Sideways'
DOMAIN ERROR: Invalid orientation type: Sideways
»      p.Orientation←'Sideways'
»                   ∧
      'q'Make'Printer' 'no such,queue'
LIMIT ERROR
      'q'Make'Printer' 'PDF,q.pdf'('PaperSize' 'Napkin')
LIMIT ERROR
      'q'⎕WC'Printer' 'PDF'
Invalid PName value: PDF
LIMIT ERROR: The object could not be created
»      'q'⎕WC'Printer' 'PDF'
»         ∧
      'q'⎕WC'Printer' 'PDF,q.pdf'('PaperSize'(1000 500))('Resolution'(254 254)) ⋄ q.(PaperSize DevCaps)
 1000 500   1000 500  100 50  ¯1 100 
⍝ Text without a font is as large as on a screen, and is measured on the page.
      q.Coord←'Pixel' ⋄ 2.2<(⊃q.GetTextSize⊂'Word')÷⊃('b'⎕WC'Bitmap'('CBits'(9 9⍴0))('Coord' 'Pixel'))⎕WG⊂'TextSize' 'Word'
1
      q.Coord←'Prop' ⋄ {(3<⍵)∧⍵<6}⊃q.GetTextSize⊂'Word'
1
⍝ A document is opened by the first shape, and is written by Print alone.
      Draw←{'p.'⎕WC'Rect'(10 10)(20 20)}
      p.NewPage ⋄ p.Print ⋄ p.Abort ⋄ ⎕NEXISTS'out.pdf'
0
      z←Draw 0 ⋄ p.NewPage ⋄ z←Draw 0 ⋄ p.Abort ⋄ p.Print ⋄ ⎕NEXISTS'out.pdf'
0
      z←Draw 0 ⋄ p.NewPage ⋄ p.NewPage ⋄ z←Draw 0 ⋄ p.Orientation←'Portrait' ⋄ z←Draw 0 ⋄ ⎕NEXISTS'out.pdf'
0
      p.NewPage ⋄ p.Print ⋄ Pages'out.pdf'
4
⍝ Other copies, colours and dots are for the next pages of the same file. The Printer's end writes it, too.
      z←Draw 0 ⋄ p.Copies←2 ⋄ z←Draw 0 ⋄ p.(ColorMode Resolution)←0(300 300) ⋄ z←Draw 0 ⋄ p.Print ⋄ Pages'out.pdf'
3
      z←Draw 0 ⋄ p.NewPage ⋄ 'p.named'⎕WC'Circle'(50 50)9 ⋄ z←⎕EX'p' ⋄ Pages'out.pdf'
2
      'p'⎕WC'Printer' 'PDF,nowhere/out.pdf' ⋄ z←Draw 0 ⋄ 0{p.Print}Error 0
DOMAIN ERROR
⍝ It is saved with its settings. Nobody is there to answer its dialog.
      q.(Orientation Copies)←'Landscape' 3 ⋄ z←0 ⎕SAVE'kept'
      )clear
clear ws
      ⎕CY'kept' ⋄ q.Setup ⋄ q.(PName Orientation Copies DevCaps)
 PDF,q.pdf  Landscape  3   500 1000  50 100  ¯1 100 
⍝ A method finds the Printer from where it is called.
      'prt'⎕WC'Printer' 'PDF,letter.pdf' ⋄ 'f'⎕WC'Form' ⋄ 'f.r'⎕WC'RichEdit' 'hello' ⋄ f.r.RTFPrint'prt' ⋄ prt.Print ⋄ Pages'letter.pdf'
1
