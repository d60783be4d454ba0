/*
 * Checks how transforms in a parent-child tree compose, invert, change parents and report changes,
 * on small trees built anew in each test. Expected poses are worked out by hand or by a plain loop
 * over the chain and compared within a tolerance, while exact equality is used where a value must
 * come through untouched. Listeners write a line to a shared log for each message they get, and
 * taking the log also empties it, so a test takes it before the step it wants to observe. Refused
 * operations are seen through their return values and, in some tests, through collected reports.
 */
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Tests/Objects/World.h"
#include "Tests/Support/IsNear.h"
#include <numbers>

namespace World {
static Transform* MakeTransform(const char* name, Transform* parent = nullptr) {
    return ObjectModelTest::Make(name, parent ? parent->GetGameObject() : nullptr)->GetTransform();
}
// A quaternion and its negation are the same turn, so the dot product may be 1 or -1 and only its
// size counts.
static void ExpectSameTurn(const Quaternionf& a, const Quaternionf& b) { EXPECT_NEAR(std::abs(Dot(a, b)), 1, 1e-5f); }
// The two turns have different axes and so don't commute: a product taken in the wrong order gives
// another result. The literals aren't of unit length (the squares here add up to 1.19), hence
// Normalize.
static const Quaternionf kTilted = Normalize(Quaternionf{0.3f, -0.2f, 0.5f, 0.9f});
static const Quaternionf kTurned = Normalize(Quaternionf{0, 0.7f, 0.1f, 0.4f});

TEST_F(ObjectModelTest, PosesGoThroughTheWholeChain) {
    Transform *a = MakeTransform("a"), *b = MakeTransform("b", a), *c = MakeTransform("c", b);
    a->SetLocalPoseAndScale({1, 2, 3}, kTilted, {2, 2, 2});
    b->SetLocalPoseAndScale({-4, 0, 1}, kTurned, {1, 3, -1});
    c->SetLocalPoseAndScale({0, 5, 0}, kTilted, {1, 1, 1});

    Vector3f point{1, 1, 1};
    // The reference result: from the child up to the root, each level scales first, then rotates,
    // then translates. Another order would give another point, because b's scale is not uniform.
    for (Transform* t : {c, b, a})
        point = RotateVector(t->GetLocalRotation(), Scale(point, t->GetLocalScale())) + t->GetLocalPosition();
    EXPECT_THAT(c->TransformPoint({1, 1, 1}), IsNear(point));
    EXPECT_THAT(c->InverseTransformPoint(point), IsNear({1, 1, 1}));
    EXPECT_THAT(c->GetWorldToLocalMatrix().TransformPoint(point), IsNear({1, 1, 1}));
    ExpectSameTurn(c->GetRotation(), kTilted * kTurned * kTilted);
    EXPECT_THAT(c->InverseTransformDirection(c->TransformDirection({0, 0, 2})), IsNear({0, 0, 2}));
    EXPECT_THAT(c->GetInverseWorldRotationTranslationMatrix().TransformPoint(c->GetPosition()), IsNear({0, 0, 0}));
    EXPECT_EQ(c->GetDepth(), 2);

    Matrix4x4f matrix, scaleOnly;
    float uniform;
    // c's own scale is 1, so both flags come from its ancestors: b's {1, 3, -1} is uneven and
    // flips one axis.
    EXPECT_EQ(c->GetMatrixAndScale(matrix, scaleOnly, uniform), kNonUniformScale | kMirrored);
    EXPECT_THAT((matrix * scaleOnly).TransformPoint({1, 1, 1}), IsNear(point));
    // A uniform scale is handed out as the single number 2 and scaleOnly stays the identity. For
    // the uneven scale above, scaleOnly has to be multiplied in to reach the full transform.
    EXPECT_EQ(a->GetMatrixAndScale(matrix, scaleOnly, uniform), kUniformScale);
    EXPECT_TRUE(scaleOnly.IsIdentity(1e-6f));
    EXPECT_NEAR(uniform, 2, 1e-5f);
    EXPECT_THAT(a->GetLossyScale(), IsNear({2, 2, 2}));
}

TEST_F(ObjectModelTest, PosesAreSetInTheWorld) {
    Transform *a = MakeTransform("a"), *b = MakeTransform("b", a);
    a->SetLocalPoseAndScale({1, 2, 3}, kTilted, {2, 1, 1});
    b->SetPosition({7, 8, 9});
    EXPECT_THAT(b->GetPosition(), IsNear({7, 8, 9}));
    b->SetRotation(kTurned);
    ExpectSameTurn(b->GetRotation(), kTurned);
    b->SetWorldPositionAndRotation({1, 0, 0}, kTilted);
    EXPECT_THAT(b->GetPosition(), IsNear({1, 0, 0}));
    // The world rotation just set equals that of the parent a, so nothing is left for the local
    // one.
    ExpectSameTurn(b->GetLocalRotation(), {});
    b->MovePivotToWorldPoint({3, 3, 3}, {1, 1, 1});
    EXPECT_THAT(b->TransformPoint({1, 1, 1}), IsNear({3, 3, 3}));
    b->SetWorldPositionAndRotationQuietly({0, 1, 0}, kTurned);
    EXPECT_THAT(b->GetPosition(), IsNear({0, 1, 0}));
    b->SetRotation({});
    b->RotateAroundLocalAxis({0, 3, 0}, std::numbers::pi_v<float> / 2); // a world axis of any length
    EXPECT_THAT(b->TransformDirection({0, 0, 1}), IsNear({1, 0, 0}));
    // An axis this short gives no usable direction, so the call must leave the rotation as it was;
    // a turn by 1 radian would show in the next check.
    b->RotateAroundLocalAxis({0, 1e-4f, 0}, 1);
    EXPECT_THAT(b->TransformDirection({0, 0, 1}), IsNear({1, 0, 0}));
    // Euler angles are in degrees, unlike the radians taken by RotateAroundLocalAxis.
    b->SetLocalEulerAngles({0, 90, 0});
    EXPECT_THAT(RotateVector(b->GetLocalRotation(), {0, 0, 1}), IsNear({1, 0, 0}));
    // A quaternion of zero length is no rotation and can't be normalized, so the identity is
    // stored in its place.
    b->SetLocalRotation({0, 0, 0, 0});
    EXPECT_EQ(b->GetLocalRotation(), Quaternionf());
    a->SetLocalScale({0, 1, 1}); // flat, so it has no inverse
    EXPECT_EQ(a->InverseTransformPoint({1, 2, 3}), Vector3f());
    EXPECT_TRUE(std::isfinite(a->InverseTransformPoint({5, 5, 5}).x));
    // The parent is flat along x, so no local x could reach world 5. The setter must settle on 0
    // there instead of dividing by zero.
    b->SetPosition({5, 5, 5});
    EXPECT_EQ(b->GetLocalPosition().x, 0);
    EXPECT_EQ(a->GetWorldToLocalMatrix().m[0], 0);
}

// The kind describes the combined scale of parent and child. Flips cancel in pairs: {-1, 1, 1}
// with {1, -1, 1} is not mirrored, though still uneven, while {-1, -1, -1} has three flips and is
// mirrored yet uniform.
TEST_F(ObjectModelTest, ScaleKinds) {
    Transform *parent = MakeTransform("parent"), *child = MakeTransform("child", parent);
    struct {
        Vector3f parent, child;
        int kind;
    } cases[] = {{{1, 1, 1}, {1, 1, 1}, kNoScale},           {{1, 1, 1}, {2, 2, 2}, kUniformScale},
                 {{1, 2, 1}, {2, 2, 2}, kNonUniformScale},   {{1, 1, 1}, {-1, -1, -1}, kUniformScale | kMirrored},
                 {{-1, 1, 1}, {1, -1, 1}, kNonUniformScale}, {{1, 1, 1}, {1, -1, 1}, kNonUniformScale | kMirrored}};
    for (auto& c : cases) {
        parent->SetLocalScale(c.parent);
        child->SetLocalScale(c.child);
        Matrix4x4f matrix;
        EXPECT_EQ(child->GetLocalToWorldMatrixCached(matrix), c.kind);
    }
}

TEST_F(ObjectModelTest, MovingToAnotherParentKeepsThePoseInTheWorldOrTheLocalOne) {
    Transform *a = MakeTransform("a"), *b = MakeTransform("b"), *child = MakeTransform("child", a);
    a->SetLocalPoseAndScale({1, 2, 3}, kTilted, {2, 2, 2});
    b->SetLocalPoseAndScale({0, 0, 9}, kTurned, {0.5f, 0.5f, 0.5f});
    child->SetLocalPoseAndScale({1, 0, 0}, kTurned, {1, 2, 3});
    const Vector3f corner = child->TransformPoint({1, 1, 1});
    EXPECT_TRUE(child->SetParent(b, SetParentMode::KeepWorldPose));
    EXPECT_THAT(child->TransformPoint({1, 1, 1}), IsNear(corner));
    // The world scale is 2 * {1, 2, 3} = {2, 4, 6}, and dividing by b's 0.5 gives {4, 8, 12}.
    EXPECT_THAT(child->GetLocalScale(), IsNear({4, 8, 12}));
    EXPECT_TRUE(child->SetParent(nullptr, SetParentMode::KeepWorldPose));
    EXPECT_THAT(child->TransformPoint({1, 1, 1}), IsNear(corner));
    for (const Vector3f& scale : {Vector3f{-2, 2, 2}, {2, 2, -2}, {-2, -2, 2}}) { // a hero who is flipped
        a->SetLocalScale(scale);
        // The round ends at no parent, so changing a's scale in the next round doesn't move the
        // child and corner stays valid.
        for (Transform* parent : {a, b, a, static_cast<Transform*>(nullptr)}) {
            EXPECT_TRUE(child->SetParent(parent, SetParentMode::KeepWorldPose));
            EXPECT_THAT(child->TransformPoint({1, 1, 1}), IsNear(corner));
        }
    }
    a->SetLocalPoseAndScale({}, {0, 1, 0, -4e-8f}, {2, 2, 0}); // a flat game's hero, who has turned round
    b->SetLocalPoseAndScale({}, {}, {1, 1, 1});
    EXPECT_TRUE(b->SetParent(a, SetParentMode::KeepWorldPose));
    EXPECT_THAT(b->TransformPoint({1, 1, 0}), IsNear({1, 1, 0}));
    // Compared exactly below, since keeping the local pose means it is not recomputed.
    const Vector3f position = child->GetLocalPosition();
    EXPECT_TRUE(child->SetParent(a, SetParentMode::KeepLocalPose));
    EXPECT_EQ(child->GetLocalPosition(), position);
    EXPECT_FALSE(a->SetParent(child, SetParentMode::KeepLocalPose)); // it would be its own ancestor
    EXPECT_FALSE(a->SetParent(a, SetParentMode::KeepLocalPose));
    EXPECT_EQ(a->GetParent(), nullptr);
}

// A tilted hero under an uneven scale is sheared, which position, rotation and scale can't
// express, and the last platform flattens z to 0. Even so, joining and leaving must give back {1,
// 2, 1} without drift from one round to the next.
TEST_F(ObjectModelTest, WhoRidesOnAStretchedPlatformLeavesItInHisSize) {
    Transform *platform = MakeTransform("platform"), *hero = MakeTransform("hero");
    hero->SetLocalPoseAndScale({}, kTilted, {1, 2, 1});
    for (const Vector3f& scale : {Vector3f{4, 0.25f, 1}, {-4, 0.25f, 1}, {4, 4, 0}}) {
        platform->SetLocalScale(scale);
        EXPECT_TRUE(hero->SetParent(platform, SetParentMode::KeepWorldPose));
        EXPECT_TRUE(hero->SetParent(nullptr, SetParentMode::KeepWorldPose));
        EXPECT_THAT(hero->GetLocalScale(), IsNear({1, 2, 1})) << scale.x;
    }
}

TEST_F(ObjectModelTest, NothingJoinsOrLeavesAPrefab) {
    Transform *prefab = MakeTransform("prefab"), *part = MakeTransform("part", prefab), *scene = MakeTransform("scene");
    for (Transform* each : {prefab, part}) each->GetGameObject()->MarkPersistent(true);
    EXPECT_FALSE(scene->SetParent(prefab, SetParentMode::KeepWorldPose));
    EXPECT_FALSE(part->SetParent(scene, SetParentMode::KeepWorldPose));
    EXPECT_THAT(TakeReports(), testing::Each(testing::HasSubstr("Instantiate the prefab")));
    EXPECT_EQ(part->GetParent(), prefab);
}

TEST_F(ObjectModelTest, ChildrenHaveAnOrderAndAPath) {
    Transform *top = MakeTransform("top"), *a = MakeTransform("a", top), *b = MakeTransform("b", top);
    Transform* deep = MakeTransform("deep", b);
    EXPECT_EQ(top->FindDescendantByPath("b/deep"), deep);
    // Each name in a path is matched against direct children only, so a grandchild isn't found by
    // its bare name.
    EXPECT_EQ(top->FindDescendantByPath("deep"), nullptr);
    b->SetAsFirstSibling();
    top->SetAsFirstSibling();
    EXPECT_EQ(top->GetChild(0), b);
    EXPECT_EQ(top->GetChild(1), a);
}

TEST_F(ObjectModelTest, ChangesAreSentToAllDescendants) {
    Listener* a = MakeListener("a");
    Listener* b = MakeListener("b", MakeTransform("between", a->GetGameObject()->GetTransform())->GetGameObject());
    Script* script = b->GetGameObject()->AddComponent<Script>();
    script->m_Method = "OnTransformParentChanged";
    Transform *ta = a->GetGameObject()->GetTransform(), *tb = b->GetGameObject()->GetTransform();
    TakeLog();
    tb->SetHasChanged(false);
    ta->SetLocalRotation(kTurned);
    // One rotation reaches b through "between", which has no listener itself. The two numbers
    // differ because a was changed directly and b through an ancestor.
    EXPECT_THAT(TakeLog(), ElementsAre("a moved 2", "b moved 259"));
    EXPECT_TRUE(tb->HasChanged());
    // Detaching tells the moved subtree, even though its world pose is kept; the old parent a
    // hears nothing.
    ta->GetChild(0)->SetParent(nullptr, SetParentMode::KeepWorldPose);
    EXPECT_THAT(TakeLog(), ElementsAre("b moved 289", "script OnTransformParentChanged"));
    ta->SetPositionQuietly({4, 4, 4});
    EXPECT_THAT(TakeLog(), IsEmpty());
    // The handler destroys b while the change to a is still being sent out. Sending must cope with
    // a receiver that vanishes: the log then shows "b leaves" and no move of b.
    a->m_OnMove = [&] { DestroyObjectChecked(b->GetGameObject()); };
    tb->GetParent()->SetParent(ta, SetParentMode::KeepWorldPose);
    TakeLog();
    ta->SetLocalScale({1, 2, 1});
    EXPECT_THAT(TakeLog(), ElementsAre("a moved 8", "b leaves"));
}

TEST_F(ObjectModelTest, PendingChangesAreSentInOneMessage) {
    Listener *a = MakeListener("a"), *b = MakeListener("b", a->GetGameObject()),
             *c = MakeListener("c", a->GetGameObject());
    auto transform = [](Listener* of) { return of->GetGameObject()->GetTransform(); };
    // The IfChanged setters only note the change. Messages wait until FlushPendingChanges is
    // called on the root, which gathers the changes below it.
    transform(b)->SetLocalPositionIfChanged({1, 0, 0});
    transform(b)->SetLocalScaleIfChanged({2, 2, 2});
    transform(c)->SetLocalPositionIfChanged({1e-6f, 0, 0}); // below the threshold
    EXPECT_THAT(TakeLog(), IsEmpty());
    transform(a)->FlushPendingChanges();
    // Position and scale arrive as one message, 9 = 1 + 8, and c's tiny change sends none.
    EXPECT_THAT(TakeLog(), ElementsAre("b moved 9"));
    // 1 * 2 + 1 = 3 along x and 1 * 2 = 2 along the others.
    EXPECT_THAT(transform(b)->TransformPoint({1, 1, 1}), IsNear({3, 2, 2}));
    transform(a)->SetLocalRotationIfChanged(kTurned);
    transform(b)->SetLocalPositionIfChanged({});
    transform(a)->FlushPendingChanges();
    // The second flush finds nothing pending, so each listener still appears once in the log. b
    // gets a single message for its own change and a's together.
    transform(a)->FlushPendingChanges();
    EXPECT_THAT(TakeLog(), ElementsAre("a moved 2", "b moved 771", "c moved 259"));
}

TEST_F(ObjectModelTest, ARectTransformTakesTheTransformsPlace) {
    Transform *a = MakeTransform("a"), *b = MakeTransform("b", a), *c = MakeTransform("c", b);
    MakeTransform("d", a);
    // Adding the Rect destroys the old transform, so b must not be used after that; this handle
    // can still be asked and then yields null.
    PPtr<Transform> old = b;
    b->SetLocalPosition({3, 4, 5});
    Rect* rect = b->GetGameObject()->AddComponent<Rect>();
    ASSERT_NE(rect, nullptr);
    EXPECT_EQ(old.Deref(), nullptr);
    EXPECT_EQ(rect->GetGameObject()->GetTransform(), rect);
    // The new transform keeps the sibling index, ahead of "d", as well as the child and the
    // position.
    EXPECT_EQ(a->GetChild(0), rect);
    EXPECT_EQ(c->GetParent(), rect);
    EXPECT_THAT(c->GetPosition(), IsNear({3, 4, 5}));
    EXPECT_EQ(rect->GetGameObject()->AddComponent<Rect>(), nullptr);
    EXPECT_EQ(TakeReports().size(), 1u);
}

// With 50000 levels, a walk that calls itself once per level could exhaust the stack. Moving,
// reading poses, deactivating, duplicating and destroying each have to get through the whole
// chain.
TEST_F(ObjectModelTest, HierarchiesMayBeVeryDeep) {
    Transform *top = MakeTransform("top"), *bottom = top;
    for (int i = 0; i < 50000; ++i) bottom = MakeTransform("link", bottom);
    bottom->GetGameObject()->AddComponent<Listener>();
    TakeLog();
    top->SetLocalPosition({1, 0, 0});
    // Exact equality is fair here: the links have no rotation or scale of their own, so no
    // rounding builds up.
    EXPECT_EQ(bottom->GetPosition(), (Vector3f{1, 0, 0}));
    EXPECT_EQ(bottom->InverseTransformPoint({1, 0, 0}), Vector3f());
    top->GetGameObject()->SetActive(false);
    EXPECT_THAT(TakeLog(), ElementsAre("link moved 257", "link leaves"));
    EXPECT_EQ(DuplicateObject(*top)->GetChildCount(), 1u);
    DestroyObjectChecked(top->GetGameObject());
    EXPECT_TRUE(bottom->IsDestroyed());
}
} // namespace World
