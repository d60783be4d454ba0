#include "Runtime/Network/StatePacker.h"
#include <cmath>
#include <cstring>

StatePacker::StatePacker(BitStream& stream, Direction direction, Record* newRecord, std::span<const uint8_t> reference)
    : m_Stream(stream),
      m_NewRecord(newRecord),
      m_Reference(reference),
      m_IsReading(direction == kReading) {
    if (newRecord) newRecord->clear();
}

// ---- records: whole values in the order of their packing

template <class T> T StatePacker::TakeReference() {
    T value = {};
    if (m_Reference.size() >= sizeof value) std::memcpy(static_cast<void*>(&value), m_Reference.data(), sizeof value);
    m_Reference = m_Reference.subspan(std::min(m_Reference.size(), sizeof value));
    return value;
}

void StatePacker::Keep(const auto& value) {
    const size_t end = m_NewRecord->size();
    m_NewRecord->resize(end + sizeof value);
    std::memcpy(m_NewRecord->data() + end, &value, sizeof value);
}

// ---- the stream

template <class T> void StatePacker::Transmit(T& value) {
    m_HasChanged = true;
    if constexpr (std::is_same_v<T, NetworkViewID>)
        m_IsOK &= m_IsReading ? value.Read(m_Stream) : value.Write(m_Stream);
    else if constexpr (std::is_same_v<T, std::span<uint8_t>>)
        m_IsReading ? void(m_IsOK &= m_Stream.ReadBytes(value)) : m_Stream.WriteBytes(value);
    else
        m_IsReading ? void(m_IsOK &= m_Stream.Read(value)) : m_Stream.Write(value);
}

/// Transmits the bit that tells whether a value follows, and returns it.
bool StatePacker::TransmitChangeBit(bool differs) {
    if (!m_IsReading) {
        m_Stream.WriteBit(differs);
        return differs;
    }
    bool follows = false;
    m_IsOK &= m_Stream.ReadBit(follows);
    return follows;
}

template <class T> void StatePacker::SerializeValue(T& value, auto isUnchanged) {
    if (!m_NewRecord) return Transmit(value);
    const T reference = TakeReference<T>();
    if (TransmitChangeBit(!isUnchanged(value, reference))) {
        Transmit(value);
        return Keep(value);
    }
    if (m_IsReading) value = reference;
    Keep(reference);
}

// ---- values

void StatePacker::Serialize(bool& value) {
    m_IsReading ? void(m_IsOK &= m_Stream.ReadBit(value)) : m_Stream.WriteBit(value);
    m_HasChanged |= !m_NewRecord || TakeReference<uint8_t>() != uint8_t(value);
    if (m_NewRecord) Keep(uint8_t(value));
}

void StatePacker::Serialize(uint8_t& value) { SerializeValue(value, std::equal_to()); }
void StatePacker::Serialize(int32_t& value) { SerializeValue(value, std::equal_to()); }
void StatePacker::Serialize(NetworkViewID& value) { SerializeValue(value, std::equal_to()); }

void StatePacker::Serialize(float& value, float tolerance) {
    SerializeValue(value, [=](float now, float before) { return std::abs(now - before) < tolerance; });
}

void StatePacker::Serialize(std::span<uint8_t> bytes) {
    if (!m_NewRecord) return Transmit(bytes);
    const uint32_t referenceLength = TakeReference<uint32_t>();
    std::span<const uint8_t> kept = m_Reference.first(std::min<size_t>(referenceLength, m_Reference.size()));
    m_Reference = m_Reference.subspan(kept.size());
    if (TransmitChangeBit(!std::ranges::equal(bytes, kept))) {
        Transmit(bytes);
        kept = bytes;
    }
    Keep(uint32_t(kept.size()));
    m_NewRecord->insert(m_NewRecord->end(), kept.begin(), kept.end());
}

void StatePacker::PackNetworkVector3(Vector3f& value, float tolerance) {
    for (float* component : {&value.x, &value.y, &value.z}) Serialize(*component, tolerance);
}

void StatePacker::PackNetworkQuaternion(Quaternionf& value, float tolerance) {
    for (float* component : {&value.x, &value.y, &value.z, &value.w}) Serialize(*component, tolerance);
}
