#pragma once
#include <cstdint>

/// For code that continues after a call that may run scripts. It is true until the animator drops the bindings that it
/// had when the guard was taken; after that they must not be used. A guard is valid for the rest of the frame.
class BindingsGuard {
public:
    explicit BindingsGuard(const uint32_t& version) : m_Version(&version), m_Taken(version) {}
    explicit operator bool() const { return *m_Version == m_Taken; }

private:
    const uint32_t* m_Version;
    uint32_t m_Taken;
};
