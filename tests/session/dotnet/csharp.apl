⍝ needs libzalvor-dotnet.so
      ⎕USING←'System,System.dll' 'System.Collections.Generic' 'System.Linq,System.Core.dll' 'System.Text' 'System.IO' 'System.Text.RegularExpressions,System.dll' 'System.Threading.Tasks' 'System.Collections'
⍝ A text that could be a Char[] is a text, and its characters are arguments only where nothing takes it whole.
      w←⎕NEW StringWriter ⋄ w.NewLine←'|' ⋄ w.WriteLine'{0} and {1:X4}' 1.5 255 ⋄ w ⋄ (⎕NEW StringBuilder(⊂'hello')).Replace'l' 'r'
1.5 and 00FF|
herro
⍝ What functions of APL make: numbers compare with each other, whole or not, and go where numbers are wanted.
      half←{⍵÷2} ⋄ size←{≢⍵} ⋄ mean←{(+/⍵)÷2} ⋄ halves←Enumerable.Select(3 2 1)'half'
      Enumerable.Sum halves ⋄ Enumerable.Max halves ⋄ Enumerable.ToArray Enumerable.OrderBy(3 2 1)'half' ⋄ Enumerable.Aggregate(1 2 4)'mean'
3
1.5
1 2 3
2.75
      named←Enumerable.ToDictionary('pear' 'fig')'size' ⋄ named[3] ⋄ String.Join', 'named.Keys ⋄ numbers←Enumerable.ToList halves ⋄ numbers.Contains 1
fig
4, 3
1
      task←Task.Run'size' ⋄ (Task.WhenAll task task).Result
0 0
⍝ Truth values are numbers, but where Booleans are wanted; 1 is the same number however it came about.
      String.Join', '(1 0 1) ⋄ Enumerable.ToArray Enumerable.Concat(1 0 1)(2 2.5) ⋄ (⎕NEW BitArray(⊂1 0 1)).Count ⋄ (⎕NEW 2017⌶'List[Boolean]').AddRange⊂2 0
1, 0, 1
1 0 1 2 2.5
3
DOMAIN ERROR: AddRange takes (IEnumerable[Boolean] collection)
»      String.Join', '(1 0 1) ⋄ Enumerable.ToArray Enumerable.Concat(1 0 1)(2
»       2.5) ⋄ (⎕NEW BitArray(⊂1 0 1)).Count ⋄ (⎕NEW 2017⌶'List[Boolean]').Ad
»      dRange⊂2 0
»                                              ∧
      Regex.IsMatch'ABC' '^a'(RegexOptions.(IgnoreCase+Multiline)) ⋄ Regex.IsMatch'ABC' '^a' 'IgnoreCase, Multiline' ⋄ DayOfWeek.Monday+2
1
1
Wednesday
⍝ Generic methods are of the types that are asked for; where no argument has them, reflection gives them.
      (Task.FromResult⍠Double)1 ⋄ (Enum.TryParse⍠(⊂String DayOfWeek))'Friday' 0 ⋄ {⍵.Value}¨Enumerable.ToArray(Enumerable.Cast⍠Match)(Regex.Matches'a1 b22' '\d+')
