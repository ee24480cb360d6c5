"""Answers one note: contact_server.py STATUS REPLY DELAY [STATUS_TEXT].

Prints its port, then the path and the fields that it got.
"""
import http.server
import sys
import time
import urllib.parse

status, reply, delay = int(sys.argv[1]), sys.argv[2], float(sys.argv[3])


class Contact(http.server.BaseHTTPRequestHandler):
    def do_POST(self):
        form = self.rfile.read(int(self.headers["Content-Length"])).decode()
        fields = [f"{name}={value}" for name, value in urllib.parse.parse_qsl(form, keep_blank_values=True)]
        sys.stdout.buffer.write("|".join([self.path] + fields).encode() + b"\n")
        sys.stdout.flush()
        time.sleep(delay)
        self.send_response(status, *sys.argv[4:])
        self.end_headers()
        self.wfile.write(reply.encode())

    def log_message(self, *arguments):
        pass


server = http.server.HTTPServer(("127.0.0.1", 0), Contact)
server.timeout = 20
print(server.server_port, flush=True)
server.handle_request()
