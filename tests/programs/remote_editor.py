"""A remote editor as its user sees it. It knows the session only by the messages that they exchange."""
import json
import select
import socket
import struct

from harness import PATIENCE, until


class RemoteEditor:
    def __init__(self, path):
        self.link = socket.socket(socket.AF_UNIX)
        until(lambda: self.link.connect_ex(str(path)) == 0, "a session that listens")
        self.received, self.waiting = b"", []
        self.windows = {}  # number: what was last told of it
        self.questions = []  # that were asked, each with its fields
        self.send("Identify")
        self.identity = self.wait("Identify")

    def send_bytes(self, data):
        self.link.sendall(data)

    def send_text(self, text):
        self.send_bytes(struct.pack(">I", len(text)) + text)

    def send(self, name, **fields):
        self.send_text(json.dumps([name, fields]).encode())

    def next(self, patience=PATIENCE):
        """The next message, or None when the session has hung up."""
        while len(self.received) < 4 or len(self.received) < 4 + struct.unpack(">I", self.received[:4])[0]:
            if not select.select([self.link], [], [], patience)[0]:
                raise TimeoutError(self.received)
            more = self.link.recv(1 << 16)
            if not more:
                return None
            self.received += more
        length = struct.unpack(">I", self.received[:4])[0]
        name, fields = json.loads(self.received[4:4 + length])
        self.received = self.received[4 + length:]
        if name in ("OpenWindow", "UpdateWindow"):
            self.windows[fields["token"]] = fields
        elif name == "SetHighlightLine" and fields["win"] in self.windows:
            self.windows[fields["win"]]["line"] = fields["line"]
        elif name in ("OptionsDialog", "TaskDialog"):  # the user reads it, and presses the first button
            self.questions.append((name, fields))
            self.send("Reply" + name, index=100 if name == "TaskDialog" else 0, token=fields["token"])
        elif name == "CloseWindow":
            self.windows.pop(fields["win"], None)
        return name, fields

    def receive_until(self, text):
        """What comes lies unread, so that a question stays unanswered."""
        self.link.settimeout(PATIENCE)
        while text not in self.received:
            more = self.link.recv(1 << 16)
            assert more, f"The session hung up before it sent {text}"
            self.received += more

    def wait(self, *names, until=lambda fields: True):
        while True:
            message = self.next()
            assert message, f"The session hung up before it sent {names}"
            if message[0] in names and until(message[1]):
                return message[1]

    def output(self, prompt=1):
        """What is written up to the next prompt."""
        written = ""
        while True:
            name, fields = self.next()
            if name == "AppendSessionOutput":
                written += fields["result"]
            elif name == "SetPromptType" and fields["type"] == prompt:
                return written.removesuffix("      ")

    # What a person does.
    def run(self, line, prompt=1):
        self.send("Execute", text=line + "\n")
        self.wait("SetPromptType", until=lambda f: f["type"] == 0)
        return self.output(prompt)

    def edit(self, name):
        self.send("Edit", win=0, pos=1, text=name)
        return self.wait("OpenWindow")["token"]

    def save(self, window, lines, **marks):
        """True when it could be fixed."""
        self.send("SaveChanges", win=window, text=lines, **marks)
        return self.wait("ReplySaveChanges")["err"] == 0

    def close(self, window):
        self.send("CloseWindow", win=window)
        self.wait("CloseWindow")

    def step(self, window, how="RunCurrentLine"):
        self.send(how, win=window)
        return self.output()

    def ask(self, name, answer=None, **fields):
        self.send(name, **fields)
        return self.wait(answer or "Reply" + name)
