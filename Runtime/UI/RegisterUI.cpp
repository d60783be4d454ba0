#include "Runtime/UI/RegisterUI.h"
#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/FormerFieldNames.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasGroup.h"
#include "Runtime/UI/CanvasManager.h"
#include "Runtime/UI/CanvasRenderer.h"
#include "Runtime/UI/RectTransform.h"

using namespace UI;

void RegisterUI() {
    ClassRegistry::AddClass<RectTransform>();
    RegisterFormerFieldName("RectTransform", "m_Position", "m_AnchoredPosition");
    AddClassMessageHandler<RectTransform, &RectTransform::OnTransformChanged>(kOnTransformChanged);

    ClassRegistry::AddClass<CanvasGroup>();
    AddClassMessageHandler<CanvasGroup, &CanvasGroup::NotifyHierarchy>(kOnTransformParentChanged);

    ClassRegistry::AddClass<CanvasRenderer>();
    AddClassMessageHandler<CanvasRenderer, &CanvasRenderer::OnTransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<CanvasRenderer, &CanvasRenderer::OnCanvasGroupChanged>(kOnCanvasGroupChanged);

    AddClassRegistrationCallbacks(Canvas::kClassID, ClassRegistry::AddClass<Canvas>, InitializeCanvasManager, nullptr,
                                  CleanupCanvasManager);
    AddClassMessageHandler<Canvas, &Canvas::OnTransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Canvas, &Canvas::OnCanvasHierarchyChanged>(kOnCanvasHierarchyChanged);
    ComponentRules::Require(Canvas::kClassID, RectTransform::kClassID);
    ComponentRules::AllowOnlyOne(Canvas::kClassID);
}
