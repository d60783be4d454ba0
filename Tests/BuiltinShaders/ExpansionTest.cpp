/*
 * Checks how shader source is expanded: the preprocessing into keyword variants, the cutting out
 * of what one stage needs, and the reports on mistakes. Sources are strings in the tests and
 * includes come from ReadInclude(), so no device takes part. A failed expansion returns nullopt
 * and leaves its message among the reports, which a test takes right after the call.
 */
#include "Packer/Shaders/ExpandShader.h"
#include "Packer/Shaders/StageText.h"
#include "Packer/Shaders/Variants.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::FieldsAre;

static std::optional<std::string> ReadInclude(const std::string& name) {
    // Includes itself, yet the expected output has "shadows" once per variant: a repeated include
    // must add nothing and must not recurse.
    if (name == "Shadows") return "#include \"Shadows\"\n#variants - | SOFT NATIVE\nshadows";
    if (name == "Broken") return "\n#else";
    return std::nullopt;
}

TEST(ShaderExpansion, AVariantsLineMultipliesOnlyTheBranchThatReachesIt) {
    // SPOT reaches the include, whose own #variants line splits it in two; POINT doesn't, so the
    // total is 2 + 1 = 3 and not 4. The #endif inside the block comment must not close the branch,
    // and the missing include goes unreported because no variant gets there.
    ShaderSource program("Test", R"(
        #variants SPOT | POINT // "two"
        #if !(SPOT || GLES2) && defined(POINT)
        point /* 3
        #endif */
        #elif SPOT
        #include "Shadows"
        #define SHADOWED
        #else
        #include "Missing"
        #endif
        #ifndef SHADOWED
        plain
        #endif)");
    EXPECT_THAT(PreprocessVariants(program, "GLES3", ReadInclude),
                ElementsAre(FieldsAre(ElementsAre("SPOT"), "shadows\n#define SHADOWED\n"),
                            FieldsAre(ElementsAre("SPOT", "SOFT", "NATIVE"), "shadows\n#define SHADOWED\n"),
                            FieldsAre(ElementsAre("POINT"), "point\nplain\n")));
}

TEST(ShaderExpansion, AStageGetsOnlyWhatItsFunctionNeeds) {
    // `two` is reached through the macro alone, and `one` and `spare` stay because they share a
    // declaration with a needed name. The `.w` in Shade() is a member, so it must not pull in the
    // attribute w.
    const std::string needed = "precision lowp int;\n"
                               "#define TWICE(x) (two * x)\n"
                               "const float one = float(1), two = 2.0;\n"
                               "struct Light { vec4 tint; };\n"
                               "uniform Light spare, lights[2];\n"
                               "vec4 Shade() { if (true) { return lights[0].tint.w; } }\n"
                               "vec4 fragment() { return TWICE(Shade()); }\n";
    const std::string program = "attribute vec4 w;\n#define UNUSED\nvec4 vertex() { return w * one; }\n" + needed;
    EXPECT_EQ(ExtractStageText(program, "fragment"), needed);
    EXPECT_EQ(ExtractStageText(program, "geometry"), std::nullopt);
}

TEST(ShaderExpansion, MistakesNameTheirFileAndLine) {
    std::pair<std::string, std::string> cases[] = {
        {"\n#include \"Missing\"", "Test:3: there is no file \"Missing\" to include"},
        {"#include \"Broken\"", "Broken:2: #else without #if"},
        {"#if A == 1\n#endif", "Test:2: a condition is made of names, !, &&, || and parentheses"},
        {"#variants A, B", "Test:2: an alternative of #variants is a list of keywords, or - for none"},
        {"#pragma once", "Test:2: unknown directive #pragma"},
        {"vec4 vertex() {}", "Test:1: the program has no function vec4 fragment()"},
    };
    for (const auto& [program, report] : cases) {
        EXPECT_EQ(ExpandShader("Test", "#program\n" + program + "\n#endprogram", ReadInclude), std::nullopt);
        EXPECT_THAT(TakeReports(), ElementsAre(report));
    }
    EXPECT_EQ(ExpandShader("Test", "\n#program\n", ReadInclude), std::nullopt);
    EXPECT_THAT(TakeReports(), ElementsAre("Test:2: #program lacks its #endprogram"));
}

TEST(ShaderExpansion, ParseErrorsKeepTheLinesOfTheSource) {
    std::optional<std::string> text = ExpandShader("Test", R"(Shader "S" { SubShader { Pass {
        #program
        vec4 vertex() {} vec4 fragment() {}
        #endprogram
        Cull Sideways } } })",
                                                   ReadInclude);
    ShaderErrors errors;
    EXPECT_FALSE(ParseShaderText(text.value(), kGfxRendererOpenGLES20, errors));
    // "Cull Sideways" stands on the fifth line of the source, and has to be reported there
    // whatever the program above it expands to.
    EXPECT_EQ(errors.begin()->line, 5);
}
