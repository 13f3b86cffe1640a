⍝ needs libzalvor-dotnet.so
⍝ The first pages of a C# tutorial.
      ⎕USING←'System,System.dll' 'System.Collections.Generic' 'System.Linq,System.Core.dll' 'System.Text' 'System.IO' 'System.Net' ''
      String.Format'Hello, {0}! You are {1}.' 'Ann' 30
Hello, Ann! You are 30.
      d←⎕NEW DateTime(2024 2 29) ⋄ d.ToString'yyyy-MM-dd' ⋄ d.DayOfWeek ⋄ ((d.AddYears 1)-d).Days ⋄ d<DateTime.Now
2024-02-29
Thursday
365
1
      text←⎕NEW StringBuilder ⋄ {}text.Append¨'abc' 5 ' ' 1.5(⎕UCS 128512) ⋄ text ⋄ text.Length
abc5 1.5😀
10
      lines←⎕NEW StringBuilder(⊂'ab',(⎕UCS 10),'cd') ⋄ lines ⋄ 5 lines ⋄ (⍕lines)≡'ab',(⎕UCS 10),'cd'
ab
cd
5  ab 
   cd 
1
      fruit←⎕NEW 2017⌶'List[String]' ⋄ fruit.Add¨'pear' 'apple' 'cherry' ⋄ fruit.Sort ⍬ ⋄ fruit[0] ⋄ fruit.Count
apple
3
      fruit[1]←'quince' ⋄ fruit.ToArray ⋄ fruit.Contains'pear' ⋄ :For f :In fruit ⋄ f ⋄ :EndFor
 apple  quince  pear 
1
apple
quince
pear
      ages←⎕NEW 2017⌶'Dictionary[String,Int32]' ⋄ ages['Ann']←30 ⋄ ages['Bob']←25 ⋄ ages['Ann']+←1
      :For pair :In ages ⋄ pair.(Key Value) ⋄ :EndFor ⋄ ages.ContainsKey'Zoe'
 Ann  31
 Bob  25
0
      :Trap 90 ⋄ ages['Zoe'] ⋄ :Else ⋄ ⎕EXCEPTION.(GetType Message) ⋄ :EndTrap
 System.Collections.Generic.KeyNotFoundException  The given key 'Zoe' was no
»      t present in the dictionary. 
      file←Path.GetTempFileName ⋄ none←File.ReadAllLines file ⋄ none≡0⍴⊂'' ⋄ File.WriteAllLines file none ⋄ File.AppendAllLines file ⍬
1
      File.WriteAllLines file('one' 'two') ⋄ File.ReadAllLines file
 one  two 
      :Disposable r←⎕NEW StreamReader(⊂file) ⋄ r.ReadLine ⋄ :EndDisposable ⋄ File.Delete file ⋄ File.Exists file
one
0
      found←RegularExpressions.Regex.Match'order 66 and 77' '\d+' ⋄ found.(Success Value) ⋄ found.NextMatch.Value
1  66 
77
      big←{⍵>3} ⋄ twice←{2×⍵}
      Enumerable.ToArray Enumerable.Select(Enumerable.Where(1 5 2 7)'big')'twice' ⋄ Enumerable.Average⊂1 5 2 7
10 14
3.75
⍝ A server that answers one request, in a thread of its own.
      listener←⎕NEW Sockets.TcpListener(IPAddress.Loopback 0) ⋄ listener.Start ⍬
      ∇ r←serve listener;client;stream;request;answer
[1]  ¦  client←listener.AcceptTcpClient
[2]  ¦  stream←client.GetStream
[3]  ¦  request←⎕NEW StreamReader stream
[4]  ¦  :Repeat ⋄ :Until ''≡request.ReadLine
[5]  ¦  answer←Encoding.ASCII.GetBytes⊂'HTTP/1.0 200 OK',(⎕UCS 13 10 13 10),'served'
[6]  ¦  stream.Write answer 0(≢answer)
[7]  ¦  client.Close ⋄ r←'one request'
[8]  ¦∇
      get←{(⎕NEW WebClient).DownloadString ⍵}
      ↑⎕TSYNC(serve&listener)(get&'http://127.0.0.1:',(⍕listener.LocalEndpoint.Port),'/')
one request
served     
      ⎕USING,←⊂'System.Threading.Tasks' ⋄ work←{5} ⋄ task←Task.Run'work' ⋄ task.Result ⍝ what it waits for is done by APL
5
      ⎕FX'nothing' 'done←7' ⋄ task←Task.Run'nothing' ⋄ task.Wait ⍬ ⋄ done
7
      fruit.AddRange¨('fig' 'plum')(,⊂'kiwi')⍬ ⋄ fruit.Count ⋄ Enumerable.Sum¨(1 2 3)(,5)⍬ ⍝ a vector is one argument where its items can't be several
6
6 5 0
      up←{'<',⍵.Value,'>'} ⋄ (RegularExpressions.Regex.Replace⍠(⊂String String RegularExpressions.MatchEvaluator))'a1b22' '\d+' 'up'
a<1>b<22>
