/*
 * Runs a test's GUI code in the real player and reads back what it drew. A test passes a lambda to
 * Add; the player calls it through the registered OnGUI method while frames run, and GetPixel then
 * looks at the screen. Input is pushed into the player's event queue and waits there until a frame
 * runs: Send and Click run their frames themselves, while after Queue the test has to do it.
 */
#pragma once
#include "Runtime/IMGUI/GUIEvent.h"
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptCore/Format.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre, testing::HasSubstr;

/// A behaviour whose OnGUI is a test's lambda.
class Overlay : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Description<Overlay>& type) {
        type.Class<UlmarEngine::ScriptBehaviour>("Test.Overlay");
        type.Method("OnGUI", &Overlay::OnGUI);
    }
    // Must be set before the next frame, since OnGUI calls it unchecked and an empty std::function
    // throws.
    std::function<void()> draw;

private:
    void OnGUI() { draw(); }
};

/// The real player, with a screen of 400 by 300 pixels that is cleared to black. Each input takes one frame.
class GUIWorld : public testing::Test {
protected:
    static constexpr int kWidth = 400, kHeight = 300;

    Ref<Overlay> Add(std::function<void()> draw) {
        // No frame runs between adding the component and setting its draw, so OnGUI can't meet an
        // empty one.
        const Ref<Overlay> overlay = New<GameObject>("Overlay")->AddComponent<Overlay>();
        overlay->draw = std::move(draw);
        return overlay;
    }

    // Only pushes the event, so that several can wait for the same frame.
    static void Queue(GUIEventType type, Vector2f point = {}, Vector2f delta = {}, char16_t character = 0,
                      int modifiers = 0) {
        GUIEventRecord event;
        event.type = type;
        event.mousePosition = point;
        event.delta = delta;
        event.character = character;
        event.modifiers = modifiers;
        GetInputEventQueue().Push(event);
    }
    void Send(GUIEventType type, Vector2f point = {}, Vector2f delta = {}) {
        Queue(type, point, delta);
        game.RunFrames();
    }
    // Takes two frames, so the GUI has handled the press before the release arrives.
    void Click(Vector2f point) {
        Send(GUIEventType::MouseDown, point);
        Send(GUIEventType::MouseUp, point);
    }

    static bool Is(EventType type) { return Event::current()->type() == type; }
    /// Y counts from the top, as in the GUI.
    uint32_t GetPixel(int x, int y) { return game.GetPixel(x, kHeight - 1 - y) & 0xFFFFFF; }

    // The scene holds nothing but a camera with a black background, so a pixel that the GUI leaves
    // alone reads as 0.
    PackedGame game{{{"Empty",
                      [](const Ref<Transform>& scene) {
                          AddComponent(Place(scene, "Eye"), "Camera", {{"m_BackGroundColor", Color(0, 0, 0)}});
                      }}},
                    {.width = kWidth, .height = kHeight, .registerScripts = [] { RegisterTypes<Overlay>(); }}};
};
