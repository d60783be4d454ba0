#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine::Brix {

/// A described public field or property of a component, by name. It is looked up on first use. Writing converts:
/// anything to a text, a text to an int or a float, and a float to an int.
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
    void Reset(); ///< the member is looked up again

    bool isValid() const { return mTarget && !String::IsNullOrEmpty(mName); }
    bool isEnabled() const;
    bool Cache();                  ///< false when there is no such member
    const Type& GetPropertyType(); ///< void when there is none
    Value Get();
    bool Set(Value value); ///< a value that can't be converted is logged

    bool Convert(Value& value); ///< for this member
    static bool Convert(Value& value, const Type& from, const Type& to);
    // These only ask.
    static bool Convert(const Type& from, const Type& to);
    static bool Convert(Value value, const Type& to);

    bool Equals(const ScriptObject* other) const override; ///< null equals one that is not valid
    int32_t GetHashCode() const override;
    String ToString() const override { return ToString(mTarget, mName); }
    static String ToString(const Ref<Component>& comp, const String& property); ///< "UILabel.text"

private:
    bool Resolve();
    bool Write(Value value, bool prefersField);

    Ref<Component> mTarget;
    String mName;
    const Field* mField = nullptr;
    const Property* mProperty = nullptr;
};

} // namespace UlmarEngine::Brix
