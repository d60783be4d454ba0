#pragma once
#include "Runtime/Objects/ObjectDestruction.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Media/AnimationEvent.h"
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Support/AnimationWorld.h"
#include "Tests/Support/Reports.h"
#include <functional>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A script with fields to animate, which records its animation events and then runs a test's callback.
class Puppet : public UlmarEngine::ScriptBehaviour {
public:
    enum class Mood { Calm, Glad };
    struct Limits {
        static void Describe(Script::Description<Limits>& type) {
            type.Struct("Test.Limits", Script::Serializable());
            type.Field("high", &Limits::high);
        }
        float high = 0;
    };

    static void Describe(Script::Description<Puppet>& type) {
        type.Class<ScriptBehaviour>("Test.Puppet");
        type.Field("strength", &Puppet::strength);
        type.Field("isLit", &Puppet::isLit);
        type.Field("count", &Puppet::count);
        type.Field("limits", &Puppet::limits);
        type.Field("mesh", &Puppet::mesh);
        type.Method("Say", &Puppet::Say);
        type.Method("Plain", &Puppet::Plain);
        type.Method("TakeFloat", &Puppet::Take<float>);
        type.Method("TakeInt", &Puppet::Take<int32_t>);
        type.Method("TakeDouble", &Puppet::Take<double>);
        type.Method("TakeMood", &Puppet::TakeMood);
        type.Method("TakeObject", &Puppet::TakeObject);
        type.Method("TakeEvent", &Puppet::TakeEvent);
        type.Method("OnDisable", &Puppet::OnDisable);
        type.Method("OnDidApplyAnimationProperties", &Puppet::OnDidApplyAnimationProperties);
    }
    std::string TakeHeard() { return std::exchange(heard, {}); }

    float strength = 0;
    bool isLit = false;
    int32_t count = 0;
    Limits limits;
    Script::Ref<UlmarEngine::Mesh> mesh;

    std::string heard;
    int timesApplied = 0;
    Script::Ref<UlmarEngine::AnimationEvent> keptEvent;
    std::function<void()> onEvent = [] {}, onDisable = [] {};

private:
    void Say(const Script::String& word) {
        heard += word.Utf8();
        onEvent();
    }
    void Plain() { Say("plain "); }
    template <class T> void Take(T value) { Say(Script::Value(value).ToString() + " "); }
    void TakeMood(Mood mood) { Say(mood == Mood::Glad ? "glad " : "calm "); }
    void TakeObject(const Script::Ref<UlmarEngine::GameObject>& object) {
        Say(object ? object->name() + " " : "null ");
    }
    void TakeEvent(const Script::Ref<UlmarEngine::AnimationEvent>& event) {
        keptEvent = event;
        Say(event->animationState()->name() + ":" + event->data());
    }
    void OnDisable() {
        std::exchange(onDisable, [] {})();
    }
    void OnDidApplyAnimationProperties() { ++timesApplied; }
};

/// A body with an arm and a leg below it, and a Puppet on it.
struct PuppetTest : testing::Test, AnimationWorld {
    using AnimationWorld::AnimationWorld;

    static AnimationEvent Say(float time, const char* word) { return {time, "Say", word}; }
    static KeyedCurve<float> Ramp(float from, float to) { return LinearCurve<float>({{0, from}, {1, to}}); }
    float ArmX() const { return arm.GetPosition().x; } // reads the world matrix, which must be up to date
    float LegX() const { return leg.GetPosition().x; }

    Transform& body = Place("Body");
    Transform& arm = Place("Arm", &body);
    Transform& leg = Place("Leg", &body);
    Puppet& puppet = AddScript<Puppet>(body);
};

#define EXPECT_ABOUT(actual, expected) EXPECT_NEAR(actual, expected, 1e-3f)
