#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ReparentedEvent.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

/// Visits all descendants, parents before children, without recursion: hierarchies may be deep. Each visit gets the
/// result of its parent's visit. Visits must not change the hierarchy.
template <class F> void Transform::ForEachBelow(int answer, F visit) {
    struct Parent {
        const Transform* transform;
        int answer;
    };
    TempVector<Parent> open;
    auto add = [&](const Transform& parent, int parentsAnswer) {
        if (!parent.m_Children.begin()) return;
        __builtin_prefetch(parent.m_Children.begin());
        open.push_back({&parent, parentsAnswer});
    };
    add(*this, answer);
    for (size_t i = 0; i < open.size(); ++i) {
        // Big hierarchies don't fit the caches, so the next children are prefetched while these are visited.
        constexpr size_t kAhead = 3, kMost = 16;
        if (i + kAhead < open.size()) {
            const auto& next = open[i + kAhead].transform->m_Children;
            for (size_t c = 0; c < std::min(next.size(), kMost); ++c) __builtin_prefetch(&next[c]->m_IsWorldValid, 1);
        }
        const Parent parent = open[i];
        for (const ImmediatePtr<Transform>& child : parent.transform->m_Children)
            add(*child, visit(*child, parent.answer));
    }
}

void Transform::ForgetWorldMatrices() {
    m_IsWorldValid = false, m_HasChanged = true;
    ForEachBelow(0, [](Transform& child, int) {
        child.m_IsWorldValid = false, child.m_HasChanged = true;
        return 0;
    });
}

/// What a transform's changes are for its children: whatever they were, they move what hangs below.
static int PassDown(int changes) { return (changes & ~kAlsoByItself) | kThroughAncestor | kPositionChanged; }

static int Merge(int inherited, int pending) {
    return inherited | pending | (inherited && pending ? kAlsoByItself : 0);
}

void Transform::NotifyTransformChange(int changes) {
    // All matrices are invalidated before any message is sent, since receivers may change the hierarchy.
    TempVector<std::pair<Transform*, int>> listeners;
    constexpr int kTellEveryone = kParentChanged | kSiblingOrderChanged;
    auto visit = [&](Transform& t, int inherited) {
        t.m_IsWorldValid = false, t.m_HasChanged = true;
        const int own = Merge(inherited, std::exchange(t.m_PendingChanges, 0));
        if (t.m_SendsChanges || own & kTellEveryone) listeners.push_back({&t, own});
        return PassDown(own);
    };
    ForEachBelow(visit(*this, changes), visit);
    if (changes & kParentChanged)
        for (const auto& listener : listeners) listener.first->InvokeEventListeners(kReparentedEvent);
    for (auto [listener, own] : listeners) {
        if (listener->m_SendsChanges && !listener->IsDestroyed())
            listener->SendMessageToGameObject(kOnTransformChanged(own));
        if (own & kTellEveryone && !listener->IsDestroyed())
            listener->SendMessageToGameObject(kOnTransformParentChanged());
    }
}

TempVector<TransformChanges::Listener> ObjectAccess::TakePendingChanges(Transform& root) {
    TempVector<TransformChanges::Listener> listeners;
    auto visit = [&](Transform& t, int inherited) {
        const int own = Merge(inherited, t.m_PendingChanges);
        if (!own) return 0;
        t.m_PendingChanges = 0;
        t.m_IsWorldValid = false, t.m_HasChanged = true;
        if (t.m_SendsChanges) listeners.push_back({&t, own});
        return PassDown(own);
    };
    root.ForEachBelow(visit(root, 0), visit);
    return listeners;
}

static void SendChanges(std::span<const TransformChanges::Listener> listeners) {
    for (auto [listener, changes] : listeners)
        if (!listener->IsDestroyed()) listener->SendMessageToGameObject(kOnTransformChanged(changes));
}

void Transform::FlushPendingChanges() { SendChanges(ObjectAccess::TakePendingChanges(*this)); }

void TransformChanges::Take(Transform& root) {
    for (const Listener& listener : ObjectAccess::TakePendingChanges(root)) m_Listeners.push_back(listener);
}

void TransformChanges::Send(int moreChanges) {
    TempVector<Listener> listeners(m_Listeners.begin(), m_Listeners.end());
    m_Listeners.clear();
    for (Listener& listener : listeners) listener.changes |= moreChanges;
    SendChanges(listeners);
}

void Transform::SendMessageToHierarchy(const MessageCall& call) {
    for (GameObject* gameObject : ObjectAccess::HierarchyOf(*GetGameObject()))
        if (!gameObject->IsDestroyed()) gameObject->SendMessage(call);
}

int Transform::GetDepth() const {
    int depth = 0;
    for (const Transform* t = m_Father; t; t = t->m_Father) ++depth;
    return depth;
}

bool Transform::IsSelfOrDescendantOf(const Transform& ancestor) const {
    for (const Transform* t = this; t; t = t->m_Father)
        if (t == &ancestor) return true;
    return false;
}

Transform* Transform::FindDescendantByPath(std::string_view path) const {
    const Transform* at = this;
    while (at && !path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        auto child = std::find_if(at->m_Children.begin(), at->m_Children.end(), [&](const Transform* each) {
            return each->GetGameObject()->GetSharedName().View() == name;
        });
        at = child == at->m_Children.end() ? nullptr : child->Get();
    }
    return const_cast<Transform*>(at);
}

