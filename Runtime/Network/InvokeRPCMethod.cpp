#include "Runtime/Network/InvokeRPCMethod.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/ScriptValues.h"
#include "Runtime/Network/StatePacker.h"
#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"

namespace Api = UlmarEngine;
using Script::TypeOf;
using Script::Value;

namespace {
/// Reads a call's arguments. One that can't be read fails the packer.
class ArgumentReader {
public:
    ArgumentReader(BitStream& stream, const NetworkMessageInfo& info) : m_Stream(stream), m_Info(info) {}
    bool IsOK() const { return m_Packer.IsOK(); }

    Value Read(const Script::Type& type) {
        if (&type == &TypeOf<bool>()) return Take<bool>();
        if (&type == &TypeOf<int32_t>()) return Take<int32_t>();
        if (&type == &TypeOf<float>()) return TakeFloat();
        if (&type == &TypeOf<Script::String>()) return TakeString();
        if (&type == &TypeOf<Api::NetworkPlayer>()) return Api::NetworkPlayer{Take<int32_t>()};
        if (&type == &TypeOf<Api::NetworkViewID>()) return ToScriptID(Take<NetworkViewID>());
        if (&type == &TypeOf<Api::Vector3>()) return Api::Vector3{TakeFloat(), TakeFloat(), TakeFloat()};
        if (&type == &TypeOf<Api::Quaternion>())
            return Api::Quaternion{TakeFloat(), TakeFloat(), TakeFloat(), TakeFloat()};
        if (&type == &TypeOf<Api::NetworkMessageInfo>()) return ToScriptInfo(m_Info);
        return TakeArrayOfAny<bool, uint8_t, int32_t, float, Api::NetworkPlayer, Api::NetworkViewID, Api::Vector3,
                              Api::Quaternion>(type);
    }

private:
    template <class T> T Take() {
        T value = {};
        m_Packer.Serialize(value);
        return value;
    }

    float TakeFloat() { return std::bit_cast<float>(Take<int32_t>()); }

    Script::String TakeString() {
        constexpr uint16_t kMostBytes = 4096;
        std::string text;
        return m_Stream.ReadText(text, kMostBytes) ? Script::String(text) : nullptr;
    }

    template <class T, class... Others> Value TakeArrayOfAny(const Script::Type& type) {
        if (&type == &TypeOf<Script::Array<T>>()) return TakeArray<T>();
        if constexpr (sizeof...(Others) > 0) return TakeArrayOfAny<Others...>(type);
        m_Packer.Fail();
        return {};
    }

    /// The elements of an array are sent as they lie in memory.
    template <class T> Value TakeArray() {
        const auto count = size_t(uint32_t(Take<int32_t>()));
        if (count > m_Stream.GetUnreadBits() / 8 / sizeof(T)) {
            m_Packer.Fail();
            return {};
        }
        Script::Array<T> array(count);
        const std::span bytes(reinterpret_cast<uint8_t*>(array.data()), count * sizeof(T));
        m_Stream.ReadBytes(bytes);
        if constexpr (std::is_same_v<T, bool>)
            for (uint8_t& byte : bytes) byte = byte != 0;
        return array;
    }

    BitStream& m_Stream;
    StatePacker m_Packer{m_Stream, StatePacker::kReading};
    const NetworkMessageInfo m_Info;
};
} // namespace

bool InvokeRPCMethod(ScriptBehaviour& behaviour, const Script::Method& method, BitStream& stream, PeerAddress sender,
                     const NetworkViewID& viewID, uint64_t milliseconds, const Object* context) {
    ArgumentReader reader(stream, {double(milliseconds) / 1000, GetNetworkManager().FindPlayerID(sender), viewID});
    TempVector<Value> arguments;
    for (const Script::Method::Parameter& parameter : method.parameters)
        arguments.push_back(reader.Read(*parameter.type));
    if (!reader.IsOK()) {
        ReportErrorAbout(context ? context->GetInstanceID() : 0,
                         "Failed to invoke arriving RPC method because the parameters didn't match the function "
                         "declaration. '%s' of '%s'.",
                         std::string(method.name).c_str(), behaviour.ScriptClassNameOrEmpty());
        return false;
    }
    Value returned;
    if (!CallScriptMethod(behaviour.GetScriptingObject(), method, arguments, &returned)) return false;
    if (returned.Is<Script::Coroutine>() && !behaviour.IsDestroyed())
        StartCoroutine(behaviour, returned.Get<Script::Coroutine>(), method.name);
    return true;
}
