/*
 * Reads render-state statements into a ParserState. ParseStateStatement takes the keyword and
 * picks the reader for it; Stencil, Material and Fog open a block whose inner statements have a
 * reader of their own, writing to the same state. Many settings pass through ParseValue, which
 * gives either a literal or the name of a property. A repeated setting overwrites the earlier one,
 * while tags and channel bindings are merged, each by its own rule.
 */
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/ShadeWork/Parser/Statements.h"

namespace ShadeWork {
static FastPropertyName ParsePropertyName(TokenReader& in) { return FastPropertyName(in.ExpectBracket()); }

/// [Property] or a literal of the given kind
static ParserValue ParseValue(TokenReader& in, Token kind = Token::Number) {
    // A bracket is accepted whatever the kind, and gives the property's name with 0 as the value.
    // The kind says which literal may stand there instead, and where its value sits: in number for
    // a Number, in value for other tokens.
    if (in.Peek() == Token::Bracket) return {0, ParsePropertyName(in)};
    Lexeme literal = in.Expect(kind);
    return kind == Token::Number ? Literal(literal.number) : Literal(literal.value);
}

static ParserValue ParseValueOrOff(TokenReader& in, Token kind) {
    return in.Accept(Token::Off) ? Literal(0) : ParseValue(in, kind);
}

// Takes no bracket, so Lighting and SeparateSpecular, which call it directly, cannot name a
// property. ParseSwitch adds that choice for ZWrite and AlphaToMask.
static bool ParseOnOff(TokenReader& in) {
    if (in.Accept(Token::On)) return true;
    in.Expect(Token::Off);
    return false;
}

static ParserValue ParseSwitch(TokenReader& in) {
    return in.Peek() == Token::Bracket ? ParseValue(in) : Literal(ParseOnOff(in));
}

static ParserValue ParseTestFunction(TokenReader& in) {
    // On is short for LessEqual, and Off is stored as literal 0 by ParseValueOrOff.
    return in.Accept(Token::On) ? Literal(CompareFunction::LessEqual) : ParseValueOrOff(in, Token::CompareFunc);
}

static void ParsePair(TokenReader& in, ParserValue& first, ParserValue& second) {
    first = ParseValue(in);
    in.Expect(Token::Comma);
    second = ParseValue(in);
}

ParserVectorValue ParseColor(TokenReader& in) {
    ParserVectorValue color;
    // One bracket stands for the whole color, while inside parentheses each component may be a
    // number or a property of its own. Alpha is 1 when left out, so (1, [_G], 0) has a w of 1.
    if (in.Peek() == Token::Bracket) {
        color.name = ParsePropertyName(in);
        return color;
    }
    in.Expect(Token::LeftParen);
    ParsePair(in, color.x, color.y);
    in.Expect(Token::Comma);
    color.z = ParseValue(in);
    color.w = in.Accept(Token::Comma) ? ParseValue(in) : Literal(1);
    in.Expect(Token::RightParen);
    return color;
}

std::string ParseName(TokenReader& in) {
    std::string name(in.ExpectString());
    // Only the ASCII letters a to z change, whatever the locale: "Base2" becomes "BASE2".
    for (char& c : name)
        if (c >= 'a' && c <= 'z') c += 'A' - 'a';
    return name;
}

void ParseTags(TokenReader& in, Tags& tags) {
    Tags block;
    in.ParseBlock([&] {
        // The key decides the form of its pair: both sides are identifiers or both are strings,
        // and a mixture fails.
        Token kind = in.Peek() == Token::Identifier ? Token::Identifier : Token::String;
        std::string_view key = in.Expect(kind).text;
        in.Expect(Token::Equals);
        int valueID = TagMap::GetTagID(in.Expect(kind).text);
        // Within a block the last value of a repeated key wins, but against older tags the older
        // value wins. This is why the block is collected apart: writing straight into `tags` would
        // replace what is there.
        block[TagMap::GetTagID(key)] = valueID;
    });
    tags.merge(block);
}

static void ParseBindChannels(TokenReader& in, ParserState& state) {
    ParserChannelBindings block;
    in.Expect(Token::LeftBrace);
    // At least one Bind is needed: an empty block fails here, unlike one read with ParseBlock.
    do {
        in.Expect(Token::Bind);
        ShaderChannel source = ShaderChannelFromName(in.ExpectString());
        in.Expect(Token::Comma);
        int input = in.Expect(Token::Channel).value;
        // A pair that does not fit adds an error and is left out; reading goes on with the next.
        if (CheckChannelBinding(source, input, in.GetErrors())) block.Bind(source, input);
    } while (!in.Accept(Token::RightBrace));
    // Unlike tags, a later block replaces earlier bindings of the same input.
    state.channelBindings.Merge(block);
}

static void ParseAlphaTest(TokenReader& in, ParserState& state) {
    // Has to be noted before ParseTestFunction takes the token. No reference value follows Off,
    // and alphaTestRef then stays as it was; after On, a comparison or a property it is required.
    bool isOff = in.Peek() == Token::Off;
    state.alphaTestFunc = ParseTestFunction(in);
    if (!isOff) state.alphaTestRef = ParseValue(in);
}

static void ParseBlend(TokenReader& in, ParserState& state) {
    if (in.Accept(Token::Off)) {
        // With additive blending, One and Zero give source * 1 + destination * 0, the same as no
        // blending.
        state.blendSrc = state.blendSrcAlpha = Literal(BlendMode::One);
        state.blendDst = state.blendDstAlpha = Literal(BlendMode::Zero);
        return;
    }
    // The first pair serves both color and alpha, and a pair after a comma replaces the alpha
    // half: One One, One Zero leaves blendDst at One and sets blendDstAlpha to Zero.
    state.blendSrc = state.blendSrcAlpha = ParseValue(in, Token::BlendFactor);
    state.blendDst = state.blendDstAlpha = ParseValue(in, Token::BlendFactor);
    if (in.Accept(Token::Comma)) {
        state.blendSrcAlpha = ParseValue(in, Token::BlendFactor);
        state.blendDstAlpha = ParseValue(in, Token::BlendFactor);
    }
}

static void ParseBlendOp(TokenReader& in, ParserState& state) {
    state.blendOp = state.blendOpAlpha = ParseValue(in, Token::BlendOperation);
    if (in.Accept(Token::Comma)) state.blendOpAlpha = ParseValue(in, Token::BlendOperation);
}

static void ParseMaterialStatement(TokenReader& in, ParserState& state) {
    switch (in.Take().token) {
    case Token::Ambient: state.ambient = ParseColor(in); break;
    case Token::Diffuse: state.diffuse = ParseColor(in); break;
    case Token::Specular: state.specular = ParseColor(in); break;
    case Token::Emission: state.emission = ParseColor(in); break;
    case Token::Shininess: state.shininess = ParseValue(in); break;
    default: in.Fail();
    }
}

static void ParseFogStatement(TokenReader& in, ParserState& state) {
    switch (in.Take().token) {
    case Token::Color: state.fogColor = ParseColor(in); break;
    case Token::Mode: state.fogMode = FogMode(in.Expect(Token::FogMode).value); break;
    case Token::Density: state.fogDensity = ParseValue(in); break;
    case Token::Range: ParsePair(in, state.fogStart, state.fogEnd); break;
    default: in.Fail();
    }
}

// The plain, Front and Back statements fill separate fields, so a plain Comp leaves
// stencilCompFront and stencilCompBack alone, whichever comes first.
static void ParseStencilStatement(TokenReader& in, ParserState& state) {
    switch (in.Take().token) {
    case Token::Ref: state.stencilRef = ParseValue(in); break;
    case Token::ReadMask: state.stencilReadMask = ParseValue(in); break;
    case Token::WriteMask: state.stencilWriteMask = ParseValue(in); break;
    case Token::Comp: state.stencilComp = ParseValue(in, Token::CompareFunc); break;
    case Token::StencilPass: state.stencilPass = ParseValue(in, Token::StencilOp); break;
    case Token::StencilFail: state.stencilFail = ParseValue(in, Token::StencilOp); break;
    case Token::StencilZFail: state.stencilZFail = ParseValue(in, Token::StencilOp); break;
    case Token::CompFront: state.stencilCompFront = ParseValue(in, Token::CompareFunc); break;
    case Token::PassFront: state.stencilPassFront = ParseValue(in, Token::StencilOp); break;
    case Token::FailFront: state.stencilFailFront = ParseValue(in, Token::StencilOp); break;
    case Token::ZFailFront: state.stencilZFailFront = ParseValue(in, Token::StencilOp); break;
    case Token::CompBack: state.stencilCompBack = ParseValue(in, Token::CompareFunc); break;
    case Token::PassBack: state.stencilPassBack = ParseValue(in, Token::StencilOp); break;
    case Token::FailBack: state.stencilFailBack = ParseValue(in, Token::StencilOp); break;
    case Token::ZFailBack: state.stencilZFailBack = ParseValue(in, Token::StencilOp); break;
    default: in.Fail();
    }
}

void ParseStateStatement(TokenReader& in, ParserState& state) {
    switch (in.Take().token) {
    case Token::Name: state.name = ParseName(in); break;
    case Token::Tags: ParseTags(in, state.tags); break;
    case Token::LOD: state.lod = in.ExpectInteger(); break;
    case Token::GpuProgramID: state.gpuProgramID = in.ExpectInteger(); break;
    case Token::BindChannels: ParseBindChannels(in, state); break;

    case Token::ZWrite: state.zWrite = ParseSwitch(in); break;
    case Token::ZTest: state.zTest = ParseTestFunction(in); break;
    case Token::Cull: state.cullMode = ParseValueOrOff(in, Token::CullMode); break;
    case Token::Offset: ParsePair(in, state.offsetFactor, state.offsetUnits); break;
    case Token::Stencil: in.ParseBlock([&] { ParseStencilStatement(in, state); }); break;

    case Token::AlphaTest: ParseAlphaTest(in, state); break;
    case Token::AlphaToMask: state.alphaToMask = ParseSwitch(in); break;
    case Token::Blend: ParseBlend(in, state); break;
    case Token::BlendOp: ParseBlendOp(in, state); break;
    case Token::ColorMask: state.colorMask = ParseValueOrOff(in, Token::ColorMaskBits); break;

    case Token::Color: state.constantColor = ParseColor(in); break;
    case Token::Lighting: state.lighting = ParseOnOff(in); break;
    case Token::SeparateSpecular: state.separateSpecular = ParseOnOff(in); break;
    case Token::ColorMaterial:
        state.colorMaterial = ColorMaterialMode(in.Expect(Token::ColorMaterialMode).value);
        break;
    case Token::Material: in.ParseBlock([&] { ParseMaterialStatement(in, state); }); break;
    case Token::Fog: in.ParseBlock([&] { ParseFogStatement(in, state); }); break;
    default: in.Fail();
    }
}
} // namespace ShadeWork
