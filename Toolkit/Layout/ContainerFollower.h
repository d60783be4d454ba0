#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

class UIRoot;
class UIWidget;

/// The common base of UIAnchor and UIStretch, which place and size their object by a container or a camera's view. They
/// are older than the anchors of UIRect. The derived classes describe these fields, in the order that scenes store.
class ContainerFollower : public ScriptBehaviour {
public:
    static void Describe(Description<ContainerFollower>& type);

    Ref<Camera> uiCamera; ///< used without a container; by default the camera that draws this layer
    Ref<GameObject> container;
    bool runOnlyOnce = true; ///< updates only at the start and when the size of the screen or of its units changes

protected:
    virtual void Awake();
    virtual bool IsFree() const = 0; ///< false while an animation has the object
    virtual void Follow() = 0;       ///< there is a container or a camera then
    /// The bounds of the container's widget, or else its panel's visible area, or else the bounds of all widgets below
    /// it. Bounds are relative to `space`; a panel's area is in local space.
    Rect GetContainerRect(const Ref<Transform>& space) const;

    Ref<UIWidget> widgetContainer; ///< what older scenes store in place of container
    Ref<Transform> mTrans;
    Ref<Animation> mAnim;
    Rect mRect; ///< the container or the view, as it was followed last
    Ref<UIRoot> mRoot;

private:
    void Start();
    void Update();
    void OnDestroy();
    void ScreenSizeChanged();

    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
