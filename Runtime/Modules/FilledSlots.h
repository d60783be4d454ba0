#pragma once
#include <functional>
#include <vector>

/// The functions and interfaces that one area has put into the slots of others. Clear puts back what stood there
/// before, the last first.
class FilledSlots {
public:
    template <class Slot> void Fill(Slot& slot, std::type_identity_t<Slot> value) {
        m_Restore.push_back([&slot, former = slot] { slot = former; });
        slot = value;
    }
    void Clear() {
        for (; !m_Restore.empty(); m_Restore.pop_back()) m_Restore.back()();
    }

private:
    std::vector<std::function<void()>> m_Restore;
};
