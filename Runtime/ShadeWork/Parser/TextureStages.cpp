/*
 * Reads a fixed-function texture stage and packs its Combine expressions into integers.
 * ParseTextureStage sets defaults, then lets ParseStageStatement overwrite them. ParseCombiner
 * reads the arguments, operator and scale in the order in which they are written, and
 * EncodeTextureCombiner packs them. An operator or scale that is absent takes no token, so the
 * next reader finds it untouched.
 */
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/ShadeWork/Parser/Statements.h"

namespace ShadeWork {
static constexpr uint32_t kDefaultCombiner = EncodeTextureCombiner(kCombinerSourceTexture, kCombinerReplace, 0, 1);
/// Makes the first two arguments of a combiner read alpha.
static constexpr uint32_t kAlphaArguments = EncodeTextureCombiner(kCombinerSourceAlpha, 0, kCombinerSourceAlpha, 0);

/// source, or one - source
static int ParseArgument(TokenReader& in) {
    // A source after "one -" is the same source code with the kCombinerSourceOneMinus flag added.
    if (!in.Accept(Token::OneSource)) return in.Expect(Token::CombinerSource).value;
    in.Expect(Token::Minus);
    return in.Expect(Token::CombinerSource).value | kCombinerSourceOneMinus;
}

/// Any operator but the star. kCombinerReplace when there is none.
static int ParseOperator(TokenReader& in) {
    if (in.Accept(Token::Plus)) return in.Accept(Token::Minus) ? kCombinerAddSigned : kCombinerAdd;
    if (in.Accept(Token::Minus)) return kCombinerSubtract;
    if (in.Accept(Token::Dot3)) return kCombinerDot3;
    if (in.Accept(Token::Dot3RGBA)) return kCombinerDot3RGBA;
    if (!in.Accept(Token::Lerp)) return kCombinerReplace;

    in.Expect(Token::LeftParen);
    int interpolator = in.Expect(Token::CombinerSource).value;
    in.Expect(Token::RightParen);
    // The interpolator is a third argument, and the encoding has room for two beside the
    // operation, so it is added to the operation itself.
    return kEncodedLerp + interpolator;
}

/// What may follow a product. 0 when nothing does.
static int ParseOperatorAfterProduct(TokenReader& in) {
    if (in.Accept(Token::Plus)) return in.Accept(Token::Minus) ? kEncodedMultiplyAddSigned : kEncodedMultiplyAdd;
    return in.Accept(Token::Minus) ? kEncodedMultiplySubtract : 0;
}

static int ParseScale(TokenReader& in) {
    if (in.Accept(Token::Double)) return 2;
    return in.Accept(Token::Quad) ? 4 : 1;
}

static uint32_t ParseCombiner(TokenReader& in) {
    int first = ParseArgument(in);
    int operation = kCombinerModulate, second = 0;
    if (in.Accept(Token::Star)) {
        second = ParseArgument(in);
        if (int threeArguments = ParseOperatorAfterProduct(in)) {
            // For a * b + c Double, b moves into the operation as kEncodedMultiplyAdd + b, c
            // becomes the second argument and the scale is 2. A plain a * b stays
            // kCombinerModulate, with b as the second argument.
            operation = threeArguments + second;
            second = ParseArgument(in);
        }
    } else {
        operation = ParseOperator(in);
        if (operation != kCombinerReplace) second = ParseArgument(in);
    }
    return EncodeTextureCombiner(first, operation, second, ParseScale(in));
}

static void ParseStageStatement(TokenReader& in, ParserTextureStage& stage) {
    switch (in.Take().token) {
    case Token::ConstantColor:
        stage.constantColor = ParseColor(in);
        stage.hasConstantColor = true;
        break;
    case Token::Combine:
        stage.colorCombiner = stage.alphaCombiner = ParseCombiner(in);
        // One combiner serves color and alpha unless another follows a comma.
        if (in.Accept(Token::Comma)) stage.alphaCombiner = ParseCombiner(in) | kAlphaArguments;
        break;
    case Token::Matrix: stage.matrix.Init(in.ExpectBracket()); break;
    default: in.Fail();
    }
}

ParserTextureStage ParseTextureStage(TokenReader& in) {
    ParserTextureStage stage;
    // Set before any statement is read, so that a stage without Combine yields its texture
    // unchanged.
    stage.colorCombiner = kDefaultCombiner;
    stage.alphaCombiner = kDefaultCombiner | kAlphaArguments;
    stage.texture.Init(in.ExpectBracket());
    if (in.Peek() == Token::LeftBrace) in.ParseBlock([&] { ParseStageStatement(in, stage); });
    return stage;
}
} // namespace ShadeWork
