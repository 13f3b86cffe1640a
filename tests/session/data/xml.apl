⍝ ⎕XML. Rows are shown as JSON.
      ⎕PW←150 ⋄ show←{↑{1(⎕JSON⍠'HighRank' 'Split')⍵}¨↓⍵} ⋄ fails←{0::⎕DMX.Message ⋄ _←⍺⍺ ⍵ ⋄ 'no error'}
      lf cr←⎕UCS 10 13 ⋄ lines←{↑(⍵≠cr)⊆⍵}
      show ⎕XML'<a x="1 &amp;  2" é=''"''>x<b/>y<c>&lt;&#x41;&#66;&no;<![CDATA[<&]]>z</c></a> <d/>'
[0,"a","",[["x","1 &  2"],["é","\""]],7]
[1,"","x",[],4]                         
[1,"b","",[],1]                         
[1,"","y",[],4]                         
[1,"c","<AB?<&z",[],5]                  
[0,"d","",[],1]                         
      t←'<a> p   q',cr,lf,'r <!--c--> s <b xml:space="preserve"> t',lf,'</b> </a>'
      {show('whitespace' ⍵)⎕XML t}¨'strip' 'trim' 'preserve'
 [0,"a","",[],7]                              [0,"a","",[],7]                              [0,"a","",[],7]                             
 [1,"","p q r s",[],4]                        [1,"","p   q\rr  s",[],4]                    [1,""," p   q\rr  s ",[],4]                 
 [1,"b"," t\r",[["xml:space","preserve"]],5]  [1,"b"," t\r",[["xml:space","preserve"]],5]  [1,"b"," t\r",[["xml:space","preserve"]],5] 
»                                                                                           [1,""," ",[],4]                             
      show(⎕XML⍠'Markup' 'Preserve')'<?xml v="?>"?><!DOCTYPE a [<!ENTITY e ">">]><a>x<!---->y</a>'
[0,"?xml v=\"?>\"?","",[],32]               
[0,"!DOCTYPE a [<!ENTITY e \">\">]","",[],8]
[0,"a","",[],21]                            
[1,"","x",[],4]                             
[1,"!----","",[],16]                        
[1,"","y",[],4]                             
      show⍪(⎕XML⍠'Format' 'I')'<a>x<b k="v"/><b>y</b></a>'
[[0,1,1,1]]             
[[1,2,3,3]]             
[["a","","b"]]          
[["","x","","y"]]       
[[[],[],[["k","v"]],[]]]
[[7,4,1,5]]             
      ((0 5⍴⊂⍬)≡⎕XML''),(⍬ ⍬,(3⍴⊂0⍴⊂''),⊂⍬)≡(⎕XML⍠'Format' 'I')''
1 1
      keep←⎕XML⍠'UnknownEntity' 'Preserve' ⋄ (⍕⎕UCS⊃(keep'<a>&e;</a>')[;3]),keep keep'<a b="&f;">&e;</a>'
27 101 59<a b="&f;">&e;</a>
⍝ Text that is not well formed.
      ↑⎕XML fails¨'<a><b></a> ' '<a><b><c>' '</a>' 'x<a/>' '<a/>x ' ('<a>',cr,lf,'é',(⎕UCS 1),'</a>') '<1>' '<a b>' '<a b=1>' '<a b="' '<a b="<"/>' '<a/ >' '<a "' '<a xml:space="Preserve">'
Tag mismatch at character 10 (line 1, column 10); expected </b>             
Tag imbalance at end of text; expected </c> and 2 further closing tags      
Tag mismatch at end of text; none expected                                  
Orphaned data at start of text                                              
Orphaned data at character 5 (line 1, column 5)                             
Invalid character at character 7 (line 2, column 2)                         
Invalid tag name at character 2 (line 1, column 2)                          
'=' expected at end of text                                                 
Quote expected at start of attribute value at character 6 (line 1, column 6)
Unterminated attribute value at end of text                                 
'<' not allowed in attribute value at character 7 (line 1, column 7)        
'>' expected at character 4 (line 1, column 4)                              
Attribute, '>' or '/>' expected at end of text                              
Invalid character in attribute value at character 23 (line 1, column 23)    
      ↑{⎕XML fails'<a>',⍵,'</a>'}¨']]>' '&#X41;' '&#;' '&#0;' '&#99999999999;' '&;' '<!-- a -- b -->' '<!-- a' '<![CDATA[' '<?p' '<!D "'
