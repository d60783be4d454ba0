#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"
#include <gtest/gtest.h>

using namespace Script;

namespace {
int s_Alive;

class IHandler {
public:
    virtual int Handle(int x) = 0;
    static void Describe(Description<IHandler>& type) { type.Struct("IHandler"); }
};

class Node : public ScriptObject, public IHandler {
public:
    static void Describe(Description<Node>& type) { type.Class<ScriptObject>("Node"); }
    explicit Node(int id = 7) : id(id) { ++s_Alive; }
    ~Node() override {
        Ref<Node> self = this; // a reference made in the destructor must not delete it again
        --s_Alive;
    }
    int Handle(int x) override { return x + id; }

    int id;
    Ref<Node> next;
};

class IProfile {
public:
    virtual ~IProfile() = default;
    int64_t number = 1;
};
/// The offset of its virtual base differs in derived classes, even while such an object is under construction.
class Profile : public ScriptObject, public virtual IProfile {
public:
    Profile() : foundWhileMade(&*Ref<IProfile>(AnyRef(this))) {}
    IProfile* foundWhileMade;
};
class ILocalProfile : public virtual IProfile {};
class LocalProfile : public Profile, public ILocalProfile {
public:
    int64_t inBetween[4] = {};
};

/// Destroys an object as the engine does: its memory is freed later.
void Destroy(ScriptObject& object) { object.Record().alive = false; }
} // namespace

TEST(Ref, PlainObjectsLiveAsLongAsTheyAreReferenced) {
    {
        auto first = New<Node>();
        first->next = New<Node>(8);
        Ref<Node> second = first->next;
        first = nullptr;
        EXPECT_EQ(s_Alive, 1);
        EXPECT_EQ(second->id, 8);
        second = second->next;
        EXPECT_EQ(s_Alive, 0);
    }
    Ref<Node> gone;
    {
        Node local;
        gone = &local;
        EXPECT_TRUE(gone);
    }
    EXPECT_EQ(gone, nullptr);
    EXPECT_THROW(gone->Handle(1), NullReferenceException);
}

TEST(Ref, DestroyedEqualsNullAtOnceAndThrowsWhenItsMemoryIsGone) {
    auto* object = new Node;
    Ref<Node> reference = object, copy = reference, null;
    EXPECT_TRUE(reference && reference == copy && reference != nullptr && null == nullptr && reference != null);

    Destroy(*object);
    EXPECT_TRUE(!reference && reference == nullptr && reference == null && reference == copy);
    EXPECT_EQ(reference->Handle(1), 8); // the memory stays until the frame ends
    delete object;
    EXPECT_THROW(reference->Handle(1), NullReferenceException);
    EXPECT_THROW(null->Handle(1), NullReferenceException);
}

TEST(Ref, InterfacesAndOtherClasses) {
    Ref<Node> node = New<Node>();
    Ref<IHandler> handler = node;
    EXPECT_EQ(handler->Handle(1), 8);
    EXPECT_EQ(handler.As<Node>(), node);
    class Other : public ScriptObject {};
    EXPECT_EQ(handler.As<Other>(), nullptr);
}

TEST(Ref, AnInterfaceIsFoundWhereverTheObjectKeepsIt) {
    for (int round = 0; round < 3; ++round) { // later rounds find the classes in the cache
        const Ref<Profile> objects[] = {New<Profile>(), New<LocalProfile>()};
        for (const Ref<Profile>& object : objects) {
            IProfile* const expected = &*object; // the compiler's own conversion
            EXPECT_EQ(&*Ref<IProfile>(AnyRef(object)), expected);
            EXPECT_EQ(object->foundWhileMade, expected);
        }
        EXPECT_FALSE(objects[0].As<ILocalProfile>());
        EXPECT_TRUE(objects[1].As<ILocalProfile>());
        EXPECT_FALSE(New<Node>().As<IProfile>());
    }
}
