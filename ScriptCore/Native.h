#pragma once
#include <string>
#include <vector>

#include "ScriptCore/Inside/AnyNative.h"

namespace Script {

/// A method that the engine implements, declared in the file that calls it:
///     static Native<Vector3(ScriptObject*)> getPosition{"UlmarEngine.Transform::INTERNAL_get_position"};
/// Both sides use the same value types. Calling one that the engine lacks throws NotImplementedException.
template <class R, class... A> class Native<R(A...)> : AnyNative {
public:
    explicit Native(const char* fullName) : AnyNative(fullName, typeid(R(A...))) {}
    R operator()(A... arguments) const {
        if (!function) [[unlikely]]
            ThrowMissing();
        return reinterpret_cast<R (*)(A...)>(function)(std::forward<A>(arguments)...);
    }
    explicit operator bool() const { return function; } ///< whether the engine has it
};

/// Binds the engine's functions to the natives. After all areas have bound theirs, Report lists the mismatches.
class NativeBinder {
public:
    NativeBinder();
    template <class R, class... A> void Bind(const char* fullName, R (*function)(A...)) {
        Bind(fullName, typeid(R(A...)), reinterpret_cast<void (*)()>(function));
    }
    std::string Report() const; ///< natives without a binding or with another signature, one a line

private:
    void Bind(std::string_view fullName, const std::type_info& signature, void (*function)());
    std::vector<AnyNative*> m_Natives; ///< sorted by name
    std::vector<std::string> m_Unmatched;
};

} // namespace Script
