#pragma once
#include "ScriptApi/Events/PersistentCall.h"
#include <memory>

namespace UlmarEngine::Events {

/// The listeners that a scene stores. Their methods are looked up when the event is first invoked.
class UlmarEventBase : public ScriptObject, public ISerializationCallbackReceiver {
public:
    static void Describe(Description<UlmarEventBase>& type);
    String ToString() const override;
    void OnBeforeSerialize() override;
    void OnAfterDeserialize() override;

    virtual std::span<const Type* const> GetArgumentTypes() const = 0; ///< types of the arguments that listeners get
    /// The instance method that takes these arguments, in the target's class or the nearest of its bases; null when
    /// there is none. "set_enabled" is the setter of a property.
    static const Method* GetValidMethodInfo(const Ref<Object>& obj, const String& functionName,
                                            std::span<const Type* const> argumentTypes);

protected:
    /// Immutable; null if there are no stored calls.
    using BoundCalls = std::shared_ptr<const std::vector<InvokableCall>>;
    const BoundCalls& GetPersistentCalls() {
        RebuildPersistentCallsIfNeeded();
        return m_Calls;
    }
    void DirtyPersistentCalls();
    [[noreturn]] static void ThrowNullListener();

    PersistentCallGroup m_PersistentCalls;

private:
    void RebuildPersistentCallsIfNeeded();

    String m_TypeName; ///< full name of the event's class, stored for tools
    BoundCalls m_Calls;
    bool m_CallsDirty = true;
};

} // namespace UlmarEngine::Events
