⍝ RichEdit: text, selection and formats.
      'f'⎕WC'Form'('Coord' 'Pixel')('FontObj'('Liberation Sans' ¯16))
      'f.r'⎕WC'RichEdit'('one two three' 'four' '')(0 0)(200 400)
      f.r.(Text SelText WantsReturn Changed)
  one two three  four      1 1  1 1   1 0
      f.r.CharFormat
  AutoColour   Liberation Sans  240 0 0
      f.r.ParaFormat
 Left  0 0 0 0   
      f.r.SelText←(1 5)(1 8) ⋄ f.r.CharFormat←('Bold' 'Italic')'Liberation Serif' 400(255 0 0)60 ⋄ f.r.CharFormat
  Bold  Italic   Liberation Serif  400  255 0 0  60
⍝ What is left empty stays.
      f.r.CharFormat←('~Bold' '~~Underline')'' ⍬ 0 ⋄ f.r.CharFormat
  AutoColour  Italic  Underline   Liberation Serif  400 0 60
⍝ Of mixed text: the effects and the face that all of it has.
      f.r.SelText←(1 6)(2 2) ⋄ f.r.CharFormat
  AutoColour     400 0 60
      f.r.SelText←(1 11)(1 11) ⋄ f.r.WordFormat←'Strikeout' ⋄ f.r.SelText
 1 11  1 11 
      {f.r.SelText←(1 ⍵)(1,⍵+1) ⋄ (⊂'Strikeout')∊⊃f.r.CharFormat}¨7+⍳6
0 1 1 1 1 1
⍝ A selection that ends where a paragraph begins leaves that one alone.
      f.r.SelText←(1 2)(2 1) ⋄ f.r.ParaFormat←'Center' 720 ¯360 100 1(1000 2000)
      {f.r.SelText←2⍴⊂⍵ 1 ⋄ ⎕←f.r.ParaFormat}¨1 2
 Centre  720 ¯360 100 1  1000 2000 
 Left  0 0 0 0   
      f.r.SelText←(3 1)(3 1) ⋄ f.r.CharFormat←'Bold' ⋄ f.r.Changed
0
      ⎕PW←200 ⋄ ↑(~rtf∊⎕UCS 10 13)⊆rtf←f.r.RTFText
{\rtf1\ansi\ansicpg1252\uc1{\fonttbl{\f0\fnil Liberation Sans;}{\f1\fnil Liberation Serif;}}                                                         
\pard{\*\pn\pnlvlblt{\pntxtb\bullet}}\qc\fi360\li360\ri100\tx1000\tx2000{\f0\fs24 one }{\f1\fs40\i\ul\up6 two}{\f0\fs24  }{\f0\fs24\strike three\par}
\pard{\f0\fs24 four\par}                                                                                                                             
{\f0\fs24\b \par}                                                                                                                                    
}                                                                                                                                                    
      'f.s'⎕WC'RichEdit'('RTFText' rtf) ⋄ (f.s.RTFText≡rtf),f.s.Text≡f.r.Text
1 1
      f.r.Text←'plain 😀 text' ⋄ f.r.SelText←(1 8)(1 99) ⋄ f.r.(SelText CharFormat ParaFormat)
  1 8  1 13     AutoColour   Liberation Sans  240 0 0   Left  0 0 0 0    
      f.r.Text←'' ⋄ ⍴f.r.RTFText
0
⍝ A text that comes right after a format is not missed.
      f.r.Text←'old' ⋄ f.r.SelText←(1 1)(1 3) ⋄ f.r.CharFormat←'Bold' ⋄ f.r.RTFText←'{\rtf1 new\par text}' ⋄ f.r.Text
 new  text 
⍝ Formats given at the start are for all the text.
      'f.s'⎕WC'RichEdit'('ab' 'cd')('CharFormat' 'Bold')('ParaFormat' 'Right') ⋄ f.s.SelText←(2 1)(2 3) ⋄ ⊃¨f.s.(CharFormat ParaFormat)
  AutoColour  Bold   Right 
      f.s.CharFormat←'Heavy'
DOMAIN ERROR: Invalid CharFormat value: Heavy
»      f.s.CharFormat←'Heavy'
»                    ∧
      f.s.ParaFormat←'Left' 0 0 0 0(⍳33)
LIMIT ERROR
»      f.s.ParaFormat←'Left' 0 0 0 0(⍳33)
»                    ∧
⍝ RTF as other programs write it.
      text←{f.r.RTFText←⍵ ⋄ ↑f.r.Text}
      text'{\rtf1 hi}'
hi
      text'{\rtf1\ansi{\info{\title no}}{\*\new no}a\{\\\}\~\''80\emdash{\v no}{\pict\bin2 }}}b\par}'
a{\} €—b
      text'{\rtf1\uc2\u9076??\uc0\u-10179\u-8704 x\line y\par{\field{\*\fldinst no}{\fldrslt z}}}'
⍴😀x
y  
z  
      text'{\rtf1\ansicpg1251{\fonttbl{\f1\fcharset128 G;}}\''e4\''e0 {\f1\''82\''a0}\''ff}'
да あя
      f.r ⎕WS('RTFText' '{\rtf1\deff3{\fonttbl\f3\froman Old{\*\falt no};}{\colortbl;\red1\blue3;}\li500\fi-200\qr\cf1\uldb x}')('SelText'((1 1)(1 2)))
      f.r.(CharFormat ParaFormat)
   Underline   Old  240  1 0 3  0   Right  300 200 0 0    
⍝ What is no RTF, or cut, changes nothing.
      f.r ⎕WS('Text' 'new')('RTFText' '{\rtf1 {\b cut}')
