#pragma once
#include "Platform/App/Input/DeskEvent.h"

namespace App {
DeskEvent MakeDeskEvent(DeskEvent::Kind kind); // with the modifiers that are held now
DeskEvent MakeDeskEvent(DeskEvent::Kind kind, int modifiers);
void SendDeskEvent(const DeskEvent& event); // to the application
} // namespace App
