// Whatever a shader's text is, the parser gives a tree or says why not. Resources/Shaders makes a good start.
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ShaderErrors errors;
    std::string_view text(reinterpret_cast<const char*>(data), size);
    if (!ParseShaderText(text, kGfxRendererOpenGLES20, errors) && !errors.HasErrors()) abort();

    ShaderKeyword::Cleanup();
    ShadeWork::TagMap::Cleanup();
    FastPropertyName::CleanupNames();
    return 0;
}
