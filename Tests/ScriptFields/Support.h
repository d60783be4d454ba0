#pragma once
#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

/// Stores the fields of a script object, without an engine object around them.
SerializedBytes Write(ScriptObject& object, const Type& type);
void Read(ScriptObject& object, const Type& type, std::span<const uint8_t> bytes);
template <class T> SerializedBytes Write(T& object) { return Write(object, TypeOf<T>()); }
template <class T> void Read(T& object, std::span<const uint8_t> bytes) { Read(object, TypeOf<T>(), bytes); }

/// Hexadecimal, in groups of four bytes: "01000000 2a000000".
std::string Hex(std::span<const uint8_t> bytes);
/// The type tree, one node a line: name, type, size, meta flags that aren't inherited, and the version if not 1.
std::string DescribeFields(const Type& type);
std::string StoredNames(const Type& type); ///< "a b c"
