/*
 * Describes Vector2 and its two fields to the script runtime, and formats the value as text in
 * parentheses.
 */
#include "ScriptApi/Math/Vector2.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Vector2::Describe(Description<Vector2>& type) {
    type.Struct("UlmarEngine.Vector2");
    type.Field("x", &Vector2::x);
    type.Field("y", &Vector2::y);
}

String Vector2::ToString() const { return Format("({0}, {1})", x, y); }

} // namespace UlmarEngine
