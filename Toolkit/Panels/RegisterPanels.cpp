/*
 * Registers the panel component and the draw calls that panels render with.
 */
#include "Toolkit/Panels/RegisterPanels.h"
#include "Toolkit/Panels/UIPanel.h"

void UlmarEngine::Brix::RegisterToolkitPanels() { RegisterTypes<UIPanel, UIDrawCall>(); }
