#pragma once
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

namespace Mtl {
/// Memory that CPU and GPU share. A draw reads it when its command buffer runs, not when it is encoded.
class Buffer {
public:
    /// Filled with zeros when no bytes are given.
    static std::shared_ptr<Buffer> Create(const void* bytes, size_t length) {
        auto buffer = std::make_shared<Buffer>();
        buffer->m_Bytes.resize(length);
        if (bytes && length) memcpy(buffer->GetContents(), bytes, length);
        return buffer;
    }

    uint8_t* GetContents() { return m_Bytes.data(); }
    size_t GetLength() const { return m_Bytes.size(); }

    std::string label;

private:
    std::vector<uint8_t> m_Bytes;
};
} // namespace Mtl
