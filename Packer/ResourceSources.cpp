#include "Packer/ResourceSources.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"

std::string GetResourceSourcePath(std::string_view path) { return ULMAR_RESOURCES_FOLDER "/" + std::string(path); }

std::string ReadResourceSource(std::string_view path) {
    const std::string file = GetResourceSourcePath(path);
    std::string bytes;
    if (!ReadTextFile(bytes, file)) ReportError("The built-in resource's source %s can't be read.", file.c_str());
    return bytes;
}
