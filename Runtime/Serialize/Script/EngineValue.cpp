#include "Runtime/Serialize/Script/EngineValue.h"
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Math/BitField.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Gradient.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Transfer/TypeTree.h"
#include <map>

static std::map<std::string_view, const EngineValue*> s_Values = {
    {"UlmarEngine.Vector3", &kEngineValue<Vector3f, EngineValue::kPlain>},
    {"UlmarEngine.Vector2", &kEngineValue<Vector2f, EngineValue::kPlain>},
    {"UlmarEngine.Vector4", &kEngineValue<Vector4f, EngineValue::kPlain>},
    {"UlmarEngine.Rect", &kEngineValue<Rectf, EngineValue::kPlain>},
    {"UlmarEngine.Quaternion", &kEngineValue<Quaternionf, EngineValue::kPlain>},
    {"UlmarEngine.Matrix4x4", &kEngineValue<Matrix4x4f>},
    {"UlmarEngine.Bounds", &kEngineValue<AABB, EngineValue::kPlain>},
    {"UlmarEngine.Color", &kEngineValue<ColorRGBAf, EngineValue::kPlain>},
    {"UlmarEngine.Color32", &kEngineValue<ColorRGBA32, EngineValue::kPlain>},
    {"UlmarEngine.LayerMask", &kEngineValue<BitField, EngineValue::kPlain>},
    {"UlmarEngine.AnimationCurve", &kEngineValue<AnimationCurve>},
    {"UlmarEngine.Gradient", &kEngineValue<Gradient>},
};

void RegisterEngineValue(std::string_view scriptType, const EngineValue& value) { s_Values[scriptType] = &value; }
const EngineValue* FindEngineValue(std::string_view scriptType) {
    auto found = s_Values.find(scriptType);
    return found == s_Values.end() ? nullptr : found->second;
}

static void Rebase(TypeTree& node, const void* copy, size_t size, void* original) {
    const uintptr_t offset = uintptr_t(node.data) - uintptr_t(copy);
    node.data = original && offset < size ? static_cast<char*>(original) + offset : nullptr;
    for (auto& child : node.children) Rebase(*child, copy, size, original);
}
void EngineValue::RebaseLastField(TypeTreeBuildTransfer& transfer, const void* copy, size_t size, void* original) {
    Rebase(*transfer.GetCurrentNode().children.back(), copy, size, original);
}
