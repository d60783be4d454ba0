#include "ScriptCore/Native.h"

#include <algorithm>

#include "ScriptCore/Exception.h"

namespace Script {

void AnyNative::ThrowMissing() const {
    if (!name) // not even this native is there yet; nothing catches this, and the program ends with the message
        throw InvalidOperationException(
            "A global constant, such as \"const Quaternion kTurn = Quaternion::Euler(...)\", "
            "calls the engine before there is one. Let a function return it.");
    throw NotImplementedException(std::string("The engine has no ") + name + ".");
}

/// Drops the list of parameter types that may follow a name: overloads are told apart by their C++ signatures.
static std::string_view PlainName(std::string_view name) { return name.substr(0, name.find('(')); }

NativeBinder::NativeBinder() {
    for (AnyNative* native = AnyNative::first; native; native = native->next) {
        native->function = nullptr; // an earlier engine in this process may have bound it
        m_Natives.push_back(native);
    }
    std::sort(m_Natives.begin(), m_Natives.end(),
              [](AnyNative* a, AnyNative* b) { return PlainName(a->name) < PlainName(b->name); });
}

void NativeBinder::Bind(std::string_view fullName, const std::type_info& signature, void (*function)()) {
    std::string_view name = PlainName(fullName);
    auto native = std::lower_bound(m_Natives.begin(), m_Natives.end(), name,
                                   [](AnyNative* a, std::string_view name) { return PlainName(a->name) < name; });
    bool isMatched = false;
    for (; native != m_Natives.end() && PlainName((*native)->name) == name; ++native)
        if ((*native)->signature == signature) {
            (*native)->function = function;
            isMatched = true;
        }
    if (!isMatched) m_Unmatched.emplace_back(name);
}

std::string NativeBinder::Report() const {
    std::string report;
    for (AnyNative* native : m_Natives) {
        if (native->function) continue;
        bool isOther = std::find(m_Unmatched.begin(), m_Unmatched.end(), PlainName(native->name)) != m_Unmatched.end();
        report += native->name;
        report += isOther ? ": script and engine differ on its signature\n" : ": the engine has none\n";
    }
    return report;
}

} // namespace Script
