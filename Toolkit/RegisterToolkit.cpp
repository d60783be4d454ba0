#include "Toolkit/RegisterToolkit.h"
#include "Toolkit/Arranging/RegisterArranging.h"
#include "Toolkit/Binding/RegisterBinding.h"
#include "Toolkit/Buttons/RegisterButtons.h"
#include "Toolkit/Controls/RegisterControls.h"
#include "Toolkit/Core/RegisterCore.h"
#include "Toolkit/Dragging/RegisterDragging.h"
#include "Toolkit/Events/RegisterEvents.h"
#include "Toolkit/Examples/RegisterExamples.h"
#include "Toolkit/Images/RegisterImages.h"
#include "Toolkit/Layout/RegisterLayout.h"
#include "Toolkit/Localization/RegisterLocalization.h"
#include "Toolkit/Panels/RegisterPanels.h"
#include "Toolkit/Scrolling/RegisterScrolling.h"
#include "Toolkit/Text/RegisterText.h"
#include "Toolkit/Triggers/RegisterTriggers.h"
#include "Toolkit/Tweens/RegisterTweens.h"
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
    RegisterToolkitTweens();
    RegisterToolkitButtons();
    RegisterToolkitTriggers();
    RegisterToolkitControls();
    RegisterToolkitScrolling();
    RegisterToolkitArranging();
    RegisterToolkitDragging();
    RegisterToolkitExamples();
}
