#pragma once
#include "Toolkit/Controls/UIWidgetContainer.h"

namespace UlmarEngine::Brix {

class EventDelegate;
class UIWidget;

/// Shows a value from 0 to 1 by filling or cropping a foreground widget and moving a thumb. Calls its handlers at the
/// start, with the value that the level stores (1 unless it was set), and at each change of the shown value.
class UIProgressBar : public UIWidgetContainer {
public:
    static void Describe(Description<UIProgressBar>& type);

    enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
    using OnDragFinished = Delegate<void()>;

    static inline Ref<UIProgressBar> current; ///< the bar whose handlers are running

    OnDragFinished onDragFinished;
    Ref<Transform> thumb;
    int numberOfSteps = 0; ///< if at least 2, the value snaps to that many evenly spaced values
    List<Ref<EventDelegate>> onChange;

    float value() const; ///< the shown value, snapped to the steps
    void SetValue(float value);
    float alpha() const;
    void SetAlpha(float alpha); ///< fades all its widgets; invisible ones can't be touched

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

    virtual void ForceUpdate(); ///< updates the widgets at once
    virtual void OnPan(Vector2 delta);

protected:
    virtual void Upgrade() {} ///< converts the fields of older scenes
    virtual void OnStart() {}
    float ScreenToValue(const Vector2& screenPos);
    /// Takes a position in the foreground's space. The result isn't clamped.
    virtual float LocalToValue(const Vector2& localPos);
    void SetThumbPosition(const Vector3& worldPos);
    void DrawRange(float from, float to); ///< crops the foreground to that part of its length
    void NotifyChange();

    Ref<UIWidget> mBG, mFG;
    float mValue = 1; ///< the value before it is snapped to the steps
    FillDirection mFill = FillDirection::LeftToRight;
    Ref<Transform> mTrans;
    bool mIsDirty = false;
    Ref<Camera> mCam;
    float mOffset = 0; ///< the difference between the dragged thumb's value and the pointer's

private:
    void Start();
    void Update();
    void OnValidate();
    void PlaceThumb(const Ref<UIWidget>& track);
    Vector2 GetTrackSize() const;

    Vector2 mTrackSize; ///< when the thumb was placed; an anchored track changes as the device is turned
};

} // namespace UlmarEngine::Brix
