#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Network/NetworkViewID.h"

/// Writes values to a message, or reads them from one: both ends call the same functions in the same order.
///
/// With delta compression a value travels only when it differs from the one in the reference record, and one bit says
/// whether it does. Every value goes into a new record, which is the next message's reference. A read that runs short
/// clears IsOK.
class StatePacker {
public:
    using Record = std::vector<uint8_t>;
    enum Direction { kWriting, kReading };

    StatePacker(BitStream& stream, Direction direction) : m_Stream(stream), m_IsReading(direction == kReading) {}
    /// Without a new record there is no delta compression. What the reference lacks counts as 0.
    StatePacker(BitStream& stream, Direction direction, Record* newRecord, std::span<const uint8_t> reference);

    bool IsReading() const { return m_IsReading; }
    /// When writing: whether a value differs from the reference, or there is no reference.
    bool HasChanged() const { return m_HasChanged; }
    bool IsOK() const { return m_IsOK; }
    void Fail() { m_IsOK = false; }

    void Serialize(bool& value);
    void Serialize(uint8_t& value);
    void Serialize(int32_t& value);
    void Serialize(NetworkViewID& value);
    void Serialize(std::span<uint8_t> bytes); // both ends must know their number
    /// Changes are sent once they have added up to the tolerance.
    void Serialize(float& value, float tolerance);
    void PackNetworkVector3(Vector3f& value, float tolerance);
    void PackNetworkQuaternion(Quaternionf& value, float tolerance);

private:
    template <class T> void SerializeValue(T& value, auto isUnchanged);
    template <class T> void Transmit(T& value);
    template <class T> T TakeReference();
    void Keep(const auto& value);
    bool TransmitChangeBit(bool differs);

    BitStream& m_Stream;
    Record* m_NewRecord = nullptr;
    std::span<const uint8_t> m_Reference; // the part that has not been taken yet
    const bool m_IsReading;
    bool m_HasChanged = false, m_IsOK = true;
};
