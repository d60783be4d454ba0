/*
 * Throws, from ordinary functions, the exceptions that the Dictionary template needs whatever its
 * key and value types.
 */
#include "ScriptCore/Dictionary.h"

#include "ScriptCore/Exception.h"

namespace Script {

void ThrowKeyNotFound() { throw KeyNotFoundException("The dictionary has no such key. Set adds one."); }
void ThrowKeyIsThere() { throw ArgumentException("The dictionary has this key."); }
void ThrowKeyIsNull() { throw ArgumentNullException("A key can't be null."); }

} // namespace Script
