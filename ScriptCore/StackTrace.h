#pragma once
#include <string>
#include <vector>

namespace Script {

/// The functions that were running when it was made. That costs a microsecond; finding their names costs more, so it is
/// left for when somebody asks.
class StackTrace {
public:
    StackTrace();

    struct Frame {
        std::string function; ///< with its parameter types
        std::string file;     ///< empty in a build without debug information
        int line = 0;
    };
    std::vector<Frame> Frames() const; ///< innermost first
    std::string ToString() const;      ///< "Door::Hit(int) (at Door.cpp:12)", one a line

private:
    void* m_Addresses[32];
    int m_Depth;
};

std::string Demangled(const char* symbol); ///< the C++ name that stands behind one of the linker's

} // namespace Script
