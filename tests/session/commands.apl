⍝ System commands: whole words in any case, fixed texts for bad arguments.
      x←1
      y←2
      )vars
x       y       
      )VARS y
y       
      )fns

      )erase x zz
not found zz
      )vars
y       
      )wsid
is CLEAR WS
      )wsid abc
was CLEAR WS
      )wsid "a b
unacceptable char
      )ns a.b
#.a.b
      )cs a
#.a
      )vars

      )cs -
#
      )cs nowhere
Namespace does not exist
      )obs
a       
      )var
Incorrect command
      )si -tid=x
invalid value for option: tid
      )si -deep
invalid option: -deep
      )reset 3
too many levels specified
      )save -andse -onlyse
invalid options
      )load nowhere ⍝ not there
ws not found
      )clear
clear ws
      )vars

⍝ Nothing that runs loses its stack.
      f←{⍵+≢88⌶')RESET'} ⋄ f¨1 2 3 ⋄ 88⌶')clear'
65 66 67
Can't )CLEAR when the interpreter has called back into APL code

