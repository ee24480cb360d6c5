"""The maker's preset exchange on a free port of this machine, in the manner that the first argument names.

Prints its port and then the names in each upload, and ends with its standard input.
"""
import http.server
import sys
import threading
import urllib.parse
import xml.etree.ElementTree as ElementTree
import zlib

MANNER = sys.argv[1]
PUBLISHED = b"""<presets><preset name="Old" ExchangeIndex="3"/><preset name="mine" ExchangeIndex="4" Theirs="1"/>
<preset name="Unpublished"/><Directory><script/><preset name="New" ExchangeIndex="99999999999"/></Directory></presets>"""


def digits(document):
    return zlib.compress(document).hex().encode()


class Exchange(http.server.BaseHTTPRequestHandler):
    def do_POST(self):
        form = dict(urllib.parse.parse_qsl(self.rfile.read(int(self.headers["Content-Length"])).decode()))
        assert self.path == "/yonlinepresetexchange.php" and form["id"] == "Test"
        if MANNER == "silent":
            threading.Event().wait()
        self.send_response({"failing": 500, "redirecting": 302}.get(MANNER, 200))
        self.send_header("Location", self.path)
        self.end_headers()
        self.wfile.write(self.receive() if form["cmd"] == "receive" else self.take(form["data"]))

    def receive(self):
        while MANNER == "endless":
            self.wfile.write(b"0" * 65536)
        return {
            "cut": lambda: digits(PUBLISHED)[:-40],
            "cut plain": lambda: PUBLISHED[:-10].hex().encode(),
            "page": lambda: digits(b"<html><body>Not Found</body></html>"),
            "bomb": lambda: digits(PUBLISHED[:-10] + b" " * 40_000_000 + PUBLISHED[-10:]),
            "flood": lambda: digits(b"<presets>" + b'<preset name="a"/>' * 100_000 + b"</presets>"),
            "packed bomb": lambda: digits(b'<presets><preset name="a" compressed="1">%s</preset></presets>'
                                          % digits(b"<preset>" + b" " * 30_000_000 + b"</preset>")),
        }.get(MANNER, lambda: digits(PUBLISHED))()

    def take(self, data):
        offer = ElementTree.fromstring(zlib.decompress(bytes.fromhex(data)))
        for preset in offer.iter("preset"):
            assert b"Secret" not in zlib.decompress(bytes.fromhex(preset.text))
        print(*(preset.get("name") for preset in offer.iter("preset")), flush=True)
        return b"No room" if MANNER == "refusing" else b" ok\r\nThank you"

    def log_message(self, *_):
        pass


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Exchange)
server.handle_error = lambda *_: None
print(server.server_port, flush=True)
threading.Thread(target=server.serve_forever, daemon=True).start()
sys.stdin.read()