System.Threading.Tasks.Task`1[System.Double]
1  Friday 
 1  22 
      texts←(2017⌶'Enumerable').GetMethod'OfType' ⋄ Enumerable.ToArray(texts.MakeGenericMethod String).Invoke ⎕NULL(,⊂1 'ab' 2 'cd')
 ab  cd 
      ⎕NEW String'abc' ⋄ ⎕NEW 2017⌶'Nullable[Int32]' ⋄ ⎕NEW Action'nobody'
abc
[Null]
DOMAIN ERROR: Action takes the name of a function
»      ⎕NEW String'abc' ⋄ ⎕NEW 2017⌶'Nullable[Int32]' ⋄ ⎕NEW Action'nobody'
»                                                       ∧
⍝ An array that methods fill stays in .NET.
      buffer←⎕NEW(2017⌶'Byte[]')4 ⋄ (⎕NEW MemoryStream(⊂7 8 9)).Read buffer 0 4 ⋄ buffer[3]←1 ⋄ buffer[0 3] ⋄ Enumerable.ToArray buffer
3
7 1
7 8 9 1
      table←⎕NEW(2017⌶'Int32[,]')(2 3) ⋄ table[1;2]←7 ⋄ table[1;1 2] ⋄ table[1]
0 7
DOMAIN ERROR: Item takes (Int32,Int32)
»      table←⎕NEW(2017⌶'Int32[,]')(2 3) ⋄ table[1;2]←7 ⋄ table[1;1 2] ⋄ table
»      [1]
»      ∧
⍝ Long numbers keep their digits where the arithmetic is decimal.
      ⎕PP←34 ⋄ ⎕FR←1287 ⋄ id←Int64.Parse⊂'9007199254740993' ⋄ ids←⎕NEW 2017⌶'List[Int64]' ⋄ ids.Add id ⋄ ids.Contains¨id(id+1) ⋄ ids.ToArray
1 0
9007199254740993
      Decimal.MaxValue ⋄ UInt64.MaxValue ⋄ Decimal.Negate÷3 ⋄ String.Format'{0} {1} {2}' 1E20 1E40 1E¯300
79228162514264337593543950335
18446744073709551615
¯0.3333333333333333333333333333
100000000000000000000 1E+40 1E-300
      prices←⎕NEW 2017⌶'List[Decimal]' ⋄ prices.AddRange⊂1.5 2.25 1E20 ⋄ Enumerable.Sum prices ⋄ ⎕FR←645 ⋄ ⎕PP←10 ⋄ prices.ToArray ⋄ id=Int64.Parse⊂'9007199254740993'
1E20
1.5 2.25 1E20
1
⍝ An error that is trapped where .NET was called isn't shown where it came up.
      bad←{⍵÷0} ⋄ :Trap 11 ⋄ Enumerable.ToArray Enumerable.Select(1 2)'bad' ⋄ :Else ⋄ ⎕EN ⋄ :EndTrap ⋄ Enumerable.Sum(1 2)'bad'
11
DOMAIN ERROR: Divide by zero
bad[0] bad←{⍵÷0} ⋄ :Trap 11 ⋄ Enumerable.ToArray Enumerable.Select(1 2)'bad'
»       ⋄ :Else ⋄ ⎕EN ⋄ :EndTrap ⋄ Enumerable.Sum(1 2)'bad'
»             ∧
DOMAIN ERROR
»      bad←{⍵÷0} ⋄ :Trap 11 ⋄ Enumerable.ToArray Enumerable.Select(1 2)'bad' 
»      ⋄ :Else ⋄ ⎕EN ⋄ :EndTrap ⋄ Enumerable.Sum(1 2)'bad'
»                                 ∧
⍝ Namespaces and instances of APL are things that .NET keeps, and gives back.
      a←⎕NS'' ⋄ a.n←5 ⋄ b←⎕NS'' ⋄ b.n←3 ⋄ n←{⍵.n} ⋄ kept←⎕NEW 2017⌶'List[Object]' ⋄ kept.Add¨a b ⋄ kept[1]≡b ⋄ kept.Contains b ⋄ kept.IndexOf b
1
1
1
      (Enumerable.ToArray Enumerable.OrderBy(a b)'n').n ⋄ b.⎕DF'bee' ⋄ String.Join', '(Enumerable.Distinct⊂b a b)
3 5
bee, #.[Namespace]
      Math.Sqrt a
DOMAIN ERROR: Sqrt takes (Double d)
»      Math.Sqrt a
»      ∧
      {}⎕EX'b' ⋄ kept[1].n ⋄ kept.Clear ⋄ GC.Collect ⍬ ⋄ Object.Equals a a
3
1
⍝ What a thread that is killed did in .NET ends as well, however early that comes: these would take the client.
      ⎕USING,←'System.Net,System.dll' 'System.Net.Sockets,System.dll' 'System.Threading' ⋄ l←⎕NEW TcpListener(IPAddress.Loopback 0) ⋄ l.Start ⍬
      wait←{⍎⍵:0 ⋄ ∇ ⍵⊣⎕DL 0.001} ⋄ take←{worker⊢←Thread.CurrentThread ⋄ l.AcceptTcpClient}
      :For i :In ⍳20 ⋄ worker←0 ⋄ t←take&0 ⋄ {}wait'0≢worker' ⋄ ⎕TKILL t ⋄ {}wait'~worker.IsAlive' ⋄ :EndFor
      client←⎕NEW TcpClient('127.0.0.1'l.LocalEndpoint.Port) ⋄ l.AcceptTcpClient.Connected
1
      own←⎕NEW 2017⌶'ThreadLocal[Int32]' ⋄ own.Value←5 ⋄ own.Value ⋄ 2017⌶'Dictionary[String,Int32[,]][]'
5
System.Collections.Generic.Dictionary`2[System.String,System.Int32[,]][]
⍝ Brackets belong to the object before them, whatever stands to the left.
      l←⎕NEW ArrayList ⋄ l.Add¨¯5 'two' ⋄ Math.Abs l[0] ⋄ Math.Max l[0]l.Count ⋄ 'one'l[1]
