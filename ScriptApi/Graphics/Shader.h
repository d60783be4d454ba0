#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

class Shader : public Object {
public:
    static void Describe(Description<Shader>& type);
    static Ref<Shader> Find(const String& name);         ///< null when the game has none of that name
    static int32_t PropertyToID(const String& propName); ///< the same for as long as the game runs; -1 for null
};

} // namespace UlmarEngine
