#pragma once

namespace UlmarEngine::Brix {
void RegisterToolkitText(); ///< fonts, labels, input fields and text lists
}
