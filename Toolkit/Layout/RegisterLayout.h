#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitLayout();

} // namespace UlmarEngine::Brix