Invalid ']]>' at character 6 (line 1, column 6)                             
Unterminated character reference at character 6 (line 1, column 6)          
Invalid character reference at character 6 (line 1, column 6)               
Invalid character from character reference at character 7 (line 1, column 7)
Invalid character reference at character 17 (line 1, column 17)             
Invalid entity reference at character 5 (line 1, column 5)                  
Invalid '--' in comment at character 13 (line 1, column 13)                 
Unterminated comment                                                        
Unterminated <![CDATA[                                                      
Unterminated processing instruction at end of text                          
Unterminated markup at end of text                                          
⍝ Writing.
      ⎕XML 0 'a' '1<2 & "3"' ('k' '<"')
<a k="&lt;&quot;">1&lt;2 &amp; "3"</a>
      rows←5 4⍴0 'a' '' ⍬ 1 'b' ¯2.5 (2 2⍴'x' 1E20 'y' '') 1 '!-- c --' '' ⍬ 1 '' ' some   text ' ⍬ 1 'c' '' ⍬
      lines ⎕XML rows
<a>                        
  <b x="1E20" y="">-2.5</b>
  <!-- c -->               
  some text                
  <c></c>                  
</a>                       
      'whitespace' 'preserve'⎕XML rows
<a><b x="1E20" y="">-2.5</b><!-- c --> some   text <c></c></a>
      lines ⎕XML 2 3⍴0 'a' '' 1 'b' (120⍴'many words ')
<a>                                                                   
  <b>many words many words many words many words many words many words
  many words many words many words many words many words</b>          
</a>                                                                  
      lines(⎕XML⍠'Format' 'I')(0 1 1)(1 2 2)('aa' 'bb')('' 'x' 7)
<aa>        
  <bb>x</bb>
  <bb>7</bb>
</aa>       
      ⎕UCS 3↓¯4↓(⎕XML⍠'Whitespace' 'Trim')0 'a'(' x',cr,lf,lf,'y ')
120 13 13 121
      ↑⎕XML fails¨'a' (0 'ab') (1 'ab' '') (2 3⍴0 'a' '' 2 'b' '') ('x' 'ab' '') (0 1 '') (0 '1a' '') (0 '' 'xy') (0 'ab' (1 2)) (0 'ab' (⎕UCS 0 1)) (0 'ab' '' ⍬ 'x')
Invalid right argument                                             
Array has invalid number of columns                                
Outer level must be 0 in row 1                                     
Level increment must be no greater than 1 in row 2                 
Numeric value expected in level column in row 1                    
Character vector expected in tag column in row 1                   
Invalid tag name in row 1                                          
Orphaned data in row 1                                             
Numeric scalar or character vector expected in data column in row 1
Invalid character in data in row 1                                 
Numeric value expected in type column in row 1                     
      ↑{⎕XML fails 0 'a' '' ⍵}¨(1 2)('aa' 'b' 'c')(1 'bb')('' 'b')('a b' 'c')('aa' (1 2))('xml:space' 'x')
Invalid attribute array in row 1                                        
Attribute list should have two columns in row 1                         
Character vector expected for attribute name in row 1                   
Zero-length attribute name in row 1                                     
Invalid attribute name in row 1                                         
Numeric scalar or character vector expected for attribute value in row 1
Invalid xml:space attribute value in row 1                              
      ↑(⎕XML⍠'Format' 'I')fails¨((,0)(,2)(,⊂'aa')(,⊂''))((0 0)(,1)(,⊂'aa')(,⊂''))
Invalid column                          
Columns have inconsistent number of rows
      ↑{⍵∘⎕XML fails''}¨('markup' 'trim')('Whitespace' 'strip')'abc'(('markup' 'preserve')('whitespace' 'trim'))
Invalid option value 
Invalid option name  
Invalid left argument
no error             