DOMAIN ERROR: The text is not RTF, or is incomplete
»      f.r ⎕WS('Text' 'new')('RTFText' '{\rtf1 {\b cut}')
»          ∧
      f.r.RTFText←'hello'
DOMAIN ERROR: The text is not RTF, or is incomplete
»      f.r.RTFText←'hello'
»                 ∧
      f.r.Text
 x 
⍝ Files.
      f.s.File←'letter' ⋄ ⎕←2 ⎕NQ f.s'FileWrite' ⋄ ⎕NEXISTS'letter.RTF'
1
1
      'f.r'⎕WC'RichEdit'('File' 'letter') ⋄ f.r.RTFText≡f.s.RTFText
1
      f.r.File←'none' ⋄ ⎕←2 ⎕NQ f.r'FileRead' ⋄ f.r.Text
0
 ab  cd 
      f.r.File←'no/such/folder' ⋄ ⎕←2 ⎕NQ f.r'FileWrite'
0
      _←'{\rtf1 small}'⎕NPUT'lower.rtf' ⋄ f.r.File←'lower' ⋄ ⎕←2 ⎕NQ f.r'FileRead' ⋄ f.r.Text
1
 small 
⍝ Printing refuses these. Nobody is there to answer the box.
      {0::⎕EN ⋄ ⊢f.r.RTFPrint(⊂'PDF,out.pdf'),⍵}¨(,⊂'Pages' 3 2)(,⊂'Some')('All' ¯1)(,⊂'Pages'(1 2))('all' 0)
11 11 11 5 1
      {0::⎕EN ⋄ f.r.RTFPrint ⍵}¨'no such,lp' 7 f
11 11 11
      'p'⎕WC'Printer' 'PDF,out.pdf' ⋄ ⍴p.RTFPrintSetup ⍬
0
⍝ Keys. Protected text refuses them, but takes formats.
      _←⎕FX'r←keys ks;k' ':For k :In ks ⋄ ⎕NQ f.r''KeyPress''k ⋄ :EndFor' '⎕NQ f 1001 ⋄ r←⎕DQ f ⋄ r←f.r.Text'
      f.Event←1001 1 ⋄ refused←0 ⋄ f.r.onProtected←'⍎refused+←1'
      f.r.RTFText←'{\rtf1 a{\protect LOCK}z}' ⋄ f.r.SelText←2⍴⊂1 4
      f.r.Changed,keys'x' 'DB' 'DI' 'ER'
0  aLOCKz 
      f.r.SelText←(1 1)(1 3) ⋄ keys,'x'
 aLOCKz 
      f.r.SelText←2⍴⊂1 6 ⋄ f.r.Changed,keys'DB' 'x' 'y' 'DB' 'DI' 'ER'
1  aLOCKx   
      _←keys ⍬ ⋄ refused
6
      f.r.SelText←(1 2)(1 6) ⋄ f.r.CharFormat←'~Protected' 'Liberation Mono' ⋄ keys,'m'
 amx   
⍝ A save keeps what the control holds, not what the file does; and the text still follows the form's font.
      f.r.SelText←(1 2)(1 3) ⋄ rtf←f.r.RTFText ⋄ _←0 ⎕SAVE'rich' ⋄ ⎕LOAD'rich'
      (rtf≡f.r.RTFText),f.r.(Changed SelText)
1 1   1 2  1 3  
      f.FontObj←'Liberation Serif' ¯20 ⋄ f.r.SelText←(1 1)(1 2) ⋄ f.r.CharFormat
  AutoColour   Liberation Serif  300 0 0
      f.r.onKeyPress←'⍎⎕EX''f.r''' ⋄ ⎕NQ f.r'KeyPress' 'q' ⋄ ⎕NQ f 1001 ⋄ _←⎕DQ f ⋄ ⎕WN'f'
 f.s 
⍝ A row of a table is one line, whatever its cells hold.
      'f'⎕WC'Form' ⋄ row←'\trowd\cellx900\cellx1800\cellx2700{\pard\intbl\qr a\par b\par}\cell\cell\intbl c\cell\row'
      'f.t'⎕WC'RichEdit'('RTFText'('{\rtf1',row,row,'\pard end\par next}'))
      '\t'⎕R'→'⊢f.t.Text
 a b→→c  a b→→c  end  next 
      f.t.ParaFormat
 Left  0 0 0 0  900 1800 2700 
⍝ Places follow a change of the text; they count characters, and a break inside a paragraph begins a line.
      f.t.RTFText←'{\rtf1 a\line\u-10179?\u-8704?bc\par d}' ⋄ f.t.SelText←(2 2)(2 3) ⋄ f.t.CharFormat←'Bold'
      {f.t.SelText←(2 ⍵)(2,⍵+1) ⋄ (⊂'Bold')∊⊃f.t.CharFormat}¨⍳3
0 1 0
      f.t.SelText←(¯5 0)(9 9) ⋄ f.t.SelText
 1 1  3 2 
⍝ CR LF is one line end.
      f.t.Text←'a',(⎕UCS 13 10),'b' ⋄ f.t.Text
 a  b 
⍝ What a program puts there is no change of the user's, who alone lets the page around it apply something.
      's'⎕WC'PropertySheet' ⋄ 's.p'⎕WC'PropertyPage' ⋄ 's.p.r'⎕WC'RichEdit' 'a' ⋄ s.p.r.RTFText←'{\rtf1 b}' ⋄ s.p.Changed
0
      {}0 ⎕SAVE'pages' ⋄ ⎕EX's' ⋄ ⎕CY'pages' ⋄ s.p.r.Text ⋄ s.p.Changed
 b 
0
      {}1 ⎕NQ s.p.r'KeyPress' 'c' ⋄ s.p.Changed
1
