"""Shared variables between two sessions, and with a partner of another kind that is written from docs/formats.md."""
import os
import socket
import struct
import unittest

from harness import PATIENCE
from talking import TalkingTest

INITIATE, ACK, ADVISE, UNADVISE, REQUEST, DATA, POKE, EXECUTE, ACCESS, STATE, RETRACT = range(1, 12)
POSITIVE, RESPONSE = 1, 0x1000
HEAD = struct.Struct("<BBHHHQ")


class Peer:
    def __init__(self, stream):
        self.stream, self.frames = stream, stream.makefile("rb")

    def send(self, message, item="x", form="", data=b"", flags=0, detail=0):
        self.stream.sendall(HEAD.pack(message, detail, flags, len(item), len(form), len(data)) + (item + form).encode() + data)

    def receive(self):
        """Message, format, bytes and flags; nothing at the end of the conversation."""
        if head := self.frames.read(HEAD.size):
            message, _, flags, item, form, count = HEAD.unpack(head)
            return message, self.frames.read(item + form)[item:].decode(), self.frames.read(count), flags

    def ask(self, *frame, **fields):
        self.send(*frame, **fields)
        return self.receive()

    def close(self):
        self.frames.close()
        self.stream.close()


class WithServer(TalkingTest):
    def setUp(self):
        super().setUp()
        self.entries = self.folder / f"zalvor-partners-{os.geteuid()}"
        self.server = self.talk()
        self.expect(self.server, ("⎕WSID←'shop' ⋄ x←'first' ⋄ 'DDE:'⎕SVO'x'", "1"))

    def call(self):
        stream = socket.socket(socket.AF_UNIX)
        stream.connect(str(next(self.entries.iterdir())))
        peer = Peer(stream)
        self.addCleanup(peer.close)
        return peer

    def greeted(self):
        peer = self.call()
        self.assertEqual(peer.ask(INITIATE, "zalvor", data=b"SHOP")[0], ACK)
        return peer


