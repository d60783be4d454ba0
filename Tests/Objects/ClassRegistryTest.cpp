/*
 * Checks how classes are looked up and related, when their callbacks run and which faulty
 * registrations are reported. The first test uses the model that the fixture has started. The
 * others end that one and start their own, passing a function with extra registrations next to the
 * regular ones.
 */
#include "Runtime/Objects/RegisterObjects.h"
#include "Tests/Objects/World.h"

namespace World {
TEST_F(ObjectModelTest, ClassesDeriveWhateverTheOrderOfRegistration) {
    using namespace ClassRegistry;
    EXPECT_TRUE(IsDerivedFrom(SubListener::kClassID, Behaviour::kClassID));
    // A class counts as derived from itself.
    EXPECT_TRUE(IsDerivedFrom(Rect::kClassID, Rect::kClassID));
    EXPECT_FALSE(IsDerivedFrom(Transform::kClassID, Rect::kClassID));
    EXPECT_FALSE(IsDerivedFrom(4000, Object::kClassID)); // an unknown class
    EXPECT_EQ(NameToClassID("Transform"), 4);
    // Unknown names give -1, and unknown IDs give an empty string rather than null.
    EXPECT_EQ(NameToClassID("Nothing"), -1);
    EXPECT_STREQ(ClassIDToName(4), "Transform");
    EXPECT_STREQ(ClassIDToName(-5), "");
    EXPECT_THAT(CollectDerivedClassIDs(Transform::kClassID, true), ElementsAre(4, 224));
    EXPECT_THAT(CollectDerivedClassIDs(NamedObject::kClassID, true), ElementsAre(Picture::kClassID));
    EXPECT_EQ(CreateObjectAsleep(Component::kClassID), nullptr); // abstract
    EXPECT_EQ(CreateObjectAsleep(4000), nullptr);
}

TEST_F(ObjectModelTest, ClassCallbacksRunInTheOrderOfTheIDsEachTimeTheEngineStarts) {
    // The fixture's model has to end before another is started.
    m_Model.reset();
    auto area = [] {
        // Registered with the higher ID first, so that the expected log shows sorting by ID.
        // Either class leaves out one callback, which is passed over.
        AddClassRegistrationCallbacks(
            1009, [] { Log("register 1009"); }, [] { Log("init 1009"); }, nullptr, [] { Log("shutdown 1009"); });
        AddClassRegistrationCallbacks(
            1005, [] { Log("register 1005"); }, [] { Log("init 1005"); }, [] { Log("graphics 1005"); }, nullptr);
    };
    for (int start = 0; start < 2; ++start) {
        {
            // Starting the model runs the register and init callbacks, and the end of this scope
            // runs the shutdown ones. The second round must log the same, with nothing lost or
            // doubled.
            ObjectModel model({RegisterObjects, area});
            ClassRegistry::RunGraphicsInitCallbacks();
        }
        EXPECT_THAT(TakeLog(), ElementsAre("register 1005", "register 1009", "init 1005", "init 1009", "graphics 1005",
                                           "shutdown 1009"));
    }
}

TEST_F(ObjectModelTest, FaultyRegistrationsAreReported) {
    m_Model.reset();
    auto area = [] {
        AddClassRegistrationCallbacks(1001, nullptr, nullptr, nullptr, nullptr);
        AddClassRegistrationCallbacks(1001, nullptr, nullptr, nullptr, nullptr);
        // Claims the ID 4, which Transform holds already; the next line names a base class, 1007,
        // that nobody registers.
        ClassRegistry::Add({"Imposter", 4, 2, 8, 8, MemLabel::Default, nullptr});
        ClassRegistry::Add({"Orphan", 1008, 1007, 8, 8, MemLabel::Default, nullptr});
    };
    ObjectModel model({RegisterObjects, area});
    EXPECT_THAT(TakeReports(), ElementsAre("ClassID: 1001 is already registered. ClassID's have to be unique",
                                           HasSubstr("its ID 4 is that of Transform"),
                                           HasSubstr("base class 1007 is not registered")));
}
} // namespace World
