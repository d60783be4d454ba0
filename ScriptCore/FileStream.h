#pragma once
#include <cstdio>

#include "ScriptCore/Stream.h"
#include "ScriptCore/String.h"

namespace Script {

enum class FileMode {
    Create, ///< or empty the one that is there
    Open,   ///< FileNotFoundException when there is none
    Append  ///< at the end of the one that is there, or of a new one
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
    void Close() override; ///< throws when not all could be stored

private:
    std::FILE* At(bool forWriting);
    [[noreturn]] void Fail(const char* what) const;
    std::FILE* m_File = nullptr;
    String m_Path;
    int64_t m_FilePosition = 0; ///< where the file stands
    bool m_WasWritten = false;
};

} // namespace Script
