"""TCPSocket with real peers on loopback, friendly ones and others."""
import contextlib
import resource
import socket
import struct
import subprocess

from harness import PATIENCE, TOP, ProgramTest

# Reports each event on a line, and ends with the connection.
REPORTER = """{}⎕FX'Report m' '⎕←(2⊃m),'' '',{0::''error'',⍕⎕EN ⋄ 2=≢⍵:⍬ ⋄ ⍕3⊃⍵}m'
'S'⎕WC'TCPSocket' '127.0.0.1' 0 %s('Event'('TCPRecv' 'TCPError' 'TCPClose')'Report')
⎕←S.LocalPort ⋄ ⎕DQ'S' ⋄ ⎕OFF
"""
WEB_SERVER = f"{{}}2 ⎕FIX'file://{TOP}/examples/web_server.apln' ⋄ WebServer.Serve 0 ⋄ ⎕OFF"


def rest_of(connection):
    return b"".join(iter(lambda: connection.recv(1 << 20), b""))


class Sockets(ProgramTest):
    def serve(self, typed, *settings, **options):
        """A session without a display, and the number with which the first line of its answers ends."""
        session = self.start(*settings, env={"DISPLAY": "", "QT_QPA_PLATFORM": ""}, **options)
        print(typed, file=session.stdin, flush=True)
        return session, int(session.stdout.readline().split()[-1])

    def connect(self, port):
        connection = socket.create_connection(("127.0.0.1", port), timeout=PATIENCE)
        self.addCleanup(connection.close)
        return connection

    def listen(self):
        listener = socket.create_server(("127.0.0.1", 0))
        listener.settimeout(PATIENCE)
        self.addCleanup(listener.close)
        return listener, listener.getsockname()[1]

    def reported(self, style, *pieces, reset=False):
        session, port = self.serve(REPORTER % style)
        with self.connect(port) as peer:
            for piece in pieces:
                peer.sendall(piece) if piece else None
                if piece is None:  # until the server has spoken
                    yield session.stdout.readline().strip()
            if reset:
                peer.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
        yield from (line.strip() for line in session.stdout.read().splitlines())

    def ask_for_primes(self, port):
        curl = ["curl", "--silent", "--noproxy", "*", f"http://127.0.0.1:{port}/primes/12"]
        self.assertEqual(subprocess.run(curl, capture_output=True, timeout=PATIENCE).stdout, b"2 3 5 7 11")

    def test_the_web_server_answers_curl_while_200_clients_stall(self):
        session, port = self.serve(WEB_SERVER)
        clients = [self.connect(port) for _ in range(200)]
        for client in clients:
            client.sendall(b"GET /primes/")
        self.ask_for_primes(port)
        for client in clients:
            client.sendall(b"5 HTTP/1.0\r\n\r\n")
            client.shutdown(socket.SHUT_WR)
        self.assertEqual({rest_of(client).split(b"\r\n")[-1] for client in clients}, {b"2 3 5"})
        self.connect(port).sendall(b"GET /stop HTTP/1.0\r\n\r\n")
        self.assertEqual(session.wait(timeout=PATIENCE), 0)

    def test_when_idle_callers_hold_all_descriptors_others_wait_until_they_leave(self):
        limit = (40, 40)
        session, port = self.serve(WEB_SERVER, preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_NOFILE, limit))
        idle = [self.connect(port) for _ in range(2 * limit[0])]
        self.assertIn("accept() unexpected error", session.stdout.readline())
        for caller in idle:
            caller.close()
        self.ask_for_primes(port)
        self.assertIsNone(session.poll())

    def test_the_web_server_outlives_callers_who_hang_up_at_once(self):
        session, port = self.serve(f"{{}}2 ⎕FIX'file://{TOP}/examples/web_server.apln' ⋄ WebServer.Serve 0 ⋄ ⎕OFF")
        for _ in range(300):
            with self.connect(port) as caller:
                caller.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
                caller.sendall(b"GET /primes/99 HTTP/1.0\r\n\r\n")
        self.connect(port).sendall(b"GET /stop HTTP/1.0\r\n\r\n")
        self.assertEqual(session.communicate(timeout=PATIENCE)[0].strip(), "")

    def test_the_web_server_answers_in_utf_8_and_ends_a_request_without_end(self):
        _, port = self.serve(WEB_SERVER.replace("⋄", "⋄ WebServer.Answer←{'200 OK' 'é日'} ⋄", 1))
        endless, other = self.connect(port), self.connect(port)
        endless.sendall(b"GET /" + b"a" * 20000)
        with contextlib.suppress(ConnectionResetError):
            self.assertEqual(rest_of(endless), b"")
        other.sendall(b"GET / HTTP/1.0\r\n\r\n")
        self.assertEqual(rest_of(other).split(b"\r\n")[1:], [b"Content-Length: 5", b"", "é日".encode()])

    def test_the_web_server_reads_umlauts_and_blanks_in_an_address(self):
        _, port = self.serve(WEB_SERVER.replace("⋄", "⋄ WebServer.Answer←{'200 OK'(⍕⍵)} ⋄", 1))
        connection = self.connect(port)
        connection.sendall(b"GET /Z%C3%BCrich/green%20tea/%FC HTTP/1.0\r\n\r\n")
        self.assertEqual(rest_of(connection).split(b"\r\n")[-1].decode(), " Zürich  green tea  %FC ")

    def test_a_client_sends_all_before_it_closes(self):
        listener, port = self.listen()
        session = self.start()
        print(f"'C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort' {port})\n"
              "C.TCPSend⊂2E7⍴'abc' ⋄ C.TCPSend⊂'end' ⋄ C.TargetState←'Closed' ⋄ ⎕DQ'C'", file=session.stdin, flush=True)
        with listener.accept()[0] as connection:
            self.assertTrue(rest_of(connection) == (b"abc" * 7000000)[:20000000] + b"end")

    def test_a_callback_may_wait_for_the_end_of_its_connection(self):
        listener, port = self.listen()
        session = self.start()
        print("Wait←{⎕←⎕DQ⊃⍵} ⋄ "
              f"'C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort' {port})('Event'('TCPConnect' 'Wait')('TCPClose' 1))\n"
              "⎕DQ'C' ⋄ ⎕OFF", file=session.stdin, flush=True)
        listener.accept()[0].close()
        self.assertEqual(session.stdout.readline().split(), ["C", "TCPClose"])

    def test_a_fast_peer_does_not_fill_the_workspace(self):
        session, port = self.serve("n←0 ⋄ Count←{n+←≢3⊃⍵} ⋄ 'S'⎕WC'TCPSocket' '127.0.0.1' 0('Event' 'TCPRecv' 'Count')\n"
                                   "⎕←S.LocalPort ⋄ {}⎕DL 0.5 ⋄ ⎕DQ'S' ⋄ ⎕←n ⋄ ⎕OFF", "MAXWS=8M")
        with self.connect(port) as peer:
            peer.sendall(bytes(50000000))
        self.assertEqual(session.stdout.read().split(), ["50000000"])

    def test_characters_in_pieces(self):
        first, second, third = (bytes([byte]) for byte in "⍳".encode())
        self.assertEqual(list(self.reported("('Encoding' 'UTF-8')", b"a" + first, None, second, third, None, b"\xFF", None, first)),
                         ["TCPRecv a", "TCPRecv ⍳", "TCPRecv error92", "TCPRecv error92", "TCPClose"])

    def test_arrays_that_are_none(self):
        def header(length):
            return struct.pack(">II", length & 0xFFFFFFFF, length >> 32 << 11 | 0xA4)

        for pieces, reset, events in [
            ([header(8), b"nonsense", header(0)], False, ["TCPRecv error11", "TCPRecv error11", "TCPClose"]),
            ([header(100), b"half"], False, ["TCPClose"]),
            ([header(1 << 50)], False, ["TCPError 12"]),
            ([header(0), None, header(100)], True, ["TCPRecv error11", "TCPError 10054"]),
        ]:
            lines = self.reported("('Style' 'APL')", *pieces, reset=reset)
            self.assertEqual([line for line in lines if line.startswith("TCP")], events)

    def test_the_map_of_the_heap(self):
        listener, port = self.listen()
        session = self.start()
        print(f"2005⌶':localhost::{port}'", file=session.stdin, flush=True)
        with listener.accept()[0] as connection:
            records = rest_of(connection)
        self.assertEqual(records[:4], bytes([5, 0, 1, 1]))
        blocks = list(struct.iter_unpack(">BBqq", records[22:]))
        self.assertEqual([block[2] for block in blocks], [0] + [block[3] + 1 for block in blocks[:-1]])
        self.assertEqual(session.stdout.readline().strip(), "1")
