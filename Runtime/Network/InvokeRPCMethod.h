#pragma once
#include "Runtime/Network/NetworkViewID.h"

class Object;
class ScriptBehaviour;
namespace Script {
struct Method;
}

/// Calls a script's method with arguments from a message, which has no type tags: the method's parameters say what to
/// read. They may be bool, int, float, String, NetworkPlayer, NetworkViewID, Vector3, Quaternion, an array of bytes or
/// of any of these but String, and NetworkMessageInfo, which takes nothing from the stream. Returns true if the method
/// ran and did not throw.
bool InvokeRPCMethod(ScriptBehaviour& behaviour, const Script::Method& method, BitStream& stream, PeerAddress sender,
                     const NetworkViewID& viewID, uint64_t milliseconds, const Object* context);
