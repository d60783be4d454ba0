/*
 * Checks poses, hierarchy and rectangles through the script classes. For rectangles it supplies
 * its own engine class, which stores values without computing any layout, and binds the natives
 * that the script class calls. Tests with rectangles must therefore start their world with
 * RegisterRecords, and must set the rect themselves, since anchors and sizes don't change it.
 */
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using Script::Array;
using Script::New;
using Script::Ref;
using testing::ElementsAre;
using testing::FloatNear;
using testing::HasSubstr;
using UlmarEngine::Quaternion;
using UlmarEngine::RectTransformUtility;
using UlmarEngine::Vector2;
using UlmarEngine::Vector3;
using ScriptRect = UlmarEngine::RectTransform;

// Compares with a tolerance of 0.001 per axis, as rotations leave rounding errors. The first
// argument is evaluated three times, so it should have no side effects.
#define EXPECT_VECTOR(actual, X, Y, Z)                                                                                 \
    EXPECT_THAT((std::array{(actual).x, (actual).y, (actual).z}),                                                      \
                ElementsAre(FloatNear(X, 1e-3f), FloatNear(Y, 1e-3f), FloatNear(Z, 1e-3f)))

static Ref<UlmarEngine::Transform> MakeTransform(const char* name = "") {
    return New<UlmarEngine::GameObject>(name)->transform();
}

TEST(ScriptTransform, Poses) {
    ScriptWorld world;
    auto parent = MakeTransform(), child = MakeTransform();
    parent->SetPosition({10, 0, 0});
    // Turns the parent's forward from z to x. The child, 2 ahead of it, thus lies at 10 + 2 = 12
    // on the x axis.
    parent->SetEulerAngles({0, 90, 0});
    child->SetParent(parent, false);
    child->SetLocalPosition({0, 0, 2});
    EXPECT_VECTOR(child->position(), 12, 0, 0);
    EXPECT_VECTOR(child->forward(), 1, 0, 0);
    EXPECT_VECTOR(parent->TransformPoint(0, 0, 1), 11, 0, 0);
    // A point takes the position into account, 11 - 10 = 1 ahead; a direction is merely rotated.
    EXPECT_VECTOR(parent->InverseTransformPoint({11, 0, 0}), 0, 0, 1);
    EXPECT_VECTOR(parent->InverseTransformDirection({1, 0, 0}), 0, 0, 1);

    // Angles are read back between 0 and 360: -90 becomes 270 and 370 becomes 10.
    child->SetEulerAngles({-90, 0, 0});
    EXPECT_VECTOR(child->eulerAngles(), 270, 0, 0);
    child->SetEulerAngles({0, 370, 0});
    EXPECT_VECTOR(child->eulerAngles(), 0, 10, 0);

    auto turned = MakeTransform();
    turned->SetEulerAngles({0, 0, 90}); // its own up is -x
    // By default the axis is the transform's own, here the world's -x, which lifts forward to y.
    // With Space::World the same call turns it to x.
    turned->Rotate({0, 1, 0}, 90);
    EXPECT_VECTOR(turned->forward(), 0, 1, 0);
    turned->SetEulerAngles({0, 0, 90});
    turned->Rotate({0, 1, 0}, 90, UlmarEngine::Space::World);
    EXPECT_VECTOR(turned->forward(), 1, 0, 0);
}

