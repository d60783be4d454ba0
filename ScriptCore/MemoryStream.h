#pragma once
#include "ScriptCore/Stream.h"

namespace Script {

class MemoryStream : public Stream {
public:
    static void Describe(Description<MemoryStream>& type);
    MemoryStream() = default; ///< an empty stream that grows as it is written
    /// A stream over given bytes, which can't grow.
    explicit MemoryStream(Bytes bytes) : m_Bytes(std::move(bytes)), m_CanGrow(false) {}

    int Read(void* to, int count) override;
    void Write(const void* from, int count) override;
    int64_t Length() const override { return m_Bytes.Count(); }
    void SetLength(int64_t length) override;
    const Bytes& ToArray() const { return m_Bytes; }

private:
    Bytes m_Bytes;
    bool m_CanGrow = true;
};

} // namespace Script
