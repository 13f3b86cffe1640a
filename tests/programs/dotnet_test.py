"""APL classes in assemblies, and the programs of .NET that use them."""
import glob
import shutil
import signal
import subprocess
import unittest

from desktop import DesktopTest, until
from harness import DOTNET, PATIENCE, TOP, ProgramTest
from reference_test import REFERENCE, typed_lines

CLASSES = """:Namespace Shop
    :Interface Priced
        ∇r←Price n
          :Signature Double←Price Int32 n
        ∇
        :Property Vat
            ∇r←get
              :Signature Double←get
            ∇
        :EndProperty
    :EndInterface
    :Class Checked : Attribute
        :Field Public String By
        ∇Make(by times)
          :Access Public
          :Implements Constructor
          :Signature Make String by,Int32 times
          By←by,⍕times
        ∇
    :EndClass
    :Class Till : ArrayList, Priced
        :Attribute DescriptionAttribute 'a till'
        :Attribute Checked 'ann' 3
        ∇r←Price n
          :Access Public
          :Signature Double←Price Int32 n
          r←n×3
        ∇
        ∇r←PriceOf n
          :Implements Method Priced.Price
          r←n×2
        ∇
        :Property Priced.Vat
            ∇r←get
              r←1.5
            ∇
        :EndProperty
        ∇r←Split(whole part)
          :Access Public
          :Signature Boolean←Split Double whole,Int32& part
          r←(whole≠⌊whole)(part+⌊whole)
        ∇
        :Interface Locked
            ∇r←Opens key
              :Signature Boolean←Opens String key
            ∇
        :EndInterface
        :Class Drawer : Locked
            :Access Public
            ∇r←Try key
              :Implements Method Locked.Opens
              r←key≡Key
            ∇
            :Field Public String Key←'brass'
        :EndClass
        ∇r←Open
          :Access Public
          :Signature Drawer←Open
          r←⎕NEW Drawer
        ∇
        :Property Default Keyed Stock
            :Access Public
            ∇r←get a
              :Signature Int32←get String name
              :If 'gold'≡⊃⊃a.Indexers ⋄ (⎕NEW ArgumentException(⊂'no gold'))⎕SIGNAL 90 ⋄ :EndIf
              r←≢⊃⊃a.Indexers
            ∇
        :EndProperty
        :Field Public String Owner←'nobody'
        ∇Make name
          :Access Public
          :Implements Constructor
          :Signature Make String name
          Name←name
        ∇
        :Field Private Name
        ∇r←Add x
          :Access Public Override
          r←⎕BASE.Add⊂x
          {}4 ⎕NQ ⎕THIS'Sold'x
        ∇
        ∇r←Label
          :Access Public Overridable
          :Signature String←Label
          r←Name,' of ',Owner
        ∇
        ∇Rest seconds
          :Access Public
          :Signature Rest Double seconds
          ⎕DL seconds
        ∇
        ∇r←Ask f
          :Access Public
          :Signature Double←Ask Func[Double] f
          r←f.Invoke
        ∇
        ∇r←Mean x
          :Access Public Shared
          :Signature Double←Mean Double[] x
          r←(+/x)÷≢x
        ∇
        ∇r←Flip x
          :Access Public Shared
          :Signature Byte[]←Flip Byte[] x
          r←⌽x
        ∇
        ∇r←Typed
          :Access Public Shared
          :Signature String←Typed
          r←⍞
        ∇
        :Property Total
            :Access Public
            ∇r←get
              :Signature Double←get
              r←+/{⎕ML←1 ⋄ 326=⎕DR ⍵:0 ⋄ 2|⎕DR ⍵:⍵ ⋄ 0}¨ToArray ⍬
            ∇
        :EndProperty
    :EndClass
:EndNamespace
"""


