#pragma once
#include <span>

#include "ScriptCore/Stream.h"
#include "ScriptCore/String.h"

namespace Script {

// The standard alphabet, with padding (RFC 4648).
String ToBase64String(std::span<const uint8_t> bytes);
Bytes FromBase64String(const String& text); ///< passes over white space; FormatException for anything else

} // namespace Script
