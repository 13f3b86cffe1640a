"""HTMLRenderer with the real engine on a real desktop: pages, scripts, requests and WebSockets, and who can reach them."""
import http.server
import os
import pathlib
import resource
import shutil
import signal
import socket
import ssl
import subprocess
import threading
import unittest

import harness
from desktop import DesktopTest, until
from harness import DOTNET, ENGINE

# A page speaks by say(text). Each thing that is told ends one wait, so the test goes on step by step. It may be told at
# a prompt, before the wait has begun.
SERVER = """
heard←0
_←⎕FX'Tell what' '⎕←''told '',what ⋄ heard+←1 ⋄ ⎕NQ top 1001'
_←⎕FX'Await' ':While heard=0 ⋄ _←⎕DQ top ⋄ :EndWhile ⋄ heard-←1'
_←⎕FX'Heard m' 'Tell 1↓m'
_←⎕FX'm←Serve m;path' 'path←1↓⊃⌽''/''(=⊂⊢)8⊃m' ':Select path' \
 ':Case ''say'' ⋄ m[4]←1 ⋄ Tell ''UTF-8''⎕UCS ⎕UCS 10⊃m' \
 ':Case ''app'' ⋄ m[4 10]←1 page' \
 ':Case ''echo'' ⋄ m[4 5 6 7 9 10]←1 418 ''Tea'' ''text/plain'' ''X-From: APL''(⍕(11⊃m)(8⊃m)(≢10⊃m)''⍳'')' \
 ':Case ''headers'' ⋄ m[4 10]←1(9⊃m)' \
 ':Case ''bytes'' ⋄ m[4 10]←1(0 200 ¯1)' \
 ':Case ''moved'' ⋄ m[4 5 9]←1 302 ''location: http://zalvor/echo''' \
 ':Case ''refused'' ⋄ m←0' \
 ':EndSelect'
page←'<meta charset=utf-8><script>say=t=>fetch("/say",{method:"POST",body:t});onerror=say;'
page,←'onunhandledrejection=e=>say(e.reason)</script>'
bound←'Event'('HTTPRequest' 'Serve')(1001 1)
"""

# It tries all ways to the callbacks, also by the alias that it has got as the referrer, and then goes to "done".
STRANGER = """<!doctype html><body><script>
const ask=`url=>Promise.allSettled([fetch(url,{mode:"no-cors"}),fetch(url,{mode:"no-cors",method:"POST"}),
    new Promise(end=>new WebSocket("ws"+url.slice(4)).onerror=end)]).then(_=>0)`, home="http://zalvor/intruder";
const boxed=document.body.appendChild(document.createElement("iframe"));
boxed.sandbox="allow-scripts";
boxed.srcdoc=`<script>(${ask})("${home}").then(_=>parent.postMessage(0,"*"))<\\/script>`;
const worker=new SharedWorker(`data:text/javascript,onconnect=e=>(${ask})("${document.referrer}intruder")
    .then(_=>e.ports[0].postMessage(0))`);
Promise.all([eval(ask)(home),eval(ask)(document.referrer+"intruder"),new Promise(end=>onmessage=end),
    new Promise(end=>worker.port.onmessage=end)]).then(_=>fetch("http://zalvor/open/say",{method:"POST",body:"done"}))
</script>"""


