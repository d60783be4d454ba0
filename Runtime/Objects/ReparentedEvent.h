#pragma once
#include "Runtime/Objects/Object.h"

/// Sent to a transform's event listeners when the transform or an ancestor has got another parent, before any message
/// of that change. A listener must not change the hierarchy.
inline constexpr ObjectEvent kReparentedEvent{int(ObjectEvent::LostBindings) + 1};
