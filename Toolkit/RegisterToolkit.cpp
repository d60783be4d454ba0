#include "Toolkit/RegisterToolkit.h"
#include "Toolkit/Core/RegisterCore.h"
#include "Toolkit/Images/RegisterImages.h"
#include "Toolkit/Layout/RegisterLayout.h"
#include "Toolkit/Panels/RegisterPanels.h"
#include "Toolkit/Utilities/RegisterUtilities.h"

void UlmarEngine::Brix::RegisterToolkit() {
    // Rectangles and what draws them
    RegisterToolkitCore();
    RegisterToolkitPanels();
    RegisterToolkitImages();
    RegisterToolkitLayout();
    RegisterToolkitUtilities();

    // Text and input

    // Controls and tweens
}
