/*
 * Draws through a real GLES device and reads back the centre pixel. The same material properties
 * go once through a GLSL program and once through a texture combiner, for API 2 and 3, and both
 * ways must give the same colors.
 */
#include "Runtime/GfxDevice/gles/RegisterGLES.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Tests/Shaders/ShaderWorld.h"
#include "Tests/Support/GLTesting.h"

static uint32_t DrawScreen(GLScreen& screen, Material* material) {
    GfxDevice& device = GetGfxDevice();
    device.SetViewport({0, 0, 8, 8});
    device.SetProjectionMatrix({});
    device.SetViewMatrix({});
    device.Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
    EXPECT_TRUE(material->SetPass(0));
    device.ImmediateBegin(kPrimitiveTriangles);
    // One triangle covers the whole view: the corner (1, 1) lies exactly on its long edge, where x
    // + y = 2.
    for (Vector2f corner : {Vector2f{-1, -1}, {-1, 3}, {3, -1}}) device.ImmediateVertex(corner.x, corner.y, 0);
    device.ImmediateEnd();
    return screen.GetPixel(4, 4);
}

// Macros let both GLSL dialects share one body. For API 3 the version directive follows the prefix
// directly, since GLSL wants it before everything else.
static std::string MakeProgram(int api) {
    const std::string start = api == 2 ? "!!GLES\n#define IN attribute\n#define color gl_FragColor\n"
                                       : "!!GLES3#version 300 es\n#define IN in\n#define texture2D texture\n";
    return "Program \"vp\" { SubProgram { \"" + start + R"(
#ifdef VERTEX
IN vec4 _glesVertex;
void main() { gl_Position = _glesVertex; }
#endif
#ifdef FRAGMENT
)" + (api == 2 ? "" : "out lowp vec4 color;") +
           R"(
uniform lowp vec4 _Color;
uniform lowp sampler2D _MainTex;
void main() { color = _Color * texture2D(_MainTex, vec2(0.5)); }
#endif
" } } Program "fp" { SubProgram { ")" +
           (api == 2 ? "!!GLES" : "!!GLES3") + "\" } }";
}

TEST(MaterialPictures, ProgramsAndCombinersDrawTheirProperties) {
    const std::string properties = R"(_Color ("", Color) = (1, 1, 0, 1) _MainTex ("", 2D) = "white" {})";
    for (int api : {2, 3}) {
        GLScreen screen(api, 8, 8);
        // Destruction runs backwards: the model's objects go while the device exists, and the
        // device before the screen.
        ScopedDeviceGLES device;
        ObjectModel model({RegisterObjects, RegisterGLES, RegisterTextAssets, RegisterTextures, RegisterShaders});
        InitBuiltinTextures();
        for (const std::string& pass :
             {MakeProgram(api),
              std::string("SetTexture [_MainTex] { ConstantColor [_Color] Combine texture * constant }")}) {
            SCOPED_TRACE(pass);
            Material* material = MakeMaterial(ShaderWorld::OnePass("Cull Off " + pass, properties));
            // Red is the lowest byte and alpha the highest, so this is opaque yellow.
            EXPECT_EQ(DrawScreen(screen, material), 0xFF00FFFF);
            material->SetColor(Name("_Color"), {0, 1, 1, 1});
            EXPECT_EQ(DrawScreen(screen, material), 0xFFFFFF00);
            material->SetTexture(Name("_MainTex"), GetBlackTexture());
            // The clear left alpha at 1, so a zero pixel proves that the black texture was drawn.
            EXPECT_EQ(DrawScreen(screen, material), 0u);
        }
    }
}
