/*
 * Tests what can be done with the fields of objects without a file: copying them into another
 * object, collecting the objects they refer to, reading them back from bytes and describing them
 * in a type tree. A copy needs the same layout on both sides; otherwise the target stays as it was
 * and a report is left.
 */
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/Stream/CollectReferencedObjects.h"
#include "Runtime/Serialize/Stream/CopySerializedObject.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Serialize/Support.h"

TEST_F(SerializeTest, ObjectsAreCopiedIntoOthersOfTheirClass) {
    Item *a = Make("a", nullptr, Make("next")), *b = Make("b");
    a->m_Numbers = {1, 2, 3};
    CopySerializedObject(*a, *b);
    EXPECT_STREQ(b->GetName(), "a");
    EXPECT_THAT(b->m_Numbers, ElementsAre(1, 2, 3));
    EXPECT_EQ(b->m_Next.Deref(), a->m_Next.Deref());
    // Make cleared the log, so this shows that the copy woke b exactly once.
    EXPECT_EQ(b->m_Log, "awake4 ");

    GameObject* gameObject = GameObject::Create("g");
    CopySerializedObject(*a, *gameObject);
    EXPECT_STREQ(gameObject->GetName(), "g");
    EXPECT_THAT(TakeReports(), ElementsAre("Source and Destination Types do not match"));
}

TEST_F(SerializeTest, CopiedComponentsStayWhereTheyAre) {
    GameObject *g = GameObject::Create("g"), *h = GameObject::Create("h");
    Scripted *a = g->AddComponent<Scripted>(), *b = h->AddComponent<Scripted>();
    // m_HasNumber decides whether m_Number is part of the layout, so it must be equal on both
    // sides for the copy to work.
    a->m_HasNumber = b->m_HasNumber = true;
    a->m_Number = 7;
    CopySerializedObject(*a, *b);
    EXPECT_EQ(b->m_Number, 7);
    EXPECT_EQ(b->GetGameObject(), h);
    // The name is copied, but h keeps its own component instead of taking over the one of g.
    CopySerializedObject(*g, *h);
    EXPECT_STREQ(h->GetName(), "g");
    EXPECT_EQ(h->FindComponent<Scripted>(), b);

    b->m_HasNumber = false; // now its layout differs, as if it had another script
    a->SetEnabled(false);
    CopySerializedObject(*a, *b);
    // a is disabled by now, so an enabled b shows that nothing was copied.
    EXPECT_TRUE(b->IsEnabled());
    EXPECT_THAT(TakeReports(), ElementsAre("Source and Destination Types do not match"));
}

TEST_F(SerializeTest, StrongReferencesAreFollowed) {
    // Only m_Owned is a strong reference. `end` refers to `weak` through m_Next, so neither `weak`
    // nor the item it owns may be collected.
    Item *weak = Make("weak", Make("behind it")), *end = Make("end", nullptr, weak);
    Item *middle = Make("middle", end), *start = Make("start", middle);
    end->m_Owned = start; // a cycle
    std::set<InstanceID> objects;
    CollectReferencedObjects(*start, objects);
    EXPECT_EQ(objects, (std::set{start->GetInstanceID(), middle->GetInstanceID(), end->GetInstanceID()}));

    // A hierarchy that is too deep for recursion
    std::vector<GameObject*> chain = {GameObject::Create("top")};
    for (int i = 0; i < 50000; ++i) {
        chain.push_back(GameObject::Create(""));
        chain.back()->GetTransform()->SetParent(chain[chain.size() - 2]->GetTransform(), SetParentMode::KeepLocalPose);
    }
    objects.clear();
    CollectReferencedObjects(*chain[0], objects);
    // Each game object comes with a transform, which makes 50,001 * 2 = 100,002 objects.
    EXPECT_EQ(objects.size(), chain.size() * 2);
}

TEST_F(SerializeTest, DamagedBytesAreReported) {
    Item *a = Make("a"), *b = Make("b");
    SerializedBytes bytes;
    WriteObjectToVector(*a, bytes);
    // One missing byte at the end is enough for two reports, but the name is still read.
    bytes.pop_back();
    ReadObjectFromVector(*b, bytes);
    EXPECT_STREQ(b->GetName(), "a");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("corrupted"), "Error while reading serialized data."));
}

TEST_F(SerializeTest, TypeTreesOfObjectsShowTheirLiveFields) {
    Item* item = Make("a");
    TypeTree tree;
    for (int i = 0; i < 2; ++i) { // the second time into the same tree
        GenerateTypeTreeOfObject(*item, tree);
        EXPECT_EQ(tree.name, "Base");
        EXPECT_EQ(tree.type, "Item");
        // Still 5 in the second round, so the old children are replaced and not added to.
        EXPECT_EQ(tree.children.size(), 5u);
        // The node points at the field of the item itself, not at a copy.
        EXPECT_EQ(tree.FindNodeByPath("m_Level")->data, &item->m_Level);
        EXPECT_GT(tree.FindNodeByPath("m_Level")->byteOffset, 0);
        EXPECT_EQ(tree.FindNodeByPath("m_Owned")->type, "PPtr<Item>");
        EXPECT_EQ(tree.FindNodeByPath("m_Owned")->byteSize, 8);
        EXPECT_EQ(tree.FindNodeByPath("m_Owned")->metaFlags, kStrongReference);
    }
}
