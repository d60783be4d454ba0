#pragma once

namespace UlmarEngine {

/// Registers the script classes of canvas UI and of the event system.
void RegisterUITypes();

} // namespace UlmarEngine
