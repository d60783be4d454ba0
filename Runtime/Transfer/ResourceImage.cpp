#include "Runtime/Transfer/ResourceImage.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"

ResourceImage::ResourceImage(const std::string& imagePath, bool isStreamed) : path(imagePath) {
    if (isStreamed) return;
    size = GetFileLength(path);
    data = static_cast<uint8_t*>(LabeledMalloc(size, 16, MemLabel::Resource));
    File file;
    if (!file.Open(path, kReadFile, kSilentOpen) || file.Read(0, data, size) != size)
        ReportError("Resource image couldn't be loaded completely");
}
