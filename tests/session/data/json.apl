⍝ ⎕JSON.
      ⎕PW←150 ⋄ why←{0::⎕DMX.EM,': ',⎕DMX.Message ⋄ _←⍎⍵ ⋄ 'no error'} ⋄ fails←{0::⎕DMX.Message ⋄ _←⍺⍺ ⍵ ⋄ 'no error'}
      lines←{↑(⍵≠⎕UCS 13)⊆⍵} ⋄ json5←⎕JSON⍠'Dialect' 'JSON5'
      (1 2.5 ¯300)⍬(,⊂⍬)(1(,'a'))((⊂'true')(⊂'null'))(1 2(,3)4)≡⎕JSON'[[1,2.5,-3e2],[],[[]],[1,"a"],[true,null],[1,2,[3],4]]'
1
      ⎕DR¨⎕JSON'[[0,1],[1,200],[0.5],"é","⍴",-0]'
11 163 645 80 160 83
      ⎕UCS ⎕JSON'"\ud83d\ude00\u0000\n\/\"é"'
128512 0 10 47 34 233
      o←⎕JSON'{"a":{"b":[{"c":1}]},"a b":2,"1st":3,"":4,"⍙x":5,"é":6}'
      o.⎕NL ¯2 ¯9
 a  é  ⍙  ⍙1st  ⍙a⍙32⍙b  ⍙⍙9049⍙x 
      o.a.b[1],o.a.b[1].c
 #.[JSON object].[JSON object].[JSON object]  1
      ⎕JSON o
{"a":{"b":[{"c":1}]},"é":6,"":4,"1st":3,"a b":2,"⍙x":5}
      (⎕JSON⍠'Hierarchy' 0)'[{"a":{}}]' ⋄ ((⎕JSON⍠'Hierarchy' 0)'{"a":{}}').a
 #.[JSON object] 
#.[JSON object]
      ⎕JSON(⎕JSON⍠'FoldNames' 1)'{"A":1,"a":2}'
{"a":2}
      (⎕JSON⍠'DuplicateNames' 0)fails'{"a":1,"a":2}'
JSON import: duplicated name at offset 11
      (⎕NULL≡(⎕JSON⍠'Null' ⎕NULL)'null'),1(⎕JSON⍠'Null' ⎕NULL)⎕NULL(⊂'null')
1 [null,null]
      o←⎕NS'' ⋄ o.x←⎕NULL ⋄ (o.⎕NC'x'),(⎕JSON⍠'Null' ⎕NULL)o ⋄ o.x←1
2 {"x":null}
      ⎕JSON ↑'[1,' '2]'
1 2
⍝ What JSON refuses and JSON5 takes.
      odd←'[1,]' '{a:1,}' '+.5' '5.' '-0x1F' '''a\x41\v\0\q''' '[/*c*/-Infinity,NaN]//d'
      (⎕JSON fails¨odd),⍪{1 ⎕JSON json5 ⍵}¨odd
 JSON import: invalid character at offset 3      [1]               
 JSON import: invalid name at offset 1           {"a":1}           
 JSON import: invalid character at offset 0      0.5               
 JSON import: invalid number at offset 1         5                 
 JSON import: end of input expected at offset 2  -31               
 JSON import: invalid string at offset 0         "aA\u000B\u0000q" 
 JSON import: invalid character at offset 1      [-Infinity,NaN]   
      ↑⎕JSON fails¨'' '1 2' '01' '1e400' '1e' '[1' '{"a" 1}' '"\ude00"' '"\ud83d"' '"\u12g4"' '"a' 'nul' 'nil' ('"é',⎕UCS 55296 34)('"',⎕UCS 9 34)
JSON import: unexpected end of input              
JSON import: end of input expected at offset 2    
JSON import: invalid number at offset 1           
JSON import: number out of range at offset 4      
JSON import: invalid number at offset 1           
JSON import: invalid array at offset 1            
JSON import: invalid object at offset 5           
JSON import: invalid UTF-16 encoding at offset 6  
JSON import: invalid UTF-16 encoding at offset 7  
JSON import: invalid hexadecimal digit at offset 5
JSON import: unexpected end of input              
JSON import: unexpected end of input              
JSON import: invalid character at offset 1        
JSON import: invalid character at offset 2        
JSON import: invalid string at offset 1           
      ↑json5 fails¨'/* a' '.' '"\1"' '"\01"' '0x' '[/]'
