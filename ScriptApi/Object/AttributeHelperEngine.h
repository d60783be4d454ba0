#pragma once
#include "ScriptApi/Object/Attributes.h"

namespace UlmarEngine {

/// What the engine asks about a script class before it adds a component of it.
struct AttributeHelperEngine {
    /// Requirements of the class come first, then those of its bases.
    static Array<const Type*> GetRequiredComponents(const Type* klass);
    /// The most basic class that a game object can have only once, or null.
    static const Type* GetParentTypeDisallowingMultipleInclusion(const Type* type);
    static bool CheckIsEditorScript(const Type* klass);
};

} // namespace UlmarEngine
