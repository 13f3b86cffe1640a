⍝ needs libzalvor-dotnet.so
⍝ Calls that wait: they leave the others time, and the interrupt ends them.
      ⎕USING←'System,System.dll' 'System.Threading' 'System.IO'
      ended←⍬ ⋄ work←{ended,←⍵} ⋄ t←⎕NEW Thread(⊂'work') ⋄ t.Start 5 ⋄ t.Join ⍬ ⋄ ended
5
      pipe←Path.GetTempFileName ⋄ {}⎕SH'rm ',pipe,' && mkfifo ',pipe ⋄ write←{_←⎕DL 0.01 ⋄ ⎕SH'echo 7 >',⍵}
      {}write&pipe ⋄ (⎕NEW StreamReader(⊂pipe)).ReadLine ⋄ File.Delete pipe ⍝ a constructor that waits
7
      ⎕USING,←'System.Threading.Tasks' 'System.Linq,System.Core.dll' ⋄ five←{5} ⋄ ask←{(Task.Run'five').Result} ⋄ asks←{all←{Task.Run'ask'}¨⍳3 ⋄ +/all.Result}
      Enumerable.Sum(⍳2)'asks' ⋄ Enumerable.Sum(⍳2)'ask' ⍝ what .NET calls waits for others that call too
30
10
      ⎕USING,←⊂'System.Collections.Concurrent,System.dll' ⋄ file←Path.GetTempFileName ⋄ File.WriteAllLines file('one' 'two')
      queue←⎕NEW 2017⌶'BlockingCollection[Object]' ⋄ feed←{_←queue.TryAdd¨⍳2 ⋄ _←⎕DL 0.01 ⋄ queue.CompleteAdding}
      {}feed&0 ⋄ :For x :In queue.GetConsumingEnumerable ⍬ ⋄ x ⋄ :EndFor ⍝ items that come one by one
1
2
      :For x :In Enumerable.Range 0 1000000000 ⋄ :If x=1 ⋄ :Continue ⋄ :ElseIf x>3 ⋄ :Leave ⋄ :EndIf ⋄ x ⋄ :EndFor
0
2
3
      ⎕FX'first file;line' ':For line :In File.ReadLines file' 'line ⋄ →0' ':EndFor'
      first file ⋄ File.AppendAllText file'x' ⋄ File.Delete file ⍝ what gave the items is closed
one
      list←⎕NEW Collections.ArrayList ⋄ set←{list[0 1]←⍵ ⋄ list[0 1]} ⋄ list.AddRange(⊂5 6) ⋄ ⎕TSYNC set&7 8
7 8
      ⎕FIX':Class Door : IDisposable' '∇Dispose' ':Access Public' '⎕←''closed''' '∇' '∇Go' ':Implements Destructor' '⎕←''gone''' '∇' ':EndClass'
      ⎕FX'leave how' ':Disposable ⎕NEW Door' '÷how ⋄ →0' ':EndDisposable' ⋄ leave 1 ⋄ {0::'caught' ⋄ leave ⍵}0 ⍝ a function of APL disposes
1
closed
gone
closed
gone
caught
      list.Add 9 ⋄ :For x y :InEach list(Enumerable.Range 0 1000000000) ⋄ x y ⋄ :EndFor
2
7 0
8 1
9 2
      ⎕FX'stay x' ':Disposable ⎕NEW Door' '⎕TPUT 1 ⋄ _←⎕DL 100' ':EndDisposable' ⋄ t←stay&0 ⋄ _←⎕TGET 1 ⋄ ⎕TKILL t
closed
gone
      ⎕FIX':Class Stuck : IDisposable' '∇Dispose' ':Access Public' '÷0' '∇' ':EndClass' ⋄ ⎕FX'leave' ':Disposable ⎕NEW Stuck' '→0' ':EndDisposable' ⋄ leave
DOMAIN ERROR: Function "Dispose" caused a "DOMAIN ERROR" on line 2
»      ⎕FIX':Class Stuck : IDisposable' '∇Dispose' ':Access Public' '÷0' '∇' 
»      ':EndClass' ⋄ ⎕FX'leave' ':Disposable ⎕NEW Stuck' '→0' ':EndDisposable
»      ' ⋄ leave
»          ∧
⍝ What APL functions do on other threads is awaited by more than tasks.
      ⎕USING←'System' 'System.Linq,System.Core.dll' 'System.Threading.Tasks' ⋄ square←{⍵*2} ⋄ ParallelEnumerable.Sum ParallelEnumerable.Select(ParallelEnumerable.AsParallel⊂1 2 3)'square'
14
      nine←{9} ⋄ (Task.Run'nine').GetAwaiter.GetResult ⋄ f←⎕NEW(2017⌶'Func[Int32,Int32]')'square' ⋄ f.EndInvoke f.BeginInvoke 5 ⎕NULL ⎕NULL
9
25
⍝ Nor does it matter who goes through a query that asks APL on several threads.
      query←ParallelEnumerable.Select((ParallelEnumerable.Range 0 4)'square') ⋄ {⍵[⍋⍵]}Enumerable.ToArray query ⋄ +/⍎String.Join' 'query
0 1 4 9
14
      lazy←Enumerable.Select query'square' ⋄ sum←0 ⋄ :For x :In lazy ⋄ sum+←x ⋄ :EndFor ⋄ sum,(⎕NEW(2017⌶'Collections.Generic.List[Int32]')lazy).Count
98 4
⍝ An object that only the arguments of such a call hold is there until it has them, however late its thread begins.
      made←{(⎕NEW(2017⌶'Collections.Generic.List[Int32]')).Count} ⋄ ∪⎕TSYNC made&¨200⍴0
0
⍝ A number that is given stands for the time to wait, not for what comes out.
      ⎕USING,←⊂'System.Collections.Concurrent,System.dll' ⋄ q←⎕NEW(2017⌶'BlockingCollection[Int32]')
      take←{q.TryTake ¯1} ⋄ t←take&0 ⋄ {}⎕DL 0.01 ⋄ q.Add 7 ⋄ ⎕TSYNC t
1 7
