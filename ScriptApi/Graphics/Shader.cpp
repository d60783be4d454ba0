/*
 * Looks up shaders and property numbers by name through two engine functions. Both calls are
 * static, so neither needs a shader at hand.
 */
#include "ScriptApi/Graphics/Shader.h"

namespace UlmarEngine {
namespace {
Native<Ref<Shader>(const String&)> find{"UlmarEngine.Shader::Find"};
Native<int32_t(const String&)> propertyToID{"UlmarEngine.Shader::PropertyToID"};
} // namespace

void Shader::Describe(Description<Shader>& type) { type.Class<Object>("UlmarEngine.Shader"); }
Ref<Shader> Shader::Find(const String& name) { return find(name); }
int32_t Shader::PropertyToID(const String& propName) { return propertyToID(propName); }

} // namespace UlmarEngine
