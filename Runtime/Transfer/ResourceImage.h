#pragma once
#include "Runtime/Core/Memory.h"
#include <string>

/// A file beside a serialized file, whose bytes arrays refer to by their place in it. One that is streamed stays on
/// disk: whoever plays it reads from the path.
struct ResourceImage : Labeled<MemLabel::Resource> {
    ResourceImage(const std::string& imagePath, bool isStreamed);
    ~ResourceImage() { LabeledFree(data, MemLabel::Resource); }
    ResourceImage(const ResourceImage&) = delete;

    uint8_t* data = nullptr; // null when streamed
    size_t size = 0;
    const std::string path;
};