class TwoSessions(WithServer):
    def setUp(self):
        super().setUp()
        self.client = self.talk()
        self.expect(self.client, ("y←'old' ⋄ 'DDE:Zalvor|SHOP'⎕SVO'y X'", "2"))

    def test_values_and_states(self):
        server, client = self.server, self.client
        self.expect(server, ("⎕SVO'x'", "2"), ("⎕SVS'x'", "1 0 1 0"))
        self.expect(client, ("⎕SVS'y'", "0 1 0 1"), ("y", "first"), ("⎕SVS'y'", "0 0 1 1"))
        self.expect(server, ("⎕SVS'x'", "0 0 1 1"), ("x←(⍳2E5)'⍳'(2 2⍴0.5)", ""))
        self.expect_error(client("y[1]←0"), "attempt to index assign to an array known only to the partner\nNONCE ERROR")
        self.expect(client, ("y≡(⍳2E5)'⍳'(2 2⍴0.5)", "1"), ("y[2]←7 ⋄ ⎕SVS'y'", "1 0 1 0"))
        self.expect(server, ("⎕SVS'x'", "0 1 0 1"), ("2⊃x", "7"))
        self.expect(client, ("⎕SVS'y'", "0 0 1 1"))
        self.expect(server, ("x←⎕NS'' ⋄ x.a←1", ""), ("x←6", ""))
        self.expect(client, ("y+←1", ""))
        self.expect(server, ("x+←1", ""))
        self.expect(client, ("⎕SVR'y'", "2"), ("y,⎕SVO'y'", "8 0"))
        self.expect(server, ("⎕SVO'x'", "1"), ("x", "8"))
        self.expect(client, ("'DDE:Zalvor|shop'⎕SVO↑'x' 'other' 'do ⍎'", "2 1 2"), ("do←'2+2' ⋄ do", "0"))
        self.expect_error(client("'DDE:Zalvor|else'⎕SVO'x'"), "DOMAIN ERROR")
        self.expect(client, ("⎕EX'x'", ""))
        self.expect(server, ("⎕SVO'x'", "1"))

    def test_access_control_loses_and_repeats_nothing(self):
        self.expect(self.server, ("1 0 0 1 ⎕SVC'x'", "1 0 0 1"))
        self.expect(self.client, ("⎕SVC'y'", "0 1 1 0"), ("1 0 0 1 ⎕SVC'y'", "1 1 1 1"), ("y", "first"))
        for writer, name, reader, other in [(self.server, "x", self.client, "y"), (self.client, "y", self.server, "x")]:
            writer.type(f"_←⎕FX'put v' '{name}←v' ⋄ put¨⍳300")
            self.expect(reader, (f"(⍳300)≡{{{other}}}¨⍳300", "1"))
            self.assertEqual(writer.answer(), "")
        self.server.type("_←{#.x←2×x}¨⍳100")
        self.expect(self.client, ("(2×⍳100)≡{#.y←⍵ ⋄ y}¨⍳100", "1"))

    def waits_end(self, ending, error):
        for wait in ["x←2", "x", ":For x :In 3 4 ⋄ :EndFor"]:
            self.expect(self.server, ("1 1 1 1 ⎕SVC'x'", "1 1 1 1"))
            self.server.begin(wait)
            self.expect_error(ending(), error)
            self.client = self.talk()
            self.client("'DDE:Zalvor|shop'⎕SVO'y x'")

    def test_an_interrupt_ends_every_wait(self):
        self.waits_end(self.server.interrupt, "INTERRUPT")

    def test_a_client_that_dies_ends_every_wait(self):
        self.waits_end(lambda: self.client.process.kill() or self.server.answer(), "VALUE ERROR")
        self.assertEqual(len(list(self.entries.iterdir())), 2)  # those of the dead are gone

    def test_a_server_that_goes_ends_the_wait(self):
        for ending in ["⎕SVR'x'", ")CLEAR"]:
            self.server("'DDE:'⎕SVO'x'")
            self.expect(self.client, ("'DDE:Zalvor|shop'⎕SVO'y x'", "2"), ("y", "first"), ("0 0 1 0 ⎕SVC'y'", "0 0 1 0"))
            self.client.begin("y")
            self.server(ending)
            self.expect_error(self.client.answer(), "VALUE ERROR")
            self.expect(self.client, ("⎕SVO'y'", "1"), ("y", "first"))

    def test_a_change_is_an_event(self):
        self.server("⎕FX'r←Changed m' 'r←0' '→(0 1 0 1≢⎕SVS''x'')/0' '⎕←x' '⎕NQ''.'' 1001'")
        self.server.begin("'.'⎕WS('Event' 'DDE' 'Changed')('Event' 1001 1) ⋄ _←⎕DQ'.'")
        self.client("y←'news'")
        self.assertEqual(self.server.answer(), "news")


def records(*pairs):
    return b"".join(struct.pack("<2H", kind, len(data)) + data for kind, data in pairs)


def xltable(rows, columns, *pairs):
    return records((16, struct.pack("<2H", rows, columns)), *pairs)


def wk3(rows, columns, *pairs):
    return records((0, struct.pack("<2H4xHxB4x2B8x", 0x1000, 4, rows - 1, columns - 1, 1, 2)), *pairs, (1, b""))


def at(row, column):
    return struct.pack("<HxB", row, column)


SPREADSHEET = b"""<Workbook><Worksheet><Table ss:ExpandedColumnCount="3" ss:ExpandedRowCount="2">
<Row><Cell><Data ss:Type="Number">+1,500.5E+1</Data></Cell><Cell ss:Index="3"><Data ss:Type="Boolean">1</Data></Cell>
<Cell><Data ss:Type="String">outside</Data></Cell></Row>
<Row><Cell><ss:Data ss:Type="String"><Font>a</Font><Font>b</Font></ss:Data></Cell>
<Cell><Data ss:Type="DateTime">2024-01-15T10:30:00.000</Data></Cell></Row></Table></Worksheet></Workbook>"""


