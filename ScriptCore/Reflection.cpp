#include <cassert>
#include <cstring>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"

namespace Script {

namespace Inside {

void NameType(Type& type, const char* fullName, Attributes attributes, const Type* base) {
    type.name = fullName;
    type.attributes = attributes;
    type.base = base;
}
void AddInterface(Type& type, const Type& interface) { type.interfaces.push_back(&interface); }
void AddField(Type& type, const char* name, const Type& ofField, ptrdiff_t offset, Attributes attributes) {
    type.fields.push_back({{{attributes}, name, &ofField}, offset});
}
void AddProperty(Type& type, const char* name, Method get, Method set, Attributes attributes) {
    assert(get.call || set.parameters.size() == 1);
    const Type* ofProperty = get.call ? get.type : set.parameters[0].type;
    type.properties.push_back({{{attributes}, name, ofProperty}, std::move(get), std::move(set)});
}
void AddMethod(Type& type, Method method, Attributes attributes) {
    method.attributes = attributes;
    type.methods.push_back(std::move(method));
}
void AddEnumValue(Type& type, const char* name, int64_t value) { type.enumValues.emplace_back(name, value); }
Method MakeMethod(const char* name, const Type& result, std::initializer_list<Method::Parameter> parameters,
                  const std::type_info& signature, Call call) {
    return {{{}, name, &result}, parameters, nullptr, nullptr, &signature, call};
}

} // namespace Inside

void ISerializationCallbackReceiver::Describe(Description<ISerializationCallbackReceiver>& type) {
    type.Struct("UlmarEngine.ISerializationCallbackReceiver");
}

// A null value has no type, but a parameter needs a variable of its type: zero bytes make a null reference or text.
void* Value::Variable(const Type& parameter, bool isWritten) {
    if (parameter.kind == TypeKind::Object) return this;
    if (!m_Type) {
        m_Type = parameter.held == Type::HeldText ? &TypeOf<String>() : &TypeOf<AnyRef>();
        std::memset(m_Inside, 0, kInside);
    } else if (isWritten && m_Type->held == Type::HeldOutside) {
        *this = m_Type->GetValue(m_Outside); // copies of this value share the old memory
    }
    return const_cast<void*>(Data());
}
void Value::DropNullVariable() {
    if (m_Type && (m_Type->held == Type::HeldText || m_Type->held == Type::HeldReference) && !m_Outside)
        m_Type = nullptr;
}

bool Method::Invoke(ScriptObject* self, std::span<Value> arguments, Value* result) const {
    constexpr size_t kMost = 16;
    if (arguments.size() != parameters.size() || arguments.size() > kMost) return false;
    if (!self && !function) throw NullReferenceException();
    for (size_t i = 0; i < arguments.size(); ++i)
        if (!arguments[i].ConvertTo(*parameters[i].type)) return false;
    void* variables[kMost];
    for (size_t i = 0; i < arguments.size(); ++i)
        variables[i] = arguments[i].Variable(*parameters[i].type, parameters[i].byReference);
    struct CleanUp {
        std::span<Value> arguments;
        ~CleanUp() {
            for (Value& argument : arguments) argument.DropNullVariable();
        }
    } cleanUp{arguments};
    call(*this, self, variables, result);
    return true;
}

} // namespace Script
