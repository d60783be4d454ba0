#include "Packer/Authoring.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

/// A lamp that hangs from a link, which hangs from the world. The link wakes after the lamp.
static void MakeLamp(const Ref<Transform>& root, const char* joint) {
    const Ref<Transform> lamp = Place(root, "Lamp", {0, -2, 0}), link = Place(root, "Link");
    PackedObject above;
    for (const Ref<Transform>& part : {link, lamp}) {
        AddComponent(part, "SphereCollider");
        const PackedObject body = AddComponent(part, "Rigidbody");
        AddComponent(part, joint, {{"m_ConnectedBody", above}});
        above = body;
    }
}

TEST(PackedLevel3D, JointsHoldHoweverTheyCameAndWhateverElseGoes) {
    for (const char* joint : {"HingeJoint", "FixedJoint", "CharacterJoint"}) {
        auto makeEmpty = [&](auto& scene) {
            const Ref<Transform> prefab = MakePrefab("Hanger");
            MakeLamp(prefab, joint);
            AddResource("Hanger", prefab->gameObject());
            Place(scene, "Nothing");
        };
        PackedGame game(
            {{"Empty", makeEmpty}, {"Hall", [&](auto& scene) { MakeLamp(Place(scene, "Hanger"), joint); }}});
        auto expectItHangs = [&](const char* when) {
            game.RunFrames(30);
            EXPECT_NEAR(GameObject::Find("Lamp")->transform()->position().y, -2, 0.05) << joint << ", " << when;
        };
        game.RunFrames();
        const Ref<GameObject> copy(Object::Instantiate(Resources::Load("Hanger")));
        expectItHangs("copied from a prefab");
        copy->SetActive(false);
        copy->SetActive(true);
        expectItHangs("activated again");
        Object::DontDestroyOnLoad(copy);
        game.LoadLevel("Empty");
        expectItHangs("kept from the last level");
        Object::Instantiate(copy);
        Object::Destroy(copy);
        expectItHangs("copied from a live one");
        game.LoadLevel("Empty");
        game.LoadLevel("Hall", true);
        expectItHangs("added with a level");
    }
}