BAG = """'Bag'⎕WC'NetType'('BaseClass' 'ArrayList')('Interfaces' 'IComparer')
{}Bag.⎕FX¨('Make n' 'Name←n ⋄ {}Add⊂n')('r←GetSize' 'r←10×Count')('SetSize n' 'Name←⍕n')('r←Compare(a b)' 'r←×b-a')
{}Bag.⎕FX'r←Cut x' 'r←(⌊x)(1|x)'
Bag.SetMethodInfo'Make'('Public' 'Constructor')''(,⊂'String' 'name')
Bag.SetMethodInfo'GetSize' 'Public' 'Int32' ''('PropGet' 'Size')
Bag.SetMethodInfo'SetSize' 'Public' ''(,⊂'Int32' 'n')('PropSet' 'Size')
Bag.SetMethodInfo'Compare' 'Public' 'Int32'('Object' 'Object')
Bag.SetMethodInfo'Cut'('Public' 'Static')'Int32'(('Double' 'x')('Double' 'rest'(,⊂'Out')))
Bag.SetFieldInfo'Name' 'Public' 'String'"""


@unittest.skipUnless(shutil.which("mcs"), "without a compiler for C#")
class Assemblies(ProgramTest):
    def build(self):
        (self.folder / "shop.apln").write_text(CLASSES, encoding="utf-8")
        self.run_script("""⎕USING←'System' 'System.Collections' 'System.ComponentModel,System.dll' ⋄ {}2 ⎕FIX'file://shop.apln'
{}2 ⎕NQ Shop.Till'SetEventInfo' 'Sold'(,⊂'what' 'Object')
""" + BAG + """
⎕←2 ⎕NQ'.' 800 'Tills.dll' 'Library'
⎕OFF""")

    def test_a_program_of_dotnet_uses_apl_classes(self):
        self.build()
        subprocess.run(["mcs", "-r:Tills.dll", "-r:Zalvor.Bridge.dll", TOP / "tests/native/uses_apl.cs", "-out:uses.exe"],
                       cwd=self.folder, check=True, timeout=PATIENCE)
        done = subprocess.run(["mono", "uses.exe"], cwd=self.folder, encoding="utf-8", timeout=PATIENCE,
                              stdout=subprocess.PIPE, stderr=subprocess.STDOUT, stdin=subprocess.DEVNULL)
        self.assertEqual(done.stdout.splitlines(), [
            "300 errors of their own", "sold 2.5", "sold tea", "2 2.5 till of nobody nobody", "Ann 3 LOUD OF NOBODY",
            'Function "Mean" caused a "DOMAIN ERROR" on line 3', "till of Ann",
            "6 9 1.5", "True 11", "brass brass True", "3 no gold", "a till ann3", "ann 1 10", "7 ann", "4 0.25", "3 2 1", "6", "True",
            'Function "Typed" caused a "EOF INTERRUPT" on line 3'])
        self.assertEqual(done.returncode, 7)

    def test_another_session_uses_them_beside_its_own(self):
        self.build()
        self.assertEqual(self.run_script("""
⎕USING←'Shop,./Tills.dll'
Shop←'mine'
t←⎕NEW Till(⊂'till') ⋄ {}t.Add 5
⎕←t.(Total Label)Shop
)CLEAR
⎕USING←'Shop,./Tills.dll'
⎕←(⎕NEW Till(⊂'again')).Label
⎕OFF"""), " 5  till of nobody   mine \nclear ws\nagain of nobody\n")


    def test_a_class_derives_from_one_in_another_assembly(self):
        self.build()
        self.assertEqual(self.run_script("""
⎕USING←'System' ',./Tills.dll'
{}⎕FIX':Class Corner : Shop.Till' '∇Make n' ':Access Public' ':Implements Constructor :Base n' ':Signature Make String name' '∇' '∇r←Label' ':Access Public Override' 'r←''corner '',⎕BASE.Label' '∇' ':EndClass'
⎕←(⎕NEW Corner'north').Label
⎕←2 ⎕NQ'.' 800 'Corners.dll' 'Library'
⎕OFF"""), "corner north of nobody\n1\n")
        (self.folder / "uses.cs").write_text(
            'class P { static void Main() { Shop.Till till = new Corner("south"); till.Owner = "Ann"; '
            'System.Console.WriteLine(till.Label()); } }')
        subprocess.run(["mcs", "-r:Tills.dll", "-r:Corners.dll", "uses.cs"], cwd=self.folder, check=True, timeout=PATIENCE)
        self.assertEqual(subprocess.check_output(["mono", "uses.exe"], cwd=self.folder, timeout=PATIENCE), b"corner south of Ann\n")


