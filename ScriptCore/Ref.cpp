#include "ScriptCore/Ref.h"

#include <cassert>
#include <mutex>

#include "ScriptCore/Equality.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"

namespace Script {

/// Added to the atomic count of a biased record. It stays positive when other threads release references that the
/// script thread has counted.
static constexpr int32_t kBias = 1 << 30;

namespace {
struct PendingRecords {
    std::mutex mutex;
    std::vector<ObjectRecord*> records;
};
PendingRecords& GetPendingRecords() {
    static auto* const pending = new PendingRecords; // static references are released after main has returned
    return *pending;
}
} // namespace

void ObjectRecord::ReleaseAtomically() {
    const int32_t left = m_References.fetch_sub(1, std::memory_order_acq_rel) - 1;
    assert(left >= 0);
    if (left == 1 && counted) {
        counted = false;
        EndMethods();
        delete object;
    } else if (left == 0) {
        if (pending) {
            auto& [mutex, records] = GetPendingRecords();
            std::lock_guard lock(mutex);
            records.back()->m_PendingIndex = m_PendingIndex;
            records[m_PendingIndex] = records.back();
            records.pop_back();
        }
        delete this;
    }
}

int32_t ObjectRecord::CountReferences() const {
    assert(isScriptThread || !m_IsBiased);
    return m_References + (m_IsBiased ? m_ScriptThreadReferences - kBias : 0) - (object ? 1 : 0);
}

void ObjectRecord::BeginEngineOwnership() {
    if (!std::exchange(m_IsBiased, true)) m_References += kBias;
}
void ObjectRecord::EndEngineOwnership() {
    if (std::exchange(m_IsBiased, false)) m_References += std::exchange(m_ScriptThreadReferences, 0) - kBias;
}

void ObjectRecord::MakePending(const Type& expected) {
    type = &expected;
    alive = false;
    if (std::exchange(pending, true)) return;
    auto& [mutex, records] = GetPendingRecords();
    std::lock_guard lock(mutex);
    m_PendingIndex = uint32_t(records.size());
    records.push_back(this);
}

std::vector<int32_t> ObjectRecord::GetPendingReferences() {
    auto& [mutex, records] = GetPendingRecords();
    std::lock_guard lock(mutex);
    std::vector<int32_t> ids;
    for (const ObjectRecord* record : records)
        ids.insert(ids.end(), size_t(record->CountReferences()), record->instanceID);
    return ids;
}

ScriptObject::~ScriptObject() {
    if (!m_Record) return;
    m_Record->EndMethods();
    m_Record->object = nullptr;
    m_Record->alive = false;
    m_Record->EndEngineOwnership();
    m_Record->Release();
}
ObjectRecord& ScriptObject::MakeRecord() const {
    m_Record = new ObjectRecord(const_cast<ScriptObject*>(this));
    return *m_Record;
}
int32_t ScriptObject::GetHashCode() const { return int32_t(reinterpret_cast<intptr_t>(this) >> 4); }
String ScriptObject::ToString() const { return GetType().name; }

AnyRef::AnyRef(int32_t instanceID, const Type& type) {
    if (!instanceID) return;
    m_Record = new ObjectRecord(nullptr);
    m_Record->instanceID = instanceID;
    m_Record->MakePending(type);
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
