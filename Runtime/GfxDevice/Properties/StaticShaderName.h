#pragma once
#include <cstdint>
#include <string_view>

/// Changes each time that property names, tags or keywords are cleaned up, which makes their old numbers invalid.
inline constinit uint32_t gShaderNameGeneration = 1;

/// An interned name for static variables: its number is looked up on first use, and again after the engine has
/// restarted. Use it as StaticPropertyName, StaticShaderTag or StaticShaderKeyword:
///     static constinit StaticPropertyName s_MainTex("_MainTex");
///     material.SetTexture(s_MainTex, texture);
/// Main thread only.
template <class ID, ID (*intern)(std::string_view)> class StaticShaderName {
public:
    constexpr explicit StaticShaderName(const char* text) : m_Text(text) {}

    ID Get() const {
        if (m_Generation != gShaderNameGeneration) [[unlikely]] {
            m_ID = intern(m_Text);
            m_Generation = gShaderNameGeneration;
        }
        return m_ID;
    }
    operator ID() const { return Get(); }

private:
    const char* m_Text;
    mutable ID m_ID = {};
    mutable uint32_t m_Generation = 0;
};
