#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitPanels();

} // namespace UlmarEngine::Brix
