#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <utility>

template <class Kind> void Transform::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_LocalRotation, "m_LocalRotation");
    transfer.Transfer(m_LocalPosition, "m_LocalPosition");
    transfer.Transfer(m_LocalScale, "m_LocalScale");
    transfer.Transfer(m_Children, "m_Children", kStrongReference);
    transfer.Transfer(m_Father, "m_Father");
}
IMPLEMENT_TRANSFER(Transform)

void Transform::SetLocalPosition(const Vector3f& position) {
    m_LocalPosition = position;
    NotifyTransformChange(kPositionChanged);
}
void Transform::SetLocalRotation(const Quaternionf& rotation) {
    m_LocalRotation = rotation;
    NotifyTransformChange(kRotationChanged);
}
void Transform::SetLocalScale(const Vector3f& scale) {
    m_LocalScale = scale;
    NotifyTransformChange(kScaleChanged);
}

void Transform::SetLocalPositionQuietly(const Vector3f& position) {
    m_LocalPosition = position;
    m_PendingChanges |= kPositionChanged;
}

void Transform::UpdateWorldMatrix() const {
    const Transform* father = m_Father;
    if (father && !father->m_IsWorldValid) { // without recursion: hierarchies may be deep
        TempVector<const Transform*> path;
        for (; father && !father->m_IsWorldValid; father = father->m_Father) path.push_back(father);
        for (; !path.empty(); path.pop_back()) path.back()->UpdateWorldMatrix();
        father = m_Father;
    }
    m_World.SetTRS(m_LocalPosition, m_LocalRotation, m_LocalScale);
    if (father) MultiplyMatrices4x4(father->m_World, m_World, m_World);
    m_IsWorldValid = true;
}

void Transform::NotifyTransformChange(int changes) {
    changes |= std::exchange(m_PendingChanges, 0);
    // First the whole subtree forgets its matrices; then listeners hear of it, and may do anything to the hierarchy.
    struct Siblings {
        const ImmediatePtr<Transform>*next, *end;
    };
    TempVector<Siblings> open;
    TempVector<Transform*> listeners;
    m_IsWorldValid = false;
    if (m_SendsChanges) listeners.push_back(this);
    open.push_back({m_Children.data(), m_Children.data() + m_Children.size()});
    while (!open.empty()) {
        Siblings& siblings = open.back();
        if (siblings.next == siblings.end) {
            open.pop_back();
            continue;
        }
        Transform* child = *siblings.next++;
        child->m_IsWorldValid = false;
        if (child->m_SendsChanges) listeners.push_back(child);
        if (!child->m_Children.empty())
            open.push_back({child->m_Children.data(), child->m_Children.data() + child->m_Children.size()});
    }
    for (Transform* listener : listeners)
        if (!listener->IsDestroyed())
            listener->SendMessageToGameObject(
                kOnTransformChanged(listener == this ? changes : changes | kThroughAncestor | kPositionChanged));
}

void Transform::FlushPendingChanges() {
    TempVector<Transform*> open{this};
    while (!open.empty()) {
        Transform* transform = open.back();
        open.pop_back();
        if (transform->IsDestroyed()) continue;
        if (transform->m_PendingChanges) transform->NotifyTransformChange(0);
        for (size_t i = transform->GetChildCount(); i--;) open.push_back(transform->GetChild(i));
    }
}

bool Transform::SetParent(Transform* parent) {
    if (parent == m_Father) return true;
    for (Transform* t = parent; t; t = t->m_Father)
        if (t == this) return false;
    ObjectAccess::LeaveParent(*this);
    m_Father = parent;
    if (parent) parent->m_Children.push_back(this);
    NotifyTransformChange(kParentChanged);
    if (!IsDestroyed() && GetGameObject()) ObjectAccess::Activate(*GetGameObject(), !parent || parent->IsActive());
    return true;
}

void ObjectAccess::LeaveParent(Transform& transform) {
    if (transform.m_Father)
        std::erase_if(transform.m_Father->m_Children, [&](auto& child) { return child.Get() == &transform; });
    transform.m_Father = nullptr;
}

void Transform::SetGameObjectMessagesMask(unsigned mask) { m_SendsChanges = mask & kHandlesTransformChanged; }

void ObjectAccess::ReplaceTransform(GameObject& gameObject, Transform& replacement) {
    auto* old = gameObject.m_Component.empty() ? nullptr : DynamicCast<Transform>(gameObject.m_Component[0].component);
    replacement.m_GameObject = &gameObject;
    GameObject::Entry entry{replacement.GetClassID(), &replacement};
    if (!old)
        gameObject.m_Component.insert(gameObject.m_Component.begin(), entry);
    else {
        gameObject.m_Component[0] = entry;
        replacement.m_LocalPosition = old->m_LocalPosition;
        replacement.m_LocalRotation = old->m_LocalRotation;
        replacement.m_LocalScale = old->m_LocalScale;
        replacement.m_Father = old->m_Father;
        replacement.m_Children = std::move(old->m_Children);
        old->m_Children.clear();
        for (auto& child : replacement.m_Children) child->m_Father = &replacement;
        if (replacement.m_Father)
            for (auto& child : replacement.m_Father->m_Children)
                if (child.Get() == old) child = &replacement;
        old->m_Father = nullptr;
        Kill(*old);
    }
    gameObject.ComponentsChanged();
}
