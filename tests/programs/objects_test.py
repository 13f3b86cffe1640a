"""Objects that programs give to each other: two sessions, a program in Python, one in C++, and nonsense on the wire."""
import os
import pathlib
import random
import signal
import socket
import struct
import subprocess
import sys
import textwrap
import time

from harness import PATIENCE, PROGRAM, TOP, until
from talking import TalkingTest

LIBRARY = pathlib.Path(PROGRAM).parent / "libzalvor.so"
SERVER = """'S'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ S.V←7 ⋄ {}S.⎕FX'r←Add n' 'r←V←V+n'
{}S.⎕FX'r←Echo a' 'r←a' ⋄ {}S.⎕FX'r←Ask o' 'r←o.Twice 21' ⋄ {}S.⎕FX'Long n' '⎕DL n' ⋄ {}S.⎕FX'r←Half n' 'r←n÷0'
S.SetEventInfo'Ticked'(('' 'VT_VOID')('n' 'VT_I4')) ⋄ {}S.⎕FX'Tick n' '{}4 ⎕NQ '''' ''Ticked'' n'"""

PYTHON = """
    import ctypes as c, sys
    from concurrent.futures import ThreadPoolExecutor
    class Value(c.Structure): _fields_ = [("type", c.c_uint16), ("unused", c.c_uint16 * 3), ("words", c.c_int64 * 2)]
    class Call(c.Structure): _fields_ = [("member", c.c_int32), ("how", c.c_uint32), ("count", c.c_uint32),
        ("arguments", c.POINTER(Value)), ("result", c.POINTER(Value)), ("fault", c.c_void_p)]
    class Object(c.Structure): pass
    P = c.POINTER(Object)
    class Methods(c.Structure): _fields_ = [("query", c.c_void_p), ("hold", c.c_void_p),
        ("release", c.CFUNCTYPE(c.c_uint32, P)), ("types", c.CFUNCTYPE(c.c_char_p, P)),
        ("find", c.CFUNCTYPE(c.c_int32, P, c.c_char_p, c.POINTER(c.c_int32))),
        ("invoke", c.CFUNCTYPE(c.c_int32, P, c.POINTER(Call)))]
    Object._fields_ = [("methods", c.POINTER(Methods))]
    made = P()
    assert c.CDLL(sys.argv[1]).Zalvor_CreateObject(b"zalvor.S", c.byref(made)) == 0
    do, number = made.contents.methods.contents, c.c_int32()
    assert do.find(made, b"Add", c.byref(number)) == 0
    def add(to):
        n, result = Value(type=3), Value()
        n.words[0] = to
        assert do.invoke(made, Call(number, 1, 1, c.pointer(n), c.pointer(result), None)) == 0
        return result.words[0]
    first = add(5)
    with ThreadPoolExecutor(8) as pool:
        print(first, sorted(pool.map(add, [1] * 2000)) == [*range(first + 1, first + 2001)])
    do.release(made)
"""

CPP = """
    #include "zalvor_component.h"
    #include <cstdio>
    int main() {
        zalvor_object* made;
        if (Zalvor_CreateObject("zalvor.S", &made)) return 1;
        zalvor::object server(made);
        std::printf("%g %s\\n", server.call<double>("Add", 0.5), server.call<std::string>("Echo", "né").c_str());
        try {
            server.call("Half", 1);
        } catch (const zalvor::failure& fault) {
            std::puts(fault.what());
        }
        std::printf("%d %d\\n", server.get<double>("Price") == -4.7, server.get<int>("Count"));
        try {
            server.get<int>("Price");
        } catch (const zalvor::failure& fault) {
            std::puts(fault.what());
        }
    }
"""

# Each thread has an object of its own, and one that the server calls back.
THREADS = """
    #include "zalvor_component.h"
    #include <cstdio>
    #include <thread>
    struct doubler : zalvor::component<doubler> {
        static constexpr const char* class_name = "own.Doubler";
        const std::thread::id home = std::this_thread::get_id();
        double twice(double n) { return std::this_thread::get_id() == home ? 2 * n : 0; }
        static constexpr auto members = std::tuple{zalvor::member("Twice", &doubler::twice, "n")};
    };
    int main() {
        std::atomic<int> right = 0;
        std::vector<std::thread> all;
        for (int number = 0; number < 8; ++number)
            all.emplace_back([&, number] {
                zalvor_object* made;
                if (Zalvor_CreateObject("zalvor.S", &made)) return;
                zalvor::object server(made), own(new doubler);
                for (int i = 0; i < 100; ++i) {
                    const std::string text(i % 20 ? 5 : 2000000, char('a' + number));
                    right += server.call<std::string>("Echo", text) == text && server.call<double>("Ask", own) == 42;
                }
            });
        for (std::thread& each : all) each.join();
        std::printf("%d\\n", right.load());
    }
"""


