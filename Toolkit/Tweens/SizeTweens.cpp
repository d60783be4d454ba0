/*
 * Tweens the width or height of a widget and the scale of a transform. On each update the blended
 * value is applied first, and then, if updateTable is set, the table above is asked for a new
 * layout that can take the new size into account. Widgets, transforms and tables are looked up on
 * first use and kept.
 */
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Tweens/TweenHeight.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenWidth.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

/// False when there is no table above the tween.
static bool RepositionTable(const UITweener& tween, Ref<UITable>& table) {
    // The parents are searched only while no table is known; later calls reuse the one that was
    // found.
    if (!table) table = BrixTools::FindInParents<UITable>(tween.gameObject());
    if (table) table->SetRepositionNow(true);
    return bool(table);
}

// --- TweenWidth

void TweenWidth::Describe(Description<TweenWidth>& type) {
    DescribeTween(type, "TweenWidth", "width");
    type.Field("updateTable", &TweenWidth::updateTable);
}

Ref<TweenWidth> TweenWidth::Begin(const Ref<UIWidget>& widget, float duration, int width) {
    // The tween lives on the widget's own object, so the widget must not be null.
    return BeginTowards<TweenWidth>(widget->gameObject(), duration, width);
}

// A missing widget is looked for again on each call; value is then 0 and SetValue does nothing.
const Ref<UIWidget>& TweenWidth::cachedWidget() { return mWidget ? mWidget : mWidget = GetComponent<UIWidget>(); }
int TweenWidth::value() { return cachedWidget() ? mWidget->width() : 0; }

void TweenWidth::SetValue(int width) {
    if (cachedWidget()) mWidget->SetWidth(width);
}

void TweenWidth::OnUpdate(float factor, bool) {
    // The widget takes whole units, so a blend of 125.4 sets a width of 125.
    SetValue(Mathf::RoundToInt(Blend(factor)));
    // Without a table the flag turns itself off, which saves searching the parents again on every
    // update.
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

// --- TweenHeight

void TweenHeight::Describe(Description<TweenHeight>& type) {
    DescribeTween(type, "TweenHeight", "height");
    type.Field("updateTable", &TweenHeight::updateTable);
}

Ref<TweenHeight> TweenHeight::Begin(const Ref<UIWidget>& widget, float duration, int height) {
    return BeginTowards<TweenHeight>(widget->gameObject(), duration, height);
}

const Ref<UIWidget>& TweenHeight::cachedWidget() { return mWidget ? mWidget : mWidget = GetComponent<UIWidget>(); }
int TweenHeight::value() { return cachedWidget() ? mWidget->height() : 0; }

void TweenHeight::SetValue(int height) {
    if (cachedWidget()) mWidget->SetHeight(height);
}

void TweenHeight::OnUpdate(float factor, bool) {
    SetValue(Mathf::RoundToInt(Blend(factor)));
    // As for the width, the flag stays set only while there is a table to lay out.
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

// --- TweenScale

void TweenScale::Describe(Description<TweenScale>& type) {
    DescribeTween(type, "TweenScale", "scale");
    type.Field("updateTable", &TweenScale::updateTable);
}

Ref<TweenScale> TweenScale::Begin(const Ref<GameObject>& go, float duration, const Vector3& scale) {
    return BeginTowards<TweenScale>(go, duration, scale);
}

const Ref<Transform>& TweenScale::cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }
Vector3 TweenScale::value() { return cachedTransform()->localScale(); }
void TweenScale::SetValue(Vector3 scale) { cachedTransform()->SetLocalScale(scale); }

void TweenScale::OnUpdate(float factor, bool) {
    // Unlike the widget sizes, a scale keeps its fractions.
    SetValue(Blend(factor));
    if (updateTable) updateTable = RepositionTable(*this, mTable);
}

} // namespace UlmarEngine::Brix
