⍝ needs libzalvor-dotnet.so
⍝ Properties with keys, parameters by reference, and the arithmetic of .NET's types.
      ⎕USING←'System,System.dll' 'System.Numerics,System.Numerics.dll' 'System.Collections.Generic'
      text←⎕NEW Text.StringBuilder(⊂'hello') ⋄ text.Chars[0 1] ⋄ text.Chars[0]←'J' ⋄ text ⋄ text.Chars
he
Jello
DOMAIN ERROR: This property can only be accessed with indexers
»      text←⎕NEW Text.StringBuilder(⊂'hello') ⋄ text.Chars[0 1] ⋄ text.Chars[
»      0]←'J' ⋄ text ⋄ text.Chars
»                           ∧
      ages←⎕NEW 2017⌶'Dictionary[String,Int32]' ⋄ ages.Item['Ann']←30 ⋄ ages.Item['Ann']+←1 ⋄ ages.Item['Ann'] ⋄ ages.Item['Zoe']
31
EXCEPTION: The given key 'Zoe' was not present in the dictionary.
»      ages←⎕NEW 2017⌶'Dictionary[String,Int32]' ⋄ ages.Item['Ann']←30 ⋄ ages
»      .Item['Ann']+←1 ⋄ ages.Item['Ann'] ⋄ ages.Item['Zoe']
»                                                    ∧
      known age←ages.TryGetValue⊂'Ann' ⋄ known age ⋄ ages.TryGetValue'Zoe' 0 ⍝ what an `out` parameter has may be left out
1 31
0 0
      ∪{Int32.TryParse⊂⍵}¨200⍴'12' '1x' ⋄ Math.DivRem 7 2 ⋄ Threading.Interlocked.Exchange 5 6
 1 12  0 0 
3 1
5 6
      (Math.DivRem⍠(⊂Int64 Int64))7 2
3 1
      t←TimeSpan.FromHours 1.5 ⋄ (|-t)(×-t)(t÷2)(t⌈-t)((t÷2)|t+TimeSpan.FromMinutes 3)(t÷t)
 01:30:00  ¯1  00:45:00  01:30:00  00:03:00  1
      b←BigInteger.Pow 7 40 ⋄ (b+1)(b*2)(1000|b)(b>5)(b⌊5)
 6366805760909027985741435139224002  405362155971443868320658661090166738008
»      75222251012083746192454448001  1  1  5 
      (⎕NEW DateTime(2024 2 29)).DayOfWeek=4 5,'Thursday' 'Friday'
1 0  0 0 0 0 0 0 0 0  0 0 0 0 0 0 
      2|t
DOMAIN ERROR
»      2|t
»       ∧
