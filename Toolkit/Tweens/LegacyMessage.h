#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::Brix {

/// Notifies older scenes, which store a receiver and a message instead of handlers. Does nothing if either is missing.
inline void SendLegacyMessage(const Ref<GameObject>& receiver, const String& name, const Value& argument = {}) {
    if (receiver && !String::IsNullOrEmpty(name))
        receiver->SendMessage(name, argument, SendMessageOptions::DontRequireReceiver);
}

} // namespace UlmarEngine::Brix
