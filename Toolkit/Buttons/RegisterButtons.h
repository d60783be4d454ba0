#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitButtons();

} // namespace UlmarEngine::Brix