class OtherClient(WithServer):
    def test_formats_are_written(self):
        peer = self.greeted()
        for value, form, data in [
                ("2 2⍴1.5 ¯2 1E20 0J¯1", "Text", b"1.5\t-2\r\n1E20\t0J-1\r\n\0"), ("'ab' 3", "Text", b"ab\r\n3\r\n\0"),
                ("2 2⍴'abcd'", "Text", b"ab\r\ncd\r\n\0"), ("'⍳'", "UnicodeText", "⍳\r\n\0".encode("utf-16-le")),
                ("'ab'", "XlTable", xltable(1, 2, (2, b"\1a\1b"))),
                ("2 'ab'", "XlTable", xltable(1, 2, (1, struct.pack("<d", 2)), (2, b"\2ab"))),
                ("1 'ab'", "Wk3", wk3(1, 2, (23, at(0, 0) + struct.pack("<QH", 1 << 63, 16383)), (22, at(0, 1) + b"'ab\0"))),
                ("'⍳'", "Text", b""), ("0J1", "Wk3", b""), (",⊂256⍴'a'", "XlTable", b""), ("⍳256", "Wk3", b""),
                ("1", "Xml Spreadsheet", b"")]:
            self.server(f"x←{value}")
            self.assertEqual(peer.ask(REQUEST, form=form)[::2], (DATA if data else ACK, data), value)
            if data:
                peer.send(ACK, flags=POSITIVE, detail=DATA)

    def test_formats_are_read(self):
        peer = self.greeted()
        for form, data, value in [
                ("Text", b"a\t1\r\nb\0rest", "2 2⍴(,'a')1(,'b')''"), ("Text", b"1\t-2.5\n3", "2 2⍴1 ¯2.5 3 0"),
                ("Text", b"7\r\n", "7"), ("Text", b" 7\r7x\r", "' 7' '7x'"), ("Text", b"", "''"),
                ("UnicodeText", "a\U0001F600".encode("utf-16-le"), "'a',⎕UCS 128512"),
                ("XlTable", xltable(1, 4, (3, b"\5\0"), (6, b"\xff\xff"), (5, b"\1\0"), (4, b"\x2a\0")), "1 4⍴1 65535 ''(1 4⍴'#N/A')"),
                ("Wk3", wk3(2, 2, (24, at(0, 0) + b"\x14\0"), (99, b"x"), (24, at(0, 1) + b"\x35\0"), (20, at(1, 1))), "2 2⍴10 0.15 ⍬ '#ERR!'"),
                ("Xml Spreadsheet", SPREADSHEET, "2 3⍴15005 ⎕NULL 1 'ab'(2024 1 15 10 30 0 0)⎕NULL")]:
            self.assertEqual(peer.ask(POKE, form=form, data=data)[3], POSITIVE, value)
            self.expect(self.server, (f"x≡{value}", "1"))

    def test_values_survive_and_no_part_of_one_is_taken_for_it(self):
        peer = self.greeted()
        for value, form in [("?2 3 4⍴0", "Wk3"), ("0 3⍴0", "Wk3"), ("1 2⍴3('a',⎕UCS 9 98)", "Wk3"), ("?100 100⍴0", "XlTable"),
                            ("2 2⍴1 'ab' 0.1 'cd'", "XlTable"), ("(1 2)'⍳'", "Zalvor2011"), ("?3 3⍴0", "Text")]:
            self.server(f"x←kept←{value}")
            data = peer.ask(REQUEST, form=form)[2]
            peer.send(ACK, flags=POSITIVE, detail=DATA)
            for length in range(min(len(data), 100) * (form != "Text")):
                while (answer := peer.ask(POKE, form=form, data=data[:length]))[0] != ACK:
                    peer.receive()
                self.assertEqual(answer[3], 0, (value, length))
            self.assertEqual(peer.ask(POKE, form=form, data=data)[3], POSITIVE)
            self.assertEqual(self.server("x≡kept").split()[-1], "1", value)
            if form == "Zalvor2011":
                peer.close()
                peer = self.greeted()

    def test_nonsense_does_no_harm(self):
        peer = self.greeted()
        for form, data in [("Wk3", wk3(1, 1, (24, at(9, 9) + b"\2\0"))), ("XlTable", xltable(1, 1, (6, b"\1\0\1\0"))),
                           ("XlTable", xltable(1, 1, (1, struct.pack("<d", float("nan"))))), ("Other", b"1")]:
            self.assertEqual(peer.ask(POKE, form=form, data=data)[3], 0)
        for frame in [HEAD.pack(POKE, 0, 0, 0, 0, 1 << 62), bytes(range(50, 66))]:
            peer = self.greeted()
            peer.stream.sendall(frame)
            self.assertIsNone(peer.receive())
        self.assertIsNone(self.call().ask(INITIATE, "zalvor", data=b"other"))
        self.assertIsNone(self.call().ask(REQUEST, form="Text"))
        self.assertTrue(self.server("x").endswith("first"))

    def test_a_plain_link_gets_every_value(self):
        peer = self.greeted()
        self.assertEqual([peer.ask(ADVISE, form="Text")[3] for _ in range(2)], [POSITIVE, 0])
        self.assertEqual(peer.ask(REQUEST, form="Text")[2], b"first\r\n\0")
        peer.send(ACK, flags=POSITIVE, detail=DATA)
        self.expect(self.server, ("⎕SVC'x'", "1 0 0 1"), ("x←1 ⋄ x←2", ""))
        self.assertEqual([peer.receive()[2] for _ in range(2)], [b"1\r\n\0", b"2\r\n\0"])
        self.assertEqual([peer.ask(message, form="Text")[3] for message in (UNADVISE, ADVISE)], [POSITIVE] * 2)

    def test_a_folder_that_others_can_enter_is_not_used(self):
        self.assertEqual(self.entries.stat().st_mode & 0o777, 0o700)
        self.entries.chmod(0o755)
        self.expect_error(self.talk()("'DDE:Zalvor|shop'⎕SVO'x'"), "LIMIT ERROR")

    @unittest.skipUnless(os.geteuid() == 0, "only the superuser can be another user")
    def test_another_user_is_hung_up_on(self):
        for path in [self.folder, self.entries, *self.entries.iterdir()]:
            path.chmod(0o777)
        os.seteuid(65534)
        try:
            peer = self.call()
        finally:
            os.seteuid(0)
        self.assertIsNone(peer.receive())


