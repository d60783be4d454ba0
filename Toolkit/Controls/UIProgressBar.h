#pragma once
#include "Toolkit/Controls/UIWidgetContainer.h"

namespace UlmarEngine::Brix {

class EventDelegate;
class UIWidget;

/// Shows a value from 0 to 1 by filling or cropping a foreground widget and moving a thumb. Handlers hear of each
/// change of the shown value, and of the value at the start.
class UIProgressBar : public UIWidgetContainer {
public:
    static void Describe(Description<UIProgressBar>& type);

    enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
    using OnDragFinished = Delegate<void()>;

    static inline Ref<UIProgressBar> current; ///< whose handlers are running

    OnDragFinished onDragFinished;
    Ref<Transform> thumb;
    int numberOfSteps = 0; ///< from 2 on, the value snaps to that many evenly spaced ones
    List<Ref<EventDelegate>> onChange;

    float value() const; ///< as shown: snapped to the steps
    void SetValue(float value);
    float alpha() const;
    void SetAlpha(float alpha); ///< of all its widgets; invisible ones take no touches

    Ref<UIWidget> foregroundWidget() const { return mFG; }
    void SetForegroundWidget(const Ref<UIWidget>& widget);
    Ref<UIWidget> backgroundWidget() const { return mBG; }
    void SetBackgroundWidget(const Ref<UIWidget>& widget);
    FillDirection fillDirection() const { return mFill; }
    void SetFillDirection(FillDirection direction);
    bool isHorizontal() const { return mFill == FillDirection::LeftToRight || mFill == FillDirection::RightToLeft; }
    bool isInverted() const { return mFill == FillDirection::RightToLeft || mFill == FillDirection::TopToBottom; }

    const Ref<Transform>& cachedTransform();
    const Ref<Camera>& cachedCamera();

    virtual void ForceUpdate(); ///< redraws now
    virtual void OnPan(Vector2 delta);

protected:
    virtual void Upgrade() {} ///< converts the fields of older scenes
    virtual void OnStart() {}
    float ScreenToValue(const Vector2& screenPos);
    virtual float LocalToValue(const Vector2& localPos); ///< not clamped
    void SetThumbPosition(const Vector3& worldPos);
    void DrawRange(float from, float to); ///< crops the foreground to that part of the way
    void NotifyChange();

    Ref<UIWidget> mBG, mFG;
    float mValue = 1; ///< not snapped
    FillDirection mFill = FillDirection::LeftToRight;
    Ref<Transform> mTrans;
    bool mIsDirty = false;
    Ref<Camera> mCam;
    float mOffset = 0; ///< from the pointer's value to the thumb's, while that is dragged

private:
    void Start();
    void Update();
    void OnValidate();
    void PlaceThumb(const Ref<UIWidget>& track);
};

} // namespace UlmarEngine::Brix
