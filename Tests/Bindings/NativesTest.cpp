// Every native of ScriptApi is linked into this program, and the player's areas must bind it.
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/Player.h"
#include "ScriptCore/Native.h"
#include <gmock/gmock.h>
#include <set>

/// What the engine doesn't have yet: whole classes, or single members. Who binds one takes it out.
static const std::set<std::string_view> kNotBuilt = {
    // clang-format off
    // clang-format on
};

TEST(Natives, AreBoundOrListedAsNotBuilt) {
    const ObjectModel model(GetPlayerAreas(), ObjectModel::kWithoutInitCallbacks);
    std::set<std::string_view> listedInVain = kNotBuilt;
    std::vector<std::string> unbound;
    for (const Script::AnyNative* native = Script::AnyNative::first; native; native = native->next) {
        if (native->function) continue;
        std::string_view member = native->name;
        member = member.substr(0, member.find('('));
        member.remove_prefix(member.find('.') + 1); // the engine's namespace
        const std::string_view className = member.substr(0, member.find("::"));
        const std::string_view entry = kNotBuilt.contains(member) ? member : className;
        if (!kNotBuilt.contains(entry)) unbound.emplace_back(member);
        listedInVain.erase(entry);
    }
    for (const std::string& member : unbound) ADD_FAILURE() << member << " has no binding of its signature";
    for (std::string_view entry : listedInVain) ADD_FAILURE() << entry << " is bound now: take it out of kNotBuilt";
}
