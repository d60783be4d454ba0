#include "ScriptCore/Ref.h"

#include "ScriptCore/Equality.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"

namespace Script {

void ObjectRecord::Release() {
    int left = references.fetch_sub(1, std::memory_order_acq_rel) - 1;
    if (left == 1 && counted) {
        counted = false;
        delete object;
    } else if (left == 0) {
        delete this;
    }
}

ScriptObject::~ScriptObject() {
    if (!m_Record) return;
    m_Record->object = nullptr;
    m_Record->alive = false;
    m_Record->Release();
}
ObjectRecord& ScriptObject::Record() const {
    if (!m_Record) m_Record = new ObjectRecord{const_cast<ScriptObject*>(this)};
    return *m_Record;
}
int32_t ScriptObject::GetHashCode() const { return int32_t(reinterpret_cast<intptr_t>(this) >> 4); }
String ScriptObject::ToString() const { return GetType().name; }

AnyRef::AnyRef(int32_t instanceID, const Type& type) {
    if (!instanceID) return;
    m_Record = new ObjectRecord{nullptr};
    m_Record->instanceID = instanceID;
    m_Record->type = &type;
    m_Record->alive = false;
    m_Record->pending = true;
}
bool AnyRef::Find() const {
    ScriptObject* object = ObjectRecord::find ? ObjectRecord::find(m_Record->instanceID) : nullptr;
    if (!object || !m_Record->type->IsAssignableFrom(object->GetType())) return false;
    *const_cast<AnyRef*>(this) = AnyRef(object);
    return true;
}
ScriptObject* AnyRef::FindOrThrow() const {
    if (m_Record && m_Record->pending && Find()) return m_Record->object;
    throw NullReferenceException();
}

bool AreEqual(const AnyRef& a, const AnyRef& b) {
    ObjectRecord *left = a.Record(), *right = b.Record();
    if (left == right || !left || !right) return left == right;
    // Once its memory is gone, an object equals all others that the engine has destroyed.
    return left->object ? left->object->Equals(right->object) : !a && !b;
}
int HashOf(const AnyRef& object) {
    auto* record = object.Record();
    return !record ? 0 : record->object ? record->object->GetHashCode() : record->instanceID;
}

} // namespace Script
