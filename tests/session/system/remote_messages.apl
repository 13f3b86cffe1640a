⍝ What a session and a remote editor write to each other, tried out without an editor
      ((,'x')3 1E20 (,'y')3(÷3))(3552⌶),'T'
["T",{"x":1e+20,"y":0.3333333333333333}]
      ((,'x')4(1E20 0.1)(,'y')2(1 2)(,'z')5(⎕UCS 9 34 1))(3552⌶)'Many'
["Many",{"x":[1e+20,0.1],"y":[1,2],"z":"\t\"\u0001"}]
      3552⌶'Foo'
["Foo",{}]
      (3550⌶'["Foo",{"n":5}]')(3550⌶'[5,{}]')
  Foo  #.[JSON object]   ¯2
      'a[1].n'1(3551⌶)⎕JSON'{"a":[{"n":1},{"n":2}]}'
2
      3553⌶'["GetConfiguration",{"names":["auto_pause_threads","MAXWS"]}]'
 ["ReplyGetConfiguration",{"configurations":[{"name":"auto_pause_threads","r
»      c":0,"value":"0"},{"name":"MAXWS","rc":3,"value":""}]}] 
      3501⌶⍬
0
