#pragma once
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptApi/Network/NetworkValues.h"

namespace UlmarEngine {

/// A script that a network view observes packs its state with the same calls that unpack it on the other peers:
///     void Boat::OnSerializeNetworkView(const Ref<BitStream>& stream) { stream->Serialize(cargo); }
/// The stream is valid only during that call. Changes below the tolerance are sent once they have added up.
class BitStream : public ScriptObject {
public:
    static constexpr float kDefaultTolerance = 1e-5f;
    static void Describe(Description<BitStream>& type);

    bool isReading() const;
    bool isWriting() const { return !isReading(); }

    void Serialize(bool& value);
    void Serialize(int32_t& value);
    void Serialize(float& value, float tolerance = kDefaultTolerance);
    void Serialize(Vector3& value, float tolerance = kDefaultTolerance);
    void Serialize(Quaternion& value, float tolerance = kDefaultTolerance);
    void Serialize(NetworkPlayer& value) { Serialize(value.index); }
    void Serialize(NetworkViewID& value);

    void* m_Ptr = nullptr; ///< the engine's packer
};

} // namespace UlmarEngine
