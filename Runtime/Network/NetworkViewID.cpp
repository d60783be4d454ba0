#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Core/Text/Format.h"

// The short form begins with 0, the long one with 1 0, and 1 1 is reserved. Then a bit that is set for an allocated ID,
// the level prefix and the ID.

namespace {
struct Form {
    int prefixBits, idBits;
    bool Fits(uint32_t prefix, uint32_t id) const { return prefix >> prefixBits == 0 && id >> idBits == 0; }
};
constexpr Form kForms[2][2] = {{{0, 14}, {0, 29}}, {{4, 10}, {15, 14}}}; // indexed by isScene and isLong
constexpr size_t kShortBits = 16, kLongBits = 32, kReservedBits = 64;
} // namespace

bool NetworkViewID::Write(BitStream& stream) const {
    const bool isScene = m_IsSceneID != 0;
    const uint32_t prefix = isScene ? m_LevelPrefix : 0;
    const bool isLong = !kForms[isScene][false].Fits(prefix, m_ID);
    const Form& form = kForms[isScene][isLong];
    if (!form.Fits(prefix, m_ID)) return false;

    stream.WriteBit(isLong);
    if (isLong) stream.WriteBit(false);
    stream.WriteBit(!isScene);
    stream.WriteBits(prefix, form.prefixBits);
    stream.WriteBits(m_ID, form.idBits);
    return true;
}

bool NetworkViewID::Read(BitStream& stream) {
    *this = {};
    const size_t available = stream.GetUnreadBits();
    if (available < kShortBits) return false;
    bool isLong = false, isReserved = false, isAllocated = false;
    stream.ReadBit(isLong);
    if (isLong) stream.ReadBit(isReserved);
    if (isLong && available < (isReserved ? kReservedBits : kLongBits)) return false;

    stream.ReadBit(isAllocated);
    m_IsSceneID = !isAllocated;
    if (isReserved) return true;
    const Form& form = kForms[m_IsSceneID][isLong];
    return stream.ReadBits(m_LevelPrefix, form.prefixBits) && stream.ReadBits(m_ID, form.idBits);
}

std::string NetworkViewID::ToString() const {
    if (m_IsSceneID) return FormatString("SceneID: %u Level Prefix: %u", m_ID, m_LevelPrefix);
    return FormatString("AllocatedID: %u", m_ID);
}
