/*
 * Runs small pairs of GLSL texts through the fog patcher and compares the results.
 * PatchShaderFogGLES rewrites both strings in place and returns whether it found room for fog. Its
 * number picks the fog formula, and its flag decides whether the vertex program already weights
 * the fog color. The helpers that read versions, directives and array names are checked on their
 * own.
 */
#include "Runtime/GfxDevice/Properties/FogPatch.h"
#include "Runtime/GfxDevice/Properties/ArrayUniformName.h"
#include <gtest/gtest.h>

// The statement after the position shows that fog goes right behind the assignment, not at the end
// of main.
static const char kVertex[] = "attribute vec4 position;\nvoid main() {\n  gl_Position = position;\n  int more;\n}\n";
// The output is read as well as written here, so both uses have to move to a local variable.
static const char kFragment[] =
    "#define A\nvoid main() {\n  gl_FragColor = vec4(1.0);\n  gl_FragColor.a *= gl_FragColor.r;\n}\n";

TEST(FogPatch, WeightsTheColorByVertexOrByPixel) {
    std::string vertex = kVertex, fragment = kFragment;
    ASSERT_TRUE(PatchShaderFogGLES(vertex, fragment, 1, true));
    // With a factor of 0.25 the vertex passes on 0.75 of the fog color. The factor's alpha is 1,
    // so the weighted color's alpha is 0 and fog leaves the pixel's alpha alone.
    EXPECT_EQ(vertex, "uniform highp vec4 _ulmar_FogParams;\nuniform lowp vec4 _ulmar_FogColor;\n"
                      "varying lowp vec4 _ulmar_FogColorPreMul;\nvarying lowp vec4 _ulmar_FogVar;\n"
                      "attribute vec4 position;\nvoid main() {\n  gl_Position = position;\n"
                      "  _ulmar_FogVar = vec4(clamp (_ulmar_FogParams.z * gl_Position.z + _ulmar_FogParams.w, 0.0, "
                      "1.0)); _ulmar_FogVar.a = 1.0;\n"
                      "  _ulmar_FogColorPreMul = _ulmar_FogColor * (vec4(1.0)-_ulmar_FogVar);\n"
                      "  int more;\n}\n");
    EXPECT_EQ(fragment, "#define A\nvarying lowp vec4 _ulmar_FogColorPreMul;\nvarying lowp vec4 _ulmar_FogVar;\n"
                        "void main() {\nlowp vec4 _patchFragColor;\n\n"
                        "  _patchFragColor = vec4(1.0);\n  _patchFragColor.a *= _patchFragColor.r;\n"
                        "  gl_FragColor = _patchFragColor * _ulmar_FogVar + _ulmar_FogColorPreMul;\n\n}\n");

    // The first call changed both strings, so they start again from the constants.
    vertex = kVertex, fragment = kFragment;
    ASSERT_TRUE(PatchShaderFogGLES(vertex, fragment, 3, false));
    EXPECT_NE(vertex.find("varying lowp float _ulmar_FogVar;\n"), vertex.npos);
    // Mode 3 squares the distance before the exponent: a product of 2 becomes 4 and gives 2^-4 =
    // 0.0625.
    EXPECT_NE(vertex.find("= position;\n  float _patchFog = _ulmar_FogParams.x * gl_Position.z;\n"
                          "  _patchFog = _patchFog * _patchFog;\n"
                          "  _ulmar_FogVar = clamp (exp2(-_patchFog), 0.0, 1.0);\n  int more;"),
              vertex.npos);
    EXPECT_NE(fragment.find("  _patchFragColor.rgb = mix (_ulmar_FogColor.rgb, _patchFragColor.rgb, _ulmar_FogVar); "
                            "gl_FragColor = _patchFragColor;\n"),
              fragment.npos);
}

TEST(FogPatch, NewerTextsUseInAndOut) {
    // Blank lines, a space after the hash and a carriage return must not hide a directive, as the
    // declarations go behind the last one.
    std::string vertex = "\n\n # version 300 es\n#extension A : enable\r\n#extension B : enable\nin vec4 p;\n"
                         "void main() { gl_Position = p;\n}";
    std::string fragment = "#version 300 es\nout vec4 _glesFragData[1];\nvoid main() { _glesFragData[0] = vec4(1.0);}";
    ASSERT_TRUE(PatchShaderFogGLES(vertex, fragment, 2, true));
    EXPECT_NE(vertex.find("B : enable\nuniform highp vec4 _ulmar_FogParams;"), vertex.npos);
    EXPECT_NE(vertex.find("out lowp vec4 _ulmar_FogVar;\nin vec4 p;"), vertex.npos);
    EXPECT_NE(fragment.find("es\nin lowp vec4 _ulmar_FogColorPreMul;"), fragment.npos);
    EXPECT_TRUE(fragment.ends_with("vec4(1.0);\n  _glesFragData[0] = _patchFragColor * _ulmar_FogVar + "
                                   "_ulmar_FogColorPreMul;\n}"))
        << "no statement is torn apart";
}

TEST(FogPatch, FailsWithoutAPlaceForFog) {
    // Taking the texts by value gives each call unpatched strings.
    auto patch = [](std::string vertex, std::string fragment) { return PatchShaderFogGLES(vertex, fragment, 1, true); };
    EXPECT_TRUE(patch(kVertex, kFragment));
    EXPECT_FALSE(patch("void main() {}", kFragment));
    EXPECT_FALSE(patch("void main() { gl_Position = p;\n", kFragment));
    EXPECT_FALSE(patch("gl_Position", kFragment));
    EXPECT_FALSE(patch(kVertex, "void main() {}"));
    EXPECT_FALSE(patch(kVertex, "gl_FragColor"));
    EXPECT_FALSE(patch("", ""));
}

TEST(FogPatch, ReadsSources) {
    // Weighting by vertex adds two varyings. Even if the unfinished last word counts, six and two
    // fit into 8, while five and two exceed 6.
    EXPECT_TRUE(CanUseVertexFogColor("varying a; varying b; varying c; varying d; varying e; varying", 8));
    EXPECT_FALSE(CanUseVertexFogColor("varying a; varying b; varying c; varying d; varying e; varying", 6));
    EXPECT_EQ(GetGLSLVersion("#version 100"), 100);
    EXPECT_EQ(GetGLSLVersion("#define A\n#version 100"), 0);
    EXPECT_EQ(GetGLSLVersion("#"), 0);
    // The result is the offset behind the last directive, here the whole length, as no line break
    // follows.
    EXPECT_EQ(SkipGLSLDirectives("#a\n #b"), 6u);
}

TEST(ArrayUniformName, ByNameOrSize) {
    bool endsWithIndex;
    EXPECT_TRUE(IsArrayUniformName("a[0]", 1, &endsWithIndex));
    EXPECT_TRUE(endsWithIndex);
    // An index without a name before it does not make an array.
    EXPECT_FALSE(IsArrayUniformName("[0]", 1));
    EXPECT_TRUE(IsArrayUniformName("a", 2, &endsWithIndex));
    EXPECT_FALSE(endsWithIndex);
}
