#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIRoot;
class UIWidget;

/// Moves its object to a side or corner of a container, or of a camera's view. Older than the anchors of UIRect, and
/// useful for objects that have no UIRect.
class UIAnchor : public ScriptBehaviour {
public:
    static void Describe(Description<UIAnchor>& type);

    enum class Side { BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center };

    Ref<Camera> uiCamera; ///< used without a container; by default the camera that draws this layer
    Ref<GameObject> container;
    Side side = Side::Center;
    bool runOnlyOnce = true; ///< updates only at the start and when the size of the screen or of its units changes
    Vector2 relativeOffset;  ///< as fractions of the container's size
    Vector2 pixelOffset;

private:
    void Awake();
    void Start();
    void Update();
    void OnDestroy();
    void ScreenSizeChanged();
    Vector3 GetPoint() const;
    void PlaceInContainer();
    void PlaceOnScreen();
    void MoveTo(Vector3 point, const Ref<Transform>& holder, bool onWholeUnits); ///< the point is in world space

    Ref<UIWidget> widgetContainer; ///< what older scenes store in place of container
    Ref<Transform> mTrans;
    Ref<Animation> mAnim;
    Rect mRect;
    Ref<UIRoot> mRoot;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
