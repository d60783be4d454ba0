"""The other end of the web tests: Python's own HTTP server and form parser, on the loopback.

Serves the files of a folder, and the paths below. Prints its ports, and ends when its input does."""
import base64
import email
import email.header
import functools
import http.server
import ssl
import subprocess
import sys
import threading
import urllib.parse

folder = sys.argv[1]
go_on = threading.Event()


class Handler(http.server.SimpleHTTPRequestHandler):
    def log_message(self, *_):
        pass

    def answer(self, body=b"", status=200, length=None, **headers):
        self.send_response(status)
        self.send_header("Content-Length", len(body) if length is None else length)
        for name, value in headers.items():
            self.send_header(name.replace("_", "-"), value)
        self.end_headers()
        self.wfile.write(body)

    def do_GET(self):
        path, _, query = self.path.partition("?")
        if path == "/echo":
            self.answer(f"{self.command} {self.path}\n{self.headers}".encode())
        elif path == "/redirect":
            self.answer(b"moved", 302, Location=urllib.parse.unquote(query))
        elif path == "/latin":
            self.answer(b"Gr\xfc\xdfe", Content_Type=urllib.parse.unquote(query))
        elif path == "/secret":
            if self.headers["Authorization"] == "Basic " + base64.b64encode(b"ann:p@ss").decode():
                self.answer(query.encode())
            else:
                self.answer(b"who?", 401, WWW_Authenticate='Basic realm="quay"')
        elif path == "/cut":
            self.answer(b"half", length=int(query))
        elif path == "/go-on":
            go_on.set()
            self.answer()
        elif path.startswith("/halting/"):  # half of a file, and the rest after /go-on
            data = open(folder + path.removeprefix("/halting"), "rb").read()
            self.answer(data[:len(data) // 2], length=len(data))
            go_on.wait()
            self.wfile.write(data[len(data) // 2:])
        else:
            super().do_GET()

    def do_POST(self):
        """Answers with a line for each field of the form."""
        body = self.rfile.read(int(self.headers["Content-Length"]))
        if self.headers.get_content_type() != "multipart/form-data":
            fields = urllib.parse.parse_qsl(body.decode(), keep_blank_values=True)
            return self.answer("".join(f"{name}: {value}\n" for name, value in fields).encode())
        lines = ""
        for part in email.message_from_bytes(f"Content-Type: {self.headers['Content-Type']}\n\n".encode() + body).get_payload():
            name = email.header.make_header(email.header.decode_header(part.get_param("name", header="Content-Disposition")))
            lines += f"{name} {part.get_filename()} {part.get_content_type()} {part.get_payload(decode=True).hex()}\n"
        self.answer(lines.encode())


def serve(is_secure):
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Handler, directory=folder))
    server.handle_error = lambda *_: None  # clients hang up on purpose
    if is_secure:
        pem = folder + "/self-signed.pem"
        subprocess.run(["openssl", "req", "-x509", "-newkey", "ed25519", "-nodes", "-subj", "/CN=127.0.0.1",
                        "-keyout", pem, "-out", pem + ".crt"], check=True, capture_output=True)
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(pem + ".crt", pem)
        server.socket = context.wrap_socket(server.socket, server_side=True)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return server.server_port


print(serve(False), serve(True), flush=True)
sys.stdin.read()
