/*
 * Provides the components for the event tests: a dial that owns an event with a float, and radios
 * that write their calls to one shared log. A test adds or stores listeners, invokes the event and
 * compares the text from Take, which also empties the log.
 */
#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Events;

class TurnedEvent : public UlmarEvent<float> {
public:
    static void Describe(Description<TurnedEvent>& type) {
        type.Class<UlmarEvent<float>>("Dial+TurnedEvent", Serializable());
    }
    /// Adds a listener as an editor stores it.
    PersistentCall& Store(const Ref<Object>& target, const char* methodName, PersistentListenerMode mode) {
        // The arguments start out empty; the caller fills them in through the returned reference,
        // before the next Store, which may move the calls.
        m_PersistentCalls.m_Calls.push_back({target, methodName, mode, {}, UlmarEventCallState::RuntimeOnly});
        // The list was changed directly, so the event must be told to rebuild what it prepared
        // from it.
        DirtyPersistentCalls();
        return m_PersistentCalls.m_Calls.back();
    }
};

class Dial : public ScriptBehaviour {
public:
    static void Describe(Description<Dial>& type);
    Ref<TurnedEvent> onTurned = New<TurnedEvent>();
};

/// Logs the calls of its methods.
class Radio : public ScriptBehaviour {
public:
    static void Describe(Description<Radio>& type);
    // Static, so the order of calls across several radios can be seen.
    static inline std::string log;
    static std::string Take() { return std::exchange(log, {}); }
    std::function<void()> then;

    void SetVolume(float volume) { Say("volume " + ToText(volume)); }
    void Mute() { Say("mute"); }

private:
    static std::string ToText(const Value& value) { return value.ToString().Utf8(); }
    void Say(const std::string& text) {
        log += (log.empty() ? "" : ", ") + text;
        // Runs while the event is still calling its listeners, which lets a test interfere
        // halfway.
        if (then) then();
    }
    void Tune(int32_t station) { Say("station " + ToText(station)); }
    void Show(const String& text) { Say("text " + text.Utf8()); }
    void Power(bool on) { Say(on ? "on" : "off"); }
    void Follow(Ref<GameObject> leader) { Say(leader ? "follow " + leader->name().Utf8() : "follow nobody"); }
    void TakeAnything(const Value& value) { Say("anything " + ToText(value)); }
    // Returns a value so that tests can show events refusing it.
    int32_t Count() { return 1; }
};
class SmallRadio : public Radio {
public:
    static void Describe(Description<SmallRadio>& type) { type.Class<Radio>("SmallRadio"); }
};
