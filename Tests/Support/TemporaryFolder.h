#pragma once
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

/// An empty folder for a test's files. It goes with them when the test ends, also when that fails, and no other run of
/// the same test has the same one:
///     const TemporaryFolder folder;
///     const std::string path = folder / "plate.png";
class TemporaryFolder {
public:
    TemporaryFolder() = default;
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    std::string operator/(const std::string& name) const { return path + '/' + name; }

    const std::string path = Make();

private:
    static std::string Make() {
        std::string name = std::filesystem::temp_directory_path() / "ulmar-test-XXXXXX";
        if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder could be made: " + name);
        return name;
    }
};

/// While it lives, temporary folders are made inside it, by this process and by those that it starts. So it takes along
/// what a process leaves that ends without its destructors.
class TemporaryRoot : public TemporaryFolder {
public:
    TemporaryRoot() { setenv("TMPDIR", path.c_str(), 1); }
    ~TemporaryRoot() { setenv("TMPDIR", m_Before.c_str(), 1); }

private:
    const std::string m_Before = std::filesystem::temp_directory_path();
};
