/*
 * Describes Vector3 and its three fields to the script runtime, and formats the value as text in
 * parentheses.
 */
#include "ScriptApi/Math/Vector3.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

void Vector3::Describe(Description<Vector3>& type) {
    type.Struct("UlmarEngine.Vector3");
    type.Field("x", &Vector3::x);
    type.Field("y", &Vector3::y);
    type.Field("z", &Vector3::z);
}

String Vector3::ToString(std::string_view format) const {
    // Applies the same format to each component, so that "F2" affects all three numbers alike.
    auto text = [=](float number) { return Script::ToString(number, format); };
    return Format("({0}, {1}, {2})", text(x), text(y), text(z));
}

} // namespace UlmarEngine
