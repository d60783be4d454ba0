#pragma once
#include "ScriptApi/Script.h"

/// What a description can say about a class, a field or a method. The first four change what the engine does; the
/// others speak to tools. Those that decide which fields are stored are in ScriptCore/Description.h.
namespace UlmarEngine {

/// AddComponent first adds those of these components that are missing.
struct RequireComponent {
    const Type* first = nullptr;
    const Type* second = nullptr;
    const Type* third = nullptr;
};
struct DisallowMultipleComponent {}; ///< at most one component of the class and its derived classes on a game object
struct ExecuteInEditMode {};
struct AfterOtherScripts { ///< on LateUpdate: it runs after that of all scripts without this attribute
    bool isLast = false;   ///< and after those with it, as for what shows their results
};

struct AddComponentMenu {
    String menuPath;
    int32_t order = 0;
};
struct ContextMenu {
    String itemName;
};
struct HideInInspector {};
struct SelectionBaseAttribute {};
struct FormerlySerializedAsAttribute {
    String oldName;
};

struct PropertyAttribute {};
struct TooltipAttribute : PropertyAttribute {
    String tooltip;
};
struct SpaceAttribute : PropertyAttribute {
    float height = 0;
};
struct RangeAttribute : PropertyAttribute {
    float min = 0, max = 0;
};
struct MultilineAttribute : PropertyAttribute {
    int32_t lines = 0;
};
struct TextAreaAttribute : PropertyAttribute {
    int32_t minLines = 0, maxLines = 0;
};

// Marks that compilers and generators of documentation read.
struct DefaultValueAttribute {
    Value value;
    bool operator==(const DefaultValueAttribute& other) const { return value.Equals(other.value); }
};
struct ExcludeFromDocsAttribute {};
struct WritableAttribute {};
struct AssemblyIsEditorAssembly {};
struct WrapperlessIcall {};
struct NotConvertedAttribute {};
struct NotRenamedAttribute {};
struct TypeInferenceRuleAttribute {
    String rule;
    const String& ToString() const { return rule; }
};

} // namespace UlmarEngine
