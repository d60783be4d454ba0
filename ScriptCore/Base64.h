#pragma once
#include <span>

#include "ScriptCore/Stream.h"
#include "ScriptCore/String.h"

namespace Script {

// Base64 with the standard alphabet and padding (RFC 4648).
String ToBase64String(std::span<const uint8_t> bytes);
Bytes FromBase64String(const String& text); ///< ignores white space; throws FormatException

} // namespace Script
