#pragma once
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Tweens/ValueTween.h"

/// The tweens by which a button under a hand shifts, turns or grows a transform.
namespace UlmarEngine::Brix {

class UIRect;

/// Tweens a change to a transform's pose, not the pose itself, which belongs to everything else: what a layout, a
/// script or another tween sets ends the change, and stays.
template <class Pose> class ButtonTween : public ValueTween<Vector3> {
public:
    Vector3 value() override {
        if (!IsInPlace()) {
            mRest = mPlaced = GetPose();
            mChange = mNone;
        }
        return mChange;
    }
    void SetValue(Vector3 change) override {
        value();
        mChange = change;
        SetPose(Apply(mRest, change));
        mPlaced = GetPose();
    }

protected:
    /// `none` is the change that leaves the pose as it is.
    explicit ButtonTween(const Vector3& none) : ValueTween(none), mNone(none), mChange(none) {}

    virtual Pose GetPose() const = 0;
    virtual void SetPose(const Pose& pose) = 0;
    virtual Pose Apply(const Pose& rest, const Vector3& change) const = 0;
    virtual bool IsInPlace() const { return GetPose() == mPlaced; } ///< nothing else has set the pose

    void OnUpdate(float factor, bool) override {
        if (IsInPlace())
            SetValue(Blend(factor));
        else
            SetEnabled(false);
    }

    Pose mRest, mPlaced; ///< without the change, and with it
    Vector3 mNone, mChange;
};

/// Adds to the local position. The anchors of a widget move along.
class TweenShift : public ButtonTween<Vector3> {
public:
    static void Describe(Description<TweenShift>& type);
    static Ref<TweenShift> Begin(const Ref<GameObject>& go, float duration, const Vector3& shift);
    TweenShift() : ButtonTween(Vector3::zero()) {}
    void SetValue(Vector3 shift) override;

private:
    void Awake();
    bool IsAnchored() const;
    bool IsInPlace() const override;
    Vector3 GetPose() const override { return transform()->localPosition(); }
    void SetPose(const Vector3& place) override { transform()->SetLocalPosition(place); }
    Vector3 Apply(const Vector3& rest, const Vector3& shift) const override { return rest + shift; }

    Ref<UIRect> mRect;
};

/// Turns by Euler angles.
class TweenTurn : public ButtonTween<Quaternion> {
public:
    static void Describe(Description<TweenTurn>& type);
    static Ref<TweenTurn> Begin(const Ref<GameObject>& go, float duration, const Vector3& angles);
    TweenTurn() : ButtonTween(Vector3::zero()) {}

private:
    Quaternion GetPose() const override { return transform()->localRotation(); }
    void SetPose(const Quaternion& rotation) override { transform()->SetLocalRotation(rotation); }
    Quaternion Apply(const Quaternion& rest, const Vector3& angles) const override;
};

/// Multiplies the local scale by a factor for each axis.
class TweenGrowth : public ButtonTween<Vector3> {
public:
    static void Describe(Description<TweenGrowth>& type);
    static Ref<TweenGrowth> Begin(const Ref<GameObject>& go, float duration, const Vector3& factors);
    /// An object's local scale, as if no hand were on it and its TweenScale had made it grow.
    static Vector3 GetRestScale(const Ref<Transform>& trans);
    TweenGrowth() : ButtonTween(Vector3::one()) {}

private:
    Vector3 GetPose() const override { return transform()->localScale(); }
    void SetPose(const Vector3& scale) override { transform()->SetLocalScale(scale); }
    Vector3 Apply(const Vector3& rest, const Vector3& factors) const override { return Vector3::Scale(rest, factors); }
};

} // namespace UlmarEngine::Brix
