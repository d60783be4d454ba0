#pragma once

namespace UlmarEngine {

/// The user interface's components, those of the event system included.
void RegisterUITypes();

} // namespace UlmarEngine
