/*
 * Registers the four channels by name and formats them as text; the floats go through as they are,
 * without clamping.
 */
#include "ScriptApi/Math/Color.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Color::Describe(Description<Color>& type) {
    type.Struct("UlmarEngine.Color");
    type.Field("r", &Color::r);
    type.Field("g", &Color::g);
    type.Field("b", &Color::b);
    type.Field("a", &Color::a);
}

String Color::ToString() const { return Format("(r: {0}, g: {1}, b: {2}, a: {3})", r, g, b, a); }

} // namespace UlmarEngine
