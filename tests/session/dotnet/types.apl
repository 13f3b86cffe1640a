⍝ needs libzalvor-dotnet.so
      ⎕USING←'System,System.dll' 'System.Collections'
      Math.Max 3 4 ⋄ Math.PI ⋄ Math ⍝ a name without a value is a type
4
3.141592654
(System.Math)
      String.Join',' ('a' 'bc') ⋄ Convert.ToInt32'77' 8 ⋄ IO.Path.GetFileName'/a/b.c' ⍝ overloads as they fit
a,bc
63
b.c
      {⍵≡String.Copy⊂⍵}¨'a😀b'(⎕UCS 55357 97 56832) ⍝ characters that .NET has in two halves, and halves by themselves
1 1
      d←⎕NEW DateTime(2024 2 29) ⋄ (d.AddDays 1).(Year Month Day)
2024 3 1
      s←⎕NEW Text.StringBuilder ⋄ s≡s.Append'abc' ⋄ s.Length←2 ⋄ s ⍝ the same object is the same namespace
1
ab
      l←⎕NEW ArrayList ⋄ l.Add¨1 'two'(⊂3 4)s ⋄ l.ToArray ⍬
0 1 2 3
1  two  3 4  ab 
      l[1] ⋄ l[2 0]
two
 3 4  1
      h←⎕NEW Hashtable ⋄ h.Add'key' 5 ⋄ h['key'] ⋄ h[⊂'key']
5
5
      k←{⍵} ⋄ h['k']←7 ⋄ ⎕EX'k' ⋄ h['k'] ⍝ a letter, whatever it names
7
      :For x :In l ⋄ x ⋄ :EndFor
1
two
3 4
ab
      (d-⎕NEW DateTime(2024 2 1)).Days ⋄ d(=,≠,<,≡)⎕NEW DateTime(2024 2 29)
28
1 0 0 1
      DayOfWeek.Thursday=d.DayOfWeek
1
      (Math.Max⍠(⊂Int32 Int32))3 4.5 ⍝ the chosen overload
DOMAIN ERROR: Max takes (Byte val1,Byte val2) or (Decimal val1,Decimal val2), among others
»      (Math.Max⍠(⊂Int32 Int32))3 4.5 ⍝ the chosen overload
»      ∧
      (String.Concat⍠'OverloadTypes'(String String))'ab' 'c'
abc
      (Math.Max⍠'CastToTypes'(Int32 Int32))3.4 4.6 ⋄ (Math.Max⍠'CastToTypes'Int32)3 4 ⍝ as C#'s casts have it, one for each
4
DOMAIN ERROR
»      (Math.Max⍠'CastToTypes'(Int32 Int32))3.4 4.6 ⋄ (Math.Max⍠'CastToTypes'
»      Int32)3 4 ⍝ as C#'s casts have it, one for each
»                                                     ∧
      Array.CreateInstance Int32 3 ⋄ Array.IndexOf(1e5 2.5 ¯3)2.5
0 0 0
1
      there_and_back←{l←⎕NEW ArrayList ⋄ _←l.Add⊂⍵ ⋄ ⍵≡⊃l.ToArray ⍬}
      there_and_back¨(1 0 1)(2 3⍴⍳6)(0.5 1e20)('αβ' 'c')(2 2⍴'abcd')⎕NULL(0J1 2)(0⍴0)''
1 1 1 1 1 1 1 1 1
      'c'⎕WC'NetClient'('ClassName' 'DateTime')('ConstructorArgs'(2024 5 6))
      c.DayOfYear ⋄ c.ClassName
127
DateTime
      'c'⎕WC'NetClient'('ClassName' 'Nobody')
LIMIT ERROR: The object could not be created
»      'c'⎕WC'NetClient'('ClassName' 'Nobody')
»         ∧
      Int32.Parse'12x'
EXCEPTION: Input string was not in a correct format.
»      Int32.Parse'12x'
»      ∧
      :Trap 90 ⋄ ⎕NEW DateTime(2024 13 1) ⋄ :Else ⋄ ⎕EXCEPTION.GetType ⋄ :EndTrap
System.ArgumentOutOfRangeException
      Math.Max'a'
DOMAIN ERROR: Max takes (Byte val1,Byte val2) or (Decimal val1,Decimal val2), among others
»      Math.Max'a'
»      ∧
      Math.Nothing
VALUE ERROR: Undefined name: Nothing
»      Math.Nothing
»           ∧
      d.Year←5
DOMAIN ERROR: Year can't be set
»      d.Year←5
»            ∧
      hot←{s←⎕NEW Text.StringBuilder ⋄ _←s.Append¨⍵⍴'x' ⋄ s.Length} ⋄ hot¨10 500
10 500
      ⎕SAVE'types'
      ⎕LOAD'types'
      d ⋄ d=d(⎕NEW Text.StringBuilder) ⋄ ⎕NC'Math' 'd' ⋄ Math.Max 1 2 ⍝ objects stay behind, types are found again
(NULL)
1 0
0 9.2
2
      ⎕USING←'' ⋄ System.Math.Max 1 2 ⋄ Math.Max 1 2
2
VALUE ERROR: Undefined name: Math
»      ⎕USING←'' ⋄ System.Math.Max 1 2 ⋄ Math.Max 1 2
»                                        ∧
      'x' ⎕SIGNAL 90
EXCEPTION: x
»      'x'⎕SIGNAL 90
»         ∧
