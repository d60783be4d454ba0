/*
 * Describes Vector4 and its four fields to the script runtime, and formats the value as text in
 * parentheses.
 */
#include "ScriptApi/Math/Vector4.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Vector4::Describe(Description<Vector4>& type) {
    type.Struct("UlmarEngine.Vector4");
    type.Field("x", &Vector4::x);
    type.Field("y", &Vector4::y);
    type.Field("z", &Vector4::z);
    type.Field("w", &Vector4::w);
}

String Vector4::ToString() const { return Format("({0}, {1}, {2}, {3})", x, y, z, w); }

} // namespace UlmarEngine