class Objects(TalkingTest):
    def setUp(self):
        super().setUp()
        self.env = {"XDG_RUNTIME_DIR": str(self.folder), "XDG_DATA_HOME": str(self.folder)}
        self.server = self.talk(env=self.env)
        for line in SERVER.splitlines():
            self.assertEqual(self.server(line), "")

    def client(self):
        talk = self.talk(env=self.env)
        self.assertEqual(talk("'c'⎕WC'OLEClient'('ClassName' 'zalvor.S')"), "")
        return talk

    def test_two_sessions(self):
        client = self.client()
        self.assertEqual(client("c.V ⋄ c.Add 5 ⋄ c.V←1 ⋄ c.Add 1"), "7\n12\n2")
        self.assertEqual(client("v←'né⍋'(2 3⍴⍳6)0.1('bc'(1 2))⍬ ⋄ v≡¨{c.Echo⊂⍵}¨v"), "1 1 1 1 1")
        self.assertEqual(client("v←(0.5+⍳2e5)(300 1000⍴⍳3e5)'and'(⍳1e4)(⍳3e5) ⋄ v≡c.Echo⊂v"), "1")  # some in files
        self.assertIn("DOMAIN ERROR", client("c.Half 1"))
        self.server("{}S.⎕FX'Refuse' 'LastError←''DISP_E_EXCEPTION'' ''not today'''")
        self.assertIn("DOMAIN ERROR: DISP_E_EXCEPTION: not today\n", client("c.Refuse"))
        self.assertEqual(client("n←⎕NS'' ⋄ {}n.⎕FX'r←Twice n' 'r←2×n' ⋄ c.Ask n"), "42")  # it calls back meanwhile
        self.assertEqual(client("'f'⎕WC'Form' ⋄ 'f.c'⎕WC'OLEClient'('ClassName' 'zalvor.S')"), "")
        self.assertEqual(client("f.c.onTicked←1 ⋄ f.c.Tick 3 ⋄ 1↓⎕DQ'f'"), "Ticked  3")
        self.server.type("S.V")
        self.assertEqual(self.server.line(), "2")  # and nothing about the event
        self.server.answer()
        self.assertIn("with OLE clients attached", self.server(")SAVE calc"))

    def test_who_hears_an_event_may_change_what_is_a_place(self):
        self.server("S.SetEventInfo'Asked'(('' 'VT_VOID')('price' 'VT_PTR to VT_R8')('who' 'VT_BSTR'))")
        self.server("{}S.⎕FX'r←Price n' 'r←4 ⎕NQ '''' ''Asked'' n ''Ann'''")
        client = self.client()
        self.assertEqual(client("c.Price 4"), "4  Ann")
        client("c.QueueEvents←0 ⋄ c.onAsked←'dearer' ⋄ {}⎕FX'r←dearer m' 'r←m' 'r[3 4]←5.5 ''Bob'''")
        self.assertEqual(client("c.Price 4"), "5.5  Ann")
        self.assertEqual(self.server("⎕←4 ⎕NQ S'Asked' 4 'Ann'"), "5.5  Ann")  # it waits at its prompt
        client.begin("⎕DL 600")
        self.assertEqual(self.server("⎕←4 ⎕NQ S'Asked' 4 'Ann'"), "4  Ann")  # it doesn't wait for events

    def test_nobody_waits_for_a_busy_session_to_hear_an_event(self):
        client = self.client()
        client("c.onTicked←'heard' ⋄ {}⎕FX'heard m' 'got,←3⊃m' ⋄ got←⍬ ⋄ {}⎕FX'busy file' ':While ~⎕NEXISTS file ⋄ :EndWhile'")
        for queued in 1, 0:
            client(f"c.QueueEvents←{queued}")
            client.type(f"⎕←'begun' ⋄ busy'go{queued}'")
            self.assertEqual(client.line(), "begun")
            self.server(f"{{}}4 ⎕NQ S'Ticked' {queued}")
            (self.folder / f"go{queued}").touch()
            client.answer()
        until(lambda: client("got") == "1 0", "the callbacks")

    def test_a_saved_client_finds_its_object_again(self):
        client = self.client()
        client("c.QueueEvents←0 ⋄ c.onTicked←'heard' ⋄ {}⎕FX'heard m' 'n←3⊃m'")
        client(f")SAVE {self.folder}/client")
        again = self.talk(env=self.env)
        again(f")LOAD {self.folder}/client")
        self.assertEqual(again("c.Add 1"), "8")
        again("c.Tick 3")
        self.assertEqual(again("n"), "3")

    def test_a_served_function_waits_while_its_session_does(self):
        client = self.client()
        self.server("""{}S.⎕FX'r←Late n' '{}⎕DL 0.05' 'r←n÷1' ⋄ {}S.⎕FX'r←Token n' 'n ⎕TPUT n' 'r←⎕TGET n'""")
        self.server("""{}S.⎕FX'r←Back o' '{}⎕DL 0.05' 'r←o.Late 4' ⋄ 'f'⎕WC'Form'""")
        client("n←⎕NS'' ⋄ {}n.⎕FX'r←Late n' '{}⎕DL 0.05' 'r←2×n'")
        for waiting in "", "⎕DL 60", "⎕TGET 99", "⎕DQ'f'", "⎕TSYNC{⎕DL 60}&0":
            with self.subTest(waiting):
                self.server.begin(waiting)
                self.assertEqual(client("c.Late 3 ⋄ c.Token 5 ⋄ c.Back n"), "3\n5\n8")
                self.assertIn("DOMAIN ERROR: DISP_E_EXCEPTION: zalvor.S: DOMAIN ERROR", client("c.Late'x'"))
                self.assertEqual("INTERRUPT" in self.server.interrupt(), waiting != "")
                self.assertEqual(self.server("2+2"), "4")

    def test_interrupt_and_death(self):
        client = self.client()
        client.begin("c.Long 30")
        self.assertIn("INTERRUPT", client.interrupt())
        self.server.process.kill()
        self.server.process.wait()
        self.assertIn("RPC_E_SERVER_DIED", client("c.V"))

    def test_a_client_that_dies_leaves_the_server(self):
        client = self.client()
        client.process.kill()
        client.process.wait()
        self.assertEqual(self.server("S.V"), "7")
        self.assertEqual(self.client()("c.V"), "7")

    def test_a_busy_server_keeps_nobody_waiting_for_another_class(self):
        self.server.type("{}{⍵}¨⍳1e8")
        self.assertIn("Cannot resolve name", self.talk(env=self.env)("'c'⎕WC'OLEClient'('ClassName' 'zalvor.T')"))
        self.server.interrupt()

    def register(self):
        """A workspace that no session has open."""
        saving = self.talk(env=self.env)
        saving("""'T'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ T.V←0 ⋄ {}T.⎕FX'r←Add n' 'r←V←V+n'""")
        saving("""{}T.⎕FX'r←Ask' 'r←⍞' ⋄ {}T.⎕FX'Leave' '⎕OFF' ⋄ {}T.⎕FX'Loop' '→1'""")
        saving(f")SAVE {self.folder}/calc")
        self.assertIn("Finished", saving("T.OLERegister ''"))
        saving.process.kill()
        saving.process.wait()

    def test_a_server_is_started_for_its_clients(self):
        self.register()
        wanted = "'c'⎕WC'OLEClient'('ClassName' 'zalvor.T')"
        clients = [self.talk(env=self.env) for _ in range(3)]
        for client in clients:
            client.type(wanted)  # all at once: they get the same one
        self.assertEqual([client.answer() for client in clients], [""] * 3)
        self.assertEqual([client("c.Add 1") for client in clients], ["1", "2", "3"])
        self.assertIn("EOF INTERRUPT", clients[0]("c.Ask"))  # nobody types there
        clients[0].process.kill()
        clients[1](")ERASE c")
        self.assertEqual(clients[2]("c.V"), "3")
        self.assertIn("RPC_E_SERVER_DIED", clients[2]("c.Leave"))
        self.assertEqual(clients[2](f"{wanted} ⋄ c.V"), "0")  # another one
        clients[2].begin("c.Loop")
        clients[2].process.kill()
        entries = [*self.folder.glob("zalvor-objects-*/*.names")]
        self.assertEqual(len(entries), 2)
        while entries[0].exists() and entries[1].exists():  # it ends with its last client, whatever it does for him
            time.sleep(0.01)

    def test_python_needs_no_session(self):
        self.register()
        done = self.run_program(sys.executable, "-c", textwrap.dedent(PYTHON).replace("zalvor.S", "zalvor.T"), LIBRARY)
        self.assertEqual(done, "5 True\n")

    def test_a_server_that_cannot_start_says_why(self):
        self.register()
        (self.folder / "calc.zws").unlink()
        client = self.talk(env=self.env)
        self.assertIn("not found", client("'c'⎕WC'OLEClient'('ClassName' 'zalvor.T')"))
        [entry] = [path for path in self.folder.glob("zalvor-objects-*/*") if path.suffix == ".names"]
        entry.with_name("1.names").write_text("zalvor.Odd\n")
        with socket.socket(socket.AF_UNIX) as listener:
            listener.bind(str(entry.with_name("1")))
            listener.listen()
            client.type("'c'⎕WC'OLEClient'('ClassName' 'zalvor.Odd')")
            listener.accept()[0].close()
            self.assertIn("zalvor.Odd gives no object: RPC_E_SERVER_DIED", client.answer())

    def test_a_program_made_from_a_workspace_serves_too(self):
        saving, client = self.talk(env=self.env), self.talk(env=self.env)
        saving("'T'⎕WC'OLEServer' ⋄ T.V←3 ⋄ {}2 ⎕NQ'.' 800 'calc' 'OutOfProcessServer' 0")
        saving.process.kill()
        saving.process.wait()
        self.assertEqual(client("'c'⎕WC'OLEClient'('ClassName' 'zalvor.T') ⋄ c.V"), "3")

    def run_program(self, *words):
        done = subprocess.run(words, env={**os.environ, **self.env}, capture_output=True, encoding="utf-8", timeout=PATIENCE)
        self.assertEqual(done.returncode, 0, done.stderr)
        return done.stdout

    def test_python(self):
        self.assertEqual(self.run_program(sys.executable, "-c", textwrap.dedent(PYTHON), LIBRARY), "12 True\n")

    def test_cpp(self):
        self.server("S.⎕FR←1287 ⋄ S.(Price Count)←0 ⋄ S.⎕FX'Decimals' 'Price Count←(¯47÷10)(3e9÷1e9)' ⋄ S.Decimals")
        answer = "7.5 né\nDOMAIN ERROR: Divide by zero (Half[1])\n1 3\nPrice gives a VT_DECIMAL that is no VT_I4\n"
        for text, answer in (CPP, answer), (THREADS, "800\n"):
            source, program = self.folder / "client.cpp", self.folder / "client"
            source.write_text(textwrap.dedent(text), encoding="utf-8")
            subprocess.run(["c++", "-std=c++20", "-Wall", "-Wextra", "-Werror", "-I", TOP / "include", source, "-o",
                            program, LIBRARY, f"-Wl,-rpath,{LIBRARY.parent}", "-pthread"], check=True)
            self.assertEqual(self.run_program(program), answer)

    def test_events_from_a_thread_of_the_component(self):
        """They wake the prompt; and the component may wait for that thread while it is being called."""
        folder = self.folder / "zalvor/components"
        folder.mkdir(parents=True)
        (folder / "acme.tlb").write_text(f"{{library: '{LIBRARY.parent}/libcounter.so', classes: [{{name: 'acme.Counter'}}]}}")
        talk = self.talk(env=self.env)
        talk("'c'⎕WC'OLEClient'('ClassName' 'acme.Counter') ⋄ c.onChanged←'heard' ⋄ seen←⍬")
        talk("{}⎕FX'heard m' 'seen,←3⊃m' '→(300≠≢seen)/0' '⎕←''all'' (seen≡⍳300)' 'seen←⍬'")
        for waits in "01":
            talk.type(f"c.CountAside 300 {waits}")
            while "all" not in (line := talk.line()):
                pass
            self.assertIn("1", line)
        for _ in range(20):
            talk("c.CountAside 300 0 ⋄ 'c'⎕WC'OLEClient'('ClassName' 'acme.Counter') ⋄ c.onChanged←'heard'")
        self.assertEqual(talk("2+2"), "4")  # though objects went while their threads raised events
        talk.begin("c.AskAside 5")
        self.assertIn("INTERRUPT", talk.interrupt())

    def test_the_component_of_the_reference(self):
        """It is in C. The others describe some members wrongly: these alone are lost, and called as `find` knows them."""
        page = (TOP / "docs/reference/components.md").read_text(encoding="utf-8")
        source = page.split("```c\n")[1].split("```")[0]
        folder = self.folder / "zalvor/components"
        folder.mkdir(parents=True, exist_ok=True)
        right = "acme.Thermometer"
        variants = {
            right: ([], ""),
            "acme.Types": ([("id: 1,", ""), ("['by', 'VT_R8']", "['by', 'VT_R9']")], "Warm: no such type: VT_R9; Celsius has no id"),
            "acme.Fields": ([("id: 2", "id: 1e10"), ("how: 'get'", "how: 'got'")], "Warm: wrong id; Degrees: wrong how"),
            "acme.Ids": ([("id: 2", "id: 3")], "Degrees has the id of Warm"),
            "acme.Twice": ([("'Degrees', id: 3, how: 'get'", "'Warm', id: 2")], "Warm is described twice"),
            "acme.Torn": ([("'Warm', id: 2,", "'Warm', id: 2")], "Warm: JSON import: invalid character at offset 124"),
            "acme.Silent": ([('return "{ interfaces', 'return NULL; return "{ interfaces')], "it describes no members"),
        }
        talk = self.talk(env=self.env)
        for name, (changes, fault) in variants.items():
            text = source.replace(right, name)
            for old, new in changes:
                self.assertIn(old, text)
                text = text.replace(old, new)
            (folder / f"{name}.c").write_text(text, encoding="utf-8")
            subprocess.run(["cc", "-std=c11", "-Wall", "-Wextra", "-Werror", "-shared", "-fPIC", "-I", TOP / "include",
                            folder / f"{name}.c", "-o", folder / f"{name}.so"], check=True)
            (folder / f"{name}.tlb").write_text(f"{{library: '{name}.so', classes: [{{name: '{name}'}}]}}")
            with self.subTest(name):
                make = f"'t'⎕WC'OLEClient'('ClassName' '{name}') ⋄ "
                self.assertEqual(talk(make + "2⊃t.LastError"), fault)
                self.assertEqual(talk("t.Warm 0.5"), "0.5")
        self.assertEqual(talk(f"'t'⎕WC'OLEClient'('ClassName' '{right}') ⋄ t.Celsius←20 ⋄ t.Warm 0.5 3 ⋄ t.Degrees[t.kelvin]"),
                         "21.5\n294.65")

    def test_an_interrupt_stops_only_this_call(self):
        """The server would never answer again."""
        first, second = self.client(), self.client()
        self.server("{}S.⎕FX'Loop' '→1'")
        self.server.begin("{}{⎕DL .01}⍣{S.V=5}0 ⋄ 'whole'")
        for _ in range(3):
            first.begin("c.Loop")
            self.assertIn("INTERRUPT", first.interrupt())
            self.assertEqual(second("≢c.V"), "1")
        second("c.V←5")
        self.assertEqual(self.server.answer(), "whole")

    def test_a_user_who_interrupts_means_the_line_behind_a_served_call_too(self):
        client = self.client()
        self.server("{}S.⎕FX'Stay' '⎕←''stays''' '{}⎕DL 600'")
        self.server.begin("⎕DL 600")
        client.type("c.Stay")
        self.assertEqual(self.server.line(), "stays")
        self.assertIn("INTERRUPT", self.server.interrupt())
        self.assertEqual(self.server("2+2"), "4")

    def test_an_interrupt_of_the_users_line_spares_the_calls_of_others(self):
        client = self.client()
        self.server("{}S.⎕FX'r←Twice n' 'r←n+n'")
        client.type("+/{0 1000::1 ⋄ 0⊣c.Twice ⍵}¨⍳20000")
        for _ in range(60):
            self.server.type("⎕←'begun' ⋄ ⎕DL 600")
            self.assertEqual(self.server.line(), "begun")
            time.sleep(0.01)  # a call is being served, more often than not
            self.assertIn("INTERRUPT", self.server.interrupt())
        self.assertEqual(client.answer(), "0")

    def test_nobody_hangs_on_a_server_that_does_not_read(self):
        client = self.client()
        self.server("{}S.⎕FX'r←Make n' 'r←⎕NS ⍬'")
        client("refs←{c.Make ⍵}¨⍳3000 ⋄ long←⍕¨⍳300000")
        self.server.type("⎕←'begun' ⋄ {}{⍵}¨⍳1E9")
        self.assertEqual(self.server.line(), "begun")
        self.assertEqual(client("⎕EX'refs' ⋄ 2+2"), "4")
        client.type("⎕←'begun' ⋄ c.Echo⊂long")
        self.assertEqual(client.line(), "begun")
        self.assertIn("INTERRUPT", client.interrupt())
        self.assertIn("INTERRUPT", self.server.interrupt())
        self.assertEqual(client("long≡c.Echo⊂long"), "1")

    def test_no_trap_keeps_an_abandoned_call_alive(self):
        client = self.client()
        self.server("{}S.⎕FX'r←Stubborn' 'r←{1000::∇0⊣⎕←''trapped'' ⋄ _←{⍵:⎕←''begun'' ⋄ 0}⍵ ⋄ ⎕DL 600}1'")
        client.type("c.Stubborn")
        while self.server.line() != "begun":
            pass
        client.process.kill()
        self.assertEqual(self.server.line(), "trapped")
        self.assertEqual(self.server("S.V"), "7")
        self.server.begin("{1000::'later' ⋄ ⎕DL ⍵}600")
        self.assertEqual(self.server.interrupt(), "later")

    def test_a_session_whose_command_calls_it_serves_the_call(self):
        (self.folder / "ask").write_text("'c'⎕WC'OLEClient'('ClassName' 'zalvor.S')\n⎕←c.Add 5\n")
        command = f"{PROGRAM} -q <ask"
        self.server("{}⎕FX'Show line' '⎕SH line'")
        self.assertEqual(self.server(f"⎕SH'{command}'"), "12")
        self.assertEqual(self.server(f"⊃⎕SH'echo first; {command}'"), "first")
        self.assertEqual(self.server(f"⎕TSYNC{{⎕SH'{command}'}}&0"), "22")
        self.assertEqual(self.server(f"⎕TSYNC Show&'{command}'"), "27")
        self.assertEqual(self.server(f"⎕TSYNC Show&'{command} >told' ⋄ ⎕SH'cat told'"), "32")  # it ends after its output
        self.assertEqual(self.server(f")SH {command}"), "37")
        self.server.begin("⎕TSYNC{⎕SH'sleep 600'}&0")
        self.assertIn("INTERRUPT", self.server.interrupt())
        self.server("t←{⎕SH'echo $$ >it; mv it own; exec sleep 600'}&0 ⋄ {⎕NEXISTS'own':⍬ ⋄ _←⎕DL 0.01 ⋄ ∇⍵}⍬ ⋄ ⎕TKILL t")
        self.assertEqual(self.server("⎕SH'kill -0 `cat own` 2>/dev/null && echo lives on; echo end'"), "end")

    def test_calls_within_calls_that_are_abandoned_take_one_thread(self):
        client = self.client()
        self.server("{}S.⎕FX'Deep(o n)' ':If n=0 ⋄ ⎕←''deepest'' ⋄ {}⎕DL 600 ⋄ :Else ⋄ o.Back n ⋄ :EndIf'")
        client("n←⎕NS'' ⋄ {}n.⎕FX'Back k' '#.c.Deep #.n(k-1)'")
        client.type("c.Deep n 30")
        while self.server.line() != "deepest":
            pass
        client.process.kill()
        self.assertEqual(self.server("2+2"), "4")
        self.assertLess(len(os.listdir(f"/proc/{self.server.process.pid}/task")), 10)

    def test_an_interrupt_ends_all_calls_that_wait(self):
        """Also where the server would go on after an error."""
        client = self.client()
        self.server("{}S.⎕FX'r←Patient o' ':Trap 0' 'r←o.Twice 21' ':Else' 'r←V←8' ':EndTrap'")
        client("n←⎕NS'' ⋄ {}n.⎕FX'r←Twice n' '{}⎕DL 600' 'r←n' ⋄ {}n.⎕FX'r←Back n' 'r←##.c.Patient ##.n'")
        for line in "#.c.Patient #.n", "#.n.Back 0":
            for pause in range(0, 1000, 20):  # in microseconds: it comes at each step of the way there and back
                client.type(f"⎕←'begun' ⋄ {line}")
                self.assertEqual(client.line(), "begun")
                time.sleep(pause / 1e6)
                self.assertIn("INTERRUPT", client.interrupt())
                self.assertEqual(self.server("S.V"), "7")
                client(")RESET")

    def test_an_interrupt_ends_what_runs_further_in(self):
        """first calls the server, this calls second, and second the server again. Who has died wants nothing more."""
        first, second = self.client(), self.client()
        self.server("{}S.⎕FX'Keep o' 'kept←o' ⋄ {}S.⎕FX'Relay' 'kept.Work' ⋄ {}S.⎕FX'Stay' '⎕←''stays''' '{}⎕DL 600'")
        second("n←⎕NS'' ⋄ {}n.⎕FX'Work' '#.c.Stay' ⋄ c.Keep n")

        def begin(talk, line):
            talk.type(line)
            while self.server.line() != "stays":
                pass

        begin(first, "c.Relay")
        self.assertIn("INTERRUPT", first.interrupt())
        self.assertEqual((self.server("S.V"), second("c.V")), ("7", "7"))
        for _ in range(20):
            begin(self.server, "{0::⎕DL 600 ⋄ S.kept.Work}0")
            second.process.send_signal(signal.SIGINT)  # his user has enough, too
            self.assertIn("INTERRUPT", self.server.interrupt())
            self.assertEqual(second("c.V"), "7")
        for _ in range(5):
            dying = self.client()
            begin(dying, "c.Stay")
            dying.process.kill()
            self.assertEqual(self.server("S.V"), "7")

    def test_nonsense_ends_only_its_own_link(self):
        client = self.client()
        [entry] = [path for path in self.folder.glob("zalvor-objects-*/*") if not path.suffix]
        noise = random.Random(1)
        for _ in range(500):
            with socket.socket(socket.AF_UNIX) as stream:
                stream.connect(str(entry))
                frame = struct.pack("<BIIiII", noise.randrange(10), 1, noise.randrange(3), noise.randrange(-5, 5), 1,
                                    noise.randrange(4)) + noise.randbytes(noise.randrange(60))
                try:
                    stream.sendall(struct.pack("<I", len(frame)) + frame if noise.random() < 0.9 else frame)
                except OSError:
                    pass
        self.assertEqual(client("c.V"), "7")
        self.assertEqual(self.server("S.V"), "7")

    def test_a_server_that_answers_nonsense_ends_only_its_own_link(self):
        client = self.client()
        [entry] = [path for path in self.folder.glob("zalvor-objects-*/*") if not path.suffix]
        entry.with_name("1.names").write_text("zalvor.Odd\n")
        text = struct.pack("<HQ", 8, 4000) + b"x" * 4000
        number, new_object = struct.pack("<Hqq", 3, 1, 0), struct.pack("<HBI", 9, 1, 0)
        lent_text = struct.pack("<H", 0x4008) + text  # in a place that is gone when the client reads it
        answers = {1: [new_object, text, text], 2: [lent_text, text, text, text, number, number, number], 3: [number]}
        with socket.socket(socket.AF_UNIX) as listener:
            listener.bind(str(entry.with_name("1")))
            listener.listen()
            client.type("'o'⎕WC'OLEClient'('ClassName' 'zalvor.Odd') ⋄ ≢o.Call 1")
            with listener.accept()[0] as stream:
                operation = None
                while operation != 2:
                    question = stream.recv(struct.unpack("<I", stream.recv(4))[0], socket.MSG_WAITALL)
                    operation, request = struct.unpack("<BI", question[:5])
                    values = answers.get(operation, [])
                    answer = struct.pack("<BIIiII", 0, request, 0, 0 if values else -1, 0, len(values)) + b"".join(values)
                    stream.sendall(struct.pack("<I", len(answer)) + answer)
        self.assertIn("RPC_E_SERVER_DIED", client.answer())
        self.assertEqual(client("c.V"), "7")


if __name__ == "__main__":
    import unittest
    unittest.main()
