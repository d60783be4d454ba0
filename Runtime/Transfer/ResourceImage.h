#pragma once
#include "Runtime/Core/Memory.h"
#include <string>

/// A file beside a serialized file, which holds the bytes of its arrays. A streamed one stays on disk: its users read
/// it from the path.
struct ResourceImage : Labeled<MemLabel::Resource> {
    ResourceImage(const std::string& imagePath, bool isStreamed);
    ~ResourceImage() { LabeledFree(data, MemLabel::Resource); }
    ResourceImage(const ResourceImage&) = delete;

    uint8_t* data = nullptr; // null when streamed
    size_t size = 0;
    const std::string path;
};
