#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitTweens();

} // namespace UlmarEngine::Brix
