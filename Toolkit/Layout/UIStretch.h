#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIRoot;
class UISprite;
class UIWidget;

/// Sizes its object's widget or panel, or else scales the object, to a share of a container or of a camera's view.
/// Older than the anchors of UIRect.
class UIStretch : public ScriptBehaviour {
public:
    static void Describe(Description<UIStretch>& type);

    enum class Style { None, Horizontal, Vertical, Both, BasedOnHeight, FillKeepingRatio, FitInternalKeepingRatio };

    Ref<Camera> uiCamera; ///< used without a container; by default the camera that draws this layer
    Ref<GameObject> container;
    Style style = Style::None;
    bool runOnlyOnce = true;    ///< updates only at the start and when the size of the screen or of its units changes
    Vector2 relativeSize{1, 1}; ///< as fractions of the container's size
    Vector2 initialSize{1, 1};  ///< the proportions that the last two styles keep
    Vector2 borderPadding;      ///< subtracted from the size

private:
    void Awake();
    void Start();
    void Update();
    void OnDestroy();
    void ScreenSizeChanged();
    Vector2 GetSizeIn(const Vector2& room) const;
    void Apply(const Vector2& size);

    Ref<UIWidget> widgetContainer; ///< what older scenes store in place of container
    Ref<Transform> mTrans;
    Ref<UIWidget> mWidget;
    Ref<UISprite> mSprite;
    Ref<UIPanel> mPanel;
    Ref<UIRoot> mRoot;
    Ref<Animation> mAnim;
    Rect mRect;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
