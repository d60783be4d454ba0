#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/Collision2D.h"
#include "Tests/Physics2D/Scene2D.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

namespace Api = UlmarEngine;
using Script::Ref;

namespace {
/// Notes E, S and X for collisions that enter, stay and exit; small letters for triggers.
class Ear : public Api::ScriptBehaviour {
public:
    static void Describe(Script::Description<Ear>& type) {
        type.Class<Api::ScriptBehaviour>("Ear");
        type.Method("OnCollisionEnter2D", &Ear::Collide<'E'>);
        type.Method("OnCollisionStay2D", &Ear::Collide<'S'>);
        type.Method("OnCollisionExit2D", &Ear::Collide<'X'>);
        type.Method("OnTriggerEnter2D", &Ear::Trigger<'e'>);
        type.Method("OnTriggerStay2D", &Ear::Trigger<'s'>);
        type.Method("OnTriggerExit2D", &Ear::Trigger<'x'>);
    }
    template <char letter> void Collide(Ref<Api::Collision2D> collision) {
        if (letter == 'E') entered = collision;
        Trigger<letter>(collision->collider());
    }
    template <char letter> void Trigger(Ref<Api::Collider2D> collider) {
        heard += letter;
        other = collider;
        if (react) react();
    }
    std::string Take() { return std::exchange(heard, ""); }

    std::string heard;
    Ref<Api::Collision2D> entered;
    Ref<Api::Collider2D> other;
    std::function<void()> react;
};

struct ContactMessages2D : testing::Test, Scene2D {
    static Ref<Ear> Listen(const Thing& thing) { return Wrap<Api::GameObject>(thing.gameObject)->AddComponent<Ear>(); }
    static Ref<Api::BoxCollider2D> GetBox(const Thing& thing) {
        return Wrap<Api::BoxCollider2D>(&thing.Get<Collider2D>());
    }
};
} // namespace

TEST_F(ContactMessages2D, EachSideHearsFromItsOwnPointOfView) {
    const Thing floor = MakeFloor(), crate = MakeCrate({2, 0.51f, 0});
    const Ref<Ear> below = Listen(floor), above = Listen(crate);
    crate.GetBody().SetLinearVelocity({0, -0.5f});
    Step(3);
    crate->SetPosition({2, 5, 0});
    Step(2);
    EXPECT_EQ(below->Take(), "ESSX");
    EXPECT_EQ(above->Take(), "ESSX");

    ASSERT_EQ(above->entered->contacts().Count(), 2);
    const Api::ContactPoint2D& point = above->entered->contacts()[0];
    EXPECT_EQ(point.normal().y, 1);
    EXPECT_NEAR(std::abs(point.point().x - 2), 0.5f, 0.03);
    EXPECT_TRUE(point.collider() == GetBox(floor) && point.otherCollider() == GetBox(crate));
    EXPECT_EQ(above->entered->relativeVelocity().y, -0.5f);
    EXPECT_TRUE(above->entered->rigidbody() == nullptr);
    EXPECT_EQ(below->entered->contacts()[0].normal().y, -1);
    EXPECT_EQ(below->entered->relativeVelocity().y, 0.5f);
    EXPECT_TRUE(below->entered->rigidbody() == GetBox(crate)->attachedRigidbody());
}

TEST_F(ContactMessages2D, ARebuiltColliderStaysAndADisabledOneLeavesInSilence) {
    const Thing floor = MakeFloor(), crate = MakeCrate({0, 0.51f, 0});
    const Ref<Ear> ear = Listen(floor);
    Step();
    GetBox(crate)->SetSize({2, 1});
    Step();
    floor->SetPosition({1, -0.5f, 0});
    Step();
    floor.Get<Collider2D>().AwakeAfterLoad(kAwakeFieldsWritten); // in each frame of a clip that enables it
    Step();
    EXPECT_EQ(ear->Take(), "ESSS");
    GetBox(crate)->SetEnabled(false);
    Step();
    EXPECT_EQ(ear->Take(), "");
    GetBox(crate)->SetEnabled(true);
    Step();
    GetBox(crate)->SetCenter({0, 3});
    DestroyObjectChecked(&crate.Get<Rigidbody2D>()); // the changed pair still refers to it
    Step();
    EXPECT_EQ(ear->Take(), "E");
}

TEST_F(ContactMessages2D, ACoinThatIsMadeSmallTouchesNothingNearIt) {
    Make({-0.75f, 0, 0}, {{"BoxCollider2D"}}); // 0.1 m beside the small coin
    const Thing coin = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}}}, {"CircleCollider2D"}});
    const Ref<Ear> ear = Listen(coin);
    coin->SetLocalScale({0.3f, 0.3f, 1});
    Step(2);
    EXPECT_EQ(ear->Take(), "");
}

TEST_F(ContactMessages2D, BodiesAndTheirChildCollidersHearOfTriggersOnce) {
    const Thing zone =
        Make({}, {{"PolygonCollider2D",
                   {{"m_IsTrigger", true},
                    {"m_Poly.m_Paths", std::vector{FieldValue{{-1, -1}, {1, -1}, {1, 1}, {0, 0}, {-1, 1}}}}}}});
    ASSERT_GT(zone.Get<Collider2D>().GetFixtures().size(), 1u);
    const Thing body = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    const Thing child = Make({}, {{"BoxCollider2D"}}, &body);
    const Ref<Ear> ears[] = {Listen(zone), Listen(body), Listen(child)};
    Step(2);
    body->SetPosition({9, 0, 0});
    Step(2);
    for (const Ref<Ear>& ear : ears) EXPECT_EQ(ear->Take(), "esx");
    EXPECT_TRUE(ears[0]->other == GetBox(child));
}