@unittest.skipUnless(shutil.which("mcs"), "without a compiler for C#")
class EndlessRecursion(ProgramTest):
    def test_it_ends(self):
        (self.folder / "deep.cs").write_text(
            "public class Deep { public static int Down(int n) { return Down(n + 1) + 1; }"
            " public event System.EventHandler Tick; public void Fire() { Tick(this, System.EventArgs.Empty); } }"
            "public class Mute : System.Exception { public override string Message { get { throw new Mute(); } }"
            " public static void Fail() { throw new Mute(); } }")
        subprocess.run(["mcs", "-target:library", "deep.cs"], cwd=self.folder, check=True, timeout=PATIENCE)
        output, _ = self.start("MAXDIZODUVS=0", "zalvor_core_file=").communicate("""⎕USING←',./deep.dll'
{90::⎕←'no message' ⋄ Mute.Fail}0
⎕←⎕TSYNC{10::'ended in a thread' ⋄ Deep.Down ⍵}&0
d←⎕NEW Deep ⋄ calls←0 ⋄ d.onTick←'again'
again←{calls+←1 ⋄ 0::0 ⋄ d.Fire}
⎕←⎕TSYNC{d.Fire ⋄ 'ended through events'}&0
⎕←calls<1000
Deep.Down 1
⎕←'goes on'
""", timeout=PATIENCE)
        for answer in "no message", "ended in a thread", "ended through events", "Syserror: 995":
            self.assertIn(answer, output)
        self.assertNotIn("goes on", output)


@unittest.skipUnless(shutil.which("mcs"), "without a compiler for C#")
class AppDomains(ProgramTest):
    def test_one_whose_threads_go_on_is_left_with_its_assemblies(self):
        for number in 1, 2, 3:
            (self.folder / f"{number}.cs").write_text(
                "using System.Threading; public class Build { public static int Number() { return %d; }"
                " public static int Run() { new Thread(() => { while (true) Thread.Sleep(1); }).Start(); return 0; } }" % number)
            subprocess.run(["mcs", "-target:library", f"{number}.cs"], cwd=self.folder, check=True, timeout=PATIENCE)
        session = self.start()
        output, _ = session.communicate("""⎕USING←',./build.dll'
in←{_←⎕SH'mv ',⍵,'.dll build.dll' ⋄ d←2018⌶⍵ ⋄ _←{⍵:Build.Run ⋄ 0}⍵≡,'1' ⋄ n←Build.Number ⋄ n,2019⌶d}
⎕←in¨,¨'123'
""", timeout=PATIENCE)
        self.assertIn("1 1  2 1  3 1", output)
        self.assertEqual(session.returncode, 0)

    def test_one_goes_while_a_finalizer_elsewhere_waits_for_apl(self):
        (self.folder / "last.cs").write_text(
            "using System; using System.Threading; public class Last { static Func<int, int> hears; ~Last() { hears(1); }"
            " public static int Words(Func<int, int> to) { hears = to;"
            " var makes = new Thread(() => { new Last(); }); makes.Start(); makes.Join(); return 0; } }")
        subprocess.run(["mcs", "-target:library", "last.cs"], cwd=self.folder, check=True, timeout=PATIENCE)
        output, _ = self.start().communicate("""⎕USING←'System' ',./last.dll'
hear←{⍵} ⋄ {}Last.Words'hear'
{d←2018⌶'other' ⋄ ⎕←'unloaded',2019⌶d}0
""", timeout=PATIENCE)
        self.assertIn("unloaded 1", output)


