/*
 * Keeps a delegate's calls in a list that is replaced, not edited. Add and Remove change a copy
 * and hand it to Set, so whoever still holds the old list sees no change. A delegate with nothing
 * to call has a null m_Calls instead of an empty list, and the code that reads the last call
 * relies on that.
 */
#include "ScriptCore/Delegate.h"

#include <algorithm>

#include "ScriptCore/Exception.h"

namespace Script::Inside {

bool DelegateCall::operator==(const DelegateCall& other) const {
    if (method != other.method) return false;
    if (object.Record() == other.object.Record()) return true;
    auto *function = object.Record()->object, *otherFunction = other.object.Record()->object;
    // Only functions, which have no method, can be equal across different records, and their own
    // Equals decides. The same method on two objects makes two different calls.
    return !method && function->Equals(otherFunction);
}

AnyDelegate::AnyDelegate(DelegateCall call) {
    if (call.method && !call.object.Record()) throw ArgumentNullException("A delegate needs an object for its method.");
    std::vector<DelegateCall> list;
    list.push_back(std::move(call));
    Set(std::move(list));
}
void AnyDelegate::Set(std::vector<DelegateCall> list) {
    // Removing the last call ends here with null, which keeps back() valid wherever m_Calls is
    // set.
    m_Calls = list.empty() ? Shared<Calls>() : Shared(new Calls{std::move(list)});
}
const std::vector<DelegateCall>& AnyDelegate::ThrowNothingToCall() {
    throw NullReferenceException("A delegate without anything to call was called.");
}

void AnyDelegate::Add(const AnyDelegate& other) {
    if (!m_Calls || !other.m_Calls) {
        // An empty delegate takes over the other's list without copying it. Adding an empty one
        // changes nothing.
        if (!m_Calls) *this = other;
        return;
    }
    auto both = m_Calls->list;
    both.insert(both.end(), other.m_Calls->list.begin(), other.m_Calls->list.end());
    Set(std::move(both));
}
void AnyDelegate::Remove(const AnyDelegate& other) {
    if (!m_Calls || !other.m_Calls) return;
    auto rest = m_Calls->list;
    auto& gone = other.m_Calls->list;
    // Looks for the other's calls as one unbroken run, the last one if there are several. Taking A
    // B from A B C A B leaves A B C; taking A C from A B C changes nothing.
    auto from = std::find_end(rest.begin(), rest.end(), gone.begin(), gone.end());
    if (from == rest.end()) return;
    rest.erase(from, from + ptrdiff_t(gone.size()));
    Set(std::move(rest));
}
bool AnyDelegate::Equals(const AnyDelegate& other) const {
    return m_Calls == other.m_Calls || (m_Calls && other.m_Calls && m_Calls->list == other.m_Calls->list);
}

AnyRef AnyDelegate::Target() const {
    // For a function the stored object is the function itself, so the answer is null.
    return m_Calls && m_Calls->list.back().method ? m_Calls->list.back().object : AnyRef();
}
const Method* AnyDelegate::GetMethod() const {
    if (!m_Calls || !m_Calls->list.back().method) return nullptr;
    auto& last = m_Calls->list.back();
    auto* object = last.object.Record()->object;
    // A method description stored with the call wins. Otherwise the object's type is searched,
    // which needs an object that still exists.
    return last.described || !object ? last.described : object->GetType().FindMethod(last.method);
}
bool AnyDelegate::HasParameters(const Method& method, std::initializer_list<const Type*> parameters) {
    // Types must be identical, without conversions. Given both ends of both lists, std::equal also
    // refuses a different number of parameters.
    return method.type == &TypeOf<void>() && !method.function &&
           std::equal(
               parameters.begin(), parameters.end(), method.parameters.begin(), method.parameters.end(),
               [](const Type* type, const Method::Parameter& own) { return type == own.type && !own.byReference; });
}

} // namespace Script::Inside
