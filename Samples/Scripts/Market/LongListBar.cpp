/*
 * Keeps a scroll bar and a list's view in step, in both directions. LateUpdate sets the bar from
 * the view's clip offset; MoveView turns the bar's value back into a way to scroll. A flag is up
 * while the first one sets the bar, so that the second ignores changes that came from the view
 * itself.
 */
#include "Samples/Scripts/Market/LongListBar.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Panels/UIPanel.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

void LongListBar::Describe(Description<LongListBar>& type) {
    type.Class<ScriptBehaviour>("LongListBar");
    type.Field("view", &LongListBar::view);
    type.Field("length", &LongListBar::length);
    type.Method("LateUpdate", &LongListBar::LateUpdate);
    type.Method("MoveView", &LongListBar::MoveView);
}

// The way the view can travel: 2000 of rows in a window of 500 leave 1500. LateUpdate divides by
// it, so the rows must be longer than the window.
float LongListBar::GetRange() const { return length - view->panel()->height(); }

void LongListBar::LateUpdate() {
    m_IsFollowing = true;
    GetComponent<UIProgressBar>()->SetValue(-view->panel()->clipOffset().y / GetRange());
    m_IsFollowing = false;
}

/// Each move recycles a row at most once, so a long way is split into moves of a window's height.
void LongListBar::MoveView() {
    if (m_IsFollowing) return;
    view->DisableSpring();
    view->SetCurrentMomentum(Vector3::zero());
    // The clip offset falls below zero as the list scrolls down, so adding it subtracts the way
    // already gone. With a range of 1500, a bar at 0.5 and an offset of -150, the way is 750 - 150
    // = 600.
    const float way = Mathf::Round(UIProgressBar::current->value() * GetRange()) + view->panel()->clipOffset().y;
    const int steps = Mathf::CeilToInt(Mathf::Abs(way) / view->panel()->height());
    // In a window of 500, a way of 600 becomes two moves of 300. With no way to go there are no
    // steps, and the division is never reached.
    for (int i = 0; i < steps; ++i) view->MoveRelative({0, way / float(steps), 0});
}