TEST(ScriptTransform, Hierarchy) {
    ScriptWorld world;
    auto parent = MakeTransform("parent"), a = MakeTransform("a"), b = MakeTransform("b"), c = MakeTransform("c");
    parent->SetPosition({1, 0, 0});
    for (auto& child : {a, b, c}) child->SetParent(parent);
    EXPECT_VECTOR(a->localPosition(), -1, 0, 0); // the world position is kept
    EXPECT_EQ(a->parent(), parent);
    parent->SetParent(a); // a cycle is refused without a report
    EXPECT_EQ(parent->parent(), nullptr);
    // Changes the order from a, b, c to c, a, b, which is also the order of iteration.
    c->SetAsFirstSibling();
    std::string names;
    for (auto child : *parent) names += child->name().Utf8();
    EXPECT_EQ(names, "cab");
    EXPECT_EQ(parent->childCount(), 3);
    // Valid indices are 0 to 2 with three children.
    EXPECT_THROW(parent->GetChild(3), UlmarEngine::UlmarException);
    // A new enumerator stands before the first child, so it has no current one yet.
    EXPECT_THROW(parent->GetEnumerator().Current(), UlmarEngine::UlmarException);

    a->SetHasChanged(false);
    // Scaling the parent changes the child's pose in the world, so the child is marked as changed.
    parent->SetLocalScale({2, 2, 2});
    EXPECT_TRUE(a->hasChanged());
    // Takes a out of the hierarchy before the parent is destroyed; b stays in it and goes down
    // with the parent.
    a->SetParent(nullptr);
    EXPECT_EQ(a->parent(), nullptr);
    UlmarEngine::Object::DestroyImmediate(parent->gameObject());
    EXPECT_THROW(b->position(), UlmarEngine::NullReferenceException);
}

// ---- rectangles, with an engine half that only stores what scripts set
class RectTransform : public Transform {
    ENGINE_CLASS(RectTransform, Transform, 224)
public:
    // Kept apart from the fields below: changing anchors or size leaves it as it is.
    UlmarEngine::Rect rect;
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, anchoredPosition, sizeDelta, pivot{0.5f, 0.5f};
};
template <class Kind> void RectTransform::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(RectTransform)

namespace {
// Binds getter and setter for one field. The field is a template argument because the lambdas have
// to become plain function pointers, which a capture would prevent.
template <Vector2 RectTransform::*field> void BindField(Script::NativeBinder& binder, const char* name) {
    std::string prefix = "UlmarEngine.RectTransform::INTERNAL_";
    binder.Bind((prefix + "get_" + name).c_str(),
                +[](const ScriptRect* self) { return Unwrap<RectTransform>(self).*field; });
    binder.Bind((prefix + "set_" + name).c_str(),
                +[](ScriptRect* self, const Vector2& value) { Unwrap<RectTransform>(self).*field = value; });
}
void RegisterRecords() {
    ClassRegistry::AddClass<RectTransform>();
    BindNatives([](Script::NativeBinder& binder) {
        // The rect gets no setter here, so MakeRect writes it into the engine half directly.
        binder.Bind(
            "UlmarEngine.RectTransform::INTERNAL_get_rect",
            +[](const ScriptRect* self) { return Unwrap<RectTransform>(self).rect; });
        BindField<&RectTransform::anchorMin>(binder, "anchorMin");
        BindField<&RectTransform::anchorMax>(binder, "anchorMax");
        BindField<&RectTransform::anchoredPosition>(binder, "anchoredPosition");
        BindField<&RectTransform::sizeDelta>(binder, "sizeDelta");
        BindField<&RectTransform::pivot>(binder, "pivot");
    });
}
Ref<ScriptRect> MakeRect(UlmarEngine::Rect rect = {}) {
    auto made = New<UlmarEngine::GameObject>("Rect")->AddComponent<ScriptRect>();
    Unwrap<RectTransform>(&*made).rect = rect;
    return made;
}
} // namespace

