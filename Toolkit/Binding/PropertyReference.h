#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine::Brix {

/// Refers to a public field or property of a component by name, and looks it up on first use. Writing converts any
/// value to a string, strings to ints and floats, and floats to ints.
class PropertyReference : public ScriptObject {
public:
    static void Describe(Description<PropertyReference>& type);
    PropertyReference() = default;
    PropertyReference(Ref<Component> target, String fieldName)
        : mTarget(std::move(target)),
          mName(std::move(fieldName)) {}

    const Ref<Component>& target() const { return mTarget; }
    void SetTarget(const Ref<Component>& target) { Set(target, mName); }
    const String& name() const { return mName; }
    void SetName(const String& name) { Set(mTarget, name); }
    void Set(Ref<Component> target, String methodName);
    void Clear() { Set(nullptr, nullptr); }
    void Reset(); ///< has the member looked up again

    bool isValid() const { return mTarget && !String::IsNullOrEmpty(mName); }
    bool isEnabled() const;
    bool Cache();                  ///< looks the member up; returns false if there is none
    const Type& GetPropertyType(); ///< returns the type of void if there is no such member
    Value Get();
    bool Set(Value value); ///< returns false, usually with an error, if the value can't be set

    bool Convert(Value& value); ///< converts to the member's type
    static bool Convert(Value& value, const Type& from, const Type& to);
    // These only test whether a conversion is possible.
    static bool Convert(const Type& from, const Type& to);
    static bool Convert(Value value, const Type& to);

    bool Equals(const ScriptObject* other) const override; ///< an invalid reference equals null
    int32_t GetHashCode() const override;
    String ToString() const override { return ToString(mTarget, mName); }
    static String ToString(const Ref<Component>& comp, const String& property); ///< for example "UILabel.text"

private:
    bool Resolve();
    bool Write(Value value, bool prefersField);

    Ref<Component> mTarget;
    String mName;
    const Field* mField = nullptr;
    const Property* mProperty = nullptr;
};

} // namespace UlmarEngine::Brix