void Transform::SetAsFirstSibling() {
    Transform* const parent = m_Father;
    if (!parent || parent->m_Children.front() == this) return;
    auto& siblings = parent->m_Children;
    auto own = std::find(siblings.begin(), siblings.end(), this);
    std::rotate(siblings.begin(), own, own + 1);
    NotifyTransformChange(kSiblingOrderChanged);
    if (!parent->IsDestroyed()) parent->SendMessageToGameObject(kOnTransformChildrenChanged());
}

/// Returns null if the move is allowed, otherwise a text to report, or "" to refuse it in silence.
static const char* FindObjection(const Transform& transform, const Transform* parent) {
    const Transform* involved[] = {&transform, transform.GetParent(), parent};
    for (const Transform* t : involved)
        if (t && t->GetGameObject()->IsBeingDestroyed()) return "";
    for (const Transform* t : involved) // a prefab may be unloaded at any time
        if (t && t->GetGameObject()->IsPersistent())
            return "The hierarchy of a prefab can't be changed. Instantiate the prefab, and change the copy.";
    for (const Transform* t : {transform.GetParent(), const_cast<Transform*>(parent)})
        if (t && t->GetGameObject()->IsChangingActivity())
            return "Cannot change GameObject hierarchy while activating or deactivating the parent.";
    // Only a transform with children can become its own ancestor, so leaves skip the walk up a long chain.
    const bool couldBeAbove = transform.GetChildCount() || parent == &transform;
    return parent && couldBeAbove && parent->IsSelfOrDescendantOf(transform) ? "" : nullptr;
}

bool Transform::SetParent(Transform* parent, SetParentMode mode) {
    if (parent == m_Father) return true;
    if (const char* objection = FindObjection(*this, parent)) {
        if (*objection) ReportErrorAbout(GetInstanceID(), "%s", objection);
        return false;
    }
    SendMessageToHierarchy(kOnBeforeTransformParentChanged());
    if (FindObjection(*this, parent)) return false; // a receiver changed the hierarchy

    struct WorldPose {
        RectAndWorldPosition place;
        Vector3f position;
        Quaternionf rotation;
        Matrix3x3f axes;
    };
    std::optional<WorldPose> kept;
    if (mode == SetParentMode::KeepWorldPose)
        kept = {GetRectAndWorldPosition(), GetPosition(), GetVisibleRotation(*this),
                Matrix3x3f(GetLocalToWorldMatrix())};
    Transform* const oldParent = m_Father;
    ObjectAccess::LeaveParent(*this);
    m_Father = parent;
    if (parent) parent->m_Children.push_back(this);
    if (kept) {
        SetWorldPositionAndRotationQuietly(kept->position, GetRotationThatLooksLike(*this, kept->rotation));
        SetWorldAxesQuietly(kept->axes, oldParent);
        RestoreAfterReparent(kept->place);
        NotifyTransformChange(kParentChanged);
    } else
        NotifyTransformChange(kParentChanged | kPositionChanged | kRotationChanged | kScaleChanged);

    for (Transform* each : {oldParent, parent})
        if (each && !each->IsDestroyed()) each->SendMessageToGameObject(kOnTransformChildrenChanged());
    if (!IsDestroyed()) ObjectAccess::UpdateActivity(*GetGameObject());
    if (!IsDestroyed()) EnableSurvivor(*GetGameObject());
    return true;
}

/// Sets the local scale with which its axes are as long in the world as these. So what rides on a stretched platform
/// has its old size when it leaves. The scale is right already if neither parent is scaled.
void Transform::SetWorldAxesQuietly(const Matrix3x3f& axes, const Transform* oldParent) {
    auto isScaled = [](const Transform* parent) {
        if (!parent) return false;
        parent->GetLocalToWorldMatrix(); // brings the scale's kind up to date
        return parent->m_WorldScaleKind != kNoScale;
    };
    if (!isScaled(oldParent) && !isScaled(m_Father)) return;
    const Vector3f before = std::exchange(m_LocalScale, {1, 1, 1});
    UpdateScaleKind();
    ForgetWorldMatrices();
    const Matrix3x3f unscaled(GetLocalToWorldMatrix());
    Vector3f lengths;
    for (int i = 0; i < 3; ++i) lengths[i] = Magnitude(unscaled.GetColumn(i));
    const float noLength = 1e-5f * std::max({lengths.x, lengths.y, lengths.z}); // flat games may scale x and y alone
    for (int i = 0; i < 3; ++i) {
        const Vector3f axis = axes.GetColumn(i);
        m_LocalScale[i] = lengths[i] > noLength
                              ? std::copysign(Magnitude(axis) / lengths[i], Dot(axis, unscaled.GetColumn(i)))
                              : before[i]; // no scale gives it a length below a parent with a scale of 0
    }
    UpdateScaleKind();
    ForgetWorldMatrices();
}

void Transform::TakePlaceOf(Transform& old) {
    m_LocalPosition = old.m_LocalPosition;
    m_LocalRotation = old.m_LocalRotation;
    m_LocalScale = old.m_LocalScale;
    UpdateScaleKind();
    for (auto& child : std::exchange(old.m_Children, {})) {
        if (!child) continue; // a damaged file
        child->m_Father = this;
        m_Children.push_back(child);
    }
    m_Father = std::exchange(old.m_Father, nullptr);
    if (m_Father)
        for (auto& child : m_Father->m_Children)
            if (child.Get() == &old) child = this;
}
