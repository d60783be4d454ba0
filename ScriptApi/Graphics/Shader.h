#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// How surfaces are drawn. A Material adds the values.
class Shader : public Object {
public:
    static void Describe(Description<Shader>& type);
    static Ref<Shader> Find(const String& name);         ///< null if the game has no shader of that name
    static int32_t PropertyToID(const String& propName); ///< constant while the game runs; -1 for a null name
};

} // namespace UlmarEngine
