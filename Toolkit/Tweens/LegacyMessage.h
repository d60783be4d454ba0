#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::Brix {

/// Older scenes name a receiver and a message where newer ones list handlers. Nothing is sent unless both are there.
inline void SendLegacyMessage(const Ref<GameObject>& receiver, const String& name, const Value& argument = {}) {
    if (receiver && !String::IsNullOrEmpty(name))
        receiver->SendMessage(name, argument, SendMessageOptions::DontRequireReceiver);
}

} // namespace UlmarEngine::Brix
