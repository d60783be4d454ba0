/*
 * Runs a whole UI for tests of text and feeds it touches by hand. The constructor points the event
 * camera's touch queries at a list in this object, which SendTouch fills for a single frame and
 * then empties. The base class is built first, so the members below can already use its root.
 */
#pragma once
#include "Tests/Support/BlockFont.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UILabel.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr;

/// A running UI with the block font. Its fingers are the event camera's custom source, so a test picks their phases.
struct TextWorld : testing::Test, ToolkitWorld {
    TextWorld() {
        UICamera::GetInputTouchCount = [this] { return int(touches.size()); };
        UICamera::GetInputTouch = [this](int index) { return touches[size_t(index)]; };
    }

    Ref<UILabel> AddLabel(const String& text, int width = 200, int height = 40) {
        const Ref<UILabel> label = AddWidget<UILabel>({}, {float(width), float(height)});
        label->SetBitmapFont(font);
        label->SetFontSize(font->defaultSize());
        label->SetText(text);
        return label;
    }
    Vector2 ToScreen(const Vector2& position) const {
        // Positions count from the middle of the screen. The default options supply its size, so
        // this holds only for a world built with them.
        const Options screen;
        return position + Vector2{float(screen.width), float(screen.height)} / 2;
    }
    /// Runs one frame with this touch.
    void SendTouch(TouchPhase phase, const Vector2& position, int id = 0, int taps = 1) {
        touches = {{id, phase, ToScreen(position), taps}};
        RunFrames();
        touches.clear();
    }

    const Ref<GameObject> ui = root->gameObject();
    const Ref<UIFont> font = MakeBlockFont();
    std::vector<UICamera::Touch> touches;
};
