#include "Platform/Web/FileConnection.h"
#include <filesystem>
#include <fstream>

namespace Web {
namespace {
constexpr int kMostOpenFiles = 16; // later requests wait their turn: the system limits a program's files
int s_OpenFiles = 0;

/// Reads one block in each step, so that a large file doesn't delay a frame.
class FileConnection final : public URLConnection {
public:
    FileConnection(std::string path, URLConnectionDelegate& delegate)
        : URLConnection(delegate),
          m_Path(std::move(path)) {}
    ~FileConnection() override { CloseFile(); }

private:
    bool Advance() override {
        const bool moves = !IsOver() && (m_File.is_open() || s_OpenFiles < kMostOpenFiles);
        if (moves) m_File.is_open() ? ReadBlock() : OpenFile();
        if (IsOver()) CloseFile();
        return moves;
    }

    void OpenFile() {
        std::error_code error;
        if (std::filesystem::is_regular_file(m_Path, error))
            m_File.open(m_Path, std::ios::binary); // only regular files, since a pipe would block
        if (!m_File.is_open()) return Fail("There is no file '" + m_Path + "' that can be read.");
        ++s_OpenFiles;
        m_Delegate.DidReceiveResponse({});
    }

    void CloseFile() {
        if (!m_File.is_open()) return;
        m_File.close();
        --s_OpenFiles;
    }

    void ReadBlock() {
        uint8_t block[64 * 1024];
        m_File.read(reinterpret_cast<char*>(block), sizeof block);
        if (m_File.gcount() > 0) m_Delegate.DidReceiveData({block, size_t(m_File.gcount())});
        if (IsOver()) return;
        if (m_File.bad()) return Fail("The file could not be read to its end.");
        if (m_File.eof()) Finish();
    }

    const std::string m_Path;
    std::ifstream m_File;
};
} // namespace

std::unique_ptr<URLConnection> OpenFileConnection(std::string path, URLConnectionDelegate& delegate) {
    return std::make_unique<FileConnection>(std::move(path), delegate);
}
} // namespace Web
