/*
 * Reads the sub-programs of a Program block and keeps those whose platform text fits the renderer.
 * ParseSubPrograms settles that before the body is read, then has a SubProgramReader take one
 * statement after another: ParseStatement takes the keyword and a small method reads the operands.
 * These gather in the reader's own ParserSubProgram, which is moved into the result or dropped
 * with the reader. Statement order matters, as a constant buffer collects the vectors and matrices
 * read after it.
 */
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/Parser/Statements.h"

namespace ShadeWork {
using ValueType = ParserSubProgram::ValueType;

/// A sub-program as it is read. Its text and keywords are taken over only when it is kept: most of a stored shader is
/// meant for other renderers, and must neither be copied nor fill the keyword table.
struct SubProgramReader {
    TokenReader& in;
    bool isKept;
    ParserSubProgram program = {};

    /// A count that may be left out
    int ParseCount(int usual) { return in.Peek() == Token::Number ? in.ExpectInteger() : usual; }

    // A scalar is stored as a vector of one component. The index is read into a local first,
    // because C++ does not fix the order in which arguments are evaluated.
    void ParseScalar(ValueType type) {
        int index = in.ExpectInteger();
        program.AddVectorParam(type, index, 1, in.ExpectBracket());
    }
    void ParseVector(ValueType type) {
        int index = in.ExpectInteger();
        std::string_view name = in.ExpectBracket();
        // Only float vectors may leave the dimension out, and then have 4 components. For the
        // other types a missing number ends the parse.
        int dimension = type == ValueType::kFloat ? ParseCount(4) : in.ExpectInteger();
        program.AddVectorParam(type, index, dimension, name);
    }
    void ParseMatrix(ValueType type) {
        int index = in.ExpectInteger();
        std::string_view name = in.ExpectBracket();
        program.AddMatrixParam(type, index, name, ParseCount(4));
    }
    void ParseTexture() {
        bool hasIndex = in.Peek() == Token::Number;
        // Without an index the texture takes the next position, so the third one gets index 2. The
        // sampler equals the index unless a number follows the dimension. That number is read only
        // when an index was written too: index 1 with a trailing 3 gives sampler 3.
        int index = ParseCount(int(program.textureParams.size()));
        std::string_view name = in.ExpectBracket();
        auto dimension = TextureDimension(in.Expect(Token::TextureDimension).value);
        program.AddTextureParam(index, name, dimension, hasIndex ? ParseCount(index) : index);
    }
    void ParseKeywords() {
        TempVector<std::string_view> names;
        in.ParseBlock([&] { names.push_back(in.ExpectString()); });
        if (isKept) program.SetKeywords(names);
    }
    void ParseBind() {
        ShaderChannel source = ShaderChannelFromName(in.ExpectString());
        program.channelBindings.Bind(source, in.Expect(Token::Channel).value);
    }
    void ParseConstantBuffer() {
        std::string_view name = in.ExpectString();
        program.AddConstantBuffer(name, in.ExpectInteger());
    }
    void ParseConstantBufferBind() {
        std::string_view name = in.ExpectString();
        program.AddConstantBufferBind(name, in.ExpectInteger());
    }
    void ParseBuffer() {
        int index = in.ExpectInteger();
        program.AddBufferParam(in.ExpectBracket(), index);
    }

    void ParseStatement() {
        Lexeme first = in.Take();
        switch (first.token) {
        case Token::String:
            if (isKept) program.text = first.text;
            break;
        case Token::Keywords: ParseKeywords(); break;
        case Token::Bind: ParseBind(); break;
        case Token::Float: ParseScalar(ValueType::kFloat); break;
        case Token::ScalarInt: ParseScalar(ValueType::kInt); break;
        case Token::ScalarBool: ParseScalar(ValueType::kBool); break;
        case Token::ScalarHalf: ParseScalar(ValueType::kHalf); break;
        case Token::ScalarShort: ParseScalar(ValueType::kShort); break;
        case Token::Vector: ParseVector(ValueType::kFloat); break;
        case Token::VectorInt: ParseVector(ValueType::kInt); break;
        case Token::VectorBool: ParseVector(ValueType::kBool); break;
        case Token::VectorHalf: ParseVector(ValueType::kHalf); break;
        case Token::VectorShort: ParseVector(ValueType::kShort); break;
        case Token::Matrix: ParseMatrix(ValueType::kFloat); break;
        case Token::MatrixHalf: ParseMatrix(ValueType::kHalf); break;
        case Token::SetTexture: ParseTexture(); break;
        case Token::ConstBuffer: ParseConstantBuffer(); break;
        case Token::BindCB: ParseConstantBufferBind(); break;
        case Token::SetBuffer: ParseBuffer(); break;
        default: in.Fail();
        }
    }
};

std::unique_ptr<ParserProgram> ParseSubPrograms(TokenReader& in, GfxRenderer renderer) {
    auto program = std::make_unique<ParserProgram>();
    in.ParseBlock([&] {
        in.Expect(Token::SubProgram);
        // A sub-program without platform text is kept for every renderer. The test short-circuits,
        // so ExpectString runs only when there is a string to take.
        bool isKept = in.Peek() != Token::String || !ShaderPlatformMismatch(renderer, in.ExpectString());
        SubProgramReader reader{in, isKept};
        // A dropped sub-program is still parsed to the end to find its closing brace, so a syntax
        // error in it ends the parse as well.
        in.ParseBlock([&] { reader.ParseStatement(); });
        if (isKept) program->subPrograms.push_back(std::move(reader.program));
    });
    return program;
}
} // namespace ShadeWork
