"""A desktop's settings, as sessions ask for them over the message bus: each line on standard input is a new shade."""
import sys

import dbus
import dbus.mainloop.glib
import dbus.service
from gi.repository import GLib

SETTINGS = "org.freedesktop.portal.Settings"
SHADES = {"dark": 1, "light": 2}


class Portal(dbus.service.Object):
    shade = dbus.UInt32(SHADES["light"])

    @dbus.service.method(SETTINGS, in_signature="ss", out_signature="v")
    def Read(self, _group, _name):
        return self.shade

    @dbus.service.signal(SETTINGS, signature="ssv")
    def SettingChanged(self, group, name, value):
        pass

    def take_line(self, *_):
        line = sys.stdin.readline()
        if not line:
            sys.exit()
        self.shade = dbus.UInt32(SHADES[line.strip()])
        self.SettingChanged("org.freedesktop.appearance", "color-scheme", self.shade)
        return True


dbus.mainloop.glib.DBusGMainLoop(set_as_default=True)
name = dbus.service.BusName("org.freedesktop.portal.Desktop", dbus.SessionBus())
portal = Portal(dbus.SessionBus(), "/org/freedesktop/portal/desktop")
GLib.io_add_watch(sys.stdin, GLib.IO_IN | GLib.IO_HUP, portal.take_line)
print("ready", flush=True)
GLib.MainLoop().run()
