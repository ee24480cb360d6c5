"""The maker's server on loopback, until its input is closed. Prints its port, then a line for each request, and answers
all with the lines that it was given as arguments."""
import http.server
import socketserver
import sys
import threading


class Handler(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        body = self.rfile.read(int(self.headers.get("Content-Length", 0))).decode()
        print(self.command, self.path, body, flush=True)
        self.send_response(200)
        self.end_headers()
        self.wfile.write("".join(line + "\n" for line in sys.argv[1:]).encode())

    do_POST = do_GET

    def log_message(self, *_):
        pass


server = socketserver.TCPServer(("127.0.0.1", 0), Handler)
print(server.server_address[1], flush=True)
threading.Thread(target=server.serve_forever, daemon=True).start()
sys.stdin.read()
