⍝ ⎕NPUT and ⎕NGET. The bytes of a file are read through a code page that has no line breaks.
      page←¯1+⍳256 ⋄ page[1+10 11 12 13 133]+←256
      bytes←{256|¯1↓⎕UCS⊃page ⎕NGET ⍵}
      why←{0::⎕DMX.EM,': ',⎕DMX.Message ⋄ _←⍎⍵ ⋄ 'no error'}
      ⎕PW←120 ⋄ lf cr ff←⎕UCS 10 13 12
      'ab' ⎕NPUT 'f'
      bytes 'f'
97 98 13 10
      (⎕UCS⊃r),1↓r←⎕NGET 'f'
97 98 10  UTF-8-NOBOM  13 10 
      ⊢(⊂'one' '' (,'2')) ⎕NPUT 'f' 1
10
      ('one' '' (,'2'))≡⊃⎕NGET 'f' 1
1
⍝ A file is made, overwritten or appended to. A mark goes only into an empty file, and beats the encoding asked for.
      'x' ⎕NPUT 'f'
FILE NAME ERROR: f: Unable to create file ("File exists")
»      'x'⎕NPUT'f'
»         ∧
      why '''x'' ⎕NPUT ''f'' 3'
DOMAIN ERROR: Overwrite and append options are both set
      'é' 'UTF-8-BOM' 10 ⎕NPUT 'g' 2 ⋄ 'z' 'UTF-8-BOM' 10 ⎕NPUT 'g' 2 ⋄ 'ASCII' ⎕NGET 'g' 1
  é  z   UTF-8-BOM  10 
      ⊢'' ⎕NPUT 'e'
0
      ((0⍴⊂'') 'UTF-8-NOBOM' ⍬≡⎕NGET 'e' 1),''≡⊃⎕NGET 'e'
1 1
⍝ Which line breaks become the line ending.
      t←'a',lf,'b',cr,lf,'c',cr,'d',ff,'e'
      ↑{_←t 'ASCII' (13 10)(⎕NPUT⍠'NEOL' ⍵)'f' 1 ⋄ bytes 'f'}¨0 1 2
97 10 98 13 10 99 13 100  12 101  13 10   0  0  0
97 13 10 98 13 10 99  13 100  12 101 13  10  0  0
97 13 10 98 13 10 99  13  10 100  13 10 101 13 10
      ↑{_←(t 'z') 'ASCII' 13(⎕NPUT⍠'NEOL' ⍵)'f' 1 ⋄ bytes 'f'}¨1 2
97 10 98 13 10 99  13 100  12 101  13 122 13
97 13 98 13 99 13 100  13 101  13 122  13  0
      _←('a',(⎕UCS 8232),'b',(⎕UCS 133),t) 'UTF-8' 10 ⎕NPUT 'f' 1 ⋄ ⎕NGET 'f' 1
  a  b  a  b  c  d  e   UTF-8-NOBOM  133 
⍝ Encodings are found by their marks, or guessed.
      back←{_←(,⊂⍺) ⍵ ⎕NPUT 'f' 1 ⋄ r←⎕NGET 'f' 1 ⋄ (2⊃r),': ',⍕(,⊂⍺)≡⊃r}
      ↑(⊂'é ⍴',⎕UCS 128512)back¨'UTF-8' 'UTF-16' 'UTF-16BE' 'UTF-32' 'UTF-32BE' 'UTF-16-NOBOM' 'UTF-16BE-NOBOM' 'UTF-32-NOBOM' 'UTF-32BE-NOBOM'
UTF-8-NOBOM: 1   
UTF-16LE-BOM: 1  
UTF-16BE-BOM: 1  
UTF-32LE-BOM: 1  
UTF-32BE-BOM: 1  
UTF-16LE-NOBOM: 1
UTF-16BE-NOBOM: 1
UTF-32LE-NOBOM: 1
UTF-32BE-NOBOM: 1
      'é €' back 'ANSI'
Windows-1252: 1
      page≡2⊃page ⎕NGET 'f'
1
⍝ A list may hold names of files that are no UTF-8.
      names←('d',(⎕UCS 56320+252),'.txt')'grün.txt' ⋄ _←(⊂names)⎕NPUT'list' 1 ⋄ names≡⊃⎕NGET'list' 1
1
⍝ What cannot be encoded leaves the file as it was.
      why '''é'' ''ASCII'' ⎕NPUT ''f'' 1'
TRANSLATION ERROR: Unable to encode the file
      why '(⎕UCS 55296) ''UTF-16'' ⎕NPUT ''f'' 1'
TRANSLATION ERROR: Unable to encode the file
      why '''a'' ''ANSI'' 133 ⎕NPUT ''f'' 1'
DOMAIN ERROR: NEL line ending (133) not supported by the selected file encoding
      ⊃⎕NGET 'f' 1
 é € 
      why '''UTF-8'' ⎕NGET ''f'''
TRANSLATION ERROR: Unable to decode the file
      why '⎕NGET ''missing'''
FILE NAME ERROR: missing: Unable to open file
      why '⎕NGET ''.'''
FILE ACCESS ERROR: .: Unable to open file
      why '''x'' ⎕NPUT ''/dev/full'' 1'
FILE FULL: /dev/full: Unable to write to file
      why '''utf-8'' ⎕NGET ''f'''
DOMAIN ERROR: Invalid file encoding type
      why '''Implied'' ⎕NGET ''f'''
DOMAIN ERROR: Invalid file encoding type
      why '(256⍴1) ⎕NGET ''f'''
DOMAIN ERROR: Invalid file encoding definition (contains duplicate Unicode codepoints)
      why '(⍳255) ⎕NGET ''f'''
LENGTH ERROR: Invalid file encoding definition
      why '''a'' ''UTF-8'' (10 13) ⎕NPUT ''h'''
DOMAIN ERROR: Invalid line ending
      why '''a'' ''UTF-8'' 10 0 ⎕NPUT ''h'''
LENGTH ERROR: Left argument should be content, optional encoding and optional line ending
      why '(⊂''ab'' 1) ⎕NPUT ''h'''
DOMAIN ERROR: Invalid text array
      why '(2 2⍴''a'') ⎕NPUT ''h'''
RANK ERROR: Invalid text array
      why '''a''(⎕NPUT⍠''NEOL'' 3)''h'''
DOMAIN ERROR: Invalid use of variant: bad option value
      why '(⎕NGET⍠''ContentType'' ''APLCode'')''f'''
no error
      why '⎕NGET 4096⍴''n'''
LIMIT ERROR: Name too long
      why '⎕NGET ''f'' 1 2'
LENGTH ERROR: Right argument should be file name and optional flags
