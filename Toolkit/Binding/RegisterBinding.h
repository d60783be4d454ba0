#pragma once

namespace UlmarEngine::Brix {
void RegisterToolkitBinding(); ///< copying between components' properties
}
