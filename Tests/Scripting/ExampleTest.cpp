// How a script is written, and tested: a street lamp that blinks when it is hit.
#include "Tests/Support/ScriptWorld.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

// ---- Schedule.h: a plain class, stored inside the lamp
class Schedule : public ScriptObject {
public:
    static void Describe(Description<Schedule>& type);
    float period = 0.5f;
    List<int32_t> pattern{1, 0, 1};
};

// ---- Lamp.h
class Lamp : public ScriptBehaviour {
public:
    static void Describe(Description<Lamp>& type);

    String label = "Lamp";
    Ref<Transform> pole;
    Ref<Schedule> schedule;
    Delegate<void(bool)> onSwitched;

    bool lit() const { return m_Lit; }
    void SetLit(bool lit);

private:
    void Start();
    void OnHit(float strength);
    Coroutine Blink();

    bool m_Lit = false;
    int32_t m_Hits = 0;
};

// ---- Schedule.cpp
void Schedule::Describe(Description<Schedule>& type) {
    type.Class<ScriptObject>("Schedule", Serializable());
    type.Field("period", &Schedule::period);
    type.Field("pattern", &Schedule::pattern);
}

// ---- Lamp.cpp: what is stored, bound or called by name is described
void Lamp::Describe(Description<Lamp>& type) {
    type.Class<ScriptBehaviour>("Lamp", DisallowMultipleComponent());
    type.Field("label", &Lamp::label);
    type.Field("pole", &Lamp::pole);
    type.Field("schedule", &Lamp::schedule);
    type.Field("m_Hits", &Lamp::m_Hits, SerializeField());
    type.Property("lit", &Lamp::lit, &Lamp::SetLit);
    type.Method("Start", &Lamp::Start);
    type.Method("OnHit", &Lamp::OnHit);
}

void Lamp::SetLit(bool lit) {
    m_Lit = lit;
    if (onSwitched != nullptr) onSwitched(lit);
}

void Lamp::Start() {
    if (!pole) pole = transform();
    pole->SetPosition({3, 0, 0});
    if (!schedule) schedule = New<Schedule>();
}

void Lamp::OnHit(float strength) {
    ++m_Hits;
    if (strength > 10) return Destroy(gameObject());
    StartCoroutine(Blink());
}

Coroutine Lamp::Blink() {
    for (int32_t step : schedule->pattern) {
        SetLit(step != 0);
        co_yield WaitForSeconds(schedule->period);
    }
}

// ---- LampTest.cpp
TEST(Example, ALampBlinksWhenItIsHit) {
    ScriptWorld world;
    Ref<Lamp> lamp = world.Add<Lamp>("Lamp");
    std::string log;
    lamp->onSwitched += [&](bool lit) { log += lit ? "on " : "off "; };
    world.RunFrame();
    EXPECT_EQ(lamp->pole->position().x, 3);

    lamp->gameObject()->SendMessage("OnHit", 1);
    for (int i = 0; i < 3; ++i) world.RunFrame(0.5);
    EXPECT_EQ(log, "on off on ");

    Ref<Lamp> copy = Object::Instantiate(lamp);
    EXPECT_EQ(copy->schedule->pattern.Count(), 3);
    lamp->gameObject()->SendMessage("OnHit", 11);
    world.RunFrame();
    EXPECT_TRUE(copy && !lamp);
}