0 1
5
2
 one  two 
⍝ A vector of different things is an Object[]; types by name are types in a list as well.
      String.Format'{0:X4} {1}'(255 'ab') ⋄ String.Format'{0}, {1}'('ab' 'cd') ⋄ ((2017⌶'Math').GetMethod'Max'(Int32 Int32)).Invoke ⎕NULL(3 4)
00FF ab
ab, cd
4
      chars←{⍵} ⋄ twice←{⍵ ⍵} ⋄ Enumerable.ToArray Enumerable.SelectMany('ab' 'cd')'chars' ⋄ Enumerable.ToArray Enumerable.SelectMany(1 2)'twice'
abcd
1 1 2 2
⍝ Enumerations: flags are taken out, days lie apart. What is for reading stays as it is.
      f←FileAttributes.(ReadOnly+Hidden) ⋄ (f-FileAttributes.Hidden)(f∧~FileAttributes.ReadOnly) ⋄ DayOfWeek.((Friday-Monday)(Friday-1))
 ReadOnly  Hidden 
4  Thursday 
      String.Empty←'a'
DOMAIN ERROR: Empty can't be set
»      String.Empty←'a'
»                  ∧
      square←{⍵*2} ⋄ (⎕NEW(2017⌶'Func[Int32,Int32]')'square').Invoke 5
25
      dates←{⎕NEW DateTime(⍵ 1 1)}¨2024 2023 ⋄ a b←dates ⋄ a b[2] ⋄ day←{dates[⍵]} ⋄ (Enumerable.Max(1 2)'day')-Enumerable.Min(1 2)'day'
01/01/2023 00:00:00
365.00:00:00
⍝ What C# wouldn't convert by itself comes last. A function whose last call gives nothing will do for an action.
      (Task.Factory.StartNew'square' 5).Result ⋄ add←{l.Add ⍵} ⋄ clear←{l.Clear} ⋄ Array.ForEach(1 2)'add' ⋄ l.Count ⋄ Array.ForEach(1 2)'clear' ⋄ l.Count
25
4
0
⍝ ⍬ behind a method means no argument, also where it never takes any.
      w←⎕NEW StringWriter ⋄ w.Write'abc' ⋄ ⎕FX'r←text;i' ':For i :In ⍳3' 'r←w.ToString ⍬' ':EndFor' ⋄ text ⋄ w.ToString ⍬ 1 ⋄ w.Close ⍬
abc
 abc    1
⍝ Texts become what a type makes of them, also short ones.
      ⎕USING,←⊂'System.Xml.Linq,System.Xml.Linq.dll' ⋄ (⎕NEW XElement('a' 'text')).ToString ⍬
<a>text</a>
