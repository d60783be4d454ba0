#include "ScriptApi/IMGUI/UserAuthorizationDialog.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
namespace {
const Color kWhite{1, 1, 1, 1}, kTextColor{0.9f, 0.9f, 0.9f, 1}, kBoxTint{0.9f, 0.9f, 0.9f, 0.7f};

void SetSides(const Ref<RectOffset>& offset, int32_t left, int32_t right, int32_t top, int32_t bottom) {
    offset->SetLeft(left);
    offset->SetRight(right);
    offset->SetTop(top);
    offset->SetBottom(bottom);
}

void SetLook(const Ref<GUIStyleState>& state, const char* background, const Color& textColor) {
    state->SetBackground(Resources::GetBuiltinResource<Texture2D>(background));
    state->SetTextColor(textColor);
}

/// A separate skin, which the game can't have changed to disguise the question.
Ref<GUISkin> MakeSkin() {
    const Ref<GUISkin> skin = ScriptableObject::CreateInstance<GUISkin>();
    for (const Ref<GUIStyle>& style : {skin->box(), skin->button(), skin->label()})
        style->SetMargin(New<RectOffset>(4, 4, 4, 4));

    GUIStyle& box = *skin->box();
    SetLook(box.normal(), "GameSkin/box.png", kTextColor);
    SetSides(box.padding(), 6, 6, 4, 4);
    SetSides(box.border(), 6, 6, 6, 6);

    GUIStyle& button = *skin->button();
    SetLook(button.normal(), "GameSkin/button.png", kTextColor);
    SetLook(button.hover(), "GameSkin/button hover.png", kWhite);
    SetLook(button.active(), "GameSkin/button active.png", kTextColor);
    SetSides(button.border(), 6, 6, 6, 6);
    SetSides(button.padding(), 8, 8, 4, 4);

    GUIStyle& label = *skin->label();
    label.normal()->SetTextColor(kTextColor);
    SetSides(label.padding(), 6, 6, 4, 4);
    label.SetAlignment(TextAnchor::UpperLeft);

    GUIStyle& window = *skin->window();
    SetLook(window.normal(), "GameSkin/window.png", kWhite);
    SetSides(window.border(), 8, 8, 18, 8);
    SetSides(window.padding(), 8, 8, 20, 5);
    window.SetAlignment(TextAnchor::UpperCenter);
    window.SetContentOffset({0, -18});
    return skin;
}

const char* GetQuestion(UserAuthorization mode) {
    constexpr auto kBoth = UserAuthorization(int(UserAuthorization::WebCam) | int(UserAuthorization::Microphone));
    if (mode == UserAuthorization::WebCam) return "This game would like to use\nyour camera.";
    if (mode == UserAuthorization::Microphone) return "This game would like to use\nyour microphone.";
    if (mode == kBoth) return "This game would like to use\nyour camera and your microphone.";
    return nullptr;
}

void CenterVertically(const Ref<GUIContent>& content) {
    GUILayout::BeginVertical();
    GUILayout::FlexibleSpace();
    GUILayout::DoLabel(content, GUI::skin()->label());
    GUILayout::FlexibleSpace();
    GUILayout::EndVertical();
}
} // namespace

void UserAuthorizationDialog::Describe(Description<UserAuthorizationDialog>& type) {
    type.Class<ScriptBehaviour>("UlmarEngine.UserAuthorizationDialog");
    type.Method("Start", &UserAuthorizationDialog::Start);
    type.Method("OnGUI", &UserAuthorizationDialog::OnGUI);
}

void UserAuthorizationDialog::Start() {
    warningIcon = Resources::GetBuiltinResource<Texture2D>("WarningSign.psd");
    if (Screen::width() < width || Screen::height() < height) {
        Debug::LogError("The screen is too small to ask for the camera or the microphone, so the request is denied.");
        Application::ReplyToUserAuthorizationRequest(false);
    }
    windowRect = {float(Screen::width() / 2 - width / 2), float(Screen::height() / 2 - height / 2), width, height};
}

void UserAuthorizationDialog::OnGUI() {
    const Ref<GUISkin> keptSkin = GUI::skin(), skin = MakeSkin();
    GUI::SetSkin(skin);
    windowRect = GUI::Window(0, windowRect, {this, &UserAuthorizationDialog::DoUserAuthorizationDialog}, "Permission");
    GUI::SetSkin(keptSkin);
    Destroy(skin); // takes effect after this event, in which the window still uses the skin
}

void UserAuthorizationDialog::DoUserAuthorizationDialog(int32_t) {
    const char* question = GetQuestion(Application::GetUserAuthorizationRequestMode());
    if (!question) return;

    GUILayout::FlexibleSpace();
    GUI::SetBackgroundColor(kBoxTint);
    GUILayout::BeginHorizontal(GUIStyle::FromName("box"));
    GUILayout::FlexibleSpace();
    CenterVertically(GUIContent::Temp(warningIcon));
    GUILayout::FlexibleSpace();
    CenterVertically(GUIContent::Temp(question));
    GUILayout::FlexibleSpace();
    GUILayout::EndHorizontal();
    GUILayout::FlexibleSpace();

    GUI::SetBackgroundColor(kWhite);
    GUILayout::BeginHorizontal();
    if (GUILayout::Button("Deny")) Application::ReplyToUserAuthorizationRequest(false);
    GUILayout::FlexibleSpace();
    if (GUILayout::Button("Always allow")) Application::ReplyToUserAuthorizationRequest(true, true);
    GUILayout::Space(5);
    if (GUILayout::Button("Allow")) Application::ReplyToUserAuthorizationRequest(true);
    GUILayout::EndHorizontal();
    GUILayout::FlexibleSpace();
}

} // namespace UlmarEngine
