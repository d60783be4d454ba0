#include "Runtime/Bindings/Network/BindNetwork.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/ScriptValues.h"
#include "Runtime/Network/StatePacker.h"
#include "Runtime/Scripting/Natives.h"

namespace Api = UlmarEngine;
using Error = Api::NetworkConnectionError;

ASSERT_SAME_VALUE(NetKit::kDisconnected, Api::NetworkDisconnection::Disconnected);
ASSERT_SAME_VALUE(NetKit::kConnectionLost, Api::NetworkDisconnection::LostConnection);
ASSERT_SAME_VALUE(kInternalConnectFailed, Error::InternalDirectConnectFailed);
ASSERT_SAME_VALUE(NetKit::kConnectionAttemptFailed, Error::ConnectionFailed);
ASSERT_SAME_VALUE(NetKit::kNoFreeIncomingConnections, Error::TooManyConnectedPlayers);
ASSERT_SAME_VALUE(NetKit::kInvalidPassword, Error::InvalidPassword);
ASSERT_SAME_VALUE(NetKit::kNATPunchthroughFailed, Error::NATPunchthroughFailed);
ASSERT_SAME_VALUE(MasterServerInterface::kNoGameType, Api::MasterServerEvent::RegistrationFailedGameType);
ASSERT_SAME_VALUE(MasterServerInterface::kHostListReceived, Api::MasterServerEvent::HostListReceived);

static StatePacker& PackerOf(const Api::BitStream* self) {
    if (!self->m_Ptr)
        throw Script::NullReferenceException("A BitStream can be used only inside OnSerializeNetworkView.");
    return *static_cast<StatePacker*>(self->m_Ptr);
}

template <class T, class... Tolerance> static void Serialize(Api::BitStream* self, T& value, Tolerance... tolerance) {
    PackerOf(self).Serialize(value, tolerance...);
}

static void SerializeViewID(Api::BitStream* self, Api::NetworkViewID& value) {
    auto id = std::bit_cast<NetworkViewID>(value);
    PackerOf(self).Serialize(id);
    value = ToScriptID(id);
}

static void BindBitStreamNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.BitStream::get_isReading", +[](const Api::BitStream* self) { return PackerOf(self).IsReading(); });
    binder.Bind(
        "UlmarEngine.BitStream::SerializeBool", +[](Api::BitStream* self, bool& value) { Serialize(self, value); });
    binder.Bind(
        "UlmarEngine.BitStream::SerializeInt", +[](Api::BitStream* self, int32_t& value) { Serialize(self, value); });
    binder.Bind(
        "UlmarEngine.BitStream::SerializeFloat",
        +[](Api::BitStream* self, float& value, float tolerance) { Serialize(self, value, tolerance); });
    binder.Bind("UlmarEngine.BitStream::SerializeViewID", SerializeViewID);
}

void BindNetwork() {
    Script::RegisterTypes<Api::BitStream, Api::NetworkPlayer, Api::NetworkViewID, Api::NetworkMessageInfo>();
    BindNatives(BindBitStreamNatives);
}
