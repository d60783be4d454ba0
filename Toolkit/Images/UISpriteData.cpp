#include "Toolkit/Images/UISpriteData.h"

namespace UlmarEngine::Brix {

void UISpriteData::Describe(Description<UISpriteData>& type) {
    type.Class<ScriptObject>("UISpriteData", Serializable());
    type.Field("name", &UISpriteData::name);
    type.Field("x", &UISpriteData::x);
    type.Field("y", &UISpriteData::y);
    type.Field("width", &UISpriteData::width);
    type.Field("height", &UISpriteData::height);
    type.Field("borderLeft", &UISpriteData::borderLeft);
    type.Field("borderRight", &UISpriteData::borderRight);
    type.Field("borderTop", &UISpriteData::borderTop);
    type.Field("borderBottom", &UISpriteData::borderBottom);
    type.Field("paddingLeft", &UISpriteData::paddingLeft);
    type.Field("paddingRight", &UISpriteData::paddingRight);
    type.Field("paddingTop", &UISpriteData::paddingTop);
    type.Field("paddingBottom", &UISpriteData::paddingBottom);
}

void UISpriteData::SetRect(int left, int top, int newWidth, int newHeight) {
    x = left;
    y = top;
    width = newWidth;
    height = newHeight;
}

void UISpriteData::SetPadding(int left, int bottom, int right, int top) {
    paddingLeft = left;
    paddingBottom = bottom;
    paddingRight = right;
    paddingTop = top;
}

void UISpriteData::SetBorder(int left, int bottom, int right, int top) {
    borderLeft = left;
    borderBottom = bottom;
    borderRight = right;
    borderTop = top;
}

void UISpriteData::CopyFrom(const Ref<UISpriteData>& sd) { *this = *sd; }

void UISpriteData::CopyBorderFrom(const Ref<UISpriteData>& sd) {
    SetBorder(sd->borderLeft, sd->borderBottom, sd->borderRight, sd->borderTop);
}

} // namespace UlmarEngine::Brix
