#pragma once

/// Lets a thread into a hook only once at a time, so that the hook may itself report:
///     static thread_local bool s_Inside;
///     if (HookScope scope(s_Inside); scope) hook();
class HookScope {
public:
    explicit HookScope(bool& inside) : m_Inside(inside), m_Entered(!inside) { inside = true; }
    ~HookScope() {
        if (m_Entered) m_Inside = false;
    }
    HookScope(const HookScope&) = delete;
    HookScope& operator=(const HookScope&) = delete;
    explicit operator bool() const { return m_Entered; }

private:
    bool& m_Inside;
    bool m_Entered;
};