JSON import: unexpected end of input      
JSON import: invalid number at offset 0   
JSON import: invalid string at offset 2   
JSON import: invalid string at offset 3   
JSON import: invalid number at offset 1   
JSON import: invalid character at offset 1
⍝ Export.
      1 ⎕JSON 'abc' 'a' '' ⍬ (0⍴⊂'') 2.5 1E20 0.001 ¯0.0001 1E15 1E16 (0.1+0.2) (÷3)
["abc","a","",[],[],2.5,1E20,0.001,-1E-4,1000000000000000,1E16,0.30000000000000004,0.3333333333333333]
      ⎕JSON(⊂'true')(⊂'a"b')(⊂⊂'{"raw"}')(⊂0 '"')(⊂1 '"')
[true,a\"b,{"raw"},",\"]
      t←'"/\''é',⎕UCS 1 9 11 127 133 8232 ⋄ (1 ⎕JSON t),1 json5 t,'"'
"\"/\\'é\u0001\t\u000B\u007F\u0085\u2028"'"/\\\'é\x01\t\v\x7F\x85\u2028"'
      n←⎕NS'' ⋄ n.x←1 2 ⋄ n.e←⍬ ⋄ (lines(⎕JSON⍠'Compact' 0)n),lines(json5⍠'Compact' 0)n
{       {     
  "e": [  e: [
  ],      ],  
  "x": [  x: [
    1,      1,
    2       2,
  ]       ],  
}       }     
      1(⎕JSON⍠'HighRank' 'Split')(2 1 2⍴⍳4)(2 2⍴'abcd')(1 2⍴'a' (2 0⍴0))(0 3⍴0)
[[[[1,2]],[[3,4]]],["ab","cd"],[["a",[[],[]]]],[]]
      {0::(⎕JSON ⎕JSON ⎕DMX).(EN Message) ⋄ ÷⍵}0
11  Divide by zero 
⍝ Tables.
      m←3 2⍴'a' 'bb' 1 (2 3) 4 'x' ⋄ ↑⎕JSON¨(⊂2 m)(⊂2 m(,2))(⊂2 m(⊂,2)2)(⊂3((2 2⍴⍳4)'xy'))(⊂4(((1 2)'pq')('i' 'jj')))(⊂2 m ⍬)
[{"a":1,"bb":[2,3]},{"a":4,"bb":"x"}]
[{"a":4,"bb":"x"}]                   
[{"bb":[2,3]}]                       
[{"x":1,"y":2},{"x":3,"y":4}]        
[{"i":1,"jj":"p"},{"i":2,"jj":"q"}]  
[]                                   
      (⎕JSON⍠'HighRank' 'Split')⊂4(((2 2⍴'abcd')(5 6))'tn')
[{"t":"ab","n":5},{"t":"cd","n":6}]
      ↑⎕JSON fails¨(⊂2 m(2 1))(⊂2(1 2))(⊂2(2 2⍴1))(⊂3(m 'x'))(⊂4(((1 2)(,3))'xy'))(⊂2(2 1⍴'a' 0J1))(⊂5 m)
JSON export: tabular data in the right argument has invalid row or column specification
JSON export: tabular data in the right argument is invalid                             
JSON export: tabular data in the right argument has invalid header name(s)             
JSON export: tabular data in the right argument has invalid header name(s)             
JSON export: tabular data in the right argument is invalid                             
JSON export: an item within the tabular data in the right argument cannot be converted 
JSON export: the right argument cannot be converted                                    
⍝ What cannot be converted is named.
      n.y←0 (1 (2 2⍴0)) ⋄ ↑{1 ⎕JSON ⍵}fails¨(2 2⍴'a') n (1 ⎕NULL)
JSON export: the right argument cannot be converted                          
JSON export: item "y[⊂2 2]" of the right argument (⎕IO=1) cannot be converted
JSON export: item "[2]" of the right argument (⎕IO=1) cannot be converted    
      (⎕JSON⍠'HighRank' 'Split')fails 0(1 1⍴0J1)
JSON export: an item within the high rank sub-array in item "[2]" of the right argument (⎕IO=1) cannot be converted
      n.y←⎕NS'' ⋄ n.y.back←0 n ⋄ ⎕JSON fails n
JSON export: circular namespace reference
      n.y←⎕NS'' ⋄ n.x←n.y n.y ⋄ ⎕JSON n
{"e":[],"x":[{},{}],"y":{}}
⍝ The matrix form.
      ⊢m←(⎕JSON⍠'M')'{"a b":[1,null],"a b":"x","t":true}'
0               1
1  a b          2
2            1  3
2        null   5
1  a b       x  4
1  t     true   6
      (⎕JSON⍠'M')m
{"a b":[1,null],"a b":"x","t":true}
      lines(json5⍠'M'⍠'Compact' 0)3↑[1]m
{         
  "a b": [
    1     
  ]       
}         
      ''≡(⎕JSON⍠'M')0⌿m
1
      changed←{r←m ⋄ r[⊂2↑⍵]←⊂3⊃⍵ ⋄ (⎕JSON⍠'M')fails r}
      ↑changed¨(1 1 1)(2 1 0)(2 1 2)(4 1 3)(2 1 ¯1)(2 2 0)(3 2 'n')(3 4 8)(3 4 'x')(3 3 'x')(6 3(⊂'NaN'))
JSON export: level 0 expected in row 1                         
JSON export: non-zero level expected in row 2                  
JSON export: level increment must be no greater than 1 in row 2
JSON export: invalid level increment in row 4                  
JSON export: level must be a non-negative integer in row 2     
JSON export: Name must be a character vector or scalar in row 2
JSON export: Name not expected in row 3                        
JSON export: invalid type in row 3                             
JSON export: Type must be an integer in row 3                  
JSON export: value does not match the specified type in row 3  
JSON export: value does not match the specified type in row 6  
      ↑why¨'1(⎕JSON⍠''M'')2 4⍴0' '1(⎕JSON⍠''M'')3↑[2]m' '1(⎕JSON⍠''M''),m'
DOMAIN ERROR: JSON export: invalid matrix or sub-matrix
LENGTH ERROR: JSON export: invalid matrix or sub-matrix
RANK ERROR: JSON export: invalid matrix or sub-matrix  
⍝ Arguments, options and names.
      ↑why¨'0 ⎕JSON 1 2' '2 ⎕JSON ''x''' '(,0)⎕JSON ''1''' '(⎕JSON⍠''m'')1' '(⎕JSON⍠''Format''(,''M''))1' '(⎕JSON⍠''Null'' 0)1' '(⎕JSON⍠''_R'' 1)1'
DOMAIN ERROR: Invalid right argument                  
DOMAIN ERROR: Invalid left argument                   
RANK ERROR: Invalid left argument                     
DOMAIN ERROR: Invalid use of variant: bad option value
RANK ERROR: Invalid use of variant: bad option value  
DOMAIN ERROR: Invalid use of variant: bad option value
no error                                              
      (⊂0(7162⌶)'a b'),1(7162⌶)¨'⍙a⍙32⍙b' '⍙abc' '⍙a⍙32'
 ⍙a⍙32⍙b  a b  ⍙abc  ⍙a⍙32 
      why'⎕JSON(∊300⍴⊂''{"a":''),''1'',300⍴''}'''
LIMIT ERROR: 
⍝ The largest number is not rounded out of range, and a selection takes no room for the rows that it leaves out.
      (⌊/⍬)(⌈/⍬)≡⎕JSON ⎕←⎕JSON(⌊/⍬)(⌈/⍬)
[1.7976931348623157E308,-1.7976931348623157E308]
1
      ⎕JSON⊂2(1E15 0⍴'')(1 5)
[{},{}]
