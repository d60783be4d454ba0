/*
 * Builds the GUI skin asset: its pictures, its script and the look of its styles. The pictures are
 * added first, because the styles find their textures by name in the shared DefaultResources. A
 * ScriptBehaviour then gets the GUISkin script, its scripting object makes the built-in styles,
 * and SkinDresser writes into the engine objects behind them. Borders and paddings here are tied
 * to the pixel layout of the pictures, so the two must change together.
 */
#include "Packer/DefaultResources/DefaultSkin.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Packer/DefaultResources/SkinPictures.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/IMGUI/GUISkin.h"
#include "ScriptApi/IMGUI/UserAuthorizationDialog.h"

namespace {
using StyleRef = Script::Ref<UlmarEngine::GUIStyle>;

// The darker colour is for text at rest; Look falls back on the bright one, which hover and
// pressed states mostly use.
constexpr ColorRGBAf kText = {0.9f, 0.92f, 0.95f, 1}, kBrightText = {1, 1, 1, 1};
// The order is left, right, top, bottom. A plate's corners have a radius of 4, so a border of 6
// keeps them from stretching and leaves the middle 4 of 16 pixels to stretch.
constexpr RectOffset kMargin = {4, 4, 4, 4}, kPlateBorder = {6, 6, 6, 6};
// Must cover the rounding of the bar pictures: the scrollbar thumb begins at pixel 2 with a radius
// of 4, so it is straight from pixel 6. Of 16 pixels, 2 are left to stretch.
constexpr int kRoundEnd = 7; // pixels at each end of a trough or a thumb that don't stretch

/// Fills in the skin's styles, through their engine halves.
class SkinDresser {
public:
    // Keeps references to both, so they must outlive the dresser.
    SkinDresser(const DefaultResources& resources, UlmarEngine::GUISkin& skin) : m_Resources(resources), m_Skin(skin) {}

    void Dress() {
        DressLabelAndBox();
        DressButton();
        DressToggle();
        DressTextField(m_Skin.textField(), false);
        DressTextField(m_Skin.textArea(), true);
        DressWindow();
        DressSlider(m_Skin.horizontalSlider(), m_Skin.horizontalSliderThumb(), true);
        DressSlider(m_Skin.verticalSlider(), m_Skin.verticalSliderThumb(), false);
        DressScrollbar(m_Skin.horizontalScrollbar(), m_Skin.horizontalScrollbarThumb(), true);
        DressScrollbar(m_Skin.verticalScrollbar(), m_Skin.verticalScrollbarThumb(), false);
        DressSquare(m_Skin.horizontalScrollbarLeftButton(), "arrow left");
        DressSquare(m_Skin.horizontalScrollbarRightButton(), "arrow right");
        DressSquare(m_Skin.verticalScrollbarUpButton(), "arrow up");
        DressSquare(m_Skin.verticalScrollbarDownButton(), "arrow down");
    }

private:
    // The name must be spelled as AddSkinPictures adds it. Otherwise Find reports an error and the
    // state gets a null texture.
    GUIStyleState Look(const std::string& picture, const ColorRGBAf& textColor = kBrightText) const {
        return {m_Resources.Find<Texture2D>("GameSkin/" + picture + ".png"), textColor};
    }

    // Common start of the styles. It reaches the engine's style through the script half's pointer,
    // which must be set by then, and returns it so that the caller can change the rest. Fields
    // that nobody sets keep the values they had. Without a picture, only the text colour is set.
    GUIStyle& Begin(const StyleRef& half, const char* picture) const {
        auto& style = *static_cast<GUIStyle*>(half->m_Ptr);
        style.m_Normal = picture ? Look(picture, kText) : GUIStyleState{{}, kText};
        style.m_TextClipping = 1;
        return style;
    }

    void DressLabelAndBox() {
        GUIStyle& label = Begin(m_Skin.label(), nullptr);
        label.m_Margin = kMargin;
        label.m_Padding = {0, 0, 3, 3};
        label.m_WordWrap = true;

        GUIStyle& box = Begin(m_Skin.box(), "box");
        box.m_Border = kPlateBorder;
        box.m_Margin = box.m_Padding = kMargin;
        box.m_Alignment = int32_t(TextAnchor::UpperCenter);
    }

    void DressButton() {
        GUIStyle& button = Begin(m_Skin.button(), "button");
        button.m_Hover = Look("button hover");
        // A pressed button looks the same whether it was on or off.
        button.m_Active = button.m_OnActive = Look("button active");
        button.m_OnNormal = Look("button on");
        button.m_OnHover = Look("button on hover");
        button.m_Border = kPlateBorder;
        button.m_Margin = kMargin;
        button.m_Padding = {8, 8, 4, 4};
        button.m_Alignment = int32_t(TextAnchor::MiddleCenter);
    }

    void DressToggle() {
        GUIStyle& toggle = Begin(m_Skin.toggle(), "toggle");
        toggle.m_Hover = Look("toggle hover");
        toggle.m_Active = Look("toggle active");
        toggle.m_OnNormal = Look("toggle on", kText);
        toggle.m_OnHover = Look("toggle on hover");
        toggle.m_OnActive = Look("toggle on active");
        // The toggle's picture is 32 pixels wide and high, with the box between pixels 1 and 15.
        // Fixing the first 17 at the left and top keeps the box whole, while the empty rest
        // stretches with the label.
        toggle.m_Border = {kSkinPictureSize + 1, 0, kSkinPictureSize + 1, 0};
        toggle.m_Margin = kMargin;
        // Text starts 21 pixels from the left, 6 past the edge of the box.
        toggle.m_Padding = {kSkinPictureSize + 5, 0, 1, 1};
    }

