#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/StoredCalls.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "ScriptApi/UI/Effects/Shadow.h"
#include "ScriptApi/UI/Layout/AspectRatioFitter.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "ScriptApi/UI/Mask.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

TEST(AnimatedControls, TriggerClipsThatResizeAndFadeThem) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        auto state = [](const char* name, float width, float alpha) -> StatePlan {
            constexpr int kRectTransform = 224, kCanvasGroup = 225;
            MuscleClipBuilder clip;
            clip.Float("", kRectTransform, "m_SizeDelta.x", LinearCurve<float>({{0, width}, {1, width}}));
            clip.Float("", kCanvasGroup, "m_Alpha", LinearCurve<float>({{0, alpha}, {1, alpha}}));
            return {name, Play(MakeAnimatorClip(name, clip))};
        };
        ControllerPlan plan{.layers = {{.states = {state("Normal", 50, 1), state("Highlighted", 70, 1),
                                                   state("Pressed", 90, 1), state("Disabled", 50, 0)}}}};
        for (const StatePlan& each : plan.layers[0].states) {
            plan.parameters.push_back(TriggerParameter(each.name));
            plan.layers[0].anyStateTransitions.push_back({.to = each.name, .conditions = {If(each.name)}});
        }
        const auto place = PlaceRect(canvas, "Button", RectPlace::Pinned({0, 0}, {0, 0}, {50, 50}));
        AddComponent(place, "CanvasGroup");
        AddComponent(place, "Animator", {{"m_Controller", MakeController("Looks", plan)}});
        AddTo<Button>(AddTo<Image>(place))->SetTransition(Selectable::Transition::Animation);
    };
    CanvasWorld world({.pack = pack});
    auto width = [&] {
        world.RunFrames(3);
        int x = 0;
        while (world.GetColorAt({float(x), 5}) == kWhite) ++x;
        return x;
    };
    EXPECT_EQ(width(), 50);
    const int finger = world.PressFinger({5, 5});
    EXPECT_EQ(width(), 90);
    world.LiftFinger(finger);
    EXPECT_EQ(width(), 70);
    Selectable::allSelectables()[0]->SetInteractable(false);
    EXPECT_EQ(width(), 0);
}

TEST(AnimatedControls, ShowTheValuesThatCurvesGiveThem) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        auto animate = [](const auto& control, const char* field, float value) {
            const PackedObject clip =
                LegacyClipBuilder(AnimationWrapMode::Loop)
                    .Float("", control->GetType(), field, LinearCurve<float>({{0, 0}, {0.02f, value}, {1, value}}))
                    .Build(field);
            AddComponent(control->transform(), "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
        };
        const auto slider = AddTo<Slider>(PlaceRect(canvas, "Slider", RectPlace::Pinned({0, 0}, {0, 0}, {100, 20})));
        slider->SetFillRect(
            RectOf(AddTo<Image>(PlaceRect(slider->transform(), "Fill", {.sizeDelta = {}}))->transform()));
        animate(slider, "m_Value", 0.5f);
        const auto toggle = AddTo<Toggle>(PlaceRect(canvas, "Toggle", RectPlace::Pinned({0, 0}, {0, 30}, {20, 20})));
        toggle->graphic = AddTo<Image>(PlaceRect(toggle->transform(), "Mark", RectPlace::Inset()));
        animate(toggle, "m_IsOn", 1);
        const auto fitter = AddTo<AspectRatioFitter>(
            AddTo<Image>(PlaceRect(canvas, "Picture", RectPlace::Pinned({0, 0}, {0, 60}, {20, 20}))));
        fitter->SetAspectMode(AspectRatioFitter::AspectMode::HeightControlsWidth);
        animate(fitter, "m_AspectRatio", 3);
        const auto shadow =
            AddTo<Shadow>(AddTo<Image>(PlaceRect(canvas, "Lit", RectPlace::Pinned({0, 0}, {150, 0}, {20, 20}))));
        shadow->SetEffectColor(Color::white());
        animate(shadow, "m_EffectDistance.x", 30);
        const auto mask =
            AddTo<Mask>(AddTo<Image>(PlaceRect(canvas, "Hole", RectPlace::Pinned({0, 0}, {150, 30}, {20, 20}))));
        mask->SetShowMaskGraphic(false);
        animate(mask, "m_ShowMaskGraphic", 1);
    };
    CanvasWorld world({.pack = pack});
    world.RunFrames(3);
    EXPECT_EQ(world.GetColorAt({45, 10}), kWhite);
    EXPECT_EQ(world.GetColorAt({55, 10}), kBlack);
    EXPECT_EQ(world.GetColorAt({10, 40}), kWhite);
    EXPECT_EQ(world.GetColorAt({55, 70}), kWhite);
    EXPECT_EQ(world.GetColorAt({190, 10}), kWhite);
    EXPECT_EQ(world.GetColorAt({160, 40}), kWhite);
}

TEST(StoredControls, WorkFromPackedFilesAsCopiesAndAfterALevelChange) {
    auto pack = [](const Ref<RectTransform>& canvas) {
        const auto panel = PlaceRect(canvas, "Panel", RectPlace::Pinned({0, 0}, {0, 0}, {100, 100}));
        AddTo<VerticalLayoutGroup>(panel)->SetPadding(New<RectOffset>(10, 10, 0, 0));
        const auto lamp = AddTo<Image>(PlaceRect(panel, "Lamp"));
        lamp->SetSprite(PackSlicedSprite(MakeTexture(8, 8, [](int, int) { return Color::green(); }), {2, 2, 2, 2}));
        SetFields(lamp, {{"m_Type", Image::Type::Sliced}, {"m_FillOrigin", 9}});
        const auto toggle = AddTo<Toggle>(AddTo<Image>(PlaceRect(panel, "Switch")));
        toggle->SetIsOn(true);
        AddStoredCall(toggle->onValueChanged, lamp, "set_enabled");

        const auto locked = PlaceRect(canvas, "Locked", RectPlace::Pinned({1, 1}, {0, 0}, {50, 50}));
        AddComponent(locked, "CanvasGroup", {{"m_Interactable", false}});
        AddTo<Button>(AddTo<Image>(locked));
    };
    CanvasWorld world({.pack = pack});
    EXPECT_FALSE(GameObject::Find("Locked")->GetComponent<Button>()->IsInteractable());
    EXPECT_EQ(GameObject::Find("Lamp")->GetComponent<Image>()->fillOrigin(), 0);
    const auto copy = RectOf(Object::Instantiate(GameObject::Find("Panel"))->transform());
    copy->SetParent(world.root, false);
    copy->SetAnchoredPosition({200, 0});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 75}), kBlack);
    EXPECT_EQ(world.GetColorAt({250, 75}), kGreen);
    world.Tap({250, 25});
    EXPECT_EQ(world.GetColorAt({250, 75}), kBlack);
    EXPECT_EQ(world.GetColorAt({50, 75}), kGreen);

    world.LoadLevel("Empty");
    EXPECT_THAT(Selectable::allSelectables(), IsEmpty());
    world.LoadLevel("Screen");
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({50, 75}), kGreen);
    world.Tap({50, 25});
    EXPECT_EQ(world.GetColorAt({50, 75}), kBlack);
}

} // namespace UlmarEngine::UI
