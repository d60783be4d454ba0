#pragma once
#include "Packer/UI/CanvasAuthoring.h"
#include "Samples/Workshop/Workshop.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/UI/Controls/Toggle.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Text/InputField.h"
#include <map>

using namespace UlmarEngine::UI;

/// The canvas UI's controls in the sample's theme, which also names the pictures. Each is built on a rectangle that the
/// caller has placed.
class Stationery {
public:
    static inline const Color kPaper = Rgb(0xFBF5E6), kWell = Rgb(0xEADFC6), kInk = Rgb(0x24344F);
    static inline const Color kAccent = Rgb(0xD8483A), kGold = Rgb(0xF0B545), kCalm = Rgb(0x2F8F91);

    Ref<Sprite> GetSprite(const std::string& picture); // packs it on first use
    Ref<Image> AddImage(const Ref<Transform>& to, const char* picture, const Color& color = Color::white());
    Ref<Text> AddText(const Ref<Transform>& to, const char* text, int size = 15, const Color& color = kInk,
                      TextAnchor alignment = TextAnchor::MiddleLeft);

    Ref<Button> AddButton(const Ref<Transform>& to, const char* caption);
    Ref<Toggle> AddCheckBox(const Ref<Transform>& to, const char* caption);
    Ref<Toggle> AddPictureToggle(const Ref<Transform>& to, const char* picture); // a plate that lights up
    Ref<Slider> AddSlider(const Ref<Transform>& to);
    Ref<InputField> AddInputField(const Ref<Transform>& to, const char* hint);
    Ref<ScrollRect> AddList(const Ref<Transform>& to); // masked, with a scroll bar; it stacks its content's children

private:
    std::map<std::string, Ref<Sprite>> m_Sprites;
};

void SetRowHeight(const Ref<Transform>& row, float height); // the row is a child of a column
Ref<RectTransform> PlaceRow(const Ref<Transform>& column, const char* name, float height);
/// Stacks the children, and is as high as they are together.
void MakeColumn(const Ref<Transform>& place, int padding, float spacing);
