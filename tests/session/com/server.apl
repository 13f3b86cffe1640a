⍝ A namespace that other programs can ask for, driven from the session that serves it. Each client has a copy.
      'S'⎕WC'OLEServer' ⋄ S.V←7
      {}S.⎕FX'r←Add n' 'r←V+n' ⋄ {}S.⎕FX'Clear' 'V←0' ⋄ {}S.⎕FX'r←Echo a' 'r←a' ⋄ S.d←{⍵}
      'c'⎕WC'OLEClient'('ClassName' 'zalvor.S') ⋄ 'd'⎕WC'OLEClient'('ClassName' 'ZALVOR.s')
      c.V ⋄ c.Add 5 ⋄ c.V←1 ⋄ c.Add 2 3 ⋄ c.Clear ⋄ c.V ⋄ d.V ⋄ S.V
7
12
3 4
0
7
7
      S.ExportedFns S.ExportedVars S.RunMode S.ClassID
1 1  MultiUse  {ED212282-04B7-8218-A158-BB7BBC4FC5A5} 
      )ERASE S
      c.Add 1
1
⍝ Every type there and back, as the server declares it.
      'S'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ {}S.⎕FX'r←Echo a' 'r←a'
      'c'⎕WC'OLEClient'('ClassName' 'zalvor.S')
      echo←{_←S.SetFnInfo'Echo'(('' ⍺)('a' ⍺)) ⋄ _←'k'⎕WC'OLEClient'('ClassName' 'zalvor.S') ⋄ k.Echo⊂⍵}
      'VT_BOOL' 'VT_I2' 'VT_I4' 'VT_R8' 'VT_CY' 'VT_DECIMAL' 'VT_I8'echo¨1 ¯300 1e5 0.1 1.25 ¯0.001(2*40)
1 ¯300 100000 0.1 1.25 ¯0.001 1.099511628E12
      'VT_BSTR' 'VT_ISTR' 'VT_DATE' 'VT_COLOR'echo¨'né⍋'(65 66)(2024 2 29 23 59 59 0)(1 2 3)
 né⍋  65 66  2024 2 29 23 59 59 0  1 2 3 
      'VT_ARRAY of VT_I4' 'VT_ARRAY of VT_BSTR' 'VT_VARIANT'echo¨(2 3⍴⍳6)('ab' 'c')('a'(1 2.5)(⊂'b'))
 1 2 3   ab  c    a  1 2.5  b  
 4 5 6                         
      n←⎕NS'' ⋄ n.x←5 ⋄ m←'VT_DISPATCH'echo n ⋄ m.x←6 ⋄ n.x ⍝ any namespace can be handed over
6
      'VT_I2'echo 1e5 ⍝ refused
Cannot convert argument to type: VT_I2
DOMAIN ERROR: Argument a can't be a VT_I2
echo[0] echo←{_←S.SetFnInfo'Echo'((''⍺)('a'⍺)) ⋄ _←'k'⎕WC'OLEClient'('ClassN
»      ame' 'zalvor.S') ⋄ k.Echo⊂⍵}
»                         ∧
⍝ Errors, and those that a function describes by itself.
      {}S.⎕FX'r←Half n' 'r←n÷0' ⋄ {}S.⎕FX'r←Refuse n' 'LastError←''E_ACCESSDENIED'' ''not you''' 'r←0'
      c.Half 1
DOMAIN ERROR: DISP_E_EXCEPTION: zalvor.S: DOMAIN ERROR: Divide by zero (Half[1])
»      c.Half 1
»      ∧
      c.LastError
 DISP_E_EXCEPTION  DOMAIN ERROR: Divide by zero (Half[1])    0 0 11  zalvor.
»      S 
      c.Refuse 1
DOMAIN ERROR: E_ACCESSDENIED: not you
»      c.Refuse 1
»      ∧
⍝ Properties with functions of their own, and what is hidden.
      S.colour←'red' ⋄ {}S.⎕FX'r←GetColour' 'r←colour' ⋄ {}S.⎕FX'SetColour c' 'colour←c'
      S.SetFnInfo'GetColour' 'VT_BSTR' ¯1 2 'Colour' ⋄ S.SetFnInfo'SetColour'(('' 'VT_VOID')('c' 'VT_BSTR'))¯1 4 'Colour'
      c.Colour ⋄ c.Colour←'blue' ⋄ c.Colour ⋄ S.colour
red
blue
blue
      S.ExportedVars←0 ⋄ c.colour
DOMAIN ERROR: Error: DISP_E_MEMBERNOTFOUND.
»      S.ExportedVars←0 ⋄ c.colour
»                           ∧
      S.ExportedFns←'Half' 'Echo' ⋄ c.Refuse 1
DOMAIN ERROR: Error: DISP_E_MEMBERNOTFOUND.
»      S.ExportedFns←'Half' 'Echo' ⋄ c.Refuse 1
»                                    ∧
      S.ExportedFns←'Half'
DOMAIN ERROR
»      S.ExportedFns←'Half'
»                   ∧
      S.RunMode←'Sometimes'
DOMAIN ERROR
»      S.RunMode←'Sometimes'
»               ∧
⍝ Events, and a callback that calls the server again.
      S.SetEventInfo'Ticked'(('' 'VT_VOID')('n' 'VT_I4')) ⋄ S.ExportedFns←1 ⋄ S.ExportedVars←1
      {}S.⎕FX'Tick n' '{}4 ⎕NQ '''' ''Ticked'' n'
      'f'⎕WC'Form' ⋄ 'f.c'⎕WC'OLEClient'('ClassName' 'zalvor.S')
      f.c.onTicked←1 ⋄ f.c.Tick 3 ⋄ ⊢⎕DQ'f'
 #.f.c  Ticked  3
      {0::⎕EN ⋄ 4 ⎕NQ ⍵}¨(,⊂'S')('S' 5)
4 11
⍝ Unsigned numbers have their whole range.
      'U'⎕WC'OLEServer' ⋄ {}U.⎕FX'r←Same n' 'r←n' ⋄ U.SetFnInfo'Same'(('' 'VT_UI2')('n' 'VT_UI2'))
      'u'⎕WC'OLEClient'('ClassName' 'zalvor.U') ⋄ u.Same 40000
40000