class OtherServer(TalkingTest):
    def test_requests_and_commands(self):
        entries = self.folder / f"zalvor-partners-{os.geteuid()}"
        entries.mkdir(0o700)
        listener = self.enterContext(socket.create_server(str(entries / "sheet"), family=socket.AF_UNIX))
        listener.settimeout(PATIENCE)  # a client that breaks never calls
        client = self.talk()
        client.type("⎕←'DDE:Calc|Sheet1'⎕SVO↑'x' 'do ⍎' ⋄ ⎕←x ⋄ ⎕←x ⋄ x←5 ⋄ do←'[Save]' ⋄ ⎕←do ⋄ x")
        peer, count, told = Peer(listener.accept()[0]), 0, []
        self.addCleanup(peer.close)
        while frame := peer.receive():
            message, form, data, _ = frame
            if message == REQUEST and form == "Text" and count < 3:
                count += 1
                peer.send(DATA, form=form, data=b"%d" % count, flags=RESPONSE)
            else:  # at last with a yes that only data could give
                told += [data] * bool(data)
                agrees = message in (INITIATE, POKE, EXECUTE) or count == 3
                peer.send(ACK, "x" * (message != EXECUTE), flags=POSITIVE * agrees, detail=message)
        self.expect_error(client.answer(), "2 2\n2\n3\n1\nVALUE ERROR")
        self.assertEqual(told, [b"Sheet1", b"5\r\n\0", b"[Save]\0"])
