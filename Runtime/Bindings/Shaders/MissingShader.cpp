#include "Runtime/Bindings/Shaders/MissingShader.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

static std::string s_MissingName;

/// The Levenshtein distance.
static size_t CountEdits(std::string_view from, std::string_view to) {
    std::vector<size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), size_t(0));
    for (size_t i = 1; i <= from.size(); ++i) {
        size_t diagonal = std::exchange(row[0], i);
        for (size_t j = 1; j <= to.size(); ++j) {
            const size_t replaced = diagonal + (from[i - 1] != to[j - 1]);
            diagonal = row[j];
            row[j] = std::min({replaced, row[j] + 1, row[j - 1] + 1});
        }
    }
    return row.back();
}

void NoteMissingShader(std::string name) { s_MissingName = std::move(name); }

std::string ExplainMissingShader() {
    const bool wasPackedSince = GetScriptMapper().FindShader(s_MissingName);
    if (s_MissingName.empty() || wasPackedSince) return "A material needs a shader.";
    constexpr size_t kMostEdits = 3;
    std::string near;
    for (const std::string& name : GetScriptMapper().GetShaderNames())
        if (CountEdits(s_MissingName, name) <= kMostEdits || name.ends_with("/" + s_MissingName))
            near += (near.empty() ? " Near it: \"" : ", \"") + name + "\"";
    return "There is no shader \"" + s_MissingName + "\"." + near;
}
