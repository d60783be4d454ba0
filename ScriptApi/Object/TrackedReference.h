#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// The script half of an engine record that is no object of its own, such as an animation state.
class TrackedReference : public ScriptObject {
public:
    static void Describe(Description<TrackedReference>& type) {
        type.Class<ScriptObject>("UlmarEngine.TrackedReference");
    }
    bool Equals(const ScriptObject* other) const override {
        auto* reference = dynamic_cast<const TrackedReference*>(other);
        return m_Ptr == (reference ? reference->m_Ptr : nullptr);
    }
    int32_t GetHashCode() const override { return int32_t(reinterpret_cast<intptr_t>(m_Ptr)); }

    void* m_Ptr = nullptr; ///< null once the record is gone; the reference then equals null
};

inline bool operator==(const Ref<TrackedReference>& left, const Ref<TrackedReference>& right) {
    void* leftRecord = left.Record() ? left->m_Ptr : nullptr;
    void* rightRecord = right.Record() ? right->m_Ptr : nullptr;
    return leftRecord == rightRecord;
}
template <std::derived_from<TrackedReference> T> bool operator==(const Ref<T>& left, std::nullptr_t) {
    return !left.Record() || !left->m_Ptr;
}

} // namespace UlmarEngine
