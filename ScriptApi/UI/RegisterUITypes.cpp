/*
 * Passes the UI and event system classes to RegisterTypes as template arguments, grouped by
 * subject. A class that gets added needs its place in one of the lists, and its header must be
 * reachable from the includes. Not every listed class has an include of its own: Text, for
 * example, comes in through InputField.h.
 */
#include "ScriptApi/UI/RegisterUITypes.h"
#include "ScriptApi/EventSystems/EventTrigger.h"
#include "ScriptApi/EventSystems/Physics2DRaycaster.h"
#include "ScriptApi/EventSystems/StandaloneInputModule.h"
#include "ScriptApi/EventSystems/TouchInputModule.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Controls/Slider.h"
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "ScriptApi/UI/Effects/Outline.h"
#include "ScriptApi/UI/Effects/PositionAsUV1.h"
#include "ScriptApi/UI/GraphicRaycaster.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Layout/AspectRatioFitter.h"
#include "ScriptApi/UI/Layout/CanvasScaler.h"
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"
#include "ScriptApi/UI/Layout/HorizontalLayoutGroup.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "ScriptApi/UI/Mask.h"
#include "ScriptApi/UI/RawImage.h"
#include "ScriptApi/UI/Text/InputField.h"

// The using directives below let the lists name classes of UlmarEngine, EventSystems and UI
// without a prefix. A name that exists in more than one of these namespaces would be ambiguous
// here and would have to be qualified.
void UlmarEngine::RegisterUITypes() {
    using namespace EventSystems;
    using namespace UI;
    RegisterTypes<Canvas, CanvasGroup, CanvasRenderer, UIVertex>();
    RegisterTypes<EventSystem, StandaloneInputModule, TouchInputModule, PhysicsRaycaster, Physics2DRaycaster,
                  EventTrigger>();
    RegisterTypes<BaseEventData, AxisEventData, PointerEventData, CanvasUpdateRegistry, LayoutRebuilder>();
    RegisterTypes<Image, RawImage, Mask, GraphicRaycaster, Shadow, Outline, PositionAsUV1>();
    RegisterTypes<HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup, LayoutElement>();
    RegisterTypes<ContentSizeFitter, AspectRatioFitter, CanvasScaler>();
    RegisterTypes<Button, Toggle, ToggleGroup, Slider, Scrollbar, ScrollRect>();
    RegisterTypes<Text, InputField>();
}