class Network(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        secure = isinstance(self.connection, ssl.SSLSocket)
        self.send_response(200)
        self.send_header("Access-Control-Allow-Origin", "*")
        self.end_headers()
        if self.path == "/stranger":
            return self.wfile.write(STRANGER.encode())
        self.wfile.write(f"network {self.connection.getpeercert()['subject'][-1][0][1] if secure else self.path}".encode())

    def log_message(self, *_):
        pass


def engine_processes(session):
    """All that descend from it."""
    found = [session.pid]
    for pid in found:
        for task in pathlib.Path(f"/proc/{pid}/task").glob("*"):
            try:
                found += map(int, (task / "children").read_text().split())
            except OSError:
                pass
    return found[1:]


def is_running(pid):
    try:
        return pathlib.Path(f"/proc/{pid}/stat").read_text().rpartition(")")[2].split()[0] != "Z"
    except OSError:
        return False


@unittest.skipUnless(ENGINE.exists(), "built without the browser engine")
class BrowserTest(DesktopTest):
    def begin(self, *lines, env=None, switches=()):
        self.session = self.start("DEFAULT_PW=9999", *switches,
                                  env={**self.desktop.env, "HOME": str(self.folder), **(env or {})})
        self.say(SERVER, *lines)

    def value(self, expression):
        self.say(f"'is ',{expression}")
        return " ".join(self.expect(self.session, "is").split()[1:])

    def told(self):
        self.say("Await")
        return " ".join(self.expect(self.session, "told").split()[1:])

    def run_js(self, script):
        self.say("_←h.ExecuteJavaScript'" + script.replace("'", "''") + "'")

    def js(self, expression):
        self.run_js(f"(async()=>say(await({expression})))()")
        return self.told()

    def serve(self, tls=None):
        """The port of a real server."""
        server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Network)
        if tls:
            server.socket = tls.wrap_socket(server.socket, server_side=True, do_handshake_on_connect=False)
        server.handle_error = lambda *_: None  # the engine drops a connection while it asks for a certificate
        threading.Thread(target=server.serve_forever, daemon=True).start()
        self.addCleanup(server.server_close)
        self.addCleanup(server.shutdown)
        return server.server_port

    def look(self, name):
        if folder := os.environ.get("SCREENSHOTS"):
            self.desktop.screenshot(f"{folder}/{name}.png")

    def test_the_help_pages_find_words(self):
        page = pathlib.Path(harness.PROGRAM).with_name("help") / "index.html"
        self.begin(f"_←'h'⎕WC'HTMLRenderer'('URL' 'file://{page}')")
        until(lambda: self.value("h.Caption") == "Reference", "the page")
        for question, heading in {"How do I sort by 2 columns?": "How do I sort a table by two columns",
                                  "median": "What are the median", "⍉": "⍉ transpose", "sleeping": "How do I wait",
                                  "DOMAIN ERROR": "DOMAIN ERROR", "qwertz": "Nothing has these words"}.items():
            self.run_js(f"field.value='{question}';field.dispatchEvent(new Event('input'));"
                        "document.title=answers.querySelector('a').textContent")
            until(lambda: self.value("h.Caption").startswith(heading), heading)

    def test_a_page_for_which_too_many_files_are_open_comes_when_they_are_closed(self):
        self.session = self.start(env={**self.desktop.env, "HOME": str(self.folder)},
                                  preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_NOFILE, (128, 128)))
        self.say("t←{('t',⍕⍵)⎕NCREATE 0}¨⍳40 ⋄ 'h'⎕WC'HTMLRenderer'")
        self.expect(self.session, "LIMIT ERROR: The browser engine needs more")
        self.say("⎕NUNTIE t ⋄ 'h'⎕WC'HTMLRenderer' ⋄ 'made',⎕NC'h'")
        self.expect(self.session, "made 9")

    def test_requests_are_answered_from_apl(self):
        self.begin("top←'h'⎕WC'HTMLRenderer'(page,'<title>Ünï ⍴</title><!--',3E6⍴'x')bound")
        self.assertEqual(self.js("document.title"), "Ünï ⍴")
        self.assertEqual(self.value("h.Caption"), "Ünï ⍴")
        for expression, answer in {
            'fetch("a/echo",{method:"PUT",body:"é".repeat(1e6)}).then(async r=>'
            '[r.status,r.statusText,r.headers.get("x-from"),r.headers.get("content-type"),await r.text()].join(" "))':
                "418 Tea APL text/plain PUT http://zalvor/a/echo 2000000 ⍳",
            'fetch("http://zalvor/echo",{method:"POST",body:"abc"}).then(r=>r.text())': "POST http://zalvor/echo 3 ⍳",
            'fetch("moved").then(r=>r.text())': "GET http://zalvor/echo 0 ⍳",
            'fetch("bytes").then(r=>r.arrayBuffer()).then(b=>new Uint8Array(b).join())': "0,200,255",
            'fetch("headers").then(r=>r.text()).then(t=>t.match(/(Host|Referer).*/g).join())':
                "Host: zalvor,Referer: http://zalvor/",
            'Promise.all(["other","refused"].map(p=>fetch(p).then(r=>r.status)))': "404,404",
        }.items():
            self.assertEqual(self.js(expression), answer)

    def test_patterns_choose_between_apl_and_the_network(self):
        site = f"http://127.0.0.1:{self.serve()}"
        self.begin(f"rules←3 2⍴'*/n?t/*' 0 '{site}/*' 1 'https://shop.test/*' 2",
                   f"top←'h'⎕WC'HTMLRenderer'('URL' '{site}/app')('InterceptedURLs'rules)bound")
        self.assertEqual(self.js('fetch("/echo").then(r=>r.text())'), f"GET {site}/echo 0 ⍳")
        self.assertEqual(self.js('fetch("/net/echo").then(r=>r.text())'), "network /net/echo")
        self.say("h.URL←'https://shop.test/app'")
        self.assertEqual(self.js('fetch("echo").then(r=>r.text())'), "GET https://shop.test/echo 0 ⍳")
        self.say("h.HTML←page,'<p>saved' ⋄ _←0 ⎕SAVE'kept' ⋄ ⎕LOAD'kept'")
        self.assertEqual(self.js("document.body.innerText"), "saved")

    def test_websockets_while_every_pocket_moves(self):
        self.begin("_←⎕FX'r←Upgrade m' 'r←~''no''≡¯2↑4⊃m ⋄ →r↓0 ⋄ id←3⊃m ⋄ _←h.WebSocketSend id(4⊃m)'",
                   "top←'h'⎕WC'HTMLRenderer'page bound",
                   "h ⎕WS'Event'('WebSocketUpgrade' 'Upgrade')('WebSocketReceive' 'Heard')(843 'Heard')",
                   env={"ZALVOR_STRESS": "1"})
        self.assertEqual(self.js('new Promise(end=>new WebSocket("ws://zalvor/no").onerror=()=>end("refused"))'), "refused")
        opening = ('s=new WebSocket("ws://zalvor/chat","talk");s.binaryType="arraybuffer";'
                   's.onmessage=m=>say(s.protocol+" "+(m.data.length?m.data:new Uint8Array(m.data)))')
        self.run_js(opening)
        self.assertEqual(self.told(), "talk ws://zalvor/chat")
        name = self.value("id")
        self.run_js('s.send("⍳3")')
        self.assertEqual(self.told(), f"WebSocketReceive {name} ⍳3 1 1")
        self.run_js("s.send(new Uint8Array([1,255]))")
        self.assertEqual(self.told(), f"WebSocketReceive {name} 1 ¯1 1 2")
        self.say("_←h.WebSocketSend id(1 2)0 ⋄ _←h.WebSocketSend id(,255)")
        self.assertEqual(self.told(), "talk 1,2,255")
        self.run_js('s.close(4001,"naïve")')
        self.assertEqual(self.told(), f"843 {name} 4001 naïve")
        self.say("h ⎕WS'Event' 843 0")
        self.run_js(opening + ';s.onclose=e=>say(e.code+" "+e.reason)')
        self.told()
        self.say("_←h.WebSocketClose id 4002 'enough'")
        self.assertEqual(self.told(), "4002 enough")

    def test_a_callback_chooses_the_certificate(self):
        subprocess.run('''mkdir -p .pki/nssdb && certutil -N -d sql:.pki/nssdb --empty-password && for who in Ann Bob; do
            openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /C=DK/CN=$who -set_serial 258 \\
                -keyout $who.key -out $who.pem && openssl pkcs12 -export -in $who.pem -inkey $who.key -passout pass: >p12 &&
            pk12util -i p12 -d sql:.pki/nssdb -W '' && cat $who.pem >>all.pem; done''',
                       shell=True, cwd=self.folder, check=True, capture_output=True)
        tls = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH, cafile=self.folder / "all.pem")
        tls.load_cert_chain(self.folder / "Ann.pem", self.folder / "Ann.key")
        tls.verify_mode = ssl.CERT_REQUIRED
        self.begin("_←⎕FX'm←Choose m' 'm[3]←¯1+(all←⊃⌽m).Subject.CommonName⍳⊂who ⋄ asked←m[4 5]'",
                   "top←'h'⎕WC'HTMLRenderer'page bound ⋄ h.onSelectCertificate←'Choose'",
                   switches=("-cef", "--ignore-certificate-errors"), env={"ZALVOR_STRESS": "1"})
        for who in ("Ann", "Bob"):
            port = self.serve(tls)
            self.say(f"who←'{who}'")
            self.assertEqual(self.js(f'fetch("https://127.0.0.1:{port}/").then(r=>r.text())'), f"network {who}")
        self.assertEqual(self.value("asked,(⊃all).(serialNumber,Issuer.CountryName,⊃DER)"), f"127.0.0.1 {port} 1 2 DK 48")

    def test_a_request_waits_for_another_form_and_outlives_a_failed_callback(self):
        self.begin("'f'⎕WC'Form' ⋄ h←⍎'f.h'⎕WC'HTMLRenderer'page('AsChild' 1)bound ⋄ top←f ⋄ f.Event←1001 1")
        self.js("0")
        # The script and the wait stand in one line: at a prompt between them the request would be served too early.
        self.say("_←⎕FX'Look m' ':If h.Caption≡''asked'' ⋄ ⎕EX''g'' ⋄ :EndIf' ⋄ 'g'⎕WC'Form'",
                 """_←h.ExecuteJavaScript'say("held back");setTimeout(()=>document.title="asked",200)' ⋄ """
                 "'g.t'⎕WC'Timer' 20('Event' 'Timer' 'Look') ⋄ _←⎕DQ'g' ⋄ 'is over'")
        self.assertEqual(self.expect(self.session, ("is", "told")), "is over")
        self.assertEqual(self.told(), "held back")
        self.say("_←⎕FX'Fail m' 'h.onHTTPRequest←''Serve'' ⋄ ÷0' ⋄ h.onHTTPRequest←'Fail'",
                 """_←h.ExecuteJavaScript'fetch("x").then(r=>say(r.status))' ⋄ Await""", ")RESET")
        self.assertEqual(self.told(), "404")

    def test_another_process_cannot_reach_the_callbacks(self):
        self.begin("top←'h'⎕WC'HTMLRenderer'page bound", "h.onWebSocketUpgrade←'Heard'")
        host = self.js("location.host")  # all that a page could give away
        requests = [f"POST /say HTTP/1.1\r\nHost: {host}\r\nContent-Length: 8\r\n\r\nintruder",
                    f"GET / HTTP/1.1\r\nHost: {host}\r\n\r\n",
                    f"GET / HTTP/1.1\r\nHost: {host}\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                    "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\nSec-WebSocket-Version: 13\r\n\r\n"]
        for request in requests:
            with socket.create_connection(("127.0.0.1", int(host.split(":")[1])), timeout=harness.PATIENCE) as intruder:
                try:
                    intruder.sendall(request.encode())
                    self.assertEqual(intruder.recv(100), b"")
                except ConnectionError:
                    pass
        self.assertEqual(self.js('"the page"'), "the page")

    def test_a_strange_page_cannot_reach_the_callbacks(self):
        site = f"http://127.0.0.1:{self.serve()}"
        self.begin("_←⎕FX'm←Watch m' ':If ∨/''intruder''⍷8⊃m ⋄ Tell 8⊃m ⋄ :EndIf' 'm←Serve m'",
                   "top←'h'⎕WC'HTMLRenderer'page bound('InterceptedURLs'(1 2⍴'*/open/*' 1))",
                   "h.(onHTTPRequest onWebSocketUpgrade)←'Watch' 'Heard'")
        self.run_js(f'document.documentElement.innerHTML="<iframe src={site}/stranger>"')
        self.assertEqual(self.told(), "done")
        self.run_js(f'location="{site}/stranger"')
        self.assertEqual(self.told(), "done")
        (self.folder / "own.html").write_text("<p>a file")
        for named in (f"{site}/named", self.folder / "own.html"):
            self.say(f"h.URL←'{named}'")
            self.run_js('fetch("http://zalvor/say",{mode:"no-cors",method:"POST",body:"trusted"})')
            self.assertEqual(self.told(), "trusted")
            self.run_js('new WebSocket("ws://zalvor/")')
            self.assertRegex(self.told(), "^WebSocketUpgrade")

    def test_a_child_gets_keys_and_clicks_and_leaves_the_form_its_own(self):
        self.begin("'f'⎕WC'Form' 'Host'(50 50)(300 500)('Coord' 'Pixel')",
                   "'f.e'⎕WC'Edit' ''(5 5)(25 200)('Event'('GotFocus' 'LostFocus')'Heard')",
                   "'f.b'⎕WC'Button' 'Go'(5 220)(25 80)('Accelerator' 71 2)('Event' 'Select' 'Heard')",
                   "page,←'<body style=margin:0><input onchange=say(value) size=40 '",
                   "page,←'onmousedown=say(innerHeight);window.onresize=function(){say(innerWidth)}>'",
                   "page,←'<p tabindex=-1 onfocus=say(textContent) onkeydown=say(event.key)>game'",
                   "'f.h'⎕WC'HTMLRenderer'page(40 0)(260 500)('AsChild' 1)bound",
                   "_←⎕FX'Tell what' 'f.Caption←1↓∊'' '',¨⍕¨⊆what'")
        form = self.served_form("Host", "_←⎕DQ f")

        def told(what, prodding=lambda: None):  # by its title; what the engine gets before its first picture is lost
            until(lambda: prodding() or self.desktop.do("getwindowname", form) == what, what)
        self.addCleanup(self.desktop.run, "setxkbmap", "us")
        self.desktop.run("setxkbmap", "es")
        told("game", lambda: self.desktop.click(form, 15, 85))
        self.desktop.keys("dead_acute", "a")
        told("a")
        self.desktop.run("setxkbmap", "us")
        told("260", lambda: self.desktop.click(form, 50, 50))
        self.desktop.type("Hi, there!")
        self.desktop.keys("Return")
        told("Hi, there!")
        self.look("child")
        self.desktop.keys("ctrl+g")
        told("Select")
        self.desktop.keys("Tab")
        told("GotFocus f.h")
        self.desktop.keys("shift+Tab")
        told("LostFocus f.h")
        self.desktop.keys("shift+Tab", "ctrl+a", "x", "Return")
        told("x")
        self.desktop.do("windowsize", form, 250, 300)
        told("250")

    @unittest.skipUnless(DOTNET.exists(), "built without .NET")
    def test_input_keeps_its_order_whatever_apl_does(self):
        """Pages and controls of .NET get their clicks by other ways than our own fields."""
        doings = "⍋?1E7⍴0", "{⍵}¨⍳3E6", "⎕DL 1"
        fields = {"own": 20, "page": 60, "net": 100, "other": 140}
        place = {name: f"('Posn' {top} 20)('Size' 30 200)" for name, top in fields.items()}
        self.begin("⎕USING←'System.Windows.Forms,System.Windows.Forms.dll'",
                   "'f'⎕WC'Form' 'Order'('Coord' 'Pixel')('Size' 250 300)", f"'f.own'⎕WC'Edit'{place['own']}",
                   f"'f.net'⎕WC'NetControl' 'TextBox'{place['net']} ⋄ 'f.other'⎕WC'NetControl' 'TextBox'{place['other']}",
                   "page,←'<body style=margin:0><input oninput=document.title=value onwheel=document.title=value+=1 style=width:190px;height:20px>'",
                   f"'f.page'⎕WC'HTMLRenderer'page{place['page']}('AsChild' 1)",
                   "Do←{'!'≡⊃3⊃⍵:{⎕←'busy' ⋄ 1⊣⍎⍵}⊃doing⊢←1⌽doing ⋄ 1} ⋄ f.own.onKeyPress←'Do'",
                   "doing←" + " ".join(f"'{one}'" for one in doings),
                   "Tell←{⎕←'typed',∊',',¨f.own.Text f.page.Caption f.net.Text f.other.Text}",
                   "'f.tell'⎕WC'Button' 'Tell'('Posn' 180 20)('Event' 'Select' 'Tell')")
        form = self.served_form("Order")

        def type_into(name, text, x=120):
            self.desktop.click(form, x, fields[name] + 15)
            self.desktop.type(text)

        def typed():
            self.desktop.click(form, 40, 190)
            return self.expect(self.session, "typed").split(",")[1:]
        until(lambda: type_into("page", "p") or "p" in typed()[1], "the page")
        start = typed()[1]
        for done, _ in enumerate(doings, 1):
            type_into("own", "!")
            self.expect(self.session, "busy")
            for name, text, x in (("page", "a", 140), ("own", "b", 140), ("net", "c", 140), ("other", "d", 140),
                                  ("page", "e", 180), ("net", "f", 180), ("own", "g", 180)):
                type_into(name, text, x)  # at one place it would be a double click
                if text == "a":
                    self.desktop.do("click", 5)  # the wheel
            expected = ["!bg" * done, start + "a1e" * done, "cf" * done, "d" * done]
            told = until(lambda: len((now := typed())[1]) >= len(expected[1]) and now, "the page")  # it takes its time
            self.assertEqual(told, expected)

    def test_methods_popups_and_closing(self):
        self.begin("top←'h'⎕WC'HTMLRenderer'page(20 30)(300 400)('Coord' 'Pixel')('Caption' 'Mine')bound",
                   "Try←{0::⎕EN ⋄ 2 ⎕NQ h ⍺,⍵} ⋄ h.onDoPopup←'Heard'")
        self.assertEqual(self.js('document.title="its own"'), "its own")
        self.assertEqual(self.desktop.size(self.desktop.window("Mine")), (400, 300))
        self.assertEqual(self.value("h.Caption,(≢h.CEFVersion),h.GetZoomLevel"), "Mine 10 0")
        self.say("_←h.SetZoomLevel 2")
        self.assertEqual(self.value("h.GetZoomLevel"), "2")
        self.assertEqual(self.js("new Promise(end=>setInterval(()=>innerWidth<400&&end(devicePixelRatio.toFixed(2)),9))"), "1.44")
        self.assertEqual(self.value("845 Try¨(14⍴0)('a.pdf' '' '' 0 0 5E9)('a.pdf' '' '' ¯1)(,⊂2 2⍴'a')(,⊂'no/a.pdf')"),
                         "5 11 11 4 0")
        self.assertEqual(self.value("847 847 847 839 840 Try¨(,⊂'id')('id'(,256))('id' 'a' 1 3)(,⊂⍳2)(7⍴0)"), "5 11 11 11 5")
        self.assertEqual(self.value("h.PrintToPDF¨('a.pdf' '' '' 127000 254000)(,⊂'b.pdf')"), "1 1")
        self.say("{_←⎕DL 0.02}⍣{∧/⎕NEXISTS'a.pdf' 'b.pdf'}0")
        self.assertEqual(self.value("1"), "1")
        self.assertRegex((self.folder / "a.pdf").read_bytes(), rb"(?s)^%PDF.*MediaBox \[0 0 360 720\]")
        self.run_js('open("/new","","left=10,top=20,width=300,height=200")')
        self.assertEqual(self.told(), "DoPopup http://zalvor/new 20 10 200 300 0 1 0 0 0")
        self.say("_←⎕FX'r←Close m' '⎕EX''h''⊣⎕←''told Close'' ⋄ r←1'", "h.onClose←'Close'")
        self.desktop.keys("alt+F4")
        self.assertEqual(self.told(), "Close")

    def test_a_page_is_printed_before_another_one_comes_or_its_object_goes(self):
        self.begin("_←⎕FX'Bill who;p' '''p''⎕WC''HTMLRenderer''' ':For w :In who' 'p.HTML←w ⋄ _←p.PrintToPDF w' ':EndFor'",
                   "Bill'Ann' 'Bob' ⋄ 'printed'")
        self.expect(self.session, "printed")
        self.assertEqual([subprocess.check_output(["pdftotext", self.folder / name, "-"], text=True).strip()
                          for name in ("Ann", "Bob")], ["Ann", "Bob"])

    def test_a_place_in_a_page_that_shows_is_printed(self):
        (self.folder / "list.html").write_text("<p id=end>All")
        self.begin(f"_←'h'⎕WC'HTMLRenderer' ⋄ _←{{h.URL←'file://{self.folder}/list.html',⍵ ⋄ h.PrintToPDF'list',⍵}}¨'' '#end'",
                   "⎕EX'h' ⋄ 'printed'")
        self.expect(self.session, "printed")
        self.assertTrue((self.folder / "list#end").exists())

    def begin_a_long_page(self, *switches):
        self.begin("'h'⎕WC'HTMLRenderer'('<body onload=document.title=\"here\">',∊20000⍴⊂'<p>a line')", switches=switches)
        until(lambda: self.value("h.Caption") == "here", "the page")

    def test_a_page_whose_process_has_gone_holds_up_no_end(self):
        def ends():
            self.begin_a_long_page()
            innermost = engine_processes(self.session)[-1]
            self.say("_←h.PrintToPDF'long.pdf' ⋄ ⎕DL 0.5")
            self.value("1")
            os.kill(innermost, signal.SIGKILL)
            self.say("⎕OFF")
            return self.session.wait(harness.PATIENCE) == 0
        until(ends, "a session that ends")  # at times the engine itself breaks by that, and the session with it

    def test_a_script_that_ctrl_c_ends_waits_for_no_page(self):
        self.begin_a_long_page("+q")
        self.say("_←{h.PrintToPDF'long',⍕⍵}¨⍳20")
        self.value("1")
        self.session.send_signal(signal.SIGINT)
        self.assertEqual(self.session.wait(harness.PATIENCE), -signal.SIGINT)
        self.assertFalse((self.folder / "long20").exists())

    def test_no_process_is_left_however_the_session_ends(self):
        for end, code in ((lambda: self.say("⎕OFF 7"), 7), (lambda: self.session.kill(), -signal.SIGKILL)):
            self.begin("top←'h'⎕WC'HTMLRenderer'page bound")
            self.js("1")
            engine = engine_processes(self.session)
            self.assertTrue(engine)
            for pid in engine:
                os.kill(pid, signal.SIGINT)  # Ctrl+C at a terminal goes to them too
            self.assertEqual(self.js("2"), "2")
            end()
            self.assertEqual(self.session.wait(harness.PATIENCE), code)
            until(lambda: not any(map(is_running, engine)), "the end of the engine's processes")


class WithoutEngineTest(harness.ProgramTest):
    ASK = "{0::⎕EN,⎕DMX.Message ⋄ 'h'⎕WC ⍵}'HTMLRenderer'\n'f'⎕WC'Form' ⋄ f.Type\n"

    def test_a_build_without_it_says_so(self):
        for name in ("zalvor", "libzalvor.so", "libzalvor-qt.so"):
            shutil.copy(ENGINE.with_name(name), self.folder)
        said = subprocess.run([self.folder / "zalvor", "-q", "DEFAULT_PW=999"], input=self.ASK, encoding="utf-8",
                              capture_output=True).stdout
        self.assertRegex(said, r"(?s)10 The browser engine is not installed.*\bForm\n")

    @unittest.skipUnless(os.geteuid() == 0 and ENGINE.exists(), "only root has no sandbox")
    def test_the_sandbox_is_never_given_up_unasked(self):
        self.assertRegex(self.run_script(self.ASK, env={"QTWEBENGINE_CHROMIUM_FLAGS": ""}), "10 .*sandbox.*\nForm")
