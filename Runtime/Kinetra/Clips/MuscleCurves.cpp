#include "Runtime/Kinetra/Clips/MuscleCurves.h"
#include "Runtime/Core/Hash/CRC32.h"
#include <algorithm>
#include <cassert>
#include <string>

namespace kinetra {
namespace {

struct MuscleCurveNameTable {
    static constexpr size_t kNameCapacity = 128;
    struct HashedSlot {
        uint32_t hash;
        int slot;
    };
    char names[kMuscleCurveCount][kNameCapacity];
    HashedSlot byHash[kMuscleCurveCount]; // ascending
};

MuscleCurveNameTable BuildMuscleCurveNameTable() {
    MuscleCurveNameTable table{};
    int slot = 0;
    const auto add = [&](const std::string& name) {
        name.copy(table.names[slot], table.kNameCapacity - 1);
        table.byHash[slot] = {CRC32Name(name), slot};
        ++slot;
    };
    const auto addXForm = [&](const std::string& owner) {
        for (const char* component : {"T.x", "T.y", "T.z", "Q.x", "Q.y", "Q.z", "Q.w"}) add(owner + component);
    };

    addXForm("Motion");
    addXForm("Root");
    for (const GoalChain& goal : HumanGoalChains) addXForm(HumanBoneName(goal.end));
    for (int muscle = 0; muscle < HumanDoFCount; ++muscle) add(HumanDoFName(muscle));
    for (const std::string hand : {"LeftHand.", "RightHand."})
        for (int i = 0; i < kHandDoFCount; ++i)
            add(hand + GetFingerName(i / kFingerDoFCount) + "." + GetFingerDoFName(i % kFingerDoFCount));

    std::ranges::sort(table.byHash, {}, &MuscleCurveNameTable::HashedSlot::hash);
    return table;
}

const MuscleCurveNameTable& GetTable() {
    static const MuscleCurveNameTable table = BuildMuscleCurveNameTable();
    return table;
}

} // namespace

const char* GetMuscleCurveName(int slot) {
    assert(slot >= 0 && slot < kMuscleCurveCount);
    return GetTable().names[slot];
}

int FindMuscleCurveSlot(uint32_t nameHash) {
    const auto& slots = GetTable().byHash;
    const auto* found = std::ranges::lower_bound(slots, nameHash, {}, &MuscleCurveNameTable::HashedSlot::hash);
    return found != std::end(slots) && found->hash == nameHash ? found->slot : -1;
}

} // namespace kinetra
