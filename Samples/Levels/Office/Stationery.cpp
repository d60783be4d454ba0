/*
 * Builds controls by stacking images, labels and one control script on a rectangle that the caller
 * has placed. The compound builders lay out child rectangles with PlaceRect, draw them through
 * AddImage and AddText, and hand the parts to the script that moves, fills or hides them. Pictures
 * come through GetSprite, which turns a painted theme image into a sliced sprite and keeps it in
 * m_Sprites for later controls of the same Stationery. The free functions at the end stack rows
 * with layout scripts; AddList uses them for its content.
 */
#include "Samples/Levels/Office/Stationery.h"
#include "Samples/Workshop/Screens/ThemeImages.h"
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "ScriptApi/UI/Mask.h"
#include <algorithm>

// The reference points into the map, so assigning the new sprite to it also fills the cache. The
// picture must be a name that PaintThemeImages yields, since the search has no answer for others.
Ref<Sprite> Stationery::GetSprite(const std::string& picture) {
    Ref<Sprite>& sprite = m_Sprites[picture];
    if (sprite) return sprite;
    // Painted once per run and shared by every Stationery, whereas each Stationery packs sprites
    // of its own.
    static const std::vector<AtlasImage> images = PaintThemeImages();
    const AtlasImage& image = *std::ranges::find(images, picture, &AtlasImage::name);
    const auto texture = New<Texture2D>(image.width, image.height, TextureFormat::RGBA32, false);
    texture->SetPixels(Array<Color>(image.pixels.begin(), image.pixels.end()));
    texture->SetWrapMode(TextureWrapMode::Clamp);
    texture->Apply();
    const auto [left, bottom, right, top] = image.border;
    sprite = PackSlicedSprite(texture, {float(left), float(bottom), float(right), float(top)}, 100 * kTexelsPerUnit);
    sprite->SetName(picture);
    return sprite;
}

Ref<Image> Stationery::AddImage(const Ref<Transform>& to, const char* picture, const Color& color) {
    const auto image = AddScript<Image>(to);
    image->SetSprite(GetSprite(picture));
    image->SetColor(color);
    // Slicing keeps the corners of a bordered picture at their size however far it is stretched; a
    // picture without a border keeps its proportions instead.
    if (image->hasBorder())
        image->SetType(Image::Type::Sliced);
    else
        image->SetPreserveAspect(true);
    return image;
}

Ref<Text> Stationery::AddText(const Ref<Transform>& to, const char* text, int size, const Color& color,
                              TextAnchor alignment) {
    const auto label = AddScript<Text>(to);
    label->SetFont(As<Font>(GetBuiltin("Font", "Arial.ttf")));
    label->SetText(text);
    label->SetFontSize(size);
    label->SetColor(color);
    label->SetAlignment(alignment);
    // A line taller than its rectangle is still drawn rather than dropped.
    label->SetVerticalOverflow(VerticalWrapMode::Overflow);
    return label;
}

Ref<Button> Stationery::AddButton(const Ref<Transform>& to, const char* caption) {
    AddImage(to, "Key", kAccent);
    AddText(PlaceRect(to, "Caption", RectPlace::Inset(0, 3, 0, 0)), caption, 16, kPaper, TextAnchor::MiddleCenter)
        ->SetFontStyle(FontStyle::Bold);
    return AddScript<Button>(to);
}

Ref<InputField> Stationery::AddInputField(const Ref<Transform>& to, const char* hint) {
    AddImage(to, "Frame");
    const RectPlace inside = RectPlace::Inset(10, 0, 10, 0);
    const Ref<Text> placeholder = AddText(PlaceRect(to, "Hint", inside), hint, 15, {kInk.r, kInk.g, kInk.b, 0.5f});
    placeholder->SetFontStyle(FontStyle::Italic);
    const Ref<Text> label = AddText(PlaceRect(to, "Text", inside), "");
    // Typed markup such as <b> must show as plain characters.
    label->SetSupportRichText(false);

    const auto field = AddScript<InputField>(to);
    field->SetTextComponent(label);
    field->SetPlaceholder(placeholder);
    field->SetContentType(InputField::ContentType::Name);
    return field;
}

Ref<Toggle> Stationery::AddCheckBox(const Ref<Transform>& to, const char* caption) {
    const Ref<Image> box = AddImage(PlaceRect(to, "Box", RectPlace::Pinned({0, 0.5f}, {}, {22, 22})), "Frame");
    AddText(PlaceRect(to, "Caption", RectPlace::Inset(30, 0, 0, 0)), caption);
    const auto toggle = AddScript<Toggle>(to);
    toggle->SetImage(box);
    toggle->SetIsOn(true);
    // The toggle shows and hides this graphic, while the box stays visible as the image that
    // reacts to the pointer. The inset of 3 leaves a tick of 16 in the box of 22.
    toggle->graphic = AddImage(PlaceRect(box->transform(), "Tick", RectPlace::Inset(3)), "Tick", kCalm);
    return toggle;
}

