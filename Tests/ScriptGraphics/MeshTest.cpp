/*
 * Checks bone weights, gradients and particle systems from the side of the scripts. Bone weights
 * are plain values and need no world. The gradient test copies a script and compares the engine's
 * gradients behind the script objects. The particle test replaces the engine's component lookup: a
 * static map holds one system for each game object that has one, the hierarchy is made of real
 * game objects, and the two are joined by name, so names must be unique.
 */
#include "Runtime/Math/Gradient.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/BoneWeight.h"
#include "ScriptApi/Graphics/Gradient.h"
#include "ScriptApi/Graphics/ParticleSystem.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <map>

using Script::Description;
using Script::New;
using Script::Ref;
using UlmarEngine::BoneWeight;
using UlmarEngine::Component;
using UlmarEngine::GameObject;
using UlmarEngine::ParticleSystem;

TEST(ScriptBoneWeight, EqualityAllowsForRounding) {
    const BoneWeight weight{0.5f, 0.25f, 0.25f, 0, 1, 2, 3, -4};
    BoneWeight other = weight;
    EXPECT_TRUE(other.Equals(weight));
    EXPECT_EQ(other.GetHashCode(), weight.GetHashCode());
    // Floats just above 0.5 lie about 6e-8 apart, so this sum really changes the value, by two
    // steps. Equals compares exactly and notices; operator== allows for the difference.
    other.weight0 += 1e-7f;
    EXPECT_TRUE(other == weight);
    EXPECT_FALSE(other.Equals(weight));
    // Indices get no tolerance, also not from operator==.
    other.boneIndex3 = 0;
    EXPECT_FALSE(other == weight);
    // The zero weights add nothing. Of the indices, the first stays 1, the second gives 1 << 2 =
    // 4, and the two of -8 give -2 and -4 when shifted right by two and by one, keeping their
    // sign.
    EXPECT_EQ((BoneWeight{0, 0, 0, 0, 1, 1, -8, -8}.GetHashCode()), 1 ^ 4 ^ -2 ^ -4);
}

namespace {
class Sky : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Description<Sky>& type) {
        type.Class<ScriptBehaviour>("Sky");
        type.Field("colors", &Sky::colors);
    }
    // Finds the engine's gradient through the pointer that the script object keeps in m_Ptr, using
    // the offset from the type description. Neither colors nor that pointer may be null.
    Gradient& GetEngineColors() {
        const ptrdiff_t offset = Script::TypeOf<UlmarEngine::Gradient>().FindField("m_Ptr")->offset;
        return **reinterpret_cast<Gradient**>(reinterpret_cast<char*>(&*colors) + offset);
    }
    Ref<UlmarEngine::Gradient> colors = New<UlmarEngine::Gradient>();
};
} // namespace

TEST(ScriptGradient, IsStoredWithItsScript) {
    ScriptWorld world;
    Ref<Sky> sky = world.Add<Sky>();
    EXPECT_EQ(sky->GetEngineColors(), Gradient());
    // Sets a key after the comparison with a default gradient, so that the change has to travel
    // through Instantiate.
    sky->GetEngineColors().keys[1] = {0, 0, 255, 255};
    Ref<Sky> copy = Sky::Instantiate(sky);
    // The copy has a script object of its own, with equal content behind it.
    EXPECT_NE(copy->colors, sky->colors);
    EXPECT_EQ(copy->GetEngineColors(), sky->GetEngineColors());
}

namespace {
// Entries of a std::map never move, so pointers to systems stay valid while others are added.
std::map<std::string, ParticleSystem> s_Systems; // by the name of the game object
std::string s_Played;

// Looks a system up by its address; the result is empty for one that isn't in the map.
std::string NameOf(const Component* system) {
    for (auto& [name, each] : s_Systems)
        if (&each == system) return name;
    return "";
}
void BindFakes(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.GameObject::GetComponent", +[](const GameObject* self, const Script::Type*) -> Ref<Component> {
            auto found = s_Systems.find(self->name().Utf8());
            return found == s_Systems.end() ? nullptr : &found->second;
        });
    binder.Bind(
        "UlmarEngine.Component::InternalGetTransform",
        +[](const Component* self) { return GameObject::Find(NameOf(self))->transform(); });
    binder.Bind(
        "UlmarEngine.ParticleSystem::Internal_Play", +[](ParticleSystem* self) { s_Played += NameOf(self) + " "; });
}
} // namespace

TEST(ScriptParticleSystem, PlaysItsChildrenToo) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    auto add = [](const char* name, const char* parent, bool hasSystem = true) {
        auto made = New<GameObject>(name);
        if (parent) made->transform()->SetParent(GameObject::Find(parent)->transform());
        if (hasSystem) s_Systems[name];
    };
    add("fire", nullptr);
    add("smoke", "fire");
    add("soot", "smoke");
    add("wood", "fire", false);
    add("sparks", "wood"); // its parent has no particle system
    add("embers", "fire");
    ParticleSystem& fire = s_Systems["fire"];
    fire.Play();
    // Children are played depth first: soot, below smoke, comes before embers. The search stops at
    // wood, which has no system, so sparks below it stays silent.
    EXPECT_EQ(std::exchange(s_Played, {}), "fire smoke soot embers ");
    fire.Play(false);
    EXPECT_EQ(std::exchange(s_Played, {}), "fire ");

    // Lets the system pass for a destroyed one: listing yields nothing, while playing throws.
    fire.Record().alive = false;
    EXPECT_TRUE(ParticleSystem::GetParticleSystems(&fire).empty());
    EXPECT_THROW(fire.Play(), Script::NullReferenceException);
    // The map is static and would outlive the world, so its components are destroyed while the
    // world still exists.
    s_Systems.clear();
}
