#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitTriggers();

} // namespace UlmarEngine::Brix
