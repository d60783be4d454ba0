#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Encoding.h"

/// Escapes bytes for URLs ("%2f", a blank as '+') and for encoded words in headers ("=2F", a blank as '_').
namespace UlmarEngine::WWWTranscoder {

Bytes URLEncode(std::span<const uint8_t> toEncode);
String URLEncode(const String& toEncode, const Encoding& e);
/// An escape without two hexadecimal digits becomes '?'; one that the text's end cuts short stays as it is.
String URLDecode(const String& toDecode, const Encoding& e);
String QPEncode(const String& toEncode, const Encoding& e);

bool SevenBitClean(std::span<const uint8_t> input); ///< all of it is printable ASCII
bool SevenBitClean(const String& s, const Encoding& e);

} // namespace UlmarEngine::WWWTranscoder
