#include "ScriptApi/Math/Rect.h"

void UlmarEngine::Rect::Describe(Description<Rect>& type) {
    type.Struct("UlmarEngine.Rect");
    type.Field("m_XMin", &Rect::x);
    type.Field("m_YMin", &Rect::y);
    type.Field("m_Width", &Rect::width);
    type.Field("m_Height", &Rect::height);
}
