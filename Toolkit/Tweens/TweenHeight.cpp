/*
 * Blends a widget's height, rounds it to whole units and, on request, has the table above lay
 * itself out after each step.
 */
#include "Toolkit/Tweens/TweenHeight.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Tweens/RepositionTable.h"

namespace UlmarEngine::Brix {

void TweenHeight::Describe(Description<TweenHeight>& type) {
    DescribeTween(type, "TweenHeight", "height");
    type.Field("updateTable", &TweenHeight::updateTable);
}

Ref<TweenHeight> TweenHeight::Begin(const Ref<UIWidget>& widget, float duration, int height) {
    return BeginTowards<TweenHeight>(widget->gameObject(), duration, height);
}

const Ref<UIWidget>& TweenHeight::cachedWidget() {
    if (!mWidget) mWidget = GetComponent<UIWidget>();
    return mWidget;
}

int TweenHeight::value() { return cachedWidget() ? mWidget->height() : 0; }

void TweenHeight::SetValue(int height) {
    if (cachedWidget()) mWidget->SetHeight(height);
}

void TweenHeight::OnUpdate(float factor, bool) {
    // The height must be set before the table is repositioned, or the table would lay out the
    // height of the previous step.
    SetValue(Mathf::RoundToInt(Blend(factor)));
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

} // namespace UlmarEngine::Brix
