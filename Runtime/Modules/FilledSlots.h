#pragma once
#include <functional>
#include <vector>

/// Fills slots of other areas with one area's functions and interfaces. Clear restores their former values, in reverse
/// order.
class FilledSlots {
public:
    template <class Slot> void Fill(Slot& slot, std::type_identity_t<Slot> value) {
        m_Restore.push_back([&slot, former = slot] { slot = former; });
        slot = value;
    }
    void Clear() {
        while (!m_Restore.empty()) {
            m_Restore.back()();
            m_Restore.pop_back();
        }
    }

private:
    std::vector<std::function<void()>> m_Restore;
};
