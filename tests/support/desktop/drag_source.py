"""A GTK window "Source" from which the files that are named can be dragged."""
import sys

import gi

gi.require_versions({"Gdk": "3.0", "Gtk": "3.0"})
from gi.repository import Gdk, GLib, Gtk

window = Gtk.Window(title="Source")
button = Gtk.Button(label="Drag")
button.drag_source_set(Gdk.ModifierType.BUTTON1_MASK, [], Gdk.DragAction.COPY)
button.drag_source_add_uri_targets()
button.connect("drag-data-get", lambda _w, _c, data, *_: data.set_uris([GLib.filename_to_uri(p) for p in sys.argv[1:]]))
button.connect("drag-end", Gtk.main_quit)
window.add(button)
window.move(20, 50)
window.show_all()
GLib.timeout_add_seconds(60, Gtk.main_quit)
Gtk.main()
