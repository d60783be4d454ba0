/*
 * Hands the folder's value types to RegisterTypes in a single call; a type left out of this list
 * isn't registered here.
 */
#include "ScriptApi/Math/RegisterMathTypes.h"
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Math/Rect.h"

void UlmarEngine::RegisterMathTypes() {
    RegisterTypes<Vector2, Vector3, Vector4, Quaternion, Matrix4x4, Color, Color32, Rect, Bounds, Ray, Plane>();
}
