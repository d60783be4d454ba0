#include "Runtime/Animation/AnimatableProperties.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include <cassert>
#include <map>

namespace {
using AnimatablePropertyTable = Vector<AnimatableProperty, MemLabel::Animation>; // sorted by attribute

// Keyed by the object's own class, as a base class's fields may lie at other offsets in another subclass.
std::map<std::pair<ClassID, const Script::Type*>, AnimatablePropertyTable> s_Tables;

BindKind GetAnimatablePropertyKind(const TypeTree& node) {
    if (node.type == "float") return BindKind::Float;
    if (node.type == "bool" || (node.type == "UInt8" && node.metaFlags & kShownAsCheckBox)) return BindKind::Bool;
    return BindKind::Unbound;
}

/// The engine class of a script's reference field; -1 for other fields, and for those that take any object or a script.
ClassID FindReferencedClass(const Script::Type& scriptClass, std::string_view fieldName) {
    const Script::Field* field = scriptClass.FindField(fieldName);
    if (!field || field->type->kind != Script::TypeKind::Class || !field->type->element) return -1;
    const ClassID id = FindEngineClassIDOfScriptClass(*field->type->element);
    return id == Object::kClassID || id == ScriptBehaviour::kClassID ? -1 : id;
}

struct PropertyCollector {
    const Script::Type* scriptClass;
    const char* base;
    AnimatablePropertyTable table{};

    int32_t FindOffset(const TypeTree& node) const {
        if (!scriptClass) return node.byteOffset;
        const uintptr_t offset = uintptr_t(node.data) - uintptr_t(base);
        return node.data && offset < scriptClass->storage->size ? int32_t(offset) : -1;
    }

    void CollectAnimatableProperties(const TypeTree& parent, uint32_t parentState) {
        const bool isTopLevel = !parent.father;
        if (!isTopLevel) parentState = CRC32Update(parentState, ".", 1);
        for (const auto& node : parent.children) {
            const uint32_t state = CRC32Update(parentState, node->name.data(), node->name.size());
            AnimatableProperty property{.attribute = CRC32End(state),
                                        .offset = FindOffset(*node),
                                        .kind = GetAnimatablePropertyKind(*node),
                                        .isMarkedNotAnimated = (node->metaFlags & kNotAnimated) != 0};
            if (scriptClass && isTopLevel) property.referencedClass = FindReferencedClass(*scriptClass, node->name);
            if (property.referencedClass >= 0) property.kind = BindKind::ScriptReference;
            if (property.kind != BindKind::Unbound && property.offset >= 0) table.push_back(property);
            CollectAnimatableProperties(*node, state);
        }
    }
};

AnimatablePropertyTable BuildAnimatablePropertyTable(Object& object, const Script::Type* scriptClass,
                                                     const char* base) {
    TypeTree tree;
    GenerateTypeTreeOfObject(object, tree);
    PropertyCollector collector{scriptClass, base};
    collector.CollectAnimatableProperties(tree, CRC32Begin());
    std::ranges::sort(collector.table, {}, &AnimatableProperty::attribute);
    return std::move(collector.table);
}
} // namespace

FoundProperty FindAnimatableProperty(Object& object, uint32_t attribute) {
    assert(IsMainThread());
    const auto* script = DynamicCast<ScriptBehaviour>(&object);
    const Script::Type* scriptClass = script ? script->GetScriptClass() : nullptr;
    if (script && !scriptClass) return {};
    char* base = script ? reinterpret_cast<char*>(object.GetScriptingObject()) : reinterpret_cast<char*>(&object);

    auto [entry, isNew] = s_Tables.try_emplace({object.GetClassID(), scriptClass});
    AnimatablePropertyTable& table = entry->second;
    if (isNew) table = BuildAnimatablePropertyTable(object, scriptClass, base);

    const auto found = std::ranges::lower_bound(table, attribute, {}, &AnimatableProperty::attribute);
    if (found == table.end() || found->attribute != attribute) return {};
    return {&*found, base + found->offset};
}

void ForgetAnimatableProperties() { s_Tables.clear(); }

int GetTransformChangeOfField(const Object& object, const void* field) {
    if (!ClassRegistry::IsDerivedFrom(object.GetClassID(), Transform::kClassID)) return 0;
    const auto& transform = static_cast<const Transform&>(object);
    auto liesIn = [field](const auto& member) { return uintptr_t(field) - uintptr_t(&member) < sizeof member; };
    if (liesIn(transform.GetLocalPosition())) return kPositionChanged;
    if (liesIn(transform.GetLocalRotation())) return kRotationChanged;
    return liesIn(transform.GetLocalScale()) ? kScaleChanged : 0;
}
