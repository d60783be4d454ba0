#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitControls();

} // namespace UlmarEngine::Brix
