/*
 * Defines once the message names that Raise and RaiseLeave hand to UICamera::Notify, so that
 * sending an event need not build a String from a literal each time.
 */
#include "Toolkit/Events/EventMessages.h"

namespace UlmarEngine::Brix::EventMessages {

const String kOnHover = "OnHover", kOnSelect = "OnSelect", kOnTooltip = "OnTooltip", kOnScroll = "OnScroll";
const String kOnPress = "OnPress", kOnClick = "OnClick", kOnDoubleClick = "OnDoubleClick", kOnLongPress = "OnLongPress";
const String kOnDragStart = "OnDragStart", kOnDragOver = "OnDragOver", kOnDragOut = "OnDragOut", kOnDrag = "OnDrag";
const String kOnDragEnd = "OnDragEnd", kOnDrop = "OnDrop";
const String kOnKey = "OnKey", kOnNavigate = "OnNavigate", kOnPan = "OnPan";

} // namespace UlmarEngine::Brix::EventMessages
