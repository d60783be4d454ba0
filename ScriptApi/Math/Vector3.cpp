#include "ScriptApi/Math/Vector3.h"

void UlmarEngine::Vector3::Describe(Description<Vector3>& type) {
    type.Struct("UlmarEngine.Vector3");
    type.Field("x", &Vector3::x);
    type.Field("y", &Vector3::y);
    type.Field("z", &Vector3::z);
}
