#pragma once
#include <span>

#include "ScriptCore/Stream.h"

namespace Script {

/// A character encoding. What can't be encoded or decoded becomes U+FFFD, or '?' in ASCII.
class Encoding {
public:
    static const Encoding UTF8, Unicode, ASCII; ///< Unicode is UTF-16 in little-endian order
    /// Finds an encoding by any of its usual names: "ISO-8859-1", "latin1". Throws ArgumentException for others.
    static Encoding GetEncoding(const String& name);

    const char* WebName() const { return m_WebName; } ///< as in a media type's charset
    Bytes GetBytes(const String& text) const;
    String GetString(std::span<const uint8_t> bytes) const;

private:
    constexpr explicit Encoding(const char* webName) : m_WebName(webName) {}
    bool Is(const Encoding& other) const { return m_WebName == other.m_WebName; }
    const char* m_WebName;
};

} // namespace Script
