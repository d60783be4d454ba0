#pragma once
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine::UI {

/// Helpers for setters: each stores the value, and returns true if it has changed.
struct SetPropertyUtility {
    template <class T> static bool SetStruct(T& current, const std::type_identity_t<T>& value) {
        if (AreEqual(current, value)) return false;
        current = value;
        return true;
    }
    template <class T> static bool SetClass(Ref<T>& current, const std::type_identity_t<Ref<T>>& value) {
        if (current == value) return false;
        current = value;
        return true;
    }
    static bool SetColor(Color& current, const Color& value) { return SetStruct(current, value); }
};

} // namespace UlmarEngine::UI
