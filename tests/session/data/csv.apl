⍝ ⎕CSV. `read` takes options and the rest of the right argument, and shows the result as JSON.
      ⎕PW←150 ⋄ why←{0::⎕DMX.EM,': ',⎕DMX.Message ⋄ _←⍎⍵ ⋄ 'no error'} ⋄ lf cr←⎕UCS 10 13
      show←{1(⎕JSON⍠'HighRank' 'Split')⍵} ⋄ read←{⍺←⍬ ⋄ 0::⎕DMX.Message ⋄ show(⎕CSV⍠⍺)(⊂,⊃⍵),'S',1↓⍵}
      write←{⍺←⍬ ⋄ 0::⎕DMX.Message ⋄ show ⍵(⎕CSV⍠⍺)''}
      read⊂'a,"b,c",  d e ,"say ""hi""" ',cr,lf,',é⍴,"1',cr,lf,'2",',⎕UCS 133
[["a","b,c","d e","say \"hi\""],["","é⍴","1\n2",""]]
      ⍴¨⎕CSV'a,' 'S'
 1  0 
      ('Trim' 0)read⊂' a ," b "'
[[" a "," b "]]
      (('Separator' '⍴')('QuoteChar' '⍳')('EscapeChar' '\'))read⊂'a\⍴b⍴⍳c\⍳⍴⍳',cr,lf,'\⍴⍴x\',lf,'y'
[["a⍴b","c⍳⍴"],["⍴","x\ny"]]
      ↑read¨⊂¨'a"b' '"a"b' '"a' ('a,b',lf,'x')('a',lf,'x,y')
Invalid field format in record 1, field 1 (⎕IO=1)   
Invalid field format in record 1, field 1 (⎕IO=1)   
Unexpected end of input in record 1, field 1 (⎕IO=1)
Invalid number of fields in record 2 (⎕IO=1)        
Invalid number of fields in record 2 (⎕IO=1)        
      ('DoubleQuote' 0)read⊂'"a""b"'
Invalid field format in record 1, field 1 (⎕IO=1)
⍝ Types of columns, the header, and the forms of the result.
      t←'n,m,x',lf,'1,a,',lf,'-2.5e1,bcd,7'
      ↑{⍵ read t (2 1 5) 1}¨0 1 2
[[[1,"a",0],[-25,"bcd",7]],["n","m","x"]]    
[[[1,-25],["a  ","bcd"],[0,7]],["n","m","x"]]
[[[1,-25],["a","bcd"],[0,7]],["n","m","x"]]  
      read t (1 0 4) ⋄ ('Fill' 9)read t 3
[["n","x"],["1",""],["-2.5e1",7]]
[[9,9,9],[1,9,9],[-25,9,7]]
      ↑(read t 2)(read t 5 1)(1 read t 4)(read t (1 6))
Non-numeric data in record 1, field 1 (⎕IO=1)
Non-numeric data in record 2, field 2 (⎕IO=1)
Invalid column description in right argument 
Invalid column description in right argument 
      ↑{⍵ read ''(1 2)1}¨0 1 2
[[],[]]     
[[[],[]],[]]
[[[],[]],[]]
      (⍴⎕CSV'' 'S'),(0⍴⊂'')≡2⊃⎕CSV'' 'S' ⍬ 1
0 0 1
      ⎕DR¨(⎕CSV⍠2)('0,1,1.5' '1,300,2')⍬ 2
11 163 645
      ('Ragged' 1)read('a',lf,'b,2,c')(1 3)
[["a",0],["b",2]]
      ('Records' 2)read t ⍬ 1
[[["1","a",""]],["n","m","x"]]
      ('Separator' ';')('Thousands' ',')read'1234;-1,234.5;123,456;-123,456;12,34;1234,567;+5;1e;5-;1E+5;1E999;1E-999;inf;.5' 4
[[1234,-1234.5,123456,-123456,"12,34","1234,567","+5","1e","5-","1E+5","1E999",0,"inf",0.5]]
      ('Separator' ';')('Thousands' '.')('Decimal' ',')read'1.234,5;1.5' 4
[[1234.5,"1.5"]]
⍝ Fixed widths.
      ↑{('Widths'(2 3))read⊂⍵}¨('abcde',lf,' 1  2')('abc',lf)'abc' 'abcdef'
[["ab","cde"],["1","2"]]                            
Incorrect record length in record 1 (⎕IO=1)         
Unexpected end of input in record 1, field 2 (⎕IO=1)
Incorrect record length in record 1 (⎕IO=1)         
      ↑{(('Widths'(2 3))('Ragged' 1)('Trim' ⍵))read⊂'abc',lf,'a',lf,'abcdefg'}¨1 0
[["ab","c"],["a",""],["ab","cde"]]   
[["ab","c  "],["a ",""],["ab","cde"]]
⍝ Writing.
      write 2 2⍴'a' 1 'b,c' ¯2.5
"a,1\r\n\"b,c\",-2.5\r\n"
      write((2 2⍴'abc ')(1 2)('"' ('x',lf)))('t' 'nn' 'q')
"t,nn,q\r\nab,1,\"\"\"\"\r\nc,2,\"x\r\n\"\r\n"
      ('Trim' 0)('LineEnding' 10)write 1 2⍴' x' ''
"\" x\",\n"
      ('QuoteChar' '')('EscapeChar' '\')('Trim' 0)write 1 2⍴' a,b ' 'c\'
"\\ a\\,b\\ ,c\\\\\r\n"
      ('DoubleQuote' 0)('EscapeChar' '\')write 1 2⍴'a"b' 'c\'
"\"a\\\"b\",c\\\\\r\n"
      ('Separator' ';')('Thousands' '.')('Decimal' ',')write 1 5⍴1234567.5 0.001 0.0001 ¯1E16 100
"1.234.567,5;0,001;1E-4;-1E16;100\r\n"
      ('Widths'(3 3 4))write 1 3⍴'ab' 123456 (○1)
"ab 1E53.14\r\n"
      show(2 2⍴⍳4)⎕CSV'' 'N'
["1,2","3,4"]
      ↑(('QuoteChar' '')write 1 1⍴',')(('Widths'(,2))write 1 1⍴123456)(('Widths'(,2))write 1 2⍴0)(write(1 2)(1 2 3))(write(1 2⍴0)('aa' 1))(write(1 1⍴0)('aa' 'bb'))(write 1 2)(write 1 1⍴⊂1 2)
Invalid field value in record 1, field 1 (⎕IO=1)
Field too long in record 1, field 1 (⎕IO=1)     
Invalid number of fields in record 1 (⎕IO=1)    
Inconsistent row count                          
Invalid field value in record 1, field 2 (⎕IO=1)
Inconsistent column count                       
Invalid field value (invalid content array)     
Invalid field value in record 1, field 1 (⎕IO=1)
⍝ Files and ties. A tie goes on at the next record.
      ⊢(3 2⍴'é' 1 'b' 2 'c' 3)⎕CSV'f' 'UTF-16'
32
      why'(1 1⍴0)⎕CSV''f'''
FILE NAME ERROR: f: Unable to create file
      show ⎕CSV'f' ⍬ (1 2)
[["é",1],["b",2],["c",3]]
      tie←'f' ⎕NTIE 0 ⋄ show(⎕CSV⍠'Records' 2)tie ⋄ show ⎕CSV tie 'UTF-16' ⋄ ⍴⎕CSV tie
[["é","1"],["b","2"]]
[["c","3"]]
0 0
      ⊢(1 2⍴'d' 4)⎕CSV tie 'UTF-16' ⋄ ⎕NUNTIE tie ⋄ ⍴⎕CSV'f'
10
4 2
      (1 1⍴7)(⎕CSV⍠'Overwrite' 1)'f' ⋄ ⎕CSV'f' ⍬ 2
7
      (2 1⍴'aé')(⎕CSV⍠'IfExists' 'Replace')'f' 'ANSI' ⋄ tie←'f' ⎕NTIE 0 ⋄ (⎕CSV⍠'Records' 1)tie ⋄ why'⎕CSV tie'
 a 
TRANSLATION ERROR: Invalid field value in record 1, field 1 (⎕IO=1)
⍝ Options and arguments.
      ↑{⍵ read⊂'a'}¨('Separator'(,';'))('Separator' 1)('Separator' '"')('Thousands' '.')('Decimal' ';')('Widths' 0)('Records' 0.5)3('Ragged' 1)
Option 'Separator': invalid value                                                     
Invalid character value for variant option                                            
The field separator, field quote character and escape character must all be different 
Option 'Thousands': invalid value                                                     
Option 'Decimal': invalid value                                                       
Option 'Widths': invalid value                                                        
Invalid numeric value for variant option                                              
Option 'Invert': invalid value                                                        
The number of columns must be explicitly specified because the 'Ragged' option is set.
      ↑why¨'⎕CSV 5⍴⊂''''' '⎕CSV''ab'' ''X''' '⎕CSV''ab'' ''N''' '⎕CSV 1' '⎕CSV ¯9' '⎕CSV''ab'' ''S'' 1 2' '(1 1⍴0)⎕CSV'''' ''X''' '⎕CSV⊂''ab'' 1'
LENGTH ERROR: Invalid right argument                        
DOMAIN ERROR: Invalid CSV source type in right argument     
DOMAIN ERROR: Invalid CSV source in right argument          
DOMAIN ERROR: Invalid tie number                            
FILE TIE ERROR: Tie number not in use                       
DOMAIN ERROR: Invalid header specification in right argument
DOMAIN ERROR: Invalid CSV destination in right argument     
DOMAIN ERROR: Invalid CSV source in right argument          
⍝ CR LF in a text is one break.
      pair←⍪⊂⎕UCS 97 13 10 98
      {⎕UCS∊⎕CSV(pair(⎕CSV⍠'LineEnding'⍵)'')'S'}¨(13 10)10 133
 97 10 98  97 10 98  97 10 98 
