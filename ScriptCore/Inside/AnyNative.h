#pragma once
#include <typeinfo>

namespace Script {

template <class S> class Native;

/// Links itself into the list of all natives.
struct AnyNative {
    AnyNative(const char* name, const std::type_info& signature) : name(name), signature(signature), next(first) {
        first = this;
    }
    [[noreturn]] void ThrowMissing() const;
    const char* name;
    const std::type_info& signature;
    void (*function)() = nullptr;
    AnyNative* next;
    static inline AnyNative* first = nullptr;
};

} // namespace Script
