#pragma once
#include "Runtime/Objects/Object.h"

/// A transform's event listeners get it when it, or anything above it, has been given another parent. It comes before
/// any message of that change; a listener must leave the hierarchy as it is.
inline constexpr ObjectEvent kReparentedEvent{int(ObjectEvent::LostBindings) + 1};
