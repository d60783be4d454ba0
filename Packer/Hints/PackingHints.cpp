#include "Packer/Hints/PackingHints.h"
#include "Packer/Hints/GameContents.h"
#include "Runtime/Core/Report.h"
#include <ranges>

void PackingHints::Print() const {
    constexpr size_t kShownNames = 4;
    for (const auto& [hint, names] : m_Names) {
        std::string list;
        for (const std::string& name : names | std::views::take(kShownNames)) list += (list.empty() ? "" : ", ") + name;
        if (names.size() > kShownNames) list += " and " + std::to_string(names.size() - kShownNames) + " more";
        PrintToConsole("Hint: %s: %s\n", std::string(hint).c_str(), list.c_str());
    }
}

void PrintPackingHints(std::vector<Object*> objects) {
    const GameContents game(std::move(objects));
    PackingHints hints;
    for (const auto addHints : {AddSceneHints, AddParticleHints, AddAnimationHints, AddCanvasHints, AddToolkitHints,
                                AddMessageHints, AddDescriptionHints})
        addHints(game, hints);
    hints.Print();
}
