#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"

inline FastPropertyName InternPropertyName(std::string_view name) { return FastPropertyName(name); }

/// A FastPropertyName for static variables.
using StaticPropertyName = StaticShaderName<FastPropertyName, InternPropertyName>;
