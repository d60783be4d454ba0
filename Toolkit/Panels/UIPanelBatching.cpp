// How a panel distributes its widgets among draw calls, and places these.
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"

namespace UlmarEngine::Brix {

namespace {
/// Widgets with equal keys can share a draw call.
struct BatchKey {
    Ref<Material> material;
    Ref<Texture> texture;
    Ref<Shader> shader;

    static BatchKey Of(UIWidget& w) { return {w.material(), w.mainTexture(), w.shader()}; }
    static BatchKey Of(const UIDrawCall& dc) { return {dc.baseMaterial(), dc.mainTexture(), dc.requestedShader()}; }
    bool IsEmpty() const { return !material && !texture && !shader; }
    bool operator==(const BatchKey&) const = default;
};
} // namespace

static bool IsDrawn(UIWidget& w) { return w.isVisible() && w.geometry.hasTransformed(); }

// Widgets

void UIPanel::AddWidget(const Ref<UIWidget>& w) {
    mUpdateScroll = true;
    const auto comesBefore = [&](int index) {
        return widgets[index] && UIWidget::PanelCompareFunc(w, widgets[index]) < 0;
    };
    int index = widgets.empty() || comesBefore(0) ? 0 : widgets.Count();
    while (index > 0 && comesBefore(index - 1)) --index;
    widgets.Insert(index, w);
    FindDrawCall(w);
}

void UIPanel::RemoveWidget(const Ref<UIWidget>& w) {
    const int index = widgets.FindIndex([&](const Ref<UIWidget>& other) { return other.Record() == w.Record(); });
    if (index < 0) return;
    const Ref<UIWidget> removed = std::move(widgets[index]); // w may be a reference to this entry
    widgets.RemoveAt(index);

    const Ref<UIDrawCall> dc = std::exchange(removed->drawCall, nullptr);
    if (!dc) return;
    dc->isDirty = true;
    // The draw call's range of depths may shrink.
    if (removed->depth() == dc->depthStart || removed->depth() == dc->depthEnd) mRebuild = true;
}

void UIPanel::SortWidgets() { widgets.Sort(UIWidget::PanelCompareFunc); }

Ref<UIDrawCall> UIPanel::FindDrawCall(const Ref<UIWidget>& w) {
    ForgetLostDrawCalls();
    // A draw call can take every depth that lies strictly between those of its neighbours.
    const int depth = w->depth(), last = drawCalls.Count() - 1;
    for (int i = 0; i <= last; ++i) {
        if (i > 0 && depth <= drawCalls[i - 1]->depthEnd) continue;
        if (i < last && depth >= drawCalls[i + 1]->depthStart) continue;
        const Ref<UIDrawCall>& dc = drawCalls[i];
        if (BatchKey::Of(*dc) != BatchKey::Of(*w)) break;
        if (!w->isVisible()) return nullptr;
        w->drawCall = dc;
        ++dc->widgetCount; // a widget must not treat it as its own before the next fill
        if (w->hasVertices()) dc->isDirty = true;
        return dc;
    }
    mRebuild = true;
    return nullptr;
}

// Filling

void UIPanel::DestroyDrawCalls() {
    for (const Ref<UIWidget>& w : widgets)
        if (w) w->drawCall = nullptr; // the pool may give the draw call to another panel
    // The pool is a stack: a rebuild gives each batch its old draw call, whose buffers have the right size.
    for (; !drawCalls.empty(); drawCalls.pop_back()) UIDrawCall::Destroy(drawCalls.back());
}

/// Draw calls are objects of the scene, which a game's own clean-up may destroy.
void UIPanel::ForgetLostDrawCalls() {
    if (drawCalls.RemoveAll([](const Ref<UIDrawCall>& dc) { return !dc; }) > 0) mRebuild = true;
}

void UIPanel::WriteWidget(UIWidget& w, UIDrawCall& dc) {
    w.WriteToBuffers(dc.verts, dc.uvs, dc.cols, generateNormals ? &dc.norms : nullptr,
                     generateNormals ? &dc.tans : nullptr);
    mOnRender += w.onRender();
}

void UIPanel::Submit(UIDrawCall& dc, int widgetCount) {
    dc.isDirty = false;
    dc.onRender = std::exchange(mOnRender, nullptr);
    dc.UpdateGeometry(widgetCount);
}

void UIPanel::FillAllDrawCalls() {
    DestroyDrawCalls();
    BatchKey key;
    Ref<UIDrawCall> dc;
    int count = 0;
    for (int i = 0; i < widgets.Count(); ++i) {
        const Ref<UIWidget> w = widgets[i];
        if (!w || !IsDrawn(*w)) continue;

        if (BatchKey next = BatchKey::Of(*w); next != key) {
            key = std::move(next);
            if (dc) Submit(*dc, std::exchange(count, 0));
            dc = nullptr;
        }
        if (key.IsEmpty()) continue;
        if (!dc) {
            dc = UIDrawCall::Create(this, key.material, key.texture, key.shader);
            dc->panel = this;
            drawCalls.Add(dc);
        }
        dc->depthStart = std::min(dc->depthStart, w->depth());
        dc->depthEnd = std::max(dc->depthEnd, w->depth());
        w->drawCall = dc;
        WriteWidget(*w, *dc);
        ++count;
    }
    if (dc) Submit(*dc, count);
}

void UIPanel::FillDirtyDrawCalls() {
    for (int i = 0; i < drawCalls.Count();) {
        if (drawCalls[i]->isDirty && !FillDrawCall(drawCalls[i])) {
            UIDrawCall::Destroy(drawCalls[i]);
            drawCalls.RemoveAt(i);
        } else {
            ++i;
        }
    }
}

bool UIPanel::FillDrawCall(const Ref<UIDrawCall>& drawCall) {
    const Ref<UIDrawCall> dc = drawCall; // the argument may be a widget's own reference, which is cleared below
    if (!dc) return false;
    widgets.RemoveAll([](const Ref<UIWidget>& w) { return !w; });
    int count = 0;
    for (const Ref<UIWidget>& w : widgets) {
        if (w->drawCall != dc) continue;
        if (IsDrawn(*w)) {
            WriteWidget(*w, *dc);
            ++count;
        } else {
            w->drawCall = nullptr;
        }
    }
    if (count == 0) {
        dc->isDirty = true; // the panel's next update removes it
        return false;
    }
    Submit(*dc, count);
    return true;
}

// Placing

bool UIPanel::usedForUI() { return anchorCamera() && mCam->orthographic(); }

Vector3 UIPanel::drawCallOffset() {
    if (!usedForUI()) return Vector3::zero();
    const Vector2 size = GetWindowSize();
    const Ref<UIRoot> uiRoot = root();
    const float halfPixel = (uiRoot ? uiRoot->pixelSizeAdjustment() : 1) / size.y / mCam->orthographicSize();
    const auto isShifted = [&](float length) { return (Mathf::RoundToInt(length) % 2 != 0) != mHalfPixelOffset; };
    return {isShifted(size.x) ? -halfPixel : 0, isShifted(size.y) ? halfPixel : 0, 0};
}

Vector3 UIPanel::DrawCallPosition() {
    const Ref<Transform>& own = cachedTransform();
    if (!usedForUI()) return own->position();
    Vector3 position = own->localPosition();
    if (mClipping != Clipping::None) position = ToWholeUnits(position); // scrolled content stays crisp
    if (const Ref<Transform> space = own->parent()) position = space->TransformPoint(position);
    return position + drawCallOffset();
}

void UIPanel::UpdateDrawCallClipRange() {
    const Vector4 region = mClipping != Clipping::None ? finalClipRegion() : Vector4::zero();
    const float shift = mHalfPixelOffset ? 0.5f : 0;
    drawCallClipRange = {region.x - shift, region.y + shift, (region.z != 0 ? region.z : float(Screen::width())) * 0.5f,
                         (region.w != 0 ? region.w : float(Screen::height())) * 0.5f};
}

void UIPanel::UpdateDrawCalls() {
    UpdateDrawCallClipRange();
    ForgetLostDrawCalls();
    if (drawCalls.empty()) return;

    const Vector3 position = DrawCallPosition();
    const Quaternion rotation = mTrans->rotation();
    const Vector3 scale = mTrans->lossyScale();
    int queue = std::min(startingRenderQueue, INT32_MAX - drawCalls.Count());
    for (const Ref<UIDrawCall>& dc : drawCalls) {
        // Setting a transform costs the engine more than comparing it.
        const Ref<Transform>& placed = dc->cachedTransform();
        if (!placed->localPosition().Equals(position)) placed->SetLocalPosition(position);
        if (!placed->localRotation().Equals(rotation)) placed->SetLocalRotation(rotation);
        if (!placed->localScale().Equals(scale)) placed->SetLocalScale(scale);
        dc->SetRenderQueue(renderQueue == RenderQueue::Explicit ? queue : queue++);
        dc->alwaysOnScreen = alwaysOnScreen && !hasClipping();
        dc->SetSortingOrder(mSortingOrder);
        dc->clipTexture = mClipTexture;
    }
}

} // namespace UlmarEngine::Brix
