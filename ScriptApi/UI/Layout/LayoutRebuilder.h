#pragma once
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/UI/ICanvasElement.h"

namespace UlmarEngine::UI {

/// A pending rebuild of one layout root. Rebuilders with the same root are equal, so the registry keeps only one.
class LayoutRebuilder : public ScriptObject, public ICanvasElement {
public:
    static void Describe(Description<LayoutRebuilder>& type);

    /// Queues the topmost group in the unbroken chain of layout groups above the rectangle. If there is none, it queues
    /// the rectangle itself, provided that this has a layout controller.
    static void MarkLayoutForRebuild(const Ref<RectTransform>& rect);

    explicit LayoutRebuilder(const Ref<RectTransform>& controller);
    void Rebuild(CanvasUpdate executing) override;
    Ref<Transform> transform() const override { return m_ToRebuild; }
    bool IsDestroyed() const override { return !m_ToRebuild; }
    bool Equals(const ScriptObject* other) const override;
    int32_t GetHashCode() const override { return m_CachedHashFromTransform; }
    String ToString() const override;

private:
    static inline bool s_FollowsDrivenProperties = false;
    const Ref<RectTransform> m_ToRebuild;
    const int32_t m_CachedHashFromTransform;
};

} // namespace UlmarEngine::UI