    void DressTextField(const StyleRef& half, bool isMultiline) {
        GUIStyle& field = Begin(half, "textfield");
        field.m_Hover = Look("textfield hover", kText);
        // Either state shows the accented edge.
        field.m_Focused = field.m_OnNormal = Look("textfield on");
        field.m_Border = kPlateBorder;
        field.m_Margin = kMargin;
        field.m_Padding = {6, 6, 4, 4};
        field.m_ImagePosition = int32_t(ImagePosition::TextOnly);
        field.m_RichText = false; // typed text isn't markup
        field.m_WordWrap = isMultiline;
    }

    void DressWindow() {
        // 17 + 7 = 24 pixels, so that the content starts below the title bar.
        constexpr int kContentTop = kSkinTitleBarHeight + 7;
        GUIStyle& window = Begin(m_Skin.window(), "window");
        window.m_OnNormal = Look("window on");
        // The top border holds the 17 rows of the title bar and one row of the panel below, so the
        // bar keeps its height when the window grows. The 8 at the other sides covers the corner
        // radius of 6.
        window.m_Border = {8, 8, kSkinTitleBarHeight + 1, 8};
        window.m_Padding = {8, 8, kContentTop, 8};
        window.m_Alignment = int32_t(TextAnchor::UpperCenter);
        // The title is laid out in the content area, which begins at 24. Moving it by 2 - 24 = -22
        // puts it 2 pixels below the window's top, inside the title bar.
        window.m_ContentOffset = {0, 2 - kContentTop};
    }

    // For pictures that are shown at their own size, and so need no border.
    GUIStyle& DressSquare(const StyleRef& half, const char* picture) {
        GUIStyle& style = Begin(half, picture);
        style.m_FixedWidth = style.m_FixedHeight = kSkinPictureSize;
        return style;
    }

    /// A bar as thick as its picture, which stretches between its round ends.
    GUIStyle& DressBar(const StyleRef& half, const char* picture, bool isHorizontal) {
        GUIStyle& style = Begin(half, picture);
        (isHorizontal ? style.m_FixedHeight : style.m_FixedWidth) = kSkinPictureSize;
        // Only the ends along the bar's length are protected; across it, the fixed size equals the
        // picture's, so nothing stretches there.
        style.m_Border = isHorizontal ? RectOffset{kRoundEnd, kRoundEnd, 0, 0} : RectOffset{0, 0, kRoundEnd, kRoundEnd};
        style.m_StretchWidth = isHorizontal;
        style.m_StretchHeight = !isHorizontal;
        return style;
    }

    // Both directions share one thumb picture, since the knob is round.
    void DressSlider(const StyleRef& trough, const StyleRef& thumb, bool isHorizontal) {
        DressBar(trough, isHorizontal ? "horizontalslider" : "verticalslider", isHorizontal).m_Margin = kMargin;
        GUIStyle& knob = DressSquare(thumb, "slider thumb");
        knob.m_Hover = Look("slidert humb hover");
        knob.m_Active = Look("slider thumb active");
    }

    void DressScrollbar(const StyleRef& trough, const StyleRef& thumb, bool isHorizontal) {
        // The margin is narrower on one side, at the top of a horizontal bar and at the left of a
        // vertical one, which brings the bar closer to what lies above or beside it.
        DressBar(trough, isHorizontal ? "horizontal scrollbar" : "vertical scrollbar", isHorizontal).m_Margin =
            isHorizontal ? RectOffset{4, 4, 1, 4} : RectOffset{1, 4, 4, 4};
        GUIStyle& style =
            DressBar(thumb, isHorizontal ? "horizontal scrollbar thumb" : "vertical scrollbar thumb", isHorizontal);
        style.m_Padding = style.m_Border; // makes the round ends the smallest length
    }

    const DefaultResources& m_Resources;
    UlmarEngine::GUISkin& m_Skin;
};

// Adds a script asset for the class T and returns it, so that a behaviour can be given it. The
// class is set before the name is read, as nothing else here names the script.
template <class T> ScriptAsset& AddScript(DefaultResources& resources) {
    auto* script = CreateObjectAsleep<ScriptAsset>();
    script->SetScriptClass(Script::TypeOf<T>());
    resources.Add(*script, script->GetName());
    return *script;
}
} // namespace

void AddDefaultSkin(DefaultResources& resources) {
    AddSkinPictures(resources);
    AddScript<UlmarEngine::UserAuthorizationDialog>(resources);

    auto* asset = CreateObjectAsleep<ScriptBehaviour>();
    // The script comes before GetScriptingObject, whose result is cast to GUISkin without a check.
    asset->SetScript(AddScript<UlmarEngine::GUISkin>(resources));
    asset->SetName("GameSkin");
    auto& skin = *static_cast<UlmarEngine::GUISkin*>(asset->GetScriptingObject());
    skin.SetCustomStyles({}); // which also makes the built-in styles
    // Needs the styles from the line above, because Begin follows their engine pointers.
    SkinDresser(resources, skin).Dress();
    resources.Add(*asset, "GameSkin/GameSkin.guiskin");
}
