/*
 * Expands one program into the texts of all its keyword combinations. A PreprocessorRun reads line
 * by line, follows includes through a stack of open files and drops the lines of inactive
 * branches. Where it meets #variants it hands over to copies of itself, which carry on from the
 * same place, and each run that reaches the end adds its text to the shared Expansion. Macros are
 * not expanded here, only their names are noted for conditions.
 */
#include "Packer/Shaders/Variants.h"
#include "Packer/Shaders/Condition.h"
#include "Runtime/Core/Files/PathNames.h"
#include <algorithm>
#include <map>

namespace {
constexpr size_t kMaxVariants = 1024; // a player compiles them all when it loads the shader

/// State that all runs over one program share.
struct Expansion {
    const ShaderIncludeReader& readInclude;
    // Shared by the forks, so that each file is read and split once. A map never moves its
    // elements, which keeps the pointers in OpenFile valid while more files are added.
    std::map<std::string, ShaderSource> includes = {};
    std::vector<ProgramVariant> variants = {};
};

/// One run of the preprocessor. At a #variants line it forks: a copy goes on for each alternative.
class PreprocessorRun {
public:
    PreprocessorRun(Expansion& expansion, const ShaderSource& program, std::string_view dialectName)
        : m_Expansion(expansion),
          m_Files{{&program}},
          m_Defined{std::string(dialectName)} {}

    void Finish() {
        while (const std::string* line = NextLine()) {
            std::string_view rest = *line;
            if (TakeGlslToken(rest) != "#") {
                if (IsActive()) Keep(*line);
                continue;
            }
            std::string_view directive = TakeGlslToken(rest);
            // Conditionals are followed in inactive text too, or a nested #endif would close the
            // wrong #if. Everything else there is skipped, so an inactive #variants line
            // multiplies nothing.
            if (HandleConditional(directive, rest) || !IsActive()) continue;
            // The copies have read the rest of the program by the time this returns, so this run
            // adds no variant of its own.
            if (directive == "variants") return Fork(rest);
            HandleDirective(directive, TrimBlanks(rest), *line);
        }
        if (!m_Conditionals.empty()) Fail("an #if lacks its #endif");
        if (m_Expansion.variants.size() == kMaxVariants) Fail("the program has too many variants");
        m_Expansion.variants.push_back(std::move(m_Variant));
    }

private:
    struct OpenFile {
        const ShaderSource* source;
        size_t linesRead = 0;
    };
    struct Conditional {
        bool isActive = false;
        bool wasTaken = false; // this branch or an earlier one was active
    };

    [[noreturn]] void Fail(const std::string& message) const {
        const auto& [source, linesRead] = m_Files.back();
        throw ShaderSourceError{source->name + ":" + std::to_string(source->firstLine + int(linesRead) - 1) + ": " +
                                message};
    }

    const std::string* NextLine() {
        // Finished includes are closed only when the next line is asked for, so that a failure in
        // an include's last line still names that file.
        auto isAtEnd = [&] { return m_Files.back().linesRead == m_Files.back().source->lines.size(); };
        while (m_Files.size() > 1 && isAtEnd()) m_Files.pop_back();
        return isAtEnd() ? nullptr : &m_Files.back().source->lines[m_Files.back().linesRead++];
    }

    bool IsActive() const { return std::ranges::all_of(m_Conditionals, &Conditional::isActive); }

    void Keep(std::string_view line) {
        if (line.find('"') != line.npos) Fail("GLSL has no quoted texts");
        if (line = TrimBlanks(line); !line.empty()) (m_Variant.glsl += line) += '\n';
    }

    bool Evaluate(std::string_view condition) const {
        std::optional<bool> value = EvaluateCondition(condition, m_Defined);
        if (!value) Fail("a condition is made of names, !, &&, || and parentheses");
        return *value;
    }

    bool HandleConditional(std::string_view directive, std::string_view condition) {
        if (directive == "if" || directive == "ifdef" || directive == "ifndef")
            m_Conditionals.emplace_back();
        else if (directive != "elif" && directive != "else" && directive != "endif")
            return false;
        if (m_Conditionals.empty()) Fail("#" + std::string(directive) + " without #if");

        if (directive == "endif") {
            m_Conditionals.pop_back();
            return true;
        }
        // A name alone is a valid condition, so #ifdef is treated as #if, and #ifndef turns the
        // result round.
        bool holds = directive == "else" || Evaluate(condition) != (directive == "ifndef");
        Conditional& conditional = m_Conditionals.back();
        // With A and B both defined, "#if A, #elif B, #else" keeps only the first branch: the
        // later two hold as well, but wasTaken is already set.
        conditional.isActive = holds && !conditional.wasTaken;
        conditional.wasTaken |= holds;
        return true;
    }

    void HandleDirective(std::string_view directive, std::string_view argument, std::string_view line) {
        if (directive == "include") {
            Include(argument);
        } else if (directive == "define") {
            // The name serves later conditions, and the line stays in the text because the GLSL
            // compiler has to expand the macro.
            m_Defined.emplace(TakeGlslToken(argument));
            Keep(line);
        } else if (directive == "extension") {
            Keep(line);
        } else {
            Fail("unknown directive #" + std::string(directive));
        }
    }

    void Include(std::string_view quoted) {
        if (quoted.size() < 2 || quoted.front() != '"' || quoted.back() != '"') Fail("#include takes a quoted name");
        const std::string name(quoted.substr(1, quoted.size() - 2));
        // A file is taken once per run, as if it had an include guard, which also ends circular
        // includes.
        if (!m_Included.insert(name).second) return;

        if (!m_Expansion.includes.contains(name)) {
            std::optional<std::string> text = m_Expansion.readInclude(name);
            if (!text) Fail("there is no file \"" + name + "\" to include");
            m_Expansion.includes.try_emplace(name, name, *text);
        }
        m_Files.push_back({&m_Expansion.includes.at(name)});
    }

    void Fork(std::string_view text) const {
        const std::vector<std::string> alternatives = SplitString(TrimBlanks(text), '|');
        if (alternatives.empty()) Fail("#variants lists no alternatives");
        for (std::string_view alternative : alternatives) {
            // The copy takes along the open files with their positions, the conditionals and the
            // text so far. Lines offering "A | B" and then "- | C" thus give four variants, in the
            // order A, A C, B, B C.
            PreprocessorRun run = *this;
            if (TrimBlanks(alternative) != "-") run.TurnOn(alternative);
            run.Finish();
        }
    }

    void TurnOn(std::string_view keywords) {
        // The body runs at least once, so that a blank alternative is reported instead of passing
        // for "-".
        do {
            std::string_view keyword = TakeGlslToken(keywords);
            if (keyword.empty() || !IsIdentifierCharacter(keyword[0]))
                Fail("an alternative of #variants is a list of keywords, or - for none");
            m_Variant.keywords.emplace_back(keyword);
            m_Defined.emplace(keyword);
        } while (!TrimBlanks(keywords).empty());
    }

    Expansion& m_Expansion;
    std::vector<OpenFile> m_Files; // the program, and the files that are being included
    std::vector<Conditional> m_Conditionals;
    DefinedNames m_Defined;
    std::set<std::string> m_Included;
    ProgramVariant m_Variant;
};
} // namespace

std::vector<ProgramVariant> PreprocessVariants(const ShaderSource& program, std::string_view dialectName,
                                               const ShaderIncludeReader& readInclude) {
    Expansion expansion{readInclude};
    PreprocessorRun(expansion, program, dialectName).Finish();
    // A member of a local is not moved on return by itself, so this saves copying all the texts.
    return std::move(expansion.variants);
}
