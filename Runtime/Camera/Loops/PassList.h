#pragma once
#include "Runtime/Camera/Loops/PassFilter.h"
#include "Runtime/Camera/Loops/RenderObjectData.h"
#include <array>

namespace ShadeWork {
class SubShader;
}

/// One pass of one render object.
struct PassEntry {
    uint32_t objectIndex;
    uint8_t passIndex;
    uint8_t lightMode; // ShadeWork::LightMode
    bool isMultiPass;  // the object has other passes, whose depths must match this one's
};

/// The draws of a render loop, in the order in which they are made. Sorting layer, sorting order and queue come first.
/// Within those, opaque objects go by render state and then front to back; transparent ones back to front and then by
/// render state. Ties go by object index, so the order is fully determined. Clearing keeps the memory.
class PassList {
public:
    enum Loop { kForwardLoop, kVertexLitLoop }; // they differ in what counts as render state

    void Reset(Loop loop, bool opaque);
    void AddPasses(uint32_t objectIndex, const RenderObjectData& object, const ShadeWork::SubShader& subShader,
                   const PassFilter& filter);
    void Sort();

    template <class F> void ForEach(F function) const {
        for (const Item& item : m_Items) function(item.entry);
    }

private:
    /// All that decides the order is packed into the key, so that sorting reads nothing but this array.
    struct Item {
        std::array<uint64_t, 4> key;
        PassEntry entry;
    };
    std::array<uint64_t, 4> MakeKey(const RenderObjectData& object, int passIndex, bool isFirstPass) const;

    Vector<Item, MemLabel::Renderer> m_Items;
    Loop m_Loop = kForwardLoop;
    bool m_Opaque = true;
};
