#include "Toolkit/Layout/UIViewport.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIViewport::Describe(Description<UIViewport>& type) {
    type.Class<ScriptBehaviour>("UIViewport", ExecuteInEditMode(), RequireComponent{&TypeOf<Camera>()},
                                AddComponentMenu{"Brix/UI/Viewport Camera"});
    type.Field("sourceCamera", &UIViewport::sourceCamera);
    type.Field("topLeft", &UIViewport::topLeft);
    type.Field("bottomRight", &UIViewport::bottomRight);
    type.Field("fullSize", &UIViewport::fullSize);
    type.Method("Start", &UIViewport::Start);
    type.Method("LateUpdate", &UIViewport::LateUpdate);
}

void UIViewport::Start() {
    mCam = camera();
    if (!sourceCamera) sourceCamera = Camera::main();
}

void UIViewport::LateUpdate() {
    if (!topLeft || !bottomRight || !sourceCamera) return;
    if (!topLeft->gameObject()->activeInHierarchy()) return mCam->SetEnabled(false);

    const Vector3 from = sourceCamera->WorldToScreenPoint(topLeft->position());
    const Vector3 to = sourceCamera->WorldToScreenPoint(bottomRight->position());
    const Vector2 screen = BrixTools::screenSize();
    const Rect viewport{from.x / screen.x, to.y / screen.y, (to.x - from.x) / screen.x, (from.y - to.y) / screen.y};
    const float size = fullSize * viewport.height;
    if (mCam->rect() != viewport) mCam->SetRect(viewport);
    if (mCam->orthographicSize() != size) mCam->SetOrthographicSize(size);
    mCam->SetEnabled(true);
}

} // namespace UlmarEngine::Brix