Ref<Toggle> Stationery::AddPictureToggle(const Ref<Transform>& to, const char* picture) {
    AddImage(to, "Plate", kWell);
    const auto toggle = AddScript<Toggle>(to);
    // Siblings are drawn in order, so the light covers the plate when the toggle is on, and the
    // picture, added last, stays in front of both.
    toggle->graphic = AddImage(PlaceRect(to, "Light", RectPlace::Inset()), "Plate", kCalm);
    AddImage(PlaceRect(to, "Picture", RectPlace::Inset(4)), picture);
    return toggle;
}

Ref<Slider> Stationery::AddSlider(const Ref<Transform>& to) {
    constexpr float kKnob = 22, kTrack = 8;
    AddScript<Image>(to)->SetColor({1, 1, 1, 0}); // takes the taps beside the thin track
    // The track is one knob shorter than the control, so at either end the knob, centred on the
    // track's end, stays within the rectangle.
    const auto track =
        PlaceRect(to, "Track", {.anchorMin = {0, 0.5f}, .anchorMax = {1, 0.5f}, .sizeDelta = {-kKnob, kTrack}});
    AddImage(track, "Pill", kWell);
    const auto fill = PlaceRect(track, "Fill", RectPlace::Inset());
    AddImage(fill, "Pill", kCalm);
    // The slider stretches the knob's anchors over the track's height, and the size is added to
    // that: 8 + 14 = 22, which makes the knob round.
    const auto knob = PlaceRect(track, "Knob", {.sizeDelta = {kKnob, kKnob - kTrack}});

    const auto slider = AddScript<Slider>(to);
    slider->SetFillRect(fill);
    slider->SetHandleRect(knob);
    slider->SetImage(AddImage(knob, "Disc", kGold));
    return slider;
}

Ref<ScrollRect> Stationery::AddList(const Ref<Transform>& to) {
    constexpr float kBar = 8, kGap = 6;
    const auto view = PlaceRect(to, "View", RectPlace::Inset(0, 0, kBar + kGap, 0));
    AddImage(view, "Plate", kWell);
    // The mask cuts the content to the shape of the plate drawn on the same object. The bar is a
    // sibling of the view, so it is not cut.
    AddScript<Mask>(view);
    // Anchored and pivoted at the top, so the content grows downwards as rows are added.
    const auto content =
        PlaceRect(view, "Content", {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .sizeDelta = {}, .pivot = {0, 1}});
    MakeColumn(content, 5, 4);

    const auto trough =
        PlaceRect(to, "Bar", {.anchorMin = {1, 0}, .anchorMax = {1, 1}, .sizeDelta = {kBar, 0}, .pivot = {1, 0}});
    AddImage(trough, "Pill", kWell);
    const auto handle = PlaceRect(trough, "Handle", RectPlace::Inset());
    const auto bar = AddScript<Scrollbar>(trough);
    // A scroll rectangle counts its vertical position from 0 at the bottom to 1 at the top, and
    // the bar has to run the same way.
    bar->SetDirection(Scrollbar::Direction::BottomToTop);
    bar->SetHandleRect(handle);
    bar->SetImage(AddImage(handle, "Pill", kCalm));

    const auto list = AddScript<ScrollRect>(view);
    list->SetContent(content);
    list->SetHorizontal(false);
    list->SetScrollSensitivity(24);
    list->SetVerticalScrollbar(bar);
    return list;
}

void SetRowHeight(const Ref<Transform>& row, float height) {
    AddScript<LayoutElement>(row)->SetPreferredHeight(height);
}

Ref<RectTransform> PlaceRow(const Ref<Transform>& column, const char* name, float height) {
    const Ref<RectTransform> row = PlaceRect(column, name);
    SetRowHeight(row, height);
    return row;
}

void MakeColumn(const Ref<Transform>& place, int padding, float spacing) {
    const auto column = AddScript<VerticalLayoutGroup>(place);
    column->SetPadding(New<RectOffset>(padding, padding, padding, padding));
    column->SetSpacing(spacing);
    // Rows keep their preferred heights instead of sharing out spare room, and the fitter then
    // sizes the place to their sum. Three rows of 30 with padding 5 and spacing 4 make 90 + 8 + 10
    // = 108.
    column->SetChildForceExpandHeight(false);
    AddScript<ContentSizeFitter>(place)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
}
