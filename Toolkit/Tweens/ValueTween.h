#pragma once
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

/// A tween of one value between `from` and `to`. A derived class says how the value is read, written and blended.
template <class V> class ValueTween : public UITweener {
public:
    V from, to;

    virtual V value() = 0;
    virtual void SetValue(V value) = 0;
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }

protected:
    explicit ValueTween(V initial = {}) : from(initial), to(initial) {}

    /// `alias` is a second name of the property "value", for example "alpha".
    template <class T> static void DescribeTween(Description<T>& type, const char* name, const char* alias) {
        type.template Class<UITweener>(name);
        type.template Field<V>("from", &ValueTween::from);
        type.template Field<V>("to", &ValueTween::to);
        for (const char* property : {"value", alias}) type.Property(property, &T::value, &T::SetValue);
        type.template Method<void()>("SetCurrentValueToStart", &ValueTween::SetCurrentValueToStart);
        type.template Method<void()>("SetCurrentValueToEnd", &ValueTween::SetCurrentValueToEnd);
    }

    /// Starts a tween of type T from the current value to `end`.
    template <class T> static Ref<T> BeginTowards(const Ref<GameObject>& go, float duration, V end, int group = 0) {
        const Ref<T> tween = UITweener::Begin<T>(go, duration, group);
        if (tween) tween->RunTowards(end);
        return tween;
    }
    void RunTowards(V end) {
        from = value();
        to = end;
        FinishIfInstant();
    }
    auto Blend(float factor) const { return from * (1 - factor) + to * factor; } ///< doesn't clamp the factor

private:
    void SetCurrentValueToStart() { SetValue(from); }
    void SetCurrentValueToEnd() { SetValue(to); }
};

} // namespace UlmarEngine::Brix
