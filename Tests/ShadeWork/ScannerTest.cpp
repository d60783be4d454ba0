#include "Runtime/ShadeWork/Scanner/Scanner.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include <gmock/gmock.h>

using namespace ShadeWork;
using enum Token;

namespace {
struct Scanned {
    std::vector<Token> tokens;
    Lexeme last;
    int line;
    ShaderErrors errors;

    explicit Scanned(std::string_view text) {
        Scanner scanner(text, errors);
        for (Lexeme next = scanner.Next(); next.token != End; next = scanner.Next()) {
            tokens.push_back(next.token);
            last = next;
        }
        line = scanner.GetLine();
    }
};
} // namespace

TEST(Scanner, StartConditionsDecideWhatAWordMeans) {
    struct {
        const char* text;
        Token last;
        int value = 0;
    } cases[] = {
        {"SUBshader", SubShader},
        {"SubShaders", Identifier},
        {"color", Color},
        {"bind \"x\", color", Channel, 2},
        {"bind \"x\", attr15", Channel, 28},
        {"fog { color", Color},
        {"settexture color", Identifier},
        {"settexture } color", Color},
        {"settexture bind vertex", Identifier},
        {"zero", BlendFactor, 0},
        {"stencil { zero", StencilOp, 1},
        {"stencil { pass", StencilPass},
        {"stencil { less always", CompareFunc, 8},
        {"fog { off", FogMode, 0},
        {"fog { global", FogMode, -1},
        {"constantcolor", BlendFactor, 1},
        {"logicalorinverted", BlendOperation, 20},
        {"2D constantcolor", ConstantColor},
        {"3d previous Alpha", CombinerSource, 4},
        {"cube previous  alpha", Identifier},
        {"any texgen cubenormal rect", TextureDimension, 2},
        {"colormask 0", ColorMaskBits, 0},
        {"colormask RGB", ColorMaskBits, 14},
        {"colormask a", ColorMaskBits, 1},
        {"colormask red", Identifier},
        {"colormask 0.5", Number},
        {"colormask [P] } ga", ColorMaskBits, 5},
        {"ztest off settexture", Identifier},
        {"ztest [P] cull less", CompareFunc, 2},
        {"ztest less less", Identifier},
        {"colormaterial ambient } // xEmission", ColorMaterialMode, 1},
        {"#lines", Identifier},
        {"\xE4", Token(0xE4)},
    };
    for (const auto& [text, last, value] : cases) {
        Scanned scanned(text);
        EXPECT_EQ(scanned.last.token, last) << text;
        EXPECT_EQ(scanned.last.value, value) << text;
    }
    EXPECT_EQ(int(StencilOp), 359);
}

TEST(Scanner, ReadsNumbersStringsAndBrackets) {
    EXPECT_EQ(Scanned("-1.5").last.number, -1.5f);
    EXPECT_EQ(Scanned("-.5").last.number, -0.5f);
    EXPECT_EQ(Scanned("3.").tokens, std::vector{Number});
    EXPECT_EQ(Scanned("+1 1e3 - .").tokens, (std::vector{Plus, Number, Number, Identifier, Minus, Token('.')}));
    EXPECT_EQ(Scanned("\"a // \\\"").last.text, "a // \\");
    EXPECT_EQ(Scanned("[Enum(A, 1.5) #x]").last.text, "Enum(A, 1.5) #x");
    EXPECT_EQ(Scanned("[1] \"x").tokens, (std::vector{Token('['), Number, Token(']'), Token('"'), Identifier}));
}

TEST(Scanner, CountsLines) {
    std::pair<const char*, int> cases[] = {
        {"\r\n\n\r\r\r", 5},
        {"\"a\nb\r\r\nc\"", 3},
        {"// x\n", 2},
        {"#line 40\n", 40},
        {"#line 4 2\n\n", 43},
        {"#line\n", 0},
        {"#warning x\n", 1},
        {"/* \r\n\r\r */", 4},
        {"/* \r*/\n", 3},
        {"/* /* */ \n */\n", 3},
        {"/* *\n */", 1},
        {"colormaterial\nemission", 1},
        {"#line 99999999999\n\n\"\n\"", INT_MAX},
    };
    for (auto [text, line] : cases) {
        Scanned scanned(text);
        EXPECT_EQ(scanned.line, line) << text;
        EXPECT_FALSE(scanned.errors.HasErrors()) << text;
    }
}

TEST(Scanner, ReportsDirectivesAndWhatNeverEnds) {
    struct {
        const char *text, *message;
        bool warning;
        size_t tokens;
    } cases[] = {
        {"\n#warning \tthin ice\npass", "thin ice", true, 1},
        {"\n#error no\rpass", "no", false, 1},
        {"\n#error \npass", "Parse error: #error not terminated", false, 0},
        {"\n#warning x", "Parse error: #warning not terminated", false, 0},
        {"\n/* /* */ pass", "Parse error: Block comment not closed (EOF in comment)", false, 0},
    };
    for (const auto& [text, message, warning, tokens] : cases) {
        Scanned scanned(text);
        EXPECT_THAT(std::vector(scanned.errors.begin(), scanned.errors.end()),
                    testing::ElementsAre(testing::FieldsAre(message, 2, warning)));
        EXPECT_EQ(scanned.tokens.size(), tokens) << text;
    }
}
