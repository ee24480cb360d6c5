"""A GTK window "GTK host" for an editor. It prints the keys that it gets, and Escape closes it."""
import gi

gi.require_versions({"Gdk": "3.0", "Gtk": "3.0"})
from gi.repository import Gdk, GLib, Gtk


def on_key(_window, event):
    print(Gtk.accelerator_name(event.keyval, event.state & Gtk.accelerator_get_default_mod_mask()))
    if event.keyval == Gdk.KEY_Escape:
        Gtk.main_quit()


window = Gtk.Window(title="GTK host", default_width=500, default_height=400)
window.connect("key-press-event", on_key)
window.show_all()
GLib.timeout_add_seconds(60, Gtk.main_quit)
Gtk.main()
