#pragma once
#include "Runtime/Physics2D/Contacts/ContactPair2D.h"

/// Whether a game object of the pair receives its Stay messages.
bool IsStayHeard(const ContactPair2D& pair);

/// Tells both sides that they have met, still touch or have parted, as the report's state says. If a change stops
/// callbacks, a handler that changes a collider keeps the others from hearing it.
void SendContactMessage(ContactPair2D& report, bool changeStopsCallbacks);