TEST(ScriptRectTransform, CornersAndSizes) {
    ScriptWorld world({RegisterRecords});
    // Position and size: from (-50, -25) to (50, 25).
    auto rect = MakeRect({-50, -25, 100, 50});
    EXPECT_EQ(rect->transform(), rect); // it replaces the Transform
    Array<Vector3> corners(4);
    rect->GetLocalCorners(corners);
    // Corners go from bottom left over top left to top right, so index 2 lies opposite index 0.
    EXPECT_VECTOR(corners[0], -50, -25, 0);
    EXPECT_VECTOR(corners[2], 50, 25, 0);
    rect->SetPosition({100, 0, 0});
    rect->GetWorldCorners(corners);
    // The top left corner (-50, 25), moved by 100 along x.
    EXPECT_VECTOR(corners[1], 50, 25, 0);
    // An array that is too small is reported, not enlarged.
    corners.resize(3);
    rect->GetLocalCorners(corners);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("room for four corners")));

    // Anchors both x values at the right edge. The pivot lies in the middle, so the position is
    // -(10 + 0.5 * 100) = -60.
    rect->SetInsetAndSizeFromParentEdge(ScriptRect::Edge::Right, 10, 100);
    EXPECT_EQ(rect->anchorMin().x, 1);
    EXPECT_EQ(rect->anchorMax().x, 1);
    EXPECT_EQ(rect->sizeDelta().x, 100);
    EXPECT_EQ(rect->anchoredPosition().x, -60);

    // With anchors from 0 to 1 the size becomes relative to the parent. Without a parent nothing
    // is subtracted and 200 stays 200.
    rect->SetAnchorMin({0, 0});
    rect->SetSizeWithCurrentAnchors(ScriptRect::Axis::Horizontal, 200);
    EXPECT_EQ(rect->sizeDelta().x, 200);
    auto parent = MakeRect({0, 0, 300, 10});
    rect->AssignParent(parent);
    // The parent is assigned in spite of the report, as the next size shows.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("worldPositionStays false")));
    rect->SetSizeWithCurrentAnchors(ScriptRect::Axis::Horizontal, 200);
    // The anchors span the whole parent, so 200 - 300 * (1 - 0) = -100.
    EXPECT_EQ(rect->sizeDelta().x, -100);
}

TEST(ScriptRectTransform, Utilities) {
    ScriptWorld world({RegisterRecords});
    auto rect = MakeRect(), child = MakeRect();
    child->SetParent(rect);
    rect->SetPivot({0.2f, 0.5f});
    rect->SetAnchoredPosition({10, 0});
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({0.3f, 1});
    child->SetPivot({0, 0});
    // Mirrors the x axis: pivot 0.2 becomes 0.8, position 10 becomes -10, and anchors 0 to 0.3
    // become 0.7 to 1. The child's pivot is mirrored too, from 0 to 1.
    RectTransformUtility::FlipLayoutOnAxis(rect, 0, false, true);
    EXPECT_FLOAT_EQ(rect->pivot().x, 0.8f);
    EXPECT_FLOAT_EQ(rect->anchoredPosition().x, -10);
    EXPECT_FLOAT_EQ(rect->anchorMin().x, 0.7f);
    EXPECT_FLOAT_EQ(rect->anchorMax().x, 1);
    EXPECT_FLOAT_EQ(child->pivot().x, 1);
    // Swaps the axes, so the 0.8 from x arrives in y.
    RectTransformUtility::FlipLayoutAxes(rect, false, false);
    EXPECT_FLOAT_EQ(rect->pivot().y, 0.8f);
    // A null rectangle is accepted and nothing happens.
    RectTransformUtility::FlipLayoutAxes(nullptr, false, true);

    rect->SetPosition({100, 0, 7});
    Vector2 local;
    // Without a camera the screen point is taken as a world position in x and y: (110, 5) - (100,
    // 0) = (10, 5). The depth of 7 makes no difference.
    EXPECT_TRUE(RectTransformUtility::ScreenPointToLocalPointInRectangle(rect, {110, 5}, nullptr, local));
    EXPECT_VECTOR((Vector3{local.x, local.y, 0}), 10, 5, 0);
    rect->SetEulerAngles({90, 0, 0}); // now parallel to the view's direction
    // The same quarter turn about x as a quaternion, with sin 45° and cos 45°. The view ray runs
    // along the plane and never meets it.
    rect->SetRotation({0.70710678f, 0, 0, 0.70710678f});
    EXPECT_FALSE(RectTransformUtility::ScreenPointToLocalPointInRectangle(rect, {110, 5}, nullptr, local));

    // Static, so the handler can set it without a capture.
    static Ref<ScriptRect> s_Driven;
    ScriptRect::reapplyDrivenProperties += [](Ref<ScriptRect> driven) { s_Driven = driven; };
    Script::Value argument = rect;
    // Called by name with no object, since the method is static; the braces pass one argument.
    Script::TypeOf<ScriptRect>().FindMethod("SendReapplyDrivenProperties")->Invoke(nullptr, {&argument, 1});
    // Also clears the static, which would otherwise hold the rectangle beyond this test.
    EXPECT_EQ(std::exchange(s_Driven, nullptr), rect);
    ScriptRect::reapplyDrivenProperties = nullptr;
}