TEST_F(ContactMessages2D, WhatIsPickedUpOrBeginsToFallIsNotMetAgain) {
    const Thing platform = MakeCrate({}, {{"m_IsKinematic", true}}), crate = MakeCrate({0, 1, 0});
    const Thing zone = Make({0, 2, 0}, {{"BoxCollider2D", {{"m_Size", {1, 2}}, {"m_IsTrigger", true}}}});
    const Ref<Ear> onCrate = Listen(crate), inZone = Listen(zone);
    const auto hear = [&](const Thing& changed, bool isKinematic) {
        changed.Get<Rigidbody2D>().SetIsKinematic(isKinematic);
        Step(5);
        std::string heard = onCrate->Take() + inZone->Take();
        std::erase_if(heard, [](char letter) { return letter == 'S' || letter == 's'; });
        return heard;
    };
    EXPECT_EQ(hear(platform, true).size(), 3u);
    EXPECT_EQ(hear(platform, false), "");
    EXPECT_EQ(hear(platform, true), "");
    EXPECT_EQ(hear(crate, true), "X"); // two kinematic ones don't collide
    EXPECT_EQ(hear(crate, false), "E");
}

TEST_F(ContactMessages2D, TwoSleepingBodiesGetNoMessages) {
    MakeFloor();
    MakeCrate({0, 0.51f, 0});
    const Thing top = MakeCrate({0, 1.52f, 0});
    Step(100);
    const Ref<Ear> ear = Listen(top); // added after the pair has come to rest
    Step();
    EXPECT_EQ(ear->Take(), "");
    top.GetBody().SetAwake(true);
    Step();
    EXPECT_EQ(ear->Take(), "S");
}

TEST_F(ContactMessages2D, AChangeStopsOtherMessagesOnlyIfTheSettingsSaySo) {
    for (bool stops : {false, true}) {
        GetPhysics2DSettings().m_ChangeStopsCallbacks = stops;
        const Thing things[] = {MakeFloor(), MakeCrate({0, 0.5f, 0}), MakeCrate({3, 0.5f, 0})};
        std::string heard;
        for (const Thing& thing : things)
            Listen(thing)->react = [&] {
                heard += "!";
                things[0].Get<Collider2D>().SetEnabled(false);
            };
        Step(2);
        EXPECT_EQ(heard, stops ? "!" : "!!!!");
        DestroySceneObjects();
    }
}

TEST_F(ContactMessages2D, ABlastThatDestroysItselfHitsAllAndACoinCountsOnce) {
    const Part trigger{"BoxCollider2D", {{"m_IsTrigger", true}, {"m_Size", {9, 1}}}};
    const Thing blast = Make({}, {trigger});
    for (float x : {-4, -2, 0, 2, 4}) MakeCrate({x, 0, 0});
    const Ref<Ear> ofBlast = Listen(blast);
    ofBlast->react = [&] { DisableAndScheduleDestroy(*blast.gameObject); };

    const Thing coin = Make({20, 0, 0}, {trigger}), hero = Make({20, 0, 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}});
    Make({0, 0.5f, 0}, {{"BoxCollider2D"}}, &hero);
    const Ref<Ear> ofHero = Listen(hero);
    ofHero->react = [&] { DisableAndScheduleDestroy(*coin.gameObject); };
    Step();
    EXPECT_EQ(ofBlast->Take(), "eeeee");
    EXPECT_EQ(ofHero->Take(), "e");
}

TEST_F(ContactMessages2D, ABallThatGrowsAsItEatsMissesNothingThatItMeetsOrLeavesInThatStep) {
    const Thing ball = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}}}, {"CircleCollider2D"}});
    const Part trigger{"BoxCollider2D", {{"m_IsTrigger", true}}};
    Make({}, {trigger});
    const Ref<Ear> ear = Listen(ball);
    Step();
    ear->react = [&] {
        if (ear->heard.back() == 'e') ball->SetLocalScale(ball->GetLocalScale() * 1.1f);
    };
    ball->SetPosition({5, 0, 0});
    for (float side : {-0.8f, 0.8f}) Make({5 + side, 0, 0}, {trigger});
    Step(3);
    std::string heard = ear->Take();
    std::erase(heard, 's');
    std::ranges::sort(heard);
    EXPECT_EQ(heard, "eeex");
}

TEST_F(ContactMessages2D, AHeroWhoDucksAtATouchHearsOfEachColliderThatHeMeetsAndLeaves) {
    const Part trigger{"BoxCollider2D", {{"m_IsTrigger", true}}};
    Make({}, {trigger, trigger});
    const Thing hero = Make({0, 0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}});
    const Ref<Ear> ear = Listen(hero);
    ear->react = [&] { GetBox(hero)->SetSize({1, 0.9f}); };
    Step();
    EXPECT_EQ(ear->Take(), "ee");
    hero->SetPosition({9, 0, 0});
    Step();
    EXPECT_EQ(ear->Take(), "xx");
}

TEST_F(ContactMessages2D, AHandlerMayDeactivateButNotDestroyAtOnce) {
    MakeFloor();
    const Thing crate = MakeCrate({0, 0.5f, 0});
    Listen(crate)->react = [&] {
        DestroyObjectChecked(crate.gameObject);
        crate.gameObject->SetActive(false);
    };
    Step(2);
    EXPECT_EQ(TakeReports().size(), 1u);
    EXPECT_FALSE(ImmediateDestroyBan::IsOn());
}
