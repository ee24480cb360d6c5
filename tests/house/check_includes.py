"""Holds the order of rooms: each includes from the ground and from the rooms before it in its own wing."""
import pathlib
import re
import sys

GROUND = "platform core streams presets primitives dsp values".split()
SOUND = GROUND + "plugin analyzer equalizer modulation adapter product formats".split()
SIGHT = GROUND + "graphics windowing gui controls styles dialogs graphs siggen".split()
SYSTEM_HEADER = re.compile(r"(sys|xcb|xkbcommon|X11|EGL|arpa|netinet)/|(unistd|fcntl|dlfcn|pthread|poll|dirent)\.h")


def may_include(room):
    for wing in SOUND, SIGHT:
        if room in wing:
            return wing[: wing.index(room) + 1]
    return SOUND + SIGHT + ["editor"] if room == "editor" else []


def faults(source):
    for path in sorted(source.glob("*/**/*.*")):
        name = path.relative_to(source)
        for bracket, header in re.findall(r'^#include ([<"])(.*)[>"]', path.read_text(), re.MULTILINE):
            if bracket == "<":
                if SYSTEM_HEADER.match(header) and name.parts[:2] != ("platform", "linux"):
                    yield f"{name} knows the operating system: <{header}>"
            elif header.split("/")[0] not in may_include(name.parts[0]):
                yield f"{name} may not include {header}"


found = list(faults(pathlib.Path(sys.argv[1])))
print("\n".join(found))
sys.exit(bool(found))
