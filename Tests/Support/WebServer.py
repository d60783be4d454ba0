"""The other end of the web tests: Python's own HTTP server and form parser, on the loopback.

Serves the files of a folder, and the paths below. Prints its ports, and ends when its input does."""
import base64
import email
import email.header
import functools
import gzip
import hashlib
import http.server
import ssl
import subprocess
import sys
import threading
import urllib.parse

folder = sys.argv[1]
go_on = threading.Event()
posted_once = threading.Lock()
saves = {}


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
        elif path == "/door":  # redirects to itself until the cookie is set
            if self.headers["Cookie"] == "stamp=1":
                self.answer(b"welcome")
            else:
                self.answer(status=302, Location="/door", Set_Cookie="stamp=1")
        elif path == "/latin":
            self.answer(b"Gr\xfc\xdfe", Content_Type=urllib.parse.unquote(query))
        elif path == "/secret":
            if self.headers["Authorization"] == "Basic " + base64.b64encode(b"ann:p@ss").decode():
                self.answer(query.encode())
            else:
                self.answer(b"who?", 401, WWW_Authenticate='Basic realm="quay"')
        elif path == "/zeros":  # so many MB of zeros, compressed to a thousandth
            self.answer(gzip.compress(bytes(int(query) << 20)), Content_Encoding="gzip")
        elif path == "/torn":  # the packed data ends early, and the length agrees with that
            self.answer(gzip.compress(b"torn")[:-1], Content_Encoding="gzip")
        elif path == "/cut":
            self.answer(b"half", length=int(query))
        elif path == "/go-on":
            go_on.set()
            self.answer()
        elif path.startswith("/halting/"):  # sends half of a file, and the rest after /go-on
            data = open(folder + path.removeprefix("/halting"), "rb").read()
            self.answer(data[:len(data) // 2], length=len(data))
            go_on.wait()
            self.wfile.write(data[len(data) // 2:])
        else:
            super().do_GET()

    def read_form(self):
        """Each field's name and bytes, and of a multipart form its file name and type."""
        body = self.rfile.read(int(self.headers["Content-Length"]))
        if self.headers.get_content_type() != "multipart/form-data":
            return [(name, value.encode()) for name, value in urllib.parse.parse_qsl(body.decode(), keep_blank_values=True)]
        message = email.message_from_bytes(f"Content-Type: {self.headers['Content-Type']}\n\n".encode() + body)
        return [(str(email.header.make_header(email.header.decode_header(part.get_param("name", header="Content-Disposition")))),
                 part.get_payload(decode=True), part.get_filename(), part.get_content_type())
                for part in message.get_payload()]

    def do_POST(self):
        """Answers with a line for each field of the form, unless it is for the save kit's server."""
        fields = self.read_form()
        if self.path.startswith("/once?"):  # accepts and redirects one POST, and refuses later ones
            is_first = posted_once.acquire(blocking=False)
            return self.answer(status=303 if is_first else 409, Location=self.path.partition("?")[2])
        if self.path.startswith("/moved?"):
            return self.answer(status=301, Location=self.path.partition("?")[2])
        if self.path == "/saves":
            return self.answer(keep_saves({name: value for name, value, *_ in fields}))
        self.answer("".join(f"{name} {more[0]} {more[1]} {value.hex()}\n" if more else f"{name}: {value.decode()}\n"
                            for name, value, *more in fields).encode())


def keep_saves(form):
    if (form["username"], form["password"].decode()) != (b"ann", hashlib.md5(b"abc").hexdigest()):
        return b"02"
    key = form["webfilename"], form["tag"]
    if form["mode"] == b"getfilenames":
        return b"".join(name + b"\n" for name, _ in saves)
    if form["mode"] == b"upload":
        saves[key] = form["data"]
    return saves.pop(key, b"05") if form["mode"] == b"delete" else saves.get(key, b"05")


def serve(is_secure):
    http.server.ThreadingHTTPServer.request_queue_size = 100  # a caller whom a full queue drops tries again after a second
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Handler, directory=folder))
    server.handle_error = lambda *_: None  # some tests close their connections early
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
