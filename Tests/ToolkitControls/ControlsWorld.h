#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Runtime/Player/EngineInterface.h"
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/BlockFont.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Buttons/UIButtonColor.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UILabel.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

/// Counts the messages "Hear" that it receives.
struct Listener : ScriptBehaviour {
    static void Describe(Description<Listener>& type) {
        type.Class<ScriptBehaviour>("Listener");
        type.Method("Hear", &Listener::Hear);
    }
    void Hear() { ++heard; }
    int heard = 0;
};

/// A base of ControlsWorld, so that it outlives handlers that run when the engine ends.
struct HandlerLog {
    std::vector<std::string> log;
};

/// The real player, with frames of 0.02 s. A touch becomes a drag once it has moved 4 pixels.
struct ControlsWorld : testing::Test, HandlerLog, ToolkitWorld {
    ControlsWorld() : ToolkitWorld({.registerScripts = RegisterTypes<Listener>}) {
        UICamera::first()->touchDragThreshold = UICamera::first()->touchClickThreshold = 4;
        RunFrames(2); // real time stands still in a level's first frames
    }

    /// Adds a white sprite with a collider.
    Ref<GameObject> AddTouchable(const Vector2& position = {}, const Vector2& size = {60, 40},
                                 const Ref<GameObject>& parent = nullptr) {
        const Ref<GameObject> go = AddSprite("White", position, size, parent)->gameObject();
        BrixTools::AddWidgetCollider(go);
        return go;
    }
    template <class T> Ref<T> AddControl(const Vector2& position = {}, const Vector2& size = {60, 40},
                                         const Ref<GameObject>& parent = nullptr) {
        return AddTouchable(position, size, parent)->template AddComponent<T>();
    }
    Ref<UILabel> AddLabel(const String& text, const Ref<GameObject>& parent = nullptr) {
        const Ref<UILabel> label = AddWidget<UILabel>({}, {400, 100}, parent);
        label->SetBitmapFont(font);
        label->SetFontSize(font->defaultSize());
        label->SetText(text);
        return label;
    }

    void RunSeconds(double seconds) { RunFrames(int(seconds / 0.02 + 0.5)); }
    /// Presses at `from` and moves to `to`, in steps of up to 10 pixels. The finger stays down.
    int Swipe(const Vector2& from, const Vector2& to) {
        const int finger = PressFinger(from);
        const int steps = Mathf::CeilToInt((to - from).magnitude() / 10);
        for (int i = 1; i <= steps; ++i) MoveFinger(finger, from + (to - from) * float(i) / float(steps));
        return finger;
    }
    void LiftAtRest(int finger) {
        RunSeconds(2); // until the momentum has decayed
        LiftFinger(finger);
    }
    void HoldStick(const char* axis, float value, double seconds) {
        const auto engine =
            std::exchange(UICamera::GetAxis, [=](const String& name) { return name == axis ? value : 0; });
        RunSeconds(seconds);
        UICamera::GetAxis = engine;
    }
    /// Moves a controller's stick for one frame, and waits until the next movement would count.
    void Steer(const char* axis, float value) {
        HoldStick(axis, value, 0.02);
        RunSeconds(0.3);
    }
    void MoveMouse(const Vector2& position) {
        UICamera::SetCurrentScheme(UICamera::ControlScheme::Mouse);
        EngineReceiveDeskEvent(
            {.kind = App::DeskEvent::PointerMoved, .location = {240 + position.x, 160 - position.y}});
        RunFrames();
    }
    void TypeKey(KeyCode key) {
        for (const bool isPressed : {true, false}) {
            SetKey(key, isPressed);
            RunFrames();
        }
    }

    /// Adds a handler that writes to the log.
    void Log(EventDelegateList& handlers, std::string entry) { EventDelegate::Add(handlers, Logger(entry)); }
    EventDelegate::Callback Logger(std::string entry) {
        return [this, entry] { log.push_back(entry); };
    }
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    const Ref<UIFont> font = MakeBlockFont();
};

inline Vector3 PlaceOf(const auto& object) { return object->transform()->localPosition(); }
inline Ref<UISprite> SpriteOf(const auto& object) { return object->template GetComponent<UISprite>(); }

/// Sets a private field, as reading it from a scene would.
inline void Store(const AnyRef& component, const char* field, const Value& value) {
    component.Object()->GetType().FindField(field)->Set(component.Object(), value);
}
