#pragma once

namespace UlmarEngine {
void RegisterGraphicsTypes();   ///< makes this folder's classes known by name
void ForgetGraphicsListeners(); ///< of static events, when the engine ends
} // namespace UlmarEngine