class WithoutDotnet(ProgramTest):
    def test_a_base_class_may_come_later(self):
        for name in ("zalvor", "libzalvor.so"):
            shutil.copy(DOTNET.with_name(name), self.folder)
        said = subprocess.run([self.folder / "zalvor", "-q"], encoding="utf-8", capture_output=True,
                              input="⎕FIX':Class Late:Base' ':EndClass' ⋄ ⎕FIX':Class Base' ':EndClass' ⋄ ⎕NEW Late\n").stdout
        self.assertIn("#.[Late]", said)


@unittest.skipUnless(DOTNET.exists(), "built without .NET")
class Calls(ProgramTest):
    def test_an_interrupt_ends_whatever_runs_in_dotnet(self):
        using = "⎕USING←'System' 'System.Net,System.dll' 'System.Net.Sockets,System.dll' 'System.Diagnostics,System.dll' 'System.Text.RegularExpressions,System.dll' 'System.Linq,System.Core.dll'"
        for line in ("l←⎕NEW TcpListener(IPAddress.Loopback 0) ⋄ l.Start ⍬ ⋄ ⎕←'under way' ⋄ l.AcceptTcpClient",
                     "p←Process.Start'sleep' '20' ⋄ ⎕←'under way' ⋄ p.WaitForExit ⍬",
                     "⎕←'under way' ⋄ Regex.IsMatch((60⍴'a'),'!')'^(a+)+$'",
                     "slow←{⎕DL 100} ⋄ ⎕←'under way' ⋄ Enumerable.ToArray ParallelEnumerable.Select(ParallelEnumerable.Range 0 4)'slow'"):
            session = self.start()
            print(using, line, sep="\n", file=session.stdin, flush=True)
            self.assertIn("under way", session.stdout.readline())
            session.send_signal(signal.SIGINT)
            self.assertIn("INTERRUPT", "".join(session.stdout.readline() for _ in range(2)), line)

    def test_a_query_whose_functions_never_end_is_ended(self):
        session = self.start()

        def answer(end, *lines):
            print(*lines, sep="\n", file=session.stdin, flush=True)
            said = ""
            while end not in said:
                self.assertIsNone(session.poll())
                said += session.stdout.readline()
            return said
        query = "Enumerable.ToArray ParallelEnumerable.Select(ParallelEnumerable.Range 0 4)'busy'"
        answer("ready", "⎕USING←'System' 'System.Linq,System.Core.dll'", "busy←{⎕←'under way' ⋄ {∇Math.Max ⍵ 5}⍵}", "⎕←'ready'")
        for _ in range(20):  # calls of .NET are under way, too
            answer("under way", query)
            session.send_signal(signal.SIGINT)
            # While one of its functions runs, the session refuses.
            until(lambda: "Can't" not in answer("tried", ")RESET", "⎕←'tried'"), "the end of all functions")
        answer("under way", query)
        session.terminate()
        session.communicate(timeout=PATIENCE)
        self.assertEqual(session.returncode, 2)

    def test_who_ends_the_session_means_the_line_behind_an_event_too(self):
        session = self.start()
        print("""⎕USING←'System.Timers,System.dll' ⋄ t←⎕NEW Timer(⊂10) ⋄ t.onElapsed←'busy'
busy←{⎕←'under way' ⋄ {∇ ⍵}0}
t.Start ⋄ ⎕DL 10000""", file=session.stdin, flush=True)
        self.assertIn("under way", session.stdout.readline())
        session.terminate()
        session.communicate(timeout=PATIENCE)
        self.assertEqual(session.returncode, 2)

    def test_a_script_may_end_while_threads_of_dotnet_wait_for_apl(self):
        output, _ = self.start().communicate("""⎕USING←'System.Threading.Tasks'
slow←{⎕DL 100}
tasks←{Task.Run'slow'}¨⍳5 ⋄ {}⎕DL 0.2
÷0
""", timeout=PATIENCE)
        self.assertTrue(output.rstrip().endswith("∧"), output)

    def test_errors_of_functions_on_other_threads_keep_their_numbers(self):
        output = self.run_script("""⎕USING←'System' 'System.Linq,System.Core.dll' 'System.Threading.Tasks'
none←{'No such article'⎕SIGNAL 600} ⋄ task←Task.Run'none'
:Trap 600 ⋄ task.Result ⋄ :Else ⋄ ⎕←'task:',⎕DMX.EM ⋄ :EndTrap
zero←{÷0} ⋄ query←ParallelEnumerable.Select((ParallelEnumerable.Range 0 4)'zero')
:Trap 11 ⋄ Enumerable.ToArray query ⋄ :Else ⋄ ⎕←'query:',⎕DMX.Message ⋄ :EndTrap
⎕OFF""")
        self.assertIn("task:No such article\n", output)
        self.assertIn("query:Divide by zero\n", output)

    def test_a_workspace_is_saved_after_an_event(self):
        self.assertIn("saved", self.run_script("""⎕USING←'System.Timers,System.dll' ⋄ tick←{⎕TPUT 1}
t←⎕NEW Timer(⊂10) ⋄ t.AutoReset←0 ⋄ t.onElapsed←'tick' ⋄ t.Start ⋄ {}⎕TGET 1 ⋄ {}⎕DL 0.1
)SAVE after
⎕OFF"""))


