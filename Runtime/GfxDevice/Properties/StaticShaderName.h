#pragma once
#include <cstdint>
#include <string_view>

/// Counts the clean-ups of the property names, the tags and the keywords, after which their numbers mean nothing.
inline constinit uint32_t gShaderNameGeneration = 1;

/// A name whose number is looked up on first use, and again after the engine was restarted. Keep names in statics only
/// through StaticPropertyName, StaticShaderTag and StaticShaderKeyword:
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
