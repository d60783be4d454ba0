#pragma once
#include <cstddef>

// Scripts and engine have their own definitions of many structures and enums, and exchange them as bytes and numbers.
// The bindings assert that both definitions agree:
//     ASSERT_SAME_VALUE(kTexWrapClamp, UlmarEngine::TextureWrapMode::Clamp);
//     ASSERT_SAME_FIELD(AABB, extent, UlmarEngine::Bounds, extents);

#define ASSERT_SAME_VALUE(engineValue, scriptValue)                                                                    \
    static_assert(static_cast<long long>(engineValue) == static_cast<long long>(scriptValue))

#define ASSERT_SAME_FIELD(EngineType, engineField, ScriptType, scriptField)                                            \
    static_assert(sizeof(EngineType) == sizeof(ScriptType) &&                                                          \
                  offsetof(EngineType, engineField) == offsetof(ScriptType, scriptField) &&                            \
                  sizeof(EngineType::engineField) == sizeof(ScriptType::scriptField))
