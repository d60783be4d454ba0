#include "ScriptApi/Math/Vector2.h"

void UlmarEngine::Vector2::Describe(Description<Vector2>& type) {
    type.Struct("UlmarEngine.Vector2");
    type.Field("x", &Vector2::x);
    type.Field("y", &Vector2::y);
}
