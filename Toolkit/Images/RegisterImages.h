#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitImages();

} // namespace UlmarEngine::Brix
