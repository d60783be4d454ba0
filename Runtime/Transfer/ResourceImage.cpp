#include "Runtime/Transfer/ResourceImage.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"

ResourceImage::ResourceImage(const std::string& imagePath, bool isStreamed) : path(imagePath) {
    if (isStreamed) return;
    const size_t length = GetFileLength(path);
    data = static_cast<uint8_t*>(LabeledMalloc(length, 16, MemLabel::Resource));
    File file;
    const bool isOpen = file.Open(path, kReadFile, kSilentOpen);
    if (isOpen) size = file.Read(0, data, length); // less if the file is cut short
    if (!isOpen || size != length)
        ReportError("Resource image couldn't be loaded completely\n[File '%s']", path.c_str());
}
