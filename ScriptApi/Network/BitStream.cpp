/*
 * Packs and unpacks networked values through the engine's stream, with one call for both
 * directions. Values go by reference, so that the engine can read them while writing and overwrite
 * them while reading. Vectors and quaternions are split into floats here; the other types have a
 * native function of their own.
 */
#include "ScriptApi/Network/BitStream.h"

namespace UlmarEngine {
namespace {
Native<bool(const BitStream*)> getIsReading{"UlmarEngine.BitStream::get_isReading"};
Native<void(BitStream*, bool&)> serializeBool{"UlmarEngine.BitStream::SerializeBool"};
Native<void(BitStream*, int32_t&)> serializeInt{"UlmarEngine.BitStream::SerializeInt"};
Native<void(BitStream*, float&, float)> serializeFloat{"UlmarEngine.BitStream::SerializeFloat"};
Native<void(BitStream*, NetworkViewID&)> serializeViewID{"UlmarEngine.BitStream::SerializeViewID"};
} // namespace

void NetworkPlayer::Describe(Description<NetworkPlayer>& type) { type.Struct("UlmarEngine.NetworkPlayer"); }
void NetworkViewID::Describe(Description<NetworkViewID>& type) { type.Struct("UlmarEngine.NetworkViewID"); }
void NetworkMessageInfo::Describe(Description<NetworkMessageInfo>& type) {
    type.Struct("UlmarEngine.NetworkMessageInfo");
}
void BitStream::Describe(Description<BitStream>& type) { type.Class<ScriptObject>("UlmarEngine.BitStream"); }

bool BitStream::isReading() const { return getIsReading(this); }
void BitStream::Serialize(bool& value) { serializeBool(this, value); }
void BitStream::Serialize(int32_t& value) { serializeInt(this, value); }
void BitStream::Serialize(float& value, float tolerance) { serializeFloat(this, value, tolerance); }
void BitStream::Serialize(NetworkViewID& value) { serializeViewID(this, value); }

// Nothing marks which component is which, so the order x, y, z must be the same on all peers. The
// tolerance counts for each component by itself: at 0.1, a move of 0.05 in x and 0.2 in y exceeds
// it in y only.
void BitStream::Serialize(Vector3& value, float tolerance) {
    for (float* component : {&value.x, &value.y, &value.z}) Serialize(*component, tolerance);
}
// The four components are handled separately and not normalised afterwards, so a rotation read
// with a coarse tolerance can be slightly off unit length.
void BitStream::Serialize(Quaternion& value, float tolerance) {
    for (float* component : {&value.x, &value.y, &value.z, &value.w}) Serialize(*component, tolerance);
}

} // namespace UlmarEngine
