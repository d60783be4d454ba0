#include "Toolkit/RegisterToolkit.h"
#include "Toolkit/Binding/RegisterBinding.h"
#include "Toolkit/Core/RegisterCore.h"
#include "Toolkit/Events/RegisterEvents.h"
#include "Toolkit/Images/RegisterImages.h"
#include "Toolkit/Layout/RegisterLayout.h"
#include "Toolkit/Localization/RegisterLocalization.h"
#include "Toolkit/Panels/RegisterPanels.h"
#include "Toolkit/Text/RegisterText.h"
#include "Toolkit/Utilities/RegisterUtilities.h"

void UlmarEngine::Brix::RegisterToolkit() {
    // Rectangles and what draws them
    RegisterToolkitCore();
    RegisterToolkitPanels();
    RegisterToolkitImages();
    RegisterToolkitLayout();
    RegisterToolkitUtilities();

    // Text and input
    RegisterToolkitText();
    RegisterToolkitLocalization();
    RegisterToolkitEvents();
    RegisterToolkitBinding();

    // Controls and tweens
}
