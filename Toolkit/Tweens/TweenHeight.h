#pragma once
#include "Toolkit/Tweens/ValueTween.h"

namespace UlmarEngine::Brix {

class UITable;
class UIWidget;

/// Changes a widget's height.
class TweenHeight : public ValueTween<int> {
public:
    static void Describe(Description<TweenHeight>& type);
    TweenHeight() : ValueTween(100) {}
    static Ref<TweenHeight> Begin(const Ref<UIWidget>& widget, float duration, int height);

    bool updateTable = false; ///< has the table above it make room; becomes false if there is none

    const Ref<UIWidget>& cachedWidget();
    int value() override; ///< returns 0 without a widget
    void SetValue(int height) override;
    int height() { return value(); }
    void SetHeight(int height) { SetValue(height); }

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    Ref<UIWidget> mWidget;
    Ref<UITable> mTable;
};

} // namespace UlmarEngine::Brix
