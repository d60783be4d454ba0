/*
 * Blends a widget's width in whole units and can have the table above follow each step.
 */
#include "Toolkit/Tweens/TweenWidth.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Tweens/RepositionTable.h"

namespace UlmarEngine::Brix {

void TweenWidth::Describe(Description<TweenWidth>& type) {
    DescribeTween(type, "TweenWidth", "width");
    type.Field("updateTable", &TweenWidth::updateTable);
}

Ref<TweenWidth> TweenWidth::Begin(const Ref<UIWidget>& widget, float duration, int width) {
    return BeginTowards<TweenWidth>(widget->gameObject(), duration, width);
}

const Ref<UIWidget>& TweenWidth::cachedWidget() {
    if (!mWidget) mWidget = GetComponent<UIWidget>();
    return mWidget;
}

int TweenWidth::value() { return cachedWidget() ? mWidget->width() : 0; }

void TweenWidth::SetValue(int width) {
    if (cachedWidget()) mWidget->SetWidth(width);
}

void TweenWidth::OnUpdate(float factor, bool) {
    SetValue(Mathf::RoundToInt(Blend(factor)));
    // The result is written back to the flag, so once it is false later steps skip the table until
    // someone sets the flag again. The new width must already be in place here.
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

} // namespace UlmarEngine::Brix
