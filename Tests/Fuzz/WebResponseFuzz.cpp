// Whatever a server answers on the loopback, the request ends, and its headers and text can be read.
#include "Platform/Web/URLConnection.h"
#include "Runtime/Bindings/Web/BindWeb.h"
#include "Runtime/Web/RegisterWeb.h"
#include "ScriptApi/Web/WWW.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/ScriptWorld.h"
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace UlmarEngine;

// Opened once and used by all runs. It does not block, so accept returns at once when no
// connection is waiting.
static int s_Listener;

static std::string Listen() {
    s_Listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    // Port 0 lets the system choose a free one, and getsockname then tells which it was.
    sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    if (bind(s_Listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(s_Listener, 8) != 0) abort();
    getsockname(s_Listener, reinterpret_cast<sockaddr*>(&address), &size);
    const std::string host = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    setenv("all_proxy", host.c_str(), 1); // wherever a redirect leads, it comes here
    // These would win over all_proxy for some hosts or schemes and let a request leave the
    // loopback.
    for (const char* name : {"no_proxy", "NO_PROXY", "http_proxy", "https_proxy", "HTTPS_PROXY"}) unsetenv(name);
    // The user and password give the request something to answer a 401 with.
    return "http://ann:secret@" + host + "/";
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const std::string s_URL = Listen();
    ScriptWorld world({RegisterWeb, BindWeb});
    const Ref<WWW> request = New<WWW>(s_URL);
    std::vector<int> answered;
    // Polling and answering take turns in one thread. Each connection gets the same bytes, so a
    // redirect is answered by the same redirect until the request gives up.
    while (!request->isDone()) {
        Web::PollConnections();
        const int client = accept(s_Listener, nullptr, nullptr);
        if (client < 0) continue;
        // A client that has hung up gives an error here instead of a signal. Nor may the call wait
        // for room in the socket's buffer, because the loop has to go on polling; what does not
        // fit is left out.
        send(client, data, size, MSG_NOSIGNAL | MSG_DONTWAIT);
        // Marks the end of the answer, which a response without a length needs. The socket itself
        // stays open until the request is done.
        shutdown(client, SHUT_WR);
        answered.push_back(client);
    }
    const linger kAtOnce = {1, 0}; // frees the port at once, as there are not enough of them otherwise
    for (int client : answered) {
        setsockopt(client, SOL_SOCKET, SO_LINGER, &kAtOnce, sizeof kAtOnce);
        close(client);
    }
    WWW::UnEscapeURL(request->text());
    return 0;
}

// Each seed opens another path: a quoted charset, chunks with a trailer, a refused login, a
// redirect and a compressed body. The last one gives its length of 22, as its zero bytes would
// otherwise end the string early.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    return {
        ToSeed(std::string(
            "HTTP/1.1 200 OK\r\nContent-Type: text/plain; charset=\"koi8-r\"\r\nContent-Length: 4\r\n\r\n%41+")),
        ToSeed(std::string("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n9\r\nUlmarWeb.\r\n0\r\nA: b\r\n\r\n")),
        ToSeed(std::string("HTTP/1.1 401 No\r\nWWW-Authenticate: Basic realm=\"x\"\r\nConnection: close\r\n\r\n")),
        ToSeed(std::string("HTTP/1.1 302 Found\r\nLocation: /there\r\nConnection: close\r\n\r\n")),
        ToSeed("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nConnection: close\r\n\r\n" +
               std::string("\x1F\x8B\x08\0\0\0\0\0\2\3KL\x04\0\xD7\x19\x8A\x07\2\0\0\0", 22))};
}
