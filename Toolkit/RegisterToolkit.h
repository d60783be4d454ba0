#pragma once

namespace UlmarEngine::Brix {

/// Makes the widget toolkit's classes known by name. A game that uses it calls this where it registers its scripts.
void RegisterToolkit();

} // namespace UlmarEngine::Brix
