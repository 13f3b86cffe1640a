"""Service mode, with this test in the place of the system's manager."""
import os
import pathlib
import shlex
import signal
import socket
import subprocess
import tempfile

from harness import PROGRAM
from talking import TalkingTest

SERVICE = """
∇ Notified m
  ⎕←2↓m
  :If 1=3⊃m
      ⎕←2 ⎕NQ'.' 'SetServiceState'(48 1)
      ⎕←2 ⎕NQ'.' 'GetServiceState'
      ⎕OFF 7
  :EndIf
∇
'.'⎕WS'Event' 'ServiceNotification' 'Notified'
"""


class Service(TalkingTest):
    def manage(self, *arguments):
        done = subprocess.run([PROGRAM, *arguments], cwd=self.folder, env={"SYSTEMD_UNIT_PATH": f"{self.folder}/units:"},
                              stdin=subprocess.DEVNULL, capture_output=True, encoding="utf-8")
        return done.returncode, done.stderr.strip()

    def test_installation_and_removal(self):
        install = ("APL_ServiceInstall=shop", 'NOTE=5% "$x"\nUser=root', "my ws")
        self.assertEqual(self.manage(*install), (0, "Service shop successfully installed"))
        unit = (self.folder / "units/shop.service").read_text().splitlines()
        self.assertIn(f'ExecStart="{PROGRAM}" "NOTE=5%% \\"$$x\\"\\nUser=root" "APL_ServiceRun=shop" "RunAsService=1" "my ws"', unit)
        self.assertEqual(len(list(self.folder.glob("units/*.wants/shop.service"))), 1)
        self.assertEqual(self.manage(*install), (1, "Service shop installation failed: (CreateService failed, error code = 17)"))
        self.assertEqual(self.manage("APL_ServiceInstall=../shop")[0], 1)
        self.assertEqual(self.manage("APL_ServiceUninstall=shop"), (0, "Service shop successfully removed"))
        self.assertEqual([path for path in self.folder.rglob("*") if not path.is_dir()], [])
        self.assertEqual(self.manage("APL_ServiceUninstall=shop")[0], 1)

    def test_the_unit_says_how_to_start_stop_and_restart_it(self):
        (self.folder / "service.apl").write_text(SERVICE + "⎕DQ'.'\n", encoding="utf-8")
        self.manage("APL_ServiceInstall=shop", "ZALVOR_LINEEDITOR_MODE=1", "-script", "service.apl")
        lines = (self.folder / "units/shop.service").read_text().splitlines()
        unit = dict(line.split("=", 1) for line in lines if "=" in line)
        manager = self.enterContext(socket.socket(socket.AF_UNIX, socket.SOCK_DGRAM))
        manager.bind(str(self.folder / "notify"))
        for _ in range(2):
            service = subprocess.Popen(shlex.split(unit["ExecStart"]), cwd=unit["WorkingDirectory"],
                                       env={**os.environ, "NOTIFY_SOCKET": str(self.folder / "notify")},
                                       stdin=subprocess.DEVNULL, stdout=subprocess.PIPE, encoding="utf-8")
            self.assertEqual(manager.recv(100), b"STATUS=running\nREADY=1\n")
            service.terminate()
            self.assertEqual(manager.recv(100), b"STATUS=stopping\nSTOPPING=1\n")
            self.assertEqual(manager.recv(100), b"STATUS=stopped\nSTOPPING=1\n")
            self.assertIn("48 1 7 0 0 0 0", service.communicate()[0])
            self.assertEqual(service.returncode, 7)

    def serve(self, script):
        manager = self.enterContext(socket.socket(socket.AF_UNIX, socket.SOCK_DGRAM))
        manager.bind(str(self.folder / "notify"))
        (self.folder / "service.apl").write_text(script + "⎕DL 0\n", encoding="utf-8")
        service = self.talk("APL_ServiceRun=shop", "ZALVOR_LINEEDITOR_MODE=1", "-script", "service.apl",
                            env={"NOTIFY_SOCKET": str(self.folder / "notify")})
        return service, lambda: manager.recv(100).decode().split()

    def test_requests_are_events_and_states_are_reported(self):
        service, report = self.serve(SERVICE + "⎕DQ'.'\n")
        self.assertEqual((report(), service.line()), (["STATUS=running", "READY=1"], "¯1  48 4 7 0 0 0 0"))
        service.process.send_signal(signal.SIGHUP)
        self.assertEqual((report()[0], service.line()), ("STATUS=running", "6  48 4 7 0 0 0 0"))
        service.process.terminate()
        self.assertEqual([report(), report()], [["STATUS=stopping", "STOPPING=1"], ["STATUS=stopped", "STOPPING=1"]])
        self.assertEqual([service.line() for _ in range(3)], ["1  48 3 7 0 0 0 0", "0", "48 1 7 0 0 0 0"])
        self.assertEqual(service.process.wait(), 7)

    def test_requests_are_heard_whatever_the_service_does(self):
        settings = "{}{⍵+1}⍣1000000⊢0\n"  # read before it has its callback
        for work in "⎕DL 600", ":While 1 ⋄ :EndWhile":
            with self.subTest(work), tempfile.TemporaryDirectory() as folder:
                self.folder = pathlib.Path(folder)
                service, report = self.serve(settings + SERVICE + work + "\n")
                self.assertEqual((report()[0], service.line()), ("STATUS=running", "¯1  48 4 7 0 0 0 0"))
                service.process.terminate()
                self.assertEqual(service.line(), "1  48 3 7 0 0 0 0")
                self.assertEqual(service.process.wait(), 7)

    def test_a_service_without_callback_is_reported_and_can_be_stopped(self):
        service, report = self.serve("⎕DL 600\n")
        self.assertEqual(service.line(), "Service shop failed to respond service notification: callback function not registered")
        service.process.terminate()
        service.process.wait()

    def test_a_service_whose_callback_fails_can_be_stopped(self):
        service, _ = self.serve("∇ Notified m\n  ÷0\n∇\n'.'⎕WS'Event' 'ServiceNotification' 'Notified'\n⎕DQ'.'\n")
        self.assertIn("DOMAIN ERROR", service.line())
        service.process.terminate()
        self.assertEqual(service.process.wait(), 4)

    def test_a_status_has_seven_fields(self):
        self.expect_error(self.talk()("2 ⎕NQ'.' 'SetServiceState'(⍳8)"), "DOMAIN ERROR")
