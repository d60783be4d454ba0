#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/ShadeWork/Parser/Statements.h"
#include <algorithm>
#include <cassert>
#include <utility>

using namespace ShadeWork;

namespace {
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
constexpr size_t kMaxCategoryDepth = 1998; // bounds the memory, since each level copies the state
constexpr std::string_view kProgramTypes[kShaderStageCount] = {{}, "vp", "fp", "gp", "hp", "dp"};

/// The structure of a shader, by recursive descent:
///     shader     = Shader "name" { [Properties {...}] body }
///     body       = (Category { state... body } | sub-shader | Fallback | Dependency | CustomEditor)...
///     sub-shader = SubShader { (state... pass)+ }
///     pass       = Pass { state... SetTexture... } | GrabPass {...} | UsePass "name"
/// Each block works on a copy of the state that the block around it has at that point.
class ShaderParser {
public:
    ShaderParser(std::string_view text, GfxRenderer renderer, ShaderErrors& errors, ParserShader& shader)
        : m_In(text, errors),
          m_Renderer(renderer),
          m_Shader(shader) {}

    void ParseShader() {
        m_In.Expect(Token::Shader);
        CurrentShaderName = m_Shader.name = m_In.ExpectString();
        m_In.Expect(Token::LeftBrace);
        if (m_In.Accept(Token::Properties)) m_Shader.properties = ParseProperties(m_In);
        ParseBody();
        m_In.Expect(Token::End);
    }

private:
    static ParserState MakeRootState() {
        ParserState root;
        root.fogColor.name.Init("ulmar_FogColor");
        root.fogStart.name.Init("ulmar_FogStart");
        root.fogEnd.name.Init("ulmar_FogEnd");
        root.fogDensity.name.Init("ulmar_FogDensity");
        return root;
    }

    // Categories nest on a stack of states rather than by recursion, so no text can overflow the call stack.
    void ParseBody() {
        std::vector<ParserState> states = {MakeRootState()};
        while (!states.empty()) {
            switch (m_In.Take().token) {
            case Token::Category:
                if (states.size() > kMaxCategoryDepth) m_In.Fail("memory exhausted");
                m_In.Expect(Token::LeftBrace);
                states.push_back(states.back());
                ParseStatesUntil(states.back(), {Token::Category, Token::SubShader, Token::Fallback, Token::Dependency,
                                                 Token::CustomEditor, Token::RightBrace});
                break;
            case Token::RightBrace: states.pop_back(); break;
            case Token::SubShader: m_Shader.subShaders.push_back(ParseSubShader(states.back())); break;
            case Token::Fallback: ParseFallback(); break;
            case Token::Dependency: ParseDependency(); break;
            case Token::CustomEditor: m_Shader.customEditorName = m_In.ExpectString(); break;
            default: m_In.Fail();
            }
        }
    }

    void ParseFallback() {
        if (m_In.Accept(Token::Off)) {
            m_Shader.fallbackOff = true;
            return;
        }
        m_Shader.fallbackName = m_In.ExpectString();
        if (m_In.Accept(Token::Comma)) m_In.ExpectNumber(); // has no meaning
    }

    void ParseDependency() {
        std::string_view name = m_In.ExpectString();
        m_In.Expect(Token::Equals);
        m_Shader.dependencies.emplace_back(name, m_In.ExpectString());
    }

    ParserSubShader ParseSubShader(ParserState state) {
        ParserSubShader subShader;
        m_In.Expect(Token::LeftBrace);
        do {
            ParseStatesUntil(state, {Token::Pass, Token::GrabPass, Token::UsePass});
            subShader.passes.push_back(ParseAnyPass(state));
        } while (!m_In.Accept(Token::RightBrace));
        subShader.tags = std::move(state.tags);
        subShader.lod = state.lod;
        return subShader;
    }

    std::unique_ptr<ParserBasePass> ParseAnyPass(const ParserState& state) {
        switch (m_In.Take().token) {
        case Token::GrabPass: return ParseGrabPass();
        case Token::UsePass: return std::make_unique<ParserUsePass>(m_In.ExpectString());
        default: return ParsePass(state);
        }
    }

    std::unique_ptr<ParserPass> ParsePass(const ParserState& inherited) {
        auto pass = std::make_unique<ParserPass>(inherited);
        std::ranges::fill(m_PendingPrograms, nullptr); // a program outside a pass has no effect
        m_In.Expect(Token::LeftBrace);
        ParseStatesUntil(pass->state, {Token::SetTexture, Token::RightBrace});
        while (m_In.Accept(Token::SetTexture)) pass->textureStages.push_back(ParseTextureStage(m_In));
        m_In.Expect(Token::RightBrace);
        std::ranges::move(m_PendingPrograms, pass->programs);
        return pass;
    }

    std::unique_ptr<ParserGrabPass> ParseGrabPass() {
        auto pass = std::make_unique<ParserGrabPass>();
        m_In.ParseBlock([&] {
            if (m_In.Accept(Token::Tags))
                ParseTags(m_In, pass->tags);
            else if (m_In.Accept(Token::Name))
                pass->name = ParseName(m_In);
            else
                pass->textureName = m_In.ExpectString();
        });
        return pass;
    }

    void ParseStatesUntil(ParserState& state, std::initializer_list<Token> followers) {
        while (std::ranges::find(followers, m_In.Peek()) == followers.end()) {
            if (m_In.Accept(Token::Program))
                ParseProgram();
            else
                ParseStateStatement(m_In, state);
        }
    }

    void ParseProgram() {
        std::string type(m_In.ExpectString());
        std::unique_ptr<ParserProgram> program = ParseSubPrograms(m_In, m_Renderer);

        auto stage = std::find(kProgramTypes + kShaderStageVertex, std::end(kProgramTypes), type) - kProgramTypes;
        if (stage == kShaderStageCount) {
            m_In.AddError("Shader program had errors");
            return;
        }
        if (m_PendingPrograms[stage])
            m_In.AddError(FormatString("Shader program of type '%s' already exists", type.c_str()).c_str());
        m_PendingPrograms[stage] = std::move(program);
    }

    TokenReader m_In;
    GfxRenderer m_Renderer;
    ParserShader& m_Shader;
    std::unique_ptr<ParserProgram> m_PendingPrograms[kShaderStageCount];
};
} // namespace

std::unique_ptr<ParserShader> ParseShaderText(std::string_view text, GfxRenderer renderer, ShaderErrors& errors) {
    assert(IsMainThread());
    if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
    CurrentShaderName.clear();
    auto shader = std::make_unique<ParserShader>();
    try {
        ShaderParser(text, renderer, errors, *shader).ParseShader();
    } catch (const ParseFailure&) { return nullptr; }
    return shader;
}

bool ShaderPlatformMismatch(int renderer, std::string_view platforms) {
    // Of our renderers only one has a name. The others' programs are told apart by their dialect.
    static constexpr std::pair<int, std::string_view> kNames[] = {
        {kGfxRendererOpenGLES20, "gles "}, // the blank keeps it from matching "gles3 "
        {0, "opengl"},
        {1, "d3d9"},
        {2, "d3d11"},
        {3, "ps3"},
        {6, "xbox360"},
        {9, "flash"},
        {10, "glesdesktop "},
        {12, "psp2"},
        {13, "ps4"},
        {14, "xboxone"},
    };
    const auto named = std::ranges::find(kNames, renderer, &std::pair<int, std::string_view>::first);
    return named != std::end(kNames) && platforms.find(named->second) == std::string_view::npos;
}
