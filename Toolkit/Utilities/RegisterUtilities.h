#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitUtilities();

} // namespace UlmarEngine::Brix
