#pragma once
#include <set>
#include <string>

struct ShaderError {
    std::string message;
    int line = 0; // 0 or -1 if it concerns no line
    bool warning = false;
};

/// Sorts errors before warnings, and each by line.
struct ShaderErrorLess {
    bool operator()(const ShaderError& a, const ShaderError& b) const;
};

/// The errors and warnings of a shader's text, without duplicates.
class ShaderErrors {
public:
    void AddError(std::string message, int line, bool warning) { m_Errors.insert({std::move(message), line, warning}); }
    void Clear() { m_Errors.clear(); }
    bool HasErrors() const { return !m_Errors.empty() && !m_Errors.begin()->warning; }

    auto begin() const { return m_Errors.begin(); }
    auto end() const { return m_Errors.end(); }

private:
    std::set<ShaderError, ShaderErrorLess> m_Errors;
};
