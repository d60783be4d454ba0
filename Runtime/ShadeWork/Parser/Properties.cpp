/*
 * Reads a block of property declarations into a list, in source order. ParseProperty goes through
 * one declaration from left to right, and ParseType has to run before ParseDefault because the
 * type decides which form of default is expected. A token that does not fit ends the parse through
 * TokenReader, so a list is returned only when the whole block could be read.
 */
#include "Runtime/ShadeWork/Parser/Statements.h"

namespace ShadeWork {
/// (x, y, z) or (x, y, z, w)
static Vector4f ParseVectorLiteral(TokenReader& in) {
    // The fourth component is 1 when it is left out: (0.5, 0, 0) is read as (0.5, 0, 0, 1).
    Vector4f vector = {0, 0, 0, 1};
    in.Expect(Token::LeftParen);
    vector.x = in.ExpectNumber();
    in.Expect(Token::Comma);
    vector.y = in.ExpectNumber();
    in.Expect(Token::Comma);
    vector.z = in.ExpectNumber();
    if (in.Accept(Token::Comma)) vector.w = in.ExpectNumber();
    in.Expect(Token::RightParen);
    return vector;
}

// A dimension or a lightmap mode has no effect here, but needs its case: the default would end the
// parse.
static void ParseTextureOption(TokenReader& in, ParserTexDefault& texture) {
    switch (in.Take().token) {
    case Token::TexGen: texture.texGenMode = TexGenMode(in.Expect(Token::TexGenMode).value); break;
    case Token::Matrix: texture.matrixName = in.ExpectBracket(); break;
    case Token::TextureDimension: break; // the declared one holds
    case Token::LightmapMode: break;
    default: in.Fail();
    }
}

/// Color, Vector, Float, Int, Range(minimum, maximum) or a texture dimension
static void ParseType(TokenReader& in, ParserProperty& property) {
    Lexeme type = in.Take();
    switch (type.token) {
    case Token::Color: property.type = ParserProperty::kColor; break;
    case Token::Vector: property.type = ParserProperty::kVector; break;
    case Token::Float: property.type = ParserProperty::kFloat; break;
    case Token::Range:
        property.type = ParserProperty::kRange;
        in.Expect(Token::LeftParen);
        // The limits share one vector with the default, which goes into x: Range(0, 10) = 5 ends
        // up as x 5, y 0, z 10.
        property.value.y = in.ExpectNumber();
        in.Expect(Token::Comma);
        property.value.z = in.ExpectNumber();
        in.Expect(Token::RightParen);
        break;
    case Token::TextureDimension:
        property.type = ParserProperty::kTexture;
        property.texture.dimension = TextureDimension(type.value);
        break;
    default: in.Fail();
    }
}

static void ParseDefault(TokenReader& in, ParserProperty& property) {
    // A Float whose default opens with a parenthesis becomes a vector. The type has to change
    // before the switch, which would otherwise expect a single number.
    if (property.type == ParserProperty::kFloat && in.Peek() == Token::LeftParen)
        property.type = ParserProperty::kVector;

    switch (property.type) {
    case ParserProperty::kColor:
    case ParserProperty::kVector: property.value = ParseVectorLiteral(in); break;
    case ParserProperty::kFloat:
    case ParserProperty::kRange: property.value.x = in.ExpectNumber(); break;
    case ParserProperty::kTexture:
        property.texture.textureName = in.ExpectString();
        // The option block may be absent; without the peek, ParseBlock would fail on the missing
        // brace.
        if (in.Peek() == Token::LeftBrace) in.ParseBlock([&] { ParseTextureOption(in, property.texture); });
        break;
    }
}

static ParserProperty ParseProperty(TokenReader& in) {
    ParserProperty property;
    while (in.Peek() == Token::Bracket) property.AddAttribute(in.ExpectBracket());
    property.name = in.Expect(Token::Identifier).text;
    in.Expect(Token::LeftParen);
    property.description = in.ExpectString();
    in.Expect(Token::Comma);
    ParseType(in, property);
    in.Expect(Token::RightParen);
    in.Expect(Token::Equals);
    ParseDefault(in, property);
    return property;
}

std::vector<ParserProperty> ParseProperties(TokenReader& in) {
    std::vector<ParserProperty> properties;
    in.ParseBlock([&] { properties.push_back(ParseProperty(in)); });
    return properties;
}
} // namespace ShadeWork
