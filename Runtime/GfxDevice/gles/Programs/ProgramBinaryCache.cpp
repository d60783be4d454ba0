#include "Runtime/GfxDevice/gles/Programs/ProgramBinaryCache.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/StandardFolders.h"
#include "Runtime/Core/Hash/SHA1.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <cstring>

static std::string s_Folder;

bool InitProgramBinaryCache(const std::string& renderer) {
    for (const char* broken : {"Immersion", "GC1000"})
        if (renderer.find(broken) != renderer.npos) return false;
    GLint formatCount = 0;
    if (gl.GetProgramBinary && gl.ProgramBinary) gl.GetIntegerv(GL_NUM_PROGRAM_BINARY_FORMATS, &formatCount);
    if (formatCount <= 0) return false;
    std::string caches = GetTemporaryCachePath();
    if (caches.empty()) return false;
    s_Folder = caches + "/UlmarShaderCache/";
    CreateDirectory(s_Folder);
    return true;
}

std::string GetProgramBinaryPath(std::string_view vertexText, std::string_view fragmentText) {
    std::string both(vertexText);
    both += '\0';
    both += fragmentText;
    return s_Folder + SHA1ToHexString(both.data(), both.size());
}

// A file holds the binary's format (32 bits), then the binary.

bool LoadProgramBinary(uint32_t program, const std::string& path) {
    uint32_t format;
    size_t length = GetFileLength(path);
    if (length < sizeof format || length > size_t(INT32_MAX)) return false;
    TempVector<char> file(length);
    if (!ReadFileIntoBuffer(path, file.data(), length)) return false;
    memcpy(&format, file.data(), sizeof format);
    gl.ProgramBinary(program, format, file.data() + sizeof format, GLsizei(length - sizeof format));
    GLint isLinked = GL_FALSE;
    gl.GetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) gl.GetError(); // clears the error that an unknown format causes
    return isLinked;
}

void SaveProgramBinary(uint32_t program, const std::string& path) {
    GLint length = 0;
    gl.GetProgramiv(program, GL_PROGRAM_BINARY_LENGTH, &length);
    if (length <= 0) return;
    GLenum format = 0;
    TempVector<char> contents(sizeof format + size_t(length));
    gl.GetProgramBinary(program, length, &length, &format, contents.data() + sizeof format);
    memcpy(contents.data(), &format, sizeof format);
    FILE* file = OpenFileStdio(path, kWriteNewFile);
    if (!file) return;
    size_t size = sizeof format + size_t(length);
    bool isWritten = fwrite(contents.data(), 1, size, file) == size;
    if (fclose(file) || !isWritten) DeleteFileOrDirectory(path); // removes an incomplete file, as from a full disk
}
