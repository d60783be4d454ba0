#pragma once

namespace UlmarEngine::Brix {
void RegisterToolkitEvents(); ///< the event camera, listeners and stored callbacks
}
