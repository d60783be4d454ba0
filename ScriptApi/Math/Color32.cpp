/*
 * Registers the four byte channels and prints each as two upper-case hexadecimal digits, so that
 * 10 becomes 0A.
 */
#include "ScriptApi/Math/Color32.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Color32::Describe(Description<Color32>& type) {
    type.Struct("UlmarEngine.Color32");
    type.Field("r", &Color32::r);
    type.Field("g", &Color32::g);
    type.Field("b", &Color32::b);
    type.Field("a", &Color32::a);
}

String Color32::ToString() const { return Format("#{0:X2}{1:X2}{2:X2}{3:X2}", r, g, b, a); }

} // namespace UlmarEngine
