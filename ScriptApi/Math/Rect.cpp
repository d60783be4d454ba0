/*
 * Registers the corner and size, with x and y under the names m_XMin and m_YMin, and formats all
 * four as text.
 */
#include "ScriptApi/Math/Rect.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Rect::Describe(Description<Rect>& type) {
    type.Struct("UlmarEngine.Rect");
    type.Field("m_XMin", &Rect::x);
    type.Field("m_YMin", &Rect::y);
    type.Field("m_Width", &Rect::width);
    type.Field("m_Height", &Rect::height);
}

String Rect::ToString() const { return Format("(x: {0}, y: {1}, width: {2}, height: {3})", x, y, width, height); }

} // namespace UlmarEngine
