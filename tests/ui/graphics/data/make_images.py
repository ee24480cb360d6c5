"""Writes a small image in every form that we read into the given folder, each beside its pixels (NAME.bgra)."""
import random
import struct
import sys
import zlib
from pathlib import Path

from PIL import Image

WIDTH, HEIGHT = 13, 11
ADAM7 = [(0, 0, 8, 8), (4, 0, 8, 8), (0, 4, 4, 8), (2, 0, 4, 4), (0, 2, 2, 4), (1, 0, 2, 2), (0, 1, 1, 2)]
folder = Path(sys.argv[1])
random.seed(1)


def expect(name):
    image = Image.open(folder / name)
    if image.mode.startswith("I"):  # PIL would cut 16-bit greys off, not scale them
        image = image.point(lambda level: level / 256)
    (folder / (name + ".bgra")).write_bytes(image.convert("RGBA").tobytes("raw", "BGRA"))


def chunk(kind, data):
    return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))


def write_png(color_type, channels, depth, interlaced):
    rows = b""
    for left, top, step_x, step_y in ADAM7 if interlaced else [(0, 0, 1, 1)]:
        bits = len(range(left, WIDTH, step_x)) * channels * depth
        rows += b"".join(b"\0" + random.randbytes((bits + 7) // 8) for _ in range(top, HEIGHT, step_y))
    chunks = chunk(b"IHDR", struct.pack(">IIBBBBB", WIDTH, HEIGHT, depth, color_type, 0, 0, interlaced))
    if color_type == 3:
        chunks += chunk(b"PLTE", random.randbytes(3 << depth)) + chunk(b"tRNS", random.randbytes(1 << depth - 1))
    name = f"type{color_type}-depth{depth}-interlaced{interlaced}.png"
    (folder / name).write_bytes(b"\x89PNG\r\n\x1a\n" + chunks + chunk(b"IDAT", zlib.compress(rows)) + chunk(b"IEND", b""))
    expect(name)


for color_type, channels, depths in [(0, 1, [1, 2, 4, 8, 16]), (2, 3, [8, 16]), (3, 1, [1, 2, 4, 8]),
                                     (4, 2, [8, 16]), (6, 4, [8, 16])]:
    for depth in depths:
        for interlaced in 0, 1:
            write_png(color_type, channels, depth, interlaced)

picture = Image.frombytes("RGBA", (WIDTH, HEIGHT), random.randbytes(4 * WIDTH * HEIGHT))
picture.paste((200, 100, 50, 255), (2, 2, 11, 6))  # something for the runs
for mode in "L", "RGB":
    for progressive in False, True:
        name = f"{mode}-progressive{progressive:d}.jpg"
        picture.convert(mode).save(folder / name, progressive=progressive)
        expect(name)
for mode in "L", "P", "RGB", "RGBA":
    for rle in False, True:
        for orientation in 1, -1:
            name = f"{mode}-rle{rle:d}-orientation{orientation}.tga"
            image = picture if mode == "RGBA" else picture.convert("RGB").convert(mode)
            image.save(folder / name, rle=rle, orientation=orientation, id_section=b"name")
            expect(name)
picture.convert("CMYK").save(folder / "print.jpg")
for mode, black in ("L", 0), ("RGB", (0, 0, 0)):
    Image.new(mode, (1, 1)).save(folder / f"transparent-{mode}.png", transparency=black)
