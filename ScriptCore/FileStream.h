#pragma once
#include <cstdio>

#include "ScriptCore/Stream.h"
#include "ScriptCore/String.h"

namespace Script {

enum class FileMode {
    Create, ///< an existing file is emptied
    Open,   ///< a missing file throws FileNotFoundException
    Append  ///< starts at the end of the file; a missing file is created
};

class FileStream : public Stream {
public:
    static void Describe(Description<FileStream>& type);
    FileStream(const String& path, FileMode mode);
    ~FileStream() override;

    int Read(void* to, int count) override;
    void Write(const void* from, int count) override;
    int64_t Length() const override;
    void SetLength(int64_t length) override;
    void Close() override; ///< throws when buffered data can't be written

private:
    std::FILE* At(bool forWriting);
    [[noreturn]] void Fail(const char* what) const;
    std::FILE* m_File = nullptr;
    String m_Path;
    int64_t m_FilePosition = 0; ///< the position of m_File, which follows m_Position only when it is used
    bool m_WasWritten = false;
};

} // namespace Script
