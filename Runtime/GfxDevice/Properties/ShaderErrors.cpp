#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include <tuple>

bool ShaderErrorLess::operator()(const ShaderError& a, const ShaderError& b) const {
    return std::tie(a.warning, a.line, a.message) < std::tie(b.warning, b.line, b.message);
}
