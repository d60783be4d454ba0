/*
 * Checks positions and reads whole streams for streams in general, and implements one over an
 * array of bytes, where Read and Write advance the shared m_Position and SetLength alone decides
 * whether the array may grow.
 */
#include "ScriptCore/Stream.h"

#include <algorithm>
#include <cstring>

#include "ScriptCore/Exception.h"
#include "ScriptCore/MemoryStream.h"
#include "ScriptCore/Type.h"

namespace Script {

void Stream::Describe(Description<Stream>& type) { type.Class<ScriptObject>("System.IO.Stream"); }
void Stream::SetPosition(int64_t position) {
    if (position < 0) throw ArgumentOutOfRangeException("A stream has no place before its start.");
    m_Position = position;
}
Bytes Stream::ReadAll() {
    SetPosition(0);
    if (Length() > INT32_MAX) throw NotSupportedException("An array can't hold more than 2 GB.");
    Bytes bytes(static_cast<size_t>(Length()));
    bytes.resize(size_t(Read(bytes.data(), bytes.Count())));
    return bytes;
}

void MemoryStream::Describe(Description<MemoryStream>& type) { type.Class<Stream>("System.IO.MemoryStream"); }
int MemoryStream::Read(void* to, int count) {
    // A position behind the end leaves a negative remainder, which becomes 0 bytes: with length
    // 10, position 8 and count 5 this reads 2, at position 12 none.
    count = int(std::clamp<int64_t>(Length() - m_Position, 0, count));
    if (count) std::memcpy(to, m_Bytes.data() + m_Position, size_t(count));
    m_Position += count;
    return count;
}
void MemoryStream::Write(const void* from, int count) {
    if (m_Position + count > Length()) SetLength(m_Position + count);
    if (count) std::memcpy(m_Bytes.data() + m_Position, from, size_t(count));
    m_Position += count;
}
void MemoryStream::SetLength(int64_t length) {
    if (length > Length() && !m_CanGrow) throw NotSupportedException("A stream over given bytes can't grow.");
    if (length < 0 || length > INT32_MAX) throw ArgumentOutOfRangeException("A stream in memory holds up to 2 GB.");
    m_Bytes.resize(size_t(length));
    // A position behind the new end is pulled back to it. Write asks for a length that covers its
    // position, so there it stays.
    m_Position = std::min(m_Position, length);
}

} // namespace Script