@unittest.skipUnless(DOTNET.exists() and glob.glob("/usr/lib/mono/gac/Mono.Data.Sqlite"), "without SQLite for .NET")
class Databases(ProgramTest):
    def test_the_recipe_of_the_reference_keeps_each_value(self):
        answer = (REFERENCE / "tasks.md").read_text(encoding="utf-8").partition("### How do I use a database?")[2]
        recipe = "\n".join(typed for _, _, typed in typed_lines(answer.split("```")[1]))
        self.assertEqual(self.run_script(recipe + """
add←{db Ask'insert into sales values(@what, @price)'(('@what'(1↑⍵))('@price'(1↓⍵)))} ⍝ lists of one item
{}add¨('b' 5)('c' 19.99)('d' 2.5)
db Ask'select what, sum(price) from sales group by what'⍬
{5::'refused' ⋄ add ⍵}'e' 1 2
""").splitlines(), [" Ann's tea  3.5", " Ann's tea   3.5 ", " b           5   ", " c          19.99", " d           2.5 ", "refused"])


@unittest.skipUnless(glob.glob("/usr/lib/mono/gac/System.Windows.Forms"), "without Windows Forms")
class Controls(DesktopTest):
    def test_dotnet_has_the_users_encoding_and_the_process_its_locale(self):
        subprocess.run(["localedef", "-i", "de_DE", "-f", "UTF-8", self.folder / "de_DE.UTF-8"], check=True)
        self.assertEqual(self.run_script("""⎕USING←'System.Text' 'System.Windows.Forms,System.Windows.Forms'
            Encoding.Default.WebName ⋄ w←⎕NEW Label ⋄ 'atof'⎕NA'F8 libc.so.6|atof <0T1' ⋄ atof⊂'1.5'""",
                                         env={**self.desktop.env, "LOCPATH": str(self.folder), "LC_ALL": "de_DE.UTF-8"}), "utf-8\n1.5\n")

    def test_controls_of_dotnet_live_in_a_form(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'",
                 "'f'⎕WC'Form' 'Mixed'('Coord' 'Pixel')('Size' 200 300)",
                 "'f.text'⎕WC'NetControl' 'TextBox'('Posn' 20 20)('Size' 30 200)",
                 "'f.press'⎕WC'NetControl' 'Button'('Posn' 80 20)('Size' 30 100)",
                 "told←{⎕←'pressed' f.text.Text ⋄ f.press.Size←30 150 ⋄ f.press.Width}",
                 "changed←{⎕←'changed'} ⋄ entered←{⎕←'entered'} ⋄ f.text.(onTextChanged onEnter)←'changed' 'entered'",
                 "f.press.onClick←'told'")
        form = self.served_form("Mixed", "f.text.Text←'one ' ⋄ ⎕DQ'f'")
        self.expect(self.session, "changed")
        self.desktop.click(form, 60, 35)
        self.expect(self.session, "entered")
        self.desktop.type("two")
        self.desktop.click(form, 60, 95)
        self.expect(self.session, "pressed  one two")

    def test_keys_go_where_the_focus_is(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Data,System.Data.dll' 'System.Windows.Forms,System.Windows.Forms.dll'",
                 "'f'⎕WC'Form' 'Focus'('Coord' 'Pixel')('Size' 200 300) ⋄ f.⎕USING←⎕USING",
                 "'f.own'⎕WC'Edit'('Posn' 20 20)('Size' 30 200)",
                 "'f.list'⎕WC'NetControl' 'ListBox'('Posn' 60 20)('Size' 60 200)",
                 "'f.text'⎕WC'NetControl' 'TextBox'('Posn' 130 20)('Size' 30 200)",
                 "'f.done'⎕WC'Button' 'Done'('Posn' 165 20)('Default' 1)",
                 "t←⎕NEW DataTable ⋄ {}t.Columns.Add⊂'Name' ⋄ 2010⌶t(3 1⍴'Ann' 'Bob' 'Cem')",
                 "f.list.(DataSource DisplayMember)←t'Name'",
                 "told←{⎕←'done',∊' ',¨f.own.Text f.list.Text f.text.Text} ⋄ f.done.onSelect←'told'")
        form = self.served_form("Focus")
        self.desktop.click(form, 60, 35)
        self.desktop.point_at(form, 60, 90)  # a key is not for what lies under the pointer
        self.desktop.type("own")
        self.desktop.keys("Tab", "Down", "Tab")
        self.desktop.type("net")
        self.desktop.keys("shift+Tab", "Down", "Return")
        self.expect(self.session, "done own Cem net")

    def test_what_is_done_while_apl_computes_keeps_its_order(self):
        """The clicks come from the desktop by another way than the keys."""
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'",
                 "'f'⎕WC'Form' 'Busy'('Coord' 'Pixel')('Size' 200 300) ⋄ 'f.own'⎕WC'Edit'('Posn' 60 20)('Size' 30 200)",
                 "'f.text'⎕WC'NetControl' 'TextBox'('Posn' 20 20)('Size' 30 200) ⋄ f.text.Text←'old'",
                 "compute←{1000::0 ⋄ ⎕←'computes' ⋄ (1∘+⍣≡)0} ⋄ 'f.b'⎕WC'Button' 'Compute'('Posn' 100 20)('Event' 'Select' 'compute')",
                 "told←{⎕←'told',∊' ',¨f.(text own).Text ⋄ f.(text own).Text←'old' ''} ⋄ 'f.t'⎕WC'Button' 'Tell'('Posn' 100 150)('Event' 'Select' 'told')")
        form = self.served_form("Busy")
        for _ in range(5):
            self.desktop.click(form, 40, 110)
            self.expect(self.session, "computes")
            for x, y, typed in (120, 35, "a"), (120, 75, "b"), (180, 35, "c"):  # two at one place would be a double click
                self.desktop.click(form, x, y)
                self.desktop.type(typed)
            self.desktop.click(form, 170, 110)
            self.session.send_signal(signal.SIGINT)
            self.assertEqual(self.expect(self.session, "told"), "told oldac b")

    def test_keys_reach_what_lies_in_a_control(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'", "told←{⎕←'on',⍕⍵[1].(Text Parent.Text)}",
                 "'f'⎕WC'Form' 'Parts'('Coord' 'Pixel')('Size' 200 300) ⋄ 'f.own'⎕WC'Edit'('Posn' 10 20)",
                 "'f.group'⎕WC'NetControl' 'GroupBox'('Posn' 50 20)('Size' 80 200) ⋄ f.group.Text←'Colour'",
                 "add←{⍺.(Text Top)←⍵ ⋄ ⍺.onEnter←'told' ⋄ f.group.Controls.Add ⍺} ⋄ red←⎕NEW RadioButton ⋄ red.Checked←1",
                 "red add'&Red' 15 ⋄ (⎕NEW RadioButton)add'&Blue' 35 ⋄ (⎕NEW TextBox)add'more' 55",
                 "'f.check'⎕WC'NetControl' 'CheckBox'('Posn' 150 20)('Event' 'Enter' 'told') ⋄ f.check.Text←'&Sure'")
        form = self.served_form("Parts")
        self.desktop.click(form, 60, 20)
        for keys, reached in (("Tab", "&Red  Colour"), ("Tab", "more  Colour"), ("Tab", "&Sure"), ("shift+Tab", "more  Colour"),
                              ("alt+s", "&Sure"), ("alt+b", "&Blue  Colour")):
            self.desktop.keys(keys)
            self.assertIn(reached, self.expect(self.session, "on"), keys)

    def test_a_click_elsewhere_closes_what_has_dropped(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'", "'f'⎕WC'Form' 'Dates'('Coord' 'Pixel')('Size' 300 400)",
                 "'f.day'⎕WC'NetControl' 'DateTimePicker'('Posn' 20 20)('Size' 24 150)",
                 "'f.text'⎕WC'NetControl' 'TextBox'('Posn' 20 250)")
        form = self.served_form("Dates")
        self.desktop.with_menu_open(lambda: self.desktop.click(form, 162, 32), lambda: self.desktop.click(form, 270, 32))

    def test_pages_cover_those_of_other_pages(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll' ⋄ told←{⎕←'on',⍵[1].Text} ⋄ came←{⎕←'to',⍵[1].Text}",
                 "'f'⎕WC'Form' 'Pages'('Coord' 'Pixel')('Size' 200 300) ⋄ 'f.t'⎕WC'TabControl'('Posn' 0 0)('Size' 200 300)",
                 "'f.t.a'⎕WC'TabButton' '&One' ⋄ 'f.pa'⎕WC'SubForm'('TabObj' 'f.t.a')",
                 "'f.t.b'⎕WC'TabButton' '&Two' ⋄ 'f.pb'⎕WC'SubForm'('TabObj' 'f.t.b')",
                 "'f.pa.c'⎕WC'NetControl' 'Button'('Posn' 10 10)('Size' 100 200) ⋄ f.pa.c.(Text onClick onEnter)←'one' '#.told' '#.came'",
                 "'f.pb.c'⎕WC'NetControl' 'Button'('Posn' 10 10)('Size' 100 200) ⋄ f.pb.c.(Text onClick onEnter)←'two' '#.told' '#.came'")
        form = self.served_form("Pages")
        self.desktop.click(form, 100, 80)
        self.assertEqual(self.expect(self.session, "on"), "onone")
        for key, shown in ("alt+t", "two"), ("alt+o", "one"):
            self.desktop.keys(key)
            self.expect(self.session, "to" + shown)
            self.desktop.click(form, 100, 80)
            self.assertEqual(self.expect(self.session, "on"), "on" + shown)

    def test_texts_are_measured_as_they_are_drawn(self):
        (self.folder / "sharp").write_text("Xft.dpi: 192\n")
        self.assertEqual(self.run_script("""
⎕USING←'System' 'System.Drawing,System.Drawing.dll' 'System.Windows.Forms,System.Windows.Forms.dll'
{}⎕NEW Button
⎕←(Graphics.FromImage(⎕NEW Bitmap(1 1))).DpiX (Environment.GetEnvironmentVariable⊂'XENVIRONMENT')
⎕OFF""", env={**self.desktop.env, "XENVIRONMENT": "sharp"}), "96  sharp \n")

    def test_one_of_them_serves_the_cells_of_a_grid(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'",
                 "'f'⎕WC'Form' 'Cells'('Coord' 'Pixel')('Size' 200 300)",
                 "'f.g'⎕WC'Grid'(3 1⍴7 8 9)('Posn' 0 0)('Size' 200 300)('TitleWidth' 0)('TitleHeight' 20)('CellHeights' 30)",
                 "'f.g.n'⎕WC'NetControl' 'NumericUpDown' ⋄ 'f.g.t'⎕WC'NetControl' 'TextBox'",
                 "f.g.(Input InputMode CellTypes)←('f.g.n' 'f.g.t')'AlwaysInCell'(3 1⍴1 1 2)",
                 "n←0 ⋄ told←{n+←1 ⋄ ⎕←'change',n,∊⍵[3 4 5]} ⋄ f.g.onCellChange←'told'")
        form = self.served_form("Cells")
        for row, value in ((1, 12), (2, 34)):
            self.desktop.click(form, 40, 35 + 30 * row)
            self.desktop.keys("ctrl+a")
            self.desktop.type(value)
        self.desktop.click(form, 40, 35)
        self.expect(self.session, "change 1 2 1 12")  # none of the first cell, which is as it was
        self.expect(self.session, "change 2 3 1 34")

    def test_an_error_in_a_dialog_comes_out_of_the_call_that_waits(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System' 'System.Windows.Forms,System.Windows.Forms.dll'",
                 "dialog←{d←⎕NEW Form ⋄ b←⎕NEW Button ⋄ d.Text←⍵ ⋄ b.(Size Parent)←d.Size d ⋄ b.onClick←⍵ ⋄ d}",
                 "inner←{÷0} ⋄ outer←{clicks+←1 ⋄ clicks=2:o.DialogResult←DialogResult.Yes ⋄ 11::⎕←'failed' ⋄ i.ShowDialog ⍬}",
                 "i o←dialog¨'inner' 'outer' ⋄ clicks←0 ⋄ ⎕←'answer',⍕o.ShowDialog ⍬", "i.ShowDialog ⍬")
        for title in "outer", "inner", "outer":
            self.desktop.click(self.desktop.window(title), 60, 35)
        self.expect(self.session, "answerYes")
        self.desktop.window("inner")
        self.session.send_signal(signal.SIGINT)
        self.expect(self.session, "INTERRUPT")
        self.say(":Trap 11 ⋄ i.ShowDialog ⍬ ⋄ :Else ⋄ ⎕←'trapped' ⎕DMX.Message ⋄ :EndTrap")
        self.desktop.click(self.desktop.window("inner"), 60, 35)
        self.expect(self.session, "trapped  Divide by zero")
        # So does that of a function which the loop itself runs, as BeginInvoke asks for.
        self.say("p←dialog'' ⋄ act←⎕NEW Threading.ThreadStart'inner' ⋄ post←{_←p.BeginInvoke(⊂act)} ⋄ p.onShown←'post'",
                 ":Trap 11 ⋄ p.ShowDialog ⍬ ⋄ :Else ⋄ ⎕←'posted' ⎕DMX.Message ⋄ :EndTrap")
        self.expect(self.session, "posted  Divide by zero")

    def test_a_handler_may_wait_while_apl_waits(self):
        self.session = self.start("ZALVOR_LINEEDITOR_MODE=1", env=self.desktop.env)
        self.say("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'", "'f'⎕WC'Form'",
                 "'f.press'⎕WC'NetControl' 'Button'", "n←0 ⋄ beats←{n+←1 ⋄ _←⎕DL 0.1 ⋄ ⎕TPUT n}",
                 "clock←⎕NEW Timer ⋄ clock.Interval←50 ⋄ clock.onTick←'beats' ⋄ clock.Enabled←1",
                 "⎕←'waited',⎕TGET 2")
        self.expect(self.session, "waited 2")


if __name__ == "__main__":
    unittest.main()
