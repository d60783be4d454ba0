#include "Runtime/Camera/Loops/PassList.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/SubShader.h"
#include <bit>

namespace {
constexpr int kMaxPasses = 256; // a pass index has eight bits

// Unsigned numbers that are ordered as their arguments are.
uint64_t Ordered(int16_t value) { return uint16_t(value) ^ 0x8000u; }
uint64_t Ordered(int32_t value) { return uint32_t(value) ^ 0x80000000u; }
uint64_t Ordered(float value) {
    const uint32_t bits = std::bit_cast<uint32_t>(value + 0.f); // -0 becomes 0
    return bits >> 31 ? ~bits : bits | 0x80000000u;
}
uint64_t Reversed(uint64_t value, int bitCount) { return value ^ ((uint64_t(1) << bitCount) - 1); }
} // namespace

void PassList::Reset(Loop loop, bool opaque) {
    m_Items.clear();
    m_Loop = loop;
    m_Opaque = opaque;
}

std::array<uint64_t, 4> PassList::MakeKey(const RenderObjectData& object, int passIndex, bool isFirstPass) const {
    const bool isForward = m_Loop == kForwardLoop;
    const uint64_t layering = Ordered(GetSortingKeyLayer(object.sortingKey)) << 32 |
                              Ordered(GetSortingKeyOrder(object.sortingKey)) << 16 | Ordered(object.queue); // 48 bits
    const uint64_t depth = Ordered(object.sortDistance) << 16 | object.distanceSortingOrder;   // 48 bits, far to near
    const uint64_t lighting = uint64_t(!isFirstPass) << 15 | (object.lightmapIndex & 0x7FFFu); // 16 bits

    const uint64_t batch =
        isForward ? Reversed(Ordered(object.staticBatchIndex), 32) : Ordered(object.staticBatchIndex);
    const uint64_t geometry = batch << 16 | (object.staticBatchIndex ? 0u : object.materialIndex);
    const uint64_t shader = isForward ? Ordered(object.shader->GetInstanceID()) : 0;
    const uint64_t material = shader << 32 | Ordered(object.material->GetInstanceID());

    if (m_Opaque)
        return {layering << 16 | lighting, geometry, material, uint64_t(passIndex) << 48 | Reversed(depth, 48)};
    return {layering, depth << 16 | lighting, geometry, material};
}

void PassList::AddPasses(uint32_t objectIndex, const RenderObjectData& object, const ShadeWork::SubShader& subShader,
                         const PassFilter& filter) {
    const size_t first = m_Items.size();
    for (int index = 0; index < std::min(subShader.passCount, kMaxPasses); ++index) {
        const ShadeWork::Pass& pass = subShader.GetPass(index);
        if (!filter.Accepts(pass.lightMode, pass.requiredOptions)) continue;
        const bool isFirstPass = m_Items.size() == first;
        const PassEntry entry = {objectIndex, uint8_t(index), uint8_t(pass.lightMode), !isFirstPass};
        m_Items.push_back({MakeKey(object, index, isFirstPass), entry});
        m_Items[first].entry.isMultiPass = !isFirstPass;
    }
}

void PassList::Sort() {
    const auto comesBefore = [](const Item& a, const Item& b) {
        for (size_t word = 0; word < a.key.size(); ++word)
            if (a.key[word] != b.key[word]) return a.key[word] < b.key[word];
        if (a.entry.passIndex != b.entry.passIndex) return a.entry.passIndex < b.entry.passIndex;
        return a.entry.objectIndex < b.entry.objectIndex;
    };
    if (!std::ranges::is_sorted(m_Items, comesBefore)) std::ranges::sort(m_Items, comesBefore);
}
