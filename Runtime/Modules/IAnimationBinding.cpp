#include "Runtime/Modules/IAnimationBinding.h"
#include <cassert>

static constexpr size_t kBindKindCount = size_t(BindKind::ScriptBehaviourProperty) + 1;
static constinit const IAnimationBinding* s_Binders[kBindKindCount] = {};

void RegisterIAnimationBinding(BindKind kind, const IAnimationBinding* binder) {
    assert(kind >= BindKind::BlendShapeWeight);
    s_Binders[size_t(kind)] = binder;
}

const IAnimationBinding* GetIAnimationBinding(uint8_t customType) {
    return customType < kBindKindCount ? s_Binders[customType] : nullptr;
}
