"""check_unlinked.py FOLDER ARCHIVE LIBRARY...: no library has a function of the archive's sources below FOLDER,
and no source outside it includes one of its headers."""

import subprocess
import sys
from pathlib import Path


def symbols(binary):
    """For each defined symbol: the file or the archive's member, the letter of its kind, its name."""
    lines = subprocess.run(["nm", "-A", "--defined-only", binary], check=True, capture_output=True, text=True).stdout
    for line in lines.splitlines():
        place, kind, name = line.rsplit(" ", 2)
        yield place.split(":")[-2], kind, name


folder, archive, *libraries = sys.argv[1:]
sources = Path(folder).parents[2]
include = f'#include "{Path(folder).relative_to(sources)}/'.encode()
for source in [*sources.rglob("*.h"), *sources.rglob("*.cpp")]:
    assert source.is_relative_to(folder) or include not in source.read_bytes(), f"{source} includes from {folder}"

members = {source.name + ".o" for source in Path(folder).rglob("*.cpp")}
unwanted = {name for member, kind, name in symbols(archive) if member in members and kind == "T"}
assert unwanted, f"{archive} has nothing of {folder}"
for library in libraries:
    present = {name for _, kind, name in symbols(library) if kind == "t"}
    assert present, f"{library} is stripped: nothing can be told"
    assert not present & unwanted, f"{library} carries {sorted(present & unwanted)}"
