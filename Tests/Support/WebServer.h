#pragma once
#include "Tests/Support/ChildProcess.h"
#include "Tests/Support/TemporaryFolder.h"
#include <cstdlib>
#include <fstream>
#include <sstream>

/// An HTTP and an HTTPS server on the loopback, the latter with a self-signed certificate. WebServer.py says what they
/// answer; a test may bring a script of its own that starts the same way.
class WebServer {
public:
    explicit WebServer(const char* script = "Tests/Support/WebServer.py")
        : m_Process({"python3", script, folder.path}) {
        setenv("no_proxy", "*", 1);
        std::istringstream(m_Process.ReadLine()) >> port >> securePort;
    }

    std::string URL(const std::string& path, const std::string& host = "127.0.0.1") const {
        return "http://" + host + ":" + port + path;
    }
    std::string Publish(const std::string& name, std::string_view bytes) const { // returns its URL
        std::ofstream(folder / name, std::ios::binary) << bytes;
        return URL("/" + name);
    }

    const TemporaryFolder folder;
    std::string port, securePort;

private:
    ChildProcess m_Process;
};
