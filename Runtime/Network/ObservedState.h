#pragma once
#include "Runtime/Network/StatePacker.h"

class Component;

/// Packs the state of a body, a transform, an animation or a script, or unpacks and applies it. Returns false for a
/// component of any other class. State that is cut short or not finite fails the packer and, but for a script's, is not
/// applied.
bool SerializeObserved(Component& observed, StatePacker& packer, const NetworkMessageInfo& info);

/// Such a script packs no state, and should unpack none, since it may not even be awake.
bool IsHiddenScript(Component* observed);

bool AreFinite(const Vector3f& vector, const Quaternionf& rotation = {});
