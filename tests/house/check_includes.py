"""Holds the order of rooms: each includes from the base and from the rooms before it in its own wing."""
import pathlib
import re
import sys


def rooms(folder, names):
    return [f"{folder}/{name}" for name in names.split()]


BASE = rooms("base", "platform core streams presets primitives dsp values")
AUDIO = BASE + rooms("audio", "plugin analyzer equalizer modulation adapter product formats")
UI = BASE + rooms("ui", "graphics windowing gui controls styles dialogs graphs generators")
SYSTEM_HEADER = re.compile(r"(sys|xcb|xkbcommon|X11|EGL|arpa|netinet)/|(unistd|fcntl|dlfcn|pthread|poll|dirent)\.h")


def room_of(path):
    folders = path.split("/")
    return folders[0] if folders[0] == "editor" else "/".join(folders[:2])


def may_include(room):
    for wing in AUDIO, UI:
        if room in wing:
            return wing[: wing.index(room) + 1]
    return AUDIO + UI + ["editor"] if room == "editor" else []


def faults(source):
    for path in sorted(source.glob("*/**/*.*")):
        name = str(path.relative_to(source))
        for bracket, header in re.findall(r'^#include ([<"])(.*)[>"]', path.read_text(), re.MULTILINE):
            if bracket == "<":
                if SYSTEM_HEADER.match(header) and not name.startswith("base/platform/linux/"):
                    yield f"{name} knows the operating system: <{header}>"
            elif room_of(header) not in may_include(room_of(name)):
                yield f"{name} may not include {header}"


found = list(faults(pathlib.Path(sys.argv[1])))
print("\n".join(found))
sys.exit(bool(found))
