#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

class UITable;
class UIWidget;

/// Changes a widget's width.
class TweenWidth : public ValueTween<int> {
public:
    static void Describe(Description<TweenWidth>& type);
    TweenWidth() : ValueTween(100) {}
    static Ref<TweenWidth> Begin(const Ref<UIWidget>& widget, float duration, int width);

    bool updateTable = false; ///< has the table above it make room; becomes false if there is none

    const Ref<UIWidget>& cachedWidget();
    int value() override; ///< returns 0 without a widget
    void SetValue(int width) override;
    int width() { return value(); }
    void SetWidth(int width) { SetValue(width); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    Ref<UIWidget> mWidget;
    Ref<UITable> mTable;
};

} // namespace UlmarEngine::Brix
