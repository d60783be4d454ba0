#pragma once
#include "Tests/Support/ChildProcess.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unistd.h>

/// An HTTP and an HTTPS server on the loopback, the latter with a self-signed certificate. WebServer.py says what they
/// answer; a test may bring a script of its own that starts the same way.
class WebServer {
public:
    explicit WebServer(const char* script = "Tests/Support/WebServer.py") : m_Process({"python3", script, folder}) {
        setenv("no_proxy", "*", 1);
        std::istringstream(m_Process.ReadLine()) >> port >> securePort;
    }
    ~WebServer() { std::filesystem::remove_all(folder); }

    std::string URL(const std::string& path, const std::string& host = "127.0.0.1") const {
        return "http://" + host + ":" + port + path;
    }
    std::string Publish(const std::string& name, std::string_view bytes) const { // returns its URL
        std::ofstream(folder + "/" + name, std::ios::binary) << bytes;
        return URL("/" + name);
    }

    const std::string folder = MakeFolder();
    std::string port, securePort;

private:
    static std::string MakeFolder() {
        std::string path = std::filesystem::temp_directory_path() / "ulmar-web-XXXXXX";
        return mkdtemp(path.data());
    }
    ChildProcess m_Process;
};
