#pragma once

namespace UlmarEngine::Brix {
void RegisterToolkitLocalization(); ///< the language table, and what follows it
}
