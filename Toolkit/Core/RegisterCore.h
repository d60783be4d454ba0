#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitCore();

} // namespace UlmarEngine::Brix
